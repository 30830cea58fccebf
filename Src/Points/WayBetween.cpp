#include "Points/WayBetween.h"

#include "Points/FWK_AverageHelper.h"

#include "GUI_Edit.h"
#include "MAT.h"

namespace FWK {

StringC WayBetween(const SDI::PositionC& from, const SDI::PositionC& to)
{
    constexpr auto PLACE = SDI::PositionC::CQ_POSITION;
    constexpr double LONGEST = 1e7;
    constexpr int CHARACTERS = 4;
    SDI::OptoMeasDataC way;
    if (MAT::SamePosition(from, to, PLACE, 0, AverageHelperC::BESIDE, 0) != MAT::PLACE_DIFFERS ||
        !MAT::IsWay(from, to, PLACE) || MAT::Inverse(way, from, to) == MAT::IMPOSSIBLE)
        return {};
    return GUI::EditDistanceCtrlC::Value2String(way.GetHorizontalDistance(), LONGEST, CHARACTERS);
}

}  // namespace FWK
