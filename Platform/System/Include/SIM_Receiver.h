#pragma once

#include "BSS_Task.h"
#include "CCF_Version.h"
#include "CDV_RealTime.h"
#include "SDI_Measurement.h"
#include "SDI_Position.h"
#include "SIM_Corrections.h"
#include "SIM_Sky.h"

#include <cstdint>
#include <deque>
#include <random>
#include <string>
#include <vector>

namespace CCF {
class AntennaConfigC;
}

namespace SIM {

/** WGS84, ellipsoidal. */
SDI::PositionC ToPosition(const PlaceT& place, bool hasHeight = true);

/** What the receiver found out at one moment. */
struct EpochT {
    unsigned short handle = 0;
    /** GPS time in milliseconds. */
    std::int64_t time = 0;
    SolutionT solution = SOLUTION_NONE;
    std::vector<SatelliteT> used;
    /** The position of the ground, which is `belowAntenna` metres below the antenna by the settings. */
    SDI::PositionC position;
    double belowAntenna = 0;
    SDI::GPSMeasDataC data;
};

/** The satellite receiver and what surrounds it. The same seed and the same steps give the same numbers. */
class ReceiverC {
public:
    explicit ReceiverC(unsigned seed = 1);
    ReceiverC(const ReceiverC&) = delete;
    ReceiverC& operator=(const ReceiverC&) = delete;
    ~ReceiverC();

    // The surroundings. Angles in radians, azimuths from north.

    const PlaceT& place() const { return m_oPlace; }
    void moveTo(const PlaceT& place) { m_oPlace = place; }

    /** Metres a second; 0 stands still. */
    void walk(double speed, double azimuth);
    double speed() const { return m_dSpeed; }

    /** No satellite is seen below this elevation between the two azimuths, clockwise. */
    void blockSky(double from, double to, double elevation) { m_aObstacles.push_back({from, to, elevation}); }
    void openSky() { m_aObstacles.clear(); }
    bool isSkyOpen() const { return m_aObstacles.empty(); }

    /** A device sends a text for the annotation of this number, 1 to 4. It comes in only when the
     * configuration expects it and its port is open. */
    void sendText(int annotation, const std::string& text);
    InboxC<CDV::ASC::AsciiInputDataT> texts;

    /** A total station has satellites only with this antenna. */
    void attachAntenna(bool attached) { m_bAntenna = attached; }
    bool hasAntenna() const { return m_bAntenna; }

    /** The settings in force: those of the antenna on a total station, or those of the rover. */
    CCF::AntennaConfigC antenna() const;
    void useTandemAntenna(bool tandem) { m_bTandem = tandem; }

    CorrectionsC& corrections() { return m_oCorrections; }

    CDV::RxVersionInfoC firmware;

    // What the system asks and commands.

    static constexpr unsigned short NO_EPOCH = 65535;

    /** The last 50 epochs that had a position keep their handles; null for all others. */
    const EpochT* find(unsigned short handle) const;

    /** NO_EPOCH when there is no position now. */
    unsigned short lastHandle() const;

    /** Measures an epoch now, besides the regular ones; null when there is no position. */
    const EpochT* measureNow();

    /** GPS time of the last epoch, with or without a position. */
    std::int64_t lastTime() const { return m_llLast; }

    struct SatelliteStateT : SatelliteT {
        bool healthy = true;
        bool tracked = false;
        bool used = false;
    };
    const std::vector<SatelliteStateT>& sky() const { return m_aSky; }

    /** The last epoch had satellites, but they stood too badly for the settings. */
    bool isDopLimitExceeded() const { return m_bDopLimitExceeded; }

    /** The antenna stands still over a point. */
    bool isStatic() const { return m_bStatic; }
    void setStatic(bool isStatic);

    /** While the recorder stores automatic points, epochs come as often as it needs them, but not while a
     * point is being occupied. */
    void setRecording(bool isRecording) { m_bRecording = isRecording; }

    /** Whether the receiver works: on a total station only with the antenna. */
    bool isOn() const;

    /** Satellites and position are lost for 20 s. */
    void reset() { m_llSilentUntil = m_llLast + 20'000; }
    bool isReset() const { return m_llLast < m_llSilentUntil; }

    struct {
        BSS::TSK::SubjectC positionType, userPosition, trackingMode, visibleSats, trackedSats, usedSats,
            glonass, staticFlag, dopLimit, lossOfLock, badRefPos, badRefOutPos, cmrMsgCheck,
            measEngineConnection, lessFiveSats, waasReset;
    } subjects;

private:
    struct ObstacleT {
        double from, to, elevation;
    };

    struct CountsT {
        int visible = 0;
        int tracked = 0;
        int used = 0;
    };

    void schedule();
    void addEpoch(std::int64_t time);
    void lookAtSky(std::int64_t time);
    bool isBlocked(const SatelliteT& satellite) const;
    EpochT solve(std::int64_t time);
    void readAntenna(EpochT& epoch) const;
    void measure(EpochT& epoch, bool hasHeight);
    void describe(EpochT& epoch, const DopsT& dops);
    void countSatellites();

    PlaceT m_oPlace;
    double m_dSpeed = 0;
    double m_dAzimuth = 0;
    std::vector<ObstacleT> m_aObstacles;
    bool m_bAntenna = false;
    bool m_bWasOn = false;
    bool m_bTandem = false;
    bool m_bStatic = false;
    bool m_bRecording = false;
    /** Number of epochs since the antenna stands still. */
    unsigned long m_ulStaticEpochs = 0;
    CorrectionsC m_oCorrections;

    std::vector<SatelliteStateT> m_aSky;
    CountsT m_oCounts;
    bool m_bEnoughSatellites = true;
    bool m_bDopLimitExceeded = false;
    std::int64_t m_llDopLimitTold = 0;
    std::int64_t m_llLast = 0;
    std::int64_t m_llSilentUntil = 0;

    std::deque<EpochT> m_aEpochs;
    unsigned short m_usNextHandle = 0;
    bool m_bPosition = false;

    std::mt19937 m_oRandom;
    unsigned long m_ulNextEpoch = 0;
};

}  // namespace SIM
