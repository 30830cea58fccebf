#pragma once

#include "GUI_ComboLine.h"
#include "GUI_StandardDialog.h"

namespace FWK {

/** Settings for measuring how quickly maps are drawn. */
class PerformanceTestDlgC : public GUI::StandardDialogC {
public:
    PerformanceTestDlgC();

    void RefreshControls() override;
    void UpdateData() override;
    void OnF1Pressed() override;

private:
    std::array<GUI::ComboBoxCtrlC*, 4> m_apoBoxes;
};

}  // namespace FWK
