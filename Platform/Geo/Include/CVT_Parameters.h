#pragma once

#include <memory>
#include <vector>

#include "SDI_Position.h"

/**
 * A coordinate system as parameters. The job database stores the same classes. Lengths in metres, angles in
 * radians; new sets are zero.
 */
namespace CVT {

enum ProjectionKindT {
    PRJ_UNDEFINED,
    PRJ_TRANSVERSE_MERCATOR,
    PRJ_UTM,
    PRJ_LAMBERT_1,
    PRJ_CUSTOMIZED,
    PRJ_OBLIQUE_MERCATOR,
    PRJ_CASSINI_SOLDNER,
    PRJ_MERCATOR,
    PRJ_LAMBERT_2,
    PRJ_POLAR_STEREOGRAPHIC,
    PRJ_SKEWED_ORTHOMORPHIC,
    PRJ_DOUBLE_STEREOGRAPHIC,
    PRJ_TRANSVERSE_MERCATOR_XX
};

enum TransformationKindT {
    TRF_UNDEFINED,
    TRF_HELMERT_3D,
    TRF_HELMERT_2D,
    TRF_AFFINE_2D,
    TRF_HEIGHT_APPROXIMATION,
    TRF_HYBRID_3D,
    TRF_AFFINE_3D
};

/** Where a transformation turns: model 1 about the origin of the coordinates, model 2 about the rotation
 * origin among its parameters. */
enum TransformationModelKindT { MODEL_BURSA_WOLF = 1, MODEL_MOLODENSKY_BADEKAS = 2 };

/** Parameters of a projection; the class tells the kind. */
class PrjParamC {
public:
    virtual ~PrjParamC() = default;
    virtual ProjectionKindT GetKind() const = 0;
    virtual std::unique_ptr<PrjParamC> Clone() const = 0;
    virtual std::string ToBytes() const = 0;
    bool operator==(const PrjParamC& other) const
    {
        return GetKind() == other.GetKind() && ToBytes() == other.ToBytes();
    }
    /** Null for broken bytes, and for kind 0. */
    static std::unique_ptr<PrjParamC> FromBytes(ProjectionKindT kind, const std::string& bytes);
};

/** Parameters of a transformation; the class tells the kind. */
class TrfParamC {
public:
    virtual ~TrfParamC() = default;
    virtual TransformationKindT GetKind() const = 0;
    virtual std::unique_ptr<TrfParamC> Clone() const = 0;
    virtual std::string ToBytes() const = 0;
    bool operator==(const TrfParamC& other) const
    {
        return GetKind() == other.GetKind() && ToBytes() == other.ToBytes();
    }
    /** Null for broken bytes, for kind 0, and for hybrid sets, which hold transformations. */
    static std::unique_ptr<TrfParamC> FromBytes(TransformationKindT kind, const std::string& bytes);
};

/** What all parameter classes share: copying and bytes come from the fields. */
template <class Base, auto kind, class Derived>
class ParamOfC : public Base {
public:
    decltype(kind) GetKind() const override { return kind; }
    std::unique_ptr<Base> Clone() const override
    {
        return std::make_unique<Derived>(static_cast<const Derived&>(*this));
    }
    std::string ToBytes() const override { return API::ToBytes(static_cast<const Derived&>(*this)); }
};

/** Declares the order of the fields in the bytes. */
#define CVT_BYTES(...)                                                                                       \
    template <class Visitor>                                                                                 \
    void visit(Visitor& visitor)                                                                             \
    {                                                                                                        \
        visitor(__VA_ARGS__);                                                                                \
    }

class UndefinedPrjParamC : public ParamOfC<PrjParamC, PRJ_UNDEFINED, UndefinedPrjParamC> {
public:
    template <class Visitor>
    void visit(Visitor&)
    {
    }
};

class TransverseMercatorPrjParamC
    : public ParamOfC<PrjParamC, PRJ_TRANSVERSE_MERCATOR, TransverseMercatorPrjParamC> {
public:
    CVT_BYTES(m_FalseE, m_FalseN, m_Lambda0, m_Phi0, m_Scale0, m_ZoneWidth)
    UTL_FIELD(double, FalseE, 0)
    UTL_FIELD(double, FalseN, 0)
    UTL_FIELD(double, Lambda0, 0)
    UTL_FIELD(double, Phi0, 0)
    UTL_FIELD(double, Scale0, 0)
    UTL_FIELD(double, ZoneWidth, 0)
};

class UtmPrjParamC : public ParamOfC<PrjParamC, PRJ_UTM, UtmPrjParamC> {
public:
    enum HemisphereT { HEMISPHERE_NORTH, HEMISPHERE_SOUTH };

