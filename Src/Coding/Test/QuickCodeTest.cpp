/*
 * Feeds the quick code handler key by key and checks which code the survey model ends up with. The
 * fixture adds three codes to the measurement job and saves settings with two digits before a test
 * presses keys. press() turns the handler's answer to a key into one character, and chosen() reads
 * the result from the model that handler and test share. Time moves when a test says so, by an
 * underscore among the keys.
 */
#include "Coding/FWK_QuickCodeHandler.h"

#include "../../Framework/Test/InstrumentTest.h"

#include "Jobs/FWK_JobManagement.h"
#include "Jobs/FWK_TransactionManager.h"
#include "Settings/FWK_ConfigCoding.h"

#include "GUI_Input.h"
#include "UTL_Clock.h"

using namespace FWK;

namespace {

class QuickCodeTest : public InstrumentTest {
protected:
    using CodeT = ODM::DbCodeDescriptorC;

    QuickCodeTest()
    {
        // The quick code 1 is also the beginning of 12. With two digits set, 1 needs ENTER to be
        // complete, while 12 is complete at its second digit.
        addCode(L"OAK", L"1");
        addCode(L"ELM", L"12");
        addCode(L"KERB", L"3", CodeT::IUK_LineCode);
        run(1);
        ConfigCodingModelC settings;
        settings.SetQuickCodeSetting(CQC_On);
        settings.SetDigits(2);
        EXPECT_TRUE(settings.SaveData());
        // The handler was built before this body ran, hence before these settings were saved. What
        // the saving set off has to arrive before the first key.
        OBS::Settle();
    }

    static void addCode(const StringC& id, const StringC& shortCut,
                        CodeT::IntendedUseKindT use = CodeT::IUK_PointCode)
    {
        EXPECT_TRUE(TransactionManagerC::Write([&] {
            auto* code = CodeT::CreateCodeDescriptor(AppSystemInfoC::Instance()->GetMeasJobDatabase(false));
            code->SetCodeId(id);
            code->SetIntendedUse(use);
            code->SetWcharShortCut(shortCut);
        }));
    }

    /** What the keys give, one after the other: + a code, - a key for others, . neither. At _ the user looks
     * up. */
    std::string press(const std::wstring& keys)
    {
        std::string answers;
        for (const wchar_t key : keys) {
            // A pause is no key and adds no answer: the four characters of 12_\r give the three
            // answers .+-
            if (key == L'_') {
                UTL::ClockC::Advance(1000);
                continue;
            }
            bool passOn = false;
            const bool found = handler.SetKeyCode(key, passOn);
            // A found code counts before passOn, so + says nothing about whether the key was
            // passed on as well.
            answers += found ? '+' : passOn ? '-' : '.';
        }
        return answers;
    }

    /** As the pages show it. */
    StringC chosen() const { return survey->GetEnteredCode().GetText(); }

    // Has to stand before handler, whose initializer takes the pointer from it.
    const UTL::RefPtrC<SurveyModelC> survey{new SurveyModelC};
    QuickCodeHandlerC handler{survey.get()};
};

}  // namespace

TEST_F(QuickCodeTest, TypedKeysChooseTheCodeOfTheNextPoint)
{
    EXPECT_TRUE(handler.IsQuickCodeEnabled());
    EXPECT_EQ(press(L"12"), ".+");
    EXPECT_EQ(driver.Screen().pageMessage, L"Quick code 12");
    EXPECT_EQ(chosen(), L"ELM");
    EXPECT_EQ(press(L"1\r"), ".+");
    EXPECT_EQ(chosen(), L"OAK");
    // The first ESC drops the 1 and is used up. With no entry open, the second ESC and the ENTER
    // go to others, and 12 starts afresh.
    EXPECT_EQ(press(L"1\x1b\x1b\r12"), "..--.+");
    EXPECT_EQ(press(L"9\r_\r"), "..-") << "the ENTER of an unknown code must not open a line";
    EXPECT_EQ(press(L"3\r"), "..") << "without linework nothing gets the code of a line";
    EXPECT_EQ(press(L"1.12\r"), ".....") << "the rest of a number must not begin an entry";
    EXPECT_EQ(driver.Screen().pageMessage,
              L"No code has this quick code. To type into a line, press ENTER first.");
    EXPECT_EQ(chosen(), L"ELM") << "the last one that there is";
    // Its name in the codelist has changed; the job keeps both.
    addCode(L"BEECH", L"12");
    // ELM still has 12 too; of two codes with one number the later one is taken.
    EXPECT_EQ(press(L"_12"), ".+");
    EXPECT_EQ(chosen(), L"BEECH");
    // It came with a point of another job, where the number was its own.
    const auto jobs =
        JobManagementControllerC::CreateConnection(AppSystemInfoC::MEM_Card, ODM::DbJobC::JK_Job);
    ODM::DbDatabaseInfoC info;
    info.SetDatabaseName("Other");
    jobs->CreateDatabase(info);
    ODM::DbDatabaseC other;
    other.UseConnection(jobs.get());
    other.Open(info, ODM::DbDatabaseC::AS_Write);
    EXPECT_TRUE(TransactionManagerC::Write([&] {
        auto* const ash = CodeT::CreateCodeDescriptor(&other);
        ash->SetCodeId(L"ASH");
        ash->SetIntendedUse(CodeT::IUK_PointCode);
        ash->SetWcharShortCut(L"12");
        ODM::DbJobC::ImportCodeDescriptor(*ash, AppSystemInfoC::Instance()->GetMeasJobDatabase(false));
    }));
    // ASH is now the latest code with 12, but it was imported, so it must not displace BEECH.
    EXPECT_EQ(press(L"_12"), ".+");
    EXPECT_EQ(chosen(), L"BEECH");
}

