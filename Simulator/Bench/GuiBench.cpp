/*
 * Takes three groups of figures: starts of the whole program as a child process, a walk through
 * the menus, and repeated starts and stops inside this process. The last two share one helper,
 * which runs the instrument until no call is due, does the given work and ends the loop. The walk
 * only collects times; medians and worst cases are worked out after it. Targets are printed but
 * not compared, so a slow figure does not make the bench fail.
 */
#include <malloc.h>

#include <algorithm>

#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <filesystem>

#include "DataFolder.h"
#include "GUI_Driver.h"
#include "GUI_SubSystem.h"
#include "Host.h"
#include "Painter.h"
#include "UTL_Clock.h"

/** How quickly the instrument starts, answers a key and paints its screen; beside each figure what it must
 * reach. */
namespace {

double millisecondsOf(const std::function<void()>& work)
{
    const auto start = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
}

void print(const char* what, double measured, const char* unit, const char* wanted)
{
    std::printf("%-52s %9.2f %-3s %s\n", what, measured, unit, wanted);
}

struct TimesT {
    std::vector<double> values;

    // Reorders the values, so whatever depends on the order of measuring must be read before. With
    // an even count it takes the upper of the middle two: of 4 values the third smallest. There
    // must be at least one value.
    double median()
    {
        std::ranges::nth_element(values, values.begin() + static_cast<long>(values.size() / 2));
        return values[values.size() / 2];
    }
    double worst() const { return std::ranges::max(values); }
};

/** Goes through all menus with the keys of a user. */
class WalkC {
public:
    // Paints the screen, then presses the digit of each enabled item and goes down into the screen
    // that it opens. The loop works on a copy taken at the start, so Esc must lead back to this
    // screen before the next digit is pressed.
    void visit()
    {
        const GUI::ScreenT screen = m_oDriver.Screen();
        paint(screen);
        for (const auto& item : screen.items) {
            if (!item.enabled || item.digit == 0)
                continue;
            press([&] { m_oDriver.Key(static_cast<wchar_t>(L'0' + item.digit)); });
            // The same title counts as no new screen, so there is nothing to go back from.
            if (m_oDriver.Screen().title == screen.title)
                continue;
            visit();
            press([this] { m_oDriver.Esc(); });
        }
    }

    TimesT keys;
    TimesT paintings;

private:
    void press(const std::function<void()>& key) { keys.values.push_back(millisecondsOf(key)); }

    void paint(const GUI::ScreenT& screen)
    {
        cairo_t* const target = cairo_create(m_upSurface.get());
        cairo_scale(target, 3, 3);
        // Read before the clock starts, so that only the painting itself is timed.
        const StatusT status = readStatus();
        paintings.values.push_back(millisecondsOf([&] { paintScreen(target, screen, status); }));
        cairo_destroy(target);
    }

    GUI::DriverC m_oDriver;
    /** One surface for all paintings, as the window has it. */
    std::unique_ptr<cairo_surface_t, decltype(&cairo_surface_destroy)> m_upSurface{
        cairo_image_surface_create(CAIRO_FORMAT_RGB24, 960, 720), cairo_surface_destroy};
};

/** Starts the instrument, does the work once the main menu stands, and stops it. */
void runInstrument(const std::string& folder, const std::function<void()>& work)
{
    GUI::InputC::SetSource([&work] {
        if (UTL::CallQueueC::IsCallDue())
            return true;
        work();
        GUI::SubSystemC::EndLoop();
        return false;
    });
    HostC(SIM::EDITION_GNSS, folder).run();
    // The source refers to the work of the caller, which may be gone once this function has
    // returned.
    GUI::InputC::SetSource(nullptr);
}

void measureProgramStart(const std::string& program)
{
    const DataFolderC folder("");
    const std::string command =
        "\"" + program + "\" --keys '' --data " + folder.path() + "/memory >/dev/null";
    double seconds = 0;
    // Only the second time is kept. The first start finds an empty folder, the second what the
    // first has left there.
    for (int start = 0; start < 2; ++start)
        seconds = millisecondsOf([&] {
                      if (std::system(command.c_str()) != 0)
                          std::exit(1);
                  }) /
                  1000;
    print("second start of the program, to its end", seconds, "s", "under 1 s");
}

void measureMenus()
{
    const DataFolderC folder("");
    runInstrument(folder.path(), [] {
        GUI::DesktopC::Instance()->OnScreen([](const GUI::ScreenT&) {});
        WalkC walk;
        walk.visit();
        GUI::DesktopC::Instance()->OnScreen(nullptr);
        print("key to published screen, median", walk.keys.median(), "ms", "under 2 ms");
        print("key to published screen, worst", walk.keys.worst(), "ms", "under 16 ms");
        print("first painting, which loads the fonts", walk.paintings.values.front(), "ms", "");
        // Must come before the median, which reorders the values; until then the first painting is
        // still in front.
        walk.paintings.values.erase(walk.paintings.values.begin());
        print("painting a screen at 960 x 720, median", walk.paintings.median(), "ms", "under 8 ms");
        print("painting a screen at 960 x 720, worst", walk.paintings.worst(), "ms", "under 8 ms");
    });
}

void measureRestarts()
{
    constexpr int STARTS = 50;
    const DataFolderC folder("");
    const auto start = [&folder] { runInstrument(folder.path(), [] {}); };
    // One start goes ahead uncounted, so that memory which the process allocates only once does
    // not pass for growth.
    start();
    const size_t before = mallinfo2().uordblks;
    const double time = millisecondsOf([&start] {
        for (int i = 0; i < STARTS; ++i)
            start();
    });
    // Converted before the subtraction, as an unsigned difference would wrap if less memory were
    // in use than before. A growth of 512000 bytes is 500 kB, or 10 kB for each of the 50 starts.
    const double growth = (static_cast<double>(mallinfo2().uordblks) - static_cast<double>(before)) / 1024;
    print("start and stop in one process, mean of 50", time / STARTS, "ms", "");
    print("memory that each of them leaves behind", growth / STARTS, "kB", "none");
}

}  // namespace

int main(int, char** arguments)
{
    measureProgramStart((std::filesystem::path(arguments[0]).parent_path() / "instrument").string());
    UTL::ClockC::Hold();
    measureMenus();
    measureRestarts();
}
