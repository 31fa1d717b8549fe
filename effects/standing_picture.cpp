/*
 * Turns flat pictures towards the camera that draws them and keeps their shadows on the ground.
 * Enabled pictures enter a shared list, which TurnAll goes through once in the draw phase of a
 * frame, handing each picture the rotation of its camera. TurnTo then tells the renderers where
 * the foot is, rotates the object and lays the shadow again. Renderers are collected at creation,
 * so those added later have to come in through TakeIn.
 */
#include "effects/standing_picture.h"
#include "core/constants/layers.h"
#include "effects/blob_shadow.h"
#include "engine/render/camera.h"
#include "engine/render/layers.h"
#include "engine/scene/frame.h"
#include <cmath>

static const Register<StandingPicture> standingPicture("StandingPicture");
static const engine::FrameStep turnPictures(engine::Phase::Draw, 0, StandingPicture::TurnAll);

namespace {
struct Standing {
    std::vector<Ref<StandingPicture>> all;

    // Kept, so that a frame allocates nothing.
    std::vector<Ref<engine::Camera>> cameras;
    // The rotation at an index belongs to the camera at the same index.
    std::vector<engine::Quaternion> views;
};
constinit Global<Standing> standing;
}

void StandingPicture::Describe(Fields& fields) { ENGINE_FIELDS(Shadow, ShadowWidth, Height, HasSides); }

void StandingPicture::OnCreated() {
    AddShadow();
    _drawn = Object().FindAllBelow<engine::Renderer>(Self::Include, Hidden::Include);
    SetFoot(Object().Position());
}

void StandingPicture::SetFoot(Vector3 foot) {
    _foot = foot;
    for (auto& drawn : _drawn) {
        if (!drawn) continue;
        // An animal's x is sent with 100 added, so 3 becomes 103. _foot keeps the true place,
        // because TurnTo compares it with the object's position.
        drawn->SetValue("FootX", _isAnimal ? foot.x + 100 : foot.x);
        drawn->SetValue("FootZ", foot.z);
    }
}

void StandingPicture::TakeIn(const SceneObject& object) {
    for (auto& drawn : object.FindAllBelow<engine::Renderer>(Self::Include, Hidden::Include)) _drawn.push_back(drawn);
    std::erase(_drawn, nullptr);
    // Sends the foot again although it has not moved, since the new renderers do not have it yet.
    SetFoot(_foot);
    if (_isInFog) StandInFog(object);
}

void StandingPicture::AddShadow() {
    auto sprite = Object().Find<engine::Sprite>();
    if (!Shadow || !sprite || !sprite->Image()) return;
    // A figure has one shadow.
    if (Object().FindAbove<BlobShadow>()) return;
    // The copy of a live object has one already.
    auto shadow = Object().Child("Shadow");
    _shadow = shadow ? shadow->Find<engine::Sprite>() : Object().AddChild("Shadow")->Add<engine::Sprite>();
    if (!_shadow) return;
    _shadow->SetImage(Shadow);
    _shadow->SetSharedMaterial(sprite->SharedMaterial());
    // It lies on the ground, below all that stands.
    _shadow->SetSortingOrder(sprite->SortingOrder() - 1);
    // Seen at a slant it is a third as high as wide.
    float width = sprite->Image()->Size().x / 100 * ShadowWidth;
    _shadow->Size = {width, width * 0.7f};
    LayShadow(Object().Rotation());
}

void StandingPicture::OnEnabled() { standing->all.push_back(this); }
void StandingPicture::OnDisabled() { std::erase(standing->all, Ref<StandingPicture>(this)); }

void StandingPicture::TurnAll() {
    auto& [all, cameras, views] = *standing;
    if (all.empty()) return;
    engine::Camera::List(cameras);
    views.clear();
    for (auto& camera : cameras) views.push_back(camera->Object().Rotation());
    int animals = engine::Layers->Object(GameConst::UL_WORLD_CHARACTER);
    for (auto& picture : all)
        for (std::size_t i = 0; i < cameras.size(); i++) {
            // Layer 3 needs bit 3 of the mask, so a mask of 8 passes. The first camera that fits
            // wins, and a picture that none draws keeps its last rotation.
            if (!(cameras[i]->Mask >> picture->Object().Layer() & 1)) continue;
            picture->TurnTo(views[i], picture->Object().Layer() == animals);
            break;
        }
}

void StandingPicture::TurnTo(engine::Quaternion view, bool isAnimal) {
    // In most frames neither it nor the camera has moved.
    if (_turned == Pose{Object().ToWorld(), view, Turn, isAnimal}) return;
    if (Vector3 foot = Object().Position(); foot != _foot || isAnimal != _isAnimal) {
        // Has to be set before SetFoot, which reads it.
        _isAnimal = isAnimal;
        SetFoot(foot);
    }
    auto rotation = view * (HasSides ? SideSeenFrom(view) * Turn : Turn);
    if (Object().Rotation() != rotation) Object().SetRotation(rotation);
    // What grows would take it further and further away.
    if (_shadow) LayShadow(view);
    // Taken after the rotation, which changes the object's transform. A pose from before it would
    // not match in the next frame, and the early return would be missed.
    _turned = {Object().ToWorld(), view, Turn, isAnimal};
}

engine::Quaternion StandingPicture::SideSeenFrom(engine::Quaternion view) const {
    constexpr float least = 0.05f;
    auto parent = Object().Parent();
    if (!parent) return {};
    // The parent's axes as the camera sees them: x is to the right and y up in the picture.
    auto turn = Inverse(view) * parent->Rotation();
    Vector3 ahead = turn * Vector3(0, 0, 1), up = turn * Vector3(0, 1, 0);
    bool leans = std::abs(up.x) > least;
    if (!leans && ahead.x > -least) return {};
    // An up axis of (-1, 0, 0) gives atan2(1, 0), a lean of 90 degrees.
    float lean = leans ? std::atan2(-up.x, up.y) * 180 / engine::Pi : 0;
    // The half turn for a parent that faces left applies first and leaves the up axis alone. In
    // the other order it would throw the lean to the opposite side.
    return engine::FromAngles({0, 0, lean}) * engine::FromAngles({0, ahead.x < -least ? 180.f : 0, 0});
}

// Flat on the ground, and a little to the right.
void StandingPicture::LayShadow(engine::Quaternion view) {
    auto& shadow = _shadow->Object();
    // Only the camera's turn about the vertical is kept, so its tilt does not lift the shadow off
    // the ground.
    shadow.SetRotation(engine::FromAngles({90, engine::ToAngles(view).y, 0}));
    shadow.SetPosition(Object().Position() + view * Vector3(0.15f, 0, 0) - Vector3(0, Height, 0));
}

void StandInFog(const SceneObject& object) {
    auto standing = engine::Resources->Load<engine::Material>("Materials/Standing");
    for (auto& drawn : object.FindAllBelow<engine::Renderer>(Self::Include, Hidden::Include))
        if (!drawn->SharedMaterial()) drawn->SetSharedMaterial(standing);
    // The mark makes TakeIn do the same for objects that join a picture later.
    for (auto& picture : object.FindAllBelow<StandingPicture>(Self::Include, Hidden::Include)) picture->_isInFog = true;
}
