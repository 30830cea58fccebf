#pragma once

#include "GUI_MenuDialog.h"

/** Demonstrations for developers, each started from the test menu. */
class StartMenuDialog : public GUI::MenuDialogC {
public:
    StartMenuDialog();

    void OnSelectionDone() override;
};
