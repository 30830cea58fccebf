#include "Front.h"

#include "CMN_Pin.h"
#include "GUI_Input.h"
#include "Icons.h"
#include "SIM_Memory.h"
#include "SIM_Power.h"
#include "SIM_Receiver.h"
#include "UTL_Files.h"

namespace {

constexpr double SCREEN_X = 16;
constexpr double SCREEN_Y = 14;
constexpr double BODY_WIDTH = 352;
constexpr double KEY_HEIGHT = 19;
constexpr double ROW = 23;
constexpr double FIRST_ROW = SCREEN_Y + GUI::SCREEN_HEIGHT + 7;
constexpr double PANEL_X = BODY_WIDTH + 12;
constexpr double PANEL_WIDTH = FrontC::WIDTH - PANEL_X - 8;
constexpr double WALKING_SPEED = 1.4;
constexpr double PI = 3.14159265358979323846;

SIM::InstrumentC& instrument()
{
    return SIM::InstrumentC::Instance();
}

std::function<StringC()> always(const StringC& text)
{
    return [text] { return text; };
}

}  // namespace

FrontC::FrontC(std::function<void(SIM::EditionT)> chooseInstrument)
{
    addFunctionKeys();
    addLetters();
    addFixedKeys();
    addSurroundings(std::move(chooseInstrument));
}

void FrontC::addKey(double x, double y, double width, const StringC& label, std::function<void()> action,
                    unsigned glyph)
{
    m_vKeys.push_back({x, y, width, KEY_HEIGHT, always(label), glyph, std::move(action), nullptr});
}

void FrontC::addFunctionKeys()
{
    constexpr double PITCH = 49.4;
    for (int i = 1; i <= 6; ++i)
        addKey(SCREEN_X + (i - 1) * PITCH, FIRST_ROW, PITCH - 4, StringC().Format("F%d", i), [this, i] {
            GUI::InputC::F(i, m_bShift);
            m_bShift = false;
        });
    addKey(
        SCREEN_X + 6 * PITCH, FIRST_ROW, GUI::SCREEN_WIDTH - 6 * PITCH, "", [this] { m_bShift = !m_bShift; },
        glyph::SHIFT);
    m_vKeys.back().lit = [this] { return m_bShift; };
}

void FrontC::addLetters()
{
    constexpr const char* ROWS[] = {"1234567890", "QWERTYUIOP", "ASDFGHJKL-", "ZXCVBNM._ "};
    constexpr double PITCH = 21.6;
    for (size_t row = 0; row < std::size(ROWS); ++row) {
        for (size_t i = 0; i < 10; ++i) {
            const char character = ROWS[row][i];
            const StringC label = character == ' ' ? StringC("SPC") : StringC(std::string(1, character));
            addKey(SCREEN_X + static_cast<double>(i) * PITCH, FIRST_ROW + static_cast<double>(row + 1) * ROW,
                   PITCH - 3, label, [this, character] {
                       const bool small = m_bShift && character >= 'A' && character <= 'Z';
                       GUI::InputC::Key(static_cast<wchar_t>(small ? character + 32 : character));
                   });
        }
    }
}

void FrontC::addFixedKeys()
{
    constexpr double X = SCREEN_X + 224;
    constexpr double PITCH = 32.5;
    const auto key = [this](int column, int row, const char* label, std::function<void()> action,
                            unsigned glyph = 0) {
        addKey(X + column * PITCH, FIRST_ROW + (row + 1) * ROW, PITCH - 3.5, label, std::move(action), glyph);
    };
    const auto presses = [](wchar_t code) { return [code] { GUI::InputC::Key(code); }; };
    key(0, 0, "USER", [] { GUI::InputC::FixKey(KEY_USER); });
    key(1, 0, "PROG", [] { GUI::InputC::FixKey(KEY_PROG); });
    key(2, 0, "DEL", presses(GUI::KEYCODE_BACKSPACE));
    key(0, 1, "ESC", presses(GUI::KEYCODE_ESC));
    key(1, 1, "", presses(GUI::KEYCODE_UP), glyph::UP);
    key(2, 1, "PGUP", presses(GUI::KEYCODE_PAGE_UP));
    key(0, 2, "", presses(GUI::KEYCODE_LEFT), glyph::LEFT);
    key(1, 2, "", presses(GUI::KEYCODE_DOWN), glyph::DOWN);
    key(2, 2, "", presses(GUI::KEYCODE_RIGHT), glyph::RIGHT);
    key(0, 3, "OFF", presses(GUI::KEYCODE_POWER));
    key(1, 3, "ENTER", presses(GUI::KEYCODE_ENTER));
    key(2, 3, "PGDN", presses(GUI::KEYCODE_PAGE_DOWN));
}

