#pragma once

#include "GUI_TableDialog.h"
#include "OBS_Observer.h"
#include "Tokens/common.h"

#include <functional>

namespace FWK {

/** A page with one list. ENTER or a tap on the marked row is F1 of its controller. */
class ListPageC : public OBS::CommandC, public GUI::TableDialogC {
public:
    ListPageC(GUI::FunctionKeyI& controller, GUI::ListMultiColCtrlC* list)
        : OnAccepted([&controller] { controller.OnF1Pressed(); }),
          m_oListObserver(this, &ListPageC::OnListEvent)
    {
        SetCaptionTok(MANAGEMENT_CAPTION_TOK);
        AddTable(list);
        m_oListObserver.Attach(list->GetSubject());
    }

    /** For lists in which ENTER does something else. */
    std::function<void()> OnAccepted;
    /** Called when another row is marked, for function keys that depend on the row. */
    std::function<void()> OnMarked = [] {};

private:
    void OnListEvent(unsigned short code, unsigned long)
    {
        code == GUI::BaseCtrlC::NTF_ROW_ACCEPTED ? OnAccepted() : OnMarked();
    }

    OBS::ObserverC m_oListObserver;
};

}  // namespace FWK
