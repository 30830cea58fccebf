#include "CVT_Converter.h"

#include "Chain.h"

namespace CVT {

namespace {

ConverterC& active()
{
    static ConverterC s_converter;
    return s_converter;
}

}  // namespace

void ConverterC::SetTransformationSet(const TransformationSetC& set)
{
    m_spChain = std::make_shared<const ChainC>(set);
    if (m_spChain->fileError())
        throw *m_spChain->fileError();
}

const ChainC& ConverterC::chain() const
{
    static const ChainC s_nothing;
    return m_spChain ? *m_spChain : s_nothing;
}

void ConverterC::Convert2WGS84CartesianPosition(SDI::PositionC in, SDI::PositionC& out) const
{
    out = chain().convert(in, ChainC::WGS_CARTESIAN);
}

void ConverterC::Convert2WGS84EllipsoidalPosition(SDI::PositionC in, SDI::PositionC& out) const
{
    out = chain().convert(in, ChainC::WGS_ELLIPSOIDAL);
}

void ConverterC::Convert2LocalEllipsoidalPosition(SDI::PositionC in, SDI::PositionC& out) const
{
    out = chain().convert(in, ChainC::LOCAL_ELLIPSOIDAL);
}

void ConverterC::Convert2LocalGridPosition(SDI::PositionC in, SDI::PositionC& out) const
{
    out = chain().convert(in, ChainC::LOCAL_GRID);
}

bool ConverterC::Transform2EllipsHgt(SDI::PositionC& position) const
{
    return chain().toEllipsoidalHeight(position);
}

bool ConverterC::Transform2OrthoHgt(SDI::PositionC& position) const
{
    return chain().toOrthometricHeight(position);
}

const ProjectionC* ConverterC::GetProjection() const
{
    return chain().set() ? chain().set()->GetProjection() : nullptr;
}

const EllipsoidC* ConverterC::GetReferenceEllipsoid() const
{
    return chain().set() ? chain().set()->GetReferenceEllipsoid() : nullptr;
}

const TransformationSetC* ConverterC::GetTransformationSet() const
{
    return chain().set();
}

ActiveCoordSysC::ActiveCoordSysC() : ConverterC(active()) {}

void ActiveCoordSysC::SetActiveCoordinateSystem(const TransformationSetC& set)
{
    active().SetTransformationSet(set);
}

void ActiveCoordSysC::Uninitialize()
{
    active() = ConverterC();
}

bool ActiveCoordSysC::IsActive()
{
    return active().GetTransformationSet() != nullptr;
}

}  // namespace CVT
