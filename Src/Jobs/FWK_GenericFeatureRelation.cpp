/*
 * Walks the relations that lead from a parent feature to its parts, and reads or changes the role
 * bits of these relations. Listing, counting and searching run inside the read wrapper, while role
 * changes open a transaction of their own. The position in the list decides which relation is
 * flipped or made the centerline, so the iterator must stand on an entry before these methods are
 * called. The control creates the iterator and passes later database changes on to it.
 */
#include "Jobs/FWK_GenericFeatureRelation.h"

#include "Jobs/FWK_ListReading.h"

#include "GUI_Desktop.h"

namespace FWK {

namespace {

using ODM::DbFeatureRelationC;

const ODM::DbFeatureRelationSortCriterionC AS_STORED(ODM::SO_Ascending);

}  // namespace

GenericFeatureRelationIteratorC::GenericFeatureRelationIteratorC(const ODM::DbFeatureRefC& parent,
                                                                 ODM::DbDatabaseC* database)
    : m_oParent(parent)
{
    SetDatabase(database ? database : m_oJob.Open(JobHelperC::JUT_MeasJob));
}

bool GenericFeatureRelationIteratorC::SetupIterator()
{
    const GUI::HourGlasC hourglass(true);
    return IsInitialized() && ReadForList([this] {
               select(m_oIterator);
               return Reset(false);
           });
}

void GenericFeatureRelationIteratorC::select(ODM::DbFeatureRelationIteratorC& iterator) const
{
    const ODM::DbFeatureRelationParentFilterC parts(m_oParent);
    ODM::DbFeatureRelationExtentC(GetDatabase()).Select(&parts, &AS_STORED, iterator);
}

bool GenericFeatureRelationIteratorC::SearchUnique(const StringC& text, bool)
{
    unsigned long id = 0;
    // The text is the relation id as GetUniqueStr writes it, which lets an entry be found again.
    // Text that does not begin with a number finds nothing.
    return IsInitialized() && text.Scan(L"%lu", id) == 1 && ReadForList([&] {
               const ODM::DbFeatureRelationExtentC relations(GetDatabase());
               const auto wanted = relations.CreateRefForUniqueId(id);
               const bool found =
                   !wanted.IsNull() && relations.Find(m_oIterator, *wanted, &AS_STORED, ODM::CT_Same);
               UpdateState();
               return found;
           });
}

const StringC& GenericFeatureRelationIteratorC::GetElementStr()
{
    const auto* relation = GetCurrentFeatureRelation();
    // Both the relation and its child may be absent; the element text is then empty.
    const auto part = relation ? relation->GetChildFeature() : ODM::DbFeatureRefC();
    m_sElement = part.IsNull() ? StringC() : part->GetFeatureId();
    return m_sElement;
}

const StringC& GenericFeatureRelationIteratorC::GetUniqueStr()
{
    const auto* relation = GetCurrentFeatureRelation();
    m_sUnique = relation ? StringC().Format(L"%lu", relation->GetUniqueId()) : StringC();
    return m_sUnique;
}

unsigned short GenericFeatureRelationIteratorC::GetItemCount()
{
    return static_cast<unsigned short>(std::min(SizeOfExtent(), 65535ul));
}

unsigned long GenericFeatureRelationIteratorC::SizeOfExtent() const
{
    return IsInitialized() ? ReadForList([this] {
        const ODM::DbFeatureRelationParentFilterC parts(m_oParent);
        return ODM::DbFeatureRelationExtentC(GetDatabase()).Cardinality(&parts);
    })
                           : 0;
}

bool GenericFeatureRelationIteratorC::HasRole(DbFeatureRelationC::RolesOfChildT role) const
{
    return (GetCurrentFeatureRelationRef()->GetRolesOfChildFlag() & role) != 0;
}

void GenericFeatureRelationIteratorC::FlipExcludedFlag()
{
    constexpr unsigned long EXCLUDED = DbFeatureRelationC::RC_Excluded;
    TransactionManagerC transaction;
    transaction.Begin(true, false);
    // The second argument is the mask of bits to change, the first their new value. An excluded
    // relation gets 0 and loses the bit, and its other roles stay.
    GetCurrentFeatureRelationRef()->ModifyRolesOfChildFlag(IsExcluded() ? 0 : EXCLUDED, EXCLUDED);
    transaction.Commit();
}

void GenericFeatureRelationIteratorC::SetAsCenterline()
{
    constexpr unsigned long CENTERLINE = DbFeatureRelationC::RC_Centerline;
    TransactionManagerC transaction;
    transaction.Begin(true, false);
    const auto current = GetCurrentFeatureRelationRef();
    // A separate iterator goes through the parts, so the list itself stays on the chosen entry.
    ODM::DbFeatureRelationIteratorC parts;
    for (select(parts); parts.Not_done(); parts.Advance()) {
        const auto part = parts.GetElement();
        // Clearing the bit on the other parts keeps the centerline unique: with A marked and B
        // current, A loses the bit and B gains it in the same transaction.
        part->ModifyRolesOfChildFlag(part == current ? CENTERLINE : 0, CENTERLINE);
    }
    transaction.Commit();
}

ODM::DbFeatureRefC GenericFeatureRelationIteratorC::GetSingleChildFeatureByRoll(unsigned long roles) const
{
    ODM::DbFeatureRelationIteratorC parts;
    if (IsInitialized())
        select(parts);
    // One common bit is enough for a match: a mask of 6 accepts flags 2, 4 and 6. The first match
    // in list order is returned, and a null reference if there is none.
    for (; parts.Not_done(); parts.Advance())
        if (parts.GetElement()->GetRolesOfChildFlag() & roles)
            return parts.GetElement()->GetChildFeature();
    return {};
}

bool GenericFeatureRelationIteratorC::HasChainageInformation() const
{
    const auto part = GetCurrentFeatureRelationRef()->GetChildFeature();
    if (part.IsNull())
        return false;
    const ODM::DbRoadStationingSortCriterionC byPolyline(ODM::SO_Ascending,
                                                         ODM::DbRoadStationingC::SC_Polyline);
    ODM::DbRoadStationingC probe;
    probe.SetPolyline(part);
    ODM::DbRoadStationingIteratorC iterator;
    // The stationing found for the part must also name that part as its centerline; a record that
    // uses it only as polyline does not count.
    return ODM::DbRoadStationingExtentC(GetDatabase()).Find(iterator, probe, &byPolyline) &&
           iterator.GetElement()->GetCenterline() == part;
}

void GenericFeatureRelationCtrlC::SetDatabase(ODM::DbDatabaseC* database)
{
    m_poDatabase = database;
    // Before CreateIterator has run there is nothing to update, and the database remembered above
    // goes to the new iterator.
    if (m_spParts)
        m_spParts->SetDatabase(database);
}

GUI::ListIteratorC* GenericFeatureRelationCtrlC::CreateIterator()
{
    m_spParts = new GenericFeatureRelationIteratorC(m_oParent, m_poDatabase);
    return m_spParts.get();
}

}  // namespace FWK
