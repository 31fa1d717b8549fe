/*
 * Builds small figures from controller texts in JSON, runs them frame by frame and compares what
 * was heard with one string. State hooks, clip events and the figure's own probe write to one
 * shared journal; Frames runs frames and returns the lines they added, joined by commas. A test
 * can also hang a function on a journal line through acts, and so call the animator from inside a
 * hook. The usual frame, Step, is 1/64 of a second, so that 32 of them make exactly 0.5 and many
 * positions can be compared without a tolerance.
 */
#include "engine/render/renderer.h"
#include "engine/scene/template.h"
#include "tests/engine/animation/figure_test.h"
#include "tests/support/allocations.h"

using namespace engine;

namespace {

// Writes down what it hears: "Idle entered".
class StateProbe : public StateHook {
public:
    // Lets a controller file set both fields, as "StateProbe": {"Mark": "!"} does further down.
    void Describe(Fields& fields) override { ENGINE_FIELDS(Updates, Mark); }
    // Off unless asked for, since a line for each update would turn up in the journal texts
    // compared below.
    bool Updates = false;
    std::string Mark;
    void OnEntered(Animator&, int) override { Write("entered"); }
    void OnUpdated(Animator&, int) override {
        if (Updates) Write("updated");
    }
    void OnLeft(Animator&, int) override { Write("left"); }

private:
    // The text is also the key of journal->acts, so a change of wording here would silence the
    // acts as well as break the comparisons. Mark follows the name directly: state A with "!"
    // gives "A! entered".
    void Write(const std::string& what) { journal->Write(StateName() + Mark + " " + what); }
};
// The string is the name by which a state in a controller file asks for this hook.
const Register<StateProbe> stateProbe("StateProbe");

class Animators : public FigureTest {
protected:
    // Idle loops; the others last a second.
    Ref<Animator> Plain() {
        // Idle stands first and no "start" is given, so the figure begins there. No state has a
        // transition, so each stays current, even past its end, until a test asks for another.
        return Figure(R"({"states": {
            "Idle": {"clip": {"length": 2, "loop": true}, "StateProbe": {}},
            "Wave": {"length": 1, "StateProbe": {}},
            "Jump": {"length": 1, "StateProbe": {}}
        }})");
    }
};

TEST_F(Animators, AStateIsCurrentAtOnceAndToldInItsPhase) {
    auto animator = Plain();
    EXPECT_EQ(animator->State(), "Idle");
    EXPECT_EQ(Frames(1), "figure start, Idle entered");
    animator->Play("Wave");
    // An unknown state is ignored and leaves the request for Wave as it was.
    animator->Play("Nowhere");
    EXPECT_EQ(animator->State(), "Wave");
    EXPECT_EQ(animator->StatePosition(), 0);
    EXPECT_EQ(journal->Take(), "");
    EXPECT_EQ(Frames(1), "Idle left, Wave entered");
    // The frame that entered Wave has moved it on as well, so 1 + 31 frames of 1/64 make 0.5.
    EXPECT_EQ(Frames(31), "");
    EXPECT_EQ(animator->StatePosition(), 0.5f);
    // With a start point even the state that is playing is left and entered again.
    After(Nobody, 0, [&] { animator->Play("Wave", 0, 0.25f); });
    EXPECT_EQ(Frames(1), "Wave left, Wave entered");
    // No game time has passed since it was asked for.
    EXPECT_EQ(animator->StatePosition(), 0.25f);
    EXPECT_EQ(Frames(1), "");
    EXPECT_EQ(animator->StatePosition(), 0.25f + Step);

    // It is overtaken before anybody saw it.
    animator->Play("Idle");
    animator->Play("Jump");
    // Idle is neither entered nor left in the journal. The leaving is told to Wave, the last state
    // whose entry was told.
    EXPECT_EQ(Frames(1), "Wave left, Jump entered");
    animator->Play("Wave");
    // This is another visit, since Wave came between.
    animator->Play("Jump");
    EXPECT_EQ(Frames(1), "Jump left, Jump entered");
}

