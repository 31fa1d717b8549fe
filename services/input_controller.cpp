/*
 * Turns the raw touches, or the mouse, of a frame into the shared state in Now, which the rest of
 * the game reads. OnUpdate first settles whether the interface or the world owns the touch, then
 * works out tilt, taps, drag and zoom. The order matters: the drag obeys UIMoveBlocked, which has
 * to be settled before it. Pixels become shares of the screen on the way in, so speeds and
 * thresholds hold for different resolutions. SSInputController runs the same steps, then sends
 * taps to the colliders under them and plays the haptic feedback of the frame.
 */
#include "services/input_controller.h"
#include "app/game/world_touch.h"
#include "core/events/global_event.h"
#include "core/log/log.h"
#include "core/util/components/markers.h"
#include "engine/physics/colliders.h"
#include "engine/platform/device.h"
#include "engine/ui/pointer.h"
#include "services/haptic_feedback.h"
#include "services/service_manager.h"

using engine::Device, engine::Input, engine::Time, engine::TouchPhase;

// The input of a frame is there before anything else is updated.
static const Register<InputController> registered("InputController", -20);
static const Register<SSInputController> gameController("SSInputController", -20);
// The first controller that was created. Later ones find it set and destroy themselves.
static constinit Global<Ref<InputController>> current;

// Shares of the screen that a drag can cross in a second.
static constexpr float fastestMove = 8;

// Below this squared length nothing has moved.
static constexpr float leastMove = 1e-10f;

static constexpr float zoomPerPinch = 15;

static Vector2 ScreenSize() { return {float(Device->ScreenWidth), float(Device->ScreenHeight)}; }
static Vector2 InShares(Vector2 pixels) {
    Vector2 size = ScreenSize();
    return {pixels.x / size.x, pixels.y / size.y};
}

Vector2 TouchState::TapPixel() const {
    Vector2 size = ScreenSize();
    return {TapPos.x * size.x, TapPos.y * size.y};
}

Ref<InputController> InputController::instance() { return *current; }

// Now is shared, so even a surplus controller renews the calibration before it is destroyed.
void InputController::OnCreated() {
    ReCalibrate();
    if (*current) {
        Log::Warning(this, "Multiple InputController detected.");
        return engine::Destroy(&Object());
    }
    *current = this;
    _useMouse = !Device->IsMobile;
}

void InputController::ReCalibrate() { Now->AccelCalibrationVector = Input->Acceleration(); }

bool InputController::UserTouchingUI() {
    return engine::Pointer->Selected() || std::ranges::any_of(Input->Touches(), [](auto& touch) {
               return engine::Pointer->IsOverInterface(touch.finger);
           });
}
static bool LetsThrough(const Ref<SceneObject>& element) { return bool(element->Find<UIDontBlock>()); }
// A single element without UIDontBlock is enough for true. Where there are no elements the answer
// is false, as all_of holds for an empty list.
bool InputController::HasUI(Vector2 pos) { return !std::ranges::all_of(engine::Pointer->ElementsAt(pos), LetsThrough); }

// Touching and TouchCount stay as they are, so a finger that is still down goes on dragging, with
// its length counted from 0 again.
void InputController::ClearPastInput() {
    Now->MoveAverage = Now->MoveDelta = {};
    Now->MoveDist = 0;
    Now->TapUp = Now->TapDown = Now->DoubleTap = false;
}

engine::Matrix4 InputController::GenerateCalibrationMatrix(Vector3 baseValue) {
    // FromTo turns straight ahead into the base value, and the inverse turns it back. A device
    // held just as it was calibrated therefore gives 0 for x and y, and FacingDelta comes to rest.
    return Inverse(engine::Matrix4::Pose({}, engine::FromTo({0, 0, -1}, baseValue), {1, 1, 1}));
}
Vector3 InputController::GetAccelerometer(Vector3 acceleration) const {
    return GenerateCalibrationMatrix(Now->AccelCalibrationVector).Direction(acceleration);
}

Vector2 InputController::GetTouchPosition(bool screenRelative) const {
    Vector2 place;
    if (_useMouse && Input->IsHeld(engine::Key::Mouse0)) place = Input->MousePosition();
    if (!_useMouse && !Input->Touches().empty()) place = Input->Touches()[0].position;
    return screenRelative ? InShares(place) : place;
}
bool InputController::IsPointerOverUIElement() const {
    if (_useMouse) return engine::Pointer->IsOverInterface();
    auto& touches = Input->Touches();
    return !touches.empty() && touches[0].phase == TouchPhase::Began &&
           engine::Pointer->IsOverInterface(touches[0].finger);
}

