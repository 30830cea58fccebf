/*
 * Edits how a point is occupied: normally or instantaneously, and whether and by which criterion
 * the occupation ends by itself. The page, the parameter dialog and the controller share one
 * model, which keeps two sets of values: m_oSettings for the present choice of automatic stop and
 * m_oOther for the opposite one, exchanged by SetAutoStop. Which criterion field counts depends on
 * the real-time mode read while loading. F3 first writes the page into the model and then builds a
 * dialog for the chosen criterion. Storing writes an adjusted copy, or nothing at all for a
 * reference station.
 */
#include "Configure/FWK_ConfigPointOccupation.h"

#include "Framework/FWK_Sensor.h"
#include "Framework/FWK_StatusController.h"
#include "Settings/FWK_ConfigWizardCmd.h"
#include "Settings/FWK_Form.h"
#include "Settings/FWK_PageFactory.h"
#include "Settings/FWK_SettingsPage.h"
#include "Settings/FWK_TandemItem.h"

#include "CPI_Properties.h"
#include "CPI_Results.h"
#include "Tokens/Configure.h"
#include "Tokens/Gui.h"

namespace FWK {

using CPI::HasProperty;
using SettingsT = CCF::OccupationConfigC;

namespace {

constexpr ChoiceT OCCUPATIONS[] = {{NORMAL_OCCUPATION_TOK, SettingsT::NORMAL_OCCUPATION},
                                   {INSTANT_OCCUPATION_TOK, SettingsT::INSTANTANEOUS_OCCUPATION}};
constexpr ChoiceT AUTO_OCCUPY[] = {{NO_CHOICE_TOK, SettingsT::NO_AUTO_OCCUPY},
                                   {YES_CHOICE_TOK, SettingsT::AUTO_OCCUPY},
                                   {TIMED_OCCUPATION_TOK, SettingsT::TIMED_AUTO_OCCUPY}};
// The entry that also switches off has to stay last, because the page shortens this list by count
// where the instrument is not a GNSS one.
constexpr ChoiceT SURVEY_ENDS[] = {{END_MANUAL_TOK, SettingsT::MANUAL_SURVEY_END},
                                   {END_AUTOMATIC_TOK, SettingsT::AUTO_SURVEY_END},
                                   {END_AND_OFF_TOK, SettingsT::AUTO_SURVEY_END_AND_OFF}};

// INDICATORS show the progress of an occupation without the automatic stop, CRITERIA end one with it.
// Accuracy can only end an occupation.
constexpr ChoiceT REAL_TIME_INDICATORS[] = {{NONE_CHOICE_TOK, CCF::NO_INDICATOR},
                                            {CRITERION_POSITIONS_TOK, CCF::NUM_POS_INDICATOR}};
constexpr ChoiceT REAL_TIME_CRITERIA[] = {{CRITERION_ACCURACY_TOK, CCF::ACCURACY_INDICATOR},
                                          {CRITERION_POSITIONS_TOK, CCF::NUM_POS_INDICATOR}};
constexpr ChoiceT LOGGING_INDICATORS[] = {{NONE_CHOICE_TOK, CCF::NO_INDICATOR},
                                          {CRITERION_TIME_TOK, CCF::TIME_INDICATOR},
                                          {CRITERION_OBSERVATIONS_TOK, CCF::STO_OBS_INDICATOR},
                                          {CRITERION_SATELLITES_TOK, CCF::SAT_TIME_INDICATOR}};
// Leaves out the first entry, so "none" must stay first in the list above: an automatic stop needs
// something that ends it.
constexpr ChoicesT LOGGING_CRITERIA = ChoicesT(LOGGING_INDICATORS).subspan(1);

class PtOccupationCmdFactoryC
    : public ControllerCommandFactoryC<ConfigPointOccupationControllerC, CMD_CONFIG_POINT_OCCUPATION, 1,
                                       MENU_POINT_OCCUPATION_TOK, MENU_POINT_OCCUPATION_TOK> {
public:
    /** Where there are two pages, a list has to tell them apart. */
    unsigned short GetListTok() const override
    {
        return HasProperty(CPI::PROP_TWO_SENSOR_MODES) ? ROVER_OCCUPATION_TOK : MENU_POINT_OCCUPATION_TOK;
    }
};

const ControllerFactoryC<ConfigPointOccupationControllerC, CTL_CONFIG_POINT_OCCUPATION> s_controller;
const PtOccupationCmdFactoryC s_command;
const TandemPageFactoryC<ConfigTandemPointOccupationControllerC, CMD_CONFIG_TANDEM_POINT_OCCUPATION,
                         TANDEM_OCCUPATION_TOK, MENU_TANDEM_OCCUPATION_TOK>
    s_tandemCommand;

using OccupationPageC = SettingsPageC<ConfigPointOccupationModelC>;

// Parameters of a criterion

class StopCriterionDialogC : public OccupationPageC {
public:
    explicit StopCriterionDialogC(ConfigPointOccupationModelC* model);

private:
    void addAccuracy();
    void addPositions();
    void addTime();
    void addObservations();
    void addTimesBySatellites();

