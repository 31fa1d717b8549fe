/*
 * Opens and closes the SDL window and passes its events on. Open settles the size in Device,
 * creates the window from it and, where somebody can see it, adds the icon and the desktop's
 * services. From then on ReadEvents drains SDL's queue: Report turns each event into a call on App
 * or a new size in Device, and then the handlers in Events get the same event. The other methods
 * do nothing without a window, so the game can call them when it runs without one.
 */
#include "engine/platform/window.h"
#include "engine/base/log.h"
#include "engine/platform/app.h"
#include "engine/platform/device.h"
#include "engine/platform/one_game.h"
#include "engine/platform/services.h"
#include "engine/render/chip/graphics.h"
#include "engine/render/picture.h"
#include "engine/render/texture.h"
#include "engine/scene/resources.h"

#include <SDL.h>

namespace engine {

namespace {
// Tells the app what the window system reports.
void Report(const SDL_Event& event) {
    switch (event.type) {
    // The window system ends. Nobody would see a question.
    case SDL_QUIT: return App->Quit();
    case SDL_APP_TERMINATING: return App->Quit();
    case SDL_APP_LOWMEMORY: return App->ReportLowMemory();
    case SDL_APP_WILLENTERBACKGROUND: return App->SetPaused(true);
    case SDL_APP_DIDENTERFOREGROUND: return App->SetPaused(false);
    case SDL_WINDOWEVENT: break;
    default: return;
    }
    // Only window events get this far. For other types, event.window would read a part of the
    // union that isn't set.
    switch (event.window.event) {
    case SDL_WINDOWEVENT_CLOSE: return App->Close();
    case SDL_WINDOWEVENT_MINIMIZED: return App->SetPaused(true);
    case SDL_WINDOWEVENT_RESTORED:
    case SDL_WINDOWEVENT_MAXIMIZED: return App->SetPaused(false);
    case SDL_WINDOWEVENT_FOCUS_GAINED: return App->SetFocused(true);
    case SDL_WINDOWEVENT_FOCUS_LOST: return App->SetFocused(false);
    case SDL_WINDOWEVENT_SIZE_CHANGED:
        // SetSize leaves Device alone and relies on this event, which SDL sends whether the player
        // or the program changed the size.
        Device->ScreenWidth = event.window.data1;
        Device->ScreenHeight = event.window.data2;
        return;
    }
}

// Two thirds of a large screen, and no more than fits on a small one beside panels and the window's frame. Tells where.
SDL_Point SuitDesktop() {
    SDL_Rect room;
    // Without known bounds Device keeps its size, and SDL is asked to centre the window.
    if (SDL_GetDisplayUsableBounds(0, &room)) return {SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED};
    float fitting = std::min(float(room.w) / float(Device->ScreenWidth), float(room.h) / float(Device->ScreenHeight));
    // The size stays as it is if it lies between two thirds and nine tenths of what fits. For 800
    // by 600 in a room of 2400 by 1800, 3 times the size fits, so the scale becomes 2 and the
    // window 1600 by 1200. In a room of 800 by 600 the scale is 0.9.
    float scale = std::clamp(1.f, fitting * 2 / 3, fitting * 0.9f);
    Device->ScreenWidth = int(float(Device->ScreenWidth) * scale);
    Device->ScreenHeight = int(float(Device->ScreenHeight) * scale);
    return {room.x + (room.w - Device->ScreenWidth) / 2, room.y + (room.h - Device->ScreenHeight) / 2};
}

// In the window's frame and in lists of windows.
void ShowIcon(SDL_Window* window) {
    auto picture = Resources->Load<Picture>(Device->AppIcon);
    auto texture = picture ? picture->InTexture() : nullptr;
    if (!texture) return;
    // The surface borrows these pixels and doesn't copy them, so they have to live until it is
    // freed. The window keeps an icon of its own.
    auto pixels = texture->ReadPixels();
    int width = texture->Width(), height = texture->Height();
    auto* surface =
        SDL_CreateRGBSurfaceWithFormatFrom(pixels.data(), width, height, 32, width * 4, SDL_PIXELFORMAT_RGBA32);
    if (surface) SDL_SetWindowIcon(window, surface);
    SDL_FreeSurface(surface);
}
}

bool GameWindow::Open(const char* title, bool suitsDesktop) {
    if (_window) return true;
    // The app looks after signals itself.
    SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");
    // Otherwise SDL would send SDL_QUIT after the window's close event, and App->Quit would end
    // the game although App->Close was to decide.
    SDL_SetHint(SDL_HINT_QUIT_ON_LAST_WINDOW_CLOSE, "0");
    if (SDL_InitSubSystem(SDL_INIT_VIDEO)) {
        Log->Warning(std::string("There is no display: ") + SDL_GetError());
        return false;
    }
    std::string_view driver = SDL_GetCurrentVideoDriver();
    bool isUnseen = driver == "offscreen" || driver == "dummy";
    // Whoever sets the variable has chosen the driver and needs no warning.
    if (driver == "offscreen" && !SDL_getenv("SDL_VIDEODRIVER"))
        Log->Warning("There is no display: the game runs unseen");
    SDL_Point place{SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED};
    if (suitsDesktop && !isUnseen) place = SuitDesktop();
    // SDL reads these when it creates the window, so they must be set before. If no window with
    // OpenGL comes about, the second round asks for a plain one.
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
    SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 24);
    SDL_GL_SetAttribute(SDL_GL_STENCIL_SIZE, 8);
    // Where nothing can be drawn, the game runs all the same.
    for (Uint32 drawing : {SDL_WINDOW_OPENGL, SDL_WINDOW_SHOWN})
        if (!_window)
            _window = SDL_CreateWindow(title, place.x, place.y, Device->ScreenWidth, Device->ScreenHeight,
                                       SDL_WINDOW_RESIZABLE | drawing);
    if (!_window) {
        Log->Warning(std::string("The window does not open: ") + SDL_GetError());
        // Balances SDL_InitSubSystem, since Close returns at once when there is no window.
        SDL_QuitSubSystem(SDL_INIT_VIDEO);
        return false;
    }
    // Nobody sits before a window that isn't shown.
    if (isUnseen) return true;
    ShowIcon(_window);
    Services->UseDesktop();
    // The window would stay black without a word.
    if (!TheGraphics->IsOpen()) SayWithoutWindow("Nothing can be drawn.", "The game needs a driver for OpenGL ES 3.");
    return true;
}

