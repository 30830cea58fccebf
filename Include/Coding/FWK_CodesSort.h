#pragma once

#include "Settings/FWK_Form.h"

#include "ODM/Codes.h"

namespace FWK {

/** The order of the codes in the lists of a job. */
class CodesSortModelC : public GUI::ModelC {
public:
    UTL_FIELD(ODM::DbDatabaseC*, Database, nullptr)
    UTL_FIELD(ODM::DbCodeDescriptorC::SortCriterionEnumT, SortCriterion, ODM::DbCodeDescriptorC::SC_UniqueId)
};

/** Lets the user choose the order and keeps it in the job. */
class CodesSortControllerC : public FormControllerC {
public:
    CodesSortControllerC(GUI::ControllerC* parent, ODM::DbDatabaseC* database);

private:
    bool Store() override;
};

}  // namespace FWK
