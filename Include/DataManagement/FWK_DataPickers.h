#pragma once

#include "DataManagement/FWK_DataManagementModel.h"

#include "GUI_ComboLine.h"
#include "GUI_Controller.h"
#include "GUI_StandardDialog.h"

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

    /** The user measures a point, which is chosen then. The modifier is added to those of the survey. False
     * without a survey. */
    bool StartSurvey(unsigned long modifier);
    /** Notified with 0 when the survey has closed. */
    OBS::SubjectC* GetSurveyCloseSubject() { return &m_oSurveyClosed; }

private:
    void chooseMeasured(const ODM::DbTechnicalPointRefC& point);

    DMSettingsC::PageViewT m_eKind;
    ODM::DbDatabaseC* m_poDatabase;
    DMSettingsC m_oSettings;
    StringC m_sBefore;
    OBS::SubjectC m_oSurveyClosed;
};

/** The point picker of a page. */
class DataManagementPointCtrlC : public GUI::ComboLineCtrlC, public GUI::FunctionKeyEventI {
public:
    explicit DataManagementPointCtrlC(ODM::DbDatabaseC* database = nullptr,
                                      const DMSettingsC* settings = nullptr);

    /** Null when nothing is selected. */
    ODM::DbTechnicalPointRefC GetSelectedPoint() const;
    StringC GetSelectedPointStr(bool unique) const;
    // False when it is not listed.
    bool SelectedPoint(const StringC& text, bool unique);
    bool SelectedPointRef(const ODM::DbTechnicalPointRefC& point);

    /** While the picker has the focus, F5 measures the point. The key is named SURVEY without a definition.
     */
    void SurveyOnF5(const GUI::StandardDialogC* page, unsigned long modifier, bool enable,
                    const FKDef* key = nullptr);
    OBS::SubjectC* GetSurveyCloseSubject() const { return box().GetSurveyCloseSubject(); }
    void OnF5Pressed() override { box().StartSurvey(m_ulSurveyModifier); }

private:
    DataManagementComboBoxC& box() const
    {
        return static_cast<DataManagementComboBoxC&>(*GetComboBoxDynInputCtrl());
    }
    PointListIteratorC& points() const;

    unsigned long m_ulSurveyModifier = 0;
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