void GameWindow::Close() {
    if (!_window) return;
    // The graphics draw into this window, so they close while it still exists.
    if (TheGraphics.Made()) TheGraphics->Close();
    SDL_DestroyWindow(std::exchange(_window, nullptr));
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

void GameWindow::SetSize(int width, int height) {
    int oldWidth = 0, oldHeight = 0;
    if (_window) SDL_GetWindowSize(_window, &oldWidth, &oldHeight);
    // Asking for the size it already has would only trouble the window system.
    if (_window && (width != oldWidth || height != oldHeight)) SDL_SetWindowSize(_window, width, height);
}

void GameWindow::ShowCursor(bool shown) {
    if (_window) SDL_ShowCursor(shown ? SDL_ENABLE : SDL_DISABLE);
}

void GameWindow::ReadEvents() {
    // A handler may close the window, which also shuts down SDL's video. So the window is tested
    // before each poll, not just once.
    for (SDL_Event event; _window && SDL_PollEvent(&event);) {
        // Comes first, so that handlers already find the new size in Device.
        Report(event);
        Events.Invoke(event);
    }
}

void GameWindow::Await(int milliseconds) {
    // With null, SDL leaves the event in the queue, where ReadEvents finds it. Without a window
    // this returns at once, so it gives a loop no pause.
    if (_window) SDL_WaitEventTimeout(nullptr, milliseconds);
}
}
