/*
 * Lets the user choose a code block in a combo box, and make or delete blocks in the table that it
 * opens. The table works with the iterator of the combo box, so moving through the rows already
 * moves the choice; the combo box therefore keeps the name chosen before and puts it back unless
 * the table closes with Continue. The page for a new name is a child of the table. Both
 * controllers use the collection of the combo box through a plain pointer, so it must outlive
 * them.
 */
#include "Coding/FWK_TapsetsCodeBlockPages.h"

#include "Framework/FWK_ListPage.h"
#include "Framework/FWK_ListView.h"
#include "Framework/FWK_Messages.h"
#include "Settings/FWK_Form.h"
#include "Settings/FWK_NewComboLine.h"

#include "GUI_ListDyn.h"
#include "GUI_StandardDialog.h"
#include "Tokens/Coding.h"

namespace FWK {

namespace {

constexpr long CTL_TABLE = 1;
constexpr long CTL_NEW_BLOCK = 0;
constexpr unsigned short NAME_LENGTH = 16;

/** The name of a new block. */
class TapsetBlockNewControllerC : public GUI::ControllerC {
public:
    explicit TapsetBlockNewControllerC(TapsetBlockCollectionC* blocks)
        : m_poBlocks(blocks), m_poName(NewComboLine(GUI::IC_String, CODE_BLOCK_TOK))
    {
        m_poName->GetStringInputCtrl()->SetCharsCountMax(NAME_LENGTH);
        auto* page = new GUI::StandardDialogC;
        page->SetHelpTok(CODE_BLOCK_HELP_TOK);
        page->AddCtrl(m_poName);
        AddDialog(0, page, true);
        SetTitleTok(0, NEW_CODE_BLOCK_TITLE_TOK);
        SetFunctionKey(KEY_F1, CONT_TOK);
        SetFunctionKey(KEY_SHIFT_F6, QUIT_TOK);
    }

    StringC GetName() const { return m_poName->GetStringInputCtrl()->GetString(); }

    void OnF1Pressed() override
    {
        // Continue closes the page only once the collection has made the block. After an empty,
        // taken or refused name it stays open with the typed text.
        if (GetName().IsEmpty())
            GetDialog(0)->ShowMsgTok(ENTER_NAME_TOK);
        else if (m_poBlocks->FindCodeBlockByName(GetName()) >= 0)
            ShowMessage(MsgDefC(MSG_NR_ALREADY_EXISTS, 0, Named(CODE_BLOCK_TOK, GetName())));
        else if (m_poBlocks->CreateNewCodeBlock(GetName()))
            Close(EC_KEY_CONT);
    }

private:
    TapsetBlockCollectionC* m_poBlocks;
    GUI::ComboLineCtrlC* m_poName;
};

/** The table of blocks. It moves the iterator of the choice for which it opened. */
class TapsetBlockControllerC : public GUI::ControllerC {
public:
    TapsetBlockControllerC(GUI::ListIteratorC* iterator, TapsetBlockCollectionC* blocks)
        : m_poBlocks(blocks), m_poList(new GUI::ListDynCtrlC(iterator))
    {
        m_poList->AddColTok(CODE_BLOCK_TOK, 0, 0);
        AddView(*m_poList, {{ListColsT::CW_AUTO, ListColsT::AL_LEFT, 0}});
        AddDialog(1, new ListPageC(*this, m_poList), true);
        GetDialog(1)->SetHelpTok(CODE_BLOCKS_HELP_TOK);
        SetTitleTok(0, CODE_BLOCKS_TITLE_TOK);
        SetFunctionKey(KEY_F1, CONT_TOK);
        SetFunctionKey(KEY_SHIFT_F6, QUIT_TOK);
        updateKeys();
    }

    void OnF1Pressed() override { Close(EC_KEY_CONT); }

    void OnF2Pressed() override
    {
        AddController(CTL_NEW_BLOCK, new TapsetBlockNewControllerC(m_poBlocks), true);
    }

    void OnF4Pressed() override
    {
        const StringC block = Named(THE_CODE_BLOCK_TOK, m_poList->GetSelectedStr(false));
        if (ShowMessage(MsgDefC(MSG_DELETE, 0, block)) == GUI::MessageDialogC::MR_YES) {
            m_poList->DeleteSelectedItem();
            updateKeys();
        }
    }

    void OnActiveControllerClosed(long id, long code) override
    {
        // Continue means that the block exists by now. It is selected by name because its place
        // depends on the order of the blocks, and the name must be read before DestroyController()
        // removes the page that holds it.
        if (code == EC_KEY_CONT) {
            m_poList->SetSelectedStr(static_cast<TapsetBlockNewControllerC*>(GetController(id))->GetName(),
                                     false);
        }
        DestroyController(id);
        updateKeys();
        // Quit closes the table too; after any other code the user is back in the table.
        if (code == EC_KEY_QUIT)
            Close(EC_KEY_QUIT);
    }

private:
    void updateKeys()
    {
        // Has to run after each change to the number of blocks. Delete needs a second block: with
        // 2 blocks F4 is there, and after one is deleted the count is 1 and the empty definition
        // takes the key away.
        const size_t count = m_poBlocks->GetBlocks().size();
        SetFunctionKey(KEY_F2, NEW_KEY_TOK, this, count < TapsetBlockCollectionC::GetMaxCodeBlocks());
        SetFunctionKey(KEY_F4, count > 1 ? FKDef(DELETE_KEY_TOK, this) : FKDef());
    }

    TapsetBlockCollectionC* m_poBlocks;
    GUI::ListDynCtrlC* m_poList;
};

}  // namespace

const StringC& TapsetBlockIteratorC::GetElementStr()
{
    // The result is a reference, so the text for a collection without blocks has to outlive the
    // call.
    static const StringC s_sNothing;
    const auto& blocks = m_poBlocks->GetBlocks();
    return blocks.empty() ? s_sNothing : blocks[GetPlace()].GetName();
}

bool TapsetBlockIteratorC::Delete()
{
    const bool deleted = m_poBlocks->DeleteCodeBlock(GetPlace());
    // The old place may now lie behind the last block. A refused deletion leaves the iterator
    // where it is.
    if (deleted)
        Reset();
    return deleted;
}

GUI::TableDialogC* TapsetsCodeBlockComboBoxC::OpenTable(unsigned short)
{
    // Kept as a name, since places shift when blocks are made or deleted in the table.
    m_sChosen = GetSelectedStr(false);
    auto* table = new TapsetBlockControllerC(GetIterator(), m_poBlocks);
    AddController(CTL_TABLE, table, true);
    return static_cast<GUI::TableDialogC*>(table->GetActiveDialog());
}

void TapsetsCodeBlockComboBoxC::pagesClosed(long code)
{
    // Undoes the moves made in the table. If the block chosen before was deleted there, the search
    // gives a negative place and the present selection stays.
    if (code != EC_KEY_CONT && m_poBlocks->FindCodeBlockByName(m_sChosen) >= 0)
        SetSelectedStr(m_sChosen, false);
    ComboBoxDynCtrlC::pagesClosed(code);
}

}  // namespace FWK
