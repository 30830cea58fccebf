/*
 * Lists the reference stations that a device receives and passes the selected one on to the
 * real-time settings. The page runs the configurator's scan from its activation to its closing,
 * and each report read successfully rebuilds the table together with m_aStations, whose index is
 * also the row id. Opened from a radio page, it can also change the radio's channel, with the scan
 * stopped meanwhile. On F1 the controller writes station number and data format to the rover
 * options or, on reduced instruments, may go on to the page of the real-time mode. Port and device
 * have to be set before the page is activated.
 */
#include "Interfaces/FWK_ConfigScanRefStation.h"

#include "Framework/FWK_ControllerFactory.h"
#include "Framework/FWK_ControllerIds.h"
#include "Framework/FWK_ListPage.h"
#include "Framework/FWK_ListView.h"
#include "Framework/FWK_MessageInfo.h"
#include "Interfaces/FWK_DeviceManagement.h"
#include "Settings/FWK_RealTimeModel.h"

#include "CCF_Configurator.h"
#include "CCF_Phones.h"
#include "CCF_Radios.h"
#include "CDV_Scan.h"
#include "CMN_Accessor.h"
#include "CPI_Properties.h"
#include "GUI_Desktop.h"
#include "Tokens/Interfaces.h"
#include "UTL_Log.h"

#include <span>

namespace FWK {

using namespace CDV::REL;
using CCF::ITF::ArWestRadioProxyC;
using CCF::ITF::CnnctDevProxyC;
using CCF::ITF::DeviceProxyPtrT;
using CCF::ITF::RadioProxyC;

namespace {

/** By eRtmeMsg. */
struct FormatT {
    const wchar_t* text;
    RealTimeDataT data;
};
// Indexed directly with the station's format, so the entries must keep the order of the
// enumeration. Several texts can share a data type: "RTCM 18,19" and "RTCM 1,2,18,19" both give
// RTD_Rtcm18_19.
constexpr FormatT FORMATS[] = {{L"RTCM 1,2", RTD_Rtcm1_2},         {L"RTCM 9,2", RTD_Rtcm9_2},
                               {L"RTCM 18,19", RTD_Rtcm18_19},     {L"RTCM 20,21", RTD_Rtcm20_21},
                               {L"RTCM 1,2,18,19", RTD_Rtcm18_19}, {L"RTCM 1,2,20,21", RTD_Rtcm20_21},
                               {L"RTCM v3.1", RTD_Rtcm3},          {L"Talvex", RTD_Talvex},
                               {L"CMR", RTD_CmrCmrPlus},           {L"CMR+", RTD_CmrCmrPlus},
                               {L"Talvex 4G", RTD_Talvex_4G}};

// Needs a station that IsShown has let through, because the table is read without a range check.
FormatT FormatOf(const RtmeInScanInfoT& station)
{
    // The maker's own format may come within CMR.
    const bool own = station.format == RTME_OWN || (station.format == RTME_CMR && station.flag);
    // Tested before the table is used: a CMR station with the flag set must give the own data type
    // and not RTD_CmrCmrPlus. The property changes the name alone, not the data type.
    if (own)
        return {CPI::HasProperty(CPI::PROP_SECOND_BRAND) ? L"Sentrel" : L"Talvex", RTD_Talvex};
    return FORMATS[station.format];
}

/** Few instruments offer the formats before RTME_OWN. */
bool IsShown(const RtmeInScanInfoT& station)
{
    // The cast turns a negative format into a very large number, so this one comparison keeps out
    // values on both sides of the table.
    return std::size_t(station.format) < std::size(FORMATS) &&
           (CPI::HasProperty(CPI::PROP_SCAN_ALL_FORMATS) || station.format >= RTME_OWN);
}

CCF::CommonConfiguratorC& Configurator() { return *CMN::CommonSystemAccessorC::getCommonConfigurator(); }

}  // namespace

/** Scans while it is open. */
class ConfigScanRefStationDlgC : public ListPageC {
public:
    ConfigScanRefStationDlgC(GUI::FunctionKeyI& controller, bool channels);

    void OnDialogActivated() override;
    void OnDialogClosed(long code) override;
    void OnTimer() override;
    void OnF2Pressed() override { changeChannel(-1); }
    void OnF3Pressed() override { changeChannel(+1); }
    void OnF4Pressed() override;

    /** Null when none is selected. */
    const RtmeInScanInfoT* GetSelected() const;
    // Counts the stations in the list; those that IsShown leaves out do not matter.
    bool HasSeveral() const { return m_aStations.size() > 1; }

    // Both are set by the controller. The scan start and the messages use the port; the connection
    // and the channel keys use the device.
    unsigned int m_uiPort = 0;
    DeviceProxyPtrT m_spDevice;

private:
    enum { COL_STATION, COL_LATENCY, COL_FORMAT };