TEST_F(Animators, WithoutAStartPointAPlayingStateGoesOn) {
    auto animator = Plain();
    animator->Play("Wave", 0, 0.25f);
    Frames(16);
    EXPECT_EQ(animator->StatePosition(), 0.5f);
    // Neither call gives a start point and Wave is short of its end, so both change nothing.
    animator->Play("Wave");
    animator->CrossFade("Wave", 0.5f);
    EXPECT_EQ(animator->StatePosition(), 0.5f);
    EXPECT_EQ(Frames(64), "");
    // The position keeps growing.
    EXPECT_EQ(animator->StatePosition(), 1.5f);
    // At 1.5 the single run of Wave is over, so the call that did nothing before now begins it
    // anew.
    animator->Play("Wave");
    EXPECT_EQ(animator->StatePosition(), 0);
    EXPECT_EQ(Frames(1), "Wave left, Wave entered");
    animator->Play("Idle", 0, 0.5f);
    Frames(64);
    // This is half a loop of two seconds later.
    EXPECT_EQ(animator->StatePosition(), 1);
    // Play takes its start point as a share of the length, CrossFadeSeconds in seconds: 1.5 of
    // Idle's 2 seconds is 0.75.
    animator->CrossFadeSeconds("Idle", 0, 0, 1.5f);
    EXPECT_EQ(animator->StatePosition(), 0.75f);
}

TEST_F(Animators, HooksDriveAChainOfStates) {
    auto animator = Plain();
    // What an entered hook asks for is carried out in the next frame, so this chain of three
    // states needs three frames.
    journal->acts["Idle entered"] = [&] { animator->CrossFadeSeconds("Wave", 0.25f); };
    journal->acts["Wave entered"] = [&] { animator->Play("Jump"); };
    EXPECT_EQ(Frames(3), "figure start, Idle entered, Idle left, Wave entered, Wave left, Jump entered");
    // A hook asks for another state than the caller did.
    journal->acts["Jump left"] = [&] { animator->Play("Wave"); };
    // Emptied, or entering Wave would ask for Jump again.
    journal->acts["Wave entered"] = [] {};
    animator->Play("Idle");
    // Idle is never entered, because the request from the left hook replaces it first.
    EXPECT_EQ(Frames(2), "Jump left, Wave entered");
    // An exception from a hook ends in the log, and the change it interrupted is still carried
    // through.
    journal->acts["Wave left"] = [] { throw std::runtime_error("oops"); };
    animator->Play("Jump");
    EXPECT_EQ(Frames(1), "Wave left, Jump entered");
    EXPECT_NE(Logged().find("oops"), std::string::npos);
}

TEST_F(Animators, HidingOrDestroyingTellsNobodyAndBeginsAnew) {
    auto animator = Plain();
    Frames(1);
    animator->Play("Wave");
    Frames(10);
    // Switched off it stands still, then goes on.
    animator->SetEnabled(false);
    EXPECT_EQ(Frames(10), "");
    animator->SetEnabled(true);
    EXPECT_EQ(Frames(1), "");
    // Ten frames before the pause and one after it; the ten while switched off don't count.
    EXPECT_EQ(animator->StatePosition(), 11.f / 64);

    animator->Object().SetActive(false);
    // Hiding puts the animator back to its first state at once, and Wave's hook doesn't hear that
    // it was left.
    EXPECT_EQ(animator->State(), "Idle");
    Frames(10);
    animator->Object().SetActive(true);
    EXPECT_EQ(Frames(1), "Idle entered");

    animator->Play("Wave");
    // Its figure is hidden while the animator is switched off.
    animator->SetEnabled(false);
    animator->Object().SetActive(false);
    animator->Object().SetActive(true);
    animator->SetEnabled(true);
    // The waiting request for Wave is lost too, although the animator itself was off when its
    // figure was hidden.
    EXPECT_EQ(Frames(1), "Idle entered");

    animator->Play("Wave");
    journal->acts["Idle left"] = [&] { animator->Object().SetActive(false); };
    // The hook hides the figure between leaving Idle and entering Wave, so the entry must not
    // follow.
    EXPECT_EQ(Frames(1), "Idle left, figure disabled");
    journal->acts.clear();
    animator->Object().SetActive(true);
    Frames(1);
    animator->Play("Jump");
    Destroy(animator->Object());
    // Jump was still waiting. Neither "Idle left" nor "Jump entered" may come from a figure that
    // is going.
    EXPECT_EQ(Frames(2), "figure disabled, figure destroyed");
}

