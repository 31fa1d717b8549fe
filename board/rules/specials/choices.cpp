// Choices at random, and surveys of special pieces.
#include "board/level/goal_tracker_model.h"
#include "board/level/spawner_model.h"
#include "board/model/board_game.h"
#include "board/obstacles/hiders.h"
#include "board/rules/board_model.h"
#include "board/rules/turn/match_finder.h"
#include "core/util/random.h"

using enum BlockTypes;
using engine::Random;
using Modifier = BlockModel::BlockModifier;

// ---------------------------------------------------------------------- Colours for the colourless

bool BoardModel::IsAnyBlock(const BlockModel* block) {
    // A null pointer, a piece that already has a colour and a power-up all answer false, so
    // callers may pass the result of a tile lookup unchecked. The kinds named below stay
    // colourless even though their Color is NONE.
    if (!block || block->Color != BlockColors::NONE || block->IsPowerUp()) return false;
    auto type = block->Type();
    return type != RAINBOW && type != DROPDOWN && type != FLAN && type != RANDOM && type != BLOCK_HIDER;
}
// Blocks on the stationary layer have their own test, as they get a colour without any check for
// matches. Null answers false, and a shaded block is left as it is.
bool BoardModel::IsReplaceableStationaryBlock(const BlockModel* block) {
    return block && (block->Type() == STATIONARY_COLOR_BLOCK || block->Type() == MINI_AMULET) &&
           block->Color == BlockColors::NONE && !block->Has(Modifier::SHADE);
}

namespace {
// A piece that waits for a colour, and the colours that it hasn't tried yet.
struct OpenPiece {
    BlockModel* piece;
    // A full copy of the ratio when the piece's turn comes, then one weight goes to zero for each
    // colour tried. What remains lets the search resume where it stopped.
    ColorRatio left;
};
// The weight goes to zero but the entry stays. A colour that the ratio doesn't list is ignored.
void TakeOut(ColorRatio& ratio, BlockColors color) {
    if (float* weight = ratio.Find(engine::NameOf(color))) *weight = 0;
}

// Each in turn gets a colour that makes no match. Where there is none, the one before takes another.
void ColorPieces(const BoardModel& board, MatchFinder& finder, std::vector<OpenPiece>& open, const ColorRatio& ratio) {
    // Draws until a colour makes no match with the board as it stands. The drawn colour is struck
    // out whether it fits or not, so a second call for the same entry goes on to colours it hasn't
    // had, and the loop ends when no weight is left. On failure the piece is back at NONE.
    auto color = [&](OpenPiece& entry) {
        while (SpawnerModel::CountColorsInRatio(entry.left)) {
            entry.piece->ChangeColor(SpawnerModel::GetColorFromRatio(entry.left));
            auto drawn = entry.piece->Color;
            bool matches = finder.FindSingleMatch(board, *entry.piece);
            TakeOut(entry.left, drawn);
            if (!matches) return true;
            entry.piece->ChangeColor(BlockColors::NONE);
        }
        return false;
    };
    // Backtracking goes one piece back and no further. Say the ratio holds red and blue, and piece
    // 0 took red. If piece 1 matches in both colours, piece 0 resumes with blue, the only one it
    // has left, and piece 1 starts over with red and blue.
    for (std::size_t i = 0; i < open.size(); i++) {
        open[i].left = ratio;
        if (color(open[i])) continue;
        // Piece i is at NONE here, so it can't get in the way while its predecessor looks for
        // another colour. For the first piece there is nobody to ask, and the search fails at
        // once.
        bool again = i && color(open[i - 1]);
        open[i].left = ratio;
        if (again && color(open[i])) continue;
        Log::Warning(&board,
                     "Unable to generate a stable initial board! Please fix if this is not intended!Block at {0}, {1} "
                     "cannot have a stable color",
                     open[i].piece->X(), open[i].piece->Y());
        // The pieces after this one stay colourless. ReplaceAnyBlocks clears them for another
        // round or, after the last one, gives them colours without a check.
        return;
    }
}
}

