/*
 * Lets the user set which reference stations the rover accepts, how it logs in to an NTRIP caster
 * and what it does with the data that networks send. The tabs edit one shared model: UpdateData
 * moves the lines into it, Accept checks it, and storing it also hands it to the model of the
 * real-time mode page. A network chosen on the first tab reaches the tab for sent systems through
 * the subject of the model. F4 and F5 open further pages, whose results are taken over when they
 * close.
 */
#include "RoverOptions.h"

#include "Mountpoints.h"
#include "ReceiverLock.h"

#include "CoordSystems/FWK_CrdSysManagement.h"
#include "Framework/FWK_ExecuteTester.h"
#include "Framework/FWK_Messages.h"
#include "Interfaces/FWK_ConfigScanRefStation.h"
#include "Jobs/FWK_AppSystemInfo.h"
#include "Jobs/FWK_DefaultSystem.h"
#include "Jobs/FWK_NamedRecords.h"
#include "Jobs/FWK_TransactionManager.h"
#include "Receiver/FWK_ConfigNmeaGgaSend.h"
#include "Settings/FWK_DeviceOnPort.h"
#include "Settings/FWK_SettingsPage.h"

#include "CPI_Properties.h"
#include "CPI_Results.h"
#include "GUI_SubSystem.h"
#include "Tokens/Receiver.h"

namespace FWK {

using CPI::HasProperty;
using GUI::BaseCtrlC;
using InputT = CCF::RtmeInConfigItemC;
using ModelT = ConfigAddRoverOptionsModelC;

namespace {

constexpr ChoiceT ACCEPTANCES[] = {{ACCEPT_CHOSEN_TOK, InputT::ACCEPT_USERDEF},
                                   {ACCEPT_FIRST_TOK, InputT::ACCEPT_1ST},
                                   {ACCEPT_ANY_TOK, InputT::ACCEPT_ANY}};
constexpr ChoiceT NETWORKS[] = {
    {NONE_CHOICE_TOK, CCF::SERVICE_NONE},       {SERVICE_NEAREST_TOK, CCF::SERVICE_NEAREST},
    {SERVICE_I_WEAVE_TOK, CCF::SERVICE_WEAVEI}, {SERVICE_WEAVE_TOK, CCF::SERVICE_WEAVE},
    {NETWORK_VRS_TOK, CCF::SERVICE_VRS},        {NETWORK_FKP_TOK, CCF::SERVICE_FKP}};
constexpr ChoiceT INFORMATION[] = {
    {NONE_CHOICE_TOK, 0},
    {SHOW_MESSAGES_TOK, InputT::INFO_MESSAGES_SHOW},
    {LOG_MESSAGES_TOK, InputT::INFO_MESSAGES_LOG},
    {SHOW_AND_LOG_MESSAGES_TOK, InputT::INFO_MESSAGES_SHOW | InputT::INFO_MESSAGES_LOG}};
// The index is the version constant, from CCF::RTCM1_x to CCF::RTCM2_3, so the order has to match
// those constants.
constexpr const wchar_t* RTCM_VERSIONS[] = {L"1.x", L"2.1", L"2.2", L"2.3"};
constexpr int ACCESS_LENGTH = 36;
constexpr int USER_ID_LENGTH = 16;

/** The smallest instruments take corrections of single stations only. */
bool HasNetworks() { return HasProperty(CPI::PROP_NTRIP) || !HasProperty(CPI::PROP_REDUCED_GNSS); }

bool SendsSystems(RealTimeDataT data) { return data == RTD_Rtcm3 || data == RTD_Talvex_4G; }

// The highest station number offered for a format: 1023 for RTCM 2, 4095 for RTCM 3 and
// RTD_Talvex_4G, 31 for the others.
long StationIdMax(RealTimeDataT data) { return IsRtcm2(data) ? 1023 : SendsSystems(data) ? 4095 : 31; }

// Joins a line's own condition with the lock: even a true condition gives CS_Disabled while the
// receiver is in use.
BaseCtrlC::CtrlStateT UsableIf(bool enabled)
{
    return enabled && !IsReceiverInUse() ? BaseCtrlC::CS_ReadWrite : BaseCtrlC::CS_Disabled;
}

}  // namespace

// Reference station

class ConfigAddRoverOptionsDlgC : public SettingsPageC<ModelT> {
public:
    ConfigAddRoverOptionsDlgC(ModelT* model, GUI::FunctionKeyI& controller);

private:
    void addStation();
    void addUser();
    void addRtcm2();
    // Reads the control, not the model, so that ShowStates follows a choice that UpdateData has
    // not moved to the model yet.
    short chosen(const GUI::ComboLineCtrlC* line) const
    {
        return line->GetComboBoxInputCtrl()->GetSelectedId();
    }

