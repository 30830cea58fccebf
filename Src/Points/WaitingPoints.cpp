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

/** Records hold texts. */
std::string ToText(const std::string& bytes)
{
    std::string text;
    for (const char byte : bytes) {
        char digits[3];
        std::snprintf(digits, sizeof digits, "%02x", static_cast<unsigned char>(byte));
        text += digits;
    }
    return text;
}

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

/** Each memory, and each card, may have a job of the same name. */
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
    UTL_CHECK(m_oJob.AttachDatabase(job));
    for (const RecordT& point : load().points)
        if (point.job == m_sJob && point.program == m_ulProgram)
            m_oLeft = point;
    if (m_oLeft && job)
        compareWith(job);
}

void WaitingPointC::compareWith(const ODM::DbDatabaseC* job)
{
    bool isStored = false;
    FWK::TransactionManagerC::Read([&] {
        const FWK::PointsOfIdC points(m_oLeft->id, job);
        for (const auto& point : points.GetAll()) {
            SDI::GPSMeasDataC data;
            isStored |= point->GetGPSMeasData(data) && data.GetTime() == m_oLeft->data.GetTime();
            // Points from elsewhere may be older.
            m_bIdLost |= m_oLeft->isNew || point->GetTimeStamp() > m_oLeft->occupied;
        }
    });
    // The power went between storing and forgetting.
    if (isStored)
        Forget();
}

std::vector<StringC> WaitingPointC::GetIds(const ODM::DbDatabaseC* job)
{
    std::vector<StringC> ids;
    const std::string key = KeyOf(job);
    for (const RecordT& point : load().points)
        if (point.job == key)
            ids.push_back(point.id);
    return ids;
}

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

WaitingPointC::RecordsT WaitingPointC::others() const
{
    RecordsT records = load();
    std::erase_if(records.points, [this](const RecordT& point) {
        return point.job == m_sJob && point.program == m_ulProgram;
    });
    return records;
}

WaitingPointC::RecordT WaitingPointC::entered() const
{
    RecordT point;
    point.job = m_sJob;
    point.program = m_ulProgram;
    point.id = m_sId;
    point.isNew = m_bIsNew;
    point.idMode = m_oSurvey.GetPointIdMode();
    point.position = m_oSurvey.GetPosition();
    point.data = m_oSurvey.GetMeasData();
    point.antenna = m_oSurvey.GetStaticAntHeight();
    point.epochs = m_oSurvey.GetStaticEpochs();
    point.occupied = m_oSurvey.GetOccupyTimeStamp();
    point.pressure = m_oSurvey.GetAtmosPressure();
    point.humidity = m_oSurvey.GetRelHumidity();
    point.dry = m_oSurvey.GetTempDry();
    point.wet = m_oSurvey.GetTempWet();
    for (size_t i = 0; i < SurveyModelC::ANNOTATIONS; ++i) {
        point.notes.push_back(m_oSurvey.GetAnnotation(i));
        point.noteControls.push_back(m_oSurvey.GetAnnotationControl(i));
    }
    point.code = enteredCode();
    point.quickCode = FWK::CodesIteratorC::CreateUniqueString(*m_oSurvey.GetQuickCodeDescriptorRef());
    point.linework = m_oSurvey.GetLineworkValue();
    return point;
}

WaitingPointC::CodeT WaitingPointC::enteredCode() const
{
    const FWK::EnteredCodeC& entered = m_oSurvey.GetEnteredCode();
    CodeT code{FWK::CodesIteratorC::CreateUniqueString(entered.GetCode()),
               entered.GetText(),
               entered.GetKind(),
               {},
               entered.GetNewString()};
    for (const ODM::DbVariantC& value : entered.GetValues())
        code.values.push_back({value.GetValueType(), FWK::AttributeText(value)});
    return code;
}

