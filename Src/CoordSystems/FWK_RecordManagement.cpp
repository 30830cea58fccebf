/*
 * Shows the records of one type in a table and lets the user choose, edit, delete, create and
 * restore them by function keys. The table and the controller share one iterator, so the row
 * selected in the table is the record that the key handlers work on. RecordManagementControllerC
 * opens the edit page and, when it closes, reads the list anew and selects the stored record by
 * name. DefinitionManagementControllerC adds new records and the exchange with the database of
 * defaults. Overloads by record type, such as IsEditable and IsDeletable, hold the rules for what
 * is permitted.
 */
#include "CoordSystems/FWK_RecordManagement.h"

#include "BuiltInRecords.h"
#include "RecordKinds.h"
#include "RecordPages.h"

#include "CoordSystems/FWK_AutoCrdSys.h"
#include "Framework/FWK_ListView.h"
#include "Framework/FWK_Messages.h"
#include "Framework/FWK_Sensor.h"
#include "Jobs/FWK_AppSystemInfo.h"
#include "Jobs/FWK_DefaultSystem.h"
#include "Jobs/FWK_NamedRecords.h"

#include "CPI_Properties.h"
#include "GUI_Desktop.h"
#include "GUI_TableDialog.h"
#include "Tokens/CoordSystems.h"

namespace FWK {

namespace {

using SystemC = ODM::DbTransformationSetC;

template <class Record>
constexpr unsigned short LIST_HELP = PARTS_HELP_TOK;
template <>
constexpr unsigned short LIST_HELP<SystemC> = CRD_SYSTEMS_HELP_TOK;
template <>
constexpr unsigned short LIST_HELP<ODM::DbGeoidModelC> = MODELS_HELP_TOK;
template <>
constexpr unsigned short LIST_HELP<ODM::DbCSCSModelC> = MODELS_HELP_TOK;

/** The list of the names. Beside them stands one further column; LEFT and RIGHT change it. */
template <class Record>
class TableC : public GUI::ListDynCtrlC {
public:
    TableC(RecordListIteratorC<Record>* records, bool none) : ListDynCtrlC(records)
    {
        SetNoneOption(none);
        AddColTok(NAME_TOK, 0, 0);
        int column = 0;
        // Every further column gets a view of its own, together with the name. Two entries in
        // ColumnsOf give columns 1 and 2 and the views 0 with 1 and 0 with 2.
        for (const auto& [heading, text] : ColumnsOf<Record>()) {
            AddColTok(heading, 0, ++column);
            AddView(*this, {{ListColsT::CW_AUTO, ListColsT::AL_LEFT, 0},
                            {ListColsT::CW_14, ListColsT::AL_LEFT, column}});
        }
        SetConfig(0);
    }

