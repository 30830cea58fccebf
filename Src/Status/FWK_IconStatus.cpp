/*
 * Keeps the words behind the status icons current: position, satellites, real-time link and
 * logging among them. A single instance attaches its handlers to the receiver, the devices, the
 * configuration and the job; each handler works out its part and writes a whole word or just some
 * bits of it. Some state lives in the words themselves, such as the chosen mode of the used
 * satellites, which is read back before each count. The real-time icon also depends on members for
 * mode, link, progress and phase, which several handlers share. While the GPS icons are disabled,
 * their handlers return early.
 */
#include "Status/FWK_IconStatus.h"

#include "IconWords.h"
#include "RealTimeModel.h"
#include "TrackedSystems.h"

#include "Framework/FWK_ApplicationCommand.h"
#include "Framework/FWK_ArchiveRecords.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_Sensor.h"
#include "Framework/FWK_SensorManager.h"
#include "Framework/FWK_StatusController.h"
#include "Framework/FWK_SystemState.h"
#include "Interfaces/FWK_BluetoothCtrl.h"
#include "Jobs/FWK_LinesAreasManager.h"
#include "Settings/FWK_DeviceOnPort.h"
#include "Survey/FWK_AutoLogging.h"

#include "BSS_Hardware.h"
#include "CCF_Configurator.h"
#include "CCF_Gateways.h"
#include "CCF_Items.h"
#include "CCF_Phones.h"
#include "CCF_Radios.h"
#include "CSC_Survey.h"
#include "Tokens/Status.h"

#include <span>

namespace FWK {

using CPI::HasProperty;

namespace {

/** Stands in every word of the receiver's icons; alone it is an icon without a value. */
constexpr unsigned long SHOWN = 0x8000;

/** How far the connection of the real-time icon is. */
constexpr unsigned short CONNECTED = 4;
// The progress takes the three bits 12 to 14, directly below SHOWN; CONNECTED thus becomes 0x4000.
constexpr int PROGRESS_SHIFT = 12;
constexpr unsigned long PROGRESS = 7ul << PROGRESS_SHIFT;

const FunctionCommandFactoryC<&SwitchDispSatUsed, CMD_SWITCH_SATELLITES_USED, SATELLITES_USED_LIST_TOK,
                              SATELLITES_USED_MENU_TOK>
    s_switchUsed;

// Made by the first call of Instance and destroyed by Cleanup.
std::unique_ptr<CommonIconStatusC> s_upInstance;

// Used satellites

using UsedModeT = CommonIconStatusC::UsedModeT;
// The mode takes the four bits 10 to 13 of the word, above the two satellite counts.
constexpr int MODE_SHIFT = 10;

/** On a total station the icon of the used satellites stands for auto points, unless the instrument works
 * with a receiver. */
bool IsOfAutoPoints() { return IsTotalStation() && !SensorManagerC::IsTandemActivated(); }

// The mask drops SHOWN, which is still there after the shift: 0x8C00 shifted by 10 is 35, and 35 &
// 15 gives mode 3.
UsedModeT UsedMode() { return UsedModeT(WordOf(ICON_SATELLITES_USED) >> MODE_SHIFT & 15); }

/** The mode, if the icon can still show it, else that of GPS. */
UsedModeT AllowedMode(UsedModeT mode, const TrackedSystemsT& tracked)
{
    // The modes for one signal need a single tracked system. With several, only the choice between
    // the systems is left.
    const bool isAlone = tracked.count() == 1;
    const bool isSingleFrequency = HasProperty(CPI::PROP_SINGLE_FREQUENCY);
    const bool isAllowed =
        (mode == CommonIconStatusC::USED_L1 && isAlone && isSingleFrequency) ||
        (mode == CommonIconStatusC::USED_L2 && isAlone && !isSingleFrequency) ||
        (mode == CommonIconStatusC::USED_L5 && isAlone && !isSingleFrequency && tracked.l5) ||
        (mode == CommonIconStatusC::USED_GLONASS && tracked.glonass) ||
        (mode == CommonIconStatusC::USED_GALILEO && tracked.galileo);
    // The stored mode can become impossible when the satellite settings change; GPS is the
    // fallback that needs no condition.
    return isAllowed ? mode : CommonIconStatusC::USED_GPS;
}

/** Satellites in the last position; without one, those that are tracked. */
class UsedCounterC {
public:
    UsedCounterC() : m_poStatus(StatusController())
    {
        // Only m_oData is used afterwards; the position itself is just needed for the call.
        // Without a status controller the flag ends up false.
        POS::PositionC position;
        m_bPosition = m_poStatus && m_poStatus->getPosition(m_poStatus->getPositionHandleLast(1), position,
                                                            m_oData) == CPI::RC_OK;
    }

