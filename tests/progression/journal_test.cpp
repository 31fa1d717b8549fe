/*
 * Plays the game's journal as a player would: buttons are pressed by name, engine time is run on,
 * and then balances, labels and open menus are compared. Begin launches the game, sets the
 * progress a test needs and enters the world; Open then opens the journal from the status banner,
 * and PressInJournal works inside it. Progress lives in the game's own singletons, so tests change
 * it directly and often switch tabs afterwards, which makes a page show the new state. TwoSteps
 * takes the place of the achievement service where a test needs feats whose state it can steer.
 * Helpers that read the page go through Journal(), so they need it to be open.
 */
#include "app/config/friends_tab_config.h"
#include "app/config/local_config.h"
#include "app/config/world/story_graph.h"
#include "app/player/player_flags.h"
#include "app/player/player_names.h"
#include "app/player/player_state.h"
#include "app/player/player_tutorials.h"
#include "app/player/story_progress.h"
#include "app/store/player_currency.h"
#include "app/store/player_rewards.h"
#include "app/store/redeemable_item.h"
#include "core/constants/state_keys.h"
#include "core/events/global_event.h"
#include "engine/input/input.h"
#include "engine/render/text/label.h"
#include "engine/ui/image.h"
#include "gs/data/data.h"
#include "hud/status_menu.h"
#include "progression/feat_chain.h"
#include "progression/journal/item_rows.h"
#include "progression/quest_tracker.h"
#include "services/achievement_service.h"
#include "services/daily_quest_manager.h"
#include "services/service_manager.h"
#include "services/social/social_events_manager.h"
#include "story/steps/chapter_steps.h"
#include "tests/support/easy_quests.h"
#include "tests/support/fifty_visits.h"
#include "tests/support/screens_test.h"
#include "tests/support/told_chapters.h"
#include "ui/camera/world_camera_bounds.h"
#include "ui/resources_hud.h"
#include "ui/steps/common_steps.h"
#include "ui/steps/reward_steps.h"
#include "ui/tutorials.h"
#include "world/story_util.h"