void FrontC::addSurroundings(std::function<void(SIM::EditionT)> chooseInstrument)
{
    constexpr double FIRST = 34;
    constexpr double HEIGHT_OF_ONE = 20;
    constexpr double STEP = 25;
    const auto add = [this](int row, std::function<StringC()> label, std::function<void()> action,
                            std::function<bool()> lit) {
        m_vSurroundings.push_back({PANEL_X, FIRST + row * STEP, PANEL_WIDTH, HEIGHT_OF_ONE, std::move(label),
                                   0, std::move(action), std::move(lit)});
    };
    const auto isTps = [] { return instrument().edition() == SIM::EDITION_TOTAL_STATION; };
    add(
        0, [isTps] { return isTps() ? StringC("Total station") : StringC("GNSS"); },
        [isTps, chooseInstrument] {
            chooseInstrument(isTps() ? SIM::EDITION_GNSS : SIM::EDITION_TOTAL_STATION);
        },
        nullptr);
    static bool s_walking = false;
    add(
        1, always("Walk"),
        [] {
            s_walking = !s_walking;
            instrument().receiver().walk(s_walking ? WALKING_SPEED : 0, 0.5);
        },
        [] { return s_walking; });
    static bool s_blocked = false;
    add(
        2, always("Block the sky"),
        [] {
            s_blocked = !s_blocked;
            if (s_blocked)
                instrument().receiver().blockSky(0, 2 * PI, 1.2);
            else
                instrument().receiver().openSky();
        },
        [] { return s_blocked; });
    add(
        3, always("Corrections"),
        [] {
            SIM::CorrectionsC& corrections = instrument().receiver().corrections();
            corrections.link = !corrections.link;
        },
        [] { return instrument().receiver().corrections().link; });
    constexpr int CARD = 1;
    add(
        4, always("Card"),
        [] {
            SIM::MemoryC& memory = instrument().memory();
            if (memory.isPresent(CARD))
                memory.pullCard();
            else
                memory.insertCard();
        },
        [] { return instrument().memory().isPresent(CARD); });
    add(
        5, [] { return StringC().Format("Battery %d %%", instrument().power().batteries()[0].charge); },
        [] {
            SIM::PowerC& power = instrument().power();
            const int charge = power.batteries()[0].charge;
            const int next = charge > 15 ? charge - 10 : charge > 10 ? 10 : charge > 3 ? 3 : 100;
            for (int i = 0; i < static_cast<int>(power.batteries().size()); ++i)
                power.setCharge(i, next);
        },
        nullptr);
}

void FrontC::paintButton(BrushC& brush, const ButtonT& button) const
{
    const bool lit = button.lit && button.lit();
    const bool pressed = &button == m_poPressed;
    const ColourT fill = pressed ? look::ACCENT : lit ? colour(0x35705A) : colour(0x2C3B47);
    brush.fill(button.x, button.y, button.width, button.height, fill, 3);
    brush.frame(button.x, button.y, button.width, button.height, colour(0x5B6F7D), 3);
    if (button.glyph)
        brush.icon(button.x + button.width / 2, button.y + button.height / 2, button.glyph, 12, look::WHITE);
    else
        brush.text(button.x + 1, button.y, button.width - 2, button.height, button.label(),
                   {button.label().GetLength() > 1 ? 7.2 : 9.0, MEDIUM, look::WHITE, CENTRE});
}

void FrontC::paint(cairo_t* target, const GUI::ScreenT& screen, const StatusT& status)
{
    BrushC brush(target);
    brush.fill(0, 0, WIDTH, HEIGHT, colour(0xE8ECEF));
    brush.fill(2, 3, BODY_WIDTH, HEIGHT - 6, look::INK, 16, 0.25);
    brush.fill(2, 2, BODY_WIDTH, HEIGHT - 6, look::KEY_BAR, 16);
    for (const ButtonT& key : m_vKeys)
        paintButton(brush, key);

    brush.text(PANEL_X, 12, PANEL_WIDTH, 16, "Surroundings", {8.6, BOLD, look::LABEL, LEFT});
    for (const ButtonT& button : m_vSurroundings)
        paintButton(brush, button);
    brush.paragraph(PANEL_X, HEIGHT - 46, PANEL_WIDTH,
                    StringC().Format("The owner's PUK\n%s", SIM::ownersPuk()),
                    {7.4, REGULAR, look::LABEL, LEFT});

    cairo_save(target);
    cairo_translate(target, SCREEN_X, SCREEN_Y);
    cairo_rectangle(target, 0, 0, GUI::SCREEN_WIDTH, GUI::SCREEN_HEIGHT);
    cairo_clip(target);
    GUI::ScreenT shown = screen;
    if (m_bShift)
        std::copy(shown.keys.begin() + 6, shown.keys.end(), shown.keys.begin());
    paintScreen(target, shown, status);
    cairo_restore(target);
}

void FrontC::press(double x, double y)
{
    const double screenX = x - SCREEN_X;
    const double screenY = y - SCREEN_Y;
    if (screenX >= 0 && screenX < GUI::SCREEN_WIDTH && screenY >= 0 && screenY < GUI::SCREEN_HEIGHT) {
        if (screenY < GUI::KEYS_TOP) {
            GUI::InputC::Tap(static_cast<short>(screenX), static_cast<short>(screenY));
            return;
        }
        // The labels on the screen are keys too.
        y = FIRST_ROW + KEY_HEIGHT / 2;
    }
    for (const auto* buttons : {&m_vKeys, &m_vSurroundings}) {
        for (const ButtonT& button : *buttons) {
            if (x < button.x || x >= button.x + button.width || y < button.y || y >= button.y + button.height)
                continue;
            m_poPressed = &button;
            button.action();
            return;
        }
    }
}
