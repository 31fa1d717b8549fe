// The areas of a long level, and what lies on the one that is played.
#include "board/level/goal_tracker_model.h"
#include "board/level/level_definition.h"
#include "board/level/spawner_model.h"
#include "board/model/board_game.h"
#include "board/model/dropdown_manager.h"
#include "board/model/game_resource_manager.h"
#include "board/obstacles/containers.h"
#include "board/obstacles/hippo_mode.h"
#include "board/obstacles/large_obstacles.h"
#include "board/obstacles/timed_blocks.h"
#include "board/rules/board_model.h"
#include "core/constants/sprite_names.h"
#include "core/util/random.h"
#include <unordered_set>

bool BoardModel::SetActiveBoardArea(int minX, int maxX, int minY, int maxY) {
    if (minX < 0 || minY < 0 || maxX > TileWidth || maxY > TileHeight) return false;
    ActiveMinX = minX, ActiveMaxX = maxX, ActiveMinY = minY, ActiveMaxY = maxY;
    return true;
}

// The pieces that stand above the next area come into it, the lowest first, and after them what their spawner gives.
void BoardModel::SendBlocksToNextArea(int next) {
    if (!FocalPoints || next < 1 || std::size_t(next) >= FocalPoints->size()) return;
    auto &from = *(*FocalPoints)[std::size_t(next - 1)], &to = *(*FocalPoints)[std::size_t(next)];
    for (int y = to.ActiveMinY(); y < to.ActiveMaxY(); y++)
        for (int x = to.ActiveMinX(); x < to.ActiveMaxX(); x++)
            // it refills itself
            if (auto* tile = GetTile(x, y); tile && tile->HasSpawner()) return;
    for (int x = to.ActiveMinX(); x < to.ActiveMaxX(); x++) {
        auto* top = GetTile(x, to.ActiveMaxY() - 1);
        if (!top || !top->Active) continue;
        BlockQueue pieces;
        for (int y = to.ActiveMaxY(); y < from.ActiveMaxY(); y++) {
            auto* tile = GetTile(x, y);
            if (!tile) break;
            if (tile->HasSwappableBlock()) pieces.push_back(tile->SwappableBlock()->Keep());
            auto* spawner = tile->GetActiveSpawner();
            if (!spawner) continue;
            auto copy = std::make_shared<SpawnerModel>(*spawner);
            if (!copy->ForcedQueue) copy->ForcedQueue = std::make_shared<BlockQueue>();
            copy->ForcedQueue->insert(copy->ForcedQueue->begin(), pieces.begin(), pieces.end());
            // it feeds this board like the others
            copy->ShoeMgr = ShoeMgr;
            copy->WildboxMgr = WildboxMgr;
            // it counts them as spawned once more
            for (auto& piece : pieces)
                if (auto* manager = piece->Type() == BlockTypes::SHOE      ? ShoeMgr.get()
                                    : piece->Type() == BlockTypes::WILDBOX ? WildboxMgr.get()
                                                                           : nullptr)
                    manager->NotSpawned++;
            if (copy->HasEmptyColorRatio("0") && copy->DColorRatioMap && copy->DColorRatioMap->Has("0"))
                copy->ColorRatios = ColorRatios;
            copy->DynamicBalanceMode = spawner->DynamicBalanceMode;
            if (MyGoalTrackers) copy->GoalTrackers = MyGoalTrackers;
            copy->TimedBlockSpawnedEvent.Register(&TimedBlocks, &TimedBlocks::OnTimedBlockSpawned);
            SpawnersOnBoard.push_back(copy);
            top->SetSpawnerTop(copy);
            break;
        }
    }
}

void BoardModel::StartNewInfinitePathBoard() {
    SetTopState(TopBoardState::PLAYABLE);
    IBoardGame::Get().InfinitePathBoardStarted();
    StartSwapBalance();
}

void BoardModel::AddMoveForInfinitePathGoal() {
    AddMovesEvent.Invoke(1);
    if (!CompanionPath.empty()) PlusMovesBreakEvent.Invoke(GetTile(CompanionPath.back()), 0, 1);
}

// ---------------------------------------------------------------------- What lies on it

BlockColors BoardModel::GetRandomColorOnBoard() const {
    std::vector<BlockColors> colors;
    for (int y = ActiveMinY; y < ActiveMaxY; y++)
        for (int x = ActiveMinX; x < ActiveMaxX; x++)
            if (auto* block = GetSwappableBlock(x, y); block && block->Color != BlockColors::NONE)
                if (std::find(colors.begin(), colors.end(), block->Color) == colors.end())
                    colors.push_back(block->Color);
    return colors.empty() ? BlockColors::NONE : CGUtil::PickRandom(colors);
}

