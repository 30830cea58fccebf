#include "Survey/FWK_Tapsets.h"

#include "Framework/FWK_ComboLineFactory.h"
#include "Framework/FWK_LineIds.h"
#include "Framework/FWK_Messages.h"
#include "Settings/FWK_ConfigCoding.h"
#include "Settings/FWK_NewComboLine.h"

#include "CPI_Properties.h"
#include "GUI_SubSystem.h"
#include "Tokens/Survey.h"

namespace FWK {

namespace {

constexpr long DLG_PAGE = 3;
constexpr short ATTRIBUTES = 20;
constexpr short ATTRIBUTES_OF_SMALL_GNSS = 4;

// What can be shown below the keys
constexpr unsigned short INFO_LINES_GNSS[] = {
    LINE_POINT_ID,       LINE_QUALITY_BOTH,          LINE_QUALITY_PLAN,
    LINE_QUALITY_HEIGHT, LINE_ANTENNA_HEIGHT_STATIC, LINE_LINEWORK};
constexpr unsigned short INFO_LINES_TPS[] = {
    LINE_POINT_ID,          LINE_QUALITY_BOTH,     LINE_QUALITY_PLAN,   LINE_QUALITY_HEIGHT,
    LINE_REFLECTOR_HEIGHT,  LINE_HORIZONTAL_ANGLE, LINE_VERTICAL_ANGLE, LINE_HORIZONTAL_DISTANCE,
    LINE_HEIGHT_DIFFERENCE, LINE_LINEWORK};

class TapsetsConfigPageC : public OBS::CommandC, public GUI::StandardDialogC {
public:
    explicit TapsetsConfigPageC(TapsetsConfigModelC* model)
        : m_spModel(model), m_oChoiceObserver(this, &TapsetsConfigPageC::OnChoice),
          m_oCodingObserver(this, &TapsetsConfigPageC::OnCodingConfigChanged)
    {
        SetCaptionTok(SURVEY_CAPTION_TOK);
        SetHelpTok(CODE_BLOCK_SETTINGS_HELP_TOK);
        m_poUse = addYesNo(USE_CODE_BLOCKS_TOK);
        m_poInfo = addChoice(SHOW_BELOW_KEYS_TOK);
        m_poMeasure = addYesNo(KEYS_MEASURE_TOK);
        InsertEmptyLineHalf();
        m_poAttribute = addChoice(STRING_ATTRIBUTE_TOK);
        InsertEmptyLineHalf();
        m_poMethod = addChoice(FOCUS_METHOD_TOK);
        m_poDirection = addChoice(FOCUS_DIRECTION_TOK);
        m_poKeys = addChoice(NUMBER_OF_KEYS_TOK);
        fillChoices();
        m_oChoiceObserver.Attach(m_poUse->GetSubject());
        m_oChoiceObserver.Attach(m_poMethod->GetSubject());
        m_oCodingObserver.Attach(ConfigCodingModelC::GetConfigChangedSubject());
    }

    void RefreshControls() override
    {
        m_spModel->LoadConfigData();
        select(m_poUse, m_spModel->GetTapsetsAvailable());
        select(m_poInfo, m_spModel->GetShowInfoControlType());
        select(m_poMeasure, m_spModel->GetMeasurePointAvailable());
        select(m_poAttribute, TapsetsConfigModelC::GetStringAttrib());
        select(m_poMethod, m_spModel->GetFocusMethod());
        select(m_poDirection, m_spModel->GetFocusDirection());
        select(m_poKeys, m_spModel->GetNumberOfElements());
        setStates();
        StandardDialogC::RefreshControls();
    }

    void UpdateData() override
    {
        m_spModel->SetTapsetsAvailable(chosen(m_poUse));
        m_spModel->SetShowInfoControlType(static_cast<unsigned short>(chosen(m_poInfo)));
        m_spModel->SetMeasurePointAvailable(chosen(m_poMeasure));
        if (m_spModel->GetTapsetsAvailable())
            TapsetsConfigModelC::SetStringAttrib(static_cast<unsigned short>(chosen(m_poAttribute)));
        m_spModel->SetFocusMethod(TapsetsConfigModelC::FocusMethodT(chosen(m_poMethod)));
        m_spModel->SetFocusDirection(TapsetsConfigModelC::FocusDirectionT(chosen(m_poDirection)));
        m_spModel->SetNumberOfElements(static_cast<unsigned short>(chosen(m_poKeys)));
        m_spModel->Modified();
    }

private:
    GUI::ComboLineCtrlC* addChoice(unsigned short label)
    {
        auto* line = NewComboLine(GUI::IC_ComboBox, label);
        AddCtrl(line);
        return line;
    }

    GUI::ComboLineCtrlC* addYesNo(unsigned short label)
    {
        GUI::ComboLineCtrlC* const line = addChoice(label);
        line->GetComboBoxInputCtrl()->AddItemTok(YES_CHOICE_TOK, 0, true);
        line->GetComboBoxInputCtrl()->AddItemTok(NO_CHOICE_TOK, 0, false);
        return line;
    }

