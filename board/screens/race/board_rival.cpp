/*
 * Shows on the board what the model decides about the rival: it runs, sleeps, freezes and thaws,
 * while a bubble counts the moves until its next run. The model's events drive it, and the count
 * goes through onMovesChanged, which also derives from it when the rival is ready and when it
 * thaws. A freeze begins in onExtraMovesAdded, takes hold after a delay in applyFreezeToRival and
 * ends in Thaw. SetMyState passes changes on to BoardRivalAnimationEvents on the figure; that
 * starts its effects when a clip calls it, and stops them on a clip's call or a change of state.
 */
#include "board/screens/race/board_rival.h"
#include "board/level/board_util.h"
#include "board/level/in_game_model.h"
#include "board/model/board_config.h"
#include "board/powers/boosters/ice_chamber_controller.h"
#include "board/rules/companion/companion_and_rival.h"
#include "board/screens/out_of_moves_controller.h"
#include "board/screens/race/rival_sleep_bubble.h"
#include "board/view/board_scene.h"
#include "board/view/board_view.h"
#include "board/view/creatures/ice_chamber.h"
#include "board/view/creatures/rival_mesh_materials.h"
#include "board/view/mode_input_utils.h"
#include "board/view/tile_view.h"
#include "core/constants/resource_names.h"
#include "core/constants/sfx_names.h"
#include "core/events/global_event.h"
#include "core/util/objects.h"
#include "core/util/spawn.h"
#include "effects/particle_manager.h"
#include "services/sound_manager.h"

static const Register<BoardRival> registered("BoardRival");
static const Register<BoardRivalAnimationEvents> events("BoardRivalAnimationEvents");

// Used for the blend into ice, the blend back and the wait before the default material returns;
// these have to agree.
constexpr float freezeSeconds = 0.3f;

void BoardRival::Describe(Fields& fields) {
    BoardCharacter::Describe(fields);
    ENGINE_FIELDS(IceChamberPrefab, IceChamberControllerPrefab);
}

void BoardRival::Introduce(BoardModel& board) {
    _view->Init(BoardCharacterView::Hare, board.Walkers.GetRivalLocation().x, board.Walkers.GetRivalTrophyLocation().x);
}

const BoardModel::Path& BoardRival::Way() const { return _board->Walkers.CurrentRivalPathForFocalPoint; }

// Only a real change is passed on, so repeated calls do no harm. The state is kept even while
// there is no figure to tell.
void BoardRival::SetMyState(RivalState state) {
    if (std::exchange(_myState, state) != state && _rivalAnimationEvents)
        _rivalAnimationEvents->rivalStateChanged(state);
}

// ---------------------------------------------------------------------- It comes and goes

void BoardRival::onSpawned() {
    constexpr float nearer = -12;
    Hear(_board->AdvanceRivalEvent, &BoardRival::onStep);
    Hear(_board->RivalStepAddedEvent, &BoardRival::onStepAdded);
    Hear(_board->RivalSwapsUntilMoveChangedEvent, &BoardRival::onMovesChanged);
    Hear(_board->RivalAddExtraMovesEvent, &BoardRival::onExtraMovesAdded);
    Hear(_board->RivalPlayAnimation, &BoardRival::onPlayRivalAnimation);
    Hear(_board->RivalPostCascadeActionEvent, &BoardRival::onPostCacadeRivalUpdate);
    Hear(_board->RivalBubbleGoalReachedEvent, &BoardRival::PopBubble);
    // Registered by hand, like GoToFocalPointEvent below, so onDespawned has to undo both.
    GlobalEvent->MovesPurchased.Register(this, &BoardRival::onMovesPurchased);
    if (auto* level = BoardUtil::InGameModel()) level->GoToFocalPointEvent.Register(this, &BoardRival::PopBubble);

    auto& figure = _view->Figure();
    _rivalAnimationEvents = figure ? figure->FindBelow<BoardRivalAnimationEvents>(Self::Include) : nullptr;
    _rivalMeshMaterials = figure ? figure->FindBelow<RivalMeshMaterials>(Self::Include) : nullptr;
    _bubble = CGUtil::Spawn<RivalSleepBubble>("Prefabs/" + std::string(GameConst::RIVAL_SLEEP_COUNTER_PREFAB));
    if (_bubble) _bubble->Object().SetParent(&BoardAround()->Object());
    // Called by hand, because the model's event comes only with a change. It needs the bubble and
    // the animation events set above: a count of 1 makes the rival ready at once.
    onMovesChanged(0, _board->Walkers.GetSwapsUntilRivalMove());
    auto tile = Cell();
    Vector3 place = tile ? tile->Object().Position() : Vector3();
    place.z += BoardScene::GetSpriteLayerOffset("Foreground") + nearer;
    auto& walkers = _board->Walkers;
    // The side towards the trophy: from x 2 to a trophy at 7 it is 1, from 7 to 2 it is -1. The
    // same column counts as right.
    ShowBubble(place, walkers.GetRivalTrophyLocation().x >= walkers.GetRivalLocation().x ? 1.f : -1.f);
}

