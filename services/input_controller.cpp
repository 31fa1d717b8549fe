#include "services/input_controller.h"
#include "engine/ui/pointer.h"

bool InputController::TouchingUI() { return engine::Pointer->IsOverInterface(); }
