#pragma once

#include "CCF_Devices.h"

/** A setting of a device that comes into force with activateChanges. */
#define DEVICE_SETTING(Type, Name, member)                                                                   \
    const Type& get##Name() const { return member; }                                                         \
    void set##Name(const Type& value) { member = value; }

namespace CDV::COM {

struct CDDeviceBaseC {
    enum PhoneStatusT { PS_READY = 3, PS_DISCONNECTED = 5, PS_DIALLING = 7, PS_CONNECTED = 9 };
};

struct PhoneBaseC {
    enum PhoneTypeT { PT_MODEM = 0, PT_GSM = 1, PT_CDMA = 2, PT_TDMA = 3 };
    enum PhoneConnElemT { CE_NON_TRANSPARENT = 0, CE_TRANSPARENT = 1 };
    struct OperatorDataT {
        StringC name;
    };
};

struct PhoneUmtsBaseC {
    enum preferredNetTypeT { NET_GSM = 12, NET_UMTS = 25 };
};

/** What phones tell beside their states, as data of getPhoneStatusSubject and as answers of connect. */
enum PhoneResultT : long {
    PHONE_DIALLING = 0x03700014,
    PHONE_NEEDS_PIN = 0x03700019,
    PHONE_NUMBER_WRONG = 0x0370001C,
    PHONE_NO_NETWORK = 0x0370001D,
    PHONE_HUNG_UP = 0x03700023
};

}  // namespace CDV::COM

namespace CCF::ITF {

/** Runs a command on a device and waits for its end. */
class DeviceCommandCtrlI {
public:
    virtual ~DeviceCommandCtrlI() = default;
    /** 0 when the command ran to its end. */
    virtual long ASyncExecute(DeviceProxyC* device, std::uint16_t command) = 0;
};

class CDDevProxyC : public CnnctDevProxyC {
public:
    virtual CDV::COM::CDDeviceBaseC::PhoneStatusT getState() const = 0;
};

class PhoneProxyC : public RS232ProxyC, public CDDevProxyC {
public:
    PhoneProxyC() { setDefaultCommands(); }

    virtual CDV::COM::PhoneBaseC::PhoneTypeT getPhoneType() const;
    /** 12 GSM, 41 UMTS; 0 for a modem. */
    virtual std::int16_t getModelCode() const
    {
        return getPhoneType() == CDV::COM::PhoneBaseC::PT_GSM ? 12 : 0;
    }

    /** Whether the phone connects to the internet: the active set uses its port for that, and it has the
     * commands. */
    bool isGprsMode() const;

    DEVICE_SETTING(StringC, Apn, m_sApn)
    DEVICE_SETTING(StringC, StationName, m_sStationName)
    /** Bits a second. */
    DEVICE_SETTING(unsigned long, SpeedValue, m_ulSpeed)
    DEVICE_SETTING(CDV::COM::PhoneBaseC::PhoneConnElemT, ConnectionElement, m_eConnectionElement)
    DEVICE_SETTING(bool, GprsCmdValidity, m_bGprsCommands)

    const StringC& getPin() const { return m_sPin; }
    const StringC& getPuk() const { return m_sPuk; }
    /** Both refuse a code that has not 4 to 8 digits, setPin also one that the phone does not take. An empty
     * text removes the code. */
    long setPin(const StringC& pin);
    long setPuk(const StringC& puk);

    DEVICE_SETTING(StringC, CommandInit1, m_oCommands.init1)
    DEVICE_SETTING(StringC, CommandInit2, m_oCommands.init2)
    DEVICE_SETTING(StringC, CommandDial, m_oCommands.dial)
    DEVICE_SETTING(StringC, CommandHangup, m_oCommands.hangup)
    DEVICE_SETTING(StringC, CommandEscape, m_oCommands.escape)
    DEVICE_SETTING(StringC, CommandInit1I, m_oCommands.init1I)
    DEVICE_SETTING(StringC, CommandInit2I, m_oCommands.init2I)
    DEVICE_SETTING(StringC, CommandDialI, m_oCommands.dialI)
    void setDefaultCommands();

    // What the phone tells of itself; not 0 when the phone does not answer.
    virtual long getTAManufacturer(StringC& text) const;
    virtual long getTAModelId(StringC& text) const;
    long getTAVersion(StringC& text) const;
    /** The level is 0 to 31. */
    long getTASignalQuality(std::uint16_t& level, std::uint16_t& errors) const;
    long getTAOperator(DeviceCommandCtrlI* control, CDV::COM::PhoneBaseC::OperatorDataT& data);
    /** The answer is cut to the buffer and always ends with a zero. */
    long sendCustomCommand(DeviceCommandCtrlI* control, const char* command, unsigned long wait, char* answer,
                           std::size_t size, bool = false);

    long connect() override;
    /** As connect, for a phone that connects by itself. */
    long autoConnect() { return connect(); }
    long disconnect() override;
    CDV::COM::CDDeviceBaseC::PhoneStatusT getState() const override;
    bool isConnected() const override;
    bool isBusy() const override;

    unsigned long getCapabilities() const override { return CAP_SERIAL_BLUETOOTH; }
    void accept(DeviceProxyVisitorC& visitor) override { visitor.visitPhone(this); }
    void exchange(FieldsC& fields) override
    {
        RS232ProxyC::exchange(fields);
        fields.list(
            "autoConnect, apn, stationName, speed, connectionElement, gprsCommands, pin, puk, commands",
            m_bAutoConnect, m_sApn, m_sStationName, m_ulSpeed, m_eConnectionElement, m_bGprsCommands, m_sPin,
            m_sPuk, m_oCommands);
    }

protected:
    /** Gives out the text when the phone is there, else RC_NO_ANSWER. */
    long answer(const wchar_t* text, StringC& out) const;

private:
    struct CommandsT {
        StringC init1, init2, dial, hangup, escape, init1I, init2I, dialI;
        STORED_FIELDS(init1, init2, dial, hangup, escape, init1I, init2I, dialI)
    };

