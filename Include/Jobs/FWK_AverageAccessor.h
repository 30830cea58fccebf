#pragma once

#include "ODM/GenericResult.h"

namespace FWK {

/** How a job averages repeated measurements, beside what its record says. */
class AverageAccessorC : public ODM::DbGenericResultC {
public:
    /** Also the identifier of the attachment that holds it. */
    static constexpr wchar_t NAME[] = L"AVG_METHOD";

    AverageAccessorC() : DbGenericResultC(NAME) {}
    explicit AverageAccessorC(const DbGenericResultC& stored) : DbGenericResultC(stored) {}

    /** The measurements count with their weights; so it is unless the job says otherwise. */
    bool IsWeightingUsed() const
    {
        const auto* value = GetVariant(WEIGHTING);
        return !value || value->GetBooleanVal();
    }
    void SetWeightingUsed(bool used)
    {
        SetVariant(WEIGHTING, ODM::DbVariantC(ODM::DbVariantC::VT_Boolean, used));
    }

    StringC GetAccessorName() const override { return NAME; }
    void InitDefaults() override { SetWeightingUsed(true); }

private:
    static constexpr wchar_t WEIGHTING[] = L"AVG_USE_WEIGHT";
};

}  // namespace FWK
