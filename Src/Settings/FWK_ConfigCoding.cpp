#include "Settings/FWK_ConfigCoding.h"

#include "Settings/Toggled.h"

#include "Framework/FWK_ApplicationCommand.h"
#include "Framework/FWK_ArchiveRecords.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_ControllerFactory.h"
#include "Framework/FWK_ControllerIds.h"
#include "Settings/FWK_SettingsPage.h"

#include "CPI_Archive.h"
#include "CPI_Properties.h"
#include "GUI_TabbedDialog.h"
#include "Tokens/Settings.h"
#include "UTL_Log.h"

namespace FWK {

namespace {

constexpr unsigned long VERSION = 4;
/** The first one with the values of today; it ends before the linework. */
constexpr unsigned long VERSION_WITHOUT_LINEWORK = 2;

struct ReaderT {
    template <class Number>
    void operator()(Number& field) const
    {
        short value = 0;
        record >> value;
        field = static_cast<Number>(value);
    }
    void operator()(StringC& field) const { record >> field; }

    CPI::ArchiveC& record;
};

struct WriterT {
    template <class Number>
    void operator()(const Number& field) const
    {
        record << static_cast<short>(field);
    }
    void operator()(const StringC& field) const { record << field; }

    CPI::ArchiveC& record;
};

}  // namespace

OBS::SubjectC* ConfigCodingModelC::GetConfigChangedSubject()
{
    static OBS::SubjectC s_subject;
    return &s_subject;
}

template <class Visitor>
void ConfigCodingModelC::VisitCoding(Visitor visit)
{
    visit(m_QuickCodeSetting);
    visit(m_Digits);
    visit(m_RecCode);
    visit(m_AttributesSetting);
    visit(m_CodingMethod);
    visit(m_bQuickCodingAllowed);
    visit(m_MandatorySetting);
}

template <class Visitor>
void ConfigCodingModelC::VisitLinework(Visitor visit)
{
    visit(m_Linework);
    for (StringC* flag : {&m_BeginLineFlag, &m_3ptCurveFlag, &m_ReOpenLastLineFlag, &m_EndLineFlag,
                          &m_ContLineAreaFlag, &m_SplineFlag, &m_EndSplineFlag, &m_ContSplineFlag,
                          &m_BeginAreaFlag, &m_ReOpenLastAreaFlag, &m_CloseAreaFlag})
        visit(*flag);
    visit(m_StringAttrib);
}

void ConfigCodingModelC::ApplyInstrument()
{
    if (!CPI::HasProperty(CPI::PROP_CODING_MENU)) {
        m_CodingMethod = CCM_0;
        m_AttributesSetting = CAT_LastUsed;
    } else if (CPI::HasProperty(CPI::PROP_REDUCED_GNSS)) {
        m_Linework = CL_On;
    }
}

bool ConfigCodingModelC::LoadData()
{
    CPI::ConfigSetArchiveC record(0, SET_CODING);
    record.SetConfigSetProxy(GetConfigSetProxy());
    unsigned long version = 0;
    if (record.Load() && record.GetVersionNumber(version) && version >= VERSION_WITHOUT_LINEWORK) {
        VisitCoding(ReaderT{record});
        if (version >= VERSION)
            VisitLinework(ReaderT{record});
    }
    ApplyInstrument();
    return true;
}

bool ConfigCodingModelC::SaveData()
{
    CPI::ConfigSetArchiveC record(0, SET_CODING);
    record.SetConfigSetProxy(GetConfigSetProxy());
    record.SetVersionNumber(VERSION);
    VisitCoding(WriterT{record});
    VisitLinework(WriterT{record});
    const bool stored = record.Store();
    GetConfigChangedSubject()->NotifySync(0, 0);
    return stored;
}

// The pages

namespace {

using ModelT = ConfigCodingModelC;

constexpr ChoiceT QUICK_CODES[] = {
    {QUICK_CODE_NEVER_TOK, CQC_Never}, {QUICK_CODE_IS_ON_TOK, CQC_On}, {QUICK_CODE_IS_OFF_TOK, CQC_Off}};
constexpr ChoiceT FREE_CODES[] = {{BEFORE_POINT_TOK, CRC_0}, {AFTER_POINT_TOK, CRC_1}};
constexpr ChoiceT ATTRIBUTES[] = {{ATTRIBUTE_DEFAULT_TOK, CAT_Default}, {ATTRIBUTE_LAST_TOK, CAT_LastUsed}};
constexpr ChoiceT MANDATORY[] = {{MANDATORY_ALWAYS_TOK, CMA_Always},
                                 {MANDATORY_WITHOUT_VALUE_TOK, CMA_WithoutValue},
                                 {MANDATORY_CODE_CHANGED_TOK, CMA_CodeChanged}};
constexpr ChoiceT METHODS[] = {{METHOD_CODELIST_TOK, CCM_0}, {METHOD_TYPED_TOK, CCM_1}};
constexpr ChoiceT LINEWORK[] = {{LINEWORK_OFF_TOK, CL_Off}, {LINEWORK_ON_TOK, CL_On}};
constexpr short MOST_DIGITS = 3;
constexpr short MOST_ATTRIBUTES = 20;

const ControllerFactoryC<ConfigCodingControllerC, CTL_CONFIG_CODING> s_controller;
const ControllerCommandFactoryC<ConfigCodingControllerC, CMD_CONFIG_CODING, 1, MENU_CODING_TOK,
                                MENU_CODING_TOK>
    s_command;

class ConfigCodingDialogC : public OBS::CommandC, public SettingsPageC<ModelT> {
public:
    explicit ConfigCodingDialogC(ModelT* model);

