/*
 * Runs the journal as a book of tabs over the world. TabPressed picks a page; FillPage hides the
 * extras of the last one, lets one loader empty and refill the list, then settles the sketch and
 * the play button from what the loader left. OnStateChanged and OnTick come back to FillPage when
 * goals or feats may have changed under the reader. A finished task lowers _closeEnabled, and
 * AnimateBar raises it again and closes the journal itself once the chapter is full. Leaving goes
 * through GiveWorldBack, or through _gameState when OnDestroyed still finds the journal's own
 * state.
 */
#include "progression/adventure_menu.h"
#include "app/config/biome_config.h"
#include "app/config/friends_tab_config.h"
#include "app/config/game_config.h"
#include "app/game/game_manager.h"
#include "app/player/player_flags.h"
#include "app/player/player_state.h"
#include "app/player/player_tutorials.h"
#include "app/player/story_progress.h"
#include "app/store/redeemable_item.h"
#include "core/constants/sfx_names.h"
#include "core/constants/state_keys.h"
#include "core/constants/tutorials.h"
#include "core/events/global_event.h"
#include "core/text/localizer.h"
#include "core/util/lists.h"
#include "core/util/objects.h"
#include "engine/render/text/label.h"
#include "engine/ui/scroll_view.h"
#include "progression/feat_chain.h"
#include "progression/journal/friend_entry.h"
#include "progression/journal/quest_rows.h"
#include "progression/quest_tracker.h"
#include "services/achievement_service.h"
#include "services/daily_quest_manager.h"
#include "services/service_manager.h"
#include "services/sound_manager.h"
#include "ui/base_meter.h"
#include "ui/icon_and_label_object.h"
#include "ui/menu_base.h"
#include "ui/resources_hud.h"
#include "ui/text_fixer.h"
#include "ui/tutorials.h"
#include "ui/world_buttons.h"
#include "world/story_util.h"
#include "world/world_manager.h"

static const Register<AdventureMenuController> registered("AdventureMenuController");

void JournalTab::Describe(Fields& fields) { ENGINE_FIELDS(Button, Chosen, Notice, Icon, Name, List, Entry); }

void AdventureMenuController::Describe(Fields& fields) {
    ENGINE_FIELDS(Tabs, FMan, TutorialArrow, CloseButton, Parakeet, SidebarIcon, OldPhoto, ChapterNumber, ChapterTitle,
                  ChapterProgress, PrizeButton, PrizeBubble, Prizes, Sketch, PlayButton, PlayLevel, EndOfContent,
                  EndOfContentTitle, EndOfContentButton, NoDailiesPanel, NoDailiesResetLabel);
    fields("TabPressed", &AdventureMenuController::TabPressed);
    fields("ClosePressed", &AdventureMenuController::ClosePressed);
    fields("PrizePressed", &AdventureMenuController::PrizePressed);
    fields("EOCPlayPressed", &AdventureMenuController::EOCPlayPressed);
}

void AdventureMenuController::OnStart() {
    // OnDestroyed puts this state back if the game is still in ADVENTURE by then.
    _gameState = GameState::WORLD;
    // The tasks that it finishes may bring a friend or the next chapter.
    TabPressed(int(TabType::Tasks));
    ShowSidebar();
    ShowNotices();
    CheckTutorials();
    // FillPage has called this already, but before CheckTutorials. The answer depends on whether a
    // tutorial is playing, so it is asked once more.
    ShowPlayButton();
    PlayerState::PlayerStateChanged().Register(this, &AdventureMenuController::OnStateChanged);
    GlobalEvent->Tick.Register(this, &AdventureMenuController::OnTick);
}

// Takes back what OnStart registered, since the events outlive the journal. After ClosePressed the
// state is already WORLD, so the last test fails and _gameState goes unused.
void AdventureMenuController::OnDestroyed() {
    PlayerState::PlayerStateChanged().UnRegister(this, &AdventureMenuController::OnStateChanged);
    GlobalEvent->Tick.UnRegister(this, &AdventureMenuController::OnTick);
    GlobalEvent->TutorialCompleted.UnRegister(this, &AdventureMenuController::TutorialCompleted);
    // Otherwise another screen has opened meanwhile.
    if (GameManager->State() == GameState::ADVENTURE) GameManager->SetState(_gameState);
}