void BoardRival::onDespawned() {
    GlobalEvent->MovesPurchased.UnRegister(this, &BoardRival::onMovesPurchased);
    if (auto* level = BoardUtil::InGameModel()) level->GoToFocalPointEvent.UnRegister(this, &BoardRival::PopBubble);
    // The exchange empties the member before the object goes, so nothing finds a destroyed bubble
    // through it. The same holds for the chamber.
    if (auto bubble = std::exchange(_bubble, nullptr)) engine::Destroy(&bubble->Object());
    if (auto chamber = std::exchange(_iceChamber, nullptr)) engine::Destroy(&chamber->Object());
    // The next level begins with another hare.
    engine::CancelTweens(this);
    _rivalAnimationEvents = nullptr;
    // Set directly, since the listener was let go just above and there is nobody to tell.
    _myState = RivalState::SLEEPING;
    _isFrozen = _isSleepingFromExtraMoves = _disableBubbleUpdate = false;
}

void BoardRival::onNextArea() {
    BoardCharacter::onNextArea();
    PopBubble();
    if (_board && _board->Walkers.RivalModeActive) ShowBubbleAgain();
}

// The bubble hangs on the board, not on the rival, so it doesn't follow the rival's visibility by
// itself.
void BoardRival::OnEnabled() { CGUtil::SetActive(_bubble, true); }
void BoardRival::OnDisabled() { CGUtil::SetActive(_bubble, false); }

void BoardRival::OnUpdate() {
    if (!_board || !_view) return;
    // However long the player thinks, it doesn't doze off while it is ready.
    if (_board->Walkers.GetSwapsUntilRivalRuns() == 1) _view->ResetSleepyTimer();
    if (!_isSleepingFromExtraMoves && ModeInputUtils::IsTouchUp(&Object())) poke();
    // Both are needed: a game that is over without the companion at its goal is no defeat of the
    // rival.
    if (_board->TopState() == BoardModel::TopBoardState::GAMEOVER && _board->Walkers.CompanionGoalComplete)
        _view->DeclareDefeat();
}
void BoardRival::poke() {
    if (_view && _myState == RivalState::SLEEPING) _view->Poke(SFXNames::HARE_SLEEPING);
}

// ---------------------------------------------------------------------- Its bubble

void BoardRival::ShowBubble(Vector3 place, float side) {
    Vector3 offset = BoardConfig::instance().RivalBubbleOffset;
    // The side mirrors x alone: an offset of (2, 3, 0) with side -1 becomes (-2, 3, 0).
    if (_bubble) _bubble->ShowBubble(place + Vector3(side * offset.x, offset.y, offset.z));
}

void BoardRival::ShowBubbleAgain() {
    if (!_bubble || !_view || !_board || _board->Walkers.RivalExitReached) return;
    auto& creature = _view->CreatureTransform();
    // The figure's x scale serves as the side, so a mirrored figure has its bubble on the other
    // side. Without a figure the 0 drops the sideways offset.
    ShowBubble(_view->Object().Position(), creature ? creature->LocalScale().x : 0);
    // Makes the next onPostCacadeRivalUpdate leave the text alone, unless onMovesChanged brings a
    // new number first.
    _disableBubbleUpdate = true;
}