    void RefreshControls() override
    {
        SettingsPageC::RefreshControls();
        showStates();
    }

private:
    void addQuickCoding();
    void addAttributes();
    void addLinework();
    void OnChoice(unsigned short, unsigned long) { showStates(); }
    /** Digits and place of the code go with quick coding, the attribute for strings with linework. */
    void showStates();

    GUI::ComboLineCtrlC* m_poQuickCode = nullptr;
    GUI::ComboLineCtrlC* m_poDigits = nullptr;
    GUI::ComboLineCtrlC* m_poFreeCode = nullptr;
    GUI::ComboLineCtrlC* m_poLinework = nullptr;
    GUI::ComboLineCtrlC* m_poStrings = nullptr;
    OBS::ObserverListC m_oObservers;
};

/** The small editions only have attributes and method. */
ConfigCodingDialogC::ConfigCodingDialogC(ModelT* model) : SettingsPageC(model)
{
    SetTitleTok(CODING_PAGE_TITLE_TOK);
    const bool small = CPI::HasProperty(CPI::PROP_REDUCED_GNSS);
    if (!small)
        addQuickCoding();
    addAttributes();
    if (!small)
        addLinework();
}

void ConfigCodingDialogC::addQuickCoding()
{
    m_poQuickCode =
        AddChoice(QUICK_CODING_TOK, QUICK_CODES, &ModelT::GetQuickCodeSetting, &ModelT::SetQuickCodeSetting);
    m_poDigits = AddChoice(QUICK_CODE_DIGITS_TOK, {}, &ModelT::GetDigits, &ModelT::SetDigits);
    for (short digits = 1; digits <= MOST_DIGITS; ++digits)
        m_poDigits->GetComboBoxInputCtrl()->AddItemStr(std::to_wstring(digits), digits);
    m_poFreeCode = AddChoice(QUICK_FREE_CODE_TOK, FREE_CODES, &ModelT::GetRecCode, &ModelT::SetRecCode);
    m_oObservers.Attach(m_poQuickCode->GetSubject(), this, &ConfigCodingDialogC::OnChoice);
    InsertEmptyLineHalf();
}

void ConfigCodingDialogC::addAttributes()
{
    AddChoice(ATTRIBUTES_BEGIN_TOK, ATTRIBUTES, &ModelT::GetAttributesSetting, &ModelT::SetAttributesSetting);
    if (m_poQuickCode)
        AddChoice(MANDATORY_TOK, MANDATORY, &ModelT::GetMandatorySetting, &ModelT::SetMandatorySetting);
    AddChoice(CODING_METHOD_TOK, METHODS, &ModelT::GetCodingMethod, &ModelT::SetCodingMethod);
}

void ConfigCodingDialogC::addLinework()
{
    InsertEmptyLineHalf();
    m_poLinework = AddChoice(LINEWORK_TOK, LINEWORK, &ModelT::GetLinework, &ModelT::SetLinework);
    m_poStrings = AddChoice(STRINGS_BY_TOK, {}, &ModelT::GetStringAttrib, &ModelT::SetStringAttrib);
    GUI::ComboBoxCtrlC& attributes = *m_poStrings->GetComboBoxInputCtrl();
    attributes.AddItemTok(NO_ENTRY_TOK, 0, 0);
    for (short attribute = 1; attribute <= MOST_ATTRIBUTES; ++attribute)
        attributes.AddItemStr(std::to_wstring(attribute), attribute);
    m_oObservers.Attach(m_poLinework->GetSubject(), this, &ConfigCodingDialogC::OnChoice);
}

void ConfigCodingDialogC::showStates()
{
    if (!m_poQuickCode)
        return;
    const auto enable = [](GUI::ComboLineCtrlC* line, bool enabled) {
        line->SetCtrlState(enabled ? GUI::BaseCtrlC::CS_ReadWrite : GUI::BaseCtrlC::CS_Disabled);
    };
    const bool quick = m_poQuickCode->GetComboBoxInputCtrl()->GetSelectedId() != CQC_Never;
    enable(m_poDigits, quick);
    enable(m_poFreeCode, quick);
    enable(m_poStrings, m_poLinework->GetComboBoxInputCtrl()->GetSelectedId() == CL_On);
}

/** What a typed code says about lines and areas. */
class ConfigLineworkDialogC : public SettingsPageC<ModelT> {
public:
    explicit ConfigLineworkDialogC(ModelT* model);