// ---------------------------------------------------------------------- Tabs

void AdventureMenuController::ShowSidebar() {
    auto biomes = BiomeConfig::instance();
    // After the last chapter that one is still on the page.
    int chapter = std::min(StoryUtil::GetPlayerChapter(), GameConfig::MaxChapter());
    auto* biome = biomes ? biomes->GetBiomeOfChapter(chapter) : nullptr;
    for (auto& photo : {SidebarIcon, OldPhoto})
        if (photo && biome && biome->JournalSidebarImage) photo->SetPicture(biome->JournalSidebarImage);

    auto friends = FriendsTabConfig::instance();
    // The comparison is strict and takes the chapter as it is, without the cap above: with
    // ShowAfterChapterNum at 2 the tab first appears in chapter 3.
    CGUtil::SetActive(Tab(TabType::Friends).Button,
                      friends && friends->ShowAfterChapterNum < StoryUtil::GetPlayerChapter());
    // Beginners have no goals yet.
    CGUtil::SetActive(Tab(TabType::Dailies).Button, !ServiceManager::DailyQuestManager().GetActiveQuests().empty());
}

void AdventureMenuController::ShowNotices() {
    // A friend is new once the task that unlocks them is complete and their page hasn't been seen.
    // Friends without such a task were there from the start and raise no badge.
    auto isNew = [](const FriendData& each) {
        return !each.TaskUnlock.empty() && StoryUtil::IsTaskComplete(each.TaskUnlock) &&
               !PlayerState::HasSeenFriendPage(each.NameLocalizerKey);
    };
    auto friends = FriendsTabConfig::instance();
    // While the Friends page itself is open its badge stays off, whatever is new on it.
    CGUtil::SetActive(Tab(TabType::Friends).Notice,
                      _currentTab != TabType::Friends && friends && std::ranges::any_of(friends->Friends, isNew));
    CGUtil::SetActive(Tab(TabType::Dailies).Notice, ServiceManager::DailyQuestManager().HasUnclaimedQuests());
    CGUtil::SetActive(Tab(TabType::Feats).Notice, ServiceManager::Achievement().GetNumUnclaimedFeats() > 0);
}

// Switches to the tab with this index, which has to match both the order of Tabs and the values of
// TabType. Pressing the open tab does nothing, so its rows aren't rebuilt and the list doesn't
// jump.
void AdventureMenuController::TabPressed(int tab) {
    constexpr Color chosenName{0.227f, 0.173f, 0.125f, 1}, otherName{0.435f, 0.337f, 0.22f, 1};
    if (tab == int(_currentTab) || _tutorialPlaying || IsAnimating() || !CGUtil::CheckIndex(Tabs, tab)) return;
    // Asked before _currentTab changes: the first page, which OnStart opens without a press, makes
    // no click.
    if (_currentTab != TabType::None) SoundManager::PlaySFX(SFXNames::BUTTON_PRESS);
    _currentTab = TabType(tab);
    for (int i = 0; i < int(Tabs.size()); i++) {
        auto& each = Tabs[std::size_t(i)];
        bool isChosen = i == tab;
        CGUtil::SetActive(each.Chosen, isChosen);
        // The other lists are only hidden and keep their rows. A loader empties its list when that
        // tab is next opened.
        CGUtil::SetActive(each.List, isChosen);
        if (each.Icon) each.Icon->SetTint({1, 1, 1, isChosen ? 1 : 0.6f});
        if (each.Name) each.Name->SetTint(isChosen ? chosenName : otherName);
    }
    FillPage();
}

// Another device of the player may have begun a new day, and the goals that are seen count no more. Or it has
// claimed a feat.
void AdventureMenuController::OnStateChanged() {
    // The Tasks page is left alone: filling it anew would destroy rows whose closing animations
    // may still be running.
    if (_currentTab == TabType::Dailies || _currentTab == TabType::Feats) FillPage();
}

