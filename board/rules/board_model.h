#pragma once
#include "board/level/files/weights.h"
#include "board/model/board_area.h"
#include "board/model/objective_weight_model.h"
#include "board/rules/board_events.h"
#include "core/constants/item_kinds.h"
#include "engine/base/scheduler.h"
#include "gs/data/value.h"
#include <deque>
#include <map>

class AdjacentBuilders;
class Blankets;
class BoardFocalPointModel;
class ConveyorSystem;
class CoverCannons;
class DropdownManager;
class Gateways;
class Generators;
class HippoModeManager;
class Hint;
class LargeObstacles;
class MatchFinder;
class Mechanic;
class MovingLocks;
class ObjectiveProgress;
class Popsicles;
class SpawnerModel;
class TimedBlocks;
class Vines;
class WebBuilders;
class ZoomClouds;
struct LootDrop;

// The board of the level in play, and its rules. It changes at once and tells its views after how many seconds each
// change shows; its next step is a delayed call on BoardUtil::BoardRoot. It never does anything per frame.
//     board.BlockBreakEvent.Register(this, &ScoreModel::OnBlockBreak);
//     board.Swap(3, 4, 4, 4);        // match, break, fall and refill until BalanceDoneEvent
// x is the column from the left, y the row from the bottom. Only the active window is played. Each group below has its
// own source file.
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
    class Gateways& Gateways = Add<class Gateways>();
    // None on levels without animals that emerge.
    std::shared_ptr<HippoModeManager> HippoModeMgr;
    class LargeObstacles& LargeObstacles = Add<class LargeObstacles>();
    class Generators& Generators = Add<class Generators>();

    // ------------------------------------------------------------------ What waits for breaks
    class Popsicles& Popsicles = Add<class Popsicles>();
    class Blankets& Blankets = Add<class Blankets>();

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

    // ------------------------------------------------------------------ What chance decides
    class StartingColors& StartingColors = Add<class StartingColors>();
    class RandomTiles& RandomTiles = Add<class RandomTiles>();
    ObjectiveProgress& Objectives = Add<ObjectiveProgress>();

    // ------------------------------------------------------------------ What helps the player
    class Hints& Hints = Add<class Hints>();

    ENGINE_INNER_ENUM(TopBoardState, LOADING, PLAYABLE, GAMEOVER, UNPLAYABLE)
    ENGINE_INNER_ENUM(CompanionMode, NONE, PATH, RACE)

    // ------------------------------------------------------------------ The grid: board_model.cpp
    // Has no cells yet.
    BoardModel();
    // Makes itself the current one (BoardUtil::BoardModel).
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

    TileModel* GetTile(int x, int y) const {
        return IsBoardRange(x, y) ? _tiles[std::size_t(y * TileWidth + x)].get() : nullptr;
    }
    TileModel* GetTile(Vector2Int cell) const { return GetTile(cell.x, cell.y); }
    TileModel* GetActiveTile(int x, int y) const { return IsActiveRange(x, y) ? GetTile(x, y) : nullptr; }
    TileModel* GetActiveTile(Vector2Int cell) const { return GetActiveTile(cell.x, cell.y); }
    void SetTile(int x, int y, std::unique_ptr<TileModel> tile);
    // There is none outside the board and on an empty cell.
    BlockModel* GetSwappableBlock(int x, int y) const;
    // There is none, too, outside the part that is played and under a blanket.
    BlockModel* GetActiveSwappableBlock(int x, int y) const;
    bool IsBoardRange(int x, int y) const { return x >= 0 && y >= 0 && x < TileWidth && y < TileHeight; }
    void AddBlockAt(int x, int y, BlockPtr block);
    // These go column by column, upwards.
    template <class F> void ForAllTiles(F&& op) const {
        for (int x = 0; x < TileWidth; x++)
            for (int y = 0; y < TileHeight; y++) op(*GetTile(x, y));
    }
    template <class F> void ForAllActiveTiles(F&& op) const {
        for (int x = ActiveMinX; x < ActiveMaxX; x++)
            for (int y = ActiveMinY; y < ActiveMaxY; y++) op(*GetTile(x, y));
    }
    // Does nothing if one corner lies outside the part that is played.
    void forTilesInRange(int x1, int y1, int x2, int y2, const std::function<void(TileModel&)>& op);
    bool IsInfinitePath = false;

    // level_board.cpp
    void ToJson(JsonWriter& writer) const;
    static std::shared_ptr<BoardModel> FromJsonData(const engine::Json& json);
    std::shared_ptr<BoardModel> Copy() const;

    // ------------------------------------------------------------------ The turn. Its steps stand below, in their order.
    BoardState MyState() const { return _myState; }
    void SetMyState(BoardState state);
    TopBoardState TopState() const { return _topState; }
    // GAMEOVER is final.
    void SetTopState(TopBoardState state);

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

    // These go off in the next pass, in place of matches.
    BlockQueue ExplodeQueue;
    // In seconds, of this pass. The next step waits for it.
    float maxDelay = 0;
    // Whether pieces fall after a pass.
    bool BalanceAfterSwap = true;
    // Whether any swap is carried out, and costs no move.
    bool GodModeCheat = false;

    // ------------------------------------------------------------------ What breaks: turn.cpp
    void BreakBlock(int x, int y, float delay, const TileModel::Hit& hit);
    // What lies beside a match is hit by it.
    void ClearAdjacentBlocks(int x, int y, MatchCombo* combo, BlockColors color, float delay);
    void BreakHippo(LargeObstacleModel& obstacle, float delay);
    void detonateExplodeQueue(float delay);
    void SpawnBombFromBomb(TileModel& tile);
    // Large obstacles can lose a layer again.
    void ResetLayeredRemoval();
    // Every block tells that it really broke.
    void BreakBlockEvent(BlockModel& block, bool ignoreEffect, float delay);
    // Stands for an animal or a booster, where a hit tells what caused it.
    BlockModel* SourceOfHits(BlockTypes type);
    // Keeps what views may still ask a broken piece about.
    void Remember(std::shared_ptr<const void> remains) { _remains.push_back(std::move(remains)); }

    // ------------------------------------------------------------------ Moves that are left, and shuffles: shuffle.cpp
    bool HasValidMove();
    bool IsValidSwap(int x1, int y1, int x2, int y2);
    bool MatchExists();
    // Whether both hold pieces that do something without a match.
    bool IsSpecialSwap(int x1, int y1, int x2, int y2) const;
    bool IsPowerUpMatch(int x1, int y1, int x2, int y2) const;
    void Shuffle();
    // How often a match was sought so far, for measurements.
    std::int64_t Searches() const;

    // ------------------------------------------------------------------ Areas, and what lies on them: areas.cpp
    bool SetActiveBoardArea(int minX, int maxX, int minY, int maxY);
    void SendBlocksToNextArea(int next);
    void StartNewInfinitePathBoard();
    void AddMoveForInfinitePathGoal();
    BlockColors GetRandomColorOnBoard() const;
    int CountTypeOnBoard(std::string_view typeName, int xMin, int xMax, int yMin, int yMax) const;
    int NumDropDownsOnBoard() const { return NumSwappableTypeOnBoard(BlockTypes::DROPDOWN); }
    int NumShoesOnBoard() const { return NumSwappableTypeOnBoard(BlockTypes::SHOE); }
    int NumSwappableTypeOnBoard(BlockTypes type) const;
    int NumHippoOnBoard() const;
    bool IsDropMechanicLevel() const;
    bool HasGrassAsGoal() const;
    bool CanCollectPet(int x, int y) const;
    // true: something was hit, and the board settles again
    bool ResolveIce();
    void DisableInteractionOnBlocks(const Path* except);
    void EnableInteractionOnAllBlocks();
    void FillBoardWithAnyMatchObjects();
    void PrintBoard() const;
    void PrintActiveBoardSimple() const;
    std::string ActiveBoardText() const;
    // the level's own list
    std::shared_ptr<std::vector<std::shared_ptr<BoardFocalPointModel>>> FocalPoints;
    // shared with the spawners
    std::shared_ptr<std::vector<std::shared_ptr<GoalTrackerModel>>> MyGoalTrackers;
    int GoalsOnBoard = 0;

    // ------------------------------------------------------------------ Spawners and their colours: spawning.cpp
    void UpdateDefaultSpawners();
    void SetInitialColorRatio();
    std::shared_ptr<ColorRatio> GetBoardColorRatio() const;
    void FixSpecialDropSpawners();
    void RecountOnBoardForSpecialSpawners();
    void UpdateColorRatios(int move);
    void NormalizeSpawners();
    void CreateDefaultSpawners();
    std::shared_ptr<ColorRatio> GetCurrentColorBalance() const;
    BlockColors GetLowestColorBalance() const;
    std::vector<std::shared_ptr<SpawnerModel>> GetActiveSpawners() const;
    std::vector<std::shared_ptr<SpawnerModel>> GetSpawnersForPassive() const;
    bool IsWeirdSpawner() const;
    bool HasSpawners() const;
    void RemoveSpawners();
    void QueueSpawnersWithOffScreenBlocks();
    void fillSpawnerWithPrevBlocks(Vector2Int start, Vector2Int end, Vector2Int endOrtho, Vector2Int dir,
                                   Vector2Int dirOrtho);
    void actionOnSpawners(const std::function<void(SpawnerModel&)>& operation);
    std::vector<std::shared_ptr<SpawnerModel>> SpawnersOnBoard;
    // shared, like the table and the map, with all "default" spawners
    std::shared_ptr<BlockQueue> ForcedQueue;
    std::shared_ptr<BlockTable> SpawnTable;
    std::shared_ptr<ColorRatioTable> ColorRatioMap;
    std::shared_ptr<ColorRatio> InitialColorRatio, ColorRatios;
    int DropBlocksColumnLimit = 0, DropBlocksBoardLimit = 0;
    std::shared_ptr<DropdownManager> ShoeMgr, WildboxMgr;

    // ------------------------------------------------------------------ Goals: goal_counts.cpp
    void InitGoalTracker();
    void SetGoalTrackers(std::span<const std::shared_ptr<GoalTrackerModel>> trackers);
    void UpdateGoalTrackers(std::span<const std::shared_ptr<GoalTrackerModel>> trackers);
    void CountGoals();
    gs::data::Dictionary GetRoundEndGoalData() const;
    engine::OrderedMap<std::vector<std::string>> CreateHeatMap() const;
    float GetPercentGoalRemaining() const;

    // ------------------------------------------------------------------ The companion and its rival: companion.cpp
    void SetupCompanionModeForActiveArea(bool lastFocal);
    void InitCompanionMode(bool lastFocal);
    void SetRivalMovePattern(std::string_view pattern);
    void NotifyRivalOfSwap();
    void BreakShoe();
    bool CompanionCanWalk() const;
    bool RivalCanWalk() const;
    void StartSteppingCompanionAndRival();
    void StepCompanionAndRival();
    void CheckPitfalls();
    void UpdateRival();
    void SetRivalExtraMoves(int moves);
    void FinishRival();
    int GetSwapsUntilRivalMove() const;
    int RivalTurnsFromGoal() const;
    int GetRivalTilesFromGoal() const;
    int CompanionStepsFromGoal() const;
    int PathStepsRemaining() const;
    Vector2Int GetCompanionLocation() const;
    Vector2Int GetCompanionTrophyLocation() const;
    Vector2Int GetRivalLocation() const;
    Vector2Int GetRivalTrophyLocation() const;
    bool IsRivalFacingVertical() const;
    Path GetPathForFocalPoint(const BoardFocalPointModel& area) const;
    Path GetRivalPathForFocalPoint(const BoardFocalPointModel& area) const;
    void PlayCompanionAnimation(std::string animName);
    void PlayRivalAnimation(std::string animName);
    void AddTileCompanionToPath(TileModel& tile);
    void AddTileRivalToPath(TileModel& tile);
    void RemoveTileFromCompanionPath(TileModel& tile);
    void RemoveTileFromRivalPath(TileModel& tile);
    CompanionMode MyCompanionMode = CompanionMode::NONE;
    Path CompanionPath, CurrentPathForFocalPoint, RivalPath, CurrentRivalPathForFocalPoint;
    int CompanionIndex = 0, StepsLeft = 0, TotalCompanionSteps = 0, ExtraMoveCount = 0;
    int RivalIndex = 0, RivalStepsLeft = 0, RivalStuns = 0, SwapsMade = 0;
    std::vector<int> RivalStepPattern;
    bool CompanionExitReached = false, CompanionGoalComplete = false, CompanionModeActive = false;
    bool RivalModeActive = false, RivalExitReached = false, IsInExtraMovesMode = false, IsRivalFreezeJumpEnabled = true;

    // Where these lay when the level was read.
    Path StartingPopsiclePositions, StartingGoldPositions, StartingWafflePositions, StartingMetalRockPositions,
        StartingCagePositions;

    // ------------------------------------------------------------------ Loot: loot.cpp
    void DropLoot(int x, int y, int count, BlockModel& spawner, bool isReward, std::shared_ptr<BlockTable> selections,
                  float delay);
    std::shared_ptr<BlockTable> getPool(const BlockModel* block, bool isReward) const;
    void ProcessLootQueue();
    TileModel* GetLootDestination(std::span<TileModel* const> excludes);
    static BlockPtr SelectRandomLoot(const BlockTable* pool, const ColorRatio& colorRatios, BlockColors setColor);
    bool ClearDroppedPets();
    // may hold none
    Tiles GetActiveBottomTiles() const;
    void CollectEgg(TileModel& tile, float delay);
    void CollectFlower(TileModel& tile, float delay);
    void CollectFlowerCallback(TileModel& tile);
    void UnboxMystery(BlockModel& box, bool reward);
    void UnfreezeBlocks();
    std::vector<std::shared_ptr<BlockTable>> LootPools;
    // the level names them, even if there are none
    bool HasLootPools = false;
    std::shared_ptr<BlockTable> RewardLoots, PenaltyLoots;
    // -1: none
    int RewardPoolId = 0, PenaltyPoolId = 0, DualAltLootPoolId = 0, LargeLootPoolId = 0;
    // none: the board takes no loot
    std::unique_ptr<std::deque<LootDrop>> LootSpawnQueue;
    BlockQueue FrozenBlocks;

    // ------------------------------------------------------------------ What others call on the board: each hands on to
    // the member that it belongs to
    HintState CurrentHintState() const;
    Hint* ActiveHint() const;
    void OverrideHintSystem(std::shared_ptr<Hint> hint, float showDelay);
    void DisableHintSystem();
    void EnableHintSystem();

