/*
 * Types into a page with a number line and a text line and compares what the lines show, which
 * values they hold and what they notify. Keys and taps go through the driver; an entry stays open
 * until Enter, Esc, a function key or a change of focus ends it, and the value is read from the
 * text at that moment. Formats live in the one ConfigC and messages in the one DesktopC, so tests
 * that change formats put them back, and tests that look at messages clear the old one first.
 */
#include "PageFixture.h"

#include "GUI_CalculatorDataExchange.h"
#include "GUI_Desktop.h"
#include "GUI_EditIp.h"
#include "GUI_SubSystem.h"
#include "Tokens/Gui.h"

namespace GUI {
namespace {

/** A page with a number, a text and keys that read the number. */
class EditPageC : public StandardDialogC {
public:
    // The number line has the focus when a test begins, which is why many tests type without
    // setting it. The ids 1 and 2 are what lineOf, valueOf and Tap are given, and what the notes
    // show in brackets.
    EditPageC()
    {
        number->SetId(1);
        text->SetId(2);
        number->GetFloatInputCtrl()->SetDecimalPlaces(1);
        AddCtrl(number);
        AddCtrl(text);
        SetFunctionKey(KEY_F2, FKDef(L"READ", this));
    }

    // Reads the value without ending the entry itself, so the test sees whether that was done
    // before the handler was called.
    void OnF2Pressed() override { read = number->GetFloatInputCtrl()->GetDouble(); }

    ComboLineCtrlC* const number = new ComboLineCtrlC(IC_Floating);
    ComboLineCtrlC* const text = new ComboLineCtrlC(IC_String);
    double read = 0;
};

class EditTest : public PageTest {
protected:
    EditTest() { show(&page); }

