#include "KeyScript.h"

#include <charconv>
#include <map>
#include <sstream>

#include "GUI_Input.h"
#include "UTL_Clock.h"

namespace {

using ActionT = std::function<void()>;

const std::map<std::string, ActionT>& namedKeys()
{
    const auto key = [](wchar_t code) { return [code] { GUI::InputC::Key(code); }; };
    static const std::map<std::string, ActionT> s_keys{
        {"ENTER", key(GUI::KEYCODE_ENTER)},
        {"ESC", key(GUI::KEYCODE_ESC)},
        {"UP", key(GUI::KEYCODE_UP)},
        {"DOWN", key(GUI::KEYCODE_DOWN)},
        {"LEFT", key(GUI::KEYCODE_LEFT)},
        {"RIGHT", key(GUI::KEYCODE_RIGHT)},
        {"PGUP", key(GUI::KEYCODE_PAGE_UP)},
        {"PGDN", key(GUI::KEYCODE_PAGE_DOWN)},
        {"USER", [] { GUI::InputC::FixKey(KEY_USER); }},
        {"PROG", [] { GUI::InputC::FixKey(KEY_PROG); }},
    };
    return s_keys;
}

template <class T>
bool readNumber(const std::string& text, T& number)
{
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    return error == std::errc() && end == text.data() + text.size() && !text.empty();
}

ActionT actionOf(const std::string& word)
{
    if (const auto found = namedKeys().find(word); found != namedKeys().end())
        return found->second;
    const bool shift = word.size() == 3 && word[0] == 'S';
    const std::string function = shift ? word.substr(1) : word;
    if (function.size() == 2 && function[0] == 'F' && function[1] >= '1' && function[1] <= '6')
        return [number = function[1] - '0', shift] { GUI::InputC::F(number, shift); };
    if (word.size() == 1 && word[0] >= '0' && word[0] <= '9')
        return [character = word[0]] { GUI::InputC::Key(static_cast<wchar_t>(character)); };
    if (word.starts_with("type:"))
        return [text = word.substr(5)] { GUI::InputC::Type(StringC(text)); };
    double seconds = 0;
    if (word.starts_with("wait:") && readNumber(word.substr(5), seconds) && seconds >= 0)
        return [seconds] { UTL::ClockC::Advance(static_cast<long long>(seconds * 1000)); };
    const size_t comma = word.find(',');
    short x = 0;
    short y = 0;
    if (word.starts_with("tap:") && comma != std::string::npos && readNumber(word.substr(4, comma - 4), x) &&
        readNumber(word.substr(comma + 1), y))
        return [x, y] { GUI::InputC::Tap(x, y); };
    throw std::invalid_argument("There is no key \"" + word + "\".");
}

/** Words are parted by blanks; a typed text may hold blanks when it stands in quotes. */
std::vector<std::string> split(const std::string& keys)
{
    std::vector<std::string> words(1);
    bool quoted = false;
    for (const char character : keys) {
        if (character == '\'')
            quoted = !quoted;
        else if (character != ' ' || quoted)
            words.back() += character;
        else if (!words.back().empty())
            words.emplace_back();
    }
    if (words.back().empty())
        words.pop_back();
    return words;
}

}  // namespace

KeyScriptC::KeyScriptC(const std::string& keys)
{
    for (const std::string& word : split(keys))
        m_vActions.push_back(actionOf(word));
}

bool KeyScriptC::pressNext()
{
    if (m_uNext == m_vActions.size())
        return false;
    m_vActions[m_uNext++]();
    return true;
}
