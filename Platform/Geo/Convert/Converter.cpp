/*
 * Offers the conversions of a ChainC to callers and holds the one active coordinate system of the
 * program. Each converter refers to a finished, constant chain, and setting another transformation
 * set replaces the chain instead of changing it. An ActiveCoordSysC starts as a copy of the active
 * converter and so keeps the system that was active when it was made.
 */
#include "CVT_Converter.h"

#include "Chain.h"

namespace CVT {

namespace {

using CrsT = SDI::CoordinateReferenceSystemC;

ConverterC& active()
{
    static ConverterC s_converter;
    return s_converter;
}

}  // namespace

void ConverterC::SetTransformationSet(const TransformationSetC& set)
{
    // The chain is in place before a file error is thrown, so after the exception the new set is
    // active and conversions that do not need the file work.
    m_spChain = std::make_shared<const ChainC>(set);
    if (m_spChain->fileError())
        throw *m_spChain->fileError();
}

const ChainC& ConverterC::chain() const
{
    // Without a set an empty chain answers: WGS84 cartesian and ellipsoidal positions still
    // convert into each other, while the way to local coordinates throws NOT_CONNECTED.
    static const ChainC s_nothing;
    return m_spChain ? *m_spChain : s_nothing;
}

void ConverterC::Convert2WGS84CartesianPosition(SDI::PositionC in, SDI::PositionC& out) const
{
    // The input is a copy, so both arguments may be the same object; if convert throws, the output
    // is left as it was.
    out = chain().convert(in, CrsT::SYSTEM_CARTESIAN, CrsT::DATUM_WGS84);
}

void ConverterC::Convert2WGS84EllipsoidalPosition(SDI::PositionC in, SDI::PositionC& out) const
{
    out = chain().convert(in, CrsT::SYSTEM_ELLIPSOIDAL, CrsT::DATUM_WGS84);
}

void ConverterC::Convert2LocalEllipsoidalPosition(SDI::PositionC in, SDI::PositionC& out) const
{
    out = chain().convert(in, CrsT::SYSTEM_ELLIPSOIDAL, CrsT::DATUM_LOCAL);
}

void ConverterC::Convert2LocalGridPosition(SDI::PositionC in, SDI::PositionC& out) const
{
    out = chain().convert(in, CrsT::SYSTEM_GRID, CrsT::DATUM_LOCAL);
}

bool ConverterC::Transform2EllipsHgt(SDI::PositionC& position) const
{
    return chain().changeHeight(position, CrsT::HEIGHT_ELLIPSOIDAL);
}

bool ConverterC::Transform2OrthoHgt(SDI::PositionC& position) const
{
    return chain().changeHeight(position, CrsT::HEIGHT_ORTHOMETRIC);
}

bool ConverterC::Connects(const CrsT& from, const CrsT& to) const { return chain().connects(from, to); }

const ProjectionC* ConverterC::GetProjection() const
{
    return chain().set() ? chain().set()->GetProjection() : nullptr;
}

const EllipsoidC* ConverterC::GetReferenceEllipsoid() const
{
    return chain().set() ? chain().set()->GetReferenceEllipsoid() : nullptr;
}

// The set belongs to the chain, so the pointer must not outlive it.
const TransformationSetC* ConverterC::GetTransformationSet() const { return chain().set(); }

CrsT::HeightKindT ConverterC::GetGridHeightKind() const { return chain().gridHeightKind(); }

bool ConverterC::operator==(const ConverterC& other) const
{
    const TransformationSetC* const mine = GetTransformationSet();
    const TransformationSetC* const others = other.GetTransformationSet();
    // Two converters without a set are equal; two different chains are equal if their sets are.
    return mine == others || (mine && others && *mine == *others);
}

ActiveCoordSysC::ActiveCoordSysC() : ConverterC(active()) {}

void ActiveCoordSysC::SetActiveCoordinateSystem(const TransformationSetC& set)
{
    active().SetTransformationSet(set);
}

void ActiveCoordSysC::Uninitialize() { active() = ConverterC(); }

bool ActiveCoordSysC::IsActive() { return active().GetTransformationSet() != nullptr; }

}  // namespace CVT
