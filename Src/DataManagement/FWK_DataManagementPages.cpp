/*
 * Shows points, lines and areas in tables and lets the user create, edit, delete and filter them.
 * The base page holds what the pages have in common; a derived page builds its list over an
 * iterator of the model and passes it to ShowTable in its constructor. After most changes
 * onFilterSettingsChanged reads the list again and sets the keys, and the page then tries to
 * select the entry the user was working on. A notification at the end lets the tabbed controller
 * renew its titles.
 */
#include "DataManagement/FWK_DataManagement.h"

#include "DataManagement/FWK_AveragePages.h"
#include "DataManagement/FWK_DataLog.h"
#include "DataManagement/FWK_FeaturePages.h"
#include "DataManagement/FWK_FilterDialog.h"
#include "DataManagement/FWK_PointPages.h"
#include "Jobs/FWK_FilterAccessors.h"
#include "Points/FWK_DMRecords.h"
#include "Points/FWK_DataManagementLists.h"
#include "Points/FWK_PointsOfId.h"
#include "Points/NewFeatures.h"

#include "Framework/FWK_Messages.h"
#include "Jobs/FWK_AppSystemInfo.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_LinesAreasManager.h"
#include "Jobs/FWK_ListReading.h"
#include "Jobs/FWK_TransactionManager.h"
#include "Settings/FWK_CodingSettings.h"

#include "GUI_Desktop.h"
#include "GUI_Input.h"
#include "Tokens/DataManagement.h"
#include "UTL_Names.h"

namespace FWK {

namespace {

using ChoicesT = FilterChoicesC;

// Each derived page deals with its own child, point or feature, in OnActiveControllerClosed and
// leaves the other ids to the base page.
constexpr long CTL_POINT = 1;
constexpr long CTL_FEATURE = 2;
constexpr long CTL_FILTER = 3;
constexpr long CTL_DATA_LOG = 4;

StringC MarkFiltered(const StringC& title, bool filtered)
{
    return filtered ? title + L" " + StringC(0, FILTER_MARK_TOK) : title;
}

// Changes a single value of the stored record. It is loaded first because saving writes the whole
// record, and the other pages keep their views in it. Value is deduced from both arguments, so
// setter and view must have the same type.
template <class Value>
void KeepInRecord(void (DMConfigSetC::*set)(const Value&), Value view)
{
    DMConfigSetC record;
    record.LoadConfig();
    (record.*set)(view);
    record.SaveConfig();
}

DMConfigSetC LoadRecord()
{
    DMConfigSetC record;
    record.LoadConfig();
    return record;
}

/** Whoever copies sizes for an invoice looks here: a question mark stands behind those that EDIT doubts. */
class SizedFeaturesC : public FeatureListCtrlC {
public:
    using FeatureListCtrlC::FeatureListCtrlC;

