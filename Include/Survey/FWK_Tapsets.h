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
    /** Defaults without a record. */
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

/** The page of these settings among those of the survey. It stores them when it closes with 1. */
class TapsetsConfigPageControllerC : public GUI::ControllerC {
public:
    /** Null: a model of its own. */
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

    /** After a change of the settings. */
    void RefreshTapsetDialog();

    void OnDialogActivated() override;
    void RefreshControls() override;
    void OnFocusGot() override;
    void OnChildFocusGot(long id) override;

protected:
    /** The key with the id was pressed. While a measurement runs, it only says so. */
    virtual void StartMeasurePoint(bool measures, bool isRunning, unsigned long id);

private:
    void buildKeys();
    /** The attribute on the keys is another one: they begin anew. */
    void takeStringAttribute();
    size_t block() const;
    void OnKeyMessage(unsigned short code, unsigned long id);
    void OnCodeBlockChosen(unsigned short code, unsigned long data);
    void OnPointStored(unsigned short code, unsigned long data);
    void OnCodingConfigChanged(unsigned short, unsigned long) { takeStringAttribute(); }
    /** A codelist may have brought its keys. */
    void OnSystemEvent(unsigned short code, unsigned long data);

    UTL::RefPtrC<TapsetsConfigModelC> m_spSettings;
    UTL::RefPtrC<SurveyModelC> m_spSurvey;
    TapsetBlockCollectionC m_oBlocks;
    TapsetsCodeBlockComboBoxC* m_poBlockBox;
    TapsetsCodeBlockCtrlC* m_poKeys = nullptr;
    GUI::ComboLineCtrlC* m_poInfo = nullptr;
    /** Has the focus while a point is measured. */
    long m_lMeasuredLine = 0;
    OBS::MultipleObserverC m_oKeyObserver;
    OBS::ObserverC m_oBlockObserver;
    OBS::ObserverC m_oStoredObserver;
    OBS::ObserverC m_oCodingObserver;
    OBS::ObserverC m_oSystemObserver;
};

}  // namespace FWK