    CVT_BYTES(m_ZoneNumber, m_Hemisphere)
    UTL_FIELD(unsigned short, ZoneNumber, 0)
    UTL_FIELD(HemisphereT, Hemisphere, HEMISPHERE_NORTH)
};

/** One standard parallel. */
class LambertPrjParamC : public ParamOfC<PrjParamC, PRJ_LAMBERT_1, LambertPrjParamC> {
public:
    CVT_BYTES(m_FalseE, m_FalseN, m_Lambda0, m_Phi0, m_Scale, m_Phi)
    UTL_FIELD(double, FalseE, 0)
    UTL_FIELD(double, FalseN, 0)
    UTL_FIELD(double, Lambda0, 0)
    UTL_FIELD(double, Phi0, 0)
    UTL_FIELD(double, Scale, 0)
    UTL_FIELD(double, Phi, 0)
};

/** A national grid that is known by its name. */
class CustomizedPrjParamC : public ParamOfC<PrjParamC, PRJ_CUSTOMIZED, CustomizedPrjParamC> {
public:
    enum CustomizedPrjKindT {
        CUSTOM_NONE,
        CUSTOM_SWISS,
        CUSTOM_NEW_ZEALAND,
        CUSTOM_MALAYAN,
        CUSTOM_HUNGARIAN,
        CUSTOM_5,
        CUSTOM_DUTCH,
        CUSTOM_FINNISH_KKJ,
        CUSTOM_SWISS_95,
        CUSTOM_DANISH_9,
        CUSTOM_DANISH_10,
        CUSTOM_DANISH_11,
        CUSTOM_CZECH_SLOVAK,
        CUSTOM_ROMANIA_STEREO_70,
        CUSTOM_DANISH_14,
        CUSTOM_DANISH_15,
        CUSTOM_DANISH_16,
        CUSTOM_CZECH_JTSK
    };

    CVT_BYTES(m_CustPrjKind)
    UTL_FIELD(CustomizedPrjKindT, CustPrjKind, CUSTOM_NONE)
};

class ObliqueMercatorPrjParamC : public ParamOfC<PrjParamC, PRJ_OBLIQUE_MERCATOR, ObliqueMercatorPrjParamC> {
public:
    /** Where the angle of the central line counts. */
    enum AngleChoiceT { ANGLE_AT_EQUATOR, ANGLE_AT_CENTRE };

