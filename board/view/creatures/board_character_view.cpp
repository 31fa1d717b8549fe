/*
 * Loads the animated figure of a walker and turns its steps and moods into animator parameters.
 * After a spawn, Load asks for the name, brings the prefab and tells the listeners; OnDespawned
 * takes it all down again. The figure hangs below _creature, which is what slides between cells
 * and gets mirrored, while flights move the figure itself. Without an animator, Set and Trigger do
 * nothing, so moods may be asked for before the figure is there.
 */
#include "board/view/creatures/board_character_view.h"
#include "app/config/animals/animal_config.h"
#include "board/level/board_util.h"
#include "board/model/board_config.h"
#include "board/model/board_game.h"
#include "board/rules/companion/companion_and_rival.h"
#include "board/view/board_scene.h"
#include "board/view/board_view.h"
#include "board/view/tile_view.h"
#include "core/constants/layers.h"
#include "core/constants/sfx_names.h"
#include "core/util/objects.h"
#include "engine/animation/animator.h"
#include "engine/base/clock.h"
#include "engine/render/renderer.h"
#include "services/assets/asset_loader.h"
#include "services/sound_manager.h"
#include <cmath>

static const Register<BoardCharacterView> registered("BoardCharacterView");

// Figures stand on the lower edge of their cell.
constexpr Vector3 rest(0, -0.5f, 0);

// The arc of a flight, and how far the flock comes and goes.
constexpr float arcHeight = 4;
constexpr Vector2 flightWay(10, 5);

void BoardCharacterView::Describe(Fields& fields) {
    fields("OnSpawned", &BoardCharacterView::OnSpawned);
    fields("OnDespawned", &BoardCharacterView::OnDespawned);
}

void BoardCharacterView::Init(std::string_view animalName, int column, int trophyColumn) {
    _animalName = animalName;
    _trophyX = trophyColumn;
    // A start in the trophy's own column counts as not left: column 3 with the trophy in 7 gives
    // true, 7 with 7 gives false.
    _isStartingPositionLeftOfTrophy = column < trophyColumn;
}

// ---------------------------------------------------------------------- It comes and goes

void BoardCharacterView::OnSpawned() {
    // A repeated call does nothing until OnDespawned has cleared the flag.
    if (std::exchange(_initialized, true)) return;
    Object().SetActive(true);
    for (auto& child : Object().Children()) child->SetActive(true);
    // In the editor the piece keeps its own picture: no figure is loaded, and SpawningEvent and
    // SpawnedEvent aren't raised.
    if (IBoardGame::Get().IsLevelEditorActive()) return;
    _creature = nullptr;
    _thisAnimator = nullptr;
    // By then the piece knows its cell.
    After(0, [this] { Load(); });
}

void BoardCharacterView::Load() {
    // Init has to be called by a listener of this event at the latest, since the name is read
    // right after it.
    SpawningEvent.Invoke();
    if (_animalName.empty()) return;
    auto* data = AnimalConfig::Find(_animalName);
    auto name = _animalName == Flock ? "pfFlock_Board.prefab" : data ? data->GetPrefabNameHiLo(false) : "";
    // An unknown animal still counts as spawned, as does one whose prefab fails to load. The
    // listeners can then follow the board without a figure.
    if (name.empty()) return SpawnedEvent.Invoke();
    AssetLoader::Spawn<BoardAnimalLoader>(&Object(), name, [this](Ref<SceneObject> figure) {
        if (figure) Place(figure);
        SpawnedEvent.Invoke();
    });
}

