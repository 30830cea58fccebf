#pragma once

#include "CoordSystems/FWK_RecordManagement.h"
#include "Jobs/FWK_ModelFiles.h"

namespace FWK {

/**
 * Brings the records of geoid or grid models up to date with the files that lie on the memory device of this
 * index. With tell, the user hears of files that cannot be read, and when there are none.
 */
template <class Model>
void ImportModels(int index, bool tell);

/** Models are files: the list takes them from the memory devices and shows what is in them. */
template <class Model>
class ModelManagementControllerC : public RecordManagementControllerC<Model> {
public:
    ModelManagementControllerC(GUI::ApplicationC* application, RecordListIteratorC<Model>* models, bool none);

    void OnF2Pressed() override { import(MODEL_FILES_CARD); }
    void OnF6Pressed() override { import(MODEL_FILES_INTERNAL); }

private:
    void import(int index);
};

extern template class ModelManagementControllerC<ODM::DbGeoidModelC>;
extern template class ModelManagementControllerC<ODM::DbCSCSModelC>;

}  // namespace FWK