namespace {

// Below a goal that has just begun stands one of two steps, of which the first one is reached.
class TwoSteps : public IAchievementService {
public:
    // The ids are those that Step makes from its order. Goal 0 is in progress, step 1 is completed
    // and step 2 is locked; once the reward is taken, step 1 is granted and step 2 is in progress.
    // IsOver comes first and overrides all of this.
    AchievementState GetAchievementState(const std::string& id) const override {
        if (IsOver) return AchievementState::RewardsGranted;
        if (id == "0") return AchievementState::InProgress;
        if (id == "1") return _isTaken ? AchievementState::RewardsGranted : AchievementState::Completed;
        return _isTaken ? AchievementState::InProgress : AchievementState::Locked;
    }
    // With CanPay off a claim changes nothing, so the step stays completed and can be claimed
    // later. Otherwise the flag is set before the chain checks its progress, so that a state asked
    // for from there is already the new one. GetFeats has to have run before, because it makes the
    // chain.
    void CollectAchievement(const std::string&) override {
        if (!CanPay) return;
        _isTaken = true;
        _chain->CheckProgress();
    }
    // Each call builds new chains and remembers the second one, so a claim updates the chain that
    // was handed out last. The goal that has just begun comes first here, although the page is
    // expected to put the reached one above it.
    std::vector<std::shared_ptr<FeatChain>> GetFeats() const override {
        _chain = std::make_shared<FeatChain>(std::vector{Step(1, 5), Step(2, 10)});
        return {std::make_shared<FeatChain>(std::vector{Step(0, 3)}), _chain};
    }
    // The flag turned into a number: 1 until the reward is taken, then 0.
    int GetNumUnclaimedFeats() const override { return !_isTaken; }
    // Tests switch these while the journal is open. CanPay false makes a claim fail, and IsOver
    // true reports every step as granted.
    bool CanPay = true, IsOver = false;

private:
    // The order serves as the id too, which is what GetAchievementState compares. The wins are the
    // number behind the slash on the page, so Step(0, 3) reads "0/3". The values fill FeatTier by
    // position and must keep the order of its fields.
    static std::shared_ptr<FeatTier> Step(int order, int wins) {
        return std::make_shared<FeatTier>(FeatTier{std::to_string(order),
                                                   order,
                                                   FeatType::AnimalWins,
                                                   "Trophy",
                                                   "feat_wins",
                                                   "wins",
                                                   "",
                                                   wins,
                                                   {RedeemableItem::Create("Coins", 30)}});
    }
    // Mutable because GetFeats is const and still has to remember the chain for
    // CollectAchievement.
    mutable std::shared_ptr<FeatChain> _chain;
    bool _isTaken = false;
};

// A panel of a tutorial.
class Panel : public Component {
public:
    // Makes OnNext known by its name, as the panel is built from a template and not by code that
    // knows its type.
    void Describe(Fields& fields) override { fields("OnNext", &Panel::OnNext); }
    void OnNext() { Steps++; }
    int Steps = 0;
};
// The template in ATutorialWaitsForThePlayersName uses this name, so the two have to change
// together.
const Register<Panel> panelClass("JournalTestPanel");

// A player who has won the first levels, with some leaves.
class JournalTest : public ScreensTest {
protected:
    // Looks the names up in the graphs of the first four chapters and marks the nodes by their
    // GUID. A name that is in none of them is passed over silently, so a misspelt one shows only
    // in a later check.
    static void Complete(const std::vector<std::string>& nodes) {
        for (auto* path : {"Story/Chapter1", "Story/Chapter2", "Story/Chapter3", "Story/Chapter4"}) {
            auto graph = engine::Resources->Load<StoryGraph>(path);
            for (auto* node : graph->GetAllNodes())
                if (std::ranges::count(nodes, node->NodeName)) BaseNode::SetNodeState(node->GUID, NodeState::COMPLETE);
        }
    }
    // The nodes of a chapter of which only the last task is still to do. Its stories are told.
    static std::vector<std::string> AllButTheLastTask(int chapter) {
        // Automatic tasks are taken out before the last task is chosen, so tasks.back() is the
        // last one that a player has to begin. The loop then leaves out that task and the
        // automatic ones, which stay undone. A chapter needs at least one task that isn't
        // automatic, or back() has nothing to refer to.
        auto graph = engine::Resources->Load<StoryGraph>("Story/Chapter" + std::to_string(chapter));
        auto tasks = graph->GetAllTasks();
        std::erase_if(tasks, [](auto* task) { return dynamic_cast<AutoTaskNode*>(task); });
        std::vector<std::string> nodes;
        for (auto* node : graph->GetAllNodes<FlowNode>())
            if (node != tasks.back() && !dynamic_cast<AutoTaskNode*>(node)) nodes.push_back(node->NodeName);
        return nodes;
    }
    // The progress is set at the main menu, before Play is pressed, so the world is entered with
    // it. The five nodes added below are done in every test that calls this; doneNodes come on top
    // of them. A failed ASSERT in here leaves only this method, and the test itself goes on.
    void Begin(int leaves, std::vector<std::string> doneNodes = {}) {
        Launch();
        ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_MainMenu); }));
        PlayerState::SetMaxLevelCompleted(6);
        // The page of friends is there from the first chapter on.
        FriendsTabConfig::instance()->ShowAfterChapterNum = 0;
        doneNodes.insert(doneNodes.end(), {"Arrival", "FirstWin", "AcrossTheStream", "TheFogLifts", "ASecondBell"});
        Complete(doneNodes);
        // With zero leaves no bonus is given at all, rather than one of amount zero.
        if (leaves) PlayerState::AddGameBonus(RedeemableItem::Create("Leaves", leaves), "Test", false);
        Press(GameConst::Menu_MainMenu, "Play");
        // Both are needed: an idle world means that the arrival is over, and the status menu holds
        // the leaves counter and the button that Open presses.
        ASSERT_TRUE(
            engine::RunUntil([] { return ServiceManager::WorldTouch().IsWorldIdle() && StatusMenu::instance(); }, 60));
        engine::RunSeconds(1);
    }
    // Looked up anew at each call, so it follows a journal that was closed and opened again. It is
    // empty while none is open, which is what IsJournalOpen tests; the helpers that read the page
    // don't check for that.
    static Ref<SceneObject> Journal() { return MenuManager->GetMenu(GameConst::Menu_AdventureMenu); }
    static bool IsJournalOpen() { return bool(Journal()); }
    // Waits up to five seconds for the journal and gives it half a second more before a test
    // presses something in it. Tests that need an earlier look press the banner's button
    // themselves.
    static void Open() {
        Press(GameConst::Menu_StatusBanner, "Journal");
        ASSERT_TRUE(engine::RunUntil(&IsJournalOpen, 5));
        engine::RunSeconds(0.5f);
    }
    static void PressInJournal(std::string_view button) { Press(GameConst::Menu_AdventureMenu, button); }
    // Reads the counter on the screen, which may differ from PlayerState::GetLeavesBalance while a
    // payment is under way. Tests compare the two on purpose.
    static std::string ShownLeaves() { return StatusMenu::instance()->ResourcesHUD->LeavesText->Text(); }
    // How far the goals on a page are, from the top down.
    static std::string Rows(const std::string& page) {
        // Rows that are switched off are left out, and each text is followed by a space. Two goals
        // thus give "5/5 0/3 ", with the space at the end, and expected strings have to carry it.
        std::string rows;
        // The page is named without its ending: "Feat" leads to
        // Screen/Panel/FeatPage/View/Content.
        for (auto& row : Journal()->Child("Screen/Panel/" + page + "Page/View/Content")->Children())
            if (row->Active()) rows += row->Child("Progress/Text")->Find<engine::Label>()->Text() + " ";
        return rows;
    }
    static std::string ShownChapter() {
        return Journal()->Child("Screen/Panel/Chapter")->Find<engine::Label>()->Text();
    }
};

