/*
 * Offers the jobs of a device in a combo box, opens the job table from it and activates the chosen
 * job. The base class does the listing and selecting, and leaves it to small methods, which the
 * terrain model variant replaces, to say which table, device, job and activation apply. When a job
 * table closes, an observer refreshes the list, and takes over the table's choice if this box had
 * opened it. Further entry points activate a given job without looking at the selection.
 */
#include "Jobs/FWK_JobComboBox.h"

#include "Framework/FWK_ComboLineFactory.h"
#include "Framework/FWK_LineIds.h"
#include "Jobs/FWK_DTMJobManagement.h"
#include "Jobs/FWK_DatabaseListIterator.h"
#include "Jobs/FWK_JobManagement.h"
#include "Jobs/FWK_JobModels.h"

#include "GUI_TableDialog.h"
#include "Tokens/common.h"

namespace FWK {

namespace {

constexpr long CTL_TABLE = 0;

const ComboLineFactoryC<JobComboLineC, LINE_JOB, MEASUREMENT_JOB_TOK> s_jobLine;
const ComboLineFactoryC<DataJobComboLineC, LINE_DATA_JOB, DATA_JOB_TOK> s_dataJobLine;

/** A model that says which job is to be used. */
UTL::RefPtrC<JobsModelC> Choice(const ODM::DbDatabaseInfoC* info, AppSystemInfoC::eDevicesT device)
{
    // A null info is allowed here and gives an empty job name; the callers that take an info from
    // outside turn it down themselves.
    UTL::RefPtrC<JobsModelC> chosen(new JobsModelC);
    chosen->SetDevice(device);
    chosen->SetDbInfo(info);
    chosen->SetJobName(info ? info->GetJobName() : StringC());
    return chosen;
}

bool Use(const ODM::DbDatabaseInfoC* info, AppSystemInfoC::eDevicesT device, eJobModeT mode)
{
    const auto chosen = Choice(info, device);
    return info && JobManagementControllerC::CheckCompatibility(chosen->GetDbInfo(), device, true) &&
           JobManagementControllerC::ActivateJob(chosen.get(), mode);
}

}  // namespace

JobComboBoxC::JobComboBoxC(eJobModeT mode) : JobComboBoxC(mode, ODM::DbJobC::JSK_Ordinary) {}

JobComboBoxC::JobComboBoxC(eJobModeT mode, ODM::DbJobC::SubKindT subKind)
    : m_eMode(mode), m_eSubKind(subKind), m_oObserver(this, &JobComboBoxC::OnJobManagementClosed)
{
    // The unchecked cast in model() relies on this being a JobsModelC.
    SetModel(new JobsModelC);
}

JobsModelC& JobComboBoxC::model() const { return *static_cast<JobsModelC*>(GetModel()); }

DatabaseListIteratorC* JobComboBoxC::list() { return static_cast<DatabaseListIteratorC*>(GetIterator()); }

void JobComboBoxC::ChooseSource() { model().SetForSource(true); }

void JobComboBoxC::SetInitJob(const ODM::DbDatabaseInfoC* info, AppSystemInfoC::eDevicesT device)
{
    if (!info)
        return;
    // Kept as a copy, so it does not depend on the caller's object. If there is no list yet,
    // CreateIterator picks it up later.
    m_oInitJob = *info;
    // Devices are bits in a mask; one that is not available gives way to the default device.
    m_eInitDevice =
        AppSystemInfoC::GetAvailableDevices() & device ? device : AppSystemInfoC::GetDefaultDevice();
    if (m_spList) {
        m_spList->SetDevice(m_eInitDevice);
        // Follows the change of device, so that the name is looked for among the jobs of the new
        // one.
        m_spList->Refresh();
        if (SetSelectedStr(info->GetJobName(), false))
            m_spList->Find(*info);
    }
}

AppSystemInfoC::eDevicesT JobComboBoxC::GetSelectedDevice() { return list()->GetDevice(); }

ODM::DbDatabaseInfoC* JobComboBoxC::GetSelectedDbInfo() { return list()->GetDbDatabaseInfo(); }

GUI::ListIteratorC* JobComboBoxC::CreateIterator()
{
    // Attached when the list is made, since OnJobManagementClosed works on m_spList.
    m_oObserver.Attach(closedSubject());
    const AppSystemInfoC::eDevicesT device = m_oInitJob ? m_eInitDevice : deviceInUse();
    const bool available = AppSystemInfoC::GetAvailableDevices() & device;
    m_spList = UTL::RefPtrC<DatabaseListIteratorC>(new DatabaseListIteratorC(
        available ? device : AppSystemInfoC::GetDefaultDevice(), ODM::DbJobC::JK_Job, m_eSubKind));
    // The chosen job must be right also for whoever asks before the choice is shown.
    InitIterator(m_spList.get());
    return m_spList.get();
}

void JobComboBoxC::InitIterator(GUI::ListIteratorC* iterator)
{
    // A job given to SetInitJob goes before the one in use. If the exact job is not in the list,
    // the search settles for the nearest name.
    const ODM::DbDatabaseInfoC* job = m_oInitJob ? &*m_oInitJob : jobInUse();
    if (job && !job->GetJobName().IsEmpty() && !m_spList->Find(*job))
        iterator->Search(job->GetJobName(), true);
}

GUI::ControllerC& JobComboBoxC::table()
{
    // The table is created on first use and kept, so other methods reach it through here.
    if (!GetController(CTL_TABLE))
        AddController(CTL_TABLE, createTable());
    return *GetController(CTL_TABLE);
}

GUI::TableDialogC* JobComboBoxC::OpenTable(unsigned short)
{
    if (auto* jobs = static_cast<JobsModelC*>(table().GetModel())) {
        // The current and the start values both come from the selection, so the table begins with
        // the job shown in the box.
        jobs->SetDbInfo(GetSelectedDbInfo());
        jobs->SetDevice(GetSelectedDevice());
        jobs->SetStartDevice(GetSelectedDevice());
        jobs->SetJobName(GetSelectedStr(false));
        jobs->SetStartJobName(GetSelectedStr(false));
        jobs->SetForSource(model().GetForSource());
    }
    // Lets OnJobManagementClosed tell this table from one that was opened elsewhere.
    m_bTableOpen = true;
    SetActiveController(CTL_TABLE);
    return dynamic_cast<GUI::TableDialogC*>(table().GetActiveDialog());
}

/** Any table of jobs may have changed which jobs there are. The one that this choice has opened may also have
 * changed which job is chosen. */
void JobComboBoxC::OnJobManagementClosed(unsigned short code, unsigned long closeCode)
{
    const auto* selected = GetSelectedDbInfo();
    // Copied rather than pointed at, because the change of device and the Refresh below rework the
    // list it comes from.
    ODM::DbDatabaseInfoC chosen = selected ? *selected : ODM::DbDatabaseInfoC();
    // The flag is cleared as it is read, so a table left by another key than EC_KEY_CONT is
    // finished too, and a table opened elsewhere later is not mistaken for it. With a code other
    // than 0 the flag is not touched.
    if (code == 0 && std::exchange(m_bTableOpen, false) && closeCode == EC_KEY_CONT) {
        const auto& jobs = static_cast<const JobsModelC&>(*table().GetModel());
        m_spList->SetDevice(jobs.GetDevice());
        model().SetDtmLayerName(jobs.GetDtmLayerName());
        chosen = *jobs.GetDbInfo();
    }
    m_spList->Refresh();
    // If the job is gone, for instance deleted in the table, the list is reset and listeners are
    // told, because the selection no longer is the one they know.
    if (!m_spList->Find(chosen)) {
        m_spList->Reset(false);
        notify(NTF_SELECTION_CHANGED);
    }
}

bool JobComboBoxC::ValidateActivate() { return isUsable(GetSelectedDbInfo(), GetSelectedDevice()); }

bool JobComboBoxC::Activate()
{
    if (!ValidateActivate())
        return false;
    const auto chosen = Choice(GetSelectedDbInfo(), GetSelectedDevice());
    model().Modified();
    return use(*chosen);
}

bool JobComboBoxC::ActivateMeasJob(const ODM::DbDatabaseInfoC* info, AppSystemInfoC::eDevicesT device)
{
    return Use(info, device, JM_Measurement);
}

bool JobComboBoxC::ActivateDataJob(const ODM::DbDatabaseInfoC* info, AppSystemInfoC::eDevicesT device)
{
    return Use(info, device, JM_Data);
}

bool JobComboBoxC::ActivateDTMJob(const ODM::DbDatabaseInfoC* info, AppSystemInfoC::eDevicesT device)
{
    const auto chosen = Choice(info, device);
    return info && DTMJobManagementControllerC::CheckCompatibility(chosen->GetDbInfo(), device, true) &&
           DTMJobManagementControllerC::ActivateDTMJob(chosen.get());
}

OBS::SubjectC* JobComboBoxC::closedSubject() const
{
    return JobManagementControllerC::GetJobManagementSubject();
}

// The terrain model variant has its own versions of this method, deviceInUse, jobInUse and use,
// which do not look at m_eMode.
GUI::ControllerC* JobComboBoxC::createTable() { return new JobManagementControllerC(nullptr, true, m_eMode); }

AppSystemInfoC::eDevicesT JobComboBoxC::deviceInUse() const
{
    JobManagementControllerC::GetDatabase(m_eMode, false);
    return JobManagementControllerC::GetDevice(m_eMode);
}

ODM::DbDatabaseInfoC* JobComboBoxC::jobInUse() const { return JobManagementControllerC::GetDBInfo(m_eMode); }

bool JobComboBoxC::isUsable(ODM::DbDatabaseInfoC* info, AppSystemInfoC::eDevicesT device) const
{
    return JobManagementControllerC::CheckCompatibility(info, device, true);
}

bool JobComboBoxC::use(JobsModelC& chosen) { return JobManagementControllerC::ActivateJob(&chosen, m_eMode); }

// Terrain models

DTMJobComboBoxC::DTMJobComboBoxC() : JobComboBoxC(JM_Measurement, ODM::DbJobC::JSK_Dtm) {}

StringC DTMJobComboBoxC::GetDTMLayerName() const { return model().GetDtmLayerName(); }

OBS::SubjectC* DTMJobComboBoxC::closedSubject() const
{
    return DTMJobManagementControllerC::GetDTMJobManagementSubject();
}

GUI::ControllerC* DTMJobComboBoxC::createTable() { return new DTMJobManagementControllerC(nullptr, true); }

AppSystemInfoC::eDevicesT DTMJobComboBoxC::deviceInUse() const
{
    return DTMJobManagementControllerC::GetDTMDevice();
}

ODM::DbDatabaseInfoC* DTMJobComboBoxC::jobInUse() const
{
    return DTMJobManagementControllerC::GetDTMDbInfo();
}

bool DTMJobComboBoxC::isUsable(ODM::DbDatabaseInfoC* info, AppSystemInfoC::eDevicesT device) const
{
    return DTMJobManagementControllerC::CheckCompatibility(info, device, true);
}

bool DTMJobComboBoxC::use(JobsModelC& chosen)
{
    // The layer taken over from the table when it closed goes first; if it is empty, the layer
    // name from the system settings applies.
    const StringC& layer = model().GetDtmLayerName();
    chosen.SetDtmLayerName(layer.IsEmpty() ? AppSystemInfoC::Instance()->GetDTMLayerName() : layer);
    return DTMJobManagementControllerC::ActivateDTMJob(&chosen);
}

// Lines

JobComboLineC::JobComboLineC(bool dataJob)
{
    // The flag picks both the mode of the box and the label of the line, and the two have to
    // agree.
    SetInputCtrl(new JobComboBoxC(dataJob ? JM_Data : JM_Measurement), GUI::IC_ComboBoxDyn);
    GetTextCtrl()->SetTextTok(dataJob ? DATA_JOB_TOK : MEASUREMENT_JOB_TOK);
}

}  // namespace FWK
