/*
 * These steps close a chapter, open the next one and show the menus that go with it. EndChapter
 * lines up the whole way on GameManager->StoryFSM: reward menu, claim, next chapter, transition
 * in, content check, transition out. Each step starts when the one before it calls ExitState, so
 * the order of the Chain calls is the order the player sees. The task, progress bar and banner
 * steps work on their own.
 */
#include "story/steps/chapter_steps.h"
#include "app/game/game_manager.h"
#include "app/store/player_rewards.h"
#include "app/store/redeemable_item.h"
#include "core/constants/menus.h"
#include "core/events/global_event.h"
#include "core/text/localizer.h"
#include "services/asset_manager.h"
#include "services/assets/precache_manager.h"
#include "services/service_manager.h"
#include "story/chapter_banner_menu.h"
#include "story/chapter_progress_bar.h"
#include "ui/camera_manager.h"
#include "ui/resources_hud.h"
#include "ui/steps/reward_steps.h"
#include "ui/steps/transition_steps.h"
#include "ui/world_buttons.h"
#include "world/story_util.h"

static const engine::Register<ActionNextChapter> nextChapter("ActionNextChapter");
static const engine::Register<ActionClaimChapterRewards> claimChapterRewards("ActionClaimChapterRewards");
static const engine::Register<ActionContentCheck> contentCheck("ActionContentCheck");
static const engine::Register<ActionChapterTask> chapterTask("ActionChapterTask");
static const engine::Register<ActionChapterProgressBar> chapterProgressBar("ActionChapterProgressBar");
static const engine::Register<ActionChapterBannerMenu> chapterBannerMenu("ActionChapterBannerMenu");

void ActionNextChapter::OnEnter() {
    StoryUtil::AdvanceChapter();
    ExitState();
}
// The chapter is part of the bonus's name: chapter 3 gives "ChapterRewards-3".
void ActionClaimChapterRewards::OnEnter() {
    // Another device of the player may have claimed them while they were shown.
    if (StoryUtil::IsPlayerChapterTold())
        PlayerState::AddGameBonus(_rewards, "ChapterRewards-" + std::to_string(_chapter), false);
    ExitState();
}

// Without a node or rewards nothing is chained and the answer is empty, so EndChapter's chain then
// begins with ActionNextChapter.
std::vector<std::shared_ptr<RedeemableItem>> StoryUtil::ApplyChapterReward(int chapter) {
    auto* node = GetChapterNode(chapter);
    if (!node || !node->Rewards) return {};
    auto rewards = RedeemableItem::Create(*node->Rewards);
    RewardsToShow shown{.Rewards = rewards, .Title = Localizer::Key("chapter_complete")};
    if (!node->FinishLocKey.empty()) shown.Subtitle = Localizer::Key(node->FinishLocKey);
    auto& machine = GameManager->StoryFSM;
    // The menu comes before the claim, so the claim's check is made after the rewards were shown
    // and not when the chain was built.
    machine->Chain(std::make_shared<ActionRewardsMenu>(shown));
    machine->Chain(std::make_shared<ActionClaimChapterRewards>(chapter, rewards));
    return rewards;
}

void EndChapter() {
    // Another device of the player has ended it, and the world still tells from it.
    if (!StoryUtil::IsPlayerChapterTold()) return StoryUtil::AdvanceChapter();
    // The chapter is read now, while the player is still in it. Read after ActionNextChapter it
    // would name the wrong one.
    StoryUtil::ApplyChapterReward(StoryUtil::GetPlayerChapter());
    auto& machine = GameManager->StoryFSM;
    machine->Chain(std::make_shared<ActionNextChapter>());
    machine->Chain(std::make_shared<ActionTransitionIntro>(TransitionType::LOGO));
    // It has to come after ActionNextChapter, to look for what the new chapter needs, and between
    // the two transitions, which cover the wait.
    machine->Chain(std::make_shared<ActionContentCheck>());
    machine->Chain(std::make_shared<ActionTransitionOutro>());
    machine->PushChain();
}

// With nothing to fetch the step ends at once. Otherwise it stays entered, and OnUpdate asks every
// frame whether the assets are still busy.
void ActionContentCheck::OnEnter() {
    auto& assets = ServiceManager::AssetManager();
    auto* precaching = assets.PCManager();
    if (!precaching || !precaching->CacheNext()) return ExitState();
    // Switched on only where the step goes on waiting, because OnUpdate is what switches it off
    // again.
    assets.SetStrictBusyMode(true);
}
void ActionContentCheck::OnUpdate() {
    auto& assets = ServiceManager::AssetManager();
    if (assets.IsBusy()) return;
    assets.SetStrictBusyMode(false);
    ExitState();
}

void ActionChapterTask::OnEnter() {
    auto hud = WorldButtons::instance();
    if (hud && _hasTask) hud->ShowNewTask();
    ExitState();
}

ActionChapterProgressBar::ActionChapterProgressBar(int chapterNum)
    : ActionMenu(GameConst::Menu_ChapterProgressBar, GameStateGroup::WORLD), _chapterNum(chapterNum) {}

void ActionChapterProgressBar::OnEnter() {
    // Noted before ShowAll(false) hides them, or there would be nothing left to restore in OnExit.
    auto shown = ResourcesHUD::GetActiveTypes();
    ActionMenu::OnEnter();
    // The menu may have ended the step already. The bars are then left alone, and _hasOpened stays
    // false so that OnExit leaves them alone too.
    if (IsExiting()) return;
    _hasOpened = true;
    _restoreTypes = shown;
    GameManager->SetHUDState(HUDState::NONE);
    ResourcesHUD::ShowAll(false);
    if (auto bar = _menuGO->Find<ChapterProgressBar>()) bar->Init(_chapterNum);
}
// The HUD comes back as ALL, the resources only with the types that were active before.
void ActionChapterProgressBar::OnExit() {
    ActionMenu::OnExit();
    if (!_hasOpened) return;
    GameManager->SetHUDState(HUDState::ALL);
    ResourcesHUD::ShowTypes(_restoreTypes);
}

ActionChapterBannerMenu::ActionChapterBannerMenu(const ChapterNode* chapter)
    : ActionMenu(GameConst::Menu_ChapterBannerMenu, GameStateGroup::WORLD), _chapter(chapter) {}

void ActionChapterBannerMenu::OnEnter() {
    ActionMenu::OnEnter();
    auto banner = _menuGO ? _menuGO->Find<ChapterBannerMenu>() : nullptr;
    if (!banner) return;
    // The banner can be opened without a chapter. Nothing is then announced as revealed, and the
    // camera bounds get -1.
    if (_chapter) GlobalEvent->ChapterRevealedEvent.Invoke(_chapter->Chapter);
    banner->Init(_chapter);
    CameraManager->UpdateCameraBounds(_chapter ? _chapter->Chapter : -1);
}
