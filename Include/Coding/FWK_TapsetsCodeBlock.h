#pragma once

#include "ODM/Codes.h"

#include <array>
#include <vector>

namespace FWK {

/** The code on one key of a block; without a name there is none. */
class TapsetElementC {
public:
    bool operator==(const TapsetElementC&) const = default;

    UTL_FIELD(StringC, CodeName, {})
    UTL_FIELD(ODM::DbCodeDescriptorC::IntendedUseKindT, IntendedUseKind, ODM::DbCodeDescriptorC::IUK_None)
    /** Value of the string attribute, which tells lines of one code apart; it goes with the code. */
    UTL_FIELD(StringC, StringAttribute, {})
};

/** Nine codes that lie on keys together. */
class TapsetBlockC {
public:
    static constexpr size_t ELEMENTS = 9;

    explicit TapsetBlockC(const StringC& name = {}) : m_Name(name) {}
    bool operator==(const TapsetBlockC&) const = default;

    UTL_FIELD(StringC, Name, {})

    std::array<TapsetElementC, ELEMENTS>& GetElements() { return m_aoElements; }
    const std::array<TapsetElementC, ELEMENTS>& GetElements() const { return m_aoElements; }

private:
    std::array<TapsetElementC, ELEMENTS> m_aoElements;
};

/**
 * The code blocks of a job by name, of which one is active. Each is an attachment of the job. A change is
 * stored at once and as a whole; after an error of the database, of which the user is told, all is as before.
 */
class TapsetBlockCollectionC {
public:
    /** Name of the attachment with what concerns all blocks. */
    static constexpr const wchar_t* c_wsz_JA_TAPSET_BLOCK_ID_GENERAL = L"Tapset_General";
    /** Name of the attachment of a block, followed by its number in two digits, from 00 on without a gap. */
    static constexpr const wchar_t* c_wsz_JA_TAPSET_BLOCK_ID = L"TapsetBlock";

    static constexpr unsigned char GetMaxCodeBlocks() { return 99; }

    /** Null when the job has no such attachment. */
    static ODM::DbJobAttachmentRefC SearchJobAttachmentRef(const ODM::DbDatabaseC* job, const StringC& name);

    /** Whether any key of the blocks has a code. */
    static bool HasCodes(const ODM::DbDatabaseC* job);
    /** To call before a code gets another name or kind: the keys that have the code keep it. Needs a
     * transaction. */
    static void FollowCode(ODM::DbDatabaseC* job, const ODM::DbCodeDescriptorC& code, const StringC& name,
                           ODM::DbCodeDescriptorC::IntendedUseKindT kind);
    /** Replaces the blocks of a job; needs a transaction. */
    static void CopyAttachments(const ODM::DbDatabaseC* source, ODM::DbDatabaseC* target);

    /** Reads the blocks of the job; a job without any gets an empty block. False when that is not possible:
     * blocks of a newer version are left alone. */
    bool Read(ODM::DbDatabaseC* job);

    const std::vector<TapsetBlockC>& GetBlocks() const { return m_voBlocks; }
    /** Index of the block, -1 when there is none. */
    int FindCodeBlockByName(const StringC& name) const;

    /** False also when the name is taken or there are as many as there can be. */
    bool CreateNewCodeBlock(const StringC& name);
    /** False also for the only block, which cannot be deleted. */
    bool DeleteCodeBlock(size_t index);
    bool SetTapsetToCodeBlock(size_t block, size_t position, const TapsetElementC& element);

    size_t GetActiveCodeBlockId() const { return m_uActive; }
    bool SetActiveCodeBlockId(size_t index);
    /** Number of the attribute whose values the keys show below the code; 0 for none. */
    unsigned short GetStringAttribIndex() const { return m_unStringAttribute; }
    /** Stores the number together with the blocks, whose keys have values of that attribute. */
    bool SetStringAttribIndex(unsigned short index, const std::vector<TapsetBlockC>& blocks)
    {
        return store(blocks, m_uActive, index);
    }

private:
    /** Writes what differs. */
    bool store(const std::vector<TapsetBlockC>& blocks, size_t active, unsigned short stringAttribute);

    ODM::DbDatabaseC* m_poJob = nullptr;
    std::vector<TapsetBlockC> m_voBlocks;
    size_t m_uActive = 0;
    unsigned short m_unStringAttribute = 0;
};

}  // namespace FWK
