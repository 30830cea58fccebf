/*
 * Turns a distance or a coordinate quality into text in the user's unit, and where no quality can
 * be computed says why instead.
 */
#include "QualityText.h"

#include "GUI_Edit.h"
#include "Tokens/Survey.h"

namespace GPM {

StringC DistanceText(double metres)
{
    constexpr double LARGEST = 1e7;
    constexpr int CHARACTERS = 8;
    return GUI::EditDistanceCtrlC::Value2String(metres, LARGEST, CHARACTERS);
}

StringC QualityText(const SDI::PositionC& position, int kind)
{
    constexpr int WITH_HEIGHT = 3;
    float quality = 0;
    if (position.CalculateCQ(kind, quality))
        return DistanceText(quality);
    // A kind without the height bit never blames the height.
    const bool lacksHeight = kind & SDI::PositionC::CQ_HEIGHT && position.GetNumOfDimensions() != WITH_HEIGHT;
    return StringC(0, lacksHeight ? NO_HEIGHT_TOK : QUALITY_NOT_KNOWN_TOK);
}

}  // namespace GPM