// Counter and balance part ways here. The counter falls from 5 to 4 as soon as Begin is pressed,
// while the balance stays 5 until the story has led back to the journal. Only then are both 4, so
// a game that ends during the story has not yet lost the leaf.
TEST_F(JournalTest, ATaskIsPaidOnceItsStoryHasBeenTold) {
    Begin(5, {"SaveThornvale", "BridgeMended"});
    Open();
    PressInJournal("Begin");
    EXPECT_EQ(ShownLeaves(), "4");
    engine::RunSeconds(0.5f);
    // Other buttons and a second Begin are pressed while the first one is still being carried out.
    // They must neither close the journal at once nor take a second leaf.
    PressInJournal("Feats");
    PressInJournal("Close");
    PressInJournal("Begin");
    engine::RunSeconds(0.2f);
    EXPECT_TRUE(IsJournalOpen());
    ASSERT_TRUE(engine::RunUntil([] { return !IsJournalOpen(); }, 0.9f));
    EXPECT_EQ(PlayerState::GetLeavesBalance(), 5);
    ASSERT_TRUE(ReadUntil(&IsJournalOpen, 30)) << "its story ends in the journal";
    engine::RunFrames(2);
    EXPECT_EQ(PlayerState::GetLeavesBalance(), 4);
    EXPECT_EQ(ShownLeaves(), "4");
    // What is mended is so in the photograph.
    auto colours = Journal()->Child("Screen/Panel/Photo/Colours")->Find<engine::Image>();
    // The photograph is filled by a third when the journal comes back and by two thirds 2.5
    // seconds later, so the new part comes in before the player's eyes.
    EXPECT_NEAR(colours->FillAmount, 1.f / 3, 0.01f);
    engine::RunSeconds(2.5f);
    EXPECT_NEAR(colours->FillAmount, 2.f / 3, 0.01f);
}

// Its state comes while the leaves still fly here.
TEST_F(JournalTest, ATaskThatAnotherDeviceHasDoneIsntPaidAgain) {
    // Begin has been pressed and the leaves are on their way when the task turns out to be done.
    // The journal must still close, but lead back to the plain world and not into a story that has
    // already been told.
    Begin(5, {"SaveThornvale", "BridgeMended"});
    Open();
    PressInJournal("Begin");
    engine::RunSeconds(0.5f);
    // The task is fetched before it is completed, since the current task may be another one
    // afterwards. Completing a story makes GetNextStory move on, and the loop ends when it returns
    // null.
    auto* task = StoryUtil::GetCurrentTask();
    while (auto* story = task->GetNextStory()) story->SetComplete();
    task->SetComplete();
    engine::RunSeconds(2);
    EXPECT_TRUE(task->IsComplete());
    EXPECT_FALSE(IsJournalOpen());
    EXPECT_EQ(GameManager->State(), GameState::WORLD);
}

TEST_F(JournalTest, AnAutomaticTaskTellsItsStoryByItself) {
    // Turns the player's task into an automatic one by putting "Auto" before its type: "TaskNode":
    // "MendWell" becomes "AutoTaskNode": "MendWell". The graph must contain exactly this text, or
    // insert throws for a position that wasn't found. It is shipped before Begin, which launches
    // the game.
    auto graph = *engine::Files->Read(SourceDir("/content/Story/Chapter1.graph"));
    Ship("Story/Chapter1.graph", graph.insert(graph.find(R"(TaskNode": "MendWell")"), "Auto"));
    for (auto* story : {"BridgeMended", "TheAlbum"})
        Ship("Story/" + std::string(story) + ".txt", "delay 1\nshow_hud true\nopen_tasks");
    Begin(5, {"WellMended"});
    Open();
    PressInJournal("Begin");
    // The journal goes away and comes back twice, though Begin is pressed once. After the first
    // story the automatic task is still undone; after the journal is closed, its own story runs
    // and the second round finds it complete. One leaf of five is spent, which leaves 4.
    for (bool isTold : {false, true}) {
        ASSERT_TRUE(engine::RunUntil([] { return !IsJournalOpen(); }, 5));
        ASSERT_TRUE(engine::RunUntil(&IsJournalOpen, 10)) << isTold;
        engine::RunSeconds(3);
        EXPECT_EQ(StoryUtil::IsTaskComplete("ch1_liamheal"), isTold);
        PressInJournal("Close");
    }
    EXPECT_EQ(PlayerState::GetLeavesBalance(), 4) << "only the first task is paid";
}

// Tutorials are allowed only after Begin, when the world has been reached. The banner's button is
// pressed directly instead of through Open, so that the page is looked at after 0.2 seconds.
TEST_F(JournalTest, NobodyExplainsATaskThatHasBegun) {
    Begin(5);
    LocalConfig::instance()->SkipFTUE = false;
    Press(GameConst::Menu_StatusBanner, "Journal");
    ASSERT_TRUE(engine::RunUntil(&IsJournalOpen, 5));
    engine::RunSeconds(0.2f);
    EXPECT_FALSE(Journal()->Child("Screen/Panel/NextLevel")->Active()) << "the first task comes first";
    PressInJournal("Begin");
    // A whole second has to pass without the tutorial, since it could also come late.
    EXPECT_FALSE(engine::RunUntil([] { return IsOpen(GameConst::TUTORIAL_JournalFTUE_2); }, 1));
}

// The game is closed at the panel that points to the album.
TEST_F(JournalTest, WhoHasWashedTheLionGoesOnWithTheAlbum) {
    Begin(5, {"SaveThornvale", "BridgeMended"});
    Open();
    PressInJournal("Begin");
    auto isAtTheAlbum = [] { return IsOpen(GameConst::TUTORIAL_RosterButton_1); };
    // This condition plays as well as asks. Until the panel is there, each call continues an open
    // dialog and calls LeavesAnimals, so the story moves on for up to 60 seconds.
    ASSERT_TRUE(engine::RunUntil(
        [&] {
            if (isAtTheAlbum()) return true;
            if (auto box = ZkDialogBox::Find()) box->ContinuePressed();
            LeavesAnimals();
            return false;
        },
        60));
    engine::RunSeconds(1);
    // The second start goes through the main menu by hand. Begin would set levels, leaves and
    // nodes again and so hide what the game has kept of the first start.
    BeginAnew();
    Launch();
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_MainMenu); }));
    Press(GameConst::Menu_MainMenu, "Play");
    // A dialog ends the wait as well, so that a story told twice is reported by the next check at
    // once and not by a timeout.
    ASSERT_TRUE(engine::RunUntil([&] { return isAtTheAlbum() || ZkDialogBox::Find(); }, 60));
    EXPECT_FALSE(ZkDialogBox::Find()) << "the talk before the washing comes again";
    EXPECT_TRUE(ReadUntil(&IsJournalOpen, 30));
    engine::RunFrames(2);
    // Over both starts the task has cost a single leaf of the five.
    EXPECT_EQ(PlayerState::GetLeavesBalance(), 4);
}

