#pragma once
#include "engine/base/global.h"
#include "engine/base/handlers.h"
#include <exception>
#include <string>

namespace engine {

// How the program was started.
struct StartOptions {
    // no window: frames of 1/60 s on clocks that only they move
    bool Headless = false;
    // ends after so many; with neither a window nor a limit frames keep real time
    int Frames = -1;
    std::string Scene = "Start";
    // 0: the device's
    int ScreenWidth = 0, ScreenHeight = 0;
    // a file with a script of input, in place of the device's: see InputState::Play
    std::string Input;
    // a PNG of the last frame: of 60, or of a longer input script, unless a number is given. Such a run is always the
    // same
    std::string Screenshot;

    // false, after saying how it is used: an argument makes no sense
    bool Read(int count, char** arguments);
};

// The life of the program, and what the system reports about it. Each report reaches every component, then the
// listeners.
// The platform calls these in the order in which things happen; a test may call them at any moment.
class Application {
public:
    // frames until a quit; answers the exit code
    int Run(const StartOptions& options);

    // no frames meanwhile
    bool Paused() const { return _paused; }
    void SetPaused(bool paused);
    bool Focused() const { return _focused; }
    void SetFocused(bool focused);
    void ReportLowMemory();
    // that nobody caught; the program ends after it
    void ReportFailure(std::exception_ptr failure);
    // the present frame is the last; then come the quit notices, then all objects go
    void Quit(int exitCode = 0);

    Handlers<bool> PauseChanged, FocusChanged;
    Handlers<> LowMemory, Quitting;
    Handlers<std::exception_ptr> Failed;

private:
    bool _paused = false, _focused = true, _quit = false;
    int _exitCode = 0;
    std::exception_ptr _failure;
};
inline constinit Global<Application> App;
}
