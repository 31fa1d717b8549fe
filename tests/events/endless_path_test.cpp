/*
 * Plays the endless race through the real screens, from the list of rivals to the board and back.
 * The fixture's helpers build on each other: Offer puts one running event into the configuration
 * and fetches it into path, Meet fills its leaderboard, and Begin starts a board and keeps its
 * model in level, which Step then moves along. The tests steer the rest with tickets, the wall
 * clock and the configuration, and read the result from open menus, from the tokens on the track
 * and from the event's best score.
 */
#include "app/config/config_sections.h"
#include "app/config/events/collection_config.h"
#include "app/config/game_config.h"
#include "app/game/game_manager.h"
#include "app/game/level_flow.h"
#include "app/player/player_events.h"
#include "board/level/board_util.h"
#include "board/level/in_game_model.h"
#include "board/screens/in_game_menu_controller.h"
#include "board/screens/in_game_view.h"
#include "board/screens/infinity_background.h"
#include "board/view/board_startup_manager.h"
#include "core/events/global_event.h"
#include "engine/base/json.h"
#include "engine/base/random.h"
#include "engine/base/record.h"
#include "engine/input/input.h"
#include "engine/platform/files.h"
#include "engine/render/text/label.h"
#include "engine/ui/ui_rect.h"
#include "events/end_of_content_event.h"
#include "events/endless/race_track.h"
#include "events/endless/ticket_manager.h"
#include "events/social_events_manager.h"
#include "events/steps/event_steps.h"
#include "gs/data/data.h"
#include "gs/data/json.h"
#include "services/service_manager.h"
#include "tests/support/allocations.h"
#include "tests/support/screens_test.h"
#include "ui/resources_hud.h"
#include "ui/transition_manager.h"
#include "ui/tutorials.h"
#include "world/world_manager.h"

namespace {

// The race on the path without end as players meet it, with the boards that the stand-in server names.
class EndlessPathTest : public ScreensTest {
protected:
    // Must run first in each test, since path is null until its end and Meet writes through it.
    // All playable levels count as completed, and the world has to be idle before the
    // configuration is exchanged. An ASSERT in here leaves only this helper, so the test itself
    // would go on.
    void Offer(const std::vector<std::string>& startLevels = {}) {
        ReachWorld();
        PlayerState::SetMaxLevelCompleted(GameConfig::MaxPlayableLevel());
        ASSERT_TRUE(engine::RunUntil([] { return ServiceManager::WorldTouch().IsWorldIdle(); }));
        GameManager->CurrentWorld->Animals.Shutdown();
        auto& config = GameConfig::instance();
        config.MatchMarathon->Enabled = true;
        // It would introduce itself.
        config.OutOfLevelsEvent->Enabled = false;
        // The settings come from the backend's own file and are read over a default entry, so the
        // tests follow what that file says. Only the times, and the start levels if a test names
        // some, are replaced below.
        auto offer =
            gs::data::JSON::Parse<gs::data::Dictionary>(*engine::Files->Read(SourceDir("/backend/events.json")));
        EndOfContentEventConfig entry;
        auto settings = gs::data::JSON::Stringify(gs::data::Data::Get<gs::data::Dictionary>(offer, "path.settings"));
        ASSERT_TRUE(engine::ReadOver(entry, engine::Json::Parse(settings, "events.json"), "events.json"));
        // The clock gives milliseconds and the entry wants seconds. The event began ten seconds
        // ago and lasts a day, so 86,390 seconds are left and no test reaches the end without
        // moving the clock.
        entry._startTime = engine::Time->WallTime() / 1000 - 10;
        entry._duration = 86'400;
        if (!startLevels.empty()) entry.StartLevels = startLevels;
        // The assignment drops whatever events were configured before. LoadData has to follow it,
        // because the manager builds its events from this list and Get would otherwise not find
        // the new one.
        config.Events->BalloonPlatform.Events = {entry};
        ServiceManager::SocialEventsManager().LoadData();
        path = EndOfContentEvent::Get();
        ASSERT_TRUE(path);
    }