TEST_F(JournalTest, TheButtonTellsWhenLeavesAreEnoughForATask) {
    Begin(0);
    // The HUD is hidden and shown again before the mark on the button is read, with half a second
    // for each, so the answer doesn't rest on a banner that was drawn before the change.
    auto isTold = [] {
        for (auto state : {HUDState::NONE, HUDState::ALL}) {
            GameManager->SetHUDState(state);
            engine::RunSeconds(0.5f);
        }
        return MenuManager->GetMenu(GameConst::Menu_StatusBanner)->Child("Screen/Places/Journal/News")->Active();
    };
    // Opening and closing the journal is what counts as having seen the news.
    auto look = [] {
        Open();
        PressInJournal("Close");
        engine::RunSeconds(0.5f);
    };
    EXPECT_TRUE(isTold()) << "the task is new";
    look();
    EXPECT_FALSE(isTold());
    // The mark returns when the leaves rise from 0 to 5, as the task can now be paid, and goes
    // once the player has looked. An unclaimed feat is different: TwoSteps reports one, and the
    // mark stays after a look, until the reward is taken.
    PlayerState::AddGameBonus(RedeemableItem::Create("Leaves", 5), "Test", false);
    EXPECT_TRUE(isTold());
    look();
    EXPECT_FALSE(isTold()) << "the player knows";
    ServiceManager::SetAchievement(std::make_shared<TwoSteps>());
    look();
    EXPECT_TRUE(isTold()) << "a reward still waits";
}

// Goes through the feats first and the daily goals after them, on one journal that stays open.
// Switching to another tab and back makes a page take up what has changed in the services.
TEST_F(JournalTest, GoalsAreClaimedFromTheTopDown) {
    PutEasyQuestsFirst();
    Begin(5, {"SaveThornvale", "BridgeMended", "MendWell", "TheAlbum"});
    auto feats = std::make_shared<TwoSteps>();
    ServiceManager::SetAchievement(feats);
    Open();
    Take("journal_tasks");
    PressInJournal("Dailies");
    // The event is raised directly, four times, in place of playing levels for the daily goals.
    for (int i = 0; i < 4; i++) GlobalEvent->MovesLeftInLevel.Invoke("Lion", 9);
    PressInJournal("Feats");
    engine::RunFrames(2);
    Take("journal_feats");
    // The reached step with 5 wins stands above the goal of 3 wins, although GetFeats returns them
    // the other way round.
    EXPECT_EQ(Rows("Feat"), "5/5 0/3 ");
    // The first round refuses the payment: nothing flies, and the rows stay "5/5 0/3 ". The second
    // one pays: the flying reward becomes a new child of the journal, and step 1 gives way to step
    // 2, so the rows read "0/3 0/10 ". The children are counted right after the press, while the
    // reward is still on its way.
    for (bool canPay : {false, true}) {
        feats->CanPay = canPay;
        auto before = Journal()->ChildCount();
        PressInJournal("Claim");
        EXPECT_EQ(Journal()->ChildCount() > before, canPay) << "only what was paid flies";
        engine::RunSeconds(1);
        EXPECT_EQ(Rows("Feat"), canPay ? "0/3 0/10 " : "5/5 0/3 ");
    }
    // With every step granted, the second chain shows its last step, so 10/10 stands there and not
    // 5/5.
    feats->IsOver = true;
    PressInJournal("Tasks");
    PressInJournal("Feats");
    engine::RunFrames(2);
    Take("journal_feats_done");
    EXPECT_EQ(Rows("Feat"), "3/3 10/10 ") << "what was reached stays on the page";

    PressInJournal("Dailies");
    engine::RunFrames(2);
    Take("journal_dailies");
    // Goals of another kind are reached through this event. Together with the wins above, they
    // make up the four claims that the loop below expects.
    for (int i = 0; i < 4; i++) GlobalEvent->RoarburstMeterTriggered.Invoke();
    PressInJournal("Tasks");
    PressInJournal("Dailies");
    auto done = Journal()->Child("Screen/Panel/NoDailies");
    // The sum is taken from the goals before they are claimed, so the test needs no fixed amounts.
    // Rewards other than coins don't count.
    int coins = 0;
    for (auto& goal : ServiceManager::DailyQuestManager().GetActiveQuests())
        for (auto& reward : RedeemableItem::Create(goal->Quest().Rewards))
            if (reward->Type() == "Coins") coins += reward->Amount();
    // The note that nothing is left must be hidden before each of the four claims and appear after
    // the last one.
    for (int claimed = 0; claimed < 4; claimed++) {
        EXPECT_FALSE(done->Active()) << claimed;
        engine::RunFrames(2);
        PressInJournal("Claim");
        engine::RunSeconds(0.5f);
    }
    EXPECT_TRUE(done->Active());
    EXPECT_FALSE(ServiceManager::DailyQuestManager().HasUnclaimedQuests());
    EXPECT_EQ(PlayerState::GetCoinCurrency(), coins);
    // The balance has the coins as soon as they are claimed, but the counter waits for them to
    // arrive: it still reads 0 here and shows the sum a second later.
    auto& counter = *StatusMenu::instance()->ResourcesHUD->CoinsText;
    EXPECT_EQ(counter.Text(), "0") << "the last reward still flies";
    engine::RunSeconds(1);
    EXPECT_EQ(counter.Text(), std::to_string(coins));
}

