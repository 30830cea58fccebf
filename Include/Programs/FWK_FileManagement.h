#pragma once

#include "Programs/FWK_FileModel.h"
#include "Settings/FWK_Form.h"
#include "Settings/FWK_RecordListPage.h"

#include "GUI_Application.h"

namespace FWK {

/** Asks for the name of a new file and makes it, empty. */
class NewFileDlgControllerC : public FormControllerC {
public:
    explicit NewFileDlgControllerC(FileModelC* model);

protected:
    bool Store() override;

private:
    GUI::ComboLineCtrlC* m_poName;
};

/** The files of the model's folder, from which the user takes one. */
class FileManagementDlgControllerC : public GUI::ControllerC {
public:
    explicit FileManagementDlgControllerC(FileModelC* model);

    /** F1 takes the marked file, F2 makes a new one, F4 deletes the marked one. */
    void OnF1Pressed() override;
    void OnF2Pressed() override;
    void OnF4Pressed() override;

    void OnActiveControllerClosed(long id, long code) override;

private:
    struct FileT {
        StringC name;
        /** Modified Julian date. */
        double changed;
    };

    FileModelC& Model() const { return static_cast<FileModelC&>(*GetModel()); }
    void fill();

    RecordListPageC<FileT>* m_poFiles;
};

/** Opens the list of files over the page that is shown. When the list closes, the model holds the chosen
 * file. */
class FileManagementAppC : public GUI::SingleControllerAppC {
public:
    explicit FileManagementAppC(FileModelC* model) { SetController(new FileManagementDlgControllerC(model)); }
};

}  // namespace FWK
