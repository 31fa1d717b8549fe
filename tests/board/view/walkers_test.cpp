/*
 * Plays levels with a tortoise, a hare or both and checks that their figures do what the board's
 * rules decide. Most tests enter a level, change the state in board->Walkers by breaking shoes,
 * announcing swaps or stunning the hare, and then call ReduceMatches to let the walkers move.
 * After some game time they compare the figures' cells, animation states and counters with that
 * state. Others go through the menus for bought moves, defeat and pausing, where the animal of the
 * board leaps or throws.
 */
#include "app/store/player_currency.h"
#include "board/level/level_player.h"
#include "board/model/board_config.h"
#include "board/model/board_game.h"
#include "board/model/game_resource_manager.h"
#include "board/powers/animals/animal_hi_res.h"
#include "board/powers/boosters/booster_sequence.h"
#include "board/rules/areas/goals.h"
#include "board/rules/companion/companion_and_rival.h"
#include "board/screens/hud/moves_view.h"
#include "board/screens/in_game_menu_controller.h"
#include "board/screens/in_game_view.h"
#include "board/screens/race/board_rival.h"
#include "board/screens/race/rival_sleep_bubble.h"
#include "board/view/board_character_utils.h"
#include "board/view/board_scene.h"
#include "board/view/board_view.h"
#include "board/view/creatures/board_friend.h"
#include "board/view/creatures/ice_chamber.h"
#include "board/view/shows/companion_path.h"
#include "board/view/tile_view.h"
#include "core/constants/state_keys.h"
#include "core/util/board_cameras.h"
#include "engine/animation/animator.h"
#include "engine/base/random.h"
#include "engine/input/input.h"
#include "engine/render/camera.h"
#include "engine/render/text/label.h"
#include "tests/board/powers/boosters_test.h"
#include "tests/support/allocations.h"
#include "ui/menu_manager.h"

namespace {

// The tortoise and the hare, in levels of the game.
class WalkersTest : public BoostersTest, public engine::Owner {
protected:
    void Begin(const char* name) {
        ReachWorld();
        Enter(name);
    }
    // A level that only this test has.
    void BeginOwn(const std::string& name) {
        // The level's file has to be in place before Enter asks for the level by name. Launching,
        // waiting for the main menu and entering the world are done step by step here so that the
        // file can be shipped in between.
        Launch();
        Ship("JsonCompressed/" + name + ".json",
             *engine::Files->Read(SourceDir("/tests/board/levels/" + name + ".json")));
        ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_MainMenu); }));
        EnterWorld();
        Enter(name.c_str());
    }
    void Enter(const char* name) {
        // The walkers are looked up once, after the level has been entered. A level or first area
        // without one of them leaves its reference empty, and a test that goes on to another area
        // has to look again.
        BoostersTest::Enter(name);
        level = BoardUtil::InGameModel();
        tortoise = engine::FindComponent<BoardFriend>();
        hare = engine::FindComponent<BoardRival>();
    }
    // How far the figure is from its place on a cell.
    float Apart(const Ref<BoardCharacterView>& walker, Vector2Int cell) const {
        // A figure stands half a unit below the position of its cell: at a height of 3.5 on a cell
        // at 4 it is 0 apart. Depth is left out.
        Vector3 way = walker->CreatureTransform()->Position() + Vector3(0, 0.5f, 0) - PlaceOf(cell);
        return std::hypot(way.x, way.y);
    }
    Vector3 PlaceOf(Vector2Int cell) const {
        return BoardScene::BoardView()->GetTile(cell.x, cell.y, true)->Object().Position();
    }
    // The hare needs a single turn.
    void RunToTheEnd() {
        auto& walkers = board->Walkers;
        walkers.SetRivalMovePattern("9");
        while (!walkers.RivalCanWalk()) walkers.NotifyRivalOfSwap();
        board->ReduceMatches(nullptr, false);
        ASSERT_TRUE(engine::RunUntil([&] { return walkers.RivalExitReached; }, 20));
        engine::RunSeconds(1);
    }
    static std::string MoodOf(const BoardCharacter& walker) {
        // The mood is the name of the state that the figure's animator is in, so the tests depend
        // on the names in the animation data.
        return walker.Object().Find<BoardCharacterView>()->Figure()->FindBelow<engine::Animator>()->State();
    }

    Ref<InGameModel> level;
    Ref<BoardFriend> tortoise;
    Ref<BoardRival> hare;
};

