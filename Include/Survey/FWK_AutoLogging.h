#pragma once

#include "PointEntry/FWK_SurveyModel.h"
#include "Points/FWK_IdGenerator.h"
#include "Programs/FWK_ConfigMask.h"
#include "Survey/FWK_AutoLogOffset.h"
#include "Survey/FWK_AutoPntsConfig.h"

namespace FWK {

/** The state of the logging of auto points: the engine that stores them and its page share it. */
class AutoLogModelC : public GUI::ModelC {
public:
    enum NotificationT : unsigned short {
        NC_ON_AUTO_LOG_STARTED = 0,
        NC_ON_AUTO_LOG_STOPPED = 1,
        NC_ON_OFFSET_CONF_DISABLED = 2,
        NC_ON_OFFSET_CONF_ENABLED = 3
    };

    explicit AutoLogModelC(SurveyModelC* points) : m_spPoints(points) {}
    ~AutoLogModelC() override { SetAutoLogRunning(false); }

    /** Id, code and notes of the auto points; the points that the user measures have others. */
    SurveyModelC* GetPointDescModel() const { return m_spPoints.get(); }
    bool IsAutoLogRunning() const { return m_bRunning; }
    /** True while auto points are logged in this survey or in that of another program: only one of them may
     * log, or each place would be stored twice. */
    static bool IsAnyRunning();
    void SetAutoLogRunning(bool running);
    /** Whether offset points can be set up: not while the receiver itself stores the auto points. */
    bool IsOffsetConfEnabled() const { return m_bOffsets; }
    void SetOffsetConfMode(bool enabled);
    OBS::SubjectC* GetSubject() { return &m_oSubject; }

private:
    UTL::RefPtrC<SurveyModelC> m_spPoints;
    bool m_bRunning = false;
    bool m_bOffsets = true;
    OBS::SubjectC m_oSubject;
};

/**
 * Stores points by itself while the sensor measures: it looks at each measurement and decides by the settings
 * whether it becomes a point. A derived engine knows the sensor, and how a point is written. When a point
 * cannot be stored, logging ends.
 */
class AutoLogEngineC : public OBS::CommandC {
public:
    AutoLogEngineC(AutoPntsConfigModelC* settings, SurveyModelC* points);
    ~AutoLogEngineC() override;

    /** False when points are being logged already, or when the next one has no id, of which the user is told.
     * Without `resume`, the count and the offset points begin anew. */
    virtual bool Start(bool resume);
    /** With `keepOffsets` the offset points go on when the logging is resumed; else the last auto point gets
     * its offset points now. */
    virtual void Stop(bool keepOffsets);
    /** The next measurement becomes a point, if it is good enough, even when none is due. */
    virtual void StoreNextPosition() { m_bStoreNext = true; }
    void ShowOffsetPanel(AutoLogOffsetModelC::OffsetTypeT type);
    virtual void ShowConfigPanel() {}
    virtual void QuitSurvey() {}
    /** The record of the program to which the auto points belong; null when there is none. */
    virtual ODM::DbApplicationRefC GetApplication() const { return {}; }

    bool IsRunning() const { return m_spModel->IsAutoLogRunning(); }
    AutoLogModelC* GetAutoLogModel() const { return m_spModel.get(); }
    const AutoPntsConfigModelC& GetSettings() const { return *m_spSettings; }
    /** Where auto points are missing because positions were missing or too poor. */
    struct GapsT {
        unsigned long count = 0;
        /** In metres, of all of them. */
        double length = 0;
    };
    /** The gaps since the count began anew, without those of points that the receiver stores itself. */
    const GapsT& GetGaps() const { return m_oGaps; }
    /** Null when the auto points have no ids of their own. */
    IdGeneratorC* GetIdGenerator() const { return m_upIdGenerator.get(); }
    AutoLogOffsetModelC* GetOffset(AutoLogOffsetModelC::OffsetTypeT type) const
    {
        return m_aOffsets[type].GetModel();
    }

