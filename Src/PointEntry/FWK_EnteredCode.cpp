#include "PointEntry/FWK_EnteredCode.h"

#include "Jobs/FWK_AppSystemInfo.h"
#include "Jobs/FWK_CodeConfigSet.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_TransactionManager.h"
#include "PointEntry/FWK_CodeValues.h"
#include "Settings/FWK_CodingSettings.h"

#include "GUI_Edit.h"
#include "Tokens/common.h"

namespace FWK {

namespace {

using ODM::DbCodeDescriptorC;
using ODM::DbVariantC;

bool IsCodeOf(const ODM::DbCodeDescriptorRefC& code, const ODM::DbDatabaseC* job)
{
    bool isOwn = false;
    if (job && code.IsInDB()) {
        TransactionManagerC::Read([&] {
            isOwn = ODM::DbCodeDescriptorExtentC(job).CreateRefForUniqueId(code->GetUniqueId()) == code;
        });
    }
    return isOwn;
}

/** The job's own code for a code of another job, of the same name and with the same attributes; null for
 * none. */
ODM::DbCodeDescriptorRefC CounterpartOf(const DbCodeDescriptorC& code, const ODM::DbDatabaseC* job)
{
    const auto own = DBCommonFunctionsC::GetCode(code.GetCodeId(), code.GetIntendedUse(), false, job, false);
    const auto isSame = [](const auto& one, const auto& other) {
        return one->GetAttrDescrName() == other->GetAttrDescrName() &&
               one->GetValueType() == other->GetValueType();
    };
    const bool fits = own.Ptr() && IsDescribedAlike(code, *own) &&
                      std::ranges::equal(AttributesOf(code), AttributesOf(*own), isSame);
    return fits ? own : ODM::DbCodeDescriptorRefC();
}

/** The number of the string attribute, which tells lines of one code apart; 0 for none. */
size_t StringAttribute()
{
    const ConfigCodingModelC coding = CodingSettings();
    return coding.GetLinework() == CL_On ? coding.GetStringAttrib() : 0;
}

/** The value that tells lines of this code apart. Empty for a point code that draws no lines: there it is an
 * ordinary value, such as the girth of a tree. */
DbVariantC StringOf(const ODM::DbCodeDescriptorRefC& code, const EnteredCodeC::ValuesT& values)
{
    const size_t number = StringAttribute();
    const bool draws = code.Ptr() && (code->GetIntendedUse() != DbCodeDescriptorC::IUK_PointCode ||
                                      code->GetStringableFlag());
    return draws && number > 0 && number <= values.size() ? values[number - 1] : DbVariantC();
}

ODM::DbCodeDescriptorC* CreateTypedCode(ODM::DbDatabaseC* job, const StringC& codeId,
                                        EnteredCodeC::KindT kind)
{
    auto* code = DbCodeDescriptorC::CreateCodeDescriptor(job);
    code->SetCodeId(codeId);
    code->SetIntendedUse(kind);
    code->SetCodeGroup(GroupOfTypedCodes(job));
    code->SetLastModificationTime(GUI::EditTimeCtrlC::GetActualTime());
    code->ModifyStatus(DbCodeDescriptorC::ST_TypedIn, 0);
    for (size_t i = 1; i <= EnteredCodeC::TYPED_CODE_ATTRIBUTES; ++i) {
        auto* attribute = ODM::DbCodeAttributeDescriptorC::CreateCodeAttributeDescriptor(job);
        attribute->SetAttrDescrName(StringC(0, ATTRIBUTE_NAME_TOK) + StringC().Format(L" %d", i));
        attribute->SetCodeDescriptor(code);
        attribute->SetValueType(DbVariantC::VT_WString);
        attribute->SetDefault(StringC());
    }
    return code;
}

}  // namespace

EnteredCodeC::EnteredCodeC() : m_oSystemObserver(this, &EnteredCodeC::OnSystemEvent)
{
    m_oSystemObserver.Attach(AppSystemInfoC::Instance()->GetSubject());
}

void EnteredCodeC::SetDatabase(ODM::DbDatabaseC* job) { m_poJob = job == MeasJob() ? nullptr : job; }

ODM::DbDatabaseC* EnteredCodeC::GetDatabase() const { return m_poJob ? m_poJob : MeasJob(); }

/** The entry is emptied when another measurement job does not have the entered code. */
void EnteredCodeC::OnSystemEvent(unsigned short event, unsigned long)
{
    if (event != AppSystemInfoC::NC_ON_MEAS_JOB_CHANGED || m_poJob || IsCodeOf(GetCode(), GetDatabase()))
        return;
    keepKind({});
    if (m_oNow == StateT())
        return;
    m_oNow = {};
    m_oString = StringOf(m_oNow.code, m_oNow.values);
    SetNewString(true);
    // Notify, not NotifySync: lines that show the code may still read the former job, which is gone.
    Notify(NC_CODE_CHANGED);
}

void EnteredCodeC::take(StateT state, bool typed, size_t attribute)
{
    if (state == m_oNow)
        return;
    const bool isOther = state.code != m_oNow.code || state.text != m_oNow.text;
    const bool hasOtherAttributes = state.values.size() != m_oNow.values.size();
    m_oNow = std::move(state);
    if (isOther) {
        m_oString = StringOf(m_oNow.code, m_oNow.values);
        SetNewString(true);
    }
    NotifySync(!isOther && !hasOtherAttributes ? NC_VALUES_CHANGED
               : typed                         ? NC_CODE_TYPED
                                               : NC_CODE_CHANGED,
               attribute);
}

/** Compares with the string that was entered last, not with the one shown: after a store a default may be
 * shown, and a user who enters the former string again goes on with the same line. */
void EnteredCodeC::enterString()
{
    const DbVariantC string = StringOf(m_oNow.code, m_oNow.values);
    if (string != std::exchange(m_oString, string))
        SetNewString(true);
}

void EnteredCodeC::Select(const ODM::DbCodeDescriptorRefC& code)
{
    Select(code, code == m_oStored.code ? m_oStored.values : code.Ptr() ? UsualValues(*code) : ValuesT());
}

void EnteredCodeC::Select(const ODM::DbCodeDescriptorRefC& code, const ValuesT& values,
                          const std::set<size_t>& entered)
{
    const bool hasOtherString = StringOf(code, values) != StringOf(m_oNow.code, m_oNow.values);
    keepKind(code);
    noteEntered(entered);
    take({code, code.Ptr() ? code->GetCodeId() : StringC(), values});
    if (hasOtherString)
        enterString();
}

void EnteredCodeC::Select(const ODM::DbCodeInstanceRefC& stored)
{
    const auto code = stored.IsInDB() ? stored->GetDescriptor() : ODM::DbCodeDescriptorRefC();
    const auto own =
        !code.Ptr() || IsCodeOf(code, GetDatabase()) ? code : CounterpartOf(*code, GetDatabase());
    Select(own, own.Ptr() ? StoredValues(*stored) : ValuesT());
}

void EnteredCodeC::SetValue(const DbVariantC& value, size_t index)
{
    StateT state = m_oNow;
    state.values.resize(std::max(state.values.size(), index + 1));
    state.values[index] = value;
    m_oEntered.insert(index);
    m_oTyped.insert(index);
    take(std::move(state), false, index + 1);
    if (index + 1 == StringAttribute())
        enterString();
}

void EnteredCodeC::SetInitialValues(bool lastUsed)
{
    StateT state = m_oNow;
    state.values = state.code.Ptr() ? InitialValues(*state.code, lastUsed) : ValuesT();
    for (size_t i = 0; i < state.values.size(); ++i)
        m_oEntered.insert(i);
    m_oTyped.clear();
    take(std::move(state));
}

void EnteredCodeC::LeaveValues()
{
    if (!m_oProposed.empty())
        KeepValues(std::exchange(m_oProposed, {}));
    m_oProposed.clear();
}

void EnteredCodeC::KeepValues(const ValuesT& stored)
{
    StateT state = m_oNow;
    if (m_oProposed.empty())
        m_oProposed = m_oNow.values;
    for (size_t i = 0; i < std::min(state.values.size(), stored.size()); ++i)
        if (!m_oEntered.contains(i))
            state.values[i] = stored[i];
    take(std::move(state));
}

// Typed codes

ODM::DbCodeDescriptorRefC EnteredCodeC::find(const StringC& text, bool anyKind) const
{
    const KindT kind = m_eKind == DbCodeDescriptorC::IUK_None ? DbCodeDescriptorC::IUK_PointCode : m_eKind;
    std::vector kinds = {kind};
    if (anyKind) {
        kinds.insert(kinds.end(), {DbCodeDescriptorC::IUK_PointCode, DbCodeDescriptorC::IUK_LineCode,
                                   DbCodeDescriptorC::IUK_AreaCode});
    }
    ODM::DbCodeDescriptorRefC code;
    for (const KindT candidate : kinds) {
        const auto other = DBCommonFunctionsC::GetCode(text, candidate, false, GetDatabase(), false);
        // The job may have two codes of this name: one of lines, from the codelist, and one of points, which
        // was typed or came along with a point and draws nothing. The one from the codelist counts.
        if (code.IsNull() || (m_eKind == DbCodeDescriptorC::IUK_None && OriginOf(other) > OriginOf(code)))
            code = other;
    }
    return code;
}

void EnteredCodeC::Restore(const StateT& state, const std::set<size_t>& entered)
{
    noteEntered(entered);
    take(state);
    enterString();
}

void EnteredCodeC::Type(const StringC& text)
{
    const StringC wanted = text == StringC(0, NONE_TOK) ? StringC() : text;
    // With linework a point may have the code of a line or area, too.
    const auto code = find(wanted, !m_bOnlyKind && CodeConfigSetC::GetLinework() == CL_On);
    if (code.Ptr())
        keepKind(code);
    noteEntered({});
    take({code, wanted, code.Ptr() ? UsualValues(*code) : ValuesT()}, true);
}

/** The kind that the user chose for new codes counts until a code of another kind is entered. */
void EnteredCodeC::keepKind(const ODM::DbCodeDescriptorRefC& code)
{
    if (!m_bOnlyKind && (code.IsNull() || code->GetIntendedUse() != m_eKind))
        m_eKind = DbCodeDescriptorC::IUK_None;
}

void EnteredCodeC::SetKind(KindT kind, bool only)
{
    m_eKind = kind;
    m_bOnlyKind = only;
    if (const auto code = find(m_oNow.text, false); code != GetCode())
        take({code, m_oNow.text, code.Ptr() ? UsualValues(*code) : ValuesT()}, true);
    else
        NotifySync(NC_CODE_TYPED);
}

const ODM::DbCodeDescriptorRefC& EnteredCodeC::Create()
{
    if (GetCode().IsNull() && !GetText().IsEmpty() && GetDatabase()) {
        StateT state = m_oNow;
        const KindT kind =
            m_eKind == DbCodeDescriptorC::IUK_None ? DbCodeDescriptorC::IUK_PointCode : m_eKind;
        // Another page or a codelist may have added the code to the job since it was typed here.
        state.code = find(GetText(), false);
        if (OriginOf(state.code) <= CO_Typed)
            state.values.resize(TYPED_CODE_ATTRIBUTES);
        else
            state.values = UsualValues(*state.code);
        if (state.code.Ptr() ||
            TransactionManagerC::Write([&] { state.code = CreateTypedCode(GetDatabase(), GetText(), kind); }))
            take(std::move(state), true);
    }
    return GetCode();
}

EnteredCodeC* GetStaticCodeChangedSubject()
{
    static EnteredCodeC s_code;
    return &s_code;
}

}  // namespace FWK
