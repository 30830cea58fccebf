#pragma once

#include "Coding/FWK_CodeCtrls.h"
#include "Coding/FWK_CodeDialogs.h"
#include "PointEntry/FWK_AttributeCtrl.h"
#include "PointEntry/FWK_LineStyleCtrl.h"

#include <map>

namespace FWK {

/** The kind of codes that the page is for. */
ODM::DbCodeDescriptorC::IntendedUseKindT KindOf(DlgT type);
/** Tells the user that the attribute has no name, or the name of another one. */
void TellBadName(const CodeAttributeT& attribute);

/**
 * The entered code, the values of its attributes, and below them attributes that the user adds. The code is
 * one of the codelist, which the user chooses on the pages of points, lines and areas, or it is typed.
 */
class CodeValuesDialogC : public OBS::CommandC, public BaseEditCodeDialogC {
public:
    CodeValuesDialogC(CodeModelC* model, DlgT type, SurveyModelC* survey, bool typed, bool showPointId);

    GUI::InputCtrlC& GetCodeInput() const { return *m_poInput; }
    /** Null unless it is shown. */
    GUI::ComboLineCtrlC* GetPointIdLine() const { return m_poPointId; }
    /** How a line or area is drawn; null for other codes. */
    std::optional<SDI::DisplayAttributesC> GetDisplayAttributes() const;
    size_t GetAttributeLineCount() const { return m_vpoAttributes.size(); }
    /** The code gets the attributes that the user added. False when an entry is wrong; the user was told. */
    bool TakeEntries();
    /** The line where the user has entered what cannot be stored; null when there is none. What is missing is
     * asked for later. */
    AttributeCtrlC* FindBadValue() const;
    /** Whether the code has a description and attributes that were made for it. A typed code only has
     * attributes for any text. */
    bool HasOwnAttributes() const;

    void RefreshControls() override;
    void UpdateData() override;

private:
    /** False when an attribute has no name of its own; the user was told. */
    bool CheckAttributeNames();
    void addPointId();
    GUI::InputCtrlC* createInput();
    void addCodeLines();
    void showAttributes();
    void noteValues();
    void keepValues();
    void OnCodeChanged(unsigned short change, unsigned long attribute);
    void OnSystemEvent(unsigned short event, unsigned long data);

    DlgT m_eType;
    bool m_bTyped;
    UTL::RefPtrC<SurveyModelC> m_spSurvey;
    GUI::ComboLineCtrlC* m_poPointId = nullptr;
    GUI::InputCtrlC* m_poInput = nullptr;
    GUI::ComboLineCtrlC* m_poDescription = nullptr;
    /** Only for lines and areas, otherwise null; the colour is null also without a colour screen. */
    LineTypeCtrlC* m_poStyle = nullptr;
    LineColourCtrlC* m_poColour = nullptr;
    std::vector<AttributeCtrlC*> m_vpoAttributes;
    /** The values of a stored point by the names of their attributes, as it has them or as they were entered
     * here. Empty for a new point. */
    std::map<StringC, ODM::DbVariantC> m_oOfPoint;
    OBS::ObserverC m_oCodeObserver;
    OBS::ObserverC m_oSystemObserver;
};

}  // namespace FWK
