#include "board/rules/turn/match_finder.h"
#include "board/model/board_config.h"
#include "board/model/game_resource_manager.h"
#include "board/rules/board_model.h"
#include <cstring>
#include <stdexcept>

using MatchTypes = MatchCombo::MatchTypes;
using enum MatchCombo::MatchTypes;
using enum BlockTypes;

// ---------------------------------------------------------------------- Where a match can be

namespace {
// Sixteen cells, one after the other, are asked at once. The answer is -1 for yes and 0 for no.
using Cells16 = signed char __attribute__((vector_size(16)));
Cells16 From(const signed char* cells) {
    Cells16 sixteen;
    std::memcpy(&sixteen, cells, sizeof sixteen);
    return sixteen;
}
constexpr auto None = (signed char)(BlockColors::NONE);

// Whether they are the lower left pieces of matches. The colours are those around them, with as many cells to a row.
Cells16 BeginMatches(const signed char* at, int up) {
    auto color = From(at);
    auto is = [&](int step) { return From(at + step) == color; };
    auto next = is(1), above = is(up);
    return (color != None) & ((next & (is(2) | (above & is(up + 1)))) | (above & is(2 * up)));
}

// Whether pieces match with those ahead of the places to which a step takes them, and beside these.
Cells16 MatchAt(const signed char* places, Cells16 color, int step, int side) {
    auto is = [&](int by) { return From(places + by) == color; };
    auto next = is(step), left = is(-side), right = is(side);
    auto ahead = next & (is(2 * step) | (left & is(step - side)) | (right & is(step + side)));
    return (color != None) & (ahead | (left & (right | is(-2 * side))) | (right & is(2 * side)));
}
}

constinit engine::Global<bool> MatchFinder::ChecksCopies;

void MatchFinder::Check(const BoardModel& board) const {
    SimpleBoardModel now;
    now.Follow(board);
    if (now != _grid) throw std::logic_error("A cell has changed, and didn't tell");
    board.ForAllTiles([&](TileModel& tile) {
        if (tile.IsGap() != board.Cells.IsGap(tile.X(), tile.Y()))
            throw std::logic_error("A gap has come or gone, and didn't tell: " + tile.ToString());
    });
}

SimpleBoardModel& MatchFinder::LookAt(const BoardModel& board) {
    _squaresCount = BoardConfig::instance().Match4;
    bool isNew = _grid.Follow(board) || _isRenewed;
    _isRenewed = false;
    if (*ChecksCopies) Check(board);
    if (!isNew) return _grid;
    _marks.resize(std::max(_marks.size(), std::size_t(_grid.Size())));
    _shapes.resize(_marks.size());
    _areWaysKnown = false;
    _beginnings.clear();
    // What a search finds has room enough from the first turn on.
    for (auto* cells : {&_beginnings, &_group, &_firsts, &_match.cells}) cells->reserve(_marks.size());
    _match.pieces.reserve(_marks.size());
    for (int first = 0; first < _grid.Size(); first += 16) {
        auto begin = BeginMatches(_grid.ColorsFrom(first), _grid.Row());
        std::uint64_t halves[2];
        std::memcpy(halves, &begin, sizeof begin);
        // Mostly there is none.
        for (int i = 0; (halves[0] | halves[1]) && i < 16; i++)
            if (begin[i]) _beginnings.push_back(first + i);
    }
    return _grid;
}

void MatchFinder::SeekMoves() {
    if (std::exchange(_areWaysKnown, true)) return;
    _ways.resize(std::size_t(_grid.Size()) + 16);
    // What moves into a match that is there already is part of it.
    const Cells16 always = Cells16{} - (signed char)(!_beginnings.empty());
    for (int first = 0; first < _grid.Size(); first += 16) {
        auto *colors = _grid.ColorsFrom(first), *own = _grid.OwnColorsFrom(first), *kinds = _grid.KindsFrom(first);
        Cells16 open{}, matching{};
        signed char way = 1;
        for (auto [step, side] : {std::pair(1, _grid.Row()), std::pair(_grid.Row(), 1)}) {
            auto here = From(kinds), there = From(kinds + step);
            auto areFree = (here != SimpleBoardModel::Stays) & (there != SimpleBoardModel::Stays);
            auto canAct = (here == SimpleBoardModel::Special) | (there == SimpleBoardModel::Special);
            for (auto match :
                 {MatchAt(colors + step, From(own), step, side), MatchAt(colors, From(own + step), -step, side)}) {
                matching |= areFree & (match | always) & way;
                open |= areFree & (match | always | canAct) & way;
                way = (signed char)(2 * way);
            }
        }
        for (int i = 0; i < 16; i++) _ways[std::size_t(first + i)] = {open[i], matching[i]};
    }
}

// ---------------------------------------------------------------------- Groups

