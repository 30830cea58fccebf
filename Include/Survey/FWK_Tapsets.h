#pragma once

#include "Coding/FWK_TapsetsCodeBlock.h"
#include "PointEntry/FWK_SurveyModel.h"
#include "Programs/FWK_AppConfig.h"

#include "GUI_StandardDialog.h"

namespace FWK {

class TapsetsCodeBlockComboBoxC;
class TapsetsCodeBlockCtrlC;

/** How a survey codes its points with the keys of a code block. */
class TapsetsConfigModelC : public AppConfigModelC {
public:
    /** Where the focus goes when a point is stored. */
    enum FocusMethodT { FM_Stay = 0, FM_BackAndForth = 1, FM_Around = 2 };
    enum FocusDirectionT { FD_Forward = 0, FD_Backward = 1 };

    void SetDefaults();
    /** Reads the settings from the configuration set. A set without them gives the defaults. */
    bool LoadConfigData();
    bool StoreConfigData() const;

    /** Notified when the user has changed the settings. */
    OBS::SubjectC* GetConfigSubject() { return &m_oConfigSubject; }
    static constexpr unsigned short NC_CONFIG_CHANGED = 1544;

    // The attribute whose values stand on the keys is a setting of linework.
    static unsigned short GetStringAttrib();
    static void SetStringAttrib(unsigned short number);
    static bool IsStringAttribSelectable();
    static bool IsStringAttribEnabled() { return IsStringAttribSelectable() && GetStringAttrib() != 0; }

    UTL_FIELD(bool, TapsetsAvailable, false)
    /** Whether a key measures a point, too. */
    UTL_FIELD(bool, MeasurePointAvailable, false)
    /** Number of the line shown below the keys; 0 none. */
    UTL_FIELD(unsigned short, ShowInfoControlType, 0)
    UTL_FIELD(FocusMethodT, FocusMethod, FM_Stay)
    UTL_FIELD(FocusDirectionT, FocusDirection, FD_Forward)
    UTL_FIELD(unsigned short, NumberOfElements, TapsetBlockC::ELEMENTS)

private:
    OBS::SubjectC m_oConfigSubject;
};

/** The page of these settings among those of the survey. It stores them when it is closed with CONT. */
class TapsetsConfigPageControllerC : public GUI::ControllerC {
public:
    /** With null the page makes a model of its own. */
    explicit TapsetsConfigPageControllerC(TapsetsConfigModelC* model = nullptr);

    bool CanRun(GUI::WhereToRunFlagT where) override { return where & GUI::RUN_IN_TABS; }
    void OnControllerClosed(long code) override;
};

/**
 * The page of a survey on which the points get their codes from the keys of a code block. When a point has
 * been stored, the focus goes on to the next key.
 */
class TapsetsDlgC : public OBS::CommandC, public GUI::StandardDialogC {
public:
    TapsetsDlgC(TapsetsConfigModelC* settings, SurveyModelC* survey);

    /** Builds the keys anew after a change of the settings. */
    void RefreshTapsetDialog();

    void OnDialogActivated() override;
    void RefreshControls() override;
    void OnFocusGot() override;
    void OnChildFocusGot(long id) override;

protected:
    /** The user has pressed the key with the id: measures a point if the settings say so. While a measurement
     * runs, the message line says that the key did nothing. */
    virtual void StartMeasurePoint(bool measures, bool isRunning, unsigned long id);

private:
    void buildKeys();
    /** When another attribute was chosen for the keys, each key begins anew with InitialStringAttribute. */
    void takeStringAttribute();
    size_t block() const;
    void OnKeyMessage(unsigned short code, unsigned long id);
    void OnCodeBlockChosen(unsigned short code, unsigned long data);
    void OnPointStored(unsigned short code, unsigned long data);
    void OnCodingConfigChanged(unsigned short, unsigned long) { takeStringAttribute(); }
    /** A codelist that was copied into the job may have brought other code blocks. */
    void OnSystemEvent(unsigned short code, unsigned long data);

    UTL::RefPtrC<TapsetsConfigModelC> m_spSettings;
    UTL::RefPtrC<SurveyModelC> m_spSurvey;
    TapsetBlockCollectionC m_oBlocks;
    TapsetsCodeBlockComboBoxC* m_poBlockBox;
    TapsetsCodeBlockCtrlC* m_poKeys = nullptr;
    GUI::ComboLineCtrlC* m_poInfo = nullptr;
    /** The line with the focus when the measurement began: it gets the focus back when a key is pressed
     * meanwhile. */
    long m_lMeasuredLine = 0;
    OBS::MultipleObserverC m_oKeyObserver;
    OBS::ObserverC m_oBlockObserver;
    OBS::ObserverC m_oStoredObserver;
    OBS::ObserverC m_oCodingObserver;
    OBS::ObserverC m_oSystemObserver;
};

}  // namespace FWK
