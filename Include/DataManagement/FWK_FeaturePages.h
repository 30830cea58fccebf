#pragma once

#include "DataManagement/FWK_DataManagementModel.h"

#include "DataManagement/FWK_LinesAreasFunctions.h"
#include "Jobs/FWK_JobChanges.h"
#include "Jobs/FWK_JobHelper.h"

#include "GUI_TabbedDialog.h"

namespace FWK {

class CodeEntryControllerC;
struct CodeToStoreT;
class FeatureGeneralPageC;
class FeaturePointsPageC;

/** The pages of a line or area. F1 stores all of it or nothing, and closes. */
class DMFeatureControllerC : public GUI::TabbedControllerC {
public:
    DMFeatureTypeT GetFeatureType() const { return m_eType; }
    /** Null until a new line or area is stored. */
    const ODM::DbFeatureRefC& GetFeatureRef() const { return m_oStored; }

    bool CanRun(GUI::WhereToRunFlagT where) override { return where & GUI::RUN_IN_TABS; }
    void OnF1Pressed() override;

protected:
    /** Makes the pages. Without a job they work on the measurement job; without a stored line or area they
     * are for a new one, with the wanted id. */
    void Begin(DMFeatureTypeT type, const ODM::DbFeatureRefC& stored, ODM::DbDatabaseC* job,
               const StringC& wantedId = {});

    ODM::DbDatabaseC* GetJob() const { return m_oJob.GetDatabase(); }
    FeatureGeneralPageC& GetGeneral() const { return *m_poGeneral; }
    FeaturePointsPageC* GetPoints() const { return m_poPoints; }
    void AddCode(bool typed, const StringC& defaultCode);

    virtual bool IsChanged() const;
    virtual ODM::DbFeatureRefC Write() = 0;
    /** Called after a store, before the pages close. */
    virtual void OnStored() {}

private:
    bool store(const CodeToStoreT& code);

    DMFeatureTypeT m_eType = DMF_Lines;
    JobHelperC m_oJob;
    ODM::DbFeatureRefC m_oStored;
    FeatureGeneralPageC* m_poGeneral = nullptr;
    /** Null for a new line or area. */
    FeaturePointsPageC* m_poPoints = nullptr;
    CodeEntryControllerC* m_poCode = nullptr;
    /** Carries style and colour of a stored line or area from one of its pages to the other. */
    OBS::SubjectC m_oDrawing;
};

/** Creates a line or area without points. In the measurement job, it is then the only open one. */
class DMFeatureNewControllerC : public DMFeatureControllerC {
public:
    /** Without a model it works on the measurement job. */
    explicit DMFeatureNewControllerC(DMFeatureTypeT type, const DataManagementModelC* data = nullptr);

private:
    bool IsChanged() const override { return true; }
    ODM::DbFeatureRefC Write() override;
    void OnStored() override;

    /** The application for which data management was opened, as the creator of the line or area; null for
     * none. */
    ODM::DbApplicationRefC m_oCreator;
    LockLinesAreasFunctionsExecuteC m_oLock;
};

/** Changes a line or area and the points through which it runs. */
class DMFeatureEditControllerC : public DMFeatureControllerC {
public:
    DMFeatureEditControllerC() = default;
    DMFeatureEditControllerC(const ODM::DbFeatureRefC& feature, ODM::DbDatabaseC* job) { edit(feature, job); }

    /** Takes a DataManagementModelC and edits the area on which its list stands, or else the line. */
    bool SetModel(GUI::ModelC* model) override;

    void OnTabChange(unsigned char newPage, unsigned char oldPage) override;
    /** After F1, the next line or area begins on the page that was shown last. Going back drops what the user
     * has changed, and says so. */
    void OnControllerClosed(long code) override;

private:
    void edit(const ODM::DbFeatureRefC& feature, ODM::DbDatabaseC* job);
    /** Shows the line or area as it is stored now, except for what the user has changed. */
    void follow();
    ODM::DbFeatureRefC Write() override;
    void OnStored() override;

    std::optional<JobChangesC> m_oChanges;
    /** What the user is told when other corners have changed the code of the line or area. */
    StringC m_sRenamed;
};

/** Whether the outline of an area crosses itself: what is computed as its size is then mostly wrong. */
enum CrossingT {
    CROSSES_NOWHERE,
    /** Only the side that leads back to the first corner crosses another one: the next corners may change
     * that. */
    CROSSES_AT_END,
    CROSSES_ITSELF
};
CrossingT CrossingOf(const GMP::SegmentCollectionC& area);

/** The lists of data management show the new line or area. */
void TellListsOfNew(DMFeatureTypeT type, const StringC& id);

}  // namespace FWK
