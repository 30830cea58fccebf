#pragma once

#include "Programs/FWK_FileModel.h"

#include "GUI_ComboLine.h"

namespace FWK {

/**
 * A choice of one of the files of a folder, which is read again each time the box is shown. The user chooses
 * from a list that covers the page, where they can also delete files and make new ones.
 */
class FileComboBoxCtrlC : public OBS::CommandC, public GUI::ComboBoxCtrlC, public GUI::ModelHandlerC {
public:
    FileComboBoxCtrlC();

    FileModelC& GetFileModel() const { return static_cast<FileModelC&>(*GetModel()); }

    /** Selects the current file of the model, else its default file. */
    void FillComboBox();
    void OnPreShow() override { FillComboBox(); }
    bool handleKey(wchar_t key) override;

protected:
    /** Called when the wanted file is not in the folder. The base takes the first file instead. */
    virtual void ChooseOther(const StringC& wanted);
    /** Opens the list that covers the page. */
    virtual void OpenList();

private:
    void OnComboBoxObserver(unsigned short code, unsigned long data);
    void OnFileManagementClosed(unsigned short code, unsigned long data);

    OBS::ObserverC m_oObserver;
    OBS::ObserverC m_oClosedObserver;
};

/** A line with the choice of a file. Line and box share the model. */
class FileComboLineC : public GUI::ComboLineCtrlC, public GUI::ModelHandlerC {
public:
    explicit FileComboLineC(FileComboBoxCtrlC* box);

    FileComboBoxCtrlC* GetFileComboBox() const
    {
        return static_cast<FileComboBoxCtrlC*>(GetComboBoxInputCtrl());
    }
};

/**
 * A choice of the file into which an application writes its log, on the device of the measurement job. The
 * log is added to what the file holds, so no file is proposed that nobody asked for. The wanted file need not
 * exist yet.
 */
class LogFilesComboBoxCtrlC : public FileComboBoxCtrlC {
public:
    LogFilesComboBoxCtrlC();

protected:
    void ChooseOther(const StringC& wanted) override;
};

class LogFilesComboLineCtrlC : public FileComboLineC {
public:
    LogFilesComboLineCtrlC() : FileComboLineC(new LogFilesComboBoxCtrlC) {}
};

}  // namespace FWK