// Where they were done, their rewards wait in the mail.
TEST_F(JournalTest, GoalsThatAnotherDeviceHasReplacedLeaveTheOpenPage) {
    Begin(5);
    // The copy is made before the goals are reached, so receiving it later puts the player back to
    // a state without them.
    auto other = gs::data::Data::Clone(client->State());
    for (int i = 0; i < 4; i++) GlobalEvent->MovesLeftInLevel.Invoke("Lion", 9);
    Open();
    PressInJournal("Dailies");
    auto countClaims = [] {
        return std::ranges::count(Journal()->FindAllBelow<engine::Button>(), "Claim",
                                  [](auto& button) { return button->Object().Name(); });
    };
    EXPECT_GT(countClaims(), 0);
    // No frame runs between this and the next check, so the open page has to drop its rows while
    // the state is being received.
    client->ReceiveState(other);
    EXPECT_EQ(countClaims(), 0);

    // It has claimed a feat, too.
    auto feats = std::make_shared<TwoSteps>();
    ServiceManager::SetAchievement(feats);
    PressInJournal("Feats");
    engine::RunFrames(2);
    EXPECT_EQ(Rows("Feat"), "5/5 0/3 ");
    feats->IsOver = true;
    // The received state is a copy of the player's own and brings nothing new. That it arrives is
    // enough for the open page to ask the service again, without a change of tab.
    client->ReceiveState(gs::data::Data::Clone(client->State()));
    engine::RunFrames(2);
    EXPECT_EQ(Rows("Feat"), "3/3 10/10 ");
}

TEST_F(JournalTest, LeftOpenOvernightItHasNewGoalsOnceTheOldOnesAreClaimed) {
    Begin(5);
    for (int i = 0; i < 4; i++) GlobalEvent->MovesLeftInLevel.Invoke("Lion", 9);
    Open();
    PressInJournal("Dailies");
    // The wall time counts in milliseconds, so this is one day: 24 * 60 * 60 * 1000.
    engine::Time->SetWallTime(engine::Time->WallTime() + 86400000);
    auto& goals = ServiceManager::DailyQuestManager();
    // While a reward is still unclaimed the old goals stay and their time reads 00:00. Each claim
    // has 1.5 seconds to finish before the loop asks whether another one is left.
    for (; goals.HasUnclaimedQuests(); engine::RunSeconds(1.5f)) {
        engine::RunSeconds(1.5f);
        EXPECT_EQ(goals.GetTimeLeft(), "00:00");
        PressInJournal("Claim");
    }
    engine::RunSeconds(1);
    EXPECT_NE(goals.GetTimeLeft(), "00:00");
    auto list = Journal()->Child("Screen/Panel/DailyPage/View/Content");
    // The list has one row for each new goal, so none of the claimed rows has stayed behind.
    EXPECT_EQ(std::size_t(list->ChildCount()), goals.GetActiveQuests().size());
}

// After a claim the rows move, and a Go button may come to lie where Claim was. The first press
// comes half a second after the claim and must do nothing; the second comes about two seconds
// after it (0.5 + 1 + 0.5) and closes the journal.
TEST_F(JournalTest, AFingerOnItsWayToTheNextRewardOpensNoLevel) {
    Begin(5);
    for (int i = 0; i < 4; i++) GlobalEvent->MovesLeftInLevel.Invoke("Lion", 9);
    Open();
    PressInJournal("Dailies");
    engine::RunFrames(2);
    PressInJournal("Claim");
    for (bool isLater : {false, true}) {
        engine::RunSeconds(0.5f);
        PressInJournal("Go");
        engine::RunSeconds(1);
        EXPECT_EQ(IsJournalOpen(), !isLater);
    }
}