void BoardRival::onMovesChanged(int frozenMoves, int moves) {
    // The ice that came with a present stays while that holds it.
    if (_board) frozenMoves = std::max(frozenMoves, _board->Walkers.RivalStuns());
    // With 2 frozen moves and 3 until the run, the count is 5; in the mode of extra moves it is 2,
    // the frozen ones alone.
    int count = _board && _board->Walkers.IsInExtraMovesMode ? frozenMoves : frozenMoves + moves;
    if (_bubble) _bubble->SetSwap(count, _isFrozen && frozenMoves > 0);
    // It may just have come back with the old number.
    _disableBubbleUpdate = false;
    if (!_isFrozen && count == 1) SetMyState(RivalState::READY_TO_MOVE);
    // Frozen, with 0 frozen moves and 3 until the run: the bubble shows 3, the test above is
    // skipped because the flag still stands, and Thaw lets the rival sleep. The view's number
    // below is then set, as the flag is gone.
    if (_isFrozen && frozenMoves == 0) Thaw(moves);
    // The count is already that of its next run while it waits for the pieces to fall, to run in this turn.
    bool isAboutToRun = _board && _board->Walkers.RivalCanWalk() && _board->Walkers.RivalStuns() == 0;
    if (!_isFrozen && _view) _view->SetNumSwapsUntilRivalMove(isAboutToRun ? 1 : count);
    // Hears of 0 as well. This class destroys the chamber only when a new one replaces it or the
    // rival despawns.
    if (_iceChamber) _iceChamber->SetMovesLeft(frozenMoves);
}

void BoardRival::onPostCacadeRivalUpdate(bool isReadyToWake) {
    if (!_disableBubbleUpdate && _bubble) _bubble->UpdateBubbleText();
    if (isReadyToWake && _view) _view->SetRivalReadyToWake();
    // Skipping lasts for one call only; the next one refreshes the text again.
    _disableBubbleUpdate = false;
}

void BoardRival::PopBubble() {
    if (_bubble) _bubble->PopBubble(true);
}

// ---------------------------------------------------------------------- It runs

void BoardRival::onStep(const BoardModel::Path&, const BoardModel::WalkerStep& step) {
    constexpr float untilItLaughs = 0.3f;
    auto& walkers = _board->Walkers;
    int untilNextRun = walkers.GetSwapsUntilRivalMove();
    bool runsAgain = untilNextRun == 1;
    _view->SetNumSwapsUntilRivalMove(untilNextRun);
    if (step.IsBlocked) {
        // In the middle of its run: nothing else ends that.
        if (_myState == RivalState::MOVING) {
            _view->EndAnim(walkers.GetRivalLocation().x);
            ShowBubbleAgain();
        }
        // One that runs again with the next move keeps its state, so it stays ready.
        if (!runsAgain) SetMyState(RivalState::SLEEPING);
    } else {
        float seconds = Hurried(BoardConfig::instance().RivalMoveSeconds);
        Walk(step.From, step.To, step.StepsLeft, step.StepsLeft, false,
             walkers.GetRivalLocation().x < walkers.GetRivalTrophyLocation().x, seconds);
        SetMyState(RivalState::MOVING);
        PopBubble();
        // After the last step of a run it falls asleep, but only when the walk on screen is over.
        // At the exit it has won, and before another run it has to stay awake.
        if (step.StepsLeft == 0 && !walkers.RivalExitReached && !runsAgain)
            After(seconds, [this] { SetMyState(RivalState::SLEEPING); });
    }
    // Also for a blocked step.
    SoundManager::PlaySFX(SFXNames::HARE_HAPPY, untilItLaughs);
}

void BoardRival::onStepAnimationComplete() {
    if (!_board) return;
    _view->EndAnim(_board->Walkers.GetRivalLocation().x);
    if (_board->Walkers.RivalExitReached) _view->Celebrate();
    // Does nothing once the exit is reached; ShowBubbleAgain checks that itself.
    ShowBubbleAgain();
}

void BoardRival::onStepAdded() {
    if (!_view) return;
    _view->PositiveReact();
    // One put to sleep by a "zz" reacts but sleeps on; onMovesLeft clears the flag before it calls
    // this.
    if (!_isSleepingFromExtraMoves) _view->WakeUp();
}

void BoardRival::onMovesPurchased() {
    if (_view) _view->PlayMovesPurchased();
}

