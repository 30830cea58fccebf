#include "Coding/FWK_CodesStore.h"

#include "Jobs/FWK_CodeOf.h"
#include "Jobs/FWK_TransactionManager.h"
#include "PointEntry/FWK_CodeValues.h"
#include "Settings/FWK_CodingSettings.h"

#include "GUI_Edit.h"

namespace FWK {

namespace {

template <class Owner>
bool DeleteCodeOf(const Owner& owner)
{
    return owner.IsInDB() && TransactionManagerC::Write([&] { DeleteCode(CodeOf(owner)); });
}

/** Enters the values of added attributes that the code has already. */
void EnterValues(EnteredCodeC& entered, const std::vector<CodeAttributeT>& added)
{
    const AttributesT attributes = entered.GetCode().Ptr() ? AttributesOf(*entered.GetCode()) : AttributesT();
    for (const CodeAttributeT& attribute : added)
        for (size_t i = 0; i < attributes.size(); ++i)
            if (attributes[i]->GetAttrDescrName() == attribute.name && !attribute.value.IsEmpty())
                entered.SetValue(AttributeValue(attribute.value, attributes[i]->GetValueType()), i);
}

CodesStoreC::StoreTypeT UsualStoreType()
{
    return CodingSettings().GetAttributesSetting() == CAT_LastUsed ? CodesStoreC::ST_LastUsed
                                                                   : CodesStoreC::ST_Default;
}

}  // namespace

CodesStoreC::CodesStoreC(ODM::DbDatabaseC* database, SurveyModelC* model, bool askInputs)
    : m_poDatabase(database), m_eStoreType(UsualStoreType())
{
    SetModel(model);
    m_oOwnEntry.SetDatabase(database);
    if (askInputs)
        m_poEntered = model ? &model->GetEnteredCode() : GetStaticCodeChangedSubject();
}

bool CodesStoreC::note(bool accepted)
{
    m_lExitCode = accepted ? EC_KEY_CONT : EC_KEY_QUIT;
    return accepted;
}

// Storing

bool CodesStoreC::take(EnteredCodeC& entered)
{
    const bool isNew = entered.GetCode().IsNull() && !entered.GetText().IsEmpty();
    if (!m_oTaken || isNew || m_oAsked != entered.GetCode())
        m_oTaken = TakeCode(entered, !m_bAlwaysPrompt);
    // The user has answered for this code, and is not asked again when the first try did not store the point.
    // Only a mandatory value that was emptied since is asked for.
    else if (m_oTaken->fate == CodeToStoreT::CF_Replace && !TakeCode(entered, true))
        m_oTaken.reset();
    m_oAsked = entered.GetCode();
    m_vValues = entered.GetValues();
    return note(m_oTaken.has_value());
}

bool CodesStoreC::CheckForMismatch(bool* noCode)
{
    m_oTaken.reset();
    if (noCode)
        *noCode = false;
    if (!survey() || !m_poEntered)
        return note(true);
    const bool accepted = take(*m_poEntered) && ChooseCode(*m_oTaken, *m_poEntered, survey()->GetPointId());
    if (!accepted)
        m_oTaken.reset();
    else if (noCode)
        *noCode = m_oTaken->code.IsNull();
    // Store writes what is entered: that is what the question has shown.
    if (accepted && m_oTaken->fate == CodeToStoreT::CF_Replace) {
        const EnteredCodeC::ValuesT& values = m_oTaken->values;
        m_poEntered->KeepValues(values);
        // KeepValues leaves lines that were emptied as they are.
        for (size_t i = 0; i < std::min(values.size(), m_poEntered->GetValues().size()); ++i)
            if (m_poEntered->GetValues()[i] != values[i])
                m_poEntered->SetValue(values[i], i);
    }
    return note(accepted);
}

bool CodesStoreC::DefineOpenAttributesForStore(bool)
{
    return note(survey() && (!m_poEntered || take(*m_poEntered)));
}

bool CodesStoreC::Store(ODM::DbCodeDescriptorC* code, CodeModelC* model, bool defineOnly,
                        bool newAttributesDefined, bool resetToDefaults)
{
    EnteredCodeC* entered = m_poEntered;
    if (code && (!entered || entered->GetCode() != ODM::DbCodeDescriptorRefC(code))) {
        entered = &m_oOwnEntry;
        entered->Select(code, InitialValues(*code, m_eStoreType == ST_LastUsed));
        m_oTaken.reset();
    }
    if (!entered)
        return true;
    const bool wasAsked = m_oTaken.has_value();
    if (!defineOnly && !take(*entered))
        return false;
    if (model && newAttributesDefined)
        EnterValues(*entered, model->GetAttributes());
    else if (model && !AddAttributes(*entered, model->GetAttributes()))
        return false;
    if (defineOnly)
        return true;
    CodeToStoreT taken = *std::exchange(m_oTaken, std::nullopt);
    if (taken.fate == CodeToStoreT::CF_Replace)
        taken.values = entered->GetValues();
    else if (taken.code.IsNull() && newAttributesDefined && !wasAsked)
        taken.fate = CodeToStoreT::CF_Remove;
    if (!write(taken))
        return false;
    m_vValues = entered->GetValues();
    if (resetToDefaults && entered != &m_oOwnEntry && UsualStoreType() == ST_Default)
        entered->SetInitialValues(false);
    return true;
}

bool CodesStoreC::write(CodeToStoreT code)
{
    const auto kind = code.code.Ptr() ? code.code->GetIntendedUse() : ODM::DbCodeDescriptorC::IUK_None;
    const bool isFree = kind == ODM::DbCodeDescriptorC::IUK_FreeCode;
    const bool isOfPoint = kind == ODM::DbCodeDescriptorC::IUK_PointCode;
    if (!isFree && code.code.Ptr() && !(isOfPoint ? m_oPoint.IsInDB() : m_oFeature.IsInDB()))
        return false;
    const double time = std::exchange(m_dTime, 0);
    const double now = time != 0 ? time : GUI::EditTimeCtrlC::GetActualTime();
    return TransactionManagerC::Write([&] {
        if (isFree)
            m_oStoredFreeCode = StoreFreeCode(code, m_oFreeCode, m_poDatabase, now);
        if (m_oPoint.IsInDB() && (isOfPoint || !code.code.Ptr()))
            // Without a code the point keeps its own: it may be the line or area attached beside it that
            // loses its code.
            StoreCode(isOfPoint ? code : CodeToStoreT(), m_oPoint, now);
        if (m_oFeature.IsInDB() && !isFree && !isOfPoint)
            StoreCode(code, m_oFeature, now);
    });
}

bool CodesStoreC::StoreQuickCode(const ODM::DbCodeDescriptorRefC& code, double time)
{
    if (!code.Ptr())
        return true;
    m_oOwnEntry.Select(code);
    auto taken = TakeCode(m_oOwnEntry, !m_bAlwaysPrompt);
    if (!note(taken.has_value()))
        return false;
    taken->isQuick = true;
    const bool isFree = code->GetIntendedUse() == ODM::DbCodeDescriptorC::IUK_FreeCode;
    m_dTime = isFree ? TimeOfQuickCode(survey() ? survey()->GetOccupyTimeStamp() : 0, time) : time;
    const ODM::DbFreeCodeRefC edited = std::exchange(m_oFreeCode, {});
    const bool isStored = write(*taken);
    m_oFreeCode = edited;
    return isStored;
}

bool CodesStoreC::DeleteCodeInstanceOnTechPoint() const { return DeleteCodeOf(m_oPoint); }

bool CodesStoreC::DeleteCodeInstanceOnFeature() const { return DeleteCodeOf(m_oFeature); }

bool CodesStoreC::DeleteCodeInstanceOnFreeCode() const { return DeleteCodeOf(m_oFreeCode); }

// The inputs

void CodesStoreC::GetCodeDescriptor(EnteredCodeC::KindT& kind, ODM::DbCodeDescriptorC*& code) const
{
    code = m_poEntered ? m_poEntered->GetCode().Ptr() : nullptr;
    kind = code ? code->GetIntendedUse() : ODM::DbCodeDescriptorC::IUK_None;
}

void CodesStoreC::GetAttributeValue(ODM::DbVariantC& value, unsigned short index) const
{
    if (m_poEntered && index < m_poEntered->GetValues().size())
        value = m_poEntered->GetValues()[index];
}

void CodesStoreC::NotifyDefault(bool) const
{
    if (m_poEntered)
        m_poEntered->SetInitialValues(false);
}

void CodesStoreC::NotifyLastUsed() const
{
    if (m_poEntered)
        m_poEntered->SetInitialValues(true);
}

void CodesStoreC::NotifyLoadData() const
{
    if (m_poEntered)
        m_poEntered->Select(m_poEntered->GetCode(), m_vValues);
}

// The values

void CodesStoreC::InitVector(const ODM::DbCodeInstanceRefC& instance)
{
    m_vValues = instance.Ptr() && instance->GetDescriptor().Ptr() ? StoredValues(*instance) : ValuesT();
}

void CodesStoreC::FillVector(const ODM::DbCodeDescriptorC* code, CodeModelC* model)
{
    if (!code)
        return;
    m_oOwnEntry.Select(code, m_poEntered ? m_poEntered->GetValues() : UsualValues(*code));
    if (model)
        EnterValues(m_oOwnEntry, model->GetAttributes());
    m_poEntered = &m_oOwnEntry;
    m_vValues = m_oOwnEntry.GetValues();
}

void CodesStoreC::Copy(ValuesT* values) const
{
    if (values)
        values->insert(values->end(), m_vValues.begin(), m_vValues.end());
}

}  // namespace FWK