TEST_F(JournalTest, FriendsHaveAPageOnceTheyAreKnown) {
    Begin(0);
    Open();
    PressInJournal("Friends");
    engine::RunFrames(2);
    Take("journal_friends");
    // The rows stand in the order of the Friends in the configuration, which the index further
    // down relies on. The first friend can be visited and loses the mark by it; the second one
    // can't be yet.
    auto rows = Journal()->Child("Screen/Panel/FriendPage/View/Content")->Children();
    ASSERT_EQ(rows.size(), FriendsTabConfig::instance()->Friends.size());
    EXPECT_TRUE(PlayerState::IsTutorialCompleted("FriendsFTUE-1")) << "nobody has to be led to it any more";
    EXPECT_FALSE(Journal()->Child("Screen/Panel/Parakeet")->Active()) << "it is in the list";
    rows[1]->Send("Pressed");
    EXPECT_FALSE(IsOpen(GameConst::Menu_AdventureFriendInfoMenu)) << "the lion is still ill";
    EXPECT_TRUE(rows[0]->Child("News")->Active());
    rows[0]->Send("Pressed");
    EXPECT_TRUE(IsOpen(GameConst::Menu_AdventureFriendInfoMenu));
    EXPECT_FALSE(rows[0]->Child("News")->Active());
    engine::RunSeconds(0.5f);
    Take("journal_friend");
    Press(GameConst::Menu_AdventureFriendInfoMenu, "Close");
    PlayerState::SetBabyName("Pip");
    // A reference, so that clearing TaskUnlock changes the configuration itself. It makes the baby
    // known without playing up to its task, and the change of tabs then shows it.
    auto& friends = FriendsTabConfig::instance()->Friends;
    auto baby = std::ranges::find_if(friends, [](auto& each) { return each.Name == "BabyDino"; });
    ASSERT_NE(baby, friends.end());
    baby->TaskUnlock.clear();
    PressInJournal("Tasks");
    PressInJournal("Friends");
    // The rows are fetched again, as those from above were taken before the page was shown anew.
    // The place in the configuration gives the row, which has to show the player's own name for
    // the baby.
    auto row =
        Journal()->Child("Screen/Panel/FriendPage/View/Content")->Children()[std::size_t(baby - friends.begin())];
    EXPECT_EQ(row->Child("Text/Name")->Find<engine::Label>()->Text(), "Pip");
}

TEST_F(JournalTest, EveryPageLeadsToTheNextLevel) {
    Begin(5);
    Open();
    // NextLevel belongs to the panel and not to a page, so it can be pressed from the friends as
    // well as from the tasks.
    PressInJournal("Friends");
    PressInJournal("NextLevel");
    engine::RunSeconds(1);
    EXPECT_FALSE(IsJournalOpen());
    EXPECT_TRUE(IsOpen(GameConst::Menu_PregameMenu));
}

TEST_F(JournalTest, ChaptersAreAnnounced) {
    Begin(0);
    GameManager->PushState(std::make_shared<ActionChapterBannerMenu>(StoryUtil::GetChapterNode()));
    // The first tap comes after 1.2 seconds and is ignored, the second after 2.2 seconds and
    // closes the banner.
    engine::RunSeconds(1.2f);
    MenuManager->GetMenu(GameConst::Menu_ChapterBannerMenu)->Send("Tapped");
    Take("chapter_banner");
    EXPECT_TRUE(IsOpen(GameConst::Menu_ChapterBannerMenu)) << "nobody can have read it yet";
    engine::RunSeconds(1);
    MenuManager->GetMenu(GameConst::Menu_ChapterBannerMenu)->Send("Tapped");
    EXPECT_FALSE(IsOpen(GameConst::Menu_ChapterBannerMenu));
    engine::RunSeconds(3);
    GameManager->PushState(std::make_shared<ActionChapterProgressBar>(1));
    // The progress bar needs no tap: it is gone within 4.9 seconds and must leave the whole HUD
    // visible.
    engine::RunSeconds(1.9f);
    Take("chapter_progress");
    engine::RunSeconds(3);
    EXPECT_FALSE(IsOpen(GameConst::Menu_ChapterProgressBar));
    EXPECT_EQ(GameManager->HUDState(), HUDState::ALL);
    // Closing the page brings all buttons back, which a story has just taken away.
    auto leaves = StatusMenu::instance()->ResourcesHUD->LeavesPanel->Object().Find<engine::Button>();
    // The same button is pressed with the HUD hidden and shown, so that the HUD's state alone
    // decides whether the page opens.
    GameManager->SetHUDState(HUDState::NONE);
    leaves->Press();
    engine::RunSeconds(1);
    EXPECT_FALSE(IsOpen(GameConst::Menu_GameLoopPopup));
    GameManager->SetHUDState(HUDState::ALL);
    leaves->Press();
    engine::RunSeconds(1);
    Take("game_loop");
    Press(GameConst::Menu_GameLoopPopup, "Close");
    EXPECT_FALSE(IsOpen(GameConst::Menu_GameLoopPopup));

    // Counts the limits of the camera in the scene. The banner of chapter 3 has to add to them as
    // soon as it is pushed, as no frame runs before the check.
    auto bounds = [] { return engine::FindComponents<WorldCameraBounds>().size(); };
    auto before = bounds();
    GameManager->PushState(std::make_shared<ActionChapterBannerMenu>(StoryUtil::GetChapterNode(3)));
    EXPECT_GT(bounds(), before) << "the camera may go on to the new land";
}