    void fillChoices()
    {
        GUI::ComboBoxCtrlC& info = *m_poInfo->GetComboBoxInputCtrl();
        info.AddItemTok(NO_ENTRY_TOK, 0, 0);
        const bool isTotalStation = GUI::SubSystemC::GetPlatform() == GUI::SP_TPS;
        for (const unsigned short id : isTotalStation ? std::span<const unsigned short>(INFO_LINES_TPS)
                                                      : std::span<const unsigned short>(INFO_LINES_GNSS))
            if (const auto* const line = ComboLineFactoryContainerC::Instance()->GetFactory(id))
                info.AddItemTok(line->GetNameTok(), 0, static_cast<short>(id));
        m_poAttribute->GetComboBoxInputCtrl()->AddItemTok(NO_ENTRY_TOK, 0, 0);
        addNumbers(m_poAttribute,
                   CPI::HasProperty(CPI::PROP_REDUCED_GNSS) ? ATTRIBUTES_OF_SMALL_GNSS : ATTRIBUTES);
        addNumbers(m_poKeys, TapsetBlockC::ELEMENTS);
        GUI::ComboBoxCtrlC& method = *m_poMethod->GetComboBoxInputCtrl();
        method.AddItemTok(FOCUS_STAYS_TOK, 0, TapsetsConfigModelC::FM_Stay);
        method.AddItemTok(FOCUS_BACK_AND_FORTH_TOK, 0, TapsetsConfigModelC::FM_BackAndForth);
        method.AddItemTok(FOCUS_AROUND_TOK, 0, TapsetsConfigModelC::FM_Around);
        GUI::ComboBoxCtrlC& direction = *m_poDirection->GetComboBoxInputCtrl();
        direction.AddItemTok(FOCUS_FORWARD_TOK, 0, TapsetsConfigModelC::FD_Forward);
        direction.AddItemTok(FOCUS_BACKWARD_TOK, 0, TapsetsConfigModelC::FD_Backward);
    }

    static void addNumbers(GUI::ComboLineCtrlC* line, short last)
    {
        for (short i = 1; i <= last; ++i)
            line->GetComboBoxInputCtrl()->AddItemStr(StringC().Format(L"%d", i), i);
    }

    static void select(GUI::ComboLineCtrlC* line, int id)
    {
        line->GetComboBoxInputCtrl()->SetSelectedId(static_cast<short>(id));
    }
    static short chosen(const GUI::ComboLineCtrlC* line)
    {
        return line->GetComboBoxInputCtrl()->GetSelectedId();
    }

    /** Lines that mean nothing now are grey. */
    void setStates()
    {
        const bool hasBlocks = !CPI::HasProperty(CPI::PROP_SECOND_BRAND);
        const bool isUsed = hasBlocks && chosen(m_poUse);
        const bool focusMoves = isUsed && chosen(m_poMethod) != TapsetsConfigModelC::FM_Stay;
        const auto enable = [](GUI::ComboLineCtrlC* line, bool enabled) {
            line->SetCtrlState(enabled ? GUI::BaseCtrlC::CS_ReadWrite : GUI::BaseCtrlC::CS_Disabled);
        };
        enable(m_poUse, hasBlocks);
        enable(m_poInfo, isUsed);
        enable(m_poMeasure, isUsed);
        enable(m_poAttribute, isUsed && TapsetsConfigModelC::IsStringAttribSelectable());
        enable(m_poMethod, isUsed);
        enable(m_poDirection, focusMoves);
        enable(m_poKeys, focusMoves);
        if (chosen(m_poMethod) == TapsetsConfigModelC::FM_Stay)
            select(m_poKeys, TapsetBlockC::ELEMENTS);
    }

    void OnChoice(unsigned short code, unsigned long)
    {
        if (code == GUI::BaseCtrlC::NTF_SELECTION_CHANGED)
            setStates();
    }

    void OnCodingConfigChanged(unsigned short, unsigned long)
    {
        select(m_poAttribute, TapsetsConfigModelC::GetStringAttrib());
        setStates();
    }

    UTL::RefPtrC<TapsetsConfigModelC> m_spModel;
    GUI::ComboLineCtrlC* m_poUse;
    GUI::ComboLineCtrlC* m_poInfo;
    GUI::ComboLineCtrlC* m_poMeasure;
    GUI::ComboLineCtrlC* m_poAttribute;
    GUI::ComboLineCtrlC* m_poMethod;
    GUI::ComboLineCtrlC* m_poDirection;
    GUI::ComboLineCtrlC* m_poKeys;
    OBS::MultipleObserverC m_oChoiceObserver;
    OBS::ObserverC m_oCodingObserver;
};

}  // namespace

TapsetsConfigPageControllerC::TapsetsConfigPageControllerC(TapsetsConfigModelC* model)
{
    auto* const settings = model ? model : new TapsetsConfigModelC;
    SetModel(settings);
    AddDialog(DLG_PAGE, new TapsetsConfigPageC(settings), true);
    SetTitleTok(0, CODE_BLOCK_CAPTION_TOK);
}

void TapsetsConfigPageControllerC::OnControllerClosed(long code)
{
    if (code == EC_KEY_CONT) {
        auto& settings = static_cast<TapsetsConfigModelC&>(*GetModel());
        static_cast<TapsetsConfigPageC*>(GetDialog(DLG_PAGE))->UpdateData();
        if (!settings.StoreConfigData())
            Tell(SET_CONFIG_FAILED_TOK);
        settings.GetConfigSubject()->NotifySync(TapsetsConfigModelC::NC_CONFIG_CHANGED);
        settings.Modified(false);
    }
    ControllerC::OnControllerClosed(code);
}

}  // namespace FWK
