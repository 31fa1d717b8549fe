/*
 * Connects a walker's rules with its figure. The events of the view set the pace: Introduce runs
 * before the figure is loaded, Begin starts listening once loading is over, and End undoes it when
 * the piece goes back. Walk then hands the piece to its next cell and lets the figure follow.
 */
#include "board/view/creatures/board_character.h"
#include "board/level/board_util.h"
#include "board/level/in_game_model.h"
#include "board/rules/companion/companion_and_rival.h"
#include "board/view/board_character_utils.h"
#include "board/view/board_view.h"
#include "board/view/tile_view.h"
#include "core/events/global_event.h"

void BoardCharacter::Describe(Fields& fields) { fields("View", _view); }

void BoardCharacter::OnCreated() {
    if (!_view) return;
    // The view raises this before it reads the animal's name, so what Introduce sets still counts
    // for the choice of the figure.
    _view->SpawningEvent.Register(this, [this] {
        auto* board = BoardAround();
        if (auto* model = board ? board->MyBoardModel() : nullptr) Introduce(*model);
    });
    _view->SpawnedEvent.Register(this, &BoardCharacter::Begin);
    _view->DespawnedEvent.Register(this, &BoardCharacter::End);
    _view->AnimationCompletedEvent.Register(this, &BoardCharacter::onStepAnimationComplete);
}

void BoardCharacter::OnDestroyed() { End(); }

void BoardCharacter::Begin() {
    auto* board = BoardAround();
    _board = board ? board->MyBoardModel() : nullptr;
    // Without a board nothing is heard, and onSpawned doesn't run.
    if (!_board) return;
    auto* level = BoardUtil::InGameModel();
    if ((_moves = level ? level->MyMovesModel.get() : nullptr))
        _moves->MovesLeftChangedEvent.Register(this, &BoardCharacter::onMovesLeft);
    GlobalEvent->FocalShiftEnded.Register(this, &BoardCharacter::onNextArea);
    onSpawned();
}

// Can run twice, once for the despawn and once more when the component is destroyed, so an
// onDespawned has to bear a second call.
void BoardCharacter::End() {
    if (_board) _heard.End();
    _heard = {};
    _board = nullptr;
    GlobalEvent->FocalShiftEnded.UnRegister(this, &BoardCharacter::onNextArea);
    if (auto moves = std::exchange(_moves, nullptr))
        moves->MovesLeftChangedEvent.UnRegister(this, &BoardCharacter::onMovesLeft);
    onDespawned();
}

// Its flag is another one there. The board has taken the pieces from both ends of the way.
void BoardCharacter::onNextArea() {
    if (!_board || !_view || Way().empty()) return;
    Introduce(*_board);
    auto start = Way().front(), end = Way().back();
    // Both cells are looked up before PlayFocalShift puts the piece on another one, because
    // BoardAround goes by the cell the piece is on.
    auto first = BoardCharacterUtils::GetTile(BoardAround(), start.x, start.y);
    auto last = BoardCharacterUtils::GetTile(BoardAround(), end.x, end.y);
    _view->PlayFocalShift(first);
    for (auto& tile : {first, last})
        if (tile) tile->UpdateTileWithSwappableBlock();
}

Ref<TileView> BoardCharacter::Cell() const {
    auto piece = Object().Find<BlockView>();
    return piece ? piece->MyTileView() : nullptr;
}
const BoardView* BoardCharacter::BoardAround() const {
    auto cell = Cell();
    return cell ? cell->Board() : nullptr;
}

// Needs _board, so call it only between Begin and End. With two or more steps ahead, 0.6 s become
// 0.4 s. SetWalk speeds up the animation by the same factor, which keeps the feet in time with the
// way.
float BoardCharacter::Hurried(float seconds) const {
    constexpr float hurry = 1.5f;
    return _board->Walkers.TotalCompanionSteps() >= 2 ? seconds / hurry : seconds;
}

void BoardCharacter::Walk(Vector2Int from, Vector2Int to, int stepsLeftInDirection, int stepsLeft, bool isBlocked,
                          bool isLeftOfTrophy, float seconds) {
    auto first = BoardCharacterUtils::GetTile(BoardAround(), from.x, from.y);
    auto second = BoardCharacterUtils::GetTile(BoardAround(), to.x, to.y);
    if (!first || !second || !_view) return;
    BoardCharacterUtils::MoveBlock(first, second, isBlocked, seconds);
    // stepsLeft counts the steps after this one: 1 means that another follows, 0 makes this the
    // last. A step on a free way reports its end only if it is the last.
    _view->AnimateStep({.from = first->Object().Position(),
                        .to = second->Object().Position(),
                        .stepsLeftInDirection = stepsLeftInDirection,
                        .seconds = seconds,
                        .isBlocked = isBlocked,
                        .isLast = stepsLeft < 1,
                        .isLeftOfTrophy = isLeftOfTrophy});
}
