#pragma once

#include "BSS_Task.h"
#include "CCF_ConfigSets.h"
#include "CCF_Version.h"
#include "CPI_Properties.h"

#include <cstdint>
#include <vector>

namespace CDV::REL {
class ScanControllerC;
struct NtripSourceT;
}  // namespace CDV::REL

namespace CCF {

namespace IDG {
class IdGeneratorCollectionC;
}

namespace ANT {
class AntennaProxyCollectionC;
}

namespace ITF {
class CommonInterfControllerC;
class DeviceProxyCollectionC;
class HostProxyCollectionC;
class StationProxyCollectionC;
}  // namespace ITF

/** Event of getNewConfigSubject: another set is active. Every other event is the code of an item. */
inline constexpr std::uint16_t NEW_CONFIG_SET = 65534;
/** Event of getNewConfigSubject: the set uses other id templates. */
inline constexpr std::uint16_t NEW_ID_TEMPLATES = 2011;

/** The way to the configuration. Every call that answers a long answers 0 when it is done. */
class CommonConfiguratorC {
public:
    /** Kind 2 lists the user's sets. Kind 3 also lists the copy from which restoreUserDefaultConfig takes its
     * values. */
    long getConfigSetList(ConfigSetListC& list, int kind) const;
    /** The target brings its own name, description and creator; refused when the name is empty or taken. */
    long copyUserConfig(const InfoConfigC& source, const InfoConfigC& target, bool);
    /** The active set cannot be deleted, so one always remains. */
    long deleteUserConfig(const InfoConfigC& info, bool);
    /** Gives the default set its first values, and makes it again when it is gone. */
    long createDefaultConfig();
    /** Gives the user default set the values that it had when it became one. RC_NA when there is none. */
    long restoreUserDefaultConfig();
    /** Makes this set the user default set. There is only one: the one before becomes an ordinary set. */
    long convertConfig2UserDefault(InfoConfigC& info, bool);
    long convertUserDefault2NormalConfig(InfoConfigC& info);

    long createConfigSetProxy(ConfigSetProxyPtrT& proxy);
    /** Begins the editing of the proxy's set. */
    long editConfigSet(const ConfigSetProxyPtrT& proxy);
    long discardConfigSet(const ConfigSetProxyPtrT& proxy);
    /** Stores the proxy's edits. Those of the active set come into force. */
    long storeConfigSet(const ConfigSetProxyPtrT& proxy);

    /** Event: the code of the item that came into force, or NEW_CONFIG_SET. */
    BSS::TSK::SubjectC* getNewConfigSubject() { return &m_oNewConfig; }
    /** Both tell when a record has been stored. Event: its number. Records of applications, which have other
     * owners than 0, are not told. */
    BSS::TSK::SubjectC* getConfigSetArchiveSubject() { return &m_oConfigSetArchive; }
    BSS::TSK::SubjectC* getSystemArchiveSubject() { return &m_oSystemArchive; }
    /** Event 1: a receiver is attached. */
    BSS::TSK::SubjectC* getRxVersionInfoSubject() { return &m_oRxVersionInfo; }
    /** Event: port + 256 × device, where device 8 is the GNSS antenna. Data: its lowest byte is 1 when the
     * device has been attached, 0 when it has been detached. */
    BSS::TSK::SubjectC* getDeviceDetectionSubject() { return &m_oDeviceDetection; }

    long getVersion(CommonVersionC& version) const;
    long getRxVersionInfo(CDV::RxVersionInfoC& version) const;
    /** Lists the firmware on the instrument, one a call: `first` is 1 for the first call, then 0 until the
     * answer is RC_NA. */
    long getLoadedFirmware(int first, std::uint16_t& type, SDI::VersionInfoC& version) const;

    /** Finds the reference stations that can be heard on the port. */
    long startRealtimeScanController(std::uint8_t port);
    long stopRealtimeScanController();
    CDV::REL::ScanControllerC* getRtmeScanController();
    /** Asks the caster for its streams, with the NTRIP settings of the proxy's set; without a proxy, of the
     * active set. */
    long requestNtripSourceTable(std::vector<CDV::REL::NtripSourceT>& sources,
                                 const ConfigSetProxyPtrT& proxy = {});

    bool isRtmeInConfigured() const;
    bool isReferenceConfigured() const { return false; }
    /** What the set uses the port for, as bits; 0 when it is free. */
    enum PortUseT {
        PORT_RTME_IN = 1,
        PORT_ASCII_INPUT = 2,
        PORT_EXPORT_JOB = 4,
        PORT_HALO_ANTENNA = 8,
        PORT_INTERNET = 0x800,
    };
    unsigned long IsPortUsed(unsigned int port, const ConfigSetProxyPtrT& proxy = {}) const;
    /** Number of a port among the ports of its kind. */
    unsigned int getRelPort(unsigned int port) const;

    /** These three are noted in the log; nothing on this instrument needs them. The calibration also has the
     * applications show the page on which the user touches the screen. */
    void restrictRemoteControl(bool restrict);
    void setRxInTouchScreenCalibMode(bool calibrating);
    void enableApplDbgWriter(bool enable);

    SensorTypePropertiesC* getSensorTypeProperties() { return &m_oProperties; }
    IDG::IdGeneratorCollectionC* getIdGeneratorCollection();
    ANT::AntennaProxyCollectionC* getAntennaCollection();
    ITF::CommonInterfControllerC* getInterfController();
    ITF::DeviceProxyCollectionC* getDeviceCollection();
    ITF::StationProxyCollectionC* getStationCollection();
    ITF::HostProxyCollectionC* getHostCollection();

private:
    BSS::TSK::SubjectC m_oNewConfig;
    BSS::TSK::SubjectC m_oConfigSetArchive;
    BSS::TSK::SubjectC m_oSystemArchive;
    BSS::TSK::SubjectC m_oRxVersionInfo;
    BSS::TSK::SubjectC m_oDeviceDetection;
    SensorTypePropertiesC m_oProperties;
};

}  // namespace CCF
