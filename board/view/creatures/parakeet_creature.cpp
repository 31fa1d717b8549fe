/*
 * Keeps a bird hidden under the ice until it is freed, then flies it to the goal. Init ties it to
 * the level and its moves and hides it. RevealFromIce shows it and picks a random path; BreakOut
 * plays that path and lets it grow, and after the reveal FlyToNest takes it to the goal, where it
 * is destroyed. The flags on its animator show how the level is going.
 */
#include "board/view/creatures/parakeet_creature.h"
#include "board/level/board_util.h"
#include "board/level/in_game_model.h"
#include "board/model/board_config.h"
#include "board/view/board_scene.h"
#include "core/constants/layers.h"
#include "core/constants/sfx_names.h"
#include "core/util/objects.h"
#include "effects/particle_manager.h"
#include "engine/animation/animator.h"
#include "services/sound_manager.h"

static const Register<ParakeetCreature> registered("ParakeetCreature");

// Each pair holds the animator state to play and the clip whose length RouteToDestination looks
// up.
const ParakeetPath ParakeetCreature::Paths[9] = {
    {"FlightPath1", "Path_01"}, {"FlightPath2", "Path_02"}, {"FlightPath3", "Path_03"},
    {"FlightPath4", "Path_04"}, {"FlightPath5", "Path_05"}, {"FlightPath6", "Path_06"},
    {"FlightPath7", "Path_07"}, {"FlightPath8", "Path_08"}, {"FlightPath9", "Path_09"}};

void ParakeetCreature::Describe(Fields& fields) { ENGINE_FIELDS(MyAnimator); }

void ParakeetCreature::Init(int width, int height, int id) {
    if (auto* level = BoardUtil::InGameModel()) {
        _level = *level;
        _moves = level->MyMovesModel.get();
        // The registrations come before the check for an animator, so they exist even if Init
        // stops there. OnDestroyed takes them back in either case.
        level->GoalCompletedEvent.Register(this, &ParakeetCreature::OnGoalsCompleted);
        if (_moves) {
            _moves->OutOfMovesEvent.Register(this, &ParakeetCreature::OnOutOfMoves);
            _moves->MovesAddedEvent.Register(this, &ParakeetCreature::OnMovesAdded);
        }
    }
    if (!MyAnimator) MyAnimator = Object().FindBelow<engine::Animator>(Self::Include, Hidden::Include);
    if (!MyAnimator) return;
    Id = id;
    HiddenWidth = width;
    HiddenHeight = height;
    Object().SetActive(true);
    // The longer side counts: a hiding place of 2 by 3 gives a scale of 3.
    Object().SetLocalScale(float(std::max(width, height)));
    Object().SetParent(BoardScene::GameBoard());
    FindRenderers();
    SetSortingLayer(GameConst::SPRITE_LAYER_GAMEPIECE_LAST, 0, 0);
    // Stays inactive until RevealFromIce.
    Object().SetActive(false);
}

void ParakeetCreature::OnDestroyed() {
    if (_level) _level->GoalCompletedEvent.UnRegister(this, &ParakeetCreature::OnGoalsCompleted);
    if (!_moves) return;
    _moves->OutOfMovesEvent.UnRegister(this, &ParakeetCreature::OnOutOfMoves);
    _moves->MovesAddedEvent.UnRegister(this, &ParakeetCreature::OnMovesAdded);
}

// ---------------------------------------------------------------------- The flight

void ParakeetCreature::RevealFromIce() {
    CGUtil::SetLayerAll(&Object(), GameConst::UL_BOARD);
    Object().SetActive(true);
    // From here on OnOutOfMoves and OnMovesAdded have an effect.
    IsFreeFromBoard = true;
    if (MyAnimator) BreakOut(Paths[engine::Chance->Range(0, int(std::size(Paths)))]);
    SoundManager::PlaySFX(SFXNames::PARAKEET_BREAKFREE);
}

