/*
 * Keeps blocks of codes for keys in the attachments of a job: a general one with the number of
 * blocks, the active block and the format, and one for each block. Read loads them into the
 * collection and has to come first, because it also sets the job to which later changes go. Each
 * change is made on a copy of the blocks and passed to store(), which writes it in one transaction
 * and takes it over only on success, so that memory and job agree. HasCodes, FollowCode and
 * CopyAttachments work on a job directly, without a loaded collection.
 */
#include "Coding/FWK_TapsetsCodeBlock.h"

#include "Jobs/FWK_FindAttachment.h"
#include "Jobs/FWK_TransactionManager.h"

#include "UTL_Log.h"

namespace FWK {

namespace {

using BlocksC = TapsetBlockCollectionC;
using ODM::DbVariantC;

// Written by each store() and compared by Read. Blocks with a different value are not read.
constexpr short VERSION = 1;
constexpr wchar_t FIRST_BLOCK[] = L"1";

// Values for all blocks
constexpr wchar_t COUNT[] = L"_NumOfCodeBlocks";
constexpr wchar_t ACTIVE[] = L"_ActCodeBlock";
constexpr wchar_t STRING_ATTRIBUTE[] = L"_StrAttrIndex";
constexpr wchar_t FORMAT[] = L"_TapsetsVersion";

// Of one block, after its number, and of its elements, after both numbers
constexpr wchar_t NAME[] = L"_CodeBlockId";
constexpr wchar_t ELEMENT_COUNT[] = L"_NumOfElmnts";
constexpr wchar_t ELEMENT_NUMBER[] = L"_ElementNo";
constexpr wchar_t CODE_KIND[] = L"_CodeType";
constexpr wchar_t CODE_NAME[] = L"_CodeName";
constexpr wchar_t STRING_VALUE[] = L"_StringAttr";

// Numbers count from 0 and have two digits: block 3 with NAME gives 03_CodeBlockId.
StringC Key(size_t block, const wchar_t* value) { return StringC().Format(L"%02d%s", block, value); }

// Block 3, element 4 with CODE_NAME gives 0304_CodeName.
StringC Key(size_t block, size_t element, const wchar_t* value)
{
    return StringC().Format(L"%02d%02d%s", block, element, value);
}

// The number of a block is part of this name and of the keys inside the attachment, so a block
// that moves to another place has to be written anew.
StringC AttachmentOf(size_t block)
{
    return StringC().Format(L"%s%02d", BlocksC::c_wsz_JA_TAPSET_BLOCK_ID, block);
}

/** The attachments of the code blocks, that for all blocks first. */
std::vector<ODM::DbJobAttachmentRefC> FindAttachments(const ODM::DbDatabaseC* job)
{
    std::vector<ODM::DbJobAttachmentRefC> found;
    const auto general = BlocksC::SearchJobAttachmentRef(job, BlocksC::c_wsz_JA_TAPSET_BLOCK_ID_GENERAL);
    if (!general.IsNull())
        found.push_back(general);
    // Blocks are numbered without gaps, so the first missing one ends the search. store() keeps it
    // that way by deleting only at the end.
    for (size_t block = 0; block < BlocksC::GetMaxCodeBlocks(); ++block) {
        const auto attachment = BlocksC::SearchJobAttachmentRef(job, AttachmentOf(block));
        if (attachment.IsNull())
            break;
        found.push_back(attachment);
    }
    return found;
}

/** The values of an attachment; those that are missing read as 0 or empty. */
class ValuesC {
public:
    ValuesC(const ODM::DbDatabaseC* job, const StringC& attachment)
        : m_oAttachment(BlocksC::SearchJobAttachmentRef(job, attachment))
    {
    }

