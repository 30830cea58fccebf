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
        /** Only the first point, and what the user asks for. */
        ALC_OnRequest = 5
    };
    enum BeepBehaviourT : std::uint8_t { BB_PointStored = 0, BB_QualityExceeded = 1, BB_Never = 2 };
    /** The subject tells of these changes. */
    enum NotificationT : unsigned short {
        NC_ON_AUTO_LOG_AVAILABLE_CHANGED = 0,
        NC_ON_AUTO_LOG_STORE_KIND_CHANGED = 1,
        NC_ON_AUTO_LOG_CONDITION_CHANGED = 2,
        NC_ON_AUTO_LOG_AUTO_START_CHANGED = 3
    };

    /** A set without these settings has the usual ones. */
    void LoadConfigData();
    /** False when the set refuses them; the model keeps them. */
    bool StoreConfigData();

    const SettingsT& GetSettings() const { return m_oSettings; }
    void SetSettings(const SettingsT& settings);
    OBS::SubjectC* GetSubject() { return &m_oSubject; }

    /** The survey offers them. */
    bool IsAutoLogAvailable() const { return m_oSettings.available; }
    /** Logging begins with the survey. */
    bool IsAutoStartEnabled() const { return m_oSettings.autoStart == STARTS_BY_ITSELF; }
    /** The receiver stores the points, else the application does. */
    bool IsStoredByReceiver() const { return m_oSettings.storeKind == BY_RECEIVER; }
    AutoLogConditionT GetAutoLogCondition() const { return AutoLogConditionT(m_oSettings.condition); }

    // Values in the settings
    static constexpr std::uint8_t STARTS_BY_ITSELF = 0, STARTS_BY_HAND = 1;
    static constexpr std::uint8_t BY_RECEIVER = 0, BY_APPLICATION = 1;

private:
    /** Small instruments leave no choice. */
    static void applyInstrument(SettingsT& settings);

    SettingsT m_oSettings;
    OBS::SubjectC m_oSubject;
};

/** The page of these settings, for a controller with tabs. Closed with CONT it stores them. */
class AutoPntsConfigPageControllerC : public GUI::ControllerC {
public:
    /** The settings are read now. */
    explicit AutoPntsConfigPageControllerC(AutoPntsConfigModelC* model = new AutoPntsConfigModelC);

    bool CanRun(GUI::WhereToRunFlagT where) override { return where == GUI::RUN_IN_TABS; }
    void OnControllerClosed(long code) override;
};

}  // namespace FWK
