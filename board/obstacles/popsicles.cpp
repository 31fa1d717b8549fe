/*
 * Tracks the popsicles of a board and collects each one when the last ice over its rectangle goes.
 * PopulatePopsicles rebuilds the list and the starting positions from the tiles. Later, Remove
 * reacts to ice that is gone and lets CheckPopsiclesRevealed test the popsicles over that cell; a
 * freed one leaves its tile, is marked collected, and is reported to the goals, the listeners and
 * the score.
 */
#include "board/obstacles/popsicles.h"
#include "board/level/in_game_model.h"
#include "board/model/board_config.h"
#include "board/model/board_game.h"
#include "board/rules/areas/goals.h"
#include "board/rules/board_model.h"
#include "core/constants/scores.h"
#include "core/events/global_event.h"
#include "engine/base/registry.h"

static const engine::Register<PopsicleModel> registered("PopsicleModel");

PopsicleModel::PopsicleModel() { BeObstacle(BlockTypes::POPSICLE, TileModel::POPSICLE_LAYER); }
void PopsicleModel::Collect() {
    // A second call does nothing, so the event fires once. The flag is set after the event, so
    // listeners still see Collected() as false.
    if (_collected) return;
    CollectEvent.Invoke();
    _collected = true;
}

void Popsicles::SetUp() {
    MechanicOf::SetUp();
    // TakeUp only appends, so without this a second populate would list the starting cells twice.
    Board.Goals.StartingPopsiclePositions.clear();
}
void Popsicles::TakeUp(TileModel& tile) {
    MechanicOf::TakeUp(tile);
    if (tile.HasPopsicleLayer()) Board.Goals.StartingPopsiclePositions.push_back(tile.BoardPos);
}
void Popsicles::PopulatePopsicles() {
    SetUp();
    Board.ForAllTiles([this](TileModel& tile) { TakeUp(tile); });
}

TileModel::Tiles Popsicles::PopsicleTiles(const PopsicleModel& popsicle) const {
    TileModel::Tiles tiles;
    // The size is capped by the board, but the offset is not: a cell beyond the edge can give a
    // null entry, which callers must test for. A 2 by 3 popsicle at (4,1) asks for x 4 to 5 and y
    // 1 to 3.
    for (int y = 0; y < std::min(popsicle.Height, Board.TileHeight); y++)
        for (int x = 0; x < std::min(popsicle.Width, Board.TileWidth); x++)
            tiles.push_back(Board.GetActiveTile(popsicle.X() + x, popsicle.Y() + y));
    return tiles;
}

void Popsicles::CheckPopsiclesRevealed(int x, int y) {
    for (auto& popsicle : AllOnBoard()) {
        if (popsicle->Collected()) continue;
        auto tiles = PopsicleTiles(*popsicle);
        // One missing or inactive cell is enough to keep the popsicle from being collected.
        bool revealed = std::all_of(tiles.begin(), tiles.end(),
                                    [](auto* tile) { return tile && tile->Active && !tile->HasIceLayer(); });
        bool hit = std::any_of(tiles.begin(), tiles.end(),
                               [&](auto* tile) { return tile && tile->BoardPos == Vector2Int(x, y); });
        if (!revealed || !hit) continue;
        // The tiles need no null test here, since revealed has already required each of them to
        // exist.
        if (BoardConfig::instance().ArePopsiclesNukingBlocks)
            for (auto* tile : tiles)
                if (tile->HasSwappableBlock()) Board.BreakBlock(tile->X(), tile->Y(), 0.5f, {});
        if (auto* tile = popsicle->MyTileModel()) tile->RemovePopsicleBlock();
        popsicle->Collect();
        IBoardReports::Get().GoalCollected(*popsicle, popsicle->BoardPos);
        GlobalEvent->PopsicleCollected.Tell(popsicle);
        if (auto& level = Board.Level; level && level->MyScoreModel)
            level->MyScoreModel->AddPoints(GameConst::POINTVAL_PARAKEET_GOAL, 0);
    }
}

void Popsicles::Remove(const BlockModel& gone) {
    MechanicOf::Remove(gone);
    if (gone.Type() == BlockTypes::ICE) CheckPopsiclesRevealed(gone.X(), gone.Y());
}

bool Popsicles::IsPopsicleHere(int x, int y) const {
    // The far edges are exclusive: at x 2 with width 2, it covers 2 and 3.
    return Board.GetActiveTile(x, y) && std::any_of(OnBoard.begin(), OnBoard.end(), [&](auto& popsicle) {
               return !popsicle->Collected() && x >= popsicle->X() && x < popsicle->X() + popsicle->Width &&
                      y >= popsicle->Y() && y < popsicle->Y() + popsicle->Height;
           });
}
// Counts collected popsicles too, unlike IsPopsicleHere. Where several overlap, the last in the
// list wins.
PopsicleModel* Popsicles::GetPopsicleIntersectingTile(int x, int y) const {
    PopsicleModel* found = nullptr;
    for (auto& popsicle : OnBoard)
        for (auto* tile : PopsicleTiles(*popsicle))
            if (tile && tile->BoardPos == Vector2Int(x, y)) found = popsicle.get();
    return found;
}
bool Popsicles::ArePopsiclesCovered() const {
    // True for an empty list. A cell that isn't there counts as uncovered.
    return std::all_of(OnBoard.begin(), OnBoard.end(), [this](auto& popsicle) {
        auto tiles = PopsicleTiles(*popsicle);
        return std::all_of(tiles.begin(), tiles.end(), [](auto* tile) { return tile && tile->HasIceLayer(); });
    });
}
int Popsicles::GetHighestPopsicleId() const {
    // Also the answer when no tile holds a popsicle.
    int highest = 0;
    Board.ForAllTiles([&](TileModel& tile) {
        if (auto* popsicle = tile.PopsicleBlock()) highest = std::max(highest, popsicle->PopsicleId);
    });
    return highest;
}
