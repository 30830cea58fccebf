#include "Window.h"

#include <SDL.h>

#include <algorithm>
#include <cstdlib>
#include <iostream>
#include <map>

#include "Beeper.h"
#include "Front.h"
#include "GUI_Input.h"
#include "GUI_Reading.h"
#include "GUI_SubSystem.h"
#include "HeldKey.h"
#include "Host.h"
#include "KeyScript.h"
#include "Surroundings.h"
#include "UTL_Clock.h"

namespace {

constexpr double MARGIN = 10;
constexpr double SURROUNDINGS_X = MARGIN + FrontC::WIDTH + 16;
constexpr double SURROUNDINGS_Y = MARGIN + 16;
constexpr double WIDTH = SURROUNDINGS_X + SurroundingsC::WIDTH + 16;
constexpr double HEIGHT = MARGIN + FrontC::HEIGHT + MARGIN + 3;
constexpr ColourT TABLE = colour(0xE8ECEF);

/** The status bar follows the instrument twice a second. */
constexpr long long STATUS_PERIOD = 500;

struct DestroyT {
    void operator()(SDL_Window* window) const { SDL_DestroyWindow(window); }
    void operator()(SDL_Renderer* renderer) const { SDL_DestroyRenderer(renderer); }
    void operator()(SDL_Texture* texture) const { SDL_DestroyTexture(texture); }
};

/** How large a unit is at first: the window takes three quarters of the display. */
double firstScale()
{
    constexpr double SHARE = 0.75;
    SDL_Rect display{0, 0, 1280, 800};
    SDL_GetDisplayUsableBounds(0, &display);
    return SHARE * std::min(display.w / WIDTH, display.h / HEIGHT);
}

/** Where the units of the window lie on its pixels: as large as they fit, in the middle. */
struct ViewT {
    double scale, x, y;

    ViewT(int width, int height)
        : scale(std::min(width / WIDTH, height / HEIGHT)), x((width - WIDTH * scale) / 2),
          y((height - HEIGHT * scale) / 2)
    {
    }
};

/** Shows the instrument and its surroundings, and takes mouse, touch and keyboard to them. */
class WindowC {
public:
    WindowC(double scale, HostC& host)
        : m_oHost(host), m_oSurroundings([&host](SIM::EditionT edition) { host.change(edition); }),
          m_upWindow(SDL_CreateWindow("Surveying instrument", SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED,
                                      static_cast<int>(WIDTH * scale), static_cast<int>(HEIGHT * scale),
                                      SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI)),
          m_upRenderer(m_upWindow ? SDL_CreateRenderer(m_upWindow.get(), -1, 0) : nullptr)
    {
    }

    bool isOpen() const { return m_upRenderer != nullptr; }

    void show(const GUI::ScreenT& screen)
    {
        m_oScreen = screen;
        m_bDirty = true;
        // The hourglass must be seen while the handler that shows it is at work.
        if (screen.hourglass)
            repaint();
    }

    /** Cuts a wait, so that it ends when a held key is to act again: the computer has no event for that. */
    long long limitWait(long long milliseconds) const { return m_oHeld.limit(milliseconds); }

    /** Brings what the user did to the instrument; true when there was something. */
    bool poll()
    {
        bool any = false;
        // One key at a time: what it does must be on the screen before the next one counts. But a handler at
        // work has to see all that was pressed.
        bool pressed = false;
        for (SDL_Event event; !pressed && SDL_PollEvent(&event); any = true) {
            pressed =
                GUI::InputC::IsAwaited() && (event.type == SDL_MOUSEBUTTONDOWN || event.type == SDL_KEYDOWN);
            handle(event);
        }
        if (m_oHeld.poll())
            any = m_bDirty = true;
        if (UTL::ClockC::Ticks() >= m_llNextStatus) {
            m_llNextStatus = UTL::ClockC::Ticks() + STATUS_PERIOD;
            const StatusT status = readStatus();
            m_bDirty = m_bDirty || !(status == m_oStatus);
            m_oStatus = status;
        }
        if (m_bDirty)
            repaint();
        return any;
    }

private:
    void handle(const SDL_Event& event)
    {
        switch (event.type) {
        case SDL_QUIT:
            m_oHost.end();
            break;
        case SDL_MOUSEBUTTONDOWN:
            if (event.button.button == SDL_BUTTON_LEFT)
                press(unitsOf(event.button.x, event.button.y));
            break;
        case SDL_MOUSEBUTTONUP:
            release(unitsOf(event.button.x, event.button.y));
            break;
        case SDL_TEXTINPUT:
            if (!m_bRepeated)
                m_oHeld.type(StringC(event.text.text));
            break;
        case SDL_KEYDOWN:
        case SDL_KEYUP:
            m_bRepeated = event.key.repeat != 0;
            if (!m_bRepeated)
                pressKey(event.key.keysym, event.type == SDL_KEYDOWN);
            break;
        case SDL_WINDOWEVENT:
            break;
        default:
            return;
        }
        m_bDirty = true;
    }

