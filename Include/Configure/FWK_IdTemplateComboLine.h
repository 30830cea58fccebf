#pragma once

#include "Configure/FWK_ConfigIdTemplates.h"

#include "GUI_ComboLine.h"
#include "OBS_Observer.h"

namespace FWK {

/** A choice of the id template for one category, made in the list of all templates. The id of this control
 * says for which category: 1 for survey points, 2 for automatic points and so on. */
class IdTemplateComboBoxCtrlC : public GUI::ComboBoxCtrlC, public GUI::ModelHandlerC, public OBS::CommandC {
public:
    explicit IdTemplateComboBoxCtrlC(IdTemplateModelC* model);

    /** Shows what the model has. */
    void FillComboBox();
    void OnPreShow() override { FillComboBox(); }

private:
    IdTemplateModelC::CategoryT category() const;
    IdTemplateModelC& model() const { return static_cast<IdTemplateModelC&>(*GetModel()); }
    void OnListWanted(unsigned short code, unsigned long);
    void OnListClosed(unsigned short, unsigned long);

    OBS::ObserverC m_oWantedObserver{this, &IdTemplateComboBoxCtrlC::OnListWanted};
    OBS::ObserverC m_oClosedObserver{this, &IdTemplateComboBoxCtrlC::OnListClosed};
};

class IdTemplateComboLineCtrlC : public GUI::ComboLineCtrlC {
public:
    explicit IdTemplateComboLineCtrlC(IdTemplateModelC* model);

    IdTemplateComboBoxCtrlC* GetTemplateBox() const
    {
        return static_cast<IdTemplateComboBoxCtrlC*>(GetInputCtrl());
    }
};

}  // namespace FWK