    // The others, and the player's best run.
    void Meet(std::vector<int> scores, int own = 0) {
        // The last name begins with a tag, so the labels also meet a name that looks like markup.
        const char* names[] = {"Maia", "Tomo", "Ines", "Mossy Paw", "<b>Yara"};
        path->CachedLeaderboard.clear();
        for (std::size_t i = 0; i < scores.size(); i++) {
            BasicLeaderboardModel row;
            // Names repeat after five rivals, but the index goes into the friend's id: rivals 0
            // and 5 are both Maia, with the ids Maia0 and Maia5.
            auto name = names[i % 5];
            row.Score = scores[i];
            row.Player.MyPlayerData = PlayerData(name, 20, "Lion", name, 3);
            // Gives icons 1 to 8 and then 0, so the ninth rival has icon 0 and the tenth has 1
            // again.
            row.Player.MyPlayerData->PlayerIcon = int(i + 1) % 9;
            row.Player.MySocialFriend = SocialFriend{name + std::to_string(i), name};
            path->CachedLeaderboard.push_back(row);
        }
        // The player's row is there even with a score of 0. It carries the client's own id, and
        // tests that change it later find it with IsLocal().
        BasicLeaderboardModel me;
        me.Score = own;
        me.Player.MySocialFriend = SocialFriend{ServiceManager::QuboClient().ClientId(), "Me"};
        path->CachedLeaderboard.push_back(me);
        // Ranks depend on all rows, so this comes after the last one is added.
        BasicLeaderboard::SortAndRank(path->CachedLeaderboard);
    }
    // Runs a second after the push so that the menu stands when the caller presses its buttons. A
    // test that wants to see the opening itself pushes the state directly.
    static void Open(bool first, bool replay = false) {
        GameManager->PushState(std::make_shared<ActionEndOfContentEventMenu>(first, replay));
        engine::RunSeconds(1);
    }
    static void Close() {
        MenuManager->PopNow(GameConst::Menu_EndOfContentPreGameMenu);
        ASSERT_TRUE(engine::RunUntil([] { return ServiceManager::WorldTouch().IsWorldIdle(); }, 5));
    }
    // Waits in two stages, since the board's state is reached before the board takes moves. Only
    // then is level set, so Step and everything else that uses level needs a finished Begin.
    void Begin() {
        Open(false);
        Press(GameConst::Menu_EndOfContentPreGameMenu, "Begin");
        ASSERT_TRUE(Reach(GameState::BOARD, 10));
        ASSERT_TRUE(engine::RunUntil([] { return BoardStartupManager::IsPlayable(); }, 20));
        level = BoardUtil::InGameModel();
    }
    // Moves the tracker without a move on the board, and gives each step 0.4 seconds to play out.
    // With 0 it does nothing.
    void Step(int steps) {
        for (int i = 0; i < steps; i++) {
            level->MyInfinitePathTracker->IncrementSteps();
            engine::RunSeconds(0.4f);
        }
    }
    // Scores of the tokens in rising order, so that a comparison doesn't hang on the order in
    // which components are found. Tokens with a score of 0 are left out.
    static std::vector<int> OnTrack() {
        std::vector<int> scores;
        for (auto& token : engine::FindComponents<PlayerOnTrack>())
            if (token->Score() > 0) scores.push_back(token->Score());
        std::ranges::sort(scores);
        return scores;
    }
    // A reference that turns false when the manager drops the event, which one of the tests relies
    // on. After another LoadData it has to be fetched again.
    engine::Ref<EndOfContentEvent> path;
    Ref<InGameModel> level;
};

TEST_F(EndlessPathTest, ARunCostsOneTicketAndLeadsBackToTheList) {
    Offer();
    Meet({20, 12, 8, 4});
    Open(true);
    Take("PathInfo");
    // Opening the menu with first set has used up the introduction.
    EXPECT_FALSE(path->CanShowIntro());
    Close();
    Take("PathWorld");
    // Without a ticket the button must leave the player in the world, with the menu still open for
    // the next try.
    TicketManager::SetTickets(0);
    Open(false);
    Take("PathPregame");
    Press(GameConst::Menu_EndOfContentPreGameMenu, "Begin");
    Film("PathNoTicket", 12, 0.2f);
    engine::RunSeconds(1);
    EXPECT_EQ(GameManager->State(), GameState::WORLD);
    TicketManager::SetTickets(1);
    Press(GameConst::Menu_EndOfContentPreGameMenu, "Begin");
    // The second press and the back key come while the first press is still being carried out.
    // Neither may start another run or close the menu, and the single ticket is spent once.
    Press(GameConst::Menu_EndOfContentPreGameMenu, "Begin");
    engine::Input->Play("key escape");
    engine::RunFrames(3);
    EXPECT_TRUE(IsOpen(GameConst::Menu_EndOfContentPreGameMenu)) << "the ticket is on its way";
    Film("PathTicket", 18, 0.15f);
    ASSERT_TRUE(Reach(GameState::BOARD, 10));
    EXPECT_EQ(TicketManager::GetTickets(), 0);
    ASSERT_TRUE(engine::RunUntil([] { return BoardStartupManager::IsPlayable(); }, 20));
    EXPECT_EQ(BoardUtil::InGameModel()->MyMovesModel->MovesLeft(), 10);
    engine::RunSeconds(1);
    Take("PathLevel");
    level = BoardUtil::InGameModel();
    Step(4);
    // The fifth step passes the rival with 4, so the track keeps only 8, 12 and 20. It is taken
    // without Step's pause so that the film catches the passing.
    level->MyInfinitePathTracker->IncrementSteps();
    Film("PathPassed", 24, 0.15f);
    EXPECT_EQ(OnTrack(), (std::vector<int>{8, 12, 20}));
    // Five steps and four more make the 9 that is expected as the best score after quitting.
    Step(4);
    // Midnight has passed meanwhile.
    GameConfig::instance().CalendarConfig->Enabled = true;
    // The calendar comes up first on the way back, and the list of rivals opens only once it has
    // been dealt with.
    ServiceManager::LevelFlow().OnQuit();
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_CalendarMenu); }, 20));
    engine::RunSeconds(1);
    Press(GameConst::Menu_CalendarMenu, "Today");
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_EndOfContentPreGameMenu); }, 20));
    engine::RunSeconds(2);
    EXPECT_EQ(GameManager->State(), GameState::WORLD);
    // A transition left over here would still cover the world behind the menu.
    EXPECT_FALSE(TransitionManager::GetTransitionInfo());
    EXPECT_EQ(path->BestScore(), 9);
    Take("PathAfter");
    Close();
    EXPECT_EQ(GameManager->HUDState(), HUDState::ALL);
    EXPECT_EQ(ResourcesHUD::GetActiveTypes().size(), 2u);
}

