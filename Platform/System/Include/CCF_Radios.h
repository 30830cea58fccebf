#pragma once

#include "CCF_Devices.h"

#include <vector>

namespace CDV::COM {

struct ArWestControllerC {
    enum OperationModeT { OM_ROVER = 1, OM_BASE = 2, OM_ROVER_FAST = 7, OM_BASE_FAST = 10 };

    /** Version of the radio's firmware. */
    struct InfoT {
        std::uint8_t major = 0;
        std::uint8_t minor = 0;
        char revision[6] = "";
    };
};

struct WIT2410FactoryDefaultElementT {
    /** Empty at the end of the list. */
    char code[4];
    std::int16_t value;
};

/** All parameters of a radio. */
class WIT2410RadioConfigC {
public:
    explicit WIT2410RadioConfigC(std::vector<WIT2410FactoryDefaultElementT> config = {{"", 0}})
        : m_aConfig(std::move(config))
    {
    }
    const WIT2410FactoryDefaultElementT* getConfig() const { return m_aConfig.data(); }

private:
    std::vector<WIT2410FactoryDefaultElementT> m_aConfig;
};

}  // namespace CDV::COM

namespace CCF::ITF {

struct Sat3ASRxoTxoDevDataC {
    /** The radio's own protocol, or one of those of a Pacific Crest radio. */
    enum ProtocolT { OWN = 0, PC_OPTION1 = 1, PC_OPTION2 = 2, PC_OPTION3 = 3, PC_OPTION5 = 5 };
};

/** A radio modem. The radio itself keeps all but its name and its serial line: what is set reaches the radio
 * at once. A long is RC_NO_ANSWER when the radio is not there. */
class RadioProxyC : public RS232ProxyC {
public:
    virtual short getMinChannel() const { return 1; }
    short getMaxChannel() const { return 10; }

    long getChannel(short& channel) const;
    /** RC_NOTOK outside the radio's channels. */
    long setChannel(short channel);

    /** The frequency of the channel in MHz. */
    long getChanFreq(double& frequency) const;
    /** kHz. */
    long getChannelSpacing(double& spacing) const;
    long getVersion(StringC& version) const;

    bool isConnected() const override;
    unsigned long getCapabilities() const override { return 0; }
    void accept(DeviceProxyVisitorC& visitor) override { visitor.visitRadio(this); }

protected:
    /** What the radio keeps. */
    struct MemoryT {
        short channel = 1;
        Sat3ASRxoTxoDevDataC::ProtocolT protocol = Sat3ASRxoTxoDevDataC::OWN;
        CDV::COM::ArWestControllerC::OperationModeT operationMode = CDV::COM::ArWestControllerC::OM_ROVER;
        bool txRepeater = false;
        long transceiverMode = 0;
        STORED_FIELDS(channel, protocol, operationMode, txRepeater, transceiverMode)
    };

    template <class Value>
    long read(Value MemoryT::*field, Value& value) const
    {
        MemoryT memory;
        const long result = ask(memory);
        if (result == RC_OK)
            value = memory.*field;
        return result;
    }

    template <class Value>
    long write(Value MemoryT::*field, Value value)
    {
        MemoryT memory;
        const long result = ask(memory);
        memory.*field = value;
        return result == RC_OK ? tell(memory) : result;
    }
};

class Sat3ASRadioProxyC : public RadioProxyC {
public:
    using ProtocolT = Sat3ASRxoTxoDevDataC::ProtocolT;

    long getCompatibilityMode(ProtocolT& mode) const { return read(&MemoryT::protocol, mode); }
    long setCompatibilityMode(ProtocolT mode) { return write(&MemoryT::protocol, mode); }
    /** False when the radio has its own protocol only. */
    bool getCompatibilityOptions(bool& option3, bool& option5) const;

    void accept(DeviceProxyVisitorC& visitor) override { visitor.visitSat3ASRadio(this); }
};

class ArWestRadioProxyC : public RadioProxyC {
public:
    using OperationModeT = CDV::COM::ArWestControllerC::OperationModeT;

    /** Channel 0: the radio looks for the channel itself. */
    short getMinChannel() const override { return 0; }
    /** The channel in use; when the radio looks for a channel itself, the one on which it has found a
     * station. */
    long getChannelState(short& channel) const;
    long startScanning();
    /** Percent. */
    long getSignalStrength(short& strength) const;
    long getInfo(CDV::COM::ArWestControllerC::InfoT& info) const;

    long getOperationMode(OperationModeT& mode) const { return read(&MemoryT::operationMode, mode); }
    long setOperationMode(OperationModeT mode) { return write(&MemoryT::operationMode, mode); }
    long getTxRepeater(bool& repeats) const { return read(&MemoryT::txRepeater, repeats); }
    long setTxRepeater(bool repeats) { return write(&MemoryT::txRepeater, repeats); }

    void accept(DeviceProxyVisitorC& visitor) override { visitor.visitArWestRadio(this); }
};

/** Receives only. */
class ArWestRxoRadioProxyC : public ArWestRadioProxyC {};

class WIT2410ProxyC : public RadioProxyC {
public:
    enum TransceiverModeT { TM_Remote = 0, TM_Base = 1 };

    long getTransceiverMode(long& mode) const { return read(&MemoryT::transceiverMode, mode); }
    long setTransceiverMode(long mode) { return write(&MemoryT::transceiverMode, mode); }
    long setFactoryDefault();
    long storeDataPersistent();
    long getRadioConfig(CDV::COM::WIT2410RadioConfigC& config) const;
    StringC getRadioFWVersion() const { return L"2.10"; }
    StringC getRadioSerialNo() const { return L"241000123"; }

    void accept(DeviceProxyVisitorC& visitor) override { visitor.visitWIT2410Radio(this); }
};

/** A radio without functions of its own; only a visitor tells it from the others. */
template <class Radio, void (DeviceProxyVisitorC::*VISIT)(Radio*)>
class PlainRadioProxyC : public RadioProxyC {
public:
    void accept(DeviceProxyVisitorC& visitor) override { (visitor.*VISIT)(static_cast<Radio*>(this)); }
};

class Sat2ASxRadioProxyC
    : public PlainRadioProxyC<Sat2ASxRadioProxyC, &DeviceProxyVisitorC::visitSat2ASxRadio> {};
class Sat2ASxeRadioProxyC
    : public PlainRadioProxyC<Sat2ASxeRadioProxyC, &DeviceProxyVisitorC::visitSat2ASxeRadio> {};
class PacCrestRadioProxyC
    : public PlainRadioProxyC<PacCrestRadioProxyC, &DeviceProxyVisitorC::visitPacCrestRadio> {};
class PacCrRFMRadioProxyC
    : public PlainRadioProxyC<PacCrRFMRadioProxyC, &DeviceProxyVisitorC::visitPacCrRFMRadio> {};
class LoonProxyC : public PlainRadioProxyC<LoonProxyC, &DeviceProxyVisitorC::visitLoonRadio> {};
class EiderProxyC : public PlainRadioProxyC<EiderProxyC, &DeviceProxyVisitorC::visitEiderRadio> {};
class SmewRadioProxyC : public PlainRadioProxyC<SmewRadioProxyC, &DeviceProxyVisitorC::visitSmewRadio> {};

}  // namespace CCF::ITF