    // The base class fills the row, and this adds the question marks. Doubtful corners or stations
    // put one behind length, perimeter and area, an outline that crosses itself only behind the
    // area.
    bool GetRow(GUI::ListIteratorC* iterator, GUI::RowC* row) override
    {
        return ReadForList([&] {
            if (!FeatureListCtrlC::GetRow(iterator, row))
                return false;
            // An outline that was logged has thousands of corners: the other views come without delay.
            if (!shows(colLength) && !shows(colPerimeter) && !shows(colArea))
                return true;
            const auto geometry =
                static_cast<FeatureListIteratorC*>(iterator)->GetCurrentFeatureRef()->GetGeometry();
            // Null for a geometry that is no collection of segments. Such a row stays as the base
            // class has filled it.
            const auto* const shape = dynamic_cast<const GMP::SegmentCollectionC*>(geometry.get());
            const auto doubt = [row](int column) {
                // A size of 12.5 becomes "12.5 ?". Where no size is available there is nothing to
                // doubt, and the text stays.
                if (const StringC size = row->GetItemStr(column); size != StringC(0, NOT_AVAILABLE_TOK))
                    row->SetItemStr(column, size + L" ?");
            };
            if (!shape)
                return true;
            const auto* const job = GetFeatures()->GetDatabase();
            const ODM::DbTechnicalPointExtentC points(job);
            const auto isNotFixed = [&](const GMP::VertexC& vertex) {
                const auto corner = points.CreateRefForUniqueId(vertex.GetID());
                // A vertex whose id leads to no point in the database casts no doubt on the sizes.
                return corner.IsInDB() && WasNotFixed(*corner, job);
            };
            // The corners are looked at first, up to the first doubtful one. The stations are
            // examined only if no corner was doubtful.
            const bool isPoor =
                std::ranges::any_of(shape->vertices(), isNotFixed) || HasUnfitStations(*shape, job);
            if (isPoor) {
                doubt(colLength);
                doubt(colPerimeter);
            }
            // The length of an outline is clear even if it crosses itself, but its area is not.
            // The search for crossings is left out when the sizes are in doubt anyway.
            if (isPoor || (shape->GetGeometryType() == GMP::GeometryBaseC::GT_AREA &&
                           CrossingOf(*shape) != CROSSES_NOWHERE))
                doubt(colArea);
            return true;
        });
    }
};

/** Which code the next point of the opened line or area needs, with its string, such as KERB 2. Empty when
 * the code decides nothing, or only auto points or offset points join. */
StringC CodeToChoose(const ODM::DbFeatureRefC& feature)
{
    const auto kind = feature->GetStoredPointKind();
    const bool decides = CodingSettings().GetLinework() == CL_On &&
                         (kind == ODM::DbFeatureC::SPK_All || kind == ODM::DbFeatureC::SPK_Measured);
    // If the code decides nothing, the reference stays null and the text below stays empty.
    const auto code = decides ? DrawnAs(feature) : ODM::DbCodeInstanceRefC();
    return code.Ptr() ? StringC().Format(StringC(0, CHOOSE_CODE_OF_LINE_TOK), feature->GetFeatureId(),
                                         CodeToGoOn(*code))
                      : StringC();
}

// Any view other than points and lines gets the list of areas, so it must not be called for the
// map.
GUI::ListIteratorC* ListOf(const DataManagementModelC& model, DMSettingsC::PageViewT view)
{
    if (view == DMSettingsC::PV_Points)
        return model.GetPointListIterator();
    if (view == DMSettingsC::PV_Lines)
        return model.GetLineListIterator();
    return model.GetAreaListIterator();
}

/** On the pages of data management, ENTER opens the selected entry, unless the user is to choose one. */
class EntriesDialogC : public GUI::TableDialogC {
public:
    explicit EntriesDialogC(DataManagementPageC& page) : m_oPage(page) {}

