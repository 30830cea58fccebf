#pragma once

#include "Jobs/FWK_AppSystemInfo.h"

#include "GUI_Controller.h"
#include "GUI_TableDialog.h"

namespace FWK {

class DatabaseDynListC;
class JobsModelC;

/** The jobs, or the terrain models, of one memory device. ENTER on a row is F1. */
class JobsMainDialogC : public OBS::CommandC, public GUI::TableDialogC {
public:
    explicit JobsMainDialogC(AppSystemInfoC::eDevicesT device,
                             ODM::DbJobC::SubKindT subKind = ODM::DbJobC::JSK_Ordinary);

    /** Says which job is selected first. */
    void SetModel(JobsModelC* model) { m_poModel = model; }
    DatabaseDynListC* GetJobList() const { return m_poList; }
    AppSystemInfoC::eDevicesT GetDevice() const { return m_eDevice; }

    void OnInitDialog() override;

private:
    void OnListEvent(unsigned short code, unsigned long data);

    DatabaseDynListC* m_poList;
    JobsModelC* m_poModel = nullptr;
    AppSystemInfoC::eDevicesT m_eDevice;
    OBS::ObserverC m_oListObserver;
};

/**
 * Two such tables, for card and internal memory, of which one is shown; F6 shows the other one while both
 * devices are there. QUIT gives back the choice with which the page began. Without a memory device the page
 * closes at once.
 */
class JobTablesControllerC : public GUI::ControllerC, public OBS::CommandC {
public:
    void OnF6Pressed() override;
    void OnSHF6Pressed() override;
    void OnControllerActivated() override;
    void OnActiveDialogClosed(long id, long code) override;
    /** Names the memory as well, where there are two. */
    StringC GetTitleStr() const override;

protected:
    JobTablesControllerC(GUI::ApplicationC* application, bool inComboBox, AppSystemInfoC::eDevicesT device,
                         ODM::DbJobC::SubKindT subKind);

    /** Null without a memory device. */
    JobsModelC* GetJobsModel() const;
    JobsMainDialogC* GetPage() const;
    /** Reads the jobs of the device again and selects one. */
    void ShowJobs(AppSystemInfoC::eDevicesT device, const ODM::DbDatabaseInfoC& job);
    /** Takes the selected job into the model. */
    void TakeSelected();

    /** The title without the device, which follows it. */
    virtual StringC GetTitle() const = 0;
    /** Called after another device is shown, to set its keys. The title follows by itself. */
    virtual void SetDialogTitleStr();
};

}  // namespace FWK
