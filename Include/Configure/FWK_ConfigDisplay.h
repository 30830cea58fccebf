#pragma once

#include "Programs/FWK_EditMask.h"
#include "Settings/FWK_ConfigController.h"

#include "GUI_Application.h"

#include <array>

namespace FWK {

/** The display masks that the user can change, and how often the pages of a survey show a new position. */
class ConfigDisplayModelC : public ConfigModelC {
public:
    static constexpr int MASKS = 4;

    /** The masks of one sensor. */
    struct SensorT {
        GUI::SensorPlatformT platform;
        std::array<UTL::RefPtrC<ConfigMaskModelC>, MASKS> masks;
    };

    /** Holds the masks of all sensors of the instrument. */
    ConfigDisplayModelC();

    const std::vector<SensorT>& GetSensors() const { return m_vSensors; }
    /** Milliseconds. */
    UTL_FIELD(std::uint32_t, UpdateRate, 0)

    bool LoadConfigData();
    /** Masks that nobody edited stay as they are. False when the set refuses something. */
    bool StoreConfigData();
    void SendUpdateNotification() override;

private:
    std::vector<SensorT> m_vSensors;
};

/** The page of these settings, with a tab for each sensor where there are two. */
class ConfigDisplayTabbedControllerC : public ConfigModelPageC<ConfigDisplayModelC> {
public:
    ConfigDisplayTabbedControllerC();

    void OnInitController() override;
    /** Edits the mask that is chosen on the page. */
    void OnF3Pressed() override;
    void OnActiveControllerClosed(long id, long code) override;

private:
    void edit(const ConfigDisplayModelC::SensorT& sensor, int mask);
};

/** The same page as an application. */
class ConfigAppC : public GUI::SingleControllerAppC {
public:
    ConfigAppC() { SetController(new ConfigDisplayTabbedControllerC); }
};

}  // namespace FWK