void InputController::OnUpdate() {
    FindWhoIsTouched();
    float frame = Time->UnscaledFrameTime();
    if (Now->UseTilt) {
        Vector3 facing = GetAccelerometer(Input->Acceleration());
        // The lean closes in on its goal by a share of the gap: a fifth in a frame of 0.02
        // seconds, and the whole of it from 0.1 seconds on. Without the clamp a long frame would
        // overshoot.
        Now->FacingDelta = Lerp(Now->FacingDelta, Vector2(facing.x, facing.y), std::clamp(frame * 10, 0.f, 1.f));
    }
    // The flag is used up here. A touch that begins in a blocked frame neither sets Touching nor
    // counts towards a double tap, but drags and zooms go on.
    if (std::exchange(Now->BlockedFrame, false)) {
        Now->TapDown = Now->TapUp = Now->DoubleTap = false;
    } else {
        UpdateSingleTap();
        UpdateDoubleTap();
    }
    // Comes after the tilt, so that FacingDelta is measured against the calibration before this
    // frame shifts it.
    UpdateAutoCalibrate();
    UpdateInputMove();
    UpdateInputZoom();
}

void InputController::FindWhoIsTouched() {
    auto& touches = Input->Touches();
    if (touches.empty()) {
        Now->TouchingUI = Now->UIMoveBlocked = false;
        Now->IdleTime += Time->UnscaledFrameTime();
        return;
    }
    Now->IdleTime = 0;
    // A touch belongs to the interface or to the world from its beginning.
    if (Now->PrevTouchCount > 0 || !UserTouchingUI()) return;
    Now->TouchingUI = true;
    // One element with UIDontBlock under the first finger lets the drag through, whereas HasUI
    // wants it of all of them. With no element there, as when the selected one is elsewhere, the
    // drag is blocked.
    Now->UIMoveBlocked = !std::ranges::any_of(engine::Pointer->ElementsAt(touches[0].position), LetsThrough);
}

std::vector<engine::Touch> InputController::Fingers() const {
    if (!_useMouse) return Input->Touches();
    std::vector<engine::Touch> mouse;
    auto add = [&](TouchPhase phase) { mouse.push_back({0, phase, Input->MousePosition(), Input->MouseDelta()}); };
    // The release is asked for first, so a click that goes down and up within one frame gives just
    // Ended.
    if (Input->WasReleased(engine::Key::Mouse0))
        add(TouchPhase::Ended);
    else if (Input->IsHeld(engine::Key::Mouse0))
        add(Input->WasPressed(engine::Key::Mouse0) ? TouchPhase::Began : TouchPhase::Moved);
    return mouse;
}

std::optional<Vector2> InputController::Tapped(TouchPhase phase) const {
    auto fingers = Fingers();
    // The first finger alone makes taps. A second one that goes down beside it is not noticed
    // here.
    if (fingers.empty() || fingers[0].phase != phase) return {};
    return fingers[0].position;
}

void InputController::UpdateSingleTap() {
    auto down = Tapped(TouchPhase::Began), up = Tapped(TouchPhase::Ended);
    Now->TapDown = down.has_value();
    Now->TapUp = up.has_value();
    if (down || up) Now->TapPos = InShares(down ? *down : *up);
    if (down) {
        Now->Touching = true;
        _touchTime = Time->GameTime();
    }
    // Measured before Touching is cleared, so in the frame of TapUp this is the full length of the
    // touch.
    if (Now->Touching) Now->TouchTime = float(Time->GameTime() - _touchTime);
    // The device may have taken the touch away.
    if (up || (!_useMouse && Input->Touches().empty())) Now->Touching = false;
}

bool TapPairs::IsSecond() {
    double now = Time->RealTime();
    bool isSecond = now - _first < Window;
    // After a pair the memory is set so far back that the next tap is a first one. Taps at 10.0,
    // 10.2 and 10.4 seconds answer false, true, false; 10.4 would otherwise pair with 10.2.
    _first = isSecond ? -Window : now;
    return isSecond;
}

void InputController::UpdateDoubleTap() {
    auto tap = Tapped(TouchPhase::Began);
    // IsSecond remembers the moment of its call as a tap, so it must not be asked in frames
    // without one.
    Now->DoubleTap = tap && _taps.IsSecond();
    if (Now->DoubleTap) Now->DoubleTapPos = InShares(*tap);
}

