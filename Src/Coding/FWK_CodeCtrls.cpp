#include "Coding/FWK_CodeCtrls.h"

#include "Coding/FWK_CodeChangedSubject.h"
#include "Coding/FWK_CodePickers.h"
#include "Coding/FWK_CodesStore.h"
#include "Jobs/FWK_DBCommonFunctions.h"

#include "GUI_TableDialog.h"
#include "Tokens/common.h"

namespace FWK {

namespace {

using ODM::DbCodeDescriptorC;

constexpr long CTL_TABLE = 0;

}  // namespace

CodesComboBoxC::CodesComboBoxC(ODM::DbDatabaseC* database, const CodesIteratorConfigSetC& config)
    : m_poDatabase(database), m_oConfig(config),
      m_oSelectionObserver(this, &CodesComboBoxC::OnSelectionChanged),
      m_oCodeObserver(this, &CodesComboBoxC::OnCodeEvent)
{
    SetNoneOption(config.GetNoneOption());
    m_oSelectionObserver.Attach(GetSubject());
    m_oCodeObserver.Attach(GetStaticCodeChangedSubject());
}

void CodesComboBoxC::SetSurveyModel(SurveyModelC* model)
{
    m_spSurvey = UTL::RefPtrC<SurveyModelC>(model);
    m_oCodeObserver.Attach(model->GetCodeChangedSubject());
}

// The selected code

DbCodeDescriptorC* CodesComboBoxC::GetSelectedCode()
{
    return GetSelectedStr(true).IsEmpty() ? nullptr : GetCodes().GetCurrentCode();
}

void CodesComboBoxC::selectNone()
{
    if (!SetSelectedStr(StringC(0, NONE_TOK), false)) {
        SetEmpty();
    }
}

bool CodesComboBoxC::SelectCode(const ODM::DbCodeDescriptorRefC& code)
{
    const bool found = !code.IsNull() && SetSelectedStr(CodesIteratorC::CreateUniqueString(code), true);
    if (!found) {
        selectNone();
    }
    return found;
}

void CodesComboBoxC::tellPage(unsigned short event, const void* data) const
{
    OBS::SubjectC* const subject =
        m_spSurvey ? m_spSurvey->GetCodeChangedSubject() : GetStaticCodeChangedSubject();
    subject->NotifySync(event, reinterpret_cast<unsigned long>(data));
}

void CodesComboBoxC::announce()
{
    tellPage(CE_CodeChanged, GetSelectedCode());
    ShowHeldValues();
}

void CodesComboBoxC::ShowHeldValues()
{
    if (!m_vValues.empty()) {
        const ValuesT values = m_vValues;
        tellPage(CE_ShowValues, &values);
    }
}

// The table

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
    if (m_bTaken) {
        m_vValues = codes.GetAttributeValues();
    }
    m_oConfig.LoadSortCriterion(m_poDatabase);
    GetCodes().Refresh();
    if (chosen.IsEmpty() || !SetSelectedStr(chosen, true)) {
        selectNone();
    }
}

void CodesComboBoxC::OnSelectionChanged(unsigned short code, unsigned long)
{
    if (code == NTF_SELECTION_CHANGED && std::exchange(m_bTaken, false)) {
        announce();
    }
}

// What others say

void CodesComboBoxC::OnCodeEvent(unsigned short event, unsigned long data)
{
    switch (event) {
    case CE_AskCodeToStore:
    case CE_AskCode:
        *reinterpret_cast<DbCodeDescriptorC**>(data) = GetSelectedCode();
        break;
    case CE_CollectValues: {
        auto& values = *reinterpret_cast<ValuesT*>(data);
        std::vector<unsigned long> locks(values.size());
        tellPage(CE_AskLocks, &locks);
        for (size_t i = 0; i < values.size() && values.size() == m_vValues.size(); ++i) {
            if (!locks[i] && values[i] == ODM::DbVariantC()) {
                values[i] = m_vValues[i];
            }
        }
        break;
    }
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
        *reinterpret_cast<bool*>(data) |= GetChangedByUser();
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
void CodesComboBoxC::takeFromJob(ODM::DbDatabaseC* database)
{
    if (!m_spSurvey) {
        return;
    }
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
    if (SelectCode(code)) {
        m_spSurvey->SetCodeValue(GetSelectedStr(true), code->GetIntendedUse());
    }
    announce();
}

}  // namespace FWK
