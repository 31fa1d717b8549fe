/*
 * Runs levels inside the whole game, with scene, panels and menus, and checks what the player sees
 * and how the round is reported. A level is entered from the world by putting the board's state on
 * top of it; the tests then mostly set moves, goals and events directly on the model instead of
 * playing. Time passes through the engine, for a number of seconds or until a condition holds
 * within a limit. Reported results are gathered in a list, which shows how a round ended and
 * whether it ended just once.
 */
#include "app/game/current_level.h"
#include "app/player/player_levels.h"
#include "app/player/player_state.h"
#include "board/level/board_util.h"
#include "board/model/game_resource_manager.h"
#include "board/obstacles/blankets.h"
#include "board/powers/animals/animal_hi_res.h"
#include "board/powers/animals/board_animal_animations.h"
#include "board/powers/boosters/animal_booster_meter.h"
#include "board/powers/pokes/animal_poke.h"
#include "board/rules/areas/areas.h"
#include "board/rules/board_model.h"
#include "board/rules/specials/fanfare.h"
#include "board/screens/board_steps.h"
#include "board/screens/hud/goal_tracker_view.h"
#include "board/screens/hud/goals_panel.h"
#include "board/screens/hud/moves_view.h"
#include "board/screens/hud/phase_controller.h"
#include "board/screens/in_game_menu_controller.h"
#include "board/screens/in_game_view.h"
#include "board/view/board_scene.h"
#include "board/view/board_startup_manager.h"
#include "board/view/board_view.h"
#include "core/constants/state_keys.h"
#include "core/events/global_event.h"
#include "effects/effect_controller.h"
#include "engine/animation/animator.h"
#include "engine/render/text/label.h"
#include "engine/ui/image.h"
#include "engine/ui/ui_rect.h"
#include "services/analytics.h"
#include "services/social/chat_service.h"
#include "services/social/clan_gifting_service.h"
#include "services/social/social_events_manager.h"
#include "tests/support/allocations.h"
#include "tests/support/game_test.h"
#include "ui/foreground_manipulator.h"
#include "world/world_manager.h"

using BoardState = BoardModel::BoardState;

namespace {

// A level as players see it, which nobody plays.
class LevelInPlayTest : public GameTest {
protected:
    // Returns as soon as the level exists, which may be before it can be played; tests of the
    // intro need that. The level is chosen before the state that opens it is pushed. A failed
    // ASSERT returns from this helper alone, which is also why it has to be void.
    void Enter(const char* file, int number = 3) {
        if (GameManager->State() != GameState::WORLD) ReachWorld();
        GameManager->CurrentLevel = std::make_shared<CurrentLevel>(file, number, LevelLocation::MAIN);
        GameManager->WorldFSM->PushState(std::make_shared<StateBoard>());
        ASSERT_TRUE(engine::RunUntil([] { return InGameMenuController::instance() && BoardUtil::InGameModel(); }, 8));
        level = BoardUtil::InGameModel();
        view = InGameView::instance();
        menu = InGameMenuController::instance();
    }
    // Also waits for the intro. The limit of 20 seconds has to leave room for boards that first
    // show their areas one after another.
    void EnterAndStart(const char* file, int number = 3) {
        Enter(file, number);
        ASSERT_TRUE(engine::RunUntil([] { return BoardStartupManager::IsPlayable(); }, 20));
    }
    // The board itself is moved to bring an area into view, so its position tells which one is
    // shown.
    Vector3 Place() const { return BoardScene::GameBoard()->Position(); }
    std::string Below(const char* path) const { return menu->Object().Child(path)->Find<engine::Label>()->Text(); }

    // All that the level wants is there.
    void MeetGoals() {
        // No turn is played that would notice the full trackers, so the model is told afterwards
        // that its goals are met.
        for (auto& goal : level->GoalTrackers) goal->SetProgress(goal->MyGoal.Value, 0);
        level->HandleGoalsMet();
    }

