/*
 * Lays out the keys of the front as a list of buttons, draws that list and turns places on the
 * front into actions. The constructor fills m_vKeys; afterwards paint() and press() work from the
 * same list. A key acts as soon as it goes down, while a touch of the screen is only noted by
 * press() and carried out by release(). SHIFT may come from the front or from the keyboard, and
 * isShifted() joins both for the labels, the letters and the function keys.
 */
#include "Front.h"

#include "GUI_Input.h"
#include "KeyScript.h"
#include "Painter.h"
#include "Pictures.h"
#include "StatusBar.h"
#include "Surroundings.h"

namespace {

constexpr double SCREEN_X = (FrontC::WIDTH - GUI::SCREEN_WIDTH) / 2;
constexpr double SCREEN_Y = 16;
constexpr double KEY_HEIGHT = 19;
constexpr double GAP = 3.5;
constexpr double ROW = KEY_HEIGHT + GAP;
constexpr double FIRST_ROW = SCREEN_Y + GUI::SCREEN_HEIGHT + 8;
/** Top of the first row of characters, below the function keys and the hot keys. */
constexpr double LETTERS = FIRST_ROW + 2 * ROW;
constexpr int FUNCTION_KEYS = 6;
/** The function keys lie below their labels on the screen. */
constexpr double FUNCTION_PITCH = 49.4;

constexpr ColourT BODY = colour(0x2B3944);
constexpr ColourT EDGE = colour(0x3E4F5C);
constexpr ColourT KEY_LINE = colour(0x627684);
constexpr ColourT KEY_ON = colour(0x0E7A9C);

}  // namespace

// Keys are added only here: m_poPressed points into m_vKeys, and a later addition could move the
// buttons. The actions capture this, so they stay bound to this one object.
FrontC::FrontC(HeldKeyC& keys) : m_oHeld(keys)
{
    addFunctionKeys();
    addCharacters();
    addControlKeys();
    addSideKey();
}

void FrontC::addKey(const PlaceT& place, const StringC& label, std::function<void()> action, unsigned glyph)
{
    m_vKeys.push_back({place, label, glyph, std::move(action), nullptr});
}

void FrontC::addFunctionKeys()
{
    // Two rows of six: i = 7 gives column 1 of row 1 and the label F8. The action calls the member
    // pressFunctionKey(), which looks at SHIFT at the time of the press.
    for (int i = 0; i < 2 * FUNCTION_KEYS; ++i)
        addKey({SCREEN_X + i % FUNCTION_KEYS * FUNCTION_PITCH, FIRST_ROW + i / FUNCTION_KEYS * ROW,
                FUNCTION_PITCH - GAP, KEY_HEIGHT},
               StringC().Format("F%d", i + 1), [this, i] { pressFunctionKey(i + 1); });
    const double x = SCREEN_X + FUNCTION_KEYS * FUNCTION_PITCH;
    addKey(
        {x, FIRST_ROW, SCREEN_X + GUI::SCREEN_WIDTH - x, ROW + KEY_HEIGHT}, "",
        [this] { m_bShift = !m_bShift; }, glyph::SHIFT);
    // back() is the SHIFT key just added, so this must directly follow its addKey(). As it asks
    // isShifted(), the key also lights up while SHIFT of the keyboard is held.
    m_vKeys.back().isOn = [this] { return isShifted(); };
}

void FrontC::addCharacters()
{
    constexpr std::string_view ROWS[] = {"1234567890", "QWERTYUIOP", "ASDFGHJKL-", "ZXCVBNM._ "};
    // Ten keys of this pitch take 204 units, which keeps them left of the control keys at 208.
    constexpr double PITCH = 20.4;
    for (size_t row = 0; row < std::size(ROWS); ++row) {
        for (size_t i = 0; i < ROWS[row].size(); ++i) {
            const char character = ROWS[row][i];
            const PlaceT place(SCREEN_X + static_cast<double>(i) * PITCH,
                               LETTERS + static_cast<double>(row) * ROW, PITCH - GAP, KEY_HEIGHT);
            addKey(place, character == ' ' ? "SP" : std::string(1, character), [this, character] {
                // Decided at the time of the press: Q gives q under SHIFT, while digits and signs
                // stay as they are.
                const bool small = isShifted() && character >= 'A' && character <= 'Z';
                m_oHeld.press(static_cast<wchar_t>(small ? character - 'A' + 'a' : character));
            });
        }
    }
}

