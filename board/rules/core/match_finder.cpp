/*
 * Finds groups of touching pieces of one colour, sorts the lines in them into shapes and turns a
 * shape into a special piece. A search starts with a flood fill from a cell; each member of the
 * group is then classified by the runs through it, and the results are merged into one match.
 * Searches of a whole board first refresh the copy and take each group once, by way of the marks.
 * Group, shape and match live in shared buffers, so a result must be used or copied before the
 * next search. The functions at the end work on types alone or on a finished combo.
 */
#include "board/rules/core/match_finder.h"
#include "board/model/board_config.h"
#include "board/model/resources/game_resource_manager.h"
#include "board/rules/core/board_model.h"

using MatchTypes = MatchCombo::MatchTypes;
using enum MatchCombo::MatchTypes;
using enum BlockTypes;

// ---------------------------------------------------------------------- Groups

const MatchFinder::Cells& MatchFinder::GetConnectedObjects(const SimpleBoardModel& board, int cell) {
    // A new number makes all older marks stale at once, so they need no clearing between searches.
    _searches++;
    _group.clear();
    auto color = board.ColorAt(cell);
    if (color == BlockColors::NONE) return _group;
    if (_marks.size() < board.Size()) _marks.resize(board.Size());
    const int steps[] = {-1, 1, board.Row(), -board.Row()};
    // The group is also the queue: next points at the member whose neighbours are looked at after
    // this. The start isn't put in beforehand. It enters when its first neighbour looks back at
    // it, so a lone piece leaves the group empty.
    for (std::size_t next = 0;; cell = _group[next++]) {
        for (int step : steps) {
            int neighbour = cell + step;
            // There is no check of bounds here: the colour must rule out a cell beyond the edge
            // before its mark is read.
            if (board.ColorAt(neighbour) != color || _marks[std::size_t(neighbour)] == _searches) continue;
            _marks[std::size_t(neighbour)] = _searches;
            _group.push_back(neighbour);
        }
        if (next == _group.size()) return _group;
    }
}

// ---------------------------------------------------------------------- Shapes

namespace {
void Add(int cell, MatchFinder::Cells& to) {
    if (std::find(to.begin(), to.end(), cell) == to.end()) to.push_back(cell);
}
}

// Walks back to the lowest cell of the colour, counting the place of the given cell, then forward
// to the end. With the colour on 10 to 13, cell 12 and step 1 give first 10, place 2 and length 4.
// A run shorter than least comes back empty, which reads as false. The cell must have a colour, or
// empty cells would count as a run.
MatchFinder::Run MatchFinder::RunThrough(const SimpleBoardModel& board, int cell, int step, int least) {
    auto color = board.ColorAt(cell);
    Run run{cell, 1, 0};
    for (; board.ColorAt(run.first - step) == color; run.first -= step) run.place++;
    for (run.length += run.place; board.ColorAt(run.first + run.length * step) == color;) run.length++;
    return run.length < least ? Run() : run;
}

// Whether each of three in a line has a partner, all on the same side: two by three.
bool MatchFinder::RestsOnPartners(const SimpleBoardModel& board, const Run& run, int along, int across) {
    int partners = 0;
    for (int i = 0; i < run.length; i++) {
        auto side = RunThrough(board, run.first + along * i, across, 2);
        // A place other than 0 means that the partner lies on the lower side. At the first cell
        // partners is still 0, so either side will do; from then on the side must stay the same. A
        // crossing run of three or more is refused as well.
        int partner = side.place ? -1 : 1;
        if (side.length != 2 || partner == -partners) return false; // none, or partners on more than one line
        partners = partner;
    }
    return true;
}

// The cell that makes a square of two pairs, or -1.
int MatchFinder::FourthCorner(const SimpleBoardModel& board, int cell, const Run& row, const Run& column) {
    // Expects two runs of exactly two cells, and mirrors the cell across both. With rows of 10,
    // cell 34, a row from 33 and a column from 34, beside is -1 and over is 10, so the fourth
    // corner is 43.
    int left = row.first - cell, below = column.first - cell, beside = left ? left : 1, over = below ? below : board.Row();
    for (int corner : {cell, cell + beside, cell + over, cell + beside + over})
        if (board.ColorAt(corner) != board.ColorAt(cell) || board.PieceAt(corner)->Type() == RAINBOW) return -1;
    return cell + beside + over;
}