// ---------------------------------------------------------------------- It sleeps

// A "zz" has reached it, or the board lets it sleep while the player has more moves.
void BoardRival::onPlayRivalAnimation(const std::string& name) {
    // Other names the model may send are ignored here.
    if (!_view || (name != "ExtraMovesSleepAnim" && name != "OutOfMoves")) return;
    _view->FallAsleep();
    // After a "zz" it wakes when it runs next: no extra moves tell when that is.
    _isSleepingFromExtraMoves = name == "ExtraMovesSleepAnim";
    // It was ready, or has just run.
    if (_board && _board->Walkers.GetSwapsUntilRivalRuns() > 1) SetMyState(RivalState::SLEEPING);
}

void BoardRival::onMovesLeft(int, int, float) {
    // Only with one extra move left, and only after a "zz". Clearing the flag below keeps this
    // from happening twice and lets a tap poke the rival again.
    if (!_view || !_board || !_isSleepingFromExtraMoves || _board->Walkers.ExtraMoveCount != 1) return;
    _view->WakeUp();
    _isSleepingFromExtraMoves = false;
    onStepAdded();
}

// ---------------------------------------------------------------------- It is frozen

void BoardRival::onExtraMovesAdded(int frozenMoves, int moves) {
    constexpr float untilTheLeap = 0.5f, withoutShow = 1.1f, duringOffers = 3;
    // It sleeps at once, while the ice comes later.
    if (frozenMoves > 0) SetMyState(RivalState::SLEEPING);
    auto freezeAfter = [=, this](float seconds) {
        After(seconds, [=, this] {
            // The player may have moved meanwhile.
            int left = _board ? std::max(_board->Walkers.ExtraMoveCount, _board->Walkers.RivalStuns()) : 0;
            if (left > 0) applyFreezeToRival(left, moves);
        });
    };
    if (!_board || !_board->Walkers.IsRivalFreezeJumpEnabled) return freezeAfter(withoutShow);
    After(untilTheLeap, [=, this] {
        // Half a second has passed by now, so 2.5 more make up the 3 seconds.
        if (OutOfMovesController::WillAnimalThrow()) return freezeAfter(duringOffers - untilTheLeap);
        jumpToRival();
        // When the animal lands.
        auto& config = BoardConfig::instance();
        // Counted from the leap: with 0.4 for the anticipation and 0.6 for the jump, the ice comes
        // 1 second after it and 1.5 after the event.
        freezeAfter(config.BoosterSequenceAnticipationDuration + config.BoosterSequenceJumpDuration);
    });
}

void BoardRival::jumpToRival() {
    auto show = CGUtil::Spawn<IceChamberController>(IceChamberControllerPrefab);
    if (show) show->Init(Object().Position());
}

void BoardRival::applyFreezeToRival(int frozenMoves, int moves) {
    // Only the last one hears of moves.
    if (_iceChamber) engine::Destroy(&_iceChamber->Object());
    _iceChamber = CGUtil::Spawn<IceChamber>(IceChamberPrefab);
    if (_iceChamber) {
        // Keeps the prefab's own local values instead of its place in the world; then it is moved
        // slightly forward.
        _iceChamber->Object().SetParent(&Object(), Keep::LocalValues);
        _iceChamber->Object().SetLocalPosition({0, 0, -1});
    }
    // Has to be set before onMovesChanged below, which passes it to the bubble and would otherwise
    // make the rival ready at a count of 1.
    _isFrozen = true;
    if (_view) _view->Freeze();
    if (_rivalMeshMaterials) {
        _rivalMeshMaterials->AssignFrozenMaterial();
        // Starts from the present tint, so a freeze in the middle of a thaw goes on without a
        // jump.
        _rivalMeshMaterials->BlendFrozenTintColor(_rivalMeshMaterials->GetCurrentFrozenTintValue(), 1, freezeSeconds);
    }
    onMovesChanged(frozenMoves, moves);
    // Refreshes the text without waking the rival. It works because onMovesChanged has just
    // cleared the flag that would skip it.
    onPostCacadeRivalUpdate(false);
    ShowBubbleAgain();
    // ShowBubbleAgain has set it, but the number is fresh, so the next cascade may update the
    // text.
    _disableBubbleUpdate = false;
}

