#pragma once

#include "PointEntry/FWK_PointIdModel.h"

#include "ODM/Database.h"

#include <unordered_set>

namespace FWK {

class JobHelperC;

/**
 * Gives new points, lines and areas their ids, by the template that the active configuration set uses for
 * them, and keeps a model in step. Ids go on from those in the job, and none is given twice: not even that of
 * a point which waits to be stored. Only who names an id joins what lies under it, and who measures a point
 * again gets the id after it, in use or not.
 *
 * While the point is measured the model has the id that it will get. The page lets the generator go on once
 * the point is stored.
 */
class IdGeneratorC : public OBS::CommandC {
public:
    /** Model and job belong to the caller and must outlast the generator. Without a job it follows that of
     * measurements. The model gets nothing before GenerateFirstPointId. */
    IdGeneratorC(CPI::eIdTemplateCategory category, PointIdModelC* model, ODM::DbDatabaseC* job = nullptr);
    IdGeneratorC(const IdGeneratorC&) = delete;
    IdGeneratorC& operator=(const IdGeneratorC&) = delete;
    ~IdGeneratorC() override;

    // In the model. Without a model the user is told that there is no id.

    void GenerateFirstPointId();
    /** An id made of date and time takes those of the measurement; without a time, now. A proposed one that
     * was used meanwhile gives way to the next. */
    bool GenerateNextPointIdBeforeStore(const SDI::GPSTimeC* time);
    /** The user named a new id, and another point has got it since: the model has the next of the template.
     * False, and nothing changes, as long as it is new. */
    bool GiveUpLostId();
    /** After an individual id the running one comes back as it was. */
    bool GenerateNextPointIdAfterStore();
    /** Between running and individual id. */
    bool TogglePointIdMode();
    /** Shows the present id. */
    void UpdateModel();
    /** Takes what the user typed. */
    void UpdateDataFromModel();

    PointIdModelC* GetPointIdModel() const { return m_poModel; }
    /** Null for none. */
    void SetPointIdModel(PointIdModelC* model);

    // Without the model. False when there is no such id.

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
    /** The same for whoever needs no id. */
    static bool AreFromCodes(CPI::eIdTemplateCategory category);
    /** The point has another id now: measurements that are to join it, waiting or not yet made, still do. A
     * new point for which that id is proposed gets the next free one. */
    static void FollowPoint(const ODM::DbDatabaseC* job, const StringC& from, const StringC& to);
    /** A point was deleted: who was to go on behind it may get another id. */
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

    /** While nobody sees the ids. */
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
    /** This one, or the first behind it that is not in use. Without one auto points get none; who measures
     * by hand may go on with the last. */
    StringC freeFrom(const StringC& id);
    StringC freeTimeId(const SDI::GPSTimeC* time) const;
    /** Nothing lay under the id of the model when it got there, and another point does now. */
    bool isLost(bool isProposed) const;
    StringC firstId();

    // Where the job stands
    void SearchForCurrentPtID();
    void goToEndOfJob();
    /** That of the generator, or the one of measurements, which the helper holds. */
    const ODM::DbDatabaseC* openJob(JobHelperC& helper) const;
    bool areFeatures() const;
    /** By the job, or by another point that waits to be stored. */
    bool isInUse(const StringC& id) const;
    bool isPromised(const ODM::DbDatabaseC* job, const StringC& id) const;
    bool wasMeasuredAgain(const StringC& id) const;
    void searchPoints(const ODM::DbDatabaseC* job, const StringC& first, const StringC& pattern,
                      CPI::eIdTemplateIncType type);
    void searchFeatures(const ODM::DbDatabaseC* job, const StringC& first, const StringC& pattern);
    /** To the last id of the unbroken run in use. */
    void goToEndOfRun(const StringC& start);
    std::unordered_set<std::string> usedIds(const ODM::DbDatabaseC* job) const;
    /** The number behind the code goes on. */
    void SetLatestCodeBasedIdFromDb();

    void OnIdTemplateConfigChanged(unsigned short code, unsigned long item);
    void OnMeasJobChanged(unsigned short code, unsigned long data);
    void OnIdGeneratorDeleted(unsigned short code, unsigned long category);
    /** Somebody else has used the id that is proposed: the next free one takes its place. */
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
    /** By the template; else somebody named it. */
    bool m_bProposed = true;
    /** Else the next point joins the one that has it. */
    bool m_bNew = true;
    /** The point measured again behind which the proposed id stands; empty for none. */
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