    CVT_BYTES(m_FalseE, m_FalseN, m_Lambda0, m_Phi0, m_Scale, m_Angle, m_AngleChoice)
    UTL_FIELD(double, FalseE, 0)
    UTL_FIELD(double, FalseN, 0)
    UTL_FIELD(double, Lambda0, 0)
    UTL_FIELD(double, Phi0, 0)
    UTL_FIELD(double, Scale, 0)
    UTL_FIELD(double, Angle, 0)
    UTL_FIELD(AngleChoiceT, AngleChoice, ANGLE_AT_EQUATOR)
};

class CassiniSoldnerPrjParamC : public ParamOfC<PrjParamC, PRJ_CASSINI_SOLDNER, CassiniSoldnerPrjParamC> {
public:
    CVT_BYTES(m_FalseE, m_FalseN, m_Lambda0, m_Phi0)
    UTL_FIELD(double, FalseE, 0)
    UTL_FIELD(double, FalseN, 0)
    UTL_FIELD(double, Lambda0, 0)
    UTL_FIELD(double, Phi0, 0)
};

class MercatorPrjParamC : public ParamOfC<PrjParamC, PRJ_MERCATOR, MercatorPrjParamC> {
public:
    CVT_BYTES(m_FalseE, m_FalseN, m_Lambda0)
    UTL_FIELD(double, FalseE, 0)
    UTL_FIELD(double, FalseN, 0)
    UTL_FIELD(double, Lambda0, 0)
};

/** Two standard parallels. */
class Lambert2PrjParamC : public ParamOfC<PrjParamC, PRJ_LAMBERT_2, Lambert2PrjParamC> {
public:
    CVT_BYTES(m_FalseE, m_FalseN, m_Lambda0, m_Phi0, m_Phi1, m_Phi2)
    UTL_FIELD(double, FalseE, 0)
    UTL_FIELD(double, FalseN, 0)
    UTL_FIELD(double, Lambda0, 0)
    UTL_FIELD(double, Phi0, 0)
    UTL_FIELD(double, Phi1, 0)
    UTL_FIELD(double, Phi2, 0)
};

class PolarStereographicPrjParamC
    : public ParamOfC<PrjParamC, PRJ_POLAR_STEREOGRAPHIC, PolarStereographicPrjParamC> {
public:
    CVT_BYTES(m_FalseE, m_FalseN, m_Lambda0, m_Phi0, m_Scale)
    UTL_FIELD(double, FalseE, 0)
    UTL_FIELD(double, FalseN, 0)
    UTL_FIELD(double, Lambda0, 0)
    UTL_FIELD(double, Phi0, 0)
    UTL_FIELD(double, Scale, 0)
};

class RectifiedSkewedOrthoPrjParamC
    : public ParamOfC<PrjParamC, PRJ_SKEWED_ORTHOMORPHIC, RectifiedSkewedOrthoPrjParamC> {
public:
    enum AngleChoiceT { ANGLE_AT_EQUATOR, ANGLE_AT_CENTRE };

    CVT_BYTES(m_FalseE, m_FalseN, m_Lambda0, m_Phi0, m_Scale, m_Angle, m_AngleChoice, m_Rectify)
    UTL_FIELD(double, FalseE, 0)
    UTL_FIELD(double, FalseN, 0)
    UTL_FIELD(double, Lambda0, 0)
    UTL_FIELD(double, Phi0, 0)
    UTL_FIELD(double, Scale, 0)
    UTL_FIELD(double, Angle, 0)
    UTL_FIELD(AngleChoiceT, AngleChoice, ANGLE_AT_EQUATOR)
    /** With true, north of the grid is true north; otherwise it runs along the central line. */
    UTL_FIELD(bool, Rectify, true)
};

class DoubleStereographicPrjParamC
    : public ParamOfC<PrjParamC, PRJ_DOUBLE_STEREOGRAPHIC, DoubleStereographicPrjParamC> {
public:
    CVT_BYTES(m_FalseE, m_FalseN, m_Lambda0, m_Phi0, m_Scale)
    UTL_FIELD(double, FalseE, 0)
    UTL_FIELD(double, FalseN, 0)
    UTL_FIELD(double, Lambda0, 0)
    UTL_FIELD(double, Phi0, 0)
    UTL_FIELD(double, Scale, 0)
};

/** Transverse Mercator, then a Helmert transformation in the plane. */
class TransverseMercatorXXPrjParamC
    : public ParamOfC<PrjParamC, PRJ_TRANSVERSE_MERCATOR_XX, TransverseMercatorXXPrjParamC> {
public:
    CVT_BYTES(m_FalseE, m_FalseN, m_Lambda0, m_Phi0, m_Scale0, m_ZoneWidth, m_ShiftdX, m_ShiftdY, m_Rotation,
              m_Scale)
    UTL_FIELD(double, FalseE, 0)
    UTL_FIELD(double, FalseN, 0)
    UTL_FIELD(double, Lambda0, 0)
    UTL_FIELD(double, Phi0, 0)
    UTL_FIELD(double, Scale0, 0)
    UTL_FIELD(double, ZoneWidth, 0)
    UTL_FIELD(double, ShiftdX, 0)
    UTL_FIELD(double, ShiftdY, 0)
    UTL_FIELD(double, Rotation, 0)
    UTL_FIELD(double, Scale, 0)
};

using HeightKindT = SDI::CoordinateReferenceSystemC::HeightKindT;

class UndefinedTrfParamC : public ParamOfC<TrfParamC, TRF_UNDEFINED, UndefinedTrfParamC> {
public:
    template <class Visitor>
    void visit(Visitor&)
    {
    }
};

class Helmert3dTrfParamC : public ParamOfC<TrfParamC, TRF_HELMERT_3D, Helmert3dTrfParamC> {
public:
    CVT_BYTES(m_Flags, m_HeightKind, m_ModelKind, m_RotationOriginalX, m_RotationOriginalY,
              m_RotationOriginalZ, m_ShiftdX, m_ShiftdY, m_ShiftdZ, m_RotationX, m_RotationY, m_RotationZ,
              m_Scale)
    UTL_FIELD(unsigned long, Flags, 0)
    UTL_FIELD(HeightKindT, HeightKind, HeightKindT(1))
    UTL_FIELD(TransformationModelKindT, ModelKind, MODEL_BURSA_WOLF)
    UTL_FIELD(double, RotationOriginalX, 0)
    UTL_FIELD(double, RotationOriginalY, 0)
    UTL_FIELD(double, RotationOriginalZ, 0)
    UTL_FIELD(double, ShiftdX, 0)
    UTL_FIELD(double, ShiftdY, 0)
    UTL_FIELD(double, ShiftdZ, 0)
    UTL_FIELD(double, RotationX, 0)
    UTL_FIELD(double, RotationY, 0)
    UTL_FIELD(double, RotationZ, 0)
    UTL_FIELD(double, Scale, 0)
};

class Helmert2dTrfParamC : public ParamOfC<TrfParamC, TRF_HELMERT_2D, Helmert2dTrfParamC> {
public:
    CVT_BYTES(m_Flags, m_ModelKind, m_RotationOriginalX, m_RotationOriginalY, m_ShiftdX, m_ShiftdY,
              m_Rotation, m_Scale)
    UTL_FIELD(unsigned long, Flags, 0)
    UTL_FIELD(TransformationModelKindT, ModelKind, MODEL_BURSA_WOLF)
    UTL_FIELD(double, RotationOriginalX, 0)
    UTL_FIELD(double, RotationOriginalY, 0)
    UTL_FIELD(double, ShiftdX, 0)
    UTL_FIELD(double, ShiftdY, 0)
    UTL_FIELD(double, Rotation, 0)
    UTL_FIELD(double, Scale, 0)
};

class Affine2dTrfParamC : public ParamOfC<TrfParamC, TRF_AFFINE_2D, Affine2dTrfParamC> {
public:
    CVT_BYTES(m_X0, m_Y0, m_A0, m_A1, m_A2, m_B0, m_B1, m_B2)
    UTL_FIELD(double, X0, 0)
    UTL_FIELD(double, Y0, 0)
    UTL_FIELD(double, A0, 0)
    UTL_FIELD(double, A1, 0)
    UTL_FIELD(double, A2, 0)
    UTL_FIELD(double, B0, 0)
    UTL_FIELD(double, B1, 0)
    UTL_FIELD(double, B2, 0)
};

/** An inclined plane of height differences. */
class Approx1dTrfParamC : public ParamOfC<TrfParamC, TRF_HEIGHT_APPROXIMATION, Approx1dTrfParamC> {
public:
    CVT_BYTES(m_Flags, m_HeightKind, m_X0, m_Y0, m_ParA, m_ParB, m_ParC)
    UTL_FIELD(unsigned long, Flags, 0)
    UTL_FIELD(HeightKindT, HeightKind, HeightKindT(1))
    UTL_FIELD(double, X0, 0)
    UTL_FIELD(double, Y0, 0)
    UTL_FIELD(double, ParA, 0)
    UTL_FIELD(double, ParB, 0)
    UTL_FIELD(double, ParC, 0)
};

/** A shift of cartesian coordinates that changes in proportion to latitude and longitude. */
class AffineCol3dTrfParamC : public ParamOfC<TrfParamC, TRF_AFFINE_3D, AffineCol3dTrfParamC> {
public:
    CVT_BYTES(m_HeightKind, m_X0, m_Y0, m_Z0, m_A11, m_A12, m_A21, m_A22, m_A31, m_A32, m_Phi0, m_Lambda0,
              m_SigXY, m_SigH, m_CharDist)
    UTL_FIELD(HeightKindT, HeightKind, HeightKindT(1))
    UTL_FIELD(double, X0, 0)
    UTL_FIELD(double, Y0, 0)
    UTL_FIELD(double, Z0, 0)
    UTL_FIELD(double, A11, 0)
    UTL_FIELD(double, A12, 0)
    UTL_FIELD(double, A21, 0)
    UTL_FIELD(double, A22, 0)
    UTL_FIELD(double, A31, 0)
    UTL_FIELD(double, A32, 0)
    UTL_FIELD(double, Phi0, 0)
    UTL_FIELD(double, Lambda0, 0)
    UTL_FIELD(double, SigXY, 0)
    UTL_FIELD(double, SigH, 0)
    UTL_FIELD(double, CharDist, 0)
};

/** One side of a pair of control points. */
class TransformationControlPointC {
public:
    bool operator==(const TransformationControlPointC&) const = default;