    EditPageC& page = *new EditPageC;
    // Bound to the input control that the line has now, so page must be declared first. Tests that
    // change the kind of input do so on the text line and leave this reference valid.
    EditFloatingCtrlC& number = *page.number->GetFloatInputCtrl();
};

TEST_F(EditTest, FunctionKeyFindsTheTypedValueAndItsObserverHasRun)
{
    NotesC notes(page.number->GetSubject());
    driver.Type(L"12");
    // A note is the code followed by the line's id: 5 comes with the first typed character, 6 at
    // the end of the entry. Two characters give a single 5.
    EXPECT_EQ(notes.take(), "5(1) ");
    EXPECT_EQ(lineOf(1)->cursor, 2);
    // This key leaves the entry open, so the value is still the old 0 although 12 stands on the
    // screen.
    driver.FixKey(KEY_USER);
    EXPECT_TRUE(SubSystemC::IsInEditMode());
    EXPECT_EQ(number.GetDouble(), 0) << "not ended yet";

    // The order matters: the entry ends, its observers hear 6, and then OnF2Pressed reads 12. With
    // one decimal place the line shows 12.0.
    driver.F(2);
    EXPECT_EQ(page.read, 12);
    EXPECT_EQ(notes.take(), "6(1) ");
    EXPECT_EQ(valueOf(1), L"12.0");
    EXPECT_TRUE(page.number->GetChangedByUser());
}

TEST_F(EditTest, CommaIsADecimalPoint)
{
    driver.Type(L"1,8");
    driver.Enter();
    EXPECT_EQ(number.GetDouble(), 1.8);
    // The same keys in a text line must come through unchanged, since the comma is replaced for
    // numbers alone.
    driver.Key(KEYCODE_DOWN);
    driver.Type(L"1,8");
    driver.Enter();
    EXPECT_EQ(valueOf(2), L"1,8");
}

TEST_F(EditTest, NumberOutsideItsRangeStaysAsTyped)
{
    // 0.05 lies below the range and is left as typed instead of being rounded to one place, so the
    // user sees what was refused. 0.17 is accepted and shown as 0.2.
    number.SetRange(0.1, 10);
    driver.Type(L"0.05");
    driver.Enter();
    EXPECT_EQ(valueOf(1), L"0.05");
    EXPECT_EQ(number.Validate(), InputValidationC::RES_Invalid);
    EXPECT_EQ(number.refusal(L"Width"), L"Width must be from 0.1 to 10.0.");
    driver.Type(L"0.17");
    driver.Enter();
    EXPECT_EQ(valueOf(1), L"0.2");
    EXPECT_EQ(number.Validate(), InputValidationC::RES_Valid);
}

TEST_F(EditTest, EscapeBringsBackValueAndMark)
{
    number.SetDouble(7.25);
    NotesC notes(page.number->GetSubject());
    driver.Type(L"12");
    driver.Esc();
    EXPECT_EQ(number.GetDouble(), 7.25);
    EXPECT_FALSE(number.GetChangedByUser());
    // Observers hear the end of an entry that was given up as well; whoever reacts to 6 can't
    // conclude from it that the value is a new one.
    EXPECT_EQ(notes.take(), "5(1) 6(1) ");

    driver.Enter();
    driver.Enter();
    EXPECT_EQ(notes.take(), "") << "opened and closed without typing";
}

// Behind Enter the first typed character replaces the number, unless another key has moved into
// the text before. From 1.3, a 2 alone gives 2.0; after the left key it makes 1.23, shown as 1.2;
// after backspace it completes "1." to 1.2.
TEST_F(EditTest, NumberTypedBehindEnterIsANewOne)
{
    // The keys before what is typed, and what stands there then
    const std::pair<std::wstring, const wchar_t*> CASES[] = {
        {L"", L"2.0"}, {{KEYCODE_LEFT}, L"1.2"}, {{KEYCODE_BACKSPACE}, L"1.2"}};
    for (const auto& [keys, value] : CASES) {
        number.SetDouble(1.3);
        driver.Enter();
        for (const wchar_t key : keys)
            driver.Key(key);
        driver.Type(L"2");
        driver.Enter();
        EXPECT_EQ(valueOf(1), value);
    }
    // Taking back the one character that has replaced the number must bring the old number back,
    // not leave an empty line, whether or not Enter came first.
    for (const bool enter : {true, false}) {
        number.SetDouble(1.3);
        if (enter)
            driver.Enter();
        driver.Type(L"2");
        driver.Key(KEYCODE_BACKSPACE);
        driver.F(2);
        EXPECT_EQ(page.read, 1.3) << "a slip taken back";
    }
    driver.Key(KEYCODE_DOWN);
    driver.Type(L"Gate");
    // The second Enter opens the line again. A text is continued from there, so the 2 is appended,
    // whereas a number would have been replaced.
    driver.Enter();
    driver.Enter();
    driver.Type(L"2");
    driver.Enter();
    EXPECT_EQ(valueOf(2), L"Gate2") << "a text goes on";
    // Without Enter before it the X takes the place of the whole text, and backspace restores
    // Gate2.
    driver.Type(L"X");
    driver.Key(KEYCODE_BACKSPACE);
    driver.Enter();
    EXPECT_EQ(valueOf(2), L"Gate2") << "a slip taken back";
}

TEST_F(EditTest, MovingTheFocusEndsTheEntry)
{
    driver.Type(L"3");
    driver.Key(KEYCODE_DOWN);
    EXPECT_EQ(number.GetDouble(), 3);
    EXPECT_TRUE(page.text->HasFocus());

    driver.Type(L"ab");
    driver.Key(KEYCODE_BACKSPACE);
    driver.Tap(1);
    EXPECT_EQ(page.text->GetStringInputCtrl()->GetString().Str(), L"a");
    EXPECT_TRUE(page.number->HasFocus());
}

TEST_F(EditTest, BlanksAroundATypedTextDoNotBelongToIt)
{
    auto& text = *page.text->GetStringInputCtrl();
    driver.Key(KEYCODE_DOWN);
    const auto typed = [&](const wchar_t* keys) {
        driver.Type(keys);
        driver.Enter();
        return text.GetString().Str();
    };
    // Blanks at both ends go and the one inside stays; a text of blanks alone counts as empty. In
    // password mode every blank is kept, since it may be part of the password.
    EXPECT_EQ(typed(L" Old town "), L"Old town");
    EXPECT_EQ(typed(L"  "), L"");
    EXPECT_TRUE(text.IsEmpty());
    text.SetPwdMode(true);
    EXPECT_EQ(typed(L" x "), L" x ");
}

TEST_F(EditTest, CharactersForWhichThereIsNoRoomAreTold)
{
    page.text->GetStringInputCtrl()->SetCharsCountMax(4);
    page.text->SetFocus();
    // Four characters just fit and cause no message. The fifth is dropped and told at once, before
    // the entry ends.
    driver.Type(L"no 1");
    EXPECT_EQ(driver.Screen().message, L"");
    driver.Type(L"2");
    EXPECT_EQ(driver.Screen().message, L"At most 4 characters.");
    driver.Enter();
    EXPECT_EQ(page.text->GetStringInputCtrl()->GetString(), L"no 1");
}

TEST_F(EditTest, ValuesSetByProgramStayUntouchedWhateverTheLimits)
{
    const double precise = 1234567890.123456;
    const StringC longText = std::wstring(60, L'x');
    number.SetRange(0, 10);
    number.SetDouble(precise);
    page.text->GetStringInputCtrl()->SetCharsCountMax(4);
    page.text->GetStringInputCtrl()->SetString(longText);

    // The line shows one decimal place, but the stored number keeps all its digits. Neither the
    // range nor the length limit is applied to what a program sets, so the page validates although
    // both are exceeded.
    EXPECT_EQ(valueOf(1), L"1234567890.1");
    BaseCtrlC* bad = nullptr;
    EXPECT_EQ(page.ValidateInput(bad), InputValidationC::RES_Valid);
    EXPECT_EQ(number.GetDouble(), precise);
    EXPECT_EQ(page.text->GetStringInputCtrl()->GetString(), longText);
    EXPECT_FALSE(page.number->GetChangedByUser());

    // 11 was typed, so now the limit of 10 counts and ValidateInput hands back the line at fault.
    driver.Type(L"11");
    driver.Enter();
    EXPECT_EQ(page.ValidateInput(bad), InputValidationC::RES_Invalid);
    EXPECT_EQ(bad, page.number);
}

TEST_F(EditTest, EnteringWithoutAnotherTextKeepsTheHiddenDigits)
{
    // Shown as 2.0. Deleting the 0 and typing it again ends with the same text, so the value must
    // not become a plain 2.
    number.SetDouble(2.04999);
    driver.Enter();
    driver.Key(KEYCODE_BACKSPACE);
    driver.Type(L"0");
    driver.Enter();
    EXPECT_EQ(valueOf(1), L"2.0");
    EXPECT_EQ(number.GetDouble(), 2.04999);
}

TEST_F(EditTest, WhatIsNoValueStaysAsTypedAndIsRefused)
{
    // The refused text of one round is still there when the next begins; typing replaces it like a
    // number.
    for (const wchar_t* bad : {L"1.2.3", L"BM7", L"1x5", L"1;8"}) {
        driver.Type(bad);
        driver.Enter();
        EXPECT_EQ(valueOf(1), bad);
        EXPECT_EQ(page.number->Validate(), InputValidationC::RES_Invalid);
    }

    number.SetEmpty();
    EXPECT_EQ(page.number->Validate(), InputValidationC::RES_Invalid);
    page.number->SetEmptyAllowed(true);
    EXPECT_EQ(page.number->Validate(), InputValidationC::RES_Valid);
    // Not-a-number is the same as no value, so a program can empty the line with it.
    number.SetDouble(std::nan(""));
    EXPECT_TRUE(page.number->IsEmpty());
}

TEST_F(EditTest, ARefusedNumberReadsAsBefore)
{
    page.text->SetInputInputControlType(IC_Integer);
    EditIntegerCtrlC& zone = *page.text->GetIntegerInputCtrl();
    zone.SetRange(1, 60);
    zone.SetLong(33);
    page.text->SetFocus();
    // The line shows the refused text while GetLong goes on returning 33. A caller that skips
    // Validate therefore works with the old value unawares. 61 is the first number above the
    // range.
    for (const wchar_t* bad : {L"3-4", L"61", L"1.5"}) {
        driver.Type(bad);
        driver.Enter();
        EXPECT_EQ(valueOf(2), bad);
        EXPECT_EQ(page.text->Validate(), InputValidationC::RES_Invalid);
        EXPECT_EQ(zone.GetLong(), 33);
    }
}

TEST_F(EditTest, WithoutAmOrPmTheHalfOfTheDayStays)
{
    ConfigC::Instance()->SetFormatTime(ConfigC::FT_12Hours);
    page.text->SetInputInputControlType(IC_Time);
    page.text->SetFocus();
    constexpr struct {
        const wchar_t *typed, *shown;
    } ENTRIES[] = {{L"0100PM", L"01:00:00 PM"}, {L"0215", L"02:15:00 PM"}, {L"1215", L"12:15:00 PM"},
                   {L"0015", L"12:15:00 AM"},   {L"0230", L"02:30:00 AM"}, {L"14", L"02:00:00 PM"}};
    // The entries build on each other. 0100PM sets the afternoon, so 0215 and 1215 stay in it;
    // 0015 can only be read on the 24-hour clock and leads to the morning, where 0230 then stays;
    // 14 leads back to the afternoon.
    for (const auto& [typed, shown] : ENTRIES) {
        driver.Type(typed);
        driver.Enter();
        EXPECT_EQ(valueOf(2), shown) << StringC(typed).ToNarrow();
    }
    // The configuration outlives the page, so the format is changed back here.
    ConfigC::Instance()->SetFormatTime(ConfigC::FT_24Hours);
}

TEST_F(EditTest, PasswordIsNeverOnTheScreen)
{
    page.text->GetStringInputCtrl()->SetPwdMode(true);
    page.text->SetFocus();
    // The dots must stand there during the entry too, not just after it; the value itself is the
    // real text.
    driver.Type(L"1234");
    EXPECT_EQ(valueOf(2), L"••••");
    driver.Enter();
    EXPECT_EQ(valueOf(2), L"••••");
    EXPECT_EQ(page.text->GetStringInputCtrl()->GetString().Str(), L"1234");
}

TEST_F(EditTest, LineMayReplaceItsInputAndDeleteItselfInItsNotification)
{
    class ReplacerC : public OBS::CommandC {
    public:
        explicit ReplacerC(EditPageC& page) : m_oPage(page), m_oObserver(this, &ReplacerC::onChange)
        {
            m_oObserver.Attach(page.text->GetSubject());
        }

    private:
        void onChange(unsigned short code, unsigned long)
        {
            // The start of an entry is notified as well; acting on it would take the input away
            // before anything was typed.
            if (code != BaseCtrlC::NTF_EDIT_END)
                return;
            if (m_oPage.text->GetInputControlType() == IC_String) {
                m_oPage.text->SetInputInputControlType(IC_Integer);
                return;
            }
            // The page has to let go of the line before it is deleted. All this happens while the
            // line is still notifying, so nothing in it may be touched once the observers return.
            // From here on page.text dangles, and the test goes on with ids and the other line.
            m_oPage.RemoveCtrl(m_oPage.text);
            delete m_oPage.text;
        }

        EditPageC& m_oPage;
        OBS::ObserverC m_oObserver;
    } replacer(page);

    page.text->SetFocus();
    driver.Type(L"a");
    driver.Enter();
    // The text input that sent the notification has been replaced by an integer input, which takes
    // the 5 below.
    EXPECT_EQ(page.text->GetStringInputCtrl(), nullptr);
    driver.Type(L"5");
    driver.Enter();
    EXPECT_EQ(lineOf(2), nullptr);
    EXPECT_TRUE(page.number->HasFocus());
}

TEST_F(EditTest, AnglesAreTypedInTheFormatTheyAreShownIn)
{
    constexpr double DEGREE = 3.14159265358979323846 / 180;
    ConfigC& config = *ConfigC::Instance();
    // Copies just the units and formats out of the configuration; the cast at the end writes back
    // that same part and nothing else.
    const UnitsFormatsC before = config;
    config.SetUnitAngle(ConfigC::UA_DMS);
    struct {
        InputControlT kind;
        std::function<void()> format;
        double degrees;
        const wchar_t* text;
    } const cases[] = {
        {IC_AngleHz, [&] { config.SetFormatAngleHoriz(ConfigC::FAH_NorthAzimuth); }, 200, L"200°00'00\""},
        {IC_AngleHz, [&] { config.SetFormatAngleHoriz(ConfigC::FAH_SouthAzimuth); }, 200, L"20°00'00\""},
        {IC_AngleHz, [&] { config.SetFormatAngleHoriz(ConfigC::FAH_NorthAnticlockwise); }, 200,
         L"160°00'00\""},
        {IC_AngleHz, [&] { config.SetFormatAngleHoriz(ConfigC::FAH_Bearing); }, 200, L"S 20°00'00\" W"},
        {IC_AngleHz, [&] {}, 100, L"S 80°00'00\" E"},
        {IC_AngleHz, [&] {}, 300, L"N 60°00'00\" W"},
        {IC_AngleV, [&] { config.SetFormatAngleVert(ConfigC::FAV_Elevation); }, 80, L"10°00'00\""},
        {IC_AngleV, [&] { config.SetFormatAngleVert(ConfigC::FAV_Percent); }, std::atan(2) / DEGREE,
         L"50.00"},
        {IC_Latitude, [] {}, -33.5, L"-33°30'00.00000\""},
        {IC_AngleHz, [&] { config.SetUnitAngle(ConfigC::UA_Gon); }, 225, L"S 50.000 W"},
        {IC_Angle, [] {}, 45, L"50.000"},
    };
    // The cases run in order, and one with an empty function keeps the format of the case before.
    // A direction of 200° is 20° from south, 160° anticlockwise and S 20° W; 225° are 250 gon and
    // hence S 50 gon W. A vertical angle of atan(2) has a slope of 1/2, shown as 50.00.
    for (const auto& c : cases) {
        c.format();
        page.text->SetInputInputControlType(c.kind);
        auto& edit = dynamic_cast<EditUnitCtrlC&>(*page.text->GetInputCtrl());
        edit.SetValueStd(c.degrees * DEGREE);
        EXPECT_EQ(valueOf(2), c.text);
        // Emptied first, because typing the text already shown would keep the old value and prove
        // nothing about reading it.
        edit.SetEmpty();
        page.text->SetFocus();
        driver.Type(c.text);
        driver.Enter();
        // The remainder takes out full turns, so -160° and 200° count as the same direction.
        EXPECT_NEAR(std::remainder(edit.GetValueStd() / DEGREE - c.degrees, 360), 0, 1e-9) << c.degrees;
    }
    static_cast<UnitsFormatsC&>(config) = before;
}

TEST_F(EditTest, HemisphereDecidesWhereNoLetterIsTyped)
{
    page.text->SetInputInputControlType(IC_Longitude);
    EditLongitudeCtrlC& edit = *page.text->GetLongitudeInputCtrl();
    edit.SetHemisphere(EditLongitudeCtrlC::AAL_West);
    page.text->SetFocus();
    // 9.30 means 9 degrees and 30 minutes. Without a letter it takes the west that was set and
    // becomes negative; the e typed next turns both the sign and the hemisphere to east.
    driver.Type(L"9.30");
    driver.Enter();
    EXPECT_EQ(valueOf(2), L"9°30'00.00000\" W");
    EXPECT_LT(edit.GetValueStd(), 0);
    driver.Type(L"9.30e");
    driver.Enter();
    EXPECT_GT(edit.GetValueStd(), 0);
    EXPECT_EQ(edit.GetHemisphere(), EditLongitudeCtrlC::AAL_East);
    driver.Type(L"9.30 O");
    driver.Enter();
    EXPECT_EQ(valueOf(2), L"9.30 O") << "west in other languages";
    EXPECT_EQ(page.text->Validate(), InputValidationC::RES_Invalid);
}

TEST_F(EditTest, WhoTypesDecimalDegreesIsToldThatTheyWereReadAsMinutes)
{
    // Digits behind the point are minutes and seconds: 50.000704832 is 0 minutes and 7.04832
    // seconds. 33.9 would be 90 minutes and 50.927 would be 92, so both are refused and stay as
    // typed. 14.0 means the same in either reading and needs no message.
    constexpr struct {
        const wchar_t* typed;
        const wchar_t* shown;
        bool isTold;
    } CASES[] = {
        {L"50.000704832", L"50°00'07.04832\"", true},
        {L"33.9 E", L"33.9 E", true},
        {L"50.927", L"50.927", true},
        {L"14.0", L"14°00'00.00000\"", false},
        {L"50", L"50°00'00.00000\"", false},
        {L"50 30 15.5", L"50°30'15.50000\"", false},
        {L"50°30.5'", L"50°30'30.00000\"", false},
    };
    page.text->SetInputInputControlType(IC_Longitude);
    for (const auto& [typed, shown, isTold] : CASES) {
        // Clears the message of the previous case, which would otherwise be taken for one of this
        // case.
        DesktopC::Instance()->MessageShow(StringC(), 0);
        page.text->SetFocus();
        driver.Type(typed);
        driver.Enter();
        EXPECT_EQ(valueOf(2), shown);
        EXPECT_EQ(DesktopC::Instance()->GetMessageText() == StringC(0, READ_AS_MINUTES_TOK), isTold)
            << StringC(typed).ToNarrow();
    }
}

TEST_F(EditTest, WhoGoesOnTypingBehindEnterReadsWhatHeHasReplaced)
{
    page.text->SetFocus();
    // The first Meadow replaces nothing and the second the same text, so both are silent. Agnes
    // replaces Meadow and is told.
    for (const auto& [typed, told] :
         {std::pair(L"Meadow", L""), {L"Meadow", L""}, {L"Agnes", L"You have typed over Meadow."}}) {
        DesktopC::Instance()->MessageShow(StringC(), 0);
        driver.Type(typed);
        driver.Enter();
        EXPECT_EQ(DesktopC::Instance()->GetMessageText(), told);
    }
    // Two things are to be told at once: the seventh character has no room, and Agnes is gone.
    // Both must fit into one message.
    page.text->GetStringInputCtrl()->SetCharsCountMax(6);
    driver.Type(L"Meadows");
    driver.Enter();
    EXPECT_EQ(DesktopC::Instance()->GetMessageText(), L"At most 6 characters. You have typed over Agnes.");
    /** A page that tells something of the entry where no message stands. */
    struct TellingC : OBS::CommandC {
        void tell(unsigned short code, unsigned long)
        {
            // The message line is still empty when observers hear the end of the entry. What the
            // page says then must not be overwritten by the line's own hint that Meadow was
            // replaced.
            if (code == BaseCtrlC::NTF_EDIT_END && DesktopC::Instance()->GetMessageText().IsEmpty())
                DesktopC::Instance()->MessageShow(L"Known.", 4);
        }
        OBS::ObserverC observer{this, &TellingC::tell};
    } telling;
    telling.observer.Attach(page.text->GetSubject());
    DesktopC::Instance()->MessageShow(StringC(), 0);
    driver.Type(L"Otto");
    driver.Enter();
    EXPECT_EQ(DesktopC::Instance()->GetMessageText(), L"Known.");
    telling.observer.Detach();
    // A password must never be quoted in a message, so the hint about the replaced text is left
    // out.
    page.text->GetStringInputCtrl()->SetPwdMode(true);
    DesktopC::Instance()->MessageShow(StringC(), 0);
    driver.Type(L"secret");
    driver.Enter();
    EXPECT_EQ(DesktopC::Instance()->GetMessageText(), L"");
}

TEST_F(EditTest, CalculatorHandsItsResultToTheEditItWasStartedFrom)
{
    /** Doubles the number, as a calculator does that hands its value back; or ends without one. */
    class CalculatorC : public UTL::CommandI {
    public:
        explicit CalculatorC(bool handsBack) : m_bHandsBack(handsBack) {}
        long Execute() override
        {
            // There is an exchange only while a line that can take a number has the focus.
            CalculatorDataExchangeC* const exchange = CalculatorDataExchangeC::GetInstance();
            if (!exchange)
                return -1;
            exchange->SetCalcInUse(true);
            if (m_bHandsBack)
                exchange->SetCalculatorValue(2 * exchange->GetCalculatorValue());
            exchange->SetCalcInUse(false);
            // The value set after the use has ended must not count as a result: with handsBack
            // false the number stays unmarked, and with true there is a single pair of notes.
            exchange->SetCalculatorValue(exchange->GetCalculatorValue());
            return 0;
        }

    private:
        bool m_bHandsBack;
    };
    const auto press = [](bool handsBack) {
        DesktopC::Instance()->SetCalculatorCommand(std::make_unique<CalculatorC>(handsBack));
        OBS::Handle([] { DesktopC::Instance()->pressCalculator(); });
        EXPECT_EQ(CalculatorDataExchangeC::GetInstance(), nullptr);
    };

    number.SetDouble(4.5);
    NotesC notes(page.number->GetSubject());
    press(false);
    EXPECT_FALSE(number.GetChangedByUser());
    press(true);
    EXPECT_EQ(number.GetDouble(), 9);
    EXPECT_EQ(notes.take(), "5(1) 6(1) ");
    page.text->SetFocus();
    press(true);
    EXPECT_EQ(number.GetDouble(), 9);
    page.text->SetInputInputControlType(IC_Integer);
    // In floating point 4.35 * 100 is a little less than 435, so cutting off the fraction would
    // give 434.
    page.text->GetIntegerInputCtrl()->fromCalculator(4.35 * 100);
    EXPECT_EQ(page.text->GetIntegerInputCtrl()->GetLong(), 435);
    constexpr int LINES = 12;
    for (int i = 0; i < LINES; ++i)
        page.InsertEmptyLine();
    // Moves the text line out of view. A result handed to it all the same would make 435 into 870.
    for (int i = 0; i < LINES; ++i)
        driver.Key(KEYCODE_DOWN);
    press(true);
    EXPECT_EQ(page.text->GetIntegerInputCtrl()->GetLong(), 435) << "the line has been scrolled away";
    DesktopC::Instance()->SetCalculatorCommand(nullptr);
}

TEST_F(EditTest, SliderStopsAtItsEnds)
{
    page.text->SetInputInputControlType(IC_Slider);
    SliderCtrlC& slider = *page.text->GetSliderInputCtrl();
    NotesC notes(page.text->GetSubject());
    // 7 lies outside 1 to 5 and is refused. From 4 the first key reaches 5, and the second changes
    // nothing, so there is just one note.
    EXPECT_FALSE(slider.SetValues(7, 1, 5));
    EXPECT_TRUE(slider.SetValues(4, 1, 5));
    page.text->SetFocus();
    driver.Key(KEYCODE_RIGHT);
    driver.Key(KEYCODE_RIGHT);
    EXPECT_EQ(slider.GetValue(), 5);
    EXPECT_EQ(notes.take(), "11(2) ");
    const RectT line = lineOf(2)->rect;
    const short value = static_cast<short>(line.x + page.text->GetColonPosition());
    // The way of the slider starts behind the colon. Its quarters stand for the values 1 to 5, so
    // place 2 of 4 is the value 3, the one left for the taps beside it.
    const RectT way = SliderWay({value, 0, static_cast<short>(line.x + line.width - value), 1}, true);
    for (const long place : {4, 0, 2}) {
        driver.Tap(way.x + way.width * place / 4, line.y + 5);
        EXPECT_EQ(slider.GetValue(), 1 + place) << "under the finger";
    }
    for (const int beside : {line.x + 1, line.x + line.width - 10}) {
        driver.Tap(beside, line.y + 5);
        EXPECT_EQ(slider.GetValue(), 3) << "the label and the number";
    }
}

TEST_F(EditTest, FieldsTellTheTwoFeetApart)
{
    const UnitsFormatsC before = *ConfigC::Instance();
    page.text->SetInputInputControlType(IC_Distance);
    for (const auto& [feet, name] : {std::pair(ConfigC::UD_IntFoot, L"ft"), {ConfigC::UD_USFoot, L"US ft"}}) {
        ConfigC::Instance()->SetUnitDistance(feet);
        EXPECT_EQ(lineOf(2)->unit, name);
        // 0.3048 m is 1 ft, or 0.999998 US ft, which is also 1.000 at three places. The short unit
        // makes the text exactly 8 characters, the width asked for.
        EXPECT_EQ(EditDistanceCtrlC::Value2String(0.3048, 10, 8), L"1.000 ft") << "with all decimals";
    }
    static_cast<UnitsFormatsC&>(*ConfigC::Instance()) = before;
}

TEST_F(EditTest, StaticTextsFitTheirColumns)
{
    // The second argument is the largest value to show and the third the width. 12.345 gives up a
    // decimal place to stay within 7 characters; 250 is above 100 and is shown as more than the
    // limit.
    EXPECT_EQ(EditDistanceCtrlC::Value2String(0.0123, 10, 7).Str(), L"0.012 m");
    EXPECT_EQ(EditDistanceCtrlC::Value2String(12.345, 100, 7).Str(), L"12.35 m");
    EXPECT_EQ(EditDistanceCtrlC::Value2String(250, 100, 9).Str(), L"> 100.0 m");
    int day = 0, month = 0, year = 0;
    // The number is a Modified Julian Date; its fraction of .7 belongs to the same day and must
    // not round up to the 23rd.
    UnitDateC::Std2DMY(61396.7, day, month, year);
    EXPECT_EQ(std::tuple(day, month, year), std::tuple(22, 12, 2026));
}

TEST_F(EditTest, InternetAddress)
{
    EXPECT_EQ(EditIpCtrlC::IpStringToNum(L"192.168.0.1"), 0xC0A80001u);
    EXPECT_EQ(EditIpCtrlC::IpNumToString(0xC0A80001).Str(), L"192.168.0.1");
    for (const wchar_t* bad : {L"", L"1.2.3", L"1.2.3.256", L"1..2.3", L"1.2.3.4.5", L"1.2.3.x"})
        EXPECT_EQ(EditIpCtrlC::IpStringToNum(bad), 0u);

    page.text->SetInputInputControlType(IC_EditIp);
    EditIpCtrlC& edit = *page.text->GetEditIpCtrl();
    edit.SetByteLimits({1, 223}, {0, 255});
    page.text->SetFocus();
    // 224 is one more than the first byte may be, though any other byte could have it.
    driver.Type(L"224.0.0.1");
    driver.Enter();
    EXPECT_EQ(page.text->Validate(), InputValidationC::RES_Invalid);
    edit.SetIpBytes(10, 0, 0, 7);
    const unsigned long inMemory = edit.GetIpNetworkByteOrder();
    // Looks at the memory and not at the number, so the check holds on little-endian and
    // big-endian machines alike.
    EXPECT_EQ(reinterpret_cast<const unsigned char&>(inMemory), 10) << "first byte first";
    EXPECT_EQ(EditIpCtrlC::IpNumInNetWorkByteOrderToString(inMemory).Str(), L"10.0.0.7");
    driver.Enter();
    driver.Type(L"10.0.0.8");
    driver.Enter();
    EXPECT_EQ(edit.GetString().Str(), L"10.0.0.8") << "a new one, as with numbers";
}

}  // namespace
}  // namespace GUI
