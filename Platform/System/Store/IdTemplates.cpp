#include "CCF_IdTemplates.h"

#include "BSS_Time.h"
#include "CPI_Sensor.h"
#include "SIM_Instrument.h"
#include "Store/Store.h"
#include "UTL_Clock.h"
#include "UTL_Files.h"

namespace {

constexpr int ID_LENGTH = 16;

void copy(const StringC& text, std::span<wchar_t> to)
{
    UTL::AsciiToUnicode(text.ToNarrow().c_str(), to.data(), to.size());
}

/** The row in which this character counts, such as A to Z: its first character and its length. The length is
 * 0 when the character does not count. */
std::pair<wchar_t, long> countingRow(wchar_t character, CPI::eIdTemplateIncType type)
{
    if (character >= L'0' && character <= L'9')
        return {L'0', 10};
    if (type == CPI::ID_TEMPLATE_ALPHANUMERIC && character >= L'A' && character <= L'Z')
        return {L'A', 26};
    if (type == CPI::ID_TEMPLATE_ALPHANUMERIC && character >= L'a' && character <= L'z')
        return {L'a', 26};
    return {0, 0};
}

/** A pattern that matches every id counted from this one. */
StringC patternOf(const StringC& id, const CDT::IDG::IdGeneratorC& used)
{
    std::wstring text = id.Str();
    std::size_t place = text.size();
    while (place > 0 && countingRow(text[place - 1], used.GetIncrementType()).second != 0)
        --place;
    // Only numbers get longer while they count, as from 99 to 100.
    const bool grows = used.GetIncrementType() == CPI::ID_TEMPLATE_NUMERIC;
    return text.substr(0, place) + (grows ? L"*" : std::wstring(text.size() - place, L'?'));
}

CCF::IDG::IdGeneratorCollectionC& collection()
{
    return *SIM::InstrumentC::Instance().service<CCF::IDG::IdGeneratorCollectionC>();
}

CDT::IDG::IdGeneratorC templateOf(CPI::eIdTemplateCategory category)
{
    CDT::IDG::IdGeneratorC used;
    std::int32_t handle = CCF_IDG_INVALID_HANDLE;
    collection().GetCurrent(category, used, &handle);
    return used;
}

bool isTimeAndDate(CPI::eIdTemplateCategory category)
{
    CDT::IDG::IdGeneratorC used;
    std::int32_t handle = CCF_IDG_INVALID_HANDLE;
    collection().GetCurrent(category, used, &handle);
    return handle == CCF::IDG::HANDLE_TIME_AND_DATE;
}

}  // namespace

// ------------------------------------------------------------------------------------------------- templates

namespace CDT::IDG {

void IdGeneratorC::GetIdGeneratorAttributes(std::span<wchar_t> id, CPI::eIdTemplateIncType& type,
                                            std::int32_t& increment, std::uint8_t& cursor,
                                            CPI::eIdTemplateMode& mode) const
{
    copy(m_sId, id);
    type = m_eType;
    increment = m_lIncrement;
    cursor = m_ucCursor;
    mode = m_eMode;
}

StringC IdGeneratorC::CountOn(const StringC& id) const
{
    std::wstring text = id.Str();
    long carry = m_lIncrement;
    std::size_t place = text.size();
    while (carry != 0 && place > 0) {
        const auto [first, count] = countingRow(text[place - 1], m_eType);
        if (count == 0)
            break;
        const long sum = text[place - 1] - first + carry;
        const long digit = (sum % count + count) % count;
        text[--place] = wchar_t(first + digit);
        carry = (sum - digit) / count;
    }
    if (carry > 0 && place < text.size() && m_eType == CPI::ID_TEMPLATE_NUMERIC) {
        text.insert(place, std::to_wstring(carry));
        carry = 0;
    }
    return carry == 0 && text.size() <= ID_LENGTH ? StringC(text) : StringC();
}

}  // namespace CDT::IDG

