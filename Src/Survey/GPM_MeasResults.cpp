/*
 * Moves a finished measurement out of the survey model. One path gives the data to the point's
 * database object and, where wanted, the weather to the survey engine; the other packs data,
 * receiver type and serial number into one line of text. Both read the model as it stands, so it
 * must already hold the point's values.
 */
#include "Survey/GPM_MeasResults.h"

#include "BSS_Hardware.h"
#include "CMN_Accessor.h"
#include "CPI_Results.h"
#include "CSC_Survey.h"
#include "ODM/TotalStation.h"
#include "UTL_Log.h"

namespace GPM {

namespace {

using SDI::PositionC;

constexpr unsigned long LINKED_TO_GNSS_POINT = 32;

/** Receivers by the type that they report; a code has seven characters. */
constexpr std::pair<int, const char*> RECEIVERS[] = {
    {0, "Plover"},  {1, "Wren"},   {2, "Finch"},   {3, "Heron"},   {6, "Auk PG"}, {7, "HeronGG"},
    {8, "FinchGG"}, {10, "Ibis"},  {11, "AukPro"}, {12, "AukLte"}, {16, "Dove"},  {17, "Dove"},
    {18, "DoveT"},  {20, "Crane"}, {26, "Dove"},   {27, "Dove"},   {28, "DoveT"}};

/** Blank when the type cannot be read. */
std::string ReceiverCode(BSS::HAL::CommonNvRamControllerC& memory)
{
    std::uint16_t type = 0;
    // A failed read gives a blank and an unlisted type such as 4 gives "Unknwn", so the record
    // tells the two apart.
    if (memory.getSensorType(type) != RC_OK)
        return "";
    const auto* const known =
        std::ranges::find(RECEIVERS, int{type}, [](const auto& receiver) { return receiver.first; });
    return known == std::end(RECEIVERS) ? "Unknwn" : known->second;
}

int PositionKind(const PositionC& position)
{
    // The fixed subclass counts only for measured positions: 4 with it, 2 without. A navigated
    // position gives 1 either way.
    const bool isFixed = position.GetCoordinateSubClass() == PositionC::SUBCLASS_GNSS_FIXED;
    switch (position.GetCoordinateClass()) {
    case PositionC::CLASS_NAVIGATED:
        return 1;
    case PositionC::CLASS_MEASURED:
        return isFixed ? 4 : 2;
    default:
        return 0;
    }
}

/** Values that the record has no room for are left out. */
double Dop(float value)
{
    constexpr float MOST = 99.9F;
    // NaN fails the comparison and becomes 0 too. 99.9 fills the four characters of its field;
    // 100.0 would take five and shift all that follows.
    return 0 <= value && value <= MOST ? value : 0;
}

}  // namespace

bool MeasResultsC::StoreMeasData(ODM::DbTechnicalPointC* point, bool repeated)
{
    if (survey().GetAtmosDataIncluded() && !repeated) {
        using DataT = CDV::CDV_DATA;
        DataT weather;
        weather.entries[2] = {DataT::PRESSURE, true, survey().GetAtmosPressure()};
        weather.entries[3] = {DataT::DRY_TEMPERATURE, true, survey().GetTempDry()};
        weather.entries[4] = {DataT::HUMIDITY, true, survey().GetRelHumidity()};
        auto* const engine = CMN::CommonSystemAccessorC::getCommonSystemController()->getSurveyController();
        UTL_CHECK(engine->saveNewExtSensorData(weather) == RC_OK);
    }
    point->SetGPSMeasData(survey().GetMeasData());
    if (!GetApplication().IsNull())
        ODM::DbApplicationRefC(GetApplication())->ModifyLinkedObjectStatus(LINKED_TO_GNSS_POINT, 0);
    return true;
}

bool MeasResultsC::WriteSeismicRecord(StringC& record)
{
    const SDI::GPSMeasDataC& data = survey().GetMeasData();
    SDI::GPSDOPsC dops;
    data.GetDOPs(dops);
    SDI::GPSAntHeightC antenna;
    data.GetAntHeight(antenna);
    unsigned tracked = 0, used = 0;
    data.GetSatInfo(tracked, used);
    const auto epochs = static_cast<long>(survey().GetStaticEpochs());
    const double seconds = std::round(static_cast<double>(data.GetOccupationTime().GetTotal()) / 1000);
    // Without epochs the interval is 0, which avoids a division by zero. 59,600 is rounded to 60
    // seconds, and 12 epochs then give 5.
    const int interval = epochs ? static_cast<int>(std::lround(seconds / static_cast<double>(epochs))) : 0;
    auto* const memory = CMN::CommonSystemAccessorC::getCommonHWController()->getNvRamController();
    std::uint32_t serialNumber = 0;
    memory->getSerialNo(serialNumber);

    char text[200];
    // The fields have no separators and are found by their columns: 49 characters when each value
    // fits its width. The receiver code is padded or cut to seven.
    std::snprintf(text, sizeof text, "@GSE1%1d%4.1f%4.1f%4.1f%4.1f%7.3f%2d%3ld%2d%-7.7s%06lu",
                  PositionKind(survey().GetPosition()), Dop(dops.GetGDOP()), Dop(dops.GetPDOP()),
                  Dop(dops.GetHDOP()), Dop(dops.GetVDOP()), double{antenna.GetVertAntHeight()},
                  static_cast<int>(used), epochs, interval, ReceiverCode(*memory).c_str(),
                  static_cast<unsigned long>(serialNumber));
    record = StringC(text);
    return true;
}

}  // namespace GPM
