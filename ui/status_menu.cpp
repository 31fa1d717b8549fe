#include "ui/status_menu.h"
#include "app/config/game_config.h"
#include "app/game/game_manager.h"
#include "app/player/player_state.h"
#include "core/events/global_event.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "engine/render/text/label.h"
#include "engine/ui/canvas.h"
#include "story/board_steps.h"

static const Register<StatusMenu> registered("StatusMenu");

void StatusMenu::Describe(Fields& fields) {
    fields("LevelLabel", LevelLabel);
    fields("PlayPressed", &StatusMenu::PlayPressed);
}

void StatusMenu::OnCreated() {
    GlobalEvent->HUDStateChanged.Register(this, &StatusMenu::Refresh);
    GlobalEvent->WorldStateChanged.Register(this, &StatusMenu::Refresh);
    Refresh();
}
void StatusMenu::OnDestroyed() {
    GlobalEvent->HUDStateChanged.UnRegister(this, &StatusMenu::Refresh);
    GlobalEvent->WorldStateChanged.UnRegister(this, &StatusMenu::Refresh);
}

void StatusMenu::Refresh() {
    int next = GameConfig::ClampLevel(PlayerState::MaxLevelCompleted() + 1);
    CGUtil::SetText(LevelLabel, Localizer::Key("level_title_v0", {std::to_string(next)}));
    if (auto group = Object().Find<engine::CanvasGroup>())
        group->Alpha = GameManager->HUDState() == HUDState::NONE ? 0.f : 1.f;
}

void StatusMenu::PlayPressed() {
    if (GameManager->IsInteractiveUI()) GameManager->PushState(std::make_shared<ActionStartLatestLevel>(true));
}
