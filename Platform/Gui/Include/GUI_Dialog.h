#pragma once

#include <vector>

#include "GUI_FunctionKey.h"
#include "GUI_InputValidation.h"
#include "GUI_Widget.h"
#include "GUI_Words.h"

namespace GUI {

class AppBaseC;
class BaseCtrlC;
class ControllerC;
class StageC;
class TabbedDialogC;
class TimerC;

/**
 * A page. It comes to life (OnInitDialog the first time, OnDialogActivated each time it is made active),
 * appears and disappears (OnShow, OnHide) and closes. Close returns at once; what follows from it happens
 * when the running handler has returned.
 */
class DialogC : public FunctionKeyEventI, public WindowC {
public:
    DialogC();
    ~DialogC() override;

    void SetCaptionTok(unsigned short token, unsigned long application = 0)
    {
        m_oCaption = {token, application};
    }
    void SetCaptionStr(const StringC& text) { m_oCaption.text = text; }
    unsigned short GetCaptionTok() const { return m_oCaption.token; }
    void SetKestrixCaptionTok(unsigned short token) { SetCaptionTok(token); }
    StringC GetCaptionStr() const { return m_oCaption.shown(); }

    void SetTitleTok(unsigned short token, unsigned long application = 0) { m_oTitle = {token, application}; }
    void ShowTitleTok(unsigned short token, unsigned long application = 0)
    {
        SetTitleTok(token, application);
    }
    void SetTitleStr(const StringC& text) { m_oTitle = text; }
    StringC GetTitleStr() const { return m_oTitle.shown(); }

    /** The text that the key HELP shows. The page has this key on SHIFT+F1, unless SHIFT+F1 is defined there
     * for something else. A page behind a tab without a text of its own uses that of its tabbed dialog.
     * Reduced GNSS instruments leave out what stands in {braces}: the keys and lines that they do not have.
     */
    void SetHelpTok(unsigned short token, unsigned long application = 0) { m_oHelp = {token, application}; }
    /** Empty when there is none. */
    StringC GetHelpStr() const { return m_oHelp.shown(); }
    /** The application from whose texts ShowMsgTok takes the message. */
    void SetTxtApplicationId(unsigned long application) { m_ulTxtApplication = application; }
    unsigned long GetTxtApplicationId() const { return m_ulTxtApplication; }

    /** Shows a text in the message line of the page until the next key. */
    void ShowMsgTok(unsigned short token);
    void ShowMsgStr(const StringC& text) { m_sMessage = text; }

    /** Shows the page on top of the screen, without a host that owns it. With SetAutoDelete it is deleted
     * once it is hidden. */
    void Show();
    void Hide(long code = 0);
    void SetAutoDelete(bool automatic) { m_bAutoDelete = automatic; }

    /** With `ask`, ConfirmClose may refuse, and the answer is false. When Close is called again, the first
     * code counts. */
    virtual bool Close(long code, bool ask = false);
    virtual bool ConfirmClose(bool) { return true; }
    long GetExitCode() const { return m_lExitCode; }

    /** Times in ticks of 10 ms; a period of 0 calls OnTimer once. Each OnTimer is an event of its own. */
    void SetTimer(unsigned long first, unsigned long period);
    void KillTimer();
    virtual void OnTimer() {}

    virtual void OnInitDialog() {}
    /** An override that does not call this one has to refresh the controls itself. */
    virtual void OnDialogActivated() { RefreshControls(); }
    virtual void OnDialogClosed(long) {}
    virtual void RefreshControls() {}
    virtual void UpdateData() {}
    /** Checks what was entered. `bad` becomes the first control with a bad entry, and the message line names
     * it. */
    virtual InputValidationC::ResultT ValidateInput(BaseCtrlC*& bad);
    virtual void OnChildFocusGot(long) {}
    virtual void OnChildFocusLost(long) {}
    virtual void OnMouseClick(bool left, bool pressed, PointT) { (void)left, (void)pressed; }
    /** Called for a key before the control in focus gets it, and once more when the key is released, unless
     * another page is on top by then. An override that uses the key answers false. */
    virtual bool OnKeyPress(wchar_t, bool) { return true; }

    /** Whether the page lies behind a tab that is not the one shown. A page covered by another one still
     * counts as visible. */
    virtual bool IsInvisible() const;
    /** The control that gets the focus when the page is shown next; without one the focus stays where it was.
     */
    void SetInitialFocusCtrl(long id) { m_lInitialFocus = id; }

    void OnSHF6Pressed() override { Close(EC_KEY_QUIT, true); }