    std::pair<double, double> unitsOf(int x, int y) const
    {
        int width = 0;
        int height = 0;
        SDL_GetWindowSize(m_upWindow.get(), &width, &height);
        const ViewT view(width, height);
        return {(x - view.x) / view.scale, (y - view.y) / view.scale};
    }

    void press(std::pair<double, double> at)
    {
        if (!m_oFront.press(at.first - MARGIN, at.second - MARGIN))
            m_oSurroundings.press(at.first - SURROUNDINGS_X, at.second - SURROUNDINGS_Y);
    }

    void release(std::pair<double, double> at)
    {
        m_oHeld.release();
        m_oFront.release(at.first - MARGIN, at.second - MARGIN);
    }

    /** To the next line of the page, or back. In the open list of a choice the arrows would mark another
     * entry: the marked one is taken first. */
    void pressTab(bool isBack)
    {
        if (std::ranges::any_of(m_oScreen.lines, [](const auto& line) { return !line.choices.empty(); }))
            m_oHeld.press(GUI::KEYCODE_ENTER);
        m_oHeld.press(isBack ? GUI::KEYCODE_UP : GUI::KEYCODE_DOWN);
    }

    void pressKey(const SDL_Keysym& key, bool down)
    {
        static const std::map<SDL_Keycode, wchar_t> s_codes{
            {SDLK_RETURN, GUI::KEYCODE_ENTER},   {SDLK_KP_ENTER, GUI::KEYCODE_ENTER},
            {SDLK_ESCAPE, GUI::KEYCODE_ESC},     {SDLK_BACKSPACE, GUI::KEYCODE_BACKSPACE},
            {SDLK_UP, GUI::KEYCODE_UP},          {SDLK_DOWN, GUI::KEYCODE_DOWN},
            {SDLK_LEFT, GUI::KEYCODE_LEFT},      {SDLK_RIGHT, GUI::KEYCODE_RIGHT},
            {SDLK_PAGEUP, GUI::KEYCODE_PAGE_UP}, {SDLK_PAGEDOWN, GUI::KEYCODE_PAGE_DOWN},
        };
        m_oHeld.release();
        if (key.sym == SDLK_LSHIFT || key.sym == SDLK_RSHIFT)
            m_oFront.holdShift(down);
        else if (!down)
            return;
        else if (key.sym >= SDLK_F1 && key.sym <= SDLK_F12)
            m_oFront.pressFunctionKey(static_cast<int>(key.sym - SDLK_F1) + 1);
        else if (key.sym == SDLK_HOME)
            GUI::InputC::FixKey(KEY_USER);
        else if (key.sym == SDLK_END)
            GUI::InputC::FixKey(KEY_PROG);
        else if (key.sym == SDLK_INSERT)
            GUI::InputC::Calculator();
        else if (key.sym == SDLK_TAB)
            pressTab(key.mod & KMOD_SHIFT);
        else if (const auto code = s_codes.find(key.sym); code != s_codes.end())
            m_oHeld.press(code->second);
    }

    void paint(cairo_t* target, const ViewT& view) const
    {
        cairo_set_source_rgb(target, TABLE.red, TABLE.green, TABLE.blue);
        cairo_paint(target);
        cairo_translate(target, view.x, view.y);
        cairo_scale(target, view.scale, view.scale);
        BrushC brush(target);
        cairo_translate(target, MARGIN, MARGIN);
        m_oFront.paint(brush, m_oScreen, m_oStatus);
        cairo_translate(target, SURROUNDINGS_X - MARGIN, SURROUNDINGS_Y - MARGIN);
        m_oSurroundings.paint(brush);
    }