int BoardModel::CountTypeOnBoard(std::string_view typeName, int xMin, int xMax, int yMin, int yMax) const {
    if (typeName == "hippo") return HippoModeMgr ? HippoModeMgr->GetGoalCount() : 0;
    auto prototype = typeName == "gold_showing" || typeName == "flower_showing" ? nullptr : NewBlock(typeName);
    std::unordered_set<const BlockModel*> counted;
    int count = 0;
    for (int y = yMin; y < yMax; y++)
        for (int x = xMin; x < xMax; x++) {
            auto* tile = GetActiveTile(x, y);
            if (!tile) continue;
            if (typeName == "gold_showing") {
                count += tile->HasGold();
            } else if (typeName == "flower_showing") {
                count += tile->HasFlower();
            } else if (typeName == "grass") {
                // cells that are still to be covered
                count += tile->CanHaveGrass() && !tile->HasGrassLayer();
            } else if (auto* block = prototype ? tile->GetBlockFromLayer(prototype->TileLayer) : nullptr;
                       block && block->Type() == prototype->Type() && counted.insert(block).second) {
                if (prototype->Color != BlockColors::NONE)
                    count += block->Color == prototype->Color;
                else
                    count +=
                        block->IsLayered() && !block->CountAsOne() ? static_cast<LayeredBlockModel*>(block)->Breaks : 1;
            }
        }
    return count;
}

int BoardModel::NumSwappableTypeOnBoard(BlockTypes type) const {
    int count = 0;
    ForAllActiveTiles(
        [&](TileModel& tile) { count += tile.SwappableBlock() && tile.SwappableBlock()->Type() == type; });
    return count;
}
int BoardModel::NumHippoOnBoard() const {
    return int(std::count_if(LargeObstacles.OnBoard.begin(), LargeObstacles.OnBoard.end(), [this](auto& obstacle) {
        return obstacle->Type() == BlockTypes::HIPPO && IsActiveRange(obstacle->X(), obstacle->Y());
    }));
}
bool BoardModel::IsDropMechanicLevel() const {
    bool found = false;
    ForAllTiles(
        [&](TileModel& tile) { found |= tile.SwappableBlock() && tile.SwappableBlock()->Type() == BlockTypes::DROP; });
    return found;
}
bool BoardModel::HasGrassAsGoal() const {
    return MyGoalTrackers && std::any_of(MyGoalTrackers->begin(), MyGoalTrackers->end(),
                                         [](auto& tracker) { return tracker->GoalType() == BlockTypes::GRASS; });
}
bool BoardModel::CanCollectPet(int x, int y) const {
    auto* below = GetActiveTile(x, y - 1);
    return !below || !(below->Active || below->InvisibleBrick);
}

bool BoardModel::ResolveIce() {
    bool hit = false;
    ForAllActiveTiles([&](TileModel& tile) {
        auto* cocoon = tile.HasSpreadable() && !tile.GetBlanket()
                           ? dynamic_cast<SpreadingObstacleModel*>(tile.ContainerBlock())
                           : nullptr;
        if (!cocoon) return;
        BlockPtr keep = cocoon->Keep();
        cocoon->Breaks = 1;
        tile.Break(0, {.fromMatch = true});
        hit |= cocoon->Broken;
    });
    if (hit) ReduceAgain();
    return hit;
}

// ---------------------------------------------------------------------- Interaction, texts

void BoardModel::DisableInteractionOnBlocks(const Path* except) {
    ForAllActiveTiles([&](TileModel& tile) {
        tile.IsInteractionDisabled =
            !except || std::find(except->begin(), except->end(), tile.BoardPos) == except->end();
    });
}
void BoardModel::EnableInteractionOnAllBlocks() {
    ForAllActiveTiles([](TileModel& tile) { tile.IsInteractionDisabled = false; });
}

void BoardModel::FillBoardWithAnyMatchObjects() {
    ForAllTiles([&](TileModel& tile) { AddBlockAt(tile.X(), tile.Y(), NewBlock(SpriteNames::ANY)); });
}

void BoardModel::PrintBoard() const {
    ForAllActiveTiles([](TileModel& tile) { tile.PrintTile(); });
}
void BoardModel::PrintActiveBoardSimple() const { Log::Info(this, ActiveBoardText()); }
std::string BoardModel::ActiveBoardText() const {
    std::string border;
    for (int x = ActiveMinX; x < ActiveMaxX; x++) border += " ---";
    border += " \n";
    std::string text = border;
    for (int y = ActiveMaxY - 1; y >= ActiveMinY; y--) {
        for (int x = ActiveMinX; x < ActiveMaxX; x++) text += "|" + GetTile(x, y)->SimpleTileString();
        text += "|\n" + border;
    }
    return text;
}
