/*
 * Paints a numbered picture into a place on the brush's target. A number is tried as an
 * instrument, then as a satellite, then in a table of icon glyphs, and at last with the painters
 * for map and guidance pictures; the first that knows it draws it, and false comes back if none
 * does. Instruments are drawn on a sheet of fixed size that is scaled to the place, icons take
 * their size from the place, and satellites keep one size wherever they stand.
 */
#include "Pictures.h"

#include <algorithm>
#include <iterator>
#include <numbers>

#include "GuidancePictures.h"
#include "MapPictures.h"
#include "RSC_BitmapManager.h"

namespace {

using BitmapT = RSC::BitmapManagerC;

struct PictureT {
    int bitmap;
    unsigned glyph;
};

// The first entry with the wanted number counts, so a second one for the same number would have no
// effect. Different numbers may share a glyph.
constexpr PictureT PICTURES[] = {
    {BitmapT::MAIN_SURVEY, glyph::POSITION},
    {BitmapT::MAIN_SURVEY_GNSS, glyph::POSITION},
    {BitmapT::MAIN_PROGRAMS, 0xF03B},
    {BitmapT::MAIN_MANAGEMENT, 0xF1B8},
    {BitmapT::MAIN_TRANSFER, 0xF4E1},
    {BitmapT::MAIN_CONFIGURATION, 0xF493},
    {BitmapT::MAIN_UTILITIES, 0xF5B7},
    {BitmapT::MENU_ANTENNA_HEIGHT, 0xF46D},
    {BitmapT::MENU_BATTERY, glyph::BATTERY},
    {BitmapT::MENU_CALCULATOR, 0xF0EC},
    {BitmapT::MENU_CODELIST_CONFIG, 0xF4F9},
    {BitmapT::MENU_CODELIST_MGMT, 0xF4FB},
    {BitmapT::MENU_COORD_SYS_MGMT, 0xF1E7},
    {BitmapT::MENU_COPY_BETW_JOBS, 0xF18F},
    {BitmapT::MENU_CURRENT_POS, 0xF34E},
    {BitmapT::MENU_DSPL_BEEP_TEXT, 0xF57E},
    {BitmapT::MENU_DSPL_CONFIG, 0xF56E},
    {BitmapT::MENU_EXPORT_JOB, 0xF207},
    {BitmapT::MENU_FILE_VIEWER, 0xF219},
    {BitmapT::MENU_FORMAT, 0xF2CA},
    {BitmapT::MENU_GENERAL_CONFIG, 0xF62E},
    {BitmapT::MENU_HOTKEYS, 0xF30C},
    {BitmapT::MENU_IMPORT_JOB, 0xF2FA},
    {BitmapT::MENU_INSTR_ID, 0xF315},
    {BitmapT::MENU_INSTR_CONFIG, 0xF493},
    {BitmapT::MENU_JOB_MGMT, 0xF24B},
    {BitmapT::MENU_LANGUAGE, 0xF5CA},
    {BitmapT::MENU_POINT_OCC, 0xF51B},
    {BitmapT::MENU_POINT_QUALITY, 0xF4FE},
    {BitmapT::MENU_REALTIME_STATUS, glyph::CORRECTIONS},
    {BitmapT::MENU_SAT_CONFIG, glyph::SATELLITES},
    {BitmapT::MENU_SAT_STATUS, glyph::SATELLITES},
    {BitmapT::MENU_SURVEY_CONFIG, glyph::POSITION},
    {BitmapT::MENU_SYSTEM_FILES, 0xF61A},
    {BitmapT::MENU_SYSTEM_INFO, 0xF2FC},
    {BitmapT::MENU_TIME, 0xF150},
    {BitmapT::MENU_TRANSFER_OBJ, 0xF530},
    {BitmapT::MENU_UNITS, 0xF46D},
    {BitmapT::MENU_CNF_RAW_DATA, 0xF44B},
    {BitmapT::MENU_CNF_COMSETTINGS, 0xF65C},
    {BitmapT::MENU_LOGGING_STATUS, 0xF44B},
};

/** The shape of each satellite system, filled while the satellite is in use. */
struct SatelliteT {
    int used;
    int unused;
    /** 0 is a circle. */
    int corners;
};

constexpr SatelliteT SATELLITES[] = {{BitmapT::SAT_GPS, BitmapT::SAT_GPS_UNUSED, 0},
                                     {BitmapT::SAT_GLONASS, BitmapT::SAT_GLONASS_UNUSED, 4},
                                     {BitmapT::SAT_GALILEO, BitmapT::SAT_GALILEO_UNUSED, 3},
                                     {BitmapT::SAT_COMPASS, BitmapT::SAT_COMPASS_UNUSED, 5}};

// False means that the number is no satellite; nothing has been drawn by then, so the caller can
// go on to its other pictures.
bool drawSatellite(BrushC& brush, const PlaceT& place, int bitmap, ColourT colour)
{
    const auto satellite = std::ranges::find_if(SATELLITES, [bitmap](const SatelliteT& each) {
        return each.used == bitmap || each.unused == bitmap;
    });
    if (satellite == std::end(SATELLITES))
        return false;
    constexpr double RADIUS = 3.3;
    cairo_t* const target = brush.target();
    const double x = place.x + place.width / 2;
    const double y = place.y + place.height / 2;
    // Starts afresh, or the arc would be joined by a line to whatever path was left on the target.
    cairo_new_path(target);
    if (satellite->corners == 0)
        cairo_arc(target, x, y, RADIUS, 0, 2 * std::numbers::pi);
    // A circle has 0 corners and skips this loop, and with it a division by 0. Angles start at the
    // top, as y grows downwards: a triangle begins at pi * (0 / 3 - 0.5), straight up, a square at
    // pi * (1 / 4 - 0.5), up and to the right. Corners lie 1.25 radii out, at 4.125, which gives
    // the square about the area of the circle.
    for (int i = 0; i < satellite->corners; ++i) {
        // A square has two corners above, the other shapes have one.
        const double angle =
            std::numbers::pi * ((2.0 * i + (satellite->corners == 4)) / satellite->corners - 0.5);
        cairo_line_to(target, x + 1.25 * RADIUS * std::cos(angle), y + 1.25 * RADIUS * std::sin(angle));
    }
    cairo_close_path(target);
    // A rim keeps satellites apart that stand side by side.
    cairo_set_source_rgb(target, look::PAPER.red, look::PAPER.green, look::PAPER.blue);
    cairo_set_line_width(target, 2.4);
    // The path is kept for the fill and the last stroke. This rim reaches 1.2 beyond the outline
    // and the later line covers 0.5 of that, so 0.7 of paper stays visible around the shape.
    cairo_stroke_preserve(target);
    const ColourT fill = bitmap == satellite->used ? colour : look::PAPER;
    cairo_set_source_rgb(target, fill.red, fill.green, fill.blue);
    cairo_fill_preserve(target);
    cairo_set_source_rgb(target, colour.red, colour.green, colour.blue);
    cairo_set_line_width(target, 1);
    cairo_stroke(target);
    return true;
}

/** The instruments are drawn on this sheet. */
constexpr double SHEET_WIDTH = 110;
constexpr double SHEET_HEIGHT = 140;
constexpr double GROUND = SHEET_HEIGHT - 4;

void drawTotalStation(BrushC& brush, ColourT colour)
{
    const auto lens = [&](double radius, ColourT fill) {
        brush.fill({55 - radius, 46 - radius, 2 * radius, 2 * radius}, fill, radius);
    };
    brush.frame({34, 8, 42, 24}, colour, 6, 4);
    brush.fill({27, 20, 13, 62}, colour, 4);
    brush.fill({70, 20, 13, 62}, colour, 4);
    // From large to small, as each round covers the middle of the one before: a ring between 11
    // and 16 remains, with a disc of 7 inside.
    lens(16, colour);
    lens(11, look::PAPER);
    lens(7, colour);
    brush.fill({27, 68, 56, 26}, colour, 4);
    brush.fill({39, 74, 32, 13}, look::PAPER, 1.5);
    brush.fill({33, 97, 44, 7}, colour, 2);
    brush.line(41, 107, 18, GROUND, colour, 4);
    brush.line(55, 107, 55, GROUND, colour, 4);
    brush.line(69, 107, 92, GROUND, colour, 4);
}

void drawAntenna(BrushC& brush, ColourT colour)
{
    // The dome of the antenna is the upper part of a flat round.
    brush.fill({19, 14, 52, 28}, colour, 13);
    // Covers the lower part of the round, down to its edge at 42, and stands out by 4 units on
    // both sides.
    brush.fill({15, 31, 60, 11}, colour, 3);
    brush.fill({38, 42, 14, 7}, colour, 1);
    brush.line(45, 48, 45, GROUND, colour, 4);
    brush.fill({49, 74, 12, 5}, colour);
    brush.fill({59, 62, 30, 44}, colour, 4);
    brush.fill({63, 67, 22, 20}, look::PAPER, 1.5);
    for (int row = 0; row < 2; ++row)
        for (int column = 0; column < 3; ++column)
            brush.fill({64.0 + 7 * column, 91.0 + 6 * row, 5, 3.5}, look::PAPER, 1);
}

void drawInstrument(BrushC& brush, const PlaceT& place, ColourT colour, void (*draw)(BrushC&, ColourT))
{
    cairo_t* const target = brush.target();
    // The smaller ratio keeps the proportions and lets the sheet fit both ways. A place of 55 by
    // 140 gives 0.5 and 1, so the drawing is 55 by 70, with 35 left above and below.
    const double scale = std::min(place.width / SHEET_WIDTH, place.height / SHEET_HEIGHT);
    cairo_save(target);
    // Moved before it is scaled, so that the offset counts in units of the place and not of the
    // sheet.
    cairo_translate(target, place.x + (place.width - SHEET_WIDTH * scale) / 2,
                    place.y + (place.height - SHEET_HEIGHT * scale) / 2);
    cairo_scale(target, scale, scale);
    draw(brush, colour);
    cairo_restore(target);
}

}  // namespace

bool paintPicture(BrushC& brush, const PlaceT& place, int bitmap, ColourT colour)
{
    if (bitmap == BitmapT::INSTRUMENT_TOTAL_STATION || bitmap == BitmapT::INSTRUMENT_GNSS) {
        drawInstrument(brush, place, colour,
                       bitmap == BitmapT::INSTRUMENT_GNSS ? drawAntenna : drawTotalStation);
        return true;
    }
    if (drawSatellite(brush, place, bitmap, colour))
        return true;
    const auto picture = std::ranges::find(PICTURES, bitmap, &PictureT::bitmap);
    if (picture == std::end(PICTURES))
        return paintMapPicture(brush, place, bitmap) || paintGuidancePicture(brush, place, bitmap);
    brush.icon(place.x + place.width / 2, place.y + place.height / 2, picture->glyph,
               std::min(place.width, place.height), colour);
    return true;
}