    // Both sources are asked for one signal of one system. Without a position and without a
    // controller the answer is 0.
    int OnSignal(std::uint8_t system, std::uint8_t signal) const
    {
        if (m_bPosition)
            return m_oData.getNumberOfSatsUsedFreqGroup(signal, system);
        return m_poStatus ? m_poStatus->getNumSatsTracked(system, signal, system == SAT_GPS && signal == 2)
                          : 0;
    }

    int OfSystem(std::uint8_t system) const
    {
        static constexpr std::uint8_t GPS[] = {0, 2, 5};
        static constexpr std::uint8_t GLONASS[] = {0, 2};
        static constexpr std::uint8_t GALILEO[] = {0, 1, 2, 3};
        // The arrays differ in length and so do the types of their spans; the span without a fixed
        // length in the last branch gives the whole expression one type.
        const std::span<const std::uint8_t> signals = system == SAT_GPS ? std::span(GPS)
                                                      : system == SAT_GLONASS
                                                          ? std::span(GLONASS)
                                                          : std::span<const std::uint8_t>(GALILEO);
        // Takes the largest count and not the sum, because one satellite can be used on several
        // signals: 8, 6 and 3 satellites on the three GPS signals make 8.
        int most = 0;
        for (const std::uint8_t signal : signals)
            most = std::max(most, OnSignal(system, signal));
        return most;
    }

private:
    const CSC::CommonStatusControllerC* m_poStatus;
    // Holds valid counts only while m_bPosition is true.
    POS::GPSMeasDataC m_oData;
    bool m_bPosition;
};

// Devices

CommonIconStatusC::LinkT LinkOf(CCF::ITF::DeviceProxyC* device)
{
    using enum CommonIconStatusC::LinkT;
    // A gateway is judged by the medium behind it, as its own type does not tell how the
    // corrections arrive.
    if (auto* const gateway = dynamic_cast<CCF::ITF::LinkhubProxyC*>(device)) {
        using MediumT = CDV::COM::LinkhubControllerC;
        // Stays IM_NONE, and so gives LINK_NONE, if the call does not set it.
        auto medium = MediumT::IM_NONE;
        gateway->getInputMedium(medium);
        return medium == MediumT::IM_RADIO                               ? LINK_RADIO
               : medium == MediumT::IM_GSM || medium == MediumT::IM_GPRS ? LINK_PHONE
               : medium == MediumT::IM_RS232                             ? LINK_CABLE
                                                                         : LINK_NONE;
    }
    // A null device fails each cast and ends as LINK_NONE.
    return dynamic_cast<CCF::ITF::PhoneProxyC*>(device)   ? LINK_PHONE
           : dynamic_cast<CCF::ITF::RadioProxyC*>(device) ? LINK_RADIO
           : dynamic_cast<CCF::ITF::RS232ProxyC*>(device) ? LINK_CABLE
                                                          : LINK_NONE;
}

}  // namespace

// Life

CommonIconStatusC* CommonIconStatusC::Instance()
{
    if (!s_upInstance)
        s_upInstance = std::make_unique<CommonIconStatusC>();
    return s_upInstance.get();
}

void CommonIconStatusC::Cleanup() { s_upInstance.reset(); }

CommonIconStatusC::CommonIconStatusC()
{
    AttachReceiver();
    AttachDevices();
    m_oObservers.Attach(m_oProgressTimer.GetSubject(), this, &CommonIconStatusC::OnTimerChange);
    m_oObservers.Attach(GetConfigSubject(), this, &CommonIconStatusC::OnConfigChanged);
    m_oObservers.Attach(AppSystemInfoC::Instance()->GetSubject(), this, &CommonIconStatusC::OnMeasJobChange);
    LinesAreasManagerC& features = *LinesAreasManagerC::Instance();
    m_oObservers.Attach(features.GetOpenLinesCountSubject(), this, &CommonIconStatusC::OnIcon7Changed);
    m_oObservers.Attach(features.GetOpenAreasCountSubject(), this, &CommonIconStatusC::OnIcon7Changed);
    m_oObservers.Attach(AutoLogEngineC::GetIconSubject(), this, &CommonIconStatusC::OnAutoLogging);

    // The subjects report only changes, so the handlers and checks are called once by hand to draw
    // the first state. The zero makes this one read the configuration.
    OnGPSIcon4Changed(0, 0);
    const CSC::CommonStatusControllerC* const status = StatusController();
    OnGPSIcon5Changed(status && status->getStaticFlag(), 0);
    CheckVisibleSatellites();
    CheckUsedSatellites();
    OnRawDataLogging(0, 0);
    CheckLinesAreas();
    CheckQuickCoding();
    CheckBluetooth();
    CheckInstrumentSelection();
}

void CommonIconStatusC::AttachReceiver()
{
    auto* const system = CMN::CommonSystemAccessorC::getCommonSystemController();
    CSC::CommonStatusControllerC* const status = StatusController();
    // Without a receiver nothing is attached here; the checks called by the constructor test for
    // the controller themselves.
    if (!status)
        return;
    const auto attach = [this](auto* subject, auto handler) { m_oObservers.Attach(subject, this, handler); };
    attach(status->getPositionTypeSubject(), &CommonIconStatusC::OnGPSIcon1Changed);
    for (auto* const subject :
         {status->getTrackingModeSubject(), status->getVisibleSatsSubject(), status->getGlonassSubject()})
        attach(subject, &CommonIconStatusC::OnGPSIcon2Changed);
    // The position type is among these because the used satellites are counted from the last
    // position. It therefore drives this icon as well as the first one.
    for (auto* const subject : {status->getTrackedSatsSubject(), status->getUsedSatsSubject(),
                                status->getGlonassSubject(), status->getPositionTypeSubject()})
        attach(subject, &CommonIconStatusC::OnGPSIcon3Changed);
    attach(status->getRtmeSubject(), &CommonIconStatusC::OnGPSIcon4Changed);
    attach(status->getStaticFlagSubject(), &CommonIconStatusC::OnGPSIcon5Changed);
    attach(status->getOnlineSubject(), &CommonIconStatusC::OnOnlineStatusChanged);
    if (auto* const survey = system->getSurveyController())
        attach(survey->getRawDataLoggingSubject(), &CommonIconStatusC::OnRawDataLogging);
}

void CommonIconStatusC::AttachDevices()
{
    const auto attach = [this](auto* subject, auto handler) { m_oObservers.Attach(subject, this, handler); };
    // The configurator and the hardware controller are looked up separately, so one can be missing
    // without losing the subjects of the other.
    if (auto* const configurator = CMN::CommonSystemAccessorC::getCommonConfigurator()) {
        CCF::ITF::CommonInterfControllerC& ports = *configurator->getInterfController();
        attach(ports.getPhoneStatusSubject(), &CommonIconStatusC::OnGsmStatusChange);
        attach(ports.getGatewayStatusSubject(), &CommonIconStatusC::OnLinkhubStateChanged);
        attach(ports.getTcpIpStatusSubject(), &CommonIconStatusC::OnTCPIPStatus);
    }
    if (auto* const hardware = CMN::CommonSystemAccessorC::getCommonHWController()) {
        BSS::HAL::MemDeviceControllerC& memory = *hardware->getMemDeviceController();
        attach(memory.getCardChangeSubject(), &CommonIconStatusC::OnPCCardChanges);
        attach(memory.getCardStatusSubject(), &CommonIconStatusC::OnPCCardChanges);
        attach(memory.getAccessStatusSubject(), &CommonIconStatusC::OnPCCardAccessStatus);
    }
}

void CommonIconStatusC::DisableGPSIconsUpdate(bool disable)
{
    m_bGpsDisabled = disable;
    // Blanks the icons in both directions. This also clears the mode bits of the used satellites,
    // so a mode chosen with SwitchDispSatUsed does not survive.
    for (const Icons icon : {ICON_POSITION, ICON_SATELLITES_VISIBLE, ICON_SATELLITES_USED, ICON_REAL_TIME})
        Write(icon, SHOWN);
    if (disable)
        return;
    // Everything but the position is worked out again at once; the position icon stays blank until
    // its next event.
    CheckVisibleSatellites();
    CheckUsedSatellites();
    OnGPSIcon4Changed(0, 0);
}

void CommonIconStatusC::OnConfigChanged(unsigned short record, unsigned long item)
{
    // A new configuration set replaces all records, so it counts as a change of whichever one is
    // asked about.
    const auto isAbout = [item](unsigned long number) {
        return item == number || item == CCF::NEW_CONFIG_SET;
    };
    if (isAbout(CCF::RtmeInConfigC::EVENT) || item == CCF::RTME_OUT_EVENT)
        OnGPSIcon4Changed(0, 0);
    if (item == CCF::PortDeviceConfigC::EVENT) {
        // A phone stays connected while another port gets a device.
        GetDevice();
        // The 1 keeps the progress, where 0 would reset it. GetDevice has already updated mode and
        // link, so the mode is passed back unchanged.
        OnGPSIcon4Changed(m_unRealTimeMode, 1);
    }
    if (isAbout(CCF::PortDeviceConfigC::EVENT))
        CheckBluetooth();
    if (isAbout(CCF::SatSettingsConfigC::EVENT)) {
        CheckVisibleSatellites();
        CheckUsedSatellites();
    }
    // Coding is recognised by the number of the record, unlike the cases above, which go by the
    // item.
    if (record == SET_CODING || item == CCF::NEW_CONFIG_SET)
        CheckQuickCoding();
}

// Position and satellites

void CommonIconStatusC::OnGPSIcon1Changed(unsigned short event, unsigned long data)
{
    using SDI::PositionC;
    if (m_bGpsDisabled)
        return;
    // The data packs two numbers: the class in the upper 16 bits and the subclass in the lower
    // ones.
    const unsigned long coordinateClass = data >> 16;
    const unsigned long subClass = data & 0xFFFF;
    unsigned long kind = 0;
    // Only events with 2 or 3 in the low byte describe a position; for others the data is not
    // interpreted and the icon has no kind.
    if (const int about = event & 0xFF; about != 2 && about != 3)
        kind = 0;
    else if (coordinateClass == PositionC::CLASS_NAVIGATED)
        kind = 1;
    else if (coordinateClass == PositionC::CLASS_MEASURED)
        kind = subClass == PositionC::SUBCLASS_GNSS_FLOAT   ? 1
               : subClass == PositionC::SUBCLASS_GNSS_CODE  ? 2
               : subClass == PositionC::SUBCLASS_GNSS_FIXED ? 3
                                                            : 0;
    constexpr unsigned long MARKED = 0x10;
    // Anything in the high byte of the event adds the mark: event 0x0102 with a measured, fixed
    // position gives 0x8013.
    Write(ICON_POSITION, SHOWN | kind | (event >> 8 ? MARKED : 0));
}

void CommonIconStatusC::OnGPSIcon2Changed(unsigned short, unsigned long)
{
    if (!m_bGpsDisabled)
        CheckVisibleSatellites();
}

void CommonIconStatusC::CheckVisibleSatellites() const
{
    const CSC::CommonStatusControllerC* const status = StatusController();
    CCF::SatSettingsConfigC settings;
    // Leaves the icon as it was when there is no receiver or the settings cannot be read.
    if (!status || settings.get() != CPI::RC_OK)
        return;
    const TrackedSystemsT tracked(settings);
    int visible = 0;
    for (const std::uint8_t system : {SAT_GPS, SAT_GLONASS, SAT_GALILEO})
        if (tracked.has(system))
            visible += status->getNumSatsVisible(system);
    // The count has the low eight bits, hence the limit of 255: 9, 7 and 5 visible satellites give
    // 21, or 0x8015. Bits 8 to 11 are outside the mask.
    WriteBits(ICON_SATELLITES_VISIBLE, 0xF0FF, SHOWN | static_cast<unsigned long>(std::min(visible, 255)));
}

void CommonIconStatusC::OnGPSIcon3Changed(unsigned short, unsigned long)
{
    if (!m_bGpsDisabled)
        CheckUsedSatellites();
}

void CommonIconStatusC::CheckUsedSatellites() const
{
    // OnAutoLogging writes to this icon in that case, and a count would overwrite its bits.
    if (IsOfAutoPoints())
        return;
    const TrackedSystemsT tracked = ReadTrackedSystems();
    // The mode comes from the word that is about to be replaced, checked against the systems
    // tracked now.
    const UsedModeT mode = AllowedMode(UsedMode(), tracked);
    const UsedCounterC counter;
    int all = 0;
    int part = 0;
    // These modes count GPS signals: the total is from signal 5 for USED_L5 and from signal 0
    // otherwise, and only USED_L2 has a second number.
    if (mode == USED_L1 || mode == USED_L2 || mode == USED_L5) {
        all = counter.OnSignal(SAT_GPS, mode == USED_L5 ? 5 : 0);
        part = mode == USED_L2 ? counter.OnSignal(SAT_GPS, 2) : 0;
    } else {
        // Here the total runs over all tracked systems, while the second number is the share of
        // the system the mode stands for.
        for (const std::uint8_t system : {SAT_GPS, SAT_GLONASS, SAT_GALILEO})
            if (tracked.has(system))
                all += counter.OfSystem(system);
        part = counter.OfSystem(mode == USED_GLONASS   ? SAT_GLONASS
                                : mode == USED_GALILEO ? SAT_GALILEO
                                                       : SAT_GPS);
    }
    // The total has bits 0 to 5 and the part bits 6 to 9, so they are capped at 63 and 15 to keep
    // out of their neighbours. A total of 14 with a part of 8 gives 0x20E below the mode.
    constexpr int PART_SHIFT = 6;
    Write(ICON_SATELLITES_USED, SHOWN | static_cast<unsigned long>(mode) << MODE_SHIFT |
                                    static_cast<unsigned long>(std::min(part, 15)) << PART_SHIFT |
                                    static_cast<unsigned long>(std::min(all, 63)));
}

void SwitchDispSatUsed()
{
    constexpr UsedModeT ORDER[] = {CommonIconStatusC::USED_GPS,     CommonIconStatusC::USED_L1,
                                   CommonIconStatusC::USED_L2,      CommonIconStatusC::USED_L5,
                                   CommonIconStatusC::USED_GLONASS, CommonIconStatusC::USED_GALILEO};
    const TrackedSystemsT tracked = ReadTrackedSystems();
    // Always finds an entry, since AllowedMode returns only modes that are in ORDER.
    const auto now = std::ranges::find(ORDER, AllowedMode(UsedMode(), tracked));
    // A mode can be shown if AllowedMode returns it unchanged. Tracking GPS and GLONASS, the key
    // goes from GPS to GLONASS, then past the end and back to GPS.
    const auto next = std::find_if(now + 1, std::end(ORDER),
                                   [&](UsedModeT mode) { return AllowedMode(mode, tracked) == mode; });
    const UsedModeT mode = next != std::end(ORDER) ? *next : CommonIconStatusC::USED_GPS;
    // The word is where the mode is kept, so it has to be written before the handler below reads
    // it and adds the counts.
    Write(ICON_SATELLITES_USED, SHOWN | static_cast<unsigned long>(mode) << MODE_SHIFT);
    CommonIconStatusC::Instance()->OnGPSIcon3Changed(0, 0);
}

// Corrections

void CommonIconStatusC::GetDevice()
{
    const auto model = LoadRealTimeModel();
    const RealTimeModeT mode = model->GetRealTimeMode();
    // 1 stands for a rover and 2 for any other active mode; ShowLink calculates with these
    // numbers.
    m_unRealTimeMode = mode == RTM_None ? 0 : mode == RTM_Rover ? 1 : 2;
    // The link keeps its old value here, which does no harm as ShowLink does not use it in mode 0.
    if (m_unRealTimeMode == 0)
        return;
    // Corrections from satellites come through no port, so no device is looked up for them.
    m_eLink = model->GetRealTimeData() == RTD_WaasEgnosMsat
                  ? LINK_SATELLITES
                  : LinkOf(DeviceOn(model->GetPort(), model->GetConfigSetProxy()).ptr());
}

void CommonIconStatusC::OnGPSIcon4Changed(unsigned short mode, unsigned long data)
{
    if (m_bGpsDisabled)
        return;
    // With data 0 the configuration is read again and the progress starts over; with another value
    // the caller supplies the mode, and link and progress stay.
    if (data == 0) {
        GetDevice();
        m_unProgress = 0;
    } else {
        m_unRealTimeMode = mode;
    }
    ShowLink();
    // Flipped after drawing, so that the next call of ShowLink shows the other of the two
    // pictures.
    m_bPhase = !m_bPhase;
    // ShowLink has written the whole word, so the online bit must be set again. The 1 asks for
    // that alone and keeps the progress.
    OnOnlineStatusChanged(0, 1);
}

void CommonIconStatusC::ShowLink()
{
    constexpr int DIRECTION_SHIFT = 8;
    if (m_unRealTimeMode == 0) {
        Write(ICON_REAL_TIME, SHOWN);
        return;
    }
    // Each mode has two values that alternate with the phase: 2 and 1 for a rover, 4 and 3 for a
    // reference.
    const unsigned long direction = 2ul * m_unRealTimeMode - m_bPhase;
    // An open TCP/IP connection wins over the steps of the progress.
    const unsigned long progress = m_bTcpIp ? CONNECTED : m_unProgress;
    Write(ICON_REAL_TIME, SHOWN | m_eLink | direction << DIRECTION_SHIFT | progress << PROGRESS_SHIFT);
}

bool CommonIconStatusC::IsConnectedToNet() const
{
    const CSC::CommonStatusControllerC* const status = StatusController();
    // Bit 0 of the online flags tells whether there is a connection.
    return status && status->getOnlineFlags() & 1;
}

void CommonIconStatusC::OnOnlineStatusChanged(unsigned short, unsigned long data)
{
    if (IsConnectedToNet()) {
        WriteBits(ICON_REAL_TIME, 0, REAL_TIME_ONLINE);
        return;
    }
    WriteBits(ICON_REAL_TIME, REAL_TIME_ONLINE, 0);
    // The caller only wanted the bit refreshed. In other cases being offline ends the connection,
    // so progress and TCP/IP state are reset below.
    if (data == 1)
        return;
    m_unProgress = 0;
    m_bTcpIp = false;
    WriteBits(ICON_REAL_TIME, PROGRESS, 0);
}

void CommonIconStatusC::OnTCPIPStatus(unsigned short port, unsigned long isUp)
{
    // Reports without a port, or with a value other than 0 and 1, change nothing.
    if (port == 0 || isUp > 1)
        return;
    m_bTcpIp = isUp == 1;
    m_unProgress = m_bTcpIp ? CONNECTED : 0;
    WriteBits(ICON_REAL_TIME, PROGRESS, static_cast<unsigned long>(m_unProgress) << PROGRESS_SHIFT);
}

bool CommonIconStatusC::IsRealTimePort(unsigned long port) const
{
    // Loads the model on each call, so a port changed in the configuration is respected at once.
    const auto model = LoadRealTimeModel();
    return model->GetRealTimeMode() != RTM_None && model->GetPort() == port;
}

void CommonIconStatusC::StartProgress()
{
    // Half a second per step, in timer ticks.
    constexpr unsigned long PERIOD = 500 / GUI::lMS_PER_TICK;
    m_unProgress = 0;
    m_oProgressTimer.SetTimer(PERIOD, PERIOD);
}

void CommonIconStatusC::StopProgress() { m_oProgressTimer.KillTimer(); }

void CommonIconStatusC::OnTimerChange(unsigned short, unsigned long)
{
    constexpr unsigned short STEPS = 5;
    // Runs through 0 to 4 and starts over, so the last step looks the same as CONNECTED.
    m_unProgress = (m_unProgress + 1) % STEPS;
    ShowLink();
}

void CommonIconStatusC::SetConnected(bool connected)
{
    const unsigned short progress = connected ? CONNECTED : 0;
    // Draws only if the value changes. The 1 matters: with 0 OnGPSIcon4Changed would set the
    // progress just stored back to zero.
    if (std::exchange(m_unProgress, progress) != progress)
        OnGPSIcon4Changed(m_unRealTimeMode, 1);
}

void CommonIconStatusC::OnGsmStatusChange(unsigned short port, unsigned long state)
{
    constexpr unsigned short BLUETOOTH = 0x100;
    constexpr unsigned long LINK_UP = 9;
    if (port & BLUETOOTH) {
        // The flag is taken off to get the number of the port: 0x103 means Bluetooth port 3.
        const int linked = port - BLUETOOTH;
        BluetoothConnectionStateC& links = *BluetoothConnectionStateC::Instance();
        if (state == 2 || state == 6 || state == 8)
            links.SetBluetoothPortPending(linked);
        else if (state == LINK_UP)
            links.AddBluetoothPort(linked);
        CheckBluetooth();
        return;
    }
    if (state == 0 || !IsRealTimePort(port))
        return;
    // Any report for this port ends the running animation; dialling starts it again from step 0.
    StopProgress();
    constexpr unsigned long DIALLING[] = {7, 0x0370000C, CDV::COM::PHONE_DIALLING};
    constexpr unsigned long LINKED[] = {LINK_UP, 0x0370000B, 0x03700025};
    // A state in neither list counts as not connected.
    if (std::ranges::count(DIALLING, state))
        StartProgress();
    else
        SetConnected(std::ranges::count(LINKED, state) > 0);
}

void CommonIconStatusC::OnLinkhubStateChanged(unsigned short state, unsigned long port)
{
    enum { DIALS = 18, LINK_CHANGED = 24 };
    // Only these states are treated as news about the port; the rest, 23 included, get no port
    // check and merely stop the animation.
    const bool isAboutConnection = (state >= 1 && state <= 9) || (state >= 18 && state <= 25 && state != 23);
    if (isAboutConnection && !IsRealTimePort(port))
        return;
    StopProgress();
    if (state == DIALS) {
        StartProgress();
    } else if (state == LINK_CHANGED) {
        // The 0 has the device read again, since another link may now be behind the gateway.
        OnGPSIcon4Changed(m_unRealTimeMode, 0);
    } else if (isAboutConnection) {
        // These states do not say by themselves whether the link is up, so the gateway is asked. A
        // device that is no gateway counts as not connected.
        const CCF::ITF::DeviceProxyPtrT device = DeviceOn(static_cast<unsigned int>(port));
        const auto* const gateway = dynamic_cast<const CCF::ITF::LinkhubProxyC*>(device.ptr());
        SetConnected(gateway && gateway->isGsmConnected());
    }
}

// Logging

void CommonIconStatusC::OnGPSIcon5Changed(unsigned short isStatic, unsigned long)
{
    // Replaces the low byte alone, because this icon is shared: OnRawDataLogging has its own bit
    // and OnAutoLogging bits 8 to 11.
    if (!m_bGpsDisabled)
        WriteBits(ICON_LOGGING, 0xFF, SHOWN | (isStatic ? 1 : LOGGING_MOVING));
}

void CommonIconStatusC::OnRawDataLogging(unsigned short, unsigned long)
{
    auto* const system = CMN::CommonSystemAccessorC::getCommonSystemController();
    // The state is asked for and not taken from the event, which lets the constructor call this
    // with zeros. Without a survey controller the bit is cleared.
    const auto* const survey = system ? system->getSurveyController() : nullptr;
    WriteBits(ICON_LOGGING, LOGGING_RAW_DATA, survey && survey->isLoggingRawData() ? LOGGING_RAW_DATA : 0);
}

void CommonIconStatusC::OnAutoLogging(unsigned short event, unsigned long)
{
    constexpr unsigned short STOPPED = 3;
    constexpr int KIND_SHIFT = 8;
    // Events 0 to 2 become kinds 1 to 3, and from STOPPED on the kind is 0.
    const unsigned long kind = event < STOPPED ? event + 1ul : 0;
    // The logging icon uses the kind plus one, so event 0 gives 0x0200 and event 2 gives 0x0400;
    // stopped stays 0.
    WriteBits(ICON_LOGGING, 0x0F00, SHOWN | (kind ? kind + 1 : 0) << KIND_SHIFT);
    // The icon of the used satellites takes the kind without that offset: event 0 gives 0x0100.
    if (IsOfAutoPoints())
        WriteBits(ICON_SATELLITES_USED, 0xFF00, kind << KIND_SHIFT);
}

}  // namespace FWK
