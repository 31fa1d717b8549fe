/*
 * Runs a level from set-up to its win. InitFromBoardModel ties a board to goal trackers, score and
 * moves and enters the first area; InitFromNewBoard does this for a further board, with the score
 * and moves models that it has. After that the board's events drive it: OnBalanceDone looks at the
 * goals and moves and sets the state in which the board goes on. _currentFocalPoint, the two lists
 * of trackers and the board's top state are what these steps share, so their order matters.
 */
#include "board/level/in_game_model.h"
#include "board/level/board_util.h"
#include "board/level/spawner_model.h"
#include "board/model/board_game.h"
#include "board/obstacles/blankets.h"
#include "board/obstacles/gateways.h"
#include "board/obstacles/generators.h"
#include "board/obstacles/hippo_mode.h"
#include "board/obstacles/timed_blocks.h"
#include "board/rules/areas/areas.h"
#include "board/rules/areas/goals.h"
#include "board/rules/areas/objective_progress.h"
#include "board/rules/areas/spawners.h"
#include "board/rules/areas/starting_colors.h"
#include "board/rules/companion/companion_and_rival.h"
#include "board/rules/specials/fanfare.h"
#include <set>

static const engine::Register<InGameModel> registered("InGameModel");

using BoardState = BoardModel::BoardState;
using TopBoardState = BoardModel::TopBoardState;

// ---------------------------------------------------------------------- Set-up

void InGameModel::InitFromBoardModel(std::shared_ptr<BoardModel> board, std::shared_ptr<LevelDefinition> level) {
    // This comes first, as the trackers, the score and the steps below all work on MyBoardModel.
    TakeBoard(std::move(board));
    if (!level) Log::Warning(this, "null level definition passed");
    // An empty definition takes the place of a missing one, so the later steps can read its goals
    // and scores without a test.
    MyLevelDefinition = level ? std::move(level) : std::make_shared<LevelDefinition>();
    MyBoardModel->Goals.InitGoalTracker();
    SetupGoalTrackers();
    MyScoreModel = std::make_shared<ScoreModel>(*MyBoardModel, std::vector<int>(MyLevelDefinition->RewardScores.begin(),
                                                                                MyLevelDefinition->RewardScores.end()));
    SetupBoard();
    // The colours change places before the "any" blocks are replaced, because those are drawn from
    // the same tables. The other way round, the starting pieces would still follow the old
    // weights.
    swapColorBalanceForCollectionEvent();
    ReplaceAnyBlocksByFocalPoint();
    AddStartingBahBahs();
    MyBoardModel->Goals.CountGoals();
    auto& areas = MyBoardModel->Areas.FocalPoints;
    // A board without areas counts as a single one, so IsLargeBoard is false for it.
    TotalFocalPoints = areas && !areas->empty() ? int(areas->size()) : 1;
    _currentFocalPoint = 0;
    InitNextFocalPoint();
    MyBoardModel->Walkers.SetRivalMovePattern(MyLevelDefinition->MovePattern);
    MyMovesModel = std::make_shared<MovesModel>(*this);
    SetupCoachingConditions();
    MyInfinitePathTracker = IsInfinitePath() ? std::make_unique<InfinitePathTracker>() : nullptr;
    // This model listens only from here on. The states that InitNextFocalPoint sets during set-up
    // therefore don't reach OnBoardStateChanged while parts are still to be made.
    RegisterForEvents();
}

// Needs an earlier InitFromBoardModel: the definition, the moves and the score are used as they
// stand and only registered at the new board.
void InGameModel::InitFromNewBoard(std::shared_ptr<BoardModel> board) {
    TakeBoard(std::move(board));
    MyBoardModel->Goals.InitGoalTracker();
    SetupGoalTrackers();
    SetupBoard();
    ReplaceAnyBlocksByFocalPoint();
    MyBoardModel->Goals.CountGoals();
    _currentFocalPoint = 0;
    InitNextFocalPoint();
    MyBoardModel->Walkers.SetRivalMovePattern(MyLevelDefinition->MovePattern);
    MyMovesModel->ReRegister(*MyBoardModel);
    MyScoreModel->ReRegister(*MyBoardModel);
    SetupCoachingConditions();
    RegisterForEvents();
}

