/*
 * Presses, hides, shows and animates buttons and checks that scale, angles and place come back to
 * rest. Add builds a button from a template with the given fields, Play feeds a script of touches
 * to the input and runs until it is through, and Sounds tells how many sounds came since it was
 * last asked. For that the fixture sets up the audio prefab and switches recording on first.
 * Checks of a duration look shortly before its end and shortly after it.
 */
#include "engine/input/input.h"
#include "engine/render/text/label.h"
#include "engine/ui/canvas.h"
#include "engine/ui/control.h"
#include "services/audio_manager.h"
#include "tests/support/allocations.h"
#include "tests/support/player_test.h"
#include "ui/button_animation.h"
#include "ui/button_text_pressed.h"

namespace {

class ButtonAnimationTest : public PlayerTest {
protected:
    ButtonAnimationTest() {
        canvas = SceneObject::Make("Canvas");
        canvas->Add<engine::Canvas>();
        manager = engine::Instantiate("Prefabs/Audio");
        engine::RunFrames(1);
        engine::Audio->Recording = true;
    }
    // A button of 100 by 100 in the lower left corner, beside which a finger can go to 300, 300.
    Ref<ButtonAnimation> Add(const std::string& fields, const std::string& more = "") {
        // The fields go inside ButtonAnimation, while more follows its closing brace. It therefore
        // has to begin with a comma, as in , "scale": 2, and can add components or children.
        auto text = R"({"UIRect": {"Left": 0, "Bottom": 0, "Size": [100, 100]}, "Image": {}, "Button": {"Look": "None"},
            "ButtonAnimation": {)" +
                    fields + "}" + more + "}";
        return engine::Instantiate(Template::Read(text, "Button.template"), canvas)->Find<ButtonAnimation>();
    }
    static void Play(std::string_view steps) {
        engine::Input->Play(steps);
        EXPECT_TRUE(engine::RunUntil([] { return !engine::Input->Playing(); }));
    }
    // Asking empties the list, so each call counts only what came since the one before.
    static int Sounds() { return int(std::exchange(engine::Audio->Played, {}).size()); }
    Ref<SceneObject> canvas, manager;
};

TEST_F(ButtonAnimationTest, GivesWayAndSpringsBackToItsOwnSize) {
    // The second one is large, and its idle movement goes on once it was let go.
    for (std::string fields : {R"("HasIdleAnimation": false)", R"("IdleAnimType": "Pulse")"}) {
        SCOPED_TRACE(fields);
        auto button = Add(fields, R"(, "scale": 2)");
        auto width = [&] { return button->Object().LocalScale().x; };
        Play("press 50 50\nwait 0.1");
        // The press grows the button by a share of its own size: from 2 to more than 2.1, where a
        // fixed size meant for a scale of 1 would make it jump.
        EXPECT_GT(width(), 2.1f);
        EXPECT_EQ(Sounds(), 1);
        // Off it, and let go: one answer.
        Play("move 300 300\nrelease\nwait 0.6");
        EXPECT_EQ(button->Object().LocalScale(), Vector3(2, 2, 2));
        EXPECT_EQ(Sounds(), 0);
        engine::RunSeconds(1);
        // One comparison serves both cases: the pulse has brought the width below 2 by now, and
        // the button without idle movement has to stay at 2.
        EXPECT_EQ(width() < 2, button->HasIdleAnimation);
        // The next button lies on the same spot, and this one would still be there to take its
        // press.
        engine::DestroyNow(&button->Object());
    }
}

TEST_F(ButtonAnimationTest, ARowAsWideAsItsListNeverGrows) {
    auto button = Add(R"("HasIdleAnimation": false, "PressedScaling": 0.98)");
    float widest = 0;
    // Given to the input directly, because the fixture's Play would run to the end without a look
    // at the frames between.
    engine::Input->Play("press 50 50\nwait 0.3\nrelease\nwait 0.6");
    engine::RunUntil([&] {
        // The spring may swing past its goal when it is let go, so the widest size on the way is
        // kept and not just the last one.
        widest = std::max(widest, button->Object().LocalScale().x);
        return !engine::Input->Playing();
    });
    EXPECT_LT(widest, 1.005f);
    EXPECT_EQ(button->Object().LocalScale(), Vector3(1, 1, 1));
}

TEST_F(ButtonAnimationTest, StaysAtItsSizeWhateverHappensBelowTheFinger) {
    auto button = Add(R"("HasIdleAnimation": false)");
    auto control = button->Object().Find<engine::Button>();
    auto rests = [&] {
        engine::RunSeconds(0.6f);
        return button->Object().LocalScale() == Vector3(1, 1, 1);
    };
    Play("press 50 50\nwait 0.1");
    // The finger is still down here, so the release reaches a button that no longer answers, and
    // it must spring back all the same.
    control->SetInteractable(false);
    Play("release");
    EXPECT_TRUE(rests()) << "switched off meanwhile";
    Play("click 50 50");
    // The one sound is that of the first press; the click on the button that is switched off adds
    // none.
    EXPECT_EQ(Sounds(), 1) << "and mute from then on";
    EXPECT_TRUE(rests());
    control->SetInteractable(true);
    Play("press 50 50\nwait 0.1");
    // Hidden under the finger, the button cannot see the release, so its size has to be right once
    // it is shown again.
    button->Object().SetActive(false);
    Play("release");
    button->Object().SetActive(true);
    EXPECT_TRUE(rests()) << "hidden and shown meanwhile";
}

// What the game does with the object goes on when it is pressed.
TEST_F(ButtonAnimationTest, LeavesOtherMovementsAlone) {
    auto button = Add("");
    bool called = false;
    // The call is bound to the button's own object. A press that cancelled whatever is scheduled
    // for the object, and not just its own movements, would lose it.
    engine::After(&button->Object(), 0.3f, [&] { called = true; });
    Play("click 50 50\nwait 0.4");
    EXPECT_TRUE(called);
}

TEST_F(ButtonAnimationTest, ComesAndLeaves) {
    struct {
        const char* type;
        float coming, leaving;
    } cases[] = {{"RotateAndScale", 0.5f, 0.5f}, {"Scale", 0.35f, 0.35f}, {"QuickScale", 0.2f, 0.2f}};
    for (auto& [type, coming, leaving] : cases) {
        SCOPED_TRACE(type);
        auto button =
            Add(R"("HasIdleAnimation": false, "HasIntroAnimation": true, "DelayUntilIntro": 0.2, "IntroAnimType": ")" +
                std::string(type) + '"');
        auto& object = button->Object();
        // The scale is zero before any frame has run, or the button would flash up in full size
        // before its intro.
        EXPECT_EQ(object.LocalScale(), Vector3());
        engine::RunSeconds(0.15f);
        EXPECT_EQ(object.LocalScale(), Vector3()) << "it waits unseen";
        // Together 0.25 seconds and the duration have passed, 0.05 more than the delay of 0.2 and
        // the movement need. For Scale that is 0.6 against 0.55.
        engine::RunSeconds(0.1f + coming);
        EXPECT_EQ(object.LocalScale(), Vector3(1, 1, 1));
        EXPECT_EQ(object.LocalAngles().z, 0);
        button->PlayOutroAnimation();
        engine::RunSeconds(leaving - 0.05f);
        EXPECT_TRUE(object.Active());
        engine::RunSeconds(0.1f);
        EXPECT_FALSE(object.Active());
        // The outro ends at zero, but the hidden object gets its full size back, so the next
        // showing does not take zero for its own size.
        EXPECT_EQ(object.LocalScale(), Vector3(1, 1, 1));
        object.SetActive(true);
        EXPECT_EQ(object.LocalScale(), Vector3());
        // Stops 0.05 seconds after the delay, so that the click meets even the shortest intro of
        // 0.2 seconds halfway.
        engine::RunSeconds(0.25f);
        Play("click 50 50\nwait 0.6");
        EXPECT_EQ(object.LocalScale(), Vector3(1, 1, 1)) << "pressed while it came";
        EXPECT_EQ(object.LocalAngles(), Vector3());
        engine::DestroyNow(&object);
    }
}

