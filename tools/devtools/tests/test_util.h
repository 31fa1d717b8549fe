#pragma once
#include "board/rules/board_model.h"
#include "core/log/log.h"

// What tests need to build small boards, and to compare what broke with what should have.
struct TestUtil {
    using Cells = std::vector<Vector2Int>;

    // How far rows, columns and diagonals reach.
    static constexpr int DISTANCE_LIMIT = 10;

    // Both answer the piece, also when no cell took it. The first does nothing outside the part that is played; the
    // second takes "cage_1" and the like, too, and throws for an unknown name.
    static BlockPtr CreateMatchBlock(BoardModel* board, int x, int y, BlockColors color, BlockTypes type);
    static BlockPtr CreateBlockFromName(BoardModel* board, int x, int y, std::string_view blockname);

    // Fills the cells from `min` up to, not including, `max` with the colours in turn, upwards.
    static void CreateStableColorArea(BoardModel* board, Vector2Int min, Vector2Int max,
                                      std::span<const BlockColors> colors);

    // The cells that a piece clears, as offsets from its own. Rows and columns leave out the breaker's own line across.
    static Cells GenerateMatchObjectFootprint() { return {{0, 0}}; }
    static Cells GenerateColumnFootprint(int radius);
    static Cells GenerateRowFootprint(int radius);
    static Cells GenerateXBreakerFootprint();
    static Cells GenerateBombFootprint(int radius);

    static Cells TranslateLocationList(const Cells& locations, Vector2Int offset);
    static bool DoesListContainSublist(const Cells& list, const Cells& subList);

    // Logs a map of the board: "O" for a break that was expected, "X" for one that wasn't, "?" for one that is missing.
    static void PrintBoardOutcome(const Log::Sender& sender, std::string_view subtestName, int boardWidth,
                                  int boardHeight, const Cells& expected, const Cells& detected);
    static std::string GenerateRowSeparator(int boardWidth);
};
