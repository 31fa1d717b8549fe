#pragma once
#include "engine/base/global.h"
#include "engine/base/handlers.h"

struct SDL_Window;
union SDL_Event;

namespace engine {

// The game's one window. It turns what the window system reports into notices of the app, and hands every event on to
// whoever reads input.
class GameWindow {
public:
    GameWindow() = default;
    GameWindow(const GameWindow&) = delete;
    ~GameWindow() { Close(); }

    // Opens a window as large as the device's screen, or as suits the desktop. Without a display it answers false and logs
    // a line.
    bool Open(const char* title, bool suitsDesktop = false);

    void Close();
    void SetSize(int width, int height);

    // Whether the mouse is seen over the window.
    void ShowCursor(bool shown);
    bool IsOpen() const { return _window; }
    SDL_Window* Handle() const { return _window; }

    // Reads all events that came since the last call, in order.
    void ReadEvents();

    // Waits for an event, or until the time is over.
    void Await(int milliseconds);

    Handlers<const SDL_Event&> Events;

private:
    SDL_Window* _window = nullptr;
};
inline constinit Global<GameWindow> Window;
}
