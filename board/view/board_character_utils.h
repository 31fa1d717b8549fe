#pragma once
#include "board/rules/board_events.h"
#include "core/engine.h"

class BoardView;
class TileView;

// What all characters that walk over the board have in common.
namespace BoardCharacterUtils {
// A cell that is played. None without a board.
Ref<TileView> GetTile(const BoardView* board, int x, int y);

// The character of the first cell stands on the second one at once, and the piece in its way comes back to the first. Who
// shows the character lets it walk there. A blocked one stays, and so does what the board has left in its place.
void MoveBlock(const Ref<TileView>& first, const Ref<TileView>& second, bool blocked, float moveSeconds);

// How many steps along the path follow in the same direction as the one from the start to the next cell.
int GetStepsLeftInDirectionOnPath(const BoardEvents::Path& path, Vector2Int start, Vector2Int next);
}
