/*
 * Lists the points, free codes, lines and areas of a job by time, latest first, and lets the user
 * insert free codes and edit or delete entries. The iterator walks the job's mixed log, the table
 * turns the current item into columns, and the controller's keys act on that same item. Since list
 * and keys share one position in the log, code that moves it for a look aside has to move it back.
 * When a child page ends with CONT, an entry is deleted or the job changes, the log is set up anew
 * and searched for the entry to select.
 */
#include "DataManagement/FWK_DataLog.h"

#include "DataManagement/FWK_FeaturePages.h"
#include "DataManagement/FWK_PointPages.h"

#include "Coding/FWK_CodePickers.h"
#include "Coding/FWK_EnterAttributes.h"
#include "Framework/FWK_ApplicationCommand.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_ListPage.h"
#include "Framework/FWK_ListView.h"
#include "Jobs/FWK_CodeOf.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_ListReading.h"
#include "Points/FWK_PointsOfId.h"
#include "Settings/FWK_Form.h"

#include "GUI_Edit.h"
#include "Tokens/DataManagement.h"

namespace FWK {

namespace {

using LogT = ODM::DbMixedLogIteratorC;

// Ids of the child pages. OnActiveControllerClosed tells the page for free codes from the others
// by its id.
constexpr long CTL_POINT = 0;
constexpr long CTL_FEATURE = 1;
constexpr long CTL_VALUES = 2;
constexpr long CTL_FREE_CODE = 3;

// Times in the log count in days, so this is one day divided by its 86,400,000 milliseconds.
constexpr double MILLISECOND = 1.0 / (24 * 60 * 60 * 1000);

const ControllerCommandFactoryC<DataLogControllerC, CMD_DATA_LOG, 0, DATA_LOG_LIST_TOK, DATA_LOG_MENU_TOK, 0,
                                MemoryCardExecTesterC>
    s_dataLog;

// The result is null for an entry without a code and at the end of the log, so callers test it
// first. The calls name FWK:: because this function hides the functions of the same name in the
// enclosing namespace.
ODM::DbCodeInstanceRefC CodeOf(const LogT& entry)
{
    switch (entry.GetTypeOfCurrentItem()) {
    case LogT::MLI_TechnicalPoint:
        return FWK::CodeOf(entry.GetTechnicalPoint());
    case LogT::MLI_FreeCode:
        return FWK::CodeOf(entry.GetFreeCode());
    case LogT::MLI_Feature:
        return FWK::CodeOf(entry.GetFeature());
    default:
        return {};
    }
}

// Two things may be missing, the code and the descriptor of a code. Both cases end in the same
// text for "not available".
StringC CodeText(const LogT& entry)
{
    const auto code = CodeOf(entry);
    const auto descriptor = code.IsNull() ? ODM::DbCodeDescriptorRefC() : code->GetDescriptor();
    return descriptor.IsNull() ? StringC(0, NOT_AVAILABLE_TOK) : descriptor->GetCodeId();
}

// The default branch reads the feature, so the entry must not stand at the end of the log. GetRow
// makes sure of that before it asks.
unsigned short KindOf(const LogT& entry)
{
    switch (entry.GetTypeOfCurrentItem()) {
    case LogT::MLI_TechnicalPoint:
        return POINT_TOK;
    case LogT::MLI_FreeCode:
        return FREE_CODE_TOK;
    default:
        return entry.GetFeature()->GetGeometryType() == GMP::GeometryBaseC::GT_AREA ? AREA_TOK : LINE_TOK;
    }
}

class LogTableC : public GUI::ListDynCtrlC {
public:
    // These numbers tie the columns made in InitTable to the texts set in GetRow.
    enum ColumnT { colName, colKind, colTime, colDate, colCode };

    explicit LogTableC(DataLogListIteratorC* log) : ListDynCtrlC(log) { DisableSearch(); }

    void InitTable() override
    {
        AddColTok(NAME_TOK, 0, colName);
        AddColTok(P_KIND_TOK, 0, colKind);
        AddColTok(P_TIME_TOK, 0, colTime);
        AddColTok(DATE_TOK, 0, colDate);
        AddColTok(P_POINT_CODE_TOK, 0, colCode);
        // Two turns give two views: name, kind and time in the first, name, code and date in the
        // second.
        for (const auto& [second, third] : {std::pair(colKind, colTime), std::pair(colCode, colDate)}) {
            AddView(*this, {{ListColsT::CW_AUTO, ListColsT::AL_LEFT, colName},
                            {ListColsT::CW_11, ListColsT::AL_LEFT, second},
                            {ListColsT::CW_10, ListColsT::AL_RIGHT, third}});
        }
    }