void InGameModel::TakeBoard(std::shared_ptr<BoardModel> board) {
    // The old board is still in MyBoardModel here, and must be for its handlers to be removed. On
    // the first call there is none, and nothing happens.
    UnregisterForEvents();
    MyBoardModel = std::move(board);
    MyBoardModel->Level = *this;
    BoardUtil::SetInGameModel(*this);
}

void InGameModel::SetupBoard() {
    MyBoardModel->IsInfinitePath = IsInfinitePath();
    // Kept before an area is entered, because TakeOverHippoManagers puts the area's manager in the
    // board's place.
    _animalsOfAllAreas = MyBoardModel->HippoModeMgr;
    MyBoardModel->InitBoardInGame();
    MyBoardModel->RegisterForEvents();
    MyBoardModel->Spawners.SetInitialColorRatio();
}

void InGameModel::SetupGoalTrackers() {
    // The old trackers go first, and their destructors take them off the events.
    GoalTrackers.clear();
    for (auto& goal : MyLevelDefinition->Goals)
        GoalTrackers.push_back(std::make_shared<GoalTrackerModel>(*this, goal, 0));
    MyBoardModel->Goals.UpdateGoalTrackers(GoalTrackers);
}

// Whatever is registered here needs its counterpart in UnregisterForEvents, which runs at each
// change of board and in the destructor.
void InGameModel::RegisterForEvents() {
    auto& board = *MyBoardModel;
    board.BalanceDoneEvent.Register(this, &InGameModel::OnBalanceDone);
    board.AddMovesEvent.Register(this, &InGameModel::OnAddMoves);
    board.StunRivalEvent.Register(this, &InGameModel::OnStunRival);
    board.InvalidSwapEvent.Register(this, &InGameModel::OnInvalidSwap);
    board.SwapEvent.Register(this, &InGameModel::OnValidSwap);
    board.BoardStateChangeEvent.Register(this, &InGameModel::OnBoardStateChanged);
}
void InGameModel::UnregisterForEvents() {
    if (!MyBoardModel) return;
    auto& board = *MyBoardModel;
    // SetupBoard has the board register its own handlers, so they are removed together with those
    // of this model.
    board.UnregisterForEvents();
    board.BalanceDoneEvent.UnRegister(this, &InGameModel::OnBalanceDone);
    board.AddMovesEvent.UnRegister(this, &InGameModel::OnAddMoves);
    board.StunRivalEvent.UnRegister(this, &InGameModel::OnStunRival);
    board.InvalidSwapEvent.UnRegister(this, &InGameModel::OnInvalidSwap);
    board.SwapEvent.UnRegister(this, &InGameModel::OnValidSwap);
    board.BoardStateChangeEvent.UnRegister(this, &InGameModel::OnBoardStateChanged);
}

// ---------------------------------------------------------------------- Coaching

void InGameModel::SetupCoachingConditions() {
    _coachingConditions.clear();
    auto basic = std::make_unique<BasicMatchingCondition>();
    // A condition that doesn't fit the player's main level is dropped at once, so the list holds
    // just what has to be asked each turn.
    if (basic->IsCoachingLevel(IBoardGame::Get().MainLevel())) _coachingConditions.push_back(std::move(basic));
}

void InGameModel::OnBoardStateChanged(BoardState state) {
    if (state == BoardState::AWAITING_MOVE) CheckCoachingConditions();
}

void InGameModel::CheckCoachingConditions() {
    if (!MyMovesModel) return;
    CoachingConditionContext context{*MyBoardModel, *MyMovesModel, MyLevelDefinition->LevelNumber, _numInvalidSwaps};
    for (auto& condition : _coachingConditions)
        if (condition->IsConditionMet(context)) condition->ExecuteCoaching(*this);
}

void InGameModel::StartForceCoaching() {
    // The exchange raises the flag and tells whether it was up already, so repeated calls raise
    // the event once until StopForceCoaching.
    if (!std::exchange(_isForceCoaching, true)) ForceCoachingEvent.Invoke();
}
void InGameModel::StopForceCoaching() {
    // Every valid swap comes through here. Without the flag it would also end a tutorial that
    // forced coaching hadn't begun.
    if (std::exchange(_isForceCoaching, false)) IBoardGame::Get().EndCurrentTutorial();
}

void InGameModel::OnValidSwap(int, int, int, int) {
    _numInvalidSwaps = 0;
    StopForceCoaching();
}

// ---------------------------------------------------------------------- Areas