    void repaint()
    {
        m_bDirty = false;
        int width = 0;
        int height = 0;
        SDL_GetRendererOutputSize(m_upRenderer.get(), &width, &height);
        if (width != m_iWidth || height != m_iHeight) {
            m_upTexture.reset(SDL_CreateTexture(m_upRenderer.get(), SDL_PIXELFORMAT_ARGB8888,
                                                SDL_TEXTUREACCESS_STREAMING, width, height));
            m_iWidth = width;
            m_iHeight = height;
        }
        void* pixels = nullptr;
        int pitch = 0;
        if (!m_upTexture || SDL_LockTexture(m_upTexture.get(), nullptr, &pixels, &pitch) != 0)
            return;
        cairo_surface_t* const surface = cairo_image_surface_create_for_data(
            static_cast<unsigned char*>(pixels), CAIRO_FORMAT_RGB24, width, height, pitch);
        cairo_t* const target = cairo_create(surface);
        paint(target, ViewT(width, height));
        cairo_destroy(target);
        cairo_surface_destroy(surface);
        SDL_UnlockTexture(m_upTexture.get());
        SDL_RenderCopy(m_upRenderer.get(), m_upTexture.get(), nullptr, nullptr);
        SDL_RenderPresent(m_upRenderer.get());
    }

    HostC& m_oHost;
    HeldKeyC m_oHeld;
    FrontC m_oFront{m_oHeld};
    /** The last key event was a repetition by the computer, which does not count: HeldKeyC repeats keys. */
    bool m_bRepeated = false;
    SurroundingsC m_oSurroundings;
    std::unique_ptr<SDL_Window, DestroyT> m_upWindow;
    std::unique_ptr<SDL_Renderer, DestroyT> m_upRenderer;
    std::unique_ptr<SDL_Texture, DestroyT> m_upTexture;
    int m_iWidth = 0;
    int m_iHeight = 0;
    GUI::ScreenT m_oScreen;
    StatusT m_oStatus;
    long long m_llNextStatus = 0;
    bool m_bDirty = true;
};

/** False without a display: SDL would then open a window that nobody sees. */
bool openDisplay()
{
    if (SDL_Init(SDL_INIT_VIDEO) != 0)
        return false;
    const std::string_view driver = SDL_GetCurrentVideoDriver();
    return (driver != "offscreen" && driver != "dummy") || std::getenv("SDL_VIDEODRIVER");
}

/** When the desktop ends, its library ends the program in the midst of its work. This object is destroyed
 * before all others then, and ends the process at once: nothing may be destroyed that the work still uses. */
struct SuddenEndT {
    bool isAtWork = false;

    ~SuddenEndT()
    {
        if (isAtWork)
            std::_Exit(EXIT_FAILURE);
    }
};
thread_local SuddenEndT t_end;

void runIn(WindowC& window, HostC& host)
{
    SDL_StartTextInput();
    UTL::CallQueueC::SetSleeper({[&window](long long milliseconds) {
                                     SDL_WaitEventTimeout(nullptr,
                                                          static_cast<int>(window.limitWait(milliseconds)));
                                 },
                                 [] {
                                     SDL_Event nothing{};
                                     nothing.type = SDL_USEREVENT;
                                     SDL_PushEvent(&nothing);
                                 }});
    GUI::InputC::SetSource([&window] { return window.poll(); });
    GUI::SetRead(true);
    GUI::DesktopC::Instance()->OnScreen([&window](const GUI::ScreenT& screen) { window.show(screen); });
    t_end.isAtWork = true;
    host.run();
    t_end.isAtWork = false;
    GUI::DesktopC::Instance()->OnScreen(nullptr);
    GUI::InputC::SetSource(nullptr);
    UTL::CallQueueC::SetSleeper({});
}

}  // namespace

int runWindow(const OptionsT& options)
{
    if (!openDisplay()) {
        std::cerr << "There is no display to open the window on. Without one use ./run --keys \"…\"; "
                     "./run --help tells more.\n";
        SDL_Quit();
        return 1;
    }
    bool opened = false;
    {
        HostC host(options.edition, options.data);
        WindowC window(firstScale(), host);
        opened = window.isOpen();
        if (opened) {
            const BeeperC beeper;
            runIn(window, host);
        } else
            std::cerr << "No window can be opened: " << SDL_GetError() << ".\n";
    }
    SDL_Quit();
    return opened ? 0 : 1;
}
