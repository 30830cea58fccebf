#pragma once

#include "GUI_Dialog.h"
#include "OBS_Observer.h"
#include "UTL_Command.h"

namespace GUI {

/** Base of the menus: entries that are chosen with F1, ENTER, a tap or their digit. */
class MenuBaseC : public GeneralDialogC {
public:
    short GetSelected() const override;
    /** False for an unknown entry. */
    bool SetSelected(short id);

    void OnF1Pressed() override;

    void arrange(const RectT& room) override;
    void writeTo(ScreenT& screen) override;
    bool handleKey(wchar_t key) override;
    void handleTap(PointT point) override;

protected:
    struct ItemT {
        short id = 0;
        unsigned short token = 65535;
        unsigned long application = 0;
        StringC text;
        int bitmap = 490;
        std::unique_ptr<UTL::CommandI> command;
        bool enabled = true;
    };

    MenuBaseC();

    short add(ItemT item);
    ItemT* find(short id);
    /** An enabled entry was chosen; it is the selected one. */
    virtual void choose(ItemT& item) = 0;
    virtual int columns() const { return 1; }

private:
    void press(int index);
    /** Entries shown at once; the others are on further pages. */
    int pageSize() const;
    RectT rectOf(int index) const;
    bool moveTo(int index);

    std::vector<ItemT> m_vItems;
    int m_iSelected = 0;
};

/** A menu of texts. */
class MenuDialogC : public MenuBaseC {
public:
    /** Both answer the id, -1 when refused. Without an id the entry gets the next number. */
    short AddItemTok(unsigned short token, unsigned long application = 0, short id = -1);
    short AddItemStr(const StringC& text, short id = -1);
    bool DisableMenuItem(short id);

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

    /** An entry without command calls OnSelectionDone. */
    ResultT AddItem(int bitmap, unsigned short token, unsigned long application,
                    std::unique_ptr<UTL::CommandI> command, short id);
    ResultT ArrangeItems() { return MR_Ok; }
    bool DisableItem(short id);

    /** Remembers the selected entry under this key until the instrument is switched off. */
    void KeepState(unsigned long key, unsigned long = 0);

    void OnPreShow() override;
    void OnHide() override;

protected:
    void choose(ItemT& item) override;
    int columns() const override { return 3; }

private:
    unsigned long m_ulStateKey = 0;
};

}  // namespace GUI
