#pragma once

#include "Interfaces/FWK_EditPortDeviceCtrl.h"
#include "Receiver/FWK_AntennaComboLine.h"
#include "Settings/FWK_RealTimeModel.h"
#include "Settings/FWK_SettingsPage.h"

/**
 * The page of the real-time mode opens further pages for parts of the same settings: options of the rover
 * with NTRIP (Src/Receiver/RoverOptions.h), prediction and height filter (Src/Receiver/RoverInputPages.h),
 * and the position that is sent (FWK_ConfigNmeaGgaSend.h). Each of them stores its part at once and also
 * hands it to the model of this page, which would otherwise store the old values over it.
 */
namespace FWK {

/** Whether corrections come in, in which format, over which port, and from what kind of reference station. */
class ConfigRealTimeModeDlgC : public SettingsPageC<ConfigRealTimeModeModelC> {
public:
    /** `options` handles the keys for further options; without it the page has no such keys. */
    explicit ConfigRealTimeModeDlgC(ConfigRealTimeModeModelC* model, GUI::FunctionKeyI* options = nullptr);

    /** Puts the chosen device on the port; false when that is refused, which the user has been told. */
    bool ActivatePort();
    /** The device chosen for the port. */
    CCF::ITF::DeviceProxyPtrT GetDevice() const { return m_oPort.GetDevice(); }

private:
    void addStation();
    void fillFormats();
    void addOptionKeys(RealTimeDataT data);

    RealTimeModeT chosenMode() const;
    RealTimeDataT chosenData() const;
    void ShowStates() override;

    GUI::FunctionKeyI* m_poOptions;
    GUI::ComboLineCtrlC* m_poMode;
    GUI::ComboLineCtrlC* m_poData;
    EditPortDeviceCtrlC m_oPort;
    GUI::ComboLineCtrlC* m_poSensor = nullptr;
    AntennaComboLineC* m_poAntenna = nullptr;
};

class ConfigRealTimeModeControllerC : public ConfigModelPageC<ConfigRealTimeModeModelC> {
public:
    ConfigRealTimeModeControllerC();

    bool Accept() override;
    /** Options of the rover. */
    void OnF2Pressed() override;
    /** Prediction of positions, and how GLONASS is fixed. */
    void OnSHF3Pressed() override;
    /** Height filter. */
    void OnSHF4Pressed() override;
    /** Satellites that send corrections. */
    void OnSHF5Pressed() override;
    void OnActiveControllerClosed(long id, long code) override;

protected:
    bool StoreConfigData() override;

private:
    /** The model with what the user entered so far. */
    ConfigRealTimeModeModelC* takeOver();
};

}  // namespace FWK
