/*
 * Turns what the window, a script or a test reports into one steady picture of the input for each
 * frame. Reports are only queued when they arrive. Step clears what belonged to the last frame,
 * adds the script's steps that are due, and takes reports in their order until one has to wait.
 * MustWait decides that from the changes already taken in this frame, so each report has to be
 * applied before the next is judged. Mouse and finger 0 are kept alike on mobile devices while a
 * report is applied.
 */
#include "engine/input/input.h"
#include "engine/base/clock.h"
#include "engine/base/text.h"
#include "engine/platform/device.h"
#include "engine/platform/window.h"
#include "engine/scene/frame.h"

#include <SDL.h>

namespace engine {

static const FrameStep sample(Phase::Input, 50, [] { Input->Step(); });

// ---- What the window reports

namespace {

// A character that no key of this keyboard has for itself, such as a bracket on German ones, belongs to the key that lies
// where Americans have it.
int CharacterOf(const SDL_Keysym& key) {
    std::string_view american = SDL_GetScancodeName(key.scancode);
    int character = american.size() == 1 ? std::tolower(american[0]) : 0;
    // On a German keyboard the key right of P yields a bracket, as no key has one for itself. The
    // key that Americans label Y stays a "z" there, because "y" has a key elsewhere.
    return character && SDL_GetScancodeFromKey(character) == SDL_SCANCODE_UNKNOWN ? character : key.sym;
}

int KeyOf(const SDL_Keysym& pressed) {
    SDL_Keycode code = CharacterOf(pressed);
    // SDL gives keys with a character that character's code, which is the game's code too. The
    // keys without one have far larger numbers and are translated below.
    if (code > 0 && code < 256) return code;
    if (code >= SDLK_F1 && code <= SDLK_F12) return Key::F1 + code - SDLK_F1;
    switch (code) {
    case SDLK_AC_BACK: return Key::Escape;
    case SDLK_KP_ENTER: return Key::Return;
    case SDLK_UP: return Key::Up;
    case SDLK_DOWN: return Key::Down;
    case SDLK_RIGHT: return Key::Right;
    case SDLK_LEFT: return Key::Left;
    case SDLK_HOME: return Key::Home;
    case SDLK_END: return Key::End;
    case SDLK_PAGEUP: return Key::PageUp;
    case SDLK_PAGEDOWN: return Key::PageDown;
    case SDLK_RSHIFT: return Key::RightShift;
    case SDLK_LSHIFT: return Key::LeftShift;
    case SDLK_RCTRL: return Key::RightControl;
    case SDLK_LCTRL: return Key::LeftControl;
    case SDLK_RALT: return Key::RightAlt;
    case SDLK_LALT: return Key::LeftAlt;
    case SDLK_LGUI:
    case SDLK_RGUI: return Key::System;
    default: return 0;
    }
}

int MouseButtonOf(std::uint8_t button) {
    switch (button) {
    case SDL_BUTTON_LEFT: return Key::Mouse0;
    case SDL_BUTTON_RIGHT: return Key::Mouse1;
    case SDL_BUTTON_MIDDLE: return Key::Mouse2;
    default: return 0;
    }
}

// The window counts rows from the top.
Vector2 PixelAt(int x, int y) { return {float(x), float(Device->ScreenHeight - 1 - y)}; }

// The system names fingers as it likes, the game counts them from 0.
struct Fingers {
    static constexpr SDL_FingerID None = -1;
    std::vector<SDL_FingerID> names;

