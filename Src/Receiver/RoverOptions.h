#pragma once

#include "RoverInputPages.h"

#include "GUI_TabbedDialog.h"

#include <functional>

namespace FWK {

class ConfigMountpntModelC;
class ConfigNTripDlgC;

/** Which reference stations a rover accepts, how it reaches them over the internet, and what it does with the
 * coordinate systems and messages that they send. */
class ConfAddRoverOptTabbedControllerC : public RoverInputPageC<ConfigAddRoverOptionsModelC> {
public:
    /** `putDevice` puts the device that the real-time mode page shows on its port; it answers false when that
     * is refused. */
    ConfAddRoverOptTabbedControllerC(
        GUI::ControllerC* parent, ConfigRealTimeModeModelC* mode,
        std::function<bool()> putDevice = [] { return true; });

    bool Accept() override;
    /** The position that the rover sends. */
    void OnF4Pressed() override;
    /** The reference stations that can be heard, or the mountpoints of the caster. */
    void OnF5Pressed() override;
    void OnActiveControllerClosed(long id, long code) override;

protected:
    bool LoadConfigData() override;
    bool StoreConfigData() override;
    void HandOver(ConfigRealTimeModeModelC& mode) const override;

private:
    enum TabT { TAB_GENERAL, TAB_NTRIP };
    enum ControllerT : long { CTL_POSITION, CTL_SCAN, CTL_MOUNTPOINTS };

    /** Adds or removes the tab for sent coordinate systems and messages: not every format carries them, and a
     * scan may choose another format. */
    void adjustTabs();
    void scan();
    void findMountpoints();
    /** Both false when something is missing; its tab is shown and the user is told. */
    bool checkNtrip();
    bool checkNetwork();

    std::function<bool()> m_fPutDevice;
    GUI::TabbedDialogC* m_poTabs;
    /** Null on instruments without networks. */
    ConfigNTripDlgC* m_poNtrip = nullptr;
    UTL::RefPtrC<ConfigMountpntModelC> m_spMountpoints;
};

/** Puts the instrument's default coordinate system into force, and tells the user when that is a change. */
void ActivateDefaultCoordinateSystem();

}  // namespace FWK
