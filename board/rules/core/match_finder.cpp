#include "board/rules/core/match_finder.h"
#include "board/model/board_config.h"
#include "board/model/resources/game_resource_manager.h"
#include "board/rules/core/board_model.h"

using MatchTypes = MatchCombo::MatchTypes;
using enum MatchCombo::MatchTypes;
using enum BlockTypes;
static constexpr Vector2Int Across = Vector2Int::Right, Up = Vector2Int::Up;

namespace {
bool SameColor(const SimplePiece* piece, BlockColors color) { return piece && piece->Matchable() && piece->Color == color && color != BlockColors::NONE; }
bool Contains(const MatchFinder::Pieces& pieces, const SimplePiece* piece) { return std::find(pieces.begin(), pieces.end(), piece) != pieces.end(); }
}

// ---------------------------------------------------------------------- Groups

void MatchFinder::StartSearch(const MatchFinderBoardContext& board) { // cells are stamped, so that nothing has to be cleared
    auto cells = std::size_t(board.TileWidth * board.TileHeight);
    if (_marks.size() != cells || _width != board.TileWidth || _search == UINT32_MAX) _marks.assign(cells, 0), _width = board.TileWidth, _search = 0;
    _search++;
}

const MatchFinder::Pieces& MatchFinder::GetConnectedObjects(const MatchFinderBoardContext& board, const SimplePiece& seed) {
    _searches++;
    _group.clear();
    if (!seed.Matchable() || seed.Color == BlockColors::NONE) return _group;
    StartSearch(board);
    const SimplePiece* piece = &seed;
    for (std::size_t next = 0;; piece = _group[next++]) {
        for (auto step : {Vector2Int::Left, Vector2Int::Right, Vector2Int::Up, Vector2Int::Down}) {
            auto* neighbour = board.GetActiveSwappableBlock(piece->X() + step.x, piece->Y() + step.y);
            if (!SameColor(neighbour, seed.Color) || Mark(*neighbour) == _search) continue;
            Mark(*neighbour) = _search;
            _group.push_back(neighbour);
        }
        if (next == _group.size()) return _group;
    }
}

// ---------------------------------------------------------------------- Shapes

MatchFinder::Run MatchFinder::RunThrough(const MatchFinderBoardContext& board, const SimplePiece& piece, Step step, int least) const {
    Run run{&piece, 1, 0};
    auto at = [&](int distance) { return board.GetActiveSwappableBlock(piece.X() + step.x * distance, piece.Y() + step.y * distance); };
    for (auto* before = at(-1); SameColor(before, piece.Color); before = at(-run.place - 1)) run.first = before, run.place++, run.length++;
    for (int after = 1; SameColor(at(after), piece.Color); after++) run.length++;
    return run.length < least ? Run() : run;
}

void MatchFinder::Add(const MatchFinderBoardContext& board, const Run& run, Step step, Pieces& to) const {
    for (int i = 0; i < run.length; i++)
        if (auto* piece = board.GetActiveSwappableBlock(run.first->X() + step.x * i, run.first->Y() + step.y * i); !Contains(to, piece)) to.push_back(piece);
}

// Whether each of three in a line has a partner beside it, all in one line themselves: two by three.
bool MatchFinder::RestsOnPartners(const MatchFinderBoardContext& board, const Run& run, Step along, Step across) const {
    int partners = INT_MIN;
    for (int i = 0; i < run.length; i++) {
        auto* piece = board.GetActiveSwappableBlock(run.first->X() + along.x * i, run.first->Y() + along.y * i);
        auto side = RunThrough(board, *piece, across, 2);
        if (side.length != 2) return false; // none, or partners on more than one line
        int line = side.first->X() * across.x + side.first->Y() * across.y + (side.place == 0);
        if (partners == INT_MIN) partners = line;
        if (line != partners) return false;
    }
    return true;
}

const SimplePiece* MatchFinder::FourthCorner(const MatchFinderBoardContext& board, const SimplePiece& piece, const Run& row, const Run& column) const {
    int minX = row.first->X(), minY = column.first->Y();
    const SimplePiece* corners[] = {board.GetActiveSwappableBlock(minX, minY + 1), board.GetActiveSwappableBlock(minX + 1, minY + 1),
                                    board.GetActiveSwappableBlock(minX, minY), board.GetActiveSwappableBlock(minX + 1, minY)};
    const SimplePiece* fourth = nullptr;
    for (auto* corner : corners) {
        if (!SameColor(corner, piece.Color) || corner->Type() == RAINBOW) return nullptr;
        if (corner->X() != piece.X() && corner->Y() != piece.Y()) fourth = corner;
    }
    return fourth;
}