    /** Shows and changes a time in milliseconds. */
    GUI::EditValueCtrlC* addMinutes(unsigned short label, double least, std::uint32_t& duration);
    void showRate(unsigned short label, unsigned long rate);
};

// The criterion is read once, here, and decides which lines exist. The dialog cannot follow a
// later change of it, which is why the controller makes a new one each time F3 is pressed.
StopCriterionDialogC::StopCriterionDialogC(ConfigPointOccupationModelC* model) : OccupationPageC(model)
{
    const std::uint8_t criterion = model->GetStopCriterion();
    SetTitleTok(model->m_oSettings.autoStop ? STOP_CRITERION_TITLE_TOK : PROGRESS_TITLE_TOK);
    SetHelpTok(STOP_CRITERION_HELP_TOK);
    SetColonPosLong(180);
    switch (criterion) {
    case CCF::ACCURACY_INDICATOR:
        addAccuracy();
        break;
    case CCF::NUM_POS_INDICATOR:
        addPositions();
        break;
    case CCF::TIME_INDICATOR:
        addTime();
        break;
    case CCF::STO_OBS_INDICATOR:
        addObservations();
        break;
    // Takes the times by satellites and also any value without a case of its own. NO_INDICATOR
    // does not get here from the page, since F3 is enabled only when another entry is selected.
    default:
        addTimesBySatellites();
    }
}

void StopCriterionDialogC::addAccuracy()
{
    constexpr double BEST = 0.005;
    constexpr double WORST = 50;
    SettingsT& settings = model().m_oSettings;
    AddNumber(GUI::IC_Distance, LIMIT_POSITION_QUALITY_TOK, BEST, WORST, settings.positionQuality);
    AddNumber(GUI::IC_Distance, LIMIT_HEIGHT_QUALITY_TOK, BEST, WORST, settings.heightQuality);
    InsertEmptyLineHalf();
    // The limits come with a least number of positions, and the rate below helps to judge it: 10
    // positions at 1.00 s take about 10 s.
    addPositions();
    showRate(POSITION_RATE_TOK, model().GetPositionRate());
}

void StopCriterionDialogC::addPositions()
{
    AddNumber(GUI::IC_Integer, LEAST_POSITIONS_TOK, 1, 1000, model().m_oSettings.numberOfPositions);
}

void StopCriterionDialogC::addTime()
{
    addMinutes(TIME_ON_POINT_TOK, 0.1, model().m_oSettings.timeStop)->SetDecimalPlaces(1);
}

void StopCriterionDialogC::addObservations()
{
    AddNumber(GUI::IC_Integer, OBSERVATIONS_TOK, 1, 1000, model().m_oSettings.numberOfObservations);
    showRate(LOGGING_RATE_TOK, model().GetLoggingRate());
}

void StopCriterionDialogC::addTimesBySatellites()
{
    constexpr unsigned short LABELS[] = {SATELLITES_8_TOK, SATELLITES_7_TOK, SATELLITES_6_TOK,
                                         SATELLITES_5_TOK, SATELLITES_4_TOK};
    auto& times = model().m_oSettings.satellitesTime;
    // The labels run from 8 satellites down to 4 while the array is filled from its end, so the
    // last element belongs to 8 satellites and each element before it to one satellite fewer. With
    // five elements, times[4] is for 8 and times[0] for 4. The array needs at least as many
    // elements as there are labels, or the index would run below zero.
    std::size_t index = std::size(times);
    for (const unsigned short label : LABELS)
        addMinutes(label, 1, times[--index])->SetDecimalPlaces(0);
}

GUI::EditValueCtrlC* StopCriterionDialogC::addMinutes(unsigned short label, double least,
                                                      std::uint32_t& duration)
{
    // Milliseconds in one minute, the scale between the stored and the shown value: 90000 ms
    // appear as 1.5. The upper limit of 1440 minutes is 86400000 ms, which still fits into 32
    // bits.
    constexpr double MINUTE = 60'000;
    constexpr double DAY = 1440;
    GUI::EditValueCtrlC* const value =
        AddNumber(GUI::IC_Value, label, least, DAY, duration, MINUTE)->GetValueInputCtrl();
    value->SetGenericUnit(StringC(0, MINUTES_UNIT_TOK));
    return value;
}

// Shows a rate for information only; the line takes no focus. The rate comes in milliseconds and
// is shown in seconds, so 200 appears as 0.20. A rate of 0 leaves the line empty, which has to be
// allowed for that reason.
void StopCriterionDialogC::showRate(unsigned short label, unsigned long rate)
{
    GUI::ComboLineCtrlC* const line = AddLine(GUI::IC_Value, label);
    line->SetCtrlState(GUI::BaseCtrlC::CS_FocusUnable);
    line->SetEmptyAllowed(true);
    GUI::EditValueCtrlC* const value = line->GetValueInputCtrl();
    value->SetGenericUnit(StringC(0, SECONDS_UNIT_TOK));
    value->SetDecimalPlaces(2);
    if (rate != 0)
        value->SetValueStd(static_cast<double>(rate) / 1000);
}

/** Writes into the settings only; the page that opened it stores them. */
class StopCriterionControllerC : public FormControllerC {
public:
    StopCriterionControllerC(GUI::ControllerC* parent, ConfigPointOccupationModelC* model)
        : FormControllerC(parent)
    {
        // The model of the page itself and not a copy, so the limits entered here are stored along
        // with the page.
        SetModel(model);
        AddDialog(0, new StopCriterionDialogC(model), true);
    }
};

}  // namespace

// The page

class ConfigPointOccupationDlgC : public OBS::CommandC, public OccupationPageC {
public:
    ConfigPointOccupationDlgC(ConfigPointOccupationModelC* model, GUI::FunctionKeyI& controller);

private:
    void addAllLines();
    void fillCriterion();
    void takeCriterion()
    {
        model().SetStopCriterion(
            static_cast<std::uint8_t>(m_poCriterion->GetComboBoxInputCtrl()->GetSelectedId()));
    }
    void changeAutoStop();
    void ShowStates() override;
    void OnOccupation(unsigned short, unsigned long) { ShowStates(); }

