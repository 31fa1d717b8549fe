/*
 * Checks when and in which order the hooks of components run. Probes write each hook into the
 * journal, and acts tied to a line switch, make or destroy objects from inside that hook. Created
 * and enabled come at once when an object enters the scene or is shown, while start waits for a
 * frame's Start phase. Frame empties the journal before it runs, so lines written earlier must be
 * taken before it.
 */
#include "engine/scene/build.h"
#include "tests/engine/scene/probe.h"

using namespace engine;

namespace {

class Timed : public Probe {
public:
    using Component::CallEvery, Component::CallIn, Component::CancelCalls, Component::IsCallWaiting, Component::Start;
    // Never ends by itself, so a handle that has ended shows that the engine stopped the routine.
    Routine Tick() {
        for (;;) {
            Write("routine");
            co_await NextFrame();
        }
    }
    void Bring() { Object().SetActive(true); }
};
const Register<Timed> timed("Timed");

class Hooks : public SceneTest {
protected:
    // Makes a with the children b (hidden) and c. b has the child d.
    SceneObject* Tree() {
        SceneObject* a = build::Object("a", nullptr);
        SceneObject* b = build::Object("b", a);
        // The braces are evaluated from left to right, so d is made before c, and c becomes the
        // second child of a, after b.
        for (SceneObject* object : {a, b, build::Object("d", b), build::Object("c", a)})
            build::Part(*object, *Type::Of<Probe>());
        // The tree is still outside the scene, so hiding b writes nothing.
        b->SetActive(false);
        return a;
    }
};

TEST_F(Hooks, ANewTreeIsWholeBeforeItsHooksAndHiddenPartsWait) {
    SceneObject* a = Tree();
    // Runs while the tree enters: d is already there, but its hidden parent keeps it out of a
    // search for visible objects.
    journal->acts["a created"] = [] {
        EXPECT_TRUE(FindObject("a/b/d", Hidden::Include));
        EXPECT_FALSE(FindObject("a/b/d"));
    };
    EXPECT_FALSE(FindObject("a"));
    ASSERT_TRUE(build::Enter(*a, nullptr));
    EXPECT_EQ(journal->Take(), "a created, c created, a enabled, c enabled");
    EXPECT_EQ(Frame(), "a start, c start");
    a->Child("b")->SetActive(true);
    EXPECT_EQ(journal->Take(), "b created, d created, b enabled, d enabled");
    a->SetActive(false);
    EXPECT_EQ(journal->Take(), "a disabled, b disabled, d disabled, c disabled");
    a->SetActive(true);
    EXPECT_EQ(journal->Take(), "a enabled, b enabled, d enabled, c enabled");
    // a and c had their start hook before; switching them off and on brings no second one.
    EXPECT_EQ(Frame(), "b start, d start");
    EXPECT_EQ(Frame(), "");
}

TEST_F(Hooks, HooksThatSwitchTheirOwnTree) {
    // A created hook hides the child whose turn has not come yet; another one shows a hidden one, whose hooks run
    // inside that call.
    journal->acts["a created"] = [] { FindObject("c")->SetActive(false); };
    build::Enter(*Tree(), nullptr);
    EXPECT_EQ(journal->Take(), "a created, a enabled");
    // Destroyed at once, because the acts find objects by name and must not come upon the old
    // tree.
    DestroyNow(FindObject("a"));
    journal->acts["a created"] = [] {
        // No enable hook comes before all are created.
        for (bool on : {false, true}) FindObject("a")->Find<Probe>()->SetEnabled(on);
    };
    journal->Take();
    build::Enter(*Tree(), nullptr);
    EXPECT_EQ(journal->Take(), "a created, c created, a enabled, c enabled");
    DestroyNow(FindObject("a"));
    journal->acts["a created"] = [] { FindObject("c")->SetActive(false); };
    SceneObject* a = Tree();
    build::Part(*build::Object("e", a), *Type::Of<Probe>());
    // c was hidden when its turn came.
    journal->acts["e created"] = [] { FindObject("c", Hidden::Include)->SetActive(true); };
    journal->Take();
    build::Enter(*a, nullptr);
    // e shows c inside its own created hook, so both hooks of c run there, before a and e are
    // enabled.
    EXPECT_EQ(journal->Take(), "a created, e created, c created, c enabled, a enabled, e enabled");
    DestroyNow(FindObject("e"));
    journal->Take();
    journal->acts["a disabled"] = [] { FindObject("a", Hidden::Include)->SetActive(true); };
    FindObject("a")->SetActive(false);
    // c never saw it.
    EXPECT_EQ(journal->Take(), "a disabled, a enabled");
    journal->acts.clear();

    // This runs inside Probed, before p has a value, so it has to find the object by name.
    journal->acts["p created"] = [] { FindObject("p")->Find<Probe>()->SetEnabled(false); };
    auto p = Probed("p");
    EXPECT_EQ(journal->Take(), "p created");
    journal->acts["p enabled"] = [&] { p->SetEnabled(false); };
    p->SetEnabled(true);
    EXPECT_EQ(journal->Take(), "p enabled, p disabled");
    EXPECT_EQ(Frame(), "a start, c start");
}

TEST_F(Hooks, EveryWayOfSwitchingComesAndGoesInPairs) {
    auto top = Make("top"), hidden = Make("hidden");
    hidden->SetActive(false);
    auto probe = Probed("p", top);
    journal->Take();
    struct {
        const char* way;
        std::function<void()> off, on;
    } ways[] = {
        {"component", [&] { probe->SetEnabled(false); }, [&] { probe->SetEnabled(true); }},
        {"object", [&] { probe->Object().SetActive(false); }, [&] { probe->Object().SetActive(true); }},
        {"ancestor", [&] { top->SetActive(false); }, [&] { top->SetActive(true); }},
        {"new parent", [&] { probe->Object().SetParent(hidden); }, [&] { probe->Object().SetParent(top); }},
    };
    for (auto& [way, off, on] : ways) {
        off();
        EXPECT_EQ(journal->Take(), "p disabled") << way;
        EXPECT_FALSE(probe->ActiveAndEnabled()) << way;
        // Its start hook waits too.
        EXPECT_EQ(Frame(), "") << way;
        // The probe is off already, so this must write nothing, or the text taken below would hold
        // one more line.
        off();
        on();
        EXPECT_EQ(journal->Take(), "p enabled") << way;
    }
    // Each frame in the loop ran while p was off, so its start hook is still due and comes just
    // once.
    EXPECT_EQ(Frame(), "p start");
}

TEST_F(Hooks, StartComesBeforeAllUpdatesInCreationOrder) {
    auto late = Probed<BusyProbe>("a"), first = Probed<BusyProbe>("b");
    late->SetEnabled(false);
    // It is switched on last, but it was made first.
    late->SetEnabled(true);
    // Registered with the order -10, it is updated first, yet its start hook keeps to the order of
    // creation.
    Probed<EarlyProbe>("e");
    journal->Take();
    // The fixed steps of this frame came before the start hooks.
    EXPECT_EQ(Frame(0.1f), "a start, b start, e start, e early, a update, b update, a late, b late");
    first->SetEnabled(false);
    EXPECT_EQ(Frame(0.04f), "a fixed, a fixed, e early, a update, a late");
}

TEST_F(Hooks, WhatJoinsDuringAPhaseWaitsForTheNextOne) {
    Ref<BusyProbe> late;
    journal->acts["a start"] = [&] { late = Probed<BusyProbe>("b"); };
    Probed<BusyProbe>("a");
    // b is created and enabled inside the start hook of a, but its own start waits for the next
    // Start phase, and its updates wait for that.
    EXPECT_EQ(Frame(), "a start, b created, b enabled, a update, a late");
    EXPECT_EQ(Frame(), "b start, a update, b update, a late, b late");

    // One that has started already and is switched on by an earlier update: one key press must not reach two menus.
    late->SetEnabled(false);
    journal->acts["a update"] = [&] { late->SetEnabled(true); };
    // b misses the Update phase that it joined, but not LateUpdate, which began afterwards.
    EXPECT_EQ(Frame(), "a update, b enabled, a late, b late");
}

TEST_F(Hooks, AHiddenObjectLosesItsRoutinesAndKeepsItsTimers) {
    auto timed = Probed<Timed>("t");
    auto running = timed->Start(&Timed::Tick);
    EXPECT_EQ(Frame(), "t start, t routine");
    timed->SetEnabled(false);
    // Switching off one component stops only its updates.
    EXPECT_EQ(Frame(), "t routine");
    timed->Object().SetActive(false);
    EXPECT_TRUE(running.Ended());
    EXPECT_TRUE(timed->Start(&Timed::Tick).Ended());
    // Nor does it start for somebody else.
    EXPECT_TRUE(Start(timed, &Timed::Tick, timed.Get()).Ended());
    EXPECT_TRUE(Start(timed->Object(), &Timed::Tick, timed.Get()).Ended());
    timed->CallIn(0.5f, &Timed::Bring);
    timed->CallEvery(0.1f, 0.1f, &Timed::Poke);
    CancelTweens(timed);
    CancelTweens(timed->Object());
    // None of these three cancels touches what CallIn and CallEvery have set up, and Schedule does
    // not count such calls as its own.
    Schedule->CancelAll();
    EXPECT_TRUE(timed->IsCallWaiting(&Timed::Bring));
    EXPECT_FALSE(Schedule->IsBusy(timed));
    EXPECT_EQ(Frame(0.1f), "t poked");
    timed->CancelCalls(&Timed::Poke);
    EXPECT_FALSE(timed->IsCallWaiting(&Timed::Poke));
    RunSeconds(0.5f);
    EXPECT_TRUE(timed->Object().Active());
    // Bring showed the object again, but the component itself is still switched off, and the
    // stopped routine does not come back.
    EXPECT_EQ(Frame(), "");
}

TEST_F(Hooks, MessagesReachWhoWasCreatedHiddenOrNot) {
    auto a = Probed("a"), b = Probed("b", a->Object()), c = Probed("c", a->Object());
    b->Object().SetActive(false);
    // This one was never active.
    auto asleep = Probed("d", b->Object());
    // c stays in memory until the Destroy phase, but messages pass it by from here on.
    Destroy(c);
    journal->Take();
    a->Object().Send("Poke");
    a->Object().Send("No such operation");
    EXPECT_EQ(journal->Take(), "a poked");
    a->Object().SendBelow("Write", std::string("hi"));
    EXPECT_EQ(journal->Take(), "a hi, b hi");
    // It does not climb either.
    asleep->Object().Send("Poke");
    EXPECT_EQ(journal->Take(), "");
}

TEST_F(Hooks, AFailureEndsOnlyItsHook) {
    std::vector<std::string> failures;
    Log->SetOutput(false);
    Log->Listeners.Register(Nobody, [&](const LogLine& line) { failures.emplace_back(line.text); });
    for (const char* hook : {"created", "enabled", "start", "update", "disabled"})
        journal->acts[std::string("bad ") + hook] = [] { throw std::runtime_error("oops"); };
    // Destroys its own object and then throws, so the failure has to be reported for a component
    // that is already gone. The disabled hook throws too, inside DestroyNow, and destroyed still
    // follows it.
    journal->acts["bad late"] = [] {
        DestroyNow(FindObject("bad"));
        throw std::runtime_error("gone");
    };
    Probed<BusyProbe>("bad");
    Probed<BusyProbe>("good");
    EXPECT_EQ(Frame(),
              "bad start, good start, bad update, good update, bad late, bad disabled, bad destroyed, good late");
    // In order: created, enabled, start, update, disabled (from inside the late hook) and late
    // itself. Index 3 is therefore the update.
    ASSERT_EQ(failures.size(), 6u);
    EXPECT_NE(failures[3].find("BusyProbe.OnUpdate"), std::string::npos) << failures[3];
    EXPECT_NE(failures[3].find("oops"), std::string::npos) << failures[3];
}
}