TEST(WalkersPathTest, StepsThatKeepTheDirectionAreCounted) {
    // The path goes three steps to the right and then one up. After the step from (0, 0) to (1, 0)
    // two more go the same way. After the one to (3, 0) the path turns, and after the last there
    // is nothing left, so both give 0.
    BoardEvents::Path path{{0, 0}, {1, 0}, {2, 0}, {3, 0}, {3, 1}};
    auto count = [&](Vector2Int from, Vector2Int to) {
        return BoardCharacterUtils::GetStepsLeftInDirectionOnPath(path, from, to);
    };
    EXPECT_EQ(count({0, 0}, {1, 0}), 2);
    EXPECT_EQ(count({2, 0}, {3, 0}), 0);
    EXPECT_EQ(count({3, 0}, {3, 1}), 0);
    EXPECT_EQ(count({0, 0}, {0, 1}), 0) << "not on the path";
}

TEST_F(WalkersTest, AfterEachTurnTheTortoiseStandsWhereTheBoardSays) {
    Begin("ob_8");
    auto view = tortoise->Object().Find<BoardCharacterView>();
    LevelPlayer player(*level, LevelPlayer::Style::HINT);
    player.PauseBeforeMove = 0.2f;
    int turns = 0, cells = 0;
    // The handler runs at the end of each turn and compares the figure with the cell that the
    // rules name, both by distance and by its parent in the scene.
    player.TurnEndedEvent.Register(engine::Nobody, [&] {
        auto cell = board->Walkers.GetCompanionLocation();
        EXPECT_LT(Apart(view, cell), 0.02f) << "turn " << turns;
        EXPECT_EQ(view->Object().Parent(), &BoardScene::BoardView()->GetTile(cell.x, cell.y, true)->Object());
        turns++;
        cells = board->Walkers.CompanionIndex;
    });
    EXPECT_TRUE(engine::RunUntil([&] { return !player.Playing(); }, 300));
    // Without these two a level that ended at once, or a tortoise that never walked, would pass.
    EXPECT_GT(turns, 5);
    EXPECT_GT(cells, 3);
    // The handler was registered for nobody and refers to locals of this test, so it is removed
    // while they still exist.
    player.TurnEndedEvent.Clear();
}

// A step takes half a second, each of several a third.
TEST_F(WalkersTest, WhoHasSeveralStepsHurries) {
    // Shoes that burst by themselves would lengthen its way.
    engine::Random->Seed(1);
    // There are two generators, and both are seeded before the level starts.
    engine::Chance->Seed(1);
    Begin("ob_8");
    auto view = tortoise->Object().Find<BoardCharacterView>();
    double end = 0;
    view->AnimationCompletedEvent.Register(this, [&] { end = engine::Time->GameTime(); });
    // Breaks the shoes, lets the tortoise walk and returns the time from then until the last
    // completed animation. Two seconds have to be enough for the whole walk.
    auto secondsFor = [&](int shoes) {
        for (int i = 0; i < shoes; i++) board->Walkers.BreakShoe();
        auto start = engine::Time->GameTime();
        board->ReduceMatches(nullptr, false);
        engine::RunSeconds(2);
        EXPECT_LT(Apart(view, board->Walkers.GetCompanionLocation()), 0.01f);
        return float(end - start);
    };
    // One step takes 0.5 seconds, so the rest of the first walk is waiting. If that walk took 0.7,
    // the wait is 0.2, and two steps of a third each must end after about 0.867.
    float wait = secondsFor(1) - 0.5f;
    EXPECT_NEAR(secondsFor(2) - wait, 0.667f, 0.05f);
}

