#pragma once

#include "Configure/FWK_ConfigIdTemplates.h"

#include "GUI_List.h"

namespace FWK {

CCF::IDG::IdGeneratorCollectionC& IdTemplates();

/** As the user reads it; empty when there is no such template. */
StringC IdTemplateText(std::int32_t handle);

/** The templates that a category can use. CONT puts the marked one into the model. */
class IdTemplateLibDlgControllerC : public GUI::ControllerC, public OBS::CommandC {
public:
    IdTemplateLibDlgControllerC(GUI::ControllerC* parent, IdTemplateModelC* model,
                                IdTemplateModelC::CategoryT category);

    void OnActiveControllerClosed(long id, long code) override;
    void OnF1Pressed() override;
    void OnF2Pressed() override;
    void OnF3Pressed() override;
    void OnF4Pressed() override;
    /** To the first one. */
    void OnSHF2Pressed() override { m_poList->SetSelectedId(0); }
    /** To the last one. */
    void OnSHF3Pressed() override;
    void OnSHF5Pressed() override;

private:
    /** Marks the template of this handle. */
    void fill(std::int32_t handle);
    std::int32_t marked() const;
    void OnListEvent(unsigned short code, unsigned long);

    IdTemplateModelC::CategoryT m_eCategory;
    GUI::ListMultiColCtrlC* m_poList;
    /** By row. */
    std::vector<std::int32_t> m_vHandles;
    OBS::ObserverC m_oObserver;
};

}  // namespace FWK
