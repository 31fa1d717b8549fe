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

    // In pixels from the lower left.
    Vector2 position, delta;
};

// A key's code: a printable key has its lower-case character's. Mouse buttons are keys too.
namespace Key {
constexpr int Backspace = 8, Tab = 9, Return = 13, Escape = 27, Space = 32, Delete = 127, Up = 273, Down = 274,
              Right = 275, Left = 276, Home = 278, End = 279, PageUp = 280, PageDown = 281, F1 = 282, RightShift = 303,
              LeftShift = 304, RightControl = 305, LeftControl = 306, RightAlt = 307, LeftAlt = 308, System = 310,
              Mouse0 = 323, Mouse1 = 324, Mouse2 = 325;
}

// The input of the present frame: sampled in its first phase, the same for the whole frame. Escape is the back key.
// Under a mobile profile the left mouse button is also finger 0. What comes too fast for one frame is spread over
// several, so that no press is lost.
class InputState {
public:
    const std::vector<Touch>& Touches() const { return _touches; }
    Vector2 MousePosition() const { return _mouse; }
    Vector2 MouseDelta() const { return _mouseDelta; }
    float MouseWheel() const { return _wheel; }
    Vector3 Acceleration() const { return _acceleration; }

    // Keys that are held, and those that were pressed or released in this frame, all in ascending order.
    const std::vector<int>& Held() const { return _held; }
    const std::vector<int>& Pressed() const { return _pressed; }
    const std::vector<int>& Released() const { return _released; }
    bool IsHeld(int key) const;
    bool WasPressed(int key) const;
    bool WasReleased(int key) const;

    // Whether a key was pressed, or repeated by the system while it is held.
    bool WasTyped(int key) const;

    // The text typed in this frame, in UTF-8. It came after the keys.
    const std::string& Typed() const { return _typed; }

    // Tells the device that somebody wants text. It may show a keyboard.
    void SetTyping(bool on);

    // When this is off, only one finger counts.
    bool MultiTouch = true;

    // What the device or a test reports. It counts from the next frame on. A key that is reported as down while it is
    // held is a repetition.
    void ReportMouse(Vector2 position);
    void ReportWheel(float steps);
    void ReportKey(int key, bool down);
    void ReportTouch(int finger, TouchPhase phase, Vector2 position);
    void ReportText(std::string_view text);
    void ReportAcceleration(Vector3 acceleration);

    // Plays a script in place of the device, with one step on a line. Each takes a frame or more. Places are in pixels
    // from the lower left. A number before a step is its time, in seconds since the start.
    //     click 640 360
    //     0.5 drag 100 100 100 400 0.3     // ends 0.3 seconds later
    //     press 200 80
    //     move 210 90
    //     release
    //     wheel -2
    //     wait 1
    //     type Hello
    //     key return
    //     hold shift                       // until "free shift"
    // The mouse has more buttons: "click right 640 360", "drag middle 100 100 100 400 0.3".
    void Play(std::string_view script);

    // While a script plays, what the device reports does not count.
    bool Playing() const { return _playing; }

    // For the frame loop: takes the reports of the next frame.
    void Step();

private:
    friend struct ScriptReader;

    struct Report {
        enum Kind { Mouse, Wheel, Key, Finger, Text, Acceleration, ScriptEnd } kind = Mouse;

        // The number of the key or finger.
        int code = 0;
        TouchPhase phase = TouchPhase::Moved;
        Vector3 place;
        std::string text;
    };

    // A report of a script, and the time at which it is due.
    struct Planned {
        double at;
        Report report;
    };

    bool MustWait(const Report& report) const;
    void Take(const Report& report);
    void MoveMouse(Vector2 position);
    void ChangeKey(int key, bool down);
    void ChangeTouch(int finger, TouchPhase phase, Vector2 position);

    std::vector<Touch> _touches;
    Vector2 _mouse, _mouseDelta;
    float _wheel = 0;
    Vector3 _acceleration{0, -1, 0};
    std::vector<int> _held, _pressed, _released, _repeated;
    std::string _typed;

    // Those that no frame has taken yet.
    std::vector<Report> _reports;

    std::vector<Planned> _script;
    double _scriptTime = 0;
    bool _playing = false;

public:
    InputState();
};
inline constinit Global<InputState> Input;
}
