/*
 * Loads and saves the views and pages last used in the data management, new point and edit
 * dialogs, split between two archives: one of the configuration set and a temporary one. Each
 * LoadConfig first resets its object and then reads through Load, so that a value without a record
 * keeps its default. SaveConfig writes the same values in the same order, and the two sides have
 * to stay equal in this.
 */
#include "Points/FWK_DMRecords.h"

#include "Framework/FWK_ArchiveRecords.h"
#include "Framework/FWK_Records.h"

#include "UTL_Log.h"

namespace FWK {

namespace {

using SystemT = SDI::CoordinateReferenceSystemC;

constexpr unsigned long VERSION = 4;
constexpr unsigned long TMP_DATA_MANAGEMENT_PAGE = SET_DATA_MANAGEMENT_PAGE;

/** How the record names a view of coordinates: system and datum, in the order of the views. */
constexpr std::pair<int, int> VIEWS[] = {{SystemT::SYSTEM_GRID, SystemT::DATUM_LOCAL},
                                         {SystemT::SYSTEM_ELLIPSOIDAL, SystemT::DATUM_LOCAL},
                                         {SystemT::SYSTEM_ELLIPSOIDAL, SystemT::DATUM_WGS84},
                                         {SystemT::SYSTEM_CARTESIAN, SystemT::DATUM_WGS84}};

/** Reads into the values, which stay as they are when there is no such record. */
template <class Archive, class... Values>
void Load(unsigned long number, Values&... values)
{
    Archive record(0, number);
    ReadRecord(record, VERSION, values...);
}

template <class Archive, class... Values>
void Save(unsigned long number, const Values&... values)
{
    Archive record(0, number);
    UTL_CHECK(WriteRecord(record, VERSION, values...));
}

// Any type but DMF_Areas gets the number of the line record. Both archives use that number; the
// archive class keeps the two records apart.
unsigned long RecordOf(DMFeatureTypeT type) { return type == DMF_Areas ? SET_EDIT_AREA : SET_EDIT_LINE; }

}  // namespace

void DMConfigSetC::LoadConfig()
{
    *this = {};
    Load<CPI::ConfigSetArchiveC>(SET_DATA_MANAGEMENT_PAGE, m_PointView, m_LineView, m_AreaView);
    Load<CPI::TemporaryArchiveC>(TMP_DATA_MANAGEMENT_PAGE, m_LastPage);
}

void DMConfigSetC::SaveConfig() const
{
    Save<CPI::ConfigSetArchiveC>(SET_DATA_MANAGEMENT_PAGE, m_PointView, m_LineView, m_AreaView);
    Save<CPI::TemporaryArchiveC>(TMP_DATA_MANAGEMENT_PAGE, m_LastPage);
}

void DMPointNewConfigSetC::LoadConfig()
{
    *this = {};
    // These defaults form the first pair of VIEWS, so without a record the search below ends at
    // view 0.
    int system = SystemT::SYSTEM_GRID;
    int datum = SystemT::DATUM_LOCAL;
    int height = SystemT::HEIGHT_ORTHOMETRIC;
    Load<CPI::TemporaryArchiveC>(TMP_NEW_POINT, system, datum, height);
    // The position in VIEWS is the view: ellipsoidal with WGS84 is found at 2 and becomes view 2.
    // A pair that the table lacks, such as grid with WGS84, leaves the default.
    const auto view = std::ranges::find(VIEWS, std::pair(system, datum));
    if (view != std::end(VIEWS))
        m_CoordView = EditCoordinateCtrlC::ViewCoordSysT(view - std::begin(VIEWS));
    if (height == SystemT::HEIGHT_ELLIPSOIDAL)
        m_HeightView = SystemT::HEIGHT_ELLIPSOIDAL;
    int latitude = m_LatHemisphere;
    int longitude = m_LonHemisphere;
    Load<CPI::ConfigSetArchiveC>(SET_NEW_POINT, latitude, longitude);
    m_LatHemisphere = EditCoordinateCtrlC::LatitudeSignT(latitude);
    m_LonHemisphere = EditCoordinateCtrlC::LongitudeSignT(longitude);
}

void DMPointNewConfigSetC::SaveConfig() const
{
    // The view is the index here, so it has to lie within 0 to 3, and a new view needs its pair at
    // the same place in VIEWS.
    const auto [system, datum] = VIEWS[m_CoordView];
    Save<CPI::TemporaryArchiveC>(TMP_NEW_POINT, system, datum, int(m_HeightView));
    Save<CPI::ConfigSetArchiveC>(SET_NEW_POINT, int(m_LatHemisphere), int(m_LonHemisphere));
}

void DMPointEditConfigSetC::LoadConfig()
{
    *this = {};
    int coordView = m_CoordView;
    Load<CPI::TemporaryArchiveC>(TMP_EDIT_POINT, m_EditPage, coordView);
    // This record holds the index itself, not system and datum. A number outside the table, such
    // as 4, leaves the default.
    if (coordView >= 0 && coordView < int(std::size(VIEWS)))
        m_CoordView = EditCoordinateCtrlC::ViewCoordSysT(coordView);
    Load<CPI::ConfigSetArchiveC>(SET_EDIT_POINT, m_DataView);
}

void DMPointEditConfigSetC::SaveConfig() const
{
    Save<CPI::TemporaryArchiveC>(TMP_EDIT_POINT, m_EditPage, int(m_CoordView));
    Save<CPI::ConfigSetArchiveC>(SET_EDIT_POINT, m_DataView);
}

void DMFeatureEditConfigSetC::LoadConfig()
{
    *this = DMFeatureEditConfigSetC(m_eType);
    // The type has survived the reset, because it was handed to the new object. RecordOf needs it
    // to choose the record.
    Load<CPI::TemporaryArchiveC>(RecordOf(m_eType), m_LastPage);
    Load<CPI::ConfigSetArchiveC>(RecordOf(m_eType), m_PointView);
}

void DMFeatureEditConfigSetC::SaveConfig() const
{
    Save<CPI::TemporaryArchiveC>(RecordOf(m_eType), m_LastPage);
    Save<CPI::ConfigSetArchiveC>(RecordOf(m_eType), m_PointView);
}

}  // namespace FWK
