#pragma once

#include "Framework/FWK_SensorManager.h"
#include "Status/FWK_StatusPage.h"

#include "CDV_RealTime.h"
#include "Framework/FWK_ExecuteTester.h"
#include "GUI_TabbedDialog.h"
#include "Jobs/FWK_EditCoordinateCtrl.h"
#include "OBS_Observer.h"
#include "Settings/FWK_RealTimeModel.h"

namespace FWK {

/** Base of the pages about real-time corrections: a rover shows those that come in, a reference station those
 * that it sends. */
class RealTimePageC : public StatusPageC {
protected:
    RealTimePageC(unsigned short title, ConfigRealTimeModeModelC* model);

    ConfigRealTimeModeModelC& Model() const { return *m_spModel; }
    bool IsRover() const { return m_spModel->GetRealTimeMode() == RTM_Rover; }

    // Each answers false while there are no such data.
    bool Read(CDV::REL::RtmeInObservationStatT& statistics) const;
    bool Read(CDV::REL::RtmeInObservationDataT& observations) const;
    bool Read(CDV::REL::RtmeInRtcm1_2ObservationDataT& corrections) const;

private:
    UTL::RefPtrC<ConfigRealTimeModeModelC> m_spModel;
};

/** Format and age of the corrections, and the satellites that they serve. */
class StatusRTGeneralDlgC : public RealTimePageC {
public:
    explicit StatusRTGeneralDlgC(ConfigRealTimeModeModelC* model);

    void RefreshControls() override;

private:
    GUI::ComboLineCtrlC* m_poFormat;
    /** GPS, GLONASS, and Galileo in two lines. */
    std::array<GUI::ComboLineCtrlC*, 4> m_aUsed;
    GUI::ComboLineCtrlC* m_poAge;
    /** The next two lines are null for a reference station. */
    GUI::ComboLineCtrlC* m_poReceived = nullptr;
    GUI::ComboLineCtrlC* m_poNetwork = nullptr;
};

/** The reference station as its corrections describe it. */
class StatusRTReferenceDlgC : public RealTimePageC {
public:
    explicit StatusRTReferenceDlgC(ConfigRealTimeModeModelC* model);

    void RefreshControls() override;

    static StringC translateSensorTypeInString(CDV::REL::eRefSensorType sensor);

private:
    struct StationT {
        CDV::REL::RtmeInReferenceStationT data;
        CDV::REL::eRefSensorType sensor = CDV::REL::REF_SENSOR_UNKNOWN;
        char antenna[32] = "";
    };
    bool Read(StationT& station) const;
    StringC AntennaOf(const StationT& station) const;
    void ShowStation(const StationT& station);
    void ShowNoStation();

    GUI::ComboLineCtrlC* m_poName;
    GUI::ComboLineCtrlC* m_poId;
    GUI::ComboLineCtrlC* m_poAntennaHeight;
    GUI::ComboLineCtrlC* m_poCoordinatesOf;
    EditCoordinateCtrlC m_oCoordinates;
    GUI::ComboLineCtrlC* m_poAntenna;
    GUI::ComboLineCtrlC* m_poSensor;
    /** Null unless the network uses further stations. */
    GUI::ComboLineCtrlC* m_poFurtherStations = nullptr;
    bool m_bViewChosen = false;
};

/** The data that come for one satellite. F2 and F3 step through the satellites. */
class StatusRTDataDlgC : public RealTimePageC {
public:
    explicit StatusRTDataDlgC(ConfigRealTimeModeModelC* model);

    void RefreshControls() override;
    void OnF2Pressed() override { Step(-1); }
    void OnF3Pressed() override { Step(1); }

private:
    struct ObservationT {
        std::uint8_t system;
        const CDV::REL::RtmeObservationT* values;
    };
    void AddObservationLines();
    /** Shows the lines that a satellite of this system can fill. */
    void ShowObservationLines(std::uint8_t system);
    void AddCorrectionLines();
    /** False when there is no satellite to show. */
    bool ShowObservation();
    bool ShowCorrection();
    void ShowSatellite(std::uint8_t system, int number, const BSS::TIM::GpsC& epoch);
    void Step(int step);
    /** Keeps the chosen satellite among so many, and enables the keys that step through them. */
    void SetCount(int count);

    GUI::ComboLineCtrlC* m_poSatellite;
    GUI::ComboLineCtrlC* m_poTime;
    /** The lines of the values, in the order of their table. */
    std::vector<GUI::ComboLineCtrlC*> m_vValues;
    int m_iChosen = 0;
};

using StatusRTGeneralCtrlC = StatusControllerOfC<StatusRTGeneralDlgC>;
using StatusRTReferenceCtrlC = StatusControllerOfC<StatusRTReferenceDlgC>;
using StatusRTDataCtrlC = StatusControllerOfC<StatusRTDataDlgC>;

/** The corrections, the device by which they come, and the reference station. */
class StatusRealTimeCtrlC : public OBS::CommandC, public GUI::TabbedControllerC {
public:
    StatusRealTimeCtrlC();

    /** Begins with the second link of a reference station that sends over two. */
    virtual void ShowRef2() { m_bSecondLink = true; }

    void OnInitController() override;
    void OnControllerClosed(long) override { m_oSensor.Deactivate(); }
    void OnActiveControllerClosed(long id, long code) override;
    void OnTabChange(unsigned char newPage, unsigned char oldPage) override;

    void OnF1Pressed() override { Close(EC_KEY_CONT); }
    /** Shows what comes for each satellite. */
    void OnF4Pressed() override;
    void OnF5Pressed() override;

protected:
    virtual void OnConfigChanged(unsigned short, unsigned long item);

private:
    bool HasTwoLinks() const;
    void ShowLink();
    void AddPages();
    void ShowDataKey(int page);

    UTL::RefPtrC<ConfigRealTimeModeModelC> m_spModel;
    OBS::ObserverC m_oConfig;
    bool m_bSecondLink = false;
    SensorManagerC m_oSensor{GUI::SP_GPS};
};

/** Without real-time corrections there is nothing to show. */
class StatusRealExecuteTesterC : public DefaultExecuteTesterC {
public:
    bool CanExecute() const override;
};

}  // namespace FWK
