#pragma once
#include "engine/base/global.h"
#include "engine/base/handlers.h"
#include <exception>
#include <string>

namespace engine {

// How the program was started.
struct StartOptions {
    bool Headless = false; // no window: frames of 1/60 s on clocks that only they move
    int Frames = -1;       // ends after so many; with neither a window nor a limit frames keep real time
    std::string Scene = "Start";
    int ScreenWidth = 0, ScreenHeight = 0; // 0: the device's
    std::string Input;                     // a file with a script of input, in place of the device's: see InputState::Play
    std::string Screenshot; // a PNG of the last frame: of 60, or of a longer input script, unless a number is given. Such a run is always the same

    bool Read(int count, char** arguments); // false, after saying how it is used: an argument makes no sense
};

// The life of the program, and what the system reports about it. Each report reaches every component, then the listeners.
// The platform calls these in the order in which things happen; a test may call them at any moment.
class Application {
public:
    int Run(const StartOptions& options); // frames until a quit; answers the exit code

    bool Paused() const { return _paused; } // no frames meanwhile
    void SetPaused(bool paused);
    bool Focused() const { return _focused; }
    void SetFocused(bool focused);
    void ReportLowMemory();
    void ReportFailure(std::exception_ptr failure); // that nobody caught; the program ends after it
    void Quit(int exitCode = 0);                    // the present frame is the last; then come the quit notices, then all objects go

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