namespace CCF::IDG {

using CDT::IDG::IdGeneratorC;
using SIM::Store;
using SIM::TableT;

namespace {

struct DefaultT {
    std::int32_t handle;
    const wchar_t* id;
};

constexpr DefaultT DEFAULTS[] = {
    {HANDLE_NONE, L""},           {HANDLE_TIME_AND_DATE, L""},
    {HANDLE_CODE_STRING, L""},    {TEMPLATE_POINT, L"Point0001"},
    {TEMPLATE_AUTO, L"Auto0001"}, {TEMPLATE_LINE, L"Line0001"},
    {TEMPLATE_AREA, L"Area0001"},
};

SIM::KeyT place(std::int32_t handle) { return {TableT::Templates, handle, ""}; }

bool isBuiltIn(std::int32_t handle)
{
    return handle == HANDLE_NONE || handle == HANDLE_TIME_AND_DATE || handle == HANDLE_CODE_STRING;
}

}  // namespace

IdGeneratorCollectionC::IdGeneratorCollectionC()
{
    if (Store().select(TableT::Templates).empty())
        createDefault();
}

std::int32_t IdGeneratorCollectionC::First(IdGeneratorC& entry) const { return Next(0, entry); }

std::int32_t IdGeneratorCollectionC::Next(std::int32_t handle, IdGeneratorC& entry) const
{
    const auto rest = Store().selectFrom(TableT::Templates, std::int64_t(handle) + 1);
    if (rest.empty())
        return CCF_IDG_INVALID_HANDLE;
    const auto next = std::int32_t(rest.front().first.number);
    GetAt(next, entry);
    return next;
}

bool IdGeneratorCollectionC::GetAt(std::int32_t handle, IdGeneratorC& entry) const
{
    const std::string* text = Store().find(place(handle));
    if (text) {
        entry = {};
        FieldsC::read(*text, entry);
    }
    return text;
}

bool IdGeneratorCollectionC::SetAt(std::int32_t handle, const IdGeneratorC& entry)
{
    IdGeneratorC old;
    if (!GetAt(handle, old))
        return false;
    IdGeneratorC changed = entry;
    changed.m_oUniqueId = old.m_oUniqueId;
    return Store().write(place(handle), FieldsC::write("", changed));
}

std::int32_t IdGeneratorCollectionC::CreateNew(const StringC& id, CPI::eIdTemplateIncType type,
                                               std::int32_t increment, CPI::eIdTemplateMode mode,
                                               std::uint8_t cursor)
{
    const auto handle = std::int32_t(Store().freeNumber(TableT::Templates));
    IdGeneratorC entry;
    entry.m_oUniqueId = {std::uint32_t(UTL::ClockC::Now()), std::uint32_t(handle)};
    entry.SetNewId(id);
    entry.m_eType = type;
    entry.m_lIncrement = increment;
    entry.m_eMode = mode;
    entry.m_ucCursor = cursor;
    return Store().write(place(handle), FieldsC::write("", entry)) ? handle : CCF_IDG_INVALID_HANDLE;
}

bool IdGeneratorCollectionC::Delete(std::int32_t handle)
{
    return !isBuiltIn(handle) && Store().find(place(handle)) &&
           Store().write({{place(handle), std::nullopt}});
}

std::int32_t IdGeneratorCollectionC::GetHandle(const UniqueIdT& id) const
{
    IdGeneratorC entry;
    std::int32_t handle = First(entry);
    while (handle != CCF_IDG_INVALID_HANDLE && !(entry.m_oUniqueId == id))
        handle = Next(handle, entry);
    return handle;
}

bool IdGeneratorCollectionC::createDefault()
{
    SIM::StoreC::ChangesT changes;
    for (const auto& [key, text] : Store().select(TableT::Templates))
        changes[key] = std::nullopt;
    for (const DefaultT& entry : DEFAULTS) {
        IdGeneratorC made;
        made.m_oUniqueId = {0, std::uint32_t(entry.handle)};
        made.SetNewId(entry.id);
        changes[place(entry.handle)] = FieldsC::write("", made);
    }
    return Store().write(changes);
}

void IdGeneratorCollectionC::GetCurrent(CPI::eIdTemplateCategory category, IdGeneratorC& entry,
                                        std::int32_t* handle) const
{
    if (*handle != CCF_IDG_INVALID_HANDLE && GetAt(*handle, entry))
        return;
    IdGeneratorConfigC used;
    used.get();
    const UniqueIdT* const ids[] = {&used.GetUniqueIdSurveyPoint(), &used.GetUniqueIdAutoPoint(),
                                    &used.GetUniqueIdAuxilPoint(), &used.GetUniqueIdLines(),
                                    &used.GetUniqueIdAreas()};
    *handle = GetHandle(*ids[category]);
    // The set's template may have been deleted since.
    if (*handle == CCF_IDG_INVALID_HANDLE)
        *handle = HANDLE_NONE;
    GetAt(*handle, entry);
}

}  // namespace CCF::IDG

// -------------------------------------------------------------------------------------------------
// generators

namespace CPI {

using CDT::IDG::IdGeneratorC;
using SIM::Store;

namespace {

/** The id that was used last with a template; it outlasts the power-off. */
struct LastIdT {
    StringC usedTemplate;
    StringC id;

