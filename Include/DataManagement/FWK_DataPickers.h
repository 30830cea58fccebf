#pragma once

#include "DataManagement/FWK_DataManagementModel.h"

#include "GUI_ComboLine.h"
#include "GUI_Controller.h"
#include "GUI_StandardDialog.h"

namespace FWK {

/** A choice of one point, line or area of a job; data management opens for it. After QUIT there, the former
 * choice stays. */
class DataManagementComboBoxC : public GUI::ComboBoxDynCtrlC, public GUI::ControllerC {
public:
    /** Without a job, the choice is from the measurement job. */
    DataManagementComboBoxC(DMSettingsC::PageViewT kind, ODM::DbDatabaseC* database,
                            const DMSettingsC* settings);

    GUI::ListIteratorC* CreateIterator() override;
    GUI::TableDialogC* OpenTable(unsigned short key) override;
    void OnActiveControllerClosed(long id, long code) override;

    /** Opens a survey, and then chooses the point that the user has measured there. The modifier is added to
     * those of the survey (SurveyModifierT). False when there is no survey to open. */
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

/** The point picker of a page. It begins on the first point of the list, as if the user had chosen it, but
 * notifies nobody; after SetEmpty of its input nothing is selected until they choose. */
class DataManagementPointCtrlC : public GUI::ComboLineCtrlC, public GUI::FunctionKeyEventI {
public:
    explicit DataManagementPointCtrlC(ODM::DbDatabaseC* database = nullptr,
                                      const DMSettingsC* settings = nullptr);

    /** Null when nothing is selected. */
    ODM::DbTechnicalPointRefC GetSelectedPoint() const;
    StringC GetSelectedPointStr(bool unique) const;
    // False when the point is not in the list.
    bool SelectedPoint(const StringC& text, bool unique);
    bool SelectedPointRef(const ODM::DbTechnicalPointRefC& point);

    /** While the picker has the focus, F5 opens a survey to measure the point. Without a definition, the key
     * is named SURVEY. */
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
    /** By id; false when the line or area is not in the list. */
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
