#pragma once

#include "Framework/FWK_CommandFactory.h"
#include "Framework/FWK_ExecuteTester.h"

#include "GUI_Application.h"
#include "GUI_Desktop.h"

#include <memory>

namespace FWK {

/**
 * The commands that a user can start, each registered by one global object:
 *
 *     ControllerCommandFactoryC<DataLogControllerC, CMD_DATA_LOG, 0, LIST_TOK, MENU_TOK> s_command;
 *
 * A running application has the number of the command that started it as its type.
 */

/** Asks the loader whether an application that it knows could start. */
class AppLoadSyncHandlerC {
public:
    /** False when the loader does not know the application, as with most built-in ones. */
    static bool StartingApp(unsigned long applicationId);
};

/**
 * Makes an application with a number of its own the active one. Returns 1, or 0 when the tester (null: none)
 * refuses; the application is then gone.
 */
unsigned long StartApplication(GUI::ApplicationC* application, UTL::ExecuteTesterI* tester,
                               unsigned long applicationNumber, unsigned long applicationId,
                               unsigned long = 0);

/** Opens the controller in an application of its own. */
void StartController(GUI::ControllerC* controller, unsigned long commandId);

/** A command that a tester of the given class lets start. */
template <class Tester>
class TestedCommandC : public UTL::CommandI {
public:
    using UTL::CommandI::CommandI;

    bool CanExecute() const override { return CreateExecuteTester()->CanExecute(); }

    std::unique_ptr<UTL::ExecuteTesterI> CreateExecuteTester() const override
    {
        auto tester = std::make_unique<Tester>();
        tester->SetCommandId(GetCommandId());
        return tester;
    }
};

/** A command that opens a controller in an application of its own. */
template <class Controller, unsigned long commandId, class Tester = DefaultExecuteTesterC>
class ControllerCommandC : public TestedCommandC<Tester> {
public:
    ControllerCommandC() : TestedCommandC<Tester>(commandId, 1) {}

    long Execute() override
    {
        StartController(new Controller, commandId);
        return 0;
    }
};

/** A command that starts an application. */
template <class Application, unsigned long commandId, class Tester = DefaultExecuteTesterC>
class ApplicationCommandC : public TestedCommandC<Tester> {
public:
    ApplicationCommandC() : TestedCommandC<Tester>(commandId, 2) {}

    long Execute() override
    {
        GUI::HourGlasC hourGlass(true);
        auto* application = new Application;
        application->SetType(commandId);
        AppLoadSyncHandlerC::StartingApp(commandId);
        GUI::AppMgntC::SetActiveApp(application);
        return 0;
    }
};

/** A command that calls a function. */
template <void (*function)(), unsigned long commandId, class Tester = DefaultExecuteTesterC>
class FunctionCommandC : public TestedCommandC<Tester> {
public:
    FunctionCommandC() : TestedCommandC<Tester>(commandId, 3) {}

    long Execute() override
    {
        function();
        return 0;
    }
};

/** Base of the three factories below. */
template <class Command>
class TestedCommandFactoryC : public RegisteredCommandFactoryC {
public:
    std::unique_ptr<UTL::CommandI> Create() const override
    {
        return IsAvailable() ? std::make_unique<Command>() : nullptr;
    }

    bool CanExecute() const override { return IsAvailable() && Command().CanExecute(); }

    bool SilentQueryCanExecute() const override
    {
        const auto tester = Command().CreateExecuteTester();
        tester->SetMessagesDisabled(true);
        return IsAvailable() && tester->CanExecute();
    }

protected:
    using RegisteredCommandFactoryC::RegisteredCommandFactoryC;
};

template <class Controller, unsigned long commandId, unsigned long commandType, unsigned short listTok,
          unsigned short menuTok, unsigned long applId = 0, class Tester = DefaultExecuteTesterC>
class ControllerCommandFactoryC
    : public TestedCommandFactoryC<ControllerCommandC<Controller, commandId, Tester>> {
public:
    ControllerCommandFactoryC()
        : TestedCommandFactoryC<ControllerCommandC<Controller, commandId, Tester>>(
              commandId, listTok, menuTok, applId, commandType)
    {
    }
};

template <class Application, unsigned long commandId, unsigned long commandType, unsigned short listTok,
          unsigned short menuTok, unsigned long applId = 0, class Tester = DefaultExecuteTesterC>
class ApplicationCommandFactoryC
    : public TestedCommandFactoryC<ApplicationCommandC<Application, commandId, Tester>> {
public:
    ApplicationCommandFactoryC()
        : TestedCommandFactoryC<ApplicationCommandC<Application, commandId, Tester>>(
              commandId, listTok, menuTok, applId, commandType)
    {
    }
};

template <void (*function)(), unsigned long commandId, unsigned short listTok, unsigned short menuTok,
          unsigned long applId = 0, class Tester = DefaultExecuteTesterC>
class FunctionCommandFactoryC : public TestedCommandFactoryC<FunctionCommandC<function, commandId, Tester>> {
public:
    FunctionCommandFactoryC()
        : TestedCommandFactoryC<FunctionCommandC<function, commandId, Tester>>(commandId, listTok, menuTok,
                                                                               applId, 3)
    {
    }
};

}  // namespace FWK
