/*
 * Checks the panels of the tutorials: what they light up and let react, how presses lead from one
 * to the next, and whether they leave the screen as they found it. Some tests ship a small panel
 * of their own with just the parts they need, others play one that the game has. A shipped panel
 * comes first, then ReachWorld, then EnterLevel where a board is needed, and Play last. The
 * playing panel is the state they share, held by TutorialManager as CurrentlyPlaying.
 */
#include "app/game/current_level.h"
#include "app/player/player_tutorials.h"
#include "board/level/board_util.h"
#include "board/model/tile_model.h"
#include "board/rules/board_model.h"
#include "board/rules/hints/hint.h"
#include "board/screens/board_steps.h"
#include "board/view/board_scene.h"
#include "board/view/board_startup_manager.h"
#include "core/events/global_event.h"
#include "core/util/objects.h"
#include "engine/render/screen.h"
#include "engine/render/text/label.h"
#include "engine/ui/canvas.h"
#include "engine/ui/image.h"
#include "story/tutorials/ftue_object.h"
#include "story/tutorials/ftue_talking_panel.h"
#include "story/tutorials/pointer.h"
#include "story/tutorials/scrim.h"
#include "story/tutorials/tutorial_manager.h"
#include "tests/support/allocations.h"
#include "tests/support/game_test.h"
#include "ui/tutorials.h"
#include "ui/typing_text.h"

namespace {
using Item = ForegroundManipulator::MoveableTutorialItem;

// What a panel of a tutorial shows, lets through and leaves behind.
class TutorialPanelsTest : public GameTest {
protected:
    // The text of more is pasted into the JSON object behind a comma, so it has to be one or more
    // members without braces around them.
    void ShipPanel(const std::string& name, const std::string& more) {
        Ship("Menus/FTUE_Menu/_UsedTutorials/" + name + ".template",
             R"({"template": "Interface/Tutorial", "Term": "tutorial_moves", )" + more + "}");
    }
    // The panel must have an FTUEObject, as the result of Find is followed unasked. The reference
    // holds no longer than the panel itself.
    static FTUEObject& Play(const char* name, bool isSkippable = false) {
        TutorialManager::instance()->PlayTutorial(name, isSkippable, false);
        return *TutorialManager::instance()->CurrentlyPlaying->Find<FTUEObject>();
    }
    static std::string Panel() {
        return TutorialManager::IsPlayingTutorial() ? TutorialManager::instance()->CurrentlyPlaying->Name() : "";
    }
    // Play for a panel that points at cells comes after this, because the cells have to be there.
    // A failed ASSERT leaves just this method and not the test.
    void EnterLevel() {
        GameManager->CurrentLevel = std::make_shared<CurrentLevel>("mt_1", 1, LevelLocation::MAIN);
        GameManager->WorldFSM->PushState(std::make_shared<StateBoard>());
        ASSERT_TRUE(engine::RunUntil([] { return BoardStartupManager::IsPlayable(); }, 20));
    }
};

TEST_F(TutorialPanelsTest, TheSuggestedMoveAloneIsBrightAndReacts) {
    ShipPanel(
        "Coach",
        R"("FTUEAllowInput": {"enabled": true}, "changes": {"Scrim": {"FTUEScrim": {"MyScrimSetting": "ScrimActiveHint"}}})");
    ReachWorld();
    EnterLevel();
    auto& panel = Play("Coach");
    // The move swaps (3, 4) with (3, 3) and so completes the row from x = 2 to 4. Four cells are
    // lit, the match and the one where the tile comes from, but just the two that are swapped
    // react.
    std::vector<Vector2Int> match{{2, 3}, {3, 3}, {4, 3}};
    panel.HintContext = std::make_shared<Hint>(match, std::vector<BlockTypes>(), Hint::RANDOM_MATCH, Vector2Int(3, 4),
                                               Vector2Int(3, 3));
    auto& board = *BoardUtil::BoardModel();
    // One screen of 16:9 and a longer one of 19.5:9, changed while the panel is open, so the holes
    // have to be worked out again.
    for (auto [width, height] : {std::pair(1280, 720), std::pair(2340, 1080)}) {
        engine::Screen->SetSize(width, height);
        engine::RunFrames(5);
        auto& material = *panel.Object().FindBelow<Scrim>()->Image->SharedMaterial();
        std::vector<Vector2Int> bright, reacting;
        board.ForAllActiveTiles([&](const TileModel& tile) {
            Vector3 place = BoardScene::TileCoordToScreenCoord(float(tile.X()), float(tile.Y()), false);
            // A hole keeps its lower edges in x and y and its upper ones in z and w, as parts of
            // the screen. An edge at 0.25 is pixel 320 on a width of 1280 and pixel 585 on 2340.
            for (auto* name : {"_Rect1", "_Rect2", "_Rect3"}) {
                auto hole = material.Vector(name);
                if (place.x > hole.x * float(width) && place.x < hole.z * float(width) &&
                    place.y > hole.y * float(height) && place.y < hole.w * float(height))
                    bright.push_back(tile.BoardPos);
            }
            if (!tile.IsInteractionDisabled) reacting.push_back(tile.BoardPos);
        });
        // The tiles come column by column. A cell under two holes would be listed twice, so
        // overlapping holes fail here as well.
        EXPECT_EQ(bright, (std::vector<Vector2Int>{{2, 3}, {3, 3}, {3, 4}, {4, 3}})) << width;
        EXPECT_EQ(reacting, (std::vector<Vector2Int>{{3, 3}, {3, 4}})) << width;
    }
}

TEST_F(TutorialPanelsTest, AMoveThatThePanelSuggestsReacts) {
    // Here the move comes from the panel's own settings, while the test above hands over a Hint.
    ShipPanel("Own", R"("FTUEAllowInput": {"enabled": true}, "FTUEHintDisplay": {"enabled": true,
        "MyHintDisplaySetting": "MyCustomHint", "SourceCoordinate": {"x": 4, "y": 4}, "DestinationCoordinate": {"x": 4, "y": 5}})");
    ReachWorld();
    EnterLevel();
    Play("Own");
    // Gives the panel time to let its two cells react before the board is asked.
    engine::RunFrames(2);
    EXPECT_TRUE(BoardUtil::BoardModel()->Swap(4, 4, 4, 5));
}

