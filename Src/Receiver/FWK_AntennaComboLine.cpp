/*
 * Offers the antennas as a field on a page, from which the user can open the full list. The line
 * builds a model with usage and kind, and the field looks up the configured name through it. Field
 * and opened list work on one iterator, so moving the mark in the list also moves the place of the
 * field.
 */
#include "Receiver/FWK_AntennaComboLine.h"

#include "GUI_TableDialog.h"
#include "Tokens/common.h"

namespace FWK {

AntennaComboBoxCtrlC::AntennaComboBoxCtrlC(AntennaMgtModelC* model)
    : ComboBoxDynCtrlC(0, 0, 0, new AntennaListIteratorC(model))
{
    SetEmptyAllowed(true);
}

void AntennaComboBoxCtrlC::InitIterator(GUI::ListIteratorC* iterator)
{
    const auto* const antennas = static_cast<AntennaListIteratorC*>(iterator);
    if (!iterator->SearchUnique(antennas->GetAntennaModel().GetConfiguredName()))
        SetEmpty();
}

GUI::TableDialogC* AntennaComboBoxCtrlC::OpenTable(unsigned short)
{
    auto* const controller = new AntennaMgtControllerC(static_cast<AntennaListIteratorC*>(GetIterator()));
    controller->Run();
    return static_cast<GUI::TableDialogC*>(controller->GetDialog(0));
}

AntennaPtrT AntennaComboBoxCtrlC::GetAntenna()
{
    // The iterator may stand on an antenna while the field is empty, so the text decides.
    return GetSelectedStr(false).IsEmpty() ? AntennaPtrT()
                                           : static_cast<AntennaListIteratorC*>(GetIterator())->GetCurrent();
}

bool AntennaComboBoxCtrlC::Activate()
{
    // For a reference station nothing is written here, and that counts as success.
    return GetAntennaModel().getAntennaKind() == AntennaMgtModelC::KIND_REFERENCE ||
           GetAntennaModel().SetCurrentAntennaActive(GetAntenna());
}

AntennaComboLineC::AntennaComboLineC(UsageT usage, KindT kind)
{
    auto* const model = new AntennaMgtModelC;
    model->setAntUsage(usage);
    model->setAntennaKind(kind);
    model->setComboBoxMode(true);
    SetInputCtrl(new AntennaComboBoxCtrlC(model), GUI::IC_ComboBoxDyn);
    GetTextCtrl()->SetTextTok(ANTENNA_TOK);
}

}  // namespace FWK