// Names the shape that the lines through this one cell make, and puts its cells into _single. If
// it answers false, _single still holds an earlier shape. The tests go from the largest shape to
// the smallest, so their order decides where several fit.
bool MatchFinder::Classify(const SimpleBoardModel& board, int cell) {
    if (board.ColorAt(cell) == BlockColors::NONE) return false;
    bool pairs = BoardConfig::instance().Match4; // a square needs runs of two
    const int across = 1, up = board.Row();
    Run row = RunThrough(board, cell, across, pairs ? 2 : 3), column = RunThrough(board, cell, up, pairs ? 2 : 3);
    int longest = std::max(row.length, column.length);
    auto is = [&](MatchTypes type, bool withRow, bool withColumn, int fourth = -1) {
        _single.type = type;
        _single.cells.clear();
        for (int i = 0; withRow && i < row.length; i++) _single.cells.push_back(row.first + i);
        if (fourth >= 0) _single.cells.push_back(fourth);
        // The crossing cell is in both runs, and Add keeps it from being listed twice.
        for (int i = 0; withColumn && i < column.length; i++) Add(column.first + i * up, _single.cells);
        return true;
    };
    // An empty run counts as being at its end, too, so this means something only where both runs
    // exist.
    bool corner = row.AtEnd() && column.AtEnd();
    if (!longest) return false;
    if (!pairs) {
        if (longest >= 5) return is(MATCH_5, true, true);
        if (row && column) return is(corner ? MATCH_L : MATCH_T, true, true);
        // Just one of the runs exists here, and the empty one adds no cells.
        return is(row.length == 4 ? MATCH_4_ROW : column.length == 4 ? MATCH_4_COLUMN : MATCH_3, true, true);
    }
    if (longest >= 6) return is(MATCH_6_7, true, true);
    bool both = row.length >= 3 && column.length >= 3;
    if (longest == 5) {
        if (both && ((row.place == 2 && column.AtEnd()) || (column.place == 2 && row.AtEnd()))) return is(MATCH_6_7, true, true);
        // Only the five itself is taken; if both runs are five long, it is the column.
        return is(MATCH_5, column.length != 5, column.length == 5);
    }
    // This comes before the fours: a four crossed by a three is an L or a T.
    if (both) return is(corner ? MATCH_L : MATCH_T, true, true);
    if (row.length == 4) return is(MATCH_4_ROW, true, false);
    if (column.length == 4) return is(MATCH_4_COLUMN, false, true);
    // For two by three, this cell adds the three and its own partner. The other partners come in
    // when GetMatch classifies the rest of the group. A plain three leaves out a crossing pair.
    if (row.length == 3) return RestsOnPartners(board, row, across, up) ? is(MATCH_4_SQUARE, true, true) : is(MATCH_3, true, false);
    if (column.length == 3) return RestsOnPartners(board, column, up, across) ? is(MATCH_4_SQUARE, true, true) : is(MATCH_3, false, true);
    int fourth = row && column ? FourthCorner(board, cell, row, column) : -1;
    return fourth >= 0 && is(MATCH_4_SQUARE, true, true, fourth);
}

// Joins the shapes of all members: their cells without repeats, and the type that ranks highest.
// The group must come from the same board. The answer points to _match, which the next call
// overwrites.
const MatchFinder::Match* MatchFinder::GetMatch(const SimpleBoardModel& board, const Cells& group) {
    if (group.size() < 3) return nullptr; // no shape is smaller
    _match.cells.clear();
    for (int cell : group) {
        if (!Classify(board, cell)) continue;
        _match.type = _match.cells.empty() ? _single.type : MergeMatchType(_match.type, _single.type);
        for (int part : _single.cells) Add(part, _match.cells);
    }
    // Three pieces around a corner are connected, but make no shape.
    if (_match.cells.empty()) return nullptr;
    _match.pieces.clear();
    _match.matchPiece = nullptr; // the piece that moved last
    for (int cell : _match.cells) {
        auto* piece = board.PieceAt(cell);
        _match.pieces.push_back(piece);
        // Only a LastMove above 0 counts, so matchPiece stays null if none of them has moved. On a
        // tie the earlier cell wins.
        if (piece->LastMove > (_match.matchPiece ? _match.matchPiece->LastMove : 0)) _match.matchPiece = piece;
    }
    return &_match;
}