void BoardCharacterView::Place(const Ref<SceneObject>& figure) {
    constexpr float birdScale = 0.75f;
    _animalGo = figure;
    _creature = CGUtil::FindChildRecursive(&Object(), COMPANION_OBJECT_NAME);
    if (!_creature) return;
    figure->SetParent(_creature, Keep::LocalValues);
    _creature->SetLocalPosition(rest);
    figure->SetLocalPosition({});
    // The flock waits hidden, 10 to the side and 5 above its place, until FlyIn switches it on.
    if (_animalName == Flock) {
        figure->SetLocalScale(birdScale);
        figure->SetLocalPosition({-flightWay.x, flightWay.y, 0});
        figure->SetActive(false);
    }
    HidePicture();
    // The flock is switched off by now, so the search has to include hidden objects.
    _thisAnimator = figure->FindBelow<engine::Animator>(Self::Include, Hidden::Include);
    if (_thisAnimator) _thisAnimator->Play("IntroIdle");
    // An unmirrored figure looks to the right, which is towards the trophy for one that starts
    // left of it.
    Mirror(!_isStartingPositionLeftOfTrophy);
    ResetSleepyTimer();
}

// The picture of the piece is what levels are made with.
void BoardCharacterView::HidePicture() {
    if (auto piece = Object().Find<BlockView>(); piece && piece->GetSpriteRenderer())
        piece->GetSpriteRenderer()->SetEnabled(false);
    for (auto& part : _animalGo->FindAllBelow<engine::Sprite>(Self::Include, Hidden::Include))
        part->Masking = BoardScene::GetSpriteMaskInteraction(engine::MaskMode::Inside);
    FindRenderers();
    // In front of pieces that stand out for a moment.
    SetSortingLayer(GameConst::SPRITE_LAYER_FOREGROUND, 0, _animalName == Hare ? -12 : -15);
}

void BoardCharacterView::OnDespawned() {
    if (!std::exchange(_initialized, false)) return;
    // Routines and tweens are stopped first, because their callbacks use the figure that is given
    // back below.
    StopRoutines();
    engine::CancelTweens(&Object());
    engine::CancelTweens(_creature);
    engine::CancelTweens(_animalGo);
    _creature = nullptr;
    _thisAnimator = nullptr;
    _isSleeping = false;
    // Raised while the animator is already none, so moods that listeners set on their way out
    // change nothing.
    DespawnedEvent.Invoke();
    AssetLoader::DespawnAll(&Object());
    _animalGo = nullptr;
}

// ---------------------------------------------------------------------- How it looks

void BoardCharacterView::Set(std::string_view parameter, bool value) {
    if (_thisAnimator) _thisAnimator->SetBool(parameter, value);
}
void BoardCharacterView::Trigger(std::string_view parameter) {
    if (_thisAnimator) _thisAnimator->SetTrigger(parameter);
}

void BoardCharacterView::Mirror(bool isMirrored) {
    if (!_creature) return;
    Vector3 scale = _creature->LocalScale();
    // Only _creature is flipped. The figure below it keeps its own scale, such as the 0.75 of the
    // flock.
    scale.x = isMirrored ? -1 : 1;
    _creature->SetLocalScale(scale);
}

Tween BoardCharacterView::Fly(Vector2 way, float seconds) {
    // The start is taken once, when the flight begins. Halfway through a way of (10, 5) the figure
    // is 5 to the right and 2.5 + 4 = 6.5 up. The sine is 0 at both ends, so the arc doesn't move
    // the landing. _animalGo must be there.
    auto fly = [figure = _animalGo, from = _animalGo->Position(), way](float time) {
        figure->SetPosition(from + way * time + Vector3(0, arcHeight * std::sin(engine::Pi * time), 0));
    };
    return engine::Schedule->Value(_animalGo, 0.f, 1.f, seconds, fly);
}

// ---------------------------------------------------------------------- Walking

void BoardCharacterView::PlayIntro() {
    constexpr float untilTheHead = 0.75f, untilTheBirds = 0.5f;
    if (!_thisAnimator) return;
    if (_animalName == Flock) {
        After(untilTheBirds, [this] { FlyIn(); });
        return;
    }
    _thisAnimator->Play("TutorialComplete");
    After(untilTheHead, [] { SoundManager::PlaySFX(SFXNames::TURTLE_POP_OUT); });
}

void BoardCharacterView::FlyIn() {
    constexpr float seconds = 0.8f;
    // Tested again, since this runs half a second after PlayIntro and the figure may have gone by
    // then.
    if (!_thisAnimator) return;
    _animalGo->SetActive(true);
    _thisAnimator->Play("Entrance_TutorialComplete");
    Fly({flightWay.x, -flightWay.y}, seconds).Then(this, [] { SoundManager::PlaySFX(SFXNames::ANIMAL_BOOSTER_LAND); });
}

