// DaysDriver INSTRUMENT FOLDER TIME: the instrument without a window, switched on at that time (UTC, in
// seconds since 1970). Reads lines of keys as --keys has them, and answers each with the screen, the place of
// the receiver and the mark END.
//
// Besides the keys:  at:LATITUDE,LONGITUDE,HEIGHT (the antenna, in radians)  aim:NORTH,EAST,HEIGHT,POLE
//                    station:NORTH,EAST,HEIGHT,INSTRUMENT  lose (the reflector)  env:NAME=VALUE (for a
//                    program) clear (empties the line in focus, so that digits are no quick code)
//                    hands (from now on keys count as in the window: not when they are quicker than eyes)
#include <signal.h>
#include <sys/prctl.h>

#include <cstdio>
#include <cstdlib>
#include <deque>
#include <iostream>
#include <sstream>

#include "DataFolder.h"
#include "GUI_Input.h"
#include "GUI_Reading.h"
#include "GUI_SubSystem.h"
#include "Host.h"
#include "KeyScript.h"
#include "Options.h"
#include "SIM_Power.h"
#include "SIM_Receiver.h"
#include "SIM_TotalStation.h"
#include "ScreenText.h"
#include "UTL_Clock.h"

constexpr char END[] = "\x04";
static const std::string CLEAR = "type:" + std::string(24, '\b');

static void answer()
{
    const SIM::PlaceT& place = SIM::InstrumentC::Instance().receiver().place();
    char text[100];
    std::snprintf(text, sizeof text, "%.12f %.12f %.4f\n", place.latitude, place.longitude, place.height);
    std::cout << describe(GUI::DesktopC::Instance()->GetScreen()) << text << END << std::endl;
}

/** Does what the word says, if it is one of those above; false when it is a key. */
static bool happens(const std::string& word)
{
    auto& receiver = SIM::InstrumentC::Instance().receiver();
    auto& station = SIM::InstrumentC::Instance().totalStation();
    double a = 0, b = 0, c = 0, d = 0;
    if (std::sscanf(word.c_str(), "at:%lf,%lf,%lf", &a, &b, &c) == 3)
        receiver.moveTo({a, b, c});
    else if (std::sscanf(word.c_str(), "aim:%lf,%lf,%lf,%lf", &a, &b, &c, &d) == 4)
        station.aim({a, b, c}, d);
    else if (std::sscanf(word.c_str(), "station:%lf,%lf,%lf,%lf", &a, &b, &c, &d) == 4)
        station.moveTo({a, b, c}, d);
    else if (word == "lose")
        station.loseTarget();
    else if (word == "hands") {
        GUI::DesktopC::Instance()->OnScreen([](const GUI::ScreenT&) {});
        GUI::SetRead(true);
    } else if (const size_t sign = word.find('='); word.starts_with("env:") && sign != std::string::npos)
        setenv(word.substr(4, sign - 4).c_str(), word.substr(sign + 1).c_str(), 1);
    else
        return false;
    return true;
}

int main(int count, char** arguments)
{
    prctl(PR_SET_PDEATHSIG, SIGKILL);  // never left over
    if (count != 4) {
        std::cerr << "usage: DaysDriver INSTRUMENT FOLDER TIME\n";
        return 2;
    }
    const char* const options[] = {"DaysDriver", "--instrument", arguments[1], "--keys", ""};
    const auto edition = readOptions(5, options).edition;
    const DataFolderC folder(arguments[2]);
    // The keys of all lines are kept: a message box opens a loop within those that led to it.
    std::deque<KeyScriptC> scripts;
    UTL::ClockC::Hold();
    UTL::CallQueueC::SetSleeper({[](long long) {}, [] {}});  // only keys move the time on
    UTL::ClockC::Set(std::atoll(arguments[3]) * 1000);
    GUI::InputC::SetSource([&] {
        if (!GUI::InputC::IsAwaited())
            return false;
        if (UTL::CallQueueC::IsCallDue())
            return true;
        if (!scripts.empty() && scripts.back().pressNext()) {
            if (SIM::InstrumentC::Instance().power().isCut()) {
                answer();
                std::_Exit(0);
            }
            return false;  // between two keys the instrument rests
        }
        answer();
        std::string line, word, keys;
        if (!std::getline(std::cin, line)) {
            GUI::SubSystemC::EndLoop();
            return false;
        }
        for (std::istringstream words(line); words >> word;)
            if (!happens(word))
                keys += (word == "clear" ? CLEAR : word) + " ";
        scripts.emplace_back(keys);
        return true;
    });
    HostC(edition, folder.path()).run();
    GUI::InputC::SetSource(nullptr);
}
