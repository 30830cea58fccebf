#include "PartnerKinds.h"

#include "Interfaces/FWK_DeviceManagement.h"

#include "CCF_Configurator.h"
#include "CCF_Items.h"
#include "CMN_Accessor.h"
#include "CPI_Properties.h"
#include "Tokens/common.h"

namespace FWK {

namespace {

using HostT = CCF::ITF::HostProxyC;
using HostModelC = PartnerModelC<HostT>;

/** Host names belong to the network: the instrument looks up their addresses itself. */
bool HasHostNames() { return CPI::HasProperty(CPI::PROP_HOST_NAMES); }

CDT::FIL::HostHeaderT& header(HostModelC& model) { return model.m_spRecord->getData()->header; }

template <std::size_t SIZE>
void assign(wchar_t (&field)[SIZE], const StringC& text)
{
    std::wcscpy(field, text.Left(SIZE - 1).c_str());
}

class EditHostToConnectDialogC : public PartnerPageC<HostT> {
public:
    explicit EditHostToConnectDialogC(HostModelC* model) : DevicePageC(model)
    {
        AddText(
            NAME_TOK, std::size(CDT::FIL::HostHeaderT().wszHostName) - 1,
            [](HostModelC& host) { return StringC(header(host).wszHostName); },
            [](HostModelC& host, const StringC& name) { assign(header(host).wszHostName, name); })
            ->SetEmptyAllowed(false);
        if (HasHostNames()) {
            AddText(
                HOST_NAME_TOK, std::size(CDT::FIL::HostHeaderT().wszDnsName) - 1,
                [](HostModelC& host) { return StringC(header(host).wszDnsName); },
                [](HostModelC& host, const StringC& name) { assign(header(host).wszDnsName, name); })
                ->GetStringInputCtrl()
                ->SetAllowedCharsDef(GUI::EditCtrlC::AC_HostName);
        } else {
            GUI::EditIpCtrlC* const address =
                AddAddress(
                    P_IP_ADDRESS_TOK, [](HostModelC& host) { return header(host).ipAddress; },
                    [](HostModelC& host, unsigned long number) {
                        header(host).ipAddress = std::uint32_t(number);
                    })
                    ->GetEditIpCtrl();
            // Nobody is reached at 0.0.0.0: the address is still to be entered.
            AddField(
                [address] {
                    if (address->GetIp() == 0)
                        address->SetEmpty();
                },
                [] {});
        }
        GUI::EditIntegerCtrlC* const port = AddLine(GUI::IC_Integer, P_IP_PORT_TOK)->GetIntegerInputCtrl();
        port->SetRange(0, 65535);
        AddField(
            [model, port] { model->m_bNew ? port->SetEmpty() : void(port->SetLong(header(*model).ipPort)); },
            [model, port] { header(*model).ipPort = port->GetUshort(); });
    }
};

}  // namespace

CCF::ITF::HostProxyCollectionC* PartnerKindT<HostT>::Collection()
{
    return CMN::CommonSystemAccessorC::getCommonConfigurator()->getHostCollection();
}

std::vector<PartnerDetailT<HostT>> PartnerKindT<HostT>::Details()
{
    const PartnerDetailT<HostT> name = {
        HOST_NAME_TOK, [](HostT& host) { return StringC(host.getHostInformation().wszDnsName); }};
    const PartnerDetailT<HostT> address = {
        P_IP_ADDRESS_TOK, [](HostT& host) {
            const std::uint32_t number = host.getHostInformation().ipAddress;
            return number == 0 ? StringC() : GUI::EditIpCtrlC::IpNumInNetWorkByteOrderToString(number);
        }};
    const PartnerDetailT<HostT> port = {P_IP_PORT_TOK, [](HostT& host) {
                                            const int number = host.getHostInformation().ipPort;
                                            return number == 0 ? StringC() : StringC().Format(L"%d", number);
                                        }};
    return {HasHostNames() ? name : address, port};
}

StringC PartnerKindT<HostT>::UserOf(const StringC& name, const StringC&)
{
    CCF::NetConfigC network;
    network.get();
    // A server keeps the host that it had as a client, but does not show it.
    const auto* const port = std::ranges::find_if(network.ports, [&name](const CCF::NetPortConfigT& one) {
        return one.mode != CCF::NetPortConfigT::MODE_SERVER && one.hostName == name;
    });
    return port == std::end(network.ports)
               ? StringC()
               : DevicesModelC::GetPortShortName(CCF::ITF::NET_PORT_1 +
                                                 static_cast<unsigned int>(port - std::begin(network.ports)));
}

PartnerPageC<HostT>* PartnerKindT<HostT>::CreatePage(HostModelC* model)
{
    return new EditHostToConnectDialogC(model);
}

}  // namespace FWK