    Ref<InGameModel> level;
    Ref<InGameView> view;
    Ref<InGameMenuController> menu;
};

// Each result that a level reports.
class Results : public IAnalytics {
public:
    // Writes a line such as "win 5", the result and the moves left. A round that is reported twice
    // leaves two lines.
    void RoundEnd(const RoundReport& round) override {
        lines.push_back(std::string(engine::NameOf(round.result)) + " " + std::to_string(round.movesLeft));
    }
    std::vector<std::string> lines;
};
const engine::Register<Results> results("Results");

// ---------------------------------------------------------------------- Where the board stands

TEST_F(LevelInPlayTest, ABoardOfOneAreaStandsInItsPlaceFromTheStart) {
    Enter("mt_1", 7);
    EXPECT_EQ(Place(), Vector3(-3.5f, 196, 0));
    // The number of the level is padded to two digits.
    EXPECT_EQ(Below("MainCanvas/Screen/Score/Level"), "07");
    EXPECT_FALSE(menu->PhasePanelLandscape->PhaseBarObject->Active());
    float start = float(engine::Time->GameTime());
    // A board with several areas stays in PREVIEW_BOARD while it shows them. This one has to be
    // past that state within half a second.
    ASSERT_TRUE(engine::RunUntil([] { return BoardStartupManager::GetState() > BoardStartupState::PREVIEW_BOARD; }, 9));
    EXPECT_LT(float(engine::Time->GameTime()) - start, 0.5f) << "nothing slides";
}

TEST_F(LevelInPlayTest, ABoardOfFourAreasShowsThemAllAndMovesOnByOne) {
    // The view begins at the last area. Each hop moves the board down by 7, from 197 to 190, 183
    // and 176, where the first area is in view.
    Enter("ob_19", 19);
    // The last area lies lowest.
    EXPECT_EQ(Place(), Vector3(-3.5f, 197, 0));
    std::vector<int> dividers;
    // The phase bar lies among the same children but divides nothing, so it is left out.
    for (auto& each : menu->Object().Child("MainCanvas/Screen/Areas")->Children())
        if (each != menu->PhasePanelLandscape->PhaseBarObject)
            dividers.push_back(int(each->Find<engine::UIRect>()->Position().x));
    EXPECT_EQ(dividers, (std::vector<int>{0, 53, 106, 159}));
    ASSERT_TRUE(
        engine::RunUntil([] { return BoardStartupManager::GetState() == BoardStartupState::PREVIEW_BOARD; }, 9));
    std::vector<float> stops;
    for (int hop = 1; hop <= 3; hop++) {
        // A hop takes two seconds. The first two stops get some tolerance, since the measured
        // frame may not be the exact end of a hop. The last one is checked a few frames later and
        // has to be exact.
        engine::RunSeconds(2);
        stops.push_back(Place().y);
    }
    engine::RunFrames(4);
    EXPECT_EQ(Place(), Vector3(-3.5f, 176, 0));
    EXPECT_NEAR(stops[0], 190, 0.3f);
    EXPECT_NEAR(stops[1], 183, 0.3f);
    ASSERT_TRUE(engine::RunUntil([] { return BoardStartupManager::IsPlayable(); }, 20));

    // Counts the marks that are switched on. Children without such a mark are passed over.
    auto passed = [this] {
        int count = 0;
        for (auto& each : menu->Object().Child("MainCanvas/Screen/Areas")->Children())
            if (auto mark = each->Child("Passed")) count += mark->Active();
        return count;
    };
    EXPECT_EQ(passed(), 0);
    // Play goes the other way than the preview: the board rises from 176 to 183 in two seconds, so
    // it stands at 179.5 after one.
    level->InitNextFocalPoint();
    engine::RunSeconds(1);
    EXPECT_NEAR(Place().y, 179.5f, 0.1f) << "half of the way after half of the time";
    engine::RunSeconds(1.1f);
    EXPECT_EQ(Place(), Vector3(-3.5f, 183, 0));
    EXPECT_EQ(passed(), 1);

    // One that lies around the same middle doesn't hold the player up.
    auto& areas = *level->MyBoardModel->Areas.FocalPoints;
    areas[2]->Point = areas[1]->Point;
    // Both areas now have the same point, so the board has nowhere to slide. The turn still has to
    // come back to AWAITING_MOVE instead of waiting for an arrival.
    level->InitNextFocalPoint();
    EXPECT_TRUE(engine::RunUntil([&] { return level->MyBoardModel->MyState() == BoardState::AWAITING_MOVE; }, 20));
}

// Ducks below the ice, the ice, and purple pieces.
TEST_F(LevelInPlayTest, WhatLeavesTheBoardInItsOwnWayFliesToItsGoal) {
    Enter("mt_66", 66);
    auto& panel = *menu->GoalPanelLandscape;
    // The popsicle is the first goal, so it flies to the first view of the row and not to the
    // panel's separate single view.
    EXPECT_EQ(BoardScene::GetGoalPos(BlockTypes::POPSICLE), panel.GoalTrackerViews[0]->GetGoalImagePosition());
    EXPECT_NE(BoardScene::GetGoalPos(BlockTypes::POPSICLE), panel.GoalTrackerView->GetGoalImagePosition());
}

// Its bunnies wait in the last of three areas, and one more in the second.
TEST_F(LevelInPlayTest, ArrowsShowWherePetsLeaveOnceTheirAreaIsInPlay) {
    EnterAndStart("mt_30", 30);
    // Puts a pet into the second area, so that this one has a reason to show arrows too.
    level->MyBoardModel->GetTile(4, 12)->ReplaceBlock(TileModel::SWAP_LAYER, NewBlock("drop"), 0);
    auto arrows = [] {
        return std::ranges::count_if(engine::FindComponents<EffectController>(),
                                     [](auto& effect) { return effect->Object().Name().starts_with("Exit"); });
    };
    std::vector<std::ptrdiff_t> seen{arrows()};
    // Three seconds are enough for the slide to end before the arrows are counted. The third count
    // is 9 again and not 18, so arrows don't add up from area to area.
    while (seen.size() < 3) {
        level->InitNextFocalPoint();
        engine::RunSeconds(3);
        seen.push_back(arrows());
    }
    EXPECT_EQ(seen, (std::vector<std::ptrdiff_t>{0, 9, 9}));
}

// ---------------------------------------------------------------------- Goals and words

TEST_F(LevelInPlayTest, ARaceHasItsTrophyBehindTheGoalsAndAPieceMayCountForMore) {
    EnterAndStart("ob_9");
    auto make = [&](BlockColors color) {
        return std::make_shared<GoalTrackerModel>(*level,
                                                  Goal{.Color = color, .BlockType = BlockTypes::MATCH, .Value = 12}, 0);
    };
    level->GoalTrackers = {make(BlockColors::BLUE), make(BlockColors::RED), make(BlockColors::GREEN)};
    // The trackers were replaced directly in the model, so the panel has to be told to build its
    // row again.
    level->GoalsChangedEvent.Invoke();
    auto& row = menu->GoalPanelLandscape->GoalTrackerViews;
    std::vector<std::string> texts;
    // A view that isn't in use reads "hidden", so the comparison also proves that a fourth view is
    // shown behind the three goals.
    for (auto& each : row) texts.push_back(each->Object().Active() ? each->GoalText->Text() : "hidden");
    EXPECT_EQ(texts, (std::vector<std::string>{"12", "12", "12", "11"})) << "and eleven shoes bring the tortoise home";
    EXPECT_EQ(row[3]->GoalImage->GetPicture(), engine::Resources->Load<engine::Picture>("Pictures/Board/ToTheFlag"));

    // Five at once leave 12 - 5 = 7. The text changes in one go after about a second, so it is
    // read shortly before and shortly after.
    level->GoalTrackers[0]->SetProgress(5, 0);
    engine::RunSeconds(0.95f);
    EXPECT_EQ(row[0]->GoalText->Text(), "12");
    engine::RunSeconds(0.1f);
    EXPECT_EQ(row[0]->GoalText->Text(), "7");
}

TEST_F(LevelInPlayTest, LongCascadesArePraisedAndNoWordComesTwice) {
    EnterAndStart("mt_1");
    // Hides the word after reading it, so that a word from an earlier call can't pass for a new
    // one.
    auto said = [&](int cascades) {
        menu->AnimateWordPopup(cascades);
        engine::RunFrames(2);
        std::string word = menu->ComplimentaryObject->Active() ? menu->ComplimentaryText->Text() : "";
        menu->ComplimentaryObject->SetActive(false);
        return word;
    };
    // Five cascades get no word, and six are the first that do.
    EXPECT_EQ(said(5), "");
    EXPECT_NE(said(6), "");
    // A set drops repeats, so three calls that fill it with three words prove that none came
    // twice.
    std::set<std::string> high{said(8), said(9), said(8)};
    EXPECT_EQ(high, (std::set<std::string>{"Spectacular!", "Stunning!", "Wonderful!"}));
    level->MyBoardModel->SetTopState(BoardModel::TopBoardState::GAMEOVER);
    EXPECT_EQ(said(8), "");
}

TEST_F(LevelInPlayTest, NobodyIsPraisedBehindTheMenuThatSaysThatNoMovesAreLeft) {
    EnterAndStart("mt_1");
    auto& board = *level->MyBoardModel;
    // With no moves left, the end of the turn opens the menu. The report of the cascades comes
    // after that, and its eight would otherwise be enough for praise.
    level->MyMovesModel->DebugSetMovesLeft(0);
    board.BalanceDoneEvent.Invoke();
    board.CascadeFinishedEvent.Invoke(8);
    engine::RunFrames(2);
    EXPECT_TRUE(IsOpen(GameConst::Menu_OutOfMovesMenu));
    EXPECT_FALSE(menu->ComplimentaryObject->Active());
}

// The same wish is pending whenever the menu asks, so it can be shown as often as the test needs.
struct Wishes : IChatService {
    std::optional<ChatMessageModel> GetPendingRequest() override {
        return ChatMessageModel{.Type = ChatType::RequestGift, .Id = "wish", .SenderId = "oskar", .Data = "ROCKET:1"};
    }
};
// Holds the answers back instead of giving them at once, so the test decides when a request ends
// and whether it succeeds.
struct Gifts : IClanGiftingService {
    int RemainingGifts(std::string_view) const override { return left; }
    void FulfillRequest(std::string_view, std::string_view, std::function<void(bool)> answer) override {
        answers.push_back(std::move(answer));
    }
    int left = 1;
    std::vector<std::function<void(bool)>> answers;
};

// As in the chat of the clan.
TEST_F(LevelInPlayTest, AMembersWishIsGrantedOnceAndOnlyWithAGiftThatIsLeft) {
    EnterAndStart("mt_1");
    auto gifts = std::make_shared<Gifts>();
    ServiceManager::SetClanGiftingService(gifts);
    ServiceManager::SetChatService(std::make_shared<Wishes>());
    auto& button = menu->ChatItemSendButton;
    // The button also shows when no gift is left, but can't be pressed then.
    auto ask = [&](int left) {
        gifts->left = left;
        menu->HandleChatRequest();
        ASSERT_TRUE(button->Object().ActiveInTree());
        EXPECT_EQ(button->Interactable(), left > 0);
    };
    auto tap = [&] {
        // Like a player, this can press only what is on the screen.
        if (button->Object().ActiveInTree()) button->Press();
    };
    ask(0);
    ask(1);
    tap();
    tap();
    // Two quick taps may send only one request. Another becomes possible when the first has
    // failed.
    ASSERT_EQ(gifts->answers.size(), 1u);
    gifts->answers[0](false);
    tap();
    ASSERT_EQ(gifts->answers.size(), 2u) << "it may be tried again";
    // Somebody else asks before the answer comes.
    ask(1);
    // This answer belongs to the former wish and must not take away the button of the one that has
    // come since.
    gifts->answers[1](true);
    EXPECT_TRUE(button->Object().ActiveInTree());
    menu->AnimateWinPopup();
    // Hides the box first, so that the check shows whether the next request would bring it back.
    menu->ChatRequestBox->SetActive(false);
    menu->HandleChatRequest();
    EXPECT_FALSE(menu->ChatRequestBox->Active()) << "the win is celebrated, and Skip lies there";
}

TEST_F(LevelInPlayTest, TheLastMovesThrobOnceALessonHasPutTheirCounterBack) {
    EnterAndStart("mt_3");
    auto lesson = menu->Object().FindBelow<ForegroundManipulator>();
    lesson->MoveToForegroundCanvas(ForegroundManipulator::MoveableTutorialItem::MovesPanel);
    menu->ShowLowMoves(true);
    engine::RunSeconds(1);
    lesson->RestoreAllItemsToOriginalHierarchy();
    engine::RunSeconds(0.2f);
    // The first call came while the counter was on the lesson's canvas. It must not make this one
    // count as already done, or the counter would stay still in its old place.
    menu->ShowLowMoves(true);
    engine::RunSeconds(0.4f);
    EXPECT_GT(menu->MovesPanelLandscape->Object().LocalScale().x, 1.01f);
}

TEST_F(LevelInPlayTest, BoughtMovesTickUpOneByOne) {
    EnterAndStart("mt_1");
    auto& moves = *menu->MovesPanelLandscape;
    auto shown = [&] { return std::stoi(moves.MovesLabel->Text()); };
    int before = shown();
    // Changes what is shown and not the model. The number rises by one about every 0.2 seconds, so
    // it has gained 3 after 0.6 seconds and all 5 after 1.6.
    menu->SetMovesCounters(before, before + 5, 0);
    engine::RunSeconds(0.6f);
    EXPECT_EQ(shown(), before + 3);
    engine::RunSeconds(1);
    EXPECT_EQ(shown(), before + 5);
    // Moves won in play are there at once.
    level->MyMovesModel->AddBonusMoves(2, 0);
    engine::RunFrames(2);
    // The model never had the five moves from above, so its own two lead to before + 2 and not to
    // before + 7.
    EXPECT_EQ(shown(), before + 2);
    // Also when the next one is made before they show.
    level->MyMovesModel->AddBonusMoves(1, 1);
    engine::RunSeconds(0.5f);
    // Uses a move while the last bonus is still waiting for its delay of one second. The model
    // then holds before + 2 + 1 - 1, and the late update must not bring back the higher number.
    level->MyMovesModel->UseFanFareMove();
    engine::RunSeconds(1);
    EXPECT_EQ(shown(), before + 2);
}

// ---------------------------------------------------------------------- Won

class WonLevelTest : public LevelInPlayTest {
protected:
    // The moves are set before the goals are met, since the report carries the number at the
    // moment of the win. The listener is also in place by then, so that it gets every report that
    // the win causes.
    void Win(int movesLeft) {
        EnterAndStart("mt_1");
        heard = std::make_shared<Results>();
        ServiceManager::SetAnalytics(heard);
        level->MyMovesModel->DebugSetMovesLeft(movesLeft);
        MeetGoals();
    }
    std::shared_ptr<Results> heard;
};

TEST_F(WonLevelTest, TheMovesThatAreLeftFlyOntoTheBoardAndTheLevelIsWonOnce) {
    Win(5);
    double start = engine::Time->GameTime();
    std::vector<float> shots;
    float fired = 0;
    auto now = [&] { return std::round(float(engine::Time->GameTime() - start) * 100) / 100; };
    level->MyMovesModel->MovesLeftChangedEvent.Register(engine::Nobody,
                                                        [&](int, int, float) { shots.push_back(now()); });
    // Notes only the first time that the board starts to break pieces, which comes after all the
    // moves have flown.
    level->MyBoardModel->BoardStateChangeEvent.Register(engine::Nobody, [&](BoardState state) {
        if (state == BoardState::REDUCING && fired == 0) fired = now();
    });
    int score = level->MyScoreModel->Score();
    engine::RunSeconds(3.5f);
    // Five moves at 2500 points each, paid before anything on the board goes off.
    EXPECT_EQ(level->MyScoreModel->Score() - score, 12500);
    ASSERT_EQ(shots.size(), 5u);
    // The first move leaves 2.5 seconds after the win and the others follow at 0.15 seconds, so
    // the fifth leaves at 3.1.
    for (int i = 0; i < 5; i++) EXPECT_NEAR(shots[std::size_t(i)], 2.5f + 0.15f * float(i), 0.03f);
    EXPECT_TRUE(heard->lines.empty());
    // Somebody else may think that it is over.
    view->onCloseOutOfMoves();
    ASSERT_TRUE(engine::RunUntil([&] { return !heard->lines.empty(); }, 40));
    EXPECT_EQ(PlayerState::GetLevelRecord("mt_1")->Score, level->MyScoreModel->Score());
    EXPECT_NEAR(fired, 4.75f, 0.04f);
    // Gives a second report time to appear, which closing the level as lost during the fanfare
    // could have caused. The 5 is the number of moves at the win, although the fanfare has used
    // them all.
    engine::RunSeconds(2);
    EXPECT_EQ(heard->lines, std::vector<std::string>{"win 5"});
}

TEST_F(WonLevelTest, ASkipEndsItAtOnceAndForGood) {
    Win(10);
    // By 2.9 seconds the moves due at 2.5, 2.65 and 2.8 have left, so about 7 of the 10 remain and
    // the skip falls into the middle of the fanfare.
    engine::RunSeconds(2.9f);
    int left = level->MyMovesModel->MovesLeft();
    EXPECT_LT(left, 10);
    EXPECT_GT(left, 4);
    // Keeps the moves alive on their own, because the level may be gone when they are looked at
    // six seconds after the skip.
    std::shared_ptr<MovesModel> moves = level->MyMovesModel;
    menu->SkipBonusCascade();
    EXPECT_EQ(heard->lines, std::vector<std::string>{"win 10"});
    engine::RunSeconds(6);
    // Moves that were still due must not leave after the skip, and the result that was reported
    // inside the call must remain the only one.
    EXPECT_EQ(moves->MovesLeft(), left);
    EXPECT_EQ(heard->lines.size(), 1u);
}

TEST_F(WonLevelTest, TheButtonToSkipIsThereOnlyWhileThereIsSomethingToSkip) {
    ReachWorld();
    PlayerState::SetMaxLevelCompleted(3);
    Win(5);
    // The menu may go away with the level, so it is tested before its button is read.
    auto isShown = [&] { return menu && menu->SkipButton->Active(); };
    engine::RunSeconds(3);
    // At three seconds moves are still leaving, and there is no button yet. It has to be there a
    // second later.
    EXPECT_FALSE(isShown());
    engine::RunSeconds(1);
    EXPECT_TRUE(isShown());
    ASSERT_TRUE(engine::RunUntil([&] { return !heard->lines.empty(); }, 30));
    engine::RunSeconds(0.2f);
    EXPECT_FALSE(isShown());
}

TEST_F(WonLevelTest, WhatCannotBreakKeepsNobodyWaiting) {
    // The row breaker lies below a blanket that wants nine blue drops, which nobody brings.
    // HasPowerUp therefore stays true, and an end that waited for it to change would not come.
    Win(0);
    auto& board = *level->MyBoardModel;
    board.Blankets.OnBoard.push_back(std::make_shared<BlanketModel>(
        board, 0, 0, 2, 2, Goal{.Color = BlockColors::BLUE, .BlockType = BlockTypes::DROP, .Value = 9}));
    board.GetTile(0, 0)->AddBlock(NewBlock("any_row_breaker"));
    EXPECT_TRUE(board.Fanfare.HasPowerUp());
    ASSERT_TRUE(engine::RunUntil([&] { return !heard->lines.empty(); }, 30));
    EXPECT_EQ(heard->lines, std::vector<std::string>{"win 0"});
}

TEST_F(WonLevelTest, SpecialPiecesGoOffAlsoAfterTheLastMove) {
    Win(0);
    auto& board = *level->MyBoardModel;
    auto bomb = NewBlock("any_bomb_breaker");
    ASSERT_TRUE(bomb);
    board.GetTile(3, 3)->AddBlock(bomb);
    int broken = 0, coins = 0;
    board.BlockBreakEvent.Register(engine::Nobody, [&](TileModel*, BlockModel* piece, bool, float) {
        broken++;
        coins += piece->Has(BlockModel::BlockModifier::COIN);
    });
    engine::RunSeconds(3);
    // These moves arrive after the win, when none were left. They must not be turned into pieces
    // with coins.
    level->MyMovesModel->AddBonusMoves(2, 0);
    ASSERT_TRUE(engine::RunUntil([&] { return !heard->lines.empty(); }, 30));
    // The bomb takes at least the three by three cells around it.
    EXPECT_GE(broken, 9);
    EXPECT_EQ(coins, 0) << "only the moves that were left are paid";
}

TEST_F(WonLevelTest, WithoutItsMenuALevelIsWonAllTheSame) {
    Win(3);
    // Takes away the menu in the middle of the win. The report must not depend on anything that
    // the menu shows or on its button to skip.
    engine::Destroy(&menu->Object());
    ASSERT_TRUE(engine::RunUntil([&] { return !heard->lines.empty(); }, 5));
    EXPECT_EQ(heard->lines, std::vector<std::string>{"win 3"});
}

// ---------------------------------------------------------------------- Lost

TEST_F(LevelInPlayTest, WhoHasNoMovesClosesTheLevelAndTriesAgain) {
    ReachWorld();
    PlayerState::SetMaxLevelCompleted(2);
    EnterAndStart("mt_1");
    auto heard = std::make_shared<Results>();
    ServiceManager::SetAnalytics(heard);
    level->MyMovesModel->TriggerOutOfMovesEvent();
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_OutOfMovesMenu); }, 5));
    // The loss is counted as soon as the menu opens, while the round is reported only when it is
    // closed.
    EXPECT_EQ(PlayerState::GetInt(GameConst::CONSECUTIVE_LOSSES), 1);
    EXPECT_EQ(PlayerState::GetInt(GameConst::CONSECUTIVE_REAL_LOSSES), 1);
    EXPECT_TRUE(heard->lines.empty());
    Press(GameConst::Menu_OutOfMovesMenu, "Close");
    // A second press on the same button must not end the round twice.
    Press(GameConst::Menu_OutOfMovesMenu, "Close");
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_PregameMenu); }, 10));
    EXPECT_EQ(heard->lines.size(), 1u);
    // The moves left follow in the same line, so only the name of the result is compared.
    EXPECT_EQ(heard->lines.front().substr(0, 4), "lose");
    engine::RunSeconds(1);
    Press(GameConst::Menu_PregameMenu, "Play");
    // Waits first for the lost board to stop being playable. Without this, the next wait would be
    // over at once, with the old board.
    ASSERT_TRUE(engine::RunUntil([] { return !BoardStartupManager::IsPlayable(); }, 10));
    ASSERT_TRUE(engine::RunUntil([] { return BoardStartupManager::IsPlayable(); }, 20));
    // The new board has to replace the old one on top of the world, and not lie above it.
    EXPECT_EQ(GameManager->WorldFSM->ListStackStates(), (std::vector<std::string>{"StateBoard", "StateWorld"}));
    EXPECT_EQ(engine::FindComponents<InGameView>().size(), 1u);
}

