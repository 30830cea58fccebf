#pragma once

#include "FeatureVertices.h"

#include "DataManagement/FWK_DataManagementLists.h"
#include "MeasCtrl/FWK_LineStyleCtrl.h"

#include "GUI_Controller.h"
#include "GUI_StandardDialog.h"
#include "GUI_TableDialog.h"

namespace FWK {

/** Id and appearance of a line or area. Of a stored one it also tells how large it is and when it was
 * measured.
 */
class FeatureGeneralPageC : public GUI::StandardDialogC {
public:
    FeatureGeneralPageC(DMFeatureTypeT type, const ODM::DbFeatureC& feature, bool isNew);

    StringC GetId() const { return m_poId->GetStringInputCtrl()->GetString(); }
    void SetId(const StringC& id) { m_poId->GetStringInputCtrl()->SetString(id); }
    void FocusId() { m_poId->SetFocus(); }
    /** Shows how the stored one is drawn, on the page of its code too. */
    void ShowLook(const SDI::DisplayAttributesC& look);
    bool IsChanged() const;
    void WriteTo(ODM::DbFeatureC& feature) const;

private:
    SDI::DisplayAttributesC look() const;
    void addInfo(unsigned short label, const StringC& text);
    void addSize(DMFeatureTypeT type, const ODM::DbFeatureC& feature);

    GUI::ComboLineCtrlC* m_poId;
    GUI::ComboLineCtrlC* m_poKind;
    LineTypeCtrlC* m_poStyle;
    /** Null without colours. */
    LineColourCtrlC* m_poColour = nullptr;
    /** Of the stored one. */
    std::optional<SDI::DisplayAttributesC> m_oLook;
};

/** The points through which a line or area runs. */
class FeaturePointsPageC : public GUI::ControllerC {
public:
    FeaturePointsPageC(DMFeatureTypeT type, const ODM::DbFeatureC& feature, ODM::DbDatabaseC* job);

    const FeatureVerticesC& GetVertices() const { return *m_spVertices; }

    bool CanRun(GUI::WhereToRunFlagT where) override { return where & GUI::RUN_IN_TABS; }
    void OnF2Pressed() override;
    void OnF3Pressed() override;
    void OnF4Pressed() override;
    void OnActiveControllerClosed(long id, long code) override;

private:
    void add(const ODM::DbTechnicalPointRefC& point);
    void refreshKeys();

    DMFeatureTypeT m_eType;
    ODM::DbDatabaseC* m_poJob;
    UTL::RefPtrC<FeatureVerticesC> m_spVertices;
};

}  // namespace FWK