    CVT_BYTES(m_CoordinateReferenceSystem, m_Coordinates, m_CoordinateQuality, m_CoordinateClass, m_PointId)
    UTL_FIELD(SDI::CoordinateReferenceSystemC, CoordinateReferenceSystem, {})
    UTL_FIELD(SDI::CoordinatePointC, Coordinates, {})
    UTL_FIELD(SDI::CoordinateQualityC, CoordinateQuality, {})
    UTL_FIELD(SDI::PositionC::CoordinateClassEnumT, CoordinateClass, SDI::PositionC::CLASS_EMPTY)
    UTL_FIELD(StringC, PointId, {})
};

/** A point known in both systems, with the residual: by how much the
 * transformation misses its destination. */
class ControlPointPairC {
public:
    bool operator==(const ControlPointPairC&) const = default;

    unsigned long GetStatus() const { return m_ulStatus; }
    void ModifyStatus(unsigned long set, unsigned long clear) { m_ulStatus = (m_ulStatus & ~clear) | set; }

    CVT_BYTES(m_ulStatus, m_SourcePoint, m_DestinationPoint, m_DestinationResidual)
    UTL_FIELD(TransformationControlPointC, SourcePoint, {})
    UTL_FIELD(TransformationControlPointC, DestinationPoint, {})
    /** North, east, height. */
    UTL_FIELD(SDI::CoordinatePointC, DestinationResidual, {})

private:
    unsigned long m_ulStatus = 0;
};

class ControlPointPairSetC {
public:
    bool operator==(const ControlPointPairSetC&) const = default;
    void AddControlPointPair(const ControlPointPairC& pair) { m_vPairs.push_back(pair); }
    const std::vector<ControlPointPairC>& pairs() const { return m_vPairs; }

private:
    std::vector<ControlPointPairC> m_vPairs;
};

}  // namespace CVT