TEST_F(JournalTest, RowsOfThingsAndGifts) {
    // The rows are made straight from their templates, so the game is launched but no world is
    // entered.
    Launch();
    auto booster = engine::Instantiate(engine::Resources->Load<Template>("Menus/InventoryRow"));
    auto row = booster->Find<AdventureInventoryController>();
    using enum BoosterType;
    // One row is filled again for each booster, so a picture must be found for every type. The
    // amount is read once, after the last of them.
    for (auto type : {ROCKET, CROSS, RAINBOW, ROARBURST_METER, SWAP_PIECE, BOMB}) {
        row->InitBoosterItem(type, 3);
        EXPECT_TRUE(row->ItemIcon->GetPicture()) << engine::NameOf(type);
    }
    EXPECT_EQ(booster->Child("Amount")->Find<engine::Label>()->Text(), "×3");
    auto gift = engine::Instantiate(engine::Resources->Load<Template>("Menus/InboxRow"));
    // The same row is a gift first and a plea for help afterwards. Both buttons are checked each
    // time, since the second filling has to undo the first.
    for (bool isGift : {true, false}) {
        gift->Find<AdventureInboxController>()->InitInboxItem("Ada", isGift);
        EXPECT_EQ(gift->Child("Text")->Find<engine::Label>()->Text(),
                  isGift ? "Ada has a present for you!" : "Ada needs your help!");
        EXPECT_EQ(gift->Child("Claim")->Active(), isGift);
        EXPECT_EQ(gift->Child("Send")->Active(), !isGift);
    }
}

TEST_F(JournalTest, ATutorialWaitsForThePlayersName) {
    Begin(0);
    // The name step is a child of the test's panel, and ".." points it to that parent. Its OnNext
    // then counts how often the step lets the tutorial go on.
    auto panel =
        Template::Read(R"({"JournalTestPanel": {}, "children": [{"FTUESpecialNameEnter": {"ThisFTUE": ".."}}]})", "it");
    auto ask = [&] {
        auto asking = engine::Instantiate(panel)->Find<Panel>();
        engine::RunSeconds(0.5f);
        return asking;
    };
    // Begin has set 6 completed levels, one below this limit, so the first panel goes on at once.
    // With 7 the next one waits at 0 steps until a name is entered.
    GameConfig::instance().LevelToJoinClans = 7;
    EXPECT_EQ(ask()->Steps, 1) << "beginners aren't asked";
    PlayerState::SetMaxLevelCompleted(7);
    auto asking = ask();
    EXPECT_EQ(asking->Steps, 0);
    Take("name_entry");
    // A finger on the field, a name, and a finger on the button.
    engine::Input->Play("click 80 50\ntype Ada\nclick 80 37");
    ASSERT_TRUE(engine::RunUntil([] { return PlayerState::IsPlayersNameSet(); }, 3));
    EXPECT_EQ(PlayerState::GetPlayerName(), "Ada");
    EXPECT_EQ(asking->Steps, 1);
    EXPECT_FALSE(IsOpen(GameConst::Menu_NameEnterMenu));
    engine::RunSeconds(1);
    // With false the end of the content isn't announced; with true the popup opens.
    GameManager->PushState(std::make_shared<ActionEndOfContentMenu>(false));
    engine::RunSeconds(0.5f);
    EXPECT_FALSE(IsOpen(GameConst::Menu_EndOfContentPopup));
    GameManager->PushState(std::make_shared<ActionEndOfContentMenu>(true));
    engine::RunSeconds(0.5f);
    Take("end_of_content");
    Press(GameConst::Menu_EndOfContentPopup, "Okay");
}

// Taps on what the chapter has brought until the player is in a chapter.
static void TakeRewardsUntil(int chapter) {
    // Waiting for the menu first keeps the condition below from holding before the rewards have
    // come at all.
    ASSERT_TRUE(engine::RunUntil([] { return bool(MenuManager->GetMenu(GameConst::Menu_RewardsMenu)); }, 8));
    // Each time it is asked, the condition taps on the menu if there is one. It ends when the
    // world is idle and the chapter is the expected one, so the pages need not be counted here.
    ASSERT_TRUE(engine::RunUntil(
        [=] {
            if (auto menu = MenuManager->GetMenu(GameConst::Menu_RewardsMenu)) menu->Send("Tap");
            return ServiceManager::WorldTouch().IsWorldIdle() && StoryUtil::GetPlayerChapter() == chapter;
        },
        40));
    engine::RunSeconds(3);
}

