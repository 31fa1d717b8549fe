#pragma once
#include "board/level/files/weights.h"
#include "board/model/board_area.h"
#include "board/model/cell_index.h"
#include "board/rules/board_events.h"
#include "engine/base/scheduler.h"

class AdjacentBuilders;
class ConveyorSystem;
class CoverCannons;
class HippoModeManager;
class Hint;
class InGameModel;
class MatchFinder;
class Mechanic;
class ObjectiveProgress;

// The board of the level in play, and how a turn goes on it. It changes at once and tells its views after how many
// seconds each change shows; its next step is a delayed call on BoardUtil::BoardRoot. It never does anything per frame.
//     board.BlockBreakEvent.Register(this, &ScoreModel::OnBlockBreak);
//     board.Swap(3, 4, 4, 4);        // match, break, fall and refill until BalanceDoneEvent
// x is the column from the left, y the row from the bottom. Only the active window is played. Whatever has rules of its
// own is a member with a header of its own.
class BoardModel : public engine::Owner, public BoardArea, public BoardEvents {
    // Comes first, since the members that stand for single mechanics are made in it.
    std::vector<std::unique_ptr<Mechanic>> _mechanics;
    template <class T> T& Add();

public:
    // ------------------------------------------------------------------ What acts by itself, in the order of its steps
    class TimedBlocks& TimedBlocks = Add<class TimedBlocks>();
    ConveyorSystem& Conveyors = Add<ConveyorSystem>();
    class MovingLocks& MovingLocks = Add<class MovingLocks>();
    class WebBuilders& WebBuilders = Add<class WebBuilders>();
    class AdjacentBuilders& AdjacentBuilders = Add<class AdjacentBuilders>();
    class ZoomClouds& ZoomClouds = Add<class ZoomClouds>();
    class Vines& Vines = Add<class Vines>();
    class CoverCannons& CoverCannons = Add<class CoverCannons>();

    // ------------------------------------------------------------------ What acts whenever the board comes to rest
    class CompanionAndRival& Walkers = Add<class CompanionAndRival>();
    class Gateways& Gateways = Add<class Gateways>();

    // None on levels without animals that emerge.
    std::shared_ptr<HippoModeManager> HippoModeMgr;
    class LargeObstacles& LargeObstacles = Add<class LargeObstacles>();
    class Generators& Generators = Add<class Generators>();

    // ------------------------------------------------------------------ What waits for breaks
    class Popsicles& Popsicles = Add<class Popsicles>();
    class Blankets& Blankets = Add<class Blankets>();
    class Collectibles& Collectibles = Add<class Collectibles>();

    // ------------------------------------------------------------------ What special pieces do
    class Breakers& Breakers = Add<class Breakers>();
    class Rockets& Rockets = Add<class Rockets>();
    class Rainbows& Rainbows = Add<class Rainbows>();

    // What two of them do together.
    class Combos& Combos = Add<class Combos>();

    // What is left of them when the level is won.
    class Fanfare& Fanfare = Add<class Fanfare>();

    // ------------------------------------------------------------------ What the player uses
    class Boosters& Boosters = Add<class Boosters>();
    class Pregame& Pregame = Add<class Pregame>();

    // ------------------------------------------------------------------ What the level asks for, and gives
    class Goals& Goals = Add<class Goals>();
    ObjectiveProgress& Objectives = Add<ObjectiveProgress>();
    class Areas& Areas = Add<class Areas>();
    class Spawners& Spawners = Add<class Spawners>();
    class Loot& Loot = Add<class Loot>();

    // ------------------------------------------------------------------ What chance decides
    class StartingColors& StartingColors = Add<class StartingColors>();
    class RandomTiles& RandomTiles = Add<class RandomTiles>();

    // ------------------------------------------------------------------ What helps the player
    class Shuffler& Shuffler = Add<class Shuffler>();
    class Hints& Hints = Add<class Hints>();

    ENGINE_INNER_ENUM(TopBoardState, LOADING, PLAYABLE, GAMEOVER, UNPLAYABLE)

    // ------------------------------------------------------------------ The grid: board_model.cpp
    // Has no cells yet.
    BoardModel();

    // Makes itself the current one (BoardUtil::BoardModel) unless a level is in play.
    BoardModel(int width, int height);
    BoardModel(const BoardModel&) = delete;
    ~BoardModel();

    // Two colours in turn, so that nothing matches.
    static std::shared_ptr<BoardModel> CreateSimpleBoard(int n);
    void InitAfterJsonParse();

    // Before play: the mechanics look for what is theirs.
    void InitBoardInGame();

    // Begins with the first fill.
    void StartBoard();
    void RegisterForEvents();
    void UnregisterForEvents();

