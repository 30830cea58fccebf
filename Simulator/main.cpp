/*
 * Turns the command line into one run of the instrument, with or without a window, and the outcome
 * into an exit code: 0 after the help text, 2 for a std::invalid_argument, 1 for other standard
 * exceptions, otherwise what the run answers.
 */
#include <cstdlib>
#include <iostream>

#include "DataFolder.h"
#include "Headless.h"
#include "Window.h"

namespace {

/** In the window the instrument keeps its memory from one day to the next. */
std::string usualFolder()
{
    const char* const home = std::getenv("HOME");
    return std::string(home ? home : ".") + "/.local/share/instrument";
}

int run(OptionsT options)
{
    if (options.help) {
        std::cout << USAGE;
        return 0;
    }
    // A run with keys leaves an empty data option as it is.
    if (!options.keys && options.data.empty())
        options.data = usualFolder();
    const DataFolderC folder(options.data);
    options.data = folder.path();
    return options.keys ? runWithoutWindow(options) : runWindow(options);
}

}  // namespace

int main(int count, char** arguments)
{
    try {
        return run(readOptions(count, arguments));
    } catch (const std::invalid_argument& error) {
        std::cerr << error.what() << "\n" << USAGE;
        return 2;
    } catch (const std::exception& error) {
        std::cerr << error.what() << "\n";
        return 1;
    }
}