// Older apps play another board in place of one that they don't have.
TEST_F(EndlessPathTest, ARunOnABoardWithoutAPathLeadsBack) {
    Offer({"en_99"});
    Meet({20});
    TicketManager::SetTickets(1);
    Begin();
    // Confirms that the named start level really gives a board without a path. Quitting it must
    // still end at the list, as after any other run.
    EXPECT_FALSE(BoardUtil::IsInfinitePath());
    ServiceManager::LevelFlow().OnQuit();
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_EndOfContentPreGameMenu); }, 20));
    Close();
}

TEST_F(EndlessPathTest, OnlyTheFirstRunIsExplained) {
    Offer();
    Meet({20});
    // One ticket for each of the two runs.
    TicketManager::SetTickets(2);
    for (bool isFirst : {true, false}) {
        Open(false);
        Press(GameConst::Menu_EndOfContentPreGameMenu, "Begin");
        ASSERT_TRUE(Reach(GameState::BOARD, 10));
        // Lessons are allowed only from here, when the board is coming up, and are switched off
        // again before the run is quit.
        LocalConfig::instance()->SkipFTUE = false;
        // Either outcome ends the wait. In the first run the board isn't playable until the
        // lesson's button is pressed, so waiting for the board alone would time out.
        auto begins = [] { return BoardStartupManager::IsPlayable() || Tutorials::IsPlayingTutorial(); };
        ASSERT_TRUE(engine::RunUntil(begins, 20));
        ASSERT_EQ(Tutorials::IsPlayingTutorial(), isFirst);
        // The second run has shown that no lesson comes, and the test ends on its board.
        if (!isFirst) break;
        engine::RunSeconds(3);
        Take("PathLesson");
        Press("TrackSeq", "ContinueButton");
        EXPECT_TRUE(engine::RunUntil([] { return BoardStartupManager::IsPlayable(); }, 5));
        LocalConfig::instance()->SkipFTUE = true;
        ServiceManager::LevelFlow().OnQuit();
        ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_EndOfContentPreGameMenu); }, 20));
        Close();
    }
}

