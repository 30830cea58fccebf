#include "Survey/FWK_AutoPntsConfig.h"

#include "Framework/FWK_MessageIds.h"
#include "Framework/FWK_Messages.h"
#include "Settings/FWK_SettingsPage.h"
#include "Survey/FWK_EditAutoMask.h"

#include "CCF_Configurator.h"
#include "CMN_Accessor.h"
#include "CPI_Properties.h"
#include "CPI_Results.h"
#include "GUI_Application.h"
#include "GUI_Desktop.h"
#include "Tokens/Survey.h"

namespace FWK {

using ModelC = AutoPntsConfigModelC;
using SettingsT = ModelC::SettingsT;

namespace {

constexpr long DLG_MAIN = 1;
constexpr unsigned long MESSAGE_SECONDS = 4;

/** Seconds have a hundred of these. */
constexpr std::uint32_t INTERVAL_UNIT = 10;
/** The application stores no more than one point a second. */
constexpr std::uint32_t SHORTEST_OF_APPLICATION = 1000;

constexpr ChoiceT CONDITIONS[] = {{LOG_BY_TIME_TOK, ModelC::ALC_Time},
                                  {LOG_BY_DISTANCE_TOK, ModelC::ALC_Distance},
                                  {LOG_BY_HEIGHT_TOK, ModelC::ALC_Height},
                                  {LOG_BY_BOTH_TOK, ModelC::ALC_DistanceOrHeight},
                                  {LOG_BY_STOP_AND_GO_TOK, ModelC::ALC_StopAndGo},
                                  {LOG_ON_REQUEST_TOK, ModelC::ALC_OnRequest}};
constexpr ChoiceT CONDITIONS_OF_SMALL_INSTRUMENTS[] = {{LOG_BY_TIME_TOK, ModelC::ALC_Time},
                                                       {LOG_BY_DISTANCE_TOK, ModelC::ALC_Distance},
                                                       {LOG_BY_STOP_AND_GO_TOK, ModelC::ALC_StopAndGo}};
constexpr ChoiceT INTERVALS[] = {{INTERVAL_005_TOK, 5},   {INTERVAL_01_TOK, 10},   {INTERVAL_02_TOK, 20},
                                 {INTERVAL_05_TOK, 50},   {INTERVAL_1_TOK, 100},   {INTERVAL_2_TOK, 200},
                                 {INTERVAL_3_TOK, 300},   {INTERVAL_4_TOK, 400},   {INTERVAL_5_TOK, 500},
                                 {INTERVAL_6_TOK, 600},   {INTERVAL_10_TOK, 1000}, {INTERVAL_15_TOK, 1500},
                                 {INTERVAL_20_TOK, 2000}, {INTERVAL_30_TOK, 3000}, {INTERVAL_60_TOK, 6000}};
constexpr std::size_t FAST_INTERVALS = 4;
constexpr ChoiceT STORES[] = {{STORE_IN_JOB_TOK, ModelC::BY_APPLICATION},
                              {STORE_IN_RECEIVER_TOK, ModelC::BY_RECEIVER}};
constexpr ChoiceT STARTS[] = {{START_BY_ITSELF_TOK, ModelC::STARTS_BY_ITSELF},
                              {START_BY_HAND_TOK, ModelC::STARTS_BY_HAND}};
constexpr ChoiceT YES_NO[] = {{YES_CHOICE_TOK, true}, {NO_CHOICE_TOK, false}};
constexpr ChoiceT BEEPS[] = {{BEEP_POINT_STORED_TOK, ModelC::BB_PointStored},
                             {BEEP_QUALITY_TOK, ModelC::BB_QualityExceeded},
                             {LOG_NEVER_TOK, ModelC::BB_Never}};
/** Without a limit for the quality. */
constexpr ChoiceT BEEPS_FOR_POINTS[] = {BEEPS[0], BEEPS[2]};

bool IsSmallInstrument() { return CPI::HasProperty(CPI::PROP_REDUCED_GNSS); }

ChoicesT OfferedIntervals()
{
    constexpr unsigned long FAST = 200;
    const auto* const sensor = CMN::CommonSystemAccessorC::getCommonConfigurator()->getSensorTypeProperties();
    const bool isSlow = IsSmallInstrument() && sensor->getFixedPosUpdateRate() > FAST;
    return ChoicesT(INTERVALS).subspan(isSlow ? FAST_INTERVALS : 0);
}

/** The settings while they are edited. */
struct EditedC : GUI::ModelC {
    SettingsT m_oSettings;
};

class AutoPointsPageC : public SettingsPageC<EditedC> {
public:
    explicit AutoPointsPageC(AutoPntsConfigModelC* model);

