/*
 * Plays the story steps around a stage of the collection event: what a stage wants, and what a
 * finished one was worth. A reward step shows its panel, and once that is closed it queues the
 * chest and then either the talk about the next stage or the farewell of the whole event. The
 * steps carry their own copy of the stage, but look the event up anew whenever they need it, since
 * it may end while menus are open. They hide the HUD on entering, and whichever step comes last
 * has to bring it back.
 */
#include "events/steps/collection_steps.h"
#include "board/view/block_pictures.h"
#include "core/constants/menus.h"
#include "core/events/global_event.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "engine/render/text/label.h"
#include "engine/ui/canvas.h"
#include "engine/ui/image.h"
#include "events/collection/collection_event.h"
#include "events/collection/collection_nest.h"
#include "events/social_events_manager.h"
#include "events/steps/event_reward_steps.h"
#include "progression/game_loop_popup.h"
#include "story/steps/presentation_steps.h"
#include "story/tutorials/ftue_talking_panel.h"
#include "ui/menu_manager.h"
#include "ui/steps/common_steps.h"
#include "ui/text_fixer.h"
#include "ui/typing_text.h"

static const engine::Register<ActionCollectionRewardsMenu> rewardsMenu("ActionCollectionRewardsMenu");
static const engine::Register<ActionCollectionEventIntro> eventIntro("ActionCollectionEventIntro");
static const engine::Register<ActionCollectionEventRewards> eventRewards("ActionCollectionEventRewards");

namespace {
constexpr auto INTRO = "CollectionEventIntro-1", LOOP = "CollectionEventIntro-2", REWARDS = "CollectionEventRewards-1",
               NEXT_STAGE = "CollectionEventRewards-2", ALL_DONE = "CollectionEventRewards-3",
               OUTRO = "CollectionEventOutro-1";

// What is to be collected stands in texts in its own colour, dark enough for paper.
std::string TextWithGoal(const char* term, const CollectionTier& tier) {
    // The key is the goal's name and the value the text colour. A goal named "blue" is written in
    // 1A5FC0, and a name that isn't listed falls back to the brown 8A4A12. The colour goes into
    // the term first, the goal's text second, so translations must keep to that order.
    static constexpr std::pair<std::string_view, const char*> colors[] = {{"red", "C62F35"},    {"orange", "C2560C"},
                                                                          {"yellow", "A86C04"}, {"green", "22803A"},
                                                                          {"blue", "1A5FC0"},   {"purple", "7A34B5"}};
    auto own = std::ranges::find(colors, tier.Goal.Name, &std::pair<std::string_view, const char*>::first);
    return Localizer::Key(term, {own == std::end(colors) ? "8A4A12" : own->second, tier.Goal.Text()});
}
// Index 0 gives the low chest, 1 the medium and 2 the high one. Any other index, such as 3, gets
// the low chest again, so a longer event needs more cases here.
std::string GetChestForIndex(int tierIndex) {
    if (tierIndex == 1) return "PfChestMedium.prefab";
    return tierIndex == 2 ? "PfChestHigh.prefab" : "PfChestLow.prefab";
}

// What a level was worth is told also when the network has gone since.
engine::Ref<CollectionEvent> RunningEvent() {
    // Empty when another service stands in for the manager as well as when no such event is open.
    // Callers therefore check the result each time and don't keep it from one step to the next.
    auto events = SocialEventsManager::instance();
    return events ? events->GetOpenEvent<CollectionEvent>() : nullptr;
}
}

ActionCollectionRewardsMenu::ActionCollectionRewardsMenu(std::string chestName, RewardsToShow rewards)
    : ActionRewardsMenu(std::move(chestName), std::move(rewards)) {}
void ActionCollectionRewardsMenu::OnEnter() {
    ActionRewardsMenu::OnEnter();
    // Inside the class this name means the member, not the registration of the same name at the
    // top. The base has to enter first, because it opens the menu that is searched here; without a
    // menu the member is emptied and there is no upsell to listen to.
    rewardsMenu = HasOpened() && _menuGO ? _menuGO->Find<RewardsMenu>() : nullptr;
    if (rewardsMenu) rewardsMenu->UpsellCompletedEvent.Register(this, &ActionCollectionRewardsMenu::OnUpsold);
}
void ActionCollectionRewardsMenu::OnUpsold() {
    if (auto event = RunningEvent()) event->Upsold = true;
}
void ActionCollectionRewardsMenu::OnExit() {
    // Done before the base leaves, while the menu that OnEnter has found may still be there.
    if (rewardsMenu) rewardsMenu->UpsellCompletedEvent.UnRegister(this, &ActionCollectionRewardsMenu::OnUpsold);
    ActionRewardsMenu::OnExit();
}

