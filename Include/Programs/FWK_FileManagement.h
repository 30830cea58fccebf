#pragma once

#include "Programs/FWK_FileModel.h"

#include "GUI_Application.h"
#include "GUI_Controller.h"
#include "GUI_List.h"
#include "GUI_StandardDialog.h"

namespace FWK {

/** Asks for the name of a new file and makes it, empty. */
class NewFileDlgControllerC : public GUI::ControllerC {
public:
    explicit NewFileDlgControllerC(FileModelC* model);

    void OnF1Pressed() override;

private:
    GUI::ComboLineCtrlC* m_poName;
};

/** The files of the model's folder, from which the user takes one. */
class FileManagementDlgControllerC : public GUI::ControllerC {
public:
    explicit FileManagementDlgControllerC(FileModelC* model);

    /** Take, new, delete. */
    void OnF1Pressed() override;
    void OnF2Pressed() override;
    void OnF4Pressed() override;

    void OnActiveControllerClosed(long id, long code) override;

private:
    FileModelC& Model() const { return static_cast<FileModelC&>(*GetModel()); }
    /** Marks the row, or the file chosen before. */
    void FillTable(unsigned short marked = 0);
    StringC GetSelectedElement() const;

    GUI::ListMultiColCtrlC* m_poTable;
};

/** Opens the list over the page that runs. The model holds the choice when it closes. */
class FileManagementAppC : public GUI::SingleControllerAppC {
public:
    explicit FileManagementAppC(FileModelC* model) { SetController(new FileManagementDlgControllerC(model)); }
};

}  // namespace FWK