void WaitingPointC::show(const CodeT& code) const
{
    FWK::EnteredCodeC& entered = m_oSurvey.GetEnteredCode();
    FWK::EnteredCodeC::ValuesT values;
    for (const auto& [type, text] : code.values)
        values.push_back(type == ODM::DbVariantC::VT_None ? ODM::DbVariantC()
                                                          : FWK::AttributeValue(text, type));
    const auto known = FWK::CodesIteratorC::CreateRefFromUniqueString(code.code, entered.GetDatabase());
    entered.Select(known, known.IsNull() ? FWK::EnteredCodeC::ValuesT() : values);
    if (known.IsNull() && !code.text.IsEmpty()) {
        entered.SetKind(code.kind);
        entered.Type(code.text);
        for (size_t i = 0; i < values.size(); ++i)
            entered.SetValue(values[i], i);
    }
    entered.SetNewString(code.isNewString);
}

void WaitingPointC::Show()
{
    const RecordT point = *std::exchange(m_oLeft, std::nullopt);
    if (!m_bIdLost) {
        m_oSurvey.SetPointIdMode(point.idMode);
        m_oSurvey.SetPointId(point.id);
    }
    m_oSurvey.SetPosition(point.position);
    m_oSurvey.SetMeasData(point.data);
    m_oSurvey.SetStaticAntHeight(point.antenna);
    m_oSurvey.SetStaticEpochs(point.epochs);
    m_oSurvey.SetOccupyTimeStamp(point.occupied);
    m_oSurvey.SetAtmosPressure(point.pressure);
    m_oSurvey.SetRelHumidity(point.humidity);
    m_oSurvey.SetTempDry(point.dry);
    m_oSurvey.SetTempWet(point.wet);
    m_oSurvey.OnWeatherChanged();
    for (size_t i = 0; i < std::min(point.notes.size(), SurveyModelC::ANNOTATIONS); ++i) {
        m_oSurvey.SetAnnotationControl(i, point.noteControls[i]);
        m_oSurvey.SetAnnotation(i, point.notes[i]);
    }
    show(point.code);
    m_oSurvey.SetQuickCodeDescriptorRef(FWK::CodesIteratorC::CreateRefFromUniqueString(
        point.quickCode, m_oSurvey.GetEnteredCode().GetDatabase()));
    m_oSurvey.SetLineworkValue(point.linework, true);
    Keep();
}

void WaitingPointC::write()
{
    if (m_sId != m_oSurvey.GetPointId()) {
        m_sId = m_oSurvey.GetPointId();
        m_bIsNew = !FWK::DBCommonFunctionsC::CheckIfTechPointExists(
            m_sId, FWK::DBCommonFunctionsC::ALL_CLASSES, m_oJob.GetDatabase(), false);
    }
    RecordsT records = others();
    records.points.push_back(entered());
    store(records);
}

void WaitingPointC::Keep()
{
    m_bWaits = true;
    m_sId = {};
    write();
    m_oObservers.DetachAll();
    for (OBS::SubjectC* const subject :
         {m_oSurvey.GetPointIdSubject(), m_oSurvey.GetStaticAntHeightSubject(),
          m_oSurvey.GetAnnotationSubject(), m_oSurvey.GetPointCodeSubject(), m_oSurvey.GetLineworkSubject()})
        m_oObservers.Attach(subject, this, &WaitingPointC::OnEntry);
}

void WaitingPointC::Forget()
{
    m_bWaits = false;
    m_oObservers.DetachAll();
    m_oLeft.reset();
    const RecordsT all = load();
    RecordsT records = others();
    if (records.points.size() != all.points.size())
        store(records);
}

void WaitingPointC::OnEntry(unsigned short, unsigned long)
{
    if (std::exchange(m_bEntryPending, true))
        return;
    // One entry may change several parts, one after the other.
    OBS::Later([this, life = GetLife()] {
        if (life.expired())
            return;
        m_bEntryPending = false;
        if (m_bWaits)
            write();
    });
}

}  // namespace GPM
