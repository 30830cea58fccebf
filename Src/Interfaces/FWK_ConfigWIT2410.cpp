#include "DeviceLock.h"
#include "Interfaces/DeviceLines.h"

#include "Interfaces/FWK_ConfigRadios.h"
#include "Interfaces/FWK_DeviceManagement.h"
#include "Settings/FWK_Form.h"
#include "Settings/FWK_NewComboLine.h"

#include "BSS_Files.h"
#include "BSS_Hardware.h"
#include "CCF_Configurator.h"
#include "CMN_Accessor.h"
#include "CPI_Results.h"
#include "GUI_Desktop.h"
#include "OS.h"
#include "Tokens/Interfaces.h"
#include "UTL_Log.h"

#include <cstdio>
#include <cstring>

namespace FWK {

using CCF::ITF::WIT2410ProxyC;
using GUI::BaseCtrlC;

namespace {

constexpr ChoiceT TRANSCEIVER_MODES[] = {{TRANSCEIVER_BASE_TOK, WIT2410ProxyC::TM_Base},
                                         {TRANSCEIVER_REMOTE_TOK, WIT2410ProxyC::TM_Remote}};
constexpr int PARAMETERS_MAX = 27;
/** The interface counts its builds apart from the system. */
constexpr unsigned INTERFACE_BUILD = 2774;
constexpr int CARD = 1;
/** The radio lets nobody in without it, so it stays out of the file. */
constexpr const char* LOCKOUT_KEY = "wl";

struct ParameterT {
    const char* code;
    const char* description;
};
constexpr ParameterT PARAMETERS[] = {{"sp", "(Protocol Mode)"},
                                     {"wb", "(Transceiver Mode)"},
                                     {"wd", "(Default Handle)"},
                                     {"wg", "(Global Network Modes)"},
                                     {"wn", "(Hopping Pattern)"},
                                     {"wp", "(Transmit Power)"},
                                     {"wu", "(Point-to-point Direct Mode)"},
                                     {"dm", "(Radio Role - Base/Remote)"},
                                     {"dx", "(Range Optimization)"},
                                     {"pe", "(Alternative Frequency Band)"},
                                     {"ph", "(Hop Duration)"},
                                     {"pk", "(Minimum Data Length)"},
                                     {"pn", "(Maximum Number of Remotes)"},
                                     {"pr", "(Packet Attempts Limit)"},
                                     {"pt", "(Data Transmit Delay)"},
                                     {"pv", "(Slot Assignment Mode)"},
                                     {"pw", "(Base Slot Size)"},
                                     {"px", "(ARQ Mode)"},
                                     {"zb", "(Banner Display)"},
                                     {"zc", "(Escape Sequence Mode)"},
                                     {"zp", "(Duty Cycle)"},
                                     {"zq", "(Low Power Acquisition)"},
                                     {"zr", "(RTS pin enable)"},
                                     {"zs", "(Sleep pin enable)"},
                                     {"ww", "(DCD Line on Base)"}};

}  // namespace

WIT2410ConfigRadioDlgC::WIT2410ConfigRadioDlgC(WIT2410ProxyC* radio)
    : m_spRadio(radio), m_poLinkNo(NewComboLine(GUI::IC_Integer, LINK_NUMBER_TOK)),
      m_poTransceiverMode(NewComboLine(GUI::IC_ComboBox, TRANSCEIVER_MODE_TOK))
{
    SetCaptionTok(CONFIG_CAPTION_TOK);
    SetTitleTok(RADIO_CHANNEL_TITLE_TOK);
    SetHelpTok(LINKED_RADIO_HELP_TOK);
    FillChoice(*m_poTransceiverMode->GetComboBoxInputCtrl(), TRANSCEIVER_MODES);
    AddCtrl(NewShownText(RADIO_TYPE_TOK, DevicesModelC::GetDeviceTypeAsString(radio)));
    AddCtrl(m_poLinkNo);
    AddCtrl(m_poTransceiverMode);
    SetFunctionKey(KEY_F1, CONT_TOK);
    SetFunctionKey(KEY_F5, FKDef(DEFAULTS_KEY_TOK, this, !AreDevicesLocked()));
    auto* const hardware = CMN::CommonSystemAccessorC::getCommonHWController();
    SetFunctionKey(KEY_SHIFT_F3, FKDef(SAVE_KEY_TOK, this,
                                       hardware && hardware->getMemDeviceController()->isAvailable(CARD)));
}

void WIT2410ConfigRadioDlgC::tell(unsigned short token)
{
    const StringC port = DevicesModelC::GetPortShortName(m_spRadio->getPortNum());
    ShowMsgStr((port.IsEmpty() ? port : port + L": ") +
               StringC().Format(StringC(0, token), m_poLinkNo->GetIntegerInputCtrl()->GetLong()));
}

void WIT2410ConfigRadioDlgC::RefreshControls()
{
    const GUI::HourGlasC hourGlass;
    short link = 0;
    long mode = WIT2410ProxyC::TM_Base;
    m_bRead = m_spRadio->getChannel(link) == RC_OK && m_spRadio->getTransceiverMode(mode) == RC_OK;
    if (!m_bRead)
        tell(RADIO_SILENT_TOK);
    m_poLinkNo->GetIntegerInputCtrl()->SetRange(m_spRadio->getMinChannel(), m_spRadio->getMaxChannel());
    m_poLinkNo->GetIntegerInputCtrl()->SetLong(link);
    m_poTransceiverMode->GetComboBoxInputCtrl()->SetSelectedId(static_cast<short>(mode));
    for (GUI::ComboLineCtrlC* const line : {m_poLinkNo, m_poTransceiverMode}) {
        line->SetInvisible(!m_bRead);
        line->SetCtrlState(AreDevicesLocked() ? BaseCtrlC::CS_FocusUnable : BaseCtrlC::CS_ReadWrite);
    }
    StandardDialogC::RefreshControls();
}

bool WIT2410ConfigRadioDlgC::ApplySettings()
{
    if (!m_bRead) {
        RefreshControls();
        return false;
    }
    if (!TakeOver(*this))
        return false;
    const GUI::HourGlasC hourGlass;
    long result = m_spRadio->setChannel(static_cast<short>(m_poLinkNo->GetIntegerInputCtrl()->GetLong()));
    if (result == RC_OK)
        result = m_spRadio->setTransceiverMode(m_poTransceiverMode->GetComboBoxInputCtrl()->GetSelectedId());
    if (result == RC_OK)
        result = m_spRadio->storeDataPersistent();
    tell(result == RC_OK                    ? LINK_NUMBER_SET_TOK
         : result == CPI::RCE::RC_NO_ANSWER ? RADIO_SILENT_TOK
                                            : RADIO_REFUSED_TOK);
    return result == RC_OK;
}

void WIT2410ConfigRadioDlgC::OnF1Pressed()
{
    if (AreDevicesLocked())
        Close(EC_KEY_QUIT);
    else if (ApplySettings())
        Close(EC_KEY_CONT);
}

void WIT2410ConfigRadioDlgC::OnF5Pressed()
{
    if (m_spRadio->setFactoryDefault() != RC_OK)
        tell(RADIO_REFUSED_TOK);
    RefreshControls();
}

void WIT2410ConfigRadioDlgC::OnSHF3Pressed()
{
    constexpr int DATA_FOLDER = 157;
    CDV::COM::WIT2410RadioConfigC config;
    if (m_spRadio->getRadioConfig(config) != RC_OK) {
        tell(RADIO_SILENT_TOK);
        return;
    }
    std::string path;
    CDT::FIL::PathMapC::getPath(CARD, DATA_FOLDER, path);
    std::FILE* const file = path.empty() ? nullptr : OS::openFile(path + "radioconf.log", "w+");
    bool written = file && writeLog(file, config);
    written = file && std::fclose(file) == 0 && written;
    ShowMsgTok(written ? RADIO_LOG_WRITTEN_TOK : INFORMATION_NOT_WRITTEN_TOK);
}

bool WIT2410ConfigRadioDlgC::writeLog(std::FILE* file, const CDV::COM::WIT2410RadioConfigC& config) const
{
    constexpr const char* RULE = "=========================================";
    const auto* const memory = CMN::CommonSystemAccessorC::getCommonHWController()->getNvRamController();
    CCF::CommonVersionC version;
    CMN::CommonSystemAccessorC::getCommonConfigurator()->getVersion(version);
    std::uint32_t serialNumber = 0;
    char sensorType[50] = "";
    memory->getSerialNo(serialNumber);
    memory->getSensorType(sensorType, sizeof sensorType);
    std::fprintf(file, "======== Radio configuration log ========\n");
    std::fprintf(file, "Instrument Type:%s\n", sensorType);
    std::fprintf(file, "Firmware: V %1u.%02u\n", unsigned(version.system.getVersionNumber()),
                 unsigned(version.system.getRelease()));
    std::fprintf(file, "Build User Iface: %u\n", INTERFACE_BUILD);
    std::fprintf(file, "Build Processb: %u\n", version.receiver.getBuildNumber());
    std::fprintf(file, "Serial Number: %u\n%s\n", unsigned(serialNumber), RULE);

    const auto* parameter = config.getConfig();
    for (int count = 0; count < PARAMETERS_MAX && *parameter->code; ++count, ++parameter) {
        const auto* const known = std::ranges::find_if(
            PARAMETERS, [&](const ParameterT& one) { return !std::strcmp(one.code, parameter->code); });
        if (std::strcmp(parameter->code, LOCKOUT_KEY) != 0) {
            std::fprintf(file, "%s %x%s\n", parameter->code, unsigned(int(parameter->value)),
                         known == std::end(PARAMETERS) ? "" : known->description);
        }
    }
    std::fprintf(file, "%s\nRadio FW Version: %s\nRadio Serial Number: %s\n", RULE,
                 m_spRadio->getRadioFWVersion().ToNarrow().c_str(),
                 m_spRadio->getRadioSerialNo().ToNarrow().c_str());
    return !std::ferror(file);
}

}  // namespace FWK
