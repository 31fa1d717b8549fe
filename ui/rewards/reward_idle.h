#pragma once
#include "core/engine.h"

class RewardView;

// What a reward does while it waits: it bobs up and down, and glitters.
namespace RewardIdle {

// Views with offsets of 0, 0.5, 1 and so on bob in turns.
void Start(const Ref<RewardView>& view, float bobbingOffset);

void Stop(const Ref<RewardView>& view);
}
