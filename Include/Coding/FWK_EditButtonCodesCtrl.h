#pragma once

#include "Coding/FWK_TapsetsCodeBlock.h"
#include "PointEntry/FWK_SurveyModel.h"

#include "GUI_AppBase.h"
#include "GUI_Dialog.h"
#include "GUI_EditButton.h"

namespace FWK {

/**
 * One key of a code block: a code and, below it, the value of its string attribute, which tells lines of one
 * code apart. When the key gets the focus, its code becomes that of the survey. F3 chooses another code; F4
 * and F5 count the number at the end of the value up and down.
 */
class EditButtonCodesCtrlC : public GUI::EditButtonCtrlC, public GUI::FunctionKeyI, public GUI::AppBaseC {
public:
    /** The user gave the key another code, or counted its value up or down; the data is the id of the key. */
    static constexpr unsigned short NTF_ELEMENT_CHANGED = 2111;

    /** Its function keys appear on the page. */
    EditButtonCodesCtrlC(short x, short y, short width, bool withValue, SurveyModelC* survey,
                         GUI::DialogC* page);

    void ShowElement(const TapsetElementC& element);
    TapsetElementC GetElement() const;

    /** The next point gets the code of the key, with the value of the string attribute. */
    void ApplyCodeToSurvey();
    bool HasCodeOfSurvey() const;
    void UpdateFunctionKeys();

    void OnFocusGot() override;
    void OnFocusLost() override;
    void OnF3Pressed() override;
    void OnF4Pressed() override { step(1); }
    void OnF5Pressed() override { step(-1); }
    void OnActiveControllerClosed(long id, long code) override;

private:
    /** Lets the user type the value if the code has a string attribute that takes any value. */
    void allowTyping();
    /** The value on the key, as one of this type; empty when there is none. */
    ODM::DbVariantC value(ODM::DbVariantC::ValueTypeT type) const;
    unsigned short longest() const;
    bool canStep() const;
    StringC stepped(long delta) const;
    void step(long delta);
    void takeCode(const ODM::DbCodeDescriptorRefC& code);

    UTL::RefPtrC<SurveyModelC> m_spSurvey;
    GUI::DialogC* m_poPage;
    ODM::DbCodeDescriptorC::IntendedUseKindT m_eKind = ODM::DbCodeDescriptorC::IUK_None;
    /** Type of the string attribute. */
    ODM::DbVariantC::ValueTypeT m_eValueType = ODM::DbVariantC::VT_WString;
};

/** Null when the measurement job has no such code. */
ODM::DbCodeDescriptorRefC FindCodeOf(const TapsetElementC& element);
/** What the string attribute of the code begins with, as the coding settings say. */
StringC InitialStringAttribute(const ODM::DbCodeDescriptorRefC& code);

}  // namespace FWK
