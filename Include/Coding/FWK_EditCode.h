#pragma once

#include "Coding/FWK_CodeModels.h"
#include "Jobs/FWK_JobHelper.h"

#include "GUI_Controller.h"

namespace FWK {

class BaseEditCodeDialogC;
class EditCodeDialogC;

/** A page for one code, which its model (CodeModelC) holds. Without a database the code is one of the
 * measurement job. */
class BaseEditCodeControllerC : public GUI::ControllerC {
public:
    BaseEditCodeControllerC(GUI::ControllerC* parent, ODM::DbDatabaseC* database, bool inTabbedDialog);

    CodeModelC& GetCodeModel() const { return static_cast<CodeModelC&>(*GetModel()); }

    /** Adds a line for one more attribute. */
    void OnF2Pressed() override;
    void OnControllerClosed(long code) override;

protected:
    virtual BaseEditCodeDialogC& page() const = 0;

private:
    JobHelperC m_oJob;
};

/** Creates a code; it closes with 1 then. */
class NewCodeControllerC : public BaseEditCodeControllerC {
public:
    /** The type says which kinds of codes can be made. */
    NewCodeControllerC(GUI::ControllerC* parent, ODM::DbDatabaseC* database, DlgT type);

    void OnInitController() override;
    void OnF1Pressed() override;

protected:
    BaseEditCodeDialogC& page() const override;

private:
    EditCodeDialogC* m_poDialog;
    /** The code as it was stored when the page opened. Of a new one, only what the page proposes to draw. */
    ODM::DbCodeDescriptorC m_oShown;
};

/** Changes the code of its model. */
class EditCodeControllerC : public NewCodeControllerC {
public:
    EditCodeControllerC(GUI::ControllerC* parent, ODM::DbDatabaseC* database)
        : NewCodeControllerC(parent, database, DLG_EditCode)
    {
    }
};

}  // namespace FWK
