#pragma once

#include "Framework/FWK_ExecuteTester.h"
#include "Jobs/FWK_JobHelper.h"
#include "Jobs/FWK_JobTables.h"

#include "GUI_Application.h"

#include <functional>
#include <vector>

namespace FWK {

class JobModelC;
class JobsModelC;

/** The jobs and the coordinate system that were used last, as the system archive keeps them. */
class JobManagementConfigSetC {
public:
    /** The default device and no names. */
    void Init() { *this = JobManagementConfigSetC(); }
    /** As Init when there is no record. */
    void LoadConfig();
    void SaveConfig() const;

    /**
     * Remembers the job that the user has chosen for the mode. A job that only stands in for a missing one is
     * never noted: it gives way when the chosen one is there again.
     */
    static void NoteJob(eJobModeT mode, AppSystemInfoC::eDevicesT device, const StringC& databaseName);
    /** The job has been deleted: where it was the user's choice, the job in use becomes that. */
    static void ForgetJob(AppSystemInfoC::eDevicesT device, const std::string& databaseName);
    /** All jobs of the device are gone, and this new one takes their place. */
    static void ReplaceJobsOn(AppSystemInfoC::eDevicesT device, const StringC& databaseName);

    AppSystemInfoC::eDevicesT m_eMeasDevice = AppSystemInfoC::GetDefaultDevice();
    StringC m_sMeasJob;
    AppSystemInfoC::eDevicesT m_eDataDevice = AppSystemInfoC::GetDefaultDevice();
    StringC m_sDataJob;
    StringC m_sTrfSet;
};

/**
 * The page with the jobs of a memory device, from which the user chooses the measurement or the data job. In
 * a combo box it only hands the choice over. Its static operations are what every application uses to reach
 * the two jobs. The code of the page is in DataManagement/FWK_JobsApplication.cpp, what copies codes in
 * Coding/FWK_JobManagementCodes.cpp.
 */
class JobManagementControllerC : public JobTablesControllerC {
public:
    // The jobs in use

    static AppSystemInfoC::eDevicesT GetDevice(eJobModeT mode);
    static ODM::DbDatabaseC* GetDatabase(eJobModeT mode, bool noRestore);
    static ODM::DbDatabaseInfoC* GetDBInfo(eJobModeT mode);
    static bool IsInUse(eJobModeT mode, const ODM::DbDatabaseInfoC& info, AppSystemInfoC::eDevicesT device);
    /** Pages or programs work on a job of the device: on this one, or on any when the name is empty. */
    static bool IsWorkedOn(AppSystemInfoC::eDevicesT device, const std::string& databaseName = {});
    /** Close the files of a job in use for a while, and open them again. */
    static void OpenDatabase(eJobModeT mode);
    static void CloseDatabase(eJobModeT mode);
    /** The job is in use no more. */
    static void ResetDatabase(eJobModeT mode);

    /**
     * Makes the job the one in use. False when it does not exist or cannot be opened, of which the user is
     * told, and while the former one is being worked on.
     */
    static bool SetDatabase(const ODM::DbDatabaseInfoC* info, AppSystemInfoC::eDevicesT device,
                            eJobModeT mode, bool = false);
    /** As SetDatabase, for a job that the user has not just chosen, such as the one used last: it is not
     * noted as his choice. A job that can only be read comes back, too: he is told of it once something is
     * to be stored there. */
    static bool RestoreDatabase(const ODM::DbDatabaseInfoC& info, AppSystemInfoC::eDevicesT device,
                                eJobModeT mode);
    /** As SetDatabase, for pages: asks before it ends background logging into another job, and tells the user
     * when the former job is still being worked on. When a page hands back the job in use, that is no new
     * choice of the user. */
    static bool ActivateJob(JobsModelC* model, eJobModeT mode);

    // All jobs

    /** A connection to the databases of a device; null when the device is not there. */
    static std::unique_ptr<ODM::DbConnectionC> CreateConnection(AppSystemInfoC::eDevicesT device,
                                                                ODM::DbJobC::KindT kind);
    /** Whether the job can be used. A description without a database name is completed. */
    static bool CheckCompatibility(ODM::DbDatabaseInfoC* info, AppSystemInfoC::eDevicesT device,
                                   bool showMessages);
    /** Turns the text into a database name that is new in the directory. */
    static void CreateUniqueJobName(ODM::DbConnectionC* connection, char (&name)[256]);

    /** With applyDefaults the job gets the instrument's settings, else those of the model. `finish` can add
     * to the job before anybody else sees it. False leaves no job behind. */
    static bool CreateNewJob(JobModelC* model, bool applyDefaults, const std::function<void()>& finish = {});
    static bool CreateNewJob(JobModelC* model, const StringC& creator, const StringC& fieldParty,
                             const StringC& comment);
    /** The description stays empty when there is no room for a job. */
    static void CreateDefaultJob(ODM::DbDatabaseInfoC* info, AppSystemInfoC::eDevicesT device);
    /** Throws errors of the database. */
    static void SetDbDefaultValues(ODM::DbDatabaseInfoC* info, AppSystemInfoC::eDevicesT device);

