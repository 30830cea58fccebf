#pragma once

#include "Programs/FWK_EditMask.h"

namespace FWK {

/** Edits the display mask of the page for points that store themselves, in the active configuration set. */
class EditAutoMaskControllerC : public GUI::ControllerC {
public:
    static constexpr int AUTO_MASK = 4;

    explicit EditAutoMaskControllerC(GUI::SensorPlatformT platform = GUI::SubSystemC::GetPlatform());

    /** Stores the mask; when the set refuses it the page stays. */
    void OnF1Pressed() override;

private:
    ConfigMaskC& mask() const { return static_cast<ConfigMaskModelC&>(*GetModel()).GetMaskConfig(); }
};

}  // namespace FWK
