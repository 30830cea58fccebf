#include "Interfaces/PortPage.h"

#include "Framework/FWK_ControllerFactory.h"
#include "Framework/FWK_ControllerIds.h"
#include "Interfaces/FWK_PortCheck.h"

#include "CCF_Items.h"
#include "GUI_Desktop.h"
#include "Tokens/Interfaces.h"
#include "UTL_Files.h"

namespace FWK {

using CCF::PPPConfigItemC;

namespace {

constexpr unsigned short USER_ID_PART = 17;

enum { ADT_Static = 1, ADT_Dynamic = 2 };
constexpr ChoiceT ADDRESS_TYPES[] = {{ADDRESS_FIXED_TOK, ADT_Static}, {ADDRESS_DYNAMIC_TOK, ADT_Dynamic}};

/** The instrument's own way into the internet over a phone or modem. */
class SerialNetConfModelC : public ItemModelC<CCF::SerialNetConfigC> {
public:
    PPPConfigItemC& GetConfig()
    {
        if (m_oItem.items.empty())
            m_oItem.items.emplace_back();
        return m_oItem.items.front();
    }
};

class SerialNetConfDlgC : public PortPageC<SerialNetConfModelC> {
public:
    explicit SerialNetConfDlgC(SerialNetConfModelC* model);

    /** Only what dials finds the way into the internet. */
    bool HasPhone() const { return dynamic_cast<CCF::ITF::CnnctDevProxyC*>(m_oPort.GetDevice().ptr()); }

protected:
    void ShowStates() override;

private:
    template <class Value>
    static auto get(Value PPPConfigItemC::*field)
    {
        return [field](SerialNetConfModelC& model) { return model.GetConfig().*field; };
    }
    template <class Value>
    static auto set(Value PPPConfigItemC::*field)
    {
        return [field](SerialNetConfModelC& model, unsigned long value) {
            model.GetConfig().*field = static_cast<Value>(value);
        };
    }

    GUI::ComboLineCtrlC* m_poType;
    GUI::ComboLineCtrlC* m_poAddress;
};

SerialNetConfDlgC::SerialNetConfDlgC(SerialNetConfModelC* model) : PortPageC(model)
{
    using ModelT = SerialNetConfModelC;
    SetTitleTok(INTERNET_CONFIG_TITLE_TOK);
    SetHelpTok(INTERNET_HELP_TOK);
    AddUse(USE_INTERNET_TOK, get(&PPPConfigItemC::m_bActive), set(&PPPConfigItemC::m_bActive));
    AddPort(EditPortDeviceCtrlC::IFC_INTERNET, DevicesModelC::DMC_Internet,
            EditPortDeviceCtrlC::PORTS_ORDINARY, get(&PPPConfigItemC::port), set(&PPPConfigItemC::port));
    m_poType = Waiting(AddChoice(
        P_IP_ADDRESS_TOK, ADDRESS_TYPES,
        [](ModelT& item) { return item.GetConfig().dynamicAddress ? ADT_Dynamic : ADT_Static; },
        [](ModelT& item, int type) { item.GetConfig().dynamicAddress = type == ADT_Dynamic; }));
    m_poAddress =
        AddAddress(P_SET_IP_ADDRESS_TOK, get(&PPPConfigItemC::ipAddress), set(&PPPConfigItemC::ipAddress));
    for (GUI::ComboLineCtrlC* part : AddLongText(
             P_USER_ID_TOK, USER_ID_PART, 2, [](ModelT&item) { return StringC(item.GetConfig().userId); },
             [](ModelT&item, const StringC&id) { UTL::UnicodeToAscii(id, item.GetConfig().userId); }))
        Waiting(part);
    Waiting(
        AddText(
            P_PASSWORD_TOK, std::size(PPPConfigItemC().password) - 1,
            [](ModelT& item) { return StringC(item.GetConfig().password); },
            [](ModelT& item, const StringC& word) { UTL::UnicodeToAscii(word, item.GetConfig().password); }))
        ->GetStringInputCtrl()
        ->SetPwdMode(true);
    AddField(
        [this] {
            // A port that has a phone is proposed.
            for (const auto& port : DevicesModelC::GetPortList())
                if (!HasPhone())
                    m_oPort.SetPort(port.port);
        },
        [this] { this->model().GetConfig().configured = true; });
}

void SerialNetConfDlgC::ShowStates()
{
    PortPageC::ShowStates();
    const bool fixed = m_poType->GetComboBoxInputCtrl()->GetSelectedId() == ADT_Static;
    m_poAddress->SetCtrlState(StateIf(IsUsed() && fixed));
    m_poAddress->SetEmptyAllowed(!IsUsed() || !fixed);
}

class SerialNetConfControllerC : public PortPageControllerC<SerialNetConfDlgC, SerialNetConfModelC> {
public:
    bool Accept() override
    {
        if (m_poPage->IsUsed() && !m_poPage->HasPhone()) {
            m_poPage->ShowMsgTok(INTERNET_NEEDS_PHONE_TOK);
            return false;
        }
        return PortPageControllerC::Accept();
    }

protected:
    bool LoadConfigData() override
    {
        const bool loaded = PortPageControllerC::LoadConfigData();
        m_bWasActive = model().GetConfig().m_bActive;
        return loaded;
    }

    bool StoreConfigData() override
    {
        if (!PortPageControllerC::StoreConfigData())
            return false;
        if (std::exchange(m_bWasActive, model().GetConfig().m_bActive) && !m_bWasActive) {
            if (const auto check = CreatePortCheck())
                check->OnPortsReleased(DevicesModelC::GetPortList());
        }
        return true;
    }

private:
    bool m_bWasActive = false;
};

const ControllerFactoryC<SerialNetConfControllerC, CTL_CONFIG_INTERNET> s_controller;

}  // namespace

}  // namespace FWK
