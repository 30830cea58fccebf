#pragma once

#include "CCF_ConfigSetProxy.h"
#include "GUI_Model.h"
#include "GUI_StandardDialog.h"
#include "GUI_SubSystem.h"
#include "OBS_Observer.h"

#include <array>

namespace FWK {

class AppConfigModelC;

/** A display mask: the lines that a measurement screen shows, in their order. Each configuration set keeps
 * five of them for each kind of sensor, numbers 0 to 4; the last one belongs to the auto points. */
class ConfigMaskC {
public:
    static constexpr int LINES = 16;
    static constexpr int NAME_LENGTH = 6;

    /** Without load the mask is empty: no lines, no name, not offered. */
    ConfigMaskC(unsigned long owner, unsigned long record, bool load)
        : ConfigMaskC(owner, record, GUI::SubSystemC::GetPlatform(), load)
    {
    }
    ConfigMaskC(unsigned long owner, unsigned long record, GUI::SensorPlatformT platform, bool load);
    virtual ~ConfigMaskC() = default;

    /** Whether the user can choose the mask. */
    bool GetVisibleFlag() const { return m_oMask.visible; }
    void SetVisibleFlag(bool visible) { m_oMask.visible = visible; }

    /** The name that the user has typed; until then that of the factory, in the language of the screen. */
    StringC GetMaskName() const;
    /** Cut to 6 characters. */
    void SetMaskName(const StringC& name);
    /** Shows the name above the page. */
    void NamePage(GUI::DialogC& page) const;

    /** The number of lines at the top that do not scroll. */
    unsigned short GetFixLinesNo() const { return m_oMask.fixedLines; }
    void SetFixLinesNo(unsigned short count) { m_oMask.fixedLines = count; }

    /** Number of the combo line in this place, or LINE_EMPTY or LINE_HALF_EMPTY. Places count from 0. */
    unsigned short GetComboLineId(int place) const { return m_oMask.lines.at(place); }
    void SetComboLineId(int place, unsigned short line) { m_oMask.lines.at(place) = line; }

    /** Reads the mask from the configuration set (null: the active one), or takes its factory defaults. False
     * when there is neither. */
    bool LoadConfigMaskDef(const CCF::ConfigSetProxyPtrT& set = {});
    /** False also when the record is not that of a mask: nothing is written then. */
    bool SaveConfigMaskDef(const CCF::ConfigSetProxyPtrT& set = {}) const;
    /** Takes the factory defaults. False when the mask has none: then it stays as it is. */
    bool LoadFactoryDefaults();

    /** Adds the lines to the dialog. They work on the model. */
    void BuildDisplay(GUI::StandardDialogC* dialog, GUI::ModelC* surveyModel);

protected:
    /** A derived mask may make lines of its own. Null leaves the line out. */
    virtual GUI::ComboLineCtrlC* CreateMeasControl(unsigned short line, GUI::ModelC* surveyModel);

private:
    struct MaskT {
        bool visible = false;
        /** Empty while the name of the factory holds. */
        StringC name;
        unsigned short fixedLines = 0;
        std::array<unsigned short, LINES> lines{};
        unsigned short factoryNameTok = 0xFFFF;
    };

    /** False for records in which the system keeps other things. */
    bool isMaskRecord() const;
    /** The number of the mask, 0 to 4; another number when the record is none of this platform's masks. */
    long maskNumber() const;

    unsigned long m_ulOwner;
    unsigned long m_ulRecord;
    GUI::SensorPlatformT m_ePlatform;
    MaskT m_oMask;
};

/** A measurement page with the lines of a mask. */
class DisplayMaskDialogC : public GUI::StandardDialogC {
public:
    DisplayMaskDialogC(int maskNumber, unsigned long owner, GUI::ModelC* surveyModel,
                       GUI::SensorPlatformT platform = GUI::SubSystemC::GetPlatform());

    // What the active configuration set says of a mask

    static bool IsMaskVisible(int maskNumber, unsigned long owner,
                              GUI::SensorPlatformT platform = GUI::SubSystemC::GetPlatform());
    static StringC GetMaskName(int maskNumber, unsigned long owner,
                               GUI::SensorPlatformT platform = GUI::SubSystemC::GetPlatform());
    /** -1 when no mask has the name. */
    static int GetMaskNumber(const StringC& name,
                             GUI::SensorPlatformT platform = GUI::SubSystemC::GetPlatform());
    /** The record of the mask, 0 when there is no such mask. */
    static unsigned long DetermineConfigKey(int maskNumber, GUI::SensorPlatformT platform);

    /** The first line for a point id; null when the mask has none. */
    GUI::BaseCtrlC* GetPointIdCtrl() const { return m_poPointId; }
    void SetPointIdCtrl(GUI::BaseCtrlC* line) { m_poPointId = line; }

private:
    GUI::BaseCtrlC* m_poPointId = nullptr;
};

/** The line on which the user chooses the display mask of an application. Its subject and that of the model
 * tell of each other's changes. */
class DisplayMaskCtrlC : public OBS::CommandC, public GUI::ComboLineCtrlC, public GUI::ModelHandlerC {
public:
    explicit DisplayMaskCtrlC(AppConfigModelC* model);

    /** The name of the chosen mask; empty when none is chosen. */
    StringC GetSelectedDisplayMask() const;
    /** A name that is not listed chooses none. */
    virtual void SetSelectedDisplayMask(const StringC& name);

    void OnFocusGot() override;
    void OnFocusLost() override;

private:
    AppConfigModelC* model() const;
    void tell(bool maskChosen);
    void OnSelectionChanged(unsigned short code, unsigned long data);
    void OnMaskChanged(unsigned short code, unsigned long data);

    OBS::ObserverC m_oLineObserver;
    OBS::ObserverC m_oModelObserver;
};

}  // namespace FWK
