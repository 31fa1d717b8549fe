// Popsicles come free when no ice is left over them.
#include "board/level/board_util.h"
#include "board/level/in_game_model.h"
#include "board/model/board_config.h"
#include "board/model/board_game.h"
#include "board/obstacles/containers.h"
#include "board/rules/board_model.h"
#include "core/events/global_event.h"

void BoardModel::PopulatePopsicles() {
    StartingPopsiclePositions.clear();
    Popsicles.clear();
    ForAllTiles([this](TileModel& tile) {
        auto* popsicle = tile.PopsicleBlock();
        if (!popsicle) return;
        Popsicles.push_back(std::static_pointer_cast<PopsicleModel>(popsicle->Keep()));
        StartingPopsiclePositions.push_back(tile.BoardPos);
    });
}

// none where a cell isn't there
BoardModel::Tiles BoardModel::PopsicleTiles(const PopsicleModel& popsicle) const {
    Tiles tiles;
    for (int y = 0; y < std::min(popsicle.Height, TileHeight); y++)
        for (int x = 0; x < std::min(popsicle.Width, TileWidth); x++)
            tiles.push_back(GetActiveTile(popsicle.X() + x, popsicle.Y() + y));
    return tiles;
}

void BoardModel::CheckPopsiclesRevealed(int x, int y) {
    auto popsicles = Popsicles;
    for (auto& popsicle : popsicles) {
        if (popsicle->Collected()) continue;
        auto tiles = PopsicleTiles(*popsicle);
        bool revealed = std::all_of(tiles.begin(), tiles.end(),
                                    [](auto* tile) { return tile && tile->Active && !tile->HasIceLayer(); });
        bool hit = std::any_of(tiles.begin(), tiles.end(),
                               [&](auto* tile) { return tile && tile->BoardPos == Vector2Int(x, y); });
        if (!revealed || !hit) continue;
        if (BoardConfig::instance().ArePopsiclesNukingBlocks)
            for (auto* tile : tiles)
                if (tile->HasSwappableBlock()) BreakBlock(tile->X(), tile->Y(), 0.5f, {});
        if (auto* tile = popsicle->MyTileModel()) tile->RemovePopsicleBlock();
        popsicle->Collect();
        IBoardReports::Get().GoalCollected(*popsicle, popsicle->BoardPos);
        GlobalEvent->PopsicleCollected.Invoke(popsicle);
        if (auto* level = BoardUtil::InGameModel(); level && level->MyScoreModel)
            level->MyScoreModel->AddPoints(5000, 0);
    }
}

bool BoardModel::IsPopsicleHere(int x, int y) const {
    return GetActiveTile(x, y) && std::any_of(Popsicles.begin(), Popsicles.end(), [&](auto& popsicle) {
               return !popsicle->Collected() && x >= popsicle->X() && x < popsicle->X() + popsicle->Width &&
                      y >= popsicle->Y() && y < popsicle->Y() + popsicle->Height;
           });
}
PopsicleModel* BoardModel::GetPopsicleIntersectingTile(int x, int y) const {
    PopsicleModel* found = nullptr;
    for (auto& popsicle : Popsicles)
        for (auto* tile : PopsicleTiles(*popsicle))
            if (tile && tile->BoardPos == Vector2Int(x, y)) found = popsicle.get();
    return found;
}
bool BoardModel::ArePopsiclesCovered() const {
    return std::all_of(Popsicles.begin(), Popsicles.end(), [this](auto& popsicle) {
        auto tiles = PopsicleTiles(*popsicle);
        return std::all_of(tiles.begin(), tiles.end(), [](auto* tile) { return tile && tile->HasIceLayer(); });
    });
}
int BoardModel::GetHighestPopsicleId() const {
    int highest = 0;
    ForAllTiles([&](TileModel& tile) {
        if (auto* popsicle = tile.PopsicleBlock()) highest = std::max(highest, popsicle->PopsicleId);
    });
    return highest;
}