TEST_F(ButtonAnimationTest, EachIdleMovementComesAgainUntilItIsCutOff) {
    // The numbers 0 to 12 are cast to the enum, so a type added behind them is tested only when
    // this bound is raised, here and in the next test.
    for (int type = 0; type < 13; type++) {
        auto name = std::string(engine::NameOf(ButtonAnimation::IdleAnimationType(type)));
        SCOPED_TRACE(name);
        auto button = Add(R"("HasIdleCutoff": true, "IdleCutoffTime": 5, "IdleAnimType": ")" + name + '"');
        auto& object = button->Object();
        Vector3 place = object.LocalPosition();
        // True as soon as scale, angle or place leaves its rest, false if none has done so within
        // three seconds. All three are needed, as the types move different ones.
        auto moves = [&] {
            return engine::RunUntil(
                [&] {
                    return object.LocalScale() != Vector3(1, 1, 1) || object.LocalAngles() != Vector3() ||
                           object.LocalPosition() != place;
                },
                3);
        };
        EXPECT_TRUE(moves());
        engine::RunSeconds(2.5f);
        EXPECT_TRUE(moves());
        button->StopAnimation();
        EXPECT_EQ(object.LocalScale(), Vector3(1, 1, 1));
        EXPECT_EQ(object.LocalPosition(), place);
        // With the 2.5 seconds above at least 5.5 have passed, more than the cutoff of 5, so
        // PlayIdleAnimation must not start anything again.
        engine::RunSeconds(3);
        button->PlayIdleAnimation();
        EXPECT_FALSE(moves()) << "it is over";
        engine::DestroyNow(&object);
    }
}

