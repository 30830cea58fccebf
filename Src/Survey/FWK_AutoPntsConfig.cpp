/*
 * Lets the user edit the settings for logging points automatically, and loads and stores them. The
 * controller loads the stored settings into the shared model before it builds the page; the page
 * fills its lines from a copy of them and hands the copy back in UpdateData. SetSettings is the
 * one way by which a whole set of values enters the model, and it tells observers which of four
 * settings differ. Only closing with the continue key takes the lines over and writes them to the
 * configuration. Small instruments get fewer lines and fixed values in place of those left out.
 */
#include "Survey/FWK_AutoPntsConfig.h"

#include "Framework/FWK_MessageIds.h"
#include "Framework/FWK_Messages.h"
#include "Settings/FWK_SettingsPage.h"
#include "Survey/FWK_EditAutoMask.h"

#include "CCF_Configurator.h"
#include "CMN_Accessor.h"
#include "CPI_Properties.h"
#include "CPI_Results.h"
#include "GUI_Desktop.h"
#include "Tokens/Gui.h"
#include "Tokens/Survey.h"

#include <cmath>

namespace FWK {

using ModelC = AutoPntsConfigModelC;
using SettingsT = ModelC::SettingsT;

namespace {

/** Milliseconds in a hundredth of a second, in which the list below counts. */
constexpr std::uint32_t INTERVAL_UNIT = 10;
// The second value is the id in the combo box as well as the model's own value, so ShowStates can
// compare a selection directly with the enumeration.
constexpr ChoiceT CONDITIONS[] = {{LOG_BY_TIME_TOK, ModelC::ALC_Time},
                                  {LOG_BY_DISTANCE_TOK, ModelC::ALC_Distance},
                                  {LOG_BY_HEIGHT_TOK, ModelC::ALC_Height},
                                  {LOG_BY_BOTH_TOK, ModelC::ALC_DistanceOrHeight},
                                  {LOG_BY_STOP_AND_GO_TOK, ModelC::ALC_StopAndGo},
                                  {LOG_ON_REQUEST_TOK, ModelC::ALC_OnRequest}};
constexpr ChoiceT CONDITIONS_OF_SMALL_INSTRUMENTS[] = {{LOG_BY_TIME_TOK, ModelC::ALC_Time},
                                                       {LOG_BY_DISTANCE_TOK, ModelC::ALC_Distance},
                                                       {LOG_BY_STOP_AND_GO_TOK, ModelC::ALC_StopAndGo}};
// Counting in hundredths keeps the ids small enough for the short in which Offer handles them: a
// minute is 6000 here, but 60000 in milliseconds would not fit. The order must stay ascending, as
// IntervalsFor cuts entries off the front and the first one left serves as the fallback.
constexpr ChoiceT INTERVALS[] = {{INTERVAL_005_TOK, 5},   {INTERVAL_01_TOK, 10},   {INTERVAL_02_TOK, 20},
                                 {INTERVAL_05_TOK, 50},   {INTERVAL_1_TOK, 100},   {INTERVAL_2_TOK, 200},
                                 {INTERVAL_3_TOK, 300},   {INTERVAL_4_TOK, 400},   {INTERVAL_5_TOK, 500},
                                 {INTERVAL_6_TOK, 600},   {INTERVAL_10_TOK, 1000}, {INTERVAL_15_TOK, 1500},
                                 {INTERVAL_20_TOK, 2000}, {INTERVAL_30_TOK, 3000}, {INTERVAL_60_TOK, 6000}};
/** The number of intervals at the begin of the list that are shorter than a second. */
constexpr std::size_t FAST_INTERVALS = 4;
constexpr ChoiceT STORES[] = {{STORE_IN_JOB_TOK, ModelC::SK_Application},
                              {STORE_IN_RECEIVER_TOK, ModelC::SK_Receiver}};
constexpr ChoiceT STARTS[] = {{START_BY_ITSELF_TOK, true}, {START_BY_HAND_TOK, false}};
constexpr ChoiceT YES_NO[] = {{YES_CHOICE_TOK, true}, {NO_CHOICE_TOK, false}};
// BEEPS_FOR_POINTS picks its entries from here by index, so a change of the order has to be made
// there too.
constexpr ChoiceT BEEPS[] = {{BEEP_POINT_STORED_TOK, ModelC::BB_PointStored},
                             {BEEP_QUALITY_TOK, ModelC::BB_QualityExceeded},
                             {LOG_NEVER_TOK, ModelC::BB_Never}};
/** What can be chosen while the quality is not monitored. */
constexpr ChoiceT BEEPS_FOR_POINTS[] = {BEEPS[0], BEEPS[2]};

// Decides both which lines the page leaves out and which values LoadConfigData fixes; the two have
// to agree, or a setting would be fixed that the user still sees.
bool IsSmallInstrument() { return CPI::HasProperty(CPI::PROP_REDUCED_GNSS); }

/** The application stores no more than one point a second. */
ChoicesT IntervalsFor(int storeKind)
{
    constexpr unsigned long FAST = 200;
    const auto* const sensor = CMN::CommonSystemAccessorC::getCommonConfigurator()->getSensorTypeProperties();
    // Points stored in the job never get the fast intervals. Points stored in the receiver lose
    // them only on a small instrument whose update rate is above 200; exactly 200 still counts as
    // fast. Without the first four entries the list begins with one second.
    const bool isSlow = storeKind == ModelC::SK_Application ||
                        (IsSmallInstrument() && sensor->getFixedPosUpdateRate() > FAST);
    return ChoicesT(INTERVALS).subspan(isSlow ? FAST_INTERVALS : 0);
}

/** Fills the line with the choices. What was chosen stays; if it is no longer there, `other` takes its
 * place. */
void Offer(const GUI::ComboLineCtrlC& line, ChoicesT choices, short other)
{
    GUI::ComboBoxCtrlC& box = *line.GetComboBoxInputCtrl();
    // Read before the box is filled again, since the selection belongs to the old list. If 20 (0.2
    // s) was chosen and the store changes to the job, the new list begins at 100, so 20 is not
    // found and 100 is selected.
    const auto chosen = static_cast<short>(box.GetSelectedId());
    FillChoice(box, choices);
    if (!box.SetSelectedId(chosen))
        box.SetSelectedId(other);
}

/** The page edits a copy: the settings change all at once, when it has taken all lines over. */
class AutoPointsPageC : public SettingsPageC<ModelC> {
public:
    explicit AutoPointsPageC(AutoPntsConfigModelC* model);

