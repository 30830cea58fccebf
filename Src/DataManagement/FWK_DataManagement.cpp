/*
 * Puts the lists of points, lines and areas and a map of a job side by side as tabs, and wraps
 * them in an application. All list pages work on one model, which the constructor fills with job,
 * lists and settings before it adds them. Pages report changes through their subjects, and
 * OnPageEvent passes a new filter on to the pages concerned and renews the titles. m_vPages holds
 * the list pages in the order of their tabs and the map comes behind them, so an index equal to
 * its size means the map. F1 stores which page was open, and the next start selects it again.
 */
#include "DataManagement/FWK_DataManagement.h"

#include "Points/FWK_DMRecords.h"

#include "Framework/FWK_ApplicationCommand.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_ControllerFactory.h"
#include "Framework/FWK_ControllerIds.h"
#include "Framework/FWK_MemorySpace.h"
#include "Jobs/FWK_MemoryDevices.h"
#include "Settings/FWK_Form.h"

#include "CPI_Properties.h"
#include "Tokens/DataManagement.h"

namespace FWK {

namespace {

using PageViewT = DMSettingsC::PageViewT;

/** Bytes that changes of a job may need. */
constexpr unsigned long SPACE_NEEDED = 33000;

const ApplicationCommandFactoryC<DataManagementAppC, CMD_DATA_MANAGEMENT, 0, DATA_MANAGEMENT_LIST_TOK,
                                 DATA_MANAGEMENT_MENU_TOK, 0, DataManagementExecTesterC>
    s_dataManagement;

// While vertices are chosen the title asks for a point, whatever the job is. Otherwise it names
// the job, or says that there is none.
StringC TitleOf(DataManagementModelC& data)
{
    if (data.GetSettings()->GetFunctionalityMode() == FilterChoicesC::FM_Vertices)
        return StringC(0, CHOOSE_POINT_TOK);
    const ODM::DbDatabaseC* const job = data.GetDatabase();
    const auto* record = job ? job->GetJobObject() : nullptr;
    return record ? Named(DATA_OF_JOB_TOK, record->GetName()) : StringC(0, NO_JOB_TOK);
}

}  // namespace

// m_oSystem gets a job only if neither lists nor settings are given. With any of them it gets
// null, even when a database is passed.
DataManagementControllerC::DataManagementControllerC(ODM::DbDatabaseC* database, PointListIteratorC* points,
                                                     LineListIteratorC* lines, AreaListIteratorC* areas,
                                                     const DMSettingsC* settings, bool inComboBox)
    : m_oSystem(points || lines || areas || settings ? nullptr
                : database                           ? database
                                                     : MeasJob()),
      m_oPageObserver(this, &DataManagementControllerC::OnPageEvent),
      m_oOthersClosed(this, &DataManagementControllerC::OnOtherClosed)
{
    SetInComboBoxMode(inComboBox);
    auto* model = new DataManagementModelC;
    SetModel(model);
    // Job, lists and settings must be in the model before addPages, which decides by them which
    // pages to make and hands them on to the pages.
    model->SetDatabase(database ? database : m_oJob.Open(JobHelperC::JUT_MeasJob));
    model->SetPointListIterator(points);
    model->SetLineListIterator(lines);
    model->SetAreaListIterator(areas);
    if (settings)
        model->SetSettings(*settings);
    SetFunctionKey(KEY_F1, CONT_TOK);
    addPages();
    m_oOthersClosed.Attach(GUI::AppMgntC::GetAppCloseSubject());
}

void DataManagementControllerC::addPages()
{
    DataManagementModelC* model = GetModel();
    const int pages = pagesToShow();
    // The filter opens with pages for the same lists.
    model->GetSettings()->SetPageView(DMSettingsC::PageViewT(pages));
    if (pages & DMSettingsC::PV_Points)
        addPage(DMSettingsC::PV_Points, new DataManagementPointControllerC(model), POINTS_TAB_TOK);
    if (pages & DMSettingsC::PV_Lines)
        addPage(DMSettingsC::PV_Lines, new DataManagementFeatureControllerC(DMF_Lines, model), LINES_TAB_TOK);
    if (pages & DMSettingsC::PV_Areas)
        addPage(DMSettingsC::PV_Areas, new DataManagementFeatureControllerC(DMF_Areas, model), AREAS_TAB_TOK);
    // The map needs a job, so without one it is left out even if its bit is set.
    if (pages & DMSettingsC::PV_Map && model->GetDatabase())
        addMap();
    ShowTitles();
    DMConfigSetC record;
    record.LoadConfig();
    const auto last = std::ranges::find(m_vPages, PageViewT(record.GetLastPage()), &PageT::view);
    const bool map = m_poMap && record.GetLastPage() == DMSettingsC::PV_Map;
    // A stored page that is not shown now gives page 0. The map is never found in m_vPages, so
    // last is the end then, and its distance from the beginning is the index of the map: 3 behind
    // three lists.
    SelectPage(last == m_vPages.end() && !map ? 0 : int(last - m_vPages.begin()));
}

// Has to follow the list pages, since ShowTitles and GetLastActivePage expect the map at the index
// behind them. It stays out of m_vPages because it has no table to refresh.
void DataManagementControllerC::addMap()
{
    auto* const page = ControllerFactoryContainerC::Instance()->CreateController(CTL_MAP_OF_DATA, 0, this);
    m_poMap = dynamic_cast<DataManagementMapI*>(page);
    AddPage(page, 0, T_DM_MAP_TOK);
    m_oPageObserver.Attach(m_poMap->GetSubject());
}

// Without given lists every page is a candidate, otherwise just those whose list was given. The
// properties of the instrument take away more, and the page view of the settings has the last
// word.
int DataManagementControllerC::pagesToShow() const
{
    const DataManagementModelC& model = *GetModel();
    const bool listsGiven =
        model.GetPointListIterator() || model.GetLineListIterator() || model.GetAreaListIterator();
    int pages = 0;
    if (!listsGiven || model.GetPointListIterator())
        pages |= DMSettingsC::PV_Points;
    if ((!listsGiven || model.GetLineListIterator()) && CPI::HasProperty(CPI::PROP_LINES_PAGE))
        pages |= DMSettingsC::PV_Lines;
    if ((!listsGiven || model.GetAreaListIterator()) && CPI::HasProperty(CPI::PROP_AREAS_PAGE))
        pages |= DMSettingsC::PV_Areas;
    const bool choosing = GetModel()->GetSettings()->GetFunctionalityMode() == FilterChoicesC::FM_Chooser;
    // With given lists the map depends on the point list instead of the property. Given points
    // alone lead to points and map, given lines alone to the lines page without a map.
    if (!choosing &&
        (listsGiven ? model.GetPointListIterator() != nullptr : CPI::HasProperty(CPI::PROP_MAP_PAGES)))
        pages |= DMSettingsC::PV_Map;
    return pages & GetModel()->GetSettings()->GetPageView();
}

// Tab and entry in m_vPages are added together, so that an index means the same page in both.
void DataManagementControllerC::addPage(PageViewT view, DataManagementPageC* page, unsigned short token)
{
    AddPage(page, 0, token);
    m_oPageObserver.Attach(page->GetSubject());
    m_vPages.push_back({view, page});
}

// Run after each event, because the tab texts contain the filter mark and the number of open lines
// or areas.
void DataManagementControllerC::ShowTitles()
{
    SetTitleStr(TitleOf(*GetModel()));
    for (size_t i = 0; i < m_vPages.size(); ++i)
        SetTabStr(int(i), m_vPages[i].page->GetPageTitle());
    if (m_poMap)
        SetTabStr(int(m_vPages.size()), StringC(0, T_DM_MAP_TOK) + m_poMap->GetFilterMark());
}

void DataManagementControllerC::OnTabChange(unsigned char newPage, unsigned char oldPage)
{
    ShowTitles();
    // What is selected on the map is also selected in the lists.
    if (isMap(oldPage))
        m_poMap->MoveLists();
    TabbedControllerC::OnTabChange(newPage, oldPage);
}

// For a change of filter, data is a set of page bits: PV_All reaches all list pages, PV_Lines just
// that one. Any other code only renews the titles.
void DataManagementControllerC::OnPageEvent(unsigned short code, unsigned long data)
{
    if (code == DataManagementPageC::NC_ON_FILTERSETTINGS_CHANGED) {
        for (const PageT& page : m_vPages)
            if (data & page.view)
                page.page->onFilterSettingsChanged();
    }
    ShowTitles();
}

// Another application may have changed points or lines of the job, so the lists are read again
// when one closes.
void DataManagementControllerC::OnOtherClosed(unsigned short, unsigned long)
{
    for (const PageT& page : m_vPages)
        page.page->Follow();
    ShowTitles();
}

// The cast turns a negative index into a huge one, which then counts as lying behind the lists.
PageViewT DataManagementControllerC::GetLastActivePage() const
{
    const auto active = static_cast<size_t>(GetActivePage());
    return active < m_vPages.size() ? m_vPages[active].view
           : m_poMap                ? DMSettingsC::PV_Map
                                    : DMSettingsC::PV_None;
}

// Gives null for the map and for pages that are not shown.
GUI::TableDialogC* DataManagementControllerC::GetTableDialog(PageViewT page) const
{
    const auto found = std::ranges::find(m_vPages, page, &PageT::view);
    return found == m_vPages.end() ? nullptr : found->page->GetTableDialog();
}

// Ends data management unless the user is choosing and the marked entry does not match what was
// typed. Then IsTypedMarked has shown a message and the page stays open.
void DataManagementControllerC::OnF1Pressed()
{
    if (GetLastActivePage() == DMSettingsC::PV_Map)
        m_poMap->MoveLists();
    else if (const auto* const page = m_vPages[GetActivePage()].page;
             !page->IsForEditing() && !page->IsTypedMarked())
        return;
    // Must come after MoveLists, so that a point selected on the map is the one handed over.
    if (auto* points = GetModel()->GetPointListIterator())
        GetModel()->SetSelectedPoint(points->GetUniqueStr());
    DMConfigSetC record;
    // Loading first keeps the other values of the record when it is saved with the new page.
    record.LoadConfig();
    record.SetLastPage(GetLastActivePage());
    record.SaveConfig();
    Close(EC_KEY_CONT, true);
}

DataManagementAppC::DataManagementAppC(ODM::DbDatabaseC* database)
{
    SetCaptionTok(DATA_MANAGEMENT_CAPTION_TOK);
    SetType(CMD_DATA_MANAGEMENT);
    AddController(1, new DataManagementControllerC(database), true);
}

void DataManagementAppC::OnActiveControllerClosed(long, long code) { Close(code, true); }

// The application that was open before may have put its own caption there.
void DataManagementAppC::OnPreviousAppClosed(long) { SetCaptionTok(DATA_MANAGEMENT_CAPTION_TOK); }

// Only a missing memory card or the base class keeps data management from starting.
bool DataManagementExecTesterC::CanExecute() const
{
    if (!IsMemoryCardAvailable())
        return false;
    const auto device = AppSystemInfoC::Instance()->GetMeasJobDevice();
    // Only a warning: without free space, points can still be looked at and deleted.
    if (!MessagesDisabled() && AppSystemInfoC::GetFreeSpaceOnDevice(device) < SPACE_NEEDED)
        WarnOfSpace(NumberOf(device), NOTHING_FREE);
    return DefaultExecuteTesterC::CanExecute();
}

}  // namespace FWK
