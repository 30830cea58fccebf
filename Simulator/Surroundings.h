#pragma once

#include "Button.h"
#include "SIM_Instrument.h"

/** Lets the user walk with antenna and reflector, in m/s and radians; with a speed of 0 the user stands
 * still. */
void walk(double speed, double azimuth);

/** Whether the full total station is simulated. Unlike the reduced one, it has a key at its side and a place
 * for a GNSS antenna. */
bool isTotalStation();

/** What a tester changes around the instrument, beside its front. */
class SurroundingsC {
public:
    static constexpr double WIDTH = 112;

    /** Called with the instrument that the tester chose. */
    explicit SurroundingsC(std::function<void(SIM::EditionT)> chooseInstrument);

    void paint(BrushC& brush) const;
    void press(double x, double y) const;

private:
    struct SwitchT {
        unsigned glyph;
        StringC label;
        ButtonT button;
    };

    void addSwitch(int row, unsigned glyph, const StringC& label, std::function<bool()> isOn,
                   std::function<void(bool)> set);

    std::vector<ButtonT> m_vInstruments;
    std::vector<SwitchT> m_vSwitches;
    std::vector<ButtonT> m_vBattery;
};
