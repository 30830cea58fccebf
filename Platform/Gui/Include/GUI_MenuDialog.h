#pragma once

#include "GUI_Dialog.h"
#include "OBS_Observer.h"
#include "UTL_Command.h"

namespace GUI {

/** Base of the menus: big entries, chosen with F1, ENTER, a tap or their digit. */
class MenuBaseC : public GeneralDialogC {
public:
    /** -1 while the menu is empty. */
    short GetSelected() const override;
    /** False for an unknown entry. */
    bool SetSelected(short id);

    void OnF1Pressed() override;
    /** Marks an entry that can be chosen, if there is one. */
    void OnDialogActivated() override;

    void writeTo(ScreenT& screen) override;
    bool handleKey(wchar_t key) override;
    void handleTap(PointT point) override;

protected:
    struct ItemT : WordsT {
        short id = 0;
        int bitmap = 490;
        std::unique_ptr<UTL::CommandI> command;
        bool enabled = true;
    };

    enum FormT { FORM_LINES, FORM_TILES };

    explicit MenuBaseC(FormT form);

    bool HasTiles() const { return m_eForm == FORM_TILES; }

    /** Without an id the entry gets the next number; -1 when the id is taken. */
    short add(ItemT item);
    void ClearItems() { m_vItems.clear(); }
    bool disable(short id);

    /** Called when the user has chosen an entry that is enabled. */
    virtual void choose(ItemT& item) = 0;

private:
    int indexOf(short id) const;
    int count() const { return static_cast<int>(m_vItems.size()); }
    /** How many entries stand side by side, and how many one below the other; the rest stands on further
     * pages. */
    int columns() const;
    int rows() const;
    int pageSize() const { return columns() * rows(); }
    RectT rectOf(int index) const;
    void moveTo(int index);
    void press(int index);

    FormT m_eForm;
    std::vector<ItemT> m_vItems;
    int m_iSelected = 0;
};

/** A menu of texts, or of tiles when its class wants them. */
class MenuDialogC : public MenuBaseC {
public:
    explicit MenuDialogC(FormT form = FORM_LINES) : MenuBaseC(form) {}

    /** Both answer the id, -1 when refused. */
    short AddItemTok(unsigned short token, unsigned long application = 0, short id = -1);
    short AddItemStr(const StringC& text, short id = -1);
    bool DisableMenuItem(short id) { return disable(id); }

    /** Notifies 1 with the id of a chosen entry. */
    OBS::SubjectC* GetSubject() { return &m_oSubject; }

protected:
    void choose(ItemT& item) override;

private:
    OBS::SubjectC m_oSubject;
};

/** A menu of tiles with pictures. */
class GraphMenuDialogC : public MenuBaseC {
public:
    enum ResultT { MR_Ok = 0, MR_Failed = 1 };

    GraphMenuDialogC() : MenuBaseC(FORM_TILES) {}

    /** An entry without a command calls OnSelectionDone. */
    ResultT AddItem(int bitmap, unsigned short token, unsigned long application,
                    std::unique_ptr<UTL::CommandI> command, short id);
    ResultT ArrangeItems() { return MR_Ok; }
    bool DisableItem(short id) { return disable(id); }

    /** Remembers the selected entry under this key until the instrument is switched off. */
    void KeepState(unsigned long key, unsigned long application = 0);

    void OnPreShow() override;
    void OnHide() override;

protected:
    void choose(ItemT& item) override;

private:
    unsigned long m_ulStateKey = 0;
    unsigned long m_ulStateOwner = 0;
};

}  // namespace GUI
