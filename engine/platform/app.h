#pragma once
#include "engine/base/global.h"
#include "engine/base/handlers.h"
#include <exception>
#include <string>
#include <vector>

namespace engine {

// How the program was started.
struct StartOptions {
    // Runs without a window, in frames of 1/60 s on clocks that only they move.
    bool Headless = false;

    // Ends after so many frames; -1 sets no limit. With neither a window nor a limit, frames keep real time.
    int Frames = -1;

    std::string Scene = "Start";

    // The size of the screen in pixels. With 0 it is the device's.
    int ScreenWidth = 0, ScreenHeight = 0;

    // A file with a script of input, which replaces the device's: see InputState::Play.
    std::string Input;

    // Integration tests to run, by name, and where their chance begins: see TestRun::Begin. The program ends after them.
    std::vector<std::string> Tests;
    std::string Seed;

    // Where to write a PNG of the last frame. Unless Frames is given, that is the 60th, or the end of a longer input
    // script. Such a run is always the same.
    std::string Screenshot;

    // Reads the program's arguments. For --help or a mistake it says how the program is used, and answers false.
    bool Read(int count, char** arguments);
};

// The life of the program, and what the system reports about it. Each report reaches every component, then the
// listeners. The platform calls these in the order in which things happen; a test may call them at any moment.
class Application {
public:
    // Runs frames until a quit and answers the exit code.
    int Run(const StartOptions& options);

    // While the app is paused, there are no frames.
    bool Paused() const { return _paused; }
    void SetPaused(bool paused);

    bool Focused() const { return _focused; }
    void SetFocused(bool focused);
    void ReportLowMemory();

    // Reports an exception that nobody caught. The program ends after it.
    void ReportFailure(std::exception_ptr failure);

    // Somebody closes the window. That is a quit, unless a listener of Closing keeps it open.
    void Close();

    // Makes the present frame the last. Then come the quit notices, and then all objects go.
    void Quit(int exitCode = 0);

    Handlers<bool> PauseChanged, FocusChanged;
    Handlers<> LowMemory, Quitting;

    // Whoever has work that isn't saved sets the flag and asks. When all is settled, that one calls Close again.
    Handlers<bool&> Closing;

    // The moment to write to the device: everybody else has heard of a pause or of lost focus, or the last hook of the end
    // has run. By then all components are gone, so whoever listens names a longer-lived owner.
    Handlers<> Saving;

    Handlers<std::exception_ptr> Failed;

private:
    bool _paused = false;
    bool _focused = true;
    bool _quit = false;
    int _exitCode = 0;
    std::exception_ptr _failure;
};
inline constinit Global<Application> App;
}
