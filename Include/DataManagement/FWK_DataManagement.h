#pragma once

#include "DataManagement/FWK_DataManagementModel.h"

#include "Framework/FWK_ExecuteTester.h"
#include "Jobs/FWK_JobChanges.h"
#include "Jobs/FWK_JobHelper.h"
#include "Jobs/FWK_SystemOfJob.h"

#include "GUI_Application.h"
#include "GUI_ListDyn.h"
#include "GUI_TabbedDialog.h"
#include "GUI_TableDialog.h"

namespace FWK {

/** A page with one table; its keys work with the selected row. */
class DataManagementPageC : public GUI::ControllerC, public OBS::CommandC {
public:
    /** On its subject. */
    enum NotificationT : unsigned short {
        /** The title may have changed. */
        NC_ON_CHILD_CONTROLLER_CLOSED = 1,
        /** Data: bits of the pages that have to read the job again. */
        NC_ON_FILTERSETTINGS_CHANGED = 2,
        /** A line or area was opened or closed for measuring. */
        NC_ON_USE_PRESSED = 3
    };

    DataManagementModelC* GetModel() const
    {
        return static_cast<DataManagementModelC*>(ControllerC::GetModel());
    }
    OBS::SubjectC* GetSubject() { return &m_oSubject; }
    GUI::TableDialogC* GetTableDialog() const { return m_poDialog; }

    /** With a mark while the job hides entries. */
    virtual StringC GetPageTitle() const = 0;
    /** Reads the job again. */
    void onFilterSettingsChanged();
    /** The same when others have changed it; does not end a search. */
    virtual void Follow() = 0;

    bool CanRun(GUI::WhereToRunFlagT where) override { return where & GUI::RUN_IN_TABS; }
    void OnInitController() override { RefreshKeys(); }
    void OnTabActivated() override { onFilterSettingsChanged(); }
    void OnControllerClosed(long code) override;
    void OnActiveControllerClosed(long id, long code) override;
    void OnF1Pressed() override { Close(EC_KEY_CONT); }
    void OnSHF5Pressed() override;
    /** Here the user looks at the job and changes it; elsewhere they choose something for another page. */
    bool IsForEditing() const;

protected:
    DataManagementPageC(DataManagementModelC* model, DMSettingsC::PageViewT view);

    /** The view of the table is remembered when the page closes with F1. */
    void ShowTable(GUI::ListDynCtrlC* list, int view);
    GUI::ListDynCtrlC* GetList() const { return m_poList; }
    virtual void KeepView(int view) const = 0;
    /** Those that need a selected row. */
    virtual void RefreshKeys() = 0;
    /** Whether the filter hides something of the job. */
    virtual bool HasHidden() const = 0;

    /** Neither to choose only, nor without a job. */
    bool HasKeys() const
    {
        return GetModel()->GetDatabase() &&
               GetModel()->GetSettings()->GetFunctionalityMode() != FilterChoicesC::FM_Chooser;
    }

private:
    void OnListEvent(unsigned short code, unsigned long data);
    void tellWhenEmpty();

    DMSettingsC::PageViewT m_eView;
    GUI::TableDialogC* m_poDialog = nullptr;
    GUI::ListDynCtrlC* m_poList = nullptr;
    OBS::SubjectC m_oSubject;
    OBS::ObserverC m_oListObserver;
    JobChangesC m_oChanges;
};

/** The points of a job. */
class DataManagementPointControllerC : public DataManagementPageC {
public:
    explicit DataManagementPointControllerC(DataManagementModelC* model);
    /** Alone, to choose one of the points. */
    explicit DataManagementPointControllerC(PointListIteratorC* points);

    StringC GetPageTitle() const override;

    void OnF2Pressed() override;
    void OnF3Pressed() override;
    void OnF4Pressed() override;
    void OnSHF4Pressed() override;
    void OnActiveControllerClosed(long id, long code) override;

private:
    void KeepView(int view) const override;
    void Follow() override;
    void RefreshKeys() override;
    bool HasHidden() const override;
    PointListIteratorC& points() const { return *GetModel()->GetPointListIterator(); }
};

/** The lines, or the areas, of a job. */
class DataManagementFeatureControllerC : public DataManagementPageC {
public:
    DataManagementFeatureControllerC(DMFeatureTypeT type, DataManagementModelC* model);