TEST_F(JournalTest, AChapterEndsOnceAndPays) {
    // Set before the launch in Begin. Chapter 4 is then the last one, although the player's
    // chapter goes on to 5 after it.
    GameConfig::instance().MaxReleaseChapter = 4;
    // Coins come first.
    auto pay = [](int chapters) {
        // Adds up the first reward of each chapter, so pay(2) is the coins of chapters 1 and 2. It
        // gives the balance a player has if no chapter has been paid twice.
        int coins = 0;
        for (int chapter = 1; chapter <= chapters; chapter++)
            coins += StoryUtil::GetChapterNode(chapter)->Rewards->front().Count;
        return coins;
    };
    Begin(5, AllButTheLastTask(1));
    // The last task is set active directly and not begun in the journal. The page still opens with
    // chapter 1 and then closes by itself for the rewards.
    StoryUtil::GetCurrentTask()->SetActive();
    Open();
    EXPECT_EQ(ShownChapter(), "Chapter 1");
    ASSERT_TRUE(engine::RunUntil([] { return !IsJournalOpen(); }, 5)) << "at 100 % it closes by itself";
    TakeRewardsUntil(2);
    EXPECT_EQ(PlayerState::GetCoinCurrency(), pay(1));
    Open();
    EXPECT_EQ(ShownChapter(), "Chapter 2");
    // This chapter is told while the journal is open. Once the tabs have been changed, the page
    // shows chapter 3 and the balance has grown by the coins of chapter 2.
    TellChapter(2);
    PressInJournal("Feats");
    PressInJournal("Tasks");
    EXPECT_EQ(ShownChapter(), "Chapter 3");
    EXPECT_EQ(PlayerState::GetCoinCurrency(), pay(2));

    // Its last task is done by itself.
    Complete(AllButTheLastTask(3));
    // The journal is still open from before, so the change of tabs takes the place of opening it.
    StoryUtil::GetCurrentTask()->SetActive();
    PressInJournal("Feats");
    PressInJournal("Tasks");
    ASSERT_TRUE(engine::RunUntil([] { return !IsJournalOpen(); }, 5));
    TakeRewardsUntil(4);
    EXPECT_EQ(PlayerState::GetCoinCurrency(), pay(3));
    Open();
    EXPECT_EQ(ShownChapter(), "Chapter 4");

    // After the last chapter that one is still on the page.
    Complete(AllButTheLastTask(4));
    StoryUtil::GetCurrentTask()->SetActive();
    PressInJournal("Feats");
    PressInJournal("Tasks");
    ASSERT_TRUE(engine::RunUntil([] { return !IsJournalOpen(); }, 5));
    // Chapter 5 lies behind the last released one. The page therefore keeps the title of chapter 4
    // and shows the note that no tasks are left.
    TakeRewardsUntil(5);
    EXPECT_EQ(PlayerState::GetCoinCurrency(), pay(4));
    Open();
    EXPECT_EQ(ShownChapter(), "Chapter 4");
    EXPECT_TRUE(Journal()->Child("Screen/Panel/NoTasks")->Active());
    EXPECT_FALSE(Journal()->Child("Screen/Panel/NextLevel")->Active()) << "the page has its own button";
    Take("journal_end");

    // Its button is grey only while there is nothing to play.
    auto isGrey = [] {
        // The page is shown anew before the button is read. An image without a tint has a red part
        // of 1, so a smaller one means that the button is darkened.
        PressInJournal("Feats");
        PressInJournal("Tasks");
        return Journal()->Child("Screen/Panel/NoTasks/Play")->Find<engine::Image>()->Tint().r < 1;
    };
    EXPECT_FALSE(isGrey());
    // With the last playable level done the button turns grey, and the scheduled events make it
    // usable again.
    PlayerState::SetMaxLevelCompleted(GameConfig::MaxPlayableLevel());
    EXPECT_TRUE(isGrey());
    Take("journal_without_levels");
    ServiceManager::SocialEventsManager().InitScheduledEvents();
    EXPECT_FALSE(isGrey()) << "the hunt for keys has levels of its own";

    // A server has released more than ships here.
    GameConfig::instance().MaxReleaseChapter = 9;
    // The limit allows chapter 8, but the story can't follow: after SetGraph the page shows
    // chapter 7. SetGraph comes after the chapter is set, as it has to choose by it.
    StoryUtil::SetPlayerChapter(8);
    GameManager->CurrentWorld->Story.SetGraph();
    PressInJournal("Feats");
    PressInJournal("Tasks");
    EXPECT_EQ(ShownChapter(), "Chapter 7");

    // The player has been further, in a newer version that was taken back.
    GameConfig::instance().MaxReleaseChapter = 7;
    // The player's chapter 9 now lies beyond the released 7, and the page must say that the list
    // is done.
    StoryUtil::SetPlayerChapter(9);
    PressInJournal("Feats");
    PressInJournal("Tasks");
    auto title = Journal()->Child("Screen/Panel/NoTasks/Title")->Find<engine::Label>();
    EXPECT_EQ(title->Text(), "The list is done!");
}

// Earn closes the journal and ends the tutorial that points to it in both rounds. With the play
// button locked the player stays in the world; without the lock the menu before a level opens.
TEST_F(JournalTest, WhoLacksLeavesIsLedToALevel) {
    Begin(0);
    for (bool isLocked : {true, false}) {
        Open();
        PlayerState::SetValue(GameConst::PLAY_BUTTON_LOCKED, isLocked);
        // What points at the button goes with it.
        Tutorials::instance()->PlayTutorial(GameConst::TUTORIAL_InteractIntro_2, false, false);
        // Makes sure that a tutorial is running, or the check after Earn would pass without having
        // shown anything.
        EXPECT_TRUE(Tutorials::IsPlayingTutorial());
        PressInJournal("Earn");
        engine::RunSeconds(1);
        EXPECT_FALSE(Tutorials::IsPlayingTutorial());
        EXPECT_FALSE(IsJournalOpen());
        EXPECT_EQ(GameManager->State(), isLocked ? GameState::WORLD : GameState::PREGAME_SELECT);
        EXPECT_EQ(IsOpen(GameConst::Menu_PregameMenu), !isLocked);
        PlayerState::SetValue(GameConst::PLAY_BUTTON_LOCKED, false);
        StatusMenu::instance()->Animate();
        engine::RunSeconds(0.5f);
    }
}

TEST_F(JournalTest, NothingStaysOfFiftyClosedJournals) {
    Begin(5);
    engine::Screen->SetShown(false);
    // Each round visits the four tabs, with two frames for each page, and presses Prize before
    // closing. It has to end in the world with the journal closed, because the next round begins
    // with Open.
    RepeatFiftyTimes([] {
        Open();
        for (auto* tab : {"Friends", "Dailies", "Feats", "Tasks"}) {
            PressInJournal(tab);
            engine::RunFrames(2);
        }
        PressInJournal("Prize");
        PressInJournal("Close");
        engine::RunSeconds(0.5f);
    });
}
}