    DbVariantC operator[](const StringC& key) const
    {
        // The attachment, its result or the key may be missing; each case gives a default variant
        // instead of an error. So a job without code blocks has the count 0, and loops over its
        // blocks do nothing.
        const auto* const values = m_oAttachment.Ptr() ? m_oAttachment->PeekGenericResult() : nullptr;
        const DbVariantC* const value = values ? values->GetVariant(key) : nullptr;
        return value ? *value : DbVariantC();
    }

private:
    ODM::DbJobAttachmentRefC m_oAttachment;
};

size_t CountBlocks(const ODM::DbDatabaseC* job)
{
    return ValuesC(job, BlocksC::c_wsz_JA_TAPSET_BLOCK_ID_GENERAL)[COUNT].GetUCharVal();
}

TapsetBlockC ReadBlock(const ODM::DbDatabaseC* job, size_t number)
{
    const ValuesC values(job, AttachmentOf(number));
    TapsetBlockC block(values[Key(number, NAME)].GetWStringVal());
    for (size_t i = 0; i < TapsetBlockC::ELEMENTS; ++i) {
        TapsetElementC& element = block.GetElements()[i];
        const unsigned char kind = values[Key(number, i, CODE_KIND)].GetUCharVal();
        element.SetIntendedUseKind(static_cast<ODM::DbCodeDescriptorC::IntendedUseKindT>(kind));
        element.SetCodeName(values[Key(number, i, CODE_NAME)].GetWStringVal());
        element.SetStringAttribute(values[Key(number, i, STRING_VALUE)].GetWStringVal());
    }
    return block;
}

void Attach(ODM::DbDatabaseC* job, const StringC& name, const ODM::DbGenericResultC& values)
{
    constexpr long OF_APPLICATION = 2;
    // An attachment that already has this name is reused, so that writing again replaces its
    // values and does not add a second one.
    auto attachment = BlocksC::SearchJobAttachmentRef(job, name);
    if (attachment.IsNull()) {
        attachment = ODM::DbJobAttachmentC::CreateJobAttachment(job);
        attachment->SetIdentifier(name);
        attachment->SetKind(OF_APPLICATION);
    }
    attachment->SetGenericResult(values);
}

void WriteBlock(ODM::DbDatabaseC* job, size_t number, const TapsetBlockC& block)
{
    ODM::DbGenericResultC values;
    values.SetVariant(Key(number, NAME), {DbVariantC::VT_WString, block.GetName()});
    values.SetVariant(Key(number, ELEMENT_COUNT), {DbVariantC::VT_UChar, TapsetBlockC::ELEMENTS});
    for (size_t i = 0; i < TapsetBlockC::ELEMENTS; ++i) {
        const TapsetElementC& element = block.GetElements()[i];
        // The stored number counts from 1 while the key counts from 0: the first element has 00 in
        // its key and 1 as its value.
        values.SetVariant(Key(number, i, ELEMENT_NUMBER), {DbVariantC::VT_UChar, i + 1});
        values.SetVariant(Key(number, i, CODE_KIND),
                          {DbVariantC::VT_UChar, int(element.GetIntendedUseKind())});
        values.SetVariant(Key(number, i, CODE_NAME), {DbVariantC::VT_WString, element.GetCodeName()});
        values.SetVariant(Key(number, i, STRING_VALUE),
                          {DbVariantC::VT_WString, element.GetStringAttribute()});
    }
    Attach(job, AttachmentOf(number), values);
}

}  // namespace

ODM::DbJobAttachmentRefC TapsetBlockCollectionC::SearchJobAttachmentRef(const ODM::DbDatabaseC* job,
                                                                        const StringC& name)
{
    ODM::DbJobAttachmentRefC found;
    // A null job or an empty name gives a null reference, without a search.
    if (job && !name.IsEmpty())
        TransactionManagerC::Read([&] { found = FindAttachment(job, name); });
    return found;
}

bool TapsetBlockCollectionC::HasCodes(const ODM::DbDatabaseC* job)
{
    // Blocks alone are not enough: a job whose elements all have empty code names counts as having
    // no codes.
    const auto hasCode = [](const TapsetElementC& element) { return !element.GetCodeName().IsEmpty(); };
    for (size_t number = 0; number < CountBlocks(job); ++number)
        if (std::ranges::any_of(ReadBlock(job, number).GetElements(), hasCode))
            return true;
    return false;
}

// Adapts the keys to a code that gets another id or kind. The descriptor must still have its old
// id and kind, since the elements are found by them; name and kind are the new ones.
void TapsetBlockCollectionC::FollowCode(ODM::DbDatabaseC* job, const ODM::DbCodeDescriptorC& code,
                                        const StringC& name, ODM::DbCodeDescriptorC::IntendedUseKindT kind)
{
    // Keys have no free codes.
    const bool isSame = name == code.GetCodeId() && kind == code.GetIntendedUse();
    if (isSame || kind == ODM::DbCodeDescriptorC::IUK_FreeCode)
        return;
    for (size_t number = 0; number < CountBlocks(job); ++number) {
        TapsetBlockC block = ReadBlock(job, number);
        for (TapsetElementC& element : block.GetElements()) {
            // Id and kind must both match, as codes of different kinds may share an id. When point
            // code 12 becomes 12A, a key with line code 12 stays.
            if (element.GetCodeName() == code.GetCodeId() &&
                element.GetIntendedUseKind() == code.GetIntendedUse()) {
                element.SetCodeName(name);
                element.SetIntendedUseKind(kind);
            }
        }
        WriteBlock(job, number, block);
    }
}

void TapsetBlockCollectionC::CopyAttachments(const ODM::DbDatabaseC* source, ODM::DbDatabaseC* target)
{
    // The old attachments go first. If the target had four blocks and the source two, blocks 02
    // and 03 would otherwise remain. They are collected before the first is deleted, so deleting
    // does not disturb the search.
    for (auto& attachment : FindAttachments(target))
        attachment.DeleteObject();
    for (const auto& attachment : FindAttachments(source))
        ODM::DbJobAttachmentC::CreateJobAttachment(target, *attachment);
}

// Returns true only if there is at least one block afterwards. A job without blocks gets a first
// one, which is stored at once, so this method may also write to the job.
bool TapsetBlockCollectionC::Read(ODM::DbDatabaseC* job)
{
    *this = {};
    size_t count = 0;
    const bool known = job && TransactionManagerC::Read([&] {
                           const ValuesC values(job, c_wsz_JA_TAPSET_BLOCK_ID_GENERAL);
                           count = values[COUNT].GetUCharVal();
                           // Checked before a block is read. Without blocks there is nothing to
                           // compare, as a missing format reads as 0.
                           if (count > 0 && values[FORMAT].GetShortVal() != VERSION)
                               throw ODM::DbErrorC(ODM::DbErrorC::EK_NewerVersion, "code blocks");
                           m_uActive = values[ACTIVE].GetUCharVal();
                           m_unStringAttribute = values[STRING_ATTRIBUTE].GetUShortVal();
                           for (size_t number = 0; number < count; ++number)
                               m_voBlocks.push_back(ReadBlock(job, number));
                       });
    // Reading may have stopped halfway, with some blocks already added, so the collection is
    // emptied again.
    if (!known) {
        *this = {};
        return false;
    }
    // Has to be set before CreateNewCodeBlock, because store() refuses to work without a job.
    m_poJob = job;
    // Keeps the active index within the blocks: with three blocks a stored 7 becomes 2, and
    // without blocks it becomes 0.
    m_uActive = std::min(m_uActive, count > 0 ? count - 1 : 0);
    return count > 0 || CreateNewCodeBlock(FIRST_BLOCK);
}

bool TapsetBlockCollectionC::store(const std::vector<TapsetBlockC>& blocks, size_t active,
                                   unsigned short stringAttribute)
{
    const bool stored = m_poJob && TransactionManagerC::Write([&] {
                            // Blocks are compared place by place with those in memory, and only
                            // the differing ones are written. If B is inserted into A, C, D, block
                            // 0 stays and 1, 2 and 3 are written.
                            for (size_t number = 0; number < blocks.size(); ++number)
                                if (number >= m_voBlocks.size() || !(blocks[number] == m_voBlocks[number]))
                                    WriteBlock(m_poJob, number, blocks[number]);
                            // Blocks beyond the new end are removed; going from four to three
                            // deletes 03.
                            for (size_t number = blocks.size(); number < m_voBlocks.size(); ++number)
                                SearchJobAttachmentRef(m_poJob, AttachmentOf(number)).DeleteObject();
                            ODM::DbGenericResultC values;
                            values.SetVariant(COUNT, {DbVariantC::VT_UChar, blocks.size()});
                            values.SetVariant(ACTIVE, {DbVariantC::VT_UChar, active});
                            values.SetVariant(STRING_ATTRIBUTE, {DbVariantC::VT_UShort, stringAttribute});
                            values.SetVariant(FORMAT, {DbVariantC::VT_Short, VERSION});
                            Attach(m_poJob, c_wsz_JA_TAPSET_BLOCK_ID_GENERAL, values);
                        });
    // After a failure the members keep their old values, which still match the job.
    if (stored) {
        m_voBlocks = blocks;
        m_uActive = active;
        m_unStringAttribute = stringAttribute;
    }
    return stored;
}

int TapsetBlockCollectionC::FindCodeBlockByName(const StringC& name) const
{
    const auto found = std::ranges::find(m_voBlocks, name, &TapsetBlockC::GetName);
    return found == m_voBlocks.end() ? -1 : static_cast<int>(found - m_voBlocks.begin());
}

bool TapsetBlockCollectionC::CreateNewCodeBlock(const StringC& name)
{
    if (FindCodeBlockByName(name) >= 0 || m_voBlocks.size() >= GetMaxCodeBlocks())
        return false;
    auto blocks = m_voBlocks;
    // The blocks are kept sorted by name, which this search relies on.
    const auto place = std::ranges::upper_bound(blocks, name, {}, &TapsetBlockC::GetName);
    const size_t number = static_cast<size_t>(place - blocks.begin());
    blocks.insert(place, TapsetBlockC(name));
    // The active block moves up when the new one lands at or before its place: with 1 active, a
    // new block at 1 makes it 2, while one at 2 changes nothing. The very first block has nothing
    // to push, and the index stays 0.
    const bool isBeforeActive = !m_voBlocks.empty() && number <= m_uActive;
    return store(blocks, m_uActive + isBeforeActive, m_unStringAttribute);
}

bool TapsetBlockCollectionC::DeleteCodeBlock(size_t index)
{
    // The last block cannot be deleted, so that there is still one to be active.
    if (index >= m_voBlocks.size() || m_voBlocks.size() == 1)
        return false;
    auto blocks = m_voBlocks;
    blocks.erase(blocks.begin() + static_cast<long>(index));
    // Of three blocks with 2 active, deleting 0 gives 1, so the same block stays active. Deleting
    // 2 itself also gives 1, now the last block; deleting an active 1 leaves 1, the block that
    // followed.
    const size_t active = index < m_uActive ? m_uActive - 1 : std::min(m_uActive, blocks.size() - 1);
    return store(blocks, active, m_unStringAttribute);
}

bool TapsetBlockCollectionC::SetTapsetToCodeBlock(size_t block, size_t position,
                                                  const TapsetElementC& element)
{
    if (block >= m_voBlocks.size() || position >= TapsetBlockC::ELEMENTS)
        return false;
    // The change must be made on a copy: store() finds what to write by comparing with m_voBlocks,
    // and a change made there directly would not be seen as one.
    auto blocks = m_voBlocks;
    blocks[block].GetElements()[position] = element;
    return store(blocks, m_uActive, m_unStringAttribute);
}

bool TapsetBlockCollectionC::SetActiveCodeBlockId(size_t index)
{
    // The blocks are passed unchanged, so only the general attachment is written.
    return index < m_voBlocks.size() && store(m_voBlocks, index, m_unStringAttribute);
}

}  // namespace FWK
