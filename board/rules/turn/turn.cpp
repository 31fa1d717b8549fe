// A move and what it breaks. Whoever waits here waits in NextStep, so that no second turn can begin beside the first.
#include "board/level/board_util.h"
#include "board/level/level_definition.h"
#include "board/model/board_config.h"
#include "board/model/board_game.h"
#include "board/model/game_resource_manager.h"
#include "board/model/haptic_feedback_helper.h"
#include "board/obstacles/blankets.h"
#include "board/obstacles/collectibles.h"
#include "board/obstacles/hiders.h"
#include "board/obstacles/large_obstacles.h"
#include "board/rules/areas/objective_progress.h"
#include "board/rules/areas/spawners.h"
#include "board/rules/board_model.h"
#include "board/rules/companion/companion_and_rival.h"
#include "board/rules/hints/hints.h"
#include "board/rules/specials/combos.h"
#include "board/rules/specials/rockets.h"
#include "board/rules/specials/special_pieces.h"
#include "board/rules/turn/match_finder.h"
#include "board/rules/turn/shuffle.h"
#include "board/rules/turn/swap_switch.h"
#include "core/constants/sfx_names.h"
#include "core/constants/sprite_names.h"
#include "core/events/global_event.h"
#include "core/log/assert.h"
#include "core/util/random.h"

namespace {
constexpr float ReduceAfterSwapTime = 0.1f, InvalidSwapWait = 0.36f;
constinit engine::Global<bool> canSwap;
}
bool SwapSwitch::IsOn() { return *canSwap; }
void SwapSwitch::Set(bool can) { *canSwap = can; }

// Holds one waiting step at a time. The step is stored apart from its timer, so that FinishStep
// can cancel the timer and still run the step.
void BoardModel::NextStep(float delay, void (BoardModel::*step)()) {
    Assert::That(!_nextStep.Alive(), "Two steps of a turn at once");
    _step = step;
    _nextStep = BoardUtil::After(*this, delay, [this] { TakeStep(); });
}
void BoardModel::TakeStep() {
    // The handle is cleared before the step runs, because a step may schedule the next one.
    // ReduceAfterSwap does so through ReduceMatches, and an old handle could trip the assertion in
    // NextStep.
    _nextStep = {};
    (this->*_step)();
}
// Lets a callable wait in the same single slot as the board's own steps. It is parked in
// _stepOfOthers and reached through TakeStepOfOthers.
void BoardModel::NextStep(float delay, std::function<void()> step) {
    _stepOfOthers = std::move(step);
    NextStep(delay, &BoardModel::TakeStepOfOthers);
}
// The member is emptied before the call, so the callable may schedule another one without its
// successor being wiped afterwards.
void BoardModel::TakeStepOfOthers() { std::exchange(_stepOfOthers, nullptr)(); }

// Takes the waiting step at once instead of after its delay. Without a waiting step it does
// nothing; the timer is cancelled first so that the step can't run twice.
void BoardModel::FinishStep() {
    if (!_nextStep.Alive()) return;
    _nextStep.Cancel();
    TakeStep();
}
// Drops the turn without taking its waiting step. The state comes last, because SetMyState may
// shuffle, unlock swapping and tell listeners, who should find the queues and matches already
// empty.
void BoardModel::AbandonTurn() {
    _nextStep.Cancel();
    _nextStep = {};
    _stepOfOthers = nullptr;
    _specialSwap = {};
    ExplodeQueue.clear();
    DoubleTapExplodeQueue.clear();
    _foundMatches.clear();
    ClearMovePaths();
    NeedPostSwapActions = false;
    CascadeFromSwap = false;
    CascadeCounter = 0;
    SetMyState(BoardState::AWAITING_MOVE);
}

// ---------------------------------------------------------------------- States

void BoardModel::SetMyState(BoardState state) {
    // Setting the state it already has does nothing: no event, no new hint and no second search
    // for a valid move.
    if (std::exchange(_myState, state) == state) return;
    if (state != BoardState::AWAITING_MOVE) {
        SwapSwitch::Set(false);
        Hints.updateHintState();
    } else {
        // A covered board gets its state back but stays locked for swaps, so whoever covers it has
        // to turn the switch on later.
        if (!IBoardGame::Get().IsCovered()) SwapSwitch::Set(true);
        if (_topState == TopBoardState::PLAYABLE) {
            if (!HasValidMove()) Shuffle();
            Hints.updateHintState();
        }
    }
    // A shuffle may have changed it again.
    BoardStateChangeEvent.Invoke(_myState);
}