TEST_F(Animators, ParametersAndTimeChooseTheNextState) {
    auto animator = Figure(R"({
        "parameters": {"Ready": false, "Mood": 1, "Pace": 0.5, "Go": "trigger"},
        "states": {
            "Idle": {"clip": {"length": 1, "loop": true}, "StateProbe": {}, "transitions": [
                {"to": "Run", "when": ["Go", "!Ready"]},
                {"to": "Sad", "when": ["Mood < 0", "Pace != 2"], "after": 2.5}
            ]},
            "Run": {"length": 0.25, "StateProbe": {}, "transitions": [{"to": "Hop"}]},
            "Hop": {"length": 0.25, "StateProbe": {}, "transitions": [{"to": "Idle", "after": 2, "fade": 0.125}]},
            "Sad": {"length": 1, "StateProbe": {}}
        },
        "fromAny": [{"to": "Idle", "when": ["Mood > 5"]}]
    })");
    // The parameter is of another kind.
    animator->SetTrigger("Ready");
    animator->SetInt("Unknown", 3);
    EXPECT_FALSE(animator->GetBool("Ready"));
    animator->SetBool("Ready", true);
    // The trigger stays set while "!Ready" holds the transition shut, and is used up once that
    // lets it through.
    animator->SetTrigger("Go");
    EXPECT_EQ(Frames(4), "figure start, Idle entered");
    animator->SetBool("Ready", false);
    EXPECT_EQ(Frames(1), "Idle left, Run entered");
    EXPECT_EQ(Frames(1, 0.125f), "");
    // One long frame goes through the rest of Run and the first moment of Hop; a spent trigger does nothing later.
    EXPECT_EQ(Frames(1, 0.13f), "Run left, Hop entered");
    // Run had Step + 0.125 seconds behind it and got 0.13 more, which is Step + 0.005 beyond its
    // length of 0.25. Hop begins with that rest, and dividing by its own length of 0.25 gives the
    // factor 4.
    EXPECT_NEAR(animator->StatePosition(), 0.005f * 4 + Step * 4, 1e-5f);
    // "after" counts in lengths of the state, so 2 means 0.5 seconds for Hop. It began at about
    // 0.02, and the fourth frame brings it to about 0.52.
    EXPECT_EQ(Frames(4, 0.125f), "Hop left, Idle entered");
    EXPECT_TRUE(animator->InTransition());
    EXPECT_EQ(Frames(8), "");
    EXPECT_FALSE(animator->InTransition());
    animator->SetInt("Mood", -1);
    // Idle has run for about 0.15 seconds by now. These frames bring it to 1.15 and the next 90 to
    // 2.55, so "after" 2.5 is counted across the loops.
    EXPECT_EQ(Frames(64), "");
    EXPECT_EQ(Frames(90), "Idle left, Sad entered");
    animator->SetInt("Mood", 6);
    // Sad has no transitions of its own; this one comes from "fromAny".
    EXPECT_EQ(Frames(1), "Sad left, Idle entered");
}

