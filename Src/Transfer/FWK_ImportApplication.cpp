#include "Transfer/FWK_ImportApplication.h"

#include "AddOnMenu.h"
#include "CoordSystems/FWK_CrdSysManagement.h"
#include "Framework/FWK_ApplicationCommand.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_MemorySpace.h"
#include "Framework/FWK_Messages.h"
#include "Jobs/FWK_JobComboBox.h"
#include "Jobs/FWK_JobManagement.h"
#include "Jobs/FWK_SetupInForce.h"
#include "Programs/FWK_JobOutput.h"
#include "Tools/FWK_FileViewer.h"
#include "Transfer/FWK_DefineImport.h"
#include "Transfer/FWK_ImportToJob.h"

#include "BSS_Files.h"
#include "CPI_Properties.h"
#include "GUI_Edit.h"
#include "Tokens/Transfer.h"
#include "UTL_Files.h"
#include "UTL_Log.h"
#include "UTL_TextFile.h"

#include <algorithm>
#include <cmath>

namespace FWK {

using GUI::MessageDialogC;
using ImportToJobFun::ImportDataFromFileToJobC;

namespace {

constexpr long DLG_IMPORT = 0, DLG_HEIGHTS = 2;
constexpr long CTL_DEFINITION = 1;

constexpr AddOnRangeT ADD_ONS = {14000, 14049};
constexpr short HEADER_LINES = 10;

const FunctionCommandFactoryC<StartImport, CMD_IMPORT, IMPORT_LIST_TOK, IMPORT_MENU_TOK, 0,
                              ImpJobExecuteTesterC>
    s_import;
const ControllerCommandFactoryC<ImportToJobControllerC, CMD_IMPORT_JOB, 1, IMPORT_POINTS_LIST_TOK,
                                IMPORT_POINTS_MENU_TOK, 0, ImpJobExecuteTesterC>
    s_importPoints;

/** Whether the place lies far from the work in the job, and would lie near it with easting and northing
 * exchanged. False when the job has no grid, or nothing says where the work is. */
bool MayBeExchanged(const ImportToJobFun::ImportedPointT& point)
{
    // In the grids of small countries both numbers are of one size: there a right place far from the office
    // may lie nearer to it when exchanged.
    constexpr double FAR_AWAY = 100'000, CLEARLY_NEARER = 20;
    const SDI::PositionC work = PlaceOfSetup(PlaceOfWork(MeasJob()));
    if (work.GetCRS().GetSystemKind() != SDI::CoordinateReferenceSystemC::SYSTEM_GRID)
        return false;
    const auto distance = [&work](double easting, double northing) {
        return std::hypot(easting - work.GetOrd2(), northing - work.GetOrd1());
    };
    const double asRead = distance(*point.easting, *point.northing);
    return asRead > FAR_AWAY && distance(*point.northing, *point.easting) * CLEARLY_NEARER < asRead;
}

/** The first place in the file as it was read, and a blank. No heading has to say which field is the easting:
 * whoever knows the point sees here when easting and northing are exchanged, or the height is elsewhere. */
StringC FirstPlace(const ImportToJobModelC& model)
{
    constexpr double LARGEST = 1e10;
    constexpr int CHARACTERS = 16;
    const auto reader = ImportToJobFun::DataFileReaderBaseC::Create(model);
    if (!reader->openDataFile(model.GetDataFilePath()))
        return {};
    const auto text = [](double metres) {
        return GUI::EditDistanceCtrlC::Value2String(metres, LARGEST, CHARACTERS);
    };
    while (const auto point = reader->getNextPoint())
        if (point->IsUsable() && point->HasPlace())
            return StringC().Format(StringC(0, point->height ? READ_AS_TOK : READ_WITHOUT_HEIGHT_TOK),
                                    point->pointId, text(*point->easting), text(*point->northing),
                                    text(point->height.value_or(0))) +
                   L" " + (MayBeExchanged(*point) ? StringC(0, MAY_BE_EXCHANGED_TOK) + L" " : StringC());
    return {};
}

/** Names what stands behind the last field that is read, and a blank: as delivered no field is that of the
 * code, and nothing is read behind it. Decimal numbers there are qualities. */
StringC UnreadField(const ImportToJobModelC& model)
{
    constexpr int LAST_FIELD = 10;
    const int field = 1 + std::max({model.GetPtIdPos(), model.GetEastingPos(), model.GetNorthingPos(),
                                    model.GetHeightPos(), model.GetCodePos()});
    if (model.GetDataFileType() != IDT_ASCII || field > LAST_FIELD)
        return {};
    const UTL::RefPtrC<ImportToJobModelC> withCode(new ImportToJobModelC(model));
    withCode->SetCodePos(static_cast<unsigned char>(field));
    const auto reader = ImportToJobFun::DataFileReaderBaseC::Create(*withCode);
    if (!reader->openDataFile(model.GetDataFilePath()))
        return {};
    while (const auto point = reader->getNextPoint()) {
        const std::wstring& text = point->code.Str();
        const bool isDecimal =
            text.find_first_of(L".,") != text.npos && text.find_first_not_of(L"+-.,0123456789") == text.npos;
        if (point->IsUsable() && !text.empty() && !isDecimal)
            return StringC().Format(StringC(0, model.GetCodePos() ? FIELD_LEFT_OUT_TOK : FIELD_NOT_READ_TOK),
                                    field, point->code) +
                   L" ";
    }
    return {};
}

/** Names the first text where a height should stand, and a blank: in lists without heights it may be the
 * code, and would be lost in silence. */
StringC TextForHeight(const ImportToJobModelC& model)
{
    constexpr std::wstring_view NO_HEIGHT[] = {L"NA", L"N/A", L"NAN", L"NONE", L"NULL"};
    const int field = model.GetHeightPos();
    if (model.GetDataFileType() != IDT_ASCII || !field || field == model.GetCodePos())
        return {};
    const UTL::RefPtrC<ImportToJobModelC> asCode(new ImportToJobModelC(model));
    asCode->SetCodePos(model.GetHeightPos());
    const auto reader = ImportToJobFun::DataFileReaderBaseC::Create(*asCode);
    if (!reader->openDataFile(model.GetDataFilePath()))
        return {};
    while (const auto point = reader->getNextPoint()) {
        StringC text = point->code;
        text.ToUpper();
        if (point->IsUsable() && text.Str().find_first_not_of(L" +-.,*?/0123456789") != std::wstring::npos &&
            std::ranges::find(NO_HEIGHT, text.Str()) == std::end(NO_HEIGHT))
            return StringC().Format(StringC(0, NO_HEIGHT_IN_FIELD_TOK), field, point->code) + L" ";
    }
    return {};
}

/** Names the first point whose id or code may have other letters, and a blank: without UTF-8, an È of Western
 * Europe is the same byte as a Č of Central Europe. */
StringC UnsureLetters(const ImportToJobModelC& model)
{
    constexpr wchar_t UNSURE[] = L"ŒŤŹœťŸ¡£¥ª¯³¹º¼¾¿ÀÃÅÆÈÊÌÏÐÑÒÕØÙÛÞàãåæèêìïðñòõøùûþÿ";
    const auto reader = ImportToJobFun::DataFileReaderBaseC::Create(model);
    if (!reader->openDataFile(model.GetDataFilePath()))
        return {};
    const auto isUnsure = [&](const ImportToJobFun::ImportedPointT& point) {
        return point.IsUsable() &&
               (point.pointId + point.code).Str().find_first_of(UNSURE) != std::wstring::npos;
    };
    auto point = reader->getNextPoint();
    while (point && !isUnsure(*point))
        point = reader->getNextPoint();
    const auto file = UTL::OpenTextFile(UTL::HostPath(model.GetDataFilePath()));
    for (std::string line; point && file && std::getline(*file, line);)
        if (StringC(line).ToNarrow() != line)
            return StringC().Format(StringC(0, LETTERS_UNSURE_TOK), point->pointId) + L" ";
    return {};
}

/** The next measured points go into the job of the import. */
bool IsTargetInUse(const ImportToJobModelC& model)
{
    ODM::DbDatabaseInfoC target;
    target.SetDatabaseName(model.GetDbFileName().ToNarrow());
    return MeasJob() && JobManagementControllerC::IsInUse(JM_Measurement, target, model.GetToJobDevice());
}

/** The first line that the user may miss, as "10 (S109)"; empty when only headings and remarks were skipped.
 */
StringC SkippedLine(const ImportToJobModelC& model)
{
    const auto reader = ImportToJobFun::DataFileReaderBaseC::Create(model);
    if (!reader->openDataFile(model.GetDataFilePath()))
        return {};
    StringC first;
    bool isBelowHeading = false;
    while (const auto point = reader->getNextPoint()) {
        isBelowHeading |= point->IsUsable();
        const bool saysSomething = !point->pointId.IsEmpty() || point->HasPlace();
        const bool isFirst = first.IsEmpty() && isBelowHeading && !point->IsUsable() && saysSomething;
        if (isFirst || point->NeedsDecimalPoint())
            first = StringC().Format(point->pointId.IsEmpty() ? L"%d" : L"%d (%s)", int(reader->GetLine()),
                                     point->pointId);
        // This one surely is a point. Others may be remarks, and it may stand where headings do.
        if (point->NeedsDecimalPoint())
            break;
    }
    return first;
}

}  // namespace

// Page

ImportToJobDlgC::ImportToJobDlgC(ImportToJobModelC* model) : m_poModel(model)
{
    SetCaptionTok(IMPORT_CAPTION_TOK);
    SetTitleTok(IMPORT_POINTS_TITLE_TOK);
    SetHelpTok(IMPORT_HELP_TOK);

    const BSS::HAL::MemDeviceControllerC devices;
    if (devices.isAvailable(BSS::HAL::MEM_INTERNAL)) {
        auto* device = AddLine(new GUI::ComboLineCtrlC(GUI::IC_ComboBox), FROM_DEVICE_TOK);
        m_poFromDevice = device->GetComboBoxInputCtrl();
        if (devices.isAvailable(BSS::HAL::MEM_CARD))
            m_poFromDevice->AddItemTok(NameTokOfDevice(BSS::HAL::MEM_CARD), 0, DEV_PCCard);
        else
            device->SetCtrlState(GUI::BaseCtrlC::CS_FocusUnable);
        m_poFromDevice->AddItemTok(NameTokOfDevice(BSS::HAL::MEM_INTERNAL), 0, DEV_IntMemory);
        m_oObservers.Attach(device->GetSubject(), this, &ImportToJobDlgC::OnFromDeviceChanged);
    }
    auto* type = AddLine(new GUI::ComboLineCtrlC(GUI::IC_ComboBox), FILE_TYPE_TOK);
    m_poType = type->GetComboBoxInputCtrl();
    m_poType->AddItemTok(TEXT_FILE_TOK, 0, IDT_ASCII);
    m_poType->AddItemTok(RSF_FILE_TOK, 0, IDT_RSF);
    m_oObservers.Attach(type->GetSubject(), this, &ImportToJobDlgC::OnFileTypeChanged);
    InsertEmptyLineHalf();

    auto* file = new DataFilesComboLineCtrlC;
    AddLine(file, FROM_FILE_TOK);
    m_poFile = static_cast<DataFilesComboBoxCtrlC*>(file->GetFileComboBox());
    m_poJob = AddLine(new JobComboLineC, TO_JOB_TOK);
    InsertEmptyLineHalf();

    m_poHeader = AddLine(new GUI::ComboLineCtrlC(GUI::IC_ComboBox), HEADER_LINES_TOK);
    m_poHeader->GetComboBoxInputCtrl()->AddItemTok(NO_FIELD_TOK, 0, 0);
    for (short lines = 1; lines <= HEADER_LINES; ++lines)
        m_poHeader->GetComboBoxInputCtrl()->AddItemStr(StringC().Format("%d", lines), lines);
}

GUI::ComboLineCtrlC* ImportToJobDlgC::AddLine(GUI::ComboLineCtrlC* line, unsigned short label)
{
    line->GetTextCtrl()->SetTextTok(label);
    AddCtrl(line);
    return line;
}

void ImportToJobDlgC::RefreshControls()
{
    if (m_poFromDevice && !m_poFromDevice->SetSelectedId(m_poModel->GetFromDevice())) {
        m_poFromDevice->SetSelectedIndex(0);
        m_poModel->SetFromDevice(DeviceT(m_poFromDevice->GetSelectedId()));
    }
    m_poType->SetSelectedId(m_poModel->GetDataFileType());
    m_poHeader->GetComboBoxInputCtrl()->SetSelectedId(m_poModel->GetHeaderLineNr());
    ShowFiles();
    StandardDialogC::RefreshControls();
}

void ImportToJobDlgC::ShowFiles()
{
    m_poFile->GetFileModel().SetCurrentFileName(m_poModel->GetDataFileName());
    m_poFile->Show(m_poModel->GetFromDevice(), m_poModel->GetDataFileType());
    m_poHeader->SetInvisible(m_poModel->GetDataFileType() == IDT_RSF);
}

void ImportToJobDlgC::UpdateData()
{
    if (m_poFromDevice)
        m_poModel->SetFromDevice(DeviceT(m_poFromDevice->GetSelectedId()));
    m_poModel->SetDataFileType(ImportDataT(m_poType->GetSelectedId()));
    m_poModel->SetDataFileName(m_poFile->GetFileModel().GetCurrentFileName());
    m_poModel->SetHeaderLineNr(
        static_cast<unsigned char>(m_poHeader->GetComboBoxInputCtrl()->GetSelectedId()));
    auto* job = static_cast<JobComboBoxC*>(m_poJob->GetComboBoxDynInputCtrl());
    if (const ODM::DbDatabaseInfoC* info = job->GetSelectedDbInfo()) {
        m_poModel->SetDbFileName(info->GetDatabaseName());
        m_poModel->SetToJobName(info->GetJobName());
        m_poModel->SetToJobDevice(job->GetSelectedDevice());
    }
}

bool ImportToJobDlgC::HasFile()
{
    UpdateData();
    const bool hasFile = !m_poModel->GetDataFileName().IsEmpty();
    if (!hasFile)
        m_poFile->TellNoFile(MSG_NO_IMPORT_FILE);
    return hasFile;
}

void ImportToJobDlgC::OnFromDeviceChanged(unsigned short code, unsigned long)
{
    if (code != GUI::BaseCtrlC::NTF_SELECTION_CHANGED)
        return;
    m_poModel->SetFromDevice(DeviceT(m_poFromDevice->GetSelectedId()));
    ShowFiles();
}

void ImportToJobDlgC::OnFileTypeChanged(unsigned short code, unsigned long)
{
    if (code != GUI::BaseCtrlC::NTF_SELECTION_CHANGED)
        return;
    m_poModel->SetDataFileName(m_poFile->GetFileModel().GetCurrentFileName());
    m_poModel->SetDataFileType(ImportDataT(m_poType->GetSelectedId()));
    ShowFiles();
}

// Controller

ImportToJobControllerC::ImportToJobControllerC()
{
    SetModel(new ImportToJobModelC);
    SetFunctionKey(KEY_F1, CONT_TOK);
    SetFunctionKey(KEY_F2, DEFINE_IMPORT_TOK);
    if (!CPI::HasProperty(CPI::PROP_REDUCED_GNSS))
        SetFunctionKey(KEY_F3, VIEW_FILE_TOK);
    SetFunctionKey(KEY_SHIFT_F2, HEIGHTS_KEY_TOK);
    SetFunctionKey(KEY_SHIFT_F6, QUIT_TOK);
    m_poDialog = new ImportToJobDlgC(&Model());
    AddDialog(DLG_IMPORT, m_poDialog, true);
}

/** Control points stay where they are. Whoever visits the points of an old list wants to find them where he
 * has measured them. False when he goes back. */
static bool AskWhetherExact(ImportToJobModelC& model)
{
    model.SetEstimated(false);
    if (model.GetDataFileType() != IDT_ASCII)
        return true;
    const auto answer =
        ShowMessage(MsgDefC(MessageDialogC::MT_QUESTION, 0, StringC(0, PLACES_EXACT_TOK),
                            MessageDialogC::MR_YES | MessageDialogC::MR_NO | MessageDialogC::MR_BACK));
    model.SetEstimated(answer == MessageDialogC::MR_NO);
    return answer != MessageDialogC::MR_BACK;
}

void ImportToJobControllerC::OnF1Pressed()
{
    if (!m_poDialog->HasFile())
        return;
    if (!AskWhetherExact(Model()))
        return;
    unsigned long imported = 0;
    unsigned long skipped = 0;
    StringC reason;
    bool hasHeights = false;
    const bool wasInUse = IsTargetInUse(Model());
    const auto result = ImportToJobFun::ImportDataFileToJob(Model(), imported, skipped, &reason, &hasHeights);
    // Settings for heights and eastings change the coordinates, and may have been made for an earlier file:
    // so the user is told of them. No file says whether its heights are orthometric or ellipsoidal; taken for
    // the other kind they are wrong by tens of metres.
    StringC choices;
    if (!wasInUse && IsTargetInUse(Model()))
        choices = StringC().Format(StringC(0, MEASURED_INTO_TOK), Model().GetToJobName()) + L" ";
    const auto tell = [&choices](unsigned short label, const StringC& choice) {
        choices += StringC(0, label) + L": " + choice + L". ";
    };
    if (imported && hasHeights)
        tell(IMPORT_HEIGHTS_AS_TOK, {0, Model().GetHeightType() ? ELLIPSOIDAL_TOK : ORTHOMETRIC_TOK});
    if (imported && Model().GetEastingImport())
        tell(EASTING_TOK, {0, EASTING_NEGATED_TOK});
    // Wrongly swapped, the points of a small local grid come in mirrored.
    const bool isText = Model().GetDataFileType() == IDT_ASCII;
    if (imported && !isText && Model().GetSwitchWi())
        tell(SWITCH_WORDS_TOK, {0, YES_CHOICE_TOK});
    if (imported && isText)
        choices += FootOfFiles();
    if (imported && isText && Model().GetNorthingPos() && Model().GetNorthingPos() < Model().GetEastingPos())
        tell(EASTING_FIELD_TOK, StringC().Format("%d", int(Model().GetEastingPos())));
    if (result == ImportDataFromFileToJobC::RES_Cancelled) {
        m_poDialog->ShowMsgStr(choices + StringC().Format(StringC(0, IMPORT_STOPPED_TOK), imported));
        return;
    }
    UTL_CHECK(Model().StoreConfig());
    MsgDefC report = result == ImportDataFromFileToJobC::RES_Failed
                         ? MsgDefC(MSG_IMPORT_FAILED, 0, imported)
                         : MsgDefC(MSG_POINTS_IMPORTED, 0, imported, skipped);
    const bool mayLackPoints = result == ImportDataFromFileToJobC::RES_Done && imported && skipped;
    if (const StringC line = mayLackPoints ? SkippedLine(Model()) : StringC(); !line.IsEmpty())
        report.SetMsgText(StringC().Format(StringC(0, IMPORTED_WITHOUT_LINE_TOK), imported, skipped, line));
    if (!reason.IsEmpty())
        reason += L" ";
    if (imported)
        choices +=
            UnsureLetters(Model()) + FirstPlace(Model()) + TextForHeight(Model()) + UnreadField(Model());
    report.SetMsgText(reason + choices + report.GetMsgText());
    if (ShowMessage(report) == MessageDialogC::MR_NO)
        Close(EC_KEY_CONT);
}

void ImportToJobControllerC::OnF2Pressed()
{
    GetActiveDialog()->UpdateData();
    AddController(CTL_DEFINITION, new DefineDataImportControllerC(&Model()), true);
}

void ImportToJobControllerC::OnF3Pressed()
{
    if (m_poDialog->HasFile())
        ViewFile(DataFilesComboBoxCtrlC::GetPath(Model().GetFromDevice(), Model().GetDataFileType()),
                 Model().GetDataFileName());
}

void ImportToJobControllerC::OnSHF2Pressed()
{
    GetActiveDialog()->UpdateData();
    AddDialog(DLG_HEIGHTS, new DefineHeightTypeDlgC(&Model()), true);
}

void ImportToJobControllerC::OnActiveControllerClosed(long id, long) { DestroyController(id); }

void ImportToJobControllerC::OnActiveDialogClosed(long id, long)
{
    if (id == DLG_HEIGHTS)
        SetActiveDialog(DLG_IMPORT);
}

// Menu

ImportToJobSubMenuDlgC::ImportToJobSubMenuDlgC() : SubMenuC(MENU_STATE_IMPORT)
{
    SetCaptionTok(IMPORT_CAPTION_TOK);
    SetTitleTok(IMPORT_MENU_TITLE_TOK);
    SetHelpTok(EXPORT_IMPORT_MENU_HELP_TOK);
    AddCommand(CMD_IMPORT_JOB);
    for (const unsigned long command : CommandsOf(ADD_ONS))
        AddCommandWhenPossible(command);
}

void StartImport()
{
    if (CommandsOf(ADD_ONS).empty())
        CommandFactoryContainerC::Instance()->ExecuteCommand(CMD_IMPORT_JOB);
    else
        GUI::AppMgntC::SetActiveApp(new ImportToJobSubMenuC);
}

}  // namespace FWK
