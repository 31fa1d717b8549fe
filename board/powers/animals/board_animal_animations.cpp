/*
 * Turns events of the level into animations of the animal. FollowBoard ties the handlers to the
 * present board, its moves and the global events. Handlers of the board's own events go through
 * React, which stays silent while a busy flag is set; the filled meter, bought moves and running
 * out of moves play regardless. The flags live in the animator, where ToGameBoardIdle reads them
 * to choose what follows a finished state. SetSeen hides the drawn parts apart from all this and
 * remembers which ones it hid.
 */
#include "board/powers/animals/board_animal_animations.h"
#include "app/config/animals/animal_config.h"
#include "board/level/board_util.h"
#include "board/level/in_game_model.h"
#include "board/model/board_config.h"
#include "board/powers/boosters/animal_booster_meter.h"
#include "board/rules/hints/hint.h"
#include "core/events/global_event.h"
#include "engine/render/renderer.h"
#include "engine/render/tweens.h"

static const Register<BoardAnimalAnimations> registered("BoardAnimalAnimations");

// ---------------------------------------------------------------------- What it hears of

void BoardAnimalAnimations::OnStart() {
    if (Animal() && Animal()->Data()) SetInt("AnimalID", Animal()->Data()->ID);
    FollowBoard();
}

void BoardAnimalAnimations::FollowBoard() {
    // Has to come first, while _board and _moves still point to the old objects; registering
    // overwrites both. Without it the old board would go on calling, and the global events would
    // be registered a second time.
    unregisterForEvents();
    registerForEvents();
}

void BoardAnimalAnimations::registerForEvents() {
    // The board is kept in the member, since unregisterForEvents needs the very object that was
    // registered with.
    if ((_board = BoardUtil::BoardModel())) {
        _board->MatchComboEvent.RegisterOnce(this, &BoardAnimalAnimations::handleMatchCombo);
        _board->BlockBreakEvent.RegisterOnce(this, &BoardAnimalAnimations::handleBlockBreak);
        _board->HintSwapEvent.RegisterOnce(this, &BoardAnimalAnimations::handleHint);
        _board->CascadeFinishedEvent.RegisterOnce(this, &BoardAnimalAnimations::handleCascadeFinish);
    }
    auto* level = BoardUtil::InGameModel();
    if ((_moves = level ? level->MyMovesModel.get() : nullptr)) {
        _moves->MovesLeftChangedEvent.Register(this, &BoardAnimalAnimations::movesLeftChanged);
        _moves->OutOfMovesEvent.Register(this, &BoardAnimalAnimations::handleOutOfMoves);
    }
    GlobalEvent->RoarburstMeterFilled.Register(this, &BoardAnimalAnimations::handleRoarburstMeterFilled);
    GlobalEvent->RoarburstMeterTriggered.Register(this, &BoardAnimalAnimations::handleRoarburstTriggered);
    GlobalEvent->MovesPurchased.Register(this, &BoardAnimalAnimations::handleMovesPurchased);
    GlobalEvent->UnstuckerGlow.Register(this, &BoardAnimalAnimations::handleUnstuckerGlow);
    GlobalEvent->UnstuckerTriggered.Register(this, &BoardAnimalAnimations::handleUnstuckertriggered);
}

void BoardAnimalAnimations::unregisterForEvents() {
    if (_board) {
        _board->MatchComboEvent.UnRegister(this, &BoardAnimalAnimations::handleMatchCombo);
        _board->BlockBreakEvent.UnRegister(this, &BoardAnimalAnimations::handleBlockBreak);
        _board->HintSwapEvent.UnRegister(this, &BoardAnimalAnimations::handleHint);
        _board->CascadeFinishedEvent.UnRegister(this, &BoardAnimalAnimations::handleCascadeFinish);
    }
    if (_moves) {
        _moves->MovesLeftChangedEvent.UnRegister(this, &BoardAnimalAnimations::movesLeftChanged);
        _moves->OutOfMovesEvent.UnRegister(this, &BoardAnimalAnimations::handleOutOfMoves);
    }
    GlobalEvent->RoarburstMeterFilled.UnRegister(this, &BoardAnimalAnimations::handleRoarburstMeterFilled);
    GlobalEvent->RoarburstMeterTriggered.UnRegister(this, &BoardAnimalAnimations::handleRoarburstTriggered);
    GlobalEvent->MovesPurchased.UnRegister(this, &BoardAnimalAnimations::handleMovesPurchased);
    GlobalEvent->UnstuckerGlow.UnRegister(this, &BoardAnimalAnimations::handleUnstuckerGlow);
    GlobalEvent->UnstuckerTriggered.UnRegister(this, &BoardAnimalAnimations::handleUnstuckertriggered);
}

