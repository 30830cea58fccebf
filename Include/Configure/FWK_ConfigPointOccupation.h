#pragma once

#include "Settings/FWK_ConfigController.h"
#include "Settings/FWK_RealTimeModel.h"

#include "CCF_Items.h"

namespace FWK {

/**
 * How GNSS points are occupied. With and without the automatic stop, occupations have criteria of their own;
 * the settings hold those in use.
 */
class ConfigPointOccupationModelC : public ConfigModelC {
public:
    enum ConfigDeviceT { CD_Roamer = 1, CD_Tandem = 2 };

    explicit ConfigPointOccupationModelC(ConfigDeviceT device = CD_Roamer) : m_eDevice(device) {}

    ConfigDeviceT GetConfigDeviceType() const { return m_eDevice; }

    bool LoadConfigData();
    bool StoreConfigData();

    CCF::OccupationConfigC m_oSettings;

    /** Also exchanges the criteria, which differ with and without the automatic stop. Those that were not in
     * use begin as in a new set. */
    void SetAutoStop(bool automatic);
    /** The criterion for the real-time mode of the set. With the automatic stop it ends the occupation,
     * without it only shows the progress. */
    std::uint8_t GetStopCriterion() const;
    void SetStopCriterion(std::uint8_t criterion);

    RealTimeModeT GetRealTimeMode() const { return m_eMode; }
    // Rates of the set in milliseconds, only to be shown; 0 when nothing is logged
    unsigned long GetPositionRate() const { return m_ulPositionRate; }
    unsigned long GetLoggingRate() const { return m_ulLoggingRate; }

private:
    std::uint8_t CCF::OccupationConfigC::*criterionOfMode() const;

    ConfigDeviceT m_eDevice;
    /** Holds the criteria that are not in use now; SetAutoStop exchanges them. */
    CCF::OccupationConfigC m_oOther;
    RealTimeModeT m_eMode = RTM_None;
    unsigned long m_ulPositionRate = 0;
    unsigned long m_ulLoggingRate = 0;
};

class ConfigPointOccupationControllerC : public ConfigModelPageC<ConfigPointOccupationModelC> {
public:
    explicit ConfigPointOccupationControllerC(
        ConfigPointOccupationModelC::ConfigDeviceT device = ConfigPointOccupationModelC::CD_Roamer);

    /** Parameters of the criterion. */
    void OnF3Pressed() override;
    void OnActiveControllerClosed(long id, long code) override;

protected:
    void SetFixedDefaults() override;
};

/** The same for the GNSS antenna on a total station. */
class ConfigTandemPointOccupationControllerC : public ConfigPointOccupationControllerC {
public:
    ConfigTandemPointOccupationControllerC()
        : ConfigPointOccupationControllerC(ConfigPointOccupationModelC::CD_Tandem)
    {
    }
};

}  // namespace FWK
