#pragma once
#include "core/engine.h"

// In seconds.
struct ToolTipTimes {
    float Growing = 0.25f, Shown = 2, Shrinking = 0.25f;
};

// Lets a bubble pop up that explains what was touched, and go again after a while. There is one at a time: the next one
// takes its place. The template hides it at first.
void ShowToolTip(const Ref<SceneObject>& tip, ToolTipTimes seconds = {});