// ---------------------------------------------------------------------- What the next stage wants

void ActionCollectionEventIntro::OnEnter() {
    // Only now, since whoever goes straight to the next level never comes here.
    if (auto event = RunningEvent()) {
        // Read before it is set. The other way round everybody would count as knowing the event,
        // and menuPopped would leave out the pictures that explain it.
        _isKnown = event->IntroSeen();
        event->SetIntroSeen(true);
    }
    GameManager->SetHUDState(HUDState::NONE);
    // Both handlers are in place before a menu opens, since Talk and ShowLoop may end this step at
    // once when theirs can't be shown.
    MenuManager->MenuPoppedEvent.Register(this, &ActionCollectionEventIntro::menuPopped);
    GlobalEvent->GameLoopPopupClosed.Register(this, &ActionCollectionEventIntro::OnLoopClosed);
    if (_goToLoop)
        ShowLoop();
    else
        Talk();
}
void ActionCollectionEventIntro::OnExit() {
    // Undoes what OnEnter did, whichever way the step ended. Listeners of MenuStateExited hear of
    // it last, when the HUD has already been asked to return.
    MenuManager->MenuPoppedEvent.UnRegister(this, &ActionCollectionEventIntro::menuPopped);
    GlobalEvent->GameLoopPopupClosed.UnRegister(this, &ActionCollectionEventIntro::OnLoopClosed);
    GameManager->SetHUDState(HUDState::ALL);
    GlobalEvent->MenuStateExited.Invoke();
}

void ActionCollectionEventIntro::Talk() {
    MenuManager->PushMenu(GameConst::Menu_LetterBoxingMenu, true);
    _menu = MenuManager->PushMenu(INTRO, true);
    // A panel that can't be opened counts as one that was read. So the end of the dialog is still
    // announced, and the pictures follow for those who don't know them.
    if (!_menu) return menuPopped(INTRO);
    ShowText(*_menu);
    ShowNest();
}

// What the last stage has brought still lies in it.
void ActionCollectionEventIntro::ShowNest() {
    auto event = RunningEvent();
    // Index 0 shows its own goal without extra pieces; index 2 shows the goal of Tiers()[1] with
    // "FewGamePieces". An event that has ended is treated like the first stage. This test also
    // guards the subtraction, which would turn index 0 into a huge position.
    bool isFirst = !event || _tier.Index < 1;
    BringNest(_menu, isFirst ? _tier.Goal : event->Tiers()[std::size_t(_tier.Index) - 1].Goal,
              isFirst ? nullptr : "FewGamePieces");
}

void ActionCollectionEventIntro::OnUpdate() {
    // With no menu open nothing would end this step and the HUD would stay hidden. When the talk
    // closes, ShowLoop must put the next menu into this field before the next update comes here.
    if (!_menu) ExitState();
}

// The animal first looks up, the first time a little longer.
void ActionCollectionEventIntro::ShowText(engine::SceneObject& panel) {
    // For index 0 the fade begins after a delay of 2 and is complete at 2.2; for later stages it
    // runs from 0 to 0.2.
    constexpr float appearing = 0.2f, firstLook = 2;
    auto talking = panel.FindBelow<FTUETalkingPanel>(Self::Include);
    if (!talking) return;
    // Later the nest is full of what came before.
    talking->SetText(TextWithGoal(_tier.Index < 1 ? "collection_event_intro_2" : "collection_event_intro_3", _tier));
    auto box = CGUtil::FindChildRecursive(&panel, "TextPanel");
    auto group = box ? box->Find<engine::CanvasGroup>() : nullptr;
    // The text is already set by now, so a panel without this group merely does without the fade.
    if (!group) return;
    group->Alpha = 0;
    // The fade itself switches the text on, so the delay passes with an empty, invisible box. The
    // callback holds its own references to both, as it runs long after this method has returned.
    engine::Schedule
        ->Value(group, 0.f, 1.f, appearing,
                [group, text = talking->TypingText](float alpha) {
                    group->Alpha = alpha;
                    CGUtil::SetActive(text, true);
                })
        .Delay(_tier.Index < 1 ? firstLook : 0);
}

void ActionCollectionEventIntro::menuPopped(const std::string& name) {
    // Every closing menu is reported here, so others are ignored, the pictures too: their end
    // comes through GameLoopPopupClosed.
    if (name != INTRO) return;
    GlobalEvent->DialogSequenceEnded.Invoke();
    if (_isKnown) return ExitState();
    ShowLoop();
}

