#pragma once

#include "CVT_Converter.h"
#include "GMP_Geometry.h"

namespace FWK {

/**
 * Gives plane coordinates also while the active coordinate system has no projection: it then has a grid of
 * its own, in metres around the place at which it was initialised.
 */
class GridConverterC {
public:
    GridConverterC();

    /** WGS84 latitude and longitude of the origin; false for another kind of position. */
    bool Initialize(const SDI::PositionC& origin);
    bool Initialize(const GMP::Point3DC& origin);
    bool IsInitialized() const { return m_bInitialized; }

    /** Whether the east axis points to the left of the north axis. CPI::RC_NA before the first conversion. */
    long IsLeftHandSystem(bool& leftHanded) const;

    /** The coordinate system of the converter's own grid. */
    const CVT::TransformationSetC* GetTransformationSet() const
    {
        return m_oConverter.GetTransformationSet();
    }

    /** Converts the position into plane coordinates; false leaves it unchanged. In the converter's own grid
     * positions are of the class "adjusted". */
    bool Convert(SDI::PositionC& position);

private:
    void SetupPseudoGridConverter(double centralMeridian, double originLatitude);

    bool m_bInitialized = false;
    std::optional<bool> m_oLeftHanded;
    CVT::ConverterC m_oConverter;
};

}  // namespace FWK