    static short GetDefaultCtrlHeight() { return 17; }

    void BeginDraw() {}
    void EndDraw() {}

    // The contract with the stage, which WidgetC explains

    /** Gives the widgets of the page their places in the room between tabs and message line or keys. */
    virtual void arrange(const RectT& room) { setRect(room); }
    void writeTo(ScreenT& screen) override;
    bool handleKey(wchar_t key) override;
    void handleTap(PointT point) override;
    /** True when the dialog answers the key itself, whatever function keys are defined. */
    virtual bool handleFunctionKey(FncKeys) { return false; }
    /** Called for ENTER when the widget in focus has no use for it. */
    virtual void onEnter() {}

    WidgetC* focused() const { return m_poFocus; }
    /** Moves the focus, which ends an open edit; null takes the focus away. False when the widget cannot take
     * it. */
    bool setFocusTo(WidgetC* widget);
    /** Moves the focus on when the widget that has it can no longer have it; true when the focus moved. */
    bool keepFocus();
    /** The widget on the page that the user is editing, or null. */
    WidgetC* editing();
    const StringC& pageMessage() const { return m_sMessage; }
    /** Every widget that can take the focus now, in their order. */
    std::vector<WidgetC*> focusable();

    AppBaseC* owner() const { return m_poOwner; }
    /** The tabbed dialog of which it is a page, or null. */
    TabbedDialogC* tabs() const { return m_poTabs; }
    bool isOpen() const { return m_bOpen; }
    bool isShown() const { return m_bShown; }
    bool isModal() const { return m_uModalLevel > 0; }
    /** Whether the dialog lies over a page without hiding it, as a message box does. */
    virtual bool isOverlay() const { return false; }
    /** The host inside the dialog, such as a combo box, whose pages cover the dialog now; null if none. */
    AppBaseC* coveringHost() const;
    /** The hosts among the widgets of the dialog, or the dialog itself, once they have made a page active. */
    virtual std::vector<AppBaseC*> hostsInside() const { return m_vHosts; }
    /** The controllers behind its tabs. */
    virtual std::vector<ControllerC*> pageControllers() const { return {}; }
    virtual void markClosed() { m_bOpen = false; }
    void forgetFocus(WidgetC& widget);
    /** The loop in which later work of this dialog runs, as OBS::LaterAt counts them: 0 is the outermost one.
     */
    size_t level() const;

protected:
    /** Moves the focus to the next widget that lies in this direction; false when there is none. */
    virtual bool moveFocus(int dx, int dy);
    /** Brings the pages behind tabs to life. */
    virtual void activatePages() {}

private:
    friend class AppBaseC;
    friend class StageC;
    friend class TabbedDialogC;
    friend class TabbedControllerC;

    void initialise();
    void activate();
    void beginFocus();
    void finishFree(long code);
    void escape();

    WordsT m_oCaption;
    WordsT m_oTitle;
    WordsT m_oHelp;
    unsigned long m_ulTxtApplication = 0;
    StringC m_sMessage;

    AppBaseC* m_poOwner = nullptr;
    TabbedDialogC* m_poTabs = nullptr;
    std::vector<AppBaseC*> m_vHosts;
    WidgetC* m_poFocus = nullptr;
    /** Top edge of the last widget that had the focus. When that widget goes, the next one below gets the
     * focus. */
    short m_nFocusTop = 0;
    long m_lInitialFocus = -1;
    long m_lExitCode = 0;
    size_t m_uModalLevel = 0;
    bool m_bOpen = false;
    bool m_bInitialised = false;
    bool m_bShown = false;
    bool m_bAutoDelete = false;
    std::unique_ptr<TimerC> m_upTimer;
};

using BaseDialogC = DialogC;

/** A page whose controls stand at places of their own instead of in lines. */
class GeneralDialogC : public DialogC {
public:
    ~GeneralDialogC() override;

    /** The dialog owns the control. */
    bool AddControl(WidgetC* control);
    /** Takes the control out without deleting it: it belongs to the caller again. */
    bool RemoveControl(WidgetC* control);

    /** Id of the chosen entry, for menus. */
    virtual short GetSelected() const;
    virtual void OnSelectionDone() {}

    /** A picture and the text right beneath it make one tile, to look at and to tap. */
    void writeTo(ScreenT& screen) override;
    void handleTap(PointT point) override;
    void forEachChild(const std::function<void(WidgetC&)>& visit) override;
    std::unique_ptr<WidgetC> takeChild(WidgetC& child) override;

private:
    std::vector<std::unique_ptr<WidgetC>> m_vControls;
};

}  // namespace GUI