TEST_F(WalkersTest, TheTortoiseFearsAndHopesWithThePlayer) {
    Begin("ob_8");
    auto moodWith = [&](int moves, int stepsFromGoal) {
        level->MyMovesModel->DebugSetMovesLeft(moves);
        auto& walkers = board->Walkers;
        // The last index of the path is the goal, so with 10 cells and 3 steps to go the tortoise
        // is put at index 6.
        walkers.CompanionIndex = int(walkers.CurrentPathForFocalPoint.size()) - 1 - stepsFromGoal;
        return std::pair(tortoise->IsScaredToLose(), tortoise->IsDetermined());
    };
    board->GetTile(0, 0)->AddBlock(NewBlock("any_row_breaker"));
    // Both ends of the swap are the same cell, which sets off the row breaker where it lies.
    board->Swap(0, 0, 0, 0);
    EXPECT_TRUE(engine::RunUntil([&] { return MoodOf(*tortoise) == "Duck"; }, 2)) << "beside a blast";
    // The blast has to be over before the moves and the tortoise's index are set by hand.
    EXPECT_TRUE(engine::RunUntil([&] { return board->IsAtRest(); }, 20));
    // With three steps to go, fear begins at five moves and not yet at six. One move for one step
    // gives determination instead of fear.
    EXPECT_EQ(moodWith(6, 3), std::pair(false, false));
    EXPECT_EQ(moodWith(5, 3), std::pair(true, false));
    EXPECT_EQ(moodWith(1, 1), std::pair(false, true));
    // The line before left one move and one step, so the fearful case is set up again before the
    // change is announced.
    moodWith(5, 3);
    level->MyMovesModel->TriggerMovesLeftChanged(6, 5);
    engine::RunSeconds(1);
    EXPECT_EQ(MoodOf(*tortoise), "Scared") << "without a step";
}

// The animal leaps, the ice stays for the moves that were bought, and melts with them.
TEST_F(WalkersTest, BoughtMovesFreezeTheHare) {
    Begin("ob_9");
    auto chambers = [] { return engine::FindComponents<IceChamber>().size(); };
    auto animal = InGameMenuController::instance()->GetBoardAnimal(), home = animal->Parent();
    auto& config = BoardConfig::instance();
    // The moment of landing is put together from the same settings that the sequence uses, so a
    // change of those settings doesn't break the test.
    float landing = 0.5f + config.BoosterSequenceAnticipationDuration + config.BoosterSequenceJumpDuration;
    auto buy = [&] {
        InGameView::instance()->AddMoreMoves(5);
        engine::RunSeconds(landing - 0.05f);
        EXPECT_NE(animal->Parent(), home);
    };
    buy();
    EXPECT_FALSE(hare->IsFrozen());
    // Buying stopped 0.05 seconds before the landing, and this goes to 0.05 after it: the frost
    // has to come with the landing.
    engine::RunSeconds(0.1f);
    EXPECT_TRUE(hare->IsFrozen());
    // Again this ends 0.05 seconds before the expected moment, here the return home, and the next
    // wait goes 0.1 past it.
    engine::RunSeconds(config.BoosterSequencFollowThroughDuration + 1 + config.BoosterSequenceJumpAwayDuration - 0.1f);
    EXPECT_NE(animal->Parent(), home);
    engine::RunSeconds(0.15f);
    EXPECT_EQ(animal->Parent(), home);
    buy();
    engine::RunSeconds(3);
    EXPECT_EQ(chambers(), 1u) << "frozen twice";
    // Moves were bought twice, yet five swaps thaw the hare, so the second purchase doesn't add to
    // the first. The chamber is still there 0.4 seconds after the last swap, while it melts, and
    // is gone by 0.55.
    for (int move = 0; move < 5; move++) {
        EXPECT_TRUE(hare->IsFrozen());
        board->Walkers.NotifyRivalOfSwap();
        engine::RunSeconds(0.4f);
        EXPECT_EQ(chambers(), 1u) << move;
    }
    EXPECT_FALSE(hare->IsFrozen());
    engine::RunSeconds(0.15f);
    EXPECT_EQ(chambers(), 0u);
}

// The board can be played before the animal has landed.
TEST_F(WalkersTest, AMoveBeforeTheFrostCounts) {
    Begin("ob_9");
    InGameView::instance()->AddMoreMoves(5);
    // After 0.7 seconds the animal is still on its way. The swap made now is taken off the five
    // bought moves, so the bubble shows 4 when the frost comes.
    engine::RunSeconds(0.7f);
    board->Walkers.NotifyRivalOfSwap();
    EXPECT_FALSE(hare->IsFrozen());
    engine::RunSeconds(1);
    EXPECT_TRUE(hare->IsFrozen());
    EXPECT_EQ(engine::FindComponent<RivalSleepBubble>()->SwapCount->Text(), "4");
}

