/*
 * Turns the command line into an OptionsT, or throws std::invalid_argument with a sentence that
 * names what is wrong. readOptions walks through pairs of option and value, with help as the one
 * option that stands alone, and editionOf looks up the instrument's name. What ties two options
 * together is checked after the walk, so their order does not matter.
 */
#include "Options.h"

#include <map>
#include <stdexcept>

namespace {

SIM::EditionT editionOf(const std::string& name)
{
    // The last three are for developers who look at the screens of every series.
    static const std::map<std::string, SIM::EditionT> s_editions{
        {"gnss", SIM::EDITION_GNSS},
        {"total-station", SIM::EDITION_TOTAL_STATION},
        {"small-gnss", SIM::EDITION_SMALL_GNSS},
        {"second-brand", SIM::EDITION_SECOND_BRAND},
        {"reduced-total-station", SIM::EDITION_REDUCED_TOTAL_STATION},
    };
    const auto found = s_editions.find(name);
    if (found == s_editions.end())
        throw std::invalid_argument("There is no instrument \"" + name + "\": choose gnss or total-station.");
    return found->second;
}

}  // namespace

OptionsT readOptions(int count, const char* const* arguments)
{
    OptionsT options;
    for (int i = 1; i < count; ++i) {
        const std::string option = arguments[i];
        if (option == "--help" || option == "-h") {
            options.help = true;
            continue;
        }
        const bool known =
            option == "--keys" || option == "--instrument" || option == "--data" || option == "--picture";
        if (!known)
            throw std::invalid_argument("There is no option \"" + option + "\".");
        // Moves on to the value, so "--data" as the last word throws. The value is taken as it
        // stands: "--keys --help" makes "--help" the keys and shows no help.
        if (++i == count)
            throw std::invalid_argument("The option " + option + " needs a value.");
        if (option == "--keys")
            options.keys = arguments[i];
        else if (option == "--instrument")
            options.edition = editionOf(arguments[i]);
        else if (option == "--data")
            options.data = arguments[i];
        else
            options.picture = arguments[i];
    }
    if (!options.picture.empty() && !options.keys)
        throw std::invalid_argument("--picture goes with --keys.");
    return options;
}
