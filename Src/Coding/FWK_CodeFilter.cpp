/*
 * A table in which the codes of one kind, or of all kinds, are switched on and off. The switches
 * live in the model while the page is open; the table reads them for its second column, and only
 * F1 stores them. The pages for groups and sorting are opened from here, and the list is read
 * again when either closes.
 */
#include "Coding/FWK_CodeFilter.h"

#include "Framework/FWK_ListPage.h"

#include "Coding/FWK_CodeGroups.h"
#include "Coding/FWK_CodesCtrl.h"
#include "Coding/FWK_CodesSort.h"
#include "Framework/FWK_ControllerFactory.h"
#include "Framework/FWK_ControllerIds.h"
#include "Framework/FWK_ListView.h"
#include "Framework/FWK_Messages.h"
#include "Jobs/FWK_AppSystemInfo.h"

#include "GUI_Desktop.h"
#include "Tokens/Coding.h"

namespace FWK {

namespace {

using ODM::DbCodeDescriptorC;

constexpr long CTL_CODE_GROUPS = 1;
constexpr long CTL_SORT = 2;

enum ColumnT { COL_Code = 0, COL_On = 1 };

const ControllerFactoryC<CodeFilterControllerC, CTL_CODE_FILTER> s_codeFilter;

struct FilterKindT {
    CodesIteratorConfigSetC::IntendedUseFilterT codes;
    unsigned short title;
};
/** By CodeFilterControllerC::KindT. */
constexpr FilterKindT KINDS[] = {
    {CodesIteratorConfigSetC::IUF_FreeCodes, FREE_CODE_FILTER_TITLE_TOK},
    {CodesIteratorConfigSetC::IUF_PointCodes, POINT_CODE_FILTER_TITLE_TOK},
    {CodesIteratorConfigSetC::IUF_LineCodes, LINE_CODE_FILTER_TITLE_TOK},
    {CodesIteratorConfigSetC::IUF_AreaCodes, AREA_CODE_FILTER_TITLE_TOK},
};
constexpr FilterKindT ALL_CODES = {CodesIteratorConfigSetC::IUF_All, CODE_MANAGEMENT_TITLE_TOK};

const FilterKindT& KindOf(int kind)
{
    // The table covers kinds 0 to 3, and its order must match KindT. Any other number, such as -1
    // or 4, stands for all codes.
    return kind >= 0 && kind < std::ssize(KINDS) ? KINDS[kind] : ALL_CODES;
}

CodesIteratorConfigSetC CodesOf(int kind, ODM::DbDatabaseC* database)
{
    CodesIteratorConfigSetC config;
    config.LoadSortCriterion(database);
    config.SetActiveGroupsOnly(true);
    config.SetIntendedUseFilter(KindOf(kind).codes);
    return config;
}

}  // namespace

class CodeFilterCtrlC : public CodesCtrlC {
public:
    CodeFilterCtrlC(ODM::DbDatabaseC* database, CodesIteratorConfigSetC* config, CodeFilterModelC* model)
        : CodesCtrlC(database, config), m_poModel(model)
    {
    }

    void InitTable() override
    {
        AddColTok(CODE_TOK, 0, COL_Code);
        AddColTok(ACTIVE_TOK, 0, COL_On);
        AddView(*this, {{ListColsT::CW_AUTO, ListColsT::AL_LEFT, COL_Code},
                        {ListColsT::CW_AUTO, ListColsT::AL_LEFT, COL_On}});
    }