bool BoardAnimalAnimations::IsIdle() {
    // One flag is enough to hold reactions back. With 3 moves left Worried is set, so a match of
    // four no longer plays anything.
    for (auto busy :
         {"UsingRoarburst", "UsingBooster", "Victory", "Worried", "Entrance", "RoarburstReady", "UsingAdditive"})
        if (GetBool(busy)) return false;
    return true;
}

void BoardAnimalAnimations::React(std::string_view animation) {
    if (IsIdle()) PlayAnim(animation);
}

void BoardAnimalAnimations::handleMatchCombo(MatchCombo* combo) {
    using enum MatchCombo::MatchTypes;
    if (!combo) return;
    // Matches of four get the good reaction, larger ones and the L and T shapes the great one.
    // Other types pass without any.
    switch (combo->type) {
    case MATCH_4_COLUMN:
    case MATCH_4_SQUARE:
    case MATCH_4_ROW: return React("GB_Good_React_Left_01");
    case MATCH_5:
    case MATCH_L:
    case MATCH_T:
    case MATCH_6_7: return React("GB_Great_React_Left_01");
    default: return;
    }
}

void BoardAnimalAnimations::handleBlockBreak(TileModel*, BlockModel* block, bool, float) {
    if (!block) return;
    switch (block->Type()) {
    case BlockTypes::ROW_BREAKER:
    case BlockTypes::COLUMN_BREAKER: return React("GB_LineBreaker_React_Left_Intro_01");
    case BlockTypes::RAINBOW: return React("GB_Rainbow_React_Left_Intro_01");
    case BlockTypes::ROCKET: return React("GB_ButterflyReact_Left_01");
    default: return;
    }
}

void BoardAnimalAnimations::handleHint(Hint* hint) {
    constexpr int highestRowInReach = 4;
    if (!hint || !_board) return;
    // One draw decides on both animations, so a hint plays at most one of them. Any other number
    // leaves the animal as it is.
    int draw = engine::Chance->Range(0, 5);
    if (draw == 1) React("GB_Impatient_Idle_Left_01");
    // The row is counted from the bottom of the active area. With ActiveMinY 2, a SourceY of 6 is
    // row 4 and still low, while 7 is high.
    bool isLow = hint->SourceY - _board->ActiveMinY <= highestRowInReach;
    if (draw == 0) React(isLow ? "GB_Point_Mid_Left_01" : "GB_Point_High_Left_01");
}

void BoardAnimalAnimations::handleCascadeFinish(int cascades) {
    auto& config = BoardConfig::instance();
    // With thresholds of 3 and 6, 2 cascades play nothing, 3 to 5 the great reaction, and 6 or
    // more the amazing one.
    if (cascades < config.CascadeThresholdMiddle) return;
    React(cascades < config.CascadeThresholdHigh ? "GB_Great_React_Left_01" : "GB_React_Amazing_Left_01");
}

void BoardAnimalAnimations::handleRoarburstMeterFilled() {
    // The flag outlasts the animation played here: it holds back the smaller reactions, and
    // ToGameBoardIdle uses it to come back to the ready state after something else has played.
    SetBool("RoarburstReady", true);
    PlayAnim("GB_Roarburst_Idle_Left_Intro_01");
}

void BoardAnimalAnimations::handleMovesPurchased() {
    SetBool("Worried", false);
    PlayAnim("GB_React_Amazing_Left_01");
}

void BoardAnimalAnimations::movesLeftChanged(int, int moves, float) {
    constexpr int fewMoves = 3;
    // Written at every change and in both directions: 3 moves set it, 4 clear it again. No state
    // is played from here.
    SetBool("Worried", moves <= fewMoves);
}
// The menu that opens may have made it sad already, for as long as it is there.
void BoardAnimalAnimations::handleOutOfMoves() {
    // Played directly, since React would refuse: few moves have usually set Worried by then.
    if (!GetBool("Defeat")) PlayAnim("GB_SoClose_Sad_Intro_01");
}

// ---------------------------------------------------------------------- What others ask of it

void BoardAnimalAnimations::Intro(bool isBack) {
    constexpr auto entrance = "GB_LevelEntrance_Left_01";
    // An animal that comes back starts this far into the entrance, without a fade. If the animator
    // lacks that state, PlayAnim is used as for a first entrance.
    constexpr float untilItHops = 0.7f;
    if (!Animal()) return;
    // Holds back reactions during the entrance, until ToGameBoardIdle clears it.
    SetBool("Entrance", true);
    ResumeAnimation();
    // A menu may hide it meanwhile. It comes in when it is seen again.
    if (auto animator = Animal()->Anim(); isBack && animator && animator->HasState(entrance))
        animator->CrossFadeSeconds(entrance, 0, 0, untilItHops);
    else
        PlayAnim(entrance);
}

