#include "Configure/FWK_ConfigLogging.h"

#include "Framework/FWK_ApplicationCommand.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_ControllerFactory.h"
#include "Framework/FWK_ControllerIds.h"
#include "Framework/FWK_Messages.h"
#include "Settings/FWK_ConfigWizardCmd.h"
#include "Settings/FWK_RealTimeModel.h"
#include "Settings/FWK_SettingsPage.h"
#include "Settings/FWK_TandemItem.h"

#include "CMN_Accessor.h"
#include "CPI_Properties.h"
#include "CPI_Results.h"
#include "CSC_Status.h"
#include "Tokens/Configure.h"
#include "UTL_Log.h"

namespace FWK {

using SettingsT = CCF::RawDataLogConfigC;

namespace {

enum LoggingModeT : std::uint8_t { LOG_NEVER, LOG_STANDING, LOG_ALWAYS, LOG_ALWAYS_WITHOUT_FIX };

constexpr ChoiceT MODES[] = {{LOG_NEVER_TOK, LOG_NEVER},
                             {LOG_STANDING_TOK, LOG_STANDING},
                             {LOG_ALWAYS_TOK, LOG_ALWAYS},
                             {LOG_WITHOUT_FIX_TOK, LOG_ALWAYS_WITHOUT_FIX}};
constexpr ChoicesT MODES_WITHOUT_CORRECTIONS = ChoicesT(MODES).first(3);

/** Milliseconds. */
constexpr std::uint32_t RATES[] = {50,     100,    200,     500,     1'000,   2'000,  3'000,
                                   4'000,  5'000,  6'000,   10'000,  12'000,  15'000, 20'000,
                                   30'000, 60'000, 120'000, 180'000, 240'000, 300'000};
constexpr std::size_t FAST_RATES = 3;
constexpr std::uint32_t USUAL_RATE = 5'000;

class ConfTandemLogControllerC : public ConfLogControllerC {
public:
    ConfTandemLogControllerC() : ConfLogControllerC(true) {}
};

const ControllerFactoryC<ConfLogControllerC, CTL_CONFIG_RAW_DATA_LOGGING> s_controller;
const ControllerCommandFactoryC<ConfLogControllerC, CMD_CONFIG_RAW_DATA_LOGGING, 1, MENU_RAW_DATA_TOK,
                                MENU_RAW_DATA_TOK>
    s_command;
const ControllerCommandFactoryC<ConfTandemLogControllerC, CMD_CONFIG_TANDEM_RAW_DATA_LOGGING, 1,
                                TANDEM_RAW_DATA_TOK, MENU_RAW_DATA_TOK>
    s_tandemCommand;

// What others ask

SettingsT settingsOf(const ConfigWizardCmdC& question)
{
    SettingsT settings;
    UTL_CHECK(settings.get(question.GetConfigSetProxy()) == RC_OK);
    return settings;
}

class RawDataLogRateStaticCheckCmdC : public ConfigWizardCmdC {
public:
    long Execute() override { return settingsOf(*this).staticLoggingRate; }
};

class RawDataLoggingEnabledCheckCmdC : public ConfigWizardCmdC {
public:
    long Execute() override { return settingsOf(*this).loggingMode != LOG_NEVER; }
};

const CommandFactoryC<RawDataLogRateStaticCheckCmdC, CMD_ASK_RAW_DATA_RATE> s_askRate;
const CommandFactoryC<RawDataLoggingEnabledCheckCmdC, CMD_ASK_RAW_DATA_LOGGING> s_askLogging;

}  // namespace

// The page

class ConfLogDlgC : public OBS::CommandC, public SettingsPageC<ConfLogModelC> {
public:
    explicit ConfLogDlgC(ConfLogModelC* model);

    void RefreshControls() override;

    bool IsLoggingChosen() const { return chosenMode() != LOG_NEVER; }
    void FocusLogging() { m_poMode->SetFocus(); }

private:
    void addRate();
    short chosenMode() const { return m_poMode->GetComboBoxInputCtrl()->GetSelectedId(); }
    void OnMode(unsigned short, unsigned long) { showStates(); }
    void showStates();

