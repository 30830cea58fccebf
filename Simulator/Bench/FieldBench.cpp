#include <signal.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <cmath>
#include <cstdio>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <thread>

#include "DataFolder.h"
#include "GUI_Input.h"
#include "GUI_SubSystem.h"
#include "Host.h"
#include "KeyScript.h"
#include "Painter.h"
#include "ScreenText.h"
#include "UTL_Clock.h"

/**
 * How quickly the instrument answers in a job of many points, by the keys of a user; beside it what it must
 * reach, and ogr2ogr with the same points where that is installed. Each measurement has the instrument, its
 * memory and a process for itself.
 */
namespace {

namespace fs = std::filesystem;

/** A piece of work. The keys `before` lead to it, then the time of the key `measured` counts. The screen
 * behind it must show the text `shows`. `most` is what the work may take: a time, or how many times that of
 * ogr2ogr. */
struct WorkT {
    const char* name;
    const char* before;
    const char* measured;
    const char* shows;
    const char* most;
    /** The same work by ogr2ogr: the file that it writes, and the rest of its command. */
    const char* peerFile = nullptr;
    const char* peer = nullptr;
};

constexpr WorkT MAKE_SYSTEM = {
    "make a coordinate system",
    "3 4 F2 type:UTM ENTER DOWN DOWN ENTER F1 DOWN ENTER F2 type:UTM33 ENTER DOWN DOWN type:500000 ENTER "
    "DOWN DOWN DOWN type:15 ENTER DOWN type:0.9996 ENTER F1 F1 F1 type:UTM",
    "F1", "Main menu", ""};
constexpr WorkT IMPORT = {"import from text",
                          "4 2",
                          "F1 F4",
                          "Imported:",
                          "2 times",
                          "job.gpkg",
                          "points.csv -oo X_POSSIBLE_NAMES=east -oo Y_POSSIBLE_NAMES=north"};
constexpr WorkT MAKE_TARGET = {"make a second job", "3 1 F2 type:TARGET F1 type:Default", "F1", "Main menu",
                               ""};

constexpr WorkT IN_THE_JOB[] = {
    // "free:90" makes the card larger: a million points do not fit it twice.
    {"copy points to another job", "free:90 4 3 DOWN ENTER type:TARGET F1", "F1", "Copied:", "1.5 times",
     "copy.gpkg", "job.gpkg"},
    {"export to text", "4 1 DOWN DOWN DOWN ENTER type:POINTS F1", "F1", "Points exported:", "1.2 times",
     "out.csv", "job.gpkg -lco GEOMETRY=AS_XY"},
    {"open the list of points", "3", "2", "Data of job", "15 ms"},
    {"store an edited id", "3 2 F3 type:NEW ENTER", "F1", "> NEW", "10 ms"},
    {"delete a point", "3 2 F4", "F4", "Data of job", "10 ms"},
    {"NEAR", "wait:10 1 F1 wait:2", "F2", "[P", "5 ms"},
    {"store a point with the map open", "wait:10 1 F1 wait:2 F6 F6 F6 F6 F1 wait:3 F1 wait:1", "F1",
     "Stored: Point", "15 ms"},
    {"first map, all in view", "3 2 F6 F6", "F6", "[Map", "150 ms"},
};

/** Milliseconds that this process has computed so far, or its children that have ended. */
double processorTime(int who)
{
    rusage usage{};
    getrusage(who, &usage);
    const auto milliseconds = [](const timeval& time) {
        return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_usec) / 1e3;
    };
    return milliseconds(usage.ru_utime) + milliseconds(usage.ru_stime);
}

double millisecondsOf(const std::function<void()>& work)
{
    const auto start = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
}

struct FigureT {
    double milliseconds = 0;
    /** The part of these milliseconds in which the process computed. The rest it has waited for the disc, or
     * for a busy machine. */
    double processor = 0;
    /** Milliseconds to paint the screen that the work has led to. */
    double painting = 0;
    double megabytes = 0;
};

