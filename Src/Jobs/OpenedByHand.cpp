/*
 * Keeps a list of features in an attachment of the job and gives it back as references, as long as
 * the list is not older than the given point. Writing replaces the whole list in one transaction.
 */
#include "Jobs/OpenedByHand.h"

#include "Jobs/FWK_FindAttachment.h"

#include "ODM/Transaction.h"

namespace FWK {

namespace {

/** The attachment has their unique ids, under the names 0, 1 and so on. It is made anew each time: by its own
 * unique id, later points are known. */
constexpr wchar_t ATTACHMENT[] = L"OPENED_BY_HAND";

StringC NameOf(size_t place) { return StringC().Format(L"%d", static_cast<int>(place)); }

}  // namespace

std::vector<ODM::DbFeatureRefC> GetOpenedByHand(const ODM::DbDatabaseC* job, unsigned long lastPoint)
{
    std::vector<ODM::DbFeatureRefC> found;
    const auto attachment = FindAttachment(job, ATTACHMENT);
    const auto* const noted = attachment.IsNull() ? nullptr : attachment->PeekGenericResult();
    if (!noted || attachment.GetUniqueId() < lastPoint)
        return found;
    // Reading ends at the first number without a value, so the numbers must have no gaps. Features
    // that have been deleted since are left out.
    for (size_t i = 0; const auto* const id = noted->GetVariant(NameOf(i)); ++i)
        if (const auto feature = ODM::DbFeatureExtentC(job).CreateRefForUniqueId(id->GetULongVal());
            feature.IsInDB())
            found.push_back(feature);
    return found;
}

void NoteOpenedByHand(const std::vector<unsigned long>& features, ODM::DbDatabaseC* job)
{
    ODM::DbTransactionC transaction;
    try {
        transaction.Begin(true, false);
        // Deleted in the same transaction, so the former list survives if the new one cannot be
        // written. An empty list leaves no attachment.
        if (auto former = FindAttachment(job, ATTACHMENT); !former.IsNull())
            former.DeleteObject();
        if (!features.empty()) {
            ODM::DbGenericResultC noted(ATTACHMENT);
            for (size_t i = 0; i < features.size(); ++i)
                noted.SetVariant(NameOf(i), {ODM::DbVariantC::VT_ULong, features[i]});
            const auto attachment = ODM::DbJobAttachmentC::CreateJobAttachment(job);
            attachment->SetIdentifier(ATTACHMENT);
            attachment->SetGenericResult(noted);
        }
        transaction.Commit();
    } catch (const ODM::DbErrorC&) {
        // The error is not reported; the caller goes on without a new list.
        transaction.Abort();
    }
}

}  // namespace FWK
