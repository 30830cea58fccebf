/*
 * Compares the records of coordinate systems by their content instead of their identity. The
 * comparison of two sets goes down through AreSame to the HasSameValues of each part, and a hybrid
 * transformation leads from there back to the transformations it is made of. Record names do not
 * count, so two records with different names can be the same. ConsistsOf, in contrast, looks for
 * one particular record.
 */
#include "Jobs/FWK_NamedRecords.h"

#include "Jobs/FWK_OdmCvtAssignment.h"

namespace FWK {

namespace {

/** Compares two parts of records, either of which may be null. */
template <class Value>
bool AreSame(const Value* a, const Value* b, const auto& compare)
{
    // Two missing parts are the same, a missing and a present one are not. The comparison runs
    // only when both are there.
    return a && b ? compare(*a, *b) : !a && !b;
}

template <class Record>
bool AreSame(const ODM::RefC<Record>& a, const ODM::RefC<Record>& b)
{
    return AreSame(a.Ptr(), b.Ptr(), [](const Record& x, const Record& y) { return HasSameValues(x, y); });
}

// A hybrid refers to two further transformation records, which are compared by content here. All
// other parameters, also a hybrid against another kind, go to their own operator.
bool HaveSameParameters(const CVT::TrfParamC& a, const CVT::TrfParamC& b)
{
    const auto* first = dynamic_cast<const ODM::DbHybrid3dTrfParamC*>(&a);
    const auto* second = dynamic_cast<const ODM::DbHybrid3dTrfParamC*>(&b);
    if (!first || !second)
        return a == b;
    return first->GetHeightKind() == second->GetHeightKind() &&
           AreSame(first->GetLocationTransformation(), second->GetLocationTransformation()) &&
           AreSame(first->GetHeightTransformation(), second->GetHeightTransformation());
}

}  // namespace

bool HasSameValues(const ODM::DbEllipsoidC& a, const ODM::DbEllipsoidC& b)
{
    // Exact comparison without tolerance: values that differ only in the last digit make two
    // ellipsoids.
    return a.GetSemiMajorAxis() == b.GetSemiMajorAxis() && a.GetFlattening() == b.GetFlattening();
}

bool HasSameValues(const ODM::DbProjectionC& a, const ODM::DbProjectionC& b)
{
    return AreSame(a.GetProjectionParameters(), b.GetProjectionParameters(), std::equal_to());
}

bool HasSameValues(const ODM::DbTransformationC& a, const ODM::DbTransformationC& b)
{
    // The parameters come first, so the control points are converted only if these agree. The
    // pairs are compared as converter objects, which hold the points themselves rather than
    // database records.
    return AreSame(a.GetTransformationParameters(), b.GetTransformationParameters(), HaveSameParameters) &&
           OdmCvtAssignmentC::OdmTransformation2CvtTransformation(&a)->GetControlPointPairs() ==
               OdmCvtAssignmentC::OdmTransformation2CvtTransformation(&b)->GetControlPointPairs();
}

bool HasSameValues(const ODM::DbGeoidModelC& a, const ODM::DbGeoidModelC& b)
{
    return a.GetFileName() == b.GetFileName() && a.GetSystemKind() == b.GetSystemKind() &&
           a.GetDatumKind() == b.GetDatumKind();
}

bool HasSameValues(const ODM::DbCSCSModelC& a, const ODM::DbCSCSModelC& b)
{
    return a.GetFileName() == b.GetFileName() && a.GetModelKind() == b.GetModelKind();
}

bool HasSameValues(const ODM::DbTransformationSetC& a, const ODM::DbTransformationSetC& b)
{
    // A system computed in one step always stands on WGS84.
    const bool hasEllipsoid = a.GetKind() != ODM::DbTransformationSetC::TSK_OneStep;
    // Asking only a for its kind is enough: a different kind in b has already ended the comparison
    // before the ellipsoids are reached.
    return a.GetKind() == b.GetKind() && a.GetTargetDatum() == b.GetTargetDatum() &&
           a.GetResidualDistributionKind() == b.GetResidualDistributionKind() &&
           (!hasEllipsoid || AreSame(a.GetReferenceEllipsoid(), b.GetReferenceEllipsoid())) &&
           AreSame(a.GetProjection(), b.GetProjection()) &&
           AreSame(a.GetDatumTransformation(), b.GetDatumTransformation()) &&
           AreSame(a.GetProjectedTransformation(), b.GetProjectedTransformation()) &&
           AreSame(a.GetLocalTransformation(), b.GetLocalTransformation()) &&
           AreSame(a.GetGeoidModel(), b.GetGeoidModel()) && AreSame(a.GetCSCSModel(), b.GetCSCSModel());
}

// The system itself counts as one of its parts. The parts of a hybrid are looked up only below the
// projected transformation. Parts the system lacks stay in the list as null references, so the
// question makes sense only for a record that is set.
bool ConsistsOf(const ODM::DbTransformationSetC& system, const ODM::DbRefAnyC& record)
{
    const auto projected = system.GetProjectedTransformation();
    const auto* hybrid = dynamic_cast<const ODM::DbHybrid3dTrfParamC*>(
        projected.Ptr() ? projected->GetTransformationParameters() : nullptr);
    const ODM::DbRefAnyC parts[] = {
        &system,
        system.GetReferenceEllipsoid(),
        system.GetProjection(),
        system.GetDatumTransformation(),
        projected,
        system.GetLocalTransformation(),
        system.GetGeoidModel(),
        system.GetCSCSModel(),
        hybrid ? hybrid->GetLocationTransformation() : ODM::DbTransformationRefC(),
        hybrid ? hybrid->GetHeightTransformation() : ODM::DbTransformationRefC(),
    };
    return std::ranges::find(parts, record) != std::end(parts);
}

}  // namespace FWK