    DMFeatureTypeT GetFeatureType() const { return m_eType; }
    StringC GetPageTitle() const override;

    void OnF2Pressed() override;
    void OnF3Pressed() override;
    /** Opens the selected one for measuring, or closes it. */
    void OnF4Pressed() override;
    void OnSHF4Pressed() override;
    void OnActiveControllerClosed(long id, long code) override;

private:
    void KeepView(int view) const override;
    void Follow() override;
    void RefreshKeys() override;
    bool HasHidden() const override { return features().SizeOfExtent() > 0; }
    bool isOpen() const;
    void OnSelection(unsigned short code, unsigned long data);
    FeatureListIteratorC& features() const;
    void OnDataManagementNotify(unsigned short code, unsigned long data);

    DMFeatureTypeT m_eType;
    OBS::ObserverC m_oNotifyObserver;
    OBS::ObserverC m_oSelectionObserver;
};

/** The map behind the last tab. It shows the job's data beside the lists and shares their selection. */
class DataManagementMapI {
public:
    virtual ~DataManagementMapI() = default;

    /** The lists of the other pages stand on what is selected here. */
    virtual void MoveLists() = 0;
    /** A mark for the title while the job hides entries. */
    virtual StringC GetFilterMark() const = 0;
    /** Notified like that of a page with a table. */
    virtual OBS::SubjectC* GetSubject() = 0;
};

/** The points, lines and areas of a job behind tabs, and a map of them. F1 leaves with the selected one,
 * which is in the model then. */
class DataManagementControllerC : public GUI::TabbedControllerC, public OBS::CommandC {
public:
    /**
     * Without a job, that of measurements. When lists are given only their pages appear. In a combo box it
     * serves as the chooser.
     */
    explicit DataManagementControllerC(ODM::DbDatabaseC* database = nullptr,
                                       PointListIteratorC* points = nullptr,
                                       LineListIteratorC* lines = nullptr, AreaListIteratorC* areas = nullptr,
                                       const DMSettingsC* settings = nullptr, bool inComboBox = false);

    DataManagementModelC* GetModel() const
    {
        return static_cast<DataManagementModelC*>(ControllerC::GetModel());
    }
    /** A bit of DMSettingsC::PageViewT. */
    DMSettingsC::PageViewT GetLastActivePage() const;
    /** Null when there is no such page. */
    GUI::TableDialogC* GetTableDialog(DMSettingsC::PageViewT page) const;

    /** With the job, and what its pages hide. */
    void ShowTitles();

    void OnTabChange(unsigned char newPage, unsigned char oldPage) override;
    void OnF1Pressed() override;

private:
    struct PageT {
        DMSettingsC::PageViewT view;
        DataManagementPageC* page;
    };

    int pagesToShow() const;
    void addPages();
    void addMap();
    bool isMap(unsigned char page) const { return m_poMap && page == m_vPages.size(); }
    void addPage(DMSettingsC::PageViewT view, DataManagementPageC* page, unsigned short token);
    void OnPageEvent(unsigned short code, unsigned long data);
    /** A program that lay above may have set another filter, or another language. */
    void OnOtherClosed(unsigned short code, unsigned long data);

    JobHelperC m_oJob;
    /** Who only chooses something has a page of their own below, which goes on in its system. */
    SystemOfJobC m_oSystem;
    /** In the order of the tabs. */
    std::vector<PageT> m_vPages;
    /** Behind them; null without a map. */
    DataManagementMapI* m_poMap = nullptr;
    OBS::MultipleObserverC m_oPageObserver;
    OBS::ObserverC m_oOthersClosed;
};

class DataManagementAppC : public GUI::ApplicationC {
public:
    /** Without a job, that of measurements. */
    explicit DataManagementAppC(ODM::DbDatabaseC* database = nullptr);
    void OnActiveControllerClosed(long id, long code) override;
    /** The language may be another one now. */
    void OnPreviousAppClosed(long code) override;
};

/** A memory device must be there. The user is warned when it has no room for changes. */
class DataManagementExecTesterC : public MemoryCardExecTesterC {
public:
    bool CanExecute() const override;
};

}  // namespace FWK