void BoardRival::Thaw(int moves) {
    _isFrozen = false;
    if (_rivalMeshMaterials) {
        _rivalMeshMaterials->BlendFrozenTintColor(_rivalMeshMaterials->GetCurrentFrozenTintValue(), 0, freezeSeconds);
        After(freezeSeconds, [this] {
            // A new freeze may have come during the blend; the default material would then wipe
            // out its ice.
            if (_rivalMeshMaterials && !_isFrozen) _rivalMeshMaterials->AssignDefaultMaterial();
        });
    }
    // With 1 move or none left it is ready at once, with 2 or more it sleeps on.
    SetMyState(moves > 1 ? RivalState::SLEEPING : RivalState::READY_TO_MOVE);
    if (_view) _view->Unfreeze();
}

// ---------------------------------------------------------------------- What its clips tell

void BoardRivalAnimationEvents::Describe(Fields& fields) {
    ENGINE_FIELDS(Place);
    fields("OnReadyStart", &BoardRivalAnimationEvents::OnReadyStart);
    // These strings are what the clips call, and several may share one method. A clip finds its
    // method only under the exact name.
    for (auto name : {"OnVictoryStart", "OnDefeatStart", "OnFreeze"})
        fields(name, &BoardRivalAnimationEvents::StopBoth);
    for (auto name : {"OnSleep", "StartZsEffect"}) fields(name, &BoardRivalAnimationEvents::EmitZs);
    fields("OnMove", &BoardRivalAnimationEvents::StopCharge);
    fields("OnWake", &BoardRivalAnimationEvents::StopZs);
}

void BoardRivalAnimationEvents::OnCreated() {
    // Made once and kept. It is stopped right below, and EmitZs starts it when a clip asks for it.
    if (Place && BoardScene::BoardView())
        _zsEffect = ParticleManager::Play(EffectId::RivalZsEffect, Place->Position(), {}, -1, Place);
    StopZs();
}

void BoardRivalAnimationEvents::OnDestroyed() {
    for (auto& effect : {_zsEffect, _chargeEffect})
        if (effect) engine::Destroy(&effect->Object());
    // StopCharge ends this sound too, but it may not have run when the figure goes in the middle
    // of a charge.
    SoundManager::StopSFX(SFXNames::HARE_READY);
}

void BoardRivalAnimationEvents::rivalStateChanged(BoardRival::RivalState state) {
    using enum BoardRival::RivalState;
    // A state only ends effects that don't belong to it; starting them is left to the clips, so
    // that they fit the movement.
    if (state != READY_TO_MOVE) StopCharge();
    if (state != SLEEPING) StopZs();
}

void BoardRivalAnimationEvents::StopBoth() {
    StopCharge();
    StopZs();
}

void BoardRivalAnimationEvents::OnReadyStart() {
    if (!Place || !BoardUtil::BoardModel()) return;
    _chargeEffect = ParticleManager::Play(EffectId::RivalChargeEffect, Place->Position());
    SoundManager::PlaySFX(SFXNames::HARE_READY);
}

void BoardRivalAnimationEvents::StopCharge() {
    constexpr float untilItIsGone = 0.5f;
    // Taking the effect out first makes a second call harmless and leaves room for a new charge
    // while the old one fades.
    auto effect = std::exchange(_chargeEffect, nullptr);
    if (!effect) return;
    effect->StopEffect();
    // The function holds its own reference, as the member is empty by now. The sound goes on for
    // the same half second as the effect.
    engine::After(&effect->Object(), untilItIsGone, [effect] {
        SoundManager::StopSFX(SFXNames::HARE_READY);
        engine::Destroy(&effect->Object());
    });
}

// From its start, also when it plays already. What flies is drawn in the world, so that letters are never mirrored.
void BoardRivalAnimationEvents::EmitZs() {
    StopZs();
    if (!_zsEffect) return;
    // StopZs has switched the object off, so it has to be active again before it plays.
    _zsEffect->Object().SetActive(true);
    _zsEffect->PlayEffect();
}
void BoardRivalAnimationEvents::StopZs() {
    if (!_zsEffect) return;
    _zsEffect->StopEffect();
    _zsEffect->Object().SetActive(false);
}
