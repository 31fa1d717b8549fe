/*
 * Makes things in the world show how far the player has come. The base class keeps at most one of
 * ModelStates active and then gives subclasses their turn through spawnSpecial. The challenge site
 * switches its parts by thresholds instead, and the parakeet site adds birds to two of its steps.
 * UpdateModel shows a state at once, while PlayStateSwitch runs the exchange of the chairs as a
 * chain of tweens, each starting the next.
 */
#include "world/world_object_visual.h"
#include "animals/animal_base.h"
#include "app/config/animals/animal_config.h"
#include "app/config/game_config.h"
#include "app/player/player_world.h"
#include "board/model/board_config.h"
#include "core/constants/layers.h"
#include "core/util/lists.h"
#include "core/util/objects.h"
#include "engine/animation/animator.h"
#include "services/asset_manager.h"
#include "services/assets/asset_loader.h"
#include "services/service_manager.h"
#include "world/healing/clear_pond_controller.h"
#include "world/map_effect.h"

static const Register<WorldObjectVisual> visual("WorldObjectVisual");
static const Register<ChallengeSiteVisual> site("ChallengeSiteVisual");
static const Register<ParakeetChallengeVisual> parakeets("ParakeetChallengeVisual");

void WorldObjectVisual::Describe(Fields& fields) { ENGINE_FIELDS(ModelStates); }

// The object's name is the key of its progress, so renaming the object cuts it off from what the
// player has done.
void WorldObjectVisual::UpdateModelWithProgress() { UpdateModel(PlayerState::GetWorldObjectProgress(Object().Name())); }

void WorldObjectVisual::UpdateModel(int index) {
    if (ModelStates.empty()) return;
    // One past the last model stands for none. With three models, -1 becomes 3 and hides them all,
    // 1 shows the second, and 7 is clamped to 3, which hides them all too.
    int none = int(ModelStates.size());
    setStateActive(index == -1 ? none : std::clamp(index, 0, none));
}

void WorldObjectVisual::setStateActive(int progress) {
    for (std::size_t i = 0; i < ModelStates.size(); i++) CGUtil::SetActive(ModelStates[i], int(i) == progress);
    if (CGUtil::CheckIndex(ModelStates, progress) && ModelStates[std::size_t(progress)]) spawnSpecial(progress);
}

// ---------------------------------------------------------------------- The site of a challenge

void ChallengeSiteVisual::Describe(Fields& fields) {
    WorldObjectVisual::Describe(fields);
    ENGINE_FIELDS(Torch, Pond, Fountain, ChairsBroken, ChairsFixed, ChairPoofs);
}

void ChallengeSiteVisual::UpdateModel(int index) {
    // The parts add up: at 3 the torch is on, the pond fixed and the fountain there, but the
    // chairs are still the broken ones until 5.
    CGUtil::SetActive(Torch, index >= 1);
    if (Pond) index >= 2 ? Pond->ShowFixed() : Pond->ShowBroken();
    CGUtil::SetActive(Fountain, index > 2);
    CGUtil::SetActive(ChairsFixed, index >= 5);
    CGUtil::SetActive(ChairsBroken, index < 5);
}

void ChallengeSiteVisual::PlayStateSwitch(int progress) {
    if (progress != 5 || !ChairsBroken || !ChairsFixed) return;
    auto shake = [this](float left) {
        // What is left runs from 1 to 0, so the curve is read forwards: with 0.75 left, at 0.25.
        float angle = GameConfig::instance().Board->ShakeAnimationCurve.At(1 - left);
        if (ChairsBroken) ChairsBroken->SetLocalAngles({0, angle, 0});
    };
    // Half a second of waiting, half a second of shaking and 0.4 of shrinking put the exchange 1.4
    // seconds after the call. The chairs may go in that time, so each step checks them again.
    engine::Schedule->Value(this, 1, 0, 0.5f, shake).Delay(0.5f).Then(this, [this] { ShrinkChairs(); });
}
void ChallengeSiteVisual::ShrinkChairs() {
    if (!ChairsBroken) return;
    ChairsBroken->SetLocalScale(1);
    engine::Scale(ChairsBroken, 0.9f, 0.4f).With(Ease::InBack).Then(this, [this] { ExchangeChairs(); });
}
void ChallengeSiteVisual::ExchangeChairs() {
    CGUtil::SetActive(ChairsBroken, false);
    // Hidden now, the old chairs get their full size back, or they would be too small when shown
    // again.
    if (ChairsBroken) ChairsBroken->SetLocalScale(1);
    if (ChairsFixed) {
        ChairsFixed->SetActive(true);
        // The new chairs start at the size at which the old ones vanished, so the exchange doesn't
        // jump.
        ChairsFixed->SetLocalScale(0.9f);
        engine::Scale(ChairsFixed, 1, 0.4f).With(Ease::OutBack);
    }
    for (auto& place : ChairPoofs)
        if (place) CreateMapEffect(EffectId::LargeSparklyPuffEffect, place->Position());
}

// ---------------------------------------------------------------------- The parakeets

void ParakeetChallengeVisual::Describe(Fields& fields) {
    WorldObjectVisual::Describe(fields);
    ENGINE_FIELDS(Loc1, Loc2);
}

void ParakeetChallengeVisual::spawnSpecial(int progress) {
    // Comes before the check of the step, so that going from 0 to 1 takes the birds away, and a
    // second update at 0 doesn't double them.
    despawnParakeets();
    if (progress != 0 && progress != 3) return;
    const char* state = progress == 3 ? "Nest_Idle" : "Idle_01";
    for (auto& place : {Loc1, Loc2})
        if (place) spawnParakeet(place->Position(), state);
}
void ParakeetChallengeVisual::despawnParakeets() {
    for (auto load : std::exchange(_parakeets, {})) AssetLoader::Despawn(&Object(), load);
}
void ParakeetChallengeVisual::spawnParakeet(Vector3 place, const char* state) {
    auto* data = AnimalConfig::Find(AnimalConfig::GIRL_PARAKEET);
    if (!data || !ServiceManager::AssetManager().HasBundleForAsset(data->GetPrefabName(PrefabType::HiRes))) return;
    // This may run after the function has returned. It can keep the bare pointer to the state, as
    // both names are literals.
    auto settle = [this, place, state](Ref<AnimalBase> animal) {
        if (!animal) return;
        auto& parakeet = animal->Object();
        CGUtil::SetLayerAll(&parakeet, GameConst::UL_WORLD_CHARACTER);
        parakeet.SetParent(&Object());
        parakeet.SetPosition(place);
        // Each at another point, or they would move as one.
        if (auto animator = parakeet.FindBelow<engine::Animator>()) animator->Play(state, 0, engine::Chance->Share());
    };
    _parakeets.push_back(AssetLoader::SpawnAnimal<AssetLoader>(&Object(), data->Name, false, settle));
}
