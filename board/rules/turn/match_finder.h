#pragma once
#include "board/model/match_combo.h"
#include "board/rules/turn/simple_board_model.h"

// Finds the matches on a board. It seeks them on a light copy, where swaps can be tried. Its lists are its own, and the
// next search overwrites them.
//     auto& grid = finder.LookAt(board);
//     grid.SimpleSwap(a, b);
//     bool worthIt = finder.HasMatch(a) || finder.HasMatch(b);
class MatchFinder {
public:
    // On the board as it is now.
    std::vector<std::shared_ptr<MatchCombo>> GetAllMatchesOnBoard(const BoardModel& board);
    bool MatchExists(const BoardModel& board);
    // somewhere in its group
    bool BlockHasMatch(const BoardModel& board, const BlockModel* piece);
    // in the lines through it
    bool FindSingleMatch(const BoardModel& board, const BlockModel& piece);

    // On the copy, by the numbers of its cells.
    using Cells = std::vector<int>;
    struct Match {
        MatchCombo::MatchTypes type = MatchCombo::MatchTypes::MATCH_3;
        Cells cells;
        // on these cells
        std::vector<BlockModel*> pieces;
        // where a special piece is born
        BlockModel* matchPiece = nullptr;
    };
    // copies it anew
    SimpleBoardModel& LookAt(const BoardModel& board);
    // The same, for a question about a few places and what can match there.
    SimpleBoardModel& GlanceAt(const BoardModel& board, std::initializer_list<Vector2Int> places);
    // of its colour; without neighbours it has no group
    const Cells& GetConnectedObjects(int cell);
    const Match* GetMatch(const Cells& group);
    bool HasMatch(int cell);

    static MatchCombo::MatchTypes MergeMatchType(MatchCombo::MatchTypes a, MatchCombo::MatchTypes b);
    static BlockTypes BlockTypeFromCombo(MatchCombo::MatchTypes type);
    // the special piece that a match earns, at its cell; none for most
    static BlockPtr BlockFromCombo(MatchCombo& combo);
    // swapped into each other they do something without a match
    static bool IsSpecialMatch(BlockTypes a, BlockTypes b);
    static bool IsValidSpecial(BlockTypes a, BlockTypes b);

    // so far, for measurements
    std::int64_t Searches() const { return _searches; }

private:
    // through a cell, from the lowest to the highest
    struct Run {
        // of that cell in it
        int first = 0, length = 0, place = 0;
        explicit operator bool() const { return length; }
        bool AtEnd() const { return place == 0 || place == length - 1; }
    };
    Run RunThrough(int cell, int step, int least) const;
    bool RestsOnPartners(const Run& run, int along, int across) const;
    int FourthCorner(int cell, const Run& row, const Run& column) const;
    // into _single
    bool Classify(int cell);
    // until it answers true
    template <class F> void ForGroups(const BoardModel& board, F&& op);

    // by cell: the search that saw it last
    std::vector<std::int64_t> _marks;
    std::int64_t _searches = 0;
    Cells _group;
    Match _match, _single;
    SimpleBoardModel _grid;
};
