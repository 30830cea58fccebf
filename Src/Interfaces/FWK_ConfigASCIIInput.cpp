#include "Interfaces/PortPage.h"

#include "Framework/FWK_ArchiveRecords.h"
#include "Framework/FWK_ControllerFactory.h"
#include "Framework/FWK_ControllerIds.h"
#include "Settings/FWK_NewComboLine.h"

#include "CCF_Items.h"
#include "CPI_Archive.h"
#include "Tokens/Interfaces.h"
#include "UTL_Log.h"

namespace FWK {

using CCF::AsciiInputConfigC;

namespace {

constexpr unsigned short COMMAND_PART = 16;
constexpr int NOTES = 4;

constexpr ChoiceT ENDS_OF_MESSAGE[] = {{END_CR_TOK, 1}, {END_CR_LF_TOK, 2}, {END_LF_TOK, 0}};

/** The device that sends texts for the notes of points. */
using ConfigASCIIInputModelC = ItemModelC<AsciiInputConfigC>;

/** Sends the device what the user types. The last command is kept. */
class SendCommandToDeviceDlgC : public GUI::StandardDialogC {
public:
    explicit SendCommandToDeviceDlgC(const CCF::ITF::DeviceProxyPtrT& device) : m_spDevice(device)
    {
        SetCaptionTok(CONFIG_CAPTION_TOK);
        SetTitleTok(SEND_COMMAND_TITLE_TOK);
        SetHelpTok(SEND_COMMAND_HELP_TOK);
        StringC texts[2];
        CPI::SystemArchiveC archive(0, SYS_LAST_ASCII_COMMAND);
        if (archive.Load())
            archive >> texts[0] >> texts[1];
        for (int part = 0; part < 2; ++part) {
            auto* const line = NewComboLine(GUI::IC_String, part == 0 ? COMMAND_TOK : CONTINUED_TOK);
            line->SetEmptyAllowed(true);
            m_aParts[part] = line->GetStringInputCtrl();
            m_aParts[part]->SetCharsCountMax(COMMAND_PART);
            m_aParts[part]->SetAllowedCharsDef(GUI::EditCtrlC::AC_UserDefined);
            m_aParts[part]->SetString(texts[part]);
            AddCtrl(line);
        }
        SetFunctionKey(KEY_F1, CONT_TOK);
        SetFunctionKey(KEY_F3, SEND_KEY_TOK);
        SetFunctionKey(KEY_SHIFT_F6, QUIT_TOK);
    }

    void OnF1Pressed() override { Close(EC_KEY_CONT); }

    void OnF3Pressed() override
    {
        const std::string command = (m_aParts[0]->GetString() + m_aParts[1]->GetString()).ToNarrow() + '\r';
        const bool sent =
            m_spDevice && m_spDevice->sendCommand(reinterpret_cast<const std::uint8_t*>(command.data()),
                                                  static_cast<std::uint16_t>(command.size())) == RC_OK;
        ShowMsgTok(sent ? COMMAND_SENT_TOK : NO_ANSWER_TOK);
        CPI::SystemArchiveC archive(0, SYS_LAST_ASCII_COMMAND);
        archive << m_aParts[0]->GetString() << m_aParts[1]->GetString();
        UTL_CHECK(archive.Store());
    }

private:
    CCF::ITF::DeviceProxyPtrT m_spDevice;
    GUI::EditStringCtrlC* m_aParts[2];
};

class ConfigASCIIInputDlgC : public PortPageC<ConfigASCIIInputModelC> {
public:
    explicit ConfigASCIIInputDlgC(ConfigASCIIInputModelC* model);

    CCF::ITF::DeviceProxyPtrT GetDevice() const { return m_oPort.GetDevice(); }
    void ShowStates() override;
};

ConfigASCIIInputDlgC::ConfigASCIIInputDlgC(ConfigASCIIInputModelC* model) : PortPageC(model)
{
    using ModelT = ConfigASCIIInputModelC;
    constexpr unsigned short LABELS[NOTES] = {P_ANNOTATION_1_TOK, P_ANNOTATION_2_TOK, P_ANNOTATION_3_TOK,
                                              P_ANNOTATION_4_TOK};
    SetTitleTok(INTERFACE_ASCII_INPUT_TOK);
    SetHelpTok(ASCII_INPUT_HELP_TOK);
    AddUse(
        P_USE_DEVICE_TOK, [](ModelT& input) { return input.m_oItem.useDevice; },
        [](ModelT& input, bool use) { input.m_oItem.useDevice = use; });
    AddPort(
        EditPortDeviceCtrlC::IFC_ASCII_INPUT, DevicesModelC::DMC_AsciiInput,
        EditPortDeviceCtrlC::PORTS_ORDINARY | EditPortDeviceCtrlC::PORTS_NETWORK,
        [](ModelT& input) { return input.m_oItem.port; },
        [](ModelT& input, unsigned int port) { input.m_oItem.port = static_cast<std::uint8_t>(port); });
    Waiting(AddChoice(
        P_END_OF_MSG_TOK, ENDS_OF_MESSAGE, [](ModelT& input) { return input.m_oItem.endOfMessage; },
        [](ModelT& input, std::uint8_t end) { input.m_oItem.endOfMessage = end; }));
    InsertEmptyLineHalf();
    for (int note = 0; note < NOTES; ++note)
        AddShown(LABELS[note], [note](ModelT& input) {
            const CCF::AsciiAnnotationT& source = input.m_oItem.m_aAnnotations[note];
            return source.accept ? StringC(source.szMsgDesc) : StringC();
        });
}

/** Notes and commands need a device. */
void ConfigASCIIInputDlgC::ShowStates()
{
    PortPageC::ShowStates();
    for (const FncKeys key : {KEY_F2, KEY_SHIFT_F5})
        IsUsed() ? EnableFunctionKey(key) : DisableFunctionKey(key);
}

class ConfigASCIIInputControllerC : public PortPageControllerC<ConfigASCIIInputDlgC, ConfigASCIIInputModelC> {
public:
    ConfigASCIIInputControllerC()
    {
        m_poPage->SetFunctionKey(KEY_F2, FKDef(NOTES_KEY_TOK, this));
        m_poPage->SetFunctionKey(KEY_SHIFT_F5, FKDef(COMMAND_KEY_TOK, this));
    }

    /** The notes page edits the same configuration set. */
    void OnF2Pressed() override
    {
        GUI::ControllerC* const page =
            ControllerFactoryContainerC::Instance()->CreateController(CTL_ID_CONFIG_ANNOTATIONS, 0, this);
        if (page) {
            static_cast<ConfigModelC&>(*page->GetModel()).SetConfigSetProxy(model().GetConfigSetProxy());
            AddController(1, page, true);
        }
    }

    void OnSHF5Pressed() override { AddDialog(2, new SendCommandToDeviceDlgC(m_poPage->GetDevice()), true); }

    void OnActiveControllerClosed(long id, long) override
    {
        AsciiInputConfigC stored;
        if (stored.get(model().GetConfigSetProxy()) == RC_OK) {
            std::ranges::copy(stored.m_aAnnotations, model().m_oItem.m_aAnnotations);
            m_poPage->ShowStates();
        }
        DestroyController(id);
    }
};

const PortPageFactoryC<ConfigASCIIInputControllerC, CTL_CONFIG_ASCII_INPUT,
                       EditPortDeviceCtrlC::IFC_ASCII_INPUT>
    s_controller;

}  // namespace

}  // namespace FWK
