#include "Coding/FWK_CodeCtrls.h"

#include "Coding/FWK_CodePickers.h"
#include "Coding/FWK_CodesStore.h"
#include "Jobs/FWK_AppSystemInfo.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_NamedRecords.h"
#include "Jobs/FWK_TransactionManager.h"
#include "PointEntry/FWK_CodeChangedSubject.h"

#include "GUI_TableDialog.h"
#include "Tokens/common.h"

namespace FWK {

namespace {

using ODM::DbCodeDescriptorC;

constexpr long CTL_TABLE = 0;
constexpr unsigned short CODE_LENGTH = 16;

/** A code that the user typed goes to a group of such codes. */
ODM::DbCodeDescriptorRefC CreateTypedCode(ODM::DbDatabaseC* database, const StringC& codeId,
                                          DbCodeDescriptorC::IntendedUseKindT kind)
{
    const StringC groupName(0, DEFAULT_CODE_GROUP_TOK);
    auto group = FindRecordByName<ODM::DbCodeGroupC>(database, groupName);
    if (group.IsNull()) {
        group = ODM::DbCodeGroupC::CreateCodeGroup(database);
        group->SetName(groupName);
    }
    auto* code = DbCodeDescriptorC::CreateCodeDescriptor(database);
    code->SetCodeId(codeId);
    code->SetIntendedUse(kind);
    code->SetCodeGroup(group);
    code->SetLastModificationTime(GUI::EditTimeCtrlC::GetActualTime());
    code->ModifyStatus(DbCodeDescriptorC::ST_TypedIn, 0);
    for (int i = 1; i <= StdCodeEditStringCtrlC::TYPED_CODE_ATTRIBUTES; ++i) {
        auto* attribute = ODM::DbCodeAttributeDescriptorC::CreateCodeAttributeDescriptor(database);
        attribute->SetAttrDescrName(StringC(0, ATTRIBUTE_NAME_TOK) + StringC().Format(L" %d", i));
        attribute->SetCodeDescriptor(code);
        attribute->SetValueType(ODM::DbVariantC::VT_WString);
        attribute->SetDefault(StringC());
    }
    return code;
}

}  // namespace

// What the inputs have in common

CodeInputC::CodeInputC(ODM::DbDatabaseC* database)
    : m_poDatabase(database), m_oCodeObserver(this, &CodeInputC::OnCodeEvent)
{
    m_oCodeObserver.Attach(GetStaticCodeChangedSubject());
}

void CodeInputC::SetSurveyModel(SurveyModelC* model)
{
    m_spSurvey = UTL::RefPtrC<SurveyModelC>(model);
    m_oCodeObserver.Attach(model->GetCodeChangedSubject());
}

void CodeInputC::tellPage(unsigned short event, const void* data) const
{
    OBS::SubjectC* const subject =
        m_spSurvey ? m_spSurvey->GetCodeChangedSubject() : GetStaticCodeChangedSubject();
    subject->NotifySync(event, reinterpret_cast<unsigned long>(data));
}

void CodeInputC::announce()
{
    tellPage(CE_CodeChanged, GetSelectedCode());
    ShowHeldValues();
}

void CodeInputC::ShowHeldValues()
{
    if (!m_vValues.empty()) {
        const ValuesT values = m_vValues;
        tellPage(CE_ShowValues, &values);
    }
}

/** What no line shows. */
void CodeInputC::completeValues(ValuesT& values) const
{
    std::vector<unsigned long> locks(values.size());
    tellPage(CE_AskLocks, &locks);
    for (size_t i = 0; i < values.size() && values.size() == m_vValues.size(); ++i)
        if (!locks[i] && values[i] == ODM::DbVariantC())
            values[i] = m_vValues[i];
}

void CodeInputC::OnCodeEvent(unsigned short event, unsigned long data)
{
    switch (event) {
    case CE_AskCodeToStore:
        *reinterpret_cast<DbCodeDescriptorC**>(data) = codeToStore();
        break;
    case CE_AskCode:
        *reinterpret_cast<DbCodeDescriptorC**>(data) = GetSelectedCode();
        break;
    case CE_CollectValues:
        completeValues(*reinterpret_cast<ValuesT*>(data));
        break;
    case CE_ShowValues:
        m_vValues = data ? *reinterpret_cast<const ValuesT*>(data) : ValuesT();
        break;
    case CE_ShowDefaults:
    case CE_DropValues:
        m_vValues.clear();
        break;
    case CE_SelectCode:
        m_vValues.clear();
        SelectCode(reinterpret_cast<const DbCodeDescriptorC*>(data));
        announce();
        break;
    case CE_AskChangedByUser:
        *reinterpret_cast<bool*>(data) |= wasChangedByUser();
        break;
    case CE_KindChosen:
        kindWasChosen();
        break;
    case CE_RefreshFromJob:
        takeFromJob(data ? reinterpret_cast<ODM::DbDatabaseC*>(data) : m_poDatabase);
        break;
    default:
        break;
    }
}

/** The code that the point, line or area of the page has there; another job has codes of its own with the
 * same ids. */
void CodeInputC::takeFromJob(ODM::DbDatabaseC* database)
{
    if (!m_spSurvey)
        return;
    const DbCodeDescriptorC* const before = GetSelectedCode();
    const auto kind = before ? before->GetIntendedUse() : m_spSurvey->GetCodeType();
    ODM::DbCodeDescriptorRefC code;
    m_vValues.clear();
    const ODM::DbCodeInstanceRefC instance = CodesStoreC::FindCode(*m_spSurvey, kind, database);
    if (const DbCodeDescriptorC* stored = instance.Ptr() ? instance->GetDescriptor().Ptr() : nullptr) {
        code = DBCommonFunctionsC::GetCode(stored->GetCodeId(), stored->GetIntendedUse(), false, m_poDatabase,
                                           false);
        CodesStoreC values(database, nullptr, false);
        values.InitVector(instance);
        values.Copy(&m_vValues);
    }
    if (SelectCode(code))
        m_spSurvey->SetCodeValue(CodesIteratorC::CreateUniqueString(code), code->GetIntendedUse());
    announce();
}

// The choice

CodesComboBoxC::CodesComboBoxC(ODM::DbDatabaseC* database, const CodesIteratorConfigSetC& config)
    : CodeInputC(database), m_oConfig(config), m_oSelectionObserver(this, &CodesComboBoxC::OnSelectionChanged)
{
    SetNoneOption(config.GetNoneOption());
    m_oSelectionObserver.Attach(GetSubject());
}

DbCodeDescriptorC* CodesComboBoxC::GetSelectedCode()
{
    return GetSelectedStr(true).IsEmpty() ? nullptr : GetCodes().GetCurrentCode();
}

void CodesComboBoxC::selectNone()
{
    if (!SetSelectedStr(StringC(0, NONE_TOK), false))
        SetEmpty();
}

bool CodesComboBoxC::SelectCode(const ODM::DbCodeDescriptorRefC& code)
{
    if (!code.IsNull()) {
        const StringC wanted = CodesIteratorC::CreateUniqueString(code);
        if (SetSelectedStr(wanted, true))
            return true;
        // It may have been created since.
        GetCodes().Refresh();
        if (SetSelectedStr(wanted, true))
            return true;
    }
    selectNone();
    return false;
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
        return new PointCodesControllerC(m_poDatabase, false, CL_On);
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
    auto& codes = static_cast<CodesModelC&>(*table->GetModel());
    codes.SetUniqueString(GetSelectedStr(true));
    codes.SetCodeId(GetSelectedStr(false));
    AddController(CTL_TABLE, table, true);
    return static_cast<GUI::TableDialogC*>(table->GetDialog(0));
}

/** The user may have changed the codes and their order, whatever he took. */
void CodesComboBoxC::OnActiveControllerClosed(long id, long)
{
    const auto& codes = static_cast<const CodesModelC&>(*GetController(id)->GetModel());
    m_bTaken = codes.IsModified();
    const StringC chosen = m_bTaken ? codes.GetUniqueString() : GetSelectedStr(true);
    if (m_bTaken)
        m_vValues = codes.GetAttributeValues();
    m_oConfig.LoadSortCriterion(m_poDatabase);
    GetCodes().Refresh();
    if (chosen.IsEmpty() || !SetSelectedStr(chosen, true))
        selectNone();
}

void CodesComboBoxC::OnSelectionChanged(unsigned short code, unsigned long)
{
    if (code == NTF_SELECTION_CHANGED && std::exchange(m_bTaken, false))
        announce();
}

// The typed code

StdCodeEditStringCtrlC::StdCodeEditStringCtrlC(ODM::DbDatabaseC* database)
    : CodeInputC(database ? database : AppSystemInfoC::Instance()->GetMeasJobDatabase(false)),
      m_oInputObserver(this, &StdCodeEditStringCtrlC::OnInputChanged)
{
    SetCharsCountMax(CODE_LENGTH);
    m_oInputObserver.Attach(GetSubject());
}

DbCodeDescriptorC::IntendedUseKindT StdCodeEditStringCtrlC::kind() const
{
    const auto kind = m_spSurvey ? m_spSurvey->GetCodeType() : DbCodeDescriptorC::IUK_None;
    return kind == DbCodeDescriptorC::IUK_None ? DbCodeDescriptorC::IUK_PointCode : kind;
}

bool StdCodeEditStringCtrlC::SelectCode(const ODM::DbCodeDescriptorRefC& code)
{
    m_oCode = code;
    m_sTyped = code.IsNull() ? StringC() : code->GetCodeId();
    SetString(m_sTyped);
    return !code.IsNull();
}

ODM::DbCodeDescriptorRefC StdCodeEditStringCtrlC::findTypedCode(bool anyKind) const
{
    std::vector kinds = {kind()};
    if (anyKind) {
        kinds.insert(kinds.end(), {DbCodeDescriptorC::IUK_PointCode, DbCodeDescriptorC::IUK_LineCode,
                                   DbCodeDescriptorC::IUK_AreaCode});
    }
    ODM::DbCodeDescriptorRefC code;
    for (const auto candidate : kinds)
        if (code.IsNull() && !GetString().IsEmpty())
            code = DBCommonFunctionsC::GetCode(GetString(), candidate, false, m_poDatabase, false);
    return code;
}

void StdCodeEditStringCtrlC::TypeCode(const StringC& text)
{
    SetString(text);
    takeText();
}

void StdCodeEditStringCtrlC::OnInputChanged(unsigned short code, unsigned long)
{
    if (code == NTF_EDIT_END)
        takeText();
}

void StdCodeEditStringCtrlC::takeText()
{
    if (GetString() == m_sTyped)
        return;
    m_sTyped = GetString();
    // With linework a point may have the code of a line or area, too.
    takeCode(
        findTypedCode(kind() != DbCodeDescriptorC::IUK_FreeCode && CodeConfigSetC::GetLinework() == CL_On));
}

void StdCodeEditStringCtrlC::kindWasChosen() { takeCode(findTypedCode(false)); }

void StdCodeEditStringCtrlC::takeCode(const ODM::DbCodeDescriptorRefC& code)
{
    m_oCode = code;
    m_vValues.clear();
    if (m_spSurvey && !m_oCode.IsNull())
        m_spSurvey->SetCodeValue(CodesIteratorC::CreateUniqueString(m_oCode), m_oCode->GetIntendedUse());
    announce();
}

DbCodeDescriptorC* StdCodeEditStringCtrlC::codeToStore()
{
    if (m_oCode.IsNull()) {
        // Another input may have created it for the same point.
        m_oCode = findTypedCode(false);
    }
    if (m_oCode.IsNull() && !GetString().IsEmpty())
        TransactionManagerC::Write([this] { m_oCode = CreateTypedCode(m_poDatabase, GetString(), kind()); });
    return m_oCode.Ptr();
}

}  // namespace FWK