    void ShowStates() override;

    GUI::FunctionKeyI& m_oController;
    GUI::ComboLineCtrlC* m_poAcceptance = nullptr;
    GUI::ComboLineCtrlC* m_poStation = nullptr;
    GUI::ComboLineCtrlC* m_poNetwork = nullptr;
    GUI::ComboLineCtrlC* m_poSendUserId = nullptr;
    std::vector<GUI::ComboLineCtrlC*> m_vUserIds;
    std::vector<GUI::ComboLineCtrlC*> m_vRtcm2;
};

ConfigAddRoverOptionsDlgC::ConfigAddRoverOptionsDlgC(ModelT* model, GUI::FunctionKeyI& controller)
    : SettingsPageC(model), m_oController(controller)
{
    SetTitleTok(ROVER_OPTIONS_TITLE_TOK);
    SetHelpTok(ROVER_OPTIONS_HELP_TOK);
    addStation();
    addUser();
    addRtcm2();
    if (HasNetworks())
        SetFunctionKey(KEY_F4, FKDef(SEND_POSITION_KEY_TOK, &controller));
}

void ConfigAddRoverOptionsDlgC::addStation()
{
    m_poAcceptance =
        AddChoice(ACCEPT_STATION_TOK, ACCEPTANCES, &ModelT::GetRefAcceptance, &ModelT::SetRefAcceptance);
    // The upper limit is provisional; ShowStates sets the one that belongs to the format.
    m_poStation = AddNumber(GUI::IC_Integer, STATION_ID_TOK, 0, StationIdMax(RTD_None), model(),
                            &ModelT::GetRefStnId, &ModelT::SetRefStnId);
    m_poNetwork = AddChoice(NETWORK_SERVICE_TOK, NETWORKS, &ModelT::GetRefNetwork, &ModelT::SetRefNetwork);
    InsertEmptyLineHalf();
    // The notification carries the choice from the control, as the model may still hold the former
    // network. ConfigRTCMOptionsDlgC listens to it and adapts its lines, though it is another tab.
    WhenChanged(m_poNetwork, [this] {
        model().GetSubject()->Notify(ModelT::EVENT_NETWORK, static_cast<unsigned long>(chosen(m_poNetwork)));
    });
}

void ConfigAddRoverOptionsDlgC::addUser()
{
    m_poSendUserId = AddYesNo(SEND_USER_ID_TOK, &ModelT::IsUserIdSent, &ModelT::SetSendUserId);
    for (const auto& [label, first] : {std::pair(USER_ID_1_TOK, true), std::pair(USER_ID_2_TOK, false)}) {
        m_vUserIds.push_back(AddText(
            label, USER_ID_LENGTH, [first](ModelT& shown) { return shown.GetUserId(first); },
            [first](ModelT& shown, const StringC& id) { shown.SetUserId(id, first); }));
    }
}

/** Adds the lines for what only RTCM 2 leaves open. */
void ConfigAddRoverOptionsDlgC::addRtcm2()
{
    CCF::SatSettingsConfigC satellites;
    satellites.get(model().GetConfigSetProxy());
    const bool newOnly = CCF::SensorTypePropertiesC().needsRtcm22ForGlonass() &&
                         (satellites.trackedSystems & CCF::SatSettingsConfigC::GLONASS);
    GUI::ComboLineCtrlC* const version =
        AddChoice(RTCM_VERSION_TOK, {}, &ModelT::GetRtcmVersion, &ModelT::SetRtcmVersion);
    // With newOnly, when the sensor needs 2.2 for GLONASS and GLONASS is tracked, the list holds
    // just 2.2 and 2.3. The constant picks the text and is also the ID of the item, which the
    // model gets back.
    for (short i = newOnly ? CCF::RTCM2_2 : CCF::RTCM1_x; i <= CCF::RTCM2_3; ++i)
        version->GetComboBoxInputCtrl()->AddItemStr(RTCM_VERSIONS[i], i);
    GUI::ComboLineCtrlC* const bits =
        AddChoice(BITS_PER_BYTE_TOK, {}, &ModelT::IsEightBitsPerByte, &ModelT::SetEightBitsPerByte);
    // The IDs are the bools of the model's getter: false, 0, for six bits and true, 1, for eight.
    bits->GetComboBoxInputCtrl()->AddItemStr(L"6", false);
    bits->GetComboBoxInputCtrl()->AddItemStr(L"8", true);
    m_vRtcm2 = {version, bits};
}

void ConfigAddRoverOptionsDlgC::ShowStates()
{
    const RealTimeDataT data = model().GetRealTimeData();
    const short acceptance = chosen(m_poAcceptance);
    // The limit is set anew each time, since a scan may have changed the format.
    m_poStation->GetIntegerInputCtrl()->SetRange(0, StationIdMax(data));
    m_poAcceptance->SetCtrlState(UsableIf(true));
    // A station number can be entered only when the user names the station; the other two
    // acceptances close the line.
    m_poStation->SetCtrlState(UsableIf(acceptance == InputT::ACCEPT_USERDEF));
    m_poNetwork->SetCtrlState(UsableIf(HasNetworks()));
    m_poSendUserId->SetCtrlState(UsableIf(true));
    for (GUI::ComboLineCtrlC* const line : m_vUserIds)
        line->SetCtrlState(UsableIf(chosen(m_poSendUserId) != 0));
    for (GUI::ComboLineCtrlC* const line : m_vRtcm2) {
        line->SetInvisible(!IsRtcm2(data));
        line->SetCtrlState(UsableIf(true));
    }
    const bool anyStation = acceptance == InputT::ACCEPT_ANY;
    // When any station will do, a scan has nothing to choose and the key is removed. Otherwise it
    // stays, but is disabled while the receiver is in use.
    SetFunctionKey(KEY_F5, anyStation ? FKDef() : FKDef(SCAN_KEY_TOK, &m_oController, !IsReceiverInUse()));
}

// NTRIP

class ConfigNTripDlgC : public SettingsPageC<ModelT> {
public:
    ConfigNTripDlgC(ModelT* model, GUI::FunctionKeyI& controller);