    StringC m_sApn;
    StringC m_sStationName;
    unsigned long m_ulSpeed = 9600;
    CDV::COM::PhoneBaseC::PhoneConnElemT m_eConnectionElement = CDV::COM::PhoneBaseC::CE_NON_TRANSPARENT;
    bool m_bGprsCommands = true;
    StringC m_sPin;
    StringC m_sPuk;
    CommandsT m_oCommands;
};

/** A phone for CDMA networks, which know it by the numbers that registerDevice keeps in it. */
class PhoneCdmaProxyC : public PhoneProxyC {
public:
    CDV::COM::PhoneBaseC::PhoneTypeT getPhoneType() const override { return CDV::COM::PhoneBaseC::PT_CDMA; }

    long getTAManufacturer(StringC& text) const override { return answer(L"Sierra", text); }
    long getTAModelId(StringC& text) const override { return answer(L"CDMA-1", text); }
    long getElectronicSerialNumber(StringC& text) const { return answer(L"24607390", text); }
    long getServiceProgrammingCode(StringC& text) const
    {
        return read(&RegistrationT::programmingCode, text);
    }
    long getMobileDirectoryNumber(StringC& text) const { return read(&RegistrationT::directoryNumber, text); }
    long getMobileIdentificationNumber(StringC& text) const
    {
        return read(&RegistrationT::identificationNumber, text);
    }

    /** Keeps the numbers in the phone. Refused when one is missing. */
    long registerDevice(const StringC& programmingCode, const StringC& directoryNumber,
                        const StringC& identificationNumber);
    bool isRegistered() const;

    void accept(DeviceProxyVisitorC& visitor) override { visitor.visitPhoneCdma(this); }

private:
    struct RegistrationT {
        StringC programmingCode, directoryNumber, identificationNumber;

        void exchange(FieldsC& fields)
        {
            fields.list("password, directoryNumber, identificationNumber", programmingCode, directoryNumber,
                        identificationNumber);
        }
    };
    long read(StringC RegistrationT::*field, StringC& text) const;
};

/** A phone for TDMA networks, which know it by the numbers that it keeps. */
class PhoneUSProxyC : public PhoneProxyC {
public:
    CDV::COM::PhoneBaseC::PhoneTypeT getPhoneType() const override { return CDV::COM::PhoneBaseC::PT_TDMA; }

    long getTAManufacturer(StringC& text) const override { return answer(L"Ericsson", text); }
    long getTAModelId(StringC& text) const override { return answer(L"DM15", text); }
    long getTAModelIdAndDesc(StringC& text) const { return answer(L"DM15,TDMA Modem", text); }
    long getTAESN(StringC& text) const { return answer(L"99000124", text); }
    long getTAKRD(StringC& text) const { return answer(L"KRD 104 1004", text); }

    long getTAMIN(StringC& text) const { return read(&RegistrationT::MIN, text); }
    long getTASID(StringC& text) const { return read(&RegistrationT::SID, text); }
    long getTAAOLC(StringC& text) const { return read(&RegistrationT::AOLC, text); }
    long getTABAND(StringC& text) const { return read(&RegistrationT::BAND, text); }
    long getTAIPCH(StringC& text) const { return read(&RegistrationT::IPCH, text); }
    long getTASOC(StringC& text) const { return read(&RegistrationT::SOC, text); }
    long getTASPCH(StringC& text) const { return read(&RegistrationT::SPCH, text); }

    long setTAMIN(const StringC& text) { return write(&RegistrationT::MIN, text); }
    long setTASID(const StringC& text) { return write(&RegistrationT::SID, text); }
    /** The key cannot be read back. */
    long setTAAKEY(const StringC& text) { return write(&RegistrationT::AKEY, text); }
    long setTAAOLC(const StringC& text) { return write(&RegistrationT::AOLC, text); }
    long setTABAND(const StringC& text) { return write(&RegistrationT::BAND, text); }
    long setTAIPCH(const StringC& text) { return write(&RegistrationT::IPCH, text); }
    long setTASOC(const StringC& text) { return write(&RegistrationT::SOC, text); }
    long setTASPCH(const StringC& text) { return write(&RegistrationT::SPCH, text); }

    void accept(DeviceProxyVisitorC& visitor) override { visitor.visitPhoneUS(this); }

private:
    /** What the phone keeps for its network. */
    struct RegistrationT {
        StringC MIN, SID, AKEY, AOLC, BAND, IPCH, SOC, SPCH;

        void exchange(FieldsC& fields)
        {
            fields.list("MIN, SID, password, AOLC, BAND, IPCH, SOC, SPCH", MIN, SID, AKEY, AOLC, BAND, IPCH,
                        SOC, SPCH);
        }
    };
    long read(StringC RegistrationT::*field, StringC& text) const;
    long write(StringC RegistrationT::*field, const StringC& text);
};

class PhoneUMTSProxyC : public PhoneProxyC {
public:
    std::int16_t getModelCode() const override { return 41; }

    DEVICE_SETTING(CDV::COM::PhoneUmtsBaseC::preferredNetTypeT, PreferredNetType, m_ePreferred)

    void exchange(FieldsC& fields) override
    {
        PhoneProxyC::exchange(fields);
        fields.list("preferredNetType", m_ePreferred);
    }

private:
    CDV::COM::PhoneUmtsBaseC::preferredNetTypeT m_ePreferred = CDV::COM::PhoneUmtsBaseC::NET_UMTS;
};

}  // namespace CCF::ITF
