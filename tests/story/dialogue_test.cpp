/*
 * Tests the dialogue box, the chat bubbles and the full-screen text in a world of three animals.
 * Steps are pushed to GameManager or controllers are opened directly, then the engine runs for a
 * set time and the test reads alphas, positions, menus and the steps that are left. The fixture
 * shares the current box and a count of its continue events, and Begin has to come before whatever
 * uses the box. Many waits are measured to fall just before or just after a fade ends, so a change
 * in the length of a fade can move an expectation.
 */
#include "app/config/animals/animal_config.h"
#include "app/player/player_animals.h"
#include "core/constants/menus.h"
#include "core/events/global_event.h"
#include "core/text/localizer.h"
#include "engine/platform/app.h"
#include "engine/render/text/label.h"
#include "engine/ui/canvas.h"
#include "engine/ui/controls.h"
#include "engine/ui/image.h"
#include "story/animal_chat_controller.h"
#include "story/dialogue/animal_chat_bubble.h"
#include "story/dialogue/emergent_dialog_controller.h"
#include "story/dialogue/zk_dialog_box_speaker.h"
#include "story/dialogue/zk_dialog_task.h"
#include "story/full_screen_text.h"
#include "story/steps/conversation_steps.h"
#include "story/steps/presentation_steps.h"
#include "tests/world/world_test.h"
#include "ui/camera_manager.h"
#include "ui/menu_manager.h"
#include "ui/steps/tap_steps.h"
#include "ui/world_buttons.h"
#include "world/choice_task.h"
#include "world/choices/customization_widget.h"
#include "world/story_util.h"
#include "world/world_animal_animations.h"
#include "world/world_animal_hiding.h"

namespace {

// Animals of a small world that talk to each other.
class DialogueTest : public WorldTest {
protected:
    void SetUp() override {
        // The animals are unlocked before the world begins, so that it has them to bring in. The
        // wait below ends when all three are there, which Faded relies on.
        for (auto name : {"Lion", "Zebra", "GirlParakeet"}) PlayerState::UnlockAnimal(name);
        MenuManager->Init();
        BeginWorld();
        ASSERT_TRUE(engine::RunUntil([this] { return world->Animals.GetWorldAnimals().size() == 3; }, 10));
    }
    // Opens a talk through the same step that a story uses, and keeps the box it made. The count
    // of continue events isn't set back here, so a test with several talks does that itself.
    void Begin(const std::vector<std::string>& cast) {
        GameManager->PushState(std::make_shared<ActionStartConversation>(cast));
        box = ZkDialogBox::Find();
        ASSERT_TRUE(box);
        box->ContinueEvent.Register(engine::Nobody, [this] { continued++; });
    }
    // The false asks for the usual view. Tests that want the camera to go close call PlayEntry
    // with true instead.
    void Say(const char* key) { box->PlayEntry({key, false}); }