    void RefreshControls() override;
    void UpdateData() override;
    GUI::InputValidationC::ResultT ValidateInput(GUI::BaseCtrlC*& bad) override;
    void OnF3Pressed() override;

private:
    void addConditions();
    void addQuality();
    static int chosen(const GUI::ComboLineCtrlC* line)
    {
        return line->GetComboBoxInputCtrl()->GetSelectedId();
    }
    void ShowStates() override;

    AutoPntsConfigModelC* m_poConfig;
    const UTL::RefPtrC<EditedC> m_spEdited{&model()};

    /** Null on small instruments, which always offer such points. */
    GUI::ComboLineCtrlC* m_poAvailable = nullptr;
    GUI::ComboLineCtrlC* m_poCondition = nullptr;
    GUI::ComboLineCtrlC* m_poInterval = nullptr;
    GUI::ComboLineCtrlC* m_poDistance = nullptr;
    GUI::ComboLineCtrlC* m_poHeight = nullptr;
    GUI::ComboLineCtrlC* m_poStandingWithin = nullptr;
    GUI::ComboLineCtrlC* m_poStandingFor = nullptr;
    GUI::ComboLineCtrlC* m_poStore = nullptr;
    GUI::ComboLineCtrlC* m_poStart = nullptr;
    GUI::ComboLineCtrlC* m_poMonitor = nullptr;
    GUI::ComboLineCtrlC* m_poLimit = nullptr;
    GUI::ComboLineCtrlC* m_poBeep = nullptr;
};

AutoPointsPageC::AutoPointsPageC(AutoPntsConfigModelC* model) : SettingsPageC(new EditedC), m_poConfig(model)
{
    SettingsT& settings = this->model().m_oSettings;
    SetCaptionTok(SURVEY_CAPTION_TOK);
    SetColonPosLong(140);
    if (!IsSmallInstrument())
        m_poAvailable = AddChoice(LOG_AUTO_POINTS_TOK, YES_NO, settings.available);
    addConditions();
    m_poStore = AddChoice(STORE_POINTS_IN_TOK, STORES, settings.storeKind);
    if (!IsSmallInstrument())
        m_poStart = AddChoice(START_LOGGING_TOK, STARTS, settings.autoStart);
    addQuality();
    SetFunctionKey(KEY_F3, MASK_KEY_TOK, this);
}

void AutoPointsPageC::addConditions()
{
    SettingsT& settings = model().m_oSettings;
    m_poCondition =
        AddChoice(LOG_BY_TOK, IsSmallInstrument() ? ChoicesT(CONDITIONS_OF_SMALL_INSTRUMENTS) : CONDITIONS,
                  settings.condition);
    m_poInterval = AddChoice(
        LOG_EVERY_TOK, OfferedIntervals(),
        [](const EditedC& edited) { return edited.m_oSettings.time / INTERVAL_UNIT; },
        [](EditedC& edited, std::uint32_t interval) { edited.m_oSettings.time = interval * INTERVAL_UNIT; });
    m_poDistance = AddNumber(GUI::IC_Distance, LOG_DISTANCE_TOK, 0.1, 10'000, settings.distance);
    m_poHeight = AddNumber(GUI::IC_Distance, LOG_HEIGHT_TOK, 0.1, 10'000, settings.height);
    m_poStandingWithin =
        AddNumber(GUI::IC_Distance, STANDING_WITHIN_TOK, 0.001, 10, settings.stationaryLimit);
    m_poStandingFor = AddNumber(GUI::IC_Value, STANDING_FOR_TOK, 1, 600, settings.stationaryTime, 1000);
    m_poStandingFor->GetValueInputCtrl()->SetGenericUnit(L"sec");
    m_poStandingFor->GetValueInputCtrl()->SetDecimalPlaces(0);
}

void AutoPointsPageC::addQuality()
{
    SettingsT& settings = model().m_oSettings;
    m_poMonitor = AddChoice(MONITOR_QUALITY_TOK, YES_NO, settings.monitorCQ);
    m_poLimit = AddNumber(GUI::IC_Distance, QUALITY_LIMIT_TOK, 0.005, 100, settings.cqLimit);
    m_poBeep = AddChoice(BEEP_WHEN_TOK, BEEPS, settings.beep);
}

void AutoPointsPageC::RefreshControls()
{
    model().m_oSettings = m_poConfig->GetSettings();
    SettingsPageC::RefreshControls();
}

void AutoPointsPageC::UpdateData()
{
    SettingsPageC::UpdateData();
    m_poConfig->SetSettings(model().m_oSettings);
}

void AutoPointsPageC::ShowStates()
{
    const bool isUsed = !m_poAvailable || chosen(m_poAvailable);
    const int condition = chosen(m_poCondition);
    const bool isMonitored = chosen(m_poMonitor);
    m_poInterval->SetInvisible(condition != ModelC::ALC_Time);
    m_poDistance->SetInvisible(condition != ModelC::ALC_Distance &&
                               condition != ModelC::ALC_DistanceOrHeight);
    m_poHeight->SetInvisible(condition != ModelC::ALC_Height && condition != ModelC::ALC_DistanceOrHeight);
    m_poStandingWithin->SetInvisible(condition != ModelC::ALC_StopAndGo);
    m_poStandingFor->SetInvisible(condition != ModelC::ALC_StopAndGo);

    const int beep = chosen(m_poBeep);
    FillChoice(*m_poBeep->GetComboBoxInputCtrl(), isMonitored ? ChoicesT(BEEPS) : BEEPS_FOR_POINTS);
    if (!m_poBeep->GetComboBoxInputCtrl()->SetSelectedId(static_cast<short>(beep)))
        m_poBeep->GetComboBoxInputCtrl()->SetSelectedId(ModelC::BB_Never);
    for (GUI::ComboLineCtrlC* const line :
         {m_poCondition, m_poInterval, m_poDistance, m_poHeight, m_poStandingWithin, m_poStandingFor,
          m_poStore, m_poStart, m_poMonitor, m_poLimit, m_poBeep})
        if (line)
            line->SetCtrlState(StateIf(isUsed && (line != m_poLimit || isMonitored)));
    isUsed ? EnableFunctionKey(KEY_F3) : DisableFunctionKey(KEY_F3);
}

GUI::InputValidationC::ResultT AutoPointsPageC::ValidateInput(GUI::BaseCtrlC*& bad)
{
    const auto result = SettingsPageC::ValidateInput(bad);
    const bool isTooFast = !m_poInterval->IsInvisible() &&
                           m_poInterval->GetCtrlState() == GUI::BaseCtrlC::CS_ReadWrite &&
                           chosen(m_poStore) == ModelC::BY_APPLICATION &&
                           chosen(m_poInterval) * INTERVAL_UNIT < SHORTEST_OF_APPLICATION;
    if (result != GUI::InputValidationC::RES_Valid || !isTooFast)
        return result;
    ShowMessage(MsgDefC(MSG_TIME_TOO_SHORT));
    bad = m_poInterval;
    return GUI::InputValidationC::RES_Invalid;
}

void AutoPointsPageC::OnF3Pressed()
{
    auto* const application = new GUI::SingleControllerAppC;
    application->SetController(new EditAutoMaskControllerC(GUI::SP_GPS));
    GUI::AppMgntC::SetActiveApp(application);
}

}  // namespace

// The settings

void AutoPntsConfigModelC::LoadConfigData()
{
    SettingsT settings;
    if (settings.get(GetConfigSetProxy()) != RC_OK)
        settings.setDefault();
    applyInstrument(settings);
    SetSettings(settings);
}

bool AutoPntsConfigModelC::StoreConfigData()
{
    return m_oSettings.activate(GetConfigSetProxy(), true) == RC_OK;
}

void AutoPntsConfigModelC::applyInstrument(SettingsT& settings)
{
    if (IsSmallInstrument()) {
        settings.available = true;
        settings.autoStart = STARTS_BY_HAND;
        settings.monitorCQ = true;
        settings.beep = BB_PointStored;
    }
}

void AutoPntsConfigModelC::SetSettings(const SettingsT& settings)
{
    const SettingsT before = std::exchange(m_oSettings, settings);
    const auto tell = [&](auto SettingsT::*setting, NotificationT change) {
        if (before.*setting != settings.*setting)
            m_oSubject.Notify(change);
    };
    tell(&SettingsT::available, NC_ON_AUTO_LOG_AVAILABLE_CHANGED);
    tell(&SettingsT::storeKind, NC_ON_AUTO_LOG_STORE_KIND_CHANGED);
    tell(&SettingsT::condition, NC_ON_AUTO_LOG_CONDITION_CHANGED);
    tell(&SettingsT::autoStart, NC_ON_AUTO_LOG_AUTO_START_CHANGED);
}

// The page

AutoPntsConfigPageControllerC::AutoPntsConfigPageControllerC(AutoPntsConfigModelC* model)
{
    SetModel(model);
    model->LoadConfigData();
    AddDialog(DLG_MAIN, new AutoPointsPageC(model), true);
}

void AutoPntsConfigPageControllerC::OnControllerClosed(long code)
{
    if (code == EC_KEY_CONT) {
        GetDialog(DLG_MAIN)->UpdateData();
        if (!static_cast<AutoPntsConfigModelC&>(*GetModel()).StoreConfigData())
            GUI::DesktopC::Instance()->MessageShow(SET_CONFIG_FAILED_TOK, 0, MESSAGE_SECONDS);
    }
    ControllerC::OnControllerClosed(code);
}

}  // namespace FWK
