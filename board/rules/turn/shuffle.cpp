// Whether the player can still move, and the shuffle when not.
#include "board/level/board_util.h"
#include "board/model/board_game.h"
#include "board/rules/board_model.h"
#include "board/rules/hints/hints.h"
#include "core/util/random.h"

bool BoardModel::MatchExists() { return finder->MatchExists(*this); }
std::int64_t BoardModel::Searches() const { return finder->Searches() + Hints.Searches(); }

bool BoardModel::MatchExistsFromSwap(const BlockModel* b1, const BlockModel* b2) {
    if ((b1 && b1->IsPowerUp()) || (b2 && b2->IsPowerUp())) return true;
    return finder->BlockHasMatch(*this, b1) || finder->BlockHasMatch(*this, b2);
}

namespace {
bool IsValidSwapOn(SimpleBoardModel& grid, MatchFinder& finder, int a, int b) {
    if (!grid.IsFree(a) || !grid.IsFree(b)) return false;
    auto *pieceA = grid.PieceAt(a), *pieceB = grid.PieceAt(b);
    if (pieceA->IsPowerUp() || pieceB->IsPowerUp() || MatchFinder::IsSpecialMatch(pieceA->Type(), pieceB->Type()))
        return true;
    grid.SimpleSwap(a, b);
    bool valid = finder.HasMatch(a) || finder.HasMatch(b);
    grid.SimpleSwap(a, b);
    return valid;
}
}

bool BoardModel::IsValidSwap(int x1, int y1, int x2, int y2) {
    if (!IsActiveRange(x1, y1) || !IsActiveRange(x2, y2)) return false;
    auto& grid = finder->GlanceAt(*this);
    return IsValidSwapOn(grid, *finder, grid.CellAt(x1, y1), grid.CellAt(x2, y2));
}

// a swap is the same from both sides
bool BoardModel::HasValidMove() {
    auto& grid = finder->LookAt(*this);
    for (int x = ActiveMinX; x < ActiveMaxX; x++)
        for (int y = ActiveMinY; y < ActiveMaxY; y++)
            for (int cell = grid.CellAt(x, y); int step : {grid.Row(), 1})
                if (IsValidSwapOn(grid, *finder, cell, cell + step)) return true;
    return false;
}

bool BoardModel::IsSpecialSwap(int x1, int y1, int x2, int y2) const {
    auto *a = GetActiveTile(x1, y1), *b = GetActiveTile(x2, y2);
    return a && b && a->SwappableBlock() && b->SwappableBlock() &&
           MatchFinder::IsSpecialMatch(a->SwappableBlock()->Type(), b->SwappableBlock()->Type());
}
bool BoardModel::IsPowerUpMatch(int x1, int y1, int x2, int y2) const {
    auto *a = GetActiveTile(x1, y1), *b = GetActiveTile(x2, y2);
    return a && b && a->SwappableBlock() && b->SwappableBlock() &&
           (a->SwappableBlock()->IsPowerUp() || b->SwappableBlock()->IsPowerUp());
}

void BoardModel::Shuffle() {
    constexpr int Attempts = 10000;
    Tiles tiles;
    BlockQueue pieces;
    for (int y = ActiveMinY; y < ActiveMaxY; y++)
        for (int x = ActiveMinX; x < ActiveMaxX; x++)
            if (auto* tile = GetTile(x, y);
                TileModel::CanShuffleTile(*tile) && BlockModel::CanShuffleBlock(tile->SwappableBlock())) {
                tiles.push_back(tile);
                pieces.push_back(tile->SwappableBlock()->Keep());
            }
    for (int attempt = 0; attempt < Attempts; attempt++) {
        CGUtil::ShuffleList(pieces);
        for (std::size_t i = 0; i < tiles.size(); i++) tiles[i]->AddBlock(pieces[i]);
        if (!HasValidMove() || MatchExists()) continue;
        IBoardReports::Get().Shuffle();
        ShuffleBoardEvent.Invoke(&tiles);
        SetMyState(BoardState::SHIFTING);
        return NextStep(1, &BoardModel::AwaitMove);
    }
    Log::Warning(this, "Reached max attempts to shuffle - you probably need to quit");
    if (!BoardUtil::InGameView()) return;
    SetTopState(TopBoardState::GAMEOVER);
    ShuffleBoardEvent.Invoke(nullptr);
}
