#pragma once

#include "CoordSystems/FWK_RecordList.h"

#include "GUI_ComboLine.h"
#include "GUI_Controller.h"
#include "GUI_Dialog.h"

namespace FWK {

// The page on which a record is made or changed, or a model is looked at. Its model is a RecordModelC. It
// begins with the values of the record; stored is null for a new one. Null when there is nothing to show; the
// user was told.
GUI::ControllerC* NewPage(GUI::ControllerC* parent, const ODM::DbTransformationSetC& record,
                          const ODM::RefC<ODM::DbTransformationSetC>& stored);
GUI::ControllerC* NewPage(GUI::ControllerC* parent, const ODM::DbEllipsoidC& record,
                          const ODM::RefC<ODM::DbEllipsoidC>& stored);
GUI::ControllerC* NewPage(GUI::ControllerC* parent, const ODM::DbProjectionC& record,
                          const ODM::RefC<ODM::DbProjectionC>& stored);
GUI::ControllerC* NewPage(GUI::ControllerC* parent, const ODM::DbTransformationC& record,
                          const ODM::RefC<ODM::DbTransformationC>& stored);
GUI::ControllerC* NewPage(GUI::ControllerC* parent, const ODM::DbGeoidModelC& record,
                          const ODM::RefC<ODM::DbGeoidModelC>& stored);
GUI::ControllerC* NewPage(GUI::ControllerC* parent, const ODM::DbCSCSModelC& record,
                          const ODM::RefC<ODM::DbCSCSModelC>& stored);

/**
 * Checks what the user has entered and stores it in the database of coordinate systems. The dialog writes
 * into the model in its UpdateData.
 */
template <class Record>
class DefinitionPageControllerC : public GUI::ControllerC {
public:
    DefinitionPageControllerC(GUI::ControllerC* parent, RecordModelC<Record>* model, GUI::DialogC* page,
                              const ODM::RefC<Record>& stored);

    void OnF1Pressed() override;

protected:
    /** False when the record cannot be used so; the user is told why. */
    virtual bool isSound(const Record&) { return true; }

private:
    bool isNameFree(const StringC& name) const;
    bool store(Record record) const;

    GUI::DialogC* m_poPage;
    ODM::RefC<Record> m_oStored;
    /** The record as the page showed it first: what differs now, the user has changed. */
    Record m_oShown;
};

/** The parameters with which a transformation of this kind begins. */
std::unique_ptr<CVT::TrfParamC> NewParameters(int kind);

/** The line for the name of a record. */
GUI::ComboLineCtrlC* NewNameLine(const StringC& name);

}  // namespace FWK
