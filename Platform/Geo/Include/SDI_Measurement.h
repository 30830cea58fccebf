/*
 * Holds what comes with a measured position: GPS times, antenna height, DOPs and satellite counts
 * on the GNSS side, and angles, distances, setup and distance corrections on the total station
 * side, with drawing attributes and version numbers besides. The classes are plain values. Each
 * compares by its fields and hands them in one call to a visitor, as references that the visitor
 * may read or fill. GPSMeasDataC gathers the GNSS parts and keeps the ones that may be missing as
 * optionals, while OptoMeasDataC marks its distances and height difference as present through
 * status bits.
 */
#pragma once

#include <compare>
#include <string>

#include "SDI_Position.h"

namespace SDI {

/** A moment of GPS time, or a span of it. Not set until it is given a value. */
class GPSTimeC {
public:
    GPSTimeC() = default;
    // Marks the time as set whatever the numbers are, so week 0 with 0 milliseconds is a real
    // moment and differs from a default time.
    GPSTimeC(unsigned short week, unsigned long milliseconds)
        : m_uWeek(week), m_ulMilliseconds(milliseconds), m_bSet(true)
    {
    }

    bool IsSet() const { return m_bSet; }
    // The part within the week, without the week number; GetTotal joins both.
    unsigned long GetMilliseconds() const { return m_ulMilliseconds; }

    /** Milliseconds since the GPS epoch. */
    long long GetTotal() const;
    static GPSTimeC FromTotal(long long milliseconds);

    // Works on the total, so this operator needs no carry of its own between milliseconds and
    // weeks.
    GPSTimeC operator+(const GPSTimeC& span) const { return FromTotal(GetTotal() + span.GetTotal()); }
    GPSTimeC operator-(const GPSTimeC& other) const { return FromTotal(GetTotal() - other.GetTotal()); }
    // Compares week, milliseconds and the set flag one by one. A handwritten three-way comparison
    // does not supply equality in C++, so both operators are declared.
    bool operator==(const GPSTimeC&) const = default;
    // Orders by the total alone and does not look at the set flag itself; check IsSet first where
    // an unset time may occur.
    auto operator<=>(const GPSTimeC& other) const { return GetTotal() <=> other.GetTotal(); }

    // A new field has to be added here too: the defaulted comparison picks it up by itself, a
    // visitor does not.
    template <class Visitor>
    void visit(Visitor& visitor)
    {
        visitor(m_uWeek, m_ulMilliseconds, m_bSet);
    }

private:
    unsigned short m_uWeek = 0;
    unsigned long m_ulMilliseconds = 0;
    bool m_bSet = false;
};

class GPSAntHeightC {
public:
    bool operator==(const GPSAntHeightC&) const = default;

    // Gives the height as it was measured. The number can't be used without the flag, since a
    // slope height is longer than the vertical one; GetVertAntHeight gives the vertical height in
    // both cases.
    void GetHeight(float& height, bool& slope) const
    {
        height = m_fHeight;
        slope = m_bSlope;
    }
    void SetHeight(float height, bool slope)
    {
        m_fHeight = height;
        m_bSlope = slope;
    }
    /** The vertical height, even when it was measured on the slope. */
    float GetVertAntHeight() const;

    template <class Visitor>
    void visit(Visitor& visitor)
    {
        visitor(m_fHeight, m_bSlope, m_HorizontalOffset);
    }

    UTL_FIELD(float, HorizontalOffset, 0)

private:
    float m_fHeight = 0;
    bool m_bSlope = false;
};

class GPSDOPsC {
public:
    bool operator==(const GPSDOPsC&) const = default;

    template <class Visitor>
    void visit(Visitor& visitor)
    {
        visitor(m_GDOP, m_PDOP, m_HDOP, m_VDOP);
    }

    UTL_FIELD(float, GDOP, 0)
    UTL_FIELD(float, PDOP, 0)
    UTL_FIELD(float, HDOP, 0)
    UTL_FIELD(float, VDOP, 0)
};

/** Metres a second. */
class VelocityC {
public:
    bool operator==(const VelocityC&) const = default;

    template <class Visitor>
    void visit(Visitor& visitor)
    {
        visitor(m_North, m_East, m_Up);
    }

    UTL_FIELD(double, North, 0)
    UTL_FIELD(double, East, 0)
    UTL_FIELD(double, Up, 0)
};

/** How a GNSS position was measured. Getters with a bool answer false when the value was not delivered. */
class GPSMeasDataC {
public:
    // Both counts sit in one structure so that they are delivered together or not at all.
    struct SatInfoC {
        unsigned tracked = 0;
        unsigned used = 0;
        bool operator==(const SatInfoC&) const = default;

