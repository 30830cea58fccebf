/*
 * Copies code lists from one job database to another and defines the table of the job itself. For
 * each code of the source, the import looks in the target for one with the same id and intended
 * use. A missing code is copied with its group and attributes, a bare one is filled in, and one
 * with content of its own is kept. The whole list is imported in one transaction, while a single
 * code that comes with a point is imported without one here. Both ways share the helper class,
 * which holds the target database.
 */
#include "ODM/Codes.h"
#include "ODM/Database.h"
#include "ODM/Transaction.h"
#include "Store/Query.h"
#include "Store/Table.h"

namespace ODM {

namespace {

/** Codes with this code id. The filter uses an index, whereas a search in the
 * order of names reads all codes. */
struct CodeIdFilterC : FilterC<DbCodeDescriptorC> {
    explicit CodeIdFilterC(const StringC& id) : m_sId(id.ToNarrow()) {}
    std::unique_ptr<DbAnyFilterC> Clone() const override { return std::make_unique<CodeIdFilterC>(*this); }
    void AppendTo(QueryC& query) const override { query.where("code_id=?", {m_sId}); }
    std::string m_sId;
};

/** Copies code groups, codes and their attributes into another database. */
class CodeImportC {
public:
    explicit CodeImportC(DbDatabaseC* target) : m_poTarget(target) {}

    // Groups are matched by name: the target's group is used if there is one, otherwise the
    // source's is copied. A code without a group gives a null reference, which complete() passes
    // on, so the copy has no group either.
    DbCodeGroupRefC group(const DbCodeGroupRefC& source)
    {
        if (!source.Ptr())
            return {};
        const DbCodeGroupExtentC groups(m_poTarget);
        const DbCodeGroupSortCriterionC byName(SO_Ascending, DbCodeGroupC::SC_Name);
        DbCodeGroupIteratorC found;
        return groups.Find(found, *source, &byName)
                   ? found.GetElement()
                   : DbCodeGroupRefC(DbCodeGroupC::CreateCodeGroup(m_poTarget, *source));
    }

    /** Null when the target lacks the code. */
    DbCodeDescriptorRefC find(const DbCodeDescriptorC& source) const
    {
        const CodeIdFilterC sameId(source.GetCodeId());
        const DbCodeDescriptorExtentC codes(m_poTarget);
        DbCodeDescriptorIteratorC found;
        // The id alone does not identify a code: two codes may share it if their intended use
        // differs, so each hit is checked for that as well.
        for (codes.Select(&sameId, nullptr, found); found.Not_done(); found.Advance())
            if (found.GetElement()->GetIntendedUse() == source.GetIntendedUse())
                return found.GetElement();
        return {};
    }

    // Makes the code first and its attributes afterwards, since these must refer to the new code.
    DbCodeDescriptorC* copy(const DbCodeDescriptorC& source)
    {
        DbCodeDescriptorC* copy = DbCodeDescriptorC::CreateCodeDescriptor(m_poTarget, source);
        complete(*copy, source);
        // Whether lists leave the code out, how it came, and which value was entered last, is a matter of
        // each job.
        copy->ModifyStatus(0, DbCodeDescriptorC::ST_OffInFilter | DbCodeDescriptorC::ST_CameWithPoint);
        return copy;
    }

    /** Whether a point or file brought nothing of the code but its name, and no user has changed it since. */
    static bool isBare(const DbCodeDescriptorC& code)
    {
        return code.GetStatus() & DbCodeDescriptorC::ST_CameWithPoint &&
               code.GetLastModificationTime() == 0 && code.GetDescription().IsEmpty() &&
               code.GetWcharShortCut().IsEmpty() && !code.GetStringableFlag() &&
               code.GetDisplayAttributes() == SDI::DisplayAttributesC() &&
               code.GetCodeAttributeDescriptorSet()->Count() == 0;
    }

    /** Gives a bare code all that the source has. It stays the code of its points. */
    void fillIn(DbCodeDescriptorC& bare, const DbCodeDescriptorC& source)
    {
        bare.SetDescription(source.GetDescription());
        bare.SetStringableFlag(source.GetStringableFlag());
        bare.SetDisplayAttributes(source.GetDisplayAttributes());
        bare.SetWcharShortCut(source.GetWcharShortCut());
        bare.SetLastModificationTime(source.GetLastModificationTime());
        // The first argument sets bits and the second clears them. ST_TypedIn is taken over if the
        // source has it; other bits, such as ST_OffInFilter, stay as they are in the target.
        bare.ModifyStatus(source.GetStatus() & DbCodeDescriptorC::ST_TypedIn,
                          DbCodeDescriptorC::ST_CameWithPoint);
        complete(bare, source);
    }

private:
    // Used for new and for filled-in codes. Each attribute is created in the target and tied to
    // the code there; its last used value is cleared together with the CAS_LastUsed mark, as the
    // two belong together.
    void complete(DbCodeDescriptorC& copy, const DbCodeDescriptorC& source)
    {
        copy.SetCodeGroup(group(source.GetCodeGroup()));
        DbCodeAttributeDescriptorIteratorC attribute;
        for (source.GetCodeAttributeDescriptorSet()->SetupIterator(attribute); attribute.Not_done();
             attribute.Advance()) {
            auto* const made = DbCodeAttributeDescriptorC::CreateCodeAttributeDescriptor(
                m_poTarget, *attribute.GetElement());
            made->SetCodeDescriptor(&copy);
            made->SetLastUsedValue({});
            made->ModifyCodeAttrDescrStatus(0, DbCodeAttributeDescriptorC::CAS_LastUsed);
        }
    }