TEST_F(LevelInPlayTest, AMenuThatIsMissingKeepsNobodyInTheLevel) {
    Ship("Menus/Other.template", "{}");
    // Removed before the level starts, so the menu can't be opened when the moves run out. The
    // level then has to end as lost without anybody closing a menu.
    std::filesystem::remove(folder + "/content/Menus/OutOfMovesMenu.template");
    EnterAndStart("mt_1");
    auto heard = std::make_shared<Results>();
    ServiceManager::SetAnalytics(heard);
    level->MyMovesModel->TriggerOutOfMovesEvent();
    ASSERT_TRUE(engine::RunUntil([&] { return !heard->lines.empty(); }, 3));
    EXPECT_EQ(heard->lines.front().substr(0, 4), "lose");
}

TEST_F(LevelInPlayTest, WhoQuitsIsBackInTheWorldAndHasNotLostAMove) {
    ReachWorld();
    PlayerState::SetMaxLevelCompleted(2);
    EnterAndStart("mt_1");
    auto heard = std::make_shared<Results>();
    ServiceManager::SetAnalytics(heard);
    menu->PauseButton->Press();
    // The second press must not open another menu, because the single Resume below would then
    // leave one of them open.
    menu->PauseButton->Press();
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_SettingsInGameMenu); }, 3));
    Press(GameConst::Menu_SettingsInGameMenu, "Resume");
    engine::RunSeconds(0.5f);
    EXPECT_TRUE(menu->PauseButton->Interactable());
    EXPECT_EQ(level->MyBoardModel->TopState(), BoardModel::TopBoardState::PLAYABLE);
    menu->PauseButton->Press();
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_SettingsInGameMenu); }, 3));
    Press(GameConst::Menu_SettingsInGameMenu, "Quit");
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_QuitMenu); }, 3));
    Press(GameConst::Menu_QuitMenu, "Quit");
    ASSERT_TRUE(Reach(GameState::WORLD, 10));
    EXPECT_EQ(heard->lines.size(), 1u);
    EXPECT_EQ(heard->lines.front().substr(0, 4), "quit");
    // Whoever quits goes straight back to the world, while a loss leads to the menu for another
    // try.
    EXPECT_FALSE(IsOpen(GameConst::Menu_PregameMenu));
}