TEST_F(EndlessPathTest, ANewBestRisesInTheList) {
    Offer();
    Meet({20, 12, 8, 4}, 2);
    for (auto& row : path->CachedLeaderboard)
        if (row.IsLocal()) {
            // The row still holds the old score of 2, and the menu plays the change to the new
            // one. With 14 the player stands between 20 and 12, which is rank 2.
            row.NewScore = 14;
            row.NewRank = 2;
        }
    // Pushed without Open, whose second of waiting would let the rise go by before the film
    // starts.
    GameManager->PushState(std::make_shared<ActionEndOfContentEventMenu>(false, true));
    Film("PathRises", 18, 0.12f);
    engine::RunSeconds(1);
    // Finds a label by its exact text and gives its height, or 0 if there is none. The player's
    // own row reads "You", although Meet calls the friend "Me".
    auto heightOf = [](std::string_view name) {
        auto labels = engine::FindComponents<engine::Label>();
        auto found = std::ranges::find(labels, name, [](auto& each) { return each->Text(); });
        return found == labels.end() ? 0 : (*found)->Object().Position().y;
    };
    EXPECT_GT(heightOf("You"), heightOf("Tomo"));
    Take("PathList", "14");
    Press(GameConst::Menu_EndOfContentPreGameMenu, "FirstGift");
    engine::RunSeconds(0.6f);
    Take("PathGift", "200");
}

// The configuration of the next window comes before the world is quiet.
TEST_F(EndlessPathTest, TheFinalPlaceIsSeenWhenTheEventIsGone) {
    Offer();
    Open(false);
    // The reward for second place is handed out while the menu is still open, so it has to wait.
    path->DEBUG_GiveRewards(2);
    // An empty list makes the manager let go of the event, and path turns false with it. The
    // reward must outlive that.
    GameConfig::instance().Events->BalloonPlatform.Events.clear();
    ServiceManager::SocialEventsManager().LoadData();
    ASSERT_FALSE(path);
    engine::RunSeconds(2);
    EXPECT_FALSE(IsOpen(GameConst::Menu_RewardsMenu));
    // The open menu was all that held the reward back: once it is gone, the rewards appear by
    // themselves.
    MenuManager->PopNow(GameConst::Menu_EndOfContentPreGameMenu);
    EXPECT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_RewardsMenu); }, 5));
}