void ActionCollectionEventIntro::ShowLoop() {
    // Reached from the talk or straight from OnEnter. If the event has ended meanwhile, no menu
    // opens, and the step ends just as it does when the menu lacks its popup.
    _menu = RunningEvent() ? MenuManager->PushMenu(LOOP, true) : nullptr;
    auto popup = _menu ? _menu->Find<GameLoopPopup>() : nullptr;
    if (!popup) return ExitState();
    FixedText(popup->Text1, TextWithGoal("collection_event_loop_1", _tier));
    FixedText(popup->Text2, Localizer::Key("collection_event_loop_2"));
    FixedText(popup->Text3, Localizer::Key("collection_event_loop_3"));
    // Both pictures show the same piece, the one to be collected. A popup may do without either.
    for (auto& image : {popup->Image1, popup->Image2})
        if (image) image->SetPicture(LevelEditorUtil::GetSpriteForBlockType(_tier.Goal.Name));
}

// ---------------------------------------------------------------------- What a stage was worth

void ActionCollectionEventRewards::OnEnter() {
    GameManager->SetHUDState(HUDState::NONE);
    _panel = MenuManager->PushMenu(REWARDS, true);
    // _isRead is still false here, so OnExit brings the HUD back although nothing was shown.
    if (!_panel) return ExitState();
    MenuManager->MenuPoppedEvent.Register(this, &ActionCollectionEventRewards::menuPopped);
    if (auto talking = _panel->FindBelow<FTUETalkingPanel>(Self::Include))
        talking->SetText(TextWithGoal("collection_event_rewards_1", _tier));
    if (auto nest = _panel->Find<CollectionEventRewards1>()) nest->Init(_tier);
}
void ActionCollectionEventRewards::OnUpdate() {
    if (!_panel) ExitState();
}
void ActionCollectionEventRewards::OnExit() {
    MenuManager->MenuPoppedEvent.UnRegister(this, &ActionCollectionEventRewards::menuPopped);
    // Otherwise the last of the steps that follow brings it back.
    if (!_isRead) GameManager->SetHUDState(HUDState::ALL);
}

void ActionCollectionEventRewards::menuPopped(const std::string& name) {
    if (name != REWARDS) return;
    // Set before ExitState, because OnExit reads it to decide who restores the HUD. What follows
    // is queued first too, so that it is ready when this step leaves.
    _isRead = true;
    ChainWhatFollows();
    ExitState();
}

void ActionCollectionEventRewards::ChainWhatFollows() {
    auto chest = GetChestForIndex(_tier.Index);
    // What else the level has brought comes out of the same chest.
    RewardsToShow rewards{.Rewards = _tier.Rewards()};
    // This really pays the progression events, so it must run once per finished stage, and before
    // the rewards are moved into a step below.
    ActionProgressionEventRewards::PayInto(rewards);
    // Its time may be over by now.
    auto event = RunningEvent();
    // Three outcomes: the last stage leads to the farewell, another active stage to its
    // introduction, and if there is neither, or the event is gone, the chest alone is shown.
    bool isLast = event && event->GoalsMet() && !event->CanShowRewards();
    if (isLast) {
        Chain<ActionNestTalk>(ALL_DONE, _tier.Goal);
        Chain<ActionLetterBox>(false);
        rewards.Upsell = event->HasOffer();
        rewards.UpsellRewards = event->UpsellRewards();
        Chain<ActionCollectionRewardsMenu>(chest, std::move(rewards));
        Chain<ActionLetterBox>(true);
        Chain<ActionSuperSized>();
        Chain<ActionNestTalk>(OUTRO, _tier.Goal);
        Chain<ActionLetterBox>(false);
        // Marked as received only after the chest and the farewell have had their turn. The event
        // is looked up again, since it may have ended by the time this runs.
        Chain<ActionFunction>([] {
            if (auto event = RunningEvent()) event->SetRewardsReceived(true);
        });
        Chain<ActionSetHUDState>(HUDState::ALL);
    } else {
        Chain<ActionLetterBox>(false);
        Chain<ActionRewardsMenu>(chest, std::move(rewards));
        // The introduction takes its own copy of the stage, so this pointer needn't outlive the
        // call. It also restores the HUD when it ends, which is why this branch chains no step for
        // that, unlike the other two.
        if (auto* next = event ? event->GetActiveTier() : nullptr) {
            Chain<ActionLetterBox>(true);
            Chain<ActionNestTalk>(NEXT_STAGE, _tier.Goal);
            Chain<ActionCollectionEventIntro>(*next, false);
        } else {
            Chain<ActionSetHUDState>(HUDState::ALL);
        }
    }
    // Both branches merely line their steps up; this call puts them next, so anything chained must
    // stand above it.
    GameManager->ActionFSM->PushChainNext();
}
