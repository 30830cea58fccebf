#pragma once

#include "PointEntry/FWK_PointIdModel.h"

#include "ODM/Database.h"

#include <unordered_set>

namespace FWK {

class JobHelperC;

/**
 * Gives new points, lines and areas their ids, by the template that the active configuration set uses for
 * them, and keeps a model in step. Ids go on from those in the job. A new point gets no id that is in use, or
 * promised to a point that waits to be stored: only who types the id of a point measures that point again.
 * Behind such a point the next id is proposed even when it is in use, as the whole row may be measured again;
 * without means a free one is proposed there, too, unless both are control points, as the next place would
 * hide the point that has this id.
 *
 * While a point is measured, the model has the id that it will get. Once it is stored, the page lets the
 * generator go on.
 */
class IdGeneratorC : public OBS::CommandC {
public:
    /** Model and job belong to the caller and must outlast the generator. Without a job it follows that of
     * measurements. The model gets nothing before GenerateFirstPointId. */
    IdGeneratorC(CPI::eIdTemplateCategory category, PointIdModelC* model, ODM::DbDatabaseC* job = nullptr);
    IdGeneratorC(const IdGeneratorC&) = delete;
    IdGeneratorC& operator=(const IdGeneratorC&) = delete;
    ~IdGeneratorC() override;

    // Ids in the model. Without a model the user is told that there is no id.

    void GenerateFirstPointId();
    /** Called as soon as the point is measured, so that the page shows the id that it will get,
     * and just before it is stored. An id made of date and time gets those of the measurement; without a
     * time, those of now. When another point has got the proposed id meanwhile, or has it and lies somewhere
     * else, the next free one takes its place; of the latter the user is told. */
    bool GenerateNextPointIdBeforeStore(const SDI::GPSTimeC* time);
    /** How far the measured point lies from the one that has the proposed id, if it gets a free id for that;
     * else empty. */
    StringC GetWayToProposed() const;
    /** Whether the measured point gets a proposed id that is in use, and may yet be another point: without a
     * coordinate system their places cannot be compared. */
    bool IsProposedUnchecked() const;
    /** When the user has typed a new id and another point has got it since, the model gets the next id of the
     * template. Else nothing changes: false. */
    bool GiveUpLostId();
    /** Puts the id of the next point into the model. After an individual id the running one comes back as it
     * was. False when there is no next id. */
    bool GenerateNextPointIdAfterStore();
    /** Switches between running ids, which the template makes, and an individual id, which the user types for
     * the next point. */
    bool TogglePointIdMode();
    /** Shows the present id. */
    void UpdateModel();
    /** Takes what the user typed. */
    void UpdateDataFromModel();

    PointIdModelC* GetPointIdModel() const { return m_poModel; }
    /** Null for none. */
    void SetPointIdModel(PointIdModelC* model);

    // Ids without the model. False when there is no such id.

    bool GetCurrentPtID(StringC& id, const SDI::GPSTimeC* time) const;
    bool GetNextPtID(StringC& id);
    /** The next id follows this one. */
    bool SetCurrentPtID(const StringC& id, CPI::eIdTemplateMode mode);
    /** Gives back the id that was prepared. */
    void Cancel();

    CPI::eIdTemplateMode GetCurrentMode() const { return m_eMode; }
    void SetCurrentMode(CPI::eIdTemplateMode mode);
    unsigned char GetPtIdCursorPos() const;
    bool IsTimeAndDateActive() const;
    bool IsCodeAndStringActive() const;
    /** Whether the template of this category makes ids of codes. */
    static bool AreFromCodes(CPI::eIdTemplateCategory category);
    /** Tells all generators that a point was renamed. Measurements that are to join it, waiting or not yet
     * made, get its new id. A new point for which that id is proposed gets the next free one. */
    static void FollowPoint(const ODM::DbDatabaseC* job, const StringC& from, const StringC& to);
    /** Tells the generators of measured points that a point was deleted. An id in use that was proposed
     * because that point had been measured again gives way to a free one. */
    static void FollowDeleted();

    /**
     * For ids that begin with the code of the line or area: the text follows it, or a number when the text is
     * empty. Other templates take no notice.
     */
    void SetCodeBase(const StringC& code, const StringC& text);
    void GetCodeBase(StringC& code, StringC& text) const { code = m_sCode, text = m_sText; }

