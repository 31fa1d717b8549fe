/*
 * Gives a colour to the pieces that a level leaves without one, before the first move.
 * ReplaceAnyBlocks first has the numbered groups coloured by ReplaceRandomBlocks, then goes
 * through up to 100 rounds in which ColorPieces draws for the open pieces and asks the match
 * finder after each draw. A round is accepted when the board has a move and no match; otherwise
 * its colours are wiped and drawn anew. The groups are gathered by cell beforehand and used up by
 * the colouring, so changes to them must come earlier.
 */
#include "board/rules/areas/starting_colors.h"
#include "board/level/spawner_model.h"
#include "board/obstacles/hiders.h"
#include "board/rules/board_model.h"
#include "board/rules/turn/match_finder.h"
#include "engine/base/random.h"

using enum BlockTypes;
using engine::Random;
using Modifier = BlockModel::BlockModifier;

namespace {
// A piece that has its colour no longer passes, so later rounds leave it alone unless the colour
// was wiped.
bool IsAnyBlock(const BlockModel* block) {
    if (!block || block->Color != BlockColors::NONE || block->IsPowerUp()) return false;
    auto type = block->Type();
    return type != RAINBOW && type != DROPDOWN && type != FLAN && type != RANDOM && type != BLOCK_HIDER;
}
bool IsReplaceableStationaryBlock(const BlockModel* block) {
    return block && (block->Type() == STATIONARY_COLOR_BLOCK || block->Type() == MINI_AMULET) &&
           block->Color == BlockColors::NONE && !block->Has(Modifier::SHADE);
}

// The colour stays listed with weight 0. The loop in ColorPieces relies on this to run out of
// colours.
void TakeOut(ColorRatio& ratio, BlockColors color) {
    if (float* weight = ratio.Find(color)) *weight = 0;
}

// Each in turn gets a colour that makes no match. Where there is none, the one before takes another. Answers whether
// all have one.
bool ColorPieces(BoardModel& board, std::span<BlockModel* const> open, const ColorRatio& ratio, int round) {
    auto& finder = board.Matches();
    auto& grid = finder.LookAt(board);
    // The finder works on what LookAt took in, so a change of colour has to be passed on with
    // Renew, or the next test would go by the old colour.
    auto take = [&](BlockModel& piece, BlockColors color) {
        piece.ChangeColor(color);
        finder.Renew(*piece.MyTileModel());
    };
    // Uses up the ratio that it is given: what is left are the colours this piece hasn't had, so a
    // second call can go on from there. On failure the piece is back at NONE.
    auto color = [&](BlockModel& piece, ColorRatio& untried) {
        // Round 2 at column 3, row 4 gives the seed 131072 + 768 + 4 = 131844, whatever was drawn
        // for other cells.
        if (*StartingColors::GoByCell) Random->Seed(std::uint64_t((round << 16) + (piece.X() << 8) + piece.Y()));
        while (SpawnerModel::CountColorsInRatio(untried)) {
            take(piece, SpawnerModel::GetColorFromRatio(untried));
            TakeOut(untried, piece.Color);
            if (!finder.FindSingleMatch(grid.CellAt(piece.BoardPos))) return true;
            take(piece, BlockColors::NONE);
        }
        return false;
    };
    ColorRatio untried, untriedBefore;
    for (std::size_t i = 0; i < open.size(); i++) {
        // After the swap, untriedBefore holds what the previous piece has left to try, while this
        // piece starts from the full ratio.
        std::swap(untried, untriedBefore);
        untried = ratio;
        if (color(*open[i], untried)) continue;
        // Goes back by one piece, and only once. If the previous piece is red with blue and green
        // left, it looks for a fit among those two, and then this piece tries the full ratio
        // again.
        bool again = i && color(*open[i - 1], untriedBefore);
        untried = ratio;
        if (again && color(*open[i], untried)) continue;
        Log::Warning(&board,
                     "Unable to generate a stable initial board! Please fix if this is not intended!Block at {0}, {1} "
                     "cannot have a stable color",
                     open[i]->X(), open[i]->Y());
        // The pieces after this one are still blank, and so may be the one before, if its second
        // try failed.
        return false;
    }
    return true;
}
}

