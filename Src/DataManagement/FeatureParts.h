#pragma once

#include "DataManagement/FWK_FeaturePages.h"
#include "NewId.h"
#include "Points/FWK_FeatureVertices.h"

#include "PointEntry/FWK_LineStyleCtrl.h"
#include "Points/FWK_DataManagementLists.h"

#include "GUI_Controller.h"
#include "GUI_StandardDialog.h"
#include "GUI_TableDialog.h"

namespace FWK {

/** Id and appearance of a line or area. Of a stored one it also tells how large it is and when it was
 * measured.
 */
class FeatureGeneralPageC : public GUI::StandardDialogC {
public:
    /** The page of a stored line or area. */
    FeatureGeneralPageC(DMFeatureTypeT type, const ODM::DbFeatureRefC& stored);
    /** The page of a new line or area. */
    FeatureGeneralPageC(DMFeatureTypeT type, std::unique_ptr<NewIdC> id);

    StringC GetId() const;
    /** Null for a stored line or area. */
    NewIdC* GetNewId() const { return m_upNewId.get(); }
    void FocusId() { m_poId->SetFocus(); }
    /** Shows how a stored line or area is drawn, also on the page of its code. */
    void ShowLook(const SDI::DisplayAttributesC& look);
    /** Shows how large a stored line or area is with the points that its list shows now. */
    void ShowSize(const GMP::RefCountPtrC<GMP::SegmentCollectionC>& shape, const ODM::DbDatabaseC* job);
    bool IsChanged() const;
    void WriteTo(ODM::DbFeatureC& feature) const;
    /** Shows id and kind of the stored line or area as they are now, except for what the user has changed. */
    void Follow(const ODM::DbFeatureC& feature);
    void OnSHF5Pressed() override;

private:
    void addLines(GUI::ComboLineCtrlC* id, const ODM::DbFeatureC& feature);
    SDI::DisplayAttributesC look() const;
    void addInfo(unsigned short label, std::function<StringC()> text);
    void addSize(DMFeatureTypeT type, const ODM::DbFeatureRefC& stored);

    std::unique_ptr<NewIdC> m_upNewId;
    GUI::ComboLineCtrlC* m_poId = nullptr;
    GUI::ComboLineCtrlC* m_poKind = nullptr;
    LineTypeCtrlC* m_poStyle = nullptr;
    /** Null without colours. */
    LineColourCtrlC* m_poColour = nullptr;
    /** How the stored line or area is drawn; nothing for a new one. */
    std::optional<SDI::DisplayAttributesC> m_oLook;
    GMP::RefCountPtrC<GMP::SegmentCollectionC> m_spShape;
    CrossingT m_eCrossing = CROSSES_NOWHERE;
    bool m_bUnfit = false;
};

/** The points through which a line or area runs. */
class FeaturePointsPageC : public GUI::ControllerC {
public:
    FeaturePointsPageC(DMFeatureTypeT type, const ODM::DbFeatureRefC& feature, ODM::DbDatabaseC* job);

    /** The line or area as it is stored now, with what the user has added and removed. */
    void Follow();
    const FeatureVerticesC& GetVertices() const { return *m_spVertices; }
    /** Which columns the list shows. */
    int GetView() const { return m_poList->GetConfig(); }

    bool CanRun(GUI::WhereToRunFlagT where) override { return where & GUI::RUN_IN_TABS; }
    void OnTabActivated() override { refreshKeys(); }
    void OnF2Pressed() override;
    void OnF3Pressed() override;
    void OnF4Pressed() override;
    void OnActiveControllerClosed(long id, long code) override;

private:
    enum SideT { BEHIND, IN_FRONT, NOWHERE };

    void add(const ODM::DbTechnicalPointRefC& point);
    /** On which side of the marked point ADD puts the one with this id. At the first point of a line the user
     * says so, or goes back. */
    SideT sideFor(const StringC& id) const;
    void refreshKeys();

    DMFeatureTypeT m_eType;
    ODM::DbFeatureRefC m_oFeature;
    ODM::DbDatabaseC* m_poJob;
    UTL::RefPtrC<FeatureVerticesC> m_spVertices;
    /** On which side of the marked point the user has just removed one: the next one takes its place. */
    SideT m_eGap = NOWHERE;
    /** The id of the corner that was there. */
    StringC m_sRemoved;
    GUI::ListDynCtrlC* m_poList = nullptr;
};

}  // namespace FWK
