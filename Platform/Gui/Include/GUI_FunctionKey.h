#pragma once

#include <array>
#include <optional>

#include "GUI_Words.h"

/** F1 to F6, then SHIFT+F1 to SHIFT+F6. */
enum FncKeys {
    KEY_F1,
    KEY_F2,
    KEY_F3,
    KEY_F4,
    KEY_F5,
    KEY_F6,
    KEY_SHIFT_F1,
    KEY_SHIFT_F2,
    KEY_SHIFT_F3,
    KEY_SHIFT_F4,
    KEY_SHIFT_F5,
    KEY_SHIFT_F6
};

/** Keys with a command of their own. */
enum FixKeys { KEY_USER = 0, KEY_PROG = 2, KEY_HOTKEY_SETTINGS = 3 };

/** Exit codes of dialogs, controllers and applications; further ones pass unchanged. */
enum ExitCodeT : long { EC_KEY_CONT = 1, EC_KEY_BACK = 2, EC_KEY_QUIT = 3 };

namespace GUI {

/** What a function key calls. */
class FunctionKeyI {
public:
    virtual ~FunctionKeyI() = default;

    virtual void OnF1Pressed() {}
    virtual void OnF2Pressed() {}
    virtual void OnF3Pressed() {}
    virtual void OnF4Pressed() {}
    virtual void OnF5Pressed() {}
    virtual void OnF6Pressed() {}
    virtual void OnSHF1Pressed() {}
    virtual void OnSHF2Pressed() {}
    virtual void OnSHF3Pressed() {}
    virtual void OnSHF4Pressed() {}
    virtual void OnSHF5Pressed() {}
    virtual void OnSHF6Pressed() {}
    virtual void OnSpecialKey() {}

    /** Calls the operation of that key. */
    void press(FncKeys key);
};

}  // namespace GUI

/** The definition of a function key. A text counts before a token. A definition without a label that is not
 * active is empty. */
struct FKDef : GUI::WordsT {
    FKDef() = default;
    FKDef(unsigned short token, GUI::FunctionKeyI* receiver, bool active = true,
          unsigned long application = 0)
        : WordsT(token, application), active(active), receiver(receiver)
    {
    }
    FKDef(const StringC& text, GUI::FunctionKeyI* receiver, bool active = true)
        : WordsT(text), active(active), receiver(receiver)
    {
    }

    bool IsEmpty() const { return token == NO_TOKEN && text.IsEmpty() && !active; }
    StringC GetLabel() const { return shown(); }

    bool active = false;
    GUI::FunctionKeyI* receiver = nullptr;
};

namespace GUI {

using ::FKDef;

/** The function keys of one dialog, controller, application or control. */
class FunctionKeyEventI : public FunctionKeyI {
public:
    FunctionKeyEventI() = default;
    /** Keys that call operations of the original call those of the copy. */
    FunctionKeyEventI(const FunctionKeyEventI& other);
    FunctionKeyEventI& operator=(const FunctionKeyEventI&) = delete;

    /** Defines a key, and shows it again when it was hidden or its set was taken off the bar. An empty
     * definition removes the key, so that the bar shows the key of the next set, such as that of the
     * controller behind its dialog. */
    void SetFunctionKey(FncKeys key, const FKDef& definition);
    void SetFunctionKey(FncKeys key, unsigned short token, FunctionKeyI* receiver = nullptr,
                        bool active = true);

    /** Empty when the key is not defined here. */
    FKDef GetFunctionKey(FncKeys key) const;

    /** A hidden or disabled key still covers the same key of the sets behind this one. */
    void HideFunctionKey(FncKeys key);
    void DisableFunctionKey(FncKeys key);
    void EnableFunctionKey(FncKeys key);

    /** Take the whole set off the bar, bring it back, empty it. */
    void DeactivateFunctionKeys() { m_bOnBar = false; }
    void ActivateFunctionKeys() { m_bOnBar = true; }
    void ResetFunctionKeys();

    struct KeyC {
        FKDef definition;
        bool hidden = false;
    };

    /** The key as it stands on the bar; null when this set does not cover it. */
    const KeyC* keyOnBar(FncKeys key) const;

private:
    std::array<std::optional<KeyC>, 12> m_aKeys;
    bool m_bOnBar = true;
};

}  // namespace GUI