void InGameModel::InitNextFocalPoint(bool first) {
    // _currentFocalPoint is the index of the area to enter, and one more than that of the present
    // area once this is done. With three areas the first entry uses 0 and leaves 1; the last uses
    // 2 and leaves 3, which equals the count.
    auto& board = *MyBoardModel;
    if (!board.Areas.FocalPoints) {
        // Without areas the whole board is in play at once, so it counts as the last area and the
        // player may move straight away.
        board.Objectives.SetObjectWeightForFocalPoint(nullptr);
        board.Walkers.SetupCompanionModeForActiveArea(true);
        return board.SetMyState(BoardState::AWAITING_MOVE);
    }
    int count = int(board.Areas.FocalPoints->size());
    if (_currentFocalPoint >= count) return HandleGoalsMet();
    MyFocalPoint = (*board.Areas.FocalPoints)[std::size_t(_currentFocalPoint)];
    board.Areas.SendBlocksToNextArea(_currentFocalPoint++);
    auto& area = *MyFocalPoint;
    board.SetActiveBoardArea(area.ActiveMinX(), area.ActiveMaxX(), area.ActiveMinY(), area.ActiveMaxY());
    board.Spawners.RecountOnBoardForSpecialSpawners();
    // The index has gone up already, so this is true exactly for the last area.
    board.Walkers.SetupCompanionModeForActiveArea(_currentFocalPoint == count);
    board.TimedBlocks.StartArea();
    TakeOverHippoManagers();
    board.Objectives.SetObjectWeightForFocalPoint(area.ObjectiveWeight);
    if (!area.Goals.empty()) {
        FocalPointGoalTrackers.clear();
        for (auto& goal : area.Goals)
            FocalPointGoalTrackers.push_back(std::make_shared<GoalTrackerModel>(*this, goal, 0));
        // The new trackers start with OnBoard at 0, so the pieces have to be counted again.
        board.Goals.CountGoals();
    }
    if (first) return;
    board.SetMyState(BoardState::SHIFTING);
    GoToFocalPointEvent.Invoke();
}

// The area's manager takes the places from that of the whole board, and goes on with the animals that it doesn't name
// itself. An area without a manager keeps the one that there is.
void InGameModel::TakeOverHippoManagers() {
    // Both names are references, so the assignment at the end changes the board's own manager.
    auto &current = MyBoardModel->HippoModeMgr, &areas = MyFocalPoint->HippoModeMgr;
    if (!areas || current == areas) return;
    // This asks the manager of the whole board and not the current one, which from the second area
    // on may be that of an earlier area.
    if (_animalsOfAllAreas)
        for (auto& manager : _animalsOfAllAreas->AnimalManagers)
            if (auto* own = areas->Find(manager.Type)) {
                own->NumberedSpawnerMode = manager.NumberedSpawnerMode;
                own->AnimalSpawns = manager.AnimalSpawns;
            }
    if (current)
        for (auto& manager : current->AnimalManagers) areas->AddAnimalManager(manager);
    current = areas;
}

// ---------------------------------------------------------------------- After each settled turn

void InGameModel::OnBalanceDone() {
    // The order of the questions decides the outcome. Goals come before moves, so a last move that
    // meets the goal wins, and the next area is entered even when no move is left.
    if (!MyMovesModel || !MyBoardModel) return;
    auto& board = *MyBoardModel;
    auto next = [&] { board.SetMyState(BoardState::AWAITING_MOVE); };
    if (MyMovesModel->IsUsingFanfareMoves()) return next();
    if (IsInfinitePath() && AreAllGoalsComplete()) return handleInfinitePathFinish();
    // A walk may have ended only now.
    TellWhenWon();
    // It acts on the board, which then settles once more.
    if (IBoardGame::Get().FirePowerMeter()) return;
    // With the top state at GAMEOVER the win has been dealt with. The board only goes on then, or
    // each settled turn would begin the end of the level anew.
    if (IsWon()) return board.TopState() == TopBoardState::GAMEOVER ? next() : HandleGoalsMet();
    if (board.Areas.FocalPoints && AreFocalGoalsComplete()) {
        // When ResolveIce has something to do, the area stays for now and the next settled board
        // asks again.
        if (!board.Areas.ResolveIce()) InitNextFocalPoint();
        return;
    }
    if (MyMovesModel->IsOutOfMoves() && board.TopState() != TopBoardState::GAMEOVER) {
        board.SetTopState(TopBoardState::UNPLAYABLE);
        return MyMovesModel->TriggerOutOfMovesEvent();
    }
    next();
}

