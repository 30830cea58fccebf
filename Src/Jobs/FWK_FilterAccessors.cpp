/*
 * Reads and writes the filter settings of a job, which live as named variants in an attachment of
 * the job. An accessor attaches itself to the stored settings, or to a copy in memory if an
 * earlier write for that job failed. Changes go through a write transaction, and a failed one
 * lands in that copy, so both sides share one map keyed by job path. The typed read and write
 * templates turn values into variants and back.
 */
#include "Jobs/FWK_FilterAccessors.h"

#include "Jobs/FWK_FindAttachment.h"
#include "Jobs/FWK_PointFilterValues.h"
#include "Jobs/FWK_TransactionManager.h"

#include "CPI_Properties.h"
#include "ODM/Filters.h"
#include "ODM/Transaction.h"

#include <map>
#include <type_traits>

namespace FWK {

namespace {

constexpr wchar_t ATTACHMENT[] = L"FilterSettings";
constexpr long ATTACHMENT_KIND = 2;

/** Settings that could not be stored in their job, by the path of the job. They hold until the instrument is
 * switched off. */
std::map<std::string, ODM::DbGenericResultC>& Unstored()
{
    static std::map<std::string, ODM::DbGenericResultC> s_settings;
    return s_settings;
}

std::string PathOf(const ODM::DbDatabaseC& job)
{
    return job.GetConnection() && job.GetDBName() ? job.GetConnection()->GetAddress() + "\\" + job.GetDBName()
                                                  : "";
}

}  // namespace

FilterAccessorC::FilterAccessorC(const ODM::DbDatabaseC* job)
{
    try {
        m_oAttachment = job ? FindAttachment(job, ATTACHMENT) : ODM::DbJobAttachmentRefC();
        Attach(m_oAttachment.IsInDB() ? m_oAttachment->GetGenericResult() : nullptr);
        // Comes after the stored settings so that the copy in memory wins. The map keeps its nodes
        // in place, so the address handed over stays valid while entries for other jobs are added.
        if (job)
            if (const auto unstored = Unstored().find(PathOf(*job)); unstored != Unstored().end())
                Attach(&unstored->second);
    } catch (const ODM::DbErrorC&) {
        // An unreadable job shows its lists with the usual settings.
    }
}

ODM::DbGenericResultC* FilterAccessorC::CreateFilterSettings(ODM::DbDatabaseC* job)
{
    ODM::DbJobAttachmentRefC attachment = FindAttachment(job, ATTACHMENT);
    if (!attachment.IsInDB()) {
        attachment = ODM::DbJobAttachmentC::CreateJobAttachment(job);
        // FindAttachment looks for this identifier, so the next call reuses the attachment instead
        // of creating a second one.
        attachment->SetIdentifier(ATTACHMENT);
        attachment->SetKind(ATTACHMENT_KIND);
    }
    return attachment->GetGenericResult();
}

// The change may run twice, first in the transaction and again on the copy in memory if the write
// fails, so it must be repeatable and work only on the settings it is given.
void FilterAccessorC::Change(ODM::DbDatabaseC* job, const std::function<void(ODM::DbGenericResultC*)>& change)
{
    // After a success the copy in memory has to go, or the constructor would go on preferring it
    // to what the job holds.
    if (TransactionManagerC::Write([&] { change(CreateFilterSettings(job)); }, false))
        Unstored().erase(PathOf(*job));
    else
        change(&Unstored()[PathOf(*job)]);
}

template <class Value>
Value FilterAccessorC::read(const char* name, Value missing) const
{
    ODM::DbVariantC value;
    // The caller's fallback covers both an accessor without settings and a name that was not
    // stored.
    if (!IsAttached() || !GetVariant(name, value))
        return missing;
    if constexpr (std::is_same_v<Value, StringC>)
        return value.GetWStringVal();
    else if constexpr (std::is_same_v<Value, ODM::DbTechnicalPointRefC>)
        return value.GetTechPointRefVal();
    else if constexpr (std::is_same_v<Value, double>)
        return value.GetDoubleVal();
    else if constexpr (std::is_same_v<Value, bool>)
        return value.GetBooleanVal();
    else
        return Value(value.GetUCharVal());
}

template <class Value>
void FilterAccessorC::write(const char* name, const Value& value)
{
    using VariantT = ODM::DbVariantC;
    // The last branch narrows to unsigned char, so a choice or an unsigned long must lie in 0 to
    // 255; 300 would be kept as 44.
    if constexpr (std::is_same_v<Value, StringC>)
        FW_setVariantIntern(name, VariantT(VariantT::VT_WString, value));
    else if constexpr (std::is_same_v<Value, ODM::DbTechnicalPointRefC>)
        FW_setVariantIntern(name, VariantT(VariantT::VT_TechPointRef, value));
    else if constexpr (std::is_same_v<Value, double>)
        FW_setVariantIntern(name, VariantT(VariantT::VT_Double, value));
    else if constexpr (std::is_same_v<Value, bool>)
        FW_setVariantIntern(name, VariantT(VariantT::VT_Boolean, value));
    else
        FW_setVariantIntern(name, VariantT(VariantT::VT_UChar, static_cast<unsigned char>(value)));
}

// The templates are defined in a source file, so a value type used from elsewhere needs its own
// line below or the program does not link.
#define FILTER_TYPE(type)                                                                                    \
    template type FilterAccessorC::read(const char*, type) const;                                            \
    template void FilterAccessorC::write(const char*, const type&);

FILTER_TYPE(bool)
FILTER_TYPE(double)
FILTER_TYPE(unsigned long)
FILTER_TYPE(StringC)
FILTER_TYPE(ODM::DbTechnicalPointRefC)
FILTER_TYPE(FilterChoicesC::PointFilterT)
FILTER_TYPE(FilterChoicesC::PointSortOrderT)
FILTER_TYPE(FilterChoicesC::InstrumentClassT)
FILTER_TYPE(FilterChoicesC::CoordinateT)
FILTER_TYPE(FilterChoicesC::StakeOutFilterT)
FILTER_TYPE(FilterChoicesC::FeatureFilterT)
FILTER_TYPE(FilterChoicesC::FeatureSortOrderT)

FilterChoicesC::PointFilterT DMPointFilterAccessorC::usualFilter()
{
    return CPI::HasProperty(CPI::PROP_REDUCED_GNSS) ? FilterChoicesC::PF_All : FilterChoicesC::PF_None;
}

void DMPointFilterAccessorC::SetFilterSettings(const DMPointFilterSettingC* setting)
{
    if (setting)
        CopyPointFilter(*setting, *this);
}

void DMLineFilterAccessorC::SetFilterSettings(const DMLineFilterSettingC* setting)
{
    // A null setting leaves the stored choices as they are.
    if (setting) {
        SetFilter(setting->GetFilter());
        SetSortOrder(setting->GetSortOrder());
    }
}

void DMAreaFilterAccessorC::SetFilterSettings(const DMAreaFilterSettingC* setting)
{
    if (setting) {
        SetFilter(setting->GetFilter());
        SetSortOrder(setting->GetSortOrder());
    }
}

}  // namespace FWK
