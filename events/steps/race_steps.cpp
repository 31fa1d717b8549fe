/*
 * Two steps that each show a race menu after a level, if their own condition holds; both are
 * registered under names that differ from those of their classes.
 */
#include "events/steps/race_steps.h"
#include "core/constants/menus.h"
#include "events/race/meadow_race_event.h"

static const engine::Register<ActionMeadowRaceBanner> banner("ActionRazirevizezEventBanner");
static const engine::Register<ActionMeadowRacePostgame> postgame("ActionRazirevizezEventPostgame");

ActionMeadowRaceBanner::ActionMeadowRaceBanner() : ActionMenu(GameConst::Menu_MeadowRaceBanner, GameStateGroup::NONE) {}
bool ActionMeadowRaceBanner::IsWanted() { return MeadowRaceEvent::instance() && GameManager->PostGameInfo.wonGame; }

ActionMeadowRacePostgame::ActionMeadowRacePostgame() : ActionMenu(GameConst::MEADOW_RACE_MENU, GameStateGroup::NONE) {}
bool ActionMeadowRacePostgame::IsWanted() {
    auto event = MeadowRaceEvent::instance();
    // With 0 points the menu isn't wanted, even if RankUpdated is set.
    return event && event->RankUpdated && event->GetPoints() > 0;
}
