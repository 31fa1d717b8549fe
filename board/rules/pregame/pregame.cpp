/*
 * Turns the items that a player brings into a level into changes on the board, and picks cells for
 * them. CreatePregameActions sorts the items, draws cells from GetTilesToPlaceBreakers, builds the
 * actions and runs them with growing delays; a placing action comes back here through
 * SetPregamePieceOnTile. The cells given out are kept in _chosenTileList, which isTileReplaceable
 * reads so that chooseTile leaves them out. New pieces enter the model at once, while the delays
 * are left to the actions.
 */
#include "board/rules/pregame/pregame.h"
#include "board/level/spawner_model.h"
#include "board/model/board_game.h"
#include "board/model/game_resource_manager.h"
#include "board/rules/areas/random_tiles.h"
#include "board/rules/areas/spawners.h"
#include "board/rules/board_model.h"
#include "board/rules/companion/companion_and_rival.h"
#include "board/rules/hints/hints.h"
#include "board/rules/pregame/pregame_actions.h"
#include "core/constants/sprite_names.h"
#include "engine/base/random.h"

using enum PregameItemType;
using engine::Random;

namespace {
// The cell is what the action is sorted and reported by. It may be none, as for extra moves
// outside a race.
struct PregameActionData {
    std::shared_ptr<IPregameStrategy> action;
    TileModel* tile = nullptr;
};

bool HasCompanion(const BoardModel& board) { return board.Walkers.MyCompanionMode != BoardModel::CompanionMode::NONE; }

// The name of the piece that an item places, or none.
std::string toBlockType(PregameItemType type, bool isRaceOrPathMode) {
    switch (type) {
    case PregameBomb: return SpriteNames::ANY_BOMB_BREAKER;
    case PregameRainbow: return SpriteNames::RAINBOW;
    case PregameCross: return SpriteNames::ANY_X_BREAKER;
    // The direction is drawn anew at each call, so two calls for the same item can name different
    // pieces.
    case PregameLine: return Random->Range(0, 2) == 1 ? SpriteNames::ANY_ROW_BREAKER : SpriteNames::ANY_COLUMN_BREAKER;
    case PregameTortoiseToken: return isRaceOrPathMode ? SpriteNames::ANY_SHOE : "";
    case PregameButterfly: return SpriteNames::ANY_ROCKET;
    default: Log::Warning("BoardModel", "Unknown pre-game booster type."); return {};
    }
}
}

std::vector<BoardEvents::PregameTileData> Pregame::CreatePregameActions(std::span<const PregameItemType> items,
                                                                        float initialDelay) {
    bool race = Board.Walkers.MyCompanionMode == BoardModel::CompanionMode::RACE;
    int moves = 0;
    std::vector<PregameItemType> placed;
    for (auto item : items) {
        // Each mode counts one item and drops the other: PregameFreezeHare does nothing outside a
        // race, PregameMoves nothing in one. Three PregameMoves outside a race give moves = 3 and,
        // further down, a single action for 3.
        if (item == PregameMoves)
            moves += !race;
        else if (item == PregameFreezeHare)
            moves += race;
        else
            placed.push_back(item);
    }
    std::vector<PregameActionData> actions;
    auto tiles = GetTilesToPlaceBreakers(int(placed.size()), true);
    // With fewer cells than items, the items at the end are left out: of five items and three
    // cells, the first three are handled.
    for (std::size_t i = 0; i < std::min(placed.size(), tiles.size()); i++) {
        auto action = PregameActionFactory::Create(placed[i]);
        if (!action) continue;
        action->SetTile(tiles[i]);
        // SetTile has to come first, since a placing action sets its piece on the given cell
        // within ChooseTile.
        action->ChooseTile(Board);
        _chosenTileList.push_back(tiles[i]);
        actions.push_back({action, tiles[i]});
    }
    if (moves > 0) {
        auto action = PregameActionFactory::Create(race ? PregameFreezeHare : PregameMoves, moves);
        auto* tile = action->ChooseTile(Board);
        if (tile) _chosenTileList.push_back(tile);
        actions.push_back({action, tile});
    }
    // From the top down, and last what has no cell.
    auto height = [](const PregameActionData& data) { return data.tile ? data.tile->Y() : -1; };
    // The sort is stable, so items in the same row keep their order. Heights of 2, none and 5
    // become 5, 2, none.
    std::stable_sort(actions.begin(), actions.end(), [&](auto& a, auto& b) { return height(a) > height(b); });
    std::vector<BoardEvents::PregameTileData> result;
    for (auto& [action, tile] : actions) {
        // The action and the result get the same delay. From 1 second on, with a cascade delay of
        // 0.2, these are 1, 1.2 and 1.4.
        action->Execute(Board, initialDelay);
        result.push_back({tile, initialDelay});
        initialDelay += IBoardGame::Get().PregameCascadeDelay();
    }
    return result;
}

