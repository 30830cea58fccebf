#pragma once

#include "GUI_TableDialog.h"
#include "OBS_Observer.h"
#include "Tokens/common.h"

namespace FWK {

/** A page with one list. ENTER or a tap on the selected row is F1 of its controller. */
class ListPageC : public OBS::CommandC, public GUI::TableDialogC {
public:
    ListPageC(GUI::FunctionKeyI& controller, GUI::ListMultiColCtrlC* list)
        : m_oController(controller), m_oListObserver(this, &ListPageC::OnListEvent)
    {
        SetCaptionTok(MANAGEMENT_CAPTION_TOK);
        AddTable(list);
        m_oListObserver.Attach(list->GetSubject());
    }

private:
    void OnListEvent(unsigned short code, unsigned long)
    {
        if (code == GUI::BaseCtrlC::NTF_ROW_ACCEPTED)
            m_oController.OnF1Pressed();
    }

    GUI::FunctionKeyI& m_oController;
    OBS::ObserverC m_oListObserver;
};

}  // namespace FWK