TEST_F(WalkersTest, TheHareIsAwakeUntilItHasRunAndThenSleeps) {
    Begin("ob_9");
    // Each turn takes one digit, and 1 lets the hare run. The fifth turn starts the pattern again
    // with 0, which is why the expected moods end with Sleep.
    board->Walkers.SetRivalMovePattern("0011");
    std::string moods;
    int wakes = 0;
    for (int turn = 0; turn < 5; turn++) {
        board->Walkers.NotifyRivalOfSwap();
        // Pieces fall for so long.
        engine::RunSeconds(2);
        moods += MoodOf(*hare) + (board->Walkers.RivalCanWalk() ? " runs, " : ", ");
        board->ReduceMatches(nullptr, false);
        for (int i = 0; i < 40; i++) {
            bool wasWaking = MoodOf(*hare) == "Wake";
            engine::RunSeconds(0.1f);
            // Only the change into Wake counts, sampled every 0.1 seconds, so a long awakening
            // isn't counted several times. One in total means that the hare stays awake between
            // its two runs.
            wakes += !wasWaking && MoodOf(*hare) == "Wake";
        }
    }
    EXPECT_EQ(moods, "Sleep, Sleep, Ready runs, Ready runs, Sleep, ");
    EXPECT_EQ(wakes, 1);
}

TEST_F(WalkersTest, AReadyHareSleepsOnlyWhenItIsSentToSleep) {
    Begin("ob_9");
    auto& walkers = board->Walkers;
    // The 0 is used up by the first turn, so the hare then stands ready for the 1.
    walkers.SetRivalMovePattern("01");
    walkers.NotifyRivalOfSwap();
    board->ReduceMatches(nullptr, false);
    engine::RunSeconds(4);
    auto fallsAsleep = [&](float seconds) {
        return engine::RunUntil([&] { return MoodOf(*hare) == "FallAsleep"; }, seconds);
    };
    // Twice the idle time has to pass without the hare falling asleep, however long the player
    // takes.
    EXPECT_FALSE(fallsAsleep(2 * BoardConfig::instance().SleepyIdleSeconds)) << "the player thinks";
    EXPECT_EQ(MoodOf(*hare), "Ready");
    // A match of this turn sends it to sleep, and arrives when the run is over that it has held.
    walkers.NotifyRivalOfSwap();
    walkers.StunRival(*board->GetTile(0, 0)->SwappableBlock());
    board->ReduceMatches(nullptr, false);
    EXPECT_TRUE(fallsAsleep(3));
}

// A present before the level holds it for two of its runs.
TEST_F(WalkersTest, AHeldHareRunsWhenItsBubbleSaysSo) {
    Begin("ob_9");
    IBoardGame::Get().GrantMovesItem(2);
    engine::RunSeconds(2);
    std::string said;
    auto beside = engine::FindComponent<MovesView>()->MyRaceMovesUI->Child("Count")->Find<engine::Label>();
    // Each round notes the bubble's number, with a star while the hare is frozen, and then plays a
    // turn. The loop ends when the hare has left index 0: three turns in the ice and a fourth in
    // which it runs give "4* 3* 2* 1 ". Eight turns are the limit if it never runs.
    for (int turn = 0; turn < 8 && board->Walkers.RivalIndex == 0; turn++) {
        std::string count = engine::FindComponent<RivalSleepBubble>()->SwapCount->Text();
        EXPECT_EQ(beside->Text(), count);
        said += count + (hare->IsFrozen() ? "* " : " ");
        board->Walkers.NotifyRivalOfSwap();
        board->ReduceMatches(nullptr, false);
        engine::RunSeconds(4);
    }
    EXPECT_EQ(said, "4* 3* 2* 1 ");
}

// Pieces that fall after its run may hold it, too.
TEST_F(WalkersTest, TheBubbleAfterARunCountsWhatHoldsTheHareSince) {
    Begin("ob_9");
    auto& walkers = board->Walkers;
    walkers.SetRivalMovePattern("1");
    // The hare is held at the moment its run is completed. With the pattern "1" it would run again
    // in the next turn and the bubble would show 1; being held once makes it 2.
    hare->Object().Find<BoardCharacterView>()->AnimationCompletedEvent.Register(
        this, [&] { walkers.StunRival(*board->GetTile(0, 0)->SwappableBlock()); });
    walkers.NotifyRivalOfSwap();
    board->ReduceMatches(nullptr, false);
    engine::RunSeconds(3);
    EXPECT_EQ(walkers.RivalIndex, 1);
    EXPECT_EQ(engine::FindComponent<RivalSleepBubble>()->SwapCount->Text(), "2");
}

