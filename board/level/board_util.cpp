/*
 * Holds the current board, its level and the root object in one global, through which the other
 * functions answer. Setting a board empties all three first; setting a level sets its board before
 * it when that is another one. Without a board or level the questions fall back to null, false or
 * the configured speed.
 */
#include "board/level/board_util.h"
#include "board/level/in_game_model.h"
#include "board/model/board_config.h"
#include "core/constants/object_names.h"

namespace {
struct Current {
    Ref<::BoardModel> board;
    Ref<::InGameModel> level;
    Ref<SceneObject> root;
};
constinit Global<Current> current;

// Once a root is held it is answered whatever the name, so BoardRoot also gives the temporary one.
// The name matters only while none is held.
Ref<SceneObject> RootNamed(std::string_view name) {
    if (!current->root) current->root = engine::FindObject(name, Hidden::Include);
    return current->root;
}
}

BoardModel* BoardUtil::BoardModel() { return current->board.Get(); }
InGameModel* BoardUtil::InGameModel() { return current->level.Get(); }
Ref<SceneObject> BoardUtil::BoardRoot() { return RootNamed(GameConst::UO_BOARDROOT); }

void BoardUtil::ClearRefs() { *current = {}; }

void BoardUtil::SetBoardModel(::BoardModel& board) {
    // Drops the old root as well; otherwise BoardRoot below would answer it instead of searching.
    ClearRefs();
    current->board = board;
    // Looks for the real root, then for a temporary one from before, and makes a new one only when
    // both are missing.
    if (BoardRoot() || RootNamed(GameConst::UO_BOARDROOT_TEMP)) return;
    current->root = SceneObject::Make(GameConst::UO_BOARDROOT_TEMP);
}
void BoardUtil::SetInGameModel(::InGameModel& level) {
    // The board must come first, since SetBoardModel clears the level. With the same board the
    // root stays.
    if (current->board.Get() != level.MyBoardModel.get()) SetBoardModel(*level.MyBoardModel);
    current->level = level;
}

// ---------------------------------------------------------------------- Cells

// The callback may change the area, or the board.
void BoardUtil::ForAllActive(const std::function<void(int x, int y)>& call) {
    // Board and bounds are read again before each call, so a callback that clears the board ends
    // both loops. The upper bounds are exclusive: from 2 to 5 it visits 2, 3 and 4.
    auto* board = BoardModel();
    for (int y = board ? board->ActiveMinY : 0; (board = BoardModel()) && y < board->ActiveMaxY; y++)
        for (int x = board->ActiveMinX; (board = BoardModel()) && x < board->ActiveMaxX; x++) call(x, y);
}
void BoardUtil::ForAll(const std::function<void(int x, int y)>& call) {
    ::BoardModel* board;
    for (int y = 0; (board = BoardModel()) && y < board->TileHeight; y++)
        for (int x = 0; (board = BoardModel()) && x < board->TileWidth; x++) call(x, y);
}

// ---------------------------------------------------------------------- The level

float BoardUtil::GetGravity() { return BoardConfig::instance().Gravity * GetGameBoardSpeed(); }
float BoardUtil::GetGameBoardSpeed() {
    auto* board = BoardModel();
    return board ? board->Speed() : BoardConfig::instance().CascadeSpeed;
}
const LevelDefinition* BoardUtil::GetLevelDef() {
    auto* level = InGameModel();
    return level ? level->MyLevelDefinition.get() : nullptr;
}
bool BoardUtil::IsInfinitePath() {
    auto* level = GetLevelDef();
    return level && level->InfinitePath;
}
bool BoardUtil::IsLargeBoard() {
    auto* level = InGameModel();
    return level && level->IsLargeBoard();
}