double timeOfPainting(const GUI::ScreenT& screen)
{
    constexpr int SCALE = 3;
    cairo_surface_t* const surface =
        cairo_image_surface_create(CAIRO_FORMAT_RGB24, SCALE * GUI::SCREEN_WIDTH, SCALE * GUI::SCREEN_HEIGHT);
    cairo_t* const target = cairo_create(surface);
    cairo_scale(target, SCALE, SCALE);
    const StatusT status = readStatus();
    // The first painting loads the fonts.
    paintScreen(target, screen, status);
    const double time = millisecondsOf([&] { paintScreen(target, screen, status); });
    cairo_destroy(target);
    cairo_surface_destroy(surface);
    return time;
}

/** Presses the keys and takes the time from the measured one to the screen that it leads to. */
FigureT pressKeys(const std::string& memory, const WorkT& work)
{
    using ClockT = std::chrono::steady_clock;
    KeyScriptC before(work.before);
    KeyScriptC measured(work.measured);
    std::optional<ClockT::time_point> start;
    FigureT figure;
    UTL::ClockC::Hold();
    GUI::DesktopC::Instance()->OnScreen([](const GUI::ScreenT&) {});
    GUI::InputC::SetSource([&] {
        if (!GUI::InputC::IsAwaited())
            return false;
        if (UTL::CallQueueC::IsCallDue() || before.pressNext())
            return true;
        if (!start) {
            figure.processor = -processorTime(RUSAGE_SELF);
            start = ClockT::now();
        }
        if (measured.pressNext())
            return true;
        if (figure.milliseconds > 0)
            return false;
        figure.milliseconds = std::chrono::duration<double, std::milli>(ClockT::now() - *start).count();
        figure.processor += processorTime(RUSAGE_SELF);
        const GUI::ScreenT screen = GUI::DesktopC::Instance()->GetScreen();
        if (describe(screen).find(work.shows) == std::string::npos) {
            std::cerr << work.name << " has led to this screen:\n" << describe(screen);
            _exit(1);
        }
        rusage usage{};
        getrusage(RUSAGE_SELF, &usage);
        figure.megabytes = static_cast<double>(usage.ru_maxrss) / 1024;
        figure.painting = timeOfPainting(screen);
        GUI::SubSystemC::EndLoop();
        return false;
    });
    HostC(SIM::EDITION_GNSS, memory).run();
    return figure;
}

/** Measures the work in a process of its own, whose memory nothing has touched before. */
FigureT measure(const std::string& memory, const WorkT& work)
{
    int ends[2];
    if (pipe(ends) != 0)
        std::exit(1);
    const pid_t child = fork();
    if (child == 0) {
        const FigureT figure = pressKeys(memory, work);
        _exit(write(ends[1], &figure, sizeof figure) == sizeof figure ? 0 : 1);
    }
    close(ends[1]);
    FigureT figure;
    const bool isRead = read(ends[0], &figure, sizeof figure) == sizeof figure;
    close(ends[0]);
    waitpid(child, nullptr, 0);
    if (!isRead)
        std::exit(1);
    return figure;
}

/** A display for the window: the one that is there, else one that nobody sees. */
class DisplayC {
public:
    DisplayC()
    {
        int ends[2];
        if (std::getenv("DISPLAY") || std::system("command -v Xvfb >/dev/null") != 0 || pipe(ends) != 0)
            return;
        m_iServer = fork();
        if (m_iServer == 0) {
            const std::string end = std::to_string(ends[1]);
            execlp("Xvfb", "Xvfb", "-displayfd", end.c_str(), "-screen", "0", "1600x1200x24", nullptr);
            _exit(1);
        }
        close(ends[1]);
        std::FILE* const answer = fdopen(ends[0], "r");
        int number = 0;
        if (std::fscanf(answer, "%d", &number) == 1)
            setenv("DISPLAY", (":" + std::to_string(number)).c_str(), 1);
        std::fclose(answer);
    }
    DisplayC(const DisplayC&) = delete;
    DisplayC& operator=(const DisplayC&) = delete;
    ~DisplayC()
    {
        if (m_iServer <= 0)
            return;
        kill(m_iServer, SIGTERM);
        waitpid(m_iServer, nullptr, 0);
        unsetenv("DISPLAY");
    }

private:
    pid_t m_iServer = 0;
};

