/*
 * Lets the user choose when and how often raw data is logged, for the rover or, with the tandem
 * flag set, for the tandem item, and answers commands that ask for the logging rate or whether
 * logging is on. The model loads one rate for the page, taking the static rate while the status
 * reports static, and writes the chosen rate to both fields on storing. Whether the configuration
 * set has real-time corrections decides which modes are offered and whether switching logging off
 * needs a confirmation.
 */
#include "Configure/FWK_ConfigLogging.h"

#include "Framework/FWK_Messages.h"
#include "Framework/FWK_StatusController.h"
#include "Settings/FWK_ConfigWizardCmd.h"
#include "Settings/FWK_PageFactory.h"
#include "Settings/FWK_RealTimeModel.h"
#include "Settings/FWK_SettingsPage.h"
#include "Settings/FWK_TandemItem.h"

#include "CPI_Properties.h"
#include "CPI_Results.h"
#include "Tokens/Configure.h"
#include "UTL_Log.h"

namespace FWK {

using SettingsT = CCF::RawDataLogConfigC;

namespace {

// These numbers are what loggingMode holds, so renumbering them would change the meaning of
// settings already stored.
enum LoggingModeT : std::uint8_t { LOG_NEVER, LOG_STANDING, LOG_ALWAYS, LOG_ALWAYS_WITHOUT_FIX };

constexpr ChoiceT MODES[] = {{LOG_NEVER_TOK, LOG_NEVER},
                             {LOG_STANDING_TOK, LOG_STANDING},
                             {LOG_ALWAYS_TOK, LOG_ALWAYS},
                             {LOG_WITHOUT_FIX_TOK, LOG_ALWAYS_WITHOUT_FIX}};
// Relies on the mode without a fix being the last of the four entries in MODES.
constexpr ChoicesT MODES_WITHOUT_CORRECTIONS = ChoicesT(MODES).first(3);

/** Milliseconds. */
constexpr std::uint32_t RATES[] = {50,     100,    200,     500,     1'000,   2'000,  3'000,
                                   4'000,  5'000,  6'000,   10'000,  12'000,  15'000, 20'000,
                                   30'000, 60'000, 120'000, 180'000, 240'000, 300'000};
// Counts the entries at the start of RATES that are left out with PROP_REDUCED_GNSS: 50, 100 and
// 200, so that the list then begins at 500.
constexpr std::size_t FAST_RATES = 3;
constexpr std::uint32_t USUAL_RATE = 5'000;

class ConfTandemLogControllerC : public ConfLogControllerC {
public:
    ConfTandemLogControllerC() : ConfLogControllerC(true) {}
};

const SettingsPageFactoryC<ConfLogControllerC, CTL_CONFIG_RAW_DATA_LOGGING, CMD_CONFIG_RAW_DATA_LOGGING,
                           MENU_RAW_DATA_TOK>
    s_page;
const TandemPageFactoryC<ConfTandemLogControllerC, CMD_CONFIG_TANDEM_RAW_DATA_LOGGING, TANDEM_RAW_DATA_TOK,
                         MENU_RAW_DATA_TOK>
    s_tandemCommand;

// Questions that other rooms ask

SettingsT SettingsOf(const ConfigWizardCmdC& question)
{
    SettingsT settings;
    UTL_CHECK(settings.get(question.GetConfigSetProxy()) == RC_OK);
    return settings;
}

class RawDataLogRateStaticCheckCmdC : public ConfigWizardCmdC {
public:
    long Execute() override { return SettingsOf(*this).staticLoggingRate; }
};

class RawDataLoggingEnabledCheckCmdC : public ConfigWizardCmdC {
public:
    long Execute() override { return SettingsOf(*this).loggingMode != LOG_NEVER; }
};

const CommandFactoryC<RawDataLogRateStaticCheckCmdC, CMD_ASK_RAW_DATA_RATE> s_askRate;
const CommandFactoryC<RawDataLoggingEnabledCheckCmdC, CMD_ASK_RAW_DATA_LOGGING> s_askLogging;

bool HasCorrections(const ConfLogModelC& model)
{
    return AskConfigSet(CMD_ASK_REAL_TIME_MODE, model.GetConfigSetProxy(), RTM_None) != RTM_None;
}

}  // namespace

// The page

class ConfLogDlgC : public SettingsPageC<ConfLogModelC> {
public:
    explicit ConfLogDlgC(ConfLogModelC* model)
        : SettingsPageC(model), m_poMode(AddChoice(LOG_RAW_DATA_TOK, {}))
    {
        SetTitleTok(TitleOfItem(model->IsTandem(), MENU_RAW_DATA_TOK, ROVER_RAW_DATA_TITLE_TOK,
                                TANDEM_RAW_DATA_TITLE_TOK));
        SetHelpTok(LOGGING_HELP_TOK);
        AddField([this] { showMode(); },
                 [this] { this->model().m_oSettings.loggingMode = static_cast<std::uint8_t>(chosenMode()); });
        addRate();
    }

