#pragma once

#include "ODM/GenericResult.h"

namespace FWK {

/** The code blocks of a job: sets of codes that lie on keys. Each is an attachment of the job. */
class TapsetBlockCollectionC {
public:
    /** What concerns all blocks. */
    static constexpr const wchar_t* c_wsz_JA_TAPSET_BLOCK_ID_GENERAL = L"Tapset_General";
    /** Followed by the number of the block in two digits, from 00 on without a gap. */
    static constexpr const wchar_t* c_wsz_JA_TAPSET_BLOCK_ID = L"TapsetBlock";

    static constexpr unsigned char GetMaxCodeBlocks() { return 99; }

    /** Null when the job has no such attachment. */
    static ODM::DbJobAttachmentRefC SearchJobAttachmentRef(const ODM::DbDatabaseC* job, const StringC& name);

    /** Replaces the blocks of a job; needs a transaction. */
    static void CopyAttachments(const ODM::DbDatabaseC* source, ODM::DbDatabaseC* target);
};

}  // namespace FWK
