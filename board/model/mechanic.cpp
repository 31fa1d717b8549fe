/*
 * Lets mechanics skip blocks outside the board's active range.
 */
#include "board/model/mechanic.h"
#include "board/rules/board_model.h"

bool Mechanic::IsPlayed(const BlockModel& block) const { return Board.IsActiveRange(block.X(), block.Y()); }
