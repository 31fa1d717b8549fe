#include "events/steps/race_steps.h"
#include "core/constants/menus.h"
#include "events/race/razirevizez_event.h"

static const engine::Register<ActionRazirevizezEventBanner> banner("ActionRazirevizezEventBanner");
static const engine::Register<ActionRazirevizezEventPostgame> postgame("ActionRazirevizezEventPostgame");

ActionRazirevizezEventBanner::ActionRazirevizezEventBanner()
    : ActionMenu(GameConst::Menu_RazirevizezEventBanner, GameStateGroup::NONE) {}
bool ActionRazirevizezEventBanner::IsWanted() {
    return RazirevizezEvent::instance() && GameManager->PostGameInfo.wonGame;
}

ActionRazirevizezEventPostgame::ActionRazirevizezEventPostgame()
    : ActionMenu(GameConst::RAZIREVIZEZ_EVENT_MENU, GameStateGroup::NONE) {}
bool ActionRazirevizezEventPostgame::IsWanted() {
    auto event = RazirevizezEvent::instance();
    return event && event->RankUpdated && event->GetPoints() > 0;
}
