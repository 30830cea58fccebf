/*
 * Translates the number of a picture of the user interface into a glyph of the icon font by
 * searching a fixed table.
 */
#include "Icons.h"

#include <algorithm>
#include <iterator>

#include "RSC_BitmapManager.h"

namespace {

using BitmapT = RSC::BitmapManagerC;

struct PictureC {
    int bitmap;
    unsigned glyph;
};

// The order of the entries does not matter, as glyphOf() compares the numbers one by one. Pictures
// may share a glyph, as MAIN_SURVEY, MAIN_SURVEY_GNSS and MENU_SURVEY_CONFIG do, but a bitmap
// listed twice would yield its first entry only. Some codes also stand in the namespace glyph of
// the header, such as that of SATELLITES, and a change here does not reach them.
constexpr PictureC PICTURES[] = {
    {BitmapT::MAIN_SURVEY, 0xF1A4},          {BitmapT::MAIN_SURVEY_GNSS, 0xF1A4},
    {BitmapT::MAIN_PROGRAMS, 0xF03B},        {BitmapT::MAIN_MANAGEMENT, 0xF1B8},
    {BitmapT::MAIN_TRANSFER, 0xF4E1},        {BitmapT::MAIN_CONFIGURATION, 0xF493},
    {BitmapT::MAIN_UTILITIES, 0xF5B7},       {BitmapT::MENU_ANTENNA_HEIGHT, 0xF46D},
    {BitmapT::MENU_BATTERY, 0xF079},         {BitmapT::MENU_CALCULATOR, 0xF0EC},
    {BitmapT::MENU_CODELIST_CONFIG, 0xF4F9}, {BitmapT::MENU_CODELIST_MGMT, 0xF4FB},
    {BitmapT::MENU_COORD_SYS_MGMT, 0xF1E7},  {BitmapT::MENU_COPY_BETW_JOBS, 0xF18F},
    {BitmapT::MENU_CURRENT_POS, 0xF34E},     {BitmapT::MENU_DSPL_BEEP_TEXT, 0xF57E},
    {BitmapT::MENU_DSPL_CONFIG, 0xF56E},     {BitmapT::MENU_EXPORT_JOB, 0xF207},
    {BitmapT::MENU_FILE_VIEWER, 0xF219},     {BitmapT::MENU_FORMAT, 0xF2CA},
    {BitmapT::MENU_GENERAL_CONFIG, 0xF62E},  {BitmapT::MENU_HOTKEYS, 0xF30C},
    {BitmapT::MENU_IMPORT_JOB, 0xF2FA},      {BitmapT::MENU_INSTR_ID, 0xF315},
    {BitmapT::MENU_INSTR_CONFIG, 0xF493},    {BitmapT::MENU_JOB_MGMT, 0xF24B},
    {BitmapT::MENU_LANGUAGE, 0xF5CA},        {BitmapT::MENU_POINT_OCC, 0xF51B},
    {BitmapT::MENU_POINT_QUALITY, 0xF4FE},   {BitmapT::MENU_REALTIME_STATUS, 0xF002},
    {BitmapT::MENU_SAT_CONFIG, 0xF471},      {BitmapT::MENU_SAT_STATUS, 0xF471},
    {BitmapT::MENU_SURVEY_CONFIG, 0xF1A4},   {BitmapT::MENU_SYSTEM_FILES, 0xF61A},
    {BitmapT::MENU_SYSTEM_INFO, 0xF2FC},     {BitmapT::MENU_TIME, 0xF150},
    {BitmapT::MENU_TRANSFER_OBJ, 0xF530},    {BitmapT::MENU_UNITS, 0xF46D},
    {BitmapT::MENU_CNF_RAW_DATA, 0xF44B},    {BitmapT::MENU_CNF_COMSETTINGS, 0xF65C},
    {BitmapT::MENU_LOGGING_STATUS, 0xF44B},  {BitmapT::INSTRUMENT_TOTAL_STATION, 0xF567},
    {BitmapT::INSTRUMENT_GNSS, 0xF43B},
};

}  // namespace

// An unknown number is no error but gives 0, so no entry of the table may use 0 as its glyph.
unsigned glyphOf(int bitmap)
{
    const auto found = std::find_if(std::begin(PICTURES), std::end(PICTURES),
                                    [bitmap](const PictureC& picture) { return picture.bitmap == bitmap; });
    return found == std::end(PICTURES) ? 0 : found->glyph;
}
