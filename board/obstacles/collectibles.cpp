/*
 * Takes pets off the board and reports the pets, eggs and flowers that were collected. A pet is
 * due once nothing below it in its column lets it fall further; CanCollectPet decides that for
 * TryBreak, ClearDroppedPets and GetActiveBottomTiles. Eggs and flowers are no blocks of the
 * board, so a temporary block carries their cell to the listeners.
 */
#include "board/obstacles/collectibles.h"
#include "board/level/board_util.h"
#include "board/level/in_game_model.h"
#include "board/model/board_game.h"
#include "board/rules/board_model.h"
#include "core/constants/scores.h"
#include "engine/base/registry.h"

using enum BlockTypes;

static const engine::Register<DropModel> drop("DropModel");

DropModel::DropModel() {
    _type = DROP;
    SetMatchable(false);
    // Bursts clear its way, but it has to come down by itself.
    SetBreakable(false);
}
void DropModel::Describe(engine::Fields& fields) {
    BlockModel::Describe(fields);
    ENGINE_FIELDS(dropVariant);
}
bool DropModel::Break(float delay, bool) {
    // The pet leaves its tile below but is still needed for its event, so self holds it until the
    // end.
    auto self = Keep();
    // Told first, while the pet still lies on its tile.
    if (auto* board = MyBoardModel()) board->BreakBlockEvent(*this, false, 0);
    if (auto* tile = MyTileModel()) tile->RemoveBlockFromLayer(TileLayer);
    Events.Invoke(&PieceEvents::BreakEvent, delay);
    return true;
}
void DropModel::TryBreak() {
    if (auto* board = MyBoardModel(); board && board->Collectibles.CanCollectPet(X(), Y())) Break(0, false);
}

// ---------------------------------------------------------------------- Pets

bool Collectibles::CanCollectPet(int x, int y) const {
    // It falls through holes. A cell that refills itself doesn't let it in.
    auto* below = Board.GetActiveTile(x, --y);
    while (below && below->IsEmptyBlock()) below = Board.GetActiveTile(x, --y);
    // With a pet at y = 3, holes at 2 and 1 and no tile at 0, below ends as null and the answer is
    // true. An ordinary cell at 1 would end the search there and hold the pet back.
    return !below || below->InvisibleBrick || below->HasSpawner();
}
BoardEvents::Tiles Collectibles::GetActiveBottomTiles() const {
    BoardEvents::Tiles tiles;
    Board.ForAllActiveTiles([&](TileModel& tile) {
        if (tile.Active && CanCollectPet(tile.X(), tile.Y())) tiles.push_back(&tile);
    });
    return tiles;
}

bool Collectibles::ClearDroppedPets() {
    bool any = false;
    if (!ExpectsPets) return any;
    for (int x = Board.ActiveMinX; x < Board.ActiveMaxX; x++)
        for (int y = Board.ActiveMinY; y < Board.ActiveMaxY; y++) {
            auto& tile = Board.TileAt(x, y);
            auto* pet = tile.SwappableBlock();
            // The test looks at cells, not at the pieces in them: of two pets stacked at the end
            // of a column, the lower one goes now and the upper one has to fall first. A pet under
            // a blanket waits.
            if (!pet || pet->Type() != DROP || tile.GetBlanket() || !CanCollectPet(x, y)) continue;
            any |= pet->Break(0, false);
        }
    return any;
}

// ---------------------------------------------------------------------- Eggs and flowers

void Collectibles::CollectEgg(TileModel& tile, float delay) {
    BoardUtil::After(Board, delay, [this, cell = tile.BoardPos, delay] {
        if (auto& level = Board.Level; level && level->MyScoreModel)
            level->MyScoreModel->AddPoints(GameConst::POINTVAL_PENGUIN_GOAL, 0);
        auto egg = engine::MakeRecycled<BlockModel>();
        egg->BoardPos = cell;
        Board.GoldCollectedEvent.Invoke(egg.get(), delay);
        IBoardReports::Get().Collected("egg");
    });
}
void Collectibles::CollectFlower(TileModel& tile, float delay) {
    // The delayed call looks its tile up again by cell; without a delay the flower is reported at
    // once.
    if (delay > 0)
        BoardUtil::After(Board, delay, [this, cell = tile.BoardPos] { CollectFlowerCallback(*Board.GetTile(cell)); });
    else
        CollectFlowerCallback(tile);
}
void Collectibles::CollectFlowerCallback(TileModel& tile) {
    auto flower = std::make_shared<BlockModel>(BlockColors::NONE, FLOWER);
    flower->BoardPos = tile.BoardPos;
    flower->SetMyBoardModel(Board);
    Board.FlowerCollectedEvent.Invoke(flower.get(), 0);
    IBoardReports::Get().Collected("FLOWER");
}