    TileModel* GetTile(int x, int y) const { return IsBoardRange(x, y) ? &TileAt(x, y) : nullptr; }

    // For cells that are surely on the board.
    TileModel& TileAt(int x, int y) const { return *_tiles[std::size_t(y * TileWidth + x)]; }
    TileModel* GetTile(Vector2Int cell) const { return GetTile(cell.x, cell.y); }
    TileModel* GetActiveTile(int x, int y) const { return IsActiveRange(x, y) ? &TileAt(x, y) : nullptr; }
    TileModel* GetActiveTile(Vector2Int cell) const { return GetActiveTile(cell.x, cell.y); }
    void SetTile(int x, int y, std::unique_ptr<TileModel> tile);
    CellIndex Cells;

    // There is none outside the board and on an empty cell.
    BlockModel* GetSwappableBlock(int x, int y) const;

    // There is none, too, outside the part that is played and under a blanket.
    BlockModel* GetActiveSwappableBlock(int x, int y) const;
    void AddBlockAt(int x, int y, BlockPtr block);

    // These go column by column, upwards.
    template <class F> void ForAllTiles(F&& op) const {
        for (int x = 0; x < TileWidth; x++)
            for (int y = 0; y < TileHeight; y++) op(TileAt(x, y));
    }
    template <class F> void ForAllActiveTiles(F&& op) const {
        for (int x = ActiveMinX; x < ActiveMaxX; x++)
            for (int y = ActiveMinY; y < ActiveMaxY; y++) op(TileAt(x, y));
    }

    // Does nothing if one corner lies outside the part that is played.
    void forTilesInRange(int x1, int y1, int x2, int y2, const std::function<void(TileModel&)>& op);
    void FillBoardWithAnyMatchObjects();

    // One of the boards along a path that never ends.
    bool IsInfinitePath = false;

    // The level that plays on it. There is none while it is only made or shown.
    engine::Ref<InGameModel> Level;

    void PrintBoard() const;
    void PrintActiveBoardSimple() const;
    std::string ActiveBoardText() const;

    // These are in level_board.cpp.
    void ToJson(JsonWriter& writer) const;
    static std::shared_ptr<BoardModel> FromJsonData(const engine::Json& json);
    std::shared_ptr<BoardModel> Copy() const;

    // ------------------------------------------------------------------ The turn
    // A move begins with Swap. ReduceMatches breaks what matches, then StartSwapBalance lets pieces fall and new ones come
    // in, and both go on as long as something matches. After that whatever acts by itself has its step, and the board comes
    // to rest. The single steps stand further down, in their order.
    BoardState MyState() const { return _myState; }
    void SetMyState(BoardState state);
    TopBoardState TopState() const { return _topState; }

    // GAMEOVER is final.
    void SetTopState(TopBoardState state);

    // The delays are divided by it.
    float Speed() const;

    // The player's move. The same cell twice is a tap on its piece. Answers whether the pieces were swapped.
    bool Swap(int x1, int y1, int x2, int y2);

    // One pass: what matches breaks, or else what waits in the queue. Then the pieces fall.
    void ReduceMatches(const SpecialSwap* special, bool fromSwap);
    void StartSwapBalance();

    // Each piece moves by one cell at most. Answers whether any did.
    bool MoveBlocksDown();

    // The views tell that all pieces have landed.
    void BalanceDone();

    // Whatever the turn waits for comes through here, one step at a time.
    void NextStep(float delay, std::function<void()> step);

    // For tests and tools, which can't wait for the turn.
    // Whether the player has the move and no step is left.
    bool IsAtRest() const { return _myState == BoardState::AWAITING_MOVE && !_nextStep.Alive(); }

    // Takes the step that the turn waits for, now.
    void FinishStep();

    // Drops the rest of the turn. The pieces stay where they are, and the player has the next move.
    void AbandonTurn();

    // These go off in the next pass, in place of matches.
    BlockQueue ExplodeQueue;

    // In seconds, of this pass. The next step waits for it.
    float maxDelay = 0;

    // How many passes there were since the board last came to rest.
    int CascadeCounter = 0;

    // Whether pieces fall after a pass.
    bool BalanceAfterSwap = true;

    // Whether any swap is carried out, and costs no move.
    bool GodModeCheat = false;

    // ------------------------------------------------------------------ What breaks: turn.cpp
    void BreakBlock(int x, int y, float delay, const TileModel::Hit& hit);

    // What lies beside a match is hit by it.
    void ClearAdjacentBlocks(int x, int y, MatchCombo* combo, BlockColors color, float delay);

    // Breaks what waits in the queue at once.
    void detonateExplodeQueue(float delay);