void BoardCharacterView::PlayFocalShift(const Ref<TileView>& cell) {
    auto piece = Object().Find<BlockView>();
    if (piece && cell) cell->SetBlockAtLayer(TileModel::COMPANION_LAYER, piece);
}

void BoardCharacterView::SetWalk(const Step& step) {
    constexpr float hurry = 1.5f;
    auto* board = BoardUtil::BoardModel();
    _wasLastWalkVertical = step.to.x == step.from.x;
    // A step to the left is mirrored. One straight up or down turns the figure towards the trophy
    // instead, so it is mirrored unless it is left of it.
    Mirror(step.to.x < step.from.x || (_wasLastWalkVertical && !step.isLeftOfTrophy));
    if (!_thisAnimator) return;
    // From two steps on, as in BoardCharacter::Hurried. Change both together.
    _thisAnimator->Speed = board && board->Walkers.TotalCompanionSteps() > 1 ? hurry : 1;
    _thisAnimator->SetInt("StepsLeft", step.stepsLeftInDirection);
    // Means any step along a row. One to the left sets it too, and Mirror does the rest.
    Set("WalkRight", step.from.y == step.to.y);
    Set("WalkUp", step.from.y < step.to.y);
    Set("WalkDown", step.from.y > step.to.y);
    Set("IsBreaking", step.isBlocked);
}

void BoardCharacterView::AnimateStep(const Step& step) {
    auto complete = [this] { AnimationCompletedEvent.Invoke(); };
    // The figure stays in place and pushes for the length of the step. The end is reported each
    // time, even when there is no figure to show it.
    if (step.isBlocked) {
        Step push = step;
        push.stepsLeftInDirection = 0;
        SetWalk(push);
        After(step.seconds, complete);
        return;
    }
    if (!_creature) return;
    // It still stands where it was.
    engine::CancelTweens(_creature);
    // The piece already belongs to the new cell, so the figure is set back by the way between the
    // two. For a step from x = 2 to 3 it starts at -1 and slides to 0. If the step before was cut
    // off at -0.2, it starts at -1.2, and no jump is seen.
    _creature->SetLocalPosition(_creature->LocalPosition() + step.from - step.to);
    auto walk = engine::MoveLocal(_creature, rest, step.seconds);
    // A run of three free steps reports once, after the third.
    if (step.isLast) walk.Then(this, complete);
    if (!_thisAnimator) return;
    SetWalk(step);
    SoundManager::PlaySFX(SFXNames::TURTLE_FOOTSTEP);
}

void BoardCharacterView::EndAnim(int column) {
    if (!_thisAnimator) return;
    _thisAnimator->Speed = 1;
    _thisAnimator->SetInt("StepsLeft", 0);
    for (auto walk : {"WalkRight", "WalkUp", "WalkDown", "IsBreaking"}) Set(walk, false);
    // After a walk up or down the figure turns to the trophy: in column 4 with the trophy in 6 it
    // looks right, in column 8 it is mirrored. In the trophy's own column it stays as it is.
    if (column != _trophyX && _wasLastWalkVertical) Mirror(column >= _trophyX);
}

void BoardCharacterView::JumpOffBoard() {
    constexpr float seconds = 0.65f;
    constexpr int onAndOn = 5;
    if (!_animalGo) return;
    // Taken from its parent, so that it no longer moves with the piece while it flies.
    _animalGo->SetParent(nullptr);
    Fly(flightWay, seconds).Then(this, [this] { AssetLoader::Despawn(&Object(), _animalGo); });
    // The flight and the return of the figure go on without an animator; only the poses need one.
    if (!_thisAnimator) return;
    _thisAnimator->Play("Exit");
    _thisAnimator->SetInt("StepsLeft", onAndOn);
    Set("WalkRight", true);
    for (auto other : {"WalkUp", "WalkDown", "IsBreaking"}) Set(other, false);
}

// ---------------------------------------------------------------------- Moods

