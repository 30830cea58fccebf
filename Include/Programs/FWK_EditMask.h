#pragma once

#include "Programs/FWK_ConfigMask.h"
#include "Settings/FWK_FormPage.h"

#include "GUI_Controller.h"

namespace FWK {

/** A display mask that is being edited. It is empty until it is loaded. */
class ConfigMaskModelC : public GUI::ModelC {
public:
    explicit ConfigMaskModelC(int maskNumber, GUI::SensorPlatformT platform = GUI::SubSystemC::GetPlatform());

    int GetMaskNumber() const { return m_iMaskNumber; }
    ConfigMaskC& GetMaskConfig() { return m_oMask; }

private:
    int m_iMaskNumber;
    ConfigMaskC m_oMask;
};

/** The page on which the user edits a mask: its name, and what stands on each of its lines. The mask changes
 * only when WriteTo is called. */
class EditMaskDialogC : public FormPageC {
public:
    /** The mask of the auto points has no name to enter, and offers other lines. */
    enum ModeT { MODE_USER_MASK = 0, MODE_AUTO_POINTS = 1 };

    EditMaskDialogC(GUI::SensorPlatformT platform, ModeT mode);

    void SetMaskModel(ConfigMaskModelC* model) { m_poModel = model; }
    StringC GetMaskName() const { return m_poName->GetStringInputCtrl()->GetString(); }
    /** Writes all that the page shows into the mask. */
    void WriteTo(ConfigMaskC& mask) const;

    void OnDialogActivated() override;
    void RefreshControls() override;
    /** Empties all lines but the first. */
    void OnF4Pressed() override;
    /** Shows the factory defaults. */
    void OnF5Pressed() override;

private:
    void addChoices();
    void show(const ConfigMaskC& mask);

    GUI::SensorPlatformT m_ePlatform;
    ModeT m_eMode;
    ConfigMaskModelC* m_poModel = nullptr;
    // Null when the page has no such line
    GUI::ComboLineCtrlC* m_poName = nullptr;
    GUI::ComboLineCtrlC* m_poVisible = nullptr;
    GUI::ComboLineCtrlC* m_poFixedLines;
    std::array<GUI::ComboLineCtrlC*, ConfigMaskC::LINES> m_apoLines{};
};

/** Edits the user mask of its model and closes with CONT; the caller has to store the mask. */
class EditMaskControllerC : public GUI::ControllerC {
public:
    explicit EditMaskControllerC(GUI::ControllerC* parent,
                                 GUI::SensorPlatformT platform = GUI::SubSystemC::GetPlatform());

    void OnControllerActivated() override;
    void OnF1Pressed() override;

protected:
    /** Whether another mask of this sensor has the name. */
    virtual bool IsMaskNameUsed(const StringC& name) const;

private:
    ConfigMaskModelC* model() const { return static_cast<ConfigMaskModelC*>(GetModel()); }

    EditMaskDialogC* m_poDialog;
};

}  // namespace FWK