    // The places whose animals are on the screen.
    std::string Seen() const {
        std::string names;
        for (auto& speaker : box->Speakers) {
            float x = speaker->Object().Find<engine::UIRect>()->Position().x;
            // A place may be active and yet have slid out to the side, so its x has to lie within
            // 200 of the middle too. Each name is followed by a space, and so the expected strings
            // end with one.
            if (speaker->Active() && std::abs(x) < 200) names += speaker->GetAnimal() + " ";
        }
        return names;
    }
    // Who isn't seen in the world.
    static std::string Faded() {
        std::string names;
        for (auto* name : {"Lion", "Zebra", "GirlParakeet"}) {
            auto animal = GameManager->CurrentWorld->Animals.GetWorldAnimal(name);
            // Just an alpha of exactly 0 counts, so an animal that is halfway through a fade isn't
            // in the list. The order is that of the array above, whatever the cast was.
            if (animal->Object().FindBelow<engine::Renderer>()->Alpha() == 0) names += name + std::string(" ");
        }
        return names;
    }
    static bool IsOpen(const char* menu) { return bool(MenuManager->GetMenu(menu)); }
    // The size is unsigned, hence the 0u and 1u in the comparisons.
    static std::size_t StepsLeft() { return GameManager->ActionFSM->ListStackStates().size(); }
    // Turns false when the box is destroyed, which is how the tests notice that it has gone.
    engine::Ref<ZkDialogBox> box;
    int continued = 0;
};

TEST_F(DialogueTest, OneAnimalStandsAtEachSide) {
    Begin({"Lion", "Zebra", "GirlParakeet", "None", "Nobody"});
    std::string cast;
    // The box has six places and the cast five names. "None", "Nobody" and the sixth place all
    // come out as "- ", which is an empty name on an inactive object.
    for (auto& speaker : box->Speakers) cast += speaker->GetAnimal() + (speaker->Object().Active() ? "+ " : "- ");
    EXPECT_EQ(cast, "Lion+ Zebra+ GirlParakeet+ - - - ");
    // The Lion and the Zebra are the first two of the cast and share a side. Between the second
    // and the third line one gives way to the other, while the GirlParakeet stays on hers.
    struct {
        const char* line;
        const char* seen;
    } lines[] = {
        {"ch1_bridge_2", "Lion "}, {"ch1_knocking_1", "Lion GirlParakeet "}, {"ch1_bridge_1", "Zebra GirlParakeet "}};
    for (auto& [line, seen] : lines) {
        Say(line);
        engine::RunSeconds(0.5f);
        EXPECT_EQ(Seen(), seen) << line;
        EXPECT_EQ(Faded(), "Lion Zebra GirlParakeet ") << "nobody is seen twice";
    }
    // Lines reach beyond the box: after these three, the player's state holds this idle animation
    // for the Zebra in the world.
    EXPECT_EQ(PlayerState::GetAnimalWorldAnimIdle("Zebra"), "W_Idle_Happy_01");
    Say("ch1_bridge_2");
    auto paper = box->Object().FindBelow<engine::Button>();
    ASSERT_TRUE(paper);
    paper->Press();
    EXPECT_EQ(continued, 0) << "nobody has seen a letter yet";
    // A press in the very first moment was ignored. After about a third of a second the first
    // press raises the event, and the second leaves the count at 1.
    engine::RunSeconds(0.32f);
    for (auto* tap : {"it ends a line that is still typed", "a second one counts for nothing"}) {
        paper->Press();
        EXPECT_EQ(continued, 1) << tap;
    }
}

// Somebody behind a thin tree is what the others talk about.
TEST_F(DialogueTest, WhoHasAPlaceOfHisOwnStaysInTheTalkOfOthers) {
    // The Zebra isn't in the cast below. Sent to a place, he stays visible during the talk, while
    // an animal that strolls about is faded with the rest, as TheBoxClosesAfterItsCards shows.
    world->Animals.GetWorldAnimal("Zebra")->StayAtLocation(PRTransform{{1, 0, 1}, {}}, "", true);
    Begin({"Lion", "None", "GirlParakeet"});
    engine::RunSeconds(0.5f);
    EXPECT_EQ(Faded(), "Lion GirlParakeet ");
    WorldAnimalHiding cutscene;
    // This hides him in spite of his place, on top of what the open talk already hides.
    cutscene.Hide(true);
    engine::RunSeconds(0.5f);
    EXPECT_EQ(Faded(), "Lion Zebra GirlParakeet ") << "a cutscene has figures of its own";
    cutscene.Hide(false);
    box->Close();
    engine::RunSeconds(1);
    // Now he is in the cast himself, and having a place no longer keeps him visible.
    Begin({"Zebra", "None", "GirlParakeet"});
    engine::RunSeconds(0.5f);
    EXPECT_EQ(Faded(), "Lion Zebra GirlParakeet ") << "nobody is seen twice";
}

// A story has left him there.
TEST_F(DialogueTest, AGuestIsSeenAgainOnlyAfterTheLastOfSeveralTalks) {
    // The guest is a world object and not one of the world's animals, so Faded doesn't know him.
    // He is saved first because Init is what brings saved objects into the world.
    PlayerState::SaveWorldObject({.id = "guest", .prefabName = "pfTortoise.prefab"});
    world->WorldObjects.Init(*world);
    engine::RunSeconds(1);
    auto guest = world->WorldObjects.GetById("guest");
    ASSERT_TRUE(guest);
    auto isSeen = [&] { return guest->FindBelow<engine::Renderer>()->Alpha() > 0; };
    // The second talk begins without closing the first, so he is hidden twice over. The one Close
    // after the loop has to be enough to bring him back.
    for (int talk = 0; talk < 2; talk++) {
        Begin({"Lion", "None", "Tortoise"});
        engine::RunSeconds(0.5f);
        EXPECT_FALSE(isSeen()) << talk;
    }
    box->Close();
    engine::RunSeconds(1);
    EXPECT_TRUE(isSeen());
}

TEST_F(DialogueTest, NobodyStandsBeforeWhatThereIsToChooseFrom) {
    auto gate = engine::Instantiate(engine::Resources->Load<engine::Template>("World/GardenGate"))->Find<ChoiceTask>();
    // Gives the new gate two frames in the world before the step uses it.
    engine::RunFrames(2);
    GameManager->PushState(std::make_shared<ActionCustomizationWidget>(gate, true));
    engine::RunSeconds(0.5f);
    EXPECT_EQ(Faded(), "Lion Zebra GirlParakeet ");
    auto widget = engine::FindComponent<CustomizationWidget>();
    ASSERT_TRUE(widget);
    // The first one costs nothing.
    widget->ChoicePressed(0);
    widget->SubmitPressed();
    engine::RunSeconds(0.5f);
    // Any alpha above 0 empties the list, so the animals may still be fading in at this point.
    EXPECT_EQ(Faded(), "");
}

TEST_F(DialogueTest, TheBoxClosesAfterItsCards) {
    // A line with a task card keeps the box open longer. Without a card it is still there at 0.17
    // seconds and gone at 0.23. With one it is still there at 0.47 and gone at 0.53.
    for (bool hasTask : {false, true}) {
        Begin({"Lion", "None", "GirlParakeet"});
        Say(hasTask ? "ch1_knocking_3" : "ch1_knocking_1");
        engine::RunSeconds(0.5f);
        EXPECT_EQ(Faded(), "Lion Zebra GirlParakeet ") << "nor does the zebra stroll through the talk of others";
        // Reloading takes the Zebra out and brings in a new one while the talk goes on. The count
        // has to be back at 3 before Faded may look him up.
        world->Animals.ReloadAnimal(AnimalConfig::Find("Zebra"));
        ASSERT_TRUE(engine::RunUntil([this] { return world->Animals.GetWorldAnimals().size() == 3; }, 10));
        EXPECT_EQ(Faded(), "Lion Zebra GirlParakeet ") << "nor one that comes meanwhile";
        // Set back because the count runs on across both rounds. Close raises the continue event
        // by itself, exactly once and before any frame has run.
        continued = 0;
        box->Close();
        EXPECT_EQ(continued, 1);
        engine::RunSeconds(0.17f);
        EXPECT_LT(box->MainCanvasGroup->Alpha, 0.5f) << "the paper goes with its text";
        if (hasTask) engine::RunSeconds(0.3f);
        EXPECT_TRUE(box);
        engine::RunSeconds(0.06f);
        EXPECT_FALSE(box) << hasTask;
        engine::RunSeconds(1);
        EXPECT_EQ(Faded(), "");
    }
}

TEST_F(DialogueTest, WhatOneLineHasShownIsGoneInTheNext) {
    Begin({"Lion", "Zebra", "GirlParakeet"});
    // Ends a line at once instead of waiting for its fades, so the next Say meets whatever the
    // last one left behind.
    auto next = [&] {
        box->ContinuePressed();
        box->EndEntry();
    };
    Say("ch1_knocking_3");
    engine::RunSeconds(1);
    // The cards hang below the parent of TaskClone, and the last of them is the one that the
    // current line shows.
    auto card = box->TaskClone->Object().Parent()->FindAllBelow<ZkDialogTask>().back();
    auto shown = card->Object().Child("Card")->Find<engine::CanvasGroup>();
    EXPECT_EQ(shown->Alpha, 1);
    next();
    // This one is hardly seen.
    Say("ch1_knocking_1");
    // The line is broken off after 0.05 seconds, in the middle of its fade. A fade that ran on
    // would spoil the alphas of the line after it, and these are checked below.
    engine::RunSeconds(0.05f);
    next();
    Say("ch1_knocking_2");
    engine::RunSeconds(0.5f);
    EXPECT_EQ(box->Right.TextCanvasGroup->Alpha, 0);
    EXPECT_EQ(box->Left.TextCanvasGroup->Alpha, 1);
    next();
    engine::RunSeconds(0.05f);
    // The same canvas group was at 1 during the first line. Two more lines have passed since, and
    // nothing may have brought it back.
    EXPECT_EQ(shown->Alpha, 0) << "the card left with its line";
}

// Some animals are so wide that they reach the edge.
TEST_F(DialogueTest, ACardHangsAboveWhoeverListens) {
    for (bool isLeft : {false, true}) {
        const char *speaker = "GirlParakeet", *listener = "Lion";
        // The first and the third name stand on opposite sides, and "None" leaves the second place
        // empty. The flag swaps them, so the card has to change sides as well.
        Begin({isLeft ? speaker : listener, "None", isLeft ? listener : speaker});
        Say("ch1_knocking_3");
        engine::RunSeconds(0.5f);
        float card = box->TaskClone->Object().Parent()->FindAllBelow<ZkDialogTask>().back()->Object().Position().x;
        // Measures sideways only. The name has to be in the cast, because the place that is found
        // is used without a check.
        auto distanceTo = [&](std::string_view name) {
            auto at = std::ranges::find_if(box->Speakers, [&](auto& place) { return place->GetAnimal() == name; });
            return std::abs((*at)->Object().Position().x - card);
        };
        EXPECT_LT(distanceTo(listener), distanceTo(speaker)) << isLeft;
        box->Close();
        engine::RunSeconds(1);
    }
}

TEST_F(DialogueTest, AnUnknownSpeakerClosesTheBox) {
    Begin({"Lion"});
    Say("ch1_knocking_1");
    // The flag is set within the call, before a frame has run.
    EXPECT_TRUE(box->IsClosing);
    GameManager->PushState(std::make_shared<ActionAddConversation>("ch1_opening_2", false, ""));
    // The closing box takes no more lines, so the new step ends at once instead of waiting for a
    // press that can't come.
    EXPECT_EQ(StepsLeft(), 0u) << "nothing is said any more";
}

// After a close view inside of another one, "move_camera_out" still has its way to go.
TEST_F(DialogueTest, TheCameraComesBackFromACloseView) {
    // This is the outer close view. It takes the camera off its track, and the talk has to give
    // back exactly this position and not the track.
    CameraManager->MoveIn({5, 30, 20}, engine::FromAngles({50, 180, 0}), 0);
    engine::RunFrames(2);
    ASSERT_FALSE(CameraManager->OnTrack());
    Vector3 before = CameraManager->GetCameraPosition();
    Begin({"Lion"});
    int back = 0;
    box->ZoomOutEvent.Register(engine::Nobody, [&] { back++; });
    // Asked to return without having left, the box still raises the event, so that nobody who
    // waits for it is stuck.
    box->ReturnCameraToWorldPosition();
    EXPECT_EQ(back, 1) << "it never left";
    box->PlayEntry({"ch1_opening_2", true});
    engine::RunSeconds(0.6f);
    EXPECT_FALSE(box->IsUsingWorldCam());
    EXPECT_GT(engine::Distance(CameraManager->GetCameraPosition(), before), 5);
    // The part before the bar is empty because no picture stands in the box. The Lion is missing
    // from the second part, as the camera needs him visible in the world.
    EXPECT_EQ(Seen() + "| " + Faded(), "| Zebra GirlParakeet ") << "it looks at the lion himself";
    // Without the close view it is the other way round: his picture comes into the box and he
    // fades in the world.
    Say("ch1_opening_2");
    engine::RunSeconds(0.5f);
    EXPECT_EQ(Seen() + "| " + Faded(), "Lion | Lion Zebra GirlParakeet ");
    box->Close();
    engine::RunSeconds(0.6f);
    EXPECT_LT(engine::Distance(CameraManager->GetCameraPosition(), before), 0.1f);
    EXPECT_FALSE(CameraManager->OnTrack());
    // One event came from the return without a journey, the other from the real way back.
    EXPECT_EQ(back, 2);

    // Another menu may take the box away.
    Begin({"Lion"});
    box->PlayEntry({"ch1_opening_2", true});
    engine::RunSeconds(0.6f);
    // This takes the box away without a call to Close, and still the camera and the animals have
    // to come back.
    MenuManager->PopAll();
    engine::RunSeconds(0.5f);
    EXPECT_LT(engine::Distance(CameraManager->GetCameraPosition(), before), 0.1f);
    EXPECT_FALSE(CameraManager->OnTrack());
    EXPECT_EQ(Faded(), "");
}

TEST_F(DialogueTest, WhoWasSentSomewhereStandsThereAfterACloseView) {
    auto lion = world->Animals.GetWorldAnimal("Lion");
    for (bool isFree : {false, true}) {
        SCOPED_TRACE(isFree);
        // Ten seconds let him arrive, so that he stands still when the talk begins, unless he is
        // set free again.
        lion->GoToAndStay(PRTransform{{1, 0, 1}, {}}, true);
        engine::RunSeconds(10);
        // On its first way since then.
        if (isFree) lion->ResumeWander();
        Begin({"Lion"});
        box->PlayEntry({"ch1_opening_2", true});
        engine::RunSeconds(0.6f);
        // Taken during the close view. After 30 seconds he has to be within 0.1 of it if he was
        // told to stay, and further away if he was free.
        Vector3 place = lion->Object().Position();
        box->Close();
        engine::RunSeconds(30);
        EXPECT_EQ(engine::Distance(lion->Object().Position(), place) > 0.1f, isFree);
    }
}

// Whatever takes a menu away, the story goes on.
TEST_F(DialogueTest, StepsEndWithTheirMenus) {
    // Opens a box first, since the steps that speak or end a talk need one. Returns how many steps
    // are left after two frames.
    auto play = [](std::shared_ptr<FSMBase> step) {
        GameManager->PushState(std::make_shared<ActionStartConversation>(std::vector<std::string>{"Lion"}));
        GameManager->PushState(step);
        engine::RunFrames(2);
        return StepsLeft();
    };
    std::shared_ptr<FSMBase> steps[] = {std::make_shared<ActionAddConversation>("ch1_opening_2", false, ""),
                                        std::make_shared<ActionEndConversation>(),
                                        std::make_shared<ActionAnimalChat>("no_tasks_emergent_1", false, false, true),
                                        std::make_shared<ActionStoryTapMenu>("hello")};
    for (auto& step : steps) {
        SCOPED_TRACE(step->Name());
        // One step is left: the start of the talk has ended by itself, and the step under test
        // waits for its menu.
        ASSERT_EQ(play(step), 1u);
        MenuManager->PopAll();
        engine::RunFrames(2);
        EXPECT_EQ(StepsLeft(), 0u);
    }
    // No frames run before the check, so the step has to give up as soon as it is pushed.
    GameManager->PushState(std::make_shared<ActionAddConversation>("ch1_opening_2", false, ""));
    EXPECT_EQ(StepsLeft(), 0u) << "without a box there is no line";
}

// ---------------------------------------------------------------------- Bubbles

TEST_F(DialogueTest, ABubbleStaysWhereItCanBeRead) {
    auto camera = CameraManager->GetCamera();
    auto target = engine::SceneObject::Make("Target");
    // An animal made by hand, so that it can be put anywhere and doesn't walk off.
    target->Add<AnimalBase>()->Init(AnimalConfig::Find("Lion"));
    struct {
        // Both are shares of the screen, with 0 at the left or bottom and 1 at the right or top.
        // An animal at 1.3, 0.9 is out to the right, and its bubble is held at 0.875, 0.6. One at
        // 0.5, 0.6 gets its bubble 0.05 to the side, at 0.55.
        engine::Vector2 place, bubble;
        const char* shape;
        bool hasButtons = false;
    } cases[] = {{{0.5f, 0.2f}, {0.5f, 0.2f}, "ChatBubbleL"},
                 {{0.72f, 0.2f}, {0.72f, 0.2f}, "ChatBubbleR"},
                 {{0.5f, 0.6f}, {0.55f, 0.6f}, "ChatBubbleBesideL"},
                 {{0.72f, 0.6f}, {0.67f, 0.6f}, "ChatBubbleBesideR"},
                 {{-0.03f, 0.2f}, {0.044f, 0.2f}, "ChatBubbleL"},         // who is seen in part needs no portrait
                 {{-0.3f, 0.1f}, {0.125f, 0.3f}, "ChatBubbleOffscreenL"}, // beside the buttons
                 {{1.3f, 0.9f}, {0.875f, 0.6f}, "ChatBubbleOffscreenR"},
                 {{0.4f, 1.2f}, {0.125f, 0.7f}, "ChatBubbleOffscreenL"},
                 {{0.6f, -0.5f}, {0.875f, 0.3f}, "ChatBubbleOffscreenR"},
                 {{0.6f, -0.05f}, {0.6f, 0}, "ChatBubbleL"}, // the head is in sight
                 {{0.8f, 0.95f}, {0.8f, 0.9f}, "ChatBubbleUpOffscreenR"},
                 {{0.1f, 0.7f}, {0.1f, 0.7f}, "ChatBubbleUpOffscreenL"},
                 // Who is half behind buttons speaks from beside them.
                 {{0.05f, 0.4f}, {0.125f, 0.4f}, "ChatBubbleBesideL", true},
                 {{0.97f, 0.4f}, {0.875f, 0.4f}, "ChatBubbleBesideR", true},
                 {{0.1f, 0.9f}, {0.125f, 0.7f}, "ChatBubbleBesideL", true},
                 {{0.05f, 0}, {0.125f, 0}, "ChatBubbleBesideL", true},
                 {{0.5f, 0.2f}, {0.5f, 0.2f}, "ChatBubbleL", true}};
    engine::Ref<AnimalChatController> controller;
    // The order matters: the five cases with buttons come last, because the banner that brings the
    // buttons stays once it has been pushed.
    for (auto& [place, expected, shape, hasButtons] : cases) {
        SCOPED_TRACE(testing::Message() << shape << " at " << place.x << ", " << place.y);
        if (hasButtons && !WorldButtons::instance()) {
            // It ends what is said.
            MenuManager->PushMenu(GameConst::Menu_StatusBanner, true);
            engine::RunSeconds(0.2f);
        }
        // One controller serves many cases, and a new one is opened after the banner has ended the
        // first. AutoClose is off so that the reading time doesn't run out in between.
        if (!controller) {
            controller = AnimalChatController::Open();
            ASSERT_TRUE(controller);
            controller->AutoClose = false;
            controller->Init("no_tasks_emergent_1", target, true, true);
        }
        target->SetPosition(camera->ViewportToWorld({place.x, place.y, 20}));
        engine::RunFrames(3);
        // Looked up anew in each round, since another shape means another bubble object.
        auto bubble = controller->Object().FindBelow<AnimalChatBubble>();
        ASSERT_TRUE(bubble);
        EXPECT_EQ(bubble->Object().Name(), shape);
        auto size = controller->CanvasRT->Size();
        auto at = bubble->ChatParent->Position();
        bool isBeside = std::string_view(shape).starts_with("ChatBubbleBeside");
        // Bubbles beside the head get a wider margin, 0.03 of the width instead of 0.01.
        EXPECT_NEAR(at.x / size.x, expected.x, isBeside ? 0.03f : 0.01f);
        EXPECT_LE(at.y + bubble->Top(), size.y - 50) << "above are the counters";
        EXPECT_TRUE(!hasButtons || at.y + bubble->Bottom() >= 66) << "below are buttons";
        bool isPictured = bubble->Speaker && bubble->Speaker->Object().ActiveInTree();
        // The name has to begin this way. "ChatBubbleUpOffscreenL" doesn't, and so it is expected
        // without a portrait although it has the word in it.
        EXPECT_EQ(isPictured, std::string_view(shape).starts_with("ChatBubbleOffscreen"));
        float offset = at.y - expected.y * size.y;
        // The height is checked by its side alone. Shapes with "Up" in their name hang below the
        // expected point, and the others sit on it or above.
        EXPECT_EQ(offset < 0, std::string_view(shape).find("Up") != std::string_view::npos) << offset;
    }
}

// Whose face is at its tip would seem to say it.
TEST_F(DialogueTest, ABubbleKeepsOffTheHeadOfANeighbour) {
    auto place = [](float x) { return CameraManager->GetCamera()->ViewportToWorld({x, 0.6f, 20}); };
    auto speaker = engine::SceneObject::Make("Speaker"), other = engine::SceneObject::Make("Other");
    for (auto& animal : {speaker, other}) animal->Add<AnimalBase>()->Init(AnimalConfig::Find("Lion"));
    // The world's own animals could stand in the way of the bubble too, so they are switched off
    // and just one neighbour is left.
    for (auto& animal : GameManager->CurrentWorld->Animals.GetWorldAnimals()) animal->Object().SetActive(false);
    // From 0.5 a bubble goes to the right, so a neighbour at 0.6 is in its way, but one at 0.4 or
    // 0.8 isn't. From 0.72 it goes to the left, where 0.62 is in the way and 0.82 isn't.
    struct {
        float x, neighbour;
        const char* shape;
    } cases[] = {{0.5f, 0.6f, "ChatBubbleUpOffscreenL"},
                 {0.5f, 0.4f, "ChatBubbleBesideL"},
                 {0.5f, 0.8f, "ChatBubbleBesideL"},
                 {0.72f, 0.62f, "ChatBubbleUpOffscreenR"},
                 {0.72f, 0.82f, "ChatBubbleBesideR"}};
    for (auto& [x, neighbour, shape] : cases) {
        SCOPED_TRACE(testing::Message() << x << " beside " << neighbour);
        speaker->SetPosition(place(x));
        other->SetPosition(place(neighbour));
        auto controller = AnimalChatController::Open();
        controller->Init("no", speaker, true, true);
        engine::RunFrames(1);
        EXPECT_EQ(controller->Object().FindBelow<AnimalChatBubble>()->Object().Name(), shape);
        // Who walks by later doesn't make it jump.
        other->SetPosition(place(x + (x - neighbour)));
        // The neighbour has moved to the mirrored side: from 0.4 to 0.6 beside a speaker at 0.5.
        // That spot would have changed the shape at the start, but now the choice stands.
        engine::RunFrames(2);
        EXPECT_EQ(controller->Object().FindBelow<AnimalChatBubble>()->Object().Name(), shape);
    }
}

TEST_F(DialogueTest, ABubbleStandsAboveAHat) {
    auto target = engine::SceneObject::Make("Target");
    target->Add<AnimalBase>()->Init(AnimalConfig::Find("Lion"));
    target->SetPosition(CameraManager->GetCamera()->ViewportToWorld({0.5f, 0.2f, 20}));
    // Opens a new bubble for each measurement, so that the outfit is taken into account from the
    // start.
    auto height = [&] {
        auto controller = AnimalChatController::Open();
        controller->Init("no", target, true, true);
        engine::RunFrames(1);
        return controller->Object().FindBelow<AnimalChatBubble>()->ChatParent->Position().y;
    };
    float usual = height();
    auto hat = target->AddChild("Hat")->Add<engine::Sprite>();
    hat->SetImage(engine::Picture::From(engine::Texture::FromPixels(1, 1, {0, 0, 0, 0})));
    // The sprite still sits at the animal's own origin, well below the top of the head.
    hat->Size = {1, 1};
    EXPECT_EQ(height(), usual) << "below his head it changes nothing";
    // Turned with the camera, the five units point up on the screen and not just up in the world.
    hat->Object().SetLocalPosition(CameraManager->GetCamera()->Object().Rotation() * engine::Vector3(0, 5, 0));
    EXPECT_GT(height(), usual + 5);
}

// Where the counters would be, it would lie on the face of whoever speaks.
TEST_F(DialogueTest, ABubbleHasMoreRoomInAStory) {
    auto target = engine::SceneObject::Make("Target");
    target->Add<AnimalBase>()->Init(AnimalConfig::Find("Lion"));
    target->SetPosition(CameraManager->GetCamera()->ViewportToWorld({0.5f, 0.9f, 20}));
    // The speaker stands at 0.9 of the height, so the bubble is pushed against its upper limit.
    // The gap to the edge has to be 50 to 58 with the whole HUD and 6 to 14 without it.
    for (auto [state, room] : {std::pair(HUDState::ALL, 54.f), {HUDState::NONE, 10.f}}) {
        GameManager->SetHUDState(state);
        auto controller = AnimalChatController::Open();
        controller->Init("no", target, true, false);
        engine::RunFrames(1);
        auto bubble = controller->Object().FindBelow<AnimalChatBubble>();
        float top = bubble->ChatParent->Position().y + bubble->Top();
        EXPECT_NEAR(controller->CanvasRT->Size().y - top, room, 4);
    }
}

TEST_F(DialogueTest, ABubbleIsThereAsLongAsItTakesToReadIt) {
    for (auto key : {"yes", "ch1_savethornvale_emergent_1"}) {
        auto controller = AnimalChatController::Open();
        // The first one makes room.
        for (auto text : {"no", key}) controller->Init(text, {}, false, false);
        int closed = 0;
        controller->CloseEvent.Register(engine::Nobody, [&] { closed++; });
        // Thirteen characters take a second, and shorter texts get a whole second anyway. A text
        // of 65 would stay for 5 seconds. The bubble has to close between 0.1 and 0.3 seconds
        // after that.
        float seconds = std::max(1.f, float(Localizer::Key(key).size()) / 13);
        engine::RunSeconds(seconds + 0.1f);
        // Two texts were given, and the first bubble is gone by now.
        EXPECT_EQ(controller->Object().FindAllBelow<AnimalChatBubble>().size(), 1u);
        EXPECT_EQ(closed, 0) << key;
        engine::RunSeconds(0.2f);
        EXPECT_EQ(closed, 1) << key;
        engine::RunSeconds(0.3f);
        // A bubble outside of a talk fades no animals in the world.
        EXPECT_EQ(Faded(), "");
    }
}

TEST_F(DialogueTest, ABubbleThatWasTappedAwayStaysAway) {
    auto camera = CameraManager->GetCamera();
    auto target = engine::SceneObject::Make("Target");
    auto put = [&](float x) {
        target->SetPosition(camera->ViewportToWorld({x, 0.5f, 20}));
        engine::RunFrames(3);
    };
    auto controller = AnimalChatController::Open();
    controller->AutoClose = false;
    controller->Init("no_tasks_emergent_1", target, true, true);
    engine::RunSeconds(0.5f);
    put(0.5f);
    // A scale of 0 means that it was tapped away. The bubble is looked up anew, as a move may have
    // replaced it.
    auto size = [&] { return controller->Object().FindBelow<AnimalChatBubble>()->ChatParent->Object().LocalScale().x; };
    controller->Object().FindBelow<AnimalChatBubble>()->ZoomButton->Press();
    engine::RunSeconds(0.3f);
    EXPECT_EQ(size(), 0);
    // Beyond the right edge another shape is due, and the change must not bring the bubble back at
    // its full size.
    put(1.3f);
    EXPECT_EQ(size(), 0);
}

TEST_F(DialogueTest, WhoMuttersFallsSilentWhenAStoryOrALessonBegins) {
    for (bool isLesson : {false, true})
        for (auto [before, remains] : {std::pair(HUDState::ALL, false), {HUDState::NONE, true}}) {
            // What counts is the state in which the bubble opens. Under ALL it is idle talk and
            // has to go, while under NONE a story is already running and the bubble stays.
            GameManager->SetHUDState(before);
            AnimalChatController::Open()->Init("no_tasks_emergent_1", {}, false, false);
            if (isLesson)
                GlobalEvent->TutorialPlayed.Invoke("BuildFTUE-1");
            else
                for (auto state : {HUDState::TOP, HUDState::NONE}) GameManager->SetHUDState(state);
            engine::RunSeconds(0.5f);
            EXPECT_EQ(IsOpen(GameConst::Menu_AnimalChat), remains) << isLesson;
            // Clears away a bubble that remained, so that the next round doesn't find it.
            MenuManager->PopNow(GameConst::Menu_AnimalChat);
        }
}

TEST_F(DialogueTest, OneBubbleFollowsTheOther) {
    const char* lines[] = {"no_tasks_emergent_1", "no_tasks_emergent_2"};
    // Chain lines the steps up and PushChain starts them, so the second waits for the first.
    for (auto line : lines) GameManager->ActionFSM->Chain(std::make_shared<ActionAnimalChat>(line, false, false, true));
    GameManager->ActionFSM->PushChain();
    for (auto line : lines) {
        SCOPED_TRACE(line);
        auto menu = MenuManager->GetMenu(GameConst::Menu_AnimalChat);
        ASSERT_TRUE(menu);
        auto bubble = menu->FindBelow<AnimalChatBubble>();
        EXPECT_EQ(bubble->ChatText->Text(), Localizer::Key(line));
        // Waits for the bubble itself and not for the menu, which the next step opens again. The
        // two frames give that step its turn.
        ASSERT_TRUE(engine::RunUntil([&] { return !bubble; }, 8));
        engine::RunFrames(2);
    }
    EXPECT_EQ(StepsLeft(), 0u);
}

TEST_F(DialogueTest, ABubbleMakesRoomForLettersAndFriends) {
    auto bubble = AnimalChatController::Open();
    bubble->Init("no_tasks_emergent_1", {}, false, false);
    GameManager->SetState(GameState::SOCIALPANEL);
    engine::RunSeconds(0.2f);
    EXPECT_FALSE(bubble);
}

TEST_F(DialogueTest, AnimalsMutterOfTheOpenTask) {
    auto muttering = engine::SceneObject::Make("Muttering")->Add<EmergentDialogController>();
    // A new bubble is due within five seconds, so the waits of eight leave some room.
    muttering->WaitTimeInMilliseconds = 5000;
    muttering->MaximumChatBubbleStackCount = 2;
    std::vector<std::string> said;
    // There are three lines, so a fourth bubble shows that they start over.
    for (int i = 0; i < 4; i++) {
        ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_AnimalChat); }, 8));
        auto bubble = MenuManager->GetMenu(GameConst::Menu_AnimalChat)->FindBelow<AnimalChatBubble>();
        said.push_back(bubble->ChatText->Text());
        ASSERT_TRUE(engine::RunUntil([] { return !IsOpen(GameConst::Menu_AnimalChat); }, 8));
    }
    std::vector<std::string> lines;
    for (auto number : {"1", "2", "3"})
        lines.push_back(Localizer::Key("ch1_savethornvale_emergent_" + std::string(number)));
    // A text that isn't among the lines gives 3 and fails the check too. Starting at 1, the order
    // has to be 1, 2, 0, 1.
    auto first = std::ranges::find(lines, said[0]) - lines.begin();
    ASSERT_LT(first, 2) << said[0];
    for (std::size_t i = 0; i < 4; i++) EXPECT_EQ(said[i], lines[(std::size_t(first) + i) % 3]);
}

