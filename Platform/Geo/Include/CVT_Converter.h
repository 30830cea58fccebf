#pragma once

#include <stdexcept>

#include "CVT_Parameters.h"

namespace CVT {

/** A part of a coordinate system. It never changes, so copies of the system share it and cost nothing. */
template <class T>
using PartT = std::shared_ptr<const T>;

class EllipsoidC {
public:
    EllipsoidC() = default;
    EllipsoidC(const StringC& name, double semiMajorAxis, double flattening)
        : m_Name(name), m_SemiMajorAxis(semiMajorAxis), m_Flattening(flattening)
    {
    }
    bool operator==(const EllipsoidC&) const = default;

    CVT_BYTES(m_Name, m_SemiMajorAxis, m_Flattening)
    UTL_FIELD(StringC, Name, {})
    UTL_FIELD(double, SemiMajorAxis, 6378137)
    /** f itself, not its inverse. */
    UTL_FIELD(double, Flattening, 1 / 298.257223563)
};

class ProjectionC {
public:
    ProjectionC(const StringC& name, const PrjParamC& parameters)
        : m_sName(name), m_spParameters(parameters.Clone())
    {
    }

    const StringC& GetName() const { return m_sName; }
    ProjectionKindT GetProjectionKind() const { return m_spParameters->GetKind(); }
    const PrjParamC* GetProjectionParameters() const { return m_spParameters.get(); }

private:
    StringC m_sName;
    PartT<PrjParamC> m_spParameters;
};

class TransformationC {
public:
    TransformationC(const StringC& name, const TrfParamC& parameters, const ControlPointPairSetC& pairs = {})
        : m_sName(name), m_spParameters(parameters.Clone()), m_oPairs(pairs)
    {
    }

    const StringC& GetName() const { return m_sName; }
    TransformationKindT GetTransformationKind() const { return m_spParameters->GetKind(); }
    const TrfParamC* GetTransformationParameters() const { return m_spParameters.get(); }
    const ControlPointPairSetC& GetControlPointPairs() const { return m_oPairs; }

private:
    StringC m_sName;
    PartT<TrfParamC> m_spParameters;
    ControlPointPairSetC m_oPairs;
};

/** Transforms place and height each by a transformation of its own; either transformation may be missing. */
class Hybrid3dTrfParamC : public TrfParamC {
public:
    Hybrid3dTrfParamC() = default;
    Hybrid3dTrfParamC(const TransformationC* location, const TransformationC* height);

    const TransformationC* GetLocationTransformation() const { return m_spLocation.get(); }
    const TransformationC* GetHeightTransformation() const { return m_spHeight.get(); }

    TransformationKindT GetKind() const override { return TRF_HYBRID_3D; }
    std::unique_ptr<TrfParamC> Clone() const override { return std::make_unique<Hybrid3dTrfParamC>(*this); }
    std::string ToBytes() const override;

    UTL_FIELD(HeightKindT, HeightKind, HeightKindT(1))

private:
    PartT<TransformationC> m_spLocation;
    PartT<TransformationC> m_spHeight;
};

/** A geoid model by its file. */
class GeoidModelC {
public:
    GeoidModelC(const StringC& name, const std::string& fileName, int systemKind, int datumKind)
        : m_Name(name), m_FileName(fileName), m_SystemKind(systemKind), m_DatumKind(datumKind)
    {
    }
    bool operator==(const GeoidModelC&) const = default;

    CVT_BYTES(m_Name, m_FileName, m_SystemKind, m_DatumKind)
    UTL_FIELD(StringC, Name, {})
    /** Full instrument path. */
    UTL_FIELD(std::string, FileName, {})
    UTL_FIELD(int, SystemKind, 2)
    UTL_FIELD(int, DatumKind, 0)
};

/** A country's grid of corrections by its file. */
class CSCSModelC {
public:
    enum ModelKindT { CSCS_NONE, CSCS_GEOGRAPHIC, CSCS_DATUM, CSCS_GRID, CSCS_GEOGRAPHIC_4 };

    CSCSModelC(const StringC& name, const std::string& fileName, const std::string& originalFileName,
               int modelKind)
        : m_Name(name), m_FileName(fileName), m_OriginalFileName(originalFileName), m_ModelKind(modelKind)
    {
    }
    bool operator==(const CSCSModelC&) const = default;

    CVT_BYTES(m_Name, m_FileName, m_OriginalFileName, m_ModelKind)
    UTL_FIELD(StringC, Name, {})
    /** Full instrument path. */
    UTL_FIELD(std::string, FileName, {})
    UTL_FIELD(std::string, OriginalFileName, {})
    UTL_FIELD(int, ModelKind, 0)
};

/** A coordinate system. Parts may be missing; getters answer null then. */
class TransformationSetC {
public:
    /** The kind that the system has in the job database, plus 1; 0 when that kind is above 8. */
    enum KindT : int { KIND_UNDEFINED = 0 };
    /** How fast the influence of a control point's residual falls with the distance. The number in the name
     * is the power of the distance; 32 stands for 3/2. */
    enum ResidualDistributionT {
        RESIDUALS_NONE,
        RESIDUALS_INVERSE_DISTANCE,
        RESIDUALS_INVERSE_DISTANCE_2,
        RESIDUALS_INVERSE_DISTANCE_32,
        RESIDUALS_MULTIQUADRIC
    };