    // The new one goes off in the next pass.
    void SpawnBombFromBomb(TileModel& tile);

    // Every block tells that it really broke.
    void BreakBlockEvent(BlockModel& block, bool ignoreEffect, float delay);

    // The block has gone without a break: nobody counts it, waits for it or lets it act any more.
    void Forget(const BlockModel& gone);

    // For a special piece that comes where others broke. A cage may have kept the old piece from it, which goes now.
    void ReplacePiece(TileModel& tile, BlockPtr piece);

    // Stands for an animal or a booster, where a hit tells what caused it.
    BlockModel* SourceOfHits(BlockTypes type);

    // Keeps what views may still ask a broken piece about.
    void Remember(std::shared_ptr<const void> remains) { _remains.push_back(std::move(remains)); }

    // ------------------------------------------------------------------ What others call on the board: each hands on to
    // the member that it belongs to
    HintState CurrentHintState() const;
    Hint* ActiveHint() const;
    void OverrideHintSystem(std::shared_ptr<Hint> hint, float showDelay);
    void RollHint();
    void DisableHintSystem();
    void EnableHintSystem();
    bool HasValidMove();
    bool MatchExists();
    bool IsValidSwap(int x1, int y1, int x2, int y2);
    void Shuffle();
    int PathStepsRemaining() const;
    MatchFinder& Matches() { return *finder; }

private:
    void ResetToEmptyBoard();
    void setupBoard();
    void Read(const engine::Json& json);
    void ReadTiles(const engine::Json& json);

    // ------------------------------------------------------------------ The steps of a turn, in their order
    // A move counts, and is followed by a pass of ReduceMatches.
    void CountMove();
    void TriggerPowerup(BlockPtr block);
    void ReduceAfterSwap();

    // Or it did nothing, and the pieces have gone back.
    void AwaitMove() { SetMyState(BoardState::AWAITING_MOVE); }

    // A pass breaks one or the other. Special pieces that matches earned appear at its end.
    void BreakMatches(const SpecialSwap* special, bool fromSwap);
    void BreakQueue();
    void addGrassForCombo(MatchCombo& combo);
    void GrantMoves(MatchCombo& combo);
    void SpawnBlocksFromMatch(const BlockQueue& blocks);

    // After StartSwapBalance everything falls, and new pieces come in.
    void BalanceStep();
    bool FillGap(int x, int y);
    bool FallThrough(TileModel& hole, TileModel* above);
    bool SlideInto(TileModel& tile);
    void MoveBlockAndStorePoint(TileModel& from, TileModel& to);
    bool SpawnInto(TileModel& tile);

    // When all have landed, new matches start the next pass. Without any, each mechanic has its step, once per move, and
    // the board comes to rest.
    void BalanceFinalize();
    void ReduceAgain() { ReduceMatches(nullptr, false); }
    void ClearMovePaths();
    void doPostSwapAction();
    void balanceDoneEvent();
    void balanceDoneUpdates();

    void NextStep(float delay, void (BoardModel::*step)());
    void TakeStep();

    // The next step waits until what acted by itself has been seen.
    void Show(std::string_view who, float seconds, void (BoardModel::*next)());
    engine::Tween _nextStep;
    void (BoardModel::*_step)() = nullptr;

    // A step that a member of the board waits for.
    std::function<void()> _stepOfOthers;
    void TakeStepOfOthers();

    // Two special pieces that wait for their pass.
    SpecialSwap _specialSwap;

    // Those that the player fired go off in the next pass, beside its matches.
    BlockQueue DoubleTapExplodeQueue;

    // Of the board as it is now, for the pass that follows.
    engine::RecycledVector<std::shared_ptr<MatchCombo>> _foundMatches;

    bool CascadeFromSwap = false;
    int balanceStepCount = 0;
    float balanceTime = 0;

    // The pieces that have a path.
    BlockQueue _fallen;

    // Cells that wait for a new piece in this step, with their rank.
    std::vector<std::pair<int, TileModel*>> _spawns;

    // The mechanics are still to have their steps after this move.
    bool NeedPostSwapActions = false;

    // How many have had it.
    std::size_t _mechanicsDone = 0;

    // ------------------------------------------------------------------ What it consists of
    // Row by row.
    std::vector<std::unique_ptr<TileModel>> _tiles;
    BoardState _myState = BoardState::REDUCING;
    TopBoardState _topState = TopBoardState::LOADING;

    // Of this turn and of the one before.
    engine::RecycledVector<std::shared_ptr<const void>> _remains;
    engine::RecycledVector<std::shared_ptr<const void>> _olderRemains;
    std::unique_ptr<MatchFinder> finder;
};
