/*
 * Moves cameras by hand in two ways. ControllableCamera starts where the world's camera is, and at
 * every update reads either keys and mouse or touches into the same two sticks and one vertical
 * value, from which Fly turns and shifts it. Fly therefore needs no knowledge of the device.
 * KeyboardCamera has no sticks: it pushes a physics body with forces at the fixed update, while
 * the world is interactive.
 */
#include "ui/camera/free_cameras.h"
#include "app/game/world_touch.h"
#include "core/constants/layers.h"
#include "core/util/objects.h"
#include "engine/physics/body.h"
#include "engine/platform/device.h"
#include "engine/render/camera.h"
#include "engine/render/layers.h"
#include "engine/render/screen.h"
#include "engine/ui/canvas.h"
#include "services/input_controller.h"
#include "services/service_manager.h"
#include "ui/camera_manager.h"
#include "ui/resources_hud.h"

static const Register<ControllableCamera> controllable("ControllableCamera");
static const Register<KeyboardCamera> keyboard("KeyboardCamera");

static constexpr Vector3 forward(0, 0, 1), sideways(1, 0, 0), up(0, 1, 0);

void ControllableCamera::Describe(Fields& fields) {
    ENGINE_FIELDS(TargetCamera, TranslationVelocity, upDownVelocity, RotationVelocity, VCTrackerL, VCPadL, VCTrackerR,
                  VCPadR, CameraGuide, GuideSeen, left, right, topLeft, topRight);
    fields("IsEditor", _isEditor);
    fields("CloseGuide", &ControllableCamera::CloseGuide);
}

void ControllableCamera::OnEnabled() {
    // Takes over place, direction and field of view, so switching to this camera does not make the
    // picture jump.
    if (auto world = CameraManager->GetCamera()) {
        Object().SetPosition(world->Object().Position());
        Object().SetRotation(world->Object().Rotation());
        if (TargetCamera) TargetCamera->FieldOfView = world->FieldOfView;
    }
    if (TargetCamera) {
        // Starts from nothing, so the camera draws just these two layers. They are known by name,
        // and the name has to be turned into a bit number first.
        TargetCamera->Mask = 0;
        for (auto* layer : {GameConst::UL_WORLD, GameConst::UL_WORLD_CHARACTER})
            TargetCamera->Mask |= engine::LayerMask(1) << engine::Layers->Object(layer);
    }
    CGUtil::SetActive(CameraGuide, !GuideSeen);
}

void ControllableCamera::CloseGuide() {
    ResourcesHUD::ShowAll(true);
    CGUtil::SetActive(CameraGuide, false);
    GuideSeen = true;
}

void ControllableCamera::OnUpdate() {
    // Touches set this only while a finger is on a button, so without the reset the camera would
    // go on rising after release.
    _vertical = 0;
    if (_isEditor || !engine::Device->IsMobile)
        ReadKeys();
    else
        ReadTouches();
    Fly();
}

void ControllableCamera::ReadKeys() {
    constexpr float axisOfPixel = 0.05f;
    // Two keys for the same side count once, and opposite sides cancel out: 'a' with 'd' gives 1 -
    // 1 = 0.
    auto axis = [](int less, int lessToo, int more, int moreToo) {
        auto& input = *engine::Input;
        return float(input.IsHeld(more) || input.IsHeld(moreToo)) - float(input.IsHeld(less) || input.IsHeld(lessToo));
    };
    using namespace engine::Key;
    _left.value = {axis('a', Left, 'd', Right), axis('s', Down, 'w', Up)};
    // The mouse turns the camera while one of these buttons is held. Otherwise the stick goes back
    // to zero and the turning stops.
    bool turns = engine::Input->IsHeld(Mouse0) || engine::Input->IsHeld(Mouse1);
    _right.value = turns ? engine::Input->MouseDelta() * axisOfPixel : Vector2();
    _vertical = -InputController::Now->ZoomDelta;
}

// ---------------------------------------------------------------------- Thumb sticks

static bool IsIn(const Ref<engine::UIRect>& area, Vector2 pixel) {
    if (!area) return false;
    auto canvas = area->GetCanvas();
    return area->Contains(pixel, canvas ? canvas->SeenBy() : nullptr);
}

