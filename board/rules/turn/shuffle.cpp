/*
 * Judges swaps by trying them on the match finder's light copy, and deals the loose pieces out
 * anew when no move is left. LookAt brings that copy up to date first. The finder searches the
 * same copy, so each try has to be undone before the next.
 */
#include "board/rules/turn/shuffle.h"
#include "board/level/in_game_model.h"
#include "board/model/board_game.h"
#include "board/rules/board_model.h"
#include "core/util/random.h"

bool Shuffler::MatchExists() { return Board.Matches().MatchExists(Board); }

bool Shuffler::MatchExistsFromSwap(const BlockModel* b1, const BlockModel* b2) {
    if ((b1 && b1->IsPowerUp()) || (b2 && b2->IsPowerUp())) return true;
    return Board.Matches().BlockHasMatch(Board, b1) || Board.Matches().BlockHasMatch(Board, b2);
}

namespace {
// Both cells must be free, which also means that both hold a piece, so the pointers below need no
// check. Power-ups and special pairs are valid without a match.
bool IsValidSwapOn(SimpleBoardModel& grid, MatchFinder& finder, int a, int b) {
    if (!grid.IsFree(a) || !grid.IsFree(b)) return false;
    auto *pieceA = grid.PieceAt(a), *pieceB = grid.PieceAt(b);
    if (pieceA->IsPowerUp() || pieceB->IsPowerUp() || MatchFinder::IsSpecialMatch(pieceA->Type(), pieceB->Type()))
        return true;
    grid.SimpleSwap(a, b);
    bool valid = finder.HasMatch(b) || finder.HasMatch(a);
    // Taken back whatever the result, since HasValidMove goes on to further moves on this grid.
    grid.SimpleSwap(a, b);
    return valid;
}
}

// The range is checked before the places become cell numbers. Whether the two are neighbours isn't
// asked.
bool Shuffler::IsValidSwap(int x1, int y1, int x2, int y2) {
    if (!Board.IsActiveRange(x1, y1) || !Board.IsActiveRange(x2, y2)) return false;
    auto& grid = Board.Matches().LookAt(Board);
    return IsValidSwapOn(grid, Board.Matches(), grid.CellAt(x1, y1), grid.CellAt(x2, y2));
}

// Ignores the hint whether a move may match, as IsValidSwapOn tests each one in full. The first
// valid move ends the search.
bool Shuffler::HasValidMove() {
    auto& grid = Board.Matches().LookAt(Board);
    return Board.Matches().AnyMove([&](int a, int b, bool) { return IsValidSwapOn(grid, Board.Matches(), a, b); });
}

bool Shuffler::IsSpecialSwap(int x1, int y1, int x2, int y2) const {
    auto *a = Board.GetActiveTile(x1, y1), *b = Board.GetActiveTile(x2, y2);
    return a && b && a->SwappableBlock() && b->SwappableBlock() &&
           MatchFinder::IsSpecialMatch(a->SwappableBlock()->Type(), b->SwappableBlock()->Type());
}
bool Shuffler::IsPowerUpMatch(int x1, int y1, int x2, int y2) const {
    auto *a = Board.GetActiveTile(x1, y1), *b = Board.GetActiveTile(x2, y2);
    return a && b && a->SwappableBlock() && b->SwappableBlock() &&
           (a->SwappableBlock()->IsPowerUp() || b->SwappableBlock()->IsPowerUp());
}

void Shuffler::Shuffle() {
    constexpr int Attempts = 10000;
    BoardEvents::Tiles tiles;
    BlockQueue pieces;
    for (int y = Board.ActiveMinY; y < Board.ActiveMaxY; y++)
        for (int x = Board.ActiveMinX; x < Board.ActiveMaxX; x++)
            if (auto* tile = Board.GetTile(x, y);
                TileModel::CanShuffleTile(*tile) && BlockModel::CanShuffleBlock(tile->SwappableBlock())) {
                tiles.push_back(tile);
                pieces.push_back(tile->SwappableBlock()->Keep());
            }
    for (int attempt = 0; attempt < Attempts; attempt++) {
        CGUtil::ShuffleList(pieces);
        // Both lists have the same length and order of filling, so each attempt gives every
        // collected tile exactly one piece.
        for (std::size_t i = 0; i < tiles.size(); i++) tiles[i]->AddBlock(pieces[i]);
        if (!HasValidMove() || MatchExists()) continue;
        IBoardReports::Get().Shuffle();
        // The list is local, so listeners may use the pointer only during the call.
        Board.ShuffleBoardEvent.Invoke(&tiles);
        Board.SetMyState(BoardModel::BoardState::SHIFTING);
        return Board.NextStep(1, [this] { Board.SetMyState(BoardModel::BoardState::AWAITING_MOVE); });
    }
    // The last order tried stays on the board. Listeners get null here instead of a list of tiles.
    Log::Warning(&Board, "Reached max attempts to shuffle - you probably need to quit");
    if (!Board.Level || !Board.Level->View) return;
    Board.SetTopState(BoardModel::TopBoardState::GAMEOVER);
    Board.ShuffleBoardEvent.Invoke(nullptr);
}
