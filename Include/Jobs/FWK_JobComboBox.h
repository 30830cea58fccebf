#pragma once

#include "Jobs/FWK_AppSystemInfo.h"

#include "GUI_ComboLine.h"
#include "GUI_Controller.h"

namespace FWK {

class DatabaseListIteratorC;
class JobsModelC;

/**
 * A choice of one of the jobs of a memory device; the table of jobs opens for it. Only ActivateX, and the
 * page with its ActivateComboBoxDynCtrls, make the chosen job the one in use. It reads the jobs again
 * whenever a table of jobs has closed.
 */
class JobComboBoxC : public GUI::ComboBoxDynCtrlC, public GUI::ControllerC, public OBS::CommandC {
public:
    explicit JobComboBoxC(eJobModeT mode);

    /** The job is one out of which data are taken: a damaged one can be chosen too. */
    void ChooseSource();
    /** The job with which the choice begins; without it the one in use. */
    virtual void SetInitJob(const ODM::DbDatabaseInfoC* info, AppSystemInfoC::eDevicesT device);
    virtual AppSystemInfoC::eDevicesT GetSelectedDevice();
    /** Null when no job is chosen. */
    virtual ODM::DbDatabaseInfoC* GetSelectedDbInfo();

    // False when the job cannot be used; the user was told.
    static bool ActivateMeasJob(const ODM::DbDatabaseInfoC* info, AppSystemInfoC::eDevicesT device);
    static bool ActivateDataJob(const ODM::DbDatabaseInfoC* info, AppSystemInfoC::eDevicesT device);
    static bool ActivateDTMJob(const ODM::DbDatabaseInfoC* info, AppSystemInfoC::eDevicesT device);

    GUI::ListIteratorC* CreateIterator() override;
    void InitIterator(GUI::ListIteratorC* iterator) override;
    GUI::TableDialogC* OpenTable(unsigned short key) override;
    bool ValidateActivate() override;
    bool Activate() override;

protected:
    JobComboBoxC(eJobModeT mode, ODM::DbJobC::SubKindT subKind);

    JobsModelC& model() const;
    /** The table of jobs, made on first need. */
    GUI::ControllerC& table();
    DatabaseListIteratorC* list();

private:
    // What differs for terrain models
    virtual OBS::SubjectC* closedSubject() const;
    virtual GUI::ControllerC* createTable();
    virtual AppSystemInfoC::eDevicesT deviceInUse() const;
    virtual ODM::DbDatabaseInfoC* jobInUse() const;
    virtual bool isUsable(ODM::DbDatabaseInfoC* info, AppSystemInfoC::eDevicesT device) const;
    virtual bool use(JobsModelC& chosen);

    void OnJobManagementClosed(unsigned short code, unsigned long closeCode);

    eJobModeT m_eMode;
    ODM::DbJobC::SubKindT m_eSubKind;
    UTL::RefPtrC<DatabaseListIteratorC> m_spList;
    std::optional<ODM::DbDatabaseInfoC> m_oInitJob;
    AppSystemInfoC::eDevicesT m_eInitDevice = AppSystemInfoC::GetDefaultDevice();
    bool m_bTableOpen = false;
    OBS::ObserverC m_oObserver;
};

/** The same for terrain models. Here the user can also choose none. */
class DTMJobComboBoxC : public JobComboBoxC {
public:
    DTMJobComboBoxC();

    /** Layer that the user chose in the table. */
    StringC GetDTMLayerName() const;

private:
    OBS::SubjectC* closedSubject() const override;
    GUI::ControllerC* createTable() override;
    AppSystemInfoC::eDevicesT deviceInUse() const override;
    ODM::DbDatabaseInfoC* jobInUse() const override;
    bool isUsable(ODM::DbDatabaseInfoC* info, AppSystemInfoC::eDevicesT device) const override;
    bool use(JobsModelC& chosen) override;
};

/** The job into which points are stored, as a line of a page. */
class JobComboLineC : public GUI::ComboLineCtrlC {
public:
    explicit JobComboLineC(bool dataJob = false);
};

/** The job from which points are read. */
class DataJobComboLineC : public JobComboLineC {
public:
    DataJobComboLineC() : JobComboLineC(true) {}
};

}  // namespace FWK
