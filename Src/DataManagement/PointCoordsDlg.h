#pragma once

#include "NewId.h"

#include "Jobs/FWK_EditCoordinateCtrl.h"

#include "GUI_StandardDialog.h"
#include "ODM/Points.h"

namespace FWK {

/** Id and coordinates of a point. Of a stored one it also says what kind of point it is; F5 shows more of
 * that. */
class PointCoordsDlgC : public GUI::StandardDialogC {
public:
    /** The page of a stored point. */
    explicit PointCoordsDlgC(const StringC& pointId);
    /** The page of a new point. */
    explicit PointCoordsDlgC(std::unique_ptr<NewIdC> id);

    StringC GetPointId() const;
    /** Only for a stored point. */
    void SetPointId(const StringC& id) { m_poId->GetStringInputCtrl()->SetString(id); }
    /** Null for a stored point. */
    NewIdC* GetNewId() const { return m_upNewId.get(); }
    void FocusId() { m_poId->SetFocus(); }
    EditCoordinateCtrlC& GetCoordinates() { return m_oCoordinates; }
    /** Shows a stored point; to call again when the point has changed in the job. What the user has typed
     * stays. */
    void ShowPoint(const ODM::DbTechnicalPointRefC& point, const ODM::DbDatabaseC* job, int view);
    int GetView() const { return m_iView; }

    GUI::InputValidationC::ResultT ValidateInput(GUI::BaseCtrlC*& bad) override;
    void OnF5Pressed() override;
    void OnSHF5Pressed() override;

private:
    struct InfoT {
        unsigned short label;
        std::function<StringC()> text;
    };
    static std::vector<InfoT> instrumentOver(const ODM::DbTechnicalPointRefC& point,
                                             const ODM::DbDatabaseC* job);
    void addLines(GUI::ComboLineCtrlC* id);
    void showInfo();

    std::unique_ptr<NewIdC> m_upNewId;
    GUI::ComboLineCtrlC* m_poId = nullptr;
    EditCoordinateCtrlC m_oCoordinates;
    /** Groups of lines, one shown at a time. */
    std::vector<std::vector<InfoT>> m_vInfo;
    int m_iView = 0;
    std::vector<GUI::ComboLineCtrlC*> m_vpoInfoLines;
    GUI::WidgetC* m_poBehindInfo = nullptr;
};

}  // namespace FWK