void BoardCharacterView::OnUpdate() {
    if (!_thisAnimator || engine::Time->GameTime() <= _nextSleepyTime) return;
    // One that already sleeps only gets a new time, so the trigger isn't set again every frame.
    if (!_isSleeping) FallAsleep();
    ResetSleepyTimer();
}
void BoardCharacterView::ResetSleepyTimer() {
    _nextSleepyTime = engine::Time->GameTime() + double(BoardConfig::instance().SleepyIdleSeconds);
}
void BoardCharacterView::FallAsleep() {
    _isSleeping = true;
    Trigger("FallAsleep");
}
void BoardCharacterView::WakeUp() {
    // Only clears the mark and starts the wait anew. The caller has to bring the animator out of
    // its sleep, as Poke and PlayInBetween do.
    _isSleeping = false;
    ResetSleepyTimer();
}
void BoardCharacterView::Poke(std::string_view sound) {
    WakeUp();
    Trigger("Poke");
    SoundManager::PlaySFX(sound);
}

void BoardCharacterView::PlayInBetween(std::string_view state) {
    // Only a figure at rest is interrupted. During a walk or another reaction the request is
    // dropped.
    if (!_thisAnimator || (_thisAnimator->State() != "Idle" && _thisAnimator->State() != "Sleep")) return;
    WakeUp();
    _thisAnimator->CrossFadeSeconds(state, 0.08f);
}

void BoardCharacterView::SetDetermined(bool isDetermined) {
    // The mark is set without the trigger: OnUpdate then leaves out FallAsleep, which would break
    // the mood, until WakeUp clears it. SetScaredToLose does the same.
    _isSleeping = true;
    Set("DeterminedIdle", isDetermined);
}
void BoardCharacterView::SetScaredToLose(bool isScared) {
    _isSleeping = true;
    Set("ScaredIdle", isScared);
}
void BoardCharacterView::PositiveReact() { Trigger("PositiveReact"); }
void BoardCharacterView::PlayShoeCollected() {
    SoundManager::PlaySFX(SFXNames::TOKEN_REACHES_TURTLE);
    PositiveReact();
}
void BoardCharacterView::PlayRivalAdvance(bool isScared) {
    Trigger("NegativeReact");
    // Set directly and not by SetScaredToLose, so the sleep mark stays as it was.
    Set("ScaredIdle", isScared);
}
void BoardCharacterView::PlayMovesPurchased() {
    // Defeat is a lasting value, not a trigger, and would hold until it is cleared here. The extra
    // animation plays only for animals that have it.
    Set("Defeat", false);
    if (_thisAnimator && _thisAnimator->HasState("PlayOnAnim")) _thisAnimator->Play("PlayOnAnim");
}
void BoardCharacterView::PitfallIn() { Trigger("PitfallIn"); }
void BoardCharacterView::PitfallOut() { Trigger("PitfallOut"); }
void BoardCharacterView::Celebrate() {
    Trigger("Celebrate");
    SoundManager::PlaySFX(SFXNames::TURTLE_REACH_TROPHY);
}
void BoardCharacterView::DeclareDefeat() { Set("Defeat", true); }

void BoardCharacterView::Freeze() {
    // The value comes before the trigger, so that the change it starts already finds the new
    // state. Unfreeze keeps the same order.
    Set("IsFrozen", true);
    Trigger("Freeze");
}
void BoardCharacterView::Unfreeze() {
    Set("IsFrozen", false);
    Trigger("Unfreeze");
}
void BoardCharacterView::SetNumSwapsUntilRivalMove(int count) {
    if (!_thisAnimator) return;
    _thisAnimator->SetInt("NumSwapsUntilRivalMove", count);
    // Who was awake for two runs in a row has had no use for it.
    if (count > 1) _thisAnimator->ResetTrigger("CanRivalAwake");
}
// Stays pending until the animator uses it, or until SetNumSwapsUntilRivalMove gets a count above
// 1; a count of 1 or 0 leaves it.
void BoardCharacterView::SetRivalReadyToWake() { Trigger("CanRivalAwake"); }
