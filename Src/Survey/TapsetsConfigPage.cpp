/*
 * Builds the settings page for code blocks and the controller around it. The lines are bound to
 * getters and setters of the model, fillChoices adds the choices that depend on the instrument,
 * and ShowStates greys the lines without effect. On CONT the controller takes the values of the
 * page into the model, stores them and notifies the observers of its config subject. The page also
 * listens to the coding settings, because the number of the string attribute can change there.
 */
#include "Survey/FWK_Tapsets.h"

#include "Framework/FWK_ComboLineFactory.h"
#include "Framework/FWK_LineIds.h"
#include "Framework/FWK_Messages.h"
#include "Framework/FWK_Sensor.h"
#include "Settings/FWK_ConfigCoding.h"
#include "Settings/FWK_SettingsPage.h"

#include "CPI_Properties.h"
#include "Tokens/Survey.h"

namespace FWK {

namespace {

using ModelT = TapsetsConfigModelC;

constexpr long DLG_PAGE = 3;
constexpr short ATTRIBUTES = 20;
constexpr short ATTRIBUTES_OF_SMALL_GNSS = 4;

constexpr ChoiceT METHODS[] = {{FOCUS_STAYS_TOK, ModelT::FM_Stay},
                               {FOCUS_BACK_AND_FORTH_TOK, ModelT::FM_BackAndForth},
                               {FOCUS_AROUND_TOK, ModelT::FM_Around}};
constexpr ChoiceT DIRECTIONS[] = {{FOCUS_FORWARD_TOK, ModelT::FD_Forward},
                                  {FOCUS_BACKWARD_TOK, ModelT::FD_Backward}};

// What can be shown below the keys
constexpr unsigned short INFO_LINES_GNSS[] = {
    LINE_POINT_ID,       LINE_QUALITY_BOTH,          LINE_QUALITY_PLAN,
    LINE_QUALITY_HEIGHT, LINE_ANTENNA_HEIGHT_STATIC, LINE_LINEWORK};
constexpr unsigned short INFO_LINES_TPS[] = {
    LINE_POINT_ID,          LINE_QUALITY_BOTH,     LINE_QUALITY_PLAN,   LINE_QUALITY_HEIGHT,
    LINE_REFLECTOR_HEIGHT,  LINE_HORIZONTAL_ANGLE, LINE_VERTICAL_ANGLE, LINE_HORIZONTAL_DISTANCE,
    LINE_HEIGHT_DIFFERENCE, LINE_LINEWORK};

class TapsetsConfigPageC : public OBS::CommandC, public SettingsPageC<ModelT> {
public:
    explicit TapsetsConfigPageC(ModelT* model) : SettingsPageC(model)
    {
        SetCaptionTok(SURVEY_CAPTION_TOK);
        SetHelpTok(CPI::HasProperty(CPI::PROP_SECOND_BRAND) ? NO_CODE_BLOCKS_HELP_TOK
                                                            : CODE_BLOCK_SETTINGS_HELP_TOK);
        m_poUse = AddYesNo(USE_CODE_BLOCKS_TOK, &ModelT::GetTapsetsAvailable, &ModelT::SetTapsetsAvailable);
        m_poInfo = AddChoice(SHOW_BELOW_KEYS_TOK, {}, &ModelT::GetShowInfoControlType,
                             &ModelT::SetShowInfoControlType);
        m_poMeasure =
            AddYesNo(KEYS_MEASURE_TOK, &ModelT::GetMeasurePointAvailable, &ModelT::SetMeasurePointAvailable);
        InsertEmptyLineHalf();
        // The number is read and written through static methods and so belongs to no single model.
        // With code blocks switched off the setter leaves it alone, or a grey line would overwrite
        // it.
        m_poAttribute = AddChoice(
            STRING_ATTRIBUTE_TOK, {}, [](const ModelT&) { return ModelT::GetStringAttrib(); },
            [](const ModelT& model, unsigned short number) {
                if (model.GetTapsetsAvailable())
                    ModelT::SetStringAttrib(number);
            });
        InsertEmptyLineHalf();
        m_poMethod = AddChoice(FOCUS_METHOD_TOK, METHODS, &ModelT::GetFocusMethod, &ModelT::SetFocusMethod);
        m_poDirection = AddChoice(FOCUS_DIRECTION_TOK, DIRECTIONS, &ModelT::GetFocusDirection,
                                  &ModelT::SetFocusDirection);
        m_poKeys =
            AddChoice(NUMBER_OF_KEYS_TOK, {}, &ModelT::GetNumberOfElements, &ModelT::SetNumberOfElements);
        // Comes behind the lines, because it fills three of them.
        fillChoices();
        m_oCodingObserver.Attach(ConfigCodingModelC::GetConfigChangedSubject());
    }