void BoardAnimalAnimations::SetUsingBooster(bool isUsing) {
    SetBool("UsingBooster", isUsing);
    // A filled _unseen means that SetSeen has hidden the animal, so the end of a booster must not
    // bring the held pieces back alone.
    ShowHeld(!isUsing && _unseen.empty());
    auto* meter = isUsing ? AnimalBoosterMeter::instance() : nullptr;
    if (!meter) return;
    meter->StopGlowEffect();
    // It gets ready anew when it is back.
    meter->IsThrowAnimReady = false;
}

void BoardAnimalAnimations::Passive1React(bool force) {
    if (force || IsIdle()) PlayAnim("GB_Roarburst_Passive_Left_01");
}
void BoardAnimalAnimations::Passive2React(bool force) {
    if (force || IsIdle()) PlayAnim("GB_Roarburst_Passive_Left_02");
}

void BoardAnimalAnimations::Victory() {
    SetBool("Victory", true);
    // During a power or a booster only the flag is set, so their animation isn't cut off.
    // ToGameBoardIdle asks for Victory before the other moods.
    if (!GetBool("UsingRoarburst") && !GetBool("UsingBooster")) PlayAnim("GB_VictoryDance_Left_Intro_01");
    for (auto& piece : AdditiveBoosters)
        if (piece) engine::Scale(piece, 0, 0.5f).With(Ease::InBack);
}

void BoardAnimalAnimations::SetSeen(bool isSeen) {
    constexpr float seconds = 0.15f;
    ShowHeld(isSeen && !GetBool("UsingBooster") && !GetBool("Defeat"));
    // What was hidden is first brought back, even when the animal is to be hidden again. A second
    // SetSeen(false) thus finds these renderers enabled and remembers them anew; otherwise the
    // loop below would skip them and they would stay off.
    for (auto& drawn : std::exchange(_unseen, {})) {
        if (!drawn) continue;
        // A fade-out that still runs would work against the new fade and switch the renderer off
        // at its end.
        engine::CancelTweens(drawn);
        drawn->SetEnabled(true);
        engine::Fade(drawn, 1, seconds);
    }
    if (isSeen || !Animal()) return;
    for (auto& drawn : Animal()->Object().FindAllBelow<engine::Renderer>(Self::Include, Hidden::Include)) {
        // What was off before isn't remembered, so showing the animal again doesn't switch it on.
        if (!drawn->Enabled()) continue;
        engine::CancelTweens(drawn);
        engine::Fade(drawn, 0, seconds).Then(drawn, [drawn] { drawn->SetEnabled(false); });
        _unseen.push_back(drawn);
    }
}

// ---------------------------------------------------------------------- Its animator's states

namespace {
// Goes on to what fits the moment when its state has run to its end.
class ToGameBoardIdle : public engine::StateHook {
    // Cleared at each entry, or the state would lead on only the first time.
    void OnEntered(engine::Animator&, int) override { _isOver = false; }
    void OnUpdated(engine::Animator& animator, int) override {
        // A position of 1 is the end of the state. Updates can still come during the fade to the
        // next one, and _isOver keeps them from starting that fade again.
        if (_isOver || StatePosition() < 1) return;
        _isOver = true;
        // Both flags end with the state. While either stayed set, IsIdle would remain false and no
        // reaction would play.
        animator.SetBool("UsingRoarburst", false);
        animator.SetBool("Entrance", false);
        // The order is the rank, as the first flag that is set wins. With RoarburstReady and
        // Worried both set, the animal shows that it is ready; with none, it goes to the excited
        // idle.
        constexpr const char* moods[][2] = {{"Victory", "GB_VictoryDance_Left_Intro_01"},
                                            {"UsingAdditive", "GB_BoosterThrow_Intro_Left_01"},
                                            {"Defeat", "GB_Defeat_Left_Intro_01"},
                                            {"RoarburstReady", "GB_Roarburst_Idle_Left_Intro_01"},
                                            {"Worried", "GB_Worried_Idle_Left_Intro_01"}};
        for (auto& [mood, state] : moods)
            if (animator.GetBool(mood)) return animator.CrossFadeSeconds(state, fade);
        animator.CrossFadeSeconds("GB_Excited_Idle_Left_01", fade);
    }
    static constexpr float fade = 0.2f;
    bool _isOver = false;
};
const Register<ToGameBoardIdle> toGameBoardIdle("ToGameBoardIdle");

// Goes to the dance as soon as its state is entered, where ToGameBoardIdle waits for the end and
// fades. Without the Victory flag the state runs on undisturbed.
class ToVictory : public engine::StateHook {
    void OnEntered(engine::Animator& animator, int) override {
        if (animator.GetBool("Victory")) animator.Play("GB_VictoryDance_Left_Intro_01");
    }
};
const Register<ToVictory> toVictory("ToVictory");
}
