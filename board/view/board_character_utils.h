#pragma once
#include "core/engine.h"

class TileView;

// What all characters that walk over the board have in common.
namespace BoardCharacterUtils {
// The character of the first cell stands on the second one at once, and the piece in its way comes back to the first. Who
// shows the character lets it walk there. A blocked one stays, and so does what the board has left in its place.
void MoveBlock(const Ref<TileView>& first, const Ref<TileView>& second, bool blocked, float moveSeconds);
}
