#pragma once

#include <functional>
#include <memory>

#include "GUI_Screen.h"

namespace GUI {

class DialogC;

/**
 * Anything with a place on the screen.
 *
 * The operations with a small first letter are the contract between the stage, the dialogs and what stands
 * in them: a dialog gives its widgets their rectangles (arrange), the stage has them written into the screen
 * value and brings them keys and taps. A key goes first to the dialog's OnKeyPress, then to the widget in
 * focus, then to the dialog, which moves the focus. An open edit is ended by the stage, as an event of its
 * own, before a function key or a tap elsewhere is handled. When the widget in focus is gone, hidden or
 * disabled, the stage moves the focus on.
 */
class WidgetC {
public:
    WidgetC() = default;
    WidgetC(const WidgetC&) = delete;
    WidgetC& operator=(const WidgetC&) = delete;
    virtual ~WidgetC();

    virtual void SetId(long id) { m_lId = id; }
    long GetId() const { return m_lId; }
    void SetType(unsigned long type) { m_ulType = type; }
    unsigned long GetType() const { return m_ulType; }

    /** The widget of that id below this one, null if none; deep also looks into widgets inside widgets. */
    WidgetC* Find(long id, bool deep = true);

    RectT GetSize() const { return m_oRect; }
    virtual void SetWidth(short width) { m_oRect.width = width; }

    /** Takes the widget off the dialog or host it belongs to; it is deleted when the running handler has
     * returned. A modal dialog stays, it belongs to its maker. */
    void Destroy();

    virtual void OnPreShow() {}
    virtual void OnShow() {}
    virtual void OnHide() {}
    virtual void OnFocusGot() {}
    virtual void OnFocusLost() {}

    // The contract with the stage

    /** Adds what the user sees of the widget to the screen. Never called for an invisible widget. */
    virtual void writeTo(ScreenT&) {}
    virtual bool isVisible() const { return true; }

    /** Whether the widget can have the focus now. */
    virtual bool canTakeFocus() const { return false; }
    bool hasFocusNow() const;

    /** True when it took the key. */
    virtual bool handleKey(wchar_t) { return false; }
    /** Handles a tap inside the rectangle of the widget, which has the focus already if it can take it. */
    virtual void handleTap(PointT) {}

    /** Whether the user is typing into the widget or has its list open. */
    virtual bool isEditing() const { return false; }
    /** Whether a tap at this place is meant for the widget while the user edits it. */
    virtual bool covers(PointT point) const { return m_oRect.Contains(point); }
    /** Ends the edit: with `accept` what was typed counts, else the old value is back. */
    virtual void endEdit(bool accept) { (void)accept; }

    /** Called for a widget that is a host when the last of the pages that it had opened has closed, with the
     * code of that page. */
    virtual void pagesClosed(long code) { (void)code; }

    virtual void forEachChild(const std::function<void(WidgetC&)>&) {}
    /** Gives up a widget inside this one; null when this one does not own it. */
    virtual std::unique_ptr<WidgetC> takeChild(WidgetC&) { return nullptr; }

    WidgetC* parent() const { return m_poParent; }
    void setParent(WidgetC* parent) { m_poParent = parent; }
    virtual void setRect(const RectT& rect) { m_oRect = rect; }
    /** The dialog in which the widget stands, or the widget itself when it is a dialog; null when it stands
     * nowhere. */
    DialogC* dialog();
    /** Expires with the widget. */
    std::weak_ptr<void> life() const { return m_spLife; }

private:
    long m_lId = 0;
    unsigned long m_ulType = 0;
    RectT m_oRect;
    WidgetC* m_poParent = nullptr;
    std::shared_ptr<void> m_spLife = std::make_shared<char>();
};

/** A widget without a value; also the empty line of a page. */
class WindowC : public WidgetC {
public:
    /** False when it cannot take the focus. */
    virtual bool SetFocus();
    bool IsWindowVisible();
    void Invalidate() {}
};

}  // namespace GUI
