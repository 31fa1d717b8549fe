#pragma once
#include "core/engine.h"

// Touches of the figures on a board.
namespace ModeInputUtils {

// Whether the finger was lifted over the object in this frame, as the board's camera sees it, and over no menu.
bool IsTouchUp(Ref<SceneObject> object);
}
