/*
 * Lets the user copy objects of one kind, such as jobs or codelists, from one memory device to
 * another. KindOf supplies what differs between kinds: the texts, the record number and the
 * functions that list and copy. The controller loads the remembered source into the model, and the
 * dialog shows the model and writes the user's choices back to it. F1 copies the chosen object and
 * F3 all of them; both list the source anew in Find, copy file by file in Transfer and end in
 * Finish. Finish saves, reports and closes the page, but only if something was copied.
 */
#include "Transfer/FWK_UtiTransfer.h"

#include "RememberedMemory.h"
#include "TransferKinds.h"

#include "Framework/FWK_ApplicationCommand.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_MemorySpace.h"
#include "Framework/FWK_Messages.h"
#include "Framework/FWK_NotWritten.h"
#include "Framework/FWK_Records.h"
#include "Jobs/FWK_AppSystemInfo.h"
#include "Settings/FWK_NewComboLine.h"

#include "CPI_Archive.h"
#include "CPI_Properties.h"
#include "CPI_Results.h"
#include "GUI_Desktop.h"
#include "Tokens/Transfer.h"
#include "UTL_Log.h"

namespace FWK {

using namespace BSS::HAL;
using GUI::MessageDialogC;
using ModelT = UtiTransferModelC;

namespace {

constexpr long RECORD_VERSION = 1;
/** The target while there is no device to choose. */
constexpr int NO_DEVICE = -1;
// A float keeps parts of a kilobyte: 1536 bytes give 1.5, where whole numbers would give 1.
constexpr float BYTES_IN_KB = 1024;

// Shortens the registrations below that differ only in controller, command and texts. Jobs and
// antennas need other arguments and name their factory in full.
template <class Controller, unsigned long command, unsigned short listTok, unsigned short menuTok>
using CommandT = ControllerCommandFactoryC<Controller, command, 1, listTok, menuTok>;

const CommandT<UtiTransferCodelistCntrlC, CMD_TRANSFER_CODELISTS, COPY_CODELISTS_TOK,
               L_MENU_TRANSFER_CODELISTS_TOK>
    s_codelists;
const CommandT<UtiTransferConfigSetsCntrlC, CMD_TRANSFER_CONFIG_SETS, COPY_CONFIG_SETS_TOK,
               L_MENU_TRANSFER_CONFIG_SETS_TOK>
    s_configSets;
const CommandT<UtiTransferCoordSystemsCntrlC, CMD_TRANSFER_COORDINATE_SYSTEMS, COPY_COORD_SYSTEMS_TOK,
               L_MENU_TRANSFER_COORD_SYS_TOK>
    s_systems;
const CommandT<UtiTransferGeoidFldFileCntrlC, CMD_TRANSFER_GEOID_FILES, COPY_GEOID_MODELS_TOK,
               L_MENU_TRANSFER_GEOID_FLD_FILE_TOK>
    s_geoids;
const CommandT<UtiTransferCSCSFldFileCntrlC, CMD_TRANSFER_CSCS_FILES, COPY_CSCS_MODELS_TOK,
               L_MENU_TRANSFER_CSCS_FLD_FILE_TOK>
    s_cscs;
const CommandT<UtiTransferFormatFileCntrlC, CMD_TRANSFER_FORMAT_FILES, COPY_FORMAT_FILES_TOK,
               L_MENU_TRANSFER_FORMAT_FILE_TOK>
    s_formats;
const ControllerCommandFactoryC<UtiTransferJobFileCntrlC, CMD_TRANSFER_JOBS, 0, COPY_JOBS_TOK,
                                L_MENU_TRANSFER_ANY_FILE_TOK, 0, UtiTransferJobFileExecTesterC>
    s_jobs;
const CommandT<UtiTransferSystemRamCntrlC, CMD_TRANSFER_SYSTEM_RAM, COPY_SETTINGS_TOK,
               L_MENU_TRANSFER_SYSTEM_RAM_TOK>
    s_settings;
const ApplicationCommandFactoryC<UtiTransferAntennaAppC, CMD_TRANSFER_ANTENNAS, 0, COPY_ANTENNAS_TOK,
                                 L_MENU_TRANSFER_ANTENNA_REC_TOK>
    s_antennas;
const CommandT<UtiTransferGsmStnFileCntrlC, CMD_TRANSFER_GSM_STATIONS, COPY_STATIONS_TOK,
               L_MENU_TRANSFER_MODEM_GSM_STNS_TOK>
    s_stations;
const CommandT<UtiTransferPZ90TrafoCntrlC, CMD_TRANSFER_PZ90, L_PZ90_TRANSFORMATION_TOK,
               L_PZ90_TRANSFORMATION_TOK>
    s_pz90;
const CommandT<UtilTransferIntRadioConfigCntrlC, CMD_TRANSFER_RADIO_CONFIG, RADIO_CONFIGS_TOK,
               RADIO_CONFIGS_TOK>
    s_radio;
const CommandT<UtiTransferHostFileCntrlC, CMD_TRANSFER_HOSTS, L_MENU_TRANSFER_IP_HOSTS_TOK,
               L_MENU_TRANSFER_IP_HOSTS_TOK>
    s_hosts;

// The card needs a slot for it, and jobs cannot use the system memory. A device that passes these
// rules must also be available at this moment, so the answer can change when a card is inserted or
// removed.
bool IsUsable(int device, ModelT::FWK_TransferObjectTypeT type)
{
    const bool isMeant = device == MEM_CARD     ? CCF::SensorTypePropertiesC().hasExternalCFCard()
                         : device == MEM_SYSTEM ? type != ModelT::TO_JobFile
                                                : true;
    return isMeant && MemDeviceControllerC().isAvailable(device);
}

float FreeOn(int device)
{
    // The count has 64 bits because a card can have more than 4 GB free, which 32 bits cannot
    // hold.
    std::uint64_t bytes = 0;
    MemDeviceControllerC().getAvailableSpace64(device, bytes);
    return static_cast<float>(bytes) / BYTES_IN_KB;
}

/** Waits until the device is there, as the user may insert the card. False when they give up. */
bool WaitFor(int device)
{
    // The device is looked for again after each RETRY, so a card inserted while the message is up
    // is found. Another answer gives up.
    while (!MemDeviceControllerC().isAvailable(device))
        if (ShowMessage(MsgDefC(MSG_NO_MEMORY_DEVICE)) != MessageDialogC::MR_RETRY)
            return false;
    return true;
}

/** Files that were named on a PC may hold several objects of one name. */
StringC ShownName(const CDT::TransferFileElementC& element, const std::vector<CDT::TransferFileElementC>& all)
{
    // If a.dat and b.dat both hold ROADS, they are shown as "ROADS (a.dat)" and "ROADS (b.dat)"; a
    // single one is just ROADS. OnF1Pressed finds the chosen file by this same text, so the list
    // and the search must both use this function.
    if (std::ranges::count(all, element.objectName, &CDT::TransferFileElementC::objectName) == 1)
        return element.objectName;
    return element.objectName + L" (" + StringC(element.fileName) + L")";
}

}  // namespace

// Model: the record numbers devices from 1

void UtiTransferModelC::LoadConfig()
{
    // This default stands when there is no usable record: the card if there is a slot, otherwise
    // the internal memory for jobs and the system memory for other kinds.
    SetFromDevice(CCF::SensorTypePropertiesC().hasExternalCFCard() ? MEM_CARD
                  : GetObjType() == TO_JobFile                     ? MEM_INTERNAL
                                                                   : MEM_SYSTEM);
    const unsigned long number = KindOf(GetObjType()).record;
    CPI::ConfigSetArchiveC record(0, number);
    long device = 0;
    StringC name;
    // A number of 0 means that the kind has no record, and then nothing is read. The device is
    // stored one higher than its id, so a stored 3 means device 2 and a stored 0 is refused. The
    // name is taken over only together with its device; if that cannot be used now, both are
    // dropped.
    if (number && ReadRecord(record, RECORD_VERSION, device, name) && device > 0 &&
        IsUsable(static_cast<int>(device) - 1, GetObjType())) {
        SetFromDevice(static_cast<int>(device) - 1);
        SetObjName(name);
    }
}

void UtiTransferModelC::SaveConfig() const
{
    const unsigned long number = KindOf(GetObjType()).record;
    if (!number)
        return;
    // A second model loads what is stored so far, or the default, so that MemoryToRemember can
    // weigh the present source against it. This has to happen before the record is written.
    const UTL::RefPtrC<UtiTransferModelC> stored(new UtiTransferModelC(GetObjType()));
    stored->LoadConfig();
    CPI::ConfigSetArchiveC record(0, number);
    const long device = MemoryToRemember(GetFromDevice(), stored->GetFromDevice()) + 1;
    UTL_CHECK(WriteRecord(record, RECORD_VERSION, device, GetObjName()));
}

// Page

UtiTransferDialogC::UtiTransferDialogC(ModelT* model)
    : m_spModel(model), m_poFrom(AddChoice(FROM_DEVICE_TOK, &UtiTransferDialogC::OnFromDeviceChanged)),
      m_poTo(AddChoice(COPY_TO_DEVICE_TOK, &UtiTransferDialogC::OnChoiceChanged))
{
    SetCaptionTok(TOOLS_CAPTION_TOK);
    SetTitleTok(KindOf(model->GetObjType()).title);
    SetHelpTok(TRANSFER_HELP_TOK);
    InsertEmptyLineHalf();
    // The object line is added here and not among the initialisers, so that it comes after the
    // half empty line.
    m_poObject = AddChoice(KindOf(model->GetObjType()).label, &UtiTransferDialogC::OnChoiceChanged);
    m_oObservers.Attach(GUI::AppMgntC::GetAppCloseSubject(), this,
                        &UtiTransferDialogC::OnOtherApplicationClosed);
}

GUI::ComboBoxCtrlC* UtiTransferDialogC::AddChoice(unsigned short label,
                                                  void (UtiTransferDialogC::*changed)(unsigned short,
                                                                                      unsigned long))
{
    auto* const line = NewComboLine(GUI::IC_ComboBox, label);
    AddCtrl(line);
    m_oObservers.Attach(line->GetSubject(), this, changed);
    return line->GetComboBoxInputCtrl();
}

// The source is filled first, because the targets leave it out and the objects are listed from it.
// If the model's source cannot be used now, the first usable device is selected instead.
void UtiTransferDialogC::RefreshControls()
{
    m_poFrom->SetEmpty();
    for (const int device : {MEM_CARD, MEM_INTERNAL, MEM_SYSTEM})
        if (IsUsable(device, m_spModel->GetObjType()))
            m_poFrom->AddItemTok(NameTokOfDevice(device), 0, static_cast<short>(device));
    if (!m_poFrom->SetSelectedId(static_cast<short>(m_spModel->GetFromDevice())))
        m_poFrom->SetSelectedIndex(0);
    FillTargets();
    FillObjects();
    StandardDialogC::RefreshControls();
}

void UtiTransferDialogC::FillTargets()
{
    // Suppose the model has the card as source and the internal memory as target, and the user now
    // selects the internal memory as source. The target equals the new source, so the model's
    // former source, the card, becomes the target. This works only while the model still holds the
    // former source.
    int chosen = m_spModel->GetToDevice();
    // When the former target becomes the source, the former source becomes the target: the user copies back.
    if (chosen == m_poFrom->GetSelectedId())
        chosen = m_spModel->GetFromDevice();
    // When the user has only looked at another page, the target that was shown stays.
    if (chosen == m_poFrom->GetSelectedId())
        chosen = m_poTo->GetSelectedId();
    // The shown target had to be read before this line, as emptying the box loses its selection.
    m_poTo->SetEmpty();
    for (const int device : {MEM_CARD, MEM_INTERNAL, MEM_SYSTEM})
        if (device != m_poFrom->GetSelectedId() && IsUsable(device, m_spModel->GetObjType()))
            m_poTo->AddItemTok(NameTokOfDevice(device), 0, static_cast<short>(device));
    if (!m_poTo->SetSelectedId(static_cast<short>(chosen)))
        m_poTo->SetSelectedIndex(0);
}

void UtiTransferDialogC::FillObjects()
{
    const StringC chosen = m_spModel->GetObjName();
    m_poObject->SetEmpty();
    m_poObject->SetSortMode(GUI::ComboBoxCtrlC::SM_ByText);
    const auto found = KindOf(m_spModel->GetObjType()).list(m_poFrom->GetSelectedId());
    for (const auto& element : found)
        m_poObject->AddItemStr(ShownName(element, found));
    // The placeholder keeps the box from being empty. It stands for no file, so F1 finds nothing
    // to copy then.
    if (m_poObject->GetItemCount() == 0)
        m_poObject->AddItemTok(NONE_ON_DEVICE_TOK, 0);
    // A name that this device does not have gives way to the first line. The model keeps the
    // wanted name until the choices are next written back.
    if (!m_poObject->SetSelectedStr(chosen))
        m_poObject->SetSelectedIndex(0);
}

void UtiTransferDialogC::OnFromDeviceChanged(unsigned short code, unsigned long)
{
    if (code != GUI::BaseCtrlC::NTF_SELECTION_CHANGED)
        return;
    // The model is changed last, because FillTargets takes the former source from it.
    FillTargets();
    FillObjects();
    // Only the source is remembered: the object shown may stand in for one that this memory does not have.
    m_spModel->SetFromDevice(m_poFrom->GetSelectedId());
}

void UtiTransferDialogC::OnChoiceChanged(unsigned short code, unsigned long)
{
    if (code == GUI::BaseCtrlC::NTF_SELECTION_CHANGED)
        UpdateData();
}

// Takes over all three choices at once. Find calls it too, so the keys act on what the page shows
// even if no change was ever reported.
void UtiTransferDialogC::UpdateData()
{
    m_spModel->SetFromDevice(m_poFrom->GetSelectedId());
    m_spModel->SetToDevice(m_poTo->GetSelectedId());
    m_spModel->SetObjName(m_poObject->GetSelectedStr());
}

// Controller

UtiTransferControllerC::UtiTransferControllerC(ModelT::FWK_TransferObjectTypeT type)
{
    auto* const model = new ModelT(type);
    // The record is loaded before the dialog exists, so the page can show the remembered source
    // and name from the start.
    model->LoadConfig();
    SetModel(model);
    SetFunctionKey(KEY_F1, CONT_TOK);
    if (KindOf(type).hasMany)
        SetFunctionKey(KEY_F3, BOX_ALL_TOK);
    SetFunctionKey(KEY_SHIFT_F6, QUIT_TOK);
    AddDialog(0, new UtiTransferDialogC(model), true);
}

UtiTransferControllerC::ElementsT UtiTransferControllerC::Find()
{
    GetActiveDialog()->UpdateData();
    const TransferKindT& kind = KindOf(Model().GetObjType());
    const int from = Model().GetFromDevice();
    const int to = Model().GetToDevice();
    // Without a target the card is waited for, as that is the device the user can still insert.
    if (!WaitFor(from) || !WaitFor(to == NO_DEVICE ? MEM_CARD : to))
        return {};
    // Even when the card has arrived, nothing is copied yet: the user first sees the new choices
    // and presses the key again.
    if (to == NO_DEVICE) {
        // The card that was put in can be chosen now.
        GetActiveDialog()->RefreshControls();
        return {};
    }
    // The source is listed again at each key press, since the memory may have changed since the
    // page was filled.
    const ElementsT found = kind.list(from);
    const StringC one(0, kind.one);
    if (found.empty() && from == MEM_SYSTEM)
        ShowMessage(MsgDefC(MSG_NOTHING_IN_SYSTEM, 0, one));
    else if (found.empty())
        ShowMessage(MsgDefC(MSG_NOTHING_ON_CARD, 0, one, one, StringC(kind.folder)));
    return found;
}

void UtiTransferControllerC::OnF1Pressed()
{
    const ElementsT found = Find();
    // The model holds the text of the selected line, which may include a file name, so it is
    // compared with the shown name and not with objectName. The iterator points into found, which
    // must therefore live until the copy is done.
    const auto chosen = std::ranges::find_if(
        found, [&](const auto& element) { return ShownName(element, found) == Model().GetObjName(); });
    // An empty list ends here as well, be it from a missing device or from a source without
    // objects.
    if (chosen == found.end()) {
        // The card was changed since its objects were listed.
        GetActiveDialog()->RefreshControls();
        return;
    }
    // Settings are confirmed before they are copied, with a different question for each direction.
    if (Model().GetObjType() == ModelT::TO_SystemRam) {
        const unsigned long question =
            Model().GetToDevice() == MEM_SYSTEM ? MSG_TRANSFER_SYSTEM_IN : MSG_TRANSFER_SYSTEM_OUT;
        if (ShowMessage(MsgDefC(question)) != MessageDialogC::MR_YES)
            return;
    }
    GUI::LongWorkC work;
    // The result of Transfer counts as 0 or 1. With 0 Finish does nothing, and the page stays open
    // for another try.
    Finish(Transfer(*chosen, work), 1);
}

void UtiTransferControllerC::OnF3Pressed()
{
    const ElementsT found = Find();
    // The space is checked for all files together before the first is copied, so that the run does
    // not start when the whole cannot fit.
    if (found.empty() || !HasSpace(found))
        return;
    GUI::LongWorkC work;
    size_t done = 0;
    for (size_t next = 0; next < found.size(); ++next) {
        // With four files the shares are 0, 0.25, 0.5 and 0.75. A cancel takes effect between
        // files, and those already copied stay.
        if (!work.GoOn(static_cast<double>(next) / static_cast<double>(found.size())))
            break;
        // A file that fails or that the user declines to replace adds 0, and the run goes on with
        // the next one.
        done += Transfer(found[next], work);
    }
    work.Pause();
    Finish(done, found.size());
}

bool UtiTransferControllerC::HasSpace(const ElementsT& elements) const
{
    float needed = 0;
    // Each file counts with its full size, also one that would replace a file on the target, so
    // the need may be put too high.
    for (const CDT::TransferFileElementC& element : elements)
        needed += static_cast<float>(element.size) / BYTES_IN_KB;
    const int to = Model().GetToDevice();
    if (needed <= FreeOn(to))
        return true;
    const StringC many(0, KindOf(Model().GetObjType()).many);
    ShowMessage(MsgDefC(MSG_NO_SPACE_ALL, 0, NameOfDeviceInSentence(to), many, many, needed,
                        NameOfDeviceInSentence(to), FreeOn(to), many));
    return false;
}

bool UtiTransferControllerC::Transfer(const CDT::TransferFileElementC& element, GUI::LongWorkC& work)
{
    const TransferKindT& kind = KindOf(Model().GetObjType());
    const int to = Model().GetToDevice();
    const StringC one(0, kind.one);
    // The first try does not allow replacing, so a file that is already there comes back as
    // RC_TRANSFER_EXISTS and the user can be asked.
    long result = kind.copy(element, to, false);
    if (result != RC_OK)
        work.Pause();
    if (result == CPI::RCE::RC_TRANSFER_EXISTS) {
        // The file on the target may hold an object of another name: the user is asked about that one, as it
        // would be lost.
        StringC name = element.objectName;
        const ElementsT there = kind.list(to);
        const auto inFile = std::ranges::find(there, element.fileName, &CDT::TransferFileElementC::fileName);
        // If the source file holds A and the file of that name on the target holds B, the question
        // names B. If the target has an object A in some file, the question keeps A.
        if (std::ranges::find(there, name, &CDT::TransferFileElementC::objectName) == there.end() &&
            inFile != there.end())
            name = inFile->objectName;
        MsgDefC question(MSG_REPLACE, 0, one, name, NameOfDeviceInSentence(to), one);
        if (ShowMessage(question) != MessageDialogC::MR_YES)
            return false;
        // This has to be found out before the copy, while the job on the target still exists.
        // Other kinds give an empty text and so get no second question.
        const StringC lost =
            Model().GetObjType() == ModelT::TO_JobFile ? PointLostBy(element, to) : StringC();
        question.SetMsgText(
            StringC().Format(StringC(0, REPLACE_NEWER_JOB_TOK), name, NameOfDeviceInSentence(to), lost));
        // Asked by itself: the first YES may be a habit.
        if (!lost.IsEmpty() && ShowMessage(question) != MessageDialogC::MR_YES)
            return false;
        result = kind.copy(element, to, true);
    }
    // One incomplete copy is enough to mark the whole run, and later complete ones do not clear
    // the mark. Finish reads it for the report.
    m_bInPart |= result == COPIED_REST;
    // A partial copy counts as done. An abort does not, but it gets no message either, unlike the
    // failures below.
    if (result == RC_OK || result == COPIED_REST || result == CPI::RCE::RC_ABORT)
        return result != CPI::RCE::RC_ABORT;
    if (result == CPI::RCE::RC_TRANSFER_NO_SPACE)
        ShowMessage(MsgDefC(MSG_NO_SPACE_ONE, 0, NameOfDeviceInSentence(to), one, one,
                            static_cast<float>(element.size) / BYTES_IN_KB, NameOfDeviceInSentence(to),
                            FreeOn(to)));
    else if (result == CPI::RCE::RC_CONFIG_REFUSED)
        ShowMessage(MsgDefC(MSG_CONFIG_SET_REFUSED, 0, element.objectName));
    else
        ShowNotWritten(MsgDefC(MSG_TRANSFER_FAILED, 0, one, element.objectName, one), to);
    return false;
}

void UtiTransferControllerC::Finish(size_t done, size_t wanted)
{
    if (done == 0)
        return;
    // The choice is saved only after something was copied, so just looking at the page leaves the
    // record as it was.
    Model().SaveConfig();
    StringC report(0, COPIED_TOK);
    // With 3 of 5 files copied the report gives both numbers; with all of them it keeps the plain
    // text.
    if (done != wanted)
        report.Format(StringC(0, COPIED_IN_PART_TOK), done, wanted);
    if (Model().GetObjType() == ModelT::TO_ConfigSets && Model().GetFromDevice() == MEM_SYSTEM)
        report += StringC(L" ") + StringC(0, PASSWORDS_STAY_TOK);
    if (m_bInPart)
        report += StringC(L" ") + StringC(0, COPY_NOT_COMPLETE_TOK);
    GUI::DesktopC::Instance()->MessageShow(report, m_bInPart ? 10 : 4);
    Close(EC_KEY_CONT);
}

}  // namespace FWK