    // Null when the device is not a radio, for example a phone.
    RadioProxyC* radio() const { return dynamic_cast<RadioProxyC*>(m_spDevice.ptr()); }
    bool looksForChannel() const;
    void start();
    void stop();
    void empty();
    void showKeys();
    void changeChannel(short step);
    void tell(unsigned short token, const StringC& log, short channel = 0);
    void OnRefStationScanned(unsigned short, unsigned long);

    // True when opened from a radio page; without it showKeys sets no channel keys.
    bool m_bChannels;
    /** This page has connected the device, so it has to hang up. */
    bool m_bConnected = false;
    // The channel that OnTimer reported last, kept so that the same one is not reported at each
    // tick.
    short m_nFoundChannel = 0;
    // The rows of the table in the same order. Fill and clear both together, or GetSelected
    // returns the wrong station.
    std::vector<RtmeInScanInfoT> m_aStations;
    OBS::ObserverC m_oScanObserver;
};

ConfigScanRefStationDlgC::ConfigScanRefStationDlgC(GUI::FunctionKeyI& controller, bool channels)
    : ListPageC(controller, new GUI::ListMultiColCtrlC), m_bChannels(channels),
      m_oScanObserver(this, &ConfigScanRefStationDlgC::OnRefStationScanned)
{
    SetCaptionTok(CONFIG_CAPTION_TOK);
    SetTitleTok(SCAN_TITLE_TOK);
    SetHelpTok(channels ? SCAN_CHANNELS_HELP_TOK : SCAN_HELP_TOK);
    GetTable()->DisableSearch();
    GetTable()->AddColTok(P_STN_ID_TOK, 0, COL_STATION);
    GetTable()->AddColTok(P_LATENCY_TOK, 0, COL_LATENCY);
    GetTable()->AddColTok(P_DATA_FORMAT_TOK, 0, COL_FORMAT);
    AddView(*GetTable(), {{ListColsT::CW_8, ListColsT::AL_LEFT, COL_STATION},
                          {ListColsT::CW_10, ListColsT::AL_RIGHT, COL_LATENCY},
                          {ListColsT::CW_AUTO, ListColsT::AL_RIGHT, COL_FORMAT}});
    GetTable()->SetConfig(0);
}

void ConfigScanRefStationDlgC::OnDialogActivated()
{
    const GUI::HourGlasC hourGlass;
    empty();
    showKeys();
    // Shown before connecting, so that a failure message can replace it.
    ShowMsgTok(SCAN_RUNS_TOK);
    auto* const connection = dynamic_cast<CnnctDevProxyC*>(m_spDevice.ptr());
    // A busy device is used as it is. m_bConnected then stays false, and closing the page leaves
    // that connection alone.
    if (connection && !m_spDevice->isBusy()) {
        m_bConnected = connection->connect() == RC_OK;
        if (!m_bConnected)
            ShowMsgTok(NO_CONNECTION_TOK);
    }
    start();
    ListPageC::OnDialogActivated();
}

// Undoes the activation in reverse: the scan ends before the connection that it may be using.
void ConfigScanRefStationDlgC::OnDialogClosed(long code)
{
    stop();
    KillTimer();
    // The flag is cleared in the same step, so a second call does not disconnect again. The cast
    // holds because the flag is set for a CnnctDevProxyC alone, provided the device has not been
    // exchanged since.
    if (std::exchange(m_bConnected, false))
        UTL_CHECK(dynamic_cast<CnnctDevProxyC&>(*m_spDevice).disconnect() == RC_OK);
    ListPageC::OnDialogClosed(code);
}

// Does nothing if the configurator has no scan controller; the list then stays empty.
void ConfigScanRefStationDlgC::start()
{
    if (auto* scanner = Configurator().getRtmeScanController()) {
        // The observer is attached before the scan starts, so the first report cannot slip by.
        m_oScanObserver.AttachHandle(scanner->getRtmeInScanInfoSubject());
        UTL_CHECK(Configurator().startRealtimeScanController(static_cast<std::uint8_t>(m_uiPort)) == RC_OK);
    }
}

// Counterpart of start. Changing the channel and searching again use the two as a pair around an
// otherwise open page.
void ConfigScanRefStationDlgC::stop()
{
    if (Configurator().getRtmeScanController())
        UTL_CHECK(Configurator().stopRealtimeScanController() == RC_OK);
    m_oScanObserver.Detach();
}

void ConfigScanRefStationDlgC::empty()
{
    GetTable()->DestroyAll();
    m_aStations.clear();
}

// The row id is the index in m_aStations; an id beyond its end counts as no selection. The pointer
// is valid until the next report or channel change clears the vector.
const RtmeInScanInfoT* ConfigScanRefStationDlgC::GetSelected() const
{
    const unsigned short row = GetTable()->GetSelectedId();
    return row < m_aStations.size() ? &m_aStations[row] : nullptr;
}

/** Each report brings the whole list; the user's choice stays. */
void ConfigScanRefStationDlgC::OnRefStationScanned(unsigned short, unsigned long)
{
    RtmeInScanInfoT heard[ScanControllerC::STATIONS_MAX];
    std::uint8_t count = 0;
    if (Configurator().getRtmeScanController()->getRtmeInScanInfoList(heard, count) != RC_OK)
        return;
    // The number has to be copied before empty() destroys the entry it is read from. -1 stands for
    // no selection.
    const int selected = GetSelected() ? GetSelected()->stationId : -1;
    empty();
    // The reported count is cut to the size of the array, so the loop cannot run past its end.
    for (const RtmeInScanInfoT& station :
         std::span(heard).first(std::min<std::size_t>(count, std::size(heard)))) {
        if (!IsShown(station))
            continue;
        // Taken after the filter, so row ids have no gaps. If the second of three stations is left
        // out, the third gets row 1.
        const auto row = static_cast<unsigned short>(m_aStations.size());
        m_aStations.push_back(station);
        GetTable()->AddRow(row);
        GetTable()->SetCellStr(COL_STATION, row, StringC().Format(L"%u", unsigned(station.stationId)));
        // The latency is divided by 1000 for display: 1250 appears as 1.25.
        GetTable()->SetCellStr(COL_LATENCY, row, StringC().Format(L"%.2f", station.latency / 1000.0));
        GetTable()->SetCellStr(COL_FORMAT, row, FormatOf(station).text);
        // A selected station that is missing from the new report is not selected again.
        if (station.stationId == selected)
            GetTable()->SetSelectedId(row);
    }
}

// Channels

bool ConfigScanRefStationDlgC::looksForChannel() const
{
    short channel = -1;
    const auto* const arWest = dynamic_cast<const ArWestRadioProxyC*>(m_spDevice.ptr());
    return arWest && arWest->getChannel(channel) == RC_OK && channel == 0;
}

void ConfigScanRefStationDlgC::showKeys()
{
    short channel = 0;
    // If the radio does not answer, the keys stay as they were.
    if (!m_bChannels || !radio() || radio()->getChannel(channel) != RC_OK)
        return;
    constexpr unsigned long ONE_SECOND = 1000 / GUI::lMS_PER_TICK;
    const bool automatic = looksForChannel();
    // Channel 0 makes an ArWest radio search by itself, so the down key must not lead there. With
    // a minimum of 0 and channel 1, lowest is 1 and "1 > 1" is false.
    const short lowest = std::max<short>(radio()->getMinChannel(), 1);
    SetFunctionKey(KEY_F2, FKDef(CHANNEL_DOWN_KEY_TOK, this, !automatic && channel > lowest));
    SetFunctionKey(KEY_F3, FKDef(CHANNEL_UP_KEY_TOK, this, !automatic && channel < radio()->getMaxChannel()));
    SetFunctionKey(KEY_F4, automatic ? FKDef(STATION_SCAN_KEY_TOK, this) : FKDef());
    // While the radio searches, OnTimer has to ask which channel it has found.
    if (automatic)
        SetTimer(ONE_SECOND, ONE_SECOND);
}

// The user reads the text of the token; the log gets its own fixed English text, after the same
// port prefix.
void ConfigScanRefStationDlgC::tell(unsigned short token, const StringC& log, short channel)
{
    const StringC prefix = DevicesModelC::GetPortShortName(m_uiPort) + L": ";
    ShowMsgStr(prefix + StringC().Format(StringC(0, token), int(channel)));
    LogMessage((prefix + log).ToNarrow().c_str());
}

// Steps from the channel that the radio reports now. There is no range check here: showKeys offers
// the keys according to the limits, and only if the device is a radio. The scan is stopped for the
// change and started again whatever the result.
void ConfigScanRefStationDlgC::changeChannel(short step)
{
    const GUI::HourGlasC hourGlass;
    short channel = 0;
    stop();
    long result = radio()->getChannel(channel);
    if (result == RC_OK) {
        channel = static_cast<short>(channel + step);
        result = radio()->setChannel(channel);
    }
    if (result == RC_OK) {
        tell(CHANNEL_SET_TOK, StringC().Format(L"Channel switched to %d.", int(channel)), channel);
        // These stations were heard on the channel just left. After a failure the list stays, as
        // the channel has not been changed.
        empty();
    } else if (result == CPI::RCE::RC_NOTOK) {
        tell(CHANNEL_NOT_SET_TOK, L"Radio channel not switched.");
    } else {
        tell(RADIO_SILENT_TOK, L"No response from the radio");
    }
    // The new channel may be the lowest or highest, so the keys are worked out again.
    showKeys();
    start();
}

/** The radio looks through all channels again. */
void ConfigScanRefStationDlgC::OnF4Pressed()
{
    auto* const arWest = dynamic_cast<ArWestRadioProxyC*>(m_spDevice.ptr());
    // The list is emptied and the scan restarted only once the radio has agreed; otherwise the
    // running scan goes on untouched.
    if (arWest && arWest->startScanning() == RC_OK) {
        stop();
        empty();
        start();
    } else {
        tell(RADIO_SILENT_TOK, L"No response from the radio");
    }
}

void ConfigScanRefStationDlgC::OnTimer()
{
    short channel = 0;
    // The conditions build on each other: the first ensures that the cast succeeds, the second
    // that channel is filled. If the radio finds 12, the exchange replaces 0 by 12 and the message
    // appears; at the next tick 12 meets 12 and nothing is said.
    if (looksForChannel() &&
        dynamic_cast<ArWestRadioProxyC&>(*m_spDevice).getChannelState(channel) == RC_OK &&
        std::exchange(m_nFoundChannel, channel) != channel)
        tell(CHANNEL_SET_TOK, StringC().Format(L"Channel switched to %d.", int(channel)), channel);
}

// The controller

ConfigScanRefStationControllerC::ConfigScanRefStationControllerC(OpenedFromT openedFrom,
                                                                 const DeviceProxyPtrT& device)
    : m_eOpenedFrom(openedFrom), m_poPage(new ConfigScanRefStationDlgC(*this, openedFrom == FROM_RADIO))
{
    m_poPage->m_spDevice = device;
    AddDialog(0, m_poPage, true);
}

// Refuses any other type of model. The static_cast in OnF1Pressed relies on this.
bool ConfigScanRefStationControllerC::SetModel(GUI::ModelC* model)
{
    return dynamic_cast<ConfigAddRoverOptionsModelC*>(model) && ConfigControllerC::SetModel(model);
}

void ConfigScanRefStationControllerC::SetPort(unsigned int port) { m_poPage->m_uiPort = port; }

void ConfigScanRefStationControllerC::SetDevice(const DeviceProxyPtrT& device)
{
    m_poPage->m_spDevice = device;
}

// Without a selected station the page just closes. From the rover options the station is stored
// there and the page closes. Opened from elsewhere, a full instrument closes without storing
// anything, while a reduced one stores the station and goes on to the real-time mode page.
void ConfigScanRefStationControllerC::OnF1Pressed()
{
    const RtmeInScanInfoT* const station = m_poPage->GetSelected();
    const bool reduced = CPI::HasProperty(CPI::PROP_REDUCED_GNSS);
    // A user who chooses one of several stations wants corrections from no other.
    const auto take = [&](auto& settings) {
        settings.SetRefStnId(station->stationId);
        if (m_poPage->HasSeveral())
            settings.SetRefAcceptance(CCF::RtmeInConfigItemC::ACCEPT_USERDEF);
    };
    if (station && (m_eOpenedFrom == FROM_ROVER_OPTIONS || reduced)) {
        auto& options = static_cast<ConfigAddRoverOptionsModelC&>(*GetModel());
        options.SetRealTimeData(FormatOf(*station).data, station->flag);
        take(options);
    }
    if (!station || m_eOpenedFrom == FROM_ROVER_OPTIONS || !reduced) {
        Close(EC_KEY_CONT);
        return;
    }
    // From here the small instrument goes on to the page of the real-time mode: the user enters there what
    // the station does not tell.
    GUI::ControllerC* const page =
        ControllerFactoryContainerC::Instance()->CreateController(CTL_CONFIG_REAL_TIME, 0, this);
    // Without that page there is nothing to go on to; the rover options already hold the station.
    if (!page) {
        Close(EC_KEY_CONT);
        return;
    }
    AddController(1, page, true);
    // Run reads the stored settings, so the station is set after it. It is stored with the rest of the page.
    page->Run();
    // A page with another type of model opens without the station filled in.
    if (auto* mode = dynamic_cast<ConfigRealTimeModeModelC*>(page->GetModel())) {
        mode->SetRealTimeData(FormatOf(*station).data);
        take(*mode);
    }
}

// When the real-time mode page closes, the scan closes too and passes on the same code.
void ConfigScanRefStationControllerC::OnActiveControllerClosed(long, long code) { Close(code); }

}  // namespace FWK
