/*
 * Turns the clips of a piece into the behaviour of the animals, the egg and the cloud that stand
 * on it. The animals and the egg are loaded when their component is created, and the callback
 * keeps the animator or object that the clips act on. Clips that come before that are passed over,
 * not caught up on. The cloud loads nothing: its layers circle on their own, and clips just show
 * or hide it.
 */
#include "story/tutorials/demonstration/ftue_creatures.h"
#include "animals/animal_base.h"
#include "app/config/animals/animal_config.h"
#include "app/player/player_animals.h"
#include "core/log/log.h"
#include "effects/particle_manager.h"
#include "engine/render/renderer.h"
#include "services/assets/asset_loader.h"
#include "story/tutorials/demonstration/ftue_animation.h"
#include <cmath>

static const Register<FtueBoardCreature> boardCreature("FtueBoardCreature");
static const Register<FtueEgg> egg("FtueEgg");
static const Register<FtueParakeet> parakeet("FtueParakeet");
static const Register<FTUEObstacleBuilder> obstacleBuilder("FTUEObstacleBuilder");

static void Ignore(const Component& creature, const FTUEAnimClip& clip) {
    Log::Debug(&creature, "No animation handling for state: {0}", engine::NameOf(clip.Type));
}

// An animal without an entry, or without a prefab name, is never asked for, so the callback
// doesn't run and the owner goes on without an animator.
static void SpawnAnimal(Component& owner, std::string_view animal, AssetLoader::SpawnCB callback) {
    auto* data = AnimalConfig::Find(animal);
    auto name = data ? data->GetPrefabName(PrefabType::LoRes) : "";
    if (!name.empty()) FTUEAnimalLoader::Spawn(&owner.Object(), name, std::move(callback));
}

// ---------------------------------------------------------------------- Walkers

void FtueBoardCreature::Describe(Fields& fields) { fields("CreatureType", Creature); }

void FtueBoardCreature::OnCreated() {
    auto arrived = [this](Ref<SceneObject> creature) { OnLoaded(creature); };
    switch (Creature) {
    case CreatureType::Lion: return SpawnAnimal(*this, PlayerState::GetCurrentAnimal(), arrived);
    case CreatureType::Hare: return SpawnAnimal(*this, "hare", arrived);
    case CreatureType::Tortoise: return SpawnAnimal(*this, "tortoise", arrived);
    }
    // Reached just for a value outside the three, as each case returns.
    Log::Error(this, "Unknown creature type: {0}", engine::NameOf(Creature));
}

void FtueBoardCreature::OnLoaded(const Ref<SceneObject>& creature) {
    if (!creature) return;
    _animator = creature->FindBelow<engine::Animator>(Self::Include);
    auto& name = creature->Name();
    bool isWalker = name.find("Tortoise") != name.npos || name.find("Hare") != name.npos;
    // Set for animals of the player alone, so PlayHappy does nothing for a tortoise or hare and
    // doesn't disturb the states they walk with.
    if (creature->Find<AnimalBase>() && !isWalker) _animation = _animator;
    if (_animator) _animator->SetBool("IsInIdle", true);
    // OnEnabled may have called this before the animal was there, when it had no effect. So it is
    // called once more.
    PlayHappy();
}

void FtueBoardCreature::PlayHappy() {
    if (_animation) _animation->Play("W_Idle_Happy_01");
}

void FtueBoardCreature::OnClipStarted(const FTUEAnimClip& clip) {
    if (!_animator) return;
    switch (clip.Type) {
    case AnimationType::IDLE:
        // It gets over what it has lost.
        _animator->SetBool("Defeat", false);
        return _animator->SetTrigger("FtueIdle");
    case AnimationType::MOVE: return Walk(clip);
    case AnimationType::CELEBRATE: return _animator->SetTrigger("Celebrate");
    // A flag rather than a trigger: it holds through later clips until IDLE clears it.
    case AnimationType::DEFEAT: return _animator->SetBool("Defeat", true);
    case AnimationType::SLEEP:
        return ShowRival(EffectCatalogue::Get(EffectId::FTUERivalZsEffect), clip.Duration, 2, "FtueSleep");
    case AnimationType::READY_TO_MOVE:
        return ShowRival(EffectCatalogue::Get(EffectId::FTUERivalChargeEffect), clip.Duration, 1, "Unfreeze");
    default: Ignore(*this, clip);
    }
}