// A stick belongs to one finger, from its touch inside the area until it ends or is cancelled,
// even if it slides out of the area meanwhile. A touchId of -1 means the stick is free, so a
// second finger cannot take one that is held.
void ControllableCamera::Follow(Stick& stick, const engine::Touch& touch, const Ref<engine::UIRect>& area,
                                const Ref<SceneObject>& pad, const Ref<SceneObject>& knob) {
    if (touch.phase == engine::TouchPhase::Began && stick.touchId == -1 && IsIn(area, touch.position)) {
        stick.touchId = touch.finger;
        stick.origin = touch.position;
        CGUtil::SetActive(pad, true);
        auto canvas = area->GetCanvas();
        auto parent = pad && pad->Parent() ? pad->Parent()->Find<engine::UIRect>() : nullptr;
        // The pad goes to where the finger is, in the coordinates of its parent. Without a parent
        // rectangle or a point on it, the pad stays where it was.
        if (auto place = parent ? parent->PointAt(touch.position, canvas ? canvas->SeenBy() : nullptr) : std::nullopt)
            pad->SetLocalPosition({place->x, place->y, 0});
        if (knob) knob->SetLocalPosition({});
    }
    if (stick.touchId != touch.finger) return;
    bool isOver = touch.phase == engine::TouchPhase::Ended || touch.phase == engine::TouchPhase::Cancelled;
    // In pixels from where the finger went down. ReadTouches scales it afterwards.
    stick.value = isOver ? Vector2() : touch.position - stick.origin;
    if (!isOver) return;
    stick.touchId = -1;
    CGUtil::SetActive(pad, false);
}

void ControllableCamera::ReadTouches() {
    auto& touches = engine::Input->Touches();
    if (touches.empty()) {
        // Frees both fingers as well as the values, so a stick is not left held if the end of a
        // touch was not seen.
        _left = _right = {};
        CGUtil::SetActive(VCPadL, false);
        CGUtil::SetActive(VCPadR, false);
        return;
    }
    for (auto& touch : touches) {
        // The finger that holds one stick is kept from the other. Fingers that hold neither may
        // press the buttons for up and down.
        if (touch.finger != _right.touchId) Follow(_left, touch, left, VCPadL, VCTrackerL);
        if (touch.finger != _left.touchId) Follow(_right, touch, right, VCPadR, VCTrackerR);
        if (touch.finger == _left.touchId || touch.finger == _right.touchId) continue;
        if (IsIn(topLeft, touch.position))
            _vertical = 1;
        else if (IsIn(topRight, touch.position))
            _vertical = -1;
    }
    Vector2 half(float(engine::Screen->Width()) / 2, float(engine::Screen->Height()) / 2);
    constexpr float reach = 50;
    for (auto [stick, knob] : {std::pair(&_left, VCTrackerL), {&_right, VCTrackerR}}) {
        // From pixels to shares of half the screen: 480 pixels on a width of 1920 are 480 / 960 =
        // 0.5, and the knob moves 0.5 * 50 = 25. This needs the pixel value that Follow has just
        // written.
        stick->value = {stick->value.x / half.x, stick->value.y / half.y};
        if (knob) knob->SetLocalPosition({stick->value.x * reach, stick->value.y * reach, 0});
    }
}

void ControllableCamera::Fly() {
    // Small turns are finer, and keep their side.
    auto squared = [](float turn) { return turn * std::abs(turn); };
    Vector3 angles = Object().Angles();
    // With a stick at 0.5 the square is 0.25, and at a RotationVelocity of 1.5 the angle changes
    // by 0.375. At -0.5 it changes by as much the other way.
    angles.x -= squared(_right.value.y) * RotationVelocity;
    angles.y += squared(_right.value.x) * RotationVelocity;
    Object().SetAngles(angles);
    // Read after the angles are set, so the movement follows the new direction. Rising and sinking
    // use the world's own up, however the camera is turned.
    auto rotation = Object().Rotation();
    Vector3 way = rotation * forward * _left.value.y + rotation * sideways * _left.value.x;
    Object().SetPosition(Object().Position() + way * TranslationVelocity + up * (_vertical * upDownVelocity));
}

// ---------------------------------------------------------------------- Keys

void KeyboardCamera::OnStart() { rb = Object().Find<engine::Body>(); }

void KeyboardCamera::OnFixedUpdate() {
    if (!rb || !ServiceManager::WorldTouch().IsInteractive()) return;
    Vector3 ahead = Object().Rotation() * forward;
    // W, A, S and D push along the axes of the world, while Q and E push along the line of sight.
    const std::pair<int, Vector3> pushes[] = {{'w', forward},  {'a', -sideways}, {'s', -forward},
                                              {'d', sideways}, {'q', -ahead},    {'e', ahead}};
    // Forces of keys held together add up, so W with D pushes diagonally and opposite keys cancel
    // out.
    for (auto& [key, way] : pushes)
        if (engine::Input->IsHeld(key)) rb->AddForce(way * speed);
}
