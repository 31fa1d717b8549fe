/*
 * Plays through the choice of a look for a garden gate, from the event that starts it to the state
 * that is stored. Place builds the world and the gate, ChooseFirst settles the first look, and
 * RedoTaskVisual or a tap in the customization mode opens the widget again. The tests then compare
 * what stands there, through Seen, with the coins and the task state. Effects take time, so the
 * clock has to run between a press and a check. After Restart the gate is gone and Place must be
 * called again.
 */
#include "app/config/game_config.h"
#include "app/config/world/choice_task_costs.h"
#include "app/game/game_manager.h"
#include "app/store/coin_currency.h"
#include "app/store/player_currency.h"
#include "core/constants/menus.h"
#include "core/events/global_event.h"
#include "core/util/display.h"
#include "engine/base/clock.h"
#include "engine/ui/canvas.h"
#include "tests/world/world_test.h"
#include "ui/camera_manager.h"
#include "ui/menu_manager.h"
#include "world/choice_task.h"
#include "world/choices/customization_choice.h"
#include "world/choices/customization_mode_menu.h"
#include "world/choices/customization_widget.h"
#include "world/task_state_manager.h"

namespace {

using engine::Ref, engine::SceneObject, engine::Vector3;

// A gate with three looks. The first one is free, the second one costs 100 coins.
class ChoicesTest : public WorldTest {
protected:
    // Empties one of the two coin purses and fills the other, so the sum the tests see is exactly
    // the given number. The frames at the end let the gate start before anybody asks it for its
    // looks.
    void Place(int coins) {
        BeginWorld();
        MenuManager->Init();
        CoinCurrency::Set(true, 0);
        CoinCurrency::Set(false, coins);
        gate = engine::Instantiate(engine::Resources->Load<engine::Template>("World/GardenGate"))->Find<ChoiceTask>();
        engine::RunFrames(2);
    }
    // Looks the menu up anew at each call, and gives null both without a menu and without a widget
    // in it. So a test can ask at any time whether it is still open.
    static Ref<CustomizationWidget> Widget() {
        auto menu = MenuManager->GetMenu(GameConst::Menu_CustomizationWidget);
        return menu ? menu->Find<CustomizationWidget>() : nullptr;
    }
    // A failed ASSERT leaves only this function, not the test that called it. The two frames more
    // let the widget settle before it is pressed.
    static void WaitForWidget() {
        ASSERT_TRUE(engine::RunUntil([] { return bool(Widget()); }, 15));
        engine::RunFrames(2);
    }
    // Opens the widget through the story's event and confirms the look with this index. The look
    // has to be affordable, or the widget stays open. Five seconds let the effects and the story
    // end, so that callers begin at rest.
    void ChooseFirst(int index) {
        GlobalEvent->PlayTaskVisualEvent.Invoke("ch1_liamdoor");
        WaitForWidget();
        Widget()->ClosePressed();
        EXPECT_TRUE(Widget()) << "a first choice can't be put off";
        Widget()->ChoicePressed(index);
        Widget()->SubmitPressed();
        engine::RunSeconds(5);
    }
    // Joins the names of the looks that are visible, and "Ruin" while the old gate stands. Two
    // looks at once would give something like "OakBlue", so a comparison with one name also proves
    // that the others are hidden.
    std::string Seen() const {
        std::string seen;
        for (auto& choice : gate->Choices)
            if (choice.ChoiceObject->ActiveInTree()) seen += choice.ChoiceObject->Name();
        return gate->BeforeObject->Active() ? seen + "Ruin" : seen;
    }
    Ref<ChoiceTask> gate;
};

TEST_F(ChoicesTest, AChoiceCountsWhenItIsConfirmedAndPaid) {
    Place(130);
    EXPECT_EQ(Seen(), "Ruin");
    // Blue costs 100 of the 130 coins, which leaves 30.
    ChooseFirst(1);
    EXPECT_EQ(Seen(), "Blue");
    EXPECT_EQ(PlayerState::GetCoinCurrency(), 30);

    Restart();
    Place(30);
    EXPECT_EQ(Seen(), "Blue");
    // Each row begins with the look that the row before has kept. Oak is tried and left, Rose is
    // submitted but not had for 30 coins, Oak is free, and Blue has been paid for already.
    struct {
        int pick;
        bool submit;
        const char *tried, *kept;
    } changes[] = {
        {0, false, "Oak", "Blue"}, {2, true, "Rose", "Blue"}, {0, true, "Oak", "Oak"}, {1, true, "Blue", "Blue"}};
    // No look has the index -1, so a missing event can't pass as a right one.
    int beside = -1;
    engine::Owner beds;
    GlobalEvent->ChoiceSelectedEvent.Register(&beds, [&](auto&, int look) { beside = look; });
    for (auto& [pick, submit, tried, kept] : changes) {
        SCOPED_TRACE(tried);
        gate->RedoTaskVisual();
        WaitForWidget();
        Widget()->ChoicePressed(pick);
        EXPECT_EQ(Seen(), tried);
        if (submit) Widget()->SubmitPressed();
        // A submit that was refused leaves the widget open, an accepted one has closed it.
        if (Widget()) Widget()->ClosePressed();
        engine::RunSeconds(1);
        EXPECT_EQ(Seen(), kept);
        // The event has to come for the way back too. In the first row Oak is tried and dropped,
        // and what stands beside the gate must return to Blue with it.
        EXPECT_EQ(beside, gate->GetChoiceIndex()) << "what stands beside it fits its look";
        // Only Oak and Blue occur among the kept looks, so two states cover the table.
        EXPECT_EQ(TaskStateManager::GetState("ch1_liamdoor"),
                  kept == std::string("Oak") ? TaskState::CHOICE0 : TaskState::CHOICE1);
    }
    EXPECT_EQ(PlayerState::GetCoinCurrency(), 30) << "a look is bought once";
}

// Each of them hops, and the doors hang in an arch that hops with them.
TEST_F(ChoicesTest, LooksThatAreTriedOutInHasteKeepTheirPlaceAndShape) {
    Place(0);
    ChooseFirst(0);
    // The place and scale of the shared part first, then of each look, so that one comparison
    // covers whatever may hop.
    auto poses = [&] {
        std::vector<std::pair<Vector3, Vector3>> all{
            {gate->SharedObject->LocalPosition(), gate->SharedObject->LocalScale()}};
        for (auto& choice : gate->Choices)
            all.emplace_back(choice.ChoiceObject->LocalPosition(), choice.ChoiceObject->LocalScale());
        return all;
    };
    // Taken at rest, as ChooseFirst has waited for five seconds.
    auto before = poses();
    gate->RedoTaskVisual();
    WaitForWidget();
    // The growing waits break into the movement at different moments. The full second at the end
    // gives the last hop time to finish before the poses are compared. The remainder by 3 keeps
    // the index within the three looks.
    for (float untilNext : {0.1f, 0.2f, 0.3f, 0.45f, 1.f, 1.f}) {
        Widget()->ChoicePressed((gate->GetChoiceIndex() + 1) % 3);
        engine::RunSeconds(untilNext);
    }
    EXPECT_EQ(poses(), before);
    for (auto time : {"first", "second"}) {
        Widget()->ClosePressed();
        engine::RunSeconds(1);
        gate->RedoTaskVisual();
        WaitForWidget();
        // A tenth of a second later the gate must be in the middle of its hop. The second round
        // shows that closing the widget hasn't used the hop up.
        Widget()->ChoicePressed(2);
        engine::RunSeconds(0.1f);
        EXPECT_NE(poses(), before) << "it hops also when it is tried out for the " << time << " time";
    }
}

// The story waits for the answer.
TEST_F(ChoicesTest, AWidgetThatIsClosedFromOutsideAnswers) {
    Place(0);
    // Exactly one answer is wanted: with none the story would hang, and with two it would go on
    // twice.
    int answers = 0;
    engine::Owner listener;
    GlobalEvent->TaskCameraViewComplete.Register(&listener, [&](auto&) { answers++; });
    GlobalEvent->PlayTaskVisualEvent.Invoke("ch1_liamdoor");
    WaitForWidget();
    Widget()->ChoicePressed(1);
    // Takes the menu away without any button of the widget. Blue was only tried, so the gate falls
    // back to Oak, the first look, and not to the ruin.
    MenuManager->PopNow(GameConst::Menu_CustomizationWidget);
    engine::RunSeconds(1);
    EXPECT_EQ(answers, 1);
    EXPECT_EQ(Seen(), "Oak");

    // The look that was settled this way is also stored, for it is there again after a restart.
    Restart();
    Place(0);
    EXPECT_EQ(Seen(), "Oak");
    gate->RedoTaskVisual();
    WaitForWidget();
    Widget()->ChoicePressed(2);
    // This time there is an earlier look to return to: Rose goes, Oak comes back, and the gate
    // must not believe that it is still being changed.
    MenuManager->PopNow(GameConst::Menu_CustomizationWidget);
    engine::RunSeconds(1);
    EXPECT_EQ(Seen(), "Oak");
    EXPECT_FALSE(gate->IsRechoosing());
}

TEST_F(ChoicesTest, ALookThatAnotherDeviceHasChosenMeanwhileStays) {
    Place(0);
    ChooseFirst(0);
    gate->RedoTaskVisual();
    WaitForWidget();
    Widget()->ChoicePressed(2);
    // The state changes under the open widget, which was opened while Oak was the look. Closing it
    // drops the tried Rose, but must not write Oak's state over the newer one.
    TaskStateManager::SetWorldTaskState("ch1_liamdoor", TaskState::CHOICE1);
    Widget()->ClosePressed();
    engine::RunSeconds(1);
    EXPECT_EQ(TaskStateManager::GetWorldTaskState("ch1_liamdoor"), TaskState::CHOICE1);
}

TEST_F(ChoicesTest, ALookThatGotItsPriceLaterCostsNothingWhereItStood) {
    Place(300);
    // Sets the state without a purchase, as if Blue had been chosen while it was free.
    TaskStateManager::SetWorldTaskState("ch1_liamdoor", TaskState::CHOICE1);
    // Blue is confirmed where it stands, left for Oak and taken again. Its price of 100 is never
    // charged, and each submit closes the widget as an accepted one does.
    for (int look : {1, 0, 1}) {
        gate->RedoTaskVisual();
        WaitForWidget();
        Widget()->ChoicePressed(look);
        Widget()->SubmitPressed();
        engine::RunSeconds(1);
        EXPECT_FALSE(Widget());
    }
    EXPECT_EQ(PlayerState::GetCoinCurrency(), 300);
}

// A server may have put a price on each look.
TEST_F(ChoicesTest, WhoCanPayForNoLookHasTheFirstForNothing) {
    // Ten coins are too few for the 20 that are set below as well as for Blue's 100.
    Place(10);
    (*GameConfig::instance().ChoiceTaskCosts)["ch1_liamdoor_choice1"] = 20;
    GlobalEvent->PlayTaskVisualEvent.Invoke("ch1_liamdoor");
    WaitForWidget();
    // Blue is refused, so the widget must still be there for the second round. Oak is then
    // accepted and the ten coins stay.
    for (int look : {1, 0}) {
        ASSERT_TRUE(Widget());
        Widget()->ChoicePressed(look);
        Widget()->SubmitPressed();
        engine::RunSeconds(5);
    }
    EXPECT_FALSE(Widget());
    EXPECT_EQ(Seen(), "Oak");
    EXPECT_EQ(PlayerState::GetCoinCurrency(), 10);
}

// The first choice has no button that leaves it.
TEST_F(ChoicesTest, AWidgetGoesWithItsPlace) {
    // The gate goes once before the widget has come up and once while it is open. Neither may
    // leave the story waiting for an answer that nobody can give.
    for (bool isOpen : {false, true}) {
        SCOPED_TRACE(isOpen);
        Place(0);
        GlobalEvent->PlayTaskVisualEvent.Invoke("ch1_liamdoor");
        if (isOpen) WaitForWidget();
        engine::Destroy(&gate->Object());
        EXPECT_TRUE(engine::RunUntil([] { return GameManager->StoryFSM->IsEmpty(); }, 15));
        EXPECT_FALSE(Widget());
        EXPECT_EQ(TaskStateManager::GetState("ch1_liamdoor"), TaskState::INCOMPLETE) << "nobody has confirmed a look";
        // The second round needs a fresh world, since its gate is destroyed.
        Restart();
    }
}

TEST_F(ChoicesTest, ArrowsPointAtTheLooksOfTheFirstPlaceUntilOneIsPicked) {
    Place(0);
    engine::Instantiate(engine::Resources->Load<engine::Template>("Prefabs/Tutorials"));
    engine::RunFrames(2);
    // Active() adds up as 0 or 1, so the sums count the visible arrows and bubbles.
    auto seen = [] {
        int arrows = 0, bubbles = 0;
        for (auto& choice : Widget()->Object().FindAllBelow<CustomizationChoice>()) {
            arrows += choice->TutArrow->Active();
            bubbles += choice->SpeechBubble->Active();
        }
        return std::pair(arrows, bubbles);
    };
    GlobalEvent->PlayTaskVisualEvent.Invoke("ch1_liamdoor");
    WaitForWidget();
    // One arrow for each of the three looks. A pick takes them away and shows the bubble of the
    // picked look alone.
    EXPECT_EQ(seen(), std::pair(3, 0));
    Widget()->ChoicePressed(2);
    EXPECT_EQ(seen(), std::pair(0, 1));
}

TEST_F(ChoicesTest, APlaceCanBeTappedAgainAfterAQuickChoice) {
    Place(0);
    ChooseFirst(0);
    auto mode = MenuManager->PushMenu(GameConst::Menu_CustomizationMode, true)->Find<CustomizationModeMenu>();
    engine::RunSeconds(1);
    auto node = mode->Nodes->FindAllBelow<CustomizationNode>().at(0);
    // Hidden and shown again after 0.2 seconds, as happens around a very quick choice. What the
    // hiding has begun must not switch the button off after it has come back.
    mode->SetVisible(false);
    engine::RunSeconds(0.2f);
    mode->SetVisible(true);
    engine::RunSeconds(2);
    EXPECT_TRUE(node->Object().Active());
    node->onTap();
    WaitForWidget();
    Widget()->ClosePressed();
    engine::RunSeconds(1);
    // Closing the widget brings back both the button of the place and the one that ends the mode.
    EXPECT_TRUE(node->Object().Active());
    EXPECT_TRUE(mode->CloseButton->Active());
}

TEST_F(ChoicesTest, WithNoPlaceInThePictureTheNearestOneComesIntoIt) {
    Place(0);
    ChooseFirst(0);
    // The point where the button of the place belongs: the middle of the gate, moved by its own
    // offset.
    Vector3 place = CGUtil::GetObjectBounds(&gate->Object()).center + gate->BuildModeOffset;
    // Far away, though towards the horizon all is close together.
    TaskStateManager::SetWorldTaskState("pond", TaskState::CHOICE1);
    engine::Instantiate(engine::Template::Read(R"({"ChoiceTask": {"TaskId": "pond"}})", "Pond.template"))
        ->Find<ChoiceTask>()
        ->BuildModeOffset = place + Vector3(30, 0, -120);
    // The first three starts leave the gate outside the picture, the last one is only 3 to the
    // side and keeps it inside. The second also begins at another zoom, so that the height is
    // compared at more than one.
    struct {
        Vector3 from;
        float zoom;
    } starts[] = {{{25, 0, 0}, 0}, {{-60, 0, 5}, 0.5f}, {{0, 0, -20}, 0}, {{3, 0, 0}, 0}};
    for (auto& [from, zoom] : starts) {
        SCOPED_TRACE(from.x);
        CameraManager->MoveAbove(place + from, zoom, 0);
        engine::RunSeconds(0.5f);
        Vector3 before = CameraManager->GetCamera()->WorldToViewport(place);
        float height = CameraManager->GetCamera()->Object().Position().y;
        MenuManager->PushMenu(GameConst::Menu_CustomizationMode, true);
        engine::RunSeconds(2);
        Vector3 at = CameraManager->GetCamera()->WorldToViewport(place);
        // Only the last start has an x of 3. There the camera must stay as it was, in the others
        // the gate must come to the middle, which is 0.5 in the viewport.
        bool wasSeen = from.x == 3;
        EXPECT_NEAR(at.x, wasSeen ? before.x : 0.5f, 0.1f);
        EXPECT_NEAR(at.y, wasSeen ? before.y : 0.5f, 0.1f);
        EXPECT_NEAR(CameraManager->GetCamera()->Object().Position().y, height, 0.5f) << "it comes no closer";
        // The mode has to end before the next start, as it looks for the nearest place when it
        // opens.
        MenuManager->PopNow(GameConst::Menu_CustomizationMode);
        engine::RunSeconds(1);
    }
}

TEST_F(ChoicesTest, NoPlaceLiesUnderTheButtonThatEndsTheMode) {
    Place(0);
    ChooseFirst(0);
    auto mode = MenuManager->PushMenu(GameConst::Menu_CustomizationMode, true)->Find<CustomizationModeMenu>();
    engine::RunSeconds(1);
    auto node = mode->Nodes->FindBelow<CustomizationNode>();
    // The distances are in units of the canvas, while positions are in pixels, so the scale factor
    // is applied to both limits.
    float scale = mode->Object().Find<engine::Canvas>()->ScaleFactor(), touching = 76 * scale;
    Vector3 close = mode->CloseButton->Position(), middle = CGUtil::GetObjectBounds(&gate->Object()).center;
    // From right on the close button to 120 beside it, where nothing is in the way any more.
    for (Vector3 way : {Vector3(), {-60, 20}, {20, -60}, {40, 40}, {-120, 0}}) {
        SCOPED_TRACE(way.x);
        Vector3 wanted = close + way * scale;
        // The button stands at the middle plus the offset. Taking the middle off again puts it at
        // the wanted pixel, 20 in front of the camera.
        gate->BuildModeOffset = CameraManager->GetCamera()->ScreenToWorld({wanted.x, wanted.y, 20}) - middle;
        engine::RunFrames(2);
        Vector3 place = node->Object().Position();
        // Squares are clear of each other as soon as one axis is far enough, so the larger
        // difference counts. The line after it limits how far a button may be pushed from its
        // place.
        EXPECT_GT(std::max(std::abs(place.x - close.x), std::abs(place.y - close.y)), touching);
        EXPECT_LT(Distance(place, {wanted.x, wanted.y, place.z}), 125 * scale);
    }
}

TEST_F(ChoicesTest, AllOfThePlaceIsSeenAboveTheWidget) {
    Place(0);
    ChooseFirst(0);
    // Two distances of the camera, so that the framing can't fit one of them by chance.
    for (float height : {25.f, 45.f}) {
        SCOPED_TRACE(height);
        CameraManager->TeleportTo({0, height, height});
        gate->RedoTaskVisual();
        WaitForWidget();
        engine::RunSeconds(1);
        // The viewport runs from 0 at the bottom to 1 at the top. The gate's upper end must stay
        // below 0.87 and its lower end above 0.31, where the widget ends.
        auto around = CGUtil::GetDrawnBounds(&gate->Object());
        Vector3 half(0, around.size.y / 2, 0);
        EXPECT_LT(CameraManager->GetCamera()->WorldToViewport(around.center + half).y, 0.87f) << "there are the coins";
        EXPECT_GT(CameraManager->GetCamera()->WorldToViewport(around.center - half).y, 0.31f);
        Widget()->ClosePressed();
        engine::RunSeconds(1);
    }
}

// A place that is far away isn't in memory.
TEST_F(ChoicesTest, PlacesMayComeAndGoWhileALookIsChosen) {
    Place(0);
    ChooseFirst(0);
    auto mode = MenuManager->PushMenu(GameConst::Menu_CustomizationMode, true)->Find<CustomizationModeMenu>();
    engine::RunSeconds(1);
    auto nodes = [&] { return mode->Nodes->FindAllBelow<CustomizationNode>().size(); };
    mode->Nodes->FindBelow<CustomizationNode>()->onTap();
    WaitForWidget();
    TaskStateManager::SetWorldTaskState("pond", TaskState::CHOICE1);
    // The pond arrives while the gate's widget is open, so it must not get a button yet.
    engine::Instantiate(engine::Template::Read(R"({"ChoiceTask": {"TaskId": "pond"}})", "Pond.template"));
    engine::RunSeconds(1);
    EXPECT_EQ(nodes(), 0u) << "none lies over the looks";
    // With the gate its widget goes too. The mode then shows its buttons again, and the pond's is
    // the only one left.
    engine::Destroy(&gate->Object());
    engine::RunSeconds(1);
    EXPECT_FALSE(Widget());
    EXPECT_EQ(nodes(), 1u);
    EXPECT_TRUE(mode->CloseButton->Active());
}

} // namespace