    // Gives a new finger the first free number.
    int NumberOf(SDL_FingerID name) {
        auto place = std::ranges::find(names, name);
        if (place == names.end()) place = std::ranges::find(names, None);
        // The list grows only when no number is free. If fingers 0 and 1 are down and 0 is lifted,
        // the next new finger becomes 0 while the other remains 1.
        if (place == names.end()) place = names.insert(place, None);
        *place = name;
        return int(place - names.begin());
    }
};
constinit Global<Fingers> TheFingers;

void HearFinger(const SDL_TouchFingerEvent& finger, TouchPhase phase) {
    int number = TheFingers->NumberOf(finger.fingerId);
    // The number is free for the next finger from here on; this last report still carries it.
    if (phase == TouchPhase::Ended) TheFingers->names[std::size_t(number)] = Fingers::None;
    // SDL gives places as shares of the window from 0 to 1, counted from the top.
    Vector2 place{finger.x * float(Device->ScreenWidth), (1 - finger.y) * float(Device->ScreenHeight)};
    Input->ReportTouch(number, phase, place);
}

// Whoever writes may put in what was copied elsewhere. A whole file would keep a text field busy for minutes.
void Paste() {
    constexpr int most = 4000;
    char* copied = SDL_GetClipboardText();
    Input->ReportText(FirstCharacters(copied, most));
    // SDL hands over a copy that the caller has to free. ReportText has made its own by now.
    SDL_free(copied);
}

void Hear(const SDL_Event& event) {
    if (Input->Playing()) return;
    switch (event.type) {
    case SDL_KEYDOWN:
    case SDL_KEYUP:
        // Code 0 stands for a key that the game has no number for.
        if (int key = KeyOf(event.key.keysym)) Input->ReportKey(key, event.type == SDL_KEYDOWN);
        if (event.type == SDL_KEYDOWN && KeyOf(event.key.keysym) == 'v' && event.key.keysym.mod & KMOD_CTRL) Paste();
        return;
    case SDL_TEXTINPUT: return Input->ReportText(event.text.text);
    case SDL_MOUSEMOTION:
        // SDL also makes mouse events out of touches. They are dropped, since the fingers are
        // reported themselves and would count twice.
        if (event.motion.which != SDL_TOUCH_MOUSEID) Input->ReportMouse(PixelAt(event.motion.x, event.motion.y));
        return;
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP:
        if (int key = MouseButtonOf(event.button.button); key && event.button.which != SDL_TOUCH_MOUSEID) {
            // The place goes first, so that the pointer is already there when the button changes.
            Input->ReportMouse(PixelAt(event.button.x, event.button.y));
            Input->ReportKey(key, event.type == SDL_MOUSEBUTTONDOWN);
        }
        return;
    case SDL_MOUSEWHEEL: return Input->ReportWheel(event.wheel.preciseY);
    case SDL_FINGERDOWN: return HearFinger(event.tfinger, TouchPhase::Began);
    case SDL_FINGERMOTION: return HearFinger(event.tfinger, TouchPhase::Moved);
    case SDL_FINGERUP: return HearFinger(event.tfinger, TouchPhase::Ended);
    }
}

}

InputState::InputState() { Window->Events.Register(&Hear); }

void InputState::SetTyping(bool on) {
    if (!Window->IsOpen()) return;
    if (on)
        SDL_StartTextInput();
    else
        SDL_StopTextInput();
}

// ---- Reports

void InputState::ReportMouse(Vector2 position) {
    _reports.push_back({Report::Mouse, 0, TouchPhase::Moved, position, {}});
}
// The steps travel in the y of the place, where Take picks them up.
void InputState::ReportWheel(float steps) { _reports.push_back({Report::Wheel, 0, TouchPhase::Moved, {0, steps}, {}}); }
void InputState::ReportKey(int key, bool down) {
    _reports.push_back({Report::Key, key, down ? TouchPhase::Began : TouchPhase::Ended, {}, {}});
}
void InputState::ReportTouch(int finger, TouchPhase phase, Vector2 position) {
    _reports.push_back({Report::Finger, finger, phase, position, {}});
}
void InputState::ReportText(std::string_view text) {
    _reports.push_back({Report::Text, 0, TouchPhase::Moved, {}, std::string(text)});
}
void InputState::ReportAcceleration(Vector3 acceleration) {
    _reports.push_back({Report::Acceleration, 0, TouchPhase::Moved, acceleration, {}});
}

// ---- The frame

static bool Has(const std::vector<int>& keys, int key) { return std::ranges::binary_search(keys, key); }
// Keeps the list ascending and free of duplicates. The binary search in Has relies on that order.
static void Insert(std::vector<int>& keys, int key) {
    auto place = std::ranges::lower_bound(keys, key);
    if (place == keys.end() || *place != key) keys.insert(place, key);
}
static bool IsOver(const Touch& touch) {
    return touch.phase == TouchPhase::Ended || touch.phase == TouchPhase::Cancelled;
}

bool InputState::IsHeld(int key) const { return Has(_held, key); }
bool InputState::WasPressed(int key) const { return Has(_pressed, key); }
bool InputState::WasReleased(int key) const { return Has(_released, key); }
bool InputState::WasTyped(int key) const { return Has(_pressed, key) || Has(_repeated, key); }

void InputState::Step() {
    _mouseDelta = {};
    _wheel = 0;
    for (auto* keys : {&_pressed, &_released, &_repeated}) keys->clear();
    _typed.clear();
    // A finished touch is shown for one frame. It has to go before the loop below, which would
    // turn it into a resting one.
    std::erase_if(_touches, IsOver);
    for (Touch& touch : _touches) {
        touch.phase = TouchPhase::Stationary;
        touch.delta = {};
    }

    std::size_t planned = 0;
    // Stops at the first step that isn't due, so the script has to be in order of time. The small
    // margin makes up for rounding in the sum of frame times.
    while (planned < _script.size() && _script[planned].at <= _scriptTime + 1e-4) {
        _reports.push_back(std::move(_script[planned].report));
        planned++;
    }
    _script.erase(_script.begin(), _script.begin() + std::ptrdiff_t(planned));
    // Moves on only after the check, so a step at time 0 is due in the script's first frame.
    _scriptTime += Time->UnscaledFrameTime();

    std::size_t taken = 0;
    // Stops at the first report that must wait and takes none behind it, which keeps the order. If
    // a key goes down and up between two frames, this frame shows the press and the next one the
    // release.
    while (taken < _reports.size() && !MustWait(_reports[taken])) {
        Take(_reports[taken]);
        taken++;
    }
    _reports.erase(_reports.begin(), _reports.begin() + std::ptrdiff_t(taken));
}

// A frame shows one change of each key and finger, and where the pointer was at that moment. It and all that came later
// wait for the next one.
bool InputState::MustWait(const Report& report) const {
    auto changed = [this](int key) { return Has(_pressed, key) || Has(_released, key); };
    auto fingerChanged = [this](int finger) {
        return std::ranges::any_of(_touches, [&](const Touch& touch) {
            return touch.finger == finger && (touch.phase == TouchPhase::Began || IsOver(touch));
        });
    };
    switch (report.kind) {
    // After a click the pointer stays where the click happened until the next frame.
    case Report::Mouse: return changed(Key::Mouse0) || changed(Key::Mouse1) || changed(Key::Mouse2);
    case Report::Finger: return fingerChanged(report.code);
    case Report::Key: {
        // Repetitions don't count as a change, so they pass even in the frame of the press. A
        // press after typed text waits, because text counts as later than the keys of its frame:
        // with "a" pressed, "a" typed and "b" pressed, "b" falls into the next frame.
        bool isRepeated = report.phase == TouchPhase::Began && Has(_held, report.code);
        return (changed(report.code) && !isRepeated) || (report.phase == TouchPhase::Began && !_typed.empty());
    }
    default: return false;
    }
}

// Applies one report that MustWait has let through. The mirrored mouse or finger is changed
// directly and not reported, so the two can't set each other off endlessly.
void InputState::Take(const Report& report) {
    bool isMobile = Device->IsMobile;
    bool isDown = report.phase == TouchPhase::Began;
    switch (report.kind) {
    case Report::Mouse:
        MoveMouse(report.place.XY());
        // Without a pressed button there is no finger 0, and ChangeTouch then ignores the move.
        if (isMobile) ChangeTouch(0, TouchPhase::Moved, _mouse);
        break;
    case Report::Key:
        ChangeKey(report.code, isDown);
        if (report.code == Key::Mouse0 && isMobile) ChangeTouch(0, report.phase, _mouse);
        break;
    case Report::Finger:
        if (report.code == 0 && isMobile) {
            MoveMouse(report.place.XY());
            if (isDown || report.phase == TouchPhase::Ended || report.phase == TouchPhase::Cancelled)
                ChangeKey(Key::Mouse0, isDown);
        }
        ChangeTouch(report.code, report.phase, report.place.XY());
        break;
    case Report::Wheel: _wheel += report.place.y; break;
    case Report::Text: _typed += report.text; break;
    case Report::Acceleration: _acceleration = report.place; break;
    case Report::ScriptEnd: _playing = false; break;
    }
}

void InputState::MoveMouse(Vector2 position) {
    // Adds up over all moves of a frame: from 100 to 110 and on to 125 gives 25.
    _mouseDelta += position - _mouse;
    _mouse = position;
}

// Down on a held key is a repetition, and up on a key that isn't held is ignored. So a key enters
// the pressed or released list only when its state really changes.
void InputState::ChangeKey(int key, bool down) {
    if (down && Has(_held, key)) return Insert(_repeated, key);
    if (!down && !Has(_held, key)) return;
    Insert(down ? _pressed : _released, key);
    if (down)
        Insert(_held, key);
    else
        std::erase(_held, key);
}

// Only Began creates a touch. With MultiTouch off, a second finger is turned away while another is
// down, and its later moves and its end find no touch and are dropped.
void InputState::ChangeTouch(int finger, TouchPhase phase, Vector2 position) {
    auto isPresent = [&](const Touch& touch) { return touch.finger == finger && !IsOver(touch); };
    auto touch = std::ranges::find_if(_touches, isPresent);
    if (touch == _touches.end()) {
        if (phase == TouchPhase::Began && (MultiTouch || std::ranges::all_of(_touches, IsOver)))
            _touches.push_back({finger, phase, position, {}});
        return;
    }
    touch->delta += position - touch->position;
    touch->position = position;
    // A second Began for a finger that is already down only moves it.
    if (phase != TouchPhase::Began) touch->phase = phase;
}
}