    /** The first line without which the caster lets nobody in; null when nothing is missing. */
    GUI::ComboLineCtrlC* GetMissingLine() const;
    StringC GetMountpoint() const { return m_vAccess.back()->GetStringInputCtrl()->GetString(); }
    // Changes only the line; the model gets the text with the next UpdateData.
    void SetMountpoint(const StringC& mountpoint)
    {
        m_vAccess.back()->GetStringInputCtrl()->SetString(mountpoint);
    }

private:
    bool isUsed() const { return m_poUse->GetComboBoxInputCtrl()->GetSelectedId() != 0; }
    void ShowStates() override;

    GUI::FunctionKeyI& m_oController;
    GUI::ComboLineCtrlC* m_poUse;
    /** User, password, mountpoint. */
    std::vector<GUI::ComboLineCtrlC*> m_vAccess;
};

ConfigNTripDlgC::ConfigNTripDlgC(ModelT* model, GUI::FunctionKeyI& controller)
    : SettingsPageC(model), m_oController(controller)
{
    SetTitleTok(ROVER_OPTIONS_TITLE_TOK);
    SetHelpTok(NTRIP_HELP_TOK);
    // Any positive caster type reads as yes, whereas yes always writes CASTER_CLIENT and no writes
    // CASTER_NONE.
    m_poUse = AddYesNo(
        USE_NTRIP_TOK, [](ModelT& shown) { return shown.GetCasterType() > 0; },
        [](ModelT& shown, bool use) {
            shown.SetCasterType(use ? CCF::NtripConfigItemC::CASTER_CLIENT
                                    : CCF::NtripConfigItemC::CASTER_NONE);
        });
    InsertEmptyLineHalf();
    // The order matters: GetMissingLine reports the first empty entry, index 1 gets the password
    // mode, and back() is taken for the mountpoint.
    m_vAccess = {
        AddText(USER_TOK, ACCESS_LENGTH, &ModelT::GetNtripUserId, &ModelT::SetNtripUserId),
        AddText(PASSWORD_TOK, ACCESS_LENGTH, &ModelT::GetNtripPassword, &ModelT::SetNtripPassword),
        AddText(NTRIP_MOUNTPOINT_TOK, ACCESS_LENGTH, &ModelT::GetNtripMountPnt, &ModelT::SetNtripMountPnt)};
    m_vAccess[1]->GetStringInputCtrl()->SetPwdMode(true);
}

void ConfigNTripDlgC::ShowStates()
{
    m_poUse->SetCtrlState(UsableIf(true));
    for (GUI::ComboLineCtrlC* const line : m_vAccess)
        line->SetCtrlState(UsableIf(isUsed()));
    // The key needs a free receiver as well as a caster in use, because the settings are stored
    // before the table is fetched.
    SetFunctionKey(KEY_F5, FKDef(SOURCE_TABLE_KEY_TOK, &m_oController, isUsed() && !IsReceiverInUse()));
    if (IsReceiverInUse())
        ShowMsgTok(LOCKED_BY_SURVEY_TOK);
}

GUI::ComboLineCtrlC* ConfigNTripDlgC::GetMissingLine() const
{
    // With a user but neither password nor mountpoint, this finds the password line. While no
    // caster is used, the result is dropped and null returned, so empty lines do no harm then.
    const auto missing = std::ranges::find_if(m_vAccess, &GUI::ComboLineCtrlC::IsEmpty);
    return isUsed() && missing != m_vAccess.end() ? *missing : nullptr;
}

// What networks send

namespace {

class ConfigRTCMOptionsDlgC : public OBS::CommandC, public SettingsPageC<ModelT> {
public:
    explicit ConfigRTCMOptionsDlgC(ModelT* model);

