#include "Jobs/OpenedByHand.h"

#include "Jobs/FWK_FindAttachment.h"

#include "ODM/Transaction.h"

namespace FWK {

namespace {

/** The attachment has their unique ids, under the names 0, 1 and so on. */
constexpr wchar_t ATTACHMENT[] = L"OPENED_BY_HAND";

StringC NameOf(size_t place) { return StringC().Format(L"%d", static_cast<int>(place)); }

std::vector<unsigned long> NotedIn(const ODM::DbJobAttachmentRefC& attachment)
{
    std::vector<unsigned long> features;
    const auto* const noted = attachment.IsNull() ? nullptr : attachment->PeekGenericResult();
    while (const auto* const feature = noted ? noted->GetVariant(NameOf(features.size())) : nullptr)
        features.push_back(feature->GetULongVal());
    return features;
}

}  // namespace

std::vector<ODM::DbFeatureRefC> GetOpenedByHand(const ODM::DbDatabaseC* job)
{
    std::vector<ODM::DbFeatureRefC> found;
    for (const unsigned long feature : NotedIn(FindAttachment(job, ATTACHMENT)))
        if (const auto present = ODM::DbFeatureExtentC(job).CreateRefForUniqueId(feature); present.IsInDB())
            found.push_back(present);
    return found;
}

void NoteOpenedByHand(const std::vector<unsigned long>& features, ODM::DbDatabaseC* job)
{
    ODM::DbTransactionC transaction;
    try {
        transaction.Begin(true, false);
        auto attachment = FindAttachment(job, ATTACHMENT);
        if (NotedIn(attachment) != features) {
            if (attachment.IsNull()) {
                attachment = ODM::DbJobAttachmentC::CreateJobAttachment(job);
                attachment->SetIdentifier(ATTACHMENT);
            }
            ODM::DbGenericResultC noted(ATTACHMENT);
            for (size_t i = 0; i < features.size(); ++i)
                noted.SetVariant(NameOf(i), {ODM::DbVariantC::VT_ULong, features[i]});
            attachment->SetGenericResult(noted);
        }
        transaction.Commit();
    } catch (const ODM::DbErrorC&) {
        transaction.Abort();
    }
}

}  // namespace FWK
