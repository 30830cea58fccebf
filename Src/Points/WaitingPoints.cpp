/*
 * Keeps the point that is being entered in a survey program in a system archive record, so that it
 * can be shown again after an interruption. One record holds the waiting points of different jobs
 * and programs; an object replaces or removes just the entry with its own job key and program
 * number. The constructor looks for an entry left behind, and Show puts it back into the survey
 * model. From Keep until Forget, changes of the model lead to a deferred rewrite of the entry.
 */
#include "Points/WaitingPoints.h"

#include "Points/FWK_PointsOfId.h"

#include "Coding/FWK_CodesIterator.h"
#include "Framework/FWK_ArchiveRecords.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_TransactionManager.h"
#include "PointEntry/FWK_CodeValues.h"

#include "API_Bytes.h"
#include "CPI_Archive.h"
#include "UTL_Log.h"

#include <charconv>

namespace GPM {

namespace {

constexpr int HEX = 16;

/** Two hexadecimal digits for each byte, as records can hold only texts. */
std::string ToText(const std::string& bytes)
{
    std::string text;
    for (const char byte : bytes) {
        // Room for two digits and the terminating zero.
        char digits[3];
        // Without the cast a negative char would be widened with its sign: the byte e4 would print
        // as ffffffe4 and be cut to "ff".
        std::snprintf(digits, sizeof digits, "%02x", static_cast<unsigned char>(byte));
        text += digits;
    }
    return text;
}

// Reverses ToText: "0aff" becomes the bytes 10 and 255. A single digit left at the end is dropped,
// and a pair that does not begin with a hexadecimal digit gives a zero byte.
std::string FromText(const std::string& text)
{
    std::string bytes;
    for (size_t i = 0; i + 1 < text.size(); i += 2) {
        unsigned char byte = 0;
        std::from_chars(text.data() + i, text.data() + i + 2, byte, HEX);
        bytes += static_cast<char>(byte);
    }
    return bytes;
}

/** Tells one job from another: each memory, and each card, may have a job of the same name. */
std::string KeyOf(const ODM::DbDatabaseC* job)
{
    const auto* const record = job ? job->GetJobObject() : nullptr;
    return record ? job->GetConnection()->GetAddress() + job->GetDBName() + " " +
                        std::to_string(record->GetCreationTime())
                  : "";
}

}  // namespace

WaitingPointC::WaitingPointC(SurveyModelC& survey, ODM::DbDatabaseC* job, unsigned long program)
    : m_oSurvey(survey), m_sJob(KeyOf(job)), m_ulProgram(program)
{
    // Attached first, as write later looks up the id in this database.
    UTL_CHECK(m_oJob.AttachDatabase(job));
    for (const RecordT& point : load().points)
        if (point.job == m_sJob && point.program == m_ulProgram)
            m_oLeft = point;
    if (m_oLeft && job)
        compareWith(job);
}

// Decides what has become of the left point while it waited. An equal measuring time in a stored
// point of the same id means that it is this very point. An id that was new when the entry was
// written, but has points now, has been taken by another one; Show then uses the id the model has
// at that time.
void WaitingPointC::compareWith(const ODM::DbDatabaseC* job)
{
    bool isStored = false;
    FWK::TransactionManagerC::Read([&] {
        const PointT& left = m_oLeft->point;
        const FWK::PointsOfIdC points(left.id.id, job);
        for (const auto& point : points.GetAll()) {
            SDI::GPSMeasDataC data;
            isStored |= point->GetGPSMeasData(data) && data.GetTime() == left.data.value.GetTime();
        }
        m_bIdLost = left.id.isNew && !points.GetAll().empty();
    });
    // The point is stored already: the power went off before it was forgotten here.
    if (isStored)
        Forget();
}

std::vector<StringC> WaitingPointC::GetIds(const ODM::DbDatabaseC* job)
{
    std::vector<StringC> ids;
    const std::string key = KeyOf(job);
    for (const RecordT& point : load().points)
        if (point.job == key)
            ids.push_back(point.point.id.id);
    return ids;
}

// Carries a changed id over to the waiting points of the job. Points whose id was new are left
// out: they do not belong to the stored point, but merely have the same id.
void WaitingPointC::FollowPoint(const ODM::DbDatabaseC* job, const StringC& from, const StringC& to)
{
    RecordsT records = load();
    const std::string key = KeyOf(job);
    for (auto& [jobOfPoint, program, point] : records.points)
        if (jobOfPoint == key && point.id.id == from && !point.id.isNew)
            point.id.id = to;
    store(records);
}

// Without a record the list is empty, which callers treat like a record without points.
WaitingPointC::RecordsT WaitingPointC::load()
{
    CPI::SystemArchiveC record(0, FWK::SYS_WAITING_POINTS);
    StringC text;
    RecordsT records;
    if (record.Load()) {
        record >> text;
        UTL_CHECK(API::FromBytes(FromText(text.ToNarrow()), records));
    }
    return records;
}

void WaitingPointC::store(const RecordsT& records)
{
    CPI::SystemArchiveC record(0, FWK::SYS_WAITING_POINTS);
    record << StringC(ToText(API::ToBytes(records)));
    UTL_CHECK(record.Store());
}

// Both write and Forget start from this list, so the entries of other jobs and programs survive
// when the whole record is written again.
WaitingPointC::RecordsT WaitingPointC::others() const
{
    RecordsT records = load();
    std::erase_if(records.points, [this](const RecordT& point) {
        return point.job == m_sJob && point.program == m_ulProgram;
    });
    return records;
}

// The parts of the point

void WaitingPointC::IdT::take(const SurveyModelC& survey)
{
    // The mark for a new id is not taken here, as it needs a look into the job; write sets it
    // after the parts are taken.
    id = survey.GetPointId();
    mode = survey.GetPointIdMode();
}

void WaitingPointC::IdT::show(SurveyModelC& survey) const
{
    survey.SetPointIdMode(mode);
    survey.SetPointId(id);
}

void WaitingPointC::WeatherT::take(const SurveyModelC& survey)
{
    pressure = survey.GetAtmosPressure();
    humidity = survey.GetRelHumidity();
    dry = survey.GetTempDry();
    wet = survey.GetTempWet();
}

void WaitingPointC::WeatherT::show(SurveyModelC& survey) const
{
    survey.SetAtmosPressure(pressure);
    survey.SetRelHumidity(humidity);
    survey.SetTempDry(dry);
    survey.SetTempWet(wet);
    // Told once, after the four values are set, so that nobody works with a mixture of old and new
    // weather.
    survey.OnWeatherChanged();
}

void WaitingPointC::NotesT::take(const SurveyModelC& survey)
{
    // The lists are appended to, so the part must be empty before: write takes into a record it
    // has just made.
    for (size_t i = 0; i < SurveyModelC::ANNOTATIONS; ++i) {
        texts.push_back(survey.GetAnnotation(i));
        controls.push_back(survey.GetAnnotationControl(i));
    }
}

// The mask lets each stored bit pass except AC_Awaited, which stays set only if the model has it
// set at present, too.
void WaitingPointC::NotesT::show(SurveyModelC& survey) const
{
    for (size_t i = 0; i < std::min(texts.size(), SurveyModelC::ANNOTATIONS); ++i) {
        // A note is awaited only while its device is still on.
        survey.SetAnnotationControl(i, controls[i] &
                                           (survey.GetAnnotationControl(i) | ~SurveyModelC::AC_Awaited));
        survey.SetAnnotation(i, texts[i]);
    }
}

void WaitingPointC::CodeT::take(const SurveyModelC& survey)
{
    const FWK::EnteredCodeC& entered = survey.GetEnteredCode();
    code = FWK::CodesIteratorC::CreateUniqueString(entered.GetCode());
    text = entered.GetText();
    kind = entered.GetKind();
    // Whether the user entered a value is kept as an additional bit in its type number. The reader
    // has to remove that bit before it turns the number into a type again, as show does.
    for (const ODM::DbVariantC& value : entered.GetValues())
        values.push_back({value.GetValueType(), FWK::AttributeText(value)});
    for (const size_t i : entered.GetEntered())
        if (i < values.size())
            values[i].type |= ValueT::ENTERED;
    isNewString = entered.GetNewString();
    quickCode = FWK::CodesIteratorC::CreateUniqueString(*survey.GetQuickCodeDescriptorRef());
}

// Selects the code before it sets the values, because they are compared with those the selected
// code begins with. If the descriptor is no longer found, the typed text and its kind take its
// place.
void WaitingPointC::CodeT::show(SurveyModelC& survey) const
{
    FWK::EnteredCodeC& entered = survey.GetEnteredCode();
    FWK::EnteredCodeC::ValuesT known;
    for (const ValueT& value : values) {
        const auto type = static_cast<ODM::DbVariantC::ValueTypeT>(value.type & ~ValueT::ENTERED);
        known.push_back(type == ODM::DbVariantC::VT_None ? ODM::DbVariantC()
                                                         : FWK::AttributeValue(value.text, type));
    }
    const auto descriptor = FWK::CodesIteratorC::CreateRefFromUniqueString(code, entered.GetDatabase());
    entered.Select(descriptor);
    if (descriptor.IsNull() && !text.IsEmpty()) {
        entered.SetKind(kind);
        entered.Type(text);
    }
    // What a value begins with was not entered: a known point keeps its own.
    for (size_t i = 0; i < known.size(); ++i)
        if ((values[i].type & ValueT::ENTERED) || i >= entered.GetValues().size() ||
            known[i] != entered.GetValues()[i])
            entered.SetValue(known[i], i);
    entered.SetNewString(isNewString);
    survey.SetQuickCodeDescriptorRef(
        FWK::CodesIteratorC::CreateRefFromUniqueString(quickCode, entered.GetDatabase()));
}

// Waiting

void WaitingPointC::Show()
{
    // A point must be left when this is called, as the optional is read without a test. The
    // exchange empties it, so the point is shown once.
    PointT point = std::exchange(m_oLeft, std::nullopt)->point;
    if (m_bIdLost)
        point.id.take(m_oSurvey);
    const auto show = [this](const auto&... parts) { (parts.show(m_oSurvey), ...); };
    point.visit(show);
    // Comes after the parts are shown, so that the new entry is written from the complete model.
    Keep();
}

void WaitingPointC::write()
{
    // The job is searched only when the id differs from the last one, not with each entry. Keep
    // clears the remembered id to force a new search.
    if (m_sId != m_oSurvey.GetPointId()) {
        m_sId = m_oSurvey.GetPointId();
        m_bIsNew = !FWK::DBCommonFunctionsC::CheckIfTechPointExists(
            m_sId, FWK::DBCommonFunctionsC::ALL_CLASSES, m_oJob.GetDatabase(), false);
    }
    // The own entry is taken out and added again at the end, which leaves one entry for each pair
    // of job and program.
    RecordsT records = others();
    PointT& point = records.points.emplace_back(RecordT{m_sJob, m_ulProgram, {}}).point;
    const auto take = [this](auto&... parts) { (parts.take(m_oSurvey), ...); };
    point.visit(take);
    point.id.isNew = m_bIsNew;
    store(records);
}

void WaitingPointC::Keep()
{
    m_bWaits = true;
    m_sId = {};
    write();
    // Observers of an earlier Keep go first; otherwise a second call would attach them twice.
    m_oObservers.DetachAll();
    const auto follow = [this](const auto&... parts) {
        for (OBS::SubjectC* const subject : {parts.subject(m_oSurvey)...})
            if (subject)
                m_oObservers.Attach(subject, this, &WaitingPointC::OnEntry);
    };
    // This empty point just lends its parts, to ask each for its subject; a part may have none.
    PointT().visit(follow);
}

void WaitingPointC::Forget()
{
    m_bWaits = false;
    m_oObservers.DetachAll();
    m_oLeft.reset();
    // The record is written only if the own entry was in it, which the differing sizes show.
    const RecordsT all = load();
    RecordsT records = others();
    if (records.points.size() != all.points.size())
        store(records);
}

// Gathers entries: the first one plans a write, and further ones return until it has run. Three
// changes in a row thus lead to one write.
void WaitingPointC::OnEntry(unsigned short, unsigned long)
{
    if (std::exchange(m_bEntryPending, true))
        return;
    // One entry may change several parts, one after the other.
    OBS::Later([this, life = GetLife()] {
        // The object may be gone by now, so this test has to come before any member is touched.
        if (life.expired())
            return;
        // Reset before writing, so that a change from here on plans a write of its own.
        m_bEntryPending = false;
        // Forget may have been called in the meantime; writing now would bring the entry back.
        if (m_bWaits)
            write();
    });
}

}  // namespace GPM