TEST_F(Animators, ClipsMoveAFigureAndLeaveItAsItWas) {
    auto animator = Figure(R"({"states": {
        "Nod": {"clip": {"length": 1, "moves": {
            "Head": {"position.y": [[0, 1], [1, 1]], "angles.z": [[0, 0], [0.5, 40], [1, 0]]},
            "Arm": {"scale": [[0, 2], [1, 2]]}
        }}},
        "Rest": {"length": 1}
    }})");
    auto head = Part("Head"), arm = Part("Arm");
    head->SetLocalAngles({0, 0, 350});
    Frames(32);
    // The clip is added to the part's own place.
    EXPECT_EQ(head->LocalPosition(), Vector3(0, 3));
    // 350 + 40 is 390 degrees, which reads back as 30.
    EXPECT_NEAR(head->LocalAngles().z, 30, 1e-3f);
    EXPECT_EQ(arm->LocalScale(), Vector3(2, 2, 2));
    animator->Play("Nod", 0, 7);
    Frames(1);
    // Beyond its end a curve keeps its last value.
    EXPECT_NEAR(head->LocalAngles().z, 350, 1e-3f);

    animator->CrossFadeSeconds("Rest", 0.5f);
    Frames(16);
    // After 0.25 of 0.5 seconds both states weigh the same: halfway between 3 and 2 for the
    // height, between 2 and 1 for the scale.
    EXPECT_EQ(head->LocalPosition(), Vector3(0, 2.5f));
    EXPECT_EQ(arm->LocalScale(), Vector3(1.5f, 1.5f, 1.5f));
    // One frame more than the other half, so that the fade is certainly over and the parts have
    // been put back.
    Frames(17);
    EXPECT_EQ(head->LocalPosition(), Vector3(0, 2));
    // Nobody moves the part now, so it is free.
    head->SetLocalPosition({5, 5});
    Frames(1);
    EXPECT_EQ(head->LocalPosition(), Vector3(5, 5));

    animator->Play("Nod", 0, 0);
    Frames(1);
    animator->SetController(nullptr);
    // Without a controller the parts go back at once. Their own place is now (5, 5) and no longer
    // (0, 2), so it must have been read again when Nod took hold of them.
    EXPECT_EQ(head->LocalPosition(), Vector3(5, 5));
    EXPECT_EQ(animator->State(), "");
}

TEST_F(Animators, ACopyTakenInMidClipMovesLikeItsOriginal) {
    Write("Eye.svg", R"(<svg width="10" height="10"/>)");
    Write("Closed.svg", R"(<svg width="10" height="10"/>)");
    auto animator = Figure(R"({"states": {"Nod": {"clip": {"length": 1, "moves": {
        "Head": {"position.y": [[0, 1]], "angles.z": [[0, 30]], "Sprite.Tint.a": [[0, 0.5]], "active": [[0, 0]]},
        "Arm": {"scale": [[0, 2]]}
    }, "pictures": {"Head": [[0, "Closed"]]}}}, "Rest": {"length": 1}}})");
    auto eye = Resources->Load<Picture>("Eye");
    Part("Head")->Add<Sprite>()->SetImage(eye);
    // The other part is mirrored.
    Part("Arm")->SetLocalScale({-1, 1, 1});
    Frames(1);
    // A scale is multiplied, not added, so the mirrored axis stays mirrored: -1 * 2 is -2.
    EXPECT_EQ(Part("Arm")->LocalScale(), Vector3(-2, 2, 2));
    auto gone = Make("gone", &animator->Object());
    // A dying child in front moves Head and Arm to other places among the children than they had
    // when the clip took hold of them.
    gone->SetSiblingIndex(0);
    Destroy(gone);
    auto copy = Copy(&animator->Object(), {}, "copy");
    copy->Find<Animator>()->Play("Rest");
    Frames(1);
    auto head = copy->Child("Head");
    // The clip held Head at 3 when the copy was made. The copy has to know the values from before
    // the clip, or it would keep 3 as its own height.
    EXPECT_EQ(head->LocalPosition(), Vector3(0, 2));
    EXPECT_EQ(head->LocalAngles(), Vector3());
    EXPECT_EQ(head->Find<Sprite>()->Alpha(), 1);
    EXPECT_EQ(head->Find<Sprite>()->Image(), eye);
    EXPECT_TRUE(head->Active());
    EXPECT_EQ(copy->Child("Arm")->LocalScale(), Vector3(-1, 1, 1));
    EXPECT_FALSE(Part("Head")->Active()) << "the original goes on";
}

