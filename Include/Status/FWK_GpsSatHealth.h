#pragma once

#include "Status/FWK_GpsSatModel.h"

#include "GUI_StandardDialog.h"

namespace FWK {

/** The satellites of one system by their health, as they were when the page was opened. It deletes itself
 * when it is closed. */
class SatHealthDialogC : public GUI::StandardDialogC, public GUI::ModelHandlerC {
public:
    explicit SatHealthDialogC(std::uint8_t system);

    /** Takes a GPSSatModelC only. */
    bool SetModel(GUI::ModelC* model) override;

    void OnF1Pressed() override { Close(EC_KEY_CONT); }
    /** Leaves the application too. */
    void OnSHF6Pressed() override;

private:
    void AddGroup(const GPSSatModelC& model, unsigned short label, std::uint8_t flags, std::uint8_t mask);

    std::uint8_t m_uSystem;
};

}  // namespace FWK