static bool AllComplete(const std::vector<std::shared_ptr<GoalTrackerModel>>& trackers, const BoardModel& board) {
    // An empty list counts as complete, so in an area without trackers only the companion's walk
    // can hold the level back. NeverEnd keeps any list from being complete.
    return !IBoardGame::Get().NeverEnd() &&
           std::all_of(trackers.begin(), trackers.end(), [](auto& tracker) { return tracker->IsComplete(); }) &&
           (!board.Walkers.CompanionModeActive || board.Walkers.CompanionExitReached);
}
bool InGameModel::AreAllGoalsComplete() const { return AllComplete(GoalTrackers, *MyBoardModel); }
bool InGameModel::AreFocalGoalsComplete() const { return AllComplete(FocalPointGoalTrackers, *MyBoardModel); }

bool InGameModel::IsWon() const {
    auto& areas = MyBoardModel->Areas.FocalPoints;
    if (!areas) return AreAllGoalsComplete();
    // The index is one ahead of the area in play. With two areas it is 1 during the first, so
    // meeting the goals there isn't a win yet; during the second it is 2.
    return _currentFocalPoint >= int(areas->size()) && AreFocalGoalsComplete();
}

void InGameModel::TellWhenWon() {
    // Called at each progress of a goal, even in the middle of a turn, and again when the board
    // has settled, since the end of a walk changes no count.
    bool isNew = !_hasToldOfWin && !IsInfinitePath() && IsWon();
    if (!isNew) return;
    // Set before the event, so a listener that moves a goal on can't raise it a second time.
    _hasToldOfWin = true;
    WonEvent.Invoke();
}
void InGameModel::OnGoalProgress(int, float) { TellWhenWon(); }

void InGameModel::HandleGoalsMet() {
    auto& board = *MyBoardModel;
    // Once the snow is gone, the settled board comes back here.
    if (board.Areas.ResolveIce()) return;
    board.Generators.DeactivateGenerators();
    board.Spawners.NormalizeSpawners();
    board.Gateways.DeactivateGateways();
    if (board.Fanfare.HasPowerUp()) board.Fanfare.QueuePowerUps();
    // The state and the counts of what is left are in place before the event, so its listeners
    // find both. The state also tells OnBalanceDone not to come here again.
    board.SetTopState(TopBoardState::GAMEOVER);
    CountWhatIsLeft();
    GoalCompletedEvent.Invoke();
}

void InGameModel::CountWhatIsLeft() const {
    using enum BlockTypes;
    auto count = [this](BlockTypes type) { return MyBoardModel->Goals.NumSwappableTypeOnBoard(type); };
    // The moves are missing until InitFromBoardModel has made them, and count as 0 until then.
    IBoardGame::Get().SetPostGameInfo({.MovesRemaining = MyMovesModel ? MyMovesModel->MovesLeft() : 0,
                                       .ButterflyBreakersLeft = count(ROCKET),
                                       .RainbowBreakersLeft = count(RAINBOW),
                                       .BombBreakersLeft = count(BOMB_BREAKER),
                                       .CrossBreakersLeft = count(CROSS_BREAKER),
                                       .LineBreakersLeft = count(ROW_BREAKER) + count(COLUMN_BREAKER)});
}

// A path without end doesn't pass through HandleGoalsMet: generators and spawners aren't shut
// down, and neither WonEvent nor GoalCompletedEvent is raised.
void InGameModel::handleInfinitePathFinish() {
    MyBoardModel->Areas.AddMoveForInfinitePathGoal();
    MyBoardModel->SetTopState(TopBoardState::UNPLAYABLE);
    InfinitePathGoalCompletedEvent.Invoke();
}

// ---------------------------------------------------------------------- Colours at the start

// Whether a goal, a blanket or a panel wants pieces of that colour.
static bool NeedsColor(const LevelDefinition& level, const BoardModel& board, BlockColors color) {
    auto wants = [color](auto& goal) { return goal.Color == color; };
    bool needs = std::ranges::any_of(level.Goals, wants);
    if (board.Areas.FocalPoints)
        for (auto& area : *board.Areas.FocalPoints) needs |= std::ranges::any_of(area->Goals, wants);
    // A blanket may have no goal, so that is asked before its colour.
    for (auto& blanket : board.Blankets.OnBoard) needs |= blanket->Goal && wants(*blanket->Goal);
    board.ForAllTiles([&](TileModel& tile) {
        auto* panel = tile.GetStationaryColorBlocksBlock();
        needs |= panel && panel->Color == color;
    });
    return needs;
}