/** What the window costs while nobody touches it. */
struct IdleT {
    double seconds = 0;
    double wakes = 0;
};

IdleT idleOf(pid_t process)
{
    IdleT idle;
    std::string word;
    for (const auto& thread : fs::directory_iterator("/proc/" + std::to_string(process) + "/task")) {
        std::ifstream times(thread.path() / "schedstat");
        double nanoseconds = 0;
        times >> nanoseconds;
        idle.seconds += nanoseconds / 1e9;
        std::ifstream status(thread.path() / "status");
        while (status >> word)
            if (word == "voluntary_ctxt_switches:" && status >> word)
                idle.wakes += std::stod(word);
    }
    return idle;
}

class FieldBenchC {
public:
    FieldBenchC(long points, std::string program) : m_lPoints(points), m_sProgram(std::move(program))
    {
        fs::create_directories(memory() + "/Card/Data");
        writePoints();
        measure(memory(), MAKE_SYSTEM);
    }

    void run(const std::string& only)
    {
        const auto isWanted = [&](const std::string& name) { return name.find(only) != std::string::npos; };
        print(std::to_string(m_lPoints) + " points",
              {"ms", "computing", "ogr2ogr", "computing", "ratio", "MB", "at most"});
        isWanted(IMPORT.name) ? compare(IMPORT) : prepareJob();
        // All other work is done in the job that the last import has made.
        fs::remove_all(memory());
        fs::rename(copy(), memory());
        measure(memory(), MAKE_TARGET);
        for (const WorkT& work : IN_THE_JOB)
            if (isWanted(work.name))
                compare(work);
        if (isWanted("idle window"))
            measureIdle();
    }

private:
    std::string memory() const { return m_oFolder.path() + "/memory"; }
    std::string copy() const { return m_oFolder.path() + "/copy"; }

    /** Writes the points: a square around the place where the receiver stands, 5 m from each point to the
     * next. */
    void writePoints() const
    {
        constexpr double EAST = 428333, NORTH = 5539110, STEP = 5;
        const long side = std::lround(std::ceil(std::sqrt(m_lPoints)));
        std::ofstream text(memory() + "/Card/Data/POINTS.txt");
        std::ofstream table(m_oFolder.path() + "/points.csv");
        table << "id,east,north,height\n";
        for (long i = 0; i < m_lPoints; ++i) {
            char line[100];
            std::snprintf(line, sizeof line, "P%ld,%.3f,%.3f,%.3f\n", i,
                          EAST + STEP * static_cast<double>(i % side - side / 2),
                          NORTH + STEP * static_cast<double>(i / side - side / 2),
                          100 + static_cast<double>(i % 997) / 50);
            text << line;
            table << line;
        }
    }

    /** Prints the medians of three runs. The instrument and ogr2ogr run in turn, so that both have the same
     * machine. Work that takes long is measured once. */
    void compare(const WorkT& work)
    {
        constexpr size_t RUNS = 3;
        constexpr double LONG = 20000;
        std::vector<double> times, computing, peerTimes, peerComputing, paintings, sizes;
        do {
            fs::remove_all(copy());
            fs::copy(memory(), copy(), fs::copy_options::recursive);
            sync();
            const FigureT figure = measure(copy(), work);
            times.push_back(figure.milliseconds);
            computing.push_back(figure.processor);
            paintings.push_back(figure.painting);
            sizes.push_back(figure.megabytes);
            if (work.peer && m_bHasPeer) {
                const double before = processorTime(RUSAGE_CHILDREN);
                peerTimes.push_back(timeOfPeer(work));
                peerComputing.push_back(processorTime(RUSAGE_CHILDREN) - before);
            }
        } while (times.size() < RUNS && times.front() < LONG);
        const double time = median(times);
        std::vector<std::string> row = {text(time, 1), text(median(computing), 1), "", "", ""};
        if (!peerTimes.empty()) {
            const double peer = median(peerTimes);
            row = {row[0], row[1], text(peer, 1), text(median(peerComputing), 1), text(time / peer, 2)};
        }
        row.insert(row.end(), {text(median(sizes), 0), work.most});
        print(work.name, row);
        if (&work == &IN_THE_JOB[std::size(IN_THE_JOB) - 1])
            print("painting it once", {text(median(paintings), 1), "", "", "", "", "", "10 ms"});
    }

