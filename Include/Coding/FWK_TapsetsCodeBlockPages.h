#pragma once

#include "Coding/FWK_TapsetsCodeBlock.h"

#include "GUI_ComboBoxDyn.h"
#include "GUI_Controller.h"
#include "GUI_PlaceIterator.h"

namespace FWK {

/** The names of the code blocks. */
class TapsetBlockIteratorC : public GUI::PlaceIteratorC {
public:
    /** The blocks belong to the caller and must outlast the list. */
    explicit TapsetBlockIteratorC(TapsetBlockCollectionC* blocks) : m_poBlocks(blocks) {}

    const StringC& GetElementStr() override;
    bool IsDeletable() override { return true; }
    bool Delete() override;

protected:
    std::size_t GetCount() const override { return m_poBlocks->GetBlocks().size(); }

private:
    TapsetBlockCollectionC* m_poBlocks;
};

/** A choice of one of the code blocks. In the table that opens for it they are also created and deleted. */
class TapsetsCodeBlockComboBoxC : public GUI::ComboBoxDynCtrlC, public GUI::ControllerC {
public:
    explicit TapsetsCodeBlockComboBoxC(TapsetBlockCollectionC* blocks) : m_poBlocks(blocks) {}

    GUI::ListIteratorC* CreateIterator() override { return new TapsetBlockIteratorC(m_poBlocks); }
    GUI::TableDialogC* OpenTable(unsigned short key) override;
    /** When the user leaves the table without CONT, the former block is chosen again, unless it was
     * deleted. */
    void pagesClosed(long code) override;

private:
    TapsetBlockCollectionC* m_poBlocks;
    /** Name of the block that was chosen when the table opened. */
    StringC m_sChosen;
};

}  // namespace FWK
