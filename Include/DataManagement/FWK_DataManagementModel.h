#pragma once

#include "Points/FWK_DMSettings.h"
#include "Points/FWK_FeatureListIterator.h"
#include "Points/FWK_PointListIterator.h"

#include "GUI_Model.h"
#include "OBS_Observer.h"

namespace FWK {

/** What the pages of data management share. */
class DataManagementModelC : public GUI::ModelC {
public:
    ODM::DbDatabaseC* GetDatabase() const { return m_poDatabase; }
    void SetDatabase(ODM::DbDatabaseC* database) { m_poDatabase = database; }

    /** Null until the page of the list was made. */
    PointListIteratorC* GetPointListIterator() const { return m_spPoints.get(); }
    void SetPointListIterator(PointListIteratorC* points) { m_spPoints = points; }
    LineListIteratorC* GetLineListIterator() const { return m_spLines.get(); }
    void SetLineListIterator(LineListIteratorC* lines) { m_spLines = lines; }
    AreaListIteratorC* GetAreaListIterator() const { return m_spAreas.get(); }
    void SetAreaListIterator(AreaListIteratorC* areas) { m_spAreas = areas; }

    DMSettingsC* GetSettings() { return &m_oSettings; }
    void SetSettings(const DMSettingsC& settings) { m_oSettings = settings; }

    /** Unique string of the point on which the user left with F1. */
    UTL_FIELD(StringC, SelectedPoint, {})
    /** Id proposed for the next new object. */
    UTL_FIELD(StringC, NameForNew, {})
    /** Code proposed for the next new point. */
    UTL_FIELD(StringC, DefaultCode, {})

private:
    ODM::DbDatabaseC* m_poDatabase = nullptr;
    UTL::RefPtrC<PointListIteratorC> m_spPoints;
    UTL::RefPtrC<LineListIteratorC> m_spLines;
    UTL::RefPtrC<AreaListIteratorC> m_spAreas;
    DMSettingsC m_oSettings;
};

/** Tells the open lists of lines and areas that others have changed the job. */
class DataManagementNotifyC {
public:
    /** With ITR the list has other entries than before; without, only what the rows show has changed. */
    enum NotificationT : unsigned short {
        NC_UPDATE_POINT_LIST = 1,
        NC_UPDATE_POINT_LIST_ITR = 2,
        NC_UPDATE_LINE_LIST = 3,
        NC_UPDATE_LINE_LIST_ITR = 4,
        NC_UPDATE_AREA_LIST = 5,
        NC_UPDATE_AREA_LIST_ITR = 6
    };

    /** Made on first use. */
    static DataManagementNotifyC* Instance();
    /** False when there is none. */
    static bool Destroy();

    /** Notified with the code and 0. */
    OBS::SubjectC* GetSubject() { return &m_oSubject; }

    /** Lets the open lists of lines or areas read the job again and select this id. Codes of point lists do
     * nothing. */
    void UpdateList(unsigned short code, const StringC& id);
    /** The id that the list of lines (code 3) or areas (code 5) is to select. With clear it is forgotten. */
    StringC GetUniqueIdToSelect(unsigned short code, bool clear);

private:
    OBS::SubjectC m_oSubject;
    StringC m_sLine;
    StringC m_sArea;
};

}  // namespace FWK