// The way of the player: out of moves, and on for coins. With help in the third loss the animal throws; the hare freezes
// without it.
TEST_F(WalkersTest, WhoThrowsDoesNotLeap) {
    Begin("ob_9");
    PlayerState::AddCoinCurrency(500, false);
    auto animal = InGameMenuController::instance()->GetBoardAnimal(), home = animal->Parent();
    // The size is taken before any menu opens, to compare with after the menu has given the animal
    // back.
    float size = animal->WorldScale().y;
    // No earlier loss leads to PlayOn with coins, and two lead to TakeHelp, this being the third.
    // Only the first choice may start the leaping sequence, but both must end with a frozen hare
    // and the animal at home.
    for (auto [losses, choice] : {std::pair(0, "PlayOn"), {2, "TakeHelp"}}) {
        PlayerState::SetValue(GameConst::CONSECUTIVE_REAL_LOSSES, losses);
        board->SetTopState(BoardModel::TopBoardState::UNPLAYABLE);
        level->MyMovesModel->TriggerOutOfMovesEvent();
        ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_OutOfMovesMenu); }, 5));
        engine::RunSeconds(2);
        Press(GameConst::Menu_OutOfMovesMenu, choice);
        engine::RunSeconds(0.5f);
        EXPECT_NEAR(animal->WorldScale().y, size, 0.02f) << choice << ": it was larger in the menu";
        engine::RunSeconds(0.7f);
        EXPECT_EQ(bool(engine::FindComponent<BoosterSequence>()), losses == 0) << choice;
        engine::RunSeconds(3);
        EXPECT_TRUE(hare->IsFrozen()) << choice;
        EXPECT_EQ(animal->Parent(), home) << choice;
        // The second round needs a board that is in play again before it is stopped once more.
        ASSERT_TRUE(engine::RunUntil([&] { return board->TopState() == BoardModel::TopBoardState::PLAYABLE; }, 20));
    }
}

TEST_F(WalkersTest, WhoLosesToTheHareSeesItDance) {
    Begin("ob_9");
    auto& walkers = board->Walkers;
    // The hare is put one cell before the last of its path and its exit is marked as reached, so
    // the defeat can be seen without playing the level.
    walkers.RivalIndex = int(walkers.CurrentRivalPathForFocalPoint.size()) - 2;
    walkers.RivalExitReached = true;
    board->SetTopState(BoardModel::TopBoardState::UNPLAYABLE);
    level->MyMovesModel->DebugSetMovesLeft(0);
    level->MyMovesModel->TriggerOutOfMovesEvent();
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_OutOfMovesMenu); }, 5));
    engine::RunSeconds(1);
    Press(GameConst::Menu_OutOfMovesMenu, "Close");
    engine::RunSeconds(2.5f);
    // The dance comes first: the transition must not have covered the board yet, and the menu
    // before the level follows within six seconds.
    EXPECT_FALSE(IsOpen(GameConst::Menu_LeavesTransitionMenu));
    EXPECT_EQ(MoodOf(*hare), "Celebrate");
    EXPECT_EQ(MoodOf(*tortoise), "Defeat");
    EXPECT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_PregameMenu); }, 6));
}

TEST_F(WalkersTest, AHareThatRunsToItsExitStopsThere) {
    Begin("mt_15");
    EXPECT_EQ(board->Goals.GetPercentGoalRemaining(), 100) << "no cell is behind the tortoise";
    RunToTheEnd();
    // A second has passed since the exit was reached, so a walking state now would mean that the
    // hare runs on the spot.
    EXPECT_FALSE(MoodOf(*hare).starts_with("Walk"));
}

TEST_F(WalkersTest, WhoArrivesTogetherWithTheHareHasWon) {
    Begin("mt_15");
    // Thirty shoes are broken before the hare's run, so the same ReduceMatches sets off both
    // walkers and both can arrive in one turn.
    for (int i = 0; i < 30; i++) board->Walkers.BreakShoe();
    RunToTheEnd();
    ASSERT_TRUE(engine::RunUntil([&] { return board->Walkers.CompanionGoalComplete; }, 10));
    engine::RunSeconds(3);
    EXPECT_EQ(MoodOf(*tortoise), "Celebrate");
    EXPECT_EQ(MoodOf(*hare), "Defeat");
}

