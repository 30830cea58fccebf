/*
 * Starts applications in three ways: by id through the common loader, from an application object
 * that the caller has made, or from a bare controller that gets an application wrapped around it.
 * The last two end in GUI::AppMgntC::SetActiveApp.
 */
#include "Framework/FWK_ApplicationCommand.h"

#include "LOD_Apps.h"

namespace FWK {

bool AppLoadSyncHandlerC::StartingApp(unsigned long applicationId)
{
    auto* loader = LOD::CommonLoaderC::getCommonLoaderInstance();
    LOD::APP::ApplicationPtrT application;
    if (!loader || loader->getAppLoadManager()->getApp(applicationId, application) != 0)
        return false;
    unsigned long result = 0;
    // True means that the application was found and told to start; the value it leaves in result
    // is not passed on.
    application->start(nullptr, 0, 0, &result);
    return true;
}

unsigned long StartApplication(GUI::ApplicationC* application, UTL::ExecuteTesterI* tester,
                               unsigned long applicationNumber, unsigned long applicationId, unsigned long)
{
    // A null tester means no check. On refusal the application is deleted here, so the caller must
    // not use its pointer afterwards.
    if (tester && !tester->CanExecute()) {
        delete application;
        return 0;
    }
    application->SetApplicationNumber(applicationNumber);
    application->SetType(applicationId);
    application->SetTxtApplicationId(applicationId);
    return GUI::AppMgntC::SetActiveApp(application);
}

void StartController(GUI::ControllerC* controller, unsigned long commandId)
{
    auto* application = new GUI::SingleControllerAppC;
    application->SetType(commandId);
    application->SetController(controller);
    GUI::AppMgntC::SetActiveApp(application);
}

}  // namespace FWK