// ---------------------------------------------------------------------- A path without end

// An event that has so many boards.
class Boards : public ISocialEventsManager {
public:
    // Each question uses up one of the boards, so the test sets in advance how often the path goes
    // on.
    std::string EndOfContentLevel() const override { return left-- > 0 ? "en_2" : ""; }
    // Static, because DefaultService makes the object and the test has none on which to set the
    // number.
    static inline int left;
};

TEST_F(LevelInPlayTest, APathWithoutEndGoesOnFromBoardToBoard) {
    Boards::left = 1;
    const DefaultService<ISocialEventsManager, Boards> events;
    ReachWorld();
    PlayerState::SetMaxLevelCompleted(20);
    EnterAndStart("en_2");
    // Holding the old board keeps its address in use, so a new one can't be taken for it in the
    // comparison below.
    auto first = level->MyBoardModel;
    int moves = level->MyMovesModel->MovesLeft();
    auto lion = BoardScene::Animal()->Anim();
    level->MyMovesModel->DebugSetMovesLeft(1);
    EXPECT_TRUE(lion->GetBool("Worried"));
    // What each board that is passed brings.
    level->MyMovesModel->AddBonusMoves(moves - 1, 0);
    // 1 + (moves - 1) restores the number from the start, which the next board has to carry on
    // unchanged.
    EXPECT_FALSE(lion->GetBool("Worried"));
    auto animal = AnimalHiRes::OnBoard()->BoardAnimation();
    animal->SpawnWindUpBoosters(nullptr, false);
    level->InfinitePathGoalCompletedEvent.Invoke();
    // After one second the boards are still changing and the boosters stay hidden. They appear
    // once the new board is in place.
    engine::RunSeconds(1);
    EXPECT_FALSE(animal->AdditiveBoosters.at(0)->Active()) << "it doesn't slide away with the board";
    engine::RunSeconds(2);
    EXPECT_TRUE(animal->AdditiveBoosters.at(0)->Active());
    EXPECT_NE(level->MyBoardModel, first);
    EXPECT_EQ(level->MyInfinitePathTracker->BoardsCleared, 1);
    EXPECT_EQ(Place(), Vector3(-3.5f, 196, 0));
    ASSERT_TRUE(engine::RunUntil([&] { return level->MyBoardModel->MyState() == BoardState::AWAITING_MOVE; }, 10));
    EXPECT_EQ(level->MyBoardModel->TopState(), BoardModel::TopBoardState::PLAYABLE);
    EXPECT_EQ(level->MyMovesModel->MovesLeft(), moves);
    // The view of the old board has to be destroyed, not just moved out of sight.
    EXPECT_EQ(engine::FindComponents<BoardView>().size(), 1u);
    engine::RunSeconds(3);
    // Raised on the new board, so an animal that still listened to the old one would not react.
    level->MyBoardModel->CascadeFinishedEvent.Invoke(8);
    EXPECT_EQ(lion->State(), "GB_React_Amazing_Left_01") << "he follows the new board";
    auto charge = [] { return AnimalBoosterMeter::instance()->FillAmountText->Text(); };
    auto before = charge();
    BlockModel piece(BlockColors::ORANGE, BlockTypes::MATCH);
    level->MyBoardModel->BlockBreakEvent.Invoke(nullptr, &piece, false, 0);
    engine::RunSeconds(1);
    EXPECT_NE(charge(), before) << "and so does his meter";

    // The event is over while the player thinks about a booster.
    MenuManager->PushMenu(GameConst::Menu_PowerupPurchaseMenu, true);
    // The one further board was used up by the first goal, so this one leads back to the world.
    // The open menu must neither hold that up nor stay behind.
    level->InfinitePathGoalCompletedEvent.Invoke();
    EXPECT_TRUE(Reach(GameState::WORLD, 10));
    EXPECT_FALSE(IsOpen(GameConst::Menu_PowerupPurchaseMenu));
}

