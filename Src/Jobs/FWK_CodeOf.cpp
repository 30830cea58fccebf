#include "Jobs/FWK_CodeOf.h"

#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_TransactionManager.h"

namespace FWK {

namespace {

template <class Owner>
ODM::DbCodeInstanceRefC FirstCode(const Owner& owner)
{
    ODM::DbCodeInstanceIteratorC place;
    const auto read = [&] { owner->GetCodeInstanceSet()->SetupIterator(place); };
    // To join the transaction of the caller would write all that they have changed, each time.
    if (owner.IsInDB())
        ODM::DbTransactionC::Current() ? read() : void(TransactionManagerC::Read(read));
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

std::vector<ODM::DbCodeAttributeInstanceRefC> ValuesOf(const ODM::DbCodeInstanceC& code)
{
    std::vector<ODM::DbCodeAttributeInstanceRefC> values;
    ODM::DbCodeAttributeInstanceIteratorC place;
    for (code.GetCodeAttributeInstanceSet()->SetupIterator(place); place.Not_done(); place.Advance())
        values.push_back(place.GetElement());
    return values;
}

void DeleteCode(ODM::DbCodeInstanceRefC code)
{
    if (code.Ptr()) {
        for (auto& value : ValuesOf(*code))
            value.DeleteObject();
        code.DeleteObject();
    }
}

void EndCodeWithoutPoints(const ODM::DbAbstractPointRefC& name, const ODM::DbDatabaseC* job)
{
    if (!name.IsNull() && !DBCommonFunctionsC::CheckIfTechPointExists(
                              name->GetPointId(), DBCommonFunctionsC::ALL_CLASSES, job, false))
        DeleteCode(CodeOf(name));
}

}  // namespace FWK
