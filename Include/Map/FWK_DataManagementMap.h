#pragma once

#include "DataManagement/FWK_DataManagement.h"
#include "Map/FWK_MapDialog.h"

namespace FWK {

/** The map of data management: one object is selected at a time, and a point can be edited. */
class DataManagementMapViewControllerC : public MapControllerC, public DataManagementMapI {
public:
    explicit DataManagementMapViewControllerC(DataManagementModelC* model);

    DataManagementModelC* GetModel() const
    {
        return static_cast<DataManagementModelC*>(GUI::ControllerC::GetModel());
    }

    /** Selects on the map what is selected in one of the lists. */
    void OnTabActivated() override;
    void MoveLists() override;
    StringC GetFilterMark() const override { return GetMapDialog()->GetAddFilterText(); }
    OBS::SubjectC* GetSubject() override { return &m_oSubject; }

    void OnEventArrived(unsigned short code, unsigned long data) override;
    void OnMapF3Pressed() override;
    /** Centres on the selected point, line or area. */
    void OnMapSHF4Pressed() override;
    void OnMapSHF5Pressed() override;
    void OnActiveControllerClosed(long id, long code) override;

private:
    /** Selects on the map what is selected in one of the lists: in that of the kind selected on the map
     * before, otherwise in the first list that has something. */
    void selectFromLists();
    /** Moves the map when the selection is not in sight. */
    void showSelection();
    /** Null for none. */
    ODM::DbRefAnyC selected() const;
    void keepLastOf(SelectionC* kept);
    void refreshKeys();

    OBS::SubjectC m_oSubject;
};

}  // namespace FWK
