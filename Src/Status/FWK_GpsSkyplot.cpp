#include "Status/FWK_GpsSkyplot.h"

#include "TrackedSystems.h"

#include "GUI_TextCtrl.h"
#include "RSC_BitmapManager.h"
#include "Tokens/Status.h"

#include <numbers>
#include <set>

namespace FWK {

namespace {

using GUI::TextCtrlC;
using RSC::BitmapManagerC;

constexpr GUI::ColorT INK{0, 15, 1};
constexpr GUI::ColorT QUIET{8, 15, 0};
constexpr GUI::ColorT PAPER{15, 15, 0};

constexpr double DEGREE = std::numbers::pi / 180;
constexpr double ZENITH = std::numbers::pi / 2;
constexpr short MARGIN = 3;
/** Half of a satellite's symbol. */
constexpr short SYMBOL = 5;

/** Where the elevations of the rings stand: at the first place without a satellite. */
constexpr double LABELS_AZIMUTHS[] = {292.5 * DEGREE, 67.5 * DEGREE, 112.5 * DEGREE, 247.5 * DEGREE};
constexpr double USUAL_CUT_OFF = 10 * DEGREE;

/** By system: symbol and the keys that hide and show its satellites. */
struct SystemT {
    int used;
    int unused;
    FncKeys key;
    unsigned short hide;
    unsigned short show;
};
constexpr SystemT SYSTEMS[] = {
    {BitmapManagerC::SAT_GPS, BitmapManagerC::SAT_GPS_UNUSED, KEY_F2, HIDE_GPS_KEY_TOK, SHOW_GPS_KEY_TOK},
    {BitmapManagerC::SAT_GLONASS, BitmapManagerC::SAT_GLONASS_UNUSED, KEY_F3, HIDE_GLONASS_KEY_TOK,
     SHOW_GLONASS_KEY_TOK},
    {BitmapManagerC::SAT_GALILEO, BitmapManagerC::SAT_GALILEO_UNUSED, KEY_F4, HIDE_GALILEO_KEY_TOK,
     SHOW_GALILEO_KEY_TOK}};

/** Pixels that the two have in common. */
int Overlap(const GUI::RectT& a, const GUI::RectT& b)
{
    const int width = std::min(a.x + a.width, b.x + b.width) - std::max(a.x, b.x);
    const int height = std::min(a.y + a.height, b.y + b.height) - std::max(a.y, b.y);
    return std::max(width, 0) * std::max(height, 0);
}

/** The part of a satellite's symbol that is drawn. */
GUI::RectT SymbolAt(GUI::PointT at)
{
    constexpr short RADIUS = 4;
    return {short(at.x - RADIUS), short(at.y - RADIUS), 2 * RADIUS + 1, 2 * RADIUS + 1};
}

}  // namespace

// Drawing

SkyplotDrawC::SkyplotDrawC(GPSSatModelC* model)
{
    SetModel(model);
    SetFrame(false);
}

GUI::PointT SkyplotDrawC::CalcSkyPos(double azimuth, double elevation) const
{
    const int middleX = GetWidth() / 2;
    const int middleY = GetHeight() / 2;
    const double distance = (ZENITH - elevation) / ZENITH;
    return {short(middleX + std::lround(std::sin(azimuth) * distance * (middleX - MARGIN))),
            short(middleY - std::lround(std::cos(azimuth) * distance * (middleY - MARGIN)))};
}

void SkyplotDrawC::Draw()
{
    Clear();
    m_vTaken.clear();
    const auto* const model = dynamic_cast<const GPSSatModelC*>(GetModel());
    if (!model)
        return;
    double cutOff = USUAL_CUT_OFF;
    model->GetMinSatElev(cutOff);
    const std::vector<SatelliteT> satellites = FindSatellites(*model);
    for (const SatelliteT& satellite : satellites)
        m_vTaken.push_back(SymbolAt(satellite.at));
    DrawSky(cutOff);
    DrawSkyText(cutOff);
    for (const SatelliteT& satellite : satellites)
        DrawName(satellite.at, satellite.name);
    for (const SatelliteT& satellite : satellites)
        Bitmap(satellite.at.x - SYMBOL, satellite.at.y - SYMBOL, satellite.bitmap);
}

void SkyplotDrawC::DrawRing(double elevation, GUI::ColorT colour)
{
    const GUI::PointT west = CalcSkyPos(3 * ZENITH, elevation);
    const GUI::PointT north = CalcSkyPos(0, elevation);
    const GUI::PointT east = CalcSkyPos(ZENITH, elevation);
    const GUI::PointT south = CalcSkyPos(2 * ZENITH, elevation);
    Ellipse(west.x, north.y, east.x, south.y, colour);
}

void SkyplotDrawC::DrawSky(double cutOff)
{
    constexpr GUI::ColorT HORIZON{0, 11, 1};
    DrawRing(0, HORIZON);
    for (int direction = 0; direction < 4; ++direction) {
        const double azimuth = direction * 45 * DEGREE;
        const GUI::PointT from = CalcSkyPos(azimuth, 0);
        const GUI::PointT to = CalcSkyPos(azimuth + 2 * ZENITH, 0);
        Line(from.x, from.y, to.x, to.y, QUIET);
    }
    DrawRing(30 * DEGREE, QUIET);
    DrawRing(60 * DEGREE, QUIET);
    DrawRing(cutOff, INK);
}

void SkyplotDrawC::DrawSkyText(double cutOff)
{
    const auto placeOf = [this](GUI::PointT middle, const StringC& text, int font) {
        const short height = GetTextHeight(text, font);
        const short width = GetTextWidth(text, font);
        return GUI::RectT{short(middle.x - width / 2), short(middle.y - height / 2), width, height};
    };
    const auto write = [&](GUI::PointT middle, const StringC& text, int font) {
        DrawText(placeOf(middle, text, font), text, font);
    };
    constexpr short INSIDE = 9;
    const GUI::PointT north = CalcSkyPos(0, 0);
    const GUI::PointT east = CalcSkyPos(ZENITH, 0);
    const GUI::PointT south = CalcSkyPos(2 * ZENITH, 0);
    const GUI::PointT west = CalcSkyPos(3 * ZENITH, 0);
    write({north.x, short(north.y + INSIDE)}, StringC(0, SKY_NORTH_TOK), TextCtrlC::FONT_SMALL);
    write({short(east.x - INSIDE), east.y}, StringC(0, SKY_EAST_TOK), TextCtrlC::FONT_SMALL);
    write({south.x, short(south.y - INSIDE)}, StringC(0, SKY_SOUTH_TOK), TextCtrlC::FONT_SMALL);
    write({short(west.x + INSIDE), west.y}, StringC(0, SKY_WEST_TOK), TextCtrlC::FONT_SMALL);
    for (const double elevation : std::set{0.0, cutOff, 30 * DEGREE, 60 * DEGREE}) {
        const StringC text = StringC().Format("%d°", static_cast<int>(std::lround(elevation / DEGREE)));
        const auto azimuth = std::ranges::find_if(LABELS_AZIMUTHS, [&](double each) {
            return Covered(placeOf(CalcSkyPos(each, elevation), text, TextCtrlC::FONT_MICRO)) == 0;
        });
        if (azimuth != std::end(LABELS_AZIMUTHS))
            write(CalcSkyPos(*azimuth, elevation), text, TextCtrlC::FONT_MICRO);
    }
}

int SkyplotDrawC::Covered(const GUI::RectT& place) const
{
    int covered = place.width * place.height - Overlap(place, {0, 0, GetWidth(), GetHeight()});
    for (const GUI::RectT& taken : m_vTaken)
        covered += Overlap(place, taken);
    return covered;
}

void SkyplotDrawC::DrawText(const GUI::RectT& place, const StringC& text, int font)
{
    // No line of the sky runs through a text.
    const short right = place.x + place.width;
    const short bottom = place.y + place.height;
    const GUI::PointT corners[] = {
        {place.x, short(place.y + 1)}, {right, short(place.y + 1)}, {right, bottom}, {place.x, bottom}};
    FillPolygon(corners, std::size(corners), PAPER);
    Text(place.x, place.y, text, INK, font);
    m_vTaken.push_back(place);
}

std::vector<SkyplotDrawC::SatelliteT> SkyplotDrawC::FindSatellites(const GPSSatModelC& model) const
{
    std::vector<SatelliteT> satellites;
    const TrackedSystemsT tracked = ReadTrackedSystems();
    for (std::uint8_t system = 0; system < std::size(SYSTEMS); ++system) {
        if (!tracked.has(system) || !m_aShown[system])
            continue;
        int number = 0;
        for (const CSC::SatStatT& satellite : model.GetStatus().satellites[system]) {
            ++number;
            if (!(satellite.elevation > 0))
                continue;
            const bool isUsed = satellite.flags & CSC::SatStatT::USED;
            satellites.push_back({CalcSkyPos(satellite.azimuth, satellite.elevation),
                                  SatelliteName(system, number),
                                  isUsed ? SYSTEMS[system].used : SYSTEMS[system].unused});
        }
    }
    return satellites;
}

void SkyplotDrawC::DrawName(GUI::PointT at, const StringC& name)
{
    const short width = GetTextWidth(name, TextCtrlC::FONT_MICRO);
    const short height = GetTextHeight(name, TextCtrlC::FONT_MICRO);
    const short right = at.x + SYMBOL + 1;
    const short left = at.x - SYMBOL - width;
    const short above = at.y - SYMBOL - height + 1;
    const short below = at.y + SYMBOL;
    const short level = at.y - height / 2 - 1;
    const short middle = at.x - width / 2;
    const GUI::PointT places[] = {{right, level}, {left, level},  {middle, below}, {middle, above},
                                  {right, below}, {right, above}, {left, below},   {left, above}};
    // The place that covers least; the first one when all are free.
    int least = std::numeric_limits<int>::max();
    GUI::RectT best;
    for (const GUI::PointT& place : places) {
        const GUI::RectT rect{place.x, place.y, width, height};
        if (const int covered = Covered(rect); covered < least) {
            least = covered;
            best = rect;
        }
    }
    DrawText(best, name, TextCtrlC::FONT_MICRO);
}

// Page

SkyplotC::SkyplotC(GPSSatModelC* model) : m_poSky(new SkyplotDrawC(model))
{
    SetModel(model);
    SetCaptionTok(STATUS_CAPTION_TOK);
    SetTitleTok(SATELLITES_TITLE_TOK);
    AddCtrlFix(m_poSky);
    const TrackedSystemsT tracked = ReadTrackedSystems();
    for (std::uint8_t system = 0; system < std::size(SYSTEMS); ++system)
        if (tracked.has(system) && tracked.count() > 1)
            ShowKey(system);
}

void SkyplotC::ShowKey(std::uint8_t system)
{
    const SystemT& keys = SYSTEMS[system];
    SetFunctionKey(keys.key, m_poSky->IsSystemShown(system) ? keys.hide : keys.show);
}

void SkyplotC::ToggleSystem(std::uint8_t system)
{
    if (GetFunctionKey(SYSTEMS[system].key).IsEmpty())
        return;
    m_poSky->ShowSystem(system, !m_poSky->IsSystemShown(system));
    ShowKey(system);
    m_poSky->Draw();
}

void SkyplotC::arrange(const GUI::RectT& room)
{
    const GUI::RectT before = m_poSky->GetSize();
    // The sky takes the whole room, and there is nothing to scroll.
    m_poSky->setRect({});
    StandardDialogC::arrange(room);
    m_poSky->setRect(room);
    if (before != room)
        m_poSky->Draw();
}

void SkyplotC::RefreshControls() { m_poSky->Draw(); }

}  // namespace FWK
