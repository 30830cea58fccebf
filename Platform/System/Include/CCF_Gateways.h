#pragma once

#include "CCF_Devices.h"

#include <vector>

namespace CDV::COM {

struct LinkhubControllerC {
    struct ProfileEntryT {
        std::uint8_t number = 0;
        char szName[21] = "";
    };
    using ProfileEntry = ProfileEntryT;

    enum eInputMedium { IM_NONE = 0, IM_RADIO = 1, IM_GSM = 2, IM_RS232 = 4, IM_GPRS = 8 };
};

}  // namespace CDV::COM

namespace CDV::EJB {

/** A job of an older total station. */
struct JobNameNumberPairT {
    /** Does not end with a zero when all 16 characters are used. */
    char name[16] = "";
    std::uint16_t number = 0;
};

}  // namespace CDV::EJB

namespace CCF::ITF {

struct LinkhubDevDataC {
    /** How the gateway reaches the reference station. */
    enum eLinkhubSelection {
        LS_NONE = 0,
        LS_PHONE_NUMBER = 1,
        LS_SERVER = 2,
        LS_FREQUENCY = 3,
        LS_STATION = 4
    };
};

/** A communication gateway: a box that finds the corrections itself. A long is RC_NO_ANSWER when the gateway
 * is not there. */
class LinkhubProxyC : public RS232ProxyC, public CnnctDevProxyC {
public:
    using ProfileEntryT = CDV::COM::LinkhubControllerC::ProfileEntryT;
    using SelectionT = LinkhubDevDataC::eLinkhubSelection;

    long getProfileList(std::vector<ProfileEntryT>& profiles) const;
    long getProfile(std::uint8_t number, ProfileEntryT& profile) const;
    std::uint8_t getCurrentProfileNumber() const { return m_ucProfile; }
    /** RC_IVPARAM when the gateway has no such profile. */
    long setProfile(std::uint8_t number);

    SelectionT getSelection() const { return m_eSelection; }
    void setSelection(SelectionT selection) { m_eSelection = selection; }
    /** MHz. */
    double getFrequency() const { return m_dFrequency; }
    void setFrequency(double frequency) { m_dFrequency = frequency; }
    const StringC& getPhoneNumber() const { return m_sPhoneNumber; }
    void setPhoneNumber(const StringC& number) { m_sPhoneNumber = number; }
    const StringC& getServerAdress() const { return m_sServerAddress; }
    void setServerAdress(const StringC& address) { m_sServerAddress = address; }
    std::uint16_t getStationNumber() const { return m_usStationNumber; }
    void setStationNumber(std::uint16_t number) { m_usStationNumber = number; }

    long getInputMedium(CDV::COM::LinkhubControllerC::eInputMedium& medium) const;
    bool isGsmConnected() const { return isConnected(); }
    long getCurrentErrorRate(std::uint8_t& rate) const;
    long getCurrentUsedAccountStatus(std::uint8_t& account, std::uint32_t& creditUnits,
                                     std::uint32_t& creditTime, StringC& service) const;
    long getAccountProvider(std::uint8_t account, StringC& provider, StringC& number) const;
    long getLinkhubStatus(StringC& deviceId, StringC& version, StringC& date, StringC& serialNumber) const;

    /** Event: state, data: port. */
    BSS::TSK::SubjectC* getStateEventSubject();

    long connect() override;
    long disconnect() override;
    bool isConnected() const override;
    bool isBusy() const override;

    unsigned long getCapabilities() const override { return CAP_DIALS_REFERENCE | CAP_FINDS_REFERENCE; }
    void accept(DeviceProxyVisitorC& visitor) override { visitor.visitLinkhub(this); }
    void exchange(FieldsC& fields) override
    {
        RS232ProxyC::exchange(fields);
        fields.list("profile, selection, frequency, phoneNumber, serverAddress, stationNumber", m_ucProfile,
                    m_eSelection, m_dFrequency, m_sPhoneNumber, m_sServerAddress, m_usStationNumber);
    }

private:
    long result() const;

    std::uint8_t m_ucProfile = 1;
    SelectionT m_eSelection = LinkhubDevDataC::LS_NONE;
    double m_dFrequency = 440;
    StringC m_sPhoneNumber;
    StringC m_sServerAddress;
    std::uint16_t m_usStationNumber = 0;
};

/** NET 1 to 3 as a device that connects to its host. */
class NetPortDeviceProxyC : public DeviceProxyC, public CnnctDevProxyC {
public:
    enum StateT { NS_DOWN = 0, NS_CONNECTED = 1, NS_CONNECTING = 3 };

    std::uint8_t getNetPort() const;
    StateT getState() const;

    long connect() override;
    long disconnect() override;
    bool isConnected() const override { return getState() == NS_CONNECTED; }
    bool isBusy() const override { return getState() != NS_DOWN; }
};

/** The antenna of the total station. */
class MerlinProxyC : public RS232ProxyC {};

/** An older total station that takes measurements into its jobs. */
class TalvexOspreyProxyC : public RS232ProxyC {
public:
    long getOptoJob(std::vector<CDV::EJB::JobNameNumberPairT>& jobs) const;
    /** Chooses the job that takes the data. */
    long setOptoJob(CDV::EJB::JobNameNumberPairT job);
};

}  // namespace CCF::ITF