TEST_F(QuickCodeTest, SlipDoesNotSpoilTheNextCode)
{
    // Backspace takes back one key: 19, backspace, 2 makes 12. ESC is written in octal as \033,
    // which ends after three digits; a hexadecimal escape would swallow the 12 behind it.
    for (const wchar_t* const keys :
         {L"9\b12", L"19\b2", L"19\b\b12", L"1.85\b\b\b\b12", L"19\03312", L"9____12"}) {
        // Chooses OAK first, so that ELM below can come from nothing but the keys under test. The
        // pauses let leftovers of the round before run out.
        EXPECT_EQ(press(L"____1\r"), ".+");
        EXPECT_EQ(press(keys).back(), '+') << keys;
        EXPECT_EQ(chosen(), L"ELM") << keys;
    }
    // Right after 19 the backspace would have been the handler's; after a pause it is passed on.
    EXPECT_EQ(press(L"19_\b"), "..-") << "who has looked up changes the line";
}

TEST_F(QuickCodeTest, ValueEnteredBeforeItsCodeStays)
{
    const auto entered = [this] {
        const EnteredCodeC::ValuesT& values = survey->GetEnteredCode().GetValues();
        return values.empty() ? StringC() : values[0].GetWStringVal();
    };
    press(L"12");
    survey->GetEnteredCode().SetValue({ODM::DbVariantC::VT_WString, StringC(L"2")}, 0);
    // Choosing the same code again must keep the value that was entered for it.
    EXPECT_EQ(press(L"12"), ".+");
    EXPECT_EQ(entered(), L"2");
    press(L"1\r");
    EXPECT_EQ(entered(), L"") << "another code has its own";
}

TEST_F(QuickCodeTest, EnterAndTheKeyThatStopsBelongToTheCodeRightBeforeThem)
{
    const std::wstring arrow(1, GUI::KEYCODE_DOWN);
    // ENTER directly behind a code is swallowed, even twice. After a pause or an arrow key it is
    // passed on, as the arrow itself is.
    for (const auto& [keys, answers] : {std::pair<std::wstring, std::string>(L"12\r\r", ".+.."),
                                        {L"1\r\r", ".+."},
                                        {L"12_\r", ".+-"},
                                        {L"12" + arrow + L"\r", ".+--"}})
        EXPECT_EQ(press(keys), answers);
    press(L"12");
    EXPECT_TRUE(handler.EndsCode());
    press(L"_");
    EXPECT_FALSE(handler.EndsCode());
    // Unlike EndsCode(), this does not run out with time: it depends on the code having the full
    // two digits, as 12 has and 1 has not.
    EXPECT_TRUE(handler.NeedsNoEnter());
    press(L"1\r_");
    EXPECT_FALSE(handler.NeedsNoEnter()) << "it is shorter than the others";
}

TEST_F(QuickCodeTest, WhatWasTypedInPartEndsWithThePoint)
{
    EXPECT_EQ(press(L"1"), ".");
    // Storing a point drops the 1 typed before it. Were it kept, the next 1 would make 11 and ELM
    // would not be found.
    QuickCodeHandlerC::GetQuickCodeStoreSubject()->NotifySync(QuickCodeHandlerC::NC_STORE_BEGINS);
    QuickCodeHandlerC::GetQuickCodeStoreSubject()->NotifySync(QuickCodeHandlerC::NC_STORE_ENDS);
    EXPECT_EQ(press(L"12"), ".+");
    EXPECT_EQ(chosen(), L"ELM");
}

TEST_F(QuickCodeTest, KeysGoToOthersWhileItIsOffOrAPointIsStored)
{
    // The two notifications belong together: the handler is off from the first until the second
    // arrives.
    QuickCodeHandlerC::GetQuickCodeStoreSubject()->NotifySync(QuickCodeHandlerC::NC_STORE_BEGINS);
    EXPECT_FALSE(handler.IsQuickCodeEnabled());
    QuickCodeHandlerC::GetQuickCodeStoreSubject()->NotifySync(QuickCodeHandlerC::NC_STORE_ENDS);
    EXPECT_TRUE(handler.IsQuickCodeEnabled());
    QuickCodeHandlerC::EnableQuickCoding(false);
    // The switch is static and reaches the handler from outside, so what is pending is delivered
    // before the handler is asked.
    OBS::Settle();
    EXPECT_FALSE(handler.IsQuickCodeEnabled());
    EXPECT_EQ(press(L"12"), "--");
}