    // The cast relies on the constructor, which accepts no other type of iterator. Without a
    // current record the row is left unfilled.
    bool GetRow(GUI::ListIteratorC* iterator, GUI::RowC* row) override
    {
        const Record* record = static_cast<RecordListIteratorC<Record>*>(iterator)->GetCurrent();
        if (!record)
            return false;
        return ReadForList([&] {
            row->SetItemStr(0, ShownName(*record));
            // Fills the columns of all views, not just the visible one. The numbers must run as in
            // the constructor, or texts land under the wrong heading.
            int column = 0;
            for (const auto& [heading, text] : ColumnsOf<Record>())
                row->SetItemStr(++column, text(*record));
            return true;
        });
    }
};

// Serves the types without an overload of their own: transformations, geoid models and CSCS
// models. For the others the compiler prefers the plain function.
template <class Record>
bool IsEditable(const Record&)
{
    return true;
}

bool IsEditable(const SystemC& system) { return !IsInstrumentSystem(system); }

/** National projections have no parameters. */
bool IsEditable(const ODM::DbProjectionC& projection)
{
    return projection.GetProjectionKind() != CVT::PRJ_UNDEFINED &&
           projection.GetProjectionKind() != CVT::PRJ_CUSTOMIZED;
}

/** The ellipsoid of the satellites cannot be changed, whatever systems stand on it. */
bool IsEditable(const ODM::DbEllipsoidC& ellipsoid) { return ellipsoid.GetName() != SYSTEM_WGS84; }

// A record that a system still uses passes this test. The database refuses it later, and
// RecordListIteratorC::Delete then tells the user why.
template <class Record>
bool IsDeletable(const Record&)
{
    return true;
}

bool IsDeletable(const ODM::DbEllipsoidC& ellipsoid) { return IsEditable(ellipsoid); }

/** The system with which the instrument begins stays; an instrument with two sensor modes has two of them.
 * So does the one in force while systems come with the corrections. */
bool IsDeletable(const SystemC& system)
{
    // With a single sensor mode, a GNSS instrument keeps its TSK_WGS84 system and may lose the
    // TSK_None one; for other instruments it is the reverse. With two modes both stay.
    const bool twoSensors = CPI::HasProperty(CPI::PROP_TWO_SENSOR_MODES);
    if ((system.GetKind() == SystemC::TSK_WGS84 && (twoSensors || IsGnss())) ||
        (system.GetKind() == SystemC::TSK_None && (twoSensors || !IsGnss())))
        return false;
    return system.GetName() != AppSystemInfoC::Instance()->GetCurrentTransformationSet()->GetName() ||
           !AutoCrdSysControllerC::IsEnabled();
}

/** The record within a sentence; null is the entry for none. */
template <class Record>
StringC InSentence(const Record* record)
{
    const StringC kind(0, TEXTS<Record>.kind);
    return record ? kind + L" " + ShownName(*record) : kind;
}

/** Whether a new record may begin as a copy. */
template <class Record>
bool IsPattern(const Record&)
{
    return true;
}

/** Systems of other kinds have parts that were computed for them alone. */
bool IsPattern(const SystemC& system) { return system.GetKind() == SystemC::TSK_Classic3D; }

// Copying between the database of coordinate systems and that of the defaults

bool Transfer(TransferC& transfer, const SystemC* record)
{
    // The type of the pointer selects the overload, so even the null that OnSHF5Pressed passes
    // says which kind of record is meant.
    return transfer.TransferTransformationSet(true, false, record);
}
bool Transfer(TransferC& transfer, const ODM::DbEllipsoidC* record)
{
    return transfer.TransferEllipsoid(true, false, record);
}
bool Transfer(TransferC& transfer, const ODM::DbProjectionC* record)
{
    return transfer.TransferProjection(true, false, record);
}
bool Transfer(TransferC& transfer, const ODM::DbTransformationC* record)
{
    return transfer.TransferTransformation(true, false, record);
}

// Must agree with the overloads of AddBuiltIn: OnSHF5Pressed compiles its call to them only where
// this is true.
template <class Record>
constexpr bool HAS_BUILT_IN =
    std::is_same_v<Record, ODM::DbEllipsoidC> || std::is_same_v<Record, ODM::DbProjectionC>;

// Counts only defaults that the user could have edited. A database of defaults whose one ellipsoid
// is SYSTEM_WGS84 has none in this sense, and neither has a missing database.
template <class Record>
bool HasDefaults()
{
    const auto* defaults = AppSystemInfoC::Instance()->GetDfltCrdSysDatabase();
    return defaults && std::ranges::any_of(AllRecordsByName<Record>(defaults),
                                           [](const auto& record) { return IsEditable(*record); });
}

void AddBuiltIn(ODM::DbDatabaseC* database, const ODM::DbProjectionC*)
{
    if (AddNationalProjections(database) && Ask(MSG_ADD_STATE_PLANE, STATE_PLANE_MSG_TOK))
        AddStatePlaneProjections(database);
}

// Runs after the defaults were copied back. If the user says no here, the ellipsoids stay as that
// copy left them.
void AddBuiltIn(ODM::DbDatabaseC* database, const ODM::DbEllipsoidC*)
{
    // The built-in ellipsoids replace others of the same name, also defaults that the user has made.
    if (!HasDefaults<ODM::DbEllipsoidC>() || Ask(MSG_BRING_BACK_DEFAULTS, BUILT_IN_ELLIPSOIDS_MSG_TOK))
        AddBuiltInEllipsoids(database);
}

}  // namespace

template <class Record>
RecordManagementControllerC<Record>::RecordManagementControllerC(GUI::ApplicationC* application,
                                                                 IteratorT* records, bool none)
    : ControllerC(application), m_spRecords(records), m_poTable(new TableC<Record>(records, none)),
      m_oTableObserver(this, &RecordManagementControllerC::OnTable)
{
    auto* page = new GUI::TableDialogC;
    page->SetTitleTok(TEXTS<Record>.title);
    page->SetHelpTok(LIST_HELP<Record>);
    page->AddTable(m_poTable);
    AddDialog(0, page, true);
    m_oTableObserver.Attach(m_poTable->GetSubject());
    SetFunctionKey(KEY_F1, FKDef(CONT_TOK, this));
    // Editing and deleting are offered only in the instrument's own database of coordinate
    // systems. In a list of another database, such as that of a job, the user can just choose.
    if (isOfInstrument()) {
        SetFunctionKey(KEY_F3, FKDef(EDIT_KEY_TOK, this));
        SetFunctionKey(KEY_F4, FKDef(DELETE_KEY_TOK, this));
    }
    SetFunctionKey(KEY_SHIFT_F6, FKDef(QUIT_TOK, this));
}

template <class Record>
bool RecordManagementControllerC<Record>::isOfInstrument() const
{
    return m_spRecords->GetDatabase() == AppSystemInfoC::Instance()->GetCoordSysDatabase();
}

// Null means the entry for none or an empty place. The result follows the shared iterator, so it
// must be fetched again after the list has been read anew or a record deleted.
template <class Record>
Record* RecordManagementControllerC<Record>::selected() const
{
    return m_poTable->IsNoneSelected() ? nullptr : m_spRecords->GetCurrent();
}

// The selected name is noted first, because SetupIterator moves the iterator. If the wanted name
// is not in the list, for instance because the filter hides it, the earlier selection returns.
template <class Record>
void RecordManagementControllerC<Record>::showAgain(const StringC& name)
{
    const StringC before = selectedName();
    m_spRecords->SetupIterator();
    if (!m_poTable->SetSelectedStr(name, false))
        m_poTable->SetSelectedStr(before, false);
}

// The first argument holds the values to begin with, the second refers to the record in the
// database and is empty for a new one. NewPage may return null; then the list simply stays.
template <class Record>
void RecordManagementControllerC<Record>::openPage(const Record& record, const ODM::RefC<Record>& stored)
{
    constexpr long PAGE = 0;
    if (auto* page = NewPage(this, record, stored))
        AddController(PAGE, page, true);
}

template <class Record>
Record RecordManagementControllerC<Record>::newRecord() const
{
    Record record;
    // In a list filtered by kind, a new transformation starts with parameters of that kind.
    // Without such a filter it keeps those of its constructor.
    if constexpr (std::is_same_v<Record, ODM::DbTransformationC>) {
        if (const auto* shown = dynamic_cast<const ODM::DbTrfKindFilterC*>(m_spRecords->GetFilter()))
            record.SetTransformationParameters(*NewParameters(shown->GetKind()));
    }
    return record;
}

template <class Record>
void RecordManagementControllerC<Record>::OnF3Pressed()
{
    const Record* record = selected();
    if (record && IsEditable(*record))
        openPage(*record, record);
    else
        ShowMessage(MsgDefC(MSG_NOT_EDITED, 0, InSentence(record)));
}

template <class Record>
void RecordManagementControllerC<Record>::OnF4Pressed()
{
    const Record* record = selected();
    const StringC name = selectedName();
    // The list can change while the question is open: a change of the system in force makes the
    // list of systems read itself anew. The name is therefore compared again, so that only the
    // record the user was asked about is deleted.
    if (!record || !IsDeletable(*record))
        ShowMessage(MsgDefC(MSG_NOT_DELETED, 0, InSentence(record)));
    else if (Ask(MSG_DELETE, deletionTok(), name) && selectedName() == name)
        deleteSelected();
}

template <class Record>
unsigned short RecordManagementControllerC<Record>::deletionTok() const
{
    return TEXTS<Record>.askDelete;
}

// Ends an edit page. After CONT the list shows the stored record, or the user is told that it was
// stored but is not listed. QUIT closes the list as well; other codes lead back to it.
template <class Record>
void RecordManagementControllerC<Record>::OnActiveControllerClosed(long id, long code)
{
    if (code == EC_KEY_CONT) {
        const Record& record = static_cast<RecordModelC<Record>&>(*GetController(id)->GetModel()).GetRecord();
        showAgain(record.GetName());
        if (selectedName() != ShownName(record))
            Tell(StringC().Format(StringC(0, STORED_NOT_LISTED_TOK), record.GetName()));
    }
    // Only now, since the record used above is a reference into the model of this page.
    DestroyController(id);
    if (code == EC_KEY_QUIT)
        Close(EC_KEY_QUIT);
}

template <class Record>
void RecordManagementControllerC<Record>::OnTable(unsigned short code, unsigned long)
{
    if (code == GUI::BaseCtrlC::NTF_ROW_ACCEPTED)
        OnF1Pressed();
}

template <class Record>
DefinitionManagementControllerC<Record>::DefinitionManagementControllerC(GUI::ApplicationC* application,
                                                                         RecordListIteratorC<Record>* records,
                                                                         bool none)
    : RecordManagementControllerC<Record>(application, records, none)
{
    if (this->isOfInstrument()) {
        this->SetFunctionKey(KEY_F2, FKDef(NEW_KEY_TOK, this));
        this->SetFunctionKey(KEY_SHIFT_F4, FKDef(KEEP_KEY_TOK, this));
        offerDefaults();
    }
}

// Called again after a record was kept as a default, because for systems and transformations that
// may be the first one and the key is not yet there.
template <class Record>
void DefinitionManagementControllerC<Record>::offerDefaults()
{
    if (HAS_BUILT_IN<Record> || HasDefaults<Record>())
        this->SetFunctionKey(KEY_SHIFT_F5, FKDef(DEFAULTS_KEY_TOK, this));
}

template <class Record>
void DefinitionManagementControllerC<Record>::OnF2Pressed()
{
    const Record* pattern = this->selected();
    // A copy, so the pattern itself stays unchanged. Without a suitable pattern, such as when none
    // is selected, newRecord supplies the values.
    Record record = pattern && IsPattern(*pattern) ? *pattern : this->newRecord();
    record.ModifyStatus(0, record.GetStatus());
    // The new record takes the text that the user typed to search the list, and the empty
    // reference tells the page that nothing is stored yet.
    record.SetName(this->searchText());
    this->openPage(record, {});
}

template <class Record>
void DefinitionManagementControllerC<Record>::OnSHF4Pressed()
{
    auto* info = AppSystemInfoC::Instance();
    if (const Record* record = this->selected()) {
        // Copies from the instrument's database to that of the defaults; OnSHF5Pressed goes the
        // opposite way.
        TransferC transfer(info->GetCoordSysDatabase(), info->GetDfltCrdSysDatabase(), true);
        const StringC kept = StringC().Format(StringC(0, KEPT_AS_DEFAULT_TOK), ShownName(*record));
        const bool isKept = Transfer(transfer, record);
        this->GetActiveDialog()->ShowMsgStr(isKept ? kept : StringC(0, SETTINGS_NOT_STORED_TOK));
        offerDefaults();
    }
}

template <class Record>
void DefinitionManagementControllerC<Record>::OnSHF5Pressed()
{
    if (!Ask(MSG_BRING_BACK_DEFAULTS, TEXTS<Record>.askDefaults))
        return;
    const GUI::HourGlasC hourGlass;
    // Both are noted before the records are replaced: the name to select the same row again, the
    // place so that TellMoved can compare it with the one that results afterwards.
    const StringC name = this->selectedName();
    const auto place = PlaceInJobInUse();
    auto* info = AppSystemInfoC::Instance();
    TransferC transfer(info->GetDfltCrdSysDatabase(), info->GetCoordSysDatabase(), false);
    Transfer(transfer, static_cast<const Record*>(nullptr));
    if constexpr (HAS_BUILT_IN<Record>)
        AddBuiltIn(info->GetCoordSysDatabase(), static_cast<const Record*>(nullptr));
    // Comes after the last copy, so that the system in force is set up from the restored records,
    // and before TellMoved, which needs the new state.
    info->ResetCurrentTransformationSet();
    TellMoved(place);
    // The records were changed past the iterator, so the list has to be read anew.
    this->showAgain(name);
}

template class RecordManagementControllerC<ODM::DbTransformationSetC>;
template class RecordManagementControllerC<ODM::DbEllipsoidC>;
template class RecordManagementControllerC<ODM::DbProjectionC>;
template class RecordManagementControllerC<ODM::DbTransformationC>;
template class RecordManagementControllerC<ODM::DbGeoidModelC>;
template class RecordManagementControllerC<ODM::DbCSCSModelC>;

// Geoid and CSCS models are absent here: they have no overload of Transfer, and their lists offer
// neither new records nor defaults. A type added here needs that overload.
template class DefinitionManagementControllerC<ODM::DbTransformationSetC>;
template class DefinitionManagementControllerC<ODM::DbEllipsoidC>;
template class DefinitionManagementControllerC<ODM::DbProjectionC>;
template class DefinitionManagementControllerC<ODM::DbTransformationC>;

}  // namespace FWK