    GUI::ComboLineCtrlC* m_poMode;
    GUI::ComboLineCtrlC* m_poRate;
    OBS::ObserverC m_oObserver{this, &ConfLogDlgC::OnMode};
};

namespace {

bool hasCorrections(const ConfLogModelC& model)
{
    return AskConfigSet(CMD_ASK_REAL_TIME_MODE, model.GetConfigSetProxy(), RTM_None) != RTM_None;
}

}  // namespace

ConfLogDlgC::ConfLogDlgC(ConfLogModelC* model)
    : SettingsPageC(model), m_poMode(AddChoice(LOG_RAW_DATA_TOK, {})), m_poRate(AddChoice(LOG_RATE_TOK, {}))
{
    SetTitleTok(TitleOfItem(model->IsTandem(), MENU_RAW_DATA_TOK, ROVER_RAW_DATA_TITLE_TOK,
                            TANDEM_RAW_DATA_TITLE_TOK));
    m_oObserver.Attach(m_poMode->GetSubject());
    AddField(
        [this] {
            GUI::ComboBoxCtrlC& box = *m_poMode->GetComboBoxInputCtrl();
            FillChoice(box, hasCorrections(this->model()) ? MODES : MODES_WITHOUT_CORRECTIONS);
            if (!box.SetSelectedId(this->model().m_oSettings.loggingMode))
                box.SetSelectedId(LOG_ALWAYS);
        },
        [this] { this->model().m_oSettings.loggingMode = static_cast<std::uint8_t>(chosenMode()); });
    addRate();
}

void ConfLogDlgC::addRate()
{
    GUI::ComboBoxCtrlC* const box = m_poRate->GetComboBoxInputCtrl();
    const bool fast = !CPI::HasProperty(CPI::PROP_REDUCED_GNSS);
    for (std::size_t i = fast ? 0 : FAST_RATES; i < std::size(RATES); ++i) {
        const double seconds = RATES[i] / 1000.0;
        box->AddItemStr(StringC().Format(RATES[i] < 100 ? L"%.2fs" : L"%.1fs", seconds),
                        static_cast<short>(i));
    }
    AddField(
        [this, box] {
            const auto* const rate = std::ranges::find(RATES, model().m_oSettings.loggingRate);
            box->SetSelectedId(static_cast<short>(rate - RATES));
        },
        [this, box] {
            if (!box->IsEmpty())
                model().m_oSettings.loggingRate = RATES[box->GetSelectedId()];
        });
}

void ConfLogDlgC::RefreshControls()
{
    SettingsPageC::RefreshControls();
    showStates();
}

void ConfLogDlgC::showStates()
{
    m_poRate->SetCtrlState(IsLoggingChosen() ? GUI::BaseCtrlC::CS_ReadWrite : GUI::BaseCtrlC::CS_Disabled);
}

ConfLogControllerC::ConfLogControllerC(bool tandem) : ConfigModelPageC(new ConfLogModelC(tandem))
{
    AddDialog(0, new ConfLogDlgC(&model()), true);
}

void ConfLogControllerC::OnF1Pressed()
{
    auto* const page = static_cast<ConfLogDlgC*>(GetDialog(0));
    if (!page->IsLoggingChosen() && !hasCorrections(model()) &&
        ShowMessage(MsgDefC(MSG_NEITHER_LOGGING_NOR_CORRECTIONS)) == GUI::MessageDialogC::MR_NO) {
        page->FocusLogging();
        return;
    }
    ConfigModelPageC::OnF1Pressed();
}

// The settings

bool ConfLogModelC::LoadConfigData()
{
    if (GetItem<CCF::TandemRawDataLogConfigC>(m_oSettings, m_bTandem, GetConfigSetProxy()) != RC_OK)
        return false;
    auto* const system = CMN::CommonSystemAccessorC::getCommonSystemController();
    if (system && system->getCommonStatusController()->getStaticFlag())
        m_oSettings.loggingRate = m_oSettings.staticLoggingRate;
    if (m_oSettings.loggingRate < RATES[0] || m_oSettings.loggingRate > *std::rbegin(RATES))
        m_oSettings.loggingRate = USUAL_RATE;
    return true;
}

bool ConfLogModelC::StoreConfigData()
{
    m_oSettings.staticLoggingRate = m_oSettings.loggingRate;
    return ActivateItem<CCF::TandemRawDataLogConfigC>(m_oSettings, m_bTandem, GetConfigSetProxy()) == RC_OK;
}

}  // namespace FWK
