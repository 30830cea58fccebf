#include "Headless.h"

#include <cstdlib>
#include <iostream>

#include "GUI_Input.h"
#include "GUI_SubSystem.h"
#include "Host.h"
#include "KeyScript.h"
#include "Painter.h"
#include "SIM_Power.h"
#include "ScreenText.h"
#include "UTL_Clock.h"

namespace {

/** Pixels for each unit of the screen. */
constexpr int PICTURE_SCALE = 3;

bool writePicture(const std::string& file, const GUI::ScreenT& screen, const StatusT& status)
{
    cairo_surface_t* const surface = cairo_image_surface_create(
        CAIRO_FORMAT_RGB24, GUI::SCREEN_WIDTH * PICTURE_SCALE, GUI::SCREEN_HEIGHT * PICTURE_SCALE);
    cairo_t* const target = cairo_create(surface);
    cairo_scale(target, PICTURE_SCALE, PICTURE_SCALE);
    paintScreen(target, screen, status);
    cairo_destroy(target);
    const cairo_status_t result = cairo_surface_write_to_png(surface, file.c_str());
    cairo_surface_destroy(surface);
    if (result != CAIRO_STATUS_SUCCESS)
        std::cerr << "The picture " << file << " cannot be written: " << cairo_status_to_string(result)
                  << ".\n";
    return result == CAIRO_STATUS_SUCCESS;
}

/** Prints the screen and writes the picture; answers the exit code of the program. */
int report(const OptionsT& options, const GUI::ScreenT& screen, const StatusT& status)
{
    std::cout << describe(screen) << std::flush;
    return options.picture.empty() || writePicture(options.picture, screen, status) ? 0 : 1;
}

}  // namespace

int runWithoutWindow(const OptionsT& options)
{
    KeyScriptC script(*options.keys);
    UTL::ClockC::Hold();
    GUI::ScreenT screen;
    StatusT status;
    GUI::InputC::SetSource([&] {
        // The next key is not meant to break off what the last one began.
        if (!GUI::InputC::IsAwaited())
            return false;
        screen = GUI::DesktopC::Instance()->GetScreen();
        // Only for a picture: reading the status counts the files of the card, which takes long when there
        // are many.
        if (!options.picture.empty())
            status = readStatus();
        if (UTL::CallQueueC::IsCallDue())
            return true;
        if (script.pressNext()) {
            // Without power the instrument cannot put anything away: the program ends at once.
            if (SIM::InstrumentC::Instance().power().isCut())
                std::_Exit(report(options, screen, status));
            return true;
        }
        GUI::SubSystemC::EndLoop();
        return false;
    });
    HostC(options.edition, options.data).run();
    GUI::InputC::SetSource(nullptr);
    return report(options, screen, status);
}
