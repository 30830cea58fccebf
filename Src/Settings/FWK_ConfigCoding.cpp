/*
 * Keeps the coding and linework settings of a configuration set, shows them on one or two pages
 * and supplies the command that toggles quick coding. The model reads and writes a single record
 * by running a reader or a writer over the same two visit functions, so the order of the visits is
 * the layout of the record. The controller makes the model and hands it to the pages, which bind
 * their lines to its getters and setters. Each save notifies a subject shared by all models. The
 * toggle command needs no page: it changes a settings object of its own and saves that.
 */
#include "Settings/FWK_ConfigCoding.h"

#include "Settings/FWK_CodingSettings.h"
#include "Settings/Toggled.h"

#include "Framework/FWK_ArchiveRecords.h"
#include "Settings/FWK_PageFactory.h"
#include "Settings/FWK_SettingsPage.h"

#include "CPI_Archive.h"
#include "CPI_Properties.h"
#include "GUI_TabbedDialog.h"
#include "Tokens/Settings.h"
#include "UTL_Log.h"

namespace FWK {

namespace {

// SaveData writes this number and LoadData reads linework only from records that have at least
// this version. Raising it alone would make LoadData skip the linework in records stored as
// version 4.
constexpr unsigned long VERSION = 4;
/** The oldest version that is still read; its record ends before the linework. */
constexpr unsigned long VERSION_WITHOUT_LINEWORK = 2;
// Serves both as the last value when reading and as the end of the loop that fills the digits box,
// so the two stay in step.
constexpr short MOST_DIGITS = 3;
constexpr short MOST_ATTRIBUTES = 20;

// Fills the model from a record. Fields come in by reference, and the limit goes on to Read;
// strings have no limit and are streamed directly.
struct ReaderT {
    // The type_identity_t keeps the second argument out of the deduction: Choice comes from the
    // field alone, and the last value is converted to it.
    template <class Choice>
    void operator()(Choice& field, std::type_identity_t<Choice> last) const
    {
        record.Read(field, last);
    }
    void operator()(StringC& field) const { record >> field; }

    CPI::ArchiveC& record;
};

// Takes the same calls as ReaderT, so one visit function serves both directions. The last value is
// ignored, as it matters only on reading.
struct WriterT {
    template <class Choice>
    void operator()(Choice field, std::type_identity_t<Choice>) const
    {
        record << field;
    }
    void operator()(const StringC& field) const { record << field; }

    CPI::ArchiveC& record;
};

}  // namespace

// A function-local static, created at the first call: whoever attaches to it hears the saves of
// every model object, not just of one.
OBS::SubjectC* ConfigCodingModelC::GetConfigChangedSubject()
{
    static OBS::SubjectC s_subject;
    return &s_subject;
}

// Moving, removing or inserting a visit shifts all fields behind it, also for records that are
// stored already. Linework follows directly after these fields, so even a field added at the end
// here needs a new version.
template <class Visitor>
void ConfigCodingModelC::VisitCoding(Visitor visit)
{
    visit(m_QuickCodeSetting, CQC_Off);
    visit(m_Digits, MOST_DIGITS);
    visit(m_RecCode, CRC_AfterPoint);
    visit(m_AttributesSetting, CAT_LastUsed);
    visit(m_CodingMethod, CCM_Typed);
    visit(m_bQuickCodingAllowed, true);
    visit(m_MandatorySetting, CMA_CodeChanged);
}

template <class Visitor>
void ConfigCodingModelC::VisitLinework(Visitor visit)
{
    visit(m_Linework, CL_On);
    // Going over pointers gives the visitor the model's own strings, which ReaderT has to fill.
    // The order inside the braces is the order in the record.
    for (StringC* flag : {&m_BeginLineFlag, &m_3ptCurveFlag, &m_ReOpenLastLineFlag, &m_EndLineFlag,
                          &m_ContLineAreaFlag, &m_SplineFlag, &m_EndSplineFlag, &m_ContSplineFlag,
                          &m_BeginAreaFlag, &m_ReOpenLastAreaFlag, &m_CloseAreaFlag})
        visit(*flag);
    visit(m_StringAttrib, MOST_ATTRIBUTES);
}

// Runs after reading, so that it overrides whatever the record said. The linework branch is
// reached only on instruments that have the coding menu.
void ConfigCodingModelC::ApplyInstrument()
{
    if (!CPI::HasProperty(CPI::PROP_CODING_MENU)) {
        m_CodingMethod = CCM_Codelist;
        m_AttributesSetting = CAT_LastUsed;
    } else if (CPI::HasProperty(CPI::PROP_REDUCED_GNSS) || CPI::HasProperty(CPI::PROP_JOBS_AND_EXPORT_ONLY)) {
        // Their page has no line to switch linework on.
        m_Linework = CL_On;
    }
}

// Reads nothing from a record older than version 2, the coding fields from versions 2 and 3, and
// both parts from version 4 on. Fields that are not read keep the values the model had before. The
// result is true in all these cases, so a set without a record counts as loaded.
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
    // Both parts are written below, so a version 2 record becomes a version 4 record at its first
    // save.
    record.SetVersionNumber(VERSION);
    VisitCoding(WriterT{record});
    VisitLinework(WriterT{record});
    const bool stored = record.Store();
    // Comes after Store, so that an observer which reads the record again finds the new values. It
    // is sent even if storing failed; only the return value tells that.
    GetConfigChangedSubject()->NotifySync(0, 0);
    return stored;
}

