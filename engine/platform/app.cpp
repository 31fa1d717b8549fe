#include "engine/platform/app.h"
#include "engine/base/clock.h"
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "engine/base/work.h"
#include "engine/input/input.h"
#include "engine/platform/device.h"
#include "engine/platform/files.h"
#include "engine/platform/window.h"
#include "engine/render/screen.h"
#include "engine/scene/component.h"
#include "engine/scene/frame.h"
#include "engine/scene/resources.h"

#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <ctime>

namespace engine {

namespace {
// of runs that are the same every time
constexpr double FrameLength = 1. / 60;

volatile std::sig_atomic_t endSignal = 0;

// The first SIGINT or SIGTERM is a quit. A second one ends the process at once, in case it hangs.
void CatchSignals() {
    struct sigaction action {};
    action.sa_handler = [](int signal) { endSignal = signal; };
    action.sa_flags = int(SA_RESETHAND);
    sigaction(SIGINT, &action, nullptr);
    sigaction(SIGTERM, &action, nullptr);
}

[[noreturn]] void EndByFailure() {
    static std::atomic<bool> ending = false;
    if (!ending.exchange(true)) {
        Log->Exception("The program ends by a failure that nobody caught");
        auto failure = std::current_exception();
        App->ReportFailure(failure ? failure : std::make_exception_ptr(std::runtime_error("terminated")));
    }
    std::abort();
}

double Now() {
    timespec now;
    clock_gettime(CLOCK_MONOTONIC, &now);
    return double(now.tv_sec) + double(now.tv_nsec) * 1e-9;
}

// a signal cuts it short
void Sleep(double seconds) {
    timespec length{std::time_t(seconds), long((seconds - std::floor(seconds)) * 1e9)};
    if (seconds > 0) nanosleep(&length, nullptr);
}
}

static bool ReadCount(std::string_view text, int& count) {
    auto number = ToInteger(text);
    if (!number || *number < 0 || *number > INT32_MAX) return false;
    count = int(*number);
    return true;
}

// "2340x1080"
static bool ReadSize(std::string_view text, int& width, int& height) {
    std::size_t cross = text.find('x');
    return cross != text.npos && ReadCount(text.substr(0, cross), width) && ReadCount(text.substr(cross + 1), height) &&
           width > 0 && height > 0;
}

bool StartOptions::Read(int count, char** arguments) {
    for (int i = 1; i < count; i++) {
        std::string_view option = arguments[i];
        const char* value = i + 1 < count ? arguments[i + 1] : nullptr;
        if (option == "--headless") {
            Headless = true;
        } else if (value && option == "--frames" && ReadCount(value, Frames)) {
            i++;
        } else if (value && option == "--scene") {
            Scene = arguments[++i];
        } else if (value && option == "--screen" && ReadSize(value, ScreenWidth, ScreenHeight)) {
            i++;
        } else if (value && option == "--input") {
            Input = arguments[++i];
        } else if (value && option == "--screenshot") {
            Screenshot = arguments[++i];
        } else {
            std::fprintf(stderr,
                         "%s: what does '%s' mean?\n"
                         "usage: %s [--headless] [--frames N] [--scene NAME] [--screen WIDTHxHEIGHT] [--input FILE] "
                         "[--screenshot FILE]\n",
                         arguments[0], arguments[i], arguments[0]);
            return false;
        }
    }
    return true;
}

int Application::Run(const StartOptions& options) {
    if (!options.Input.empty()) {
        auto script = Files->Read(options.Input);
        if (!script) return Log->Error("There is no input script " + options.Input), 1;
        Input->Play(*script);
    }
    CatchSignals();
    std::set_terminate(EndByFailure);
    // needs no window, unless somebody wants to watch
    if (!options.Screenshot.empty()) setenv("SDL_VIDEODRIVER", "offscreen", 0);
    if (options.ScreenWidth) Device->ScreenWidth = options.ScreenWidth, Device->ScreenHeight = options.ScreenHeight;
    bool seen = !options.Headless && Window->Open("Game");
    // the picture shows what the script has led to
    bool playsOut = !options.Screenshot.empty() && options.Frames < 0;
    int left = playsOut ? 60 : options.Frames;
    bool stepped = !seen || !options.Screenshot.empty(), hurry = stepped && left >= 0;
    if (stepped) Time->SetStepped(true);

    double last = Now() - FrameLength, next = Now();
    while (left) {
        Window->ReadEvents();
        if (endSignal) endSignal = 0, Quit();
        if (_quit || ShuttingDown()) break;
        if (_paused) {
            seen ? Window->Await(100) : Sleep(0.01);
            // the pause belongs to no frame
            last = Now() - FrameLength;
            continue;
        }
        double now = Now();
        if (hurry) FinishWorkers();
        RunFrame(float(stepped ? FrameLength : now - last));
        last = now;
        if (left > 0 && !(left == 1 && playsOut && Input->Playing())) left--;
        // what a long frame has cost is not made up for
        next = std::max(next + (stepped ? FrameLength : 1. / Screen->FrameRate()), Now());
        if (!hurry) Sleep(next - Now());
    }

    if (!options.Screenshot.empty() && !SaveScreenshot(options.Screenshot)) {
        Log->Error("There is no picture to write to " + options.Screenshot);
        Quit(1);
    }

    ShutDown([] {
        TellComponents([](Component& component) { component.OnQuit(); }, "OnQuit");
        App->Quitting.Invoke();
    });
    Window->Close();
    return _exitCode;
}

void Application::SetPaused(bool paused) {
    if (std::exchange(_paused, paused) == paused) return;
    TellComponents(
        paused ? [](Component& component) { component.OnPaused(true); }
               : [](Component& component) { component.OnPaused(false); },
        "OnPaused");
    PauseChanged.Invoke(paused);
}

void Application::SetFocused(bool focused) {
    if (std::exchange(_focused, focused) == focused) return;
    TellComponents(
        focused ? [](Component& component) { component.OnFocus(true); }
                : [](Component& component) { component.OnFocus(false); },
        "OnFocus");
    FocusChanged.Invoke(focused);
}

void Application::ReportLowMemory() {
    TellComponents([](Component& component) { component.OnLowMemory(); }, "OnLowMemory");
    LowMemory.Invoke();
    // with what the others have just let go
    Resources->ReleaseUnused();
}

void Application::ReportFailure(std::exception_ptr failure) {
    _failure = failure;
    TellComponents([](Component& component) { component.OnFailure(App->_failure); }, "OnFailure");
    Failed.Invoke(failure);
}

void Application::Quit(int exitCode) {
    if (!std::exchange(_quit, true)) _exitCode = exitCode;
}
}
