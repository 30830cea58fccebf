#include "Coding/FWK_CodesStore.h"

namespace FWK {

namespace {

template <class Owner>
bool DeleteCodes(const ODM::RefC<Owner>& owner)
{
    if (!owner.IsInDB()) {
        return false;
    }
    ODM::DbCodeInstanceIteratorC code;
    for (owner->GetCodeInstanceSet()->SetupIterator(code); code.Not_done(); code.Advance()) {
        ODM::DbCodeAttributeInstanceIteratorC attribute;
        const auto* attributes = code.GetElement()->GetCodeAttributeInstanceSet();
        for (attributes->SetupIterator(attribute); attribute.Not_done(); attribute.Advance()) {
            attribute.GetElement().DeleteObject();
        }
        code.GetElement().DeleteObject();
    }
    return true;
}

}  // namespace

bool CodesStoreC::DeleteCodeInstanceOnTechPoint()
{
    return m_oPoint.IsInDB() && DeleteCodes(m_oPoint->GetAbstractPoint());
}

bool CodesStoreC::DeleteCodeInstanceOnFeature()
{
    return DeleteCodes(m_oFeature);
}

bool CodesStoreC::DeleteCodeInstanceOnFreeCode()
{
    return DeleteCodes(m_oFreeCode);
}

}  // namespace FWK
