/*
 * Builds the converter's objects from the coordinate system records of a job. OdmTrfSet2CvtTrsSet
 * collects the parts of a set and has projection and transformations converted by the functions
 * above it; a hybrid transformation calls back into the same conversion for its two halves. A null
 * record becomes a null pointer, while a record without parameters becomes an object with
 * undefined ones. The geometry set is made from the finished converter set.
 */
#include "Jobs/FWK_OdmCvtAssignment.h"

#include "Jobs/FWK_TransactionManager.h"

namespace FWK {

namespace {

/** A reading scope for look-ups whose errors go to the caller. */
class ReadScopeC : public TransactionManagerC {
public:
    ReadScopeC() { BeginRead(); }
};

// A record without a set of pairs gives an empty set, the same as one whose set has no elements.
CVT::ControlPointPairSetC PairsOf(const ODM::DbTransformationC& record)
{
    CVT::ControlPointPairSetC pairs;
    const auto* records = record.GetControlPointPairSet();
    if (!records)
        return pairs;
    ODM::DbControlPointPairIteratorC place;
    for (records->SetupIterator(place); place.Not_done(); place.Advance()) {
        const auto from = place.GetElement();
        CVT::ControlPointPairC pair;
        // Zero as the second argument clears nothing, so the status bits of the record are added
        // to those of the new pair.
        pair.ModifyStatus(from->GetStatus(), 0);
        pair.SetSourcePoint(from->GetSourcePoint());
        pair.SetDestinationPoint(from->GetDestinationPoint());
        pair.SetDestinationResidual(from->GetDestinationResidual());
        pairs.AddControlPointPair(pair);
    }
    return pairs;
}

CVT::Hybrid3dTrfParamC HybridOf(const ODM::DbHybrid3dTrfParamC& record)
{
    using Convert = OdmCvtAssignmentC;
    // Both halves are temporaries that live only until this constructor is done. A missing half is
    // passed as null.
    CVT::Hybrid3dTrfParamC hybrid(
        Convert::OdmTransformation2CvtTransformation(record.GetLocationTransformation().Ptr()).get(),
        Convert::OdmTransformation2CvtTransformation(record.GetHeightTransformation().Ptr()).get());
    hybrid.SetHeightKind(record.GetHeightKind());
    return hybrid;
}

/** In the converter, kinds 0 to 8 have the next higher number. It does not know the others. */
int KindOf(const ODM::DbTransformationSetC& record)
{
    const int kind = record.GetKind();
    // Kind 3 gives 4, while a negative kind or one beyond TSK_WGS84 gives 0.
    return 0 <= kind && kind <= ODM::DbTransformationSetC::TSK_WGS84 ? kind + 1 : 0;
}

}  // namespace

std::unique_ptr<CVT::ProjectionC>
OdmCvtAssignmentC::OdmProjection2CvtProjection(const ODM::DbProjectionC* record)
{
    if (!record)
        return nullptr;
    // A named object on purpose: both branches of the choice below are then references to the base
    // class. A temporary in its place would not keep its derived type there.
    const CVT::UndefinedPrjParamC undefined;
    const CVT::PrjParamC* parameters = record->GetProjectionParameters();
    return std::make_unique<CVT::ProjectionC>(record->GetName(), parameters ? *parameters : undefined);
}

std::unique_ptr<CVT::TransformationC>
OdmCvtAssignmentC::OdmTransformation2CvtTransformation(const ODM::DbTransformationC* record)
{
    if (!record)
        return nullptr;
    // These scopes nest: OdmTrfSet2CvtTrsSet already holds one when it comes here, and a hybrid
    // opens another for each of its halves.
    const ReadScopeC scope;
    const auto make = [record](const CVT::TrfParamC& parameters) {
        return std::make_unique<CVT::TransformationC>(record->GetName(), parameters, PairsOf(*record));
    };
    const auto* parameters = record->GetTransformationParameters();
    // Has to come before the general case, which would accept a hybrid too and pass on the
    // parameters of the database, with their references to records, unconverted.
    if (const auto* hybrid = dynamic_cast<const ODM::DbHybrid3dTrfParamC*>(parameters))
        return make(HybridOf(*hybrid));
    return parameters ? make(*parameters) : make(CVT::UndefinedTrfParamC());
}

void OdmCvtAssignmentC::OdmTrfSet2CvtTrsSet(const ODM::DbTransformationSetC& record,
                                            CVT::TransformationSetC& set)
{
    const ReadScopeC scope;
    std::optional<CVT::EllipsoidC> ellipsoid;
    if (const auto* from = record.GetReferenceEllipsoid().Ptr())
        ellipsoid.emplace(from->GetName(), from->GetSemiMajorAxis(), from->GetFlattening());
    std::optional<CVT::GeoidModelC> geoid;
    if (const auto* from = record.GetGeoidModel().Ptr())
        geoid.emplace(from->GetName(), from->GetFileName(), from->GetSystemKind(), from->GetDatumKind());
    std::optional<CVT::CSCSModelC> cscs;
    if (const auto* from = record.GetCSCSModel().Ptr())
        cscs.emplace(from->GetName(), from->GetFileName(), from->GetOriginalFileName(), from->GetModelKind());
    // Turns an empty optional into a null pointer. The pointer leads into the optional, which
    // therefore has to stay alive until the set is built.
    const auto given = [](const auto& part) { return part ? &*part : nullptr; };
    const auto transformation = [](const ODM::DbTransformationRefC& from) {
        return OdmTransformation2CvtTransformation(from.Ptr());
    };
    // The set is assigned only after every part has been converted, so an exception on the way
    // leaves it as it was.
    set = CVT::TransformationSetC(KindOf(record), given(ellipsoid), given(geoid), given(cscs),
                                  OdmProjection2CvtProjection(record.GetProjection().Ptr()).get(),
                                  transformation(record.GetDatumTransformation()).get(),
                                  transformation(record.GetProjectedTransformation()).get(),
                                  transformation(record.GetLocalTransformation()).get(), record.GetName(),
                                  record.GetTargetDatum(), record.GetResidualDistributionKind());
}

void OdmCvtAssignmentC::OdmTrfSet2GeoTrfSet(const ODM::DbTransformationSetC& record,
                                            GMP::GeoTransformationSetC& set)
{
    CVT::TransformationSetC parts;
    OdmTrfSet2CvtTrsSet(record, parts);
    set = GMP::GeoTransformationSetC(parts);
}

}  // namespace FWK
