#pragma once
#include "tests/support/board_test.h"

// A board drawn as text: its rows from the top, with a blank between them. A letter is a piece of the colour that
// begins with it, and a capital the one that moved last. "*" is a rainbow, "." an empty cell.
//     auto board = DrawnBoard("r.. r.. Rrr");
inline std::shared_ptr<BoardModel> DrawnBoard(std::string_view drawing) {
    int width = int(std::min(drawing.find(' '), drawing.size())), height = (int(drawing.size()) + 1) / (width + 1);
    auto board = std::make_shared<BoardModel>(width, height);
    // by BlockColors
    constexpr std::string_view letters = "brgopy";
    board->ForAllTiles([&](TileModel& tile) {
        char letter = drawing[std::size_t((height - 1 - tile.Y()) * (width + 1) + tile.X())];
        if (letter == '*') return tile.AddBlock(NewBlock("rainbow"));
        auto color = letters.find(char(letter | 32));
        if (color == letters.npos) return;
        auto piece = std::make_shared<BlockModel>(BlockColors(color), BlockTypes::MATCH);
        if (letter < 'a') piece->LastMove = 100;
        tile.AddBlock(piece);
    });
    return board;
}
