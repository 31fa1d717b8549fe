#pragma once
#include "engine/ui/drop_down.h"
#include "engine/ui/scroll_view.h"
#include "engine/ui/slider.h"
#include "engine/ui/text_field.h"
#include "engine/ui/toggle.h"

// All controls. Setting one from code raises its change event at once, but only when the value really changes; the
// Silently forms raise nothing.
