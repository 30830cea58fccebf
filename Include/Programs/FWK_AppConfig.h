#pragma once

#include "GUI_StandardDialog.h"
#include "GUI_TabbedDialog.h"
#include "OBS_Observer.h"
#include "ODM/Fwd.h"
#include "SDI_Measurement.h"

namespace CPI {
class ConfigSetArchiveC;
}

namespace FWK {

class FileComboLineC;
class FileModelC;

/**
 * The settings that an application keeps in a record of its own in each configuration set. This class has
 * those that all applications share. An application derives a model with its own values, and a controller
 * (AppConfigControllerC) that reads, writes and shows them.
 */
class AppConfigModelC : public GUI::ModelC {
public:
    static constexpr unsigned short NO_NAME = 65535;

    /** What the display-mask subject tells: on the line in focus a mask is chosen, or none is; the chosen
     * mask has got another name. The data of the first two is the number of the line. */
    enum NotificationT : unsigned short {
        NC_ON_EDIT_DSP_MASK_AVAIL = 2000,
        NC_ON_EDIT_DSP_MASK_NOT_AVAIL = 2001,
        NC_ON_MASK_NAME_CHANGED = 2002
    };

    AppConfigModelC() = default;

    // Where the values lie

    /** The configuration set from which the values were read. */
    const StringC& GetConfigSetName() const { return m_sConfigSetName; }
    virtual void SetConfigSetName(const StringC& name) { m_sConfigSetName = name; }
    /** Number of the record, which belongs to the application. */
    unsigned long GetConfigKey() const { return m_ulConfigKey; }
    void SetConfigKey(unsigned long key) { m_ulConfigKey = key; }
    unsigned long GetConfigVersionNumber() const { return m_ulConfigVersion; }
    void SetConfigVersionNumber(unsigned long version) { m_ulConfigVersion = version; }
    /** True once the values were read, or defaults took their place. */
    bool IsConfigLoaded() const { return m_bConfigLoaded; }
    virtual void SetConfigLoaded(bool loaded) { m_bConfigLoaded = loaded; }

    // The application

    unsigned long GetApplicationNumber() const { return m_ulApplication; }
    /** When the loader knows the application, version, date and serial number come from it: their setters
     * change nothing then. */
    void SetApplicationNumber(unsigned long application);
    /** False when the loader does not know the application. */
    static bool ReadAppVersion(unsigned long application, SDI::VersionInfoC& version);

    const SDI::VersionInfoC& GetAppVersion() const { return m_oVersion; }
    virtual void SetAppVersion(const SDI::VersionInfoC& version);
    /** Modified Julian date. */
    double GetAppVersionDate() const { return m_dVersionDate; }
    virtual void SetAppVersionDate(double date);
    unsigned long GetAppSerialNo() const { return m_ulSerialNumber; }
    virtual void SetAppSerialNo(unsigned long number);
    /** The number of the name among the texts of the application; NO_NAME for none. */
    unsigned short GetAppName() const { return m_unName; }
    virtual void SetAppName(unsigned short token) { m_unName = token; }

    // Display mask; instruments of the second brand keep the one they have

    const StringC& GetDisplayMask() const { return m_sDisplayMask; }
    virtual void SetDisplayMask(const StringC& name);
    /** The mask that is chosen on the page, but that the application has not taken yet. */
    const StringC& GetComboBoxDisplayMask() const { return m_sComboBoxDisplayMask; }
    virtual void SetComboBoxDisplayMask(const StringC& name) { m_sComboBoxDisplayMask = name; }
    OBS::SubjectC* GetDisplayMaskCtrlSubject() { return &m_oDisplayMaskSubject; }

    // Log file; reduced GNSS instruments write none

    bool IsLogFileGenEnabled() const { return m_bLogFile; }
    virtual void SetLogFileGen(bool write);
    /** Both files lie in the folder of their kind: a name that leads out of it is refused. */
    const StringC& GetLogFileName() const { return m_sLogFileName; }
    virtual void SetLogFileName(const StringC& name) { takeFileName(m_sLogFileName, name); }
    const StringC& GetFormatFileName() const { return m_sFormatFileName; }
    virtual void SetFormatFileName(const StringC& name) { takeFileName(m_sFormatFileName, name); }
    const StringC& GetLogFilePath() const { return m_sLogFilePath; }
    virtual void SetLogFilePath(const StringC& path) { m_sLogFilePath = path; }
    const StringC& GetFormatFilePath() const { return m_sFormatFilePath; }
    virtual void SetFormatFilePath(const StringC& path) { m_sFormatFilePath = path; }

