/*
 * Tests the collection of code blocks, first directly and then through the combo box and its
 * table. The fixture reads the blocks of a codelist, and stored() reads them again into a second
 * collection, so that a change counts only if it reached the database. The last test drives the
 * keys of a small application with a single page.
 */
#include "Coding/FWK_TapsetsCodeBlockPages.h"
#include "CodingTest.h"

#include "GUI_StandardDialog.h"

using namespace FWK;

namespace {

class CodeBlocksTest : public CodingTest {
protected:
    CodeBlocksTest() { EXPECT_TRUE(blocks.Read(&codelist)); }

    /** As the job has them, the active one in brackets. */
    StringC stored()
    {
        // Read afresh and compared with the collection under test, so each call also checks that
        // memory and database agree.
        TapsetBlockCollectionC others;
        EXPECT_TRUE(others.Read(&codelist));
        EXPECT_EQ(others.GetBlocks(), blocks.GetBlocks());
        StringC text;
        for (size_t i = 0; i < others.GetBlocks().size(); ++i) {
            const StringC& name = others.GetBlocks()[i].GetName();
            text += i == others.GetActiveCodeBlockId() ? L"[" + name + L"]" : name;
        }
        return text;
    }

    TapsetBlockCollectionC blocks;
};

}  // namespace

TEST_F(CodeBlocksTest, BlocksStayInOrderAndTheActiveOneStaysActive)
{
    EXPECT_EQ(stored(), L"[1]");
    for (const wchar_t* name : {L"C", L"B"})
        EXPECT_TRUE(blocks.CreateNewCodeBlock(name));
    EXPECT_FALSE(blocks.CreateNewCodeBlock(L"B"));
    // The names are sorted, so after C and B were made the order is 1, B, C and place 2 is C.
    EXPECT_TRUE(blocks.SetActiveCodeBlockId(2));
    TapsetElementC oak;
    oak.SetCodeName(L"OAK");
    oak.SetIntendedUseKind(ODM::DbCodeDescriptorC::IUK_PointCode);
    oak.SetStringAttribute(L"7");
    EXPECT_TRUE(blocks.SetTapsetToCodeBlock(2, 8, oak));
    // A block has the places 0 to 8, so 9 is refused.
    EXPECT_FALSE(blocks.SetTapsetToCodeBlock(2, 9, oak));
    // A goes between 1 and B and moves C from place 2 to 3. The active block and its elements must
    // move along.
    EXPECT_TRUE(blocks.CreateNewCodeBlock(L"A"));
    EXPECT_EQ(stored(), L"1AB[C]");
    EXPECT_EQ(blocks.GetBlocks()[3].GetElements()[8], oak);
    EXPECT_TRUE(blocks.DeleteCodeBlock(0));
    EXPECT_EQ(stored(), L"AB[C]");
    // Place 2 is the active block C. Its neighbour B, now the last one, becomes active.
    EXPECT_TRUE(blocks.DeleteCodeBlock(2));
    EXPECT_EQ(stored(), L"A[B]");
    EXPECT_TRUE(blocks.DeleteCodeBlock(1));
    // A is the only block left, and the last one cannot be deleted.
    EXPECT_FALSE(blocks.DeleteCodeBlock(0));
}

TEST_F(CodeBlocksTest, BlocksOfANewerVersionAreLeftAlone)
{
    const auto general = TapsetBlockCollectionC::SearchJobAttachmentRef(
        &codelist, TapsetBlockCollectionC::c_wsz_JA_TAPSET_BLOCK_ID_GENERAL);
    const auto setVersion = [&](int version) {
        write([&] {
            general->GetGenericResult()->SetVariant(L"_TapsetsVersion", {ODM::DbVariantC::VT_Short, version});
        });
    };
    setVersion(2);
    answer(1);
    TapsetBlockCollectionC newer;
    // Version 2 is refused: the collection stays empty and will not create a block, which could
    // otherwise overwrite the newer data.
    EXPECT_FALSE(newer.Read(&codelist));
    EXPECT_TRUE(newer.GetBlocks().empty());
    EXPECT_FALSE(newer.CreateNewCodeBlock(L"A"));
    setVersion(1);
    // With version 1 back, the block that was read in the beginning is still there unchanged.
    EXPECT_EQ(stored(), L"[1]");
}

TEST_F(CodeBlocksTest, BlocksAreMadeAndDeletedWhereTheyAreChosen)
{
    auto* line = new GUI::ComboLineCtrlC;
    line->SetInputCtrl(new TapsetsCodeBlockComboBoxC(&blocks), GUI::IC_ComboBoxDyn);
    auto* page = new GUI::StandardDialogC;
    page->AddCtrl(line);
    auto* application = new GUI::SingleDialogAppC;
    application->SetDialog(page);
    GUI::AppMgntC::SetActiveApp(application);
    OBS::Settle();

    driver.Enter();
    // There is one block, so Delete is not offered.
    EXPECT_EQ(key(4), L"");
    driver.F(2);
    driver.F(1);
    EXPECT_EQ(driver.Screen().pageMessage, L"Enter a name");
    type(L"0");
    driver.F(1);
    // The new block is sorted before 1 and is selected at once.
    EXPECT_EQ(rows(), L"[0] 1");
    driver.F(1);
    EXPECT_EQ(driver.Screen().lines[0].value, L"0");

    driver.Enter();
    // Down moves the iterator that the combo box shares with the table, so Esc has to bring back
    // 0.
    driver.Key(GUI::KEYCODE_DOWN);
    driver.Esc();
    EXPECT_EQ(driver.Screen().lines[0].value, L"0") << "looking is not choosing";

    driver.Enter();
    // The answer is set beforehand, for the question that F4 asks.
    answer(4);
    driver.F(4);
    EXPECT_EQ(rows(), L"[1]");
    EXPECT_EQ(key(4), L"");
    driver.F(1);
    EXPECT_EQ(driver.Screen().lines[0].value, L"1");
}
