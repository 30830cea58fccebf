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

/**
 * The data of a job, behind tabs. DataManagementControllerC holds a page for each of points, lines and areas
 * (DataManagementPageC) and a map of them (DataManagementMapI, from the room Map). They share a
 * DataManagementModelC with the lists and what is selected in them.
 *
 * From the lists, the user opens the pages of a point (FWK_PointPages.h) or of a line or area
 * (FWK_FeaturePages.h), the filter (FWK_FilterDialog.h) and the log of the job (FWK_DataLog.h).
 */
namespace FWK {

/** A page with one table; its keys work with the selected row. */
class DataManagementPageC : public GUI::ControllerC, public OBS::CommandC {
public:
    /** What the subject of the page notifies. */
    enum NotificationT : unsigned short {
        /** The title of the tab may have changed, such as after a page above has closed. */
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

    /** Title of the tab, with a mark while the filter of the job is on. */
    virtual StringC GetPageTitle() const = 0;
    /** Reads the job again. */
    void onFilterSettingsChanged();
    /** Reads the job again when others have changed it. Unlike onFilterSettingsChanged, it does not end a
     * search in the list. */
    virtual void Follow() = 0;

    bool CanRun(GUI::WhereToRunFlagT where) override { return where & GUI::RUN_IN_TABS; }
    void OnInitController() override { RefreshKeys(); }
    void OnTabActivated() override { onFilterSettingsChanged(); }
    void OnControllerClosed(long code) override;
    void OnActiveControllerClosed(long id, long code) override;
    void OnF1Pressed() override { Close(EC_KEY_CONT); }
    void OnSHF5Pressed() override;
    /** Whether the user looks at the job here and changes it, and does not choose something for another
     * page. */
    bool IsForEditing() const;
    /** False, and the user is told, when no id begins with what he has typed: then the mark stands on another
     * entry. */
    bool IsTypedMarked() const;

protected:
    DataManagementPageC(DataManagementModelC* model, DMSettingsC::PageViewT view);

    /** The view of the table is remembered when the page closes with F1. */
    void ShowTable(GUI::ListDynCtrlC* list, int view);
    GUI::ListDynCtrlC* GetList() const { return m_poList; }
    virtual void KeepView(int view) const = 0;
    /** Offers the keys that make sense now: some need a selected row. */
    virtual void RefreshKeys() = 0;
    /** Asked while the list is empty: whether the job has entries, which the filter hides then. */
    virtual bool HasHidden() const = 0;

    /** False without a job, and when the page only serves to choose an entry. */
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
    /** A page without tabs, on which the user chooses one of these points. */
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
    /** Opens the selected line or area for measuring, or closes it. */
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

    /** Selects in the lists of the other pages what is selected on the map. */
    virtual void MoveLists() = 0;
    /** A mark for the title while the job hides entries. */
    virtual StringC GetFilterMark() const = 0;
    /** Notifies as the subject of DataManagementPageC does. */
    virtual OBS::SubjectC* GetSubject() = 0;
};

/** The points, lines and areas of a job behind tabs, and a map of them. F1 closes with the selected entry, on
 * which the list in the model then stands. */
class DataManagementControllerC : public GUI::TabbedControllerC, public OBS::CommandC {
public:
    /** Without a job, the pages show the measurement job. When lists are given, those that are missing get no
     * page. In a combo box, the pages serve to choose its value. */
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

    /** Shows the name of the job in the title, and on the tabs what is open and whether a filter is on. */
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
    /** Brings the coordinate system of the job into force. Not while the user only chooses something for a
     * page below: that page has done so, and its system stays. */
    SystemOfJobC m_oSystem;
    /** In the order of the tabs. */
    std::vector<PageT> m_vPages;
    /** The map behind the last tab; null without one. */
    DataManagementMapI* m_poMap = nullptr;
    OBS::MultipleObserverC m_oPageObserver;
    OBS::ObserverC m_oOthersClosed;
};

class DataManagementAppC : public GUI::ApplicationC {
public:
    /** Without a job, the application shows the measurement job. */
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