// Whoever walks has a face from the side, with a mouth. Half-way through a fade there are never two mouths, or none.
TEST_F(Animators, PicturesChangeTogetherWithTheirParts) {
    Write("Eye.svg", R"(<svg width="10" height="10"/>)");
    Write("Closed.svg", R"(<svg width="10" height="10"/>)");
    auto animator = Figure(R"({"states": {"Rest": {"length": 1}, "Walk": {"clip": {"length": 1, "moves": {
        "Arm": {"active": [[0, 0]]}}, "pictures": {"Head": [[0, "Closed"]]}}}}})");
    auto eye = Resources->Load<Picture>("Eye");
    auto head = Part("Head")->Add<Sprite>();
    head->SetImage(eye);
    auto arm = Part("Arm");
    Frames(1);
    for (auto state : {"Walk", "Rest", "Walk"}) {
        SCOPED_TRACE(state);
        // 0.24 seconds are 15.36 frames, so the switch at half weight is due near the eighth, and
        // twenty frames see the fade through.
        animator->CrossFadeSeconds(state, 0.24f);
        int before = 0;
        for (int i = 0; i < 20; i++) {
            Frames(1);
            // A picture and "active" can't be mixed, only switched, so both have to flip in the
            // same frame.
            EXPECT_EQ(head->Image() == eye, arm->Active()) << i;
            // Counts the frames that still show the former state: Arm is active in Rest and hidden
            // in Walk. The string_view makes this compare the text and not two pointers.
            before += arm->Active() == (state == std::string_view("Walk"));
        }
        EXPECT_NEAR(before, 8, 1);
    }
}

TEST_F(Animators, UpperLayersCoverLowerOnesByTheirWeight) {
    auto animator = Figure(R"({
        "states": {"Low": {"clip": {"length": 1, "moves": {"Head": {"position.x": [[0, 2]]}, "Arm": {"position.x": [[0, 2]]}}}}},
        "layers": {"Upper": {"weight": 0.5, "states": {
            "Still": {"length": 1, "StateProbe": {}},
            "High": {"clip": {"length": 1, "moves": {"Head": {"position.x": [[0, 6]]}}}}
        }}}
    })");
    Frames(1);
    // Still has no clip, so the upper layer covers nothing in spite of its weight.
    EXPECT_EQ(Part("Head")->LocalPosition().x, 2);
    animator->Play("High", 1);
    EXPECT_EQ(animator->State(), "Low");
    EXPECT_EQ(animator->State(1), "High");
    EXPECT_EQ(Frames(1), "Still left");
    // The weight of 0.5 goes halfway from 2 to 6. High has no curve for Arm, which therefore keeps
    // the full value from below.
    EXPECT_EQ(Part("Head")->LocalPosition().x, 4);
    EXPECT_EQ(Part("Arm")->LocalPosition().x, 2);
}

// Whatever the frames, each event comes once, with all that time went over.
TEST_F(Animators, NoEventIsLostOrDoubled) {
    // A frame of 0.13 is longer than the whole loop of 0.1 and passes events of more than one
    // round. "c" at the end and "a" at the start fall on the same instant and must come in that
    // order.
    for (float frame : {1.f / 64, 0.13f, 0.05f, 0.0333f}) {
        auto animator = Figure(R"({"states": {
            "Walk": {"clip": {"length": 0.1, "loop": true, "events": [
                {"time": 0.1, "operation": "Write", "argument": "c"},
                {"time": 0, "operation": "Write", "argument": "a"},
                {"time": 0.07, "operation": "Write", "argument": "b"}
            ]}},
            "End": {"length": 1, "StateProbe": {}}
        }})");
        std::string expected = "figure a", said;
        Frames(0);
        for (double passed = 0; passed < 1; passed += double(frame)) RunFrame(frame);
        // The position counts whole loops, 2.75 being three quarters through the third. It is read
        // before the fade, since afterwards it would be that of End.
        float loops = animator->StatePosition();
        // The clip below goes on.
        animator->CrossFadeSeconds("End", 10);
        for (int i = 0; i < 10; i++) {
            RunFrame(frame);
            loops += frame / 0.1f;
        }
        for (auto& line : journal->lines)
            if (line.starts_with("figure ") && line.size() == 8) said += line.back();
        std::string all;
        // The small addition keeps a sum that rounding left just below a whole number from losing
        // a round. Comparing with the beginning of "abcabc..." finds lost, doubled and swapped
        // events alike.
        for (int i = 0; i <= int(loops + 1e-3f); i++) all += "abc";
        EXPECT_EQ(said, all.substr(0, said.size())) << frame;
        EXPECT_NEAR(float(said.size()), loops * 3, 3.01f) << frame;
        DestroyNow(animator->Object());
        Resources->ReleaseUnused();
    }
}

