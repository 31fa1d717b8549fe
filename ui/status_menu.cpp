/*
 * Shows the next level and starts the way into it. Creation makes the resource bar and registers
 * Refresh for changes of the HUD and of the world, so label and visibility are worked out anew
 * from the player and game state each time. A press on play only queues steps on the game's action
 * machine, which carries them out.
 */
#include "ui/status_menu.h"
#include "app/config/game_config.h"
#include "app/game/game_manager.h"
#include "app/player/player_state.h"
#include "core/constants/sfx_names.h"
#include "core/events/global_event.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "engine/render/draw_ahead.h"
#include "engine/render/text/label.h"
#include "engine/ui/canvas.h"
#include "services/sound_manager.h"
#include "story/board_steps.h"
#include "ui/resources_hud.h"

static const Register<StatusMenu> registered("StatusMenu");
static constinit Global<Ref<StatusMenu>> current;

Ref<StatusMenu> StatusMenu::instance() { return *current; }

void StatusMenu::Describe(Fields& fields) {
    fields("LevelLabel", LevelLabel);
    fields("TopBar", TopBar);
    fields("PlayPressed", &StatusMenu::PlayPressed);
}

void StatusMenu::OnCreated() {
    *current = this;
    if (auto bar = engine::Instantiate(TopBar)) ResourcesHUD = bar->Find<class ResourcesHUD>();
    GlobalEvent->HUDStateChanged.Register(this, &StatusMenu::Refresh);
    GlobalEvent->WorldStateChanged.Register(this, &StatusMenu::Refresh);
    // The events tell only of later changes, so the first state is fetched here.
    Refresh();
}
void StatusMenu::OnStart() {
    _drawn = engine::DrawAhead({engine::Resources->Load<Template>("Menus/PregameMenu"),
                                engine::Resources->Load<Template>("Menus/LeavesTransitionMenu")});
}
void StatusMenu::OnDestroyed() {
    // The bar was made without a parent, so it has to be destroyed by hand. There is none if the
    // template gave no ResourcesHUD.
    if (ResourcesHUD) engine::Destroy(&ResourcesHUD->Object());
    GlobalEvent->HUDStateChanged.UnRegister(this, &StatusMenu::Refresh);
    GlobalEvent->WorldStateChanged.UnRegister(this, &StatusMenu::Refresh);
}

void StatusMenu::Refresh() {
    // With 12 as the highest level completed, 13 goes into ClampLevel.
    int next = GameConfig::ClampLevel(PlayerState::MaxLevelCompleted() + 1);
    CGUtil::SetText(LevelLabel, Localizer::Key("level_title_v0", {std::to_string(next)}));
    // The menu is only made transparent, not switched off, so it goes on hearing the events that
    // bring it back.
    if (auto group = Object().Find<engine::CanvasGroup>())
        group->Alpha = GameManager->HUDState() == HUDState::NONE ? 0.f : 1.f;
}

void StatusMenu::PlayPressed() {
    // Checked before the sound, so a press that is ignored is silent too.
    if (!GameManager->IsInteractiveUI()) return;
    SoundManager::PlaySFX(SFXNames::PRE_GAME_MENU_IN);
    // The order counts: the game is in PREGAME_SELECT before the level step runs. PushChain hands
    // over both together.
    GameManager->ActionFSM->Chain(std::make_shared<ActionSetGameState>(GameState::PREGAME_SELECT));
    GameManager->ActionFSM->Chain(std::make_shared<ActionStartLatestLevel>(false));
    GameManager->ActionFSM->PushChain();
}