bool MatchFinder::Classify(const MatchFinderBoardContext& board, const SimplePiece& piece, Match& match) const {
    bool pairs = BoardConfig::instance().Match4; // a square needs runs of two
    Run row = RunThrough(board, piece, Across, pairs ? 2 : 3), column = RunThrough(board, piece, Up, pairs ? 2 : 3);
    int longest = std::max(row.length, column.length);
    match.matches.clear();
    match.matchPiece = nullptr;
    auto is = [&](MatchTypes type, bool withRow, bool withColumn) {
        match.type = type;
        if (withRow) Add(board, row, Across, match.matches);
        if (withColumn) Add(board, column, Up, match.matches);
        return true;
    };
    bool corner = row.AtEnd() && column.AtEnd();
    if (!longest) return false;
    if (!pairs) {
        if (longest >= 5) return is(MATCH_5, true, true);
        if (row && column) return is(corner ? MATCH_L : MATCH_T, true, true);
        return is(row.length == 4 ? MATCH_4_ROW : column.length == 4 ? MATCH_4_COLUMN : MATCH_3, true, true);
    }
    if (longest >= 6) return is(MATCH_6_7, true, true);
    bool both = row.length >= 3 && column.length >= 3;
    if (longest == 5) {
        if (both && ((row.place == 2 && column.AtEnd()) || (column.place == 2 && row.AtEnd()))) return is(MATCH_6_7, true, true);
        return is(MATCH_5, column.length != 5, column.length == 5);
    }
    if (both) return is(corner ? MATCH_L : MATCH_T, true, true);
    if (row.length == 4) return is(MATCH_4_ROW, true, false);
    if (column.length == 4) return is(MATCH_4_COLUMN, false, true);
    if (row.length == 3) return RestsOnPartners(board, row, Across, Up) ? is(MATCH_4_SQUARE, true, true) : is(MATCH_3, true, false);
    if (column.length == 3) return RestsOnPartners(board, column, Up, Across) ? is(MATCH_4_SQUARE, true, true) : is(MATCH_3, false, true);
    auto* fourth = row && column ? FourthCorner(board, piece, row, column) : nullptr;
    if (!fourth) return false;
    is(MATCH_4_SQUARE, true, false);
    match.matches.push_back(fourth);
    Add(board, column, Up, match.matches);
    return true;
}

const MatchFinder::Match* MatchFinder::FindSingleMatch(const MatchFinderBoardContext& board, const SimplePiece& piece) {
    return Classify(board, piece, _single) ? &_single : nullptr;
}

const MatchFinder::Match* MatchFinder::GetMatch(const MatchFinderBoardContext& board, const Pieces& group) {
    if (group.size() < 3) return nullptr; // no shape is smaller
    bool found = false;
    _match.matches.clear();
    for (auto* piece : group) {
        if (!Classify(board, *piece, _single)) continue;
        _match.type = found ? MergeMatchType(_match.type, _single.type) : _single.type;
        found = true;
        for (auto* part : _single.matches)
            if (!Contains(_match.matches, part)) _match.matches.push_back(part);
    }
    if (!found) return nullptr;
    _match.matchPiece = nullptr; // the piece that moved last
    for (auto* piece : _match.matches)
        if (piece->LastMove > (_match.matchPiece ? _match.matchPiece->LastMove : 0)) _match.matchPiece = piece;
    return &_match;
}

// ---------------------------------------------------------------------- Whole boards

