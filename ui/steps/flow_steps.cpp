/*
 * Sets the flag that lets the progress bar appear, then ends its step at once.
 */
#include "ui/steps/flow_steps.h"
#include "engine/base/registry.h"
#include "ui/progress_bar.h"

static const engine::Register<ActionEnableProgressBar> enableProgressBar("ActionEnableProgressBar");

void ActionEnableProgressBar::OnEnter() {
    *ProgressBar::Enabled = true;
    ExitState();
}
