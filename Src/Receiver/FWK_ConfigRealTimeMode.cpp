/*
 * Lets the user choose the real-time mode, the format of the corrections, the port they come in on
 * and the receiver and antenna of the reference station. The page holds fields made of two
 * functions, one that shows a value of the model and one that writes it back, while ShowStates
 * hides or locks lines by what is selected at the moment. On Accept the controller writes the page
 * into the model, activates the port, warns of lacking signals and goes on to the base class. The
 * option keys open further pages; takeOver moves the entries into the model before that, and the
 * page is refreshed from it when they close.
 */
#include "Receiver/FWK_ConfigRealTimeMode.h"

#include "ReceiverLock.h"
#include "RoverOptions.h"

#include "Framework/FWK_ControllerFactory.h"
#include "Framework/FWK_ControllerIds.h"
#include "Framework/FWK_Messages.h"
#include "Framework/FWK_Sensor.h"
#include "Receiver/FWK_ConfigSatSettings.h"

#include "CCF_Phones.h"
#include "CPI_Properties.h"
#include "CPI_Results.h"
#include "Tokens/Receiver.h"

namespace FWK {

using CPI::HasProperty;
using GUI::BaseCtrlC;
using InputT = CCF::RtmeInConfigItemC;
using ModelT = ConfigRealTimeModeModelC;

namespace {

constexpr ChoiceT MODES[] = {{MODE_ROVER_TOK, RTM_Rover}, {NONE_CHOICE_TOK, RTM_None}};

struct FormatT {
    int property;
    RealTimeDataT data;
};

// The order is that of the list on the page. The first entry whose property is present also serves
// as the fallback of fillFormats, so moving entries changes what is preselected.
constexpr FormatT FORMATS[] = {
    {CPI::PROP_FORMAT_OWN, RTD_Talvex},           {CPI::PROP_FORMAT_OWN_4G, RTD_Talvex_4G},
    {CPI::PROP_FORMAT_CMR, RTD_CmrCmrPlus},       {CPI::PROP_FORMAT_RTCM3, RTD_Rtcm3},
    {CPI::PROP_FORMAT_RTCM_1_2, RTD_Rtcm1_2},     {CPI::PROP_FORMAT_RTCM_9_2, RTD_Rtcm9_2},
    {CPI::PROP_FORMAT_RTCM_18_19, RTD_Rtcm18_19}, {CPI::PROP_FORMAT_RTCM_20_21, RTD_Rtcm20_21}};

struct ReceiverT {
    const wchar_t* name;
    std::uint8_t id;
};

/** Receivers of reference stations, the present ones first. */
constexpr ReceiverT RECEIVERS[] = {{L"Heron", InputT::Heron},
                                   {L"Heron GG", InputT::HeronGG},
                                   {L"Heron+ GNSS", InputT::HeronGNSS},
                                   {L"Heron+", InputT::HeronP},
                                   {L"Finch", InputT::Finch},
                                   {L"Finch GG", InputT::FinchGG},
                                   {L"Finch+ GNSS", InputT::FinchGNSS},
                                   {L"Finch+", InputT::FinchP},
                                   {L"Wren", InputT::Wren},
                                   {L"Wren+", InputT::WrenP},
                                   {L"Auk Pro", InputT::AukPro},
                                   {L"Auk GG Pro", InputT::AukGGPro},
                                   {L"Auk Lite", InputT::AukLite},
                                   {L"Auk Classic", InputT::Auk},
                                   {L"Auk+ GNSS", InputT::AukGNSS},
                                   {L"Auk+", InputT::AukP},
                                   {L"DoveX", InputT::DoveX},
                                   {L"DoveT", InputT::DoveT},
                                   {L"DoveXC", InputT::DoveXC},
                                   {L"DoveTC", InputT::DoveTC},
                                   {L"Pochard", InputT::Pochard},
                                   {L"PochardC", InputT::PochardC},
                                   {L"PochardCS", InputT::PochardCS},
                                   {L"PochardCSC", InputT::PochardCSC},
                                   {L"Dunlin", InputT::Dunlin},
                                   {L"SkuaC", InputT::SkuaC},
                                   {L"Dipper", InputT::Dipper},
                                   {L"Petrel", InputT::Petrel},
                                   {L"Tanager", InputT::Tanager},
                                   {L"Waxwing", InputT::Waxwing},
                                   {L"Kinglet", InputT::Kinglet},
                                   {L"Warbler", InputT::Warbler},
                                   {L"Jacana", InputT::Jacana},
                                   {L"Shrike", InputT::Shrike},
                                   {L"Shrike+", InputT::Shrike_PLUS},
                                   {L"Coot", InputT::Coot},
                                   {L"Thrush", InputT::Thrush},
                                   {L"Linnet", InputT::Linnet},
                                   {L"Oriole", InputT::Oriole},
                                   {L"Crake", InputT::Crake},
                                   {L"Topcon", InputT::TOPCON},
                                   {L"Trimble", InputT::TRIMBLE},
                                   {L"Magellan", InputT::MAGELLAN},
                                   {L"Javad", InputT::JAVAD}};

const StandInControllerFactoryC<ConfigRealTimeModeControllerC, CTL_CONFIG_REAL_TIME> s_controller;

/** Formats without carrier phases: receiver and antenna of the reference station do not matter for them. */
bool IsCodeOnly(RealTimeDataT data) { return data == RTD_Rtcm1_2 || data == RTD_Rtcm9_2; }

// Reads the settings afresh from the configuration set at each call, so what the SBAS page has
// stored there is seen at the next refresh.
CCF::SatSettingsConfigC SatellitesOf(const ConfigModelC& model)
{
    CCF::SatSettingsConfigC satellites;
    satellites.get(model.GetConfigSetProxy());
    return satellites;
}

// Only warns and refuses nothing. Where GetCDVRELRtmeMsgType returns false there is no message
// type to check, so the satellite settings are not even read and the user sees nothing.
void TellWhenSignalsAreLacking(const ConfigModelC& model, RealTimeDataT data)
{
    CDV::REL::eRtmeMsg message{};
    if (ModelT::GetCDVRELRtmeMsgType(data, message) && !SatellitesOf(model).IsFullySupported(message))
        ShowMessage(MsgDefC(MSG_FORMAT_LACKS_SIGNALS));
}

}  // namespace

// The page

ConfigRealTimeModeDlgC::ConfigRealTimeModeDlgC(ModelT* model, GUI::FunctionKeyI* options)
    : SettingsPageC(model), m_poOptions(options),
      m_poMode(AddChoice(REAL_TIME_MODE_TOK, MODES, &ModelT::GetRealTimeMode, &ModelT::SetRealTimeMode)),
      m_poData(AddChoice(CORRECTIONS_FORMAT_TOK, {}))
{
    // Reduced GNSS alone is not enough for F4 on the port line: without two sensor modes, the
    // reduced port keys must be present too.
    const bool addresses = HasProperty(CPI::PROP_TWO_SENSOR_MODES) ||
                           (HasProperty(CPI::PROP_REDUCED_GNSS) && HasProperty(CPI::PROP_REDUCED_PORT_KEYS));
    SetTitleTok(CORRECTIONS_TITLE_TOK);
    SetHelpTok(CORRECTIONS_HELP_TOK);
    // The format line was created without items and without access to the model, because its items
    // depend on the SBAS tracking, which can change while the page exists. This field refills it
    // at each refresh and writes the selection back.
    AddField([this] { fillFormats(); }, [this] { this->model().SetRealTimeData(chosenData()); });
    InsertEmptyLineHalf();
    m_oPort.HideNotAvailableItems(true);
    m_oPort.EnableF4OnParent(DevicesModelC::DMC_RealTime, addresses);
    m_oPort.EnableF5OnParent(DevicesModelC::DMC_RealTime, true);
    m_oPort.SetInterfaceConfigID(EditPortDeviceCtrlC::IFC_ROVER);
    m_oPort.SetPortType(EditPortDeviceCtrlC::PORTS_ORDINARY | EditPortDeviceCtrlC::PORTS_NETWORK);
    m_oPort.SetModel(model);
    m_oPort.AddToDialog(this);
    // The port control is not a line made by AddChoice, so its value is carried between control
    // and model here.
    AddField([this] { m_oPort.SetPort(this->model().GetInput().port); },
             [this] { this->model().SetPort(m_oPort.GetPort()); });
    InsertEmptyLineHalf();
    addStation();
    // Warns as soon as another format is picked. Accept checks again, for a page that is confirmed
    // without touching this line.
    WhenChanged(m_poData, [this] { TellWhenSignalsAreLacking(this->model(), chosenData()); });
}

// Adds the two lines about the reference station below the port. Unlike the formats, the receivers
// depend on instrument properties alone, so one filling at construction is enough.
void ConfigRealTimeModeDlgC::addStation()
{
    m_poSensor = AddChoice(REFERENCE_SENSOR_TOK, {}, &ModelT::GetRefSensor, &ModelT::SetRefSensor);
    GUI::ComboBoxCtrlC& sensors = *m_poSensor->GetComboBoxInputCtrl();
    // SkuaC is listed only when both properties are present; the other receivers are listed on
    // each instrument.
    const bool hasSkua = HasProperty(CPI::PROP_REDUCED_GNSS) && HasProperty(CPI::PROP_SECOND_BRAND);
    for (const ReceiverT& receiver : RECEIVERS)
        if (receiver.id != InputT::SkuaC || hasSkua)
            sensors.AddItemStr(receiver.name, receiver.id);
    sensors.AddItemTok(UNKNOWN_ANTENNA_TOK, 0, InputT::RCV_UNKNOWN);

    m_poAntenna = new AntennaComboLineC(AntennaMgtModelC::USAGE_GNSS, AntennaMgtModelC::KIND_REFERENCE);
    m_poAntenna->GetTextCtrl()->SetTextTok(REFERENCE_ANTENNA_TOK);
    AddCtrl(m_poAntenna);
    AddField(
        [this] {
            m_poAntenna->SetConfigSetProxy(model().GetConfigSetProxy());
            m_poAntenna->SetAntenna(model().GetRefAntenna());
        },
        [this] {
            // An empty line leaves the antenna in the model as it was, instead of overwriting it
            // with an empty name.
            if (!m_poAntenna->IsEmpty())
                model().SetRefAntenna(m_poAntenna->GetAntennaName());
        });
}

/** While the receiver tracks satellites that send corrections, they are offered as a format. */
void ConfigRealTimeModeDlgC::fillFormats()
{
    GUI::ComboBoxCtrlC& box = *m_poData->GetComboBoxInputCtrl();
    // This runs at each refresh; without emptying the box first, the formats would be listed again
    // below the old ones.
    box.SetEmpty();
    for (const FormatT& format : FORMATS)
        if (HasProperty(format.property))
            box.AddItemStr(ModelT::getRtcmFormatAsString(format.data), format.data);
    const CCF::SatSettingsConfigC satellites = SatellitesOf(model());
    // The entry bears the name of the system in use: an sbasMode of 2 gives "EGNOS", the third of
    // the names.
    if (satellites.sbasTracking)
        box.AddItemStr(SbasName(satellites.sbasMode), RTD_WaasEgnosMsat);
    // The stored format may no longer be on offer, for instance corrections from satellites after
    // SBAS tracking was switched off. The first entry is selected then, and it reaches the model
    // with the next update.
    if (!box.SetSelectedId(model().GetStoredData()))
        box.SetSelectedIndex(0);
}

// Like chosenData, asks the control and not the model, so that the states of the lines and keys
// follow a selection which has not been written back yet.
RealTimeModeT ConfigRealTimeModeDlgC::chosenMode() const
{
    return RealTimeModeT(m_poMode->GetComboBoxInputCtrl()->GetSelectedId());
}

RealTimeDataT ConfigRealTimeModeDlgC::chosenData() const
{
    return RealTimeDataT(m_poData->GetComboBoxInputCtrl()->GetSelectedId());
}

/** Without corrections only the mode is shown. */
void ConfigRealTimeModeDlgC::ShowStates()
{
    const bool rover = chosenMode() == RTM_Rover;
    const RealTimeDataT data = chosenData();
    // While the receiver is in use each line set below is locked, whatever its own condition says.
    const auto state = [](bool enabled) {
        return enabled && !IsReceiverInUse() ? BaseCtrlC::CS_ReadWrite : BaseCtrlC::CS_Disabled;
    };
    // Lines are found by their type, so a combo line added to the page later is hidden as well.
    // The mode line is left out, since otherwise the user could not switch the corrections on
    // again.
    forEachChild([this, rover](GUI::WidgetC& widget) {
        auto* const line = dynamic_cast<GUI::ComboLineCtrlC*>(&widget);
        if (line && line != m_poMode)
            line->SetInvisible(!rover);
    });
    // Corrections from satellites need neither port nor station. With RTD_Rtcm9_2 in rover mode
    // the port can be edited but receiver and antenna are locked, with RTD_Rtcm3 all three can be
    // edited, and with RTD_WaasEgnosMsat none.
    const bool fromStation = data != RTD_WaasEgnosMsat;
    m_poMode->SetCtrlState(state(true));
    m_poData->SetCtrlState(state(true));
    m_oPort.SetCtrlState(state(rover && fromStation));
    m_poSensor->SetCtrlState(state(fromStation && !IsCodeOnly(data)));
    m_poAntenna->SetCtrlState(state(fromStation && !IsCodeOnly(data)));
    // Without a handler for the keys none are set. RTD_None tells addOptionKeys that there are no
    // corrections, which withdraws all four keys.
    if (m_poOptions)
        addOptionKeys(rover ? data : RTD_None);
    if (IsReceiverInUse())
        ShowMsgTok(LOCKED_BY_SURVEY_TOK);
}

// Sets each of its keys at each call, with an empty definition when it is not offered; otherwise a
// key of the format chosen before would remain. RTD_Rtcm1_2 on an instrument that is no total
// station gives F2 but not SHIFT F4, as that filter is for formats with carrier phases.
void ConfigRealTimeModeDlgC::addOptionKeys(RealTimeDataT data)
{
    const auto offer = [this](FncKeys key, unsigned short text, bool offered) {
        SetFunctionKey(key, offered ? FKDef(text, m_poOptions) : FKDef());
    };
    const bool rover = data != RTD_None;
    const bool fromStation = rover && data != RTD_WaasEgnosMsat;
    offer(KEY_F2, ROVER_OPTIONS_KEY_TOK, fromStation);
    // Depends on the mode and not on the source, so prediction is offered for corrections from
    // satellites too.
    offer(KEY_SHIFT_F3, PREDICTION_KEY_TOK, rover && IsTotalStation() && HasProperty(CPI::PROP_GLONASS));
    offer(KEY_SHIFT_F4, FILTER_KEY_TOK, fromStation && !IsCodeOnly(data) && !IsTotalStation());
    offer(KEY_SHIFT_F5, SBAS_TOK, rover && !IsTotalStation() && HasProperty(CPI::PROP_SBAS_KEY));
}

// Succeeds without touching the port when no corrections are wanted or when they come from
// satellites. Otherwise the result is that of the port control. Both Accept and the rover options
// use it.
bool ConfigRealTimeModeDlgC::ActivatePort()
{
    return chosenMode() == RTM_None || chosenData() == RTD_WaasEgnosMsat || m_oPort.ActivateSelectedPort();
}

// Its controller

ConfigRealTimeModeControllerC::ConfigRealTimeModeControllerC()
{
    // The controller passes itself as the handler of the option keys, so their presses arrive in
    // the OnF2Pressed and OnSHF methods below.
    AddDialog(0, new ConfigRealTimeModeDlgC(&model(), this), true);
}

bool ConfigRealTimeModeControllerC::Accept()
{
    auto* const page = static_cast<ConfigRealTimeModeDlgC*>(GetDialog(0));
    // Must come before the checks, as the warning further down reads the format from the model.
    page->UpdateData();
    const CCF::ConfigSetProxyPtrT set = model().GetConfigSetProxy();
    // Activation is tried in either case; keepUnaccessiblePort only decides whether a failure
    // keeps the page open. Without a configuration set a failure does keep it open.
    if (!page->ActivatePort() && !(set && set->keepUnaccessiblePort))
        return false;
    TellWhenSignalsAreLacking(model(), model().GetRealTimeData());
    return ConfigModelPageC::Accept();
}

bool ConfigRealTimeModeControllerC::StoreConfigData()
{
    const RealTimeDataT data = model().GetRealTimeData();
    // Worked out before the base class stores, so that nothing the storing does to the model can
    // alter the decision. A change from CMR to RTCM 3 with the automatic coordinate system enabled
    // gives true; storing RTCM 3 again unchanged gives false.
    const bool newSystem = (data == RTD_Rtcm3 || data == RTD_Talvex_4G) && model().GetRealTimeDataChanged() &&
                           model().IsAutoCoordSystemEnabled();
    // When storing fails, the coordinate system in use stays as it is.
    if (!ConfigModelPageC::StoreConfigData())
        return false;
    if (newSystem)
        ActivateDefaultCoordinateSystem();
    return true;
}

// To be called before a further page opens on the model. Without it that page would work on old
// values, and the refresh after its closing would overwrite what the user had entered here.
ModelT* ConfigRealTimeModeControllerC::takeOver()
{
    GetDialog(0)->UpdateData();
    return &model();
}

void ConfigRealTimeModeControllerC::OnF2Pressed()
{
    // Holds a plain pointer to the page, so it may be called only as long as this controller's
    // page exists.
    const auto putDevice = [page = static_cast<ConfigRealTimeModeDlgC*>(GetDialog(0))] {
        return page->ActivatePort();
    };
    AddController(0, new ConfAddRoverOptTabbedControllerC(this, takeOver(), putDevice), true);
}

void ConfigRealTimeModeControllerC::OnSHF3Pressed()
{
    AddController(0, new ConfigRTKPredictionControllerC(this, takeOver()), true);
}

void ConfigRealTimeModeControllerC::OnSHF4Pressed()
{
    AddController(0, new ConfigHeightFilterControllerC(this, takeOver()), true);
}

void ConfigRealTimeModeControllerC::OnSHF5Pressed()
{
    auto* const page = new ConfigSBAS_TrackingCtrlC;
    // The SBAS page has a model of its own and shares only the configuration set. It is handed
    // over before the page is added; fillFormats later reads the new tracking from that same set.
    static_cast<ConfigModelC*>(page->GetModel())->SetConfigSetProxy(takeOver()->GetConfigSetProxy());
    AddController(0, page, true);
}

/** The page that closed may have changed the format, or which formats there are. */
void ConfigRealTimeModeControllerC::OnActiveControllerClosed(long id, long)
{
    DestroyController(id);
    // Runs fillFormats again, so the entry for corrections from satellites appears, changes its
    // name or goes.
    GetDialog(0)->RefreshControls();
    // Radios do not ask for NTRIP, and a phone in the internet reaches it.
    const auto device = static_cast<ConfigRealTimeModeDlgC*>(GetDialog(0))->GetDevice();
    // The cast gives null for a device that is no phone, and then no message is shown.
    const auto* const phone = dynamic_cast<const CCF::ITF::PhoneProxyC*>(device.ptr());
    if (model().GetNtripConfigData().casterType && phone && !phone->isGprsMode())
        GetDialog(0)->ShowMsgTok(NTRIP_NEEDS_NET_TOK);
}

}  // namespace FWK
