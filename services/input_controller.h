#pragma once
#include "core/engine.h"
#include "engine/geometry/space.h"
#include "engine/input/input.h"

// What the player's fingers do, and how the device is held. It stays the same for the whole frame. Places and ways are
// in shares of the screen, from 0 to 1.
struct TouchState {
    // The way of a drag in this frame, the same smoothed, and its whole length since the finger went down.
    Vector2 MoveDelta, MoveAverage;
    float MoveDist = 0;

    // Whether the finger has stayed where it went down. Who goes further drags the map.
    bool IsTap() const { return MoveDist < 0.01f; }

    // The first finger went down or up in this frame, and where it did so last.
    bool TapDown = false, TapUp = false;
    Vector2 TapPos;
    Vector2 TapPixel() const;

    // The second of two taps came in this frame.
    bool DoubleTap = false;
    Vector2 DoubleTapPos;

    // From a tap down to its tap up, and how long that is by now.
    bool Touching = false;
    float TouchTime = 0;

    // The touch began on the interface. Until all fingers are up it belongs to that, and unless the element lets drags
    // through, nothing moves.
    bool TouchingUI = false, UIMoveBlocked = false;

    // Positive when two fingers close, and their middle in pixels.
    float ZoomDelta = 0;
    Vector2 ZoomFocus;

    // The game time of the last frame with two fingers.
    double LastZoomTime = 0;

    // The fingers that moved or rested in this frame, and in the one before.
    int TouchCount = 0, PrevTouchCount = 0;

    // The next frame has no taps.
    bool BlockedFrame = false;

    // Seconds without a touch, by the real length of the frames.
    float IdleTime = 0;

    // Whether the device steers the camera, and how far it leans from the way it is usually held.
    bool UseTilt = false;
    Vector2 FacingDelta;
    Vector3 AccelCalibrationVector;

    // How fast the usual way follows the present one.
    float AutoCalibrationSpeed = 0.2f;
};

// Tells double taps from single ones.
class TapPairs {
public:
    // Hears of a tap, and answers whether it is the second of two quick ones. A third begins anew.
    bool IsSecond();

private:
    // Seconds from the first touch to the second.
    static constexpr double Window = 0.33;
    double _first = -Window;
};

// Reads the fingers, or the mouse on a desktop, once in each frame:
//     if (InputController::Now->DoubleTap) ...
class InputController : public Component {
public:
    static inline constinit Global<TouchState> Now;

    static Ref<InputController> instance();

    // From now on the device is held the usual way.
    static void ReCalibrate();

    // Whether an element is selected, or a finger is over the interface.
    static bool UserTouchingUI();

    // Whether the interface takes drags at a pixel.
    static bool HasUI(Vector2 pos);

    // Forgets the present drag and taps.
    static void ClearPastInput();

    static void BlockForFrame() { Now->BlockedFrame = true; }

    // What turns an acceleration so that the given one points ahead.
    static engine::Matrix4 GenerateCalibrationMatrix(Vector3 baseValue);

    // All that touch the screen. On a desktop the mouse is one while its button is held.
    std::vector<engine::Touch> Fingers() const;

    // Zero while nothing touches the screen.
    Vector2 GetTouchPosition(bool screenRelative) const;

    Vector3 GetAccelerometer(Vector3 acceleration) const;

    // Whether the mouse is over the interface, or a finger that has just gone down there.
    bool IsPointerOverUIElement() const;

    void OnCreated() override;
    void OnUpdate() override;

protected:
    virtual void UpdateSingleTap();
    virtual void UpdateDoubleTap();

    // These answer whether anything moves.
    virtual bool UpdateInputMove();
    virtual bool UpdateInputZoom();

    virtual void UpdateAutoCalibrate();

private:
    void FindWhoIsTouched();

    // The place of a tap in pixels, if the first finger or the mouse button has gone down or up.
    std::optional<Vector2> Tapped(engine::TouchPhase phase) const;

    bool _useMouse = false;
    Vector2 _lastMousePosition, _prevTouchPosition;
    float _lastPinchDistance = 0;
    double _touchTime = 0;
    TapPairs _taps;

    // How long the drag goes on without turning back.
    float _tapTime = 0;
};

// The controller of the game. It also tells what stands in the scene that it is touched: the operations OnTouchDown and
// OnTouchUp, or OnTouchDown_NonInteractive and OnTouchUp_NonInteractive while the world takes no touches.
class SSInputController : public InputController {
public:
    // The way from a place on the screen into the scene. All colliders on it are told. Whoever owns the cameras of the
    // game sets it; without one, and where it answers none, nothing is touched.
    using RayFinder = std::function<std::optional<engine::Ray>(Vector2 place)>;
    static inline constinit Global<RayFinder> RayAt;

    void OnUpdate() override;

protected:
    bool UpdateInputMove() override;

private:
    void TellWhatIsTouched(std::string operation) const;
};