TEST_F(DialogueTest, NobodyMuttersBehindAMenu) {
    auto muttering = engine::SceneObject::Make("Muttering")->Add<EmergentDialogController>();
    // With a wait of one second, eight seconds of silence can't be chance. The last check, with
    // nothing in the way, shows that the controller was able to speak all along.
    muttering->WaitTimeInMilliseconds = 1000;
    muttering->MaximumChatBubbleStackCount = 2;
    MenuManager->PushMenu(GameConst::Menu_InputBlocker, true);
    EXPECT_FALSE(engine::RunUntil([] { return IsOpen(GameConst::Menu_AnimalChat); }, 8));
    MenuManager->PopMenu(GameConst::Menu_InputBlocker);
    // Nor while the player looks at another window.
    engine::App->SetFocused(false);
    EXPECT_FALSE(engine::RunUntil([] { return IsOpen(GameConst::Menu_AnimalChat); }, 8));
    engine::App->SetFocused(true);
    EXPECT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_AnimalChat); }, 8));
}

TEST_F(DialogueTest, WithoutATaskAllLinesHaveTheirTurn) {
    // Completes each task and then its stories one after another, until GetNextStory has none
    // left. With no task open, the lines come from elsewhere.
    for (auto* task : StoryUtil::CurrentGraph()->GetAllTasks()) {
        task->SetComplete();
        while (auto* story = task->GetNextStory()) story->SetComplete();
    }
    std::set<std::string> said;
    auto muttering = engine::SceneObject::Make("Muttering")->Add<EmergentDialogController>();
    muttering->WaitTimeInMilliseconds = 6000;
    muttering->MaximumChatBubbleStackCount = 2;
    for (int i = 0; i < 5; i++) {
        ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_AnimalChat); }, 8));
        said.insert(MenuManager->GetMenu(GameConst::Menu_AnimalChat)->FindBelow<AnimalChatBubble>()->ChatText->Text());
        ASSERT_TRUE(engine::RunUntil([] { return !IsOpen(GameConst::Menu_AnimalChat); }, 8));
    }
    // The set drops repeats, so five texts from five bubbles mean that none came twice.
    EXPECT_EQ(said.size(), 5u);
}

TEST_F(DialogueTest, AStoryGoesOnBelowItsText) {
    GameManager->PushState(std::make_shared<ActionFullScreenText>("chapter_1", 0.f));
    engine::RunSeconds(0.2f);
    // The step is there at 0.2 seconds and gone at 0.3, while its text is still on the screen. So
    // the story moves on before the menu has closed.
    EXPECT_EQ(StepsLeft(), 1u);
    engine::RunSeconds(0.1f);
    EXPECT_EQ(StepsLeft(), 0u);
    EXPECT_TRUE(IsOpen(GameConst::Menu_FullScreenText));
    // The next sentence comes while the first one goes, and has its whole time.
    engine::RunSeconds(0.4f);
    GameManager->PushState(std::make_shared<ActionFullScreenText>("chapter_2", 1.f));
    engine::RunSeconds(1.2f);
    // The background is still opaque 1.2 seconds after the second text began. Had the fade of the
    // first one run on, it would have cut this short.
    EXPECT_EQ(MenuManager->GetMenu(GameConst::Menu_FullScreenText)->Find<FullScreenText>()->Background->Tint().a, 1);
    engine::RunSeconds(1);
    EXPECT_FALSE(IsOpen(GameConst::Menu_FullScreenText));
}
}
