// Obstacles that cover several cells, and amulets that wait for their turn.
#include "board/obstacles/hiders.h"
#include "board/obstacles/hippo_mode.h"
#include "board/obstacles/large_obstacles.h"
#include "board/rules/board_model.h"
#include "board/rules/specials/rainbows.h"

using enum BlockTypes;

// Locations has to be filled before this is called: the loop reads it, while BoardPos is set only
// afterwards. The same pointer goes onto each covered tile, but the list gets a single entry.
void BoardModel::AddLargeObstacleAt(int x, int y, std::shared_ptr<LargeObstacleModel> obstacle, bool isHippo) {
    if (!obstacle) return;
    constexpr int keptByAll[] = {TileModel::CONVEYOR_LAYER, TileModel::WAFFLE_LAYER, TileModel::GRASS_LAYER};
    for (auto cell : obstacle->Locations) {
        auto* tile = GetTile(cell);
        if (!tile) {
            // A cell off the board is logged and skipped; the other cells are still covered and
            // the obstacle is still listed.
            Log::Error(this, "Detecting illegal placement of a large square block: {0} at X:{1}, Y: {2}",
                       obstacle->ToString(), x, y);
            continue;
        }
        if (obstacle->Type() == LARGE_AMULET)
            tile->RemoveBlock();
        else
            tile->RemoveAllBlocks(isHippo ? std::span<const int>() : keptByAll);
        tile->SetBlockOnLayer(obstacle, TileModel::STATIONARY_LAYER);
    }
    obstacle->BoardPos = {x, y};
    obstacle->SetMyTileModel(GetTile(x, y));
    obstacle->SetMyBoardModel(this);
    LargeObstacles.push_back(std::move(obstacle));
}

void BoardModel::RemoveLargeObstacle(LargeObstacleModel& obstacle, float delay) {
    // The tiles and the list may hold the last references, and the event at the end still needs
    // the obstacle.
    auto keep = obstacle.Keep();
    for (auto cell : obstacle.Locations)
        if (auto* tile = GetTile(cell)) tile->RemoveBlockFromLayer(obstacle.TileLayer);
    if (HippoModeMgr && BlockModel::IsAnimalType(obstacle.Type())) {
        HippoModeMgr->OnBoard--;
        // Counts by ManagerType, so a CROCMIRROR lowers the count of CROC.
        HippoModeMgr->DecrementOnBoardForType(obstacle.ManagerType());
    }
    // Found by its anchor, not by pointer, so BoardPos must not change between adding and
    // removing.
    auto same = std::find_if(LargeObstacles.begin(), LargeObstacles.end(),
                             [&](auto& other) { return other->BoardPos == obstacle.BoardPos; });
    if (same != LargeObstacles.end()) LargeObstacles.erase(same);
    DestroyLargeBlockEvent.Invoke(&obstacle, delay);
}

bool BoardModel::LargeAmuletActions() {
    if (BreakAllPieceQueue.empty()) return false;
    auto block = BreakAllPieceQueue.front();
    // Taken out before it goes off, so that whatever the blast adds to the queue can't disturb
    // this entry. One goes off per call.
    BreakAllPieceQueue.erase(BreakAllPieceQueue.begin());
    if (auto* amulet = dynamic_cast<LargeAmuletModel*>(block.get())) amulet->ExplodeEvent();
    if (auto* pie = dynamic_cast<ColoredPieModel*>(block.get())) pie->ExplodeEvent();
    return true;
}

bool BoardModel::MiniAmuletAction() {
    // Emptying the member first lets amulets that break during these bursts wait for the next
    // call.
    auto waiting = std::exchange(MiniAmuletQueue, {});
    if (waiting.empty()) return false;
    // those of one colour burst together
    while (!waiting.empty()) {
        std::vector<std::shared_ptr<MiniAmuletModel>> group;
        auto color = BlockColors::NONE;
        // Runs backwards so that erasing doesn't shift the entries still to be visited. With red,
        // blue, red waiting, the first round takes both reds and the second takes the blue.
        for (std::size_t i = waiting.size(); i-- > 0;) {
            if (color != BlockColors::NONE && waiting[i]->Color != color) continue;
            color = waiting[i]->Color;
            if (auto amulet = std::dynamic_pointer_cast<MiniAmuletModel>(waiting[i])) group.push_back(amulet);
            waiting.erase(waiting.begin() + std::ptrdiff_t(i));
        }
        auto target = std::make_shared<BlockModel>(color, MATCH);
        Rainbows.BreakMiniAmuletsByColor(group, target.get(), 0);
    }
    return true;
}
