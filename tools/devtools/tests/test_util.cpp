/*
 * Builds small boards for tests, lists the cells that special pieces clear, and draws a text map
 * of what broke. Footprints are offsets around the origin; TranslateLocationList moves one to a
 * piece's cell, and the result can go to DoesListContainSublist or PrintBoardOutcome. Nothing here
 * keeps state between calls. No footprint knows the board's size, so translated cells can lie
 * outside it.
 */
#include "tools/devtools/tests/test_util.h"
#include "board/model/game_resource_manager.h"
#include "core/log/assert.h"

static bool Contains(const TestUtil::Cells& cells, Vector2Int cell) {
    return std::find(cells.begin(), cells.end(), cell) != cells.end();
}

BlockPtr TestUtil::CreateMatchBlock(BoardModel* board, int x, int y, BlockColors color, BlockTypes type) {
    if (!board) return nullptr;
    auto block = std::make_shared<BlockModel>(color, type);
    if (auto* tile = board->GetActiveTile(x, y)) tile->AddBlock(block);
    return block;
}

BlockPtr TestUtil::CreateBlockFromName(BoardModel* board, int x, int y, std::string_view blockname) {
    // The piece is made before the board is looked at, so an unknown name throws even when the
    // board is null.
    auto block = NewBlock(blockname);
    if (!block) throw std::runtime_error("There is no piece " + std::string(blockname));
    if (auto* tile = board ? board->GetTile(x, y) : nullptr) tile->AddBlock(block);
    return block;
}

void TestUtil::CreateStableColorArea(BoardModel* board, Vector2Int min, Vector2Int max,
                                     std::span<const BlockColors> colors) {
    if (colors.empty()) return;
    Assert::That(colors.size() > 1, "Cannot create a stable area with a single color!");
    // The index runs on from one column into the next. With two colours and a height of 3, the
    // first column gets 0, 1, 0 and the second 1, 0, 1.
    std::size_t next = 0;
    for (int x = min.x; x < max.x; x++)
        for (int y = min.y; y < max.y; y++) {
            CreateMatchBlock(board, x, y, colors[next], BlockTypes::MATCH);
            next = (next + 1) % colors.size();
        }
}

// ---------------------------------------------------------------------- Footprints

TestUtil::Cells TestUtil::GenerateColumnFootprint(int radius) {
    Cells cells;
    // Radius 0 gives one column of 20 offsets, y from -10 to 10 without 0; radius 1 gives three
    // columns, 60 offsets.
    for (int x = -radius; x <= radius; x++)
        for (int y = -DISTANCE_LIMIT; y <= DISTANCE_LIMIT; y++)
            if (y) cells.push_back({x, y});
    return cells;
}
TestUtil::Cells TestUtil::GenerateRowFootprint(int radius) {
    auto cells = GenerateColumnFootprint(radius);
    for (auto& cell : cells) std::swap(cell.x, cell.y);
    return cells;
}
TestUtil::Cells TestUtil::GenerateXBreakerFootprint() {
    Cells cells;
    // Skipping 0 leaves out the piece's own cell, which both diagonals would add. 20 steps give 40
    // offsets.
    for (int d = -DISTANCE_LIMIT; d <= DISTANCE_LIMIT; d++)
        if (d) cells.insert(cells.end(), {{d, d}, {-d, d}});
    return cells;
}
TestUtil::Cells TestUtil::GenerateBombFootprint(int radius) {
    Cells cells;
    // Only the centre is left out: radius 1 gives 8 offsets, radius 2 gives 24.
    for (int x = -radius; x <= radius; x++)
        for (int y = -radius; y <= radius; y++)
            if (x || y) cells.push_back({x, y});
    return cells;
}

// ---------------------------------------------------------------------- Lists of cells

TestUtil::Cells TestUtil::TranslateLocationList(const Cells& locations, Vector2Int offset) {
    Cells moved = locations;
    for (auto& cell : moved) cell += offset;
    return moved;
}
bool TestUtil::DoesListContainSublist(const Cells& list, const Cells& subList) {
    // An empty sublist counts as contained, and a cell listed twice needs only one match.
    return std::all_of(subList.begin(), subList.end(), [&](Vector2Int cell) { return Contains(list, cell); });
}

std::string TestUtil::GenerateRowSeparator(int boardWidth) {
    std::string line = " ";
    for (int x = 0; x < boardWidth; x++) line += "- ";
    return line;
}
void TestUtil::PrintBoardOutcome(const Log::Sender& sender, std::string_view subtestName, int boardWidth,
                                 int boardHeight, const Cells& expected, const Cells& detected) {
    std::string separator = GenerateRowSeparator(boardWidth) + "\n", text = separator;
    // The highest row is written first, because y grows upwards on the board and text runs
    // downwards.
    for (int y = boardHeight - 1; y >= 0; y--) {
        text += "|";
        for (int x = 0; x < boardWidth; x++) {
            bool wanted = Contains(expected, {x, y}), broken = Contains(detected, {x, y});
            // By what was wanted, then by what broke.
            constexpr char marks[2][2] = {{' ', 'X'}, {'?', 'O'}};
            // A cell that was expected but not detected reads marks[1][0], the "?". Cells outside
            // the board are never looked up, so they don't show.
            text += marks[wanted][broken];
            text += "|";
        }
        text += "\n" + separator;
    }
    Log::Warning(sender, std::string(subtestName) + ":\n" + text);
}