    void RefreshControls() override;
    void UpdateData() override;
    void OnF3Pressed() override;

private:
    void addConditions();
    void addQuality();
    GUI::ComboLineCtrlC* addDistance(unsigned short label, double low, double high,
                                     double (ModelC::*get)() const, void (ModelC::*set)(double))
    {
        return AddNumber(GUI::IC_Distance, label, low, high, model(), get, set);
    }
    static int chosen(const GUI::ComboLineCtrlC* line)
    {
        return line->GetComboBoxInputCtrl()->GetSelectedId();
    }
    void ShowStates() override;

    // The settings that the rest of the program sees; the page writes to them only in UpdateData.
    AutoPntsConfigModelC* m_poConfig;
    // Holds a reference to the copy created in the constructor, so it lives as long as the page.
    // The base class is built before this member, so model() can already be used here.
    const UTL::RefPtrC<ModelC> m_spEdited{&model()};

    /** Null on small instruments, which always offer auto points. */
    GUI::ComboLineCtrlC* m_poAvailable = nullptr;
    GUI::ComboLineCtrlC* m_poCondition = nullptr;
    GUI::ComboLineCtrlC* m_poInterval = nullptr;
    GUI::ComboLineCtrlC* m_poDistance = nullptr;
    GUI::ComboLineCtrlC* m_poHeight = nullptr;
    GUI::ComboLineCtrlC* m_poStandingWithin = nullptr;
    GUI::ComboLineCtrlC* m_poStandingFor = nullptr;
    GUI::ComboLineCtrlC* m_poStore = nullptr;
    // Null on small instruments too, which is why ShowStates tests each line before it uses it.
    GUI::ComboLineCtrlC* m_poStart = nullptr;
    GUI::ComboLineCtrlC* m_poMonitor = nullptr;
    GUI::ComboLineCtrlC* m_poLimit = nullptr;
    GUI::ComboLineCtrlC* m_poBeep = nullptr;
};

// The base class gets a new model to edit, not the one passed in. The copy receives the current
// values in RefreshControls.
AutoPointsPageC::AutoPointsPageC(AutoPntsConfigModelC* model) : SettingsPageC(new ModelC), m_poConfig(model)
{
    SetCaptionTok(SURVEY_CAPTION_TOK);
    SetHelpTok(AUTO_POINTS_SETTINGS_HELP_TOK);
    SetColonPosLong(140);
    if (!IsSmallInstrument())
        m_poAvailable =
            AddChoice(LOG_AUTO_POINTS_TOK, YES_NO, &ModelC::IsAutoLogAvailable, &ModelC::SetAutoLogAvailable);
    addConditions();
    m_poStore =
        AddChoice(STORE_POINTS_IN_TOK, STORES, &ModelC::GetAutoLogStoreKind, &ModelC::SetAutoLogStoreKind);
    if (!IsSmallInstrument())
        m_poStart =
            AddChoice(START_LOGGING_TOK, STARTS, &ModelC::IsAutoStartEnabled, &ModelC::SetAutoStartMode);
    addQuality();
    SetFunctionKey(KEY_F3, MASK_KEY_TOK, this);
}

void AutoPointsPageC::addConditions()
{
    // The cast gives both branches one type; the two arrays differ in length and could not be
    // mixed otherwise.
    m_poCondition =
        AddChoice(LOG_BY_TOK, IsSmallInstrument() ? ChoicesT(CONDITIONS_OF_SMALL_INSTRUMENTS) : CONDITIONS,
                  &ModelC::GetAutoLogCondition, &ModelC::SetAutoLogCondition);
    // The model keeps milliseconds and the list hundredths: 5000 is divided by 10 to select the
    // entry 500, and 500 is multiplied by 10 again when it is taken over.
    m_poInterval = AddChoice(
        LOG_EVERY_TOK, INTERVALS,
        [](const ModelC& edited) { return edited.GetAutoLogTimeDiff() / INTERVAL_UNIT; },
        [](ModelC& edited, unsigned long interval) { edited.SetAutoLogTimeDiff(interval * INTERVAL_UNIT); });
    m_poDistance =
        addDistance(LOG_DISTANCE_TOK, 0.1, 10'000, &ModelC::GetAutoLogDistDiff, &ModelC::SetAutoLogDistDiff);
    m_poHeight = addDistance(LOG_HEIGHT_TOK, 0.1, 10'000, &ModelC::GetAutoLogHeightDiff,
                             &ModelC::SetAutoLogHeightDiff);
    m_poStandingWithin = addDistance(STANDING_WITHIN_TOK, 0.001, 10, &ModelC::GetAutoLogStationaryLimit,
                                     &ModelC::SetAutoLogStationaryLimit);
    // The model keeps milliseconds while the page shows seconds. Rounding on the way back keeps a
    // product that falls just short of a whole number from losing a millisecond.
    constexpr double SECOND = 1000;
    m_poStandingFor = AddNumber(
        GUI::IC_Value, STANDING_FOR_TOK, 1, 600, model(),
        [](const ModelC& edited) { return static_cast<double>(edited.GetAutoLogStationaryTime()) / SECOND; },
        [](ModelC& edited, double seconds) {
            edited.SetAutoLogStationaryTime(std::lround(seconds * SECOND));
        });
    m_poStandingFor->GetValueInputCtrl()->SetGenericUnit(StringC(0, SECONDS_UNIT_TOK));
    m_poStandingFor->GetValueInputCtrl()->SetDecimalPlaces(0);
}

void AutoPointsPageC::addQuality()
{
    m_poMonitor =
        AddChoice(MONITOR_QUALITY_TOK, YES_NO, &ModelC::IsMonitoringCQEnabled, &ModelC::SetMonitoringCQMode);
    // Remains visible while the quality is not monitored, but ShowStates then locks it.
    m_poLimit = addDistance(QUALITY_LIMIT_TOK, 0.005, 100, &ModelC::Get3DCQLimit, &ModelC::Set3DCQLimit);
    m_poBeep = AddChoice(BEEP_WHEN_TOK, BEEPS, &ModelC::GetBeepBehaviour, &ModelC::SetBeepBehaviour);
}

void AutoPointsPageC::RefreshControls()
{
    // The full list has to be back before the base class selects the stored interval. ShowStates
    // may have shortened it, and a stored 0.2 s would then find no entry. The copy is renewed
    // before the lines are filled from it, so entries not taken over are dropped.
    FillChoice(*m_poInterval->GetComboBoxInputCtrl(), INTERVALS);
    model().SetSettings(m_poConfig->GetSettings());
    SettingsPageC::RefreshControls();
}

void AutoPointsPageC::UpdateData()
{
    // Must come first: it brings the lines into the copy, which is then handed over as a whole.
    // From then on observers work with the new settings, though nothing has been written to the
    // configuration yet.
    SettingsPageC::UpdateData();
    m_poConfig->SetSettings(model().GetSettings());
}

// Works from what is selected in the lines, not from the model, so it fits choices that have not
// been taken over yet.
void AutoPointsPageC::ShowStates()
{
    // Without the line for availability, auto points count as available.
    const bool isUsed = !m_poAvailable || chosen(m_poAvailable);
    const int condition = chosen(m_poCondition);
    const bool isMonitored = chosen(m_poMonitor);
    m_poInterval->SetInvisible(condition != ModelC::ALC_Time);
    m_poDistance->SetInvisible(condition != ModelC::ALC_Distance &&
                               condition != ModelC::ALC_DistanceOrHeight);
    m_poHeight->SetInvisible(condition != ModelC::ALC_Height && condition != ModelC::ALC_DistanceOrHeight);
    m_poStandingWithin->SetInvisible(condition != ModelC::ALC_StopAndGo);
    m_poStandingFor->SetInvisible(condition != ModelC::ALC_StopAndGo);

    const ChoicesT intervals = IntervalsFor(chosen(m_poStore));
    // The shortest interval still allowed takes the place of one that has gone: 100 for the job, 5
    // for a receiver without the restriction. Even the shortened list keeps eleven entries, so
    // there is always a first one.
    Offer(*m_poInterval, intervals, static_cast<short>(intervals.front().value));
    // BB_Never is in both lists and can therefore always be selected. Whoever chose the beep for
    // quality and then turns monitoring off ends up with no beep.
    Offer(*m_poBeep, isMonitored ? ChoicesT(BEEPS) : BEEPS_FOR_POINTS, ModelC::BB_Never);
    // The line for availability is left out on purpose: locked along with the others, it could not
    // be used to switch auto points on again. The limit needs monitoring as well.
    for (GUI::ComboLineCtrlC* const line :
         {m_poCondition, m_poInterval, m_poDistance, m_poHeight, m_poStandingWithin, m_poStandingFor,
          m_poStore, m_poStart, m_poMonitor, m_poLimit, m_poBeep})
        if (line)
            line->SetCtrlState(StateIf(isUsed && (line != m_poLimit || isMonitored)));
    isUsed ? EnableFunctionKey(KEY_F3) : DisableFunctionKey(KEY_F3);
}

void AutoPointsPageC::OnF3Pressed() { (new EditAutoMaskControllerC(GUI::SP_GPS))->Run(); }

}  // namespace

// The settings

void AutoPntsConfigModelC::LoadConfigData()
{
    // Read into a model of its own, so that SetSettings can compare the result with the present
    // values and announce only real differences. If reading fails, the defaults are used, and the
    // caller is not told.
    AutoPntsConfigModelC stored;
    if (stored.m_oSettings.get(GetConfigSetProxy()) != RC_OK)
        stored.m_oSettings.setDefault();
    if (IsSmallInstrument()) {
        // On small instruments the user cannot choose these two.
        stored.SetAutoLogAvailable(true);
        stored.SetAutoStartMode(false);
    }
    SetSettings(stored.m_oSettings);
}

bool AutoPntsConfigModelC::StoreConfigData()
{
    return m_oSettings.activate(GetConfigSetProxy(), true) == RC_OK;
}

void AutoPntsConfigModelC::SetSettings(const SettingsT& settings)
{
    // The new values are in place before the first notification, so an observer that reads the
    // model back sees the complete new set and not a mixture.
    const SettingsT before = std::exchange(m_oSettings, settings);
    const auto tell = [&](auto SettingsT::*setting, NotificationT change) {
        if (before.*setting != settings.*setting)
            m_oSubject.Notify(change);
    };
    // Only these four are announced. Interval, distances, quality and beep change silently, so
    // whoever uses them must read them afresh, not keep them. The store kind is told before the
    // condition, and AutoLogEngineC reacts to both.
    tell(&SettingsT::available, NC_ON_AUTO_LOG_AVAILABLE_CHANGED);
    tell(&SettingsT::storeKind, NC_ON_AUTO_LOG_STORE_KIND_CHANGED);
    tell(&SettingsT::condition, NC_ON_AUTO_LOG_CONDITION_CHANGED);
    tell(&SettingsT::autoStart, NC_ON_AUTO_LOG_AUTO_START_CHANGED);
}

}  // namespace FWK

namespace GPM {

namespace {

constexpr long DLG_MAIN = 1;

}  // namespace

AutoPntsConfigPageControllerC::AutoPntsConfigPageControllerC(AutoPntsConfigModelC* model)
{
    SetModel(model);
    // Comes before the page is created, so the page finds the stored values. Observers of the
    // model may be notified here already, if these differ from what it held.
    model->LoadConfigData();
    AddDialog(DLG_MAIN, new FWK::AutoPointsPageC(model), true);
}

void AutoPntsConfigPageControllerC::OnControllerClosed(long code)
{
    // With any other code the lines are not taken over and the model keeps what was loaded.
    // UpdateData has to come before StoreConfigData, which writes the model and not the lines. If
    // writing fails, the user is told, but the new settings stay in force in memory.
    if (code == EC_KEY_CONT) {
        GetDialog(DLG_MAIN)->UpdateData();
        if (!static_cast<AutoPntsConfigModelC&>(*GetModel()).StoreConfigData())
            FWK::Tell(SET_CONFIG_FAILED_TOK);
    }
    // Called whatever the code was, and last, after the dialog has been read.
    ControllerC::OnControllerClosed(code);
}

}  // namespace GPM
