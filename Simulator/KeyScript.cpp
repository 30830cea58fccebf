/*
 * Turns a line of words into steps that press keys, touch the screen, let time pass or change the
 * surroundings of the instrument. The constructor splits the text and translates every word at
 * once, so an unknown word throws before the first step is run. Each step is a function that
 * answers whether it is finished; pressNext() calls the current one and moves on when it is.
 * pressFunctionKey() and pressSideKey() also serve the front, which gives keys and script the same
 * numbering.
 */
#include "KeyScript.h"

#include <charconv>
#include <cmath>
#include <map>
#include <numbers>
#include <optional>
#include <stdexcept>

#include "GUI_Input.h"
#include "SIM_Instrument.h"
#include "SIM_Memory.h"
#include "SIM_Power.h"
#include "SIM_Receiver.h"
#include "StatusBar.h"
#include "Surroundings.h"
#include "UTL_Clock.h"

namespace {

using StepT = std::function<bool()>;

// Wraps an action that is finished after a single call.
StepT once(std::function<void()> action)
{
    return [action = std::move(action)] {
        action();
        return true;
    };
}

// The map is built at the first call and then shared. Its steps keep no state, so stepOf() can
// hand out copies of them.
const std::map<std::string, StepT>& namedKeys()
{
    const auto key = [](wchar_t code) { return once([code] { GUI::InputC::Key(code); }); };
    static const std::map<std::string, StepT> s_keys{
        {"ENTER", key(GUI::KEYCODE_ENTER)},
        {"ESC", key(GUI::KEYCODE_ESC)},
        {"UP", key(GUI::KEYCODE_UP)},
        {"DOWN", key(GUI::KEYCODE_DOWN)},
        {"LEFT", key(GUI::KEYCODE_LEFT)},
        {"RIGHT", key(GUI::KEYCODE_RIGHT)},
        {"PGUP", key(GUI::KEYCODE_PAGE_UP)},
        {"PGDN", key(GUI::KEYCODE_PAGE_DOWN)},
        {"USER", once([] { GUI::InputC::FixKey(KEY_USER); })},
        {"PROG", once([] { GUI::InputC::FixKey(KEY_PROG); })},
        {"CALC", once([] { GUI::InputC::Calculator(); })},
        {"SIDE", once(pressSideKey)},
    };
    return s_keys;
}

template <class T>
bool readNumber(const std::string& text, T& number)
{
    // The number must fill the whole text: "12" is read, while "12x", an empty text or a value too
    // large for T gives false. The content of number counts only when the answer is true.
    const char* const end = text.data() + text.size();
    const auto [stop, error] = std::from_chars(text.data(), end, number);
    return error == std::errc() && stop == end;
}

/** Moves the clock on bit by bit: in between, the user interface does its work as it would in real time. */
StepT waitFor(double seconds)
{
    // Each call advances the clock by at most 10 ms: 0.025 seconds are 25 ms, spent as 10, 10 and
    // 5 in three calls. The remainder lives in the step itself, hence mutable; a wait of 0 is
    // finished at its first call.
    return [left = static_cast<long long>(seconds * 1000)]() mutable {
        constexpr long long BIT = 10;
        const long long bit = std::min(left, BIT);
        left -= bit;
        UTL::ClockC::Advance(bit);
        return left == 0;
    };
}

/** Reads the number of "name:NUMBER", from 0 to the greatest one; nothing for any other word. */
std::optional<double> numberOf(const std::string& word, const char* name, double greatest)
{
    const std::string start = std::string(name) + ":";
    double number = 0;
    // The limits also turn away "inf" and "nan", which from_chars accepts as numbers.
    const bool fits = word.starts_with(start) && readNumber(word.substr(start.size()), number) &&
                      number >= 0 && number <= greatest;
    return fits ? std::optional(number) : std::nullopt;
}

constexpr int CARD = 1;

SIM::InstrumentC& instrument() { return SIM::InstrumentC::Instance(); }

const std::map<std::string, void (*)()>& happenings()
{
    constexpr double WALKING_SPEED = 1.4;
    constexpr double HIGH_WALLS = 1.2;
    static const std::map<std::string, void (*)()> all = {
        {"card:out", [] { instrument().memory().pullCard(); }},
        {"card:in", [] { instrument().memory().insertCard(); }},
        {"power:cut", [] { instrument().power().cut(); }},
        {"walk", [] { walk(WALKING_SPEED, 0); }},
        {"stand", [] { walk(0, 0); }},
        {"sky:blocked", [] { instrument().receiver().blockSky(0, 2 * std::numbers::pi, HIGH_WALLS); }},
        {"sky:open", [] { instrument().receiver().openSky(); }},
        {"corrections:off", [] { instrument().receiver().corrections().link = false; }},
        {"corrections:on", [] { instrument().receiver().corrections().link = true; }},
        {"antenna:on", [] { instrument().receiver().attachAntenna(true); }},
        {"antenna:off", [] { instrument().receiver().attachAntenna(false); }},
    };
    return all;
}

/** The step for a word that tells what happens around the instrument, such as card:out; null for another
 * word. */
StepT happeningOf(const std::string& word)
{
    if (const auto found = happenings().find(word); found != happenings().end())
        return once(found->second);
    if (const auto percent = numberOf(word, "free", 100))
        return once([=] {
            SIM::MemoryC& memory = instrument().memory();
            // Rounded up to whole bytes: free:0.25 on a card of 1000 bytes is 2.5 and leaves 3.
            const double bytes = std::ceil(static_cast<double>(memory.size(CARD)) * *percent / 100);
            memory.setSpace(CARD, static_cast<std::uint64_t>(bytes));
        });
    if (const auto percent = numberOf(word, "charge", 100))
        return once([=] {
            SIM::PowerC& power = instrument().power();
            // Every battery gets the same charge, with decimals cut off: charge:55.9 sets 55.
            for (int i = 0; i < static_cast<int>(power.batteries().size()); ++i)
                power.setCharge(i, static_cast<int>(*percent));
        });
    return nullptr;
}

// Tries the forms of a word one after the other, and capitals matter. A word that looks like one
// form but has a wrong number falls through to the next: F13 is above the last function key,
// matches nothing further down and ends in the exception.
StepT stepOf(const std::string& word)
{
    constexpr int LAST_FUNCTION_KEY = 12;
    if (const auto found = namedKeys().find(word); found != namedKeys().end())
        return found->second;
    // "SF9" is the ninth function key with SHIFT; the number begins behind the two letters, for
    // "F9" behind one.
    const bool shift = word.starts_with("SF");
    int function = 0;
    if ((shift || word.starts_with('F')) && readNumber(word.substr(shift ? 2 : 1), function) &&
        function >= 1 && function <= LAST_FUNCTION_KEY)
        return once([=] { pressFunctionKey(function, shift); });
    if (word.size() == 1 && word[0] >= '0' && word[0] <= '9')
        return once([character = word[0]] { GUI::InputC::Key(static_cast<wchar_t>(character)); });
    if (word.starts_with("type:"))
        return once([text = word.substr(5)] { GUI::InputC::Type(StringC(text)); });
    constexpr double LONGEST_WAIT = 1e6;
    if (const auto seconds = numberOf(word, "wait", LONGEST_WAIT))
        return waitFor(*seconds);
    if (StepT happening = happeningOf(word))
        return happening;
    if (short x1 = 0, y1 = 0, x2 = 0, y2 = 0;
        std::sscanf(word.c_str(), "drag:%hd,%hd,%hd,%hd", &x1, &y1, &x2, &y2) == 4)
        return once([=] { touchScreen({x1, y1}, {x2, y2}); });
    // For "tap:30,40" the comma is at 6, so the two characters from 4 on give x = 30 and the rest
    // from 7 on gives y = 40. A tap is a touch that ends where it began.
    const size_t comma = word.find(',');
    short x = 0;
    short y = 0;
    if (word.starts_with("tap:") && comma != std::string::npos && readNumber(word.substr(4, comma - 4), x) &&
        readNumber(word.substr(comma + 1), y))
        return once([x, y] { touchScreen({x, y}, {x, y}); });
    throw std::invalid_argument("There is no key \"" + word + "\".");
}

/** Words are parted by blanks; one that begins with a quote goes on to the next quote. */
std::vector<std::string> split(const std::string& keys)
{
    std::vector<std::string> words;
    // For "'type:a b' ENTER" the first word runs from 1 to the quote at 9, blank included, and the
    // search goes on at 10. A quote inside a word has no special meaning. When only blanks are
    // left, start becomes npos, which is not below the size and ends the loop.
    for (size_t start = keys.find_first_not_of(' '); start < keys.size();
         start = keys.find_first_not_of(' ', start)) {
        const bool quoted = keys[start] == '\'';
        start += quoted;
        const size_t end = keys.find(quoted ? '\'' : ' ', start);
        if (quoted && end == std::string::npos)
            throw std::invalid_argument("The quote before \"" + keys.substr(start) + "\" has no end.");
        words.push_back(keys.substr(start, end - start));
        // The last word has no end: npos + 1 would wrap to 0 and read the text again from its
        // beginning.
        start = end == std::string::npos ? keys.size() : end + 1;
    }
    return words;
}

}  // namespace

