/*
 * Builds a board from rows of text and shows it. OnStart cuts the rows into cells, and each cell
 * is filled with its blocks, which then take their hits in the model. The view is made after that,
 * so it starts from the finished states and plays none of the hits.
 */
#include "board/view/obstacles/obstacle_sheet.h"
#include "app/config/game_config.h"
#include "board/model/game_resource_manager.h"
#include "board/obstacles/hiders.h"
#include "board/obstacles/large_obstacles.h"
#include "board/obstacles/timed_blocks.h"
#include "board/view/board_view.h"
#include "engine/base/text.h"

static const Register<ObstacleSheet> registered("ObstacleSheet");

void ObstacleSheet::Describe(Fields& fields) { ENGINE_FIELDS(Rows); }

// What gets its colours by hits has them in the order of the pieces.
static void HitOnce(BlockModel& block, int color) {
    // Pies and timed blocks take a hit in their own way, so they are asked for before the general
    // layered block. A block of no such kind stays as it is.
    if (auto* pie = dynamic_cast<ColoredPieModel*>(&block))
        pie->BreakForColor(BlockColors(color), {}, 0);
    else if (auto* timed = dynamic_cast<TimedBlockModel*>(&block))
        timed->StepsToTrigger++;
    else if (auto* layered = dynamic_cast<LayeredBlockModel*>(&block))
        layered->Breaks--;
}

// A large one covers the cells above it and to its right, which are written as empty.
static void Place(BoardModel& board, TileModel& tile, const BlockPtr& block) {
    auto large = std::dynamic_pointer_cast<LargeObstacleModel>(block);
    if (!large) return tile.AddBlock(block);
    large->BoardPos = tile.BoardPos;
    large->SetFacing(Direction::DOWN);
    board.LargeObstacles.AddLargeObstacleAt(tile.X(), tile.Y(), large, false);
}

static void Fill(BoardModel& board, TileModel& tile, std::string_view cell) {
    for (auto& entry : engine::Split(cell, '+')) {
        auto parts = engine::Split(entry, ':');
        auto block = NewBlock(parts[0]);
        // An entry that gives no block is passed over, together with its hits.
        if (!block) continue;
        // What hides a block needs one to hide.
        if (auto* hider = dynamic_cast<BlockHiderModel*>(block.get())) hider->HiddenBlock = NewBlock("purple");
        Place(board, tile, block);
        // One digit is read, so "colored_pie_4:1" gives '1' - '0' = 1 hit. The number of the hit
        // serves as the colour: three hits on a pie fill it with the colours 0, 1 and 2.
        int hits = parts.size() > 1 ? parts[1][0] - '0' : 0;
        for (int hit = 0; hit < hits; hit++) HitOnce(*block, hit);
    }
}

void ObstacleSheet::OnStart() {
    // The colours of slices are settings.
    GameConfig::instance();
    // These are views of the text in Rows, which has to stay unchanged while they are read.
    std::vector<std::vector<std::string_view>> cells;
    std::size_t width = 0;
    for (auto& row : Rows) {
        cells.push_back(engine::Split(row, ' '));
        width = std::max(width, cells.back().size());
    }
    int height = int(cells.size());
    _board = std::make_shared<BoardModel>(int(width), height);
    _board->ForAllTiles([](TileModel& tile) { tile.RemoveSpawners(); });
    // Rows are written from the top, but y grows upwards: of three rows, row 0 goes to y = 2. A
    // row shorter than the widest leaves its last cells without blocks.
    for (int row = 0; row < height; row++)
        for (std::size_t x = 0; x < cells[std::size_t(row)].size(); x++)
            Fill(*_board, *_board->GetTile(int(x), height - 1 - row), cells[std::size_t(row)][x]);
    auto view = Object().AddChild("Board")->Add<BoardView>();
    // Puts the middle of the board at the origin of this object. Nine columns begin at 0.5 - 4.5 =
    // -4, so the last one is at 4 when tiles are one unit apart.
    view->Object().SetLocalPosition({0.5f - float(width) / 2, 0.5f - float(height) / 2, 0});
    view->InitFromBoardModel(*_board);
    view->SetupTiles();
    view->PopulateBoard();
}
