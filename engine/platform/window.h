#pragma once
#include "engine/base/global.h"
#include "engine/base/handlers.h"

struct SDL_Window;
union SDL_Event;

namespace engine {

// The game's one window. It turns what the window system reports into notices of the app, and hands every event on to whoever reads input.
class GameWindow {
public:
    GameWindow() = default;
    GameWindow(const GameWindow&) = delete;
    ~GameWindow() { Close(); }
    bool Open(const char* title); // as large as the device's screen; false, with a line in the log: there is no display
    void Close();
    void SetSize(int width, int height);
    bool IsOpen() const { return _window; }
    SDL_Window* Handle() const { return _window; }

    void ReadEvents();            // all that came since the last call, in order
    void Await(int milliseconds); // an event, or that the time is over

    Handlers<const SDL_Event&> Events;

private:
    SDL_Window* _window = nullptr;
};
inline constinit Global<GameWindow> Window;
}