void ParakeetCreature::BreakOut(const ParakeetPath& path) {
    auto& config = BoardConfig::instance();
    Object().SetRotation({});
    Object().SetPosition(Object().Position() - Vector3(0, config.ParakeetFinalScale / 2, 0));
    ParticleManager::Play(EffectId::BirdRevealEffect, Object().Position() - Vector3(0, 0, 5));
    RouteToDestination(path);
    // Lifts it out of the layer for game pieces that Init had set, for the flight.
    SetSortingLayer(GameConst::SPRITE_LAYER_FOREGROUND, 0, 0);
    Grow();
    // The flight gets what the reveal leaves over, so landing comes LANDING_SECONDS after the
    // start. If that were 4 and the reveal took 1, the flight would last 3.
    After(config.ParakeetRevealSeconds, [this, &config] { FlyToNest(LANDING_SECONDS - config.ParakeetRevealSeconds); });
}

// Starts the state and returns the length of its clip in seconds. It is 0 without an animator, a
// state name or a clip of that name. BreakOut doesn't use the result.
float ParakeetCreature::RouteToDestination(const ParakeetPath& path) {
    if (!MyAnimator || path.StateName.empty()) return 0;
    MyAnimator->Play(path.StateName);
    float seconds = 0;
    if (auto& controller = MyAnimator->GetController())
        for (auto& clip : controller->Clips())
            if (clip->Name == path.AnimationName) seconds = clip->Length;
    return seconds;
}

void ParakeetCreature::Grow() {
    int largest = std::max(HiddenWidth, HiddenHeight);
    float seconds = BoardConfig::instance().ParakeetInitialScaleSeconds;
    // Never smaller than 3: a bird of 1 by 2 grows to 3, one of 4 by 2 to 4.
    engine::Scale(&Object(), float(largest > 2 ? largest : 3), seconds).With(Ease::InOutQuad);
    // Taking away its own local height brings it level with its parent, provided the parent is
    // neither turned nor scaled.
    Vector3 down = Object().Position() - Vector3(0, Object().LocalPosition().y, 0);
    engine::Move(&Object(), down, seconds).With(Ease::InOutQuad);
}

void ParakeetCreature::FlyToNest(float seconds) {
    auto& config = BoardConfig::instance();
    engine::Move(&Object(), BoardScene::GetGoalPos(BlockTypes::POPSICLE) - Vector3(0, 4.4f, 0), seconds)
        .With(Ease::InCubic)
        .Then(this, [this] {
            // Its sound has no owner, since the bird is gone by then.
            SoundManager::PlaySFX(SFXNames::PARAKEET_LAND, 0.25f);
            // Destroying it ends in OnDestroyed, which takes back the registrations from Init.
            engine::Destroy(&Object());
        });
    // Taking away a half lets it turn either way: a share of 0.75 and a range of 60 give 15
    // degrees, a share of 0.25 gives -15.
    float turn = (engine::Chance->Share() - 0.5f) * config.ParakeetLandingRotationRange;
    engine::Turn(&Object(), {0, turn, 0}, seconds);
    engine::Scale(&Object(), config.ParakeetFinalScale, seconds);
    SoundManager::PlaySFX(SFXNames::PARAKEET_FLY);
}

// ---------------------------------------------------------------------- What it feels

void ParakeetCreature::OnOutOfMoves() {
    // A bird still in the ice shows no defeat.
    if (MyAnimator && IsFreeFromBoard) MyAnimator->SetBool("IsDefeated", true);
}

void ParakeetCreature::OnMovesAdded() {
    if (!MyAnimator || !IsFreeFromBoard) return;
    // Defeat is cleared before the trigger is set, so the glad reaction doesn't meet a figure
    // still marked as beaten.
    MyAnimator->SetBool("IsDefeated", false);
    MyAnimator->SetBool("IsUninterruptable", false);
    MyAnimator->SetTrigger("PositiveReact");
}

void ParakeetCreature::OnGoalsCompleted() {
    // Unlike the two above, this doesn't ask whether the bird is free.
    if (MyAnimator) MyAnimator->SetBool("IsVictorious", true);
}
