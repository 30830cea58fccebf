#pragma once

#include <vector>

#include "CVT_ModelFile.h"
#include "Operation.h"
#include "Residuals.h"

namespace CVT {

/** A coordinate system made ready: the way from WGS84 to the local grid in steps, and back. */
class ChainC {
public:
    /** Where a place can stand on its way. */
    enum FrameT { WGS_CARTESIAN, WGS_ELLIPSOIDAL, LOCAL_CARTESIAN, LOCAL_ELLIPSOIDAL, LOCAL_GRID };

    ChainC() = default;
    explicit ChainC(const TransformationSetC& set);

    SDI::PositionC convert(const SDI::PositionC& position, FrameT target) const;
    bool toEllipsoidalHeight(SDI::PositionC& position) const;
    bool toOrthometricHeight(SDI::PositionC& position) const;

    const TransformationSetC* set() const { return m_oSet ? &*m_oSet : nullptr; }
    /** A model file that could not be read; everything else is ready all the same. */
    const std::optional<ErrorC>& fileError() const { return m_oFileError; }

private:
    using HeightT = SDI::CoordinateReferenceSystemC::HeightKindT;

    /** A plane transformation: east, north → east, north. */
    struct PlaneC {
        double x0 = 0, y0 = 0;
        double a0 = 0, a1 = 1, a2 = 0;
        double b0 = 0, b1 = 0, b2 = 1;

        void forward(double& x, double& y) const;
        void backward(double& x, double& y) const;
    };
    /** Ordinates in the order of the frame: latitude, longitude, height; north, east, height; X, Y, Z. */
    struct PlaceC {
        double ord[3];
    };

    void add(const TransformationC* transformation, bool datum);
    void add(const TrfParamC& parameters, bool datum);
    void makeSteps();
    PartT<ModelFileC> open(const std::string& path, ErrorC::KindT unreadable);
    bool isConnected() const;
    void checkWay(FrameT from, FrameT to) const;
    HeightT heightKindOf(FrameT frame) const;

    void move(PlaceC& place, FrameT from, FrameT to) const;
    void shiftDatum(PlaceC& place, bool forward) const;
    void project(PlaceC& place, bool forward) const;
    void correct(PlaceC& place, int kindMask, bool forward) const;
    double heightChange(double north, double east) const;

    bool hasGeoid() const { return m_spGeoid != nullptr; }
    /** Undulations that belong to WGS84 heights. */
    bool belongsToWgs() const;
    double undulationAt(const PlaceC& place, FrameT frame) const;

    std::optional<TransformationSetC> m_oSet;
    std::optional<ErrorC> m_oFileError;
    /** Parameters that make no projection or transformation: every conversion says so. */
    std::optional<ErrorC> m_oStepError;
    OperationC m_oDatum;
    std::optional<AffineCol3dTrfParamC> m_oAffine;
    OperationC m_oProjection;
    std::vector<PlaneC> m_vPlanes;
    std::vector<Approx1dTrfParamC> m_vHeights;
    ResidualsC m_oResiduals;
    HeightT m_eDatumHeight = HeightT(1);
    HeightT m_eGridHeight = HeightT(1);
    PartT<ModelFileC> m_spGeoid;
    PartT<ModelFileC> m_spCSCS;
};

}  // namespace CVT
