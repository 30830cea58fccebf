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
 * A host: it owns controllers and dialogs by id and knows which of them are open, the topmost last.
 * Applications and controllers are hosts, and also some dialogs and combo boxes; what these open lies on top
 * of the dialog. Choosing answers at once; what was chosen comes to life when the handler has returned.
 * An id in use is taken over by the new object; the old one goes. A sub-controller covers the dialogs, and
 * what was open beneath appears as it was left when the upper one has closed.
 */
class AppBaseC {
public:
    AppBaseC();
    AppBaseC(const AppBaseC& other);
    AppBaseC& operator=(const AppBaseC&) = delete;
    virtual ~AppBaseC();

    /** The command id that started it. */
    void SetType(unsigned long type) { m_ulType = type; }
    unsigned long GetType() const { return m_ulType; }
    void SetInComboBoxMode(bool inComboBox = true) { m_bInComboBox = inComboBox; }
    bool GetInComboBoxMode() const { return m_bInComboBox; }
    void SetIsTabbedDialog(bool) {}

    bool AddController(long id, ControllerC* controller, bool active = false);
    /** Null if none. */
    ControllerC* GetController(long id) const;
    /** With again, what is active already comes to life once more. */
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
    /** Also one that a sub-controller covers. */
    DialogC* GetActiveDialog() const;
    bool DestroyDialog(long id);
    void DestroyAllDialogs();

    /** Here the closed object may be destroyed; it goes at once. */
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
    /** Number of the loop in which its later work runs. */
    size_t level() const;
    std::weak_ptr<void> hostLife() const { return m_spLife; }
    /** The dialog in which the host stands, or which it is; null for applications and controllers. */
    DialogC* aroundDialog() const { return m_poInDialog; }
    void leaveDialog() { m_poInDialog = nullptr; }
    /** The host that owns it; null for others than controllers. */
    virtual AppBaseC* aboveHost() const { return nullptr; }

protected:
    /** Brings what is open to life: the dialog at once, sub-controllers as later work. */
    void activateOpen();
    /** Run and its kin, each time a controller is made active. */
    static void start(ControllerC& controller);
    /** Ends with the code once nothing is left to show. */
    virtual void endEmpty(long code) { (void)code; }
    /** A dialog that goes with the host only. */
    virtual bool needs(const DialogC&) const { return false; }
    /** Closes everything that is open in it. */
    void closeAll(long code);

private:
    friend class DialogC;
    friend class ControllerC;
    friend class TabbedControllerC;
    friend class TabbedDialogC;
    friend class AppMgntC;
    friend class StageC;

    /** Someone who has to be told of a closing, and the host that hears of it. */
    struct LeavingC {
        OpenC entry;
        std::weak_ptr<void> life;
        AppBaseC* host = nullptr;
        std::weak_ptr<void> hostLife;
    };
    using LeavingT = std::vector<LeavingC>;

    using IsSuchT = std::function<bool(const std::type_info&)>;

    /** Whether it, or anything in it, is of such a class. */
    bool holds(const IsSuchT& isSuch) const;
    static bool holds(WidgetC& widget, const IsSuchT& isSuch);

    void choose(const OpenC& entry, bool again);
    void comeToLifeLater(const OpenC& entry);
    const OpenC* topmost(bool dialog) const;
    bool isOpen(const OpenC& entry) const;
    void open(const OpenC& entry);
    /** Opens it with what it began with the last time. */
    static void reopen(ControllerC& controller);

    /** Takes the entry off the open ones at once; the calls follow as later work. */
    void closeEntry(const OpenC& entry, long code);
    /** Marks the entry closed with all that is in it, and lists who is to be told, in this order. */
    static void leave(const OpenC& entry, AppBaseC* host, LeavingT& leaving);
    void leaveAll(LeavingT& leaving);
    static void tellClosed(const LeavingT& leaving, long code);
    /** A page that shows nothing would leave the user with nothing to press. */
    void endWhenEmpty();
    void finishClose(const OpenC& entry, const LeavingT& leaving, long code);

    /** Deletes what has left the tables: at once when its closing is being told, else as later work. */
    void discard(const OpenC& entry);
    /** A host that stands in a dialog makes itself known there: its pages cover the dialog. */
    void joinDialog();

    unsigned long m_ulType = 0;
    bool m_bInComboBox = false;
    std::map<long, std::unique_ptr<ControllerC>> m_mControllers;
    std::map<long, std::unique_ptr<DialogC>> m_mDialogs;
    std::vector<OpenC> m_vOpen;
    /** Chosen, and about to come to life. */
    std::vector<OpenC> m_vPending;
    /** What it begins with when it is opened again. */
    OpenC m_oFirst;
    /** The entry whose closing is being told: it may be deleted at once. */
    OpenC m_oClosing;
    /** What is chosen now comes to life by itself. */
    bool m_bAlive = false;
    /** Nothing of it has been shown since it was opened: a new choice takes the place of the earlier one. */
    bool m_bFresh = true;
    /** From OnInitController on, chosen dialogs are initialised at once. */
    bool m_bInitialising = false;
    DialogC* m_poInDialog = nullptr;
    std::shared_ptr<void> m_spLife = std::make_shared<char>();
};

}  // namespace GUI
