#pragma once

#include "Framework/FWK_SensorManager.h"
#include "Status/FWK_GpsSatModel.h"
#include "Status/FWK_StatusPage.h"

#include "GUI_TabbedDialog.h"
#include "GUI_Timer.h"

namespace FWK {

class SatStatusTableDialogC;

/** The age of the almanacs, and how many satellites are in use. */
class AlmanacPageDialogC : public StatusPageC, public GUI::ModelHandlerC {
public:
    explicit AlmanacPageDialogC(GPSSatModelC* model);

    void RefreshControls() override;

private:
    struct SystemT {
        std::uint8_t system;
        GUI::ComboLineCtrlC* almanac;
        GUI::ComboLineCtrlC* satellites;
    };
    std::vector<SystemT> m_vSystems;
};

/** The satellites: a table for each system, the sky and the almanacs. With corrections F3 shows the tables as
 * the reference station hears them. */
class GPSSatelliteControllerC : public GUI::TabbedControllerC, public GUI::TimerC {
public:
    GPSSatelliteControllerC();
    ~GPSSatelliteControllerC() override;

    void OnControllerActivated() override;
    void OnControllerClosed(long code) override;
    void OnTabChange(unsigned char newPage, unsigned char oldPage) override;

    void OnF1Pressed() override { Close(EC_KEY_CONT); }
    void OnF3Pressed() override;

protected:
    /** False while the receiver does not answer; the pages keep what they show. */
    virtual bool LoadSatInfo();
    void OnTimer() override;

private:
    GPSSatModelC& Model() const { return static_cast<GPSSatModelC&>(*GetModel()); }
    void AddTable(SatStatusTableDialogC* table, unsigned short tab);
    void AddRoverPages();
    void ShowView();

    std::vector<SatStatusTableDialogC*> m_vTables;
    /** The pages of sky and almanacs. They stand behind the tables; while the reference station is shown they
     * are kept here. */
    std::array<std::unique_ptr<GUI::DialogC>, 2> m_aRoverPages;
    bool m_bRover = true;
    SensorManagerC m_oSensor{GUI::SP_GPS};
};

}  // namespace FWK