    /** What the icon of the auto points shows. */
    enum IconEventT : unsigned short {
        NC_LOG_BY_DIST_OR_HEIGHT_STARTED = 0,
        NC_LOG_BY_TIME_STARTED = 1,
        NC_LOG_BY_STOP_AND_GO_STARTED = 2,
        NC_LOG_STOPPED = 3
    };
    static OBS::SubjectC* GetIconSubject();

protected:
    /** The subject of the sensor that OnMeasEvent hears while logging runs. */
    virtual BSS::TSK::SubjectC* GetMeasEventSubject() const;
    /** Hands the measurements that count to OnNewMeasurement. */
    virtual void OnMeasEvent(unsigned short code, unsigned long data) = 0;
    /** False when the measurement has no position. */
    virtual bool GetPosition(unsigned short measurement, SDI::PositionC& position) const;
    /** The time of the measurement in milliseconds. With a receiver it begins anew each GPS week. */
    virtual unsigned long GetMeasTime(unsigned short measurement) const = 0;
    enum StoreResultT {
        SR_Stored,
        /** This measurement becomes no point, but logging goes on. */
        SR_Refused,
        SR_Failed
    };
    /** Writes the position of the measurement as a point, and hands it to AddStoredPoint. */
    virtual StoreResultT Store(unsigned short measurement, const SDI::PositionC& position) = 0;
    /** Counts the stored auto point and stores the offset points that belong to the way up to it. */
    StoreResultT AddStoredPoint(const ODM::DbTechnicalPointRefC& point);
    virtual void OnConfigChanged(unsigned short change, unsigned long);

    void OnNewMeasurement(unsigned short measurement);

    SurveyModelC& points() const { return *m_spModel->GetPointDescModel(); }
    const AutoPntsConfigModelC::SettingsT& settings() const { return m_spSettings->GetSettings(); }
    void tellStarted() const;
    /** False when logging cannot begin: it is running already, or the user is told why. */
    bool canStart() const;

    UTL::RefPtrC<AutoPntsConfigModelC> m_spSettings;
    UTL::RefPtrC<AutoLogModelC> m_spModel;
    std::unique_ptr<IdGeneratorC> m_upIdGenerator;
    std::array<AutoLogOffsetC, 2> m_aOffsets;

    /** Milliseconds since the last point, as measured; none before the first one and when time ran back. */
    std::optional<unsigned long> timeSinceLast(unsigned short measurement) const;
    /** The user has asked for a point. */
    bool m_bStoreNext = false;
    /** Since the last auto point a position was missing or too poor. */
    bool m_bMissedPosition = false;

private:
    enum VerdictT { V_Skip, V_Store, V_Failed };
    struct LoggedT {
        SDI::PositionC position;
        unsigned long time = 0;
    };

    static bool isBusy();
    VerdictT judge(const SDI::PositionC& position, unsigned long time);
    VerdictT judgeStanding(const SDI::PositionC& position, unsigned long time);
    VerdictT judgeDistance(const SDI::PositionC& position) const;
    void countGap(const LoggedT& next);

    /** The last auto point, with which each measurement is compared. A point that the user asked for does not
     * count. */
    std::optional<LoggedT> m_oLast;
    /** Where the antenna may have come to a standstill. */
    std::optional<LoggedT> m_oStanding;
    GapsT m_oGaps;
    OBS::ObserverC m_oMeasObserver;
    OBS::ObserverC m_oConfigObserver;
};

/** The page on which the user follows and directs the logging of auto points. Its lines come from a display
 * mask of its own. */
class AutoLogPageC : public OBS::CommandC, public GUI::StandardDialogC, private ConfigMaskC {
public:
    /** The engine must outlast the page. */
    AutoLogPageC(AutoLogEngineC* engine, SurveyModelC* survey,
                 GUI::SensorPlatformT platform = GUI::SubSystemC::GetPlatform());

    /** The line of the point id; null when the mask has none. */
    GUI::BaseCtrlC* GetPointIdCtrl() const { return m_poPointId; }

    void OnShow() override;
    void OnF1Pressed() override;
    void OnF3Pressed() override { m_oEngine.StoreNextPosition(); }
    void OnF4Pressed() override { m_oEngine.ShowOffsetPanel(AutoLogOffsetModelC::OT_First); }
    void OnF5Pressed() override { m_oEngine.ShowOffsetPanel(AutoLogOffsetModelC::OT_Second); }
    void OnSHF2Pressed() override { m_oEngine.ShowConfigPanel(); }
    void OnSHF6Pressed() override { m_oEngine.QuitSurvey(); }

private:
    GUI::ComboLineCtrlC* CreateMeasControl(unsigned short line, GUI::ModelC* surveyModel) override;
    void buildLines();
    void showKeys();
    void OnFocusPointId(unsigned short, unsigned long);
    void OnMaskChanged(unsigned short record, unsigned long);
    void OnStateChanged(unsigned short, unsigned long) { showKeys(); }

    AutoLogEngineC& m_oEngine;
    UTL::RefPtrC<SurveyModelC> m_spSurvey;
    GUI::BaseCtrlC* m_poPointId = nullptr;
    OBS::ObserverListC m_oObservers;
};

}  // namespace FWK