    /** Makes the job that all other work needs, without measuring the import. */
    void prepareJob()
    {
        fs::copy(memory(), copy(), fs::copy_options::recursive);
        measure(copy(), IMPORT);
        if (m_bHasPeer)
            timeOfPeer(IMPORT);
    }

    double timeOfPeer(const WorkT& work) const
    {
        const std::string file = m_oFolder.path() + "/" + work.peerFile;
        fs::remove(file);
        const std::string command =
            "cd " + m_oFolder.path() + " && ogr2ogr " + work.peerFile + " " + work.peer;
        return millisecondsOf([&] {
            if (std::system(command.c_str()) != 0)
                std::exit(1);
        });
    }

    void measureIdle() const
    {
        // Seconds. In a minute the clock of the status bar is painted once.
        constexpr int START = 5, TIME = 60;
        const DisplayC display;
        if (!std::getenv("DISPLAY")) {
            print("idle window", {"needs a display, or the package xvfb"});
            return;
        }
        const pid_t window = fork();
        if (window == 0) {
            execl(m_sProgram.c_str(), "instrument", "--data", memory().c_str(), nullptr);
            _exit(1);
        }
        std::this_thread::sleep_for(std::chrono::seconds(START));
        const IdleT before = idleOf(window);
        std::this_thread::sleep_for(std::chrono::seconds(TIME));
        const IdleT after = idleOf(window);
        kill(window, SIGTERM);
        waitpid(window, nullptr, 0);
        print("idle window, part of a core",
              {text((after.seconds - before.seconds) / TIME * 100, 2) + " %", "", "", "", "", "", "0.2 %"});
        print("idle window, wake-ups a second",
              {text((after.wakes - before.wakes) / TIME, 1), "", "", "", "", "", "15"});
    }

    static double median(std::vector<double>& values)
    {
        std::ranges::sort(values);
        return values[values.size() / 2];
    }

    static std::string text(double value, int decimals)
    {
        char text[40];
        std::snprintf(text, sizeof text, "%.*f", decimals, value);
        return text;
    }

    static void print(const std::string& name, const std::vector<std::string>& columns)
    {
        std::printf("%-34s", name.c_str());
        for (const std::string& column : columns)
            std::printf(" %9s", column.c_str());
        std::printf("\n");
        std::fflush(stdout);
    }

    long m_lPoints;
    std::string m_sProgram;
    bool m_bHasPeer = std::system("command -v ogr2ogr >/dev/null") == 0;
    DataFolderC m_oFolder{""};
};

}  // namespace

/** --points N makes a job of N points; --only TEXT measures what has the text in its name. */
int main(int count, char** arguments)
{
    long points = 100000;
    std::string only;
    bool isUnderstood = count % 2 == 1;
    for (int i = 1; i + 1 < count; i += 2) {
        const std::string option = arguments[i];
        if (option == "--points")
            points = std::atol(arguments[i + 1]);
        else if (option == "--only")
            only = arguments[i + 1];
        else
            isUnderstood = false;
    }
    if (points <= 0 || !isUnderstood) {
        std::cerr << "usage: ./bench field [--points N] [--only TEXT]\n";
        return 2;
    }
    FieldBenchC(points, (fs::path(arguments[0]).parent_path() / "instrument").string()).run(only);
}