void BoardModel::SetTopState(TopBoardState state) {
    // GAMEOVER is final: once it is set, later calls change nothing.
    if (_topState == TopBoardState::GAMEOVER) return;
    _topState = state;
    Hints.updateHintState();
}

float BoardModel::Speed() const {
    auto& config = BoardConfig::instance();
    bool fast = _topState == TopBoardState::GAMEOVER || IsInfinitePath || IBoardGame::Get().FastGameplay();
    // The lower bound of 0.1 keeps the division in ReduceMatches finite. A configured speed of 0
    // gives a wait of ten times FallDelay instead of an endless one.
    return std::max(0.1f, fast ? config.FastCascadeSpeed : config.CascadeSpeed);
}

// ---------------------------------------------------------------------- The player's move

static bool IsOpen(const TileModel* tile) { return tile && tile->IsSwappable(); }

// Whether a double tap sets off what lies there.
static bool Fires(const TileModel* tile) {
    return IsOpen(tile) && tile->SwappableBlock() && BlockModel::IsDoubleTapToActivate(tile->SwappableBlock()->Type());
}

// A neighbour that can go off together with a tapped special piece, or the cell itself.
static TileModel* PartnerOf(TileModel* tile, const BoardModel& board) {
    int x = tile->X(), y = tile->Y();
    TileModel* around[] = {board.GetActiveTile(x - 1, y), board.GetActiveTile(x + 1, y), board.GetActiveTile(x, y + 1),
                           board.GetActiveTile(x, y - 1)};
    // The neighbours are shuffled before the search, so with several candidates chance decides
    // which one joins in, not a fixed direction.
    CGUtil::ShuffleList(around);
    auto partner = std::ranges::find_if(around, Fires);
    return partner == std::end(around) ? tile : *partner;
}

// Returns true only for a swap that starts a turn. A special piece set off alone by a double tap
// returns false, although TriggerPowerup counts it as a move. The same cell given twice means such
// a tap.
bool BoardModel::Swap(int x1, int y1, int x2, int y2) {
    if (_myState != BoardState::AWAITING_MOVE) return false;
    // The names run against the order of the arguments: a is the second cell and b the first.
    auto *a = GetActiveTile(x2, y2), *b = GetActiveTile(x1, y1);
    if (!IsOpen(a) || !IsOpen(b)) return false;
    if (a == b) {
        if (!Fires(a)) return false;
        if (BoardConfig::instance().AutoMixAdjacentBreakers) b = PartnerOf(a, *this);
        if (a == b) {
            TriggerPowerup(a->KeepPiece());
            return false;
        }
        // From here on the tap is a swap with the partner, so the events have to name the
        // partner's cell as the first one.
        x1 = b->X();
        y1 = b->Y();
    }

    auto pieceA = a->KeepPiece(), pieceB = b->KeepPiece();
    // The pieces change places before the swap is judged, so a rejected swap has to be undone
    // below. From here on pieceA lies on b and pieceB on a.
    TileModel::SwapPieces(*a, *b);
    bool special = pieceA && pieceB && MatchFinder::IsSpecialMatch(pieceA->Type(), pieceB->Type());
    bool powerUp = pieceA && pieceB && (pieceA->IsPowerUp() || pieceB->IsPowerUp());
    // A swap with an empty cell has no partner to match or combine with, so the single piece has
    // to be one that a double tap could set off, unless its new place makes a match.
    if (pieceA && !pieceB)
        powerUp = a->IsSwappable() && b->IsSwappable() && BlockModel::IsDoubleTapToActivate(pieceA->Type());
    if (pieceB && !pieceA) powerUp = BlockModel::IsDoubleTapToActivate(pieceB->Type());
    if (!Shuffler.MatchExistsFromSwap(pieceA.get(), pieceB.get()) && !special && !powerUp) {
        // With the cheat the pieces stay swapped although nothing matches. No turn begins and the
        // state remains AWAITING_MOVE.
        if (GodModeCheat) {
            SwapEvent.Invoke(x1, y1, x2, y2);
            Spawners.IncrementMovesSinceLastCollected();
            return false;
        }
        TileModel::SwapPieces(*a, *b);
        InvalidSwapEvent.Invoke(x1, y1, x2, y2);
        // The step is scheduled before the state changes, so listeners of the state event already
        // find it waiting.
        NextStep(InvalidSwapWait, &BoardModel::AwaitMove);
        SetMyState(BoardState::SWAPPING);
        return false;
    }

    Walkers.NotifyRivalOfSwap();
    SwapEvent.Invoke(x1, y1, x2, y2);
    CountMove();
    if (!special && powerUp) {
        // When both pieces are power-ups that don't combine, pieceA fires and pieceB stays. An
        // empty partner leaves the choice to the piece that exists.
        bool first = !pieceB || (pieceA && pieceA->IsPowerUp());
        auto& fired = first ? pieceA : pieceB;
        // The cell asked here is the one the piece has just left: a for pieceA, b for pieceB.
        // Grass there travels along with the piece.
        if ((first ? a : b)->HasGrassLayer()) fired->SpreadGrass = true;
        IBoardFeedback::Get().Pulse(HapticFeedbackHelper::GetHapticFeedbackLevel(*fired));
        DoubleTapExplodeQueue.push_back(fired);
        IBoardReports::Get().BreakerActivated(true);
    } else {
        // The combination is kept with both cells and both pieces until ReduceAfterSwap takes it
        // after the wait.
        if (special) _specialSwap = {a, b, pieceA, pieceB};
        IBoardFeedback::Get().Pulse(HapticFeedbackLevel::Light);
    }
    NextStep(ReduceAfterSwapTime, &BoardModel::ReduceAfterSwap);
    SetMyState(BoardState::SWAPPING);
    return true;
}

