#pragma once

namespace CPI {

/** Properties of this kind of instrument, by number. They never change while the system runs. */
bool HasProperty(int number);

} // namespace CPI

namespace CCF {

using CPI::HasProperty;

/** What the sensor of this instrument has. */
class SensorTypePropertiesC {
public:
    bool hasInternalMemory() const { return true; }
    bool hasExternalCFCard() const { return true; }
    bool isApplicationLoadingEnabled() const { return true; }
    bool hasRawDataLogging(int) const { return true; }
    bool isEthernetAvail() const { return true; }
    bool hasGlonassFixing() const { return true; }
    bool hasGlonassFixingChoice() const { return true; }
    bool hasExtendedAnglePrecision() const { return true; }
    bool hasAdditionalHotkey() const;
    bool hasRemoteKeyboard() const;
    bool hasWakeUp() const { return false; }
    bool isMachineAutomationSensor() const { return false; }
    bool hasNuthatchFullFeaturesNafta() const { return false; }
    bool hasNuthatchRoboticsFeatures() const { return false; }
    bool hasBTConnectionToHalo() const { return false; }
    bool hasIntegratedME() const { return false; }
    bool isSbasDefault() const { return false; }
    bool usesCorvelAsInternalRadio() const { return false; }
    bool needsRtcm22ForGlonass() const { return false; }

    /** Milliseconds. */
    unsigned long getFixedPosUpdateRate() const { return 200; }
};

} // namespace CCF