// The lion, who was on his way to the hare, has come to the menu meanwhile.
TEST_F(WalkersTest, WhoPausesDuringTheLeapFindsTheLionAtHisPlace) {
    Begin("ob_9");
    auto menu = InGameMenuController::instance();
    auto animal = menu->GetBoardAnimal(), home = animal->Parent();
    // Hints are switched off and three seconds pass, so that the place and size measured here are
    // those of an animal at rest.
    board->DisableHintSystem();
    engine::RunSeconds(3);
    Vector3 place = animal->Position(), size = animal->WorldScale();
    // The pause comes at three different times after the purchase. Each time the player goes on
    // after all, and the animal must have its parent, place, size and idle animation back.
    for (float quitAfter : {0.2f, 1.f, 2.f}) {
        SCOPED_TRACE(quitAfter);
        InGameView::instance()->AddMoreMoves(5);
        engine::RunSeconds(quitAfter);
        menu->PausePressed();
        engine::RunSeconds(0.6f);
        Press(GameConst::Menu_SettingsInGameMenu, "Quit");
        engine::RunSeconds(6);
        Press(GameConst::Menu_QuitMenu, "Continue");
        engine::RunSeconds(5);
        EXPECT_EQ(animal->Parent(), home);
        EXPECT_LT(Length(animal->Position() - place), 0.01f);
        EXPECT_LT(Length(animal->WorldScale() - size), 0.01f);
        EXPECT_EQ(animal->FindBelow<engine::Animator>()->State(), "GB_Excited_Idle_Left_01");
    }
}

TEST_F(WalkersTest, TheLionKnowsWhereGoalsAreHidden) {
    Begin("ob_18");
    auto lion = BoardScene::Animal()->Anim();
    // A known idle state is set first, so the new state can only come from the highlighted goal.
    // It is read without running a frame, so the change has to be immediate.
    lion->SetBool("Worried", false);
    lion->Play("GB_Excited_Idle_Left_01");
    ASSERT_TRUE(BoardScene::BoardView()->CompanionPath.HighlightGoal(3, 0, true));
    EXPECT_EQ(lion->State(), "GB_Roarburst_Passive_Left_01");
}

TEST_F(WalkersTest, APieceOfThePoolHasOneFigureAndKnowsItsOwnFlag) {
    Begin("ob_8");
    auto view = tortoise->Object().Find<BoardCharacterView>();
    int spawned = 0;
    view->SpawnedEvent.Register(this, [&] { spawned++; });
    auto* tile = BoardScene::BoardView()->GetTile(board->Walkers.GetCompanionLocation().x, 1, true).Get();
    // Updating the same layer three times must not spawn the figure again. Hidden objects are
    // included in the search, because a spare copy could be hidden instead of destroyed.
    for (int i = 0; i < 3; i++) tile->UpdateTileForLayer(TileModel::COMPANION_LAYER);
    engine::RunSeconds(1);
    EXPECT_EQ(spawned, 1);
    EXPECT_EQ(engine::FindObjects("pfTortoise(Clone)", Hidden::Include).size(), 1u);
    EXPECT_EQ(view->CreatureTransform()->LocalScale().x, 1);

    board->IsInfinitePath = true;
    // Turning the path round moves the start to the other end. The update must then replace the
    // tortoise by the flock and mirror the figure, from a scale of 1 to -1.
    std::ranges::reverse(board->Walkers.CurrentPathForFocalPoint);
    tile->UpdateTileForLayer(TileModel::COMPANION_LAYER);
    engine::RunSeconds(1);
    EXPECT_EQ(engine::FindObjects("pfTortoise(Clone)", Hidden::Include).size(), 0u);
    EXPECT_EQ(engine::FindObjects("pfFlock_Board(Clone)", Hidden::Include).size(), 1u);
    EXPECT_EQ(view->CreatureTransform()->LocalScale().x, -1) << "its flag is on the other side";
}

TEST_F(WalkersTest, OneTortoiseGoesOnInTheNextArea) {
    BeginOwn("two_ways");
    // The view is looked up once, before the loop. In the second area the same one has to stand on
    // the new cell, so a replaced tortoise would fail.
    auto view = tortoise->Object().Find<BoardCharacterView>();
    for (int area = 0; area < 2; area++) {
        auto& walkers = board->Walkers;
        EXPECT_EQ(engine::FindComponents<BoardFriend>().size(), 1u) << area;
        EXPECT_EQ(walkers.PathStepsRemaining(), area == 0 ? 8 : 3);
        auto cell = walkers.GetCompanionLocation();
        EXPECT_LT(Apart(view, cell), 0.01f) << area;
        EXPECT_FALSE(BoardScene::BoardView()->GetTile(cell.x, cell.y, true)->HasSwappableBlock()) << "under its feet";
        // In the second area three steps are left, so four broken shoes are more than enough to
        // reach the goal.
        for (int i = 0; i < 4; i++) walkers.BreakShoe();
        board->ReduceMatches(nullptr, false);
        ASSERT_TRUE(engine::RunUntil(
            [&] { return board->MyState() == BoardModel::BoardState::AWAITING_MOVE || walkers.CompanionGoalComplete; },
            20));
    }
    EXPECT_TRUE(board->Walkers.CompanionGoalComplete);
}