// To the right wherever the column differs, else up or down.
void FtueBoardCreature::Walk(const FTUEAnimClip& clip) {
    auto piece = Object().FindAbove<FTUEAnimation>();
    if (!piece) return;
    // From board units to cells: a piece at (0, -70) gives (0 + 70) / 70 = 1 and (-70 + 70) / 70 =
    // 0, so column 1 in row 0. Rounding absorbs small offsets; -0.3 still counts as column 1.
    Vector3 place = (piece->Object().LocalPosition() - FTUEAnimClip::BOARD_ORIGIN) / float(FTUEAnimClip::TILE_SIZE);
    long column = std::lround(place.x), row = std::lround(place.y);
    // A move to the cell it already stands on starts no walk.
    if (column == clip.ShiftX && row == clip.ShiftY) return;
    const char* way = clip.ShiftY > row ? "WalkUp" : "WalkDown";
    if (column != clip.ShiftX) way = "WalkRight";
    _animator->SetBool("IsInIdle", true);
    _animator->SetBool(way, true);
    // The callback holds the animator and a string literal, not the creature, so it needs nothing
    // of this object's members when the clip's time is up.
    engine::After(&Object(), clip.Duration, [animator = _animator, way] { animator->SetBool(way, false); });
}

// Needs an animator, which OnClipStarted has checked. The effect lasts as long as the clip.
void FtueBoardCreature::ShowRival(const EffectData& kind, float duration, int movesLeft, std::string_view trigger) {
    // A pooled one would go with the panel.
    auto data = kind;
    // Changed in the copy, so that the caller's entry keeps its own setting.
    data.SpawnFromPool = false;
    // Drawn animals stand on their origin; what they feel shows at their head.
    auto body = _animator->Object().FindBelow<engine::Renderer>(Self::Include);
    engine::Bounds figure = body ? body->WorldBounds() : engine::Bounds{_animator->Object().Position(), {}};
    // The centre plus 0.4 of the height is nine tenths of the way up: a figure from 0 to 100 has
    // its centre at 50 and gets the effect at 90. Without a renderer the size is zero and the
    // place is the animator's own.
    Vector3 place = figure.center + Vector3(0, figure.size.y * 0.4f, 0);
    auto effect = ParticleManager::Play(data, place, {}, -1, &Object());
    if (effect) {
        effect->Object().SetLocalScale(data.Size);
        effect->Object().Add<EffectSelfDestruct>()->StartSelfDestruct(duration);
    }
    // The number comes before the trigger, so a transition that reads it finds the new one.
    _animator->SetInt("NumSwapsUntilRivalMove", movesLeft);
    _animator->SetTrigger(trigger);
}

// ---------------------------------------------------------------------- The egg

void FtueEgg::OnCreated() {
    FTUEAnimalLoader::Spawn(&Object(), "pfPenguinEgg.prefab", [this](Ref<SceneObject> found) {
        _eggObj = found;
        auto animator = found ? found->Find<engine::Animator>() : nullptr;
        if (animator) animator->Play("Idle", 0, 1);
    });
}

void FtueEgg::OnClipStarted(const FTUEAnimClip& clip) {
    if (!_eggObj) return;
    if (clip.Type == AnimationType::IDLE) _eggObj->SetActive(true);
    // Hidden, not destroyed, so that an IDLE clip of the next round can bring it back.
    if (clip.Type == AnimationType::BREAK) _eggObj->SetActive(false);
}

