/*
 * Holds the tabs with which a job is created or edited: general data, codelist, coordinate system
 * and averaging. JobTabbedDialogC adds those that the properties of the instrument allow and gives
 * them a common JobModelC. Pages fill their controls from the model when activated and write them
 * back in UpdateData, which must run before validation. The coordinate system page has a model of
 * its own, so its system is carried across separately by TakeSystem and ShowSystem.
 */
#include "DataManagement/FWK_JobPages.h"

#include "Jobs/JobDefaults.h"

#include "Coding/FWK_CodelistComboLine.h"
#include "CoordSystems/FWK_CrdSysGeneralDialog.h"
#include "DataManagement/FWK_JobEditing.h"
#include "Framework/FWK_CommandFactory.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_MemorySpace.h"
#include "Framework/FWK_Messages.h"
#include "Jobs/FWK_DatabaseListIterator.h"
#include "Jobs/FWK_JobModels.h"
#include "Settings/FWK_Form.h"
#include "Settings/FWK_NewComboLine.h"

#include "CPI_Properties.h"
#include "Tokens/DataManagement.h"

namespace FWK {

namespace {

using GUI::ComboLineCtrlC;

constexpr unsigned short TEXT_LENGTH = 16;
constexpr short DEVICE_INTERNAL = 1;
constexpr short DEVICE_CARD = 2;

ComboLineCtrlC* TextLine(unsigned short label)
{
    auto* line = NewComboLine(GUI::IC_String, label);
    line->GetStringInputCtrl()->SetCharsCountMax(TEXT_LENGTH);
    // An empty line is accepted here so that ValidateInput can reject an empty name with its own
    // message; the other texts may stay empty.
    line->SetEmptyAllowed(true);
    return line;
}

bool AreBothDevicesThere()
{
    constexpr int BOTH = AppSystemInfoC::MEM_Internal | AppSystemInfoC::MEM_Card;
    // Compared with BOTH, because a test for non-zero would already pass with one of the two
    // devices.
    return (AppSystemInfoC::GetAvailableDevices() & BOTH) == BOTH;
}

// The list is made anew for each question, so it reflects the jobs on the device at that moment.
bool IsNameTaken(const StringC& name, AppSystemInfoC::eDevicesT device)
{
    const UTL::RefPtrC<DatabaseListIteratorC> jobs(
        new DatabaseListIteratorC(device, ODM::DbJobC::JK_Job, ODM::DbJobC::JSK_Ordinary));
    return jobs->Search(name);
}

}  // namespace

// General

JobGeneralDialogC::JobGeneralDialogC(bool isNew)
    : m_bNew(isNew), m_poName(TextLine(JOB_NAME_TOK)), m_poDescription1(TextLine(DESCRIPTION_TOK)),
      m_poDescription2(new ComboLineCtrlC(GUI::IC_String)), m_poCreator(TextLine(CREATOR_TOK)),
      m_poDevice(NewComboLine(GUI::IC_ComboBox, DEVICE_TOK))
{
    SetHelpTok(JOB_GENERAL_HELP_TOK);
    m_poName->GetStringInputCtrl()->SetAllowedCharsDef(GUI::EditCtrlC::AC_FileName);
    m_poDescription2->GetStringInputCtrl()->SetCharsCountMax(TEXT_LENGTH);
    m_poDescription2->SetEmptyAllowed(true);
    m_poDevice->GetComboBoxInputCtrl()->AddItemTok(NameTokOfDevice(BSS::HAL::MEM_INTERNAL), 0,
                                                   DEVICE_INTERNAL);
    m_poDevice->GetComboBoxInputCtrl()->AddItemTok(NameTokOfDevice(BSS::HAL::MEM_CARD), 0, DEVICE_CARD);
    // The device can be chosen only for a new job, and only if there are two to choose from. An
    // existing job stays where it is.
    if (!m_bNew || !AreBothDevicesThere())
        m_poDevice->SetCtrlState(GUI::BaseCtrlC::CS_FocusUnable);
    // Lines that the layout leaves out are still made, filled and read back. With reduced GNSS the
    // descriptions and the device are hidden, yet UpdateData returns their values unchanged
    // instead of losing them.
    AddCtrlToPool(m_poName, L"JobName");
    AddCtrlToPool(m_poDescription1, L"Description1");
    AddCtrlToPool(m_poDescription2, L"Description2");
    AddCtrlToPool(m_poCreator, L"Creator");
    AddCtrlToPool(m_poDevice, L"Device");

    const bool reduced = CPI::HasProperty(CPI::PROP_REDUCED_GNSS);
    GUI::DlgLayoutDefC layout(0);
    layout.AddCtrl(L"JobName");
    layout.AddEmptyLineHalf();
    if (!reduced) {
        layout.AddCtrl(L"Description1");
        layout.AddCtrl(L"Description2");
        layout.AddEmptyLineHalf();
    }
    layout.AddCtrl(L"Creator");
    layout.AddEmptyLineHalf();
    if (!reduced)
        layout.AddCtrl(L"Device");
    // Only an existing job has a size. For a new one m_poSize is not created, and
    // OnDialogActivated tests for that.
    if (!m_bNew) {
        m_poSize = NewComboLine(GUI::IC_String, SIZE_TOK);
        m_poSize->SetCtrlState(GUI::BaseCtrlC::CS_FocusUnable);
        AddCtrlToPool(m_poSize, L"Size");
        layout.AddCtrl(L"Size");
    }
    AddLayout(layout);
    ActivateLayout(0);
}

void JobGeneralDialogC::OnDialogActivated()
{
    if (m_bNew)
        SetInitialFocusCtrl(m_poName->GetId());
    m_poName->GetStringInputCtrl()->SetString(model().GetDbInfo().GetJobName());
    // A new job starts with blank texts. This object has to live as long as the reference below,
    // which may refer to it.
    const ODM::DbJobC empty;
    const ODM::DbJobC& job = m_bNew ? empty : *model().GetJob();
    const StringC& comment = job.GetComment();
    // The two description lines are one comment, divided at the first line break. For "ab", a
    // break and "cd", end is 2: Left(2) gives "ab" and Mid(3) gives "cd". Without a break the
    // whole comment goes into the first line.
    const long end = comment.Find(L"\n");
    m_poDescription1->GetStringInputCtrl()->SetString(end < 0 ? comment : comment.Left(end));
    m_poDescription2->GetStringInputCtrl()->SetString(end < 0 ? StringC() : comment.Mid(end + 1));
    m_poCreator->GetStringInputCtrl()->SetString(job.GetCreator());
    const bool internal = model().GetDevice() == AppSystemInfoC::MEM_Internal;
    m_poDevice->GetComboBoxInputCtrl()->SetSelectedId(internal ? DEVICE_INTERNAL : DEVICE_CARD);
    if (m_poSize && model().GetJobDatabase()) {
        // Whole kilobytes, rounded down: 2047 bytes are shown as 1.
        m_poSize->GetStringInputCtrl()->SetString(
            StringC().Format(StringC(0, KILOBYTES_TOK), model().GetJobDatabase()->GetSize() / 1024));
    }
    JobPageC::OnDialogActivated();
}

void JobGeneralDialogC::UpdateData()
{
    const auto text = [](const ComboLineCtrlC* line) { return line->GetStringInputCtrl()->GetString(); };
    const StringC former = model().GetDbInfo().GetJobName();
    // Spaces around the name could not be seen in a list.
    StringC name = text(m_poName);
    name.Trim();
    if (!m_bNew && name != former) {
        model().SetNameChanged(true);
        // Only the first former name is kept. After A is changed to B and then to C, the name
        // before the edit is still A, the one under which the job is known on the device.
        if (model().GetNameBeforeEdit().IsEmpty())
            model().SetNameBeforeEdit(former);
    }
    model().GetDbInfo().SetJobName(name);
    // The line break is written even if both lines are empty, so that the text can be divided
    // again in the same way.
    model().GetJob()->SetComment(text(m_poDescription1) + L"\n" + text(m_poDescription2));
    model().GetJob()->SetCreator(text(m_poCreator));
    model().SetDevice(m_poDevice->GetComboBoxInputCtrl()->GetSelectedId() == DEVICE_INTERNAL
                          ? AppSystemInfoC::MEM_Internal
                          : AppSystemInfoC::MEM_Card);
}

// Checks the name in the model, not the one in the control, so UpdateData must have run.
GUI::InputValidationC::ResultT JobGeneralDialogC::ValidateInput(GUI::BaseCtrlC*& bad)
{
    const StringC& name = model().GetDbInfo().GetJobName();
    // The job being edited is itself in the list of jobs, so its own name must not count as taken.
    // That includes a name changed from A to B and back to A, where the changed flag is still set.
    const bool isOwnName = !m_bNew && (!model().IsNameChanged() || name == model().GetNameBeforeEdit());
    if (name.IsEmpty())
        ShowMessage(MsgDefC(MSG_NR_NO_PARAMETER_ENTERED, 0, StringC(0, NAME_PARAMETER_TOK)));
    else if (!isOwnName && IsNameTaken(name, model().GetDevice()))
        ShowMessage(MsgDefC(MSG_NR_ALREADY_EXISTS, 0, name));
    else
        return GUI::InputValidationC::RES_Valid;
    bad = m_poName;
    return GUI::InputValidationC::RES_Invalid;
}

// Codelist

void JobCodelistDialogC::RefreshControls()
{
    RemoveAllCtrls();
    ResetFunctionKeys();
    // The line was among the controls just removed. UpdateData takes null to mean that there is no
    // choice to read.
    m_poChoice = nullptr;
    // A codelist can be chosen here only while the job has no codes. After that the page shows
    // where the codes come from, and codes are added with the import key.
    if (model().GetCodeCount() == 0) {
        m_poChoice = new CodelistComboLineC;
        m_poChoice->GetCodelistComboBox()->SetInitCodelist(model().GetCodelistDbInfo(),
                                                           AppSystemInfoC::MEM_System);
        AddCtrl(m_poChoice);
        return;
    }
    const StringC& codelist = model().GetJob()->GetCodelistName();
    // Codes without a codelist are the job's own, so the job's name stands in angle brackets:
    // <Job1>.
    AddCtrl(NewShownText(CODELIST_LINE_TOK,
                         codelist.IsEmpty() ? L"<" + model().GetDbInfo().GetJobName() + L">" : codelist));
    // These keys call m_poController, which is null on the pages of a new job. They are set only
    // once the job has codes.
    if (!CPI::HasProperty(CPI::PROP_REDUCED_GNSS)) {
        SetFunctionKey(KEY_F2, IMPORT_CODES_TOK);
        SetFunctionKey(KEY_SHIFT_F2, EXPORT_CODES_TOK);
    }
    SetFunctionKey(KEY_F4, CODES_KEY_TOK);
}

void JobCodelistDialogC::OnF2Pressed() { m_poController->StartCodelistImport(); }

void JobCodelistDialogC::OnSHF2Pressed() { m_poController->StartCodelistExport(); }

void JobCodelistDialogC::OnF4Pressed() { m_poController->StartCodes(); }

void JobCodelistDialogC::UpdateData()
{
    // Without the choice line the codelist in the model stays as it was.
    if (m_poChoice)
        model().SetCodelistDbInfo(m_poChoice->GetCodelistComboBox()->GetSelectedDbInfo());
}

// Averaging

namespace {

// These ids serve both as entries of the mode list and as numbers of the layouts, so a selected id
// can be passed straight to ActivateLayout.
constexpr short MODE_OFF = 0;
constexpr short MODE_AVERAGE = 1;
constexpr short MODE_DIFFERENCES = 2;

/** By the averaging mode of a job. */
constexpr short MODES[] = {MODE_AVERAGE, MODE_DIFFERENCES, MODE_OFF};

constexpr short WEIGHTING_ON = 1;
constexpr short WEIGHTING_OFF = 2;

/** Systems in which measurements are compared, as ids and as bits of a job. */
constexpr short DATUM_LOCAL = 0;
constexpr short DATUM_WGS84 = 1;
constexpr short DATUM_BOTH = 2;
// Indexed by the ids above: local gives 2, WGS84 gives 1, both gives 3. DatumOf is the way back.
constexpr unsigned char DATUM_BITS[] = {2, 1, 3};

// In the order of the rows in LIMITS, since labels, input lines and rows share one index. The
// first AVERAGE_LIMITS belong to averaging, the other six to differences.
constexpr unsigned short LIMIT_LABELS[] = {
    POSITION_LIMIT_TOK,    HEIGHT_LIMIT_TOK,      EASTING_LIMIT_TOK,     NORTHING_LIMIT_TOK,
    HEIGHT_DIFFERENCE_TOK, CARTESIAN_X_LIMIT_TOK, CARTESIAN_Y_LIMIT_TOK, CARTESIAN_Z_LIMIT_TOK};
constexpr size_t AVERAGE_LIMITS = 2;

// The range of the input. It leaves out 0, which in a job means that no limit has been set.
constexpr double SMALLEST_LIMIT = 0.001;
constexpr double LARGEST_LIMIT = 99.999;
constexpr short SPACE = 12;

short DatumOf(unsigned char bits)
{
    // Only the two lowest bits are looked at. If neither is set, the local system is shown, like
    // for 2.
    return (bits & 3) == 3 ? DATUM_BOTH : (bits & 3) == 1 ? DATUM_WGS84 : DATUM_LOCAL;
}

}  // namespace

JobAverageDialogC::JobAverageDialogC()
    : m_poMode(NewComboLine(GUI::IC_ComboBox, AVERAGING_MODE_TOK)),
      m_poWeighting(NewComboLine(GUI::IC_ComboBox, WEIGHTING_TOK)),
      m_poDatum(NewComboLine(GUI::IC_ComboBox, DATUM_TOK)),
      m_oModeObserver(this, &JobAverageDialogC::OnModeChanged)
{
    m_poMode->GetComboBoxInputCtrl()->AddItemTok(AVERAGE_TOK, 0, MODE_AVERAGE);
    m_poMode->GetComboBoxInputCtrl()->AddItemTok(DIFFERENCES_TOK, 0, MODE_DIFFERENCES);
    m_poMode->GetComboBoxInputCtrl()->AddItemTok(AVERAGING_OFF_TOK, 0, MODE_OFF);
    m_poWeighting->GetComboBoxInputCtrl()->AddItemTok(WEIGHTING_ON_TOK, 0, WEIGHTING_ON);
    m_poWeighting->GetComboBoxInputCtrl()->AddItemTok(WEIGHTING_OFF_TOK, 0, WEIGHTING_OFF);
    // Where the instrument works without coordinate systems, only the local entry is offered.
    const bool both = !CPI::HasProperty(CPI::PROP_NO_COORDINATE_SYSTEMS);
    if (both)
        m_poDatum->GetComboBoxInputCtrl()->AddItemTok(DATUM_BOTH_TOK, 0, DATUM_BOTH);
    m_poDatum->GetComboBoxInputCtrl()->AddItemTok(DATUM_LOCAL_TOK, 0, DATUM_LOCAL);
    if (both)
        m_poDatum->GetComboBoxInputCtrl()->AddItemTok(DATUM_WGS84_TOK, 0, DATUM_WGS84);
    for (const unsigned short label : LIMIT_LABELS) {
        m_vpoLimits.push_back(NewComboLine(GUI::IC_Distance, label));
        m_vpoLimits.back()->GetDistanceInputCtrl()->SetRangeStd(SMALLEST_LIMIT, LARGEST_LIMIT);
    }
    SetColonPosLong(135);
    SetHelpTok(JOB_AVERAGING_HELP_TOK);
    addLayouts();
    // Attached last, when the layouts that OnModeChanged activates exist.
    m_oModeObserver.Attach(m_poMode->GetSubject());
}

/** Makes a layout for each averaging mode. */
void JobAverageDialogC::addLayouts()
{
    AddCtrlToPool(m_poMode, L"Mode");
    AddCtrlToPool(m_poWeighting, L"Weighting");
    AddCtrlToPool(m_poDatum, L"Datum");
    AddCtrlToPool(emptyLine(SPACE), L"Space1");
    AddCtrlToPool(emptyLine(SPACE), L"Space2");

    GUI::DlgLayoutDefC off(MODE_OFF);
    GUI::DlgLayoutDefC average(MODE_AVERAGE);
    GUI::DlgLayoutDefC differences(MODE_DIFFERENCES);
    off.AddCtrl(L"Mode");
    for (const wchar_t* name : {L"Mode", L"Weighting", L"Space1", L"Datum", L"Space2"})
        average.AddCtrl(name);
    differences.AddCtrl(L"Mode");
    differences.AddCtrl(L"Datum");
    // The lines are named Limit0 to Limit7. Limit0 and Limit1 go into the layout for averages,
    // Limit2 to Limit7 into the one for differences.
    for (size_t i = 0; i < m_vpoLimits.size(); ++i) {
        const StringC name = StringC().Format(L"Limit%d", int(i));
        AddCtrlToPool(m_vpoLimits[i], name);
        (i < AVERAGE_LIMITS ? average : differences).AddCtrl(name);
    }
    for (const auto* layout : {&off, &average, &differences})
        AddLayout(*layout);
}

void JobAverageDialogC::OnDialogActivated()
{
    const ODM::DbJobC& job = *model().GetJob();
    // The mode of the job is an index into MODES: 0 selects averages, 1 differences, 2 off. A
    // number outside the table selects nothing.
    if (const size_t mode = job.GetAveragingMode(); mode < std::size(MODES))
        m_poMode->GetComboBoxInputCtrl()->SetSelectedId(MODES[mode]);
    m_poDatum->GetComboBoxInputCtrl()->SetSelectedId(DatumOf(job.GetDatumForAveraging()));
    for (size_t i = 0; i < m_vpoLimits.size(); ++i) {
        const auto& row = LIMITS[i];
        const float limit = (job.*row.get)();
        // A limit of 0 has not been set yet, so the usual value for this row is offered instead.
        m_vpoLimits[i]->GetDistanceInputCtrl()->SetValueStd(limit == 0 ? row.usual : limit);
    }
    m_poWeighting->GetComboBoxInputCtrl()->SetSelectedId(model().IsAverageWeightingUsed() ? WEIGHTING_ON
                                                                                          : WEIGHTING_OFF);
    ActivateLayout(m_poMode->GetComboBoxInputCtrl()->GetSelectedId());
    JobPageC::OnDialogActivated();
}

void JobAverageDialogC::OnModeChanged(unsigned short code, unsigned long)
{
    if (code == GUI::BaseCtrlC::NTF_SELECTION_CHANGED)
        ActivateLayout(m_poMode->GetComboBoxInputCtrl()->GetSelectedId());
}

/** Takes over only what the page shows in the chosen mode. */
void JobAverageDialogC::UpdateData()
{
    ODM::DbJobC& job = *model().GetJob();
    const short mode = m_poMode->GetComboBoxInputCtrl()->GetSelectedId();
    const auto place = std::ranges::find(MODES, mode);
    // The job did not open, and its page closes without having shown anything.
    if (place == std::end(MODES))
        return;
    // The place in MODES is the job's averaging mode, so the order of that table must follow the
    // enumeration.
    job.SetAveragingMode(ODM::DbJobC::AveragingModeEnumT(place - std::begin(MODES)));
    if (mode == MODE_OFF)
        return;
    for (size_t i = 0; i < m_vpoLimits.size(); ++i) {
        // Both sides are true for 0 and 1 with averages, and both are false for 2 to 7 with
        // differences. The limits of the other mode keep their values in the job.
        if ((i < AVERAGE_LIMITS) == (mode == MODE_AVERAGE)) {
            const auto& row = LIMITS[i];
            (job.*row.set)(float(m_vpoLimits[i]->GetDistanceInputCtrl()->GetValueStd()));
        }
    }
    if (mode == MODE_AVERAGE) {
        model().SetAverageWeightingUsed(m_poWeighting->GetComboBoxInputCtrl()->GetSelectedId() ==
                                        WEIGHTING_ON);
    }
    const unsigned char bits = DATUM_BITS[m_poDatum->GetComboBoxInputCtrl()->GetSelectedId()];
    // The second argument names the bits of the pair that are not chosen: local passes 2 and 1,
    // both passes 3 and 0. The mask 3 leaves the other bits of the byte out of it.
    job.ModifyDatumForAveraging(bits, static_cast<unsigned char>(3 & ~bits));
}

// All pages

JobTabbedDialogC::JobTabbedDialogC(EditJobControllerC* controller) : m_bNew(!controller)
{
    SetCaptionTok(MANAGEMENT_CAPTION_TOK);
    addPage(new JobGeneralDialogC(m_bNew), GENERAL_TAB_TOK);
    if (CPI::HasProperty(CPI::PROP_JOBS_AND_EXPORT_ONLY))
        return;
    if (CPI::HasProperty(CPI::PROP_CODELISTS)) {
        auto* const codelist = new JobCodelistDialogC(controller);
        codelist->SetHelpTok(JOB_CODELIST_HELP_TOK);
        addPage(codelist, CODELIST_TAB_TOK);
    }
    if (CPI::HasProperty(CPI::PROP_COORDINATE_SYSTEM_LINE)) {
        // This page is not a JobPageC, so it is added directly and stays out of m_vpoPages.
        // SetModel does not reach it, and it gets its own model.
        m_poSystem = new CrdSysGeneralDialogC(AppSystemInfoC::Instance()->GetCoordSysDatabase(),
                                              CrdSysGeneralDialogC::MODE_JOB);
        m_poSystem->SetModel(new CrdSysModelC);
        m_poSystem->SetHelpTok(JOB_SYSTEM_HELP_TOK);
        AddPage(m_poSystem, COORDINATE_SYSTEM_TOK);
    }
    if (CPI::HasProperty(CPI::PROP_POINT_AVERAGING))
        addPage(new JobAverageDialogC, AVERAGING_TAB_TOK);
}

void JobTabbedDialogC::addPage(JobPageC* page, unsigned short token)
{
    m_vpoPages.push_back(page);
    AddPage(page, token);
}

void JobTabbedDialogC::SetModel(JobModelC* model)
{
    m_poModel = model;
    for (auto* page : m_vpoPages)
        page->SetModel(model);
}

// A new job opens on the general page, where its name is entered; an edit returns to the page on
// which these dialogs were last closed.
void JobTabbedDialogC::OnDialogActivated()
{
    if (m_bNew)
        SetTitleTok(NEW_JOB_TOK);
    else
        SetTitleStr(Named(EDIT_JOB_TOK, m_poModel->GetDbInfo().GetJobName()));
    SelectPage(m_bNew ? 0 : s_iLastPage);
    if (m_poSystem) {
        m_poSystem->GetCrdSysModel()->SetTransformationSet(*m_poModel->GetTransformationSet());
        // The system is locked only if both hold: the job is in use, and the command reports that
        // systems are set automatically. A choice by the user would compete with the one received.
        m_poSystem->SetCrdSysSelectable(!m_poModel->IsJobInUse() ||
                                        AskCommand(CMD_ASK_AUTO_COORDINATE_SYSTEM) != 1);
    }
    TabbedDialogC::OnDialogActivated();
}

void JobTabbedDialogC::OnDialogClosed(long code)
{
    s_iLastPage = GetActivePage();
    TabbedDialogC::OnDialogClosed(code);
}

void JobTabbedDialogC::UpdateData()
{
    TabbedDialogC::UpdateData();
    // After the pages, since the system has to be fetched from the separate model of its page.
    TakeSystem();
}

// Without a coordinate system page the model keeps the system that was taken from the opened job.
void JobTabbedDialogC::TakeSystem()
{
    if (m_poSystem)
        m_poModel->SetTransformationSet(m_poSystem->GetCrdSysModel()->GetTransformationSet());
}

void JobTabbedDialogC::ShowSystem()
{
    if (m_poSystem) {
        m_poSystem->GetCrdSysModel()->SetTransformationSet(*m_poModel->GetTransformationSet());
        // Activating the page again makes its controls show the system just put into its model.
        m_poSystem->OnDialogActivated();
    }
}

bool JobTabbedDialogC::IsChoosingSystem() const { return m_poSystem && m_poSystem->IsChoosing(); }

bool JobTabbedDialogC::ValidatePages() { return IsValid(*this); }

}  // namespace FWK
