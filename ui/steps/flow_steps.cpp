#include "ui/steps/flow_steps.h"
#include "engine/base/registry.h"
#include "ui/progress_bar.h"

template <class T> using Step = const engine::Register<T>;
static Step<ActionRazirevizezEventBanner> eventBanner("ActionRazirevizezEventBanner");
static Step<ActionRazirevizezEventRewards> razirevizezRewards("ActionRazirevizezEventRewards");
static Step<ActionRazirevizezEventPostgame> razirevizezPostgame("ActionRazirevizezEventPostgame");
static Step<ActionEnableProgressBar> enableProgressBar("ActionEnableProgressBar");

void ActionEnableProgressBar::OnEnter() {
    *ProgressBar::Enabled = true;
    ExitState();
}