    STORED_FIELDS(usedTemplate, id)
};

/** Each template has a last id of its own, so a user who comes back to a template goes on where it was.
 * Without a name this is the key of older instruments, which kept only one last id. */
SIM::KeyT lastIdOf(eIdTemplateCategory category, const std::string& usedTemplate = "")
{
    return {SIM::TableT::Instrument, category, "lastId" + usedTemplate};
}

}  // namespace

void IdTemplateGeneratorC::follow(const IdGeneratorC& used)
{
    CCF::UniqueIdT id;
    used.GetUniqueGeneratorId(id);
    const std::string name =
        std::to_string(id.high) + "." + std::to_string(id.low) + " " + used.GetId().ToNarrow();
    if (name == m_sTemplate)
        return;
    m_sTemplate = name;
    m_oCurrent.reset();
    m_oBeforeNext.reset();
    LastIdT last;
    const std::string* const own = Store().find(lastIdOf(m_eCategory, name));
    if (const std::string* text = own ? own : Store().find(lastIdOf(m_eCategory)))
        CCF::FieldsC::read(*text, last);
    if (last.usedTemplate == name && !last.id.IsEmpty())
        m_oCurrent = m_oBeforeNext = used.CountOn(last.id);
}

void IdTemplateGeneratorC::GetCurrentRunningId(std::span<wchar_t> id, const SDI::GPSTimeC* time)
{
    if (time && isTimeAndDate(m_eCategory)) {
        GetTimeDateId(id, time);
        return;
    }
    const IdGeneratorC used = templateOf(m_eCategory);
    follow(used);
    copy(m_oCurrent.value_or(used.GetId()), id);
}

void IdTemplateGeneratorC::GetCurrentIndividuialId(std::span<wchar_t> id)
{
    if (m_sIndividual.IsEmpty())
        GetCurrentRunningId(id);
    else
        copy(m_sIndividual, id);
}

void IdTemplateGeneratorC::GetTimeDateId(std::span<wchar_t> id, const SDI::GPSTimeC* time) const
{
    BSS::TIM::GpsC moment = time ? BSS::TIM::GpsC(*time) : BSS::TIM::GpsC::fromUnixTime(UTL::ClockC::Now());
    moment.toTimeBase(BSS::TIM::TIMEBASE_LOCAL);
    const BSS::TIM::YmdhmsC date(moment);
    copy(StringC().Format("%02d%02d%02d-%02d%02d%02d.%02d", date.getYear() % 100, date.getMonth(),
                          date.getDay(), date.getHour(), date.getMinute(), date.getSecond(),
                          moment.getMs() / 10 % 100),
         id);
}

bool IdTemplateGeneratorC::GetNextId(std::span<wchar_t> id, const SDI::GPSTimeC*)
{
    const IdGeneratorC used = templateOf(m_eCategory);
    follow(used);
    const StringC next = m_oCurrent ? used.CountOn(*m_oCurrent) : used.GetId();
    copy(next, id);
    m_oBeforeNext = std::exchange(m_oCurrent, next);
    return !next.IsEmpty();
}

void IdTemplateGeneratorC::Cancel() { m_oCurrent = m_oBeforeNext; }

bool IdTemplateGeneratorC::SetNewId(const StringC& id, eIdTemplateMode mode)
{
    if (id.GetLength() > ID_LENGTH)
        return false;
    if (mode == ID_TEMPLATE_INDIVIDUAL) {
        m_sIndividual = id;
        return true;
    }
    SetNewIdFromDatabase(UTL::Trim(id));
    const LastIdT last{StringC(m_sTemplate), m_oCurrent.value_or(StringC())};
    return Store().write(lastIdOf(m_eCategory, m_sTemplate), CCF::FieldsC::write("", last));
}

bool IdTemplateGeneratorC::SetNewIdFromDatabase(const StringC& id)
{
    if (id.GetLength() > ID_LENGTH)
        return false;
    follow(templateOf(m_eCategory));
    m_oCurrent = m_oBeforeNext = id.IsEmpty() ? std::nullopt : std::optional(id);
    return true;
}

void IdTemplateGeneratorC::GetIdGeneratorAttributes(std::span<wchar_t> id, eIdTemplateIncType& type,
                                                    std::int32_t& increment, std::uint8_t& cursor,
                                                    eIdTemplateMode& mode)
{
    templateOf(m_eCategory).GetIdGeneratorAttributes(id, type, increment, cursor, mode);
}

void IdTemplateGeneratorC::GetSearchInformations(std::span<wchar_t> pattern, std::span<wchar_t> first,
                                                 std::span<wchar_t> second, eIdTemplateIncType& type)
{
    const IdGeneratorC used = templateOf(m_eCategory);
    follow(used);
    // The template for codes has no id: its ids are the code with four digits behind it.
    constexpr int CODE_DIGITS = 4;
    const bool fromCode = used.GetId().IsEmpty();
    const StringC begin = fromCode ? m_oCurrent.value_or(StringC()) : used.GetId();
    copy(fromCode ? begin.Left(begin.GetLength() - CODE_DIGITS) + L"*" : patternOf(begin, used), pattern);
    copy(begin, first);
    copy(used.CountOn(begin), second);
    type = used.GetIncrementType();
}

void IdTemplateGeneratorC::GetInitialAttributes(std::span<wchar_t> id, std::span<wchar_t> first,
                                                std::span<wchar_t> second, bool& fromFirst)
{
    const IdGeneratorC used = templateOf(m_eCategory);
    copy(used.GetId(), id);
    copy(used.GetId(), first);
    copy(used.CountOn(used.GetId()), second);
    fromFirst = true;
}

IdTemplateGeneratorC* IdTemplateCategoriesC::GetIdTemplateGenerator(eIdTemplateCategory category)
{
    return category >= 0 && category < ID_TEMPLATE_CATEGORIES ? &m_aGenerators[std::size_t(category)]
                                                              : nullptr;
}

IdTemplateCategoriesC* SensorC::GetTemplateCategories()
{
    return SIM::InstrumentC::Instance().service<IdTemplateCategoriesC>();
}

}  // namespace CPI
