/*
 * Offers controls for the simulated instrument and what is around it: which instrument it is,
 * walking, the sky, corrections, card, antenna and battery. The constructor lays out buttons and
 * switches once, with functions that ask the instrument for its state or change it. No state is
 * copied here, so painting shows changes made elsewhere too. Painting and pressing use the same
 * places, so a control reacts where it is seen.
 */
#include "Surroundings.h"

#include <numbers>

#include "CMN_Pin.h"
#include "Pictures.h"
#include "SIM_Memory.h"
#include "SIM_Power.h"
#include "SIM_Receiver.h"
#include "SIM_TotalStation.h"

namespace {

constexpr double BUTTON_HEIGHT = 19;
// Row n starts at 78 + 23 * n and is 19 high, which leaves 4 between rows: the battery, row 4,
// lies at 170, the antenna, row 5, at 193.
constexpr double FIRST_SWITCH = 78;
constexpr double ROW = 23;
constexpr double SWITCH_WIDTH = 21;
constexpr double SWITCH_HEIGHT = 11;
constexpr int CARD = 1;

constexpr BrushC::StyleT HEADING{8.4, BOLD, look::LABEL, LEFT};
constexpr BrushC::StyleT TEXT{8.6, REGULAR, look::INK, LEFT};

SIM::InstrumentC& instrument() { return SIM::InstrumentC::Instance(); }

int charge()
{
    const SIM::PowerC& power = instrument().power();
    return power.batteries()[static_cast<size_t>(power.active())].charge;
}

/** Changes the charge in steps of 10 percent, but in steps of 2 through the last ten, where the warnings lie.
 */
void changeCharge(int direction)
{
    constexpr int LAST = 10;
    const int now = charge();
    // Down from 20 leads to 10 and then 8; up from 8 leads to 10 and then 20. The direction
    // matters at 10 alone, where the two step sizes meet.
    const int step = now < LAST || (now == LAST && direction < 0) ? 2 : 10;
    SIM::PowerC& power = instrument().power();
    // All batteries get the new charge, worked out from the active one, so differences between
    // them are lost. The clamp holds it between 0 and 100.
    for (int i = 0; i < static_cast<int>(power.batteries().size()); ++i)
        power.setCharge(i, std::clamp(now + direction * step, 0, 100));
}

void paintButton(BrushC& brush, const ButtonT& button)
{
    const PlaceT& place = button.place;
    // Battery buttons have no isOn, and calling an empty function would throw.
    const bool on = button.isOn && button.isOn();
    brush.fill(place, on ? look::ACCENT : look::WHITE, 3);
    if (!on)
        brush.frame(place, look::EDIT_LINE, 3);
    const ColourT ink = on ? look::WHITE : look::INK;
    if (button.glyph)
        brush.icon(place.x + place.width / 2, place.y + place.height / 2, button.glyph, 10, ink);
    else
        brush.text(place.inset(2), button.label, {8, MEDIUM, ink, CENTRE});
}

void paintSwitch(BrushC& brush, const PlaceT& row, bool on)
{
    const double radius = SWITCH_HEIGHT / 2;
    const PlaceT place(row.right() - SWITCH_WIDTH, row.y + (row.height - SWITCH_HEIGHT) / 2, SWITCH_WIDTH,
                       SWITCH_HEIGHT);
    brush.fill(place, on ? look::ACCENT : look::OFF, radius);
    const double knob = SWITCH_HEIGHT - 3;
    // The knob is 8 across in a switch 11 high, which leaves 1.5 around it at either end.
    brush.fill({on ? place.right() - knob - 1.5 : place.x + 1.5, place.y + 1.5, knob, knob}, look::WHITE,
               knob / 2);
}

}  // namespace

bool isTotalStation() { return instrument().edition() == SIM::EDITION_TOTAL_STATION; }

// Both sensors are told, so they walk alike whichever edition is in use.
void walk(double speed, double azimuth)
{
    instrument().receiver().walk(speed, azimuth);
    instrument().totalStation().walk(speed, azimuth);
}