    DbDatabaseC* m_poTarget;
};

}  // namespace

// Each code of the source is counted once, so both counts together give the size of its list.
// Filled-in codes count as imported. If a DbErrorC occurs, all changes are taken back and the
// error is passed on; the counts then mean nothing.
void DbJobC::ImportCodeDescriptors(const DbDatabaseC* source, DbDatabaseC* target, unsigned long& imported,
                                   unsigned long& notImported)
{
    imported = 0;
    notImported = 0;
    DbTransactionC transaction;
    transaction.Begin(true, false);
    try {
        CodeImportC import(target);
        DbCodeGroupIteratorC group;
        const DbCodeGroupExtentC groups(source);
        // A group that the target has keeps its status. Only in a new job, where nobody has switched its
        // first group on or off yet, does it get that of the source.
        const bool isNew = DbCodeDescriptorExtentC(target).Cardinality() == 0;
        // The groups are imported on their own before the codes, so that groups without codes
        // arrive too and the status is set even for a group that no code mentions.
        for (groups.SetupIterator(group); group.Not_done(); group.Advance()) {
            const DbCodeGroupRefC copy = import.group(group.GetElement());
            const unsigned long status = group.GetElement()->GetStatus();
            // Setting the bits of the status and clearing all others makes both equal: with a
            // status of 5, bits 0 and 2 are set and the rest cleared.
            if (isNew)
                copy->ModifyStatus(status, ~status);
        }
        DbCodeDescriptorIteratorC code;
        const DbCodeDescriptorExtentC codes(source);
        for (codes.SetupIterator(code); code.Not_done(); code.Advance()) {
            const DbCodeDescriptorRefC known = import.find(*code.GetElement());
            if (known.IsNull()) {
                import.copy(*code.GetElement());
                ++imported;
            } else if (CodeImportC::isBare(*known)) {
                import.fillIn(*known, *code.GetElement());
                ++imported;
            } else {
                // The content stays as the target has it. Just the mark goes, since the code is
                // now part of an imported list as well.
                known->ModifyStatus(0, DbCodeDescriptorC::ST_CameWithPoint);
                ++notImported;
            }
        }
        transaction.Commit();
    } catch (const DbErrorC&) {
        transaction.Abort();
        throw;
    }
}

// Returns the target's code for one that comes with a point. An existing code is returned
// unchanged if it has content, or if the source has none to offer; otherwise it is filled in or
// copied.
DbCodeDescriptorC* DbJobC::ImportCodeDescriptor(const DbCodeDescriptorC& source, DbDatabaseC* target)
{
    CodeImportC import(target);
    const DbCodeDescriptorRefC found = import.find(source);
    if (!found.IsNull() && (!CodeImportC::isBare(*found) || CodeImportC::isBare(source)))
        return found.Ptr();
    if (!found.IsNull())
        import.fillIn(*found, source);
    DbCodeDescriptorC* const code = found.IsNull() ? import.copy(source) : found.Ptr();
    // copy() and fillIn() both clear this mark, so it has to be set after them. A code that came
    // without content thus stays bare, and a later import of a list can still fill it in.
    code->ModifyStatus(DbCodeDescriptorC::ST_CameWithPoint, 0);
    return code;
}

template <>
struct Columns<DbJobC> {
    static TraitsC traits() { return {.table = "job", .isLasting = true}; }
    template <class Visitor, class Object>
    static void visit(Visitor& column, Object& job)
    {
        column("name", job.m_Name);
        column("creator", job.m_Creator);
        column("field_party", job.m_FieldParty);
        column("client", job.m_Client);
        column("comment", job.m_Comment);
        column("street", job.m_Street);
        column("codelist_name", job.m_CodelistName);
        column("codelist_template", job.m_CodelistManagerTemplateId);
        column("kind", job.m_Kind);
        column("sub_kind", job.m_SubKind);
        column("creation_time", job.m_CreationTime);
        column("code_sorting", job.m_CodeDescriptorSorting);
        column("time_zone", job.m_TimeZone);
        column("leap_seconds", job.m_LeapSeconds);
        // DbMixedLogC reads this column by its name in its own SQL, so a new name must be entered
        // there, too.
        column("averaging_mode", job.m_AveragingMode);
        column("avg_limit_pos", job.m_AvgLimitPos);
        column("avg_limit_hgt", job.m_AvgLimitHgt);
        column("diff_limit_easting", job.m_AbsDiffLimitEasting);
        column("diff_limit_northing", job.m_AbsDiffLimitNorthing);
        column("diff_limit_height", job.m_AbsDiffLimitHeight);
        column("diff_limit_x", job.m_AbsDiffLimitCartesian_X);
        column("diff_limit_y", job.m_AbsDiffLimitCartesian_Y);
        column("diff_limit_z", job.m_AbsDiffLimitCartesian_Z);
        column("averaging_datum", job.m_DatumForAveraging);
        column("status", job.m_StatusFlag);
        column("rectangle_local", job.m_InitialRectangleLocal);
        column("rectangle_local_2", job.m_InitialRectangleLocal2);
        column("rectangle_wgs84", job.m_InitialRectangleWGS84);
    }
};
ODM_TABLE(DbJobC)

}  // namespace ODM