bool MatchFinder::HasMatch(const SimpleBoardModel& board, int cell) {
    auto& group = GetConnectedObjects(board, cell);
    return group.size() >= 3 && std::any_of(group.begin(), group.end(), [&](int member) { return Classify(board, member); });
}

// ---------------------------------------------------------------------- Whole boards

template <class F> void MatchFinder::ForGroups(const BoardModel& board, F&& op) {
    _copy.CopyFromBoard(board);
    _marks.resize(std::max(_marks.size(), _copy.Size()));
    // Marks above this number were made during this scan, so their groups have been dealt with.
    // For that the operation has to search the group of the cell it is given.
    auto before = _searches;
    for (int y = board.ActiveMinY; y < board.ActiveMaxY; y++)
        for (int x = board.ActiveMinX; x < board.ActiveMaxX; x++)
            if (int cell = _copy.CellAt(x, y); _marks[std::size_t(cell)] <= before && _copy.ColorAt(cell) != BlockColors::NONE && op(cell)) return;
}

std::vector<std::shared_ptr<MatchCombo>> MatchFinder::GetAllMatchesOnBoard(const BoardModel& board) {
    std::vector<std::shared_ptr<MatchCombo>> combos;
    ForGroups(board, [&](int cell) {
        auto* match = GetMatch(_copy, GetConnectedObjects(_copy, cell));
        if (!match) return false;
        // The match is overwritten by the next group, so its contents move into a combo of their
        // own.
        auto combo = std::make_shared<MatchCombo>();
        combo->type = match->type;
        if (match->matchPiece) combo->matchPiece = match->matchPiece->Keep();
        combo->matches.reserve(match->pieces.size());
        for (auto* piece : match->pieces) combo->matches.push_back(piece->Keep());
        combos.push_back(std::move(combo));
        return false;
    });
    return combos;
}

bool MatchFinder::MatchExists(const BoardModel& board) {
    bool found = false;
    // The assignment is also the answer, so the scan ends at the first match.
    ForGroups(board, [&](int cell) { return found = HasMatch(_copy, cell); });
    return found;
}
bool MatchFinder::BlockHasMatch(const BoardModel& board, const BlockModel* piece) {
    if (!piece) return false;
    _copy.CopyFromBoard(board);
    return HasMatch(_copy, _copy.CellAt(piece->BoardPos));
}
bool MatchFinder::FindSingleMatch(const BoardModel& board, const BlockModel& piece) {
    _copy.CopyFromBoard(board);
    // Looks at no other member of the group, so a match elsewhere in it doesn't count.
    return Classify(_copy, _copy.CellAt(piece.BoardPos));
}

// ---------------------------------------------------------------------- Special pieces

MatchTypes MatchFinder::MergeMatchType(MatchTypes a, MatchTypes b) {
    // The type that comes first in the list wins; if neither is in it, a stays.
    for (auto type : MatchCombo::MATCH_PRIORITY)
        if (type == a || type == b) return type;
    return a;
}

BlockTypes MatchFinder::BlockTypeFromCombo(MatchTypes type) {
    switch (type) {
    case MATCH_3: return MATCH;
    // The breaker works across the line that made it: a column gives a row breaker, and a row a
    // column breaker.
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

// Gives nothing if no piece of the combo has moved. For a wildbox it also changes the combo, whose
// matchPiece becomes the first other piece.
BlockPtr MatchFinder::BlockFromCombo(MatchCombo& combo) {
    if (!combo.matchPiece) return nullptr;
    auto block = std::make_shared<BlockModel>(BlockColors::NONE, BlockTypeFromCombo(combo.type));
    if (combo.matchPiece->Type() == WILDBOX) { // which stays where it is
        auto other = std::find_if(combo.matches.begin(), combo.matches.end(), [&](auto& piece) { return piece != combo.matchPiece; });
        if (other != combo.matches.end()) combo.matchPiece = *other;
    }
    if (GameResourceManager::instance()) block = NewBlock(block->BlockName());
    // NewBlock may have given nothing, so this is checked again.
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
    // A rainbow also works with an ordinary piece or a shoe, in either order, but not with another
    // plain type such as FLAN.
    return IsValidSpecial(a, b) || with(MATCH) || with(SHOE);
}
