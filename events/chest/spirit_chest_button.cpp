/*
 * Runs the button of a chest that fills at certain levels. A milestone goes from Started to
 * Completed to Collected: showing the text starts the next one, winning the level before it
 * completes it, and a press collects all that are completed. With nothing to collect, the press
 * opens the chest's menu instead. The stages are kept by SpiritChestConfig, and the button reads
 * them anew whenever it appears.
 */
#include "events/spirit_chest_button.h"
#include "app/game/current_level.h"
#include "app/game/game_manager.h"
#include "app/player/player_change.h"
#include "app/player/player_state.h"
#include "app/player/player_tutorials.h"
#include "app/rewards/spirit_chest.h"
#include "app/store/player_rewards.h"
#include "app/store/redeemable_item.h"
#include "core/constants/analytics_words.h"
#include "core/constants/menus.h"
#include "core/constants/resource_names.h"
#include "core/constants/tutorials.h"
#include "core/events/global_event.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "engine/render/text/label.h"
#include "engine/ui/controls.h"
#include "services/analytics.h"
#include "services/service_manager.h"
#include "ui/button_animation.h"
#include "ui/steps/common_steps.h"
#include "ui/steps/reward_steps.h"
#include "ui/text_fixer.h"
#include "ui/tutorials.h"
#include "ui/world_buttons.h"

static const Register<SpiritChestButton> registered("SpiritChestButton");
using Progress = SpiritChestConfig::SpiritChestProgress;

void SpiritChestButton::Describe(Fields& fields) {
    ENGINE_FIELDS(Notice, ButtonClick, MilestoneText, ButtonAnimation);
    fields("SetVisible", &SpiritChestButton::SetVisible);
    fields("Pressed", &SpiritChestButton::Pressed);
}

void SpiritChestButton::OnCreated() {
    setMilestoneText(PlayerState::CurrentLevel());
    setIsRewardReady();
    GlobalEvent->MovesLeftInLevel.Register(this, &SpiritChestButton::onWinLevel);
}
void SpiritChestButton::OnDestroyed() {
    GlobalEvent->MovesLeftInLevel.UnRegister(this, &SpiritChestButton::onWinLevel);
}

// ---------------------------------------------------------------------- What it shows

void SpiritChestButton::setMilestoneText(int level) {
    if (!MilestoneText) return;
    int next = SpiritChestConfig::GetNextMilestone(level);
    bool isFull = !SpiritChestConfig::GetMilestones(Progress::Completed).empty();
    FixedText(MilestoneText, isFull ? Localizer::Key("open_it") : Localizer::Key("level") + " " + std::to_string(next));
    // More than display: onWinLevel looks only through started milestones, so one that was never
    // started here could not be completed.
    SpiritChestConfig::SetProgress(next, Progress::Started);
}

void SpiritChestButton::setIsRewardReady() {
    SetNoticeVisible(!SpiritChestConfig::GetMilestones(Progress::Completed).empty());
}
void SpiritChestButton::SetNoticeVisible(bool visible) {
    CGUtil::SetActive(Notice, visible);
    if (ButtonAnimation) ButtonAnimation->UpdateHasIdle(visible);
}

// It is heard when the win is recorded, so the player's level is the next one already.
void SpiritChestButton::onWinLevel(const std::string&, int) {
    auto& level = GameManager->CurrentLevel;
    // Reaching a level means winning the one before: milestone 20 is completed by a win in level
    // 19. Wins outside the main levels complete nothing.
    if (level && level->LevelLocation == LevelLocation::MAIN)
        for (int milestone : SpiritChestConfig::GetMilestones(Progress::Started))
            if (milestone - 1 == level->Num) SpiritChestConfig::SetProgress(milestone, Progress::Completed);
    // Uses the player's new level, so the milestone after the one just completed is started. The
    // notice isn't touched here, but follows with the next SetVisible.
    setMilestoneText(PlayerState::CurrentLevel());
}

void SpiritChestButton::SetVisible(bool show) {
    constexpr float growing = 0.25f, shrinking = 0.1f;
    if (!ButtonClick) return;
    auto& object = Object();
    show = show && SpiritChestConfig::IsShowable();
    // Being interactable stands for being shown. Without this return, a second call would make a
    // visible button grow from nothing again.
    if (show && ButtonClick->Interactable()) return;
    // Set before the tween, so the button takes no presses while it shrinks.
    ButtonClick->SetInteractable(show);
    if (show) {
        // Scaled to 0 before it is activated, so it doesn't flash up at its old size.
        object.SetLocalScale(0);
        object.SetActive(true);
        if (ButtonAnimation) ButtonAnimation->SetCurrentScale(1);
        // A shrinking tween that is still running would end by deactivating the object that is
        // just being shown.
        engine::CancelTweens(&object);
        engine::Scale(&object, 1, growing).With(Ease::OutBack);
        setIsRewardReady();
        setMilestoneText(PlayerState::CurrentLevel());
    } else {
        engine::CancelTweens(&object);
        engine::Scale(&object, 0, shrinking).Then(this, [this] { Object().SetActive(false); });
    }
}