// The end of a clip is reached exactly, whatever its speed, before another state follows.
TEST_F(Animators, AnEventAtTheEndComesBeforeTheNextState) {
    // At speed 0.3 the clip takes 0.3 / 0.3 = 1 second or 64 frames, the longest of the four,
    // which fits into the 80 below.
    for (const char* speed : {"0.7", "1.1", "0.3", "3"}) {
        auto animator = Figure(R"({"states": {
            "Throw": {"clip": {"length": 0.3, "events": [{"time": 0.3, "operation": "Write", "argument": "throws"}]}, "speed": )" +
                               std::string(speed) + R"(, "StateProbe": {}, "transitions": [{"to": "Idle"}]},
            "Idle": {"length": 9, "StateProbe": {}}
        }})");
        EXPECT_EQ(Frames(80), "figure start, Throw entered, figure throws, Throw left, Idle entered") << speed;
        DestroyNow(animator->Object());
        // Lets go of the old figure before unused resources are released, so that the next round
        // gets a controller with its own speed.
        animator = {};
        RunFrame(0);
        Resources->ReleaseUnused();
    }
}

TEST_F(Animators, AnInterruptedClipStillRaisesWhatItHasReached) {
    auto animator = Figure(R"({"states": {
        "Throw": {"clip": {"length": 1, "events": [{"time": 0.5, "operation": "Write", "argument": "throws"}]}, "StateProbe": {}},
        "Idle": {"length": 1, "StateProbe": {}}
    }})");
    Frames(1);
    // By then the clip has got to 0.5, so its event is due before the state is left.
    After(Nobody, 0.5f, [&] { animator->Play("Idle"); });
    EXPECT_EQ(Frames(40), "figure throws, Throw left, Idle entered");
    animator->Play("Throw");
    // This comes at about 0.4, short of the event at 0.5, so nothing is thrown.
    After(Nobody, 0.4f, [&] { animator->Play("Idle"); });
    EXPECT_EQ(Frames(64), "Idle left, Throw entered, Throw left, Idle entered");
}

TEST_F(Animators, TheControllerCanBeExchanged) {
    Write("Other.controller", R"({"states": {
        "A": {"clip": {"name": "Same", "length": 2}, "StateProbe": {"Mark": "!"}},
        "B": {"clip": {"name": "Same", "length": 3}}
    }})");
    auto animator = Plain();
    Frames(1);
    auto other = Resources->Load<Controller>("Other");
    ASSERT_EQ(other->Clips().size(), 2u);
    // Clips with the same name in one file stay two clips, each with its own length.
    EXPECT_EQ(other->Clips()[0]->Name, other->Clips()[1]->Name);
    EXPECT_EQ(other->Clips()[1]->Length, 3);
    // The hook that asks for it goes with the old controller.
    journal->acts["Wave entered"] = [&] { animator->SetController(other); };
    animator->Play("Wave");
    EXPECT_EQ(Frames(1), "Idle left, Wave entered");
    EXPECT_EQ(animator->State(), "A");
    EXPECT_EQ(Frames(1), "Wave left, A! entered");
    EXPECT_FALSE(animator->HasState("Wave"));
    // This changes the very hook that runs, so the leaving is already written with the new mark. B
    // has no probe and stays silent.
    animator->Hooks<StateProbe>()[0]->Mark = "?";
    animator->Play("B");
    EXPECT_EQ(Frames(1), "A? left");
}