    void RefreshControls() override
    {
        // Loaded before the base class refreshes, so that the lines show what is stored.
        model().LoadConfigData();
        SettingsPageC::RefreshControls();
    }

private:
    void fillChoices()
    {
        GUI::ComboBoxCtrlC& info = *m_poInfo->GetComboBoxInputCtrl();
        info.AddItemTok(NO_ENTRY_TOK, 0, 0);
        // The two arrays differ in length, 6 and 10, and the span gives both branches one type. An
        // id without a factory adds no choice.
        for (const unsigned short id : IsTotalStation() ? std::span<const unsigned short>(INFO_LINES_TPS)
                                                        : std::span<const unsigned short>(INFO_LINES_GNSS))
            if (const auto* const line = ComboLineFactoryContainerC::Instance()->GetFactory(id))
                info.AddItemTok(line->GetNameTok(), 0, static_cast<short>(id));
        m_poAttribute->GetComboBoxInputCtrl()->AddItemTok(NO_ENTRY_TOK, 0, 0);
        addNumbers(m_poAttribute,
                   CPI::HasProperty(CPI::PROP_REDUCED_GNSS) ? ATTRIBUTES_OF_SMALL_GNSS : ATTRIBUTES);
        addNumbers(m_poKeys, TapsetBlockC::ELEMENTS);
    }
    // Text and id of an item are the same number, so a setting can be passed to SetSelectedId as
    // it is. 0 stays free for the empty entry.
    static void addNumbers(GUI::ComboLineCtrlC* line, short last)
    {
        for (short i = 1; i <= last; ++i)
            line->GetComboBoxInputCtrl()->AddItemStr(std::to_wstring(i), i);
    }

    /** Lines that mean nothing now are grey. */
    void ShowStates() override
    {
        const bool hasBlocks = !CPI::HasProperty(CPI::PROP_SECOND_BRAND);
        // Without blocks the other lines are grey whatever the first one says.
        const bool isUsed = hasBlocks && m_poUse->GetComboBoxInputCtrl()->GetSelectedId();
        const bool focusMoves = m_poMethod->GetComboBoxInputCtrl()->GetSelectedId() != ModelT::FM_Stay;
        m_poUse->SetCtrlState(StateIf(hasBlocks));
        for (GUI::ComboLineCtrlC* const line : {m_poInfo, m_poMeasure, m_poMethod})
            line->SetCtrlState(StateIf(isUsed));
        m_poAttribute->SetCtrlState(StateIf(isUsed && ModelT::IsStringAttribSelectable()));
        for (GUI::ComboLineCtrlC* const line : {m_poDirection, m_poKeys})
            line->SetCtrlState(StateIf(isUsed && focusMoves));
        // While the focus stays, the line shows the full number of keys. The number of the model
        // comes back at the moment the focus begins to move. On later calls it is not set again,
        // or a number that the user has just picked would jump back.
        if (const bool didMove = std::exchange(m_bFocusMoves, focusMoves); !didMove || !focusMoves)
            m_poKeys->GetComboBoxInputCtrl()->SetSelectedId(
                static_cast<short>(focusMoves ? model().GetNumberOfElements() : TapsetBlockC::ELEMENTS));
    }
    void OnCodingConfigChanged(unsigned short, unsigned long)
    {
        // The line holds a copy of the number, so it is set anew here. Whether it can be selected
        // may have changed, too.
        m_poAttribute->GetComboBoxInputCtrl()->SetSelectedId(static_cast<short>(ModelT::GetStringAttrib()));
        ShowStates();
    }

    GUI::ComboLineCtrlC* m_poUse;
    GUI::ComboLineCtrlC* m_poInfo;
    GUI::ComboLineCtrlC* m_poMeasure;
    GUI::ComboLineCtrlC* m_poAttribute;
    GUI::ComboLineCtrlC* m_poMethod;
    GUI::ComboLineCtrlC* m_poDirection;
    GUI::ComboLineCtrlC* m_poKeys;
    // What ShowStates found last. False at first, so that its first call sets the number of keys
    // in either case.
    bool m_bFocusMoves = false;
    OBS::ObserverC m_oCodingObserver{this, &TapsetsConfigPageC::OnCodingConfigChanged};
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
    // With another code the values of the page are not taken over, and nobody is notified.
    if (code == EC_KEY_CONT) {
        auto& settings = static_cast<TapsetsConfigModelC&>(*GetModel());
        // The values must be in the model before it is stored.
        static_cast<TapsetsConfigPageC*>(GetDialog(DLG_PAGE))->UpdateData();
        // A failure is told, but the observers are notified all the same: the model already has
        // the new values.
        if (!settings.StoreConfigData())
            Tell(SET_CONFIG_FAILED_TOK);
        settings.GetConfigSubject()->NotifySync(TapsetsConfigModelC::NC_CONFIG_CHANGED);
        settings.Modified(false);
    }
    ControllerC::OnControllerClosed(code);
}

}  // namespace FWK