void BoardModel::ReduceAfterSwap() {
    // Taking the combination out of the member makes sure that it is resolved once. A null t1
    // means that the swap was none, and the pass then gets no combination.
    auto special = std::exchange(_specialSwap, {});
    ReduceMatches(special.t1 ? &special : nullptr, true);
}

// Sets off a single piece without the wait of a swap. The pointer is taken by value, so the piece
// still exists for the haptic pulse after ReduceMatches has broken it.
void BoardModel::TriggerPowerup(BlockPtr block) {
    if (!block) return;
    SetMyState(BoardState::SWAPPING);
    Walkers.NotifyRivalOfSwap();
    CountMove();
    SwapEvent.Invoke(block->X(), block->Y(), block->X(), block->Y());
    DoubleTapExplodeQueue.push_back(block);
    ReduceMatches(nullptr, false);
    IBoardReports::Get().BreakerActivated(false);
    IBoardFeedback::Get().Pulse(HapticFeedbackHelper::GetHapticFeedbackLevel(*block));
}

void BoardModel::CountMove() {
    Spawners.IncrementMovesSinceLastCollected();
    // These marks belong to the player's move, not to a pass, and so are set once before the first
    // ReduceMatches.
    NeedPostSwapActions = true;
    CascadeFromSwap = true;
    _mechanicsDone = 0;
}

// ---------------------------------------------------------------------- A pass

void BoardModel::ReduceMatches(const SpecialSwap* special, bool fromSwap) {
    // The first pass after a reset to 0 counts as 1. BreakBlockEvent reports a break as part of a
    // cascade from 2 on, provided that a swap began it.
    CascadeCounter++;
    LargeObstacles.ResetLayeredRemoval();
    SetMyState(BoardState::REDUCING);
    // Queued explosions take a whole pass for themselves; matches are looked for in a pass that
    // finds the queue empty.
    if (ExplodeQueue.empty())
        BreakMatches(special, fromSwap);
    else
        BreakQueue();
    Rockets.ClearLockedTiles();
    // The wait has to read maxDelay before the next line resets it, as the breaks of this pass
    // have raised it. The reset is the base for the next pass: a FallDelay of 0.3 at speed 2 gives
    // 0.15.
    if (BalanceAfterSwap) NextStep(maxDelay, &BoardModel::StartSwapBalance);
    maxDelay = BoardConfig::instance().FallDelay / Speed();
}

// From the last to the first. What joins the queue meanwhile waits for the next pass.
template <class F> static void ForQueue(BlockQueue& queue, F&& hit) {
    // The queue is moved into a local list first. Forget may erase from the member during a hit,
    // and that must not disturb this loop.
    auto pieces = std::exchange(queue, {});
    for (std::size_t i = pieces.size(); i-- > 0;) hit(*pieces[i]);
}

