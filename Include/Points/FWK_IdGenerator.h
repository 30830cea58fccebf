#pragma once

#include "PointEntry/FWK_PointIdModel.h"

#include "ODM/Database.h"

namespace FWK {

/**
 * Gives new points, lines and areas their ids, by the template that the active configuration set uses for
 * them, and keeps a model in step. Ids go on from those in the job.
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
    /** An id made of date and time takes those of the measurement; without a time, now. */
    bool GenerateNextPointIdBeforeStore(const SDI::GPSTimeC* time);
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
    void fillModel(const StringC& id);
    StringC firstId();

    // Where the job stands
    void SearchForCurrentPtID();
    void searchPoints(const ODM::DbDatabaseC* job, const StringC& first, const StringC& pattern);
    void searchFeatures(const ODM::DbDatabaseC* job, const StringC& first, const StringC& pattern);
    using HasIdT = bool (*)(const ODM::DbDatabaseC* job, const StringC& id);
    /** To the last id of the unbroken run that the job has. */
    void goToEndOfRun(const StringC& start, const ODM::DbDatabaseC* job, HasIdT has);
    /** The number behind the code goes on. */
    void SetLatestCodeBasedIdFromDb();
    bool canGoOnFrom(const StringC& id, const ODM::DbDatabaseC* job);

    void OnIdTemplateConfigChanged(unsigned short code, unsigned long item);
    void OnMeasJobChanged(unsigned short code, unsigned long data);
    void OnIdGeneratorDeleted(unsigned short code, unsigned long category);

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
    /** What the model got last. */
    StringC m_sProposed;
    OBS::SubjectC m_oSubject;
    OBS::ObserverC m_oConfigObserver;
    OBS::ObserverC m_oJobObserver;
    OBS::ObserverC m_oDeletionObserver;
};

}  // namespace FWK
