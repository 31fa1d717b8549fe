/*
 * Compares the name that Log::Sender reports for a class with the text written here, so renaming a
 * class fails the test until the text is changed as well.
 */
#include "board/level/in_game_model.h"
#include "board/level/moves_model.h"
#include "board/level/spawner_model.h"
#include "board/model/objective_weight_model.h"
#include "board/obstacles/conveyors.h"
#include "board/obstacles/moving_locks.h"
#include "board/rules/areas/loot.h"
#include "board/rules/board_model.h"
#include "core/log/log.h"
#include <gtest/gtest.h>

// The log's configuration gives levels to classes by these names.
TEST(LogNamesTest, WhatTheBoardLogsHasTheNameOfItsClass) {
    // A type_info can't be copied, so the table holds pointers. Only the first entry spells out
    // the pair; the braces after it convert to the same type.
    for (auto [type, name] : {std::pair<const std::type_info*, const char*>{&typeid(BoardModel), "BoardModel"},
                              {&typeid(TileModel), "TileModel"},
                              {&typeid(SpawnerModel), "SpawnerModel"},
                              {&typeid(ConveyorSystem), "ConveyorSystem"},
                              {&typeid(ObjectiveWeightModel), "ObjectiveWeightModel"},
                              {&typeid(InGameModel), "InGameModel"},
                              {&typeid(MovingLocks), "MovingLocks"},
                              {&typeid(Loot), "Loot"},
                              {&typeid(MovesModel), "MovesModel"}})
        EXPECT_EQ(Log::Sender(*type).ClassName(), name);
}