void BoardModel::ReplaceAnyBlocks(const ColorRatio& ratio) {
    constexpr int Rounds = 100;
    // Blankets are off while colours are drawn and the board is tested, and this list puts them
    // back at the end. A return in between would leave the board without them.
    Tiles covered;
    ForAllActiveTiles([&](TileModel& tile) {
        if (tile.GetBlanket()) covered.push_back(&tile);
        tile.SetBlanket(false);
    });
    std::vector<OpenPiece> open;
    for (int round = 0; round < Rounds; round++) {
        // The list is built anew because the previous round set its pieces back to NONE, which
        // makes them pass IsAnyBlock again.
        open.clear();
        for (int y = ActiveMinY; y < ActiveMaxY; y++)
            for (int x = ActiveMinX; x < ActiveMaxX; x++) {
                auto* tile = GetTile(x, y);
                auto* piece = tile->SwappableBlock();
                if (IsAnyBlock(piece) && !piece->Has(Modifier::SHADE)) open.push_back({piece, {}});
                // Hidden pieces and stationary blocks take a colour straight from the ratio. Once
                // they have one they fail these tests, so they keep it through later rounds; only
                // the pieces in the open list are drawn again.
                if (auto* hider = tile->GetBlockHider(); hider && IsAnyBlock(hider->HiddenBlock.get()))
                    hider->HiddenBlock->ChangeColor(SpawnerModel::GetColorFromRatio(ratio));
                if (auto* block = tile->GetBlockFromLayer(TileModel::STATIONARY_LAYER);
                    IsReplaceableStationaryBlock(block))
                    block->ChangeColor(SpawnerModel::GetColorFromRatio(ratio));
            }
        // The groups are coloured before the open pieces, so that the search for matches sees
        // their colours. This does something in the first round only, since the call uses the
        // groups up.
        ReplaceRandomBlocks(ratio, SpawnerModel::CountColorsInRatio(ratio));
        ColorPieces(*this, *finder, open, ratio);
        // A board is accepted only if the player can move and nothing matches yet. A colouring
        // without matches but without a move is thrown away too.
        if (HasValidMove() && !MatchExists()) break;
        // The last round keeps its colours, so the board isn't left blank when no round succeeds.
        if (round + 1 < Rounds)
            for (auto& entry : open) entry.piece->ChangeColor(BlockColors::NONE);
    }
    // no colouring is free of matches, or leaves a move: the first settle and the shuffle do the rest
    for (auto& entry : open)
        if (entry.piece->Color == BlockColors::NONE) entry.piece->ChangeColor(SpawnerModel::GetColorFromRatio(ratio));
    for (auto* tile : covered) tile->SetBlanket(true);
}