TEST_F(Animators, AControllerCanBeLikeAnotherOne) {
    Write("Lion.controller", R"({
        "parameters": {"Go": "trigger"},
        "states": {"Idle": {"length": 1, "transitions": [{"to": "Walk", "when": ["Go"]}]}, "Walk": {"length": 1, "StateProbe": {}}}
    })");
    Write("Trot.clip", R"({"length": 3})");
    // Parameters, states and transitions come from Lion; "clips" only puts another clip into a
    // state that is there.
    auto zebra = Figure(R"({"like": "Lion", "clips": {"Walk": "Trot", "Fly": "Trot"},
        "states": {"Count": {"length": 0.1, "transitions": [{"to": "Walk"}]}}})");
    EXPECT_EQ(Logged(), "content/Figure.controller:1: there is no state 'Fly'\n");
    zebra->SetTrigger("Go");
    // Idle has no probe, so its coming and going isn't heard.
    EXPECT_EQ(Frames(2), "figure start, Walk entered");
    EXPECT_EQ(zebra->StateLength(), 3);
    zebra->Play("Count");
    EXPECT_EQ(Frames(9), "Walk left, Walk entered") << "it has states of its own, too";
    zebra->SetController(Resources->Load<Controller>("Lion"));
    zebra->Play("Walk");
    EXPECT_EQ(zebra->StateLength(), 1) << "the other one stays as it is";
}

TEST_F(Animators, MistakesInFilesAreNamedAndTheRestWorks) {
    auto animator = Figure(R"({
        "parameters": {"Mood": "happy"},
        "states": {
            "Idle": {"clip": {"length": 0, "moves": {"Head": {"angles.z": [[1, 0], [0, 0]]}}}, "NoSuchHook": {}},
            "Wave": {"clip": {"length": 1, "moves": {"Hand": {"angles.z": [[0, 5]]}, "Head": {"angles": [[0, 5]], "position.x": [[0, 5]]}}},
                "transitions": [{"to": "Nowhere"}, {"to": "Idle", "when": ["Mood > x"]}]}
        },
        "start": "Wave"
    })");
    Frames(2);
    EXPECT_EQ(animator->State(), "Wave");
    EXPECT_EQ(Part("Head")->LocalPosition().x, 5);
    // Mistakes in the text carry its line, counted from the opening brace as 1. A missing part
    // shows only when the clip meets a figure, so that message names the clip and the part
    // instead.
    EXPECT_EQ(Logged(), R"(content/Figure.controller:2: a parameter begins as true, false or a number, or is a "trigger"
content/Figure.controller:4: a clip needs a length above 0
content/Figure.controller:4: the keys of a curve are in the order of time
content/Figure.controller:4: no state hook is called 'NoSuchHook'
content/Figure.controller:6: there is no state 'Nowhere'
content/Figure.controller:6: 'Mood > x' compares with no number
The clip 'Wave' moves 'Hand', which figure doesn't have
The clip 'Wave' moves 'Head:angles', which figure doesn't have
)");
}

TEST_F(Animators, AdvancingAllocatesNothing) {
    Figure(R"({"states": {
        "A": {"clip": {"length": 0.5, "loop": true, "moves": {"Head": {"angles.z": [[0, 0], [0.25, 40], [0.5, 0]]}},
              "events": [{"time": 0.1, "operation": "Nothing"}]}, "transitions": [{"to": "B", "after": 1, "fade": 0.1}]},
        "B": {"length": 0.5, "transitions": [{"to": "A", "fade": 0.1}]}
    }})");
    // A and B take half a second each, so 200 frames go round about three times, and whatever is
    // set up on first use is there before the counting starts.
    Frames(200);
    auto before = allocations::Count();
    // RunFrame and not Frames, whose joined text could allocate by itself.
    for (int i = 0; i < 200; i++) RunFrame(Step);
    EXPECT_EQ(allocations::Count(), before);
}
}