// Keys 1 to 6 keep their number and pass SHIFT on. The others become hot keys counted from 0: 7 to
// 12 give 0 to 5, and with SHIFT 6 to 11.
void pressFunctionKey(int number, bool shift)
{
    constexpr int BELOW_SCREEN = 6;
    if (number <= BELOW_SCREEN)
        GUI::InputC::F(number, shift);
    else
        GUI::InputC::Hotkey(number - BELOW_SCREEN - 1 + (shift ? BELOW_SCREEN : 0));
}

// Takes the index that follows the twelve hot keys of pressFunctionKey().
void pressSideKey()
{
    constexpr int BESIDE_THE_OTHERS = 12;
    GUI::InputC::Hotkey(BESIDE_THE_OTHERS);
}

KeyScriptC::KeyScriptC(const std::string& keys)
{
    for (const std::string& word : split(keys))
        m_vSteps.push_back(stepOf(word));
}

// True means that a step was run, not that it is finished: a wait answers true for each of its
// bits and stays the current step meanwhile. False comes only when no step is left, and an empty
// script gives it at once.
bool KeyScriptC::pressNext()
{
    if (m_uNext == m_vSteps.size())
        return false;
    // A message that the step opens has a loop of its own, which goes on with the keys: then m_uNext has
    // moved already.
    const size_t step = m_uNext;
    if (m_vSteps[step]() && m_uNext == step)
        ++m_uNext;
    return true;
}
