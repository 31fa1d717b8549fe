// The program from its options to its end.
#include "engine/base/clock.h"
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "engine/base/work.h"
#include "engine/input/input.h"
#include "engine/platform/app.h"
#include "engine/platform/device.h"
#include "engine/platform/files.h"
#include "engine/platform/window.h"
#include "engine/render/photo.h"
#include "engine/render/screen.h"
#include "engine/scene/component.h"
#include "engine/scene/frame.h"
#include "engine/scene/resources.h"
#include "engine/testing/test_run.h"

#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <ctime>

namespace engine {

namespace {
// The length of a frame in runs that are the same every time.
constexpr double FrameLength = 1. / 60;

volatile std::sig_atomic_t endSignal = 0;

// The first SIGINT or SIGTERM is a quit. A second one ends the process at once, in case it hangs. A closed terminal may
// tell so more than once, and what runs under nohup outlives it.
void CatchSignals() {
    struct sigaction action {};
    action.sa_handler = [](int signal) { endSignal = signal; };
    action.sa_flags = int(SA_RESETHAND);
    sigaction(SIGINT, &action, nullptr);
    sigaction(SIGTERM, &action, nullptr);
    action.sa_flags = 0;
    if (signal(SIGHUP, SIG_IGN) != SIG_IGN) sigaction(SIGHUP, &action, nullptr);
}

// Called for an exception that nobody caught. One that comes while this runs ends the program at once.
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

// A signal cuts it short.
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

// Reads a size such as "2340x1080".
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
            Scene = value;
            i++;
        } else if (value && option == "--screen" && ReadSize(value, ScreenWidth, ScreenHeight)) {
            i++;
        } else if (value && option == "--input") {
            Input = value;
            i++;
        } else if (value && option == "--test") {
            Tests.emplace_back(value);
            i++;
        } else if (value && option == "--seed") {
            Seed = value;
            i++;
        } else if (value && option == "--screenshot") {
            Screenshot = value;
            i++;
        } else {
            bool isAsked = option == "--help";
            if (!isAsked) std::fprintf(stderr, "%s: what does '%s' mean?\n", arguments[0], arguments[i]);
            std::fprintf(isAsked ? stdout : stderr,
                         "usage: %s [--headless] [--frames N] [--scene NAME] [--screen WIDTHxHEIGHT] [--input FILE] "
                         "[--screenshot FILE] [--test NAME|all]... [--seed N]\n",
                         arguments[0]);
            return false;
        }
    }
    return true;
}

static bool PlayScript(const std::string& file) {
    auto script = Files->Read(file);
    if (script)
        Input->Play(*script);
    else
        Log->Error("There is no input script " + file);
    return bool(script);
}

static void PrepareScreen(const StartOptions& options) {
    // A screenshot needs no window. Whoever wants to watch has set the variable.
    if (!options.Screenshot.empty()) setenv("SDL_VIDEODRIVER", "offscreen", 0);
    if (!options.ScreenWidth) return;
    Device->ScreenWidth = options.ScreenWidth;
    Device->ScreenHeight = options.ScreenHeight;
}

static void RestAWhile() {
    if (Window->IsOpen())
        Window->Await(100);
    else
        Sleep(0.01);
}

int Application::Run(const StartOptions& options) {
    if (!options.Input.empty() && !PlayScript(options.Input)) return 1;
    bool tests = !options.Tests.empty();
    if (tests && !Testing->Begin(options.Tests, options.Seed)) return 2;
    CatchSignals();
    std::set_terminate(EndByFailure);
    PrepareScreen(options);
    // Scripts and tests name places on the screen that they were written for.
    bool isPlayed = !options.ScreenWidth && options.Input.empty() && options.Screenshot.empty() && !tests;
    bool seen = !options.Headless && Window->Open(Device->AppName.c_str(), isPlayed);
    // The picture shows what the whole input script has led to.
    bool playsOut = !options.Screenshot.empty() && options.Frames < 0 && !tests;
    // How many frames are left. Below 0 there is no end.
    int left = playsOut ? 60 : options.Frames;
    if (tests) Testing->IsWatched = seen && options.Screenshot.empty();
    bool stepped = !seen || !options.Screenshot.empty() || tests;
    // Frames follow each other without a pause.
    bool hurry = stepped && (left >= 0 || (tests && (!seen || !options.Screenshot.empty())));
    if (stepped) Time->SetStepped(true);

    double last = Now() - FrameLength;
    double next = Now();
    while (left) {
        Window->ReadEvents();
        if (endSignal) {
            endSignal = 0;
            Quit();
        }
        if (_quit || ShuttingDown()) break;
        if (_paused) {
            RestAWhile();
            // The pause belongs to no frame.
            last = Now() - FrameLength;
            continue;
        }
        double now = Now();
        if (hurry) FinishWorkers();
        if (tests)
            Testing->RunFrames(float(FrameLength));
        else
            RunFrame(float(stepped ? FrameLength : now - last));
        last = now;
        bool mustGoOn = left == 1 && playsOut && Input->Playing();
        if (left > 0 && !mustGoOn) left--;
        // What a long frame has cost is not made up for.
        next = std::max(next + (stepped ? FrameLength : 1. / Screen->FrameRate()), Now());
        if (!hurry) Sleep(next - Now());
    }

    if (!options.Screenshot.empty() && !SaveScreenshot(options.Screenshot)) {
        Log->Error("There is no picture to write to " + options.Screenshot);
        Quit(1);
    }

    // Whoever asks for the exit code would take tests for passed that never ran.
    if (tests && !Testing->Done()) {
        Log->Error("The tests didn't run to their end");
        _exitCode = 1;
    }

    auto tell = [] {
        TellComponents([](Component& component) { component.OnQuit(); }, "OnQuit");
        App->Quitting.Invoke();
    };
    ShutDown(tell, [] { App->Saving.Invoke(); });
    Window->Close();
    return _exitCode;
}
}
