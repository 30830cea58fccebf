#pragma once

#include "GUI_AppBase.h"
#include "GUI_FunctionKey.h"
#include "GUI_Model.h"

namespace GUI {

class ApplicationC;
class TabbedControllerC;
class TabbedDialogC;

/** Where a page is to run; a controller may refuse. */
enum WhereToRunFlagT { RUN_ALONE = 1, RUN_IN_TABS = 2 };

/**
 * Leads a few dialogs through one task. Each time the controller is made active, Run, OnInitController (only
 * the first time) and OnControllerActivated are called. The base of the last one brings the active dialog to
 * life, so an override has to call it.
 */
class ControllerC : public AppBaseC, public ModelHandlerC, public FunctionKeyEventI {
public:
    ControllerC() = default;
    explicit ControllerC(ApplicationC* application) : m_poApplication(application) {}
    explicit ControllerC(ControllerC* parent) : m_poParent(parent) {}
    /** Copies titles, type, keys and model, but not the dialogs and controllers inside. */
    ControllerC(const ControllerC& other);

    void SetParent(ControllerC* parent) { m_poParent = parent; }
    ControllerC* GetParent() const { return m_poParent; }
    ApplicationC* GetApplication() const { return m_poApplication; }

    void SetTitleTok(unsigned long application, unsigned short token) { m_oTitle = {token, application}; }
    void SetTitleStr(const StringC& text) { m_oTitle = text; }
    /** The title shown in place of that of the dialog; empty when the controller has none. */
    virtual StringC GetTitleStr() const { return m_oTitle.shown(); }
    virtual void SetTxtApplicationId(unsigned long application) { m_ulTxtApplication = application; }
    unsigned long GetTxtApplicationId() const { return m_ulTxtApplication; }

    /** A controller that has no owner gets an application of its own here. */
    virtual void Run();
    virtual void OnInitController() {}
    virtual void OnControllerActivated() { activateOpen(); }
    virtual void OnControllerClosed(long) {}
    virtual void OnTabActivated() {}
    virtual void OnTabDeactivated() {}
    virtual bool ConfirmClose(bool) { return true; }
    virtual bool Close(long code, bool ask = false);
    /** False refuses to be a page of a tabbed controller. */
    virtual bool CanRun(WhereToRunFlagT) { return true; }

    void OnSHF6Pressed() override { Close(EC_KEY_QUIT, true); }

    // The contract with the stage
    AppBaseC* aboveHost() const override;
    TabbedControllerC* tabs() const { return m_poTabs; }
    /** The controllers behind its tabs. */
    virtual std::vector<ControllerC*> pages() const { return {}; }
    /** Asks ConfirmClose of every page behind a tab, then of the controller itself. */
    virtual bool confirmAll() { return ConfirmClose(true); }

protected:
    void endEmpty(long code) override;

private:
    friend class AppBaseC;
    friend class TabbedControllerC;

    ApplicationC* m_poApplication = nullptr;
    ControllerC* m_poParent = nullptr;
    WordsT m_oTitle;
    unsigned long m_ulTxtApplication = 0;
    AppBaseC* m_poOwner = nullptr;
    TabbedControllerC* m_poTabs = nullptr;
    bool m_bInitialised = false;
};

}  // namespace GUI