void FrontC::addControlKeys()
{
    constexpr double X = SCREEN_X + 208;
    constexpr double PITCH = 28.9;
    const auto key = [this](int column, int row, const char* label, wchar_t code, unsigned glyph = 0) {
        addKey(
            {X + column * PITCH, LETTERS + row * ROW, PITCH - GAP, KEY_HEIGHT}, label,
            [this, code] {
                // BACKSPACE leaves SHIFT on, as small letters may follow.
                m_bShift = m_bShift && code == GUI::KEYCODE_BACKSPACE;
                m_oHeld.press(code);
            },
            glyph);
    };
    // These keys go straight to the user interface and not through m_oHeld, so holding them
    // repeats nothing.
    const auto fixedKey = [this](int column, const char* label, FixKeys fixed) {
        addKey({X + column * PITCH, LETTERS, PITCH - GAP, KEY_HEIGHT}, label, [this, fixed] {
            m_bShift = false;
            GUI::InputC::FixKey(fixed);
        });
    };
    fixedKey(0, "USER", KEY_USER);
    fixedKey(1, "PROG", KEY_PROG);
    key(2, 0, "", GUI::KEYCODE_BACKSPACE, glyph::BACKSPACE);
    key(3, 0, "", GUI::KEYCODE_POWER, glyph::POWER);
    key(0, 1, "ESC", GUI::KEYCODE_ESC);
    // ESC reaches over rows 1 and 2 of its column: 22.5 + 19 = 41.5 high. This changes the key
    // added last, so it has to stay right behind it.
    m_vKeys.back().place.height = ROW + KEY_HEIGHT;
    key(1, 1, "", GUI::KEYCODE_PAGE_UP, glyph::PAGE_UP);
    key(2, 1, "", GUI::KEYCODE_UP, glyph::UP);
    key(3, 1, "", GUI::KEYCODE_PAGE_DOWN, glyph::PAGE_DOWN);
    key(1, 2, "", GUI::KEYCODE_LEFT, glyph::LEFT);
    key(2, 2, "", GUI::KEYCODE_DOWN, glyph::DOWN);
    key(3, 2, "", GUI::KEYCODE_RIGHT, glyph::RIGHT);
    key(0, 3, "ENTER", GUI::KEYCODE_ENTER);
    // ENTER covers three columns, 3 * 28.9 - 3.5 = 83.2 wide, and leaves the fourth to CALC.
    m_vKeys.back().place.width = 3 * PITCH - GAP;
    addKey({X + 3 * PITCH, LETTERS + 3 * ROW, PITCH - GAP, KEY_HEIGHT}, "CALC", [this] {
        m_bShift = false;
        GUI::InputC::Calculator();
    });
}

void FrontC::addSideKey()
{
    constexpr double KEY_WIDTH = 9, KEY_LENGTH = 42;
    addKey({WIDTH - 3 - KEY_WIDTH, SCREEN_Y + GUI::SCREEN_HEIGHT / 2 - KEY_LENGTH / 2, KEY_WIDTH, KEY_LENGTH},
           "", pressSideKey);
    m_vKeys.back().isThere = isTotalStation;
}

