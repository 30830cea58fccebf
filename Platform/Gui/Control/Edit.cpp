#include "GUI_Edit.h"

#include "Config/Units.h"
#include "GUI_Desktop.h"
#include "GUI_Dialog.h"
#include "GUI_Input.h"
#include "OBS_Later.h"
#include "Tokens/Gui.h"
#include "Tokens/common.h"

namespace GUI {

namespace {

constexpr wchar_t MASK = L'•';

bool isLetterOrDigit(wchar_t character)
{
    return std::iswalnum(static_cast<wint_t>(character)) || character > 127;
}

}  // namespace

StringC InputValidationC::refusal(const StringC& label) const
{
    return StringC().Format(StringC(0, BAD_ENTRY_MSG_TOK), label);
}

StringC EditCtrlC::GetString() const { return m_sRefused.IsEmpty() ? shownText() : m_sRefused; }

void EditCtrlC::SetEmpty()
{
    clearValue();
    valueWasSet();
}

void EditCtrlC::valueWasSet()
{
    m_sRefused = {};
    m_bTyped = false;
}

void EditCtrlC::valueWasTaken()
{
    m_sRefused = {};
    m_bTyped = true;
    SetChangedByUser(true);
    if (!std::exchange(m_oEntry, std::nullopt).value_or(EntryT{}).begun)
        notify(NTF_EDIT_BEGIN);
    notify(NTF_EDIT_END);
}

bool EditCtrlC::SetCharsCountMax(unsigned short count)
{
    if (count == 0)
        return false;
    m_unCharsMax = count;
    return true;
}

bool EditCtrlC::SetAllowedCharsDef(int allowed)
{
    if (allowed < AC_Text || allowed > AC_UserDefined)
        return false;
    m_iAllowed = allowed;
    return true;
}

bool EditCtrlC::SetAllowedCharsStr(const StringC& characters)
{
    m_sAllowed = characters;
    return true;
}

bool EditCtrlC::SetPwdMode(bool masked)
{
    m_bMasked = masked;
    return true;
}

bool EditCtrlC::SetCursorPosOnEntering(unsigned short position)
{
    m_unCursorOnEntering = position;
    return true;
}

InputValidationC::ResultT EditCtrlC::Validate()
{
    if (IsEmpty())
        return GetEmptyAllowed() ? RES_Valid : RES_Invalid;
    return m_sRefused.IsEmpty() && (!m_bTyped || isInRange()) ? RES_Valid : RES_Invalid;
}

bool EditCtrlC::IsEmpty() const { return !hasValue() && m_sRefused.IsEmpty(); }

bool EditCtrlC::isAllowed(wchar_t character) const
{
    if (!m_sAllowed.IsEmpty())
        return m_sAllowed.Find(character) >= 0;
    const auto oneOf = [character](std::wstring_view set) { return set.find(character) != set.npos; };
    switch (m_iAllowed) {
    case AC_NumInt:
        return oneOf(L"0123456789") || (character == L'-' && !m_bMasked);
    case AC_NumReal:
        return oneOf(L"0123456789.-+");
    case AC_FileName:
        return character != 127 && !oneOf(L"\\/:*?\"<>|");
    case AC_AlphaNumeric:
        return isLetterOrDigit(character);
    case AC_HostName:
        return character < 127 && (isLetterOrDigit(character) || oneOf(L".-_"));
    default:
        return true;
    }
}

void EditCtrlC::writeValue(ScreenT::LineT& line)
{
    line.value = m_oEntry ? StringC(m_oEntry->text) : GetString();
    line.unit = shownUnit();
    line.cursor = m_oEntry ? static_cast<int>(m_oEntry->cursor) : -1;
    if (m_bMasked)
        line.value = std::wstring(static_cast<size_t>(line.value.GetLength()), MASK);
}

bool EditCtrlC::handleKey(wchar_t key)
{
    if (GetCtrlState() != CS_ReadWrite)
        return false;
    if (!m_oEntry) {
        if (key == KEYCODE_ENTER || key == KEYCODE_BACKSPACE)
            open(GetString().Str(), key == KEYCODE_ENTER ? m_unCursorOnEntering : std::wstring::npos);
        else if (IsCharacterKey(key))
            open({}, 0);
        else
            return false;
        return key == KEYCODE_ENTER || handleKey(key);
    }
    m_oEntry->moved |= key == KEYCODE_LEFT || key == KEYCODE_RIGHT;
    switch (key) {
    case KEYCODE_ENTER:
    case KEYCODE_ESC:
        endEdit(key == KEYCODE_ENTER);
        return true;
    case KEYCODE_LEFT:
        m_oEntry->cursor -= m_oEntry->cursor > 0;
        return true;
    case KEYCODE_RIGHT:
        m_oEntry->cursor += m_oEntry->cursor < m_oEntry->text.size();
        return true;
    case KEYCODE_BACKSPACE:
        if (m_oEntry->cursor > 0) {
            m_oEntry->text.erase(--m_oEntry->cursor, 1);
            wasTyped();
        }
        return true;
    default:
        if (!IsCharacterKey(key))
            return false;
        type(key);
        return true;
    }
}

void EditCtrlC::open(const std::wstring& text, size_t cursor)
{
    m_oEntry = EntryT{text, std::min(cursor, text.size()), text.empty()};
}

void EditCtrlC::type(wchar_t character)
{
    // In many countries the keyboard writes the decimal point as a comma.
    if (character == L',' && !isAllowed(character) && isAllowed(L'.'))
        character = L'.';
    if (beginsAnew(character) && !m_oEntry->begun && m_oEntry->cursor == m_oEntry->text.size())
        open({}, 0);
    if (isAllowed(character) && m_oEntry->text.size() < m_unCharsMax) {
        m_oEntry->text.insert(m_oEntry->cursor++, 1, character);
        wasTyped();
    } else if (isAllowed(character) && m_oEntry->text.size() > 0) {
        // Without it, "Raised hide no 12" would become "Raised hide no 1" unseen.
        constexpr unsigned long SECONDS = 4;
        DesktopC::Instance()->MessageShow(mostText(), SECONDS);
    } else if (!m_oEntry->begun && m_oEntry->text.empty()) {
        // A key that means nothing here leaves the old value in place.
        m_oEntry.reset();
    }
}

StringC EditCtrlC::mostText() const
{
    return StringC().Format(StringC(0, MOST_CHARACTERS_TOK), m_unCharsMax);
}

void EditCtrlC::wasTyped()
{
    if (!std::exchange(m_oEntry->begun, true))
        notify(NTF_EDIT_BEGIN);
}

void EditCtrlC::endEdit(bool accept)
{
    const std::optional<EntryT> entry = std::exchange(m_oEntry, std::nullopt);
    if (!entry || !entry->begun)
        return;
    StringC before;
    const StringC news = DesktopC::Instance()->GetMessageText();
    // When the user deletes all characters of a new entry, the old value is back. Only deleting the old text
    // itself empties a line.
    if (accept && !(entry->anew && entry->text.empty())) {
        SetChangedByUser(true);
        if (m_bTyped && entry->anew && !m_bMasked)
            before = GetString();
        // An entry that ends with the old text leaves the value as it is, with the digits that the text does
        // not show.
        if (entry->text != GetString().Str())
            take(entry->text);
    }
    notify(NTF_EDIT_END);
    if (!before.IsEmpty())
        OBS::Later([this, alive = life(), before, news] {
            if (!alive.expired() && DesktopC::Instance()->GetMessageText() == news)
                tellTypedOver(before);
        });
}

void EditCtrlC::tellTypedOver(const StringC& before) const
{
    constexpr unsigned long SECONDS = 4;
    const StringC now = GetString(), news = DesktopC::Instance()->GetMessageText();
    if (now.IsEmpty() || now == before)
        return;
    // That the text was cut stays in sight.
    DesktopC::Instance()->MessageShow((news == mostText() ? news + L" " : StringC()) +
                                          StringC().Format(StringC(0, TYPED_OVER_TOK), before),
                                      SECONDS);
}

void EditCtrlC::take(StringC text)
{
    // A text of AC_UserDefined may be a part of a longer one, where a blank at its end parts it from the
    // next: the blanks stay.
    if (!m_bMasked && m_iAllowed != AC_UserDefined)
        text.Trim();
    m_sRefused = {};
    m_bTyped = true;
    if (text.IsEmpty())
        clearValue();
    else if (!readValue(text))
        m_sRefused = text;
}

void EditCtrlC::OnFocusLost()
{
    // A page that is only covered keeps the entry open.
    if (const DialogC* page = dialog(); page && page->isShown())
        endEdit(true);
}

bool EditStringCtrlC::SetString(const StringC& text)
{
    m_sText = text;
    valueWasSet();
    return true;
}

bool EditStringCtrlC::readValue(const StringC& text)
{
    m_sText = text;
    return true;
}

bool EditNumberCtrlC::SetDecimalPlaces(int places)
{
    constexpr int MOST = 15;
    if (places < 0 || places > MOST)
        return false;
    m_iDecimalPlaces = places;
    return true;
}

bool EditNumberCtrlC::setNumber(double number)
{
    valueWasSet();
    if (std::isfinite(number))
        m_oNumber = number;
    else
        m_oNumber.reset();
    return m_oNumber.has_value();
}

void EditNumberCtrlC::takeNumber(double number)
{
    if (!std::isfinite(number))
        return;
    m_oNumber = number;
    valueWasTaken();
}

bool EditNumberCtrlC::setRange(double low, double high)
{
    if (!(low <= high))
        return false;
    m_dLow = low;
    m_dHigh = high;
    return true;
}

bool EditNumberCtrlC::isWithin(double number) const
{
    // A limit typed in another unit may differ from the limit in its last digit.
    const double tolerance = 1e-12 * std::max(std::fabs(number), 1.0);
    return number >= m_dLow - tolerance && number <= m_dHigh + tolerance;
}

StringC EditNumberCtrlC::refusal(const StringC& label) const
{
    using LimitsT = std::numeric_limits<double>;
    const StringC low = textOf(m_dLow);
    const StringC high = textOf(m_dHigh);
    const std::optional<double> typed = numberOf(GetString());
    // Angles have limits that would only confuse: they differ with what the user counts them from.
    const bool hasLimits = m_dLow > LimitsT::lowest() && m_dHigh < LimitsT::max() && !isAngle();
    // Limits that the line can only show rounded would be refused, too.
    const auto isTaken = [this](const StringC& text) { return isWithin(numberOf(text).value_or(NAN)); };
    if (!hasLimits || !typed || isWithin(*typed) || !isTaken(low) || !isTaken(high))
        return EditCtrlC::refusal(label);
    const StringC unit = shownUnit();
    return StringC().Format(StringC(0, LIMITS_MSG_TOK), label, low,
                            high + (unit.IsEmpty() ? L"" : L" ") + unit);
}

bool EditNumberCtrlC::isAllowed(wchar_t character) const
{
    // Wrong characters are taken, too, and the entry is refused in the end: if they were left out, BM7 would
    // become a height of 7, and 1;8 one of 18. Only a blank and the sign of the unit add nothing.
    return std::wstring_view(characters()).find(character) != std::wstring_view::npos ||
           isLetterOrDigit(character) ||
           (character != L',' && character != L' ' && shownUnit().Find(character) < 0);
}

StringC EditNumberCtrlC::textOf(double number) const
{
    constexpr int USUAL = 3;
    return decimalPlaces(-1) >= 0 ? Units::numberText(number, decimalPlaces(0))
                                  : Units::shortNumberText(number, 0, USUAL);
}

std::optional<double> EditNumberCtrlC::numberOf(const StringC& text) const { return Units::readNumber(text); }

bool EditNumberCtrlC::readValue(const StringC& text)
{
    const std::optional<double> typed = numberOf(text);
    const bool isWhole = std::wstring_view(characters()).find(L'.') == std::wstring_view::npos;
    if (!typed || (isWhole && *typed != std::round(*typed)))
        return false;
    const std::optional<double> before = std::exchange(m_oNumber, typed);
    if (isInRange())
        return true;
    m_oNumber = before;
    return false;
}

std::optional<double> EditValueCtrlC::numberOf(const StringC& text) const
{
    const std::optional<double> number = EditUnitCtrlC::numberOf(text);
    return decimalPlaces(-1) == 0 && number && *number != std::round(*number) ? std::nullopt : number;
}

/** Rounds to the nearest number, not down: for 4.35 × 100 the calculator shows 435, but its result is a
 * little less. */
void EditIntegerCtrlC::fromCalculator(double value) { takeNumber(std::round(value)); }

StringC EditIntegerCtrlC::textOf(double number) const { return Units::numberText(number, 0); }

StringC FlexEditFloatingCtrlC::textOf(double number) const
{
    constexpr int MOST = 12;
    return Units::shortNumberText(number, decimalPlaces(0), MOST);
}

}  // namespace GUI
