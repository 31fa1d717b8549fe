/*
 * Holds the one current recorder and the handlers for blocks broken in a cascade. Get creates a
 * recorder that does nothing when none is set, so callers needn't check for null.
 */
#include "app/game/play_test_metrics.h"
#include "engine/base/global.h"

static constinit engine::Global<std::shared_ptr<IPlayTestMetrics>> current;

static constinit engine::Global<engine::Handlers<const BlockModel&>> brokenInCascade;

engine::Handlers<const BlockModel&>& IPlayTestMetrics::BrokenInCascade() { return *brokenInCascade; }

IPlayTestMetrics& IPlayTestMetrics::Get() {
    if (!*current) *current = std::make_shared<IPlayTestMetrics>();
    return **current;
}
void IPlayTestMetrics::Set(std::shared_ptr<IPlayTestMetrics> metrics) { *current = std::move(metrics); }
