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

    void SelectFromLists() override;
    void MoveLists() override;
    void ShowSelection() override;
    StringC GetFilterMark() const override { return GetMapDialog()->GetAddFilterText(); }
    OBS::SubjectC* GetSubject() override { return &m_oSubject; }

    void OnEventArrived(unsigned short code, unsigned long data) override;
    void OnMapF3Pressed() override;
    /** On the selected line or area too. */
    void OnMapSHF4Pressed() override;
    void OnMapSHF5Pressed() override;
    void OnActiveControllerClosed(long id, long code) override;

private:
    /** Null for none. */
    ODM::DbRefAnyC selected() const;
    void keepLastOf(SelectionC* kept);
    void refreshKeys();

    OBS::SubjectC m_oSubject;
};

}  // namespace FWK