    bool GetRow(GUI::ListIteratorC* iterator, GUI::RowC* row) override
    {
        return ReadForList([&] {
            const auto& log = static_cast<DataLogListIteratorC&>(*iterator);
            // Behind the last entry there is no object to read, and KindOf would ask a feature
            // that is not there.
            if (!log.GetCurrent().Not_done())
                return false;
            row->SetItemStr(colName, iterator->GetElementStr());
            row->SetItemStr(colKind, StringC(0, KindOf(log.GetCurrent())));
            row->SetItemStr(colTime, GUI::EditTimeCtrlC::Time2String(log.GetTime()));
            row->SetItemStr(colDate, GUI::EditDateCtrlC::Date2String(log.GetTime()));
            row->SetItemStr(colCode, CodeText(log.GetCurrent()));
            return true;
        });
    }
};

}  // namespace

// Descending order means that Advance goes to earlier entries, on which timeForFreeCode relies.
// Select takes the result as the answer whether there is an entry to look at.
bool DataLogListIteratorC::SetupIterator()
{
    return IsInitialized() && ReadForList([this] {
               ODM::DbMixedLogC(GetDatabase()).SetupIterator(m_oIterator, true, ODM::SO_Descending);
               return Reset(false);
           });
}

// Compares entry by entry from the latest on, so old entries take longer to find. If nothing
// equals the object, the log goes back to its beginning.
void DataLogListIteratorC::Select(const ODM::DbRefAnyC& object)
{
    bool more = SetupIterator();
    while (more && !(m_oIterator.GetElement() == object))
        more = Advance();
    if (!more)
        Reset(false);
}

// The text lives in a member, so the returned reference shows another text after the next call. A
// free code has no id to show here, and its code stands in for it.
const StringC& DataLogListIteratorC::GetElementStr()
{
    switch (m_oIterator.GetTypeOfCurrentItem()) {
    case LogT::MLI_TechnicalPoint:
        m_sElement = DBCommonFunctionsC::GetPointId(m_oIterator.GetTechnicalPoint());
        break;
    case LogT::MLI_FreeCode:
        m_sElement = CodeText(m_oIterator);
        break;
    case LogT::MLI_Feature:
        m_sElement = m_oIterator.GetFeature()->GetFeatureId();
        break;
    default:
        m_sElement = {};
    }
    return m_sElement;
}

// Gives 0 when the log stands at no entry, which timeForFreeCode takes as "no time".
double DataLogListIteratorC::GetTime() const
{
    switch (m_oIterator.GetTypeOfCurrentItem()) {
    case LogT::MLI_TechnicalPoint:
        return m_oIterator.GetTechnicalPoint()->GetTimeStamp();
    case LogT::MLI_FreeCode:
        return m_oIterator.GetFreeCode()->GetTimeStamp();
    case LogT::MLI_Feature:
        return m_oIterator.GetFeature()->GetCreationTime();
    default:
        return 0;
    }
}

// Without a given job the measurement job is opened, and even then the pointer is tested before
// the name is read. Members are initialized in the order of their declaration, so m_oJob has to be
// declared before m_poJob, and m_poJob before the members built from it.
DataLogControllerC::DataLogControllerC(ODM::DbDatabaseC* job)
    : m_poJob(job ? job : m_oJob.Open(JobHelperC::JUT_MeasJob)), m_oSystem(m_poJob),
      m_poList(new LogTableC(new DataLogListIteratorC(m_poJob))), m_oChanges(m_poJob, [this] { readAgain(); })
{
    auto* page = new ListPageC(*this, m_poList);
    page->SetHelpTok(DATA_LOG_HELP_TOK);
    page->OnMarked = [this] { refreshKeys(); };
    // Accepting a row does the same as F3, but only while refreshKeys has left that key active.
    // Otherwise a feature that cannot be edited would open this way.
    page->OnAccepted = [this] {
        if (GetFunctionKey(KEY_F3).active)
            OnF3Pressed();
    };
    AddDialog(0, page, true);
    const auto* record = m_poJob ? m_poJob->GetJobObject() : nullptr;
    SetTitleStr(Named(DATA_LOG_MENU_TOK, record ? record->GetName() : StringC()));
    SetFunctionKey(KEY_F1, CONT_TOK);
}

void DataLogControllerC::OnControllerActivated()
{
    refreshKeys();
    ControllerC::OnControllerActivated();
}

// Has to run whenever another entry may be selected, since the keys depend on its kind. In an
// empty log only F1 stays.
void DataLogControllerC::refreshKeys()
{
    const auto kind = log().GetCurrent().GetTypeOfCurrentItem();
    if (kind == LogT::MLI_None) {
        HideFunctionKey(KEY_F2);
        HideFunctionKey(KEY_F3);
        HideFunctionKey(KEY_F4);
        GetActiveDialog()->ShowMsgTok(NOTHING_STORED_YET_TOK);
        return;
    }
    const LogT& entry = log().GetCurrent();
    // The feature is asked only if the entry is one; points and free codes count as editable.
    const bool editable =
        kind != LogT::MLI_Feature || entry.GetFeature()->GetFeatureType() != ODM::DbFeatureC::FT_NotEditable;
    // Deleting a mean would also delete all its measurements.
    const bool deletable =
        editable && (kind != LogT::MLI_TechnicalPoint ||
                     entry.GetTechnicalPoint()->GetCoordinateClass() != SDI::PositionC::CLASS_AVERAGED);
    SetFunctionKey(KEY_F2, CODE_KEY_TOK);
    SetFunctionKey(KEY_F3, EDIT_KEY_TOK, this, editable);
    SetFunctionKey(KEY_F4, DELETE_KEY_TOK, this, deletable);
}

/** The time for a new free code: between the selected entry and the earlier one below it. */
double DataLogControllerC::timeForFreeCode()
{
    const double here = log().GetTime();
    if (here == 0)
        return 0;
    // The log runs backwards in time, so the next entry is the earlier one. Behind the last entry
    // there is none, and the new code goes one millisecond before it.
    if (!log().Advance())
        return here - MILLISECOND;
    const double earlier = log().GetTime();
    // Takes back the Advance, as the selection of the list would otherwise slip down by one entry.
    log().StepBack();
    // Between entries of 10:00 and 9:58 the new code gets 9:59.
    return earlier == 0 ? here - MILLISECOND : (here + earlier) / 2;
}

void DataLogControllerC::OnF2Pressed()
{
    auto* codes = new FreeCodesControllerC(m_poJob);
    codes->SetCaptionTok(DATA_MANAGEMENT_CAPTION_TOK);
    // The time is fixed now, while the log still stands at the entry that the user has selected.
    static_cast<CodesModelC*>(codes->GetModel())->SetFreeCodeTime(timeForFreeCode());
    AddController(CTL_FREE_CODE, codes, true);
}

void DataLogControllerC::OnF3Pressed()
{
    const LogT& entry = log().GetCurrent();
    if (entry.GetTypeOfCurrentItem() == LogT::MLI_TechnicalPoint) {
        auto* point = new DMPointEditModelC;
        point->SetDatabase(m_poJob);
        point->SetTechnicalPointRef(entry.GetTechnicalPoint());
        AddController(CTL_POINT, new DMPointEditControllerC(point), true);
    } else if (entry.GetTypeOfCurrentItem() == LogT::MLI_FreeCode) {
        const auto code = CodeOf(entry);
        auto* values = new EnterAttributsControllerC(this, m_poJob, DLG_LoggedFreeCode, &code);
        values->SetCaptionTok(DATA_MANAGEMENT_CAPTION_TOK);
        values->GetCodeModel().SetFreeCode(entry.GetFreeCode());
        AddController(CTL_VALUES, values, true);
    } else if (entry.GetTypeOfCurrentItem() == LogT::MLI_Feature) {
        AddController(CTL_FEATURE, new DMFeatureEditControllerC(entry.GetFeature(), m_poJob), true);
    }
}

void DataLogControllerC::OnF4Pressed()
{
    // A copy, so that it still names the object to delete if the log is moved meanwhile, as
    // readAgain does when the job changes.
    const LogT entry = log().GetCurrent();
    DBCommonFunctionsC::ObjectDeleteT result = DBCommonFunctionsC::OD_Refused;
    switch (entry.GetTypeOfCurrentItem()) {
    case LogT::MLI_TechnicalPoint:
        result = DBCommonFunctionsC::DeleteTechPoint(m_poJob, entry.GetTechnicalPoint(), true);
        break;
    case LogT::MLI_FreeCode:
        result = DBCommonFunctionsC::DeleteFreeCode(m_poJob, entry.GetFreeCode());
        break;
    default:
        result = DBCommonFunctionsC::DeleteLineArea(m_poJob, entry.GetFeature());
    }
    if (result == DBCommonFunctionsC::OD_Deleted)
        readAgain();
}

// Finds the entry to select after a change. If the selected one is gone, a neighbour takes its
// place, and without neighbours the empty reference leads Select to the beginning.
void DataLogControllerC::readAgain()
{
    const LogT& entry = log().GetCurrent();
    // For a point it is not enough to be in the database: it must also count as stored.
    const bool isThere =
        entry.GetElement().IsInDB() &&
        (entry.GetTypeOfCurrentItem() != LogT::MLI_TechnicalPoint || IsStored(entry.GetTechnicalPoint()));
    // The calls move the log and run only if the entry is gone. In a list A, B, C the deletion of
    // B leads to A; after the deletion of A there is nothing above, and Advance leads to B.
    const bool hasPlace = isThere || log().StepBack() || log().Advance();
    log().Select(hasPlace ? entry.GetElement() : ODM::DbRefAnyC());
    refreshKeys();
}

void DataLogControllerC::OnActiveControllerClosed(long id, long code)
{
    if (code == EC_KEY_CONT) {
        // The entry selected so far is the target unless a new free code is found below.
        ODM::DbRefAnyC object = log().GetCurrent().GetElement();
        if (id == CTL_FREE_CODE) {
            const StringC stored =
                static_cast<CodesModelC*>(GetController(id)->GetModel())->GetUniqueString();
            unsigned long uniqueId = 0;
            // The model gives the id as text: "4711" leads to the free code with the unique id
            // 4711. Text that is no number leaves the old entry as the target.
            if (stored.Scan(L"%lu", uniqueId) == 1)
                object = ODM::DbFreeCodeExtentC(m_poJob).CreateRefForUniqueId(uniqueId);
        }
        log().Select(object);
    }
    // Must come after the model of the closed page was read, since that goes with its controller.
    DestroyController(id);
    refreshKeys();
}

}  // namespace FWK
