#pragma once

#include <optional>
#include <string>

#include "SIM_Instrument.h"

/** What the command line asks for. */
struct OptionsT {
    /** With keys the program runs without a window. */
    std::optional<std::string> keys;
    SIM::EditionT edition = SIM::EDITION_GNSS;
    /** Empty: a fresh memory that is gone afterwards. */
    std::string data;
    std::string picture;
    bool help = false;
};

inline constexpr char USAGE[] =
    "usage: ./run [--instrument gnss|total-station] [--data FOLDER]\n"
    "             smaller ones: small-gnss, second-brand, reduced-total-station\n"
    "       ./run --keys \"F1 2 ENTER\" [--instrument …] [--data FOLDER] [--picture FILE.png]\n"
    "keys:  F1 to F6, hot keys F7 to F12, SF1 to SF12 (with SHIFT), ENTER, ESC, UP, DOWN, LEFT, RIGHT, "
    "PGUP,\n"
    "       PGDN, USER, PROG, CALC, SIDE of the total station, 0 to 9,\n"
    "       type:TEXT ('type:two words'), tap:X,Y on a screen of 320 × 240, wait:SECONDS\n"
    "       around the instrument: card:out, card:in, free:PERCENT of the card, charge:PERCENT, power:cut,\n"
    "       walk, stand, sky:blocked, sky:open, corrections:off, corrections:on, antenna:on, antenna:off\n";

/** Throws std::invalid_argument with a sentence for the user. */
OptionsT readOptions(int count, const char* const* arguments);
