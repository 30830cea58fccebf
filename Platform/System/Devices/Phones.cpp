#include "CCF_Phones.h"

#include "CCF_Configurator.h"
#include "CMN_Accessor.h"
#include "CPI_Results.h"
#include "SIM_Devices.h"
#include "SIM_Instrument.h"
#include "UTL_Files.h"

#include <algorithm>
#include <cwctype>

namespace CCF::ITF {

using CDV::COM::PhoneBaseC;
using SIM::DevicesC;

namespace {

constexpr std::int16_t MODEM = 1007;

/** Commands of a phone, by the numbers under which they run. */
constexpr std::uint16_t COMMAND_OPERATOR = 1;
constexpr std::uint16_t COMMAND_CUSTOM = 2;

DevicesC& surroundings() { return SIM::InstrumentC::Instance().devices(); }

void report(unsigned int port, long state)
{
    if (auto* ports = CMN::CommonSystemAccessorC::getCommonConfigurator()->getInterfController())
        ports->getPhoneStatusSubject()->notify(port, state);
}

/** PINs have 4 to 8 digits. */
bool isCode(const StringC& code)
{
    return code.GetLength() >= 4 && code.GetLength() <= 8 && std::ranges::all_of(code.Str(), std::iswdigit);
}

}  // namespace

PhoneBaseC::PhoneTypeT PhoneProxyC::getPhoneType() const
{
    return getTypeCode() == MODEM ? PhoneBaseC::PT_MODEM : PhoneBaseC::PT_GSM;
}

bool PhoneProxyC::isGprsMode() const
{
    const unsigned long uses = CMN::CommonSystemAccessorC::getCommonConfigurator()->IsPortUsed(getPortNum());
    return m_bGprsCommands && (uses & CommonConfiguratorC::PORT_INTERNET);
}

void PhoneProxyC::setDefaultCommands()
{
    m_oCommands = {L"ATZ", L"ATE0V1", L"ATD", L"ATH", L"+++", L"ATZ", L"AT+CGATT=1", L"ATD*99#"};
}

long PhoneProxyC::setPin(const StringC& pin)
{
    const StringC& wanted = surroundings().phonePin;
    if (!pin.IsEmpty() && (!isCode(pin) || (!wanted.IsEmpty() && pin != wanted)))
        return CPI::RCE::RC_NOTOK;
    m_sPin = pin;
    return RC_OK;
}

long PhoneProxyC::setPuk(const StringC& puk)
{
    if (!puk.IsEmpty() && !isCode(puk))
        return CPI::RCE::RC_NOTOK;
    m_sPuk = puk;
    return RC_OK;
}

long PhoneProxyC::answer(const wchar_t* text, StringC& out) const
{
    if (!isPlugged())
        return CPI::RCE::RC_NO_ANSWER;
    out = text;
    return RC_OK;
}

long PhoneProxyC::getTAManufacturer(StringC& text) const { return answer(L"SIEMENS", text); }

long PhoneProxyC::getTAModelId(StringC& text) const
{
    return answer(getPhoneType() == PhoneBaseC::PT_MODEM ? L"M20" : L"MC75", text);
}

long PhoneProxyC::getTAVersion(StringC& text) const { return answer(L"04.00", text); }

long PhoneProxyC::getTASignalQuality(std::uint16_t& level, std::uint16_t& errors) const
{
    if (!isPlugged())
        return CPI::RCE::RC_NO_ANSWER;
    level = surroundings().network ? 24 : 0;
    errors = 0;
    return RC_OK;
}

long PhoneProxyC::getTAOperator(DeviceCommandCtrlI* control, PhoneBaseC::OperatorDataT& data)
{
    const long result = control ? control->ASyncExecute(this, COMMAND_OPERATOR) : RC_OK;
    return result == RC_OK ? answer(surroundings().network ? L"Field Mobile" : L"", data.name) : result;
}

long PhoneProxyC::sendCustomCommand(DeviceCommandCtrlI* control, const char* command, unsigned long,
                                    char* answer, std::size_t size, bool)
{
    surroundings().receive(getName(), command);
    const long result = control ? control->ASyncExecute(this, COMMAND_CUSTOM) : RC_OK;
    UTL::UnicodeToAscii(result == RC_OK ? L"OK" : L"", answer, size);
    return result;
}

long PhoneProxyC::connect()
{
    if (!isPlugged())
        return CPI::RCE::RC_NO_ANSWER;
    if (m_sPin != surroundings().phonePin && !surroundings().phonePin.IsEmpty())
        return CDV::COM::PHONE_NEEDS_PIN;
    const unsigned int port = getPortNum();
    if (!isGprsMode() && getStationName().IsEmpty()) {
        report(port, CDV::COM::PHONE_NUMBER_WRONG);
        return CDV::COM::PHONE_NUMBER_WRONG;
    }
    report(port, CDV::COM::PHONE_DIALLING);
    report(port, DevicesC::LINK_COMING);
    surroundings().connect(getName(), [port](DevicesC::LinkT link) {
        report(port, link == DevicesC::LINK_UP ? long(link) : long(CDV::COM::PHONE_NO_NETWORK));
    });
    return RC_OK;
}

long PhoneProxyC::disconnect()
{
    surroundings().disconnect(getName());
    report(getPortNum(), CDV::COM::PHONE_HUNG_UP);
    return RC_OK;
}

CDV::COM::CDDeviceBaseC::PhoneStatusT PhoneProxyC::getState() const
{
    return CDV::COM::CDDeviceBaseC::PhoneStatusT(surroundings().link(getName()));
}

bool PhoneProxyC::isConnected() const { return getState() == CDV::COM::CDDeviceBaseC::PS_CONNECTED; }

bool PhoneProxyC::isBusy() const
{
    return isConnected() || getState() == CDV::COM::CDDeviceBaseC::PS_DIALLING;
}

long PhoneCdmaProxyC::read(StringC RegistrationT::*field, StringC& text) const
{
    RegistrationT registration;
    const long result = ask(registration);
    if (result == RC_OK)
        text = registration.*field;
    return result;
}

long PhoneCdmaProxyC::registerDevice(const StringC& programmingCode, const StringC& directoryNumber,
                                     const StringC& identificationNumber)
{
    if (programmingCode.IsEmpty() || directoryNumber.IsEmpty() || identificationNumber.IsEmpty())
        return CPI::RCE::RC_NOTOK;
    return tell(RegistrationT{programmingCode, directoryNumber, identificationNumber});
}

bool PhoneCdmaProxyC::isRegistered() const
{
    StringC number;
    return getMobileDirectoryNumber(number) == RC_OK && !number.IsEmpty();
}

long PhoneUSProxyC::read(StringC RegistrationT::*field, StringC& text) const
{
    RegistrationT registration;
    const long result = ask(registration);
    if (result == RC_OK)
        text = registration.*field;
    return result;
}

long PhoneUSProxyC::write(StringC RegistrationT::*field, const StringC& text)
{
    RegistrationT registration;
    const long result = ask(registration);
    registration.*field = text;
    return result == RC_OK ? tell(registration) : result;
}

}  // namespace CCF::ITF