TEST_F(EndlessPathTest, TheScreenFollowsTheClock) {
    Offer();
    Meet({20, 12, 8, 4}, 6);
    Open(false);
    auto bottom = [](const char* name) {
        return MenuManager->GetMenu(GameConst::Menu_EndOfContentPreGameMenu)->Child("Screen/Panel")->Child(name);
    };
    EXPECT_TRUE(bottom("Begin")->Active());
    // Sets the clock to so many seconds before the end, then gives the screen two seconds to
    // notice.
    auto goTo = [this](int beforeTheEnd) {
        engine::Time->SetWallTime((path->GetEndTime() - beforeTheEnd) * 1000);
        engine::RunSeconds(2);
    };
    // In the last minute the note about the ending takes the place of the Begin button.
    goTo(59);
    EXPECT_TRUE(bottom("Ending")->Active());
    EXPECT_FALSE(bottom("Begin")->Active());
    Take("PathEnding");
    // At the end itself the menu closes without a press.
    goTo(0);
    EXPECT_FALSE(IsOpen(GameConst::Menu_EndOfContentPreGameMenu));
}

TEST_F(EndlessPathTest, NoBoardIsPlayedInTheLastHalfMinute) {
    Offer();
    // The earlier best of 12 is stored before the run. The run reaches only 8, so the best must
    // still be 12 afterwards.
    PlayerState::SetEventScore(path->EventId(), 12);
    Meet({20, 12, 8, 4}, 12);
    Begin();
    Step(8);
    level->MyMovesModel->TriggerOutOfMovesEvent();
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_OutOfMovesMenu); }, 5));
    engine::RunSeconds(1);
    Take("PathOutOfMoves");
    // With 29 seconds left the offer of more moves gives way to the list, though nobody has
    // answered it.
    engine::Time->SetWallTime((path->GetEndTime() - 29) * 1000);
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_EndOfContentPreGameMenu); }, 10));
    EXPECT_EQ(path->BestScore(), 12);
}

// The next event has begun meanwhile.
TEST_F(EndlessPathTest, ARunCountsAlsoWhenTheAppHasSleptOverTheEnd) {
    Offer();
    auto next = path->Config();
    // The copy begins in the very second in which the first event ends, so there is no gap between
    // the two.
    next._startTime += next._duration;
    GameConfig::instance().Events->BalloonPlatform.Events.push_back(next);
    ServiceManager::SocialEventsManager().LoadData();
    // LoadData has built the events anew, so the leaderboard must be filled on the one fetched
    // now.
    path = EndOfContentEvent::Get();
    Meet({20, 12, 8, 4});
    Begin();
    Step(8);
    // Ten minutes past the end is well inside the next event. The run still belongs to the first
    // one, where its 8 steps and the reward are checked below.
    engine::Time->SetWallTime((path->GetEndTime() + 600) * 1000);
    ASSERT_TRUE(engine::RunUntil([] { return TransitionManager::HasTransition(); }, 5));
    // The way back has begun by itself, and a press on pause in the middle of it must not hold it
    // up.
    InGameMenuController::instance()->PausePressed();
    EXPECT_TRUE(Reach(GameState::WORLD, 10)) << "the pause lies below the leaves";
    EXPECT_EQ(path->BestScore(), 8);
    EXPECT_TRUE(path->CanShowRewards());
}

TEST_F(EndlessPathTest, OneTokenStandsForEachScore) {
    Offer();
    Meet({7, 7, 4, 0}, 2);
    // The run before has just reached a rival.
    for (auto& row : path->CachedLeaderboard)
        if (row.IsLocal()) row.NewScore = 7;
    Begin();
    // The two rivals with 7 share a token, and the one with 0 has none.
    EXPECT_EQ(OnTrack(), (std::vector<int>{4, 7}));
    // The path has nine cells: a run that ends on one of them has its pin there.
    int pins = 0;
    // Both tokens, at 4 and 7, lie within the nine cells, so each has a pin.
    for (auto& token : engine::FindComponents<PlayerOnTrack>()) pins += bool(token->FriendIconBoard);
    EXPECT_EQ(pins, 2);
    Take("PathPins");
}