private:
    void ResetToEmptyBoard();
    void setupBoard();
    void Read(const engine::Json& json);
    void ReadTiles(const engine::Json& json);

    // ------------------------------------------------------------------ The steps of a turn, in their order
    // A move counts, and is followed by a pass of ReduceMatches.
    void CountMove();
    void IncrementMovesSinceLastCollected();
    void TriggerPowerup(BlockPtr block);
    void ReduceAfterSwap();
    // Or it did nothing, and the pieces have gone back.
    void AwaitMove() { SetMyState(BoardState::AWAITING_MOVE); }
    bool MatchExistsFromSwap(const BlockModel* b1, const BlockModel* b2);

    // A pass breaks one or the other. Special pieces that matches earned appear at its end.
    void BreakMatches(const SpecialSwap* special, bool fromSwap);
    void BreakQueue();
    void addGrassForCombo(MatchCombo& combo);
    void GrantMoves(MatchCombo& combo);
    void SpawnBlocksFromMatch(const BlockQueue& blocks);

    // After StartSwapBalance everything falls, and new pieces come in.
    void SetupMovingBlocks();
    void BalanceStep();
    void MoveBlockAndStorePoint(int fromX, int fromY, int toX, int toY);
    bool SpawnInto(TileModel& tile);

    // When all have landed, new matches start the next pass. Without any, each mechanic has its step, once per move, and
    // the board comes to rest.
    void BalanceFinalize();
    void ReduceAgain() { ReduceMatches(nullptr, false); }
    void ClearMovePaths();
    void doPostSwapAction();
    // Whether animals emerged.
    bool hippoAction();
    void balanceDoneEvent();
    void balanceDoneUpdates();

    void NextStep(float delay, void (BoardModel::*step)());
    bool _stepPending = false;
    // A step that a member of the board waits for.
    std::function<void()> _stepOfOthers;
    void TakeStepOfOthers();
    // Two special pieces that wait for their pass.
    SpecialSwap _specialSwap;
    // Those that the player fired go off in the next pass, beside its matches.
    BlockQueue DoubleTapExplodeQueue;
    // Of the board as it is now, for the pass that follows.
    std::vector<std::shared_ptr<MatchCombo>> _foundMatches;
    // How many passes there were since the board last came to rest.
    int CascadeCounter = 0;
    bool CascadeFromSwap = false;
    int balanceStepCount = 0;
    float balanceTime = 0;
    // Cells that wait for a new piece in this step, with their rank.
    std::vector<std::pair<int, TileModel*>> _spawns;
    // The mechanics are still to have their steps after this move.
    bool NeedPostSwapActions = false;
    // How many have had it.
    std::size_t _mechanicsDone = 0;

    // ------------------------------------------------------------------
    bool StepCompanion();
    bool StepRival();
    // in the way of a character
    void HitObstacle(TileModel& next);
    void WalkTo(TileModel& from, TileModel& to);
    void AddTileToPath(TileModel& tile, Path& path);
    void RemoveTileFromPath(TileModel& tile, Path& path);
    // row by row
    std::vector<std::unique_ptr<TileModel>> _tiles;
    BoardState _myState = BoardState::REDUCING;
    TopBoardState _topState = TopBoardState::LOADING;
    // of this turn and of the one before
    std::vector<std::shared_ptr<const void>> _remains, _olderRemains;
    std::unique_ptr<MatchFinder> finder;

    bool _companionMoved = false, _stuckInPitfall = false;
};