// ---------------------------------------------------------------------- What a press does

void SpiritChestButton::StartTutorial() {
    // Recorded before the tutorials are looked up, so it counts as completed even when there is no
    // object to play it.
    PlayerState::TutorialCompleted(GameConst::TUTORIAL_SpiritChestFTUE_1, true, true);
    auto tutorials = Tutorials::instance();
    if (!tutorials) return;
    tutorials->PlayTutorial(GameConst::TUTORIAL_SpiritChestFTUE_1, false, true);
    _tutorialPlayed = true;
}
void SpiritChestButton::EndTutorial() {
    // Reads and clears the mark in one step: the closing part plays once for each start, and not
    // at all if the first part never played.
    if (!std::exchange(_tutorialPlayed, false)) return;
    PlayerState::TutorialCompleted(GameConst::TUTORIAL_SpiritChestFTUE_3, true, false);
    if (auto tutorials = Tutorials::instance())
        tutorials->PlayTutorial(GameConst::TUTORIAL_SpiritChestFTUE_3, false, true);
}

void SpiritChestButton::Pressed() {
    auto hud = WorldButtons::instance();
    // After a first press the buttons are on their way out.
    bool isHidden = GameManager->HUDState() == HUDState::NONE;
    if (!hud || isHidden || hud->WasButtonPressed() || hud->AreButtonsLocked()) return;
    if (auto tutorials = Tutorials::instance()) tutorials->EndCurrentTutorial(false, false);
    if (ButtonAnimation) ButtonAnimation->StopAnimation();
    // The visible notice decides what the press does. A button without one always leads to the
    // menu.
    if (Notice && Notice->ActiveInTree())
        GiveRewards();
    else
        OpenMenu();
    // Both branches only chain their steps, and this sets the whole chain going in the order in
    // which it was built.
    GameManager->ActionFSM->PushChain();
}

void SpiritChestButton::GiveRewards() {
    Chain<ActionSetHUDState>(HUDState::NONE);
    RewardsToShow rewards{.Title = Localizer::Key("progression_event_end_title")};
    int highest = 0;
    for (int level : SpiritChestConfig::GetMilestones(Progress::Completed)) {
        // The reward is booked at once, while the menu that shows it is still only a chained step.
        rewards.Add(giveRewardForLevel(level));
        highest = std::max(highest, level);
    }
    // Several milestones share one menu, and the subtitle names the highest: with 20 and 40
    // completed it says 40.
    rewards.Subtitle = Localizer::Key("you_reached_b", {std::to_string(highest)});
    Chain<ActionRewardsMenu>(GameConst::CHEST_STORY_GOLD_PREFAB, std::move(rewards));
    Chain<ActionSetHUDState>(HUDState::ALL);
    // The step runs after the rewards menu, when the button may be gone. So it holds a Ref and
    // tests it.
    Chain<ActionFunction>([self = Ref<SpiritChestButton>(this)] {
        if (self) self->EndTutorial();
    });
}

std::vector<std::shared_ptr<RedeemableItem>> SpiritChestButton::giveRewardForLevel(int level) {
    auto items = RedeemableItem::Create(SpiritChestConfig::DrawRewards(level));
    // Not used by name, but it lives until the return and so spans both writes below.
    PlayerChange payment;
    // Takes the milestone out of the completed ones, so the next press doesn't give its reward
    // again.
    SpiritChestConfig::SetProgress(level, Progress::Collected);
    PlayerState::AddGameBonus(items, "SpiritChest_" + std::to_string(level), false);
    return items;
}

void SpiritChestButton::OpenMenu() {
    ServiceManager::Analytics().AppPopupClicked(GameConst::Menu_StatusBanner, GameConst::Open_SpiritChestButton);
    Chain<ActionSetHUDState>(HUDState::NONE);
    // Captures the notice itself rather than this, so the step doesn't depend on the button.
    Chain<ActionFunction>([notice = Notice] { CGUtil::SetActive(notice, false); });
    Chain<ActionMenu>(GameConst::SPIRIT_CHEST_MENU, GameStateGroup::NONE);
}
