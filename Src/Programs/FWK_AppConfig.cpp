/*
 * Keeps the settings of a survey program and lets the user edit them on tabbed pages, one of them
 * for the log file. LoadConfigData fills the model from a versioned archive record, or with
 * defaults if that cannot be read; StoreConfigData writes the values in the order in which they
 * are read. Entries go from the pages into the model when F1 is pressed and the checks are passed.
 * The modified flag then decides whether they are stored and, on closing, whether the stored
 * settings are loaded again.
 */
#include "Programs/FWK_AppConfig.h"

#include "Framework/FWK_Messages.h"
#include "Framework/FWK_SystemState.h"
#include "Jobs/FWK_MemoryDevices.h"
#include "Settings/FWK_Form.h"
#include "Settings/FWK_NewComboLine.h"

#include "Programs/FWK_EditMask.h"
#include "Programs/FWK_JobOutput.h"
#include "Programs/FWK_UtiFormatFiles.h"

#include "CMN_Accessor.h"
#include "CPI_Archive.h"
#include "CPI_Properties.h"
#include "GUI_Application.h"
#include "GUI_Desktop.h"
#include "GUI_MessageDialog.h"
#include "LOD_Apps.h"
#include "ODM/TotalStation.h"
#include "Tokens/Programs.h"
#include "UTL_Files.h"
#include "UTL_Log.h"

