#include "Status/FWK_GpsSatStatus.h"

#include "Status/FWK_GpsSatHealth.h"
#include "TrackedSystems.h"

#include "Tokens/Status.h"

#include <numbers>
#include <span>

namespace FWK {

namespace {

/** Rows that a table has room for. */
constexpr unsigned short ROWS = 20;

enum ColumnT { COL_NAME, COL_AZIMUTH, COL_ELEVATION, COL_SIGNALS };

/** The width of a figure: what stands below each other stays in line. */
constexpr wchar_t FIGURE_SPACE = L'\u2007';

StringC InLine(const StringC& text)
{
    std::wstring padded = text.Str();
    std::ranges::replace(padded, L' ', FIGURE_SPACE);
    return padded;
}

int ToDegrees(double angle) { return static_cast<int>(std::lround(angle * 180 / std::numbers::pi)); }

}  // namespace

/** One column of signal strengths. */
struct SignalT {
    unsigned short title;
    /** Number of the signal among the strengths, and among the used signals. */
    std::uint8_t strength;
    std::uint8_t used;
};

struct SatelliteTableT {
    std::uint8_t system;
    std::span<const SignalT> signals;
};

namespace {

constexpr SignalT GPS_SIGNALS[] = {{SIGNAL_L1_TOK, 0, 0}, {SIGNAL_L2_TOK, 2, 2}, {SIGNAL_L5_TOK, 5, 5}};
/** Newer GPS satellites send this signal in place of the second one. */
constexpr SignalT GPS_L2C = {SIGNAL_L2_TOK, 4, 4};
constexpr SignalT GLONASS_SIGNALS[] = {{SIGNAL_L1_TOK, 1, 0}, {SIGNAL_L2_TOK, 2, 2}};
constexpr SignalT GALILEO_SIGNALS[] = {
    {SIGNAL_E1_TOK, 0, 0}, {SIGNAL_E5A_TOK, 1, 1}, {SIGNAL_E5B_TOK, 2, 2}, {SIGNAL_E5AB_TOK, 3, 3}};
constexpr SignalT COMPASS_SIGNALS[] = {{SIGNAL_B1_TOK, 0, 0}, {SIGNAL_B2_TOK, 1, 1}};

constexpr SatelliteTableT SYSTEMS[] = {{SAT_GPS, GPS_SIGNALS},
                                       {SAT_GLONASS, GLONASS_SIGNALS},
                                       {SAT_GALILEO, GALILEO_SIGNALS},
                                       {SAT_COMPASS, COMPASS_SIGNALS}};

const SatelliteTableT& TableOf(std::uint8_t system)
{
    return *std::ranges::find(SYSTEMS, system, &SatelliteTableT::system);
}

}  // namespace

SatStatusTableDialogC::SatStatusTableDialogC(std::uint8_t system, GPSSatModelC* model)
    : m_oSystem(TableOf(system))
{
    SetModel(model);
    SetCaptionTok(STATUS_CAPTION_TOK);
    ShowRoverData(true);
    BuildTable();
}

void SatStatusTableDialogC::BuildTable()
{
    auto* const list = new GUI::ListMultiColCtrlC;
    list->AddColTok(SATELLITE_TOK, 0, COL_NAME);
    list->AddColTok(ELEVATION_TOK, 0, COL_ELEVATION);
    list->AddColTok(SATELLITE_AZIMUTH_TOK, 0, COL_AZIMUTH);
    const int signals = static_cast<int>(m_oSystem.signals.size());
    for (int i = 0; i < signals; ++i)
        list->AddColTok(m_oSystem.signals[i].title, 0, COL_SIGNALS + i);

    // The table has room for two signals. With more of them there is a view for each pair.
    const bool hasMore = m_oSystem.system == SAT_GPS ? ReadTrackedSystems().l5 : signals > 2;
    for (int first = 0; first < (hasMore ? signals : 1); ++first) {
        GUI::ListConfigColsC view;
        for (const int column : {COL_NAME, COL_ELEVATION, COL_AZIMUTH})
            view.AddCol(GUI::ListConfigColsC::CW_5, GUI::ListConfigColsC::AL_LEFT, column);
        for (const int signal : {first, (first + 1) % signals})
            view.AddCol(GUI::ListConfigColsC::CW_8, GUI::ListConfigColsC::AL_LEFT, COL_SIGNALS + signal);
        list->AddColConfig(view, true);
    }
    list->SetConfig(0);
    for (unsigned short row = 1; row <= ROWS; ++row)
        list->AddRow(row);
    AddTable(list);
    for (unsigned short row = 1; row <= ROWS; ++row)
        ClearRow(row);
}

void SatStatusTableDialogC::ShowRoverData(bool rover)
{
    m_bRover = rover;
    if (rover)
        SetFunctionKey(KEY_F4, SATELLITE_HEALTH_KEY_TOK);
    else
        HideFunctionKey(KEY_F4);
}

void SatStatusTableDialogC::RefreshControls()
{
    const auto* const model = dynamic_cast<const GPSSatModelC*>(GetModel());
    const unsigned short place = POS_UTI_GetIndexSystemArray(m_oSystem.system);
    // The tracking of Compass is not on offer.
    if (!model || place >= CSC::SatelliteStatusT::SYSTEMS || m_oSystem.system == SAT_COMPASS)
        return;
    const CSC::SatelliteStatusT& status = model->GetStatus();
    unsigned short row = 0;
    for (int i = CSC::SatelliteStatusT::SATELLITES - 1; i >= 0 && row < ROWS; --i) {
        const std::uint8_t number = status.numbers[place][i];
        const CSC::SatStatT* const satellite = status.GetSatStat(m_oSystem.system, number, 0);
        if (satellite && satellite->flags & CSC::SatStatT::LISTED)
            ShowSatellite(++row, number, *satellite);
    }
    while (row < ROWS)
        ClearRow(++row);
}

void SatStatusTableDialogC::ShowSatellite(unsigned short row, std::uint8_t number,
                                          const CSC::SatStatT& satellite)
{
    SetCell(COL_NAME, row, SatelliteName(m_oSystem.system, number));
    StringC elevation(L"  --");
    StringC azimuth(L" ---");
    if (m_bRover && !std::isnan(satellite.elevation)) {
        const StringC mark = satellite.healthCode == 1   ? StringC(0, HEALTHY_MARK_TOK)
                             : satellite.healthCode == 2 ? StringC(0, UNHEALTHY_MARK_TOK)
                                                         : StringC(L"?");
        elevation = mark + StringC().Format("%3d", ToDegrees(satellite.elevation));
        azimuth.Format(" %3d", ToDegrees(satellite.azimuth));
    }
    SetCell(COL_ELEVATION, row, elevation);
    SetCell(COL_AZIMUTH, row, azimuth);
    for (int i = 0; i < static_cast<int>(m_oSystem.signals.size()); ++i)
        SetCell(COL_SIGNALS + i, row, StrengthOf(i, number, satellite));
}

StringC SatStatusTableDialogC::StrengthOf(int column, std::uint8_t number,
                                          const CSC::SatStatT& satellite) const
{
    const auto& model = static_cast<const GPSSatModelC&>(*GetModel());
    int strength = 0;
    bool isUsed = false;
    const auto read = [&](const SignalT& signal) {
        const int place = POS_UTI_GetIndexForFrequency(m_oSystem.system, signal.strength);
        if (place < 0)
            return false;
        strength = (m_bRover ? satellite.rover : satellite.reference)[place];
        isUsed = model.IsUsed(m_oSystem.system, signal.used, number);
        return true;
    };
    const SignalT& signal = m_oSystem.signals[column];
    if (read(signal) && strength == 0 && !isUsed && &signal == &GPS_SIGNALS[1])
        read(GPS_L2C);
    constexpr double STEP = 0.05;
    return strength == 0 ? StringC(L"  --")
                         : StringC().Format(isUsed ? "  %2d" : " (%2d)",
                                            static_cast<int>(std::lround(strength * STEP)));
}

void SatStatusTableDialogC::ClearRow(unsigned short row)
{
    SetCell(COL_NAME, row, L"---");
    SetCell(COL_ELEVATION, row, L"  --");
    SetCell(COL_AZIMUTH, row, L" ---");
    for (int i = 0; i < static_cast<int>(m_oSystem.signals.size()); ++i)
        SetCell(COL_SIGNALS + i, row, L"  --");
}

void SatStatusTableDialogC::SetCell(int column, unsigned short row, const StringC& text)
{
    UTL_CHECK(GetTable()->SetCellStr(column, row, InLine(text)));
}

void SatStatusTableDialogC::OnF4Pressed()
{
    auto* const model = dynamic_cast<GPSSatModelC*>(GetModel());
    if (!m_bRover || !model)
        return;
    auto* const health = new SatHealthDialogC(m_oSystem.system);
    health->SetModel(model);
    health->Show();
}

}  // namespace FWK
