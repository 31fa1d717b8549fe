/*
 * Asks the CRM for a promotion at a named trigger and ends the step through the callback, or for
 * short steps also after a time limit.
 */
#include "story/flow/promotion_steps.h"
#include "core/util/safe_call.h"
#include "engine/base/clock.h"
#include "engine/base/registry.h"
#include "services/crm.h"
#include "services/qubo_client.h"
#include "services/service_manager.h"

static const engine::Register<ActionGameLaunch> gameLaunch("ActionGameLaunch");
static const engine::Register<ActionMapReady> mapReady("ActionMapReady");
static const engine::Register<ActionMapSale> mapSale("ActionMapSale");
static const engine::Register<ActionEndOfContentCheck> endOfContentCheck("ActionEndOfContentCheck");
static const engine::Register<ActionBackToMap> backToMap("ActionBackToMap");

bool PromotionStep::Ask(const char* trigger) {
    return ServiceManager::CRM().CheckTrigger(trigger, CGUtil::SafeAction(this, [this] { ExitState(); }));
}

void ActionMapReady::OnEnter() {
    // The event is fired only if Ask reports a promotion.
    if (Ask("map_ready")) ServiceManager::QuboClient().FireEvent("mapReady");
}

void ShortPromotionStep::OnUpdate() {
    // Adds up frame times, so the step ends in the first frame beyond 2 seconds.
    _time += engine::Time->FrameTime();
    if (_time > TIMEOUT) ExitState();
}