// ---------------------------------------------------------------------- At rest

// Won and lost by turns. What a level leaves behind would add up.
TEST_F(LevelInPlayTest, FiftyLevelsInARowLeaveNothingBehind) {
    // Three seconds let delayed clean-up finish. After that it counts the components, hidden ones
    // included, the scheduled steps that are alive, and the handlers on events that outlast a
    // level.
    auto count = [] {
        engine::RunSeconds(3);
        return std::tuple(engine::FindComponents<Component>(Hidden::Include).size(), engine::Schedule->Live(),
                          GlobalEvent->BoardAnimalReturned.Count() + GlobalEvent->Tick.Count() +
                              GlobalEvent->LevelIntroReady.Count() + GlobalEvent->MovesPurchased.Count());
    };
    decltype(count()) afterTheSecond;
    // The first round may create things that stay for good, so the state after the second is the
    // measure. Odd rounds are won and even ones lost, so the second and the fiftieth end in the
    // same way and can be compared.
    for (int played = 1; played <= 50; played++) {
        EnterAndStart("mt_1");
        // Animals stroll and mutter by chance.
        if (played == 1) GameManager->CurrentWorld->Animals.Shutdown();
        // Touches the animal right before the level closes, so that whatever this starts has to be
        // cleaned up as well.
        engine::FindComponent<AnimalPoke>()->Poke();
        view->CompleteGame(played % 2, false);
        ASSERT_TRUE(Reach(GameState::WORLD, 20));
        if (played == 2) afterTheSecond = count();
    }
    EXPECT_EQ(count(), afterTheSecond);
}

TEST_F(LevelInPlayTest, ALevelAtRestAllocatesNothing) {
    EnterAndStart("mt_1");
    // Hints could disturb the quiet, so they are switched off both in the options and on the board
    // that is already running.
    PlayerState::SetValue("options.useHints", false);
    level->MyBoardModel->DisableHintSystem();
    // Lets everything that the start has set going run out, so that the three seconds after it
    // show the idle level alone.
    engine::RunSeconds(8);
    auto before = allocations::Count();
    engine::RunSeconds(3);
    EXPECT_EQ(allocations::Count(), before);
}
}
