#pragma once

#include <functional>
#include <memory>

#include "BSS_Task.h"
#include "GUI_FunctionKey.h"
#include "GUI_Screen.h"
#include "UTL_Command.h"

/** Status icons of the desktop. */
enum Icons {
    ICON_POSITION = 0,
    ICON_SATELLITES_VISIBLE = 1,
    ICON_SATELLITES_USED = 2,
    ICON_REAL_TIME = 3,
    ICON_LOGGING = 4,
    ICON_BLUETOOTH = 5,
    ICON_LINES_AREAS = 6,
    ICON_MEMORY = 7,
    ICON_BATTERY = 8,
    ICON_QUICK_CODE = 12,
    ICON_INSTRUMENT_MODE = 13,
    ICON_INSTRUMENT_CONFIG = 14,
    ICON_INSTRUMENT_SELECTION = 15,
    ICON_COUNT = 16
};

namespace GUI {

class ControllerC;
class DialogC;

/** Makes the commands of the hotkeys. */
class UserCommandFactoryI {
public:
    virtual ~UserCommandFactoryI() = default;
    /** Null when the command cannot be made now. */
    virtual std::unique_ptr<UTL::CommandI> Create(unsigned long commandId) = 0;
};

/** What stands around the pages: fixed keys, hotkeys, status icons, message line, function-key bar. */
class DesktopC {
public:
    static constexpr int HOTKEYS = 13;

    static DesktopC* Instance();

    /** The desktop owns the command; null takes it away. */
    void SetFixKeyCommand(FixKeys key, std::unique_ptr<UTL::CommandI> command);
    void SetCalculatorCommand(std::unique_ptr<UTL::CommandI> command);
    void SetCommand(Icons icon, std::unique_ptr<UTL::CommandI> command);

    /** Command id 0 frees the hotkey; the ids 13 to 18 make it act as F1 to F6. */
    void SetHotkeyCommand(int hotkey, unsigned long commandId);
    unsigned long GetHotkeyCommand(int hotkey) const;

    /** The desktop owns neither the listing nor the factory. */
    void SetCommandListing(UTL::CommandListingI* listing) { m_poListing = listing; }
    UTL::CommandListingI* GetCommandListing() const { return m_poListing; }
    void SetUserCommandFactory(UserCommandFactoryI* factory) { m_poFactory = factory; }

    /** Shows a text in the message line of the desktop for so many seconds, in place of the one before. */
    void MessageShow(const StringC& text, unsigned long seconds, bool = true);
    void MessageShow(unsigned short token, unsigned long application, unsigned long seconds, bool = true);

    const StringC& GetMessageText() const { return m_sMessage; }

    void IconStatusSet(Icons icon, unsigned long word);
    unsigned long IconStatusGet(Icons icon, int type = 1) const;
    void ShowIcons() { m_bIcons = true; }
    void HideIcons() { m_bIcons = false; }

    /** The controller of the page that the user works with; for a page behind a tab, the tabbed controller.
     */
    ControllerC* GetCurrentController() const;
    /** The dialog that gets the keys: a page or a message box. Null when there is none. */
    DialogC* GetCurrentWindow() const;
    /** As GetCurrentWindow, but beneath a message box the page: a text in the message line of a box would
     * never be shown. */
    DialogC* GetCurrentPage() const;
    /** The definition of the function key on the bar; null when the key is hidden or nobody defines it, as
     * with PAGE and HELP. */
    const FKDef* FKDefinitionGet(FncKeys key) const;

    /** Keeps a message whose box was suppressed, so that a program can read later what the user was not told.
     */
    void BufferModalDialogMessage(int type, unsigned long number, const StringC& text);
    struct BufferedMessageC {
        int type;
        unsigned long number;
        StringC text;
    };
    const std::vector<BufferedMessageC>& GetBufferedMessages() const { return m_vBuffered; }

    /** Shows the texts of the new language. */
    void LanguageChange();
    void UpdateFunctionKeys() {}
    /** 2 capitals on, 4 capitals locked. */
    void StatusSCQIs(int state) { m_iCapitals = state; }

    /** The screen as it is now. */
    ScreenT GetScreen() const;
    /** Sets who hears of the screen: the listener is called with the present one, then with each new one. */
    void OnScreen(std::function<void(const ScreenT&)> listener);
    /** Hands the screen to the listener when it changed; the loop does this after every event. */
    void Publish();

    // What the user has pressed
    void pressFixKey(FixKeys key);
    void pressCalculator();
    void pressHotkey(int hotkey);
    void pressIcon(Icons icon);
    /** Deletes the commands of keys and icons, and forgets the hotkeys, the listing and the factory. */
    void releaseCommands();

private:
    DesktopC();

    void execute(UTL::CommandI* command);

    std::array<std::unique_ptr<UTL::CommandI>, 4> m_aFixKeys;
    std::unique_ptr<UTL::CommandI> m_upCalculator;
    std::array<std::unique_ptr<UTL::CommandI>, ICON_COUNT> m_aIconCommands;
    std::array<unsigned long, HOTKEYS> m_aHotkeys{};
    std::array<unsigned long, ICON_COUNT> m_aIcons{};
    bool m_bIcons = true;
    int m_iCapitals = 0;
    UTL::CommandListingI* m_poListing = nullptr;
    UserCommandFactoryI* m_poFactory = nullptr;
    StringC m_sMessage;
    unsigned long m_ulMessageCall = 0;
    std::vector<BufferedMessageC> m_vBuffered;
    std::function<void(const ScreenT&)> m_fListener;
    std::optional<ScreenT> m_oPublished;
};

/** The task in which the applications run. When it stops, it deletes them from the top one down, then the
 * commands of keys and icons. */
class DesktopTaskC : public BSS::TSK::TaskC {
public:
    void stop(BSS::TSK::StopModeT mode) override;
};

/** Refreshes the controls of the active dialog, unless the user has entered something there. */
void RefreshActualDialog();

/** Shows the hourglass at once and for as long as the object lives. Objects may be nested. */
class HourGlasC {
public:
    explicit HourGlasC(bool show = true);
    HourGlasC(const HourGlasC&) = delete;
    HourGlasC& operator=(const HourGlasC&) = delete;
    ~HourGlasC();

    static bool IsShown();

private:
    bool m_bShow;
};

/** A lock that holds as long as any object of the class lives. The tag tells one lock from another. */
template <class Tag>
class ScopeLockC {
public:
    ScopeLockC() { ++s_iCount; }
    ScopeLockC(const ScopeLockC&) : ScopeLockC() {}
    ScopeLockC& operator=(const ScopeLockC&) = default;
    ~ScopeLockC() { --s_iCount; }

    static bool IsLocked() { return s_iCount > 0; }

private:
    static inline int s_iCount = 0;
};

/** While locked, keys and icons still ask their command whether it can start, but start none. */
using LockCmdExecuteC = ScopeLockC<struct CmdExecuteTagT>;
using LockCoordSysCmdExecuteC = ScopeLockC<struct CoordSysCmdExecuteTagT>;

/** From Switch on, the icon for the sensor in use shows the sensor given. When the object ends, the icon is
 * as before. */
class MeasIconsSwitcherC {
public:
    ~MeasIconsSwitcherC();
    /** 1 GNSS, 2 total station. */
    void Switch(unsigned long sensor);

private:
    std::optional<unsigned long> m_oBefore;
};

class LoggingC {
public:
    static void AddString(const StringC& text);
};

/** Has no effect: the screen is published as a whole, after each event. */
struct BeginEndDrawC {
    explicit BeginEndDrawC(DialogC*) {}
};

}  // namespace GUI
