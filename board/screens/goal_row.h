#pragma once
#include "core/engine.h"
#include <string_view>
#include <vector>

struct Goal;

// Fills a row with what a level asks for. The slot in it is the model of all others, and is hidden itself. It has a
// picture, and a label for the number. On the way of a companion the first slot stands for the companion: it keeps the
// model's own picture, larger, and has no number.
void FillGoalRow(const Ref<SceneObject>& slot, std::string_view levelType, const std::vector<Goal>& goals);
