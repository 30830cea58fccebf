#pragma once

#include <functional>
#include <map>
#include <memory>
#include <typeinfo>
#include <vector>

namespace GUI {

class ControllerC;
class DialogC;
class WidgetC;

/**
 * A host owns controllers and dialogs, each under an id, and knows which of them are open, the topmost last.
 * Applications and controllers are hosts. Some dialogs and combo boxes are hosts, too: their pages lie on top
 * of the dialog in which they stand.
 * SetActiveController and SetActiveDialog return at once; the chosen page comes to life when the running
 * handler has returned. A sub-controller covers the dialogs of its host, which appear as they were left when
 * it has closed. An object added under an id in use replaces the old one, which is deleted.
 */
class AppBaseC {
public:
    AppBaseC();
    AppBaseC(const AppBaseC& other);
    AppBaseC& operator=(const AppBaseC&) = delete;
    virtual ~AppBaseC();

    /** Id of the command that started the application or controller. */
    void SetType(unsigned long type) { m_ulType = type; }
    unsigned long GetType() const { return m_ulType; }
    void SetInComboBoxMode(bool inComboBox = true) { m_bInComboBox = inComboBox; }
    bool GetInComboBoxMode() const { return m_bInComboBox; }
    void SetIsTabbedDialog(bool) {}

    bool AddController(long id, ControllerC* controller, bool active = false);
    /** Null if none. */
    ControllerC* GetController(long id) const;
    /** With `again`, a controller that is active already comes to life once more. */
    bool SetActiveController(long id, bool again = true);
    virtual ControllerC* GetActiveController() const;
    /** -1 if none. */
    long GetActiveControllerID() const;
    virtual int GetNumControllers() const { return static_cast<int>(m_mControllers.size()); }
    bool DestroyController(long id);
    void DestroyAllControllers();

    /** The dialog gets the id as widget id. */
    bool AddDialog(long id, DialogC* dialog, bool active = false);
    DialogC* GetDialog(long id) const;
    bool SetActiveDialog(long id, bool again = true);
    /** The topmost open dialog, even while a sub-controller covers it. */
    DialogC* GetActiveDialog() const;
    bool DestroyDialog(long id);
    void DestroyAllDialogs();

    /** Called when a controller or dialog of this host has closed, but not for a dialog that closes together
     * with the whole host. The closed object may be destroyed here, and is then deleted at once. */
    virtual void OnActiveControllerClosed(long id, long code) { (void)id, (void)code; }
    virtual void OnActiveDialogClosed(long id, long code) { (void)id, (void)code; }

    // The contract with the stage

    /** One open page: a controller or a dialog. */
    struct OpenC {
        long id = 0;
        ControllerC* controller = nullptr;
        DialogC* dialog = nullptr;
        explicit operator bool() const { return controller || dialog; }
        bool operator==(const OpenC& other) const
        {
            return controller == other.controller && dialog == other.dialog;
        }
    };
    /** The dialogs, then the sub-controllers that cover them; the topmost last. */
    const std::vector<OpenC>& open() const { return m_vOpen; }
    /** The loop in which later work of this host runs, as OBS::LaterAt counts them: 0 is the outermost one.
     */
    size_t level() const;
    std::weak_ptr<void> hostLife() const { return m_spLife; }
    /** The dialog in which the host stands, or the host itself when it is a dialog. Null for a host that is
     * no widget, and until the host first makes a page active. */
    DialogC* aroundDialog() const { return m_poInDialog; }
    void leaveDialog() { m_poInDialog = nullptr; }
    /** The host that owns this controller; null for all other hosts. */
    virtual AppBaseC* aboveHost() const { return nullptr; }

protected:
    /** Brings the open pages to life: the dialog at once, sub-controllers as later work. */
    void activateOpen();
    /** Calls Run, OnInitController (only the first time) and OnControllerActivated, each time the controller
     * is made active. */
    static void start(ControllerC& controller);
    /** Called when no page of the host is open any more: ends the host with this code. */
    virtual void endEmpty(long code) { (void)code; }
    /** Whether the dialog has to live as long as the host, so that DestroyDialog refuses it. */
    virtual bool needs(const DialogC&) const { return false; }
    /** Closes all open pages of the host. */
    void closeAll(long code);

private:
    friend class DialogC;
    friend class ControllerC;
    friend class TabbedControllerC;
    friend class TabbedDialogC;
    friend class AppMgntC;
    friend class StageC;

    /** A page that has closed and is still to be told so, and the host that is to be told, too. */
    struct LeavingC {
        OpenC entry;
        std::weak_ptr<void> life;
        AppBaseC* host = nullptr;
        std::weak_ptr<void> hostLife;
    };
    using LeavingT = std::vector<LeavingC>;

    using IsSuchT = std::function<bool(const std::type_info&)>;

    /** Whether the host itself, or a controller, page or control in it, is of such a class. */
    bool holds(const IsSuchT& isSuch) const;
    static bool holds(WidgetC& widget, const IsSuchT& isSuch);

    void choose(const OpenC& entry, bool again);
    void comeToLifeLater(const OpenC& entry);
    const OpenC* topmost(bool dialog) const;
    bool isOpen(const OpenC& entry) const;
    void open(const OpenC& entry);
    /** Opens m_oFirst in a controller that has no open page, and likewise in the controllers behind its tabs.
     */
    static void reopen(ControllerC& controller);

    /** Takes a page off the open ones at once; the calls that tell of its closing follow as later work. */
    void closeEntry(const OpenC& entry, long code);
    /** Marks a page as closed, with all that is open in it, and adds them to `leaving` in the order in which
     * they are to be told. */
    static void leave(const OpenC& entry, AppBaseC* host, LeavingT& leaving);
    void leaveAll(LeavingT& leaving);
    static void tellClosed(const LeavingT& leaving, long code);
    /** Ends a host that has no open page: it would leave the user with an empty screen and nothing to press.
     */
    void endWhenEmpty();
    void finishClose(const OpenC& entry, const LeavingT& leaving, long code);

    /** Deletes a controller or dialog that the host no longer owns: at once while its closing is being told,
     * else as later work. */
    void discard(const OpenC& entry);
    /** Makes a host that is a widget, such as a combo box, known to its dialog, which the pages of the host
     * will cover. */
    void joinDialog();

    unsigned long m_ulType = 0;
    bool m_bInComboBox = false;
    std::map<long, std::unique_ptr<ControllerC>> m_mControllers;
    std::map<long, std::unique_ptr<DialogC>> m_mDialogs;
    std::vector<OpenC> m_vOpen;
    /** Open pages that come to life when the running handler has returned. */
    std::vector<OpenC> m_vPending;
    /** The page with which the host begins when it is opened again: the lowest one that was open before. */
    OpenC m_oFirst;
    /** The page whose closing the host is being told now: it may be deleted at once. */
    OpenC m_oClosing;
    /** The host has come to life. Pages made active before that come to life together with it. */
    bool m_bAlive = false;
    /** No page of the host has been shown since it was opened: a page made active now replaces the one chosen
     * before, instead of covering it. */
    bool m_bFresh = true;
    /** From OnInitController on, a dialog that is made active is initialised at once. */
    bool m_bInitialising = false;
    DialogC* m_poInDialog = nullptr;
    std::shared_ptr<void> m_spLife = std::make_shared<char>();
};

}  // namespace GUI