TEST_F(EndlessPathTest, WithThirtyRivalsAFrameAtRestAllocatesNothing) {
    Offer();
    std::vector<int> scores;
    // Thirty different scores, since equal ones would share a token and the count of 30 below
    // would fail.
    for (int i = 1; i <= 30; i++) scores.push_back(i);
    Meet(scores);
    Begin();
    // Hints would stir a board that nobody plays, so they are turned off in the options and on the
    // running board.
    PlayerState::SetValue("options.useHints", false);
    level->MyBoardModel->DisableHintSystem();
    EXPECT_EQ(OnTrack().size(), 30u);
    // Lets everything that moves after the start come to rest before counting.
    engine::RunSeconds(8);
    int busy = 0;
    // Counts the frames that allocate, not the allocations. These are 180 frames, and one of them
    // may be busy.
    for (int frame = 0; frame < 180; frame++) {
        auto before = allocations::Count();
        engine::RunFrames(1);
        busy += allocations::Count() != before;
    }
    // Every five seconds somebody asks for the player's clan.
    EXPECT_LE(busy, 1);
}

// What a board leaves behind would add up.
TEST_F(EndlessPathTest, ARunOfFiftyBoardsLeavesAsMuchAsOneOfTwo) {
    Offer();
    // Others have more to show.
    auto same = path->Config();
    // With a single level and no hard ones each board is the same, so a difference in the counts
    // can't come from the board's contents.
    same.Levels = {"en_4"};
    same.HardLevels = same.DesperationLevels = {};
    GameConfig::instance().Events->BalloonPlatform.Events = {same};
    ServiceManager::SocialEventsManager().LoadData();
    path = EndOfContentEvent::Get();
    Meet({400, 120, 8, 4});
    Begin();
    // Waits three seconds first, so that what is about to go has gone. Then it takes three
    // numbers: components, hidden ones too, scheduled work still alive, and listeners of four
    // global events.
    auto count = [] {
        engine::RunSeconds(3);
        return std::tuple(engine::FindComponents<Component>(Hidden::Include).size(), engine::Schedule->Live(),
                          GlobalEvent->Tick.Count() + GlobalEvent->LevelIntroReady.Count() +
                              GlobalEvent->MovesPurchased.Count() + GlobalEvent->BoardAnimalReturned.Count());
    };
    decltype(count()) afterTheSecond;
    for (int board = 1; board <= 50; board++) {
        // Pieces wait in a pool for the next board that has as many of a colour.
        engine::Chance->Seed(3);
        engine::Random->Seed(3);
        // Only the first board is walked, cell by cell. From the second on this is Step(0).
        Step(board == 1 ? 9 : 0);
        // Moves are filled up each time so that fifty boards never run out of them.
        level->MyMovesModel->DebugSetMovesLeft(10);
        // Announces the goal directly instead of playing for it. The tracker must then count the
        // board, and the next one must await a move, before the loop goes on.
        level->InfinitePathGoalCompletedEvent.Invoke();
        ASSERT_TRUE(engine::RunUntil([&] { return level->MyInfinitePathTracker->BoardsCleared == board; }, 10));
        ASSERT_TRUE(engine::RunUntil(
            [&] { return level->MyBoardModel->MyState() == BoardModel::BoardState::AWAITING_MOVE; }, 10));
        // The land goes on behind them.
        auto land = engine::FindComponent<InfinityBackground>();
        float first = land->BG1->Position().x, second = land->BG2->Position().x;
        // One of the two pieces of land has to stay near, whichever it is. After the second board
        // BG1 stands at -1200, so there it must be BG2 that lies within 900.
        EXPECT_LE(std::min(std::abs(first), std::abs(second)), 900);
        if (board != 2) continue;
        // The measure is taken after the second board, when one full change from a cleared board
        // to the next is already included. The count after the fiftieth must equal it exactly.
        afterTheSecond = count();
        EXPECT_EQ(land->BG1->Position().x, -1200);
        Take("EndlessLand");
    }
    EXPECT_EQ(count(), afterTheSecond);
}
}
