#include "Transfer/FWK_ExportModel.h"

#include "Jobs/FWK_TransactionManager.h"

#include "BSS_Files.h"
#include "CPI_Archive.h"
#include "CPI_Properties.h"

namespace FWK {

using ChoicesT = FilterChoicesC;

namespace {

constexpr unsigned long SET_EXPORT = 7;
constexpr long VERSION = 5;

template <class Value>
void Read(CPI::ArchiveC& record, Value& value)
{
    long number = value;
    record >> number;
    value = static_cast<Value>(number);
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
    TransactionManagerC::Read([&] {
        const auto point = ODM::DbTechnicalPointExtentC(job).CreateRefForUniqueId(m_ulCentre);
        if (point.IsInDB() && point->GetAbstractPoint()->GetPointId() == m_sCentreId)
            filter.SetPointIdRadius(point);
    });
    if (filter.GetPointFilter() == ChoicesT::PF_Radius && filter.GetPointIdRadius().IsNull())
        filter.SetPointFilter(ChoicesT::PF_None);
    return filter;
}

void ExportToJobModelC::SetPointFilter(const DMPointFilterSettingC& filter)
{
    m_oPointFilter = filter;
    m_oPointFilter.SetPointIdRadius({});
    TransactionManagerC::Read([&] {
        if (const ODM::DbTechnicalPointRefC centre = filter.GetPointIdRadius(); centre.IsInDB()) {
            m_ulCentre = centre->GetUniqueId();
            m_sCentreId = centre->GetAbstractPoint()->GetPointId();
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
    Read(record, m_TargetDevice);
    Read(record, m_Directory);
    record >> m_FormatFileName >> m_bFlag >> m_LogFileExt;
    Read(record, m_SetupMsrmnts);

    DMPointFilterSettingC& filter = m_oPointFilter;
    ChoicesT::PointFilterT kind = filter.GetPointFilter();
    ChoicesT::PointSortOrderT order = filter.GetSortOrder();
    ChoicesT::InstrumentClassT instrument = filter.GetInstrClass();
    ChoicesT::CoordinateT coordinates = filter.GetCoordinateType();
    ChoicesT::StakeOutFilterT stakeOut = filter.GetStakeOutFilter();
    StringC first, last, wildcard, line, area;
    double start = 0, end = 0, radius = 0;
    long classes = 0;
    bool main = true;
    Read(record, kind);
    Read(record, order);
    record >> first >> last >> wildcard >> start >> end >> classes >> main;
    Read(record, instrument);
    Read(record, coordinates);
    record >> m_ulCentre >> m_sCentreId >> radius;
    Read(record, stakeOut);
    record >> line >> area;
    if (!record.good()) {
        SetDefault();
        return;
    }
    filter.SetPointFilter(kind);
    filter.SetSortOrder(order);
    filter.SetPointIdRangeStart(first);
    filter.SetPointIdRangeEnd(last);
    filter.SetPointIdWildcard(wildcard);
    filter.SetStartDate(start);
    filter.SetEndDate(end);
    filter.SetCoordinateClass(static_cast<unsigned long>(classes));
    filter.SetMainFilter(main);
    filter.SetInstrClass(instrument);
    filter.SetCoordinateType(coordinates);
    filter.SetRadius(radius);
    filter.SetStakeOutFilter(stakeOut);
    filter.SetIndivLine(line);
    filter.SetIndivArea(area);
}

bool ExportToJobModelC::StoreConfig() const
{
    const DMPointFilterSettingC& filter = m_oPointFilter;
    CPI::ConfigSetArchiveC record(0, SET_EXPORT);
    record.SetVersionNumber(VERSION);
    record << long(GetTargetDevice()) << long(GetDirectory()) << GetFormatFileName() << m_bFlag
           << GetLogFileExt() << long(GetSetupMsrmnts()) << long(filter.GetPointFilter())
           << long(filter.GetSortOrder()) << filter.GetPointIdRangeStart() << filter.GetPointIdRangeEnd()
           << filter.GetPointIdWildcard() << filter.GetStartDate() << filter.GetEndDate()
           << long(filter.GetCoordinateClass()) << filter.GetMainFilter() << long(filter.GetInstrClass())
           << long(filter.GetCoordinateType()) << m_ulCentre << m_sCentreId << filter.GetRadius()
           << long(filter.GetStakeOutFilter()) << filter.GetIndivLine() << filter.GetIndivArea();
    return record.Store();
}

std::string ExportToJobModelC::GetOutputFolder() const
{
    using namespace CDT::FIL;
    const bool isOnCard = GetTargetDevice() == E2D_PcCard;
    if (isOnCard && GetDirectory() == E2PCD_Root)
        return BSS::HAL::PathMapC::getCFCardPath();
    // In the internal memory too the import looks for files there.
    std::string path;
    PathMapC::getPath(isOnCard ? BSS::HAL::MEM_CARD : BSS::HAL::MEM_INTERNAL,
                      isOnCard && GetDirectory() == E2PCD_Rsf ? PATH_RSF : PATH_DATA, path);
    return path;
}

}  // namespace FWK
