/*
 * Flies an egg to the goal for gold and tells the game when it hatches. Launch makes the object
 * and sets its end; OnCreated asks for the egg's model, and OnStart begins the flight without
 * waiting for it. The end of the movement calls HatchEgg.
 */
#include "board/view/creatures/gold_projectile.h"
#include "board/level/board_util.h"
#include "board/model/board_config.h"
#include "board/view/board_flights.h"
#include "board/view/board_scene.h"
#include "board/view/creatures/sorted_model.h"
#include "core/constants/layers.h"
#include "core/constants/sfx_names.h"
#include "core/events/global_event.h"
#include "core/util/objects.h"
#include "engine/animation/animator.h"
#include "services/assets/asset_loader.h"
#include "services/sound_manager.h"

static const Register<GoldProjectile> registered("GoldProjectile");

void GoldProjectile::Launch(Vector3 place) {
    constexpr float rest = 0.5f;
    auto flight = SceneObject::Make("Egg", BoardUtil::BoardRoot());
    flight->SetPosition(place + BoardFlights::FlyingBlockOffset);
    flight->Add<GoldProjectile>();
    // The object outlives the flight by half a second: with a flight of 1 second it goes after
    // 1.5, which leaves time for HatchEgg.
    engine::DestroyAfter(flight, BoardConfig::instance().EggMoveDuration + rest);
}

void GoldProjectile::Describe(Fields& fields) {
    ENGINE_FIELDS(ProjectileDestination, IsManuallyTriggering, InitialScale);
}

void GoldProjectile::OnCreated() {
    AssetLoader::Spawn<BoardAnimalLoader>(&Object(), "pfPenguinEgg.prefab",
                                          [this](Ref<SceneObject> egg) { OnEggLoaded(egg); });
}

void GoldProjectile::OnEggLoaded(Ref<SceneObject> egg) {
    if (!egg) return;
    _flyingEgg = egg;
    // It may come after the flight has begun.
    CGUtil::SetLayerAll(egg, Object().Layer());
    egg->Add<SortedModel>();
    if (auto animator = egg->Find<engine::Animator>()) animator->Play("Match");
}

void GoldProjectile::OnStart() {
    // Done before the manual case returns, so that those eggs change layer too.
    CGUtil::SetLayerAll(&Object(), GameConst::UL_UI);
    if (IsManuallyTriggering) return;
    ProjectileDestination = BoardScene::GetGoalPos(BlockTypes::GOLD);
    // Keeps its own depth, so the flight changes only x and y.
    ProjectileDestination.z = Object().Position().z;
    Object().SetLocalScale(InitialScale);
    AnimateToDestination();
}

void GoldProjectile::AnimateToDestination() {
    float seconds = BoardConfig::instance().EggMoveDuration;
    // The ease swings a little past both ends. Hatching hangs on this tween alone; turn and scale
    // just take equally long.
    engine::Move(&Object(), ProjectileDestination, seconds).With(Ease::InOutBack).Then(this, [this] { HatchEgg(); });
    engine::Turn(&Object(), {0, 0, -20}, seconds);
    engine::Scale(&Object(), 1, seconds);
}

void GoldProjectile::HatchEgg() {
    GlobalEvent->PenguinHatched.Tell();
    // The model may not have arrived yet. The event and the sound come all the same.
    if (_flyingEgg) _flyingEgg->SetActive(false);
    SoundManager::PlaySFX(SFXNames::PENGUIN_EGG_HATCH);
}
