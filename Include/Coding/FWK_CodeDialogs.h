#pragma once

#include "Coding/FWK_CodeModels.h"

#include "GUI_StandardDialog.h"
#include "OBS_Observer.h"

namespace FWK {

/**
 * A page for one code. Below the lines of the derived page stand its attributes, whose names can be typed as
 * well as their values. F3 leads the focus from the values to the names, and back.
 */
class BaseEditCodeDialogC : public GUI::StandardDialogC {
public:
    explicit BaseEditCodeDialogC(CodeModelC* model) : m_poModel(model) {}

    /**
     * Adds a line for a new attribute, with the focus on its name. False when the code has as many attributes
     * as the limit allows; others is the number of those that the derived page shows in lines of its own.
     */
    bool AddNewAttributeLine(size_t others, size_t limit);
    /** Leads the focus to the name of that attribute. */
    virtual void SetFocusAttributeLine(size_t index);

    void RefreshControls() override;
    void UpdateData() override;
    void OnChildFocusGot(long id) override;
    void OnChildFocusLost(long id) override;
    void OnMouseClick(bool left, bool pressed, GUI::PointT point) override;
    void OnF3Pressed() override;

protected:
    CodeModelC& model() const { return *m_poModel; }
    /** The names of attributes that the code has already stay as they are. */
    void keepNames() { m_bKeepNames = true; }

private:
    GUI::CodingComboLineCtrlC* addLine(const CodeAttributeT& attribute);
    bool canBeRenamed(size_t index) const;
    /** Where the focus goes in every line: to the name or to the value. */
    void leadFocus(bool toNames);
    /** The line in focus; null unless its name can be typed. */
    const GUI::CodingComboLineCtrlC* lineToRename() const;
    /** Labels F3 with the way from the cursor: from a name to the values, or from a value to the names. */
    void showWay();

    CodeModelC* m_poModel;
    /** One line for each attribute of the model. */
    std::vector<GUI::CodingComboLineCtrlC*> m_vpoLines;
    bool m_bKeepNames = false;
    bool m_bInNames = false;
};

/** The page for all that a code has. Of a code that a job has already, the user only changes what it draws as
 * a point code and default values, and adds attributes. */
class EditCodeDialogC : public OBS::CommandC, public BaseEditCodeDialogC {
public:
    EditCodeDialogC(CodeModelC* model, DlgT type);

    void SetCodeLineFocus() { m_poCode->SetFocus(); }

    void RefreshControls() override;
    void UpdateData() override;

private:
    std::vector<GUI::ComboLineCtrlC*> lines() const;
    void fillChoices();
    void setStates();
    ODM::DbCodeDescriptorC::IntendedUseKindT codeType() const;
    void showLinesOfKind();
    void OnKindChanged(unsigned short code, unsigned long data);
    void OnCodeGroupsChanged(unsigned short code, unsigned long data);

    DlgT m_eType;
    GUI::ComboLineCtrlC* m_poCode;
    GUI::ComboLineCtrlC* m_poDescription;
    GUI::ComboLineCtrlC* m_poCodeGroup;
    GUI::ComboLineCtrlC* m_poCodeType;
    GUI::ComboLineCtrlC* m_poStringable;
    GUI::ComboLineCtrlC* m_poLineStyle;
    /** Null on instruments without colours. */
    GUI::ComboLineCtrlC* m_poColour = nullptr;
    OBS::ObserverC m_oCodeTypeObserver;
    OBS::ObserverC m_oStringableObserver;
    OBS::ObserverC m_oCodeGroupsObserver;
};

}  // namespace FWK
