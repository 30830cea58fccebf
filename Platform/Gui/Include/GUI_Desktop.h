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

    /** 0 = nothing; with 13 to 18 the hotkey counts as F1 to F6. */
    void SetHotkeyCommand(int hotkey, unsigned long commandId);
    unsigned long GetHotkeyCommand(int hotkey) const;

    /** Not owned. */
    void SetCommandListing(UTL::CommandListingI* listing) { m_poListing = listing; }
    UTL::CommandListingI* GetCommandListing() const { return m_poListing; }
    void SetUserCommandFactory(UserCommandFactoryI* factory) { m_poFactory = factory; }

    /** Message line; replaces the text shown. */
    void MessageShow(const StringC& text, unsigned long seconds, bool = true);
    void MessageShow(unsigned short token, unsigned long application, unsigned long seconds, bool = true);

    const StringC& GetMessageText() const { return m_sMessage; }

    void IconStatusSet(Icons icon, unsigned long word);
    unsigned long IconStatusGet(Icons icon, int type = 1) const;
    void ShowIcons() { m_bIcons = true; }
    void HideIcons() { m_bIcons = false; }

    /** The innermost active one; in place of a page its tabbed controller. */
    ControllerC* GetCurrentController() const;
    DialogC* GetCurrentWindow() const;
    /** The same, or what lies below a message box: the box does not show what a page tells. */
    DialogC* GetCurrentPage() const;
    /** The definition on the bar; null when the bar shows none. */
    const FKDef* FKDefinitionGet(FncKeys key) const;

    /** Kept in order, for later reading. */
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
    /** Called with the screen as it is, then with each new one. */
    void OnScreen(std::function<void(const ScreenT&)> listener);
    /** Hands the screen to the listener when it changed; the loop does this after every event. */
    void Publish();

    // What the input brings
    void pressFixKey(FixKeys key);
    void pressCalculator();
    void pressHotkey(int hotkey);
    void pressIcon(Icons icon);
    /** Keys and icons let go of their commands. */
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

/** The task of the applications. When it stops, they go from the top, then the commands of keys and icons. */
class DesktopTaskC : public BSS::TSK::TaskC {
public:
    void stop(BSS::TSK::StopModeT mode) override;
};

/** Refreshes the controls of the active dialog. */
void RefreshActualDialog();

/** Shows the hourglass at once, for as long as it lives; may be nested. */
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

/** A lock that holds while one of its objects lives. */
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

/** The desktop asks its commands whether they can start, but starts none. */
using LockCmdExecuteC = ScopeLockC<struct CmdExecuteTagT>;
using LockCoordSysCmdExecuteC = ScopeLockC<struct CoordSysCmdExecuteTagT>;

/** Shows the icons of one sensor for as long as it lives. */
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

/** Drawing locks have no effect: the screen is published once an event. */
struct BeginEndDrawC {
    explicit BeginEndDrawC(DialogC*) {}
};

}  // namespace GUI