        template <class Visitor>
        void visit(Visitor& visitor)
        {
            visitor(tracked, used);
        }
    };

    bool operator==(const GPSMeasDataC&) const = default;

    bool IsStatic() const { return m_bStatic; }
    void SetStatic(bool value) { m_bStatic = value; }
    bool IsInstantaneous() const { return m_bInstantaneous; }
    void SetInstantaneous(bool value) { m_bInstantaneous = value; }

    // When nothing was delivered the argument keeps its former content, so a caller can preset a
    // default or must test the answer.
    bool GetAntHeight(GPSAntHeightC& height) const { return get(m_oAntHeight, height); }
    void SetAntHeight(const GPSAntHeightC& height) { m_oAntHeight = height; }
    bool GetDOPs(GPSDOPsC& dops) const { return get(m_oDOPs, dops); }
    void SetDOPs(const GPSDOPsC& dops) { m_oDOPs = dops; }
    bool GetVelocity(VelocityC& velocity) const { return get(m_oVelocity, velocity); }
    void SetVelocity(const VelocityC& velocity) { m_oVelocity = velocity; }
    bool GetSatInfo(unsigned& tracked, unsigned& used) const;
    void SetSatInfo(unsigned tracked, unsigned used) { m_oSatInfo = SatInfoC{tracked, used}; }

    template <class Visitor>
    void visit(Visitor& visitor)
    {
        visitor(m_Time, m_OccupationTime, m_StaticEpochs, m_Latency, m_ReferenceStationId, m_GPSUsed,
                m_GLONASSUsed, m_bStatic, m_bInstantaneous, m_oAntHeight, m_oDOPs, m_oVelocity, m_oSatInfo);
    }

    UTL_FIELD(GPSTimeC, Time, {})
    UTL_FIELD(GPSTimeC, OccupationTime, {})
    UTL_FIELD(unsigned long, StaticEpochs, 0)
    /** Milliseconds. */
    UTL_FIELD(unsigned short, Latency, 0)
    /** 0: no reference station. */
    UTL_FIELD(unsigned long, ReferenceStationId, 0)
    UTL_FIELD(bool, GPSUsed, false)
    UTL_FIELD(bool, GLONASSUsed, false)

private:
    // Shared by the getters of optional parts: copies the value if there is one, otherwise leaves
    // the target untouched and answers false.
    template <class T>
    static bool get(const std::optional<T>& from, T& to)
    {
        if (from)
            to = *from;
        return from.has_value();
    }

    bool m_bStatic = false;
    bool m_bInstantaneous = false;
    // Empty optionals keep "not delivered" apart from delivered zeros, in comparisons as well. The
    // setters fill them, and none of them empties one again.
    std::optional<GPSAntHeightC> m_oAntHeight;
    std::optional<GPSDOPsC> m_oDOPs;
    std::optional<VelocityC> m_oVelocity;
    std::optional<SatInfoC> m_oSatInfo;
};

/** One measurement of a total station. */
class OptoMeasDataC {
public:
    // MAT::Traverse turns the horizontal angle by half a circle for FACE_2 alone; FACE_BOTH is
    // taken as it stands, like FACE_1.
    enum FaceKindT { FACE_NONE = 0, FACE_1 = 1, FACE_2 = 2, FACE_BOTH = 3 };
    // Bits to be combined. MAT::Inverse sets 8 for a horizontal distance and adds 4 and 16 when
    // heights are known, which makes 28. MAT::Traverse refuses data without bit 8 and uses the
    // height difference only with bit 16.
    enum MeasurementStatusT : unsigned {
        HAS_SLOPE_DISTANCE = 4,
        HAS_HORIZONTAL_DISTANCE = 8,
        HAS_HEIGHT_DIFF = 16
    };

    bool operator==(const OptoMeasDataC&) const = default;

    template <class Visitor>
    void visit(Visitor& visitor)
    {
        // The status travels with the values, because a distance of 0 does not show by itself
        // whether it was measured.
        visitor(m_HorizontalAngle, m_VerticalAngle, m_SlopeDistance, m_HorizontalDistance,
                m_HorizontalDistanceSource, m_HeightDiff, m_ReflectorHeight, m_ReflectorKind, m_ReflectorName,
                m_FaceKind, m_MeasurementStatus);
    }

