#pragma once

#include "Button.h"
#include "SIM_Instrument.h"

/** The user goes on with antenna and reflector; 0 stands still. */
void walk(double speed, double azimuth);

/** It has a key at its side, and satellites only with an antenna. */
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
