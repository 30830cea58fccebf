#pragma once

#include "../../Framework/Test/InstrumentTest.h"

#include "Framework/FWK_ComboLineFactory.h"
#include "Framework/FWK_LineIds.h"
#include "PointEntry/GPM_SurveyModel.h"

#include "GUI_StandardDialog.h"

namespace FWK {

/** A measurement page with chosen lines and the model of a GNSS survey. */
class LinesTest : public InstrumentTest {
protected:
    /** The first line has the focus. */
    void show(std::initializer_list<unsigned short> lines)
    {
        auto* const page = new GUI::StandardDialogC;
        for (const unsigned short id : lines) {
            GUI::ComboLineCtrlC* const line =
                ComboLineFactoryContainerC::Instance()->CreateComboLineCtrl(id, survey.get());
            ASSERT_TRUE(line) << id;
            line->SetId(id);
            page->AddCtrl(line);
        }
        show(page);
    }
    /** On a page of its own, to which it belongs. */
    static void show(GUI::ComboLineCtrlC& line)
    {
        auto* const page = new GUI::StandardDialogC;
        page->AddCtrl(&line);
        show(page);
    }
    static void show(GUI::DialogC* page)
    {
        auto* const application = new GUI::SingleDialogAppC;
        application->SetDialog(page);
        GUI::AppMgntC::SetActiveApp(application);
        OBS::Settle();
    }

    const UTL::RefPtrC<SurveyModelC> plain{new SurveyModelC};
    const UTL::RefPtrC<GPM::SurveyModelC> survey{new GPM::SurveyModelC(plain.get())};
};

}  // namespace FWK