    void UpdateData() override {}
};

ConfigLineworkDialogC::ConfigLineworkDialogC(ModelT* model) : SettingsPageC(model)
{
    struct FlagT {
        unsigned short label;
        const StringC& (ModelT::*flag)() const;
    };
    constexpr FlagT FLAGS[] = {{STRINGABLE_TO_LINES_TOK, &ModelT::GetBeginLineFlag},
                               {LW_CURVE_TOK, &ModelT::Get3ptCurveFlag},
                               {LW_REOPEN_LAST_LINE_TOK, &ModelT::GetReOpenLastLineFlag},
                               {LW_END_LINE_TOK, &ModelT::GetEndLineFlag},
                               {LW_CONTINUE_TOK, &ModelT::GetContLineAreaFlag},
                               {LW_BEGIN_SPLINE_TOK, &ModelT::GetSplineFlag},
                               {LW_END_SPLINE_TOK, &ModelT::GetEndSplineFlag},
                               {LW_CONTINUE_SPLINE_TOK, &ModelT::GetContSplineFlag},
                               {STRINGABLE_TO_AREAS_TOK, &ModelT::GetBeginAreaFlag},
                               {LW_REOPEN_LAST_AREA_TOK, &ModelT::GetReOpenLastAreaFlag},
                               {LW_CLOSE_AREA_TOK, &ModelT::GetCloseAreaFlag}};
    constexpr short COLON = 153;
    SetColonPosLong(COLON);
    for (const auto& [label, flag] : FLAGS) {
        GUI::ComboLineCtrlC* const line = AddLine(GUI::IC_String, label);
        line->SetCtrlState(GUI::BaseCtrlC::CS_FocusUnable);
        AddField([this, line, flag] { line->GetStringInputCtrl()->SetString((this->model().*flag)()); }, {});
    }
}

GUI::DialogC* newPages(ModelT* model)
{
    auto* const coding = new ConfigCodingDialogC(model);
    if (CPI::HasProperty(CPI::PROP_REDUCED_GNSS))
        return coding;
    auto* const pages = new GUI::TabbedDialogC;
    pages->SetCaptionTok(CONFIG_CAPTION_TOK);
    pages->SetTitleTok(CODING_AND_LINEWORK_TITLE_TOK);
    pages->AddPage(coding, CODING_TAB_TOK);
    pages->AddPage(new ConfigLineworkDialogC(model), LINEWORK_TAB_TOK);
    return pages;
}

/** Says what the toggle changes to. */
class ToggleQuickCodeFactoryC : public FunctionCommandFactoryC<ToggleQuickCode, CMD_TOGGLE_QUICK_CODE,
                                                               TOGGLE_QUICK_CODE_TOK, QUICK_CODE_ON_TOK> {
public:
    unsigned short GetMenuTok() const override
    {
        ModelT settings;
        settings.LoadData();
        if (settings.GetQuickCodeSetting() == CQC_Never)
            return NO_COMMAND_MENU_TOK;
        const bool isOff = settings.GetQuickCodeSetting() == CQC_Off && settings.IsQuickCodingAllowed();
        return isOff ? QUICK_CODE_ON_TOK : QUICK_CODE_OFF_TOK;
    }
};

const ToggleQuickCodeFactoryC s_toggleQuickCode;

}  // namespace

ConfigCodingControllerC::ConfigCodingControllerC()
{
    SetModel(new ConfigCodingModelC);
    AddDialog(0, newPages(&model()), true);
}

void ConfigCodingControllerC::SetFixedDefaults()
{
    if (CPI::HasProperty(CPI::PROP_REDUCED_GNSS)) {
        model().SetQuickCodeSetting(CQC_Never);
        model().SetMandatorySetting(CMA_WithoutValue);
        model().EnableQuickCoding(false);
    }
}

void ToggleQuickCode()
{
    ConfigCodingModelC settings;
    settings.LoadData();
    if (settings.GetQuickCodeSetting() == CQC_Never)
        return;
    const bool on = settings.GetQuickCodeSetting() == CQC_Off && settings.IsQuickCodingAllowed();
    settings.SetQuickCodeSetting(on ? CQC_On : CQC_Off);
    ShowToggled(UTL_CHECK(settings.SaveData()), on ? QUICK_CODE_ON_TOK : QUICK_CODE_OFF_TOK);
}

}  // namespace FWK