void StartingColors::ReplaceAnyBlocks(const ColorRatio& ratio) {
    constexpr int Rounds = 100;
    BoardEvents::Tiles covered;
    for (int y = Board.ActiveMinY; y < Board.ActiveMaxY; y++)
        for (int x = Board.ActiveMinX; x < Board.ActiveMaxX; x++)
            if (auto& tile = Board.TileAt(x, y); tile.GetBlanket()) {
                // A blanket hides its piece from GetActiveSwappableBlock, so blankets come off
                // while the colours are tested. The same tiles get them back at the end, so any
                // new way out of this method has to restore them too.
                covered.push_back(&tile);
                tile.SetBlanket(false);
            }
    // What has the colour of its group isn't open any more.
    ReplaceRandomBlocks(ratio, SpawnerModel::CountColorsInRatio(ratio));
    std::vector<BlockModel*> open;
    open.reserve(std::size_t(Board.TileWidth * Board.TileHeight));
    for (int round = 0; round < Rounds; round++) {
        open.clear();
        for (int y = Board.ActiveMinY; y < Board.ActiveMaxY; y++)
            for (int x = Board.ActiveMinX; x < Board.ActiveMaxX; x++) {
                auto* tile = Board.GetTile(x, y);
                auto* piece = tile->SwappableBlock();
                if (IsAnyBlock(piece) && !piece->Has(Modifier::SHADE)) open.push_back(piece);
                // Hidden and stationary blocks take a colour without a test for matches. They
                // aren't in the open list, so a failed round doesn't wipe them and they keep their
                // first colour.
                if (auto* hider = tile->GetBlockHider(); hider && IsAnyBlock(hider->HiddenBlock.get()))
                    hider->HiddenBlock->ChangeColor(SpawnerModel::GetColorFromRatio(ratio));
                if (auto* block = tile->GetBlockFromLayer(TileModel::STATIONARY_LAYER);
                    IsReplaceableStationaryBlock(block))
                    block->ChangeColor(SpawnerModel::GetColorFromRatio(ratio));
            }
        bool isWhole = ColorPieces(Board, open, ratio, round);
        // A round that left blanks is accepted too if there is a move and no match. Its pieces
        // then stay in the open list, and the last loop over it fills the blanks.
        if (Board.HasValidMove() && !Board.MatchExists()) {
            if (isWhole) open.clear();
            break;
        }
        // The last round isn't wiped, so that after 100 failures its colours stand and only the
        // blanks are filled.
        if (round + 1 < Rounds)
            for (auto* piece : open) piece->ChangeColor(BlockColors::NONE);
    }
    // Where no colouring is free of matches or leaves a move, the first settle and the shuffle do the rest.
    for (auto* piece : open)
        if (piece->Color == BlockColors::NONE) piece->ChangeColor(SpawnerModel::GetColorFromRatio(ratio));
    for (auto* tile : covered) tile->SetBlanket(true);
}

void StartingColors::ReplaceRandomBlocks(const ColorRatio& ratio, int poolSize) {
    // They are coloured once.
    auto groups = std::exchange(RandomColorPieceGroups, nullptr);
    if (!groups) return;
    // With 4 colours and 5 groups this warns and goes on, though the pool has no weight left for
    // the fifth group.
    if (poolSize < int(groups->Count()))
        Log::Warning(&Board, "Random color groups exceed number of colors. Might not find a good board!");
    // Colours are struck from a copy: groups get different ones while the pool lasts, and the
    // caller's ratio stays whole for the single pieces.
    auto pool = ratio;
    for (auto& [number, cells] : *groups) {
        if (cells.empty()) continue;
        auto color = SpawnerModel::GetColorFromRatio(pool);
        TakeOut(pool, color);
        for (auto cell : cells) {
            // Later areas, too.
            auto* tile = Board.GetTile(cell);
            if (!tile) continue;
            if (auto* piece = tile->SwappableBlock()) {
                piece->ChangeColor(color);
                if (piece->Type() == RANDOM) piece->SetType(MATCH);
            } else if (auto* block = tile->GetBlockFromLayer(TileModel::STATIONARY_LAYER);
                       block && block->Type() == MINI_AMULET) {
                block->ChangeColor(color);
            }
        }
    }
}

// Goes row by row from the bottom, so a small limit favours the lower rows. The upper bounds are
// exclusive, and a chance is drawn only for pieces that qualify.
void StartingColors::AddStartingBahBahs(int most, float spawnRate, int minX, int maxX, int minY, int maxY) {
    int marked = 0;
    for (int y = minY; y < maxY; y++)
        for (int x = minX; x < maxX && marked < most; x++) {
            auto* piece = Board.GetSwappableBlock(x, y);
            if (!piece || piece->Type() != MATCH || piece->Has(Modifier::METER) || Random->Share() > spawnRate)
                continue;
            piece->Set(Modifier::BAHBAH);
            marked++;
        }
}

// ---------------------------------------------------------------------- Groups of one colour

void StartingColors::AddToRandomGroup(int number, Vector2Int cell) {
    if (!RandomColorPieceGroups) return;
    // The group is made on first use. A cell is listed once within its group, but other groups
    // aren't searched for it.
    auto& group = (*RandomColorPieceGroups)[std::to_string(number)];
    if (std::find(group.begin(), group.end(), cell) == group.end()) group.push_back(cell);
}
void StartingColors::RemoveFromRandomGroup(Vector2Int cell) {
    if (!RandomColorPieceGroups) return;
    // A group that loses its last cell stays in the map, and ReplaceRandomBlocks skips it without
    // spending a colour.
    for (auto& [name, group] : *RandomColorPieceGroups) std::erase(group, cell);
}
void StartingColors::ShiftRandomGroupsForResize(Vector2Int by) {
    if (!RandomColorPieceGroups) return;
    // A shift by (1, 0) turns cell (2, 3) into (3, 3). Cells pushed off the board stay listed and
    // are skipped when the groups are coloured.
    for (auto& [name, group] : *RandomColorPieceGroups)
        for (auto& cell : group) cell += by;
}