    bool GetRow(GUI::ListIteratorC* iterator, GUI::RowC* row) override
    {
        // Without a current code the row is refused before anything is read from it.
        const DbCodeDescriptorC* const code = static_cast<CodesIteratorC*>(iterator)->GetCurrentCode();
        return code && row->SetItemStr(COL_Code, code->GetCodeId()) &&
               row->SetItemStr(COL_On,
                               StringC(0, m_poModel->GetSwitches().IsOn(*code) ? IS_ON_TOK : IS_OFF_TOK));
    }

private:
    CodeFilterModelC* m_poModel;
};

CodeFilterControllerC::CodeFilterControllerC(ODM::DbDatabaseC* database, int kind)
{
    // From here on the parameter is the database that m_oJob returns, which may differ from the
    // one passed in, so nothing may use it earlier.
    database = m_oJob.Use(database);
    // Filled before the table is made, which gets the address of this member. The sort criterion
    // loaded later into the same member therefore reaches the table.
    m_oConfig = CodesOf(kind, database);
    auto* model = new CodeFilterModelC;
    SetModel(model);
    m_poCodes = new CodeFilterCtrlC(database, &m_oConfig, model);
    AddDialog(0, new ListPageC(*this, m_poCodes), true);
    GetDialog(0)->SetHelpTok(CODE_FILTER_HELP_TOK);
    SetTitleTok(0, KindOf(kind).title);
    SetFunctionKey(KEY_F1, CONT_TOK);
    SetFunctionKey(KEY_F4, GROUPS_KEY_TOK);
    SetFunctionKey(KEY_F5, SWITCH_KEY_TOK);
    SetFunctionKey(KEY_SHIFT_F5, SORT_KEY_TOK);
    SetFunctionKey(KEY_SHIFT_F6, QUIT_TOK);
}

void CodeFilterControllerC::OnControllerActivated()
{
    // Switches that were not stored are dropped at each activation. F6 then offers to switch all
    // codes off first.
    model().GetSwitches().Clear();
    m_poCodes->Refresh();
    offerAll(false);
    ControllerC::OnControllerActivated();
}

void CodeFilterControllerC::offerAll(bool on)
{
    // The flag tells what the next F6 will do, not how the codes stand now. It has to change
    // together with the text of the key.
    m_bOffersOn = on;
    SetFunctionKey(KEY_F6, on ? ALL_KEY_TOK : NONE_KEY_TOK);
}

void CodeFilterControllerC::OnF1Pressed()
{
    const auto codes = m_poCodes->GetCodes().GetAll();
    // At least one of the listed codes must be on. If storing fails, the page stays open and the
    // model is not marked as modified, so the user can try again.
    if (!model().GetSwitches().IsAnyOn(codes)) {
        ShowMessage(MsgDefC(MSG_NO_CODE_ON));
    } else if (model().GetSwitches().Store(codes)) {
        model().Modified();
        Close(EC_KEY_CONT);
    }
}

void CodeFilterControllerC::OnF4Pressed()
{
    AddController(CTL_CODE_GROUPS, new CodeGroupsControllerC(m_poCodes->GetDatabase()), true);
}

void CodeFilterControllerC::OnF5Pressed()
{
    if (const DbCodeDescriptorC* code = m_poCodes->GetSelectedCode())
        model().GetSwitches().Toggle(*code);
}

void CodeFilterControllerC::OnF6Pressed()
{
    const GUI::HourGlasC hourGlass;
    // Only the codes in the list are switched, so a page for line codes leaves the others alone.
    // The first F6 switches all off and the key then offers all on, whatever F5 has changed in
    // between.
    model().GetSwitches().SetAll(m_poCodes->GetCodes().GetAll(), m_bOffersOn);
    offerAll(!m_bOffersOn);
}

void CodeFilterControllerC::OnSHF5Pressed()
{
    AddController(CTL_SORT, new CodesSortControllerC(this, m_poCodes->GetDatabase()), true);
}

void CodeFilterControllerC::OnActiveControllerClosed(long id, long)
{
    // Loaded before Refresh, which would otherwise read the codes in the old order. Closing the
    // groups needs the refresh too, as only codes of active groups are listed.
    if (id == CTL_SORT)
        m_oConfig.LoadSortCriterion(m_poCodes->GetDatabase());
    m_poCodes->Refresh();
    DestroyController(id);
}

}  // namespace FWK