    UTL_FIELD(double, HorizontalAngle, 0)
    /** Zenith angle. */
    UTL_FIELD(double, VerticalAngle, 0)
    UTL_FIELD(double, SlopeDistance, 0)
    UTL_FIELD(double, HorizontalDistance, 0)
    UTL_FIELD(int, HorizontalDistanceSource, 0)
    /** From the ground at the station to the ground at the target. */
    UTL_FIELD(double, HeightDiff, 0)
    UTL_FIELD(float, ReflectorHeight, 0)
    UTL_FIELD(int, ReflectorKind, 0)
    UTL_FIELD(StringC, ReflectorName, {})
    UTL_FIELD(FaceKindT, FaceKind, FACE_NONE)
    UTL_FIELD(unsigned, MeasurementStatus, 0)
};

class OptoSetupDataC {
public:
    enum SetupMethodT : int { SETUP_UNKNOWN_BACKSIGHT = 9 };

    bool operator==(const OptoSetupDataC&) const = default;

    template <class Visitor>
    void visit(Visitor& visitor)
    {
        visitor(m_SetupMethod, m_InstrumentHeight, m_DeltaAzimuthCorrection);
    }

    UTL_FIELD(int, SetupMethod, 0)
    UTL_FIELD(double, InstrumentHeight, 0)
    UTL_FIELD(double, DeltaAzimuthCorrection, 0)
};

/** Corrections of distances. Only the ppm fields hold parts per million. */
class OptoCorrectionDataC {
public:
    // Exact comparison, in which the smallest rounding difference counts; IsEqual is the one with
    // a tolerance.
    bool operator==(const OptoCorrectionDataC&) const = default;
    /** True when no two values differ by more than 1e-7. */
    bool IsEqual(const OptoCorrectionDataC& other) const;

    template <class Visitor>
    void visit(Visitor& visitor)
    {
        visitor(m_AtmoshericPPM, m_HeightReductionPPM, m_ProjectionPPM, m_IndividualPPM, m_DryTemp, m_WetTemp,
                m_Pressure, m_RefractionCoefficient, m_OffsetCentralMeridian, m_ScaleFactorCentralMeridian,
                m_ReferenceRadius);
    }

    UTL_FIELD(float, AtmoshericPPM, 0)
    UTL_FIELD(float, HeightReductionPPM, 0)
    UTL_FIELD(float, ProjectionPPM, 0)
    UTL_FIELD(float, IndividualPPM, 0)
    UTL_FIELD(double, DryTemp, 0)
    UTL_FIELD(double, WetTemp, 0)
    UTL_FIELD(double, Pressure, 0)
    UTL_FIELD(double, RefractionCoefficient, 0)
    UTL_FIELD(double, OffsetCentralMeridian, 0)
    UTL_FIELD(double, ScaleFactorCentralMeridian, 0)
    UTL_FIELD(double, ReferenceRadius, 0)
};

/** How a line, an area or a code is drawn. */
class DisplayAttributesC {
public:
    bool operator==(const DisplayAttributesC&) const = default;

    template <class Visitor>
    void visit(Visitor& visitor)
    {
        visitor(m_LineStyle, m_Colour, m_LineThickness, m_ShadingStyle, m_ShadingColour);
    }

    // The defaults are not all zero: a new object has thickness 1 and shading style 16, so it
    // differs from one whose fields were all set to 0.
    UTL_FIELD(int, LineStyle, 0)
    UTL_FIELD(unsigned long, Colour, 0)
    UTL_FIELD(int, LineThickness, 1)
    UTL_FIELD(int, ShadingStyle, 16)
    UTL_FIELD(unsigned long, ShadingColour, 0)
};

class VersionInfoC {
public:
    VersionInfoC() = default;
    VersionInfoC(unsigned version, unsigned release, unsigned build = 0, unsigned special = 0,
                 unsigned further = 0)
    {
        // The constructor and later changes share buildVersionInfo, so the numbers are put in
        // place in one way.
        buildVersionInfo(version, release, build, special, further);
    }
    void buildVersionInfo(unsigned version, unsigned release, unsigned build = 0, unsigned special = 0,
                          unsigned further = 0);
    bool operator==(const VersionInfoC&) const = default;

    template <class Visitor>
    void visit(Visitor& visitor)
    {
        visitor(m_uVersion, m_uRelease, m_uBuild, m_uSpecial, m_uFurther);
    }

    unsigned getVersionNumber() const { return m_uVersion; }
    unsigned getRelease() const { return m_uRelease; }
    unsigned getBuildNumber() const { return m_uBuild; }
    unsigned getSpecialInfo() const { return m_uSpecial; }

private:
    unsigned m_uVersion = 0;
    unsigned m_uRelease = 0;
    unsigned m_uBuild = 0;
    unsigned m_uSpecial = 0;
    // Has no getter here, yet it counts in the comparison and is handed to visitors.
    unsigned m_uFurther = 0;
};

}  // namespace SDI
