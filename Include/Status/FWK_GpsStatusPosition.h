#pragma once

#include "Framework/FWK_SensorManager.h"
#include "Settings/FWK_RealTimeModel.h"
#include "Status/FWK_StatusPage.h"

#include "BSS_Time.h"
#include "GUI_TabbedDialog.h"
#include "Jobs/FWK_EditCoordinateCtrl.h"
#include "Jobs/FWK_SystemOfJob.h"
#include "Map/FWK_MapDialog.h"
#include "OBS_Observer.h"
#include "SDI_Measurement.h"

namespace FWK {

/** The pages of the present position; on a rover also that of the baseline from its reference station. */
class GPSStatusPositionControllerC : public MapControllerC {
public:
    GPSStatusPositionControllerC();

    /** Position and data count only while IsMeasValid is true. */
    const SDI::PositionC& GetPosition() const { return m_oPosition; }
    const SDI::GPSMeasDataC& GetMeasData() const { return m_oData; }
    const StringC& GetLocalTime() const { return m_sLocalTime; }
    bool IsMeasValid() const { return m_bValid; }

    bool IsRover() const { return m_eMode == RTM_Rover; }
    bool IsRtmeOutConfigured() const { return m_eMode == RTM_Reference; }
    const SDI::PositionC& GetRefPosition() const { return m_oReference; }
    bool IsRefPosValid() const { return m_bReferenceValid; }

    void OnInitController() override;
    void OnControllerActivated() override;
    void OnControllerClosed(long code) override;
    void OnF1Pressed() override { Close(EC_KEY_CONT); }

protected:
    /** Called when the receiver has a new position, or none any more. */
    virtual void OnRefreshDialog(unsigned short handle, unsigned long data);

private:
    SDI::PositionC m_oPosition;
    SDI::GPSMeasDataC m_oData;
    StringC m_sLocalTime;
    bool m_bValid = false;
    RealTimeModeT m_eMode = RTM_None;
    SDI::PositionC m_oReference;
    bool m_bReferenceValid = false;
    BSS::TIM::RateC m_oRate;
    OBS::ObserverC m_oObserver;
    SensorManagerC m_oSensor{GUI::SP_GPS};
    /** Positions are shown in the coordinate system of the measurement job, even while the data of another
     * job are open beneath. */
    SystemOfJobC m_oSystem{MeasJob()};
};

/** Base of the pages of a position. */
class PositionPageC : public StatusPageC {
protected:
    explicit PositionPageC(const GPSStatusPositionControllerC* controller);

    const GPSStatusPositionControllerC& Source() const { return *m_poSource; }
    /** Adds two lines for the quality of place and height; a line is empty where its quality is not known. */
    void AddQuality();
    void ShowQuality(bool isKnown);
    void HideQuality(bool hide);

private:
    const GPSStatusPositionControllerC* m_poSource;
    GUI::ComboLineCtrlC* m_poPlaceQuality = nullptr;
    GUI::ComboLineCtrlC* m_poHeightQuality = nullptr;
};

/** Time, coordinates and how good they are: dilutions while the position is navigated, else qualities. */
class StatusPositionDlgC : public PositionPageC {
public:
    explicit StatusPositionDlgC(const GPSStatusPositionControllerC* controller);

    void RefreshControls() override;

private:
    void ShowDilutions(bool isKnown);

    GUI::ComboLineCtrlC* m_poTime;
    GUI::ComboLineCtrlC* m_poLatency;
    EditCoordinateCtrlC m_oCoordinates;
    GUI::ComboLineCtrlC* m_poHdop;
    GUI::ComboLineCtrlC* m_poVdop;
    bool m_bViewChosen = false;
};

/** The baseline from the reference station to the rover. */
class StatusBaselineDlgC : public PositionPageC {
public:
    explicit StatusBaselineDlgC(const GPSStatusPositionControllerC* controller);

    void RefreshControls() override;

private:
    EditCoordDifferenceCtrlC m_oDifference;
    GUI::ComboLineCtrlC* m_poLength;
    bool m_bViewChosen = false;
};

class StatusSpeedDlgC : public PositionPageC {
public:
    explicit StatusSpeedDlgC(const GPSStatusPositionControllerC* controller);

    void RefreshControls() override;

private:
    GUI::ComboLineCtrlC* m_poHorizontal;
    GUI::ComboLineCtrlC* m_poDirection;
    GUI::ComboLineCtrlC* m_poVertical;
};

/** The way of the rover on the map of the job. SHIFT+F4 brings the rover into the middle. */
class StatusMapDlgC : public MapDialogC {
public:
    explicit StatusMapDlgC(const GPSStatusPositionControllerC* controller);

    void RefreshControls() override;
    void OnSHF4Pressed() override;

private:
    /** Nothing while there is no position, or none that the map can show. */
    std::optional<GMP::Point3DC> PlaceOfRover() const;

    const GPSStatusPositionControllerC* m_poSource;
};

class StatusPositionTabbedDlgC : public GUI::TabbedDialogC {
public:
    explicit StatusPositionTabbedDlgC(GPSStatusPositionControllerC* controller);
};

}  // namespace FWK
