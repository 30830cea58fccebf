#pragma once

#include "DataManagement/FWK_DataManagementModel.h"

#include "GUI_ComboLine.h"
#include "GUI_Controller.h"

namespace FWK {

/** A choice of one point, line or area of a job; data management opens for it. QUIT there leaves the choice.
 */
class DataManagementComboBoxC : public GUI::ComboBoxDynCtrlC, public GUI::ControllerC {
public:
    /** Without a job, that of measurements. */
    DataManagementComboBoxC(DMSettingsC::PageViewT kind, ODM::DbDatabaseC* database,
                            const DMSettingsC* settings);

    GUI::ListIteratorC* CreateIterator() override;
    GUI::TableDialogC* OpenTable(unsigned short key) override;
    void OnActiveControllerClosed(long id, long code) override;

private:
    DMSettingsC::PageViewT m_eKind;
    ODM::DbDatabaseC* m_poDatabase;
    DMSettingsC m_oSettings;
    StringC m_sBefore;
};

/** The point picker of a page. */
class DataManagementPointCtrlC : public GUI::ComboLineCtrlC {
public:
    explicit DataManagementPointCtrlC(ODM::DbDatabaseC* database = nullptr,
                                      const DMSettingsC* settings = nullptr);

    /** Null when nothing is selected. */
    ODM::DbTechnicalPointRefC GetSelectedPoint() const;
    StringC GetSelectedPointStr(bool unique) const;
    // False when it is not listed.
    bool SelectedPoint(const StringC& text, bool unique);
    bool SelectedPointRef(const ODM::DbTechnicalPointRefC& point);

private:
    PointListIteratorC& points() const;
};

/** What the line and the area picker have in common. */
class DataManagementFeatureCtrlC : public GUI::ComboLineCtrlC {
public:
    /** Null when nothing is selected. */
    ODM::DbFeatureRefC GetSelectedPoint() const;
    /** By id; false when it is not listed. */
    bool SelectedPoint(const StringC& featureId);

protected:
    DataManagementFeatureCtrlC(DMFeatureTypeT type, ODM::DbDatabaseC* database, const DMSettingsC* settings);
};

class DataManagementLineCtrlC : public DataManagementFeatureCtrlC {
public:
    explicit DataManagementLineCtrlC(ODM::DbDatabaseC* database = nullptr,
                                     const DMSettingsC* settings = nullptr)
        : DataManagementFeatureCtrlC(DMF_Lines, database, settings)
    {
    }
};

class DataManagementAreaCtrlC : public DataManagementFeatureCtrlC {
public:
    explicit DataManagementAreaCtrlC(ODM::DbDatabaseC* database = nullptr,
                                     const DMSettingsC* settings = nullptr)
        : DataManagementFeatureCtrlC(DMF_Areas, database, settings)
    {
    }
};

}  // namespace FWK
