/*
 * Checks how globals are made on first use and torn down by GlobalBase::ResetAll. Small types
 * write their names into a shared journal as they are destroyed, which turns the order of
 * destruction into a text to compare. The second test runs one seeded program on two fixtures in
 * turn and expects the same words and tween ids from both.
 */
#include "engine/base/random.h"
#include "tests/engine/base/time_test.h"

using namespace engine;

namespace {

// This outlives the resets below.
std::string* journal;

struct Named {
    ~Named() { *journal += name + " "; }
    std::string name;
};
struct Lower : Named {
    Lower() { name = "lower"; }
};
constinit Global<Lower> lower;
struct Upper : Named {
    Upper() { name = "upper"; }
    // This body runs before ~Named and after lower has gone, so the access makes a second Lower in
    // the middle of the reset, which has to be destroyed as well.
    ~Upper() { lower->name += " made anew"; }
};
struct Middle : Named {
    // Reading lower makes it while middle is still being made, so lower counts as the older of the
    // two and goes after middle.
    Middle() { name = lower->name == "lower" ? "middle" : "?"; }
};
constinit Global<Upper> upper;
constinit Global<Middle> middle;

TEST(Globals, GoInReverseOrderWithAllThatIsMadeMeanwhile) {
    std::string said;
    // Set before the first reset, because a Named destroyed there writes through this pointer.
    journal = &said;
    GlobalBase::ResetAll();
    upper->name += "!";
    middle->name += "!";
    After(Nobody, 1, [held = std::make_shared<Named>(Named{"timer"})] {});
    // Drops the "timer " that the temporary Named wrote when it was destroyed after being copied
    // into the shared one.
    said.clear();
    GlobalBase::ResetAll();
    EXPECT_EQ(said, "timer middle! lower upper! lower made anew ");
    EXPECT_FALSE(lower.Made() || upper.Made() || middle.Made() || Schedule.Made());
}

// What a second start in the same process does is what the first one did, ids included.
TEST(Globals, AfterAResetAProgramRunsAsTheFirstTime) {
    struct Program : TimeTest {
        void TestBody() override {}
        std::string Run(Tween& tween, RoutineHandle& routine) {
            Random->Seed(3);
            tween = Schedule->Value(this, 0.f, 1.f, Random->Range(0.1f, 0.2f), [this](float value) { Say(value); });
            tween.Then(this, [this] { Say(Time->Frame()); });
            routine = Start(this, [this]() -> Routine {
                for (int i = 0; i < 10; i++) {
                    co_await Seconds(Random->Range(0.f, 0.1f));
                    Say(Time->GameTime());
                }
            });
            // Says the id of a newly made tween at each tick, so a difference in numbering shows
            // in the text too.
            Every(this, 0.1f, 0.1f, [this] { Say(After(this, 1, nullptr).Id()); });
            std::string all;
            for (int i = 0; i < 40; i++) all += Frame() + "\n";
            return all;
        }
    };
    Tween tween[2];
    RoutineHandle routine[2];
    // The temporary Program is destroyed at the end of this statement, before the second one is
    // made.
    std::string first = Program().Run(tween[0], routine[0]);
    auto second = std::make_unique<Program>();
    EXPECT_EQ(second->Run(tween[1], routine[1]), first);
    EXPECT_EQ(tween[0].Id(), tween[1].Id());
    Tween present = After(Nobody, 1, nullptr);
    GlobalBase::ResetAll();
    After(Nobody, 1, nullptr);
    for (int i = 0; i < 20; i++) After(Nobody, 1, nullptr);
    // Another tween has its id now, but the old handle doesn't mean that one.
    EXPECT_FALSE(present.Alive());
}
}