    TransformationSetC() = default;
    TransformationSetC(int kind, const EllipsoidC* ellipsoid, const GeoidModelC* geoid,
                       const CSCSModelC* cscs, const ProjectionC* projection, const TransformationC* datum,
                       const TransformationC* projected, const TransformationC* local, const StringC& name,
                       int targetDatum, int residualDistribution);
    bool operator==(const TransformationSetC& other) const { return ToBytes() == other.ToBytes(); }

    const EllipsoidC* GetReferenceEllipsoid() const { return m_spEllipsoid.get(); }
    const GeoidModelC* GetGeoidModel() const { return m_spGeoid.get(); }
    const CSCSModelC* GetCSCSModel() const { return m_spCSCS.get(); }
    const ProjectionC* GetProjection() const { return m_spProjection.get(); }
    const TransformationC* GetDatumTransformation() const { return m_spDatum.get(); }
    const TransformationC* GetProjectedTransformation() const { return m_spProjected.get(); }
    const TransformationC* GetLocalTransformation() const { return m_spLocal.get(); }
    void SetProjection(const ProjectionC* projection);
    void SetReferenceEllipsoid(const EllipsoidC* ellipsoid);
    void SetGeoidModel(const GeoidModelC* geoid);
    void SetCSCSModel(const CSCSModelC* cscs);

    /** Equal coordinate systems have equal bytes: by them the job database knows under which
     * system it stored a line or area. */
    std::string ToBytes() const;

    UTL_FIELD(int, Kind, 0)
    UTL_FIELD(StringC, Name, {})
    UTL_FIELD(int, TargetDatum, 0)
    UTL_FIELD(int, ResidualDistribution, 0)

private:
    PartT<EllipsoidC> m_spEllipsoid;
    PartT<GeoidModelC> m_spGeoid;
    PartT<CSCSModelC> m_spCSCS;
    PartT<ProjectionC> m_spProjection;
    PartT<TransformationC> m_spDatum;
    PartT<TransformationC> m_spProjected;
    PartT<TransformationC> m_spLocal;
};

/** A conversion that is not possible; what() is a sentence for the user. */
class ErrorC : public std::runtime_error {
public:
    enum KindT {
        BAD_POSITION = 10,
        GEOID_FILE = 20,
        GEOID_AREA = 21,
        NO_RESULT = 30,
        /** WGS84 and the local system are not connected. */
        NOT_CONNECTED = 60,
        /** Local to local without a projection: the caller keeps the position as it is. */
        NO_PROJECTION = 61,
        CSCS_FILE = 70,
        CSCS_AREA = 71
    };

    ErrorC(KindT kind, const char* text) : std::runtime_error(text), m_eKind(kind) {}
    int GetKind() const { return m_eKind; }

private:
    KindT m_eKind;
};

class ChainC;

/**
 * Converts positions between WGS84, the latitude and longitude of a coordinate system, and its grid. Copies
 * cost nothing. A failed conversion throws ErrorC and leaves `out` alone. When only the height cannot be
 * converted, the result has height kind 0; cartesian coordinates need the height, and throw.
 */
class ConverterC {
public:
    ConverterC() = default;
    /** Throws when a model file cannot be read. */
    explicit ConverterC(const TransformationSetC& set) { SetTransformationSet(set); }
    /** Throws when a model file cannot be read. The system is set all the same: only
     * conversions that need the file fail. */
    void SetTransformationSet(const TransformationSetC& set);

    void Convert2WGS84CartesianPosition(SDI::PositionC in, SDI::PositionC& out) const;
    void Convert2WGS84EllipsoidalPosition(SDI::PositionC in, SDI::PositionC& out) const;
    void Convert2LocalEllipsoidalPosition(SDI::PositionC in, SDI::PositionC& out) const;
    void Convert2LocalGridPosition(SDI::PositionC in, SDI::PositionC& out) const;

    /** Give the height this kind; a cartesian position becomes ellipsoidal. False when the position has no
     * height, or when nothing leads to this kind. Outside the geoid model they throw. */
    bool Transform2EllipsHgt(SDI::PositionC& position) const;
    bool Transform2OrthoHgt(SDI::PositionC& position) const;

    /** True when places can be converted from one system to the other; their height kinds do not matter. */
    bool Connects(const SDI::CoordinateReferenceSystemC& from,
                  const SDI::CoordinateReferenceSystemC& to) const;

    /** Null when the coordinate system has none. */
    const ProjectionC* GetProjection() const;
    const EllipsoidC* GetReferenceEllipsoid() const;
    /** Null before a coordinate system is set. */
    const TransformationSetC* GetTransformationSet() const;

    /** Kind of the heights that Convert2LocalGridPosition delivers. */
    SDI::CoordinateReferenceSystemC::HeightKindT GetGridHeightKind() const;

    /** True for copies of one converter, which is quicker to tell than whether two systems are equal. */
    bool isSame(const ConverterC& other) const { return m_spChain == other.m_spChain; }
    /** True for equal coordinate systems, even when each converter was made by itself. */
    bool operator==(const ConverterC& other) const;

private:
    const ChainC& chain() const;

    PartT<ChainC> m_spChain;
};

/** The converter of the active coordinate system, as it is when this object is made. Before a system is
 * active, nothing connects WGS84 and local coordinates. */
class ActiveCoordSysC : public ConverterC {
public:
    ActiveCoordSysC();

    static void SetActiveCoordinateSystem(const TransformationSetC& set);
    static void Uninitialize();
    /** False before the first system is set. */
    static bool IsActive();
};

}  // namespace CVT