TEST_F(TutorialPanelsTest, HandAndLightFindASingleCell) {
    ShipPanel(
        "Point",
        R"("changes": {"Scrim": {"FTUEScrim": {"CustomMaskCoordinates2": [{"x": 4, "y": 5}]}}, "Pointer": {"active": true, "FTUEPointer": {
        "MyPointerSetting": "PointToTile", "SourceCoordinate": {"x": 4, "y": 5}}}})");
    ReachWorld();
    EnterLevel();
    auto& panel = Play("Point").Object();
    engine::RunFrames(2);
    // The hand belongs half a cell away from the middle of (4, 5), at y 4.5. The last argument
    // picks the space: false gave pixels above, true gives the one that objects have their
    // positions in.
    auto cell = BoardScene::TileCoordToScreenCoord(4, 4.5f, true);
    EXPECT_LT(Distance(panel.FindBelow<Pointer>()->Object().Position(), cell), 0.3f);
    auto& material = *panel.FindBelow<Scrim>()->Image->SharedMaterial();
    // A rectangle that isn't needed lies exactly on the first one, so two equal ones mean a single
    // hole.
    EXPECT_EQ(material.Vector("_Rect1"), material.Vector("_Rect2")) << "nothing else is bright";
}

TEST_F(TutorialPanelsTest, ItIsSeenOnceEverythingHasItsPlace) {
    ReachWorld();
    auto group = Play("PlayButton-2").Object().Find<engine::CanvasGroup>();
    // No frame has run since Play, so the parts may not have their places yet, and a visible panel
    // would be seen to jump.
    EXPECT_EQ(group->Alpha, 0);
    engine::RunFrames(1);
    EXPECT_EQ(group->Alpha, 1);
}

TEST_F(TutorialPanelsTest, TheButtonWakesLaterWhereNothingCanBeSkipped) {
    ReachWorld();
    for (bool isSkippable : {false, true}) {
        auto& panel = Play("basic_match_moves", isSkippable);
        auto button = CGUtil::FindChildRecursive(&panel.Object(), "ContinueButton")->Find<engine::Button>();
        // The button wakes at about 1.5 seconds, or at 0.5 where the tutorial can be skipped. The
        // checks lie on both sides of that, at 1.45 and 1.6 or at 0.45 and 0.6.
        engine::RunSeconds(isSkippable ? 0.45f : 1.45f);
        EXPECT_FALSE(button->Interactable()) << isSkippable;
        engine::RunSeconds(0.15f);
        EXPECT_TRUE(button->Interactable()) << isSkippable;
    }
}

