/*
 * Builds and serializes the sets of parts that describe a coordinate system. Constructors and
 * setters take plain pointers that may be null and keep a copy of what they point to, so the
 * caller's object can change or go away afterwards. The ToBytes methods write a version and the
 * simple values first and then the parts in a fixed order, each behind a flag that tells whether
 * it is there.
 */
#include "CVT_Converter.h"

namespace CVT {

namespace {

// The result points to const data, so a part is replaced as a whole and not changed in place.
template <class T>
PartT<T> copyOf(const T* part)
{
    return part ? std::make_shared<const T>(*part) : nullptr;
}

/** Writes a part that may be missing. */
template <class T, class Write>
void writePart(API::BytesWriterC& writer, const T* part, Write write)
{
    // The flag is written for a missing part too; without it a reader could not tell which part
    // the next bytes belong to.
    writer(part != nullptr);
    if (part)
        write(*part);
}

void writeTransformation(API::BytesWriterC& writer, const TransformationC* transformation)
{
    // The kind goes ahead of the parameter bytes because TrfParamC::FromBytes needs it to choose
    // the class that reads them.
    writePart(writer, transformation, [&writer](const TransformationC& each) {
        writer(each.GetName(), each.GetTransformationKind(), each.GetTransformationParameters()->ToBytes(),
               each.GetControlPointPairs().pairs());
    });
}

}  // namespace

Hybrid3dTrfParamC::Hybrid3dTrfParamC(const TransformationC* location, const TransformationC* height)
    : m_spLocation(copyOf(location)), m_spHeight(copyOf(height))
{
}

std::string Hybrid3dTrfParamC::ToBytes() const
{
    API::BytesWriterC writer;
    // The order here is the format: a change to it needs another BYTES_VERSION.
    writer(API::BYTES_VERSION, m_HeightKind);
    writeTransformation(writer, m_spLocation.get());
    writeTransformation(writer, m_spHeight.get());
    return writer.take();
}

TransformationSetC::TransformationSetC(int kind, const EllipsoidC* ellipsoid, const GeoidModelC* geoid,
                                       const CSCSModelC* cscs, const ProjectionC* projection,
                                       const TransformationC* datum, const TransformationC* projected,
                                       const TransformationC* local, const StringC& name, int targetDatum,
                                       int residualDistribution)
    : m_Kind(kind), m_Name(name), m_TargetDatum(targetDatum), m_ResidualDistribution(residualDistribution),
      m_spEllipsoid(copyOf(ellipsoid)), m_spGeoid(copyOf(geoid)), m_spCSCS(copyOf(cscs)),
      m_spProjection(copyOf(projection)), m_spDatum(copyOf(datum)), m_spProjected(copyOf(projected)),
      m_spLocal(copyOf(local))
{
}

void TransformationSetC::SetProjection(const ProjectionC* projection) { m_spProjection = copyOf(projection); }

void TransformationSetC::SetReferenceEllipsoid(const EllipsoidC* ellipsoid)
{
    m_spEllipsoid = copyOf(ellipsoid);
}

void TransformationSetC::SetGeoidModel(const GeoidModelC* geoid) { m_spGeoid = copyOf(geoid); }

void TransformationSetC::SetCSCSModel(const CSCSModelC* cscs) { m_spCSCS = copyOf(cscs); }

std::string TransformationSetC::ToBytes() const
{
    API::BytesWriterC writer;
    writer(API::BYTES_VERSION, m_Kind, m_Name, m_TargetDatum, m_ResidualDistribution);
    const auto write = [&writer](const auto& part) { writer(part); };
    writePart(writer, m_spEllipsoid.get(), write);
    writePart(writer, m_spGeoid.get(), write);
    writePart(writer, m_spCSCS.get(), write);
    // As with transformations, the kind stands before the parameters, since PrjParamC::FromBytes
    // asks for it.
    writePart(writer, m_spProjection.get(), [&writer](const ProjectionC& projection) {
        writer(projection.GetName(), projection.GetProjectionKind(),
               projection.GetProjectionParameters()->ToBytes());
    });
    // Three transformations of the same type are told apart by their place alone, so this order
    // must stay.
    for (const auto* transformation : {m_spDatum.get(), m_spProjected.get(), m_spLocal.get()})
        writeTransformation(writer, transformation);
    return writer.take();
}

}  // namespace CVT
