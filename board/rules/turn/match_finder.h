#pragma once
#include "board/model/match_combo.h"
#include "board/rules/turn/simple_board_model.h"

// Finds the matches on a board, and the moves that make one. It seeks them on a light copy, where moves can be tried.
//         . 2 .
//         . 1 .      First it asks sixteen cells at once whether there can be a match at all. A piece that moves from A
//       A B 1 2      to B needs two of its colour there: on 1 and 2 in one direction, on both 1 beside its way, or on
//         . 1 .      three cells of a square. Only where there are it looks closer: at all pieces of the colour that
//         . 2 .      hang together, and the shapes in them.
// Its lists are its own, and the next search overwrites them.
class MatchFinder {
public:
    // On the board as it is now.
    using Combos = engine::RecycledVector<std::shared_ptr<MatchCombo>>;
    Combos GetAllMatchesOnBoard(const BoardModel& board);
    bool MatchExists(const BoardModel& board);

    // Whether there is one somewhere in its group.
    bool BlockHasMatch(const BoardModel& board, const BlockModel* piece);

    // On the copy, by the numbers of its cells.
    using Cells = std::vector<int>;
    struct Match {
        MatchCombo::MatchTypes type = MatchCombo::MatchTypes::MATCH_3;
        Cells cells;

        // The pieces on these cells.
        std::vector<BlockModel*> pieces;

        // Where a special piece is born.
        BlockModel* matchPiece = nullptr;
    };

    // The board as it is now.
    SimpleBoardModel& LookAt(const BoardModel& board);

    // After LookAt, for a cell that has changed since: saves the next look at it.
    void Renew(const TileModel& tile) {
        _grid.Renew(tile);
        _isRenewed = true;
    }

    // All cells of its colour that hang together with it. Without neighbours it has no group.
    const Cells& GetConnectedObjects(int cell);
    const Match* GetMatch(const Cells& group);
    bool HasMatch(int cell);

    // Whether there is one in the lines through the cell.
    bool FindSingleMatch(int cell) { return Classify(cell); }

    // After a try: whether the piece that came to the cell makes a line of three plain pieces and nothing more, as most
    // do. Where others match already it answers false, since those may be part of it.
    bool MakesPlainThree(int cell) const;

    // After LookAt: calls the operation with each move of a piece to a neighbour that may do something, and with whether
    // it may match; others only let special pieces act. It goes column by column until the operation answers true, and
    // answers whether it did.
    template <class F> bool AnyMove(F&& op) {
        SeekMoves();
        const int up = _grid.Row();
        for (int x = _grid.ActiveMinX; x < _grid.ActiveMaxX; x++)
            for (int from = _grid.CellAt(x, _grid.ActiveMinY), end = _grid.CellAt(x, _grid.ActiveMaxY); from < end;
                 from += up) {
                auto [open, matching] = _ways[std::size_t(from)];
                if (!open) continue;
                for (int step : {1, up}) {
                    if (open & 1 && op(from, from + step, bool(matching & 1))) return true;
                    if (open & 2 && op(from + step, from, bool(matching & 2))) return true;
                    open >>= 2;
                    matching >>= 2;
                }
            }
        return false;
    }

    static MatchCombo::MatchTypes MergeMatchType(MatchCombo::MatchTypes a, MatchCombo::MatchTypes b);
    static BlockTypes BlockTypeFromCombo(MatchCombo::MatchTypes type);

    // Answers the special piece that a match earns, at its cell. Most earn none.
    static BlockPtr BlockFromCombo(MatchCombo& combo);

    // Whether they do something without a match when they are swapped into each other.
    static bool IsSpecialMatch(BlockTypes a, BlockTypes b);
    static bool IsValidSpecial(BlockTypes a, BlockTypes b);

    // How many there were so far, for measurements.
    std::int64_t Searches() const { return _searches; }

    // For tests: whether the copy, and what the board knows of its cells, is compared with them at each look.
    static constinit engine::Global<bool> ChecksCopies;

private:
    // A line of one colour through a cell, from the lowest to the highest.
    struct Run {
        // The place is that of the cell in it.
        int first = 0, length = 0, place = 0;
        explicit operator bool() const { return length; }
        bool AtEnd() const { return place == 0 || place == length - 1; }
    };
    Run RunThrough(int cell, int step, int least) const;
    bool RestsOnPartners(const Run& run, int along, int across) const;
    int FourthCorner(int cell, const Run& row, const Run& column) const;

    // Puts the shape of the match through a cell into _single.
    bool Classify(int cell);
    void SeekMoves();
    void Check(const BoardModel& board) const;

    // Which search saw each cell last, and which took it into a match.
    std::vector<std::int64_t> _marks, _shapes;
    std::int64_t _searches = 0;
    Cells _group, _firsts;

    // The lower left piece of each match.
    Cells _beginnings;

    // Moves between a cell and those beside and above it: there with the first bit and back with the second, upwards
    // and down with the next two.
    struct Ways {
        signed char open = 0, matching = 0;
    };
    std::vector<Ways> _ways;
    bool _areWaysKnown = false;

    // Since the last look.
    bool _isRenewed = false;

    // Whether a square of four is a match.
    bool _squaresCount = false;
    Match _match, _single;
    SimpleBoardModel _grid;
};
