/*
 * Counts requests, never below zero, and reports only the first and the last.
 */
#include "ui/camera_effects.h"
#include <algorithm>

void WorldEffects::Count(int& count, bool more) {
    bool before = count > 0;
    count = std::max(count + (more ? 1 : -1), 0);
    if (before != (count > 0)) EffectChangedEvent.Invoke();
}
