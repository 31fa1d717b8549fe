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
    // Whether there is one somewhere in its group.
    bool BlockHasMatch(const BoardModel& board, const BlockModel* piece);
    // Whether there is one in the lines through it.
    bool FindSingleMatch(const BoardModel& board, const BlockModel& piece);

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
    // Copies the board anew.
    SimpleBoardModel& LookAt(const BoardModel& board);
    // The same, for a question about a few places and what can match there.
    SimpleBoardModel& GlanceAt(const BoardModel& board, std::initializer_list<Vector2Int> places);
    // All cells of its colour that hang together with it. Without neighbours it has no group.
    const Cells& GetConnectedObjects(int cell);
    const Match* GetMatch(const Cells& group);
    bool HasMatch(int cell);

    static MatchCombo::MatchTypes MergeMatchType(MatchCombo::MatchTypes a, MatchCombo::MatchTypes b);
    static BlockTypes BlockTypeFromCombo(MatchCombo::MatchTypes type);
    // Answers the special piece that a match earns, at its cell. Most earn none.
    static BlockPtr BlockFromCombo(MatchCombo& combo);
    // Whether they do something without a match when they are swapped into each other.
    static bool IsSpecialMatch(BlockTypes a, BlockTypes b);
    static bool IsValidSpecial(BlockTypes a, BlockTypes b);

    // How many there were so far, for measurements.
    std::int64_t Searches() const { return _searches; }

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
    // Goes on until the operation answers true.
    template <class F> void ForGroups(const BoardModel& board, F&& op);

    // Which search saw each cell last.
    std::vector<std::int64_t> _marks;
    std::int64_t _searches = 0;
    Cells _group;
    Match _match, _single;
    SimpleBoardModel _grid;
};