TEST_F(ButtonAnimationTest, StandsStillWhenItIsToldToHoweverOftenItWasShown) {
    for (int type = 0; type < 13; type++) {
        auto name = std::string(engine::NameOf(ButtonAnimation::IdleAnimationType(type)));
        SCOPED_TRACE(name);
        auto button = Add(R"("IdleAnimType": ")" + name + '"');
        auto& object = button->Object();
        Vector3 place = object.LocalPosition();
        for (int i = 0; i < 10; i++) {
            // The waits go from 0.3 to 1.1 seconds in steps of 0.2, so that hiding catches the
            // movement at different moments.
            engine::RunSeconds(0.3f + 0.2f * float(i % 5));
            object.SetActive(false);
            // Every other round also asks for the movement while the object is hidden. If a start
            // were added to one that already runs, the single stop below would leave some of them
            // going.
            if (i % 2) button->UpdateHasIdle(true);
            engine::RunSeconds(0.1f);
            object.SetActive(true);
            button->UpdateHasIdle(true);
        }
        button->UpdateHasIdle(false);
        // Looked at for three seconds, since a movement left over may pause before it shows itself
        // again.
        for (int i = 0; i < 30; i++) {
            engine::RunSeconds(0.1f);
            ASSERT_EQ(object.LocalScale(), Vector3(1, 1, 1));
            ASSERT_EQ(object.LocalAngles(), Vector3());
            ASSERT_EQ(object.LocalPosition(), place);
        }
        engine::DestroyNow(&object);
    }
}

TEST_F(ButtonAnimationTest, FiveHundredFitAndAllocateNothing) {
    for (int i = 0; i < 500; i++) Add(i % 2 ? "" : R"("IdleAnimType": "Punch", "DelayBetweenAnim": 0.5)");
    // The first seconds may allocate, while buttons start and the schedule grows; what counts is
    // the steady run after them.
    engine::RunSeconds(4);
    // Fewer than ten scheduled entries for each button, which also shows that repeated movements
    // do not pile up.
    EXPECT_LT(engine::Schedule->Live(), 5000u);
    auto before = allocations::Count();
    engine::RunSeconds(3);
    EXPECT_EQ(allocations::Count(), before);
}

TEST_F(ButtonAnimationTest, TheWordsOfAChoiceGoDownWithTheirButton) {
    auto button = Add(R"("HasIdleAnimation": false)",
                      R"(, "ButtonTextPressed": {"DownScale": [0.5, 0.5, 0.5], "UpScale": [1, 1, 1]},
                         "children": [{"name": "Text", "Label": {}}])");
    auto& object = button->Object();
    auto words = object.Find<ButtonTextPressed>();
    auto label = object.Child("Text")->Find<engine::Label>();
    // The template gives the label no text; ButtonTextPressed has written it after these frames,
    // and the place read below is the one it returns to.
    engine::RunFrames(2);
    EXPECT_EQ(label->Text(), "Select");
    float rest = label->Object().LocalPosition().y;
    Play("press 50 50");
    // The words stand lower as soon as the press is played, without a wait for the button's own
    // movement.
    EXPECT_EQ(label->Object().LocalPosition().y, rest - 1.5f);
    Play("move 300 300\nrelease\nwait 0.5");
    EXPECT_EQ(label->Object().LocalPosition().y, rest);
    object.Find<engine::Button>()->SetInteractable(false);
    // Switched off means chosen here: after Refresh the label has the other word and keeps the
    // colour of a pressed one.
    words->Refresh();
    EXPECT_EQ(label->Text(), "Selected");
    EXPECT_EQ(label->Tint(), words->DownColor);
}
}
