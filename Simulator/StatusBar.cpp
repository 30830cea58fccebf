#include "StatusBar.h"

#include "CPI_Properties.h"
#include "Configure/FWK_ConfigLightsBeep.h"
#include "Framework/FWK_MemorySpace.h"
#include "GUI_Input.h"
#include "Pictures.h"
#include "RSC_Beep.h"
#include "Status/FWK_IconStatus.h"
#include "Tokens/Configure.h"

namespace {

constexpr double HEIGHT = GUI::TITLE_TOP;
constexpr double MIDDLE = HEIGHT / 2;
constexpr double ICON_SIZE = 11;
constexpr double TEXT_SIZE = 9;

/** Left edges. Everything has its place, so nothing moves when a text changes. */
constexpr double POSITION_X = 6;
constexpr double SATELLITES_X = 53;
constexpr double CORRECTIONS_X = 99;
constexpr double MEMORY_X = 147;
constexpr double TIME_X = 234;
constexpr double BATTERY_X = 272;

constexpr double ICONS_X = 185;
constexpr double ICONS_PITCH = 10.6;

/** Icons that the applications show and hide. */
constexpr Icons SIGNS[] = {ICON_BLUETOOTH, ICON_LINES_AREAS, ICON_QUICK_CODE, ICON_LOGGING,
                           ICON_INSTRUMENT_MODE};

unsigned long wordOf(const GUI::ScreenT& screen, Icons icon)
{
    return screen.icons.size() > static_cast<size_t>(icon) ? screen.icons[icon] : 0;
}

bool isShown(const GUI::ScreenT& screen, Icons icon)
{
    constexpr unsigned long LOGGING = 0x1F00;
    // The icon says which sensor is in use: an instrument with one sensor does not need it.
    if (icon == ICON_INSTRUMENT_MODE && !CPI::HasProperty(CPI::PROP_TWO_SENSOR_MODES))
        return false;
    return (wordOf(screen, icon) & (icon == ICON_LOGGING ? LOGGING : ~0ul)) != 0;
}

struct SignT {
    unsigned glyph;
    ColourT colour = look::WHITE;
};

/** The picture of an icon: paler and of another shape while quick coding is off or no Bluetooth device is
 * connected. */
SignT signOf(Icons icon, unsigned long word)
{
    constexpr unsigned long CONNECTED = 0x80;
    constexpr unsigned long AUTO_POINTS = 0x0F00;
    constexpr unsigned long RAW_DATA = 0x1000;
    switch (icon) {
    case ICON_BLUETOOTH:
        return word & CONNECTED ? SignT{glyph::BLUETOOTH} : SignT{glyph::BLUETOOTH_OFF, look::OFF};
    case ICON_LINES_AREAS:
        return {glyph::LINES};
    case ICON_QUICK_CODE:
        return word % 2 != 0 ? SignT{glyph::CODE} : SignT{glyph::CODE_OFF, look::OFF};
    case ICON_LOGGING:
        if (!(word & AUTO_POINTS))
            return {glyph::RECORD};
        return {word & RAW_DATA ? glyph::RECORD_AND_POINTS : glyph::AUTO_POINTS};
    default:
        return {glyph::MODE};
    }
}

/** The number of satellites, such as "26". The user may have chosen to see those of a system, "R 7/26", or of
 * a signal, "L5 3". */
StringC satellitesText(unsigned long word)
{
    using FWK::CommonIconStatusC;
    const int mode = static_cast<int>(word >> 10 & 15);
    const char* const part = mode == CommonIconStatusC::USED_L1        ? "L1 "
                             : mode == CommonIconStatusC::USED_L2      ? "L2 "
                             : mode == CommonIconStatusC::USED_L5      ? "L5 "
                             : mode == CommonIconStatusC::USED_GLONASS ? "R "
                             : mode == CommonIconStatusC::USED_GALILEO ? "E "
                                                                       : nullptr;
    const int all = static_cast<int>(word & 63);
    const bool hasOneCount =
        !part || mode == CommonIconStatusC::USED_L1 || mode == CommonIconStatusC::USED_L5;
    return hasOneCount ? StringC().Format("%s%d", part ? part : "", all)
                       : StringC().Format("%s%d/%d", part, static_cast<int>(word >> 6 & 15), all);
}

/** The picture of the device by which the corrections come. */
unsigned linkGlyph(unsigned long word)
{
    using FWK::CommonIconStatusC;
    switch (word & 7) {
    case CommonIconStatusC::LINK_PHONE:
        return glyph::PHONE;
    case CommonIconStatusC::LINK_RADIO:
        return glyph::RADIO;
    case CommonIconStatusC::LINK_CABLE:
        return glyph::CABLE;
    default:
        return glyph::CORRECTIONS;
    }
}

/** The age of the corrections or, while there are none, how far the connection has got. */
StringC correctionsText(unsigned long word, double age)
{
    constexpr unsigned long CONNECTED = 4;
    const unsigned long progress = word >> 12 & 7;
    if (age >= 0)
        return StringC().Format("%.1f s", age);
    return progress > 0 && progress < CONNECTED ? StringC(std::wstring(progress, L'\u00B7')) : StringC(L"--");
}

/** The memory with the job in use; the card until there is a job. */
int memoryInUse(const GUI::ScreenT& screen)
{
    constexpr unsigned long LEVELS_OF_INTERNAL = 9;
    const unsigned long word = wordOf(screen, ICON_MEMORY);
    return word >= 1 && word <= LEVELS_OF_INTERNAL ? BSS::HAL::MEM_INTERNAL : BSS::HAL::MEM_CARD;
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

        if (const unsigned long used = wordOf(screen, ICON_SATELLITES_USED); status.hasReceiver && used)
            item(SATELLITES_X, 47, glyph::SATELLITES, satellitesText(used));
        constexpr unsigned long DIRECTION = 0x0700;
        if (const unsigned long link = wordOf(screen, ICON_REAL_TIME); link & DIRECTION)
            item(CORRECTIONS_X, 47, linkGlyph(link), correctionsText(link, status.age));
        const int memory = memoryInUse(screen);
        if (const int free = memory == BSS::HAL::MEM_CARD ? status.card : status.internalMemory; free >= 0)
            item(MEMORY_X, 38, FWK::IsInternalMemory(memory) ? glyph::INTERNAL_MEMORY : glyph::CARD,
                 StringC().Format("%d %%", free));
        for (size_t i = 0; i < std::size(SIGNS); ++i) {
            const SignT sign = signOf(SIGNS[i], wordOf(screen, SIGNS[i]));
            if (isShown(screen, SIGNS[i]))
                brush.icon(ICONS_X + (static_cast<double>(i) + 0.5) * ICONS_PITCH, MIDDLE, sign.glyph,
                           ICON_SIZE, sign.colour);
        }
    }
    brush.text({TIME_X, 0, BATTERY_X - TIME_X - 6, HEIGHT}, status.time,
               {TEXT_SIZE, REGULAR, look::WHITE, RIGHT});
    item(BATTERY_X, 46, batteryGlyph(status.battery), StringC().Format("%d %%", status.battery),
         status.battery <= 10 ? look::LOW : look::WHITE);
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
    if (x >= ICONS_X && sign < std::size(SIGNS) && isShown(screen, SIGNS[sign]))
        return SIGNS[sign];
    return {};
}

void touchScreen(GUI::PointT from, GUI::PointT to)
{
    constexpr double STILL = 4;
    FWK::ConfLightsBeepModelC display;
    display.LoadConfigData();
    constexpr int LOUD = 2;
    if (const auto beep = display.m_oSettings.screenBeep; beep && display.m_oSettings.touchScreenOn)
        RSC::Beep(beep == LOUD ? RSC::BEEP_TOUCH_LOUD : RSC::BEEP_TOUCH_SOFT);
    if (!display.m_oSettings.touchScreenOn)
        // A user who clicks with a mouse cannot know that the touch screen is off.
        GUI::DesktopC::Instance()->MessageShow(TOUCH_IS_OFF_TOK, 0, 4);
    else if (std::hypot(to.x - from.x, to.y - from.y) > STILL)
        GUI::InputC::Drag(from, to);
    else if (const auto icon = statusIconAt(GUI::DesktopC::Instance()->GetScreen(), from.x, from.y))
        GUI::InputC::Icon(*icon);
    else
        GUI::InputC::Tap(from.x, from.y);
}
