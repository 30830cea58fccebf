#pragma once

#include "PointEntry/FWK_AttributeCtrl.h"
#include "Settings/FWK_UnaskedPage.h"

#include "GUI_StandardDialog.h"

/** What the user is asked before a code is stored. */
namespace FWK {

/** The code that a point has, and the one that it is to get. */
struct CodeChoiceT {
    StringC pointId;
    ODM::DbCodeDescriptorC* newCode = nullptr;
    ODM::DbCodeDescriptorC* oldCode = nullptr;
    EnteredCodeC::ValuesT newValues;
    EnteredCodeC::ValuesT oldValues;
    /** Those of the page. The new ones may have only what was entered, and else what the point has. */
    EnteredCodeC::ValuesT pageValues;
    /** The point keeps all its values, and only gets those that it lacks. */
    bool onlyAdds = false;
    /** Names what was typed for the point, and is not stored with the old code. */
    StringC lostWithOld{};
    /** What the user chooses. */
    bool keepOld = false;
    bool takePage = false;

    ODM::DbCodeDescriptorC& shownCode() const { return keepOld ? *oldCode : *newCode; }
    const EnteredCodeC::ValuesT& shownValues() const
    {
        return keepOld ? oldValues : takePage ? pageValues : newValues;
    }
};

/** Asks for the mandatory values of a code, and goes on only when none is missing. */
class MandatoryAttributesDialogC : public GUI::StandardDialogModalC {
public:
    MandatoryAttributesDialogC(EnteredCodeC::ValuesT* values, const ODM::DbCodeDescriptorC& code);

    void OnF1Pressed() override;
    void OnF4Pressed() override { showInitialValues(true); }
    void OnF5Pressed() override { showInitialValues(false); }
    /** Called when the user leaves the page without STORE, but not when it is closed by force. */
    bool ConfirmClose(bool) override { return m_bRefused = true; }
    bool IsRefused() const { return m_bRefused; }

private:
    void showInitialValues(bool lastUsed);
    /** The first mandatory line without a value, or null. */
    AttributeCtrlC* findMissing() const;

    EnteredCodeC::ValuesT* m_poValues;
    std::vector<AttributeCtrlC*> m_vpoLines;
    bool m_bRefused = false;
};

/** Asks whether the point gets the new code or keeps the present one: the line in focus is the choice. */
class CodesMismatchDialogC : public UnaskedPageC<GUI::StandardDialogModalC> {
public:
    explicit CodesMismatchDialogC(CodeChoiceT* choice);

    void OnChildFocusGot(long id) override;
    void OnF1Pressed() override { Close(EC_KEY_CONT); }
    void OnF5Pressed() override;

private:
    CodeChoiceT* m_poChoice;
};

/** Asks which values the point gets when the new code is the present one: the values on the page are the
 * choice. Without choose, the page only shows the values of the code marked in CodesMismatchDialogC. */
class AttributesMismatchDialogC : public UnaskedPageC<GUI::StandardDialogModalC> {
public:
    AttributesMismatchDialogC(CodeChoiceT* choice, bool choose);

    void RefreshControls() override;
    void OnF1Pressed() override { Close(EC_KEY_CONT); }
    void OnF5Pressed() override;

private:
    void setTexts();

    CodeChoiceT* m_poChoice;
    bool m_bChoose;
};

}  // namespace FWK