TEST_F(WalkersTest, InEachAreaStandsWhoHasAWayThere) {
    BeginOwn("three_areas");
    auto bubble = engine::FindComponent<RivalSleepBubble>();
    EXPECT_LT(Length(bubble->Object().Position() - hare->Object().Position()), 2);
    auto toNextArea = [&] {
        level->InitNextFocalPoint();
        engine::RunSeconds(1);
        // The bubble has to be shrunk to nothing while the board moves on to the next area.
        EXPECT_EQ(bubble->BubbleRoot->LocalScale().x, 0) << "it doesn't hang over the edge of the board";
        ASSERT_TRUE(engine::RunUntil([&] { return board->MyState() == BoardModel::BoardState::AWAITING_MOVE; }, 20));
        engine::RunSeconds(2);
    };
    EXPECT_FALSE(tortoise);
    ASSERT_TRUE(hare);
    toNextArea();
    // The first area had no tortoise, so Enter found none, and the reference has to be filled now.
    tortoise = engine::FindComponent<BoardFriend>();
    ASSERT_TRUE(tortoise);
    EXPECT_LT(Apart(tortoise->Object().Find<BoardCharacterView>(), {1, 7}), 0.01f);
    EXPECT_NE(MoodOf(*tortoise), "IntroIdle") << "it has come out";
    EXPECT_LT(Apart(hare->Object().Find<BoardCharacterView>(), {4, 7}), 0.01f);
    toNextArea();
    // Nobody has a way in the third area, so none of its cells may hold a companion block.
    for (int x = 0; x < 6; x++)
        for (int y = 0; y < 4; y++)
            EXPECT_FALSE(BoardScene::BoardView()->GetTile(x, y, true)->GetCompanionBlock()) << x << ", " << y;
}

TEST_F(WalkersTest, ATapWakesThemUnlessTheHareIsAboutToRun) {
    Begin("ob_9");
    auto moodAfterTap = [](const BoardCharacter& walker) {
        // The tap goes through the camera to a pixel and from there through the input, so a menu
        // in front can catch it.
        Vector3 place = BoardCameras::Board()->WorldToScreen(walker.Object().Position());
        engine::Input->Play("click " + std::to_string(int(place.x)) + " " + std::to_string(int(place.y)));
        engine::RunSeconds(0.3f);
        return MoodOf(walker);
    };
    MenuManager->ShowWaitingMenu(5);
    EXPECT_NE(moodAfterTap(*tortoise), "Poked") << "the menu over it was tapped";
    MenuManager->HideWaitingMenu();
    engine::RunSeconds(1);
    EXPECT_EQ(moodAfterTap(*tortoise), "Poked");
    EXPECT_EQ(moodAfterTap(*hare), "Poked");
    engine::RunSeconds(2);
    EXPECT_EQ(MoodOf(*hare), "Sleep");
    // One announced swap makes the hare ready, and from then on a tap must not disturb it.
    board->Walkers.NotifyRivalOfSwap();
    EXPECT_EQ(hare->MyState(), BoardRival::RivalState::READY_TO_MOVE);
    EXPECT_NE(moodAfterTap(*hare), "Poked");
    // Sent to sleep for two more turns.
    for (int i = 0; i < 2; i++) board->Walkers.StunRival(*board->GetTile(0, 0)->SwappableBlock());
    engine::RunSeconds(5);
    EXPECT_EQ(moodAfterTap(*hare), "Poked");
}

TEST_F(WalkersTest, AtRestTheyAllocateNothing) {
    Begin("ob_9");
    // A hint would appear while the board waits and would allocate. The eight seconds let
    // everything from the start of the level finish before the count is taken.
    board->DisableHintSystem();
    engine::RunSeconds(8);
    auto before = allocations::Count();
    engine::RunSeconds(3);
    EXPECT_EQ(allocations::Count(), before);
}
}
