/*
 * Drives state machines through pushes, chains, pops and failures and checks the exact order in
 * which the hooks of the states run. Each Step writes its hooks into a shared journal, which can
 * also run an act when a given line is written, so a test can change the machine from inside a
 * hook. FSMTest calls a bare machine directly, while FSMManagerTest lets a manager update machines
 * frame by frame. Reading the journal or the log empties it, so an expectation covers what was
 * written since the last read.
 */
#include "core/flow/action_sequence.h"
#include "core/flow/fsm_manager.h"
#include "core/log/log.h"
#include "tests/engine/base/log_lines.h"
#include "tests/engine/scene/probe.h"

using namespace engine;

namespace {

// A state that writes down its hooks ("A enter") and may act in any of them.
class Step : public FSMBase {
public:
    explicit Step(std::string name = {}) : _name(std::move(name)) {}
    std::string Name() const override { return _name.empty() ? FSMBase::Name() : _name; }
    void OnWillEnter() override { Say("will"); }
    void OnEnter() override { Say("enter"); }
    void OnSuspend() override { Say("suspend"); }
    void OnResume() override { Say("resume"); }
    void OnExit() override { Say("exit"); }
    void OnUpdate() override { Say("update"); }
    void OnAlwaysUpdate() override { Say("always"); }
    // Uses _name and not Name(), so a state without its own name writes a line that begins with a
    // space.
    void Say(const std::string& hook) { journal->Write(_name + " " + hook); }
    FSM& Machine() { return *_myFSM; }

private:
    std::string _name;
};
// Gives the class the name that FSMBase::Name() returns for a Step made without its own.
const Register<Step> step("Step");

class FSMTest : public SceneTest {
protected:
    // The map holds a second reference, so a state can still be called after the machine has let
    // go of it. A name used again replaces the older entry.
    std::shared_ptr<Step> New(const std::string& name) { return states[name] = std::make_shared<Step>(name); }
    std::string Said() { return journal->Take(); }
    // An act stays until it is replaced or cleared, and it runs whenever its line is written.
    void When(const std::string& line, std::function<void()> act) { journal->acts[line] = std::move(act); }
    // The top comes first.
    std::string Stack() {
        std::string names;
        for (auto& name : machine.ListStackStates()) names += name;
        return names;
    }
    // Each state covers those before it.
    void Begin(const std::string& names) {
        // The last letter ends on top: Begin("YX") makes Stack() return "XY".
        for (char name : names) machine.PushState(New(std::string(1, name)));
        // Throws away the hooks of the setup, so that they do not turn up in a test's first
        // expectation.
        Said();
    }
    std::string Exit(const std::string& name) {
        states[name]->ExitState();
        return Said();
    }
    std::map<std::string, std::shared_ptr<Step>> states;
    FSM machine;
    LogLines log;
};

TEST_F(FSMTest, StatesRunInTheOrderInWhichTheyWereChained) {
    struct Case {
        const char* push;
        void (*run)(FSM&);
        const char* hooks;
        const char* stack;
        // What the hooks say as each top exits.
        const char* afterwards;
    };
    for (auto& [push, run, hooks, stack, afterwards] : {
             // PushChain covers X, so X is suspended and A enters at once, while B and C wait
             // without any hook. The other two calls leave X running on top and say nothing: one
             // slides the chain in right below X, the other below Y.
             Case{"PushChain", [](FSM& m) { m.PushChain(); }, "X suspend, A will, A enter", "ABCXY",
                  "A exit, B will, B enter, B exit, C will, C enter, C exit, X resume, X exit, Y resume, Y exit"},
             {"PushChainNext", [](FSM& m) { m.PushChainNext(); }, "", "XABCY",
              "X exit, A will, A enter, A exit, B will, B enter, B exit, C will, C enter, C exit, Y resume, Y exit"},
             {"PushChainLast", [](FSM& m) { m.PushChainLast(); }, "", "XYABC",
              "X exit, Y resume, Y exit, A will, A enter, A exit, B will, B enter, B exit, C will, C enter, C exit"},
         }) {
        SCOPED_TRACE(push);
        Begin("YX");
        for (auto name : {"A", "B", "C"}) machine.Chain(New(name));
        EXPECT_TRUE(machine.ContainsStateInChain("C") && !machine.ContainsStateInStack("C"));
        run(machine);
        EXPECT_EQ(Said(), hooks);
        EXPECT_EQ(Stack(), stack);
        // The chain is empty now, so the same call does nothing.
        run(machine);
        EXPECT_EQ(Stack(), stack);
        while (auto top = machine.GetState()) top->ExitState();
        // X in the first case and Y in all of them ran before they were covered, so they resume.
        // Chained states that had only waited get will and enter when they reach the top.
        EXPECT_EQ(Said(), afterwards);
    }
    // An empty machine runs at once what it is given.
    machine.PushNext(New("A"));
    // A is running now, so B goes right below it and C to the bottom, and neither hears a hook.
    machine.PushNext(New("B"));
    machine.PushLast(New("C"));
    EXPECT_EQ(Said(), "A will, A enter");
    EXPECT_EQ(Stack(), "ABC");
}

TEST_F(FSMTest, WhatHooksChainDuringAPushRunsToo) {
    for (auto name : {"A", "B"}) machine.Chain(New(name));
    When("A enter", [&] {
        for (auto name : {"C", "D"}) machine.Chain(New(name));
        states["A"]->ExitState();
    });
    // A leaves inside its own enter hook, which lets B enter. The same push then takes up C and D,
    // chained in the meantime, so B is suspended and the stack reads C, D, B.
    machine.PushChain();
    EXPECT_EQ(Said(), "A will, A enter, A exit, B will, B enter, B suspend, C will, C enter");
    EXPECT_EQ(Stack(), "CDB");
}

// The state that is covered changes the chain, which is half on the machine by then.
TEST_F(FSMTest, AMachineNeverStandsStillAfterAPush) {
    struct Case {
        const char* what;
        std::function<void()> act;
        const char* stack;
    };
    for (auto& [what, act, stack] : {
             // The chain goes on from its end, so C is already on its way when X is suspended.
             // Clearing the chain then loses only A and B. A nested push puts A and B on X first,
             // and C still lands on top of them.
             Case{"empties the chain", [&] { machine.ClearChain(); }, "CX"},
             {"pushes the rest", [&] { machine.PushChain(); }, "CABX"},
             {"ends the machine's states", [&] { machine.PopAll(); }, "ABC"},
         }) {
        SCOPED_TRACE(what);
        journal->acts.clear();
        machine.PopAll();
        Begin("X");
        When("X suspend", act);
        for (auto name : {"A", "B", "C"}) machine.Chain(New(name));
        machine.PushChain();
        EXPECT_EQ(Stack(), stack);
        while (auto top = machine.GetState()) {
            // A top that was never entered would leave the machine waiting, so each state must be
            // active by the time it is uncovered.
            ASSERT_TRUE(top->IsActive()) << top->Name();
            top->ExitState();
        }
    }
}

TEST_F(FSMTest, AThousandStatesFinishInsideOnePush) {
    Begin("X");
    int ran = 0;
    for (int i = 0; i < 1000; i++) {
        machine.Chain(New("s"));
        When("s enter", [&] {
            ran++;
            // Goes through the machine because states["s"] holds only the state made last, not the
            // one that is entering.
            machine.GetState()->ExitState();
        });
    }
    machine.PushChain();
    EXPECT_EQ(ran, 1000);
    EXPECT_EQ(Stack(), "X");
    EXPECT_TRUE(states["X"]->IsActive());
}

TEST_F(FSMTest, OthersPopByNameOrAll) {
    Begin("ABCD");
    // Popping by name looks at the top alone. D is there, so naming C, A or B does nothing.
    machine.PopState("C");
    // A type stands for its registered name. D is a Step, but its name is "D", so it stays; the
    // unnamed Step further down is popped this way.
    machine.PopState<Step>();
    machine.PopAny({"A", "B"});
    EXPECT_EQ(Said(), "");
    // Takes off one state at most: C is in the list too, yet it stays once D has gone and C has
    // resumed.
    machine.PopAny({"X", "D", "C"});
    EXPECT_EQ(Said(), "D exit, C resume");
    // The covered states exit from the top down without being resumed first.
    machine.PopOthers();
    EXPECT_EQ(Said(), "B exit, A exit");
    EXPECT_EQ(Stack(), "C");
    machine.PopOthers(New("K"));
    EXPECT_EQ(Said(), "C exit");
    machine.PushState(std::make_shared<Step>());
    EXPECT_EQ(machine.GetState()->Name(), "Step");
    machine.PopState<Step>();
    EXPECT_EQ(Stack(), "K");
    machine.PushLast(New("L"));
    Said();
    machine.Shutdown();
    EXPECT_EQ(Said(), "K exit, L exit");
    // After Shutdown the machine accepts neither a pushed nor a chained state, and no hook runs.
    machine.PushState(New("M"));
    machine.Chain(New("N"));
    machine.PushChain();
    EXPECT_TRUE(machine.IsEmpty() && !machine.ContainsStateInChain("N"));
    EXPECT_EQ(Said(), "");
}

TEST_F(FSMTest, AStateMayLeaveBeforeItsTurn) {
    Begin("AB");
    machine.PushNext(New("C"));
    // A is covered.
    EXPECT_EQ(Exit("A"), "");
    // C still waits for its turn.
    EXPECT_EQ(Exit("C"), "");
    // The exits asked of C and A were put off until B left. C had never run, so it hears will and
    // exit but no enter; A had been suspended and exits without a resume.
    EXPECT_EQ(Exit("B"), "B exit, C will, C exit, A exit");
    EXPECT_TRUE(machine.IsEmpty());

    // Leaving in the will hook skips the enter hook as well.
    When("D will", [&] { states["D"]->ExitState(); });
    machine.PushState(New("D"));
    EXPECT_EQ(Said(), "D will, D exit");
}

TEST_F(FSMTest, WhoWasPoppedByOthersPopsTheTopWithAnError) {
    Begin("A");
    machine.PopState();
    Begin("B");
    // A is no longer on the stack, so its exit takes the top, B, instead. The second exit meets an
    // empty machine and does nothing, not even log.
    EXPECT_EQ(Exit("A"), "B exit");
    EXPECT_EQ(Exit("A"), "");
    // The message names the classes of the states, so both A and B appear as Step.
    EXPECT_EQ(log.Take(), std::vector<std::string>{"We are popping state Step from another state Step"});
}

TEST_F(FSMTest, HooksChangeTheirMachineAsTheyLike) {
    struct Case {
        const char* when;
        std::function<void()> act;
        const char* said;
        const char* stack;
    };
    for (auto& [when, act, expected, stack] : {
             // B is already off the stack when its exit hook runs. A push there lets C enter while
             // A stays suspended, and a pop there takes A, which then exits without a resume.
             Case{"B exit", [&] { machine.PushState(New("C")); }, "B exit, C will, C enter", "CA"},
             {"B exit", [&] { machine.PopState(); }, "B exit, A exit", ""},
             {"A resume", [&] { machine.PopAll(); }, "B exit, A resume, A exit", ""},
             {"A resume", [&] { machine.Shutdown(); }, "B exit, A resume, A exit", ""},
         }) {
        SCOPED_TRACE(when);
        // Without this, the act for "B exit" would still run in the cases that wait for "A
        // resume".
        journal->acts.clear();
        machine.PopAll();
        Begin("AB");
        When(when, act);
        EXPECT_EQ(Exit("B"), expected);
        EXPECT_EQ(Stack(), stack);
    }
}

// Runs machines in frames, as the game does.
class FSMManagerTest : public FSMTest {
protected:
    FSMManagerTest() {
        // The manager has to exist before CreateFSM is called, which returns null when there is
        // none.
        manager = Make("Machines")->Add<FSMManager>();
        running = FSMManager::CreateFSM();
        Time->SetMaxFrameTime(1);
    }
    Ref<FSMManager> manager;
    std::shared_ptr<FSM> running;
};

TEST_F(FSMManagerTest, ATimedCallComesOnTheStatesOwnClock) {
    running->PushState(New("A"));
    states["A"]->Invoke([&] { states["A"]->Say("lost"); }, 0.1f);
    // A state holds one timed call: this one replaces the call above, so "lost" is never written.
    states["A"]->Invoke(
        [&] {
            states["A"]->Say("called");
            states["A"]->Invoke([&] { states["A"]->Say("called again"); }, 0.3f);
        },
        0.5f);
    EXPECT_EQ(Frame(0.3f), "A update, A always");
    running->PushState(New("B"));
    // Only the top is updated, but every state gets its always hook, from the top down. A's clock
    // stands still while B covers it: it stays at 0.3 through both frames and reaches 0.6, past
    // the 0.5 asked for, in the first frame after B has gone.
    EXPECT_EQ(Frame(0.3f), "B update, B always, A always");
    EXPECT_EQ(Frame(0.3f), "B update, B always, A always");
    Exit("B");
    EXPECT_EQ(Frame(0.3f), "A called, A update, A always");
    EXPECT_EQ(Frame(0.3f), "A called again, A update, A always");
    states["A"]->Invoke(&Step::OnResume, 0.1f);
    states["A"]->CancelInvoke();
    EXPECT_EQ(Frame(0.3f), "A update, A always");
}

TEST_F(FSMManagerTest, OneFailingMachineStopsNoOther) {
    running->PushState(New("A"));
    auto second = FSMManager::CreateFSM(New("B"));
    std::shared_ptr<FSM> third;
    When("A update", [&] {
        if (!third) third = FSMManager::CreateFSM(New("C"));
        throw std::runtime_error("oh");
    });
    // The manager updates all machines first and runs the always hooks in a second pass. C,
    // created during the first pass, misses that pass but takes part in the second, and so does A
    // despite its exception.
    EXPECT_EQ(Frame(), "A update, C will, C enter, B update, A always, B always, C always");
    EXPECT_EQ(log.Take(), std::vector<std::string>{"a state machine: oh"});
    EXPECT_EQ(Frame(), "A update, B update, C update, A always, B always, C always");

    // A failure reaches whoever pushes.
    When("D enter", [] { throw std::runtime_error("oh"); });
    // No manager stands between the push and its caller here, so the exception is not caught and
    // logged.
    EXPECT_THROW(second->PushState(New("D")), std::runtime_error);
}

TEST_F(FSMManagerTest, ThereIsOneManagerAndItsEndIsThatOfAllMachines) {
    log.Take();
    auto other = Make("More")->Add<FSMManager>();
    EXPECT_EQ(log.Take(), std::vector<std::string>{"Duplicate FSM Manager."});
    EXPECT_FALSE(other->Object().Active());
    running->PushState(New("A"));
    Said();
    // The destruction takes effect in the next frame, where the manager shuts its machines down. A
    // machine that is still held then refuses new states.
    Destroy(manager->Object());
    EXPECT_EQ(Frame(), "A exit");
    running->PushState(New("B"));
    EXPECT_TRUE(running->IsEmpty());
    EXPECT_EQ(FSMManager::CreateFSM(), nullptr);
}

TEST_F(FSMManagerTest, AMachineThatNobodyHoldsGoesWhenItIsEmpty) {
    std::weak_ptr<FSM> machine = FSMManager::CreateFSM(New("A"));
    std::weak_ptr<FSM> held = running;
    Frame();
    EXPECT_FALSE(machine.expired());
    // The manager alone kept this machine, and only while it had a state. The fixture's machine is
    // empty too, but running still holds it.
    Exit("A");
    Frame();
    EXPECT_TRUE(machine.expired());
    EXPECT_FALSE(held.expired());
}

// A notice tells a state to end, and the machine held the last reference to it.
TEST_F(FSMManagerTest, AStateOutlivesItsOwnExit) {
    struct Leaver : Step {
        std::string text = "a text that must still be there";
        void Leave() {
            ExitState();
            Say(text);
        }
    };
    // Leaver has no name of its own, so the machine would refuse it without this registration.
    static const Register<Leaver> registered("Leaver");
    auto state = std::make_shared<Leaver>();
    Ref<Leaver> leaver = state.get();
    // Moving the pointer leaves the machine as the only owner. The state must survive ExitState so
    // that Leave can still read its text, and it is gone after the next frame.
    running->PushState(std::move(state));
    Said();
    leaver->Leave();
    EXPECT_EQ(Said(), " exit,  a text that must still be there");
    Frame();
    EXPECT_FALSE(leaver);
}

TEST_F(FSMTest, AStateClassNeedsAName) {
    class Nameless : public FSMBase {};
    Begin("A");
    auto nameless = std::make_shared<Nameless>();
    EXPECT_THROW(machine.PushState(nameless), std::logic_error);
    EXPECT_THROW(machine.PushNext(nameless), std::logic_error);
    EXPECT_THROW(machine.PushLast(nameless), std::logic_error);
    EXPECT_THROW(machine.Chain(nameless), std::logic_error);
    // Would bring up the nameless state if the refused Chain call had kept it.
    machine.PushChain();
    // The refused calls have changed nothing.
    EXPECT_EQ(Stack(), "A");
    EXPECT_TRUE(states["A"]->IsActive());
    EXPECT_EQ(Said(), "");
}

TEST(ActionSequenceTest, EachStepCallsTheNext) {
    std::string said;
    ActionSequence steps({[&] {
                              said += "A";
                              steps.Next();
                          },
                          [&] { said += "B"; }});
    steps.Add([&] { said += "C"; });
    // A calls Next itself, so B runs within this call. B does not, so C waits for the next call,
    // and the one after that finds no step left.
    steps.Next();
    EXPECT_EQ(said, "AB");
    steps.Next();
    steps.Next();
    EXPECT_EQ(said, "ABC");
}
}