// The pages

namespace {

using ModelT = ConfigCodingModelC;

// The order here is the order in the box, and the second member is the id that the setter
// receives.
constexpr ChoiceT QUICK_CODES[] = {
    {QUICK_CODE_NEVER_TOK, CQC_Never}, {QUICK_CODE_IS_ON_TOK, CQC_On}, {QUICK_CODE_IS_OFF_TOK, CQC_Off}};
constexpr ChoiceT FREE_CODES[] = {{BEFORE_POINT_TOK, CRC_BeforePoint}, {AFTER_POINT_TOK, CRC_AfterPoint}};
constexpr ChoiceT ATTRIBUTES[] = {{ATTRIBUTE_DEFAULT_TOK, CAT_Default}, {ATTRIBUTE_LAST_TOK, CAT_LastUsed}};
constexpr ChoiceT MANDATORY[] = {{MANDATORY_ALWAYS_TOK, CMA_Always},
                                 {MANDATORY_WITHOUT_VALUE_TOK, CMA_WithoutValue},
                                 {MANDATORY_CODE_CHANGED_TOK, CMA_CodeChanged}};
constexpr ChoiceT METHODS[] = {{METHOD_CODELIST_TOK, CCM_Codelist}, {METHOD_TYPED_TOK, CCM_Typed}};
constexpr ChoiceT LINEWORK[] = {{LINEWORK_OFF_TOK, CL_Off}, {LINEWORK_ON_TOK, CL_On}};

const SettingsPageFactoryC<ConfigCodingControllerC, CTL_CONFIG_CODING, CMD_CONFIG_CODING, MENU_CODING_TOK>
    s_page;

/** The small editions only have attributes and method. */
class ConfigCodingDialogC : public SettingsPageC<ModelT> {
public:
    // Lines appear in the order of these calls. That is why the test for small instruments is
    // repeated instead of gathering the optional lines in one block.
    explicit ConfigCodingDialogC(ModelT* model) : SettingsPageC(model)
    {
        SetTitleTok(CODING_PAGE_TITLE_TOK);
        SetHelpTok(CODING_HELP_TOK);
        const bool small = CPI::HasProperty(CPI::PROP_REDUCED_GNSS);
        if (!small)
            addQuickCoding();
        AddChoice(ATTRIBUTES_BEGIN_TOK, ATTRIBUTES, &ModelT::GetAttributesSetting,
                  &ModelT::SetAttributesSetting);
        if (!small)
            AddChoice(MANDATORY_TOK, MANDATORY, &ModelT::GetMandatorySetting, &ModelT::SetMandatorySetting);
        AddChoice(CODING_METHOD_TOK, METHODS, &ModelT::GetCodingMethod, &ModelT::SetCodingMethod);
        if (!small)
            addLinework();
    }

private:
    void addQuickCoding()
    {
        auto* const quickCode = AddChoice(QUICK_CODING_TOK, QUICK_CODES, &ModelT::GetQuickCodeSetting,
                                          &ModelT::SetQuickCodeSetting);
        // Starts without choices because ChoiceT holds text tokens. The loop adds 1, 2 and 3 with
        // the number itself as id, so SetDigits gets the digits directly.
        auto* const digits = AddChoice(QUICK_CODE_DIGITS_TOK, {}, &ModelT::GetDigits, &ModelT::SetDigits);
        for (short number = 1; number <= MOST_DIGITS; ++number)
            digits->GetComboBoxInputCtrl()->AddItemStr(std::to_wstring(number), number);
        // Digits and free code can be edited only while the selected quick code choice has an id
        // other than 0.
        EnableBy(quickCode, digits);
        EnableBy(quickCode,
                 AddChoice(QUICK_FREE_CODE_TOK, FREE_CODES, &ModelT::GetRecCode, &ModelT::SetRecCode));
        InsertEmptyLineHalf();
    }