bool InputController::UpdateInputMove() {
    Now->PrevTouchCount = std::exchange(Now->TouchCount, 0);
    Vector2 move;
    bool isReleased = false;
    if (_useMouse) {
        // Without this the drag would begin with a jump from where the last one ended.
        if (Input->WasPressed(engine::Key::Mouse0)) _lastMousePosition = Input->MousePosition();
        if (Input->IsHeld(engine::Key::Mouse0)) {
            move = Input->MousePosition() - std::exchange(_lastMousePosition, Input->MousePosition());
            Now->TouchCount = 1;
        }
        isReleased = Input->WasReleased(engine::Key::Mouse0);
    } else {
        auto& touches = Input->Touches();
        isReleased = std::ranges::count(touches, TouchPhase::Ended, &engine::Touch::phase) > 0;
        for (auto& touch : touches) {
            if (touch.phase == TouchPhase::Ended || touch.phase == TouchPhase::Cancelled) continue;
            // What remains when another finger is lifted goes on from its own place.
            bool isNew = touch.phase == TouchPhase::Began;
            // A new finger adds no way in its first frame, and it isn't counted as a touch until
            // the next.
            if (isNew || isReleased) _prevTouchPosition = touch.position;
            move = move + (touch.position - std::exchange(_prevTouchPosition, touch.position));
            if (!isNew) Now->TouchCount++;
            isReleased = false;
        }
        if (Now->TouchCount > 1) move = move * (1 / float(Now->TouchCount));
    }

    // In a frame of 0.02 seconds a drag gets at most 0.16 of the screen along each axis. While
    // FrameTime is 0 the limit is 0 too, and nothing moves.
    float frame = Time->FrameTime(), limit = fastestMove * frame;
    move = InShares(move);
    move = {std::clamp(move.x, -limit, limit), std::clamp(move.y, -limit, limit)};
    // Cleared only now, after the last positions have been brought up to date, so a drag doesn't
    // jump once the block ends.
    if (Now->UIMoveBlocked) move = {};
    bool isTouched = Now->TouchCount > 0, hasMoved = Dot(move, move) >= leastMove;

    // A new drag, or one that turns back, is followed at once; later it gets heavier.
    _tapTime = isTouched ? _tapTime + frame : 0;
    // A negative product means a turn of more than 90 degrees from the smoothed way.
    if (hasMoved && Dot(move, Now->MoveAverage) < 0) _tapTime = 0;
    if (isTouched) {
        if (Now->PrevTouchCount == 0) Now->MoveAverage = move;
        // The new way weighs 0.6 after 0.1 seconds, and 0.1 from 0.225 seconds on. Once the finger
        // is up the average keeps its last value until the next drag or ClearPastInput.
        Now->MoveAverage = Lerp(Now->MoveAverage, move, 1 - std::min(4 * _tapTime, 0.9f));
    }

    // Who listens to swipes reads the length in the frame in which the finger goes up.
    Now->MoveDist = isTouched || isReleased ? Now->MoveDist + Length(move) : 0;
    Now->MoveDelta = move;
    return hasMoved;
}

bool InputController::UpdateInputZoom() {
    // A wheel turns on a phone as well, where a mouse is one finger and can't pinch.
    Now->ZoomDelta = -Input->MouseWheel();
    if (_useMouse || Now->ZoomDelta != 0) {
        Now->ZoomFocus = Input->MousePosition();
        return Now->ZoomDelta != 0;
    }
    auto& touches = Input->Touches();
    // Set before the phases are looked at, so the frame in which one of two fingers goes up counts
    // as well.
    if (touches.size() == 2) Now->LastZoomTime = Time->GameTime();
    auto isDown = [](auto& touch) { return touch.phase != TouchPhase::Ended && touch.phase != TouchPhase::Cancelled; };
    if (touches.size() != 2 || !std::ranges::all_of(touches, isDown)) {
        // Forgotten, so that the next pinch doesn't compare itself with the end of this one.
        _lastPinchDistance = 0;
        Now->ZoomFocus = ScreenSize() * 0.5f;
        return false;
    }
    Now->ZoomFocus = (touches[0].position + touches[1].position) * 0.5f;
    float distance = Length(InShares(touches[0].position) - InShares(touches[1].position));
    float before = std::exchange(_lastPinchDistance, distance);
    // The first frame of a pinch has nothing to compare with and gives 0. After that, fingers that
    // close from 0.5 to 0.4 give 0.1 * 15 = 1.5.
    if (before > 0) Now->ZoomDelta = (before - distance) * zoomPerPinch;
    return Now->ZoomDelta != 0;
}

void InputController::UpdateAutoCalibrate() {
    if (!Now->UseTilt) return;
    // At a speed of 0.2 a frame of 0.02 seconds closes 0.004 of the gap. A lean that is held for
    // long thus fades into the usual way.
    float share = std::clamp(Time->UnscaledFrameTime() * Now->AutoCalibrationSpeed, 0.f, 1.f);
    Now->AccelCalibrationVector = Lerp(Now->AccelCalibrationVector, Input->Acceleration(), share);
}

void SSInputController::OnUpdate() {
    // Must come first, as it sets the taps read below. The haptics come last, so what the steps
    // before them request is still played in this frame.
    InputController::OnUpdate();
    if (Now->TapDown) TellWhatIsTouched("OnTouchDown");
    if (Now->TapUp) TellWhatIsTouched("OnTouchUp");
    HapticFeedback::TriggerHapticFeedback();
}

// Down and up are each traced from their own place, so after a drag OnTouchUp can reach other
// colliders than OnTouchDown did.
void SSInputController::TellWhatIsTouched(std::string operation) const {
    auto ray = *RayAt ? (*RayAt)(Now->TapPos) : std::nullopt;
    if (!ray || IsPointerOverUIElement()) return;
    if (!ServiceManager::WorldTouch().IsInteractive()) operation += "_NonInteractive";
    std::vector<engine::RayHit> hits;
    engine::ListHits(*ray, hits);
    for (auto& hit : hits)
        if (hit.collider) hit.collider->Object().Send(operation);
}

// The base OnUpdate calls this, so listeners hear of the drag before the scene hears of a tap in
// the same frame. A blocked or resting drag isn't told.
bool SSInputController::UpdateInputMove() {
    if (!InputController::UpdateInputMove()) return false;
    GlobalEvent->InputDelta.Invoke(Now->MoveDelta);
    return true;
}
