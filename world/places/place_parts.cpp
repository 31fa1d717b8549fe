/*
 * Three independent components for places on the map. One puts the material of a stored choice on
 * the renderers below it, one turns three cloud layers a little each frame, and one looks up an
 * animator at creation and hands it to others.
 */
#include "world/places/place_parts.h"
#include "app/config/config_sections.h"
#include "app/config/game_config.h"
#include "app/player/player_world.h"
#include "core/util/lists.h"
#include "engine/animation/animator.h"
#include "engine/base/clock.h"
#include "engine/render/material.h"
#include "engine/render/renderer.h"

static const Register<BalloonSkinHandler> balloon("BalloonSkinHandler");
static const Register<SkyClouds> clouds("SkyClouds");
static const Register<SafariSubObjectController> subObject("SafariSubObjectController");

void BalloonSkinHandler::Describe(Fields& fields) { ENGINE_FIELDS(Materials); }

void BalloonSkinHandler::RefreshMaterial() {
    // Without a stored choice the renderers keep the materials they came with.
    if (PlayerState::HasWorldObjectChoice(TASK_ID)) RefreshMaterial(PlayerState::GetWorldObjectChoice(TASK_ID));
}
void BalloonSkinHandler::RefreshMaterial(int index) {
    if (Materials.size() != 3 || !CGUtil::CheckIndex(Materials, index)) return;
    // Hidden renderers are included, so a part that is shown later already has the chosen look.
    for (auto& view : Object().FindAllBelow<engine::Renderer>(engine::Self::Include, engine::Hidden::Include))
        view->SetSharedMaterial(Materials[std::size_t(index)]);
}

void SkyClouds::Describe(Fields& fields) { ENGINE_FIELDS(Clouds1, Clouds2, Clouds3); }
void SkyClouds::OnUpdate() {
    auto& sky = GameConfig::instance().Environment;
    // No environment settings means no speeds, so the clouds stand still.
    if (!sky) return;
    auto turn = [](const Ref<SceneObject>& layer, float speed) {
        if (!layer) return;
        // Frame time makes the speed count per second whatever the frame rate: speed 2 over a
        // frame of 0.05 seconds turns the layer by 0.1.
        auto around = engine::AngleAxis(speed * engine::Time->FrameTime(), {0, 1, 0});
        layer->SetLocalRotation(layer->LocalRotation() * around);
    };
    turn(Clouds1, sky->Cloud1RotateSpeed);
    turn(Clouds2, sky->Cloud2RotateSpeed);
    turn(Clouds3, sky->Cloud3RotateSpeed);
}

void SafariSubObjectController::OnCreated() { _animator = Object().FindBelow<engine::Animator>(); }
