#include "Coding/FWK_CodesStore.h"

#include "CodeStoreDialogs.h"

#include "Jobs/FWK_AppSystemInfo.h"
#include "Jobs/FWK_CodeConfigSet.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_LinesAreasManager.h"
#include "Jobs/FWK_TransactionManager.h"
#include "PointEntry/FWK_CodeChangedSubject.h"
#include "PointEntry/FWK_CodeValues.h"
#include "PointEntry/FWK_FreeCodeCtrlHandler.h"

#include "GUI_Desktop.h"

namespace FWK {

namespace {

using ODM::DbCodeAttributeDescriptorC;
using ODM::DbCodeDescriptorC;
using ODM::DbCodeInstanceC;
using ODM::DbVariantC;

/** A tenth of a second in days: puts a free code beside its point in time. */
constexpr double MOMENT = 1.0 / 864000;

bool HasValue(const DbVariantC& value) { return value.GetValueType() != DbVariantC::VT_None; }

ConfigCodingModelC CodingSettings()
{
    ConfigCodingModelC settings;
    settings.LoadData();
    return settings;
}

/** The code of an owner; null when it has none. */
ODM::DbCodeInstanceRefC CodeOf(const ODM::DbCodeInstanceSetC* codes)
{
    ODM::DbCodeInstanceIteratorC place;
    if (codes)
        codes->SetupIterator(place);
    return place.GetElement();
}

ODM::DbCodeInstanceRefC CodeOf(const ODM::DbTechnicalPointRefC& point)
{
    const auto name = point.Ptr() ? point->GetAbstractPoint() : ODM::DbAbstractPointRefC();
    return CodeOf(name.Ptr() ? name->GetCodeInstanceSet() : nullptr);
}

/** One for each attribute of the code. */
CodesStoreC::ValuesT StoredValues(const DbCodeInstanceC& instance)
{
    CodesStoreC::ValuesT values;
    const auto stored = ValuesOf(instance);
    for (const auto& attribute : AttributesOf(*instance.GetDescriptor())) {
        const auto found = std::ranges::find_if(
            stored, [&](const auto& value) { return value->GetCodeAttributeDescriptor() == attribute; });
        values.push_back(found == stored.end() ? DbVariantC() : (*found)->GetAttributeValue());
    }
    return values;
}

/** The text of a new attribute is its default, and its value on the code that is stored with it. */
void AddAttributes(const DbCodeDescriptorC& code, CodeModelC& model, ODM::DbDatabaseC* database)
{
    for (const CodeAttributeT& attribute : model.GetAttributes()) {
        auto* descriptor = DbCodeAttributeDescriptorC::CreateCodeAttributeDescriptor(database);
        descriptor->SetCodeDescriptor(&code);
        descriptor->SetAttrDescrName(attribute.name);
        descriptor->SetValueType(DbVariantC::VT_WString);
        descriptor->SetDefault(attribute.value);
    }
}

void RememberValue(DbCodeAttributeDescriptorC& attribute, const DbVariantC& value)
{
    constexpr unsigned short KNOWN = DbCodeAttributeDescriptorC::CAS_LastUsed;
    attribute.SetLastUsedValue(value);
    attribute.ModifyCodeAttrDescrStatus(HasValue(value) ? KNOWN : 0, HasValue(value) ? 0 : KNOWN);
}

/** The user chooses where the code that the point has differs from the new one. How he left the question. */
long AskForCode(CodeChoiceT& choice)
{
    auto* const window = GUI::DesktopC::Instance()->GetCurrentWindow();
    if (choice.newCode->GetCodeId() != choice.oldCode->GetCodeId())
        return CodesMismatchDialogC(&choice).Execute(window);
    if (choice.newValues == choice.oldValues)
        return EC_KEY_CONT;
    choice.keepOld = true;
    return AttributesMismatchDialogC(&choice, true).Execute(window);
}

}  // namespace

class CodesStoreC::ActiveC {
public:
    ActiveC() { s_bActive = true; }
    ~ActiveC() { s_bActive = m_bBefore; }

private:
    bool m_bBefore = s_bActive;
};

CodesStoreC::CodesStoreC(ODM::DbDatabaseC* database, SurveyModelC* model, bool askInputs)
    : m_poDatabase(database),
      m_eStoreType(CodingSettings().GetAttributesSetting() == CAT_LastUsed ? ST_LastUsed : ST_Default)
{
    SetModel(model);
    if (askInputs)
        m_poSubject = model ? model->GetCodeChangedSubject() : GetStaticCodeChangedSubject();
}

ODM::DbCodeInstanceRefC CodesStoreC::FindCode(const SurveyModelC& model,
                                              DbCodeDescriptorC::IntendedUseKindT kind,
                                              const ODM::DbDatabaseC* job)
{
    ODM::DbCodeInstanceRefC code;
    TransactionManagerC::Read([&] {
        if (kind == DbCodeDescriptorC::IUK_PointCode) {
            const auto point = DBCommonFunctionsC::GetAbstractPoint(model.GetPointId(), job);
            code = CodeOf(point.Ptr() ? point->GetCodeInstanceSet() : nullptr);
        } else if (kind == DbCodeDescriptorC::IUK_LineCode || kind == DbCodeDescriptorC::IUK_AreaCode) {
            const auto type = kind == DbCodeDescriptorC::IUK_AreaCode ? DMF_Areas : DMF_Lines;
            const auto feature =
                model.GetLineAreaId().IsEmpty()
                    ? LinesAreasManagerC::Instance()->GetOnlyOpen(type)
                    : DBCommonFunctionsC::CheckIfFeatureExistsRef(model.GetLineAreaId(), job, false);
            code = CodeOf(feature.Ptr() ? feature->GetCodeInstanceSet() : nullptr);
        }
    });
    return code;
}

// The inputs

void CodesStoreC::tellInputs(unsigned short event, const void* data) const
{
    if (m_poSubject)
        m_poSubject->NotifySync(event, reinterpret_cast<unsigned long>(data));
}

DbCodeDescriptorC* CodesStoreC::askInputs(unsigned short question) const
{
    DbCodeDescriptorC* code = nullptr;
    tellInputs(question, &code);
    return code;
}

void CodesStoreC::GetCodeDescriptor(DbCodeDescriptorC::IntendedUseKindT& kind, DbCodeDescriptorC*& code) const
{
    code = askInputs(CE_AskCode);
    kind = code ? code->GetIntendedUse() : DbCodeDescriptorC::IUK_None;
}

void CodesStoreC::GetAttributeValue(DbVariantC& value, unsigned short index) const
{
    if (const DbCodeDescriptorC* code = askInputs(CE_AskCodeToStore)) {
        ValuesT values(AttributesOf(*code).size());
        tellInputs(CE_CollectValues, &values);
        if (index < values.size())
            value = values[index];
    }
}

void CodesStoreC::NotifyDefault(bool asUser) const
{
    if (m_poSubject)
        m_poSubject->NotifySync(CE_ShowDefaults, asUser);
}

void CodesStoreC::NotifyLastUsed() const { tellInputs(CE_ShowLastUsed, nullptr); }

void CodesStoreC::NotifyLoadData() const { tellInputs(CE_ShowValues, &m_vValues); }

void CodesStoreC::RefreshFreeCodeCtrls()
{
    if (survey() && !m_oQuickFreeCode.IsNull()) {
        survey()->GetFreeCodeCtrlSubject()->NotifySync(FreeCodeCtrlHandlerC::NC_SHOW_FREE_CODE,
                                                       reinterpret_cast<unsigned long>(&m_oQuickFreeCode));
    }
    m_oQuickFreeCode.Clear();
}

// The values

void CodesStoreC::InitVector(const ODM::DbCodeInstanceRefC& instance)
{
    m_vValues = instance.Ptr() && instance->GetDescriptor().Ptr() ? StoredValues(*instance) : ValuesT();
}

void CodesStoreC::FillVector(const DbCodeDescriptorC* code, CodeModelC* model)
{
    if (code) {
        collectValues(*code, true);
        takeNewValues(model, true);
        m_bPrepared = true;
    }
}

void CodesStoreC::Copy(ValuesT* values) const
{
    if (values)
        values->insert(values->end(), m_vValues.begin(), m_vValues.end());
}

void CodesStoreC::collectValues(const DbCodeDescriptorC& code, bool fromInputs)
{
    const size_t count = AttributesOf(code).size();
    m_vValues.assign(count, {});
    m_vLocks.assign(count, 0);
    if (fromInputs) {
        tellInputs(CE_CollectValues, &m_vValues);
        tellInputs(CE_AskLocks, &m_vLocks);
    }
}

/** Attributes that are defined already are the last ones of the code. */
void CodesStoreC::takeNewValues(CodeModelC* model, bool defined)
{
    const size_t count = model ? model->GetAttributes().size() : 0;
    const size_t size = defined ? std::max(m_vValues.size(), count) : m_vValues.size() + count;
    m_vValues.resize(size);
    m_vLocks.resize(size);
    for (size_t i = 0; i < count; ++i) {
        const StringC& value = model->GetAttributes()[i].value;
        m_vValues[size - count + i] =
            value.IsEmpty() ? DbVariantC() : DbVariantC(DbVariantC::VT_WString, value);
        m_vLocks[size - count + i] = 1;
    }
}

bool CodesStoreC::isPromptDue(const ConfigCodingModelC& settings) const
{
    if (!m_bAlwaysPrompt || m_bAsked || settings.GetMandatorySetting() == CMA_WithoutValue)
        return false;
    return settings.GetMandatorySetting() == CMA_Always || !survey() ||
           survey()->GetCodeChangedSinceLastMeas();
}

bool CodesStoreC::completeValues(DbCodeDescriptorC& code)
{
    const auto attributes = AttributesOf(code);
    // Values that were taken earlier do not know attributes that came since.
    m_vValues.resize(std::max(m_vValues.size(), attributes.size()));
    m_vLocks.resize(m_vValues.size());
    bool hasMandatory = false;
    bool isMissing = false;
    for (size_t i = 0; i < attributes.size(); ++i) {
        const bool mandatory =
            attributes[i]->GetCodeAttrDescrStatus() & DbCodeAttributeDescriptorC::CAS_Mandatory;
        if (!HasValue(m_vValues[i]) && (mandatory || !m_vLocks[i]))
            m_vValues[i] = InitialAttributeValue(*attributes[i], m_eStoreType == ST_LastUsed);
        hasMandatory = hasMandatory || mandatory;
        isMissing = isMissing || (mandatory && !HasValue(m_vValues[i]));
    }
    if (!isMissing && !(hasMandatory && isPromptDue(CodingSettings())))
        return true;
    MandatoryAttributesDialogC question(&m_vValues, code);
    m_lExitCode = question.Execute(GUI::DesktopC::Instance()->GetCurrentWindow());
    m_bAsked = m_lExitCode == EC_KEY_CONT;
    return m_bAsked;
}

// Storing

bool CodesStoreC::hasOwner(const DbCodeDescriptorC& code) const
{
    switch (code.GetIntendedUse()) {
    case DbCodeDescriptorC::IUK_PointCode:
        return m_oPoint.IsInDB();
    case DbCodeDescriptorC::IUK_LineCode:
    case DbCodeDescriptorC::IUK_AreaCode:
        return m_oFeature.IsInDB();
    default:
        return true;
    }
}

void CodesStoreC::rememberCode(const DbCodeDescriptorC* code) const
{
    CodeConfigSetC last;
    last.LoadTempConfig();
    const StringC id = code ? code->GetCodeId() : StringC();
    const bool isFree = code && code->GetIntendedUse() == DbCodeDescriptorC::IUK_FreeCode;
    if (isFree)
        last.SetLastStoredFreeCode(id);
    else if (m_oFeature.IsInDB() && (!code || code->GetIntendedUse() != DbCodeDescriptorC::IUK_PointCode))
        m_bIsLine ? last.SetLastStoredLineCode(id) : last.SetLastStoredAreaCode(id);
    if (m_oPoint.IsInDB() && (!code || code->GetIntendedUse() == DbCodeDescriptorC::IUK_PointCode)) {
        // Automatic points, and those beside them, of both kinds of sensors
        switch (static_cast<int>(m_oPoint->GetPosition().GetCoordinateSourcePos())) {
        case 52:
        case 81:
            last.SetLastStoredAutoPointCode(id);
            break;
        case 53:
        case 82:
            last.SetLastStoredAutoLogOffset1PointCode(id);
            break;
        case 54:
        case 83:
            last.SetLastStoredAutoLogOffset2PointCode(id);
            break;
        default:
            last.SetLastStoredPointCode(id);
            break;
        }
    }
    last.SaveTempConfig();
}

DbCodeInstanceC* CodesStoreC::write(DbCodeDescriptorC& code, double time)
{
    DbCodeInstanceC* const instance = code.CreateCodeInstance();
    switch (code.GetIntendedUse()) {
    case DbCodeDescriptorC::IUK_FreeCode:
        m_oStoredFreeCode = m_oFreeCode;
        if (m_oFreeCode.IsInDB()) {
            DeleteCode(CodeOf(m_oFreeCode->GetCodeInstanceSet()));
        } else {
            m_oStoredFreeCode = ODM::DbFreeCodeC::CreateFreeCode(m_poDatabase);
            m_oStoredFreeCode->SetTimeStamp(time);
        }
        instance->SetOwner(m_oStoredFreeCode, DbCodeInstanceC::COT_FreeCode);
        break;
    case DbCodeDescriptorC::IUK_PointCode:
        DeleteCode(CodeOf(m_oPoint));
        instance->SetOwner(m_oPoint->GetAbstractPoint(), DbCodeInstanceC::COT_AbstractPoint);
        break;
    case DbCodeDescriptorC::IUK_LineCode:
    case DbCodeDescriptorC::IUK_AreaCode:
        DeleteCode(CodeOf(m_oFeature->GetCodeInstanceSet()));
        instance->SetOwner(m_oFeature, DbCodeInstanceC::COT_Feature);
        break;
    default:
        break;
    }
    instance->SetLastEditTime(time);
    code.SetLastUsageTime(time);

    const auto attributes = AttributesOf(code);
    for (size_t i = 0; i < attributes.size(); ++i) {
        const DbVariantC value = i < m_vValues.size() ? m_vValues[i] : DbVariantC();
        RememberValue(*attributes[i], value);
        auto* attribute = attributes[i]->CreateAttributeInstance();
        attribute->SetCodeInstance(instance);
        attribute->SetAttributeValue(value);
    }
    return instance;
}

bool CodesStoreC::forgetCode(bool replace)
{
    tellInputs(CE_CodeChanged, nullptr);
    rememberCode(nullptr);
    return !replace || !m_oFeature.IsInDB() || DeleteCodeInstanceOnFeature();
}

bool CodesStoreC::Store(DbCodeDescriptorC* code, CodeModelC* model, bool defineOnly,
                        bool newAttributesDefined, bool resetToDefaults)
{
    const ActiveC active;
    m_lExitCode = EC_KEY_CONT;
    if (!code)
        code = askInputs(CE_AskCodeToStore);
    if (!code)
        return forgetCode(newAttributesDefined && !defineOnly);
    CodeModelC* const newAttributes = m_bOldCodeKept || m_bPrepared ? nullptr : model;
    if (!m_bPrepared) {
        collectValues(*code, true);
        takeNewValues(newAttributes, newAttributesDefined);
    }
    if (!defineOnly && (!hasOwner(*code) || !completeValues(*code)))
        return false;
    const double time = m_dTime != 0 ? m_dTime : GUI::EditTimeCtrlC::GetActualTime();
    const bool stored = TransactionManagerC::Write([&] {
        if (newAttributes && !newAttributesDefined)
            AddAttributes(*code, *newAttributes, m_poDatabase);
        if (defineOnly)
            return;
        DbCodeInstanceC* const instance = write(*code, time);
        if (survey() && !survey()->GetQuickCodeDescriptorRef()->IsNull())
            instance->ModifyCodeInstStatus(1, 0);
    });
    if (!stored || defineOnly)
        return stored;
    m_dTime = 0;
    m_bAsked = false;
    if (m_bPrepared)
        return true;
    rememberCode(code);
    showStored(*code, resetToDefaults);
    return true;
}

void CodesStoreC::showStored(const DbCodeDescriptorC& code, bool resetToDefaults) const
{
    tellInputs(CE_ShowValues, &m_vValues);
    if (code.GetIntendedUse() == DbCodeDescriptorC::IUK_FreeCode && !m_oFreeCode.IsInDB()) {
        AppSystemInfoC::Instance()->GetSubject()->Notify(FreeCodeCtrlHandlerC::NC_ON_FREE_CODE_STORED);
        return;
    }
    tellInputs(CE_CodeStored, nullptr);
    if (resetToDefaults && CodingSettings().GetAttributesSetting() == CAT_Default)
        NotifyDefault(false);
}

bool CodesStoreC::StoreQuickCode(const ODM::DbCodeDescriptorRefC& code, double time)
{
    m_oQuickFreeCode.Clear();
    if (!code.Ptr())
        return true;
    const bool isFree = code->GetIntendedUse() == DbCodeDescriptorC::IUK_FreeCode;
    if (isFree && CodingSettings().GetRecCode() == CRC_0) {
        const double occupied = survey() ? survey()->GetOccupyTimeStamp() : 0;
        time = (occupied != 0 ? occupied : time) - MOMENT;
    } else if (isFree) {
        time += MOMENT;
    }
    collectValues(*code, false);
    if (!hasOwner(*code) || !completeValues(*code))
        return false;
    const ODM::DbFreeCodeRefC edited = std::exchange(m_oFreeCode, {});
    const bool stored = TransactionManagerC::Write([&] {
        DbCodeInstanceC* const instance = write(*code, time);
        instance->ModifyCodeInstStatus(1, 0);
        if (isFree)
            m_oQuickFreeCode = instance;
    });
    m_oFreeCode = edited;
    if (stored)
        rememberCode(code.Ptr());
    return stored;
}

bool CodesStoreC::DefineOpenAttributesForStore(bool skipMandatory)
{
    const ActiveC active;
    m_lExitCode = EC_KEY_CONT;
    if (!survey())
        return false;
    DbCodeDescriptorC* const code = askInputs(CE_AskCodeToStore);
    if (!code)
        return true;
    if (!m_bPrepared)
        collectValues(*code, true);
    if (!skipMandatory && !completeValues(*code))
        return false;
    m_bAsked = true;
    if (!m_bPrepared)
        NotifyLoadData();
    return true;
}

bool CodesStoreC::CheckForMismatch(bool* noCode)
{
    const ActiveC active;
    m_lExitCode = EC_KEY_CONT;
    m_bOldCodeKept = false;
    m_bAsked = false;
    if (noCode)
        *noCode = false;
    if (!survey())
        return true;
    DbCodeDescriptorC* code = askInputs(CE_AskCodeToStore);
    const bool isQuick = !survey()->GetQuickCodeDescriptorRef()->IsNull();
    if (!code) {
        code =
            isQuick ? survey()->GetQuickCodeDescriptorRef()->Ptr() : survey()->GetCodeDescriptorRef().Ptr();
    }
    if (!code) {
        if (noCode)
            *noCode = true;
        return true;
    }
    const bool isPointCode = code->GetIntendedUse() == DbCodeDescriptorC::IUK_PointCode;
    const ODM::DbCodeInstanceRefC present =
        isPointCode ? FindCode(*survey(), code->GetIntendedUse(), m_poDatabase) : ODM::DbCodeInstanceRefC();
    if (!present.Ptr() || !present->GetDescriptor().Ptr())
        return true;
    collectValues(*code, !isQuick);
    if (!completeValues(*code))
        return false;
    CodeChoiceT choice{survey()->GetPointId(), code, present->GetDescriptor().Ptr(), m_vValues,
                       StoredValues(*present)};
    m_lExitCode = AskForCode(choice);
    if (m_lExitCode != EC_KEY_CONT)
        return false;
    m_bOldCodeKept = choice.keepOld;
    if (choice.keepOld)
        tellInputs(CE_SelectCode, choice.oldCode);
    m_vValues = choice.shownValues();
    NotifyLoadData();
    return true;
}

// Deleting

bool CodesStoreC::DeleteCodeInstanceOnTechPoint()
{
    return m_oPoint.IsInDB() && TransactionManagerC::Write([this] { DeleteCode(CodeOf(m_oPoint)); });
}

bool CodesStoreC::DeleteCodeInstanceOnFeature()
{
    return m_oFeature.IsInDB() &&
           TransactionManagerC::Write([this] { DeleteCode(CodeOf(m_oFeature->GetCodeInstanceSet())); });
}

bool CodesStoreC::DeleteCodeInstanceOnFreeCode()
{
    return m_oFreeCode.IsInDB() &&
           TransactionManagerC::Write([this] { DeleteCode(CodeOf(m_oFreeCode->GetCodeInstanceSet())); });
}

}  // namespace FWK
