#pragma once
#include "board/model/blocks/match_combo.h"
#include "board/rules/core/match_finder_board_context.h"

class BoardModel;

// Finds the matches on a board or on a grid for hints. Its lists are its own, and the next search overwrites them.
class MatchFinder {
public:
    using Pieces = std::vector<const SimplePiece*>;
    struct Match {
        MatchCombo::MatchTypes type = MatchCombo::MatchTypes::MATCH_3;
        Pieces matches;
        const SimplePiece* matchPiece = nullptr; // where a special piece is born
    };

    std::vector<std::shared_ptr<MatchCombo>> GetAllMatchesOnBoard(const BoardModel& board);
    bool MatchExists(const MatchFinderBoardContext& board);
    bool BlockHasMatch(const MatchFinderBoardContext& board, const SimplePiece* piece);               // somewhere in its group
    const Pieces& GetConnectedObjects(const MatchFinderBoardContext& board, const SimplePiece& seed); // of its colour; without neighbours it has no group
    const Match* GetMatch(const MatchFinderBoardContext& board, const Pieces& group);
    const Match* FindSingleMatch(const MatchFinderBoardContext& board, const SimplePiece& piece); // of the lines through it

    static MatchCombo::MatchTypes MergeMatchType(MatchCombo::MatchTypes a, MatchCombo::MatchTypes b);
    static BlockTypes BlockTypeFromCombo(MatchCombo::MatchTypes type);
    static BlockPtr BlockFromCombo(MatchCombo& combo);      // the special piece that a match earns, at its cell; none for most
    static bool IsSpecialMatch(BlockTypes a, BlockTypes b); // swapped into each other they do something without a match
    static bool IsValidSpecial(BlockTypes a, BlockTypes b);

    std::int64_t Searches() const { return _searches; } // so far, for measurements

private:
    struct Run { // through a piece, from its lowest cell to its highest
        const SimplePiece* first = nullptr;
        int length = 0, place = 0; // of that piece in it
        explicit operator bool() const { return length; }
        bool AtEnd() const { return place == 0 || place == length - 1; }
    };
    using Step = Vector2Int;
    Run RunThrough(const MatchFinderBoardContext& board, const SimplePiece& piece, Step step, int least) const;
    void Add(const MatchFinderBoardContext& board, const Run& run, Step step, Pieces& to) const; // those that aren't there yet
    bool RestsOnPartners(const MatchFinderBoardContext& board, const Run& run, Step along, Step across) const;
    const SimplePiece* FourthCorner(const MatchFinderBoardContext& board, const SimplePiece& piece, const Run& row, const Run& column) const;
    bool Classify(const MatchFinderBoardContext& board, const SimplePiece& piece, Match& match) const;
    void StartSearch(const MatchFinderBoardContext& board);
    std::uint32_t& Mark(const SimplePiece& piece) { return _marks[std::size_t(piece.Y() * _width + piece.X())]; }

    std::vector<std::uint32_t> _marks;  // by cell: the search that saw it last
    std::vector<std::uint8_t> _scanned; // by cell: whether its group was looked at
    std::uint32_t _search = 0;
    std::int64_t _searches = 0;
    int _width = 0;
    Pieces _group;
    Match _match, _single;
};
