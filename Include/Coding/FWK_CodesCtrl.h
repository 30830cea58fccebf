#pragma once

#include "Coding/FWK_CodesIterator.h"

#include "GUI_ListDyn.h"

namespace FWK {

/**
 * The codes as a table. It shows the code id and one more column, through which the user steps: description,
 * quick code, group and what else the list is for.
 */
class CodesCtrlC : public GUI::ListDynCtrlC {
public:
    /** The configuration belongs to the caller. */
    CodesCtrlC(ODM::DbDatabaseC* database, CodesIteratorConfigSetC* config);

    void SetDatabase(ODM::DbDatabaseC* database) { GetCodes().SetDatabase(database); }
    ODM::DbDatabaseC* GetDatabase() { return GetCodes().GetDatabase(); }

    /** Reads the codes anew, and stays on the selected code if it is still there. */
    void Refresh(bool = true) override;

    CodesIteratorC& GetCodes() { return static_cast<CodesIteratorC&>(*GetIterator()); }
    /** Null when nothing is selected. */
    ODM::DbCodeDescriptorC* GetSelectedCode();

    void InitTable() override;
    bool GetRow(GUI::ListIteratorC* iterator, GUI::RowC* row) override;

private:
    CodesIteratorConfigSetC* m_poConfig;
};

}  // namespace FWK
