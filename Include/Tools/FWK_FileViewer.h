#pragma once

#include "GUI_Application.h"
#include "GUI_Controller.h"
#include "GUI_List.h"
#include "GUI_TableDialog.h"
#include "GUI_TextCtrl.h"
#include "OBS_Observer.h"

#include <vector>

namespace FWK {

/** A file or folder in the list. */
struct FileViewerEntryC {
    bool IsFolder() const;

    std::string name;
    unsigned attribute = 0;
    unsigned long size = 0;
    /** Modified Julian dates. */
    double created = 0;
    double modified = 0;
};

/** Where the user is among the files of a memory device. */
class FileViewerModelC : public GUI::ModelC {
public:
    static constexpr unsigned short NOTHING_SELECTED = 0xFFFF;
    /** The entry that leads to the folder above. It has the first row: the entry before it, the folder
     * itself, has none. */
    static constexpr unsigned short UP = 1;
    enum DeviceT : unsigned { DEV_CARD = 1, DEV_INTERNAL = 2 };

    void ClearFileList();
    void AddEntry(const FileViewerEntryC& entry) { m_aoEntries.push_back(entry); }
    const FileViewerEntryC& GetEntry(size_t index) const { return m_aoEntries.at(index); }
    size_t GetEntryCount() const { return m_aoEntries.size(); }
    /** Null when nothing is selected. */
    const FileViewerEntryC* GetCurrentEntry() const;

    /** For each folder that was entered, its row in the folder above. */
    void PushRowIndex(unsigned short row) { m_aunRows.push_back(row); }
    unsigned short GetRowIndex(size_t position) const { return m_aunRows.at(position); }
    void EraseRowIndex(size_t position) { m_aunRows.erase(m_aunRows.begin() + static_cast<long>(position)); }
    size_t GetRowCount() const { return m_aunRows.size(); }

    bool IsAtRoot() const { return GetCurrentPath() == GetRootPath(); }

    UTL_FIELD(unsigned short, CurrentIndex, UP)
    UTL_FIELD(StringC, CurrentPath, {})
    UTL_FIELD(StringC, RootPath, {})
    UTL_FIELD(unsigned, Device, DEV_CARD)

private:
    std::vector<FileViewerEntryC> m_aoEntries;
    std::vector<unsigned short> m_aunRows;
};

/** The text of a file. */
class ContentViewerDlgC : public GUI::GeneralDialogC {
public:
    explicit ContentViewerDlgC(FileViewerModelC* model);

    /** False when the file cannot be read, or is no text. */
    bool ShowFile();
    GUI::TextBoxCtrlC* GetTextBox() const { return m_poText; }

private:
    UTL::RefPtrC<FileViewerModelC> m_spModel;
    GUI::TextBoxCtrlC* m_poText;
};

/** Shows the current file of the model. */
class ContentViewerControllerC : public GUI::ControllerC {
public:
    ContentViewerControllerC(GUI::ApplicationC* application, FileViewerModelC* model);

    bool ShowFile() { return m_poDialog->ShowFile(); }

    /** Back to the list, or out of the viewer when there is none. */
    void OnF1Pressed() override;
    void OnSHF1Pressed() override;
    void OnSHF2Pressed() override;
    void OnSHF3Pressed() override;

private:
    ContentViewerDlgC* m_poDialog;
};

/** The files of one folder. */
class FileViewerDlgC : public OBS::CommandC, public GUI::TableDialogC {
public:
    FileViewerDlgC(FileViewerModelC* model, GUI::FunctionKeyI* controller);

    /** Shows the entries of the model and selects one of them. */
    void FillList(unsigned short selected);
    /** Changes between the columns with the sizes and those with the times. */
    void ShowOtherColumns();
    bool OnKeyPress(wchar_t key, bool pressed) override;

private:
    void OnListNotify(unsigned short code, unsigned long);
    void UpdateFunctionKeys();

    UTL::RefPtrC<FileViewerModelC> m_spModel;
    GUI::FunctionKeyI* m_poController;
    GUI::ListMultiColCtrlC* m_poTable;
    OBS::ObserverC m_oListObserver;
};

/** The folders of the card and of the internal memory. */
class FileViewerControllerC : public GUI::ControllerC {
public:
    FileViewerControllerC(GUI::ApplicationC* application, FileViewerModelC* model);

    /** False when the user gave up while there was no memory device. */
    bool IsReady() const { return m_poDialog != nullptr; }

    /** F1 opens the marked entry, F2 enters the folder, F3 shows the file, F4 deletes it, F5 shows other
     * columns, F6 the other device. */
    void OnF1Pressed() override;
    void OnF2Pressed() override;
    void OnF3Pressed() override;
    void OnF4Pressed() override;
    void OnF5Pressed() override;
    void OnF6Pressed() override;
    void OnSHF1Pressed() override;

private:
    FileViewerModelC& Model() const { return static_cast<FileViewerModelC&>(*GetModel()); }
    /** False, and all as it was, when the user gives up while the device is not there. */
    bool OpenDevice(FileViewerModelC::DeviceT device);
    /** Reads the current folder anew. */
    void ShowFolder(unsigned short selected);

    FileViewerDlgC* m_poDialog = nullptr;
};

/**
 * The files of the memory devices, or the text of one file. Its maker makes it active when its state is
 * STATE_READY and deletes it otherwise.
 */
class FileViewerApplicationC : public GUI::ApplicationC, public GUI::ModelHandlerC {
public:
    enum StateT { STATE_READY = 0, STATE_TOO_LARGE = 1, STATE_NO_FILE = 2, STATE_NO_TEXT = 3 };
    enum ModeT { MODE_LIST = 1, MODE_FILE = 2 };

    FileViewerApplicationC();
    FileViewerApplicationC(const StringC& folder, const StringC& file, long mode);

    long GetResultState() const { return m_lState; }

    void OnActiveControllerClosed(long id, long code) override;

private:
    FileViewerModelC& Model() const;
    void AddList();
    /** Opens the current file unless the state tells why not. */
    StateT AddFile();

    long m_lState = STATE_READY;
    long m_lMode = MODE_LIST;
};

/** Opens the list, unless there is no memory device. */
void StartFileViewer();

/** Shows the text of the file, or tells why not. */
void ViewFile(const StringC& folder, const StringC& file);

}  // namespace FWK