// ---------------------------------------------------------------------- The parakeet

void FtueParakeet::OnCreated() {
    SpawnAnimal(*this, "parakeet", [this](Ref<SceneObject> bird) {
        _animator = bird ? bird->FindBelow<engine::Animator>(Self::Include) : nullptr;
    });
}

void FtueParakeet::OnClipStarted(const FTUEAnimClip& clip) {
    if (!_animator) return;
    switch (clip.Type) {
    case AnimationType::IDLE:
    case AnimationType::CHILDRENACTIVE:
        // An IDLE clip that follows REVEAL must not put the bird back under the cells, so the flag
        // guards it until a FADE or CHILDRENINACTIVE clip clears it.
        if (!_isRevealed) HideBelowSquare();
        return;
    case AnimationType::FADE:
    case AnimationType::CHILDRENINACTIVE:
        // Otherwise a flight still under way would go on moving the object after the next IDLE
        // clip has placed it.
        engine::CancelTweens(&Object());
        _isRevealed = false;
        return;
    case AnimationType::REVEAL: return FlyOut();
    default: Ignore(*this, clip);
    }
}

void FtueParakeet::HideBelowSquare() {
    constexpr Vector3 startLocalPos{0.5f, -1, 0};
    // Undoes the growth to 2.5 from an earlier FlyOut.
    _animator->Object().SetLocalScale(1);
    // Half a cell to the right and one down, which is (35, -70).
    Object().SetLocalPosition(startLocalPos * float(FTUEAnimClip::TILE_SIZE));
    _animator->Play("Hidden2x2");
}

void FtueParakeet::FlyOut() {
    constexpr float seconds = 0.5f, size = 2.5f;
    _isRevealed = true;
    _animator->SetTrigger("FlyIdle");
    // From (35, -70) to (0, -70): it slides half a cell to the left while it grows.
    engine::MoveLocal(&Object(), {0, -FTUEAnimClip::TILE_SIZE, 0}, seconds).With(Ease::InOutQuad);
    engine::Scale(&_animator->Object(), size, seconds).With(Ease::InOutQuad);
}

// ---------------------------------------------------------------------- The cloud

void FTUEObstacleBuilder::Describe(Fields& fields) {
    ENGINE_FIELDS(cloudObject, cloudLayerFront, cloudLayerMid, cloudLayerBack, cloudOscillateAmp,
                  cloudOscillateFrequency, cloudOffsetDelay);
}

void FTUEObstacleBuilder::OnCreated() {
    // One missing layer keeps the other two still as well.
    if (!cloudLayerFront || !cloudLayerMid || !cloudLayerBack)
        return Log::Error(this, "FTUE Cloud layers not attached to {0}", Object().Name());
    float delay = 0;
    for (auto& layer : {cloudLayerFront, cloudLayerMid, cloudLayerBack}) {
        auto drift = [layer, start = layer->LocalPosition(), radius = cloudOscillateAmp](float turn) {
            float angle = 2 * engine::Pi * turn;
            // The place is reckoned from the layer's start, not from where it is now, so errors
            // don't add up. Turn 0 is straight above the start by the radius, 0.25 is to the right
            // of it, and 1 meets 0 again, so a repeat joins without a jump.
            layer->SetLocalPosition(start + Vector3(std::sin(angle), std::cos(angle), 0) * radius);
        };
        engine::Schedule->Value(layer, 0.f, 1.f, cloudOscillateFrequency, drift).Delay(delay).Repeat(-1);
        // With the default of 0.1 the layers set off at 0, 0.1 and 0.2 seconds.
        delay += cloudOffsetDelay;
    }
}

void FTUEObstacleBuilder::OnClipStarted(const FTUEAnimClip& clip) {
    // Whatever clip isn't BREAK shows the cloud again, so a new round needs no step of its own for
    // that.
    if (cloudObject) cloudObject->SetActive(clip.Type != AnimationType::BREAK);
}
