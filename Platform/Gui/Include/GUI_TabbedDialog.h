#pragma once

#include "GUI_Controller.h"
#include "GUI_Dialog.h"

namespace GUI {

/** Pages behind tabs. All pages come to life with the dialog, also those not shown: whoever stores their
 * values finds every page filled in. */
class TabbedDialogC : public DialogC {
public:
    ~TabbedDialogC() override;

    bool AddPage(DialogC* dialog, unsigned short token, unsigned long application = 0);
    bool InsertPage(int index, DialogC* dialog, unsigned short token, unsigned long application = 0);
    /** Hands the dialog back undeleted; null for a page that does not exist. */
    DialogC* RemovePage(int index);
    void PageRedefinitionBegin() {}
    void PageRedefinitionEnd() {}

    int GetPageCount() const { return static_cast<int>(m_vPages.size()); }
    DialogC* GetDialogAtTabIndex(int index) const;
    bool SelectPage(int index);
    int GetActivePage() const { return m_iActive; }
    DialogC* GetActivePageDialog() const { return GetDialogAtTabIndex(m_iActive); }
    void SetTabStr(int index, const StringC& text);

    /** Each of these calls goes on to every page, in tab order. */
    void RefreshControls() override;
    void UpdateData() override;
    void OnDialogClosed(long code) override;
    /** Checks all pages, and shows the one with the first bad control. */
    InputValidationC::ResultT ValidateInput(BaseCtrlC*& bad) override;

    void arrange(const RectT& room) override;
    void writeTo(ScreenT& screen) override;
    std::vector<ControllerC*> pageControllers() const override;
    std::vector<AppBaseC*> hostsInside() const override;
    void markClosed() override;

    /** A page is a dialog, or a controller of the tabbed controller with the dialog it shows now. */
    struct PageC {
        std::unique_ptr<DialogC> dialog;
        ControllerC* controller = nullptr;
        WordsT words;
        bool alive = false;

        DialogC* shown() const { return dialog ? dialog.get() : controller->GetActiveDialog(); }
        /** The words on the tab. A page without words for its tab shows its caption or title there. */
        StringC GetText() const;
    };
    const std::vector<PageC>& pages() const { return m_vPages; }
    /** Index of the page, -1 when the dialog is none of the pages. */
    int indexOf(const DialogC& dialog) const;
    /** Next or previous tab, around the end. */
    void turnPage(int step);
    /** The tab at this place, -1 none. */
    int tabAt(PointT point) const;

private:
    friend class AppBaseC;
    friend class StageC;
    friend class TabbedControllerC;

    bool insert(int index, PageC page);
    bool hasTab(const ControllerC* controller) const;
    void activatePages() override;
    void activateNewPages();
    void tellTabChange(int old);

    std::vector<PageC> m_vPages;
    int m_iActive = -1;
    TabbedControllerC* m_poController = nullptr;
    std::vector<RectT> m_vTabs;
    bool m_bPagesAlive = false;
};

/** Controllers behind tabs, each with pages of its own. */
class TabbedControllerC : public ControllerC {
public:
    explicit TabbedControllerC(ControllerC* parent = nullptr);
    explicit TabbedControllerC(ApplicationC* application);
    ~TabbedControllerC() override;

    /** False when the controller refuses to run in tabs; it stays the caller's then. */
    bool AddPage(ControllerC* controller, unsigned long application, unsigned short token);
    ControllerC* GetPageController(int index) const;
    TabbedDialogC* GetTabbedDialog() const { return m_poDialog; }
    bool SelectPage(int index) { return m_poDialog->SelectPage(index); }
    int GetActivePage() const { return m_poDialog->GetActivePage(); }
    void SetTabStr(int index, const StringC& text) { m_poDialog->SetTabStr(index, text); }

    /** Number of page controllers, also of those whose tab was removed. */
    int GetNumControllers() const override { return static_cast<int>(m_vPages.size()); }
    /** The page shown, unless a sub-controller lies on top. */
    ControllerC* GetActiveController() const override;

    virtual void OnTabChange(unsigned char newPage, unsigned char oldPage) { (void)newPage, (void)oldPage; }
    virtual void OnPostSelectTab() {}

    std::vector<ControllerC*> pages() const override;
    bool confirmAll() override;

protected:
    bool needs(const DialogC& dialog) const override { return &dialog == m_poDialog; }

private:
    void addTabs();

    TabbedDialogC* m_poDialog = new TabbedDialogC;
    std::vector<std::unique_ptr<ControllerC>> m_vPages;
};

}  // namespace GUI
