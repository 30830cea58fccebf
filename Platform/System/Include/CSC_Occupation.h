#pragma once

#include "BSS_Task.h"
#include "CCF_Items.h"
#include "SDI_Measurement.h"
#include "SDI_Position.h"

#include <memory>
#include <string>

namespace SIM {
struct EpochT;
}

namespace CSC::SVY {

class SurveyControllerC;

/** What an occupation has collected so far. */
struct CollectedT;

/** The measurement of one point. It belongs to its maker and runs while it is attached to the survey
 * controller; deleting it detaches it. A long is 0 when the call is done. */
class OccupationC {
public:
    /** Event of the done subject. */
    enum DoneT { DONE_FINISHED = 1, DONE_CANCELLED = 2, DONE_RECEIVER_LOST = 3 };

    OccupationC();
    OccupationC(const OccupationC&) = delete;
    OccupationC& operator=(const OccupationC&) = delete;
    virtual ~OccupationC();

    long start() { return startAt({}); }

    /** Starts the occupation; epochs before this time do not count. Without a time, an occupation of a single
     * moment is refused while the receiver has no position. */
    long startAt(const SDI::GPSTimeC& time);

    /** Ends the occupation. Refused before its first epoch, unless forced: the occupation then has no
     * position. */
    long stop(bool force);

    bool isAttached() const { return m_poController; }

    /** Event: DoneT, once, when the occupation has ended. */
    BSS::TSK::SubjectC* getDoneSubject() { return &m_oDone; }

    /** The weighted mean of the best epochs of the occupation. RC_NA when it has none. */
    long getPosition(SDI::PositionC& position, SDI::GPSMeasDataC& data) const;

protected:
    /** Whether the antenna stands still during the occupation. */
    virtual bool isStatic() const { return true; }

    virtual void onStarted() {}

    /** Asked after each epoch: whether the occupation ends by itself now. */
    virtual bool isComplete(const CollectedT&) const { return false; }

    /** How far the occupation is, in percent. */
    virtual float progress(const CollectedT&) const { return 0; }

    /** Takes the position of this moment and ends the occupation. */
    void takeMoment();

private:
    friend class SurveyControllerC;

    /** Called with each epoch of the receiver; null when it has no position. */
    void add(const SIM::EpochT* epoch);
    void end(DoneT reason);

    SurveyControllerC* m_poController = nullptr;
    BSS::TSK::SubjectC m_oDone;
    bool m_bRunning = false;
    std::unique_ptr<CollectedT> m_poCollected;
};

/** Collects epochs until the user stops it, or until its criterion is met. */
class NormalOccupationC : public OccupationC {
public:
    void initNormalOccupation(const CCF::OccupationConfigC& configuration)
    {
        m_oConfiguration = configuration;
    }

    /** The progress then goes by the time alone: 100 percent after so many milliseconds. */
    void setIndicatorTime(unsigned long time);
    void setAutoStop(bool stop) { m_oConfiguration.autoStop = stop; }

protected:
    bool isComplete(const CollectedT& collected) const override;
    float progress(const CollectedT& collected) const override;

private:
    CCF::OccupationConfigC m_oConfiguration;
};

/** Takes the position of the moment and has ended when start returns: a user who measures this way presses
 * the next key, or walks on, at once. */
class InstantOccupationC : public OccupationC {
protected:
    bool isStatic() const override { return false; }
    void onStarted() override { takeMoment(); }
};

/** Takes the first epoch after its start. */
class NextEpochOccupationC : public OccupationC {
protected:
    bool isStatic() const override { return false; }
    bool isComplete(const CollectedT&) const override { return true; }
};
class TTPOccupationC : public NextEpochOccupationC {};

/** Solves the ambiguities anew, and ends when that is done. */
class StaticAmbInitOccupationC : public OccupationC {
protected:
    void onStarted() override;
    bool isComplete(const CollectedT& collected) const override;
};

/** Solves the ambiguities on a point with known coordinates. */
class KnownAmbInitOccupationC : public OccupationC {
public:
    /** WGS84, ellipsoidal. */
    void setKnownPosition(const SDI::PositionC& position, float, bool, const char*, unsigned long)
    {
        m_oKnown = position;
    }

    enum InitResultT { INIT_FAILED = 1, INIT_DONE = 2 };
    /** INIT_FAILED when the antenna does not stand over the known point, or has no corrections. */
    int getInitResult() const;

protected:
    void onStarted() override;
    bool isComplete(const CollectedT&) const override { return true; }

private:
    bool isOverKnownPoint() const;

    SDI::PositionC m_oKnown;
};

struct RefCMRExtraInfoT {
    char shortName[9] = "";
    char longName[51] = "";
    char code[17] = "";
    bool set = false;
};

/** The instrument as a reference station, until it is stopped. Nobody takes in what it sends. */
class RefOccupationC : public OccupationC {
public:
    void setRefOutPosition(const SDI::PositionC&, float, bool) {}
    void setCMRExtraInfo(const RefCMRExtraInfoT&) {}
    void setDbInfo(unsigned long, const char*) {}
};

}  // namespace CSC::SVY
