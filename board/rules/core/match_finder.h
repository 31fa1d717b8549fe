#pragma once
#include "board/model/blocks/match_combo.h"
#include "board/rules/core/simple_board_model.h"

// Finds the matches on a board. It seeks them on a light copy, where swaps can be tried. Its lists are its own, and the next search overwrites them.
//     auto& grid = finder.LookAt(board);
//     grid.SimpleSwap(a, b);
//     bool worthIt = finder.HasMatch(a) || finder.HasMatch(b);
class MatchFinder {
public:
    // On the board as it is now.
    std::vector<std::shared_ptr<MatchCombo>> GetAllMatchesOnBoard(const BoardModel& board);
    bool MatchExists(const BoardModel& board);
    bool BlockHasMatch(const BoardModel& board, const BlockModel* piece);   // somewhere in its group
    bool FindSingleMatch(const BoardModel& board, const BlockModel& piece); // in the lines through it

    // On the copy, by the numbers of its cells.
    using Cells = std::vector<int>;
    struct Match {
        MatchCombo::MatchTypes type = MatchCombo::MatchTypes::MATCH_3;
        Cells cells;
        std::vector<BlockModel*> pieces;  // on these cells
        BlockModel* matchPiece = nullptr; // where a special piece is born
    };
    SimpleBoardModel& LookAt(const BoardModel& board); // copies it anew
    const Cells& GetConnectedObjects(int cell);        // of its colour; without neighbours it has no group
    const Match* GetMatch(const Cells& group);
    bool HasMatch(int cell);

    static MatchCombo::MatchTypes MergeMatchType(MatchCombo::MatchTypes a, MatchCombo::MatchTypes b);
    static BlockTypes BlockTypeFromCombo(MatchCombo::MatchTypes type);
    static BlockPtr BlockFromCombo(MatchCombo& combo);      // the special piece that a match earns, at its cell; none for most
    static bool IsSpecialMatch(BlockTypes a, BlockTypes b); // swapped into each other they do something without a match
    static bool IsValidSpecial(BlockTypes a, BlockTypes b);

    std::int64_t Searches() const { return _searches; } // so far, for measurements

private:
    struct Run {                              // through a cell, from the lowest to the highest
        int first = 0, length = 0, place = 0; // of that cell in it
        explicit operator bool() const { return length; }
        bool AtEnd() const { return place == 0 || place == length - 1; }
    };
    Run RunThrough(int cell, int step, int least) const;
    bool RestsOnPartners(const Run& run, int along, int across) const;
    int FourthCorner(int cell, const Run& row, const Run& column) const;
    bool Classify(int cell);                                            // into _single
    template <class F> void ForGroups(const BoardModel& board, F&& op); // until it answers true

    std::vector<std::int64_t> _marks; // by cell: the search that saw it last
    std::int64_t _searches = 0;
    Cells _group;
    Match _match, _single;
    SimpleBoardModel _grid;
};
