#include "Transfer/FWK_ExportModel.h"

#include "RememberedMemory.h"

#include "Framework/FWK_ArchiveRecords.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_PointFilterValues.h"
#include "Jobs/FWK_TransactionManager.h"

#include "BSS_Files.h"
#include "CPI_Archive.h"
#include "CPI_Properties.h"

namespace FWK {

using ChoicesT = FilterChoicesC;

namespace {

constexpr long VERSION = 5;

/** In the record these signs stand behind an id. After them comes what identifies the point, line or area
 * when it has another id by now. */
constexpr wchar_t TIME_FOLLOWS = L'\t', OWNER_FOLLOWS = L'\t';

/** The time of the point, which tells it from points of other jobs that have the same unique id. */
StringC TimeOf(const ODM::DbTechnicalPointC& point)
{
    return StringC().Format(L"%lc%.8f", TIME_FOLLOWS, point.GetTimeStamp());
}

StringC OwnerOf(const ODM::DbFeatureC& feature)
{
    return StringC().Format(L"%lc%lu %.8f", OWNER_FOLLOWS, feature.GetUniqueId(), feature.GetCreationTime());
}

/** The id of a line or area, followed by what identifies it after a change of the id. */
StringC WithOwner(const StringC& id, const ODM::DbDatabaseC* job)
{
    const auto feature = DBCommonFunctionsC::CheckIfFeatureExistsRef(id, job, false);
    return feature.IsNull() ? id : id + OwnerOf(*feature);
}

/** Which id the line or area has now; empty when the job does not have it. */
StringC IdIn(const ODM::DbDatabaseC* job, const StringC& withOwner)
{
    const int end = withOwner.Find(OWNER_FOLLOWS);
    if (end >= 0) {
        const unsigned long number = std::wcstoul(withOwner.Mid(end + 1).Str().c_str(), nullptr, 10);
        const auto feature = ODM::DbFeatureExtentC(job).CreateRefForUniqueId(number);
        if (feature.IsInDB() && OwnerOf(*feature) == withOwner.Mid(end))
            return feature->GetFeatureId();
    }
    const StringC id = end < 0 ? withOwner : withOwner.Left(end);
    return DBCommonFunctionsC::CheckIfFeatureExistsRef(id, job, false).IsNull() ? StringC() : id;
}

}  // namespace

ExportToJobModelC::ExportToJobModelC() { LoadConfig(); }

void ExportToJobModelC::SetDefault()
{
    SetTargetDevice(CCF::SensorTypePropertiesC().hasExternalCFCard() ? E2D_PcCard : E2D_InternalMemory);
    SetDirectory(E2PCD_Data);
    SetFormatFileName({});
    SetLogFileExt(L"txt");
    SetSetupMsrmnts(SM_AllBlocks);
    m_bFlag = true;
    m_oPointFilter.Init();
    m_ulCentre = 0;
    m_sCentreId = {};
}

DMPointFilterSettingC ExportToJobModelC::GetPointFilter(const ODM::DbDatabaseC* job) const
{
    DMPointFilterSettingC filter = m_oPointFilter;
    if (filter.GetSortOrder() == ChoicesT::PSO_Any)
        filter.SetSortOrder(ChoicesT::PSO_TimeRising);
    TransactionManagerC::Read([&] {
        const auto point = ODM::DbTechnicalPointExtentC(job).CreateRefForUniqueId(m_ulCentre);
        const int end = m_sCentreId.Find(TIME_FOLLOWS);
        const StringC id = end < 0 ? m_sCentreId : m_sCentreId.Left(end);
        // The centre may have got another id since. A mean that has ended is still in the job, marked as
        // deleted: it is no centre any more.
        const bool isSame = point.IsInDB() && !(point->GetStatus() & ODM::DbTechnicalPointC::ST_Deleted) &&
                            (DBCommonFunctionsC::GetPointId(point) == id ||
                             (end >= 0 && m_sCentreId.Mid(end) == TimeOf(*point)));
        filter.SetPointIdRadius(isSame ? point : DBCommonFunctionsC::GetMain(id, job));
        filter.SetIndivLine(IdIn(job, m_oPointFilter.GetIndivLine()));
        filter.SetIndivArea(IdIn(job, m_oPointFilter.GetIndivArea()));
    });
    const ChoicesT::PointFilterT kind = filter.GetPointFilter();
    if ((kind == ChoicesT::PF_Radius && filter.GetPointIdRadius().IsNull()) ||
        (kind == ChoicesT::PF_Line && filter.GetIndivLine().IsEmpty()) ||
        (kind == ChoicesT::PF_Area && filter.GetIndivArea().IsEmpty()))
        filter.SetPointFilter(ChoicesT::PF_None);
    return filter;
}

void ExportToJobModelC::SetPointFilter(const DMPointFilterSettingC& filter, const ODM::DbDatabaseC* job)
{
    m_oPointFilter = filter;
    m_oPointFilter.SetPointIdRadius({});
    TransactionManagerC::Read([&] {
        m_oPointFilter.SetIndivLine(WithOwner(filter.GetIndivLine(), job));
        m_oPointFilter.SetIndivArea(WithOwner(filter.GetIndivArea(), job));
        if (const ODM::DbTechnicalPointRefC centre = filter.GetPointIdRadius(); centre.IsInDB()) {
            m_ulCentre = centre->GetUniqueId();
            m_sCentreId = DBCommonFunctionsC::GetPointId(centre) + TimeOf(*centre);
        }
    });
}

void ExportToJobModelC::LoadConfig()
{
    SetDefault();
    CPI::ConfigSetArchiveC record(0, SET_EXPORT);
    long version = VERSION;
    if (!record.Load() || (record.GetVersionNumber(version) && version != VERSION))
        return;
    record.Read(m_TargetDevice, E2D_RS232).Read(m_Directory, E2PCD_Root);
    record >> m_FormatFileName >> m_bFlag >> m_LogFileExt;
    record.Read(m_SetupMsrmnts, SM_SetupOnly);
    const auto read = [&](auto... value) { ReadValue(record, m_oPointFilter, value...); };
    VisitPointFilter(read, [&] {
        record >> m_ulCentre >> m_sCentreId;
        read(&DMPointFilterSettingC::GetRadius, &DMPointFilterSettingC::SetRadius);
    });
    if (!record.good())
        SetDefault();
}

bool ExportToJobModelC::StoreConfig() const
{
    CPI::ConfigSetArchiveC record(0, SET_EXPORT);
    record.SetVersionNumber(VERSION);
    record << targetToRemember() << GetDirectory() << GetFormatFileName() << m_bFlag << GetLogFileExt()
           << GetSetupMsrmnts();
    VisitPointFilter([&](auto get, auto...) { record << (m_oPointFilter.*get)(); },
                     [&] { record << m_ulCentre << m_sCentreId << m_oPointFilter.GetRadius(); });
    return record.Store();
}

ExportToJobModelC::Export2DeviceT ExportToJobModelC::targetToRemember() const
{
    using namespace BSS::HAL;
    const UTL::RefPtrC<ExportToJobModelC> stored(new ExportToJobModelC);
    if (IsSerial() || stored->IsSerial())
        return GetTargetDevice();
    const auto memory = [](const ExportToJobModelC& model) {
        return model.GetTargetDevice() == E2D_PcCard ? MEM_CARD : MEM_INTERNAL;
    };
    return MemoryToRemember(memory(*this), memory(*stored)) == MEM_CARD ? E2D_PcCard : E2D_InternalMemory;
}

std::string ExportToJobModelC::GetOutputFolder() const
{
    using namespace CDT::FIL;
    const bool isOnCard = GetTargetDevice() == E2D_PcCard;
    if (isOnCard && GetDirectory() == E2PCD_Root)
        return BSS::HAL::PathMapC::getCFCardPath();
    // In the internal memory, too, the import looks for files in the folder of data files.
    std::string path;
    PathMapC::getPath(isOnCard ? BSS::HAL::MEM_CARD : BSS::HAL::MEM_INTERNAL,
                      isOnCard && GetDirectory() == E2PCD_Rsf ? PATH_RSF : PATH_DATA, path);
    return path;
}

}  // namespace FWK
