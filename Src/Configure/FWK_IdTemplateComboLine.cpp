/*
 * Shows the id template of one category in a combo box and lets the user pick another from the
 * template library. The box holds the current template as its single item. When its list is
 * wanted, the library starts as an application of its own, and when that closes, the box is filled
 * again and the change is passed on.
 */
#include "Configure/FWK_IdTemplateComboLine.h"

#include "IdTemplateLibrary.h"

#include "GUI_Application.h"
#include "UTL_Log.h"

namespace FWK {

IdTemplateComboBoxCtrlC::IdTemplateComboBoxCtrlC(IdTemplateModelC* model)
{
    DisableAutoOpenList();
    SetModel(model);
    m_oWantedObserver.Attach(GetSubject());
}

IdTemplateModelC::CategoryT IdTemplateComboBoxCtrlC::category() const
{
    // Control ids begin at 1 and categories at 0: id 3 means category 2. An id out of range falls
    // back to category 0.
    const long category = GetId() - 1;
    return IdTemplateModelC::CategoryT(
        UTL_CHECK(0 <= category && category < CPI::ID_TEMPLATE_CATEGORIES) ? category : 0);
}

void IdTemplateComboBoxCtrlC::FillComboBox()
{
    const StringC text = IdTemplateText(model().GetHandle(category()));
    SetEmpty();
    // A handle whose template is gone has no text, and the box then stays empty.
    if (!text.IsEmpty()) {
        AddItemStr(text, 0);
        SetSelectedId(0);
    }
}

void IdTemplateComboBoxCtrlC::OnListWanted(unsigned short code, unsigned long)
{
    if (code != NTF_LIST_WANTED)
        return;
    auto* const templates = new GUI::SingleControllerAppC;
    templates->SetController(new IdTemplateLibDlgControllerC(&model(), category()));
    m_oClosedObserver.Attach(templates->GetOnApplicationClosedSubject());
    GUI::AppMgntC::SetActiveApp(templates);
}

/** Also when the user took no other template: the chosen one may have been renamed in the list. */
void IdTemplateComboBoxCtrlC::OnListClosed(unsigned short, unsigned long)
{
    FillComboBox();
    notify(NTF_SELECTION_CHANGED);
}

IdTemplateComboLineCtrlC::IdTemplateComboLineCtrlC(IdTemplateModelC* model)
{
    SetInputCtrl(new IdTemplateComboBoxCtrlC(model), GUI::IC_ComboBox);
}

}  // namespace FWK