    static bool EditJob(JobModelC* model);
    /** False when the job does not exist, is being worked on or could not be deleted; only in the last case
     * the user is told. When the job was in use, the next one in the list takes its place. */
    static bool DeleteJob(const ODM::DbDatabaseInfoC* info, AppSystemInfoC::eDevicesT device);

    /** Gives the job the settings without which applications cannot work with it. */
    static void CheckJobParameter(ODM::DbDatabaseC* database);

    /** Whether averages are weighted; true when the job does not say. */
    static bool IsAverageWeightingEnabled(const ODM::DbDatabaseInfoC* info, AppSystemInfoC::eDevicesT device);
    static void SetAverageWeighting(const ODM::DbDatabaseInfoC* info, AppSystemInfoC::eDevicesT device,
                                    bool used);

    // Codes

    /**
     * Copies the codes of a codelist or job into another; a target with codes keeps them. With report the
     * user learns how many came; sourceText chooses the words.
     */
    static void ImportCodes(const ODM::DbDatabaseInfoC* source, AppSystemInfoC::eDevicesT sourceDevice,
                            const ODM::DbDatabaseInfoC* target, AppSystemInfoC::eDevicesT targetDevice,
                            bool sourceText, bool report);
    /** Replaces the code blocks of the target. */
    static void CopyTapsetBlocks(const ODM::DbDatabaseInfoC* source, AppSystemInfoC::eDevicesT sourceDevice,
                                 const ODM::DbDatabaseInfoC* target, AppSystemInfoC::eDevicesT targetDevice);

    // The page

    /** Code 0 when the page closes, data the close code; code 1 when a job was edited. */
    static OBS::SubjectC* GetJobManagementSubject();
    static bool IsRunning();
    /** The next page does not let the user delete jobs. */
    static void setDeactivateDelFK(bool deactivate);

    JobManagementControllerC(GUI::ApplicationC* application, bool inComboBox, eJobModeT mode);

    /** Fills the model from the chosen job; false when that is gone. */
    bool FillJobModel(JobModelC* model);

    void OnF1Pressed() override;
    void OnF2Pressed() override;
    void OnF3Pressed() override;
    void OnF4Pressed() override;
    /** Shows the data of the selected job, whichever is in use. */
    void OnF5Pressed() override;

    void OnControllerActivated() override;
    void OnControllerClosed(long code) override;
    void OnActiveControllerClosed(long id, long code) override;

protected:
    static void LoadDefaultFilterSettings(ODM::DbDatabaseC* database);
    static void StoreDefaultFilterSettings(ODM::DbDatabaseC* database);

    StringC GetTitle() const override;
    void SetDialogTitleStr() override;

private:
    static bool use(ODM::DbDatabaseInfoC job, AppSystemInfoC::eDevicesT device, eJobModeT mode, bool toRead);
    /** The selected job; null when it cannot be used or there is none, of which the user is told. */
    ODM::DbDatabaseInfoC* selectUsable();
    void OnDataManagementClosed(unsigned short code, unsigned long data);
    /** A list of jobs above this page has closed: it may have deleted or made jobs. */
    void OnJobsClosed(unsigned short code, unsigned long data);

    eJobModeT m_eMode;
    /** The selected job, open while F5 shows its data. */
    JobHelperC m_oJob;
    OBS::ObserverC m_oClosedObserver;
    OBS::ObserverC m_oJobsObserver;
};

/** No job and no terrain model is in use any more. */
void EndUseOfJobs();

/** While it lives, the files of the jobs and of the terrain model in use are closed, so that they can be
 * copied. Name the job whose file is replaced meanwhile: it is then taken into use anew. */
class JobsClosedC {
public:
    explicit JobsClosedC(AppSystemInfoC::eDevicesT device = AppSystemInfoC::MEM_None,
                         const std::string& replaced = {});
    JobsClosedC(const JobsClosedC&) = delete;
    JobsClosedC& operator=(const JobsClosedC&) = delete;
    ~JobsClosedC();

private:
    std::vector<eJobModeT> m_aReplaced;
};

/** The jobs application. */
class JobManagementAppC : public GUI::ApplicationC {
public:
    JobManagementAppC();
    void OnActiveControllerClosed(long id, long code) override;
};

/** Jobs cannot be managed without a memory device, nor while anything works with them. */
class JobManagementExecTesterC : public DefaultExecuteTesterC {
public:
    bool CanExecute() const override;
};

}  // namespace FWK
