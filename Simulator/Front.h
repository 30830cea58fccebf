#pragma once

#include <functional>
#include <vector>

#include "Brush.h"
#include "GUI_Screen.h"
#include "Painter.h"
#include "SIM_Instrument.h"

/** The instrument's front: its screen, its keys, and beside it the surroundings that a tester changes. */
class FrontC {
public:
    static constexpr double WIDTH = 470;
    static constexpr double HEIGHT = 388;

    /** Called with the instrument that the tester chose. */
    explicit FrontC(std::function<void(SIM::EditionT)> chooseInstrument);

    void paint(cairo_t* target, const GUI::ScreenT& screen, const StatusT& status);

    /** A mouse button or a finger at a place of the front. */
    void press(double x, double y);
    void release() { m_poPressed = nullptr; }

    bool isShifted() const { return m_bShift; }
    void setShifted(bool shifted) { m_bShift = shifted; }

private:
    struct ButtonT {
        double x, y, width, height;
        std::function<StringC()> label;
        unsigned glyph;
        std::function<void()> action;
        std::function<bool()> lit;
    };

    void addKey(double x, double y, double width, const StringC& label, std::function<void()> action,
                unsigned glyph = 0);
    void addFunctionKeys();
    void addLetters();
    void addFixedKeys();
    void addSurroundings(std::function<void(SIM::EditionT)> chooseInstrument);
    void paintButton(BrushC& brush, const ButtonT& button) const;

    std::vector<ButtonT> m_vKeys;
    std::vector<ButtonT> m_vSurroundings;
    const ButtonT* m_poPressed = nullptr;
    bool m_bShift = false;
};
