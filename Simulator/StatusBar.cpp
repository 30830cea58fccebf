#include "StatusBar.h"

#include "GUI_Input.h"
#include "Pictures.h"

namespace {

constexpr double HEIGHT = GUI::TITLE_TOP;
constexpr double MIDDLE = HEIGHT / 2;
constexpr double ICON_SIZE = 11;
constexpr double TEXT_SIZE = 9;

/** Everything has its place, so nothing moves when a text changes. */
constexpr double POSITION_X = 6;
constexpr double SATELLITES_X = 54;
constexpr double CORRECTIONS_X = 88;
constexpr double MEMORY_X = 133;
constexpr double TIME_X = 234;
constexpr double BATTERY_X = 272;

constexpr double ICONS_X = 178;
constexpr double ICONS_PITCH = 14;

/** Icons that the applications show and hide. */
struct SignT {
    Icons icon;
    unsigned glyph;
};

constexpr SignT SIGNS[] = {
    {ICON_BLUETOOTH, glyph::BLUETOOTH},
    {ICON_LINES_AREAS, glyph::LINES},
    {ICON_QUICK_CODE, glyph::CODE},
    {ICON_INSTRUMENT_MODE, glyph::MODE},
};

bool isShown(const GUI::ScreenT& screen, Icons icon)
{
    return screen.icons.size() > static_cast<size_t>(icon) && screen.icons[icon] != 0;
}

unsigned batteryGlyph(int charge)
{
    // The font has a battery for each tenth, the full one before them.
    const int tenths = std::max((charge + 5) / 10, 1);
    return tenths < 10 ? glyph::BATTERY + static_cast<unsigned>(tenths) : glyph::BATTERY;
}

}  // namespace

void paintStatusBar(BrushC& brush, const GUI::ScreenT& screen, const StatusT& status)
{
    const auto item = [&brush](double x, double width, unsigned glyph, const StringC& text,
                               ColourT colour = look::WHITE) {
        brush.icon(x + ICON_SIZE / 2, MIDDLE, glyph, ICON_SIZE, colour);
        brush.text({x + ICON_SIZE + 3, 0, width - ICON_SIZE - 3, HEIGHT}, text, {TEXT_SIZE, REGULAR, colour});
    };
    brush.fill({0, 0, GUI::SCREEN_WIDTH, HEIGHT}, look::INK);
    if (!screen.icons.empty()) {
        item(POSITION_X, 45, glyph::POSITION, status.solution, status.good ? look::GOOD : look::WHITE);
        if (status.satellites >= 0)
            item(SATELLITES_X, 32, glyph::SATELLITES, StringC().Format("%d", status.satellites));
        if (status.age >= 0)
            item(CORRECTIONS_X, 42, glyph::CORRECTIONS, StringC().Format("%.1f s", status.age));
        if (status.card >= 0)
            item(MEMORY_X, 44, glyph::CARD, StringC().Format("%d %%", status.card));
        for (size_t i = 0; i < std::size(SIGNS); ++i)
            if (isShown(screen, SIGNS[i].icon))
                brush.icon(ICONS_X + (static_cast<double>(i) + 0.5) * ICONS_PITCH, MIDDLE, SIGNS[i].glyph,
                           ICON_SIZE, look::WHITE);
    }
    brush.text({TIME_X, 0, BATTERY_X - TIME_X - 6, HEIGHT}, status.time,
               {TEXT_SIZE, REGULAR, look::WHITE, RIGHT});
    item(BATTERY_X, 46, batteryGlyph(status.battery), StringC().Format("%d %%", status.battery),
         status.battery <= 10 ? look::NOTICE : look::WHITE);
}

std::optional<Icons> statusIconAt(const GUI::ScreenT& screen, short x, short y)
{
    if (y >= HEIGHT || screen.icons.empty())
        return {};
    if (x >= BATTERY_X)
        return ICON_BATTERY;
    if (x >= MEMORY_X && x < ICONS_X)
        return ICON_MEMORY;
    const auto sign = static_cast<size_t>(std::max((x - ICONS_X) / ICONS_PITCH, 0.0));
    if (x >= ICONS_X && sign < std::size(SIGNS) && isShown(screen, SIGNS[sign].icon))
        return SIGNS[sign].icon;
    return {};
}

void touchScreen(short x, short y)
{
    if (const std::optional<Icons> icon = statusIconAt(GUI::DesktopC::Instance()->GetScreen(), x, y))
        GUI::InputC::Icon(*icon);
    else
        GUI::InputC::Tap(x, y);
}