    // While editing, both press and release of ENTER are answered with false, but only the press
    // opens the entry, so that one stroke opens it once. Other keys give true.
    bool OnKeyPress(wchar_t key, bool pressed) override
    {
        if (key != GUI::KEYCODE_ENTER || !m_oPage.IsForEditing())
            return true;
        if (pressed)
            m_oPage.OnF3Pressed();
        return false;
    }

private:
    DataManagementPageC& m_oPage;
};

}  // namespace

DataManagementPageC::DataManagementPageC(DataManagementModelC* model, DMSettingsC::PageViewT view)
    : m_eView(view), m_oListObserver(this, &DataManagementPageC::OnListEvent),
      m_oChanges(model->GetDatabase(), [this] {
          // The derived page reads its own list again here. This needs m_poList and m_poDialog,
          // which ShowTable sets, so ShowTable belongs in the constructor of every derived page.
          Follow();
          // The first entry may come while the page is open: the message that there is none goes then.
          const StringC& told = m_poDialog->pageMessage();
          // Takes away just the two messages that tellWhenEmpty writes. Any other text on the page
          // stays.
          if (!m_poList->GetIterator()->IsEmpty() &&
              (told == StringC(0, ALL_HIDDEN_BY_FILTER_TOK) || told == StringC(0, NOTHING_STORED_YET_TOK)))
              m_poDialog->ShowMsgStr({});
      })
{
    SetModel(model);
    if (HasKeys())
        SetFunctionKey(KEY_SHIFT_F5, FILTER_KEY_TOK);
}

// Called once, from the constructor of the derived page. InitTable has to run before SetConfig,
// which selects one of the views that it makes.
void DataManagementPageC::ShowTable(GUI::ListDynCtrlC* list, int view)
{
    m_poList = list;
    m_poDialog = new EntriesDialogC(*this);
    m_poDialog->AddTable(list);
    AddDialog(0, m_poDialog, true);
    m_oListObserver.Attach(list->GetSubject());
    m_poList->InitTable();
    m_poList->SetConfig(view);
}

// False while the user is to choose an entry: for vertices, within a combo box, or on a page
// without keys. ENTER then no longer opens the entry, and F1 of the tabbed controller demands that
// the typed id is marked. A page may stand without tabs, hence the test of tabs().
bool DataManagementPageC::IsForEditing() const
{
    const auto mode = GetModel()->GetSettings()->GetFunctionalityMode();
    return HasKeys() && mode != ChoicesT::FM_Vertices && !(tabs() && tabs()->GetInComboBoxMode());
}

// Keeps the keys from acting on an entry other than the one typed. The typed text may stand
// anywhere in the marked id: 12 fits the marked 112, while 13 does not and leads to the message.
// Both are compared as plain names.
bool DataManagementPageC::IsTypedMarked() const
{
    const StringC typed = m_poList->GetSearchStr();
    if (UTL::PlainName(m_poList->GetSelectedStr(false)).Find(UTL::PlainName(typed)) >= 0)
        return true;
    m_poDialog->ShowMsgStr(StringC().Format(StringC(0, NO_SUCH_ID_TOK), typed));
    return false;
}

// Accepting a row counts as F1. Within tabs their controller has to handle it, since it stores the
// open page and closes the whole.
void DataManagementPageC::OnListEvent(unsigned short code, unsigned long)
{
    if (code == GUI::BaseCtrlC::NTF_ROW_ACCEPTED)
        tabs() ? tabs()->OnF1Pressed() : OnF1Pressed();
}

void DataManagementPageC::onFilterSettingsChanged()
{
    // When the page is shown again, its model may have got another list.
    m_poList->SetIterator(ListOf(*GetModel(), m_eView));
    // The list needs its iterator before it is refreshed, and keys and message come last because
    // they depend on what the refreshed list contains.
    m_poList->Refresh();
    RefreshKeys();
    tellWhenEmpty();
}

// An empty list has two reasons, and HasHidden tells them apart: entries exist but the filter
// hides them, or there are none.
void DataManagementPageC::tellWhenEmpty()
{
    if (m_poList->GetIterator()->IsEmpty())
        m_poDialog->ShowMsgTok(HasHidden() ? ALL_HIDDEN_BY_FILTER_TOK : NOTHING_STORED_YET_TOK);
}

void DataManagementPageC::OnSHF5Pressed()
{
    auto* filter =
        new DMFilterControllerC(GetModel()->GetDatabase(), GetModel()->GetSettings()->GetPageView());
    filter->ShowFirst(m_eView);
    AddController(CTL_FILTER, filter, true);
}

// Derived pages pass on the children that they do not handle themselves. PV_All makes the tabbed
// controller refresh all list pages, since the filter has settings for each of them.
void DataManagementPageC::OnActiveControllerClosed(long id, long)
{
    DestroyController(id);
    // The pages of the filter store at once which codes pass and which points are staked out, even when the
    // user leaves them with ESC.
    m_oSubject.Notify(NC_ON_FILTERSETTINGS_CHANGED, DMSettingsC::PV_All);
}

void DataManagementPageC::OnControllerClosed(long code)
{
    // Only CONT stores the chosen view, so leaving with another key keeps the view stored before.
    if (code == EC_KEY_CONT)
        KeepView(m_poList->GetConfig());
}

DataManagementPointControllerC::DataManagementPointControllerC(DataManagementModelC* model)
    : DataManagementPageC(model, DMSettingsC::PV_Points)
{
    auto* list =
        new PointListCtrlC(model->GetDatabase(), model->GetPointListIterator(), *model->GetSettings());
    // The iterator that the list works with goes back into the model, because ListOf takes it from
    // there at the next refresh. Without this, a page that was opened without a given list would
    // lose it.
    model->SetPointListIterator(list->GetPoints());
    list->GetPoints()->ConvertSpatialIteratorIntoReferencesToShowIterator();
    ShowTable(list, LoadRecord().GetPointView());
    GetTableDialog()->SetHelpTok(POINTS_HELP_TOK);
}

// For choosing a point outside the tabs. The lambda builds the model first, since the other
// constructor needs it complete and no member exists yet. Title and F1, which the tabbed
// controller provides otherwise, are set here.
DataManagementPointControllerC::DataManagementPointControllerC(PointListIteratorC* points)
    : DataManagementPointControllerC([points] {
          auto* model = new DataManagementModelC;
          model->SetDatabase(points->GetDatabase());
          model->SetPointListIterator(points);
          model->GetSettings()->SetFunctionalityMode(ChoicesT::FM_Chooser);
          return model;
      }())
{
    SetTitleTok(0, CHOOSE_POINT_TOK);
    SetFunctionKey(KEY_F1, CONT_TOK);
}

void DataManagementPointControllerC::KeepView(int view) const
{
    KeepInRecord(&DMConfigSetC::SetPointView, view);
}

// Lighter than onFilterSettingsChanged: the list keeps its iterator, and no message is written.
void DataManagementPointControllerC::Follow()
{
    points().Refresh();
    RefreshKeys();
}

StringC DataManagementPointControllerC::GetPageTitle() const
{
    return MarkFiltered(StringC(0, POINTS_TAB_TOK), points().IsFilterSet());
}

// Looks into the job past the filter of the list, leaving out just the deleted points. One hit is
// enough, and without a job the answer is false.
bool DataManagementPointControllerC::HasHidden() const
{
    const ODM::DbTechPointStatusFilterC notDeleted(0, ODM::DbTechnicalPointC::ST_Deleted);
    ODM::DbTechnicalPointIteratorC point;
    return GetModel()->GetDatabase() && ReadForList([&] {
               ODM::DbTechnicalPointExtentC(GetModel()->GetDatabase()).Select(&notDeleted, nullptr, point);
               return point.Not_done();
           });
}

// New stays available in an empty list, so that the first point can be entered. Edit and delete
// need an entry, and the mode may rule out deleting or the data log.
void DataManagementPointControllerC::RefreshKeys()
{
    if (!HasKeys())
        return;
    const auto mode = GetModel()->GetSettings()->GetFunctionalityMode();
    SetFunctionKey(KEY_F2, NEW_KEY_TOK);
    if (mode != ChoicesT::FM_NoDataLog && mode != ChoicesT::FM_Vertices)
        SetFunctionKey(KEY_SHIFT_F4, DATA_LOG_KEY_TOK);
    if (points().IsEmpty())
        HideFunctionKey(KEY_F3);
    else
        SetFunctionKey(KEY_F3, EDIT_KEY_TOK);
    if (points().IsEmpty() || mode == ChoicesT::FM_NoDeleting)
        HideFunctionKey(KEY_F4);
    else
        SetFunctionKey(KEY_F4, DELETE_KEY_TOK);
}

void DataManagementPointControllerC::OnF2Pressed()
{
    // What was typed in the search field becomes the name for the new point. It has to be set
    // before the new model is made from this one.
    GetModel()->SetNameForNew(GetList()->GetSearchStr());
    auto* controller = new DMPointNewControllerC;
    controller->SetModel(new DMPointNewModelC(*GetModel()));
    AddController(CTL_POINT, controller, true);
}

void DataManagementPointControllerC::OnF3Pressed()
{
    if (!IsTypedMarked())
        return;
    const auto point = points().GetCurrentPointRef();
    // The point may have been deleted since the list was read. Then the list is read again instead
    // of opening the editor.
    if (IsStored(point))
        AddController(CTL_POINT, new DMPointEditControllerC(new DMPointEditModelC(*GetModel())), true);
    else
        onFilterSettingsChanged();
}

void DataManagementPointControllerC::OnActiveControllerClosed(long id, long code)
{
    if (id != CTL_POINT) {
        DataManagementPageC::OnActiveControllerClosed(id, code);
        return;
    }
    // This refers to the model of the child page, so everything taken from it has to be used
    // before DestroyController.
    const auto& point = *static_cast<DMPointControllerC*>(GetController(id))->GetModel();
    if (point.IsModified()) {
        GetModel()->SetDefaultCode(point.GetDefaultCode());
        onFilterSettingsChanged();
        // The list may show another point under the id now: a mean, or the measurement that is left of one.
        const auto& stored = point.GetTechnicalPointRef();
        // The exact point is searched first, and only if it is still stored. If that fails, the id
        // has to do.
        if (!IsStored(stored) || !points().SearchUnique(PointListIteratorC::CreateUniqueString(stored)))
            points().Search(point.GetPointId(), false);
    }
    DestroyController(id);
    GetSubject()->Notify(NC_ON_CHILD_CONTROLLER_CLOSED, 0);
}

void DataManagementPointControllerC::OnSHF4Pressed()
{
    AddController(CTL_DATA_LOG, new DataLogControllerC(GetModel()->GetDatabase()), true);
}

void DataManagementPointControllerC::OnF4Pressed()
{
    if (!IsTypedMarked())
        return;
    // Taken now, because after the deletion the list stands at another point.
    const StringC id = points().GetElementStr();
    // Above stand later points, unless the list begins with the earliest: whoever deletes the places of an
    // old list one after the other would come to what he has measured since.
    StringC below;
    if (DMPointFilterAccessorC(GetModel()->GetDatabase()).GetSortOrder() != FilterChoicesC::PSO_TimeRising &&
        points().Advance()) {
        // Notes the neighbour by its unique string, since several points may share an id, and
        // returns to the point that is to be deleted. In a list 105, 104, 103 the deletion of 104
        // thus selects 103.
        below = points().GetUniqueStr();
        points().StepBack();
    }
    // What was told of the point deleted before would read as the answer to this key.
    Tell(StringC());
    // With any other result the point is still there, and list and selection stay as they are.
    if (DBCommonFunctionsC::DeleteTechPoint(GetModel()->GetDatabase(), points().GetCurrentPointRef(), true) !=
        DBCommonFunctionsC::OD_Deleted)
        return;
    const GUI::HourGlasC hourGlass;
    onFilterSettingsChanged();
    // Empty when the deleted point was the last or the list begins with the earliest. The
    // refreshed list then keeps the place it has found itself.
    if (!below.IsEmpty())
        points().SearchUnique(below);
    GetSubject()->Notify(NC_ON_CHILD_CONTROLLER_CLOSED, 0);
    // Whoever sees the point in another place of the list would wonder whether the key has worked.
    if (GUI::DesktopC::Instance()->GetMessageText().IsEmpty() &&
        DBCommonFunctionsC::GetMain(id, GetModel()->GetDatabase()).Ptr())
        Tell(StringC().Format(StringC(0, OTHER_COORDINATES_STAY_TOK), id));
}

// A list that the model already has is used as it is, with its own filter. Otherwise one is made
// for the job with the filter settings of the model.
DataManagementFeatureControllerC::DataManagementFeatureControllerC(DMFeatureTypeT type,
                                                                   DataManagementModelC* model)
    : DataManagementPageC(model, type == DMF_Lines ? DMSettingsC::PV_Lines : DMSettingsC::PV_Areas),
      m_eType(type), m_oNotifyObserver(this, &DataManagementFeatureControllerC::OnDataManagementNotify),
      m_oSelectionObserver(this, &DataManagementFeatureControllerC::OnSelection)
{
    const DMSettingsC& settings = *model->GetSettings();
    if (type == DMF_Lines && !model->GetLineListIterator()) {
        model->SetLineListIterator(
            new LineListIteratorC(model->GetDatabase(), &settings.GetLineFilterSettings()));
    } else if (type == DMF_Areas && !model->GetAreaListIterator()) {
        model->SetAreaListIterator(
            new AreaListIteratorC(model->GetDatabase(), &settings.GetAreaFilterSettings()));
    }
    // features() follows the pointer in the model without a test, so the list must have been set
    // above.
    features().ConvertSpatialIteratorIntoReferencesToShowIterator();
    const DMConfigSetC record = LoadRecord();
    ShowTable(new SizedFeaturesC(&features()),
              type == DMF_Lines ? record.GetLineView() : record.GetAreaView());
    GetTableDialog()->SetHelpTok(LINES_AREAS_HELP_TOK);
    m_oNotifyObserver.Attach(DataManagementNotifyC::Instance()->GetSubject());
    // A second observer on the same list, beside the one of the base page. That one waits for
    // accepted rows, this one for moves to another row.
    m_oSelectionObserver.Attach(GetList()->GetSubject());
}

// The constructor sees to it that the list of the own type exists, so there is no test for null.
FeatureListIteratorC& DataManagementFeatureControllerC::features() const
{
    if (m_eType == DMF_Lines)
        return *GetModel()->GetLineListIterator();
    return *GetModel()->GetAreaListIterator();
}

void DataManagementFeatureControllerC::KeepView(int view) const
{
    KeepInRecord(m_eType == DMF_Lines ? &DMConfigSetC::SetLineView : &DMConfigSetC::SetAreaView, view);
}

void DataManagementFeatureControllerC::Follow()
{
    features().Refresh();
    RefreshKeys();
}

// With two open lines " (2)" follows the name of the tab, and then the filter mark if a filter is
// set.
StringC DataManagementFeatureControllerC::GetPageTitle() const
{
    const auto* open = LinesAreasManagerC::Instance();
    const bool isLines = m_eType == DMF_Lines;
    const int count = isLines ? open->GetOpenLinesCount() : open->GetOpenAreasCount();
    // A 0 would read as if the job had none.
    const StringC title = StringC(0, isLines ? LINES_TAB_TOK : AREAS_TAB_TOK) +
                          (count > 0 ? StringC().Format(L" (%d)", count) : StringC());
    return MarkFiltered(title, features().IsFilterSet());
}

bool DataManagementFeatureControllerC::isOpen() const
{
    const auto feature = features().GetCurrentFeatureRef();
    const auto* open = LinesAreasManagerC::Instance();
    return open->IsLineOpen(feature) || open->IsAreaOpen(feature);
}

// F4 shows what OnF4Pressed would do with the selected row, close or open it. So this has to run
// again after each move to another row and after each opening or closing.
void DataManagementFeatureControllerC::RefreshKeys()
{
    if (!HasKeys())
        return;
    SetFunctionKey(KEY_F2, NEW_KEY_TOK);
    // Without an entry only New is left. Leaving here also keeps isOpen from asking for a current
    // feature that does not exist.
    if (features().IsEmpty()) {
        HideFunctionKey(KEY_F3);
        HideFunctionKey(KEY_F4);
        HideFunctionKey(KEY_SHIFT_F4);
        return;
    }
    SetFunctionKey(KEY_F3, EDIT_KEY_TOK);
    // Only in the measurement job do new points join open lines and areas.
    if (GetModel()->GetDatabase() == MeasJob())
        SetFunctionKey(KEY_F4, isOpen() ? CLOSE_KEY_TOK : OPEN_KEY_TOK);
    if (GetModel()->GetSettings()->GetFunctionalityMode() == ChoicesT::FM_NoDeleting)
        HideFunctionKey(KEY_SHIFT_F4);
    else
        SetFunctionKey(KEY_SHIFT_F4, DELETE_KEY_TOK);
}

void DataManagementFeatureControllerC::OnSelection(unsigned short code, unsigned long)
{
    if (code == GUI::BaseCtrlC::NTF_ROW_MOVED)
        RefreshKeys();
}

void DataManagementFeatureControllerC::OnF2Pressed()
{
    GetModel()->SetNameForNew(GetList()->GetSearchStr());
    AddController(CTL_FEATURE, new DMFeatureNewControllerC(m_eType, GetModel()), true);
}

void DataManagementFeatureControllerC::OnF3Pressed()
{
    if (!IsTypedMarked())
        return;
    const auto feature = features().GetCurrentFeatureRef();
    const StringC kind(0, m_eType == DMF_Areas ? AREA_KIND_TOK : LINE_KIND_TOK);
    // A feature that is gone must be caught first, as the next test looks for its points. One with
    // missing points is refused with a message that names its kind.
    if (!feature.IsInDB())
        onFilterSettingsChanged();
    else if (LinesAreasManagerC::HasNonLinkedPoints(feature))
        ShowMessage(MsgDefC(MSG_NOT_EDITED_POINTS_MISSING, 0, kind));
    else
        AddController(CTL_FEATURE, new DMFeatureEditControllerC(feature, GetModel()->GetDatabase()), true);
}

// Switches the marked line or area between open and closed. Closing works in any case, while
// opening is refused when points are missing.
void DataManagementFeatureControllerC::OnF4Pressed()
{
    if (!IsTypedMarked())
        return;
    const auto feature = features().GetCurrentFeatureRef();
    auto* open = LinesAreasManagerC::Instance();
    const bool areas = m_eType == DMF_Areas;
    if (isOpen()) {
        areas ? open->CloseArea(feature) : open->CloseLine(feature);
        // The message line may still say that the line or area was opened.
        Tell(StringC());
    } else if (LinesAreasManagerC::HasNonLinkedPoints(feature)) {
        ShowMessage(
            MsgDefC(MSG_NOT_OPENED_POINTS_MISSING, 0, StringC(0, areas ? AREA_KIND_TOK : LINE_KIND_TOK)));
        // Nothing has changed, so neither the keys nor the titles need renewing.
        return;
    } else {
        areas ? open->OpenArea(feature) : open->OpenLine(feature);
        // The survey still shows the code that has closed it, and the next point would join with that.
        Tell(CodeToChoose(feature));
    }
    RefreshKeys();
    // Makes the tabbed controller write the titles again, which show the number of open lines and
    // areas.
    GetSubject()->Notify(NC_ON_USE_PRESSED, 0);
}

// Refreshes the list after the page for a new or edited feature has closed, however it was left,
// and selects what was stored. The message at the end is for features that are new and already
// have a last point in the measurement job; one without points gets none.
void DataManagementFeatureControllerC::OnActiveControllerClosed(long id, long code)
{
    if (id != CTL_FEATURE) {
        DataManagementPageC::OnActiveControllerClosed(id, code);
        return;
    }
    // Only CONT yields a feature. Reference and name are fetched before the child is destroyed,
    // because its controller holds them.
    const ODM::DbFeatureRefC stored =
        code == EC_KEY_CONT ? static_cast<DMFeatureControllerC*>(GetController(id))->GetFeatureRef()
                            : ODM::DbFeatureRefC();
    const StringC name = stored.IsNull() ? StringC() : stored->GetFeatureId();
    DestroyController(id);
    onFilterSettingsChanged();
    features().Search(name);
    RefreshKeys();
    GetSubject()->Notify(NC_ON_CHILD_CONTROLLER_CLOSED, 0);
    // Whoever lays an outline through stored points may take it for finished.
    if (std::ranges::count(LinesAreasManagerC::Instance()->GetNew(), stored) &&
        !LinesAreasManagerC::GetLastPoint(stored, MeasJob()).IsNull())
        Tell(StringC().Format(StringC(0, STILL_OPEN_TOK), name));
}

void DataManagementFeatureControllerC::OnSHF4Pressed()
{
    // The deletion is not even tried if the typed id is not marked, and only a completed one
    // refreshes the list.
    if (IsTypedMarked() &&
        DBCommonFunctionsC::DeleteLineArea(GetModel()->GetDatabase(), features().GetCurrentFeatureRef()) ==
            DBCommonFunctionsC::OD_Deleted) {
        onFilterSettingsChanged();
        GetSubject()->Notify(NC_ON_CHILD_CONTROLLER_CLOSED, 0);
    }
}

// Reacts when a line or area was stored elsewhere: refreshes the list and selects it. Notices for
// the other type are ignored.
void DataManagementFeatureControllerC::OnDataManagementNotify(unsigned short code, unsigned long)
{
    using NotifyC = DataManagementNotifyC;
    const auto ownCode = m_eType == DMF_Lines ? NotifyC::NC_UPDATE_LINE_LIST : NotifyC::NC_UPDATE_AREA_LIST;
    // Relies on the ITR code having the value right after the plain one, for lines as for areas.
    if (code != ownCode && code != ownCode + 1)
        return;
    // Asks with ownCode because the notifier gives no id for the ITR code. Clearing the id keeps a
    // later notice from selecting the same feature again.
    const StringC id = NotifyC::Instance()->GetUniqueIdToSelect(ownCode, true);
    onFilterSettingsChanged();
    features().Search(id);
    GetSubject()->Notify(NC_ON_CHILD_CONTROLLER_CLOSED, 0);
}

}  // namespace FWK