namespace FWK {

using CPI::HasProperty;

namespace {

class VersionPageC : public GUI::InfoDialogC {
public:
    VersionPageC() { SetFunctionKey(KEY_F1, CONT_TOK); }
    void OnF1Pressed() override { Close(EC_KEY_CONT); }
};

constexpr long ID_MASK_EDITOR = 1;

/** Null when the loader does not know the application. */
LOD::APP::ApplicationPtrT LoadedApplication(unsigned long number)
{
    // Stays null also when there is no common loader to ask.
    LOD::APP::ApplicationPtrT application;
    if (auto* loader = CMN::CommonSystemAccessorC::getCommonLoader())
        loader->getAppLoadManager()->getApp(number, application);
    return application;
}

SDI::VersionInfoC VersionOf(const LOD::APP::ApplicationC& application)
{
    const auto& version = application.getVersion();
    return SDI::VersionInfoC(version.getMajorCode(), version.getMinorCode());
}

/**
 * The record with the survey page of a program. The programs keep the name of the page; this record also has
 * its number, by which the page is found again when the user has renamed it or the language is another one.
 */
CPI::ConfigSetArchiveC PageRecordOf(const AppConfigModelC& model)
{
    // Moves the page record away from the record of the settings, which uses the configuration key
    // itself: key 3 gives 65539 here. The two ranges stay apart as long as the keys are below
    // 65536.
    constexpr unsigned long BEHIND_OWN_RECORDS = 1 << 16;
    return {model.GetApplicationNumber(), BEHIND_OWN_RECORDS + model.GetConfigKey()};
}

bool StorePage(const AppConfigModelC& model)
{
    const StringC& name = model.GetDisplayMask();
    CPI::ConfigSetArchiveC record = PageRecordOf(model);
    // Name first, then number: FollowPage reads them in this order.
    record << name << long(DisplayMaskDialogC::GetMaskNumber(name));
    return record.Store();
}

void FollowPage(AppConfigModelC& model)
{
    CPI::ConfigSetArchiveC record = PageRecordOf(model);
    StringC name;
    // Keeps this value if the record is missing, and the page of the model then stays as it is.
    long number = -1;
    if (record.Load())
        record >> name >> number;
    // The number counts only if the record speaks of the page the model has now. If the record
    // says "A" and 2, and page 2 is called "B" today, a model with "A" gets "B"; a model with
    // another page keeps it.
    if (number >= 0 && name == model.GetDisplayMask())
        model.SetDisplayMask(DisplayMaskDialogC::GetMaskName(int(number), 0));
}

// Adds a backslash unless the folder already ends with a separator of either kind.
std::string PathOf(const StringC& folder, const StringC& file)
{
    const std::string path = folder.ToNarrow();
    const bool ends = path.ends_with('\\') || path.ends_with('/');
    return path + (ends ? "" : "\\") + file.ToNarrow();
}

}  // namespace

// The model

void AppConfigModelC::SetApplicationNumber(unsigned long application)
{
    m_ulApplication = application;
    const auto loaded = LoadedApplication(application);
    // From here on the loader has the last word: the setters for version, date and serial number
    // do nothing while this is set. For an unknown application they work, so that a program can
    // give its own values.
    m_bVersionFromLoader = !loaded.isNull();
    if (loaded) {
        m_oVersion = VersionOf(*loaded);
        m_dVersionDate = loaded->getReleaseDate();
        // Reads the digits at the beginning: "123-4" gives 123. Without any the number is 0, and
        // the version page leaves out its line.
        m_ulSerialNumber = std::strtoul(loaded->getArticleNb().c_str(), nullptr, 10);
    }
}

// When the application is not known, the result is false and the version of the caller stays
// untouched.
bool AppConfigModelC::ReadAppVersion(unsigned long application, SDI::VersionInfoC& version)
{
    const auto loaded = LoadedApplication(application);
    if (loaded)
        version = VersionOf(*loaded);
    return !loaded.isNull();
}

void AppConfigModelC::SetAppVersion(const SDI::VersionInfoC& version)
{
    if (!m_bVersionFromLoader)
        m_oVersion = version;
}

void AppConfigModelC::SetAppVersionDate(double date)
{
    if (!m_bVersionFromLoader)
        m_dVersionDate = date;
}

void AppConfigModelC::SetAppSerialNo(unsigned long number)
{
    if (!m_bVersionFromLoader)
        m_ulSerialNumber = number;
}

// With PROP_SECOND_BRAND the page cannot be changed to another one, only cleared. Setting the
// present name again is allowed and brings the name in the combo box back to it.
void AppConfigModelC::SetDisplayMask(const StringC& name)
{
    if (name.IsEmpty() || name == m_sDisplayMask || !HasProperty(CPI::PROP_SECOND_BRAND)) {
        m_sDisplayMask = name;
        m_sComboBoxDisplayMask = name;
    }
}

void AppConfigModelC::SetLogFileGen(bool write)
{
    // With reduced GNSS the log file stays off, whatever a stored record or a program asks for.
    m_bLogFile = write && !HasProperty(CPI::PROP_REDUCED_GNSS);
}

// With reduced GNSS a name can be kept or cleared, but not replaced. A name that is not a valid
// file name is taken as empty, which GenerateLogfile and the check of the page treat as no file.
void AppConfigModelC::takeFileName(StringC& target, const StringC& name)
{
    if (name.IsEmpty() || name == target || !HasProperty(CPI::PROP_REDUCED_GNSS))
        target = UTL::IsFileName(name) ? name : StringC();
}

// True also means that there was nothing to write: the log is off, has no file name, or there is
// no run. False is left for a log that was wanted and failed.
bool AppConfigModelC::GenerateLogfile(ODM::DbDatabaseC* job, const ODM::DbApplicationRefC& run) const
{
    if (!m_bLogFile || m_sLogFileName.IsEmpty() || run.IsNull())
        return true;
    GUI::HourGlasC hourGlass;
    PRF::ControllerC output;
    if (!SetOutputCoordSystem(output, job))
        return false;
    // All runs of the application write into one file, and the user may have chosen a file that holds
    // something else: nothing in it may be lost.
    output.SetAppending(true);
    const PRF::ResultT result = output.Printf(job, run, PathOf(m_sFormatFilePath, m_sFormatFileName),
                                              PathOf(m_sLogFilePath, m_sLogFileName));
    if (result != PRF::PRF_OK)
        TellOutputFailed(result, m_sLogFileName, NumberOf(AppSystemInfoC::Instance()->GetMeasJobDevice()));
    else
        TellBlanks(output);
    return result == PRF::PRF_OK;
}

// The pages

AppConfigControllerC::AppConfigControllerC(unsigned long txtApplicationId)
    : m_oObserver(this, &AppConfigControllerC::OnUpdateEditDspMaskKey)
{
    begin(txtApplicationId);
}

AppConfigControllerC::AppConfigControllerC(GUI::ApplicationC* application)
    : TabbedControllerC(application), m_oObserver(this, &AppConfigControllerC::OnUpdateEditDspMaskKey)
{
    begin(application ? application->GetTxtApplicationId() : 0);
}

AppConfigControllerC::AppConfigControllerC(GUI::ControllerC* parent)
    : TabbedControllerC(parent), m_oObserver(this, &AppConfigControllerC::OnUpdateEditDspMaskKey)
{
    begin(parent ? parent->GetTxtApplicationId() : 0);
}

// Shared by the constructors, which pass 0 when they have no application or parent to take the id
// from.
void AppConfigControllerC::begin(unsigned long txtApplicationId)
{
    SetTxtApplicationId(txtApplicationId);
    GetTabbedDialog()->SetTitleTok(SETTINGS_TITLE_TOK);
    SetFunctionKey(KEY_F1, CONT_TOK, this);
    SetFunctionKey(KEY_F5, DEFAULTS_KEY_TOK, this);
    SetFunctionKey(KEY_SHIFT_F5, VERSION_KEY_TOK, this);
}

// Refuses any model that is not an AppConfigModelC; the cast in GetModel relies on this.
bool AppConfigControllerC::SetModel(GUI::ModelC* model)
{
    auto* const settings = dynamic_cast<AppConfigModelC*>(model);
    if (!settings)
        return false;
    // A number that the program has set itself is kept; 0 means that none is set yet. It has to be
    // known before loading, as it is part of the address of the records.
    if (settings->GetApplicationNumber() == 0)
        settings->SetApplicationNumber(GetTxtApplicationId());
    m_oObserver.Attach(settings->GetDisplayMaskCtrlSubject());
    return TabbedControllerC::SetModel(model);
}

AppConfigModelC* AppConfigControllerC::GetModel() const
{
    return static_cast<AppConfigModelC*>(TabbedControllerC::GetModel());
}

// Another name loads its settings at once, replacing what the model held. The same name does
// nothing, so entries not yet stored are kept.
void AppConfigControllerC::SetConfigSetName(const StringC& name)
{
    if (GetModel() && name != GetModel()->GetConfigSetName()) {
        GetModel()->SetConfigSetName(name);
        LoadConfigData();
    }
}

// False only without a model: a missing or unreadable record is no failure, but leads to the
// defaults.
bool AppConfigControllerC::LoadConfigData()
{
    AppConfigModelC* const model = GetModel();
    if (!model)
        return false;
    CPI::ConfigSetArchiveC record(model->GetApplicationNumber(), model->GetConfigKey());
    // A record that breaks off may have filled a part of the model already; setDefaults then sets
    // the log values again and has the program read its defaults.
    if (record.Load() && readRecord(record)) {
        FollowPage(*model);
        // Comes after reading, so that fixed values win over stored ones.
        SetFixedDefaults();
        model->SetConfigLoaded(true);
    } else {
        setDefaults();
    }
    return true;
}

// The values of the program come first, followed by the three of the log file. The program must
// therefore read exactly what it has written, or the log values are read from the wrong place.
bool AppConfigControllerC::readRecord(CPI::ConfigSetArchiveC& record)
{
    AppConfigModelC& model = *GetModel();
    unsigned long stored = 0;
    UTL_CHECK(record.GetVersionNumber(stored));
    const unsigned long current = model.GetConfigVersionNumber();
    if (stored == current)
        ReadModel(model.GetConfigKey(), &record);
    else if (!UpdateModelMigrated(model.GetConfigKey(), &record, stored, current))
        return false;
    bool writeLogFile = false;
    StringC logFile, formatFile;
    record >> writeLogFile >> logFile >> formatFile;
    model.SetLogFileGen(writeLogFile);
    model.SetLogFileName(logFile);
    model.SetFormatFileName(formatFile);
    // Reading past the end shows up here, after the last value, and makes the caller take the
    // defaults.
    return record.good();
}

/** Clears the log file before the application sets its defaults: nothing of another configuration set may
 * stay, and the application may choose a log file itself. */
void AppConfigControllerC::setDefaults()
{
    AppConfigModelC& model = *GetModel();
    model.SetLogFileGen(false);
    model.SetLogFileName({});
    model.SetFormatFileName({});
    // A null record asks the program for its defaults instead of stored values.
    ReadModel(model.GetConfigKey(), nullptr);
    SetFixedDefaults();
    model.SetConfigLoaded(true);
}

// Takes over nothing, so with this version of the method a record with another version number ends
// in the defaults.
bool AppConfigControllerC::UpdateModelMigrated(unsigned long, CPI::ConfigSetArchiveC*, unsigned long,
                                               unsigned long)
{
    return false;
}

bool AppConfigControllerC::StoreConfigData()
{
    AppConfigModelC* const model = GetModel();
    if (!model)
        return false;
    CPI::ConfigSetArchiveC record(model->GetApplicationNumber(), model->GetConfigKey());
    if (!record.SetVersionNumber(model->GetConfigVersionNumber()))
        return false;
    // Set before writing, so that the record holds the fixed values, too.
    SetFixedDefaults();
    UpdateModel(model->GetConfigKey(), &record);
    record << model->IsLogFileGenEnabled() << model->GetLogFileName() << model->GetFormatFileName();
    // The page record is written only after the settings are stored. A failure of either is
    // reported as false.
    return record.Store() && StorePage(*model);
}

void AppConfigControllerC::OnF1Pressed()
{
    AppConfigModelC* const model = GetModel();
    if (!model)
        return;
    GUI::TabbedDialogC& pages = *GetTabbedDialog();
    // A refused entry keeps the pages open, an empty line does not: a program need not say which of its lines
    // may be empty.
    if (ShowRefused(pages))
        return;
    // The page of the log file is looked for in the last place. If another page is there, the cast
    // gives null and this check is left out.
    const int last = pages.GetPageCount() - 1;
    auto* const logPage = dynamic_cast<AppConfigLogPageC*>(pages.GetDialogAtTabIndex(last));
    if (logPage && !IsValid(*logPage)) {
        pages.SelectPage(last);
        return;
    }
    // Only now do the entries reach the model: while a check fails, it keeps its former values.
    pages.UpdateData();
    if (model->IsModified() && !StoreConfigData()) {
        Tell(SETTINGS_NOT_STORED_TOK);
        return;
    }
    // Cleared before closing, as OnControllerClosed would otherwise load the stored settings
    // again.
    model->Modified(false);
    Close(EC_KEY_CONT);
}

void AppConfigControllerC::OnF3Pressed()
{
    // Negative without a model or for a page without a number; there is nothing to edit then.
    const int number =
        GetModel() ? DisplayMaskDialogC::GetMaskNumber(GetModel()->GetComboBoxDisplayMask()) : -1;
    if (number < 0)
        return;
    auto* const mask = new ConfigMaskModelC(number);
    auto* const editor = new EditMaskControllerC(this);
    editor->SetModel(mask);
    mask->GetMaskConfig().LoadConfigMaskDef();
    AddController(ID_MASK_EDITOR, editor, true);
}

void AppConfigControllerC::OnActiveControllerClosed(long id, long code)
{
    // Leaving the editor in any way other than with F1 discards the edited page.
    if (id != ID_MASK_EDITOR || code != EC_KEY_CONT)
        return;
    ConfigMaskC& mask = static_cast<ConfigMaskModelC*>(GetController(id)->GetModel())->GetMaskConfig();
    if (!mask.SaveConfigMaskDef()) {
        Tell(SETTINGS_NOT_STORED_TOK);
        return;
    }
    // The name is put into the model before anyone is notified, so that observers who ask for it
    // get the new one.
    GetModel()->SetComboBoxDisplayMask(mask.GetMaskName());
    GetModel()->GetDisplayMaskCtrlSubject()->Notify(AppConfigModelC::NC_ON_MASK_NAME_CHANGED);
    GetConfigSubject()->Notify(NC_DISPLAY_MASKS_CHANGED);
}

// Puts the defaults into the model and on the screen, but does not store them. The modified flag
// makes F1 store them, and makes closing without F1 drop them.
void AppConfigControllerC::OnF5Pressed()
{
    if (!GetModel())
        return;
    setDefaults();
    GetModel()->Modified();
    GetTabbedDialog()->RefreshControls();
}

void AppConfigControllerC::OnSHF5Pressed()
{
    AppConfigModelC* const model = GetModel();
    if (!model)
        return;
    const StringC name = model->GetAppName() == AppConfigModelC::NO_NAME
                             ? StringC()
                             : StringC(GetTxtApplicationId(), model->GetAppName());
    const SDI::VersionInfoC& number = model->GetAppVersion();
    // Version 3 with release 5 reads "V3.05".
    StringC version = StringC().Format("V%d.%02d", number.getVersionNumber(), number.getRelease());
    // A date of 0 stands for none and is left out.
    if (model->GetAppVersionDate() > 0)
        version += StringC(L" / ") + GUI::EditDateCtrlC::Date2String(model->GetAppVersionDate());
    const unsigned long serialNumber = model->GetAppSerialNo();
    auto* const info = new VersionPageC;
    info->SetTitleStr(name);
    info->SetInfo(name, version,
                  serialNumber ? StringC(0, SERIAL_NUMBER_LINE_TOK) + StringC().Format(" %d", serialNumber)
                               : StringC());
    if (const GUI::ApplicationC* application = GUI::AppMgntC::GetActiveApp())
        info->SetCaptionStr(application->GetTitleStr());
    // Nobody here holds on to the page after this method, so it has to delete itself.
    info->SetAutoDelete(true);
    info->Show();
}

void AppConfigControllerC::OnControllerActivated()
{
    // Needed besides SetModel, because closing detaches the observer and the pages may be opened
    // again with the same model.
    if (GetModel())
        m_oObserver.Attach(GetModel()->GetDisplayMaskCtrlSubject());
    SelectPage(0);
    // Hidden until the observed subject tells that a page can be edited.
    HideFunctionKey(KEY_F3);
    TabbedControllerC::OnControllerActivated();
}

void AppConfigControllerC::OnControllerClosed(long code)
{
    // Detached first, so that loading below cannot change the keys of pages that are closing.
    m_oObserver.Detach();
    // Defaults that nobody confirmed, and values that could not be stored, are dropped: the application goes
    // on with the stored ones.
    if (GetModel() && GetModel()->IsModified()) {
        // Confirmed settings do not get here, as F1 has cleared the flag before it closes.
        LoadConfigData();
        GetModel()->Modified(false);
    }
    TabbedControllerC::OnControllerClosed(code);
}

// The same subject also reports a changed page name, which does not matter to the key and is
// passed over.
void AppConfigControllerC::OnUpdateEditDspMaskKey(unsigned short code, unsigned long)
{
    if (code == AppConfigModelC::NC_ON_EDIT_DSP_MASK_AVAIL)
        SetFunctionKey(KEY_F3, MASK_KEY_TOK, this);
    else if (code == AppConfigModelC::NC_ON_EDIT_DSP_MASK_NOT_AVAIL)
        HideFunctionKey(KEY_F3);
}

// The page of the log file

AppConfigLogPageC::AppConfigLogPageC(AppConfigModelC* model)
    : m_poUse(NewComboLine(GUI::IC_ComboBox, WRITE_LOG_FILE_TOK, LINE_USE)),
      m_poLogFile(new LogFilesComboLineCtrlC), m_poFormatFile(new FormatFilesComboLineCtrlC),
      m_oSwitchObserver(this, &AppConfigLogPageC::OnLogFileSwitchChanged)
{
    SetModel(model);
    SetTitleTok(LOG_FILE_TITLE_TOK);
    SetHelpTok(LOG_FILE_HELP_TOK);
    // The ids of the two choices are true and false, so that isUsed and RefreshControls can
    // exchange them directly with the switch of the model.
    m_poUse->GetComboBoxInputCtrl()->AddItemTok(YES_CHOICE_TOK, 0, true);
    m_poUse->GetComboBoxInputCtrl()->AddItemTok(NO_CHOICE_TOK, 0, false);
    m_poUse->SetCtrlState(StateIf(!HasProperty(CPI::PROP_REDUCED_GNSS)));
    AddCtrl(m_poUse);
    addFiles(*m_poLogFile, LINE_FILE, FILE_NAME_TOK);
    addFiles(*m_poFormatFile, LINE_FORMAT, FORMAT_FILE_TOK);
    // The folders are not part of the stored record. They come from the file lines each time the
    // page is made, and GenerateLogfile needs them to build its paths.
    model->SetLogFilePath(files(*m_poLogFile).GetPath());
    model->SetFormatFilePath(files(*m_poFormatFile).GetPath());
    m_oSwitchObserver.Attach(m_poUse->GetSubject());
}

void AppConfigLogPageC::addFiles(FileComboLineC& line, long id, unsigned short label)
{
    InsertEmptyLineHalf();
    line.SetId(id);
    line.GetTextCtrl()->SetTextTok(label);
    AddCtrl(&line);
}

FileModelC& AppConfigLogPageC::files(const FileComboLineC& line)
{
    return line.GetFileComboBox()->GetFileModel();
}

AppConfigModelC& AppConfigLogPageC::model() const { return static_cast<AppConfigModelC&>(*GetModel()); }

// Asks the line on the screen, not the model: the two may differ until UpdateData runs.
bool AppConfigLogPageC::isUsed() const { return m_poUse->GetComboBoxInputCtrl()->GetSelectedId() == true; }

void AppConfigLogPageC::RefreshControls()
{
    // The switch is set before enableFiles, which reads it to decide whether the file lines can be
    // used.
    m_poUse->GetComboBoxInputCtrl()->SetSelectedId(model().IsLogFileGenEnabled());
    enableFiles();
    files(*m_poLogFile).SetCurrentFileName(model().GetLogFileName());
    files(*m_poFormatFile).SetCurrentFileName(model().GetFormatFileName());
    m_poLogFile->GetFileComboBox()->FillComboBox();
    m_poFormatFile->GetFileComboBox()->FillComboBox();
    StandardDialogC::RefreshControls();
}

void AppConfigLogPageC::enableFiles()
{
    const auto state = isUsed() ? GUI::BaseCtrlC::CS_ReadWrite : GUI::BaseCtrlC::CS_Disabled;
    m_poLogFile->SetCtrlState(state);
    m_poFormatFile->SetCtrlState(state);
}

void AppConfigLogPageC::UpdateData()
{
    // Marks the model as modified only for a real difference, since F1 writes the record only if
    // the flag is set.
    if (isUsed() != model().IsLogFileGenEnabled()) {
        model().SetLogFileGen(isUsed());
        model().Modified();
    }
    const StringC& logFile = files(*m_poLogFile).GetCurrentFileName();
    const StringC& formatFile = files(*m_poFormatFile).GetCurrentFileName();
    // While the log is off the names are not taken over, so the model keeps those it had for the
    // next time it is switched on.
    if (isUsed() && (logFile != model().GetLogFileName() || formatFile != model().GetFormatFileName())) {
        model().SetLogFileName(logFile);
        model().SetFormatFileName(formatFile);
        model().Modified();
    }
}

// Files are required only while the log is on. The first empty line is reported, the log file
// before the format file, and handed back as the bad control.
GUI::InputValidationC::ResultT AppConfigLogPageC::ValidateInput(GUI::BaseCtrlC*& bad)
{
    if (!isUsed())
        return GUI::InputValidationC::RES_Valid;
    if (files(*m_poLogFile).GetCurrentFileName().IsEmpty()) {
        ShowMessage(MsgDefC(MSG_NR_NO_PARAMETER_ENTERED, 0, StringC(0, FILE_NAME_TOK)));
        bad = m_poLogFile;
        return GUI::InputValidationC::RES_NothingSelected;
    }
    if (files(*m_poFormatFile).GetCurrentFileName().IsEmpty()) {
        ShowMessage(MsgDefC(MSG_NO_FORMAT_FILE));
        bad = m_poFormatFile;
        return GUI::InputValidationC::RES_NothingSelected;
    }
    return GUI::InputValidationC::RES_Valid;
}

void AppConfigLogPageC::SetDefaultLogFile(const StringC& name)
{
    files(*m_poLogFile).SetDefaultFileName(name);
}

void AppConfigLogPageC::SetDefaultFormatFile(const StringC& name)
{
    files(*m_poFormatFile).SetDefaultFileName(name);
}

// False if the page has no such line or what was found is not a control.
bool AppConfigLogPageC::SetFocus(LineT line)
{
    auto* const control = dynamic_cast<GUI::BaseCtrlC*>(Find(line));
    return control && control->SetFocus();
}

// Follows the switch at once, while the model learns of the choice only in UpdateData.
void AppConfigLogPageC::OnLogFileSwitchChanged(unsigned short code, unsigned long)
{
    if (code == GUI::BaseCtrlC::NTF_SELECTION_CHANGED)
        enableFiles();
}

}  // namespace FWK