    void RefreshControls() override;

private:
    void OnOptions(unsigned short event, unsigned long network);

    std::vector<GUI::ComboLineCtrlC*> m_vLines;
    OBS::ObserverC m_oObserver{this, &ConfigRTCMOptionsDlgC::OnOptions};
};

ConfigRTCMOptionsDlgC::ConfigRTCMOptionsDlgC(ModelT* model) : SettingsPageC(model)
{
    SetTitleTok(ROVER_OPTIONS_TITLE_TOK);
    SetHelpTok(SENT_SYSTEM_HELP_TOK);
    if (HasProperty(CPI::PROP_AUTO_COORDINATE_SYSTEMS)) {
        m_vLines.push_back(
            AddYesNo(USE_SENT_SYSTEM_TOK, &ModelT::IsAutoCoordSystemEnabled, &ModelT::EnableAutoCoordSystem));
    }
    m_vLines.push_back(AddChoice(STATION_MESSAGES_TOK, INFORMATION, &ModelT::GetRTKInfoMsgConfig,
                                 &ModelT::SetRTKInfoMsgConfig));
    m_oObserver.Attach(model->GetSubject());
}

// The page may be built after the network was chosen, for instance when a scan changes the format,
// and has then missed the notification. So the states are also derived from the model here.
void ConfigRTCMOptionsDlgC::RefreshControls()
{
    SettingsPageC::RefreshControls();
    OnOptions(ModelT::EVENT_NETWORK, model().GetRefNetwork());
}

/** Only networks send coordinate systems and messages, single stations do not. */
void ConfigRTCMOptionsDlgC::OnOptions(unsigned short event, unsigned long network)
{
    if (event != ModelT::EVENT_NETWORK)
        return;
    for (GUI::ComboLineCtrlC* const line : m_vLines) {
        line->SetCtrlState(UsableIf(network != CCF::SERVICE_NONE));
        // ID 0 means no for the coordinate systems and none for the messages, so neither setting
        // stays on without a network.
        if (network == CCF::SERVICE_NONE)
            line->GetComboBoxInputCtrl()->SetSelectedId(0);
    }
}

}  // namespace

void ActivateDefaultCoordinateSystem()
{
    const auto* systems = AppSystemInfoC::Instance()->GetCoordSysDatabase();
    PutIntoForce(FindRecordByName<ODM::DbTransformationSetC>(systems, GetDefaultTrfSetName()).Ptr());
}

// The tabs

ConfAddRoverOptTabbedControllerC::ConfAddRoverOptTabbedControllerC(GUI::ControllerC* parent,
                                                                   ConfigRealTimeModeModelC* mode,
                                                                   std::function<bool()> putDevice)
    : RoverInputPageC(parent, mode), m_fPutDevice(std::move(putDevice)), m_poTabs(new GUI::TabbedDialogC),
      m_spMountpoints(new ConfigMountpntModelC)
{
    model().SetRealTimeModeModel(mode);
    m_poTabs->AddPage(new ConfigAddRoverOptionsDlgC(&model(), *this), GENERAL_TAB_TOK);
    if (HasNetworks()) {
        m_poNtrip = new ConfigNTripDlgC(&model(), *this);
        m_poTabs->AddPage(m_poNtrip, NTRIP_TAB_TOK);
    }
    // Has to follow the NTRIP tab, because adjustTabs works out the place of its tab from
    // m_poNtrip.
    adjustTabs();
    AddDialog(0, m_poTabs, true);
}

void ConfAddRoverOptTabbedControllerC::adjustTabs()
{
    // The optional tab comes last, at index 2 behind the general and NTRIP tabs, or at 1 without
    // NTRIP. It exists when the page count exceeds that index: with NTRIP, 3 pages mean that it is
    // there, 2 that it is not.
    const int last = m_poNtrip ? TAB_NTRIP + 1 : TAB_GENERAL + 1;
    const bool shown = m_poTabs->GetPageCount() > last;
    const bool wanted = SendsSystems(model().GetRealTimeData());
    // Nothing happens while both flags agree, so repeated calls add no second tab. A removed page
    // is deleted at once, and the controller keeps no pointer to it.
    if (wanted && !shown)
        m_poTabs->AddPage(new ConfigRTCMOptionsDlgC(&model()), SENT_SYSTEM_TAB_TOK);
    else if (shown && !wanted)
        delete m_poTabs->RemovePage(last);
}

// Asks the lines themselves, not the model. Instruments without the NTRIP tab pass, and so does a
// caster that is not used.
bool ConfAddRoverOptTabbedControllerC::checkNtrip()
{
    GUI::ComboLineCtrlC* const missing = m_poNtrip ? m_poNtrip->GetMissingLine() : nullptr;
    if (missing) {
        ShowMessage(MsgDefC(MSG_NTRIP_INCOMPLETE));
        m_poTabs->SelectPage(TAB_NTRIP);
        missing->SetFocus();
    }
    return !missing;
}

bool ConfAddRoverOptTabbedControllerC::checkNetwork()
{
    const std::uint8_t network = model().GetRefNetwork();
    // These three services need to know where the rover is; with FKP and WEAVE the check passes
    // without a sent position.
    const bool needsPosition =
        network == CCF::SERVICE_VRS || network == CCF::SERVICE_NEAREST || network == CCF::SERVICE_WEAVEI;
    // Whether a position is sent is asked of the real-time mode's model, because the page behind
    // F4 works on that one.
    if (!needsPosition || mode().GetInput().positionSending != InputT::SEND_NO_POSITION)
        return true;
    ShowMessage(MsgDefC(MSG_NETWORK_NEEDS_POSITION));
    m_poTabs->SelectPage(TAB_GENERAL);
    return false;
}

bool ConfAddRoverOptTabbedControllerC::Accept()
{
    // Comes before the checks, since checkNetwork reads the network from the model. It runs only
    // after checkNtrip has passed, so the user gets one message at a time.
    m_poTabs->UpdateData();
    if (!checkNtrip() || !checkNetwork())
        return false;
    // A single station sends no coordinate systems. The tab with that line does not exist for each format, so
    // the setting is switched off here.
    if (model().GetRefNetwork() == CCF::SERVICE_NONE)
        model().EnableAutoCoordSystem(false);
    return RoverInputPageC::Accept();
}

bool ConfAddRoverOptTabbedControllerC::LoadConfigData()
{
    const bool done = RoverInputPageC::LoadConfigData();
    // Show what the page of the real-time mode has, not what the set has. While corrections are off, the set
    // keeps no caster: a caster chosen here, or a station found by a scan, is only in the model of that page
    // until the page is stored.
    model().CopyOptions(mode());
    return done;
}

bool ConfAddRoverOptTabbedControllerC::StoreConfigData()
{
    if (!RoverInputPageC::StoreConfigData())
        return false;
    // Both must hold: a setting that did not change, or was just switched off, leaves the
    // coordinate system in force alone.
    if (model().AutoCoordSystemConfigChanged() && model().IsAutoCoordSystemEnabled())
        ActivateDefaultCoordinateSystem();
    return true;
}

void ConfAddRoverOptTabbedControllerC::HandOver(ConfigRealTimeModeModelC& mode) const
{
    // The format goes over only when it was changed in this model, which a scan can do; the
    // options go over each time.
    if (model().IsRealTimeDataDirty())
        mode.SetRealTimeData(model().GetRealTimeData());
    mode.CopyOptions(model());
}

void ConfAddRoverOptTabbedControllerC::OnF4Pressed()
{
    if (MemoryCardExecTesterC().IsMemoryCardAvailable()) {
        // Brings the network just chosen into the model, because the position page gets it as an
        // argument.
        m_poTabs->UpdateData();
        AddController(CTL_POSITION, new ConfigNmeaGgaSendControllerC(&mode(), model().GetRefNetwork()), true);
    }
}

void ConfAddRoverOptTabbedControllerC::OnF5Pressed()
{
    // Outside the general tab this counts on F5 coming from the NTRIP tab: findMountpoints uses
    // m_poNtrip without testing it for null.
    if (m_poTabs->GetActivePage() == TAB_GENERAL)
        scan();
    else
        findMountpoints();
}

void ConfAddRoverOptTabbedControllerC::scan()
{
    // The lines are refreshed from the model after the scan, so entries that are not in it by then
    // would be lost.
    m_poTabs->UpdateData();
    // The device has to be on its port before the scan page is made for it; when that is refused,
    // no page opens.
    if (!m_fPutDevice())
        return;
    auto* const page =
        new ConfigScanRefStationControllerC(ConfigScanRefStationControllerC::FROM_ROVER_OPTIONS,
                                            DeviceOn(model().GetPort(), model().GetConfigSetProxy()));
    page->SetPort(model().GetPort());
    // The scan page works on the model of this page, so its result needs no copying when it
    // closes.
    page->SetModel(&model());
    AddController(CTL_SCAN, page, true);
}

/** The caster is asked with stored settings: so the page is stored first. */
void ConfAddRoverOptTabbedControllerC::findMountpoints()
{
    // Both steps must succeed: the tabs are accepted first, then the real-time mode's model is
    // stored, whose set ReadSourceTable gets below.
    if (!AcceptPage(*m_poTabs) || !mode().StoreConfigData())
        return;
    // The list starts with the mountpoint in the line; the same field brings the user's pick back
    // when the list closes.
    m_spMountpoints->m_sMountpoint = m_poNtrip->GetMountpoint();
    if (m_spMountpoints->ReadSourceTable(mode().GetConfigSetProxy()))
        AddController(CTL_MOUNTPOINTS, new NtripSrcTableControllerC(this, m_spMountpoints.get()), true);
    else
        ShowMessage(MsgDefC(MSG_NTRIP_NO_SOURCE_TABLE));
}

void ConfAddRoverOptTabbedControllerC::OnActiveControllerClosed(long id, long code)
{
    if (id == CTL_POSITION) {
        // The position page was given the real-time mode's model, so the sent position is fetched
        // from there into the model of this page, whatever the close code is.
        model().CopySentPosition(mode());
    } else if (id == CTL_SCAN) {
        // The tabs are adjusted before the refresh, so that a tab added for a new format is
        // refreshed too.
        adjustTabs();
        m_poTabs->RefreshControls();
    } else if (code == EC_KEY_CONT) {
        // What remains is the list of mountpoints: only CONT takes the pick over, any other way
        // out leaves the line as it was.
        m_poNtrip->SetMountpoint(m_spMountpoints->m_sMountpoint);
    }
    DestroyController(id);
}

}  // namespace FWK
