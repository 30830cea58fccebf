/*
 * Inputs through which a code is chosen from a list or typed, all working on one entered code. An
 * input observes its entered code and shows it again when more than the values has changed. A
 * choice in the table or a typed text goes into the entered code first, and the display is taken
 * from there. Until SetEnteredCode has been called, an input follows only a static subject, so
 * that call or SetSurveyModel has to come first.
 */
#include "Coding/FWK_CodeCtrls.h"

#include "Coding/FWK_CodePickers.h"
#include "Framework/FWK_Messages.h"
#include "PointEntry/FWK_CodeValues.h"
#include "Settings/FWK_CodingSettings.h"

#include "GUI_Desktop.h"
#include "GUI_TableDialog.h"
#include "Tokens/Coding.h"
#include "Tokens/common.h"

namespace FWK {

namespace {

constexpr long CTL_TABLE = 0;
constexpr unsigned short CODE_LENGTH = 16;

/** Whoever types what is wrong with a swing, and then looks at its code or corrects it, has typed that for
 * the point all the same. The string, which tells lines apart, belongs to its code; and what he types for a
 * lawn would change the whole kerb that he goes back to. */
void SelectKeeping(EnteredCodeC& entered, const ODM::DbCodeDescriptorRefC& code)
{
    // Both are copies taken before Select, because the typed values are put back from them
    // afterwards.
    const EnteredCodeC::StateT before = entered.GetState();
    const std::set<size_t> typed = entered.GetEntered();
    entered.Select(code);
    // The new code is already selected here. What follows only puts values back, and it compares
    // the attributes of both codes, so both must exist.
    if (typed.empty() || !before.code.IsInDB() || !code.Ptr())
        return;
    const auto isOfPoint = [](const ODM::DbCodeDescriptorRefC& each) {
        return each->GetIntendedUse() == ODM::DbCodeDescriptorC::IUK_PointCode;
    };
    // Values pass from one code to a different one only when both are point codes. The same code
    // selected again keeps them whatever its kind.
    if (code != before.code && !(isOfPoint(code) && isOfPoint(before.code)))
        return;
    const AttributesT former = AttributesOf(*before.code), now = AttributesOf(*code);
    const ConfigCodingModelC coding = CodingSettings();
    // The number of the string attribute counts from 1, and 0 excludes nothing because i + 1 is
    // never 0. With number 3, the value at index 2 is left out. If the same code is selected
    // again, its string is kept too.
    const size_t string = coding.GetLinework() == CL_On && code != before.code ? coding.GetStringAttrib() : 0;
    for (const size_t i : typed) {
        // An attribute must have the same name at the same position in both codes. With four
        // former attributes and two present ones, a value typed at index 2 is dropped. A fixed
        // attribute keeps what the new code gives it.
        if (i >= std::min({former.size(), now.size(), before.values.size()}) || i + 1 == string ||
            former[i]->GetAttrDescrName() != now[i]->GetAttrDescrName() ||
            now[i]->GetCodeAttrDescrStatus() & ODM::DbCodeAttributeDescriptorC::CAS_Fixed)
            continue;
        // Attributes of the same name may still allow different values. The old value is tried on
        // a temporary instance, and if it does not comply, the value that came with Select stays.
        ODM::DbCodeAttributeInstanceC kept;
        kept.SetCodeAttributeDescriptor(now[i]);
        kept.SetAttributeValue(before.values[i]);
        if (kept.CheckComplianceWithDescriptor() == ODM::DbCodeAttributeInstanceC::CC_Okay)
            entered.SetValue(before.values[i], i);
    }
}

}  // namespace

void TellIfInCodelist(const ODM::DbCodeDescriptorRefC& code)
{
    const StringC known(0, CODE_FOUND_MSG_TOK);
    // A message from elsewhere is left alone. Only an empty text or this function's own message is
    // replaced, so that "found" does not stay when the next code is not in the codelist.
    const StringC& told = GUI::DesktopC::Instance()->GetMessageText();
    if (told.IsEmpty() || told == known)
        Tell(OriginOf(code) == CO_Codelist ? known : StringC());
}

CodeInputC::CodeInputC()
    : m_poEntered(GetStaticCodeChangedSubject()), m_oCodeObserver(this, &CodeInputC::OnCodeChanged)
{
    m_oCodeObserver.Attach(m_poEntered);
}

void CodeInputC::SetSurveyModel(SurveyModelC* model)
{
    // The reference holds the survey model for as long as this input points to the entered code
    // obtained from it.
    m_spSurvey = UTL::RefPtrC<SurveyModelC>(model);
    SetEnteredCode(&model->GetEnteredCode());
}

void CodeInputC::SetEnteredCode(EnteredCodeC* code)
{
    m_poEntered = code;
    m_oCodeObserver.Attach(code);
    showCode();
}

void CodeInputC::OnCodeChanged(unsigned short change, unsigned long)
{
    if (change != EnteredCodeC::NC_VALUES_CHANGED)
        showCode();
}

// The choice

CodesComboBoxC::CodesComboBoxC(ODM::DbDatabaseC* database, const CodesIteratorConfigSetC& config)
    : m_poDatabase(database), m_oConfig(config)
{
    SetNoneOption(config.GetNoneOption());
}

void CodesComboBoxC::showCode()
{
    // The unique string is looked for first, then again in a list read anew, then the entry for no
    // code. If that is not offered either, the box is left empty.
    const StringC wanted = CodesIteratorC::CreateUniqueString(entered().GetCode());
    if (!wanted.IsEmpty() && SetSelectedStr(wanted, true))
        return;
    // The code may have been created since the list was read.
    GetCodes().Refresh();
    if ((wanted.IsEmpty() || !SetSelectedStr(wanted, true)) && !SetSelectedStr(StringC(0, NONE_TOK), false))
        SetEmpty();
}

void CodesComboBoxC::Refresh()
{
    // The sort criterion is loaded before the codes are read so that they come in the new order.
    // The selection is set last, on the new list.
    m_oConfig.LoadSortCriterion(m_poDatabase);
    GetCodes().Refresh();
    showCode();
}

void CodesComboBoxC::writeValue(GUI::ScreenT::LineT& line)
{
    ComboBoxDynCtrlC::writeValue(line);
    if (GetSelectedCode())
        line.value = entered().GetText();
}

GUI::ControllerC* CodesComboBoxC::createTable() const
{
    using ConfigC = CodesIteratorConfigSetC;
    switch (m_oConfig.GetDialogType()) {
    case ConfigC::CD_StoreFreeCode:
    case ConfigC::CD_FreeCodes:
    case ConfigC::CD_ChooseFreeCode:
        return new FreeCodesControllerC(m_poDatabase, m_oConfig.GetDialogType());
    case ConfigC::CD_PointCodes:
        return new PointCodesControllerC(m_poDatabase, false, CL_Off);
    case ConfigC::CD_PointCodesWithAttributes:
        return new PointCodesControllerC(m_poDatabase, true, CL_Off);
    case ConfigC::CD_LineworkCodes:
        // Linework may be switched on and off during the survey.
        return new PointCodesControllerC(m_poDatabase, false, CodeConfigSetC::GetLinework());
    case ConfigC::CD_LineCodes:
        return new LineCodesControllerC(m_poDatabase, false);
    case ConfigC::CD_LineCodesWithAttributes:
        return new LineCodesControllerC(m_poDatabase, true);
    case ConfigC::CD_AreaCodes:
        return new AreaCodesControllerC(m_poDatabase, false);
    case ConfigC::CD_AreaCodesWithAttributes:
        return new AreaCodesControllerC(m_poDatabase, true);
    default:
        return new CodesControllerC(m_poDatabase);
    }
}

GUI::TableDialogC* CodesComboBoxC::OpenTable(unsigned short)
{
    GUI::ControllerC* const table = createTable();
    // The cast holds only while each controller made by createTable has a CodesModelC as its
    // model. The model is filled before AddController, so the table opens with the present code
    // and values.
    auto& codes = static_cast<CodesModelC&>(*table->GetModel());
    codes.SetUniqueString(GetSelectedStr(true));
    codes.SetCodeId(GetSelectedStr(false));
    codes.SetPresentValues(entered().GetValues());
    codes.SetEntered(entered().GetEntered());
    AddController(CTL_TABLE, table, true);
    return static_cast<GUI::TableDialogC*>(table->GetDialog(0));
}

/** Whatever key has closed the table, the user may have changed the codes and their order there. */
void CodesComboBoxC::OnActiveControllerClosed(long id, long)
{
    const auto& codes = static_cast<const CodesModelC&>(*GetController(id)->GetModel());
    // If the table brings attribute values, they are taken along with the record of which were
    // entered. Without them, an input for a new point carries over what was typed before, and any
    // other input takes the code alone.
    if (codes.IsModified()) {
        const auto code = CodesIteratorC::CreateRefFromUniqueString(codes.GetUniqueString(), m_poDatabase);
        if (codes.GetAttributeValues().empty() && GetForNewPoint())
            SelectKeeping(entered(), code);
        else if (codes.GetAttributeValues().empty())
            entered().Select(code);
        else
            entered().Select(code, codes.GetAttributeValues(), codes.GetEntered());
    } else if (!GetSelectedCode()) {
        // The entered code may have been deleted with its group.
        entered().Select(ODM::DbCodeDescriptorRefC());
    }
    Refresh();
}

// The typed code

StdCodeEditStringCtrlC::StdCodeEditStringCtrlC()
    : m_oInputObserver(this, &StdCodeEditStringCtrlC::OnInputChanged)
{
    SetCharsCountMax(CODE_LENGTH);
    m_oInputObserver.Attach(GetSubject());
}

void StdCodeEditStringCtrlC::OnInputChanged(unsigned short code, unsigned long)
{
    // Leaving the field with its text unchanged does not type the code again. TellIfInCodelist
    // comes after Type because it judges the code that Type has set.
    if (code == NTF_EDIT_END && GetString() != entered().GetText()) {
        entered().Type(GetString());
        showCode();
        TellIfInCodelist(entered().GetCode());
    }
}

}  // namespace FWK