    // Receives the F3 key that ShowStates sets up.
    GUI::FunctionKeyI& m_oController;
    GUI::ComboLineCtrlC* m_poAutoStop = nullptr;
    // Null on instruments that leave no choice
    GUI::ComboLineCtrlC* m_poOccupation = nullptr;
    // Null on the short page, like m_poOccupation; the methods that both pages use test for it.
    GUI::ComboLineCtrlC* m_poCriterion = nullptr;
    /** The lines that have no meaning for an instantaneous occupation. */
    std::vector<GUI::ComboLineCtrlC*> m_vOfNormalOccupation;
    // Calls ShowStates when an occupation starts or ends, so that the lines are locked while one
    // is running.
    OBS::ObserverC m_oOccupationObserver{this, &ConfigPointOccupationDlgC::OnOccupation};
};

ConfigPointOccupationDlgC::ConfigPointOccupationDlgC(ConfigPointOccupationModelC* model,
                                                     GUI::FunctionKeyI& controller)
    : OccupationPageC(model), m_oController(controller)
{
    SetTitleTok(TitleOfItem(model->GetConfigDeviceType() == ConfigPointOccupationModelC::CD_Tandem,
                            MENU_POINT_OCCUPATION_TOK, ROVER_OCCUPATION_TITLE_TOK,
                            TANDEM_OCCUPATION_TITLE_TOK));
    SetHelpTok(OCCUPATION_HELP_TOK);
    // Both branches have to set m_poAutoStop, which is used right after them. The short page has
    // no criterion and no F3 key; SetFixedDefaults supplies the values for what it leaves out.
    if (HasProperty(CPI::PROP_FULL_OCCUPATION_PAGE)) {
        addAllLines();
    } else {
        m_poAutoStop = AddYesNo(AUTO_STOP_TOK, model->m_oSettings.autoStop);
        InsertEmptyLineHalf();
        AddYesNo(AUTO_STORE_TOK, model->m_oSettings.autoStore);
    }
    WhenChanged(m_poAutoStop, [this] { changeAutoStop(); });
}

void ConfigPointOccupationDlgC::addAllLines()
{
    SettingsT& settings = model().m_oSettings;
    m_poOccupation = AddChoice(OCCUPATION_TOK, OCCUPATIONS, settings.pointOccupation);
    InsertEmptyLineHalf();
    auto* const autoOccupy = AddChoice(AUTO_OCCUPY_TOK, AUTO_OCCUPY, settings.autoOccupy);
    m_poAutoStop = AddYesNo(AUTO_STOP_TOK, settings.autoStop);
    m_poCriterion = AddChoice(STOP_CRITERION_TOK, {});
    // The criterion has its own pair of functions instead of a bound variable, because both its
    // list and the field it is kept in depend on other settings.
    AddField([this] { fillCriterion(); }, [this] { takeCriterion(); });
    auto* const beepOnStop = AddFlag(BEEP_ON_STOP_TOK, settings.beepFlags, SettingsT::BEEP_ON_STOP);
    AddYesNo(AUTO_STORE_TOK, settings.autoStore);
    AddFlag(BEEP_ON_STORE_TOK, settings.beepFlags, SettingsT::BEEP_ON_STORE);
    InsertEmptyLineHalf();
    // A total station is not switched off when the survey of its GNSS antenna ends: so it has no third entry.
    auto* const end =
        AddChoice(END_SURVEY_TOK, ChoicesT(SURVEY_ENDS).first(IsGnss() ? 3 : 2), settings.endSurvey);
    // Storing automatically and the beep for it are left out on purpose: they stay open for an
    // instantaneous occupation too, and also while a point is being occupied.
    m_vOfNormalOccupation = {autoOccupy, m_poAutoStop, m_poCriterion, beepOnStop, end};
    m_oOccupationObserver.AttachHandle(StatusController()->getStaticFlagSubject());
}

void ConfigPointOccupationDlgC::fillCriterion()
{
    const bool stops = model().m_oSettings.autoStop;
    const ChoicesT realTime = stops ? REAL_TIME_CRITERIA : REAL_TIME_INDICATORS;
    const ChoicesT logging = stops ? LOGGING_CRITERIA : LOGGING_INDICATORS;
    GUI::ComboBoxCtrlC& box = *m_poCriterion->GetComboBoxInputCtrl();
    FillChoice(box, model().GetRealTimeMode() == RTM_None ? logging : realTime);
    // The kept criterion may be missing from the list. Switching the stop on in a real-time mode
    // with NO_INDICATOR kept is such a case: REAL_TIME_CRITERIA lacks it, so the first entry,
    // accuracy, is selected.
    if (!box.SetSelectedId(model().GetStopCriterion()))
        box.SetSelectedIndex(0);
    m_poCriterion->GetTextCtrl()->SetTextTok(stops ? STOP_CRITERION_TOK : PROGRESS_TOK);
}

void ConfigPointOccupationDlgC::changeAutoStop()
{
    // The selection still belongs to the old state of automatic stop, so it must be saved before
    // SetAutoStop exchanges the sets. Taken afterwards, it would overwrite the criterion that was
    // just brought back.
    if (m_poCriterion)
        takeCriterion();
    model().SetAutoStop(m_poAutoStop->GetComboBoxInputCtrl()->GetSelectedId() != 0);
    if (m_poCriterion) {
        fillCriterion();
        ShowStates();
    }
}

void ConfigPointOccupationDlgC::ShowStates()
{
    // A reference station has fixed settings, so every line is only shown. Returning here also
    // means that F3 is not offered.
    if (model().GetRealTimeMode() == RTM_Reference) {
        forEachChild([](GUI::WidgetC& child) {
            if (auto* const line = dynamic_cast<GUI::ComboLineCtrlC*>(&child))
                line->SetCtrlState(GUI::BaseCtrlC::CS_Disabled);
        });
        return;
    }
    // The short page has no lines that depend on each other.
    if (!m_poOccupation)
        return;
    const bool occupying = StatusController()->getStaticFlag();
    const bool tandem = model().GetConfigDeviceType() == ConfigPointOccupationModelC::CD_Tandem;
    const bool instant =
        m_poOccupation->GetComboBoxInputCtrl()->GetSelectedId() == SettingsT::INSTANTANEOUS_OCCUPATION;
    // The kind of occupation cannot be chosen for the tandem device, nor changed in the middle of
    // an occupation.
    m_poOccupation->SetCtrlState(StateIf(!occupying && !tandem));
    for (GUI::ComboLineCtrlC* const line : m_vOfNormalOccupation)
        line->SetCtrlState(StateIf(!occupying && !instant));
    // F3 stays usable during an occupation, but it needs a criterion that has parameters, which
    // "none" and an instantaneous occupation lack.
    const bool hasParameters =
        !instant && m_poCriterion->GetComboBoxInputCtrl()->GetSelectedId() != CCF::NO_INDICATOR;
    SetFunctionKey(KEY_F3, FKDef(PARAMETERS_KEY_TOK, &m_oController, hasParameters));
}

ConfigPointOccupationControllerC::ConfigPointOccupationControllerC(
    ConfigPointOccupationModelC::ConfigDeviceT device)
    : ConfigModelPageC(new ConfigPointOccupationModelC(device))
{
    AddDialog(0, new ConfigPointOccupationDlgC(&model(), *this), true);
}

// Gives the settings that the short page does not show a known value, since the user could neither
// see nor change them there. On the full page nothing is fixed.
void ConfigPointOccupationControllerC::SetFixedDefaults()
{
    if (!HasProperty(CPI::PROP_FULL_OCCUPATION_PAGE)) {
        SettingsT& settings = model().m_oSettings;
        settings.pointOccupation = SettingsT::NORMAL_OCCUPATION;
        settings.autoOccupy = SettingsT::NO_AUTO_OCCUPY;
        settings.beepFlags = SettingsT::BEEP_ON_STOP | SettingsT::BEEP_ON_STORE;
        settings.endSurvey = SettingsT::MANUAL_SURVEY_END;
    }
}

void ConfigPointOccupationControllerC::OnF3Pressed()
{
    // Has to come first: the dialog reads the criterion from the model when it is built and would
    // otherwise show the parameters of the one selected before.
    GetDialog(0)->UpdateData();
    AddController(0, new StopCriterionControllerC(this, &model()), true);
}

void ConfigPointOccupationControllerC::OnActiveControllerClosed(long id, long) { DestroyController(id); }

// The settings

std::uint8_t SettingsT::*ConfigPointOccupationModelC::criterionOfMode() const
{
    // A pointer to the member lets the same choice of field serve for m_oSettings and m_oOther
    // alike. Every mode but RTM_None uses the real-time criterion.
    return m_eMode == RTM_None ? &SettingsT::postProcessingStopCriterion : &SettingsT::realTimeStopCriterion;
}

std::uint8_t ConfigPointOccupationModelC::GetStopCriterion() const
{
    return m_oSettings.criterion(m_eMode != RTM_None);
}

void ConfigPointOccupationModelC::SetStopCriterion(std::uint8_t criterion)
{
    m_oSettings.*criterionOfMode() = criterion;
}

// Exchanges the criterion and its parameters, so that the progress display and the automatic stop
// each remember their own. With 10 positions in m_oSettings and 5 in m_oOther, a switch makes 5
// current and keeps 10; switching back restores 10. The accuracy limits stay in place, because
// only an automatic stop uses them.
void ConfigPointOccupationModelC::SetAutoStop(bool automatic)
{
    // A call without a change must do nothing, or the exchange would bring up the values of the
    // opposite state.
    if (automatic == bool(m_oSettings.autoStop))
        return;
    m_oSettings.autoStop = automatic;
    std::swap(m_oSettings.*criterionOfMode(), m_oOther.*criterionOfMode());
    std::swap(m_oSettings.numberOfPositions, m_oOther.numberOfPositions);
    std::swap(m_oSettings.timeStop, m_oOther.timeStop);
    std::swap(m_oSettings.numberOfObservations, m_oOther.numberOfObservations);
    std::swap(m_oSettings.satellitesTime, m_oOther.satellitesTime);
}

bool ConfigPointOccupationModelC::LoadConfigData()
{
    const CCF::ConfigSetProxyPtrT set = GetConfigSetProxy();
    CCF::PositionConfigC position;
    const bool known = position.get(set) == RC_OK;
    m_ulPositionRate = position.updateRate;
    m_ulLoggingRate = static_cast<unsigned long>(AskConfigSet(CMD_ASK_RAW_DATA_RATE, set, 0));
    m_eMode = RealTimeModeT(AskConfigSet(CMD_ASK_REAL_TIME_MODE, set, RTM_None));
    const bool loaded =
        GetItem<CCF::TandemOccupationConfigC>(m_oSettings, m_eDevice == CD_Tandem, set) == RC_OK;
    // A time of 0 is below the one minute that the dialog accepts, so it is replaced by the
    // default for the same number of satellites.
    for (std::size_t i = 0; i < std::size(m_oSettings.satellitesTime); ++i)
        if (m_oSettings.satellitesTime[i] == 0)
            m_oSettings.satellitesTime[i] = SettingsT().satellitesTime[i];
    // These values replace the loaded ones in memory only. StoreConfigData writes nothing in this
    // mode, so the settings kept in the set survive until it is used in another mode.
    if (m_eMode == RTM_Reference) {
        // A reference station measures one point, until it is stopped.
        m_oSettings.pointOccupation = SettingsT::NORMAL_OCCUPATION;
        m_oSettings.autoOccupy = SettingsT::AUTO_OCCUPY;
        m_oSettings.autoStop = 0;
        m_oSettings.realTimeStopCriterion = CCF::NO_INDICATOR;
        m_oSettings.beepFlags = 0;
        m_oSettings.autoStore = 1;
        m_oSettings.endSurvey = SettingsT::AUTO_SURVEY_END;
    }
    return known && loaded;
}

bool ConfigPointOccupationModelC::StoreConfigData()
{
    if (m_eMode == RTM_Reference)
        return true;
    // Works on a copy, so the model keeps what the user chose for a normal occupation. An
    // instantaneous one has no duration, hence nothing to start or stop automatically.
    SettingsT settings = m_oSettings;
    if (settings.pointOccupation == SettingsT::INSTANTANEOUS_OCCUPATION) {
        settings.autoOccupy = SettingsT::NO_AUTO_OCCUPY;
        settings.autoStop = 0;
    }
    return ActivateItem<CCF::TandemOccupationConfigC>(settings, m_eDevice == CD_Tandem,
                                                      GetConfigSetProxy()) == RC_OK;
}

}  // namespace FWK