TEST_F(TutorialPanelsTest, TheFirstPressShowsTheTextAndTheNextLeadsOn) {
    // With a whole second for a letter, the text can't finish by itself before the second press at
    // 0.6 seconds.
    ShipPanel(
        "Talk",
        R"("FTUEObject": {"NextTutorial": "Last"}, "FTUETalkingPanel": {"TutorialCompleteKey": "Talk", "FeatureUnlockKey": "talking"},
        "changes": {"Screen/BottomPanel/Text": {"AutoTypingText": {"LetterDelay": 1}}})");
    ShipPanel("Last", R"("FTUETalkingPanel": {"TutorialCompleteKey": "Last", "FeatureUnlockKey": "silence"})");
    ReachWorld();
    // Counts the ends of the sequence: going on to the next panel must not add one, but the end of
    // the last panel must.
    int ended = 0;
    GlobalEvent->DialogSequenceEnded.Register(engine::Nobody, [&] { ended++; });
    auto talk = Play("Talk").Object().Find<FTUETalkingPanel>();
    engine::RunSeconds(0.3f);
    // Too early: a press at 0.3 seconds changes nothing, while the one at 0.6 completes the text.
    talk->PanelPressed();
    EXPECT_FALSE(talk->TypingText->IsDone);
    engine::RunSeconds(0.3f);
    talk->PanelPressed();
    EXPECT_TRUE(talk->TypingText->IsDone);
    // Time enough for a change of panels, so this shows that the press which completed the text
    // didn't lead on as well.
    engine::RunFrames(3);
    EXPECT_EQ(Panel(), "Talk");
    talk->PanelPressed();
    engine::RunFrames(3);
    EXPECT_EQ(Panel(), "Last");
    EXPECT_TRUE(PlayerState::IsTutorialCompleted("Talk"));
    // The feature is recorded apart from the panel, so it is asked for with an empty tutorial key.
    EXPECT_TRUE(PlayerState::IsTutorialCompleted("", "talking"));
    EXPECT_EQ(ended, 0);
    // This way out ends the panel at once, with no frame in between and the text unfinished. It
    // records the tutorial but not the feature.
    TutorialManager::instance()->CurrentlyPlaying->Find<FTUETalkingPanel>()->PanelPressedNoAnimal();
    EXPECT_EQ(Panel(), "");
    EXPECT_TRUE(PlayerState::IsTutorialCompleted("Last"));
    EXPECT_FALSE(PlayerState::IsTutorialCompleted("", "silence"));
    EXPECT_EQ(ended, 1);
    // The listener refers to the local ended, which is gone after this test, so it must not be
    // called any more.
    GlobalEvent->DialogSequenceEnded.Clear();
}

TEST_F(TutorialPanelsTest, WhileItsButtonSleepsTheFirstPressLeadsNowhere) {
    ReachWorld();
    auto talk = Play("PlayButton-1").Object().Find<FTUETalkingPanel>();
    // The limit keeps the press before 1.5 seconds, when the button wakes, so it meets a finished
    // text and a sleeping button.
    ASSERT_TRUE(engine::RunUntil([&] { return talk->TypingText->IsDone; }, 1.49f));
    talk->PanelPressed();
    engine::RunFrames(3);
    EXPECT_EQ(Panel(), "PlayButton-1") << "the player has hardly seen the last letter";
    talk->PanelPressed();
    engine::RunFrames(3);
    EXPECT_EQ(Panel(), "PlayButton-2");
}