BlockModel* BoardModel::SourceOfHits(BlockTypes type) {
    auto source = engine::MakeRecycled<BlockModel>(BlockColors::NONE, type);
    // The local pointer ends with this call, so the piece is handed to Remember before its raw
    // address goes out into a hit.
    Remember(source);
    return source.get();
}

// Plain pieces break first, from the last to the first, and rockets not yet.
static void BreakPieces(MatchCombo& combo, BoardModel& board) {
    TileModel::Hit hit{.fromMatch = true, .combo = &combo};
    auto& pieces = combo.matches;
    // Counting down keeps the indices valid while broken pieces are erased. What remains in the
    // list afterwards are the pieces that weren't plain.
    for (std::size_t i = pieces.size(); i-- > 0;)
        if (pieces[i]->Type() == BlockTypes::MATCH) {
            board.BreakBlock(pieces[i]->X(), pieces[i]->Y(), 0, hit);
            pieces.erase(pieces.begin() + std::ptrdiff_t(i));
        }
    std::vector<std::size_t> boxes;
    for (std::size_t i = 0; i < pieces.size(); i++) {
        // The cell is asked again, because the breaks before may have changed what lies there. An
        // empty cell counts as plain and is still hit, while a rocket is left to the last loop of
        // BreakMatches.
        auto* now = board.GetSwappableBlock(pieces[i]->X(), pieces[i]->Y());
        auto type = now ? now->Type() : BlockTypes::MATCH;
        if (type == BlockTypes::ROCKET) continue;
        board.BreakBlock(pieces[i]->X(), pieces[i]->Y(), 0, hit);
        if (type == BlockTypes::MYSTERY_BOX) boxes.push_back(i);
    }
    // Boxes leave the list from the highest index down: with 1 and 3, erasing 3 first leaves 1
    // correct. Since their cells are gone from the list, a rocket that appears in one is not
    // broken by the later rocket loop.
    for (std::size_t i = boxes.size(); i-- > 0;) pieces.erase(pieces.begin() + std::ptrdiff_t(boxes[i]));
    board.LargeObstacles.ResetLayeredRemoval();
}

void BoardModel::BreakMatches(const SpecialSwap* special, bool fromSwap) {
    // Matches are settled before the combination below changes the board. Those found earlier are
    // used up here; otherwise the whole board is searched.
    auto combos = _foundMatches.empty() ? finder->GetAllMatchesOnBoard(*this) : std::exchange(_foundMatches, {});
    auto& reports = IBoardReports::Get();
    BlockQueue earned;
    if (special) {
        Combos.ResolveSpecialMatch(*special);
        LargeObstacles.ResetLayeredRemoval();
        reports.PowerupCombine();
    }
    if (!combos.empty()) IBoardFeedback::Get().Pulse(HapticFeedbackLevel::Light);
    for (auto& combo : combos) {
        Remember(combo);
        if (fromSwap) reports.ComboMatch(*combo);
        MatchComboEvent.Invoke(combo.get());
        if (combo->type != MatchCombo::MatchTypes::MATCH_3)
            if (auto piece = MatchFinder::BlockFromCombo(*combo)) {
                // Earned pieces are only collected here and placed at the end, or the breaks of
                // this same pass could hit them.
                earned.push_back(piece);
                if (_topState == TopBoardState::PLAYABLE) reports.BreakerMade(piece->Type());
            }
        if (IsInfinitePath) GrantMoves(*combo);

        for (std::size_t i = 0; i < combo->matches.size(); i++)
            if (BlockPtr piece = combo->matches[i]; !piece->IsContained())
                ClearAdjacentBlocks(piece->X(), piece->Y(), combo.get(), piece->Color, 0);
        // Grass has to be marked while the list is complete, because BreakPieces removes pieces
        // from it.
        addGrassForCombo(*combo);
        BreakPieces(*combo, *this);
    }
    // Rockets break after everything else.
    for (auto& combo : combos)
        for (std::size_t i = 0; i < combo->matches.size(); i++) {
            auto cell = combo->matches[i]->BoardPos;
            if (auto* now = GetSwappableBlock(cell.x, cell.y); now && now->Type() == BlockTypes::ROCKET)
                BreakBlock(cell.x, cell.y, 0, {.fromMatch = true, .combo = combo.get()});
        }
    // Fired like by an animal, which sets off a rainbow, too.
    ForQueue(DoubleTapExplodeQueue, [this](BlockModel& piece) {
        BreakBlock(piece.X(), piece.Y(), 0, {.source = SourceOfHits(BlockTypes::HIPPO)});
    });
    Rockets.FirePendingRockets();
    // Repeats until a call reports that nothing was cleared, as one removal can make the next
    // possible.
    while (Collectibles.ClearDroppedPets()) {
    }
    SpawnBlocksFromMatch(earned);
    // Added once however many pieces were earned, since they all move at the same time.
    // ReduceMatches then waits that much longer.
    if (!earned.empty()) maxDelay += BoardConfig::instance().PowerupCreationMoveTime;
}