const MatchFinder::Cells& MatchFinder::GetConnectedObjects(int cell) {
    _searches++;
    _group.clear();
    auto* colors = _grid.ColorsFrom(0);
    const auto color = colors[cell];
    if (color == None) return _group;
    // To the left, right, up and down.
    const int steps[] = {-1, 1, _grid.Row(), -_grid.Row()};
    for (std::size_t next = 0;; cell = _group[next++]) {
        for (int step : steps) {
            int neighbour = cell + step;
            if (colors[neighbour] != color || _marks[std::size_t(neighbour)] == _searches) continue;
            _marks[std::size_t(neighbour)] = _searches;
            _group.push_back(neighbour);
        }
        if (next == _group.size()) return _group;
    }
}

// ---------------------------------------------------------------------- Shapes

MatchFinder::Run MatchFinder::RunThrough(int cell, int step, int least) const {
    auto *here = _grid.ColorsFrom(cell), *first = here, *end = here + step;
    int place = 0, length = 1;
    for (; first[-step] == *here; first -= step) place++;
    for (; *end == *here; end += step) length++;
    length += place;
    return length < least ? Run() : Run{cell - place * step, length, place};
}

// Whether each of three in a line has a partner, all on the same side: two by three.
bool MatchFinder::RestsOnPartners(const Run& run, int along, int across) const {
    int partners = 0;
    for (int i = 0; i < run.length; i++) {
        auto side = RunThrough(run.first + along * i, across, 2);
        int partner = side.place ? -1 : 1;
        // It has no partner, or they lie on more than one line.
        if (side.length != 2 || partner == -partners) return false;
        partners = partner;
    }
    return true;
}

// The cell that makes a square of two pairs, or -1.
int MatchFinder::FourthCorner(int cell, const Run& row, const Run& column) const {
    int left = row.first - cell, below = column.first - cell, beside = left ? left : 1,
        over = below ? below : _grid.Row();
    for (int corner : {cell, cell + beside, cell + over, cell + beside + over})
        if (_grid.ColorAt(corner) != _grid.ColorAt(cell) || _grid.PieceAt(corner)->Type() == RAINBOW) return -1;
    return cell + beside + over;
}

bool MatchFinder::Classify(int cell) {
    if (_grid.ColorAt(cell) == BlockColors::NONE) return false;
    // A square needs runs of two.
    const int across = 1, up = _grid.Row(), least = _squaresCount ? 2 : 3;
    Run row = RunThrough(cell, across, least), column = RunThrough(cell, up, least);
    int longest = std::max(row.length, column.length);
    auto is = [&](MatchTypes type, bool withRow, bool withColumn, int fourth = -1) {
        _single.type = type;
        _single.cells.clear();
        for (int i = 0; withRow && i < row.length; i++) _single.cells.push_back(row.first + i);
        if (fourth >= 0) _single.cells.push_back(fourth);
        // The row has the cell already where both cross.
        for (int i = 0; withColumn && i < column.length; i++)
            if (i != column.place || !withRow || !row) _single.cells.push_back(column.first + i * up);
        return true;
    };
    bool corner = row.AtEnd() && column.AtEnd();
    if (!longest) return false;
    if (!_squaresCount) {
        if (longest >= 5) return is(MATCH_5, true, true);
        if (row && column) return is(corner ? MATCH_L : MATCH_T, true, true);
        if (row.length == 4) return is(MATCH_4_ROW, true, true);
        return is(column.length == 4 ? MATCH_4_COLUMN : MATCH_3, true, true);
    }
    if (longest >= 6) return is(MATCH_6_7, true, true);
    bool both = row.length >= 3 && column.length >= 3;
    if (longest == 5) {
        if (both && ((row.place == 2 && column.AtEnd()) || (column.place == 2 && row.AtEnd())))
            return is(MATCH_6_7, true, true);
        return is(MATCH_5, column.length != 5, column.length == 5);
    }
    if (both) return is(corner ? MATCH_L : MATCH_T, true, true);
    if (row.length == 4) return is(MATCH_4_ROW, true, false);
    if (column.length == 4) return is(MATCH_4_COLUMN, false, true);
    if (row.length == 3)
        return RestsOnPartners(row, across, up) ? is(MATCH_4_SQUARE, true, true) : is(MATCH_3, true, false);
    if (column.length == 3)
        return RestsOnPartners(column, up, across) ? is(MATCH_4_SQUARE, true, true) : is(MATCH_3, false, true);
    int fourth = row && column ? FourthCorner(cell, row, column) : -1;
    return fourth >= 0 && is(MATCH_4_SQUARE, true, true, fourth);
}

