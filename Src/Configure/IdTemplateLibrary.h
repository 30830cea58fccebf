#pragma once

#include "Configure/FWK_ConfigIdTemplates.h"
#include "Settings/FWK_RecordListPage.h"

namespace FWK {

CCF::IDG::IdGeneratorCollectionC& IdTemplates();

/** As the user reads it; empty when there is no such template. */
StringC IdTemplateText(std::int32_t handle);

/** A template and its place among the instrument's. */
struct IdTemplateT {
    std::int32_t handle = CCF_IDG_INVALID_HANDLE;
    CDT::IDG::IdGeneratorC entry;
};

/** The templates that a category can use. CONT puts the marked one into the model. */
class IdTemplateLibDlgControllerC : public GUI::ControllerC {
public:
    IdTemplateLibDlgControllerC(IdTemplateModelC* model, IdTemplateModelC::CategoryT category);

    void OnActiveControllerClosed(long id, long code) override;
    void OnF1Pressed() override;
    void OnF2Pressed() override;
    void OnF3Pressed() override;
    void OnF4Pressed() override;
    /** Marks the first template. */
    void OnSHF2Pressed() override { m_poPage->GetTable()->SetSelectedId(0); }
    /** Marks the last template. */
    void OnSHF3Pressed() override;
    void OnSHF5Pressed() override;

private:
    IdTemplateModelC& model() const { return static_cast<IdTemplateModelC&>(*GetModel()); }
    /** Marks the template of this handle. */
    void fill(std::int32_t handle);
    void edit(const IdTemplateT& edited);
    StringC findUser(std::int32_t handle) const;

    IdTemplateModelC::CategoryT m_eCategory;
    RecordListPageC<IdTemplateT>* m_poPage;
};

}  // namespace FWK
