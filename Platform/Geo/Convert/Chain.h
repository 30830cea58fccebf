#pragma once

#include <optional>

#include "ModelFile.h"
#include "Operation.h"
#include "Step.h"

namespace CVT {

/**
 * A coordinate system, ready to convert. Places stand in one of three frames, and steps lead from one frame
 * to the next and back:
 *
 *   WGS84  --- datum steps ---  LOCAL  --- grid steps ---  GRID
 *
 * The steps carry heights along. The kind of height that they deliver in a frame is the frame's own kind. A
 * height of the other kind is converted in one certain frame, the height frame, as a rule with the geoid
 * model.
 */
class ChainC {
public:
    using CrsT = SDI::CoordinateReferenceSystemC;

    ChainC() = default;
    explicit ChainC(const TransformationSetC& set);

    /** Throws ErrorC when there is no way. */
    SDI::PositionC convert(const SDI::PositionC& position, CrsT::CoordSystemKindT system,
                           CrsT::GeodeticDatumKindT datum) const;

    /** True when steps lead from one system to the other. */
    bool connects(const CrsT& from, const CrsT& to) const;

    /** Gives the height this kind. False when the position has no height, or nothing leads to the kind. */
    bool changeHeight(SDI::PositionC& position, CrsT::HeightKindT kind) const;

    CrsT::HeightKindT gridHeightKind() const { return ownHeight(GRID); }

    const TransformationSetC* set() const { return m_oSet ? &*m_oSet : nullptr; }
    /** The error of a model file that could not be read. Conversions that do not
     * need the file work all the same. */
    const std::optional<ErrorC>& fileError() const { return m_oFileError; }

private:
    /** Latitude and longitude on WGS84 or on the ellipsoid of the system, or its grid. */
    enum FrameT { WGS84, LOCAL, GRID };

    /** How far the own height of a place lies above its orthometric one, and the geoid
     * undulation that is part of it. */
    struct SeparationC {
        double height = 0;
        std::optional<double> undulation;
    };

    struct WayC {
        FrameT from = WGS84;
        FrameT to = WGS84;
        PlaceC start;
        PlaceC end;
    };

    void makeDatumSteps(const EllipsoidC& ellipsoid);
    void makeGridSteps(const EllipsoidC& ellipsoid);
    /** False when the set has no grid model of this kind. */
    bool addCorrections(StepsT& steps, CSCSModelC::ModelKindT kind);
    void addResiduals();
    template <class Add>
    void attempt(StepsT& steps, Add addition);

    static FrameT frameOf(const CrsT& crs);
    bool isConnected() const { return !m_vDatumSteps.empty() || !m_vGridSteps.empty(); }
    /** The reason why places cannot be converted between the frames; nothing when they can. */
    std::optional<ErrorC> obstacle(FrameT from, FrameT to) const;
    void move(PlaceC& place, FrameT from, FrameT to) const;
    const CartesianC& cartesian(const CrsT& crs) const;
    PlaceC placeOf(const SDI::PositionC& position) const;

    /** Kind of the heights that the steps deliver in this frame. */
    CrsT::HeightKindT ownHeight(FrameT frame) const;
    FrameT lastFrame() const { return m_bProjection ? GRID : LOCAL; }
    /** The frame in which own and orthometric heights are compared. */
    FrameT heightFrame() const;
    std::optional<SeparationC> separationAt(const PlaceC& place) const;
    double undulationAt(const PlaceC& place) const;
    std::optional<SeparationC> fromOrthometric(PlaceC& place, FrameT frame, PlaceC& there) const;
    std::optional<SeparationC> toOrthometric(PlaceC& place, FrameT frame) const;
    bool bringOwnHeight(PlaceC& place, FrameT& frame, bool needed, SDI::PositionC& position) const;
    void note(const SeparationC& separation, SDI::PositionC& position) const;

    std::optional<TransformationSetC> m_oSet;
    std::optional<ErrorC> m_oFileError;
    CartesianC m_oWgs84{EllipsoidC()};
    CartesianC m_oLocal{EllipsoidC()};
    StepsT m_vDatumSteps;
    StepsT m_vGridSteps;
    bool m_bProjection = false;
    /** A grid step changes heights. */
    bool m_bLifts = false;
    CrsT::HeightKindT m_eLocalHeight = CrsT::HEIGHT_ELLIPSOIDAL;
    CrsT::HeightKindT m_eGridHeight = CrsT::HEIGHT_ELLIPSOIDAL;
    PartT<ModelFileC> m_spGeoid;
    /** The last conversion. Callers convert a place and then its height, which leads the same way back: that
     * is known from here without computing it. */
    mutable WayC m_oLast;
    std::optional<ErrorC> m_oGeoidError;
};

}  // namespace CVT