// Rebuilds the open page. Everything optional is hidden first, because the loaders turn on just
// what they need: LoadTaskEntries the end of content, LoadDailyEntries the panel for a day without
// goals.
void AdventureMenuController::FillPage() {
    constexpr int mostRowsAboveSketch = 3;
    CGUtil::SetActive(Parakeet, _currentTab != TabType::Friends);
    CGUtil::SetActive(PrizeBubble, false);
    CGUtil::SetActive(EndOfContent, false);
    CGUtil::SetActive(NoDailiesPanel, false);
    if (_currentTab == TabType::Tasks) LoadTaskEntries();
    if (_currentTab == TabType::Friends) LoadFriendEntries();
    if (_currentTab == TabType::Dailies) LoadDailyEntries();
    if (_currentTab == TabType::Feats) LoadFeatEntries();
    auto& list = Tab(_currentTab).List;
    // Counted after loading. Three rows still leave room for the sketch, a fourth hides it.
    CGUtil::SetActive(Sketch, list && list->Content->Object().ChildCount() <= mostRowsAboveSketch);
    // Has to follow the loaders, as it looks at whether EndOfContent is showing.
    ShowPlayButton();
}

void AdventureMenuController::ShowPlayButton() {
    auto hud = WorldButtons::instance();
    bool canLeave = CloseButton && CloseButton->Active() && !Tutorials::IsPlayingTutorial();
    bool canPlay = hud && hud->HasLevel() && !PlayerState::GetBool(GameConst::PLAY_BUTTON_LOCKED);
    // The end of content brings a play button of its own, so this one steps aside for it.
    CGUtil::SetActive(PlayButton, canLeave && canPlay && !(EndOfContent && EndOfContent->Active()));

    // The levels of the hunt for keys have no number.
    int level = PlayerState::CurrentLevel();
    // The last playable level still shows its number: with a maximum of 200, level 200 has one and
    // 201 has none.
    CGUtil::SetActive(PlayLevel, level <= GameConfig::MaxPlayableLevel());
    FixedText(PlayLevel, Localizer::Key("level_title_v0", {std::to_string(level)}));
}

// Clears a page before it is filled and hands it back, so that a loader can go on to add rows to
// it.
JournalTab& AdventureMenuController::Empty(TabType tab) {
    auto& page = Tab(tab);
    if (page.List) {
        for (auto& row : page.List->Content->Object().Children()) engine::Destroy(row);
        page.List->SetVerticalPosition(1);
    }
    return page;
}

// Gives null for a tab without a list; the loaders test each row before they set it up.
Ref<SceneObject> AdventureMenuController::MakeRow(const JournalTab& tab) {
    return tab.List ? engine::Instantiate(tab.Entry, &tab.List->Content->Object()) : nullptr;
}

void AdventureMenuController::LoadFriendEntries() {
    auto& page = Empty(TabType::Friends);
    if (Tutorials::IsPlayingTutorial()) {
        Tutorials::EndCurrentTutorial();
        ResourcesHUD::ShowAll(true);
    }
    // A press on the tab doesn't run ShowNotices, so the badge has to go out here.
    CGUtil::SetActive(page.Notice, false);
    // Who has found the page needn't be led there.
    for (auto* lesson : {GameConst::TUTORIAL_FriendsFTUE_1, GameConst::TUTORIAL_FriendsFTUE_2})
        PlayerState::TutorialCompleted(lesson, true, false);
    if (auto config = FriendsTabConfig::instance())
        for (auto& each : config->Friends)
            if (auto row = AddRow<AdventureFriendEntry>(page)) row->Init(each);
}

void AdventureMenuController::LoadDailyEntries() {
    auto& page = Empty(TabType::Dailies);
    // Stored before UpdateListCheck, which can reach OnTick. OnTick compares _goals with the
    // active goals and would call FillPage again from within this load if they still differed.
    _goals = ServiceManager::DailyQuestManager().GetActiveQuests();
    for (auto& tracker : _goals)
        if (tracker && !tracker->IsCollected())
            if (auto row = AddRow<QuestDailyController>(page)) row->Init(tracker, this);
    GlobalEvent->QuestsAllShown.Invoke();
    UpdateListCheck();
}

void AdventureMenuController::LoadFeatEntries() {
    auto& page = Empty(TabType::Feats);
    for (auto& chain : ServiceManager::Achievement().GetFeats())
        if (auto row = chain ? AddRow<QuestFeatController>(page) : nullptr) row->Init(chain, this, false);
    GlobalEvent->QuestsAllShown.Invoke();
}