SurroundingsC::SurroundingsC(std::function<void(SIM::EditionT)> chooseInstrument)
{
    // The functions stored in the buttons outlive this constructor, so they hold their own copies
    // of chooseInstrument and edition.
    const auto addInstrument = [this, chooseInstrument](double x, const char* name, SIM::EditionT edition) {
        m_vInstruments.push_back({{x, 18, (WIDTH - 3) / 2, BUTTON_HEIGHT},
                                  name,
                                  0,
                                  [chooseInstrument, edition] {
                                      // Pressing the instrument already in use does nothing.
                                      if (instrument().edition() != edition)
                                          chooseInstrument(edition);
                                  },
                                  [edition] { return instrument().edition() == edition; }});
    };
    addInstrument(0, "GNSS", SIM::EDITION_GNSS);
    addInstrument((WIDTH + 3) / 2, "Total station", SIM::EDITION_TOTAL_STATION);

    constexpr double WALKING_SPEED = 1.4;
    constexpr double NORTH_EAST = std::numbers::pi / 4;
    constexpr double HIGH_WALLS = 1.2;
    addSwitch(
        0, glyph::WALK, "Walk", [] { return instrument().receiver().speed() > 0; },
        [](bool on) { walk(on ? WALKING_SPEED : 0, NORTH_EAST); });
    addSwitch(
        1, glyph::TREE, "Block the sky", [] { return !instrument().receiver().isSkyOpen(); },
        [](bool on) {
            if (on)
                instrument().receiver().blockSky(0, 2 * std::numbers::pi, HIGH_WALLS);
            else
                instrument().receiver().openSky();
        });
    addSwitch(
        2, glyph::CORRECTIONS, "Corrections", [] { return instrument().receiver().corrections().link; },
        [](bool on) { instrument().receiver().corrections().link = on; });
    addSwitch(
        3, glyph::CARD, "Card", [] { return instrument().memory().isPresent(CARD); },
        [](bool on) {
            if (on)
                instrument().memory().insertCard();
            else
                instrument().memory().pullCard();
        });

    // The switches leave row 4 free for the battery, which has two buttons instead of a switch.
    constexpr int BATTERY_ROW = 4;
    addSwitch(
        BATTERY_ROW + 1, glyph::SATELLITES, "GNSS antenna",
        [] { return instrument().receiver().hasAntenna(); },
        [](bool on) { instrument().receiver().attachAntenna(on); });
    // Applies to the switch added last, so it must directly follow the addSwitch of the antenna.
    // This is the lowest row, so hiding it leaves no gap between the others.
    m_vSwitches.back().button.isThere = isTotalStation;

    constexpr double y = FIRST_SWITCH + BATTERY_ROW * ROW;
    m_vBattery.push_back(
        {{WIDTH - 42, y, 20, BUTTON_HEIGHT}, "", glyph::LESS, [] { changeCharge(-1); }, nullptr});
    m_vBattery.push_back(
        {{WIDTH - 20, y, 20, BUTTON_HEIGHT}, "", glyph::MORE, [] { changeCharge(1); }, nullptr});
}

void SurroundingsC::addSwitch(int row, unsigned glyph, const StringC& label, std::function<bool()> isOn,
                              std::function<void(bool)> set)
{
    const PlaceT place(0, FIRST_SWITCH + row * ROW, WIDTH, BUTTON_HEIGHT);
    // Pressing asks for the state at that moment and sets the opposite. The button has neither
    // label nor glyph of its own, as paint draws those of the switch.
    m_vSwitches.push_back({glyph, label, {place, "", 0, [isOn, set] { set(!isOn()); }, isOn}});
}

void SurroundingsC::paint(BrushC& brush) const
{
    const auto label = [&brush](const PlaceT& row, unsigned glyph, const StringC& text) {
        brush.icon(row.x + 6, row.y + row.height / 2, glyph, 11, look::LABEL);
        brush.text({row.x + 17, row.y, row.width - 17 - SWITCH_WIDTH, row.height}, text, TEXT);
    };
    brush.text({0, 0, WIDTH, 14}, "Instrument", HEADING);
    for (const ButtonT& button : m_vInstruments)
        paintButton(brush, button);
    brush.text({0, FIRST_SWITCH - 18, WIDTH, 14}, "Surroundings", HEADING);
    for (const SwitchT& each : m_vSwitches) {
        if (!each.button.isShown())
            continue;
        label(each.button.place, each.glyph, each.label);
        paintSwitch(brush, each.button.place, each.button.isOn());
    }
    // The battery row takes its place from the first battery button, so m_vBattery must not be
    // empty.
    const double battery = m_vBattery.front().place.y;
    label({0, battery, WIDTH, BUTTON_HEIGHT}, glyph::BATTERY, StringC().Format("%d %%", charge()));
    for (const ButtonT& button : m_vBattery)
        paintButton(brush, button);
    brush.text({0, battery + 65, WIDTH, 14}, "Owner's PUK", HEADING);
    brush.text({0, battery + 79, WIDTH, 14}, SIM::ownersPuk(), TEXT);
}

void SurroundingsC::press(double x, double y) const
{
    // One press runs at most one action, that of the first hit; a press beside all controls does
    // nothing.
    for (const auto* buttons : {&m_vInstruments, &m_vBattery})
        if (const ButtonT* button = buttonAt(*buttons, x, y)) {
            button->action();
            return;
        }
    for (const SwitchT& each : m_vSwitches)
        if (each.button.contains(x, y)) {
            each.button.action();
            return;
        }
}