void BoardModel::ReplaceRandomBlocks(const ColorRatio& ratio, int poolSize) {
    // they are coloured once
    auto groups = std::exchange(RandomColorPieceGroups, nullptr);
    if (!groups) return;
    if (poolSize < int(groups->Count()))
        Log::Warning(this, "Random color groups exceed number of colors. Might not find a good board!");
    // Colours are struck from a copy, so groups get different ones while the caller's ratio stays
    // whole. With five colours and three groups, the third group draws from the three colours
    // still left.
    auto pool = ratio;
    for (auto& [number, cells] : *groups) {
        // A group without cells is passed over before the draw, so it uses up no colour.
        if (cells.empty()) continue;
        auto color = SpawnerModel::GetColorFromRatio(pool);
        TakeOut(pool, color);
        for (auto cell : cells) {
            auto* tile = GetActiveTile(cell);
            if (!tile) continue;
            // The swappable piece comes first, and a mini amulet is looked for only where there is
            // none. A RANDOM piece turns into an ordinary MATCH piece, while other kinds take the
            // colour and keep their type.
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

// The upper bounds are exclusive. Each plain piece gets its own draw, so fewer than the limit may
// be marked. The scan starts at the lowest row and stops at the limit: where every draw succeeds
// and the limit is 2, the first two plain pieces get the mark.
void BoardModel::AddStartingBahBahs(int most, float spawnRate, int minX, int maxX, int minY, int maxY) {
    int marked = 0;
    for (int y = minY; y < maxY; y++)
        for (int x = minX; x < maxX && marked < most; x++) {
            auto* piece = GetSwappableBlock(x, y);
            // The draw stands last, so pieces that don't qualify use up no random number.
            if (!piece || piece->Type() != MATCH || piece->Has(Modifier::METER) || Random->Share() > spawnRate)
                continue;
            piece->Set(Modifier::BAHBAH);
            marked++;
        }
}

// ---------------------------------------------------------------------- Tiles

void BoardModel::CheckShuffle() {
    int width = ActiveMaxX - ActiveMinX, height = ActiveMaxY - ActiveMinY, cells = width * height;
    // The deck holds positions relative to the corner of the active range. If the range moves but
    // keeps its size, the deck still fits; only a new width or height calls for a new one.
    if (!_shuffledTiles.empty() && width == _shuffledRangeX && height == _shuffledRangeY) return;
    // Ten copies of each cell are shuffled together: a 9 by 9 range has 81 cells and gives a deck
    // of 810. An empty range gives an empty deck, which GetRandomTile checks for.
    _shuffledTiles.resize(std::size_t(10 * cells));
    for (std::size_t i = 0; i < _shuffledTiles.size(); i++) _shuffledTiles[i] = int(i) % cells;
    CGUtil::ShuffleList(_shuffledTiles);
    _shuffledIndex = 0, _shuffledRangeX = width, _shuffledRangeY = height;
}

// Deals from the shared deck until a tile passes the predicate. The index stays where it was
// between calls, so the next call goes on with the following cell and wraps round at the end.
// Inactive tiles use up a try. The answer is null when the tries run out.
TileModel* BoardModel::GetRandomTile(const std::function<bool(TileModel&)>& predicate, int maxTries) {
    CheckShuffle();
    for (int i = 1; i < maxTries && !_shuffledTiles.empty(); i++) {
        int cell = _shuffledTiles[std::size_t(_shuffledIndex)];
        _shuffledIndex = (_shuffledIndex + 1) % int(_shuffledTiles.size());
        // The cell number is split into column and row. In a range 9 wide, cell 20 is column 2 and
        // row 2, counted from the corner of the active range.
        auto* tile = GetActiveTile(ActiveMinX + cell % _shuffledRangeX, ActiveMinY + cell / _shuffledRangeX);
        if (tile && predicate(*tile)) return tile;
    }
    return nullptr;
}

TileModel* BoardModel::GetTileForBonusMoves(int maxTries) {
    TileModel* tile = nullptr;
    for (int i = 0; i < maxTries; i++) {
        tile = GetRandomTile(
            [](TileModel& t) {
                return t.Active || !t.SwappableBlock() || !BlockModel::CanShuffleBlock(t.SwappableBlock());
            },
            1000);
        auto* piece = tile ? tile->SwappableBlock() : nullptr;
        // A piece that is neither a power-up nor a rainbow ends the search. When the tries run
        // out, the last tile drawn is returned as it is, and it may be null, so callers can't rely
        // on what it holds.
        if (piece && !piece->IsPowerUp() && piece->Type() != RAINBOW) break;
    }
    return tile;
}

TileModel* BoardModel::GetAnimalBoosterTile() {
    Tiles candidates;
    // All candidates are gathered before one is picked, so each suitable tile is found however few
    // there are. GetRandomTile could miss them when its tries run out.
    ForAllActiveTiles([&](TileModel& tile) {
        if (TileModel::CanReplaceTile(tile) && tile.HasSwappableBlock() && tile.SwappableBlock()->Type() == MATCH &&
            !tile.BuilderBlock())
            candidates.push_back(&tile);
    });
    return CGUtil::PickRandom(candidates);
}

BlockModel* BoardModel::GetBlockToBuff(std::span<TileModel* const> excludes) {
    std::vector<BlockModel*> candidates;
    ForAllActiveTiles([&](TileModel& tile) {
        // Tiles are compared with Equals and not by address.
        bool excluded = std::any_of(excludes.begin(), excludes.end(), [&](auto* other) { return tile.Equals(other); });
        // The piece may be null here, because canGenerateLootOnBlock tests for that first.
        if (!excluded && TileModel::CanReplaceTile(tile) && canGenerateLootOnBlock(tile, tile.SwappableBlock()))
            candidates.push_back(tile.SwappableBlock());
    });
    return CGUtil::PickRandom(candidates);
}
// The null test has to stay in front, as the goal check takes a reference. Pieces that count for a
// goal are refused, as are contained ones and those that already carry PLUS2 or STUN.
bool BoardModel::canGenerateLootOnBlock(const TileModel& tile, const BlockModel* block) const {
    return block && !BlockModel::IsGoalBlock(*block, MyGoalTrackers.get()) && block->Type() == MATCH &&
           !block->IsContained() && !block->Has(Modifier::PLUS2) && !block->Has(Modifier::STUN) && !tile.BuilderBlock();
}

// The far corner is exclusive: from (2, 0) to (4, 1) covers (2, 0) and (3, 0). Both corners are
// checked first because the loop dereferences each tile untested. If either fails, nothing is done
// at all, and the range isn't clipped.
void BoardModel::forTilesInRange(int x1, int y1, int x2, int y2, const std::function<void(TileModel&)>& op) {
    if (!IsActiveRange(x1, y1) || !IsActiveRange(x2, y2)) return;
    for (int x = x1; x < x2; x++)
        for (int y = y1; y < y2; y++) op(*GetTile(x, y));
}

// ---------------------------------------------------------------------- Surveys, column by column from the top

// until it answers true
template <class F> static void ForPieces(const BoardModel& board, F&& op) {
    // Inactive tiles and tiles without a swappable piece are passed over, so the callback gets a
    // real piece. A true answer leaves both loops.
    for (int x = board.ActiveMinX; x < board.ActiveMaxX; x++)
        for (int y = board.ActiveMaxY - 1; y >= board.ActiveMinY; y--)
            if (auto* tile = board.GetTile(x, y); tile->Active && tile->SwappableBlock() && op(*tile->SwappableBlock()))
                return;
}
bool BoardModel::HasPowerUp() const {
    bool found = false;
    // The assignment is also the answer: the first hit sets the result and stops the scan, so no
    // later piece can overwrite it.
    ForPieces(*this, [&](BlockModel& piece) { return found = piece.IsPowerUp() || piece.IsRainbow(); });
    return found;
}
void BoardModel::QueuePowerUps() {
    ForPieces(*this, [&](BlockModel& piece) {
        if (!piece.IsPowerUp() && !piece.IsRainbow()) return false;
        // The queue gets its own handle to each piece, in scan order. The callback answers false
        // even for a hit, since every special piece has to be queued.
        ExplodeQueue.push_back(piece.Keep());
        IBoardFeedback::Get().Pulse(HapticFeedbackLevel::Light);
        return false;
    });
}
BlockQueue BoardModel::GetBoosterBlocks(PostGameBoardTrackingType type) const {
    BlockQueue blocks;
    ForPieces(*this, [&](BlockModel& piece) {
        auto kind = piece.Type();
        bool wanted = false;
        // The choice is made anew for each piece, so an unsupported type logs once per piece and
        // yields an empty list. Lines count in both directions.
        switch (type) {
        case PostGameBoardTrackingType::ButterflyBreaker: wanted = kind == ROCKET; break;
        case PostGameBoardTrackingType::LineBreaker: wanted = kind == ROW_BREAKER || kind == COLUMN_BREAKER; break;
        case PostGameBoardTrackingType::CrossBreaker: wanted = kind == CROSS_BREAKER; break;
        case PostGameBoardTrackingType::BombBreaker: wanted = kind == BOMB_BREAKER; break;
        case PostGameBoardTrackingType::RainbowBreaker: wanted = kind == RAINBOW; break;
        default: Log::Debug(this, "Unsupported case type:" + std::string(engine::NameOf(type)));
        }
        if (wanted) blocks.push_back(piece.Keep());
        return false;
    });
    return blocks;
}
bool BoardModel::IsGoalBlock(const BlockModel* block) const {
    // A goal without a colour accepts its type in any colour: a MATCH goal in red takes only red
    // pieces, while one with NONE takes blue ones as well. Without trackers, or for a null block,
    // the answer is false.
    return block && MyGoalTrackers && std::any_of(MyGoalTrackers->begin(), MyGoalTrackers->end(), [&](auto& tracker) {
               auto& goal = tracker->MyGoal;
               return goal.BlockType == block->Type() &&
                      (goal.Color == block->Color || goal.Color == BlockColors::NONE);
           });
}
bool BoardModel::HasResourceBlock(BlockColors color) const {
    bool found = false;
    // NONE is compared like any colour, so asking for it finds a colourless piece.
    ForPieces(*this, [&](BlockModel& piece) { return found = piece.Color == color; });
    return found;
}
