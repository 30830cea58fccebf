/*
 * Shows satellites in tables for each system, with a sky plot and an almanac page that exist only
 * in the view of the rover. All pages read one model, which a timer reloads; only the active page
 * is redrawn then, and the others catch up when their tab is opened. F3 switches the tables
 * between rover and reference. The rover pages change owner with it: the tabbed dialog holds them
 * while they are shown, m_aRoverPages while they are not.
 */
#include "Status/FWK_GpsStatusTabbed.h"

#include "Status/FWK_GpsSatStatus.h"
#include "Status/FWK_GpsSkyplot.h"
#include "TrackedSystems.h"

#include "Framework/FWK_ApplicationCommand.h"
#include "Framework/FWK_CommandIds.h"

#include "Tokens/Status.h"

namespace FWK {

namespace {

// One second, converted from milliseconds to timer ticks.
constexpr unsigned long PERIOD = 1000 / GUI::lMS_PER_TICK;

// Runs parallel to m_aRoverPages: the tab at an index belongs to the page at the same index.
constexpr unsigned short ROVER_TABS[] = {SKY_PLOT_TAB_TOK, ALMANAC_TAB_TOK};

const ControllerCommandFactoryC<GPSSatelliteControllerC, CMD_STATUS_SATELLITES, 1, SATELLITES_TITLE_TOK,
                                SATELLITES_TITLE_TOK>
    s_command;

}  // namespace

// Almanacs

AlmanacPageDialogC::AlmanacPageDialogC(GPSSatModelC* model) : StatusPageC(SATELLITES_TITLE_TOK)
{
    SetModel(model);
    constexpr short VALUES_LEFT = 150;
    SetColonPosLong(VALUES_LEFT);
    constexpr unsigned short LABELS[] = {GPS_ALMANAC_TOK, GLONASS_ALMANAC_TOK, GALILEO_ALMANAC_TOK};
    const TrackedSystemsT tracked = ReadTrackedSystems();
    // The index into LABELS is also the number of the system, so the order of the labels matters.
    for (std::uint8_t system = 0; system < std::size(LABELS); ++system) {
        if (!tracked.has(system))
            continue;
        auto* const almanac = AddLine(LABELS[system]);
        m_vSystems.push_back({system, almanac, AddLine(SATELLITES_USED_VISIBLE_TOK)});
        InsertEmptyLineHalf();
    }
}

void AlmanacPageDialogC::RefreshControls()
{
    const auto& model = static_cast<const GPSSatModelC&>(*GetModel());
    const CSC::SatelliteStatusT& status = model.GetStatus();
    for (const SystemT& each : m_vSystems) {
        // One bit per system: with flags 5 (binary 101) systems 0 and 2 have an almanac, and
        // system 1 shows a dash.
        const bool isThere = status.almanacFlags >> each.system & 1;
        const BSS::TIM::ModJulC time(status.almanacTimes[each.system]);
        ShowText(each.almanac, isThere ? GUI::EditDateCtrlC::Date2String(time.getDays()) : StringC(L"-"));
        std::uint8_t visible = 0;
        std::uint8_t used = 0;
        model.GetSatInfo(each.system, visible, used);
        ShowText(each.satellites, StringC().Format("%d/%d", used, visible));
    }
}

// Controller

GPSSatelliteControllerC::GPSSatelliteControllerC()
{
    SetModel(new GPSSatModelC);
    const TrackedSystemsT tracked = ReadTrackedSystems();
    AddTable(new GpsSatStatusTableDialogC(&Model()), GPS_TAB_TOK);
    if (tracked.glonass)
        AddTable(new GloSatStatusTableDialogC(&Model()), GLONASS_TAB_TOK);
    if (tracked.galileo)
        AddTable(new GalSatStatusTableDialogC(&Model()), GALILEO_TAB_TOK);
    m_aRoverPages = {std::make_unique<SkyplotC>(&Model()), std::make_unique<AlmanacPageDialogC>(&Model())};
    AddRoverPages();
    GetTabbedDialog()->SetCaptionTok(STATUS_CAPTION_TOK);
    GetTabbedDialog()->SetHelpTok(SATELLITES_HELP_TOK);
    SetFunctionKey(KEY_F1, CONT_TOK);
    ShowView();
}

GPSSatelliteControllerC::~GPSSatelliteControllerC() = default;

void GPSSatelliteControllerC::AddTable(SatStatusTableDialogC* table, unsigned short tab)
{
    // The list lets F3 reach the tables later, and its size is the tab index of the first rover
    // page.
    m_vTables.push_back(table);
    GetTabbedDialog()->AddPage(table, tab);
}

// Hands the pages to the dialog and leaves the slots of m_aRoverPages empty, so it must not run
// again before OnF3Pressed has refilled them.
void GPSSatelliteControllerC::AddRoverPages()
{
    for (std::size_t i = 0; i < m_aRoverPages.size(); ++i)
        GetTabbedDialog()->AddPage(m_aRoverPages[i].release(), ROVER_TABS[i]);
}

void GPSSatelliteControllerC::ShowView()
{
    const StringC title(0, SATELLITES_TITLE_TOK);
    if (!Model().HasReference()) {
        SetTitleStr(title);
        return;
    }
    // The key names the view it switches to, while the title names the current one.
    SetFunctionKey(KEY_F3, m_bRover ? REFERENCE_KEY_TOK : ROVER_KEY_TOK);
    SetTitleStr(title + L" : " + StringC(0, m_bRover ? ROVER_TOK : Model().GetReferenceTok()));
}

void GPSSatelliteControllerC::OnControllerActivated()
{
    m_oSensor.ActivateStatusMode();
    // Fills the model before the timer runs, so that there is data ahead of the first tick.
    LoadSatInfo();
    TabbedControllerC::OnControllerActivated();
    SetTimer(PERIOD, PERIOD);
}

void GPSSatelliteControllerC::OnControllerClosed(long)
{
    KillTimer();
    m_oSensor.Deactivate();
}

bool GPSSatelliteControllerC::LoadSatInfo() { return Model().Load(); }

void GPSSatelliteControllerC::OnTimer()
{
    // When loading fails the page keeps what it last showed.
    if (LoadSatInfo())
        GetTabbedDialog()->GetActivePageDialog()->RefreshControls();
}

void GPSSatelliteControllerC::OnTabChange(unsigned char newPage, unsigned char)
{
    GetTabbedDialog()->GetDialogAtTabIndex(newPage)->RefreshControls();
}

void GPSSatelliteControllerC::OnF3Pressed()
{
    if (!Model().HasReference())
        return;
    m_bRover = !m_bRover;
    for (SatStatusTableDialogC* table : m_vTables) {
        table->ShowRoverData(m_bRover);
        table->RefreshControls();
    }
    if (m_bRover) {
        AddRoverPages();
    } else {
        const int tables = static_cast<int>(m_vTables.size());
        // Goes backwards so that the remaining indices stay valid: with three tables the rover
        // pages are at 3 and 4, and 4 is removed first. The slot owns the page again until
        // AddRoverPages passes it on.
        for (std::size_t i = m_aRoverPages.size(); i-- > 0;)
            m_aRoverPages[i].reset(GetTabbedDialog()->RemovePage(tables + static_cast<int>(i)));
    }
    ShowView();
}

}  // namespace FWK
