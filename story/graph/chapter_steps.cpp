/*
 * Steps for the end of a chapter: advancing it, paying its rewards, fetching content, announcing a
 * task and showing the progress bar. Most finish within OnEnter; the content check stays until the
 * asset manager is idle, and the progress bar hides the HUD while it is open and brings it back in
 * OnExit.
 */
#include "story/chapter_steps.h"
#include "app/game/game_manager.h"
#include "app/store/player_rewards.h"
#include "services/asset_manager.h"
#include "services/assets/precache_manager.h"
#include "services/service_manager.h"
#include "ui/resources_hud.h"
#include "ui/status_menu.h"

static const engine::Register<ActionNextChapter> nextChapter("ActionNextChapter");
static const engine::Register<ActionClaimChapterRewards> claimChapterRewards("ActionClaimChapterRewards");
static const engine::Register<ActionContentCheck> contentCheck("ActionContentCheck");
static const engine::Register<ActionChapterTask> chapterTask("ActionChapterTask");
static const engine::Register<ActionChapterProgressBar> chapterProgressBar("ActionChapterProgressBar");

void ActionNextChapter::OnEnter() {
    GameManager->AdvanceChapter();
    ExitState();
}
void ActionClaimChapterRewards::OnEnter() {
    // The chapter becomes part of the source name, so chapter 3 gives "ChapterRewards-3".
    PlayerState::AddGameBonus(_rewards, "ChapterRewards-" + std::to_string(_chapter), false);
    ExitState();
}

void ActionContentCheck::OnEnter() {
    auto& assets = ServiceManager::AssetManager();
    auto* precaching = assets.PCManager();
    // Without a precache manager, or when it starts nothing, there is nothing to wait for. Strict
    // busy mode is then never switched on, so only OnUpdate has to switch it off.
    if (!precaching || !precaching->CacheNext()) return ExitState();
    assets.SetStrictBusyMode(true);
}
void ActionContentCheck::OnUpdate() {
    auto& assets = ServiceManager::AssetManager();
    if (assets.IsBusy()) return;
    assets.SetStrictBusyMode(false);
    ExitState();
}

void ActionChapterTask::OnEnter() {
    auto hud = StatusMenu::instance();
    if (hud && _hasTask) hud->ShowNewTask();
    ExitState();
}

void ActionChapterProgressBar::OnEnter() {
    // Read before the menu opens and the bars are hidden, as afterwards the list could no longer
    // be restored.
    auto shown = ResourcesHUD::GetActiveTypes();
    ActionMenu::OnEnter();
    if (IsExiting()) return;
    _hasOpened = true;
    _restoreTypes = shown;
    GameManager->SetHUDState(HUDState::NONE);
    ResourcesHUD::ShowAll(false);
}
void ActionChapterProgressBar::OnExit() {
    ActionMenu::OnExit();
    // OnExit also runs if the menu failed to open. The HUD was not touched then, so it must not be
    // reset.
    if (!_hasOpened) return;
    GameManager->SetHUDState(HUDState::ALL);
    ResourcesHUD::ShowTypes(_restoreTypes);
}
