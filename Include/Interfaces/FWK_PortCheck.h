#pragma once

#include "Interfaces/FWK_DeviceManagement.h"

#include "UTL_Command.h"

namespace FWK {

/** Base of a command that checks one port. */
class InterfacePortCheckCmdC : public UTL::CommandI {
public:
    void SetPort(unsigned int port) { m_uiPort = port; }

protected:
    InterfacePortCheckCmdC() : CommandI(0, 0) {}

    unsigned int m_uiPort = CCF::ITF::NO_PORT;
};

/**
 * Decides for a purpose which devices suit, and whether a device may come onto a port. Execute answers 1 when
 * the device is to be put on the port, 2 when the port only gives its device away, 4 when all stays as it is,
 * and 0 when it is refused; the user then knows why.
 */
class CommonPortCheckC : public InterfacePortCheckCmdC {
public:
    /** The list under which a device is offered. */
    enum IfaceType { IFT_Radio = 0, IFT_Modem = 1, IFT_Other = 2, IFT_None = 3 };

    static DevicesModelC::PT_PortType GetPortType(unsigned int port);

    /** Changes the port as Execute answers. False when that is not possible; the user then knows why. */
    bool Apply();

    void SetCommonConfigSetProxy(const CCF::ConfigSetProxyPtrT& proxy) { m_spConfigSet = proxy; }
    void SetInterfaceConfigID(unsigned short id) { m_unInterfaceConfig = id; }
    /** The interface gives up the port. */
    void RemoveDevice() { m_bRemove = true; }

    /** The device that is asked about. */
    virtual void SetVisitorDevice(const CCF::ITF::DeviceProxyPtrT& device) { m_spDevice = device; }
    /** The device to be used in its place; usually the same one. */
    virtual CCF::ITF::DeviceProxyPtrT GetDeviceProxy() const { return m_spDevice; }
    virtual IfaceType CheckDeviceForIface(DevicesModelC::DMC_DeviceMgntConfig) { return IFT_None; }
    virtual void SetInterfaceConfig(DevicesModelC::DMC_DeviceMgntConfig purpose) { m_ePurpose = purpose; }
    /** An interface no longer needs the ports. */
    virtual void OnPortsReleased(const CCF::ITF::PortListC&) {}

protected:
    enum AnswerT { REFUSED = 0, PUT_DEVICE = 1, REMOVE_DEVICE = 2, LEAVE_ALL = 4 };

    CCF::ConfigSetProxyPtrT m_spConfigSet;
    CCF::ITF::DeviceProxyPtrT m_spDevice;
    DevicesModelC::DMC_DeviceMgntConfig m_ePurpose = DevicesModelC::DMC_General;
    unsigned short m_unInterfaceConfig = 0;
    bool m_bRemove = false;
};

/** The check that this instrument uses; null when there is none. */
std::unique_ptr<CommonPortCheckC> CreatePortCheck();

}  // namespace FWK
