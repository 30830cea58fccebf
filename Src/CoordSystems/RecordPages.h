#pragma once

#include "CoordSystems/FWK_RecordList.h"

#include "GUI_ComboLine.h"
#include "GUI_Controller.h"
#include "GUI_Dialog.h"

namespace FWK {

// The page on which a record is made or changed, or a model is looked at. Its model is a RecordModelC. An
// empty stored name stands for a new record. Null when there is nothing to show; the user was told.
GUI::ControllerC* NewPage(GUI::ControllerC* parent, const ODM::DbTransformationSetC& record,
                          const StringC& storedName);
GUI::ControllerC* NewPage(GUI::ControllerC* parent, const ODM::DbEllipsoidC& record,
                          const StringC& storedName);
GUI::ControllerC* NewPage(GUI::ControllerC* parent, const ODM::DbProjectionC& record,
                          const StringC& storedName);
GUI::ControllerC* NewPage(GUI::ControllerC* parent, const ODM::DbTransformationC& record,
                          const StringC& storedName);
GUI::ControllerC* NewPage(GUI::ControllerC* parent, const ODM::DbGeoidModelC& record,
                          const StringC& storedName);
GUI::ControllerC* NewPage(GUI::ControllerC* parent, const ODM::DbCSCSModelC& record,
                          const StringC& storedName);

/**
 * Checks what the user has entered and stores it in the database of coordinate systems. The dialog writes
 * into the model in its UpdateData.
 */
template <class Record>
class DefinitionPageControllerC : public GUI::ControllerC {
public:
    DefinitionPageControllerC(GUI::ControllerC* parent, RecordModelC<Record>* model, GUI::DialogC* page,
                              const StringC& storedName);

    void OnF1Pressed() override;

protected:
    /** Tells the user why not. */
    virtual bool isSound(const Record&) { return true; }

private:
    bool isNameFree(const StringC& name) const;
    bool store(const Record& record) const;

    GUI::DialogC* m_poPage;
    StringC m_sStoredName;
};

/** The line for the name of a record. */
GUI::ComboLineCtrlC* NewNameLine(const StringC& name);

/** After a change of many records: the system in force counts as it is stored now. */
void RenewSystemInForce();

}  // namespace FWK