    bool IsLoggingChosen() const { return chosenMode() != LOG_NEVER; }
    void FocusLogging() { m_poMode->SetFocus(); }

private:
    short chosenMode() const { return m_poMode->GetComboBoxInputCtrl()->GetSelectedId(); }

    void showMode()
    {
        GUI::ComboBoxCtrlC& box = *m_poMode->GetComboBoxInputCtrl();
        // The list is filled anew each time the field is shown, because it depends on the
        // real-time mode of the set. A stored LOG_ALWAYS_WITHOUT_FIX has no line once there are no
        // corrections; the selection then fails and LOG_ALWAYS is chosen instead.
        FillChoice(box, HasCorrections(model()) ? MODES : MODES_WITHOUT_CORRECTIONS);
        if (!box.SetSelectedId(model().m_oSettings.loggingMode))
            box.SetSelectedId(LOG_ALWAYS);
    }

    void addRate()
    {
        // The ids of the list are positions in RATES, and the two lambdas translate: a stored 5000
        // is found at position 8, and choosing id 8 stores 5000 again. The loop below must
        // therefore use the same positions, even when it skips the first ones.
        auto* const rate = AddChoice(
            LOG_RATE_TOK, {}, model().m_oSettings.loggingRate,
            [](std::uint32_t stored) { return std::ranges::find(RATES, stored) - RATES; },
            [](std::uint32_t& stored, std::ptrdiff_t chosen) { stored = RATES[chosen]; });
        const bool fast = !CPI::HasProperty(CPI::PROP_REDUCED_GNSS);
        for (std::size_t i = fast ? 0 : FAST_RATES; i < std::size(RATES); ++i) {
            // With one decimal 0.05 would be rounded to 0.1 and look like the next rate, so rates
            // below 100 get two.
            rate->GetComboBoxInputCtrl()->AddItemStr(
                StringC().Format(RATES[i] < 100 ? L"%.2fs" : L"%.1fs", RATES[i] / 1000.0),
                static_cast<short>(i));
        }
        EnableBy(m_poMode, rate);
    }

    GUI::ComboLineCtrlC* m_poMode;
};

ConfLogControllerC::ConfLogControllerC(bool tandem) : ConfigModelPageC(new ConfLogModelC(tandem))
{
    AddDialog(0, new ConfLogDlgC(&model()), true);
}

bool ConfLogControllerC::Accept()
{
    auto* const page = static_cast<ConfLogDlgC*>(GetDialog(0));
    // The choice is read from the page, since the settings may still hold the old mode. On a no
    // the page stays open with the focus on the mode; any other answer accepts.
    if (!page->IsLoggingChosen() && !HasCorrections(model()) &&
        ShowMessage(MsgDefC(MSG_NEITHER_LOGGING_NOR_CORRECTIONS)) == GUI::MessageDialogC::MR_NO) {
        page->FocusLogging();
        return false;
    }
    return ConfigModelPageC::Accept();
}

// The settings

bool ConfLogModelC::LoadConfigData()
{
    if (GetItem<CCF::TandemRawDataLogConfigC>(m_oSettings, m_bTandem, GetConfigSetProxy()) != RC_OK)
        return false;
    if (const auto* const status = StatusController(); status && status->getStaticFlag())
        m_oSettings.loggingRate = m_oSettings.staticLoggingRate;
    // Comes after the static rate has been taken over, so it checks whichever rate the page will
    // show. The first and last entries serve as limits, so RATES must stay ascending; a rate of 0
    // becomes 5000.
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