// A live event collects one colour. Where the level has it only by name, it changes places with the level's most common
// one of those that it can do without.
void InGameModel::swapColorBalanceForCollectionEvent() {
    // Say a table has red 3, blue 1 and green 0, and the event collects green. If nothing needs
    // red, red has the highest total, and the table becomes red 0, blue 1 and green 3.
    auto color = IBoardGame::Get().CollectionEventColor();
    if (color == BlockColors::NONE) return;
    std::vector<ColorRatio*> tables;
    auto gather = [&](const std::shared_ptr<ColorRatio>& table) {
        if (table) tables.push_back(table.get());
    };
    auto gatherAll = [&](const std::shared_ptr<ColorRatioTable>& map) {
        if (map)
            for (auto& [key, table] : *map) gather(table);
    };
    gather(MyBoardModel->Spawners.InitialColorRatio);
    gatherAll(MyBoardModel->Spawners.ColorRatioMap);
    for (auto& [name, spawner] : MyLevelDefinition->LevelSpawners) gatherAll(spawner->DColorRatioMap);
    if (MyBoardModel->Areas.FocalPoints)
        for (auto& area : *MyBoardModel->Areas.FocalPoints) gather(area->InitialColorRatio);

    ColorRatio totals;
    for (auto* table : tables)
        for (auto& [each, weight] : *table) totals[each] += weight;
    auto* total = totals.Find(color);
    // A total of 0 means that the level names the colour but never gives it weight. A level that
    // doesn't name it, or pours it already, stays as it is.
    if (!total || *total != 0) return;
    const ColorRatio::Entry* heaviest = nullptr;
    // If every other colour is needed, the event's own colour can be the one found. It then
    // changes places with itself, which alters nothing.
    for (auto& entry : totals)
        if ((!heaviest || entry.second > heaviest->second) &&
            !NeedsColor(*MyLevelDefinition, *MyBoardModel, entry.first))
            heaviest = &entry;
    if (!heaviest) return;
    // The board's start is often also an entry of its map.
    std::set<ColorRatio*> changed;
    // A table has to name both colours to take part. The set lets each table through once, as a
    // second exchange would undo the first.
    for (auto* table : tables)
        if (auto* a = table->Find(color), *b = table->Find(heaviest->first); a && b && changed.insert(table).second)
            std::swap(*a, *b);
}

void InGameModel::ReplaceAnyBlocksByFocalPoint() {
    auto& board = *MyBoardModel;
    if (!board.Areas.FocalPoints) {
        // The board's ratio is used without a test, so SetupBoard must have run before.
        board.StartingColors.ReplaceAnyBlocks(*board.Spawners.InitialColorRatio);
    } else {
        // Each area is made the active one in turn and filled by its own ratio, or by the board's
        // if it has none.
        for (auto& area : *board.Areas.FocalPoints)
            if (board.SetActiveBoardArea(area->ActiveMinX(), area->ActiveMaxX(), area->ActiveMinY(),
                                         area->ActiveMaxY()))
                board.StartingColors.ReplaceAnyBlocks(area->InitialColorRatio ? *area->InitialColorRatio
                                                                              : *board.Spawners.InitialColorRatio);
    }
    // The loop leaves the last area active. The whole board is set again for the steps that
    // follow, such as AddStartingBahBahs, which reads these bounds when there are no areas.
    board.SetActiveBoardArea(0, board.TileWidth, 0, board.TileHeight);
}

void InGameModel::AddStartingBahBahs() {
    auto [most, rate] = IBoardGame::Get().StartingBahBahPieces();
    if (most <= 0) return;
    auto& board = *MyBoardModel;
    if (board.Areas.FocalPoints && !board.Areas.FocalPoints->empty()) {
        // With areas, only the first one gets these pieces, since play starts there.
        auto& area = *board.Areas.FocalPoints->front();
        board.StartingColors.AddStartingBahBahs(most, rate, area.ActiveMinX(), area.ActiveMaxX(), area.ActiveMinY(),
                                                area.ActiveMaxY());
    } else {
        board.StartingColors.AddStartingBahBahs(most, rate, board.ActiveMinX, board.ActiveMaxX, board.ActiveMinY,
                                                board.ActiveMaxY);
    }
}