const MatchFinder::Match* MatchFinder::GetMatch(const Cells& group) {
    // No shape is smaller.
    if (group.size() < 3) return nullptr;
    _match.cells.clear();
    if (group.size() == 3) {
        // By far the most are three, which match when they lie in a line.
        _match.cells = group;
        std::sort(_match.cells.begin(), _match.cells.end());
        if (_match.cells[1] - _match.cells[0] != _match.cells[2] - _match.cells[1]) return nullptr;
        _match.type = MATCH_3;
    } else {
        for (int cell : group) {
            if (!Classify(cell)) continue;
            _match.type = _match.cells.empty() ? _single.type : MergeMatchType(_match.type, _single.type);
            for (int part : _single.cells) {
                if (std::exchange(_shapes[std::size_t(part)], _searches) == _searches) continue;
                _match.cells.push_back(part);
            }
        }
    }
    if (_match.cells.empty()) return nullptr;
    _match.pieces.clear();
    // The special piece is born where a piece moved last.
    _match.matchPiece = nullptr;
    for (int cell : _match.cells) {
        auto* piece = _grid.PieceAt(cell);
        _match.pieces.push_back(piece);
        if (piece->LastMove > (_match.matchPiece ? _match.matchPiece->LastMove : 0)) _match.matchPiece = piece;
    }
    return &_match;
}

bool MatchFinder::MakesPlainThree(int cell) const {
    auto* here = _grid.ColorsFrom(cell);
    // What has no colour, or comes under a cloud, is in no line: a run of it would go on beyond the board.
    if (!_beginnings.empty() || *here == None) return false;
    const int up = _grid.Row();
    Run row = RunThrough(cell, 1, 3), column = RunThrough(cell, up, 3);
    if (row.length + column.length != 3) return false;
    auto is = [&](int step) { return here[step] == *here; };
    for (int side : {-1, 1})
        for (int over : {-up, up})
            // A square.
            if (is(side) && is(over) && is(side + over)) return false;
    int first = row ? row.first : column.first, step = row ? 1 : up;
    auto isPlain = [&](int member) { return *_grid.KindsFrom(member) == SimpleBoardModel::Plain; };
    return isPlain(first) && isPlain(first + step) && isPlain(first + 2 * step);
}

bool MatchFinder::HasMatch(int cell) {
    auto& group = GetConnectedObjects(cell);
    return group.size() >= 3 && std::any_of(group.begin(), group.end(), [&](int member) { return Classify(member); });
}

// ---------------------------------------------------------------------- Whole boards

MatchFinder::Combos MatchFinder::GetAllMatchesOnBoard(const BoardModel& board) {
    LookAt(board);
    Combos combos;
    _firsts.clear();
    auto before = _searches;
    for (int cell : _beginnings) {
        if (_marks[std::size_t(cell)] > before) continue;
        GetConnectedObjects(cell);
        // A group is searched from its first cell on, and the groups come in the order of theirs.
        int first = *std::min_element(_group.begin(), _group.end());
        if (first != cell) GetConnectedObjects(first);
        auto* match = GetMatch(_group);
        if (!match) continue;
        auto combo = engine::MakeRecycled<MatchCombo>();
        combo->type = match->type;
        if (match->matchPiece) combo->matchPiece = match->matchPiece->Keep();
        combo->matches.reserve(match->pieces.size());
        for (auto* piece : match->pieces) combo->matches.push_back(piece->Keep());
        auto place = std::ranges::lower_bound(_firsts, first) - _firsts.begin();
        _firsts.insert(_firsts.begin() + place, first);
        combos.insert(combos.begin() + place, std::move(combo));
    }
    return combos;
}

bool MatchFinder::MatchExists(const BoardModel& board) {
    LookAt(board);
    return std::ranges::any_of(_beginnings, [this](int cell) { return HasMatch(cell); });
}
bool MatchFinder::BlockHasMatch(const BoardModel& board, const BlockModel* piece) {
    if (!piece || !board.IsActiveRange(piece->X(), piece->Y())) return false;
    return HasMatch(LookAt(board).CellAt(piece->BoardPos));
}

// ---------------------------------------------------------------------- Special pieces

MatchTypes MatchFinder::MergeMatchType(MatchTypes a, MatchTypes b) {
    if (a == b) return a;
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
    // A wildbox stays where it is, and a gift leaves its own piece there. So another cell takes the special piece.
    // One in a cage only makes room if there is no other: the match opens the cage alone, and its piece would be gone
    // uncounted.
    auto keepsItsCell = [](auto& piece) {
        bool isLeft = piece->Type() == WILDBOX || piece->Type() == MYSTERY_BOX;
        return isLeft ? 2 : int(piece->IsContained());
    };
    if (keepsItsCell(combo.matchPiece) == 2) {
        combo.matchPiece = *std::ranges::min_element(combo.matches, {}, keepsItsCell);
        if (keepsItsCell(combo.matchPiece) == 2) combo.matchPiece = nullptr;
        if (!combo.matchPiece) return nullptr;
    }
    auto type = BlockTypeFromCombo(combo.type);
    auto block = GameResourceManager::instance() ? NewBlock(BlockModel::GeneralName(type))
                                                 : engine::MakeRecycled<BlockModel>(BlockColors::NONE, type);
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