    /**
     * Writes what the run of the application stored in the job into the log file, through the format file;
     * the application calls it at its end. False when there should be a file and is none: the user was told.
     */
    bool GenerateLogfile(ODM::DbDatabaseC* job, const ODM::DbApplicationRefC& run) const;

protected:
    /** The copy has no observers. */
    AppConfigModelC(const AppConfigModelC&) = default;

private:
    static void takeFileName(StringC& target, const StringC& name);

    StringC m_sConfigSetName;
    unsigned long m_ulConfigKey = 0;
    unsigned long m_ulConfigVersion = 1;
    bool m_bConfigLoaded = false;

    unsigned long m_ulApplication = 0;
    SDI::VersionInfoC m_oVersion;
    double m_dVersionDate = 0;
    unsigned long m_ulSerialNumber = 0;
    unsigned short m_unName = NO_NAME;
    bool m_bVersionFromLoader = false;

    StringC m_sDisplayMask;
    StringC m_sComboBoxDisplayMask;
    OBS::SubjectC m_oDisplayMaskSubject;

    bool m_bLogFile = false;
    StringC m_sLogFileName;
    StringC m_sLogFilePath;
    StringC m_sFormatFileName;
    StringC m_sFormatFilePath;
};

/**
 * The configuration pages of an application. A derived controller adds its pages, then reads and writes its
 * values in the four operations below.
 */
class AppConfigControllerC : public OBS::CommandC, public GUI::TabbedControllerC {
public:
    /** The application whose texts the pages use. Its number is also that of the records. */
    explicit AppConfigControllerC(unsigned long txtApplicationId);
    explicit AppConfigControllerC(GUI::ApplicationC* application);
    explicit AppConfigControllerC(GUI::ControllerC* parent);

    /** Takes only an AppConfigModelC. */
    bool SetModel(GUI::ModelC* model) override;
    AppConfigModelC* GetModel() const;

    /** Reads the values again when this is another configuration set than before. */
    virtual void SetConfigSetName(const StringC& name);
    /** Whether the application works with a terrain model; the begin panel asks for one then. */
    virtual bool IsDtmJobUsed() { return false; }

    /** Reads the values from the active configuration set, or sets the defaults. False only without a
     * model. */
    virtual bool LoadConfigData();
    /** False when nothing was stored; the set then keeps what it had. */
    virtual bool StoreConfigData();

    void OnF1Pressed() override;
    void OnF3Pressed() override;
    void OnF5Pressed() override;
    void OnSHF5Pressed() override;

    void OnControllerActivated() override;
    void OnControllerClosed(long code) override;
    void OnActiveControllerClosed(long id, long code) override;

protected:
    /** Reads the values in the order in which UpdateModel wrote them; null: sets the defaults. */
    virtual void ReadModel(unsigned long key, CPI::ConfigSetArchiveC* record) { (void)key, (void)record; }
    /** Reads a record of another version; false when it cannot: defaults take its place. */
    virtual bool UpdateModelMigrated(unsigned long key, CPI::ConfigSetArchiveC* record, unsigned long stored,
                                     unsigned long current);
    /** Writes the values. */
    virtual void UpdateModel(unsigned long key, CPI::ConfigSetArchiveC* record) { (void)key, (void)record; }
    /** Sets values that must hold whatever was stored. */
    virtual void SetFixedDefaults() {}

private:
    void begin(unsigned long txtApplicationId);
    void setDefaults();
    bool readRecord(CPI::ConfigSetArchiveC& record);
    void OnUpdateEditDspMaskKey(unsigned short code, unsigned long data);

    OBS::ObserverC m_oObserver;
};

/** The last page of such a controller: whether the application writes a log file, and which. */
class AppConfigLogPageC : public OBS::CommandC, public GUI::StandardDialogC, public GUI::ModelHandlerC {
public:
    enum LineT : long { LINE_USE = 1, LINE_FILE = 2, LINE_FORMAT = 3 };

    explicit AppConfigLogPageC(AppConfigModelC* model);

    void RefreshControls() override;
    void UpdateData() override;
    /** Both files must be chosen when one is to be written; the user is told which is missing. */
    GUI::InputValidationC::ResultT ValidateInput(GUI::BaseCtrlC*& bad) override;

    /** Files that are proposed as long as the user has chosen none. */
    void SetDefaultLogFile(const StringC& name);
    void SetDefaultFormatFile(const StringC& name);
    /** False when the line cannot take the focus. */
    bool SetFocus(LineT line);

private:
    AppConfigModelC& model() const;
    static FileModelC& files(const FileComboLineC& line);
    void addFiles(FileComboLineC& line, long id, unsigned short label);
    bool isUsed() const;
    void enableFiles();
    void OnLogFileSwitchChanged(unsigned short code, unsigned long data);

    GUI::ComboLineCtrlC* m_poUse;
    FileComboLineC* m_poLogFile;
    FileComboLineC* m_poFormatFile;
    OBS::ObserverC m_oSwitchObserver;
};

}  // namespace FWK