void FrontC::paintKey(BrushC& brush, const ButtonT& key) const
{
    const PlaceT& place = key.place;
    // Only SHIFT is given an isOn here, so it has to be tested before it is called.
    if (&key == m_poPressed || (key.isOn && key.isOn()))
        brush.fill(place, KEY_ON, 3.5);
    brush.frame(place, KEY_LINE, 3.5);
    if (key.glyph)
        brush.icon(place.x + place.width / 2, place.y + place.height / 2, key.glyph, 11, look::WHITE);
    else
        brush.text(place.inset(1.5), key.label,
                   {key.label.GetLength() > 1 ? 7.4 : 9.0, MEDIUM, look::WHITE, CENTRE});
}

void FrontC::paint(BrushC& brush, const GUI::ScreenT& screen, const StatusT& status) const
{
    brush.fill({0, 3, WIDTH, HEIGHT}, look::INK, 18, 0.18);
    brush.fill({0, 0, WIDTH, HEIGHT}, EDGE, 18);
    brush.fill({1.5, 1.5, WIDTH - 3, HEIGHT - 3}, BODY, 16.5);
    for (const ButtonT& key : m_vKeys)
        if (key.isShown())
            paintKey(brush, key);

    cairo_t* const target = brush.target();
    cairo_save(target);
    cairo_translate(target, SCREEN_X, SCREEN_Y);
    brush.clip({0, 0, GUI::SCREEN_WIDTH, GUI::SCREEN_HEIGHT});
    // A copy, as the caller's screen must not change: under SHIFT, labels 6 to 11 are laid over
    // labels 0 to 5, and the bar shows the second row.
    GUI::ScreenT shown = screen;
    if (isShifted())
        std::copy_n(shown.keys.begin() + FUNCTION_KEYS, FUNCTION_KEYS, shown.keys.begin());
    paintScreen(target, shown, status);
    cairo_restore(target);
}

bool FrontC::press(double x, double y)
{
    const double screenX = x - SCREEN_X;
    const double screenY = y - SCREEN_Y;
    const bool isOnScreen =
        screenX >= 0 && screenX < GUI::SCREEN_WIDTH && screenY >= 0 && screenY < GUI::SCREEN_HEIGHT;
    if (isOnScreen && screenY < GUI::KEYS_TOP) {
        m_oTouch = GUI::PointT{static_cast<short>(screenX), static_cast<short>(screenY)};
        return true;
    }
    // The labels at the lower edge of the screen are the function keys too, but without gaps.
    if (isOnScreen) {
        // Moves the point to the left edge of its column: 120 / 49.4 = 2.4 gives column 2, the key
        // F3. From 296.4 on it is column 6, where the SHIFT key lies.
        x = SCREEN_X + std::floor(screenX / FUNCTION_PITCH) * FUNCTION_PITCH;
        y = FIRST_ROW;
    }
    m_poPressed = buttonAt(m_vKeys, x, y);
    if (m_poPressed)
        m_poPressed->action();
    return m_poPressed;
}

// Pressing and letting go of the keyboard's SHIFT both switch off the front's own, so none is left
// behind afterwards.
void FrontC::holdShift(bool held)
{
    m_bShiftHeld = held;
    m_bShift = false;
}

void FrontC::pressFunctionKey(int number)
{
    ::pressFunctionKey(number, isShifted());
    // Comes after the press, which still needs the state. Only the front's SHIFT ends with one
    // key; m_bShiftHeld lasts until holdShift(false).
    m_bShift = false;
}

void FrontC::release(double x, double y)
{
    m_poPressed = nullptr;
    if (!m_oTouch)
        return;
    m_bShift = false;
    // The exchange empties m_oTouch before touchScreen() runs, so one press yields one touch. The
    // end is clamped: a drag that leaves the screen ends at its edge.
    const GUI::PointT from = *std::exchange(m_oTouch, std::nullopt);
    touchScreen(from, {static_cast<short>(std::clamp<double>(x - SCREEN_X, 0, GUI::SCREEN_WIDTH)),
                       static_cast<short>(std::clamp<double>(y - SCREEN_Y, 0, GUI::SCREEN_HEIGHT))});
}
