#pragma once
#include "engine/base/enum.h"
#include "engine/base/global.h"
#include "engine/base/math.h"
#include <string>
#include <vector>

namespace engine {

ENGINE_ENUM(TouchPhase, Began, Moved, Stationary, Ended, Cancelled)

struct Touch {
    int finger = 0;
    TouchPhase phase = TouchPhase::Began;
    Vector2 position, delta; // pixels from the lower left
};

// A key's code: a printable key has its lower-case character's. Mouse buttons are keys too.
namespace Key {
constexpr int Backspace = 8, Tab = 9, Return = 13, Escape = 27, Space = 32, Delete = 127, Up = 273, Down = 274, Right = 275, Left = 276, Home = 278, End = 279,
              LeftShift = 304, LeftControl = 306, LeftAlt = 308, System = 310, Mouse0 = 323, Mouse1 = 324, Mouse2 = 325;
}

// The input of the present frame: sampled in its first phase, the same for the whole frame. Escape is the back key.
// Under a mobile profile the left mouse button is also finger 0.
class InputState {
public:
    const std::vector<Touch>& Touches() const { return _touches; }
    Vector2 MousePosition() const { return _mouse; }
    Vector2 MouseDelta() const { return _mouseDelta; }
    float MouseWheel() const { return _wheel; }
    Vector3 Acceleration() const { return _acceleration; }
    const std::vector<int>& Held() const { return _held; } // in ascending order, as the next two
    const std::vector<int>& Pressed() const { return _pressed; }
    const std::vector<int>& Released() const { return _released; }
    bool IsHeld(int key) const;
    bool WasPressed(int key) const;
    bool WasReleased(int key) const;
    const std::string& Typed() const { return _typed; } // text of this frame, UTF-8
    bool MultiTouch = true;

    // What the device or a test reports; it counts from the next frame on.
    void ReportMouse(Vector2 position);
    void ReportWheel(float steps);
    void ReportKey(int key, bool down);
    void ReportTouch(int finger, TouchPhase phase, Vector2 position);
    void ReportText(std::string_view text);
    void ReportAcceleration(Vector3 acceleration);

    // A script in place of the device, a line a step: "0.5 move 640 360", "press", "release", "click 100 200", "key escape", "type Hello", "wait 1", "drag 100 100 100 400 0.3".
    void Play(std::string_view script);
    bool Playing() const;

    void Step(); // for the frame loop

private:
    struct Report;
    std::vector<Touch> _touches;
    Vector2 _mouse, _mouseDelta;
    float _wheel = 0;
    Vector3 _acceleration{0, -1, 0};
    std::vector<int> _held, _pressed, _released;
    std::string _typed;
    std::vector<Report> _reports;

public:
    InputState();
    ~InputState();
};
inline constinit Global<InputState> Input;
}
