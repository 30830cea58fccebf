/*
 * Lets the user sort and filter the points, lines and areas of a job. DMFilterModelC reads the
 * three settings out of the job into copies, the pages edit those copies, and F1 either writes
 * them back in one change or hands the point settings to a caller that keeps its own. Settings
 * written to a job also become the saved defaults, apart from point filters that depend on its
 * records.
 */
#include "DataManagement/FWK_FilterDialog.h"

#include "DialogPage.h"
#include "FilterPages.h"

#include "Jobs/FWK_FilterAccessors.h"

#include "Framework/FWK_ApplicationCommand.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_Messages.h"
#include "Settings/FWK_Form.h"

#include "Tokens/DataManagement.h"

namespace FWK {

namespace {

/** Longer lists take a while to sort. */
constexpr unsigned long MANY_POINTS = 1500;

const ControllerCommandFactoryC<DMFilterControllerC, CMD_SORT_AND_FILTER, 1, SORT_AND_FILTER_LIST_TOK,
                                SORT_AND_FILTER_MENU_TOK>
    s_sortAndFilter;

}  // namespace

DMFilterModelC::DMFilterModelC(ODM::DbDatabaseC* job) : m_poDatabase(job)
{
    m_oPoints = DMPointFilterAccessorC(static_cast<const ODM::DbDatabaseC*>(job));
    m_oLines = DMLineFilterAccessorC(static_cast<const ODM::DbDatabaseC*>(job));
    m_oAreas = DMAreaFilterAccessorC(static_cast<const ODM::DbDatabaseC*>(job));
}

void DMFilterModelC::Store()
{
    FilterAccessorC::Change(m_poDatabase, [this](ODM::DbGenericResultC* values) {
        DMPointFilterAccessorC(values).SetFilterSettings(&m_oPoints);
        DMLineFilterAccessorC(values).SetFilterSettings(&m_oLines);
        DMAreaFilterAccessorC(values).SetFilterSettings(&m_oAreas);
    });
    DMFilterConfigSetC defaults;
    defaults.SetPointFilterSettings(m_oPoints);
    // Filters by code, radius, line or area name records of this job: new jobs begin without them.
    if (m_oPoints.GetPointFilter() >= FilterChoicesC::PF_Code)
        defaults.GetPointFilterSettings().SetPointFilter(FilterChoicesC::PF_None);
    defaults.SetLineFilterSettings(m_oLines);
    defaults.SetAreaFilterSettings(m_oAreas);
    defaults.SaveConfig();
}

// The bits in pages decide which tabs exist. Without a job, the measurement job is opened through
// m_oJob. Settings passed as ownPoints replace the point settings read from the job and are
// written again at F1, so they must outlive the controller.
DMFilterControllerC::DMFilterControllerC(ODM::DbDatabaseC* job, int pages, DMPointFilterSettingC* ownPoints)
    : m_poOwnPoints(ownPoints)
{
    auto* model = new DMFilterModelC(job ? job : m_oJob.Open(JobHelperC::JUT_MeasJob));
    SetModel(model);
    if (ownPoints)
        model->GetPointFilterSettings() = *ownPoints;
    SetTitleTok(0, SORT_AND_FILTER_TOK);
    SetFunctionKey(KEY_F1, CONT_TOK);
    // m_vePages grows in step with the tabs, so an index into it is also a tab index: with points
    // and areas only, areas has index 1.
    const auto add = [&](DMSettingsC::PageViewT page, unsigned short token, auto create) {
        if (pages & page) {
            AddPage(new DialogPageC(create()), 0, token);
            m_vePages.push_back(page);
        }
    };
    add(DMSettingsC::PV_Points, POINTS_TAB_TOK,
        [&] { return new PointFilterPageC(*model, ownPoints != nullptr); });
    add(DMSettingsC::PV_Lines, LINES_TAB_TOK, [model] { return new FeatureFilterPageC(*model, false); });
    add(DMSettingsC::PV_Areas, AREAS_TAB_TOK, [model] { return new FeatureFilterPageC(*model, true); });
}

// The page must be one of those asked for in the constructor, because its place in m_vePages is
// used as the tab index.
void DMFilterControllerC::ShowFirst(DMSettingsC::PageViewT page)
{
    m_bAboveLists = true;
    SelectPage(int(std::ranges::find(m_vePages, page) - m_vePages.begin()));
}

void DMFilterControllerC::OnF1Pressed()
{
    if (!GetModel()->GetDatabase()) {
        Close(EC_KEY_BACK);
        return;
    }
    // Storing waits until the last page has been taken over. The first page that refuses keeps the
    // dialog open and comes to the front.
    for (int i = 0; i < GetNumControllers(); ++i) {
        if (!TakeOver(*GetPageController(i)->GetActiveDialog())) {
            SelectPage(i);
            return;
        }
    }
    // Points are counted only after ShowFirst: 1500 pass without a question, 1501 ask.
    const bool many =
        m_bAboveLists && ODM::DbTechnicalPointExtentC(GetModel()->GetDatabase()).Cardinality() > MANY_POINTS;
    if (many && ShowMessage(MsgDefC(MSG_MANY_POINTS)) == GUI::MessageDialogC::MR_NO)
        return;
    if (m_poOwnPoints)
        *m_poOwnPoints = GetModel()->GetPointFilterSettings();
    else
        GetModel()->Store();
    GetModel()->Modified();
    Close(EC_KEY_CONT);
}

}  // namespace FWK