// Matches wait for the next pass.
void BoardModel::BreakQueue() {
    // The explosions change the board, so matches found before them can't be trusted and the next
    // search starts afresh.
    _foundMatches.clear();
    ForQueue(ExplodeQueue, [this](BlockModel& piece) {
        BreakBlock(piece.X(), piece.Y(), 0,
                   {.source = _topState == TopBoardState::GAMEOVER ? SourceOfHits(BlockTypes::HIPPO) : nullptr});
        IBoardFeedback::Get().Pulse(HapticFeedbackHelper::GetHapticFeedbackLevel(piece));
    });
    Rockets.FirePendingRockets();
}

void BoardModel::GrantMoves(MatchCombo& combo) {
    using enum MatchCombo::MatchTypes;
    // Three in a line and a square of four earn nothing, a row or column of four earns 1 move, and
    // the remaining types earn 2.
    if (combo.type == MATCH_3 || combo.type == MATCH_4_SQUARE) return;
    int moves = combo.type == MATCH_4_COLUMN || combo.type == MATCH_4_ROW ? 1 : 2;
    IBoardFeedback::Get().PlaySound(SFXNames::BUTTON_PRESS);
    AddMovesEvent.Invoke(moves);
    PlusMovesBreakEvent.Invoke(combo.matchPiece ? GetTile(combo.matchPiece->BoardPos) : nullptr, 0, moves);
}

void BoardModel::addGrassForCombo(MatchCombo& combo) {
    // One piece that can spread grass is enough to make the whole match spread it.
    if (std::any_of(combo.matches.begin(), combo.matches.end(), [](auto& piece) { return piece->CanSpreadGrass(); }))
        for (auto& piece : combo.matches) piece->SpreadGrass = true;
}

void BoardModel::SpawnBlocksFromMatch(const BlockQueue& blocks) {
    for (auto& block : blocks) {
        // If the cell is not active the piece isn't placed, but the event is still sent.
        if (auto* tile = GetActiveTile(block->BoardPos)) ReplacePiece(*tile, block);
        SpawnBlockFromMatchEvent.Invoke(block.get());
    }
}

void BoardModel::SpawnBombFromBomb(TileModel& tile) {
    auto bomb = std::dynamic_pointer_cast<BombBreakerModel>(NewBlock(SpriteNames::ANY_BOMB_BREAKER));
    if (!bomb) return;
    // Without this the second bomb could spawn a third, and so on without end. It waits in
    // ExplodeQueue for the next pass.
    bomb->SpawnAnotherBomb = false;
    ExplodeQueue.push_back(bomb);
    tile.AddBlock(bomb);
    SpawnBlockFromMatchEvent.Invoke(bomb.get());
}

// Breaks what is queued outside a regular pass: the state, the cascade count and the pending
// rockets stay untouched.
void BoardModel::detonateExplodeQueue(float delay) {
    ForQueue(ExplodeQueue, [&](BlockModel& piece) { BreakBlock(piece.X(), piece.Y(), delay, {}); });
    Rockets.ClearLockedTiles();
}

// ---------------------------------------------------------------------- One break

void BoardModel::BreakBlock(int x, int y, float delay, const TileModel::Hit& hit) {
    // The longest delay of the pass decides when the board goes on. It counts even if the cell
    // turns out to be inactive.
    maxDelay = std::max(maxDelay, delay);
    if (auto* tile = GetActiveTile(x, y)) tile->Break(delay, hit);
}