    void addLinework()
    {
        InsertEmptyLineHalf();
        auto* const linework = AddChoice(LINEWORK_TOK, LINEWORK, &ModelT::GetLinework, &ModelT::SetLinework);
        auto* const strings =
            AddChoice(STRINGS_BY_TOK, {}, &ModelT::GetStringAttrib, &ModelT::SetStringAttrib);
        GUI::ComboBoxCtrlC& attributes = *strings->GetComboBoxInputCtrl();
        // Id 0 means that no attribute is chosen. The ids 1 to 20 below equal the attribute
        // numbers, so the selected id is stored without conversion.
        attributes.AddItemTok(NO_ENTRY_TOK, 0, 0);
        for (short attribute = 1; attribute <= MOST_ATTRIBUTES; ++attribute)
            attributes.AddItemStr(std::to_wstring(attribute), attribute);
        EnableBy(linework, strings);
    }
};

/** Shows the signs that points keep of the lines and areas they begin, bend and end. */
class ConfigLineworkDialogC : public SettingsPageC<ModelT> {
public:
    // The lines get getters but no setters: this page has nothing to write back to the model.
    explicit ConfigLineworkDialogC(ModelT* model) : SettingsPageC(model)
    {
        SetHelpTok(LINEWORK_HELP_TOK);
        SetColonPosLong(153);
        AddShown(STRINGABLE_TO_LINES_TOK, &ModelT::GetBeginLineFlag);
        AddShown(LW_CURVE_TOK, &ModelT::Get3ptCurveFlag);
        AddShown(LW_REOPEN_LAST_LINE_TOK, &ModelT::GetReOpenLastLineFlag);
        AddShown(LW_END_LINE_TOK, &ModelT::GetEndLineFlag);
        AddShown(LW_CONTINUE_TOK, &ModelT::GetContLineAreaFlag);
        AddShown(LW_BEGIN_SPLINE_TOK, &ModelT::GetSplineFlag);
        AddShown(LW_END_SPLINE_TOK, &ModelT::GetEndSplineFlag);
        AddShown(LW_CONTINUE_SPLINE_TOK, &ModelT::GetContSplineFlag);
        AddShown(STRINGABLE_TO_AREAS_TOK, &ModelT::GetBeginAreaFlag);
        AddShown(LW_REOPEN_LAST_AREA_TOK, &ModelT::GetReOpenLastAreaFlag);
        AddShown(LW_CLOSE_AREA_TOK, &ModelT::GetCloseAreaFlag);
    }
};

// Both pages share one model, so the linework page shows the same settings that the coding page
// edits. Small instruments get the coding page without tabs.
GUI::DialogC* NewPages(ModelT* model)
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

/** The command that switches quick coding; its menu text says to what. */
class ToggleQuickCodeFactoryC : public FunctionCommandFactoryC<ToggleQuickCode, CMD_TOGGLE_QUICK_CODE,
                                                               TOGGLE_QUICK_CODE_TOK, QUICK_CODE_ON_TOK> {
public:
    /** Instruments whose page has no quick coding have no command for it either. */
    bool IsAvailable() const override { return !CPI::HasProperty(CPI::PROP_REDUCED_GNSS); }
    // Loads the settings anew at each call, so the text follows the record. Its condition must
    // match the one in ToggleQuickCode, or the menu would announce another state than the command
    // sets.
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
    // Must come before AddDialog, because the pages are built on the model that model() returns.
    SetModel(new ConfigCodingModelC);
    AddDialog(0, NewPages(&model()), true);
}

// Sets values for which small instruments have no line on the page. CQC_Never also makes
// ToggleQuickCode refuse to switch.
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
    ConfigCodingModelC settings = CodingSettings();
    if (settings.GetQuickCodeSetting() == CQC_Never) {
        ShowToggled(true, QUICK_CODING_NEVER_TOK);
        return;
    }
    // Off becomes On if quick coding is allowed, and On becomes Off. Off without permission is
    // saved as Off again and reported as off.
    const bool on = settings.GetQuickCodeSetting() == CQC_Off && settings.IsQuickCodingAllowed();
    settings.SetQuickCodeSetting(on ? CQC_On : CQC_Off);
    ShowToggled(UTL_CHECK(settings.SaveData()), on ? QUICK_CODE_ON_TOK : QUICK_CODE_OFF_TOK);
}

}  // namespace FWK
