#include "Coding/FWK_TapsetsCodeBlock.h"

#include "Jobs/FWK_TransactionManager.h"

#include <vector>

namespace FWK {

namespace {

/** The attachments of the code blocks, that for all blocks first. */
std::vector<ODM::DbJobAttachmentRefC> FindAttachments(const ODM::DbDatabaseC* job)
{
    using BlocksC = TapsetBlockCollectionC;
    std::vector<ODM::DbJobAttachmentRefC> found;
    const auto general = BlocksC::SearchJobAttachmentRef(job, BlocksC::c_wsz_JA_TAPSET_BLOCK_ID_GENERAL);
    if (!general.IsNull()) {
        found.push_back(general);
    }
    for (int number = 0; number < BlocksC::GetMaxCodeBlocks(); ++number) {
        const StringC name = StringC().Format(L"%s%02d", BlocksC::c_wsz_JA_TAPSET_BLOCK_ID, number);
        const auto block = BlocksC::SearchJobAttachmentRef(job, name);
        if (block.IsNull()) {
            break;
        }
        found.push_back(block);
    }
    return found;
}

}  // namespace

ODM::DbJobAttachmentRefC TapsetBlockCollectionC::SearchJobAttachmentRef(const ODM::DbDatabaseC* job,
                                                                        const StringC& name)
{
    ODM::DbJobAttachmentRefC found;
    if (job && !name.IsEmpty()) {
        TransactionManagerC::Read([&] {
            const ODM::DbJobAttachmentSortCriterionC byName(ODM::SO_Ascending,
                                                            ODM::DbJobAttachmentC::SC_Identifier);
            ODM::DbJobAttachmentC probe;
            probe.SetIdentifier(name);
            ODM::DbJobAttachmentIteratorC iterator;
            if (ODM::DbJobAttachmentExtentC(job).Find(iterator, probe, &byName)) {
                found = iterator.GetElement();
            }
        });
    }
    return found;
}

void TapsetBlockCollectionC::CopyAttachments(const ODM::DbDatabaseC* source, ODM::DbDatabaseC* target)
{
    for (auto& attachment : FindAttachments(target)) {
        attachment.DeleteObject();
    }
    for (const auto& attachment : FindAttachments(source)) {
        ODM::DbJobAttachmentC::CreateJobAttachment(target, *attachment);
    }
}

}  // namespace FWK
