#pragma once

#include "CoordSystems/FWK_RecordList.h"

#include "GUI_Application.h"
#include "GUI_Controller.h"
#include "GUI_ListDyn.h"
#include "OBS_Observer.h"

/**
 * Coordinate systems, ellipsoids, projections, transformations, geoid and CSCS models are kinds of records,
 * and the same templates serve them all: RecordListIteratorC steps through the records,
 * RecordManagementControllerC is their list, NewPage (Src/CoordSystems/RecordPages.h) makes the page of one
 * record, and RecordComboLineC is a line on which one is chosen. What differs by kind stands in
 * Src/CoordSystems/RecordKinds.h.
 */
namespace FWK {

/**
 * The list in which the user chooses, looks at, changes and deletes records of one kind. It walks the
 * iterator of whoever opened it.
 */
template <class Record>
class RecordManagementControllerC : public GUI::ControllerC, public OBS::CommandC {
public:
    using IteratorT = RecordListIteratorC<Record>;

    /** With `none`, the list begins with an entry for no record. */
    RecordManagementControllerC(GUI::ApplicationC* application, IteratorT* records, bool none);

    void OnF1Pressed() override { Close(EC_KEY_CONT); }
    void OnF3Pressed() override;
    void OnF4Pressed() override;

    void OnActiveControllerClosed(long id, long code) override;

    /** Null when all records are listed. */
    const ODM::FilterC<Record>* GetFilter() const { return m_spRecords->GetFilter(); }

protected:
    /** Only the instrument's own records can be changed; others, such as those of a job, can be chosen. */
    bool isOfInstrument() const;
    /** A stored record; null on the entry for none. */
    Record* selected() const;
    StringC selectedName() const { return m_poTable->GetSelectedStr(false); }
    /** Reads the records anew; the name stays selected when it is still there. */
    void showAgain(const StringC& name);
    /** What the user has typed to find a record. */
    StringC searchText() const { return m_poTable->GetSearchStr(); }
    /** With the values of the record; stored is null for a new one. */
    void openPage(const Record& record, const ODM::RefC<Record>& stored);
    /** What a new record begins with when it is no copy of the selected one. It is of a sort that the list
     * shows. */
    Record newRecord() const;

    /** The question before the selected record is deleted; its text has a place for the name. */
    virtual unsigned short deletionTok() const;
    virtual void deleteSelected() { m_poTable->DeleteSelectedItem(); }

private:
    void OnTable(unsigned short code, unsigned long data);

    UTL::RefPtrC<IteratorT> m_spRecords;
    GUI::ListDynCtrlC* m_poTable;
    OBS::ObserverC m_oTableObserver;
};

/** A list of records that the user can make. SHIFT+F4 keeps the selected one as a default, SHIFT+F5 brings
 * the defaults back. */
template <class Record>
class DefinitionManagementControllerC : public RecordManagementControllerC<Record> {
public:
    DefinitionManagementControllerC(GUI::ApplicationC* application, RecordListIteratorC<Record>* records,
                                    bool none);

    void OnF2Pressed() override;
    void OnSHF4Pressed() override;
    void OnSHF5Pressed() override;

private:
    void offerDefaults();
};

extern template class RecordManagementControllerC<ODM::DbTransformationSetC>;
extern template class DefinitionManagementControllerC<ODM::DbTransformationSetC>;

}  // namespace FWK
