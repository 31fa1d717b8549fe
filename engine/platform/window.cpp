#include "engine/platform/window.h"
#include "engine/base/log.h"
#include "engine/platform/app.h"
#include "engine/platform/device.h"
#include "engine/platform/one_game.h"
#include "engine/platform/services.h"
#include "engine/render/chip/graphics.h"

#include <SDL.h>

namespace engine {

namespace {
// Tells the app what the window system reports.
void Report(const SDL_Event& event) {
    switch (event.type) {
    case SDL_QUIT: return App->Close();
    case SDL_APP_TERMINATING: return App->Quit();
    case SDL_APP_LOWMEMORY: return App->ReportLowMemory();
    case SDL_APP_WILLENTERBACKGROUND: return App->SetPaused(true);
    case SDL_APP_DIDENTERFOREGROUND: return App->SetPaused(false);
    case SDL_WINDOWEVENT: break;
    default: return;
    }
    switch (event.window.event) {
    case SDL_WINDOWEVENT_MINIMIZED: return App->SetPaused(true);
    case SDL_WINDOWEVENT_RESTORED:
    case SDL_WINDOWEVENT_MAXIMIZED: return App->SetPaused(false);
    case SDL_WINDOWEVENT_FOCUS_GAINED: return App->SetFocused(true);
    case SDL_WINDOWEVENT_FOCUS_LOST: return App->SetFocused(false);
    case SDL_WINDOWEVENT_SIZE_CHANGED:
        Device->ScreenWidth = event.window.data1;
        Device->ScreenHeight = event.window.data2;
        return;
    }
}
}

bool GameWindow::Open(const char* title) {
    if (_window) return true;
    // The app looks after signals itself.
    SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");
    if (SDL_InitSubSystem(SDL_INIT_VIDEO)) {
        Log->Warning(std::string("There is no display: ") + SDL_GetError());
        return false;
    }
    if (std::string_view(SDL_GetCurrentVideoDriver()) == "offscreen" && !SDL_getenv("SDL_VIDEODRIVER"))
        Log->Warning("There is no display: the game runs unseen");
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
    SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 24);
    SDL_GL_SetAttribute(SDL_GL_STENCIL_SIZE, 8);
    // Where nothing can be drawn, the game runs all the same.
    for (Uint32 drawing : {SDL_WINDOW_OPENGL, SDL_WINDOW_SHOWN})
        if (!_window)
            _window = SDL_CreateWindow(title, SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, Device->ScreenWidth,
                                       Device->ScreenHeight, SDL_WINDOW_RESIZABLE | drawing);
    if (!_window) {
        Log->Warning(std::string("The window does not open: ") + SDL_GetError());
        SDL_QuitSubSystem(SDL_INIT_VIDEO);
        return false;
    }
    // Nobody sits before a window that isn't shown.
    std::string_view driver = SDL_GetCurrentVideoDriver();
    if (driver == "offscreen" || driver == "dummy") return true;
    Services->UseDesktop();
    // The window would stay black without a word.
    if (!TheGraphics->IsOpen()) SayWithoutWindow("Nothing can be drawn.", "The game needs a driver for OpenGL ES 3.");
    return true;
}

void GameWindow::Close() {
    if (!_window) return;
    if (TheGraphics.Made()) TheGraphics->Close();
    SDL_DestroyWindow(std::exchange(_window, nullptr));
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

void GameWindow::SetSize(int width, int height) {
    int oldWidth = 0, oldHeight = 0;
    if (_window) SDL_GetWindowSize(_window, &oldWidth, &oldHeight);
    if (_window && (width != oldWidth || height != oldHeight)) SDL_SetWindowSize(_window, width, height);
}

void GameWindow::ShowCursor(bool shown) {
    if (_window) SDL_ShowCursor(shown ? SDL_ENABLE : SDL_DISABLE);
}

void GameWindow::ReadEvents() {
    for (SDL_Event event; _window && SDL_PollEvent(&event);) {
        Report(event);
        Events.Invoke(event);
    }
}

void GameWindow::Await(int milliseconds) {
    if (_window) SDL_WaitEventTimeout(nullptr, milliseconds);
}
}