// Brings the badges up to date and, if the goals are open and no row is left, shows the panel in
// their place. A day whose goals are all collected ends up here too.
void AdventureMenuController::UpdateListCheck() {
    ShowNotices();
    auto& list = Tab(TabType::Dailies).List;
    if (_currentTab != TabType::Dailies || !list || list->Content->Object().ChildCount() > 0) return;
    CGUtil::SetActive(NoDailiesPanel, true);
    // Fills in the time left at once, so that the panel doesn't show an old text until the next
    // tick.
    OnTick();
}
void AdventureMenuController::NoteReward() { _rewarded = engine::Time->GameTime(); }
// True for 1.2 units of game time after NoteReward: a reward noted at 10 still counts at 11, but
// no longer at 11.5.
bool AdventureMenuController::HasJustRewarded() const {
    constexpr double moment = 1.2;
    return engine::Time->GameTime() - _rewarded < moment;
}
void AdventureMenuController::OnTick() {
    auto& goals = ServiceManager::DailyQuestManager();
    CGUtil::SetText(NoDailiesResetLabel, goals.GetTimeLeft());
    // Another day has begun.
    if (_currentTab == TabType::Dailies && _goals != goals.GetActiveQuests()) FillPage();
}

// ---------------------------------------------------------------------- The left page

void AdventureMenuController::AnimateBar(float from, float to) {
    // The bar waits 0.5 and fills for 0.75, so the callback comes after 1.25. It lets the player
    // close the journal again; with a target of 0.8 that is all, with 1 the chapter is done and
    // the journal closes by itself.
    constexpr float delay = 0.5f, filling = 0.75f;
    SoundManager::PlaySFX("task_complete_meter_fill");
    if (ChapterProgress) {
        ChapterProgress->SetFill(from);
        ChapterProgress->AnimateFill(to, delay);
    }
    After(delay + filling, [this, to] {
        // Raised before ClosePressed below, which turns back while IsAnimating holds.
        _closeEnabled = true;
        if (to < 1) return;
        // Pushed before the journal closes, so that the event is waiting when the world takes
        // over.
        if (auto world = GameManager->CurrentWorld) world->Story.PushIdleEvent(NodeEventType::EVENT_RESUME);
        ClosePressed();
    });
}

void AdventureMenuController::PrizePressed() {
    constexpr float shown = 3;
    auto* chapter = StoryUtil::GetChapterNode();
    // A press while the bubble is up is ignored and doesn't prolong it.
    if (!chapter || !chapter->Rewards || !PrizeBubble || PrizeBubble->Active()) return;
    auto items = RedeemableItem::Create(*chapter->Rewards);
    for (std::size_t i = 0; i < Prizes.size(); i++) {
        // Places beyond the rewards are hidden: two rewards in three places leave the third dark.
        // Rewards beyond the places aren't shown.
        bool isThere = i < items.size();
        CGUtil::SetActive(Prizes[i], isThere);
        if (!isThere || !Prizes[i]) continue;
        if (Prizes[i]->Icon) Prizes[i]->Icon->SetPicture(items[i]->GetRewardSprite());
        CGUtil::SetText(Prizes[i]->Label, items[i]->AmountToString());
    }
    PrizeBubble->SetActive(true);
    After(shown, [this] { CGUtil::SetActive(PrizeBubble, false); });
}

// ---------------------------------------------------------------------- It closes

void AdventureMenuController::GiveWorldBack() {
    // Uses nothing of the journal itself, so AdventureTaskController::SpendLeaf can call it after
    // it has closed the menu.
    GameManager->SetHUDState(HUDState::ALL);
    ResourcesHUD::ShowAll(true);
    GameManager->SetState(GameState::WORLD);
}

void AdventureMenuController::ClosePressed() {
    if (IsAnimating()) return;
    // Lowered before the menu starts to close, so that a second press meanwhile doesn't run all
    // this again.
    _closeEnabled = false;
    SoundManager::PlaySFX(SFXNames::POPUP_CLOSE);
    GiveWorldBack();
    Object().Find<MenuBase>()->Close();
}

void AdventureMenuController::EOCPlayPressed() {
    // Tested here as well, although ClosePressed does it: that one returns without a word, and the
    // level would then start over an open journal.
    if (IsAnimating()) return;
    ClosePressed();
    if (auto hud = WorldButtons::instance()) hud->PlayButtonPressed();
}
