#pragma once

#include "GUI_ComboLine.h"
#include "GUI_Controller.h"
#include "GUI_StandardDialog.h"

namespace FWK {

/** Empties the card or the internal memory, whose jobs are closed before, and makes a job on it. */
bool FormatMemoryDevice(int device, bool quick);

/** What is to be formatted, and how. */
class FormatMemDevModelC : public GUI::ModelC {
public:
    enum MethodT { METHOD_QUICK = 0, METHOD_FULL = 1 };

    FormatMemDevModelC();

    /** The memory device, a value of BSS::HAL::MemDeviceType. */
    UTL_FIELD(int, Device, 0)
    UTL_FIELD(int, Method, METHOD_QUICK)
};

class FormatMemDevDlgC : public GUI::StandardDialogC {
public:
    explicit FormatMemDevDlgC(FormatMemDevModelC* model);

    void OnInitDialog() override;
    void RefreshControls() override;
    void UpdateData() override;

private:
    UTL::RefPtrC<FormatMemDevModelC> m_spModel;
    /** Null unless there are two devices to choose from. */
    GUI::ComboBoxCtrlC* m_poDevice = nullptr;
    GUI::ComboBoxCtrlC* m_poMethod = nullptr;
};

/** Formats the card or the internal memory, and the memories of the system and of the programs. */
class FormatMemDevControllerC : public GUI::ControllerC {
public:
    FormatMemDevControllerC();

    void OnInitController() override;
    void OnF1Pressed() override;
    /** Formats the memory of the programs. */
    void OnF4Pressed() override;
    /** Formats the memory of the system. */
    void OnF5Pressed() override;

private:
    FormatMemDevModelC& Model() const { return static_cast<FormatMemDevModelC&>(*GetModel()); }
    /** Waits for the card, then asks the user. */
    bool MayFormat() const;
    /** Formats a memory on which no jobs lie, after two questions. */
    void FormatSystemDevice(int device, unsigned long question, unsigned long secondQuestion);
};

}  // namespace FWK
