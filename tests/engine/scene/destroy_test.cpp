/*
 * Checks what happens between a call to destroy something and its end. Destroy only dooms an
 * object or component: others no longer find it, but its last hooks run at the end of the frame.
 * DestroyNow runs them within the call, except from the hooks of a tree that is just being
 * destroyed. Probes write each hook into the journal, and the acts stored there run when their
 * line is written, so the tests can step in at an exact moment of a frame.
 */
#include "engine/scene/build.h"
#include "engine/scene/tweens.h"
#include "tests/engine/scene/probe.h"

using namespace engine;

namespace {

// Start is made public here so that a test can start a routine from outside.
class Waiting : public BusyProbe {
public:
    using Component::Start;
    // It never ends by itself and writes once a frame, so the journal shows whether it is still
    // being run.
    Routine Tick() {
        for (;;) {
            Write("routine");
            co_await NextFrame();
        }
    }
};
const Register<Waiting> waiting("Waiting");

class Destroying : public SceneTest {};

TEST_F(Destroying, TheDoomedGoOnUntilTheEndOfTheFrameAndAreGoneForAllOthers) {
    auto top = Make("top");
    auto menu = Probed<Waiting>("menu", top);
    auto button = Probed<Waiting>("button", menu->Object());
    menu->Start(&Waiting::Tick);
    Frame();
    // This tween belongs to another object.
    Move(top, {5, 0, 0}, 1);
    Ref<SceneObject> object = menu->Object();
    journal->acts["menu update"] = [&] {
        Destroy(menu->Object());
        // A second time does no harm.
        Destroy(menu->Object());
        // Within the doomed tree all links still hold, so its last hooks can use them. From the
        // parent and from the whole scene nothing of it is found any more.
        EXPECT_TRUE(menu && button && menu->Doomed() && button->Doomed());
        EXPECT_EQ(button->Object().Parent(), object);
        EXPECT_EQ(object->ChildCount(), 1);
        EXPECT_EQ(object->FindBelow<Waiting>(Self::Skip), button);
        EXPECT_EQ(top->ChildCount(), 0);
        EXPECT_TRUE(top->Children().empty());
        EXPECT_FALSE(top->Child(0) || top->Child("menu") || top->Child("menu/button") || top->FindBelow<Probe>());
        EXPECT_FALSE(FindObject("menu") || FindObject("button") || FindObject("menu/button") ||
                     FindComponent<Probe>(Hidden::Include));
        // A list may be refilled in the same call.
        EXPECT_EQ(top->AddChild("menu")->SiblingIndex(), 0);
        EXPECT_EQ(top->ChildCount(), 1);
        // A move that takes no time is still done before the object goes, as the act on "menu
        // disabled" checks.
        MoveLocal(object, {1, 0, 0}, 0);
        After(menu, 0, [&] { menu->Write("timer"); });
    };
    journal->acts["menu timer"] = [&] { EXPECT_TRUE(menu); };
    journal->acts["menu disabled"] = [&] { EXPECT_EQ(object->LocalPosition(), Vector3(1, 0, 0)); };
    journal->acts["button destroyed"] = [&] { EXPECT_EQ(button->Object().Parent()->Find<Waiting>(), menu); };
    // Once doomed, the menu gets no routine and the button no update, but the timer still comes.
    // The whole tree is disabled first, parents before children, and only then destroyed, so a
    // hook can still reach its parent.
    EXPECT_EQ(Frame(), "menu update, menu timer, menu disabled, button disabled, menu destroyed, button destroyed");
    EXPECT_FALSE(menu || button || object);
    EXPECT_TRUE(top->Child("menu"));
    EXPECT_EQ(top->ChildCount(), 1);
    // A reference to something destroyed throws when it is used.
    EXPECT_THROW(menu->Write("x"), std::logic_error);
    EXPECT_EQ(Frame(), "");
}

TEST_F(Destroying, AChildThatIsMovedOutInTimeSurvivesAndGoesOn) {
    auto menu = Probed("menu");
    auto kept = Probed<Waiting>("kept", menu->Object());
    auto fresh = Probed("fresh", menu->Object()), lost = Probed("lost", menu->Object());
    kept->Start(&Waiting::Tick);
    // It is off during the first frame so that its start is still to come when its parent is
    // doomed.
    fresh->SetEnabled(false);
    Frame();
    fresh->SetEnabled(true);
    Destroy(lost->Object());
    Destroy(menu->Object());
    journal->acts["frame animation"] = [&] {
        // The first two are doomed only through their parent, so moving them out saves them. The
        // last was destroyed by itself and goes all the same.
        for (auto& probe : std::vector<Ref<Probe>>{kept, fresh, lost}) probe->Object().SetParent(nullptr);
    };
    // The timer belongs to nobody, so it does not depend on the menu. It runs after the updates,
    // which is why "kept" has no update in this frame but does have its routine.
    After(Nobody, 0, [] { journal->Write("frame animation"); });
    EXPECT_EQ(Frame(),
              "frame animation, kept routine, kept late, lost disabled, lost destroyed, menu disabled, menu destroyed");
    EXPECT_EQ(Frame(), "fresh start, kept update, kept routine, kept late");
    EXPECT_FALSE(lost);
}

TEST_F(Destroying, ASingleComponent) {
    auto one = Probed("o"), two = one->Object().Add<Probe>();
    one->Name = "one";
    two->Name = "two";
    Frame();
    // The other component on the same object stays. The doomed one is already passed over by
    // searches and by Send, though its hooks are still to come.
    Destroy(one);
    EXPECT_EQ(two->Object().Find<Probe>(), two);
    EXPECT_EQ(two->Object().Components().size(), 1u);
    EXPECT_EQ(FindComponents<Probe>().size(), 1u);
    two->Object().Send("Poke");
    EXPECT_EQ(journal->Take(), "two poked");
    EXPECT_EQ(Frame(), "one disabled, one destroyed");
    EXPECT_TRUE(!one && two);
}

TEST_F(Destroying, HooksOfADyingTreeMayMakeAndDestroyButNotInIt) {
    auto menu = Probed("menu"), inner = Probed("inner", menu->Object()), other = Probed("other");
    auto asleep = Probed("asleep", menu->Object());
    // Its hooks have run.
    asleep->Object().SetActive(false);
    auto hidden = Make("hidden", menu->Object());
    hidden->SetActive(false);
    // The hooks of this one have not.
    auto never = Probed("never", hidden);
    Frame();
    Ref<SceneObject> heir;
    journal->acts["menu disabled"] = [&] {
        // A tree that is being destroyed takes in nothing new and lets nothing out: these calls
        // answer none, and the parents stay as they were.
        EXPECT_FALSE(inner->Object().AddChild("x") || menu->Object().Add<Probe>());
        inner->Object().SetParent(nullptr);
        EXPECT_TRUE(inner->Object().Parent() == &menu->Object());
        other->Object().SetParent(inner->Object());
        EXPECT_FALSE(other->Object().Parent());
        // Switching things off in here must not run a hook twice: "disabled" appears once for each
        // in the journal.
        inner->Object().SetActive(false);
        menu->SetEnabled(false);
        heir = Probed("heir")->Object();
        // In here this is a plain Destroy.
        DestroyNow(other->Object());
        EXPECT_TRUE(other);
    };
    // It still goes with its tree, which is read as a whole.
    Destroy(inner->Object());
    Destroy(menu->Object());
    // "asleep" was disabled long ago and is only destroyed. "never" was not once active, so it has
    // no lines at all. "other" has its turn after the tree.
    EXPECT_EQ(Frame(), "menu disabled, heir created, heir enabled, inner disabled, menu destroyed, inner destroyed, "
                       "asleep destroyed, other disabled, "
                       "other destroyed");
    EXPECT_FALSE(menu || inner || asleep || never || other);
    EXPECT_EQ(RootObjects(), std::vector{heir});
    EXPECT_EQ(Frame(), "heir start");
}

TEST_F(Destroying, AtOnceFromWithinAndTheCallbackGoesOn) {
    auto menu = Probed<Waiting>("menu");
    Probed<Waiting>("next");
    Frame();
    // The plain pointer is needed because the reference is already empty after DestroyNow, while
    // the hook still runs on the component.
    journal->acts["menu update"] = [&, raw = menu.Get()] {
        Ref<SceneObject> object = menu->Object();
        DestroyNow(object);
        EXPECT_FALSE(menu || object || FindObject("menu", Hidden::Include));
        // The hook is still running on the object's memory. All that it asks for now does nothing.
        raw->Name = "ghost";
        raw->SetEnabled(false);
        raw->Object().SetName("ghost");
        raw->Object().SetTag("ghost");
        raw->Object().SetActive(false);
        raw->Object().SetParent(FindObject("next"));
        EXPECT_FALSE(raw->Object().AddChild("x") || raw->Object().Add<Probe>() || FindObject("ghost", Hidden::Include));
        After(raw, 0, [] { ADD_FAILURE(); });
        Destroy(raw);
        DestroyNow(raw->Object());
        // This is its successor.
        Probed("menu");
    };
    // The frame goes on with "next" although the list of objects changed in the middle of it. The
    // successor starts in the following frame.
    EXPECT_EQ(Frame(),
              "menu update, menu disabled, menu destroyed, menu created, menu enabled, next update, next late");
    EXPECT_EQ(Frame(), "menu start, next update, next late");

    // Destroyed in its first hook, it is never enabled, so it is not disabled either, and making
    // it answers none.
    journal->acts["brief created"] = [] { DestroyNow(FindObject("brief")); };
    EXPECT_FALSE(Probed("brief"));
    EXPECT_EQ(journal->Take(), "brief created, brief destroyed");
}

TEST_F(Destroying, ADestructorMayDestroyMore) {
    struct Last : Owner {
        ~Last() { DestroyNow(FindObject("next")); }
    };
    auto parent = Make("parent");
    Probed("next", parent);
    auto first = Probed("first");
    // The component holds the only pointer, so the destructor runs while "first" is being taken
    // down and destroys an object under another parent. No gap may be left among that parent's
    // children.
    first->Kept = std::make_shared<Last>();
    Destroy(first->Object());
    Frame();
    EXPECT_EQ(parent->Children().size(), 0u);
    EXPECT_EQ(parent->AddChild("x")->SiblingIndex(), 0);
    EXPECT_EQ(parent->ChildCount(), 1);
}

TEST_F(Destroying, AfterATimeThatNoCancellingStops) {
    auto object = Make("o");
    DestroyAfter(object, 0.5f);
    CancelTweens(object);
    Schedule->CancelAll();
    // The half second ends between frames 29 and 31, as 30 frames of a sixtieth make 0.5.
    RunFrames(29);
    EXPECT_TRUE(object);
    RunFrames(2);
    EXPECT_FALSE(object);
    // A none is fine everywhere.
    DestroyAfter(object, 1);
    Destroy(object);
    DestroyNow(object);
    // A parent that is gone gives no object at all, not one without a parent.
    EXPECT_FALSE(Make("x", object));
}
}
