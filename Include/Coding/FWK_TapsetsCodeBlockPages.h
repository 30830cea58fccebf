#pragma once

#include "Coding/FWK_TapsetsCodeBlock.h"

#include "GUI_ComboBoxDyn.h"
#include "GUI_Controller.h"

namespace FWK {

/** The names of the code blocks. */
class TapsetBlockIteratorC : public GUI::ListIteratorC {
public:
    /** The blocks belong to the caller and must outlast the list. */
    explicit TapsetBlockIteratorC(TapsetBlockCollectionC* blocks) : m_poBlocks(blocks) {}

    bool Advance() override { return !IsAtEnd() && ++m_uPlace; }
    bool StepBack() override;
    bool Reset(bool toLast = false) override;
    bool IsAtBegin() override { return m_uPlace == 0; }
    bool IsAtEnd() override { return m_uPlace + 1 >= m_poBlocks->GetBlocks().size(); }
    bool IsEmpty() override { return m_poBlocks->GetBlocks().empty(); }
    const StringC& GetElementStr() override;
    unsigned short GetItemCount() override
    {
        return static_cast<unsigned short>(m_poBlocks->GetBlocks().size());
    }
    bool IsDeletable() override { return true; }
    bool Delete() override;

private:
    TapsetBlockCollectionC* m_poBlocks;
    size_t m_uPlace = 0;
};

/** A choice of one of the code blocks. In the table that opens for it they are also created and deleted. */
class TapsetsCodeBlockComboBoxC : public GUI::ComboBoxDynCtrlC, public GUI::ControllerC {
public:
    explicit TapsetsCodeBlockComboBoxC(TapsetBlockCollectionC* blocks) : m_poBlocks(blocks) {}

    GUI::ListIteratorC* CreateIterator() override { return new TapsetBlockIteratorC(m_poBlocks); }
    GUI::TableDialogC* OpenTable(unsigned short key) override;

private:
    TapsetBlockCollectionC* m_poBlocks;
};

}  // namespace FWK
