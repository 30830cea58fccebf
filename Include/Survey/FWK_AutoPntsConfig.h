#pragma once

#include "Settings/FWK_ConfigModel.h"

#include "CCF_Items.h"
#include "GUI_Controller.h"
#include "OBS_Observer.h"

namespace FWK {

/** Whether and when points store themselves during a survey, as a configuration set keeps it. */
class AutoPntsConfigModelC : public ConfigModelC {
public:
    using SettingsT = CCF::RawDataAutoLogConfigC;

    enum AutoLogConditionT : std::uint8_t {
        ALC_Time = 0,
        ALC_Distance = 1,
        ALC_Height = 2,
        ALC_DistanceOrHeight = 3,
        ALC_StopAndGo = 4,
        /** Only the first point is stored by itself; the user asks for each of the others. */
        ALC_OnRequest = 5
    };
    enum AutoLogStoreKindT : std::uint8_t { SK_Application = 0, SK_Receiver = 1 };
    enum BeepBehaviourT : std::uint8_t { BB_Never = 0, BB_PointStored = 1, BB_QualityExceeded = 2 };
    /** The subject tells of these changes. */
    enum NotificationT : unsigned short {
        NC_ON_AUTO_LOG_AVAILABLE_CHANGED = 0,
        NC_ON_AUTO_LOG_STORE_KIND_CHANGED = 1,
        NC_ON_AUTO_LOG_CONDITION_CHANGED = 2,
        NC_ON_AUTO_LOG_AUTO_START_CHANGED = 3
    };

    /** Reads the settings from the configuration set. A set without them gives the usual ones. */
    void LoadConfigData();
    /** False when the configuration set refuses the settings; the model keeps them. */
    bool StoreConfigData();

    /** The settings as the configuration set keeps them. Some of its numbers mean something else than those
     * of this class: the functions below translate them. */
    const SettingsT& GetSettings() const { return m_oSettings; }
    void SetSettings(const SettingsT& settings);
    OBS::SubjectC* GetSubject() { return &m_oSubject; }

    /** Whether the survey offers auto points. */
    bool IsAutoLogAvailable() const { return m_oSettings.available; }
    void SetAutoLogAvailable(bool available) { set(&SettingsT::available, available); }
    /** Logging begins with the survey. */
    bool IsAutoStartEnabled() const { return !m_oSettings.autoStart; }
    void SetAutoStartMode(bool starts) { set(&SettingsT::autoStart, !starts); }
    AutoLogStoreKindT GetAutoLogStoreKind() const
    {
        return m_oSettings.storeKind ? SK_Application : SK_Receiver;
    }
    void SetAutoLogStoreKind(AutoLogStoreKindT kind) { set(&SettingsT::storeKind, kind == SK_Application); }

    AutoLogConditionT GetAutoLogCondition() const { return AutoLogConditionT(m_oSettings.condition); }
    void SetAutoLogCondition(AutoLogConditionT condition) { set(&SettingsT::condition, condition); }
    // Times are milliseconds, lengths metres.
    unsigned long GetAutoLogTimeDiff() const { return m_oSettings.time; }
    void SetAutoLogTimeDiff(unsigned long time) { set(&SettingsT::time, time); }
    double GetAutoLogDistDiff() const { return m_oSettings.distance; }
    void SetAutoLogDistDiff(double distance) { set(&SettingsT::distance, distance); }
    double GetAutoLogHeightDiff() const { return m_oSettings.height; }
    void SetAutoLogHeightDiff(double height) { set(&SettingsT::height, height); }
    double GetAutoLogStationaryLimit() const { return m_oSettings.stationaryLimit; }
    void SetAutoLogStationaryLimit(double limit) { set(&SettingsT::stationaryLimit, limit); }
    unsigned long GetAutoLogStationaryTime() const { return m_oSettings.stationaryTime; }
    void SetAutoLogStationaryTime(unsigned long time) { set(&SettingsT::stationaryTime, time); }

    bool IsMonitoringCQEnabled() const { return m_oSettings.monitorCQ; }
    void SetMonitoringCQMode(bool monitors) { set(&SettingsT::monitorCQ, monitors); }
    double Get3DCQLimit() const { return m_oSettings.cqLimit; }
    void Set3DCQLimit(double limit) { set(&SettingsT::cqLimit, limit); }
    BeepBehaviourT GetBeepBehaviour() const { return BeepBehaviourT((m_oSettings.beep + 1) % BEEPS); }
    void SetBeepBehaviour(BeepBehaviourT beep) { set(&SettingsT::beep, (beep + BEEPS - 1) % BEEPS); }

private:
    static constexpr int BEEPS = 3;

    template <class Value>
    void set(Value SettingsT::*setting, auto value)
    {
        SettingsT settings = m_oSettings;
        settings.*setting = static_cast<Value>(value);
        SetSettings(settings);
    }

    SettingsT m_oSettings;
    OBS::SubjectC m_oSubject;
};

}  // namespace FWK

namespace GPM {

using FWK::AutoPntsConfigModelC;

/** The page of the settings of auto points, for a controller with tabs. Closed with CONT it stores them. */
class AutoPntsConfigPageControllerC : public GUI::ControllerC {
public:
    /** The settings are read now. */
    explicit AutoPntsConfigPageControllerC(AutoPntsConfigModelC* model = new AutoPntsConfigModelC);

    bool CanRun(GUI::WhereToRunFlagT where) override { return where == GUI::RUN_IN_TABS; }
    void OnControllerClosed(long code) override;
};

}  // namespace GPM