TEST_F(TutorialPanelsTest, LiftedButtonsComeBackToTheirPlaces) {
    ReachWorld();
    engine::RunSeconds(1);
    auto hud = MenuManager->GetMenu(GameConst::Menu_StatusBanner);
    auto row = CGUtil::FindChildRecursive(hud, "Places");
    auto parts = hud->Find<ForegroundManipulator>();
    // Order, names, visibility and places in one text, so a single comparison finds any of them
    // changed. Places are cut to thousandths, and a hidden child is listed without one. The 0.2
    // seconds let the row settle first.
    auto look = [&] {
        engine::RunSeconds(0.2f);
        std::string all;
        for (auto& child : row->Children())
            all += child->Name() +
                   (child->Active() ? " at " + std::to_string(int(child->Position().x * 1000)) : " hidden") + "\n";
        return all;
    };
    // The journal's button shows, the one beside it is hidden.
    ASSERT_TRUE(parts->GuideButton->Object().Active());
    parts->CustomizeButton->Object().SetActive(false);
    std::string before = look();
    auto tutorials = TutorialManager::instance();
    // The panel ends, or somebody destroys it, before another screen has opened or after that.
    for (auto [isDestroyed, hasNextScreen] : {std::pair(false, false), {false, true}, {true, false}, {true, true}}) {
        // Set again in each round, because two of the four take it away.
        tutorials->MyForegroundManipulator = parts;
        Play("InteractIntro-2");
        // One button that shows and one that is hidden are lifted together; lifting must not make
        // the hidden one appear.
        for (auto item : {Item::AdventureGuide, Item::CustomizeButton}) tutorials->ForceMoveItemToForeground(item);
        engine::RunFrames(2);
        EXPECT_TRUE(Tutorials::HasTutorials());
        EXPECT_EQ(parts->GuideButton->GetCanvas()->SortingLayer, "AboveFTUE");
        EXPECT_TRUE(parts->GuideButton->Object().ActiveInTree());
        EXPECT_FALSE(parts->CustomizeButton->Object().ActiveInTree());
        // The manager no longer knows the parts, as after a change of screens, and yet the buttons
        // have to find their way back.
        if (hasNextScreen) tutorials->MyForegroundManipulator = nullptr;
        // Destroying the panel goes past EndCurrentTutorial, so putting things back can't depend
        // on that call alone.
        if (isDestroyed)
            engine::Destroy(tutorials->CurrentlyPlaying);
        else
            TutorialManager::EndCurrentTutorial();
        EXPECT_EQ(look(), before) << isDestroyed << hasNextScreen;
        EXPECT_FALSE(Tutorials::HasTutorials());
    }
    // Nobody sees the row just now.
    row->SetActive(false);
    parts->MoveToForegroundCanvas(Item::AdventureGuide);
    row->SetActive(true);
    // The button was lifted while its row was hidden, so it stays unseen until it is restored,
    // even though the row shows again.
    EXPECT_FALSE(parts->GuideButton->Object().ActiveInTree());
    parts->RestoreAllItemsToOriginalHierarchy();
    EXPECT_EQ(look(), before);
    // Another screen takes the place of this one as soon as the panel ends.
    parts->MoveToForegroundCanvas(Item::AdventureGuide);
    parts->RestoreAllItemsToOriginalHierarchy();
    // Follows the restoring with no frame in between. Whatever of it is left for a later frame
    // must survive that the object is switched off for a while.
    parts->Object().SetActive(false);
    engine::RunSeconds(0.2f);
    parts->Object().SetActive(true);
    EXPECT_EQ(look(), before);
}

TEST_F(TutorialPanelsTest, ACancelledHandStaysWhereItIs) {
    // Drops the game that the fixture has set up, since a bare hand is enough, and stepped time
    // makes the moments below fall into the same phase in each run.
    engine::ResetEngine();
    engine::Time->SetStepped(true);
    auto hand = SceneObject::Make("Hand");
    auto image = hand->Add<engine::Image>();
    auto pointer = hand->Add<Pointer>();
    // While it glides, fades, and waits.
    for (float seconds : {0.2f, 0.6f, 1.f}) {
        // The same pointer is used again, so this also shows that a cancelled one can start anew.
        pointer->AnimateBetween(Vector3(), Vector3(3, 0, 0));
        engine::RunSeconds(seconds);
        pointer->CancelAnimations();
        Vector3 place = hand->Position();
        // Long enough for a movement or a fade that wasn't really cancelled to show.
        engine::RunSeconds(2);
        EXPECT_EQ(hand->Position(), place) << seconds;
        // Cancelling in the middle of a fade has to make the hand fully visible again.
        EXPECT_EQ(image->Alpha(), 1) << seconds;
    }
}

TEST_F(TutorialPanelsTest, AtRestItAllocatesNothing) {
    ShipPanel(
        "Swap",
        R"("FTUEHintDisplay": {"enabled": true, "MyHintDisplaySetting": "NoHint"}, "changes": {"Pointer": {"active": true, "FTUEPointer": {
        "MyPointerSetting": "MoveFromOneTileToAnother", "SourceCoordinate": {"x": 4, "y": 4}, "DestinationCoordinate": {"x": 4, "y": 5}}}})");
    ReachWorld();
    EnterLevel();
    // How much is allocated in three seconds of play.
    auto count = [] {
        auto before = allocations::Count();
        engine::RunSeconds(3);
        return allocations::Count() - before;
    };
    // Lets the board finish what it does at its start, which would make the first count too high.
    engine::RunSeconds(5);
    // The board may allocate something at rest by itself, so the panel is measured against this
    // number and not against zero.
    auto without = count();
    Play("Swap");
    // Building the panel and the first rounds of its hand may allocate, so they pass before the
    // count begins.
    engine::RunSeconds(5);
    EXPECT_LE(count(), without);
}
}