    enum NotificationT : unsigned short {
        NC_ON_NEXT_ID = 1,
        NC_ON_MODE_CHANGED = 4,
        /** Other templates are in use. */
        NC_ON_TEMPLATES_CHANGED = 7
    };
    OBS::SubjectC* GetSubject() { return &m_oSubject; }

    /** For the time in which no page shows the ids: until ReAttachObservers the generator follows neither
     * templates nor jobs. */
    void DetachObservers();
    void ReAttachObservers();

private:
    bool isReady() const;
    void init();
    void followModel();
    void fillModel(const StringC& id);
    void propose(const StringC& id);
    bool goOn(StringC& id, bool mayBeInUse);
    /** The next id, in use or not. */
    StringC countOn();
    /** This id, or the first free one behind it. When none is free, auto points get none; who measures by
     * hand may go on with the last one. */
    StringC freeFrom(const StringC& id);
    StringC freeTimeId(const SDI::GPSTimeC* time) const;
    /** The id in the model was free when it got there, and another point has it now. isProposed: asks this of
     * an id that the template made, else of one that somebody has typed. */
    bool isLost(bool isProposed) const;
    StringC firstId();

    // The last id in the job
    void SearchForCurrentPtID();
    void goToEndOfJob();
    /** The job given to the generator, or else the measurement job, which the helper keeps open. */
    const ODM::DbDatabaseC* openJob(JobHelperC& helper) const;
    bool areFeatures() const;
    /** Something in the job has the id, or another point that waits to be stored. */
    bool isInUse(const StringC& id) const;
    bool isPromised(const ODM::DbDatabaseC* job, const StringC& id) const;
    /** Where no means are formed, only a control point. */
    bool wasMeasuredAgain(const StringC& id) const;
    void searchPoints(const ODM::DbDatabaseC* job, const StringC& first, const StringC& pattern,
                      CPI::eIdTemplateIncType type);
    void searchFeatures(const ODM::DbDatabaseC* job, const StringC& first, const StringC& pattern);
    /** Lets the template go on behind this id and all that follow it without a gap. */
    void goToEndOfRun(const StringC& start);
    std::unordered_set<std::string> usedIds(const ODM::DbDatabaseC* job) const;
    /** Lets the number behind the code go on from the newest line or area whose id begins with this code. */
    void SetLatestCodeBasedIdFromDb();

    void OnIdTemplateConfigChanged(unsigned short code, unsigned long item);
    void OnMeasJobChanged(unsigned short code, unsigned long data);
    void OnIdGeneratorDeleted(unsigned short code, unsigned long category);
    /** When another point has got the proposed id, the next free one takes its place. */
    void giveWay();
    void OnPointIdChanged(unsigned short, unsigned long);
    void OnPointRenamed(unsigned short, unsigned long data);

    CPI::eIdTemplateCategory m_eCategory;
    /** Shared by all generators of the category. */
    CPI::IdTemplateGeneratorC* m_poTemplates;
    PointIdModelC* m_poModel;
    ODM::DbDatabaseC* m_poJob;
    CPI::eIdTemplateMode m_eMode = CPI::ID_TEMPLATE_RUNNING;
    /** Handle of the template. */
    int m_iTemplate;
    StringC m_sCode;
    StringC m_sText;
    /** The id in the model. */
    StringC m_sShown;
    /** The id in the model comes from the template; else somebody has typed it. */
    bool m_bProposed = true;
    /** The id in the model was free when it got there; else the next point joins the one that has the id. */
    bool m_bNew = true;
    /** The id of the point that was measured again, when the proposed id is the one behind it; else empty. */
    StringC m_sAgain;
    OBS::SubjectC m_oSubject;
    OBS::ObserverC m_oConfigObserver;
    OBS::ObserverC m_oJobObserver;
    OBS::ObserverC m_oDeletionObserver;
    OBS::ObserverC m_oPointIdObserver{this, &IdGeneratorC::OnPointIdChanged};
    OBS::ObserverC m_oRenamedObserver{this, &IdGeneratorC::OnPointRenamed};
};

/** The point can be stored: it has an id, or gets one of date and time. Else the user is told, and led to the
 * input. */
bool HasPointId(PointIdModelC& point);

}  // namespace FWK
