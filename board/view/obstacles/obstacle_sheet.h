#pragma once
#include "board/rules/board_model.h"
#include "core/engine.h"

class BoardView;

// Shows obstacles in all their states, so that they can be judged beside the pieces:
//     ./play --scene ObstacleSheet --screenshot obstacles.png
// Those that cover several cells stand in LargeObstacleSheet and RiverAnimalSheet, which take --frames 360.
class ObstacleSheet : public Component {
public:
    void Describe(Fields& fields) override;
    void OnStart() override;

    // From the top. Cells are parted by blanks, and what stands on one cell by a plus: "red+cage_2". A number behind a colon
    // is how often it has been hit: "colored_pie_4:1". A dot is an empty cell.
    std::vector<std::string> Rows;

private:
    std::shared_ptr<BoardModel> _board;
};