std::vector<std::shared_ptr<MatchCombo>> MatchFinder::GetAllMatchesOnBoard(const BoardModel& board) {
    std::vector<std::shared_ptr<MatchCombo>> combos;
    _scanned.assign(std::size_t(board.TileWidth * board.TileHeight), 0);
    auto keep = [](const SimplePiece* piece) { return piece ? const_cast<BlockModel*>(static_cast<const BlockModel*>(piece))->Keep() : nullptr; };
    for (int y = board.ActiveMinY; y < board.ActiveMaxY; y++)
        for (int x = board.ActiveMinX; x < board.ActiveMaxX; x++) {
            auto* seed = board.GetActiveSwappableBlock(x, y);
            if (!seed || _scanned[std::size_t(y * board.TileWidth + x)]) continue;
            auto& group = GetConnectedObjects(board, *seed);
            for (auto* piece : group) _scanned[std::size_t(piece->Y() * board.TileWidth + piece->X())] = 1;
            auto* match = GetMatch(board, group);
            if (!match) continue;
            auto combo = std::make_shared<MatchCombo>();
            combo->type = match->type;
            combo->matchPiece = keep(match->matchPiece);
            combo->matches.reserve(match->matches.size());
            for (auto* piece : match->matches) combo->matches.push_back(keep(piece));
            combos.push_back(std::move(combo));
        }
    return combos;
}

bool MatchFinder::MatchExists(const MatchFinderBoardContext& board) {
    _scanned.assign(std::size_t(board.TileWidth * board.TileHeight), 0);
    for (int y = board.ActiveMinY; y < board.ActiveMaxY; y++)
        for (int x = board.ActiveMinX; x < board.ActiveMaxX; x++) {
            auto* seed = board.GetActiveSwappableBlock(x, y);
            if (!seed || _scanned[std::size_t(y * board.TileWidth + x)]) continue;
            if (BlockHasMatch(board, seed)) return true;
            for (auto* piece : _group) _scanned[std::size_t(piece->Y() * board.TileWidth + piece->X())] = 1;
        }
    return false;
}

bool MatchFinder::BlockHasMatch(const MatchFinderBoardContext& board, const SimplePiece* piece) {
    if (!piece) return false;
    auto& group = GetConnectedObjects(board, *piece);
    return group.size() >= 3 && std::any_of(group.begin(), group.end(), [&](auto* member) { return Classify(board, *member, _single); });
}

// ---------------------------------------------------------------------- Special pieces

MatchTypes MatchFinder::MergeMatchType(MatchTypes a, MatchTypes b) {
    for (auto type : MatchCombo::MATCH_PRIORITY)
        if (type == a || type == b) return type;
    return a;
}

BlockTypes MatchFinder::BlockTypeFromCombo(MatchTypes type) {
    switch (type) {
    case MATCH_3: return MATCH;
    case MATCH_4_COLUMN: return ROW_BREAKER;
    case MATCH_4_SQUARE: return ROCKET;
    case MATCH_4_ROW: return COLUMN_BREAKER;
    case MATCH_L:
    case MATCH_T: return BOMB_BREAKER;
    case MATCH_5:
    case MATCH_6_7: return RAINBOW;
    }
    return MATCH;
}

BlockPtr MatchFinder::BlockFromCombo(MatchCombo& combo) {
    if (!combo.matchPiece) return nullptr;
    auto block = std::make_shared<BlockModel>(BlockColors::NONE, BlockTypeFromCombo(combo.type));
    if (combo.matchPiece->Type() == WILDBOX) { // which stays where it is
        auto other = std::find_if(combo.matches.begin(), combo.matches.end(), [&](auto& piece) { return piece != combo.matchPiece; });
        if (other != combo.matches.end()) combo.matchPiece = *other;
    }
    if (GameResourceManager::instance()) block = NewBlock(block->BlockName());
    if (block) block->BoardPos = combo.matchPiece->BoardPos;
    return block;
}

bool MatchFinder::IsValidSpecial(BlockTypes a, BlockTypes b) {
    auto plain = [](BlockTypes type) {
        switch (type) {
        case MATCH:
        case SHOE:
        case FLAN:
        case MYSTERY_BOX:
        case DUAL_ALTERNATOR:
        case SPREADER_CELL:
        case MOBILE_METAL_ROCK:
        case BLOCK_HIDER:
        case WILDBOX:
        case DROP: return true;
        default: return false;
        }
    };
    return !plain(a) && !plain(b);
}
bool MatchFinder::IsSpecialMatch(BlockTypes a, BlockTypes b) {
    auto with = [&](BlockTypes other) { return (a == RAINBOW && b == other) || (b == RAINBOW && a == other); };
    return IsValidSpecial(a, b) || with(MATCH) || with(SHOE);
}
