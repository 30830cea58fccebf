/*
 * Checks message texts, their buttons and the way a box gets its answer. Definitions take type,
 * text and button mask from a table by number and fill in values; ShowMessage and ShowMessageBox
 * then return the button pressed, unless a timeout or a SuppressMessageBoxC in scope answers in
 * the user's place. The last test covers how kinds of error turn into texts.
 */
#include "Framework/FWK_MessageInfo.h"
#include "Framework/FWK_Messages.h"

#include "CVT_Converter.h"
#include "InstrumentTest.h"
#include "MessageTable.h"
#include "ODM/Transaction.h"

#include "Tokens/Framework.h"

namespace FWK {

namespace {

using GUI::MessageDialogC;

class MessageTest : public InstrumentTest {};

class SmallMessageTest : public InstrumentTest {
protected:
    // The edition is passed here because the fixture's constructor already starts the instrument,
    // before the test body runs.
    SmallMessageTest() : InstrumentTest(SIM::EDITION_SMALL_GNSS) {}
};

TEST_F(MessageTest, TableGivesTypeTextAndButtons)
{
    const MsgDefC full(MSG_MEMORY_FULL, 0, L"Card");
    EXPECT_EQ(full.GetMsgType(), 0);
    EXPECT_EQ(full.GetResultMask(), 2u);
    EXPECT_GE(full.GetMsgText().Find(L"Card"), 0);

    const MsgDefC noDevice(MSG_NO_MEMORY_DEVICE);
    EXPECT_EQ(noDevice.GetMsgType(), 1);
    EXPECT_EQ(noDevice.GetResultMask(), 16u | 32u);

    // This number gives an empty text, yet still the button mask 2, the same as MSG_MEMORY_FULL
    // has.
    const MsgDefC unknown(1);
    EXPECT_TRUE(unknown.GetMsgText().IsEmpty());
    EXPECT_EQ(unknown.GetResultMask(), 2u);
}

TEST_F(MessageTest, EveryMessageHasAText)
{
    for (const MessageT& message : MESSAGES)
        EXPECT_FALSE(StringC(0, message.textTok).IsEmpty()) << message.number;
}

TEST_F(SmallMessageTest, NoneSendsToWhatSmallReceiversDoNotHave)
{
    for (const MessageT& message : MESSAGES)
        EXPECT_EQ(StringC(0, message.textTok).Find(L"another memory"), -1) << message.number;
    EXPECT_EQ(StringC(0, EMPTY_USER_MENU_TOK).Find(L"CONF"), -1);
}

TEST_F(MessageTest, ValuesStayAsTheyWereTyped)
{
    // The raw string holds a real backslash and percent sign; both must come through the
    // formatting of the message unchanged.
    EXPECT_EQ(MsgDefC(MSG_NR_ALREADY_EXISTS, 0, LR"(A\new %s)").GetMsgText().Find(LR"(A\new %s)"), 0);
}

TEST_F(MessageTest, UserAnswersWithTheButtonsOfTheMessage)
{
    struct {
        int key;
        unsigned long result;
    } const cases[] = {{4, MessageDialogC::MR_YES}, {6, MessageDialogC::MR_NO}};
    for (const auto& [key, result] : cases) {
        unsigned long number = 0;
        answer(key, &number);
        EXPECT_EQ(ShowMessage(MsgDefC(MSG_DELETE, 0, L"A")), result);
        EXPECT_EQ(number, MSG_DELETE);
    }
}

TEST_F(MessageTest, MessageClosesByItselfOnlyWhenAskedTo)
{
    const MsgDefC message(MSG_DELETE, 0, L"A");
    EXPECT_EQ(ShowMessageAutoClose(message, 0, MessageDialogC::MR_YES), MessageDialogC::MR_YES)
        << "not shown";
    // No key is pressed here: three seconds pass and the box closes with the default answer. With
    // 0 above, no box came at all.
    driver.AtModal([this] { driver.Wait(3000); });
    EXPECT_EQ(ShowMessageAutoClose(message, 3, MessageDialogC::MR_YES), MessageDialogC::MR_YES);
}

TEST_F(MessageTest, SuppressedMessagesAnswerThemselvesAndNest)
{
    const MsgDefC message(MSG_DELETE, 0, L"A");
    {
        const SuppressMessageBoxC no(true, MessageDialogC::MR_NO, true);
        {
            const SuppressMessageBoxC yes(true, MessageDialogC::MR_YES, false);
            EXPECT_EQ(ShowMessage(message), MessageDialogC::MR_YES);
        }
        // The inner scope has ended, so the outer answer, MR_NO, counts again. This is also the
        // last text buffered below, and it comes from the scope whose third argument is true.
        EXPECT_EQ(ShowMessageBox(MsgInfoC::eMsgTypeQuestion, 9997, MsgInfoC(L"Go on?")),
                  MessageDialogC::MR_NO);
    }
    const auto& buffered = GUI::DesktopC::Instance()->GetBufferedMessages();
    ASSERT_FALSE(buffered.empty());
    EXPECT_EQ(buffered.back().text, L"Go on?");

    answer(4);
    EXPECT_EQ(ShowMessage(message), MessageDialogC::MR_YES);
}

TEST_F(MessageTest, InformationComposesItsTextWhenItIsShown)
{
    struct NumberInfoC : MsgInfoC {
        StringC GetMessageA() const override
        {
            return StringC().Format("%d/%d", GetMsgType(), GetMsgNumber());
        }
    };
    // The object is made without type or number; the result 3/9997 shows that ShowMessageBox
    // supplies them before the text is asked for.
    const NumberInfoC info;
    StringC shown;
    driver.AtModal([&] {
        shown = driver.Screen().box->text;
        driver.F(1);
    });
    EXPECT_EQ(ShowMessageBox(MsgInfoC::eMsgTypeInfo, 9997, info), MessageDialogC::MR_OK);
    EXPECT_EQ(shown, L"3/9997");
}

TEST_F(MessageTest, ErrorsOfDatabaseAndConversionHaveTheirTexts)
{
    using ODM::DbErrorC;
    EXPECT_EQ(DBErrorMsgInfoC(DbErrorC(DbErrorC::EK_OutOfMemory, "")).GetMessageA(), L"out of memory");
    // The numbers stand at the edges of two ranges: 20000 to 29999 and 40000 to 49999 give
    // JOB_REFUSES_TOK, while 19999, 30000 and 50000 give JOB_ERROR_TOK. EK_NewerVersion has a text
    // of its own.
    struct {
        int kind;
        unsigned short text;
    } const cases[] = {{19999, JOB_ERROR_TOK},   {20000, JOB_REFUSES_TOK},
                       {29999, JOB_REFUSES_TOK}, {30000, JOB_ERROR_TOK},
                       {40000, JOB_REFUSES_TOK}, {49999, JOB_REFUSES_TOK},
                       {50000, JOB_ERROR_TOK},   {DbErrorC::EK_NewerVersion, JOB_VERSION_MSG_TOK}};
    for (const auto& [kind, text] : cases) {
        EXPECT_EQ(DBErrorMsgInfoC(DbErrorC(DbErrorC::KindT(kind), "")).GetMessageA(),
                  StringC().Format(StringC(0, text), kind));
    }
    EXPECT_EQ(CvtErrorMsgInfoC(CVT::ErrorC(CVT::ErrorC::NO_RESULT, "")).GetMessageA(),
              L"Converter exception thrown!");
}

}  // namespace

}  // namespace FWK
