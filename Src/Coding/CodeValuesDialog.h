#pragma once

#include "Coding/FWK_CodeCtrls.h"
#include "Coding/FWK_CodeDialogs.h"
#include "PointEntry/FWK_AttributeCtrl.h"
#include "PointEntry/FWK_LineStyleCtrl.h"

namespace FWK {

bool IsPageOfLines(DlgT type);
bool IsPageOfAreas(DlgT type);

/** A code, the values of its attributes, and below them attributes that the user adds. */
class CodeValuesDialogC : public OBS::CommandC, public BaseEditCodeDialogC {
public:
    virtual CodeInputC& GetCodeInput() const = 0;
    /** Null unless it is shown. */
    GUI::ComboLineCtrlC* GetPointIdLine() const { return m_poPointId; }
    /** How a line or area is drawn. */
    SDI::DisplayAttributesC GetDisplayAttributes() const;
    size_t GetAttributeLineCount() const { return m_vpoAttributes.size(); }
    /** False when two attributes have the same name; the user was told. */
    bool CheckAttributeNames();

    void RefreshControls() override;

protected:
    CodeValuesDialogC(CodeModelC* model, DlgT type, SurveyModelC* survey, bool showPointId);

    void addCodeLines(GUI::InputCtrlC* input, GUI::InputControlT kind, unsigned short label, bool editable);
    /** The lines for its attributes. */
    virtual void showCode() = 0;
    void showAttributes(const std::vector<AttributeCtrlC*>& lines, bool withDescription = true);

    DlgT m_eType;
    UTL::RefPtrC<SurveyModelC> m_spSurvey;

private:
    GUI::ComboLineCtrlC* m_poPointId = nullptr;
    GUI::ComboLineCtrlC* m_poDescription = nullptr;
    /** Null but for lines and areas, and the colour also without a colour screen. */
    LineTypeCtrlC* m_poStyle = nullptr;
    LineColourCtrlC* m_poColour = nullptr;
    std::vector<AttributeCtrlC*> m_vpoAttributes;
};

}  // namespace FWK