// Sorts the fitting cells into lists by preference, then draws at random from the first list until
// it is empty and goes on to the next. A drawn cell leaves its list, so none comes twice. If the
// lists run dry, the answer has fewer than count cells.
Pregame::Tiles Pregame::GetTilesToPlaceBreakers(int count, bool avoidFtue) {
    // The last list is of pieces that something locks in, where the player couldn't use what comes.
    std::array<Tiles, 7> lists;
    if (count <= 0) return {};
    auto hints = Board.Hints.FindAllActiveHintsExternal();
    Board.ForAllActiveTiles([&](TileModel& tile) {
        auto* piece = tile.SwappableBlock();
        if (!piece || piece->Type() != BlockTypes::MATCH || tile.GetBlanket() || !TileModel::CanReplaceTile(tile))
            return;
        if (avoidFtue && std::find(LightBoxedTiles.begin(), LightBoxedTiles.end(), &tile) != LightBoxedTiles.end())
            return;
        // These go to the last list even with a goal beside them, and skip the hint check.
        if (tile.ContainerBlock() || tile.BuilderBlock()) return lists.back().push_back(&tile);
        bool hinted = false, setup = false;
        for (auto& hint : hints) {
            auto& cells = hint->HighlightCoordinates;
            bool in = tile.BoardPos == Vector2Int(hint->SourceX, hint->SourceY) ||
                      tile.BoardPos == Vector2Int(hint->DestinationX, hint->DestinationY) ||
                      std::find(cells.begin(), cells.end(), tile.BoardPos) != cells.end();
            hinted |= in;
            setup |= in && hint->IsBreakerSetup();
        }
        // Lists 0 to 2 are for cells beside a goal, 3 to 5 for the others. Within each three,
        // cells in no hint come first, then those in a hint, then those in a breaker setup. A cell
        // in a setup without a goal goes to 3 + 2 = 5.
        std::size_t list = tile.HasAdjacentGoal() ? 0 : 3;
        if (setup)
            list += 2;
        else if (hinted)
            list += 1;
        lists[list].push_back(&tile);
    });
    Tiles tiles;
    for (auto& list : lists)
        while (int(tiles.size()) < count && !list.empty()) {
            // The upper bound has to be exclusive, as an index of list.size() would lie past the
            // last cell.
            auto drawn = list.begin() + Random->Range(0, int(list.size()));
            tiles.push_back(*drawn);
            list.erase(drawn);
        }
    return tiles;
}

// Both callers check for none before they touch the tile, and give the piece its colour.
BlockPtr Pregame::NewPregamePiece(PregameItemType type) const {
    auto name = toBlockType(type, HasCompanion(Board));
    return name.empty() ? nullptr : NewBlock(name);
}

void Pregame::SetPregamePieceOnTile(PregameItemType type, TileModel& tile) {
    auto piece = NewPregamePiece(type);
    if (!piece) return;
    // A shoe has to match, so it takes the colour of the piece that it replaces.
    auto* old = tile.SwappableBlock();
    piece->ChangeColor(old && piece->Type() == BlockTypes::SHOE ? old->Color : BlockColors::NONE);
    tile.SetSwappableBlock(piece);
}

// Refuses cells that CreatePregameActions gave out, so that chooseTile doesn't replace the piece
// of an earlier item.
bool Pregame::isTileReplaceable(const TileModel& tile) const {
    return TileModel::CanReplaceTile(tile) && !tile.GetBlanket() &&
           BlockModel::CanReplaceAsPregameBooster(tile.SwappableBlock()) &&
           std::find(_chosenTileList.begin(), _chosenTileList.end(), &tile) == _chosenTileList.end();
}

// Works by trial: puts the piece on a random cell, asks the board whether a move is left, and if
// not, restores the old piece and draws again. Answers none when no cell qualifies or the item has
// no piece.
TileModel* Pregame::chooseTile(PregameItemType type) {
    constexpr int Tries = 1000;
    TileModel* tile = nullptr;
    for (int i = 0; i < Tries; i++) {
        tile = Board.RandomTiles.GetRandomTile([this](TileModel& candidate) { return isTileReplaceable(candidate); },
                                               Tries);
        if (!tile || !GameResourceManager::instance()) return nullptr;
        // A lit cell uses up one of the tries, as does one without a plain piece below.
        if (std::find(LightBoxedTiles.begin(), LightBoxedTiles.end(), tile) != LightBoxedTiles.end()) continue;
        auto name = toBlockType(type, HasCompanion(Board));
        if (name.empty()) return nullptr;
        auto piece = NewBlock(name);
        if (!piece || !tile->HasSwappableBlock() || tile->SwappableBlock()->Type() != BlockTypes::MATCH) continue;
        // Keep holds the old piece while it is off the tile, so that it can be put back.
        auto old = tile->SwappableBlock()->Keep();
        piece->ChangeColor(BlockColors::NONE);
        tile->SetSwappableBlock(piece);
        if (Board.HasValidMove()) return tile;
        tile->SetSwappableBlock(old);
    }
    return tile;
}

// Unlike SetPregamePieceOnTile, which gives a colour to shoes alone, this colours whatever isn't a
// rainbow. A cell without a plain piece stays as it is.
void Pregame::SetSwappableByItemType(PregameItemType type, TileModel& tile) {
    auto piece = NewPregamePiece(type);
    auto* old = tile.HasSwappableBlock() ? tile.SwappableBlock() : nullptr;
    if (!piece || !old || old->Type() != BlockTypes::MATCH) return;
    auto color = piece->IsRainbow() ? BlockColors::NONE : old->Color;
    // A colourless old piece has nothing to pass on, so the colour is drawn by the spawners'
    // ratios instead.
    if (color == BlockColors::NONE && !piece->IsRainbow())
        color = SpawnerModel::GetColorFromRatio(*Board.Spawners.ColorRatios);
    piece->ChangeColor(color);
    tile.SetSwappableBlock(piece);
}
