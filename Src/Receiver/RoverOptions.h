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
    /** putDevice puts the device that the page of the mode shows on its port; false when it is refused. */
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

    /** Not every format carries coordinate systems and messages, and a scan may choose another one. */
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

/** Makes the coordinate system with which the instrument begins the current one; the user is told of a
 * change.
 */
void ActivateDefaultCoordinateSystem();

}  // namespace FWK
