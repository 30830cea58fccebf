#include "Jobs/FWK_CodeOf.h"

#include "Jobs/FWK_TransactionManager.h"

namespace FWK {

namespace {

template <class Owner>
ODM::DbCodeInstanceRefC FirstCode(const Owner& owner)
{
    ODM::DbCodeInstanceIteratorC place;
    if (owner.IsInDB())
        TransactionManagerC::Read([&] { owner->GetCodeInstanceSet()->SetupIterator(place); });
    return place.GetElement();
}

}  // namespace

ODM::DbCodeInstanceRefC CodeOf(const ODM::DbAbstractPointRefC& point) { return FirstCode(point); }

ODM::DbCodeInstanceRefC CodeOf(const ODM::DbTechnicalPointRefC& point)
{
    return point.IsInDB() ? FirstCode(point->GetAbstractPoint()) : ODM::DbCodeInstanceRefC();
}

ODM::DbCodeInstanceRefC CodeOf(const ODM::DbFeatureRefC& feature) { return FirstCode(feature); }

ODM::DbCodeInstanceRefC CodeOf(const ODM::DbFreeCodeRefC& freeCode) { return FirstCode(freeCode); }

}  // namespace FWK
