// Small components that only data names, for things of the world and of menus.
#include "app/config/animals/ui_desaturation_data.h"
#include "effects/effect_controller.h"
#include "engine/render/material.h"
#include "engine/render/mesh.h"
#include "engine/render/particles.h"
#include "engine/ui/canvas.h"
#include "engine/ui/image.h"
#include "ui/camera_manager.h"
#include "world/map_effect.h"

namespace {

// ---------------------------------------------------------------------- Things that move

// Stays on the ground below whoever casts it.
class ConstrainEffectToAnimal : public Component {
public:
    void Describe(Fields& fields) override { ENGINE_FIELDS(EffectCaster); }
    void OnUpdate() override {
        // Without a caster it stays where it was.
        if (!EffectCaster) return;
        Vector3 place = EffectCaster->Position();
        // The caster's own height is dropped, so a jump doesn't lift the effect.
        Object().SetLocalPosition({place.x, 0, place.z});
    }
    Ref<SceneObject> EffectCaster;
};
const Register<ConstrainEffectToAnimal> constrain("ConstrainEffectToAnimal");

// The gate of the food shrine lights up.
class FoodShrineAnimEvents : public Component {
public:
    void Describe(Fields& fields) override {
        ENGINE_FIELDS(Gate, EmmissiveStrength);
        // Registered by name, so that data can call it.
        fields("DoEmissive", &FoodShrineAnimEvents::DoEmissive);
    }
    void DoEmissive() {
        constexpr float seconds = 0.5f;
        // The strength is set on the gate's material, so without a gate or a material nothing
        // starts.
        if (!Gate || !Gate->SharedMaterial()) return;
        auto light = [this](float strength) {
            // Asked again at each step, as the gate can go during the half second.
            if (Gate) Gate->OwnMaterial().SetFloat("_EmissiveStrength", strength);
        };
        // OutBack runs past its goal before it settles, so with a strength of 1.5 the gate is
        // briefly brighter than that.
        engine::Schedule->Value(this, 0.f, EmmissiveStrength, seconds, light).With(Ease::OutBack);
    }
    Ref<engine::Renderer> Gate;
    float EmmissiveStrength = 1.5f;
};
const Register<FoodShrineAnimEvents> foodShrine("FoodShrineAnimEvents");

// Shows the opening effect where its object stands when OnChestOpen is called.
class StoryChestAnimEvents : public Component {
public:
    void Describe(Fields& fields) override { fields("OnChestOpen", &StoryChestAnimEvents::OnChestOpen); }
    void OnChestOpen() { CreateMapEffect(EffectId::StoryChestOpenEffect, Object().Position()); }
};
const Register<StoryChestAnimEvents> storyChest("StoryChestAnimEvents");

// ---------------------------------------------------------------------- Menus

// A canvas that the camera of the interface draws, so that figures can stand in front of it.
class DialogInspectionObject : public Component {
public:
    void Describe(Fields& fields) override { ENGINE_FIELDS(MyCanvas); }
    void OnCreated() override {
        auto camera = CameraManager->GetUICamera();
        // If either is missing, the canvas keeps the mode it has.
        if (!MyCanvas || !camera) return;
        MyCanvas->Mode = engine::CanvasMode::Camera;
        MyCanvas->Viewer = camera;
        // Comes last, so that it finds the new mode and camera.
        MyCanvas->Fit();
    }
    Ref<engine::Canvas> MyCanvas;
};
const Register<DialogInspectionObject> inspection("DialogInspectionObject");

// Greys the picture beside it, which wears the material for that.
class UIDesaturationShaderController : public Component {
public:
    void Describe(Fields& fields) override { ENGINE_FIELDS(Saturation, Brightness, Contrast, Opacity); }
    // Runs once, so fields that change later don't reach the tint.
    void OnCreated() override {
        UIDesaturationData look;
        look.SetDisabledSaturation(Saturation);
        look.SetDisabledBrightness(Brightness);
        look.SetDisabledContrast(Contrast);
        // Saturation, brightness and contrast travel to the material inside the tint. The alpha is
        // replaced by Opacity.
        Color tint = look.GetDesaturationColor().WithAlpha(Opacity);
        // Either may be missing, and both are tinted if both are there.
        if (auto image = Object().Find<engine::Image>()) image->SetTint(tint);
        if (auto sprite = Object().Find<engine::Sprite>()) sprite->SetTint(tint);
    }
    float Saturation = 0, Brightness = 0, Contrast = 1, Opacity = 1;
};
const Register<UIDesaturationShaderController> desaturation("UIDesaturationShaderController");

// Its dots bounce off a thing of the menu.
class TaskMenuBarEffectController : public EffectController {
public:
    void Describe(Fields& fields) override {
        EffectController::Describe(fields);
        ENGINE_FIELDS(DotsEffect);
        fields("AssignDotsEffectCollider", &TaskMenuBarEffectController::AssignDotsEffectCollider);
    }
    void AssignDotsEffectCollider(Ref<SceneObject> plane) {
        if (!DotsEffect || !plane) return;
        // The plane's own up direction, turned into the world, is the normal that the dots bounce
        // off.
        Vector3 up = plane->Rotation() * Vector3(0, 1, 0);
        // Only the first plane is replaced, so repeated calls don't pile up planes.
        if (DotsEffect->Planes.empty()) DotsEffect->Planes.emplace_back();
        // The normal and the plane's distance from the origin along it: a level plane at height 3
        // gives (0, 1, 0, 3).
        DotsEffect->Planes.front() = {up.x, up.y, up.z, Dot(up, plane->Position())};
    }
    Ref<engine::Emitter> DotsEffect;
};
const Register<TaskMenuBarEffectController> menuBar("TaskMenuBarEffectController");
}
