#pragma once
#include "board/level/in_game_model.h"
#include "engine/base/clock.h"
#include "tests/support/drawn_board.h"

// A test of whole turns: a drawn board is played as a level that can't be won, and time jumps from step to step.
class PlayTest : public BoardTest {
protected:
    std::shared_ptr<BoardModel> board;
    std::shared_ptr<InGameModel> session;

    // What happened, each with the hundredths of seconds since Watch.
    std::string story;

    TileModel& At(int x, int y) { return *board->GetTile(x, y); }
    void Begin() {
        auto level = std::make_shared<LevelDefinition>();
        level->BoardModel = board;
        level->Goals = {{.Color = BlockColors::RED, .BlockType = BlockTypes::MATCH, .Value = 999}};
        level->Moves = 99;
        session = std::make_shared<InGameModel>();
        session->InitFromBoardModel(board, level);
    }
    static void Settle() {
        while (engine::Schedule->JumpToNext()) {
        }
    }

    // Any move that begins at least so high. Answers whether there was one.
    bool Move(int fromRow = 0) {
        for (int y = fromRow; y < board->TileHeight; y++)
            for (int x = 0; x < board->TileWidth; x++)
                for (auto step : {Vector2Int::Right, Vector2Int::Up}) {
                    int toX = x + step.x, toY = y + step.y;
                    if (!board->IsValidSwap(x, y, toX, toY) || !board->Swap(x, y, toX, toY)) continue;
                    Settle();
                    return true;
                }
        return false;
    }

    void Watch() {
        _start = engine::Time->GameTime();
        story.clear();
    }
    int Hundredths() const { return int(std::lround((engine::Time->GameTime() - _start) * 100)); }
    void Tell(const std::string& what) {
        if (!story.empty()) story += ", ";
        story += what + " " + std::to_string(Hundredths());
    }

private:
    double _start = 0;
};
