#pragma once

#include "Jobs/FWK_JobTables.h"

#include "GUI_ComboLine.h"
#include "OBS_Observer.h"

#include <memory>

namespace FWK {

class GenericFeatureListCtrlC;

/** The terrain model that was used last, as the system archive keeps it. */
class DTMJobManagementConfigSetC {
public:
    /** The default device and no job when there is no record. */
    void LoadLastDtmJob();
    void StoreLastDtmJob() const;

    StringC m_sDatabaseName;
    StringC m_sLayerName;
    AppSystemInfoC::eDevicesT m_eDevice = AppSystemInfoC::GetDefaultDevice();
};

/** The layers of a terrain model. */
class DTMLayerMainDialogC : public OBS::CommandC, public GUI::TableDialogC {
public:
    DTMLayerMainDialogC();

    /** Says which layer is selected; needed before the dialog comes to life. */
    void SetModel(JobsModelC* model) { m_poModel = model; }
    void SetDatabase(ODM::DbDatabaseC* database);
    GenericFeatureListCtrlC* GetLayerList() const { return m_poList; }

    void OnDialogActivated() override;

private:
    void OnListNotify(unsigned short code, unsigned long data);

    GenericFeatureListCtrlC* m_poList;
    JobsModelC* m_poModel = nullptr;
    OBS::ObserverC m_oListObserver;
};

/**
 * The terrain model in use, and the tables from which the user chooses one. The tables take the chosen one
 * into use; those of a combo box only hand the choice over.
 */
class DTMJobManagementControllerC : public JobTablesControllerC {
public:
    /** Notified when the tables close: code 0, data the close code. */
    static OBS::SubjectC* GetDTMJobManagementSubject();

    static AppSystemInfoC::eDevicesT GetDTMDevice();
    /** Null when none is in use. Restores the last one unless noRestore. */
    static ODM::DbDatabaseC* GetDTMDatabase(bool noRestore);
    static ODM::DbDatabaseInfoC* GetDTMDbInfo();

    /** Makes the described job the one in use; a description without a name ends the use. False leaves none
     * in use. */
    static bool SetDTMDatabase(const ODM::DbDatabaseInfoC* info, AppSystemInfoC::eDevicesT device,
                               const StringC& layer);
    static bool ActivateDTMJob(const JobsModelC* model);
    /** Close the file of the terrain model in use for a while, and open it again. */
    static void OpenDTMDatabase();
    static void CloseDTMDatabase();
    /** No terrain model is in use any more. */
    static void ResetDTMDatabase();

    /** Whether the described job can be used. A description without a database name is completed. */
    static bool CheckCompatibility(ODM::DbDatabaseInfoC* info, AppSystemInfoC::eDevicesT device,
                                   bool showMessage);

    DTMJobManagementControllerC(GUI::ApplicationC* application, bool inComboBox);

    void OnF1Pressed() override;
    void OnF3Pressed() override;
    void OnF4Pressed() override;

    void OnControllerActivated() override;
    void OnControllerClosed(long code) override;
    void OnActiveControllerClosed(long id, long code) override;

private:
    StringC GetTitle() const override;
};

/** Chooses a layer of the terrain model that its model describes. */
class DTMLayerManagementControllerC : public GUI::ControllerC {
public:
    DTMLayerManagementControllerC();

    void OnF1Pressed() override;
    void OnSHF6Pressed() override;
    void OnControllerActivated() override;
    void OnControllerClosed(long code) override;

private:
    JobsModelC* GetJobsModel() const;

    std::unique_ptr<ODM::DbConnectionC> m_upConnection;
    std::unique_ptr<ODM::DbDatabaseC> m_upDatabase;
};

/** The terrain model as a line of a page. */
class DTMJobComboLineC : public GUI::ComboLineCtrlC {
public:
    DTMJobComboLineC();
};

}  // namespace FWK