void BoardModel::BreakBlockEvent(BlockModel& block, bool ignoreEffect, float delay) {
    // The block is handed to Remember before listeners hear of the break, as they receive a plain
    // pointer to it.
    Remember(block.Keep());
    auto* tile = block.MyTileModel();
    BlockBreakEvent.Invoke(tile, &block, ignoreEffect, delay);
    if (GlobalEvent->CollectPiece.Count())
        GlobalEvent->CollectPiece.Tell(block.Keep(), IBoardGame::Get().CurrentAnimal());
    Blankets.HandleBlockBreak(tile, block, ignoreEffect, delay);
    IBoardReports::Get().BlockBroken(block, CascadeCounter > 1 && CascadeFromSwap);
    auto objective =
        Objectives.ActiveWeightBalance ? Objectives.ActiveWeightBalance->GetWeightedObjective(block) : std::nullopt;
    // A layered block counts towards the objective only when its Breaks are 0, so that its single
    // layers don't each count.
    if (objective && (!block.IsLayered() || static_cast<LayeredBlockModel&>(block).Breaks == 0))
        Objectives.ActiveWeightBalance->UpdateProgress(*objective, true);
    // A piece inside a container gives no bonus here. Below, a piece with both modifiers grants
    // moves but does not stun.
    if (tile && tile->ContainerBlock()) return;
    if (block.Has(BlockModel::BlockModifier::PLUS2)) {
        PlusMovesBreakEvent.Invoke(tile, delay, 2);
        AddMovesEvent.Invoke(2);
    } else if (block.Has(BlockModel::BlockModifier::STUN)) {
        Walkers.StunRival(block);
    }
}

// Has to be called for a piece that leaves the board without breaking, or its entry in a queue
// would still be fired at its coordinates.
void BoardModel::Forget(const BlockModel& gone) {
    for (auto* queue : {&ExplodeQueue, &DoubleTapExplodeQueue})
        std::erase_if(*queue, [&](auto& block) { return block.get() == &gone; });
    for (auto& mechanic : _mechanics) mechanic->Remove(gone);
}

void BoardModel::ReplacePiece(TileModel& tile, BlockPtr piece) {
    if (auto old = tile.RemoveBlock()) Forget(*old);
    tile.AddBlock(std::move(piece));
}

// ---------------------------------------------------------------------- What lies beside a match

namespace {
// Whether the block takes the hit.
bool HitFromBeside(BlockModel& block, Vector2Int source, BlockColors color, float delay) {
    if (block.Type() == BlockTypes::COLORED_PIE) {
        auto pie = std::dynamic_pointer_cast<ColoredPieModel>(block.Keep());
        if (pie) pie->BreakForColor(color, source, delay);
        // A block of this type that isn't such a model reports no hit.
        return pie != nullptr;
    }
    // It may cover several cells beside a match, but loses only one layer to it.
    if (block.IsLarge()) {
        auto& large = static_cast<LargeObstacleModel&>(block);
        if (large.LayerRemoved) return false;
        // Only these two types are marked here, so other large obstacles can lose a layer to each
        // neighbouring cell of a match.
        if (block.Type() == BlockTypes::LARGE_AMULET || block.Type() == BlockTypes::FRUIT_BASKET)
            large.LayerRemoved = true;
    } else if (block.Type() == BlockTypes::STATIONARY_COLOR_BLOCK) {
        // This type needs a layer left to lose and the colour of the match.
        if (!block.IsLayered() || block.Color != color) return false;
    } else if (!block.AdjacentlyBreakable()) {
        return false;
    }
    block.Keep()->Break(delay, false);
    return true;
}
}

// Hits the four direct neighbours, not the diagonals. A cell in the inner corner of a match is
// reached twice: with pieces on (2,2), (3,2) and (2,3), both (3,2) and (2,3) hit (3,3).
void BoardModel::ClearAdjacentBlocks(int x, int y, MatchCombo* combo, BlockColors color, float delay) {
    for (auto step : {Vector2Int::Up, Vector2Int::Down, Vector2Int::Left, Vector2Int::Right}) {
        auto* tile = GetActiveTile(x + step.x, y + step.y);
        // A plain piece takes no hit from beside.
        if (!tile || tile->HasPlainPiece() || tile->GetBlanket()) continue;
        // Cells of the same match are left out, since BreakPieces handles them. In a row of three,
        // the middle piece hits just the cells above and below.
        if (combo && std::any_of(combo->matches.begin(), combo->matches.end(),
                                 [&](auto& piece) { return piece->BoardPos == tile->BoardPos; }))
            continue;
        tile->AnyBlockFromTop([&](BlockModel& block) { return HitFromBeside(block, {x, y}, color, delay); });
    }
}
