/*
 * Lets random deeds loose on a tree of components and holds each hook against a model kept beside
 * the engine. Storm::Act does one deed; the hooks of Drop and the gusts of the phases call it, so
 * deeds happen in the middle of the engine's own work. A Drop remembers which hooks it got, while
 * Storm holds the random source, the pools to draw from, the doomed ids and the walk number.
 * CheckTurn looks for missed starts and updates, and CheckAll compares the whole tree and then
 * forgets the doomed. Nothing blows until StormTest has set the seed.
 */
#include "engine/scene/build.h"
#include "tests/engine/scene/probe.h"
#include <random>
#include <unordered_map>
#include <unordered_set>

// Millions of hooks that make, move, switch and destroy at random, in every phase. What each component must get is
// worked out here from the rules alone: from the flags and parents that can be read, and from the list of what was
// destroyed.

using namespace engine;

namespace {

#ifdef SANITIZE
constexpr std::int64_t Hooks = 300'000;
#else
constexpr std::int64_t Hooks = 3'000'000;
#endif

class Drop;

struct Storm {
    std::mt19937 random{1};
    bool blowing = false;
    std::int64_t hooks = 0, walk = 0;
    int objects = 0;

    // How many components came and went.
    std::int64_t made = 0, destroyed = 0;

    // The ids of objects that were destroyed.
    std::unordered_set<int> doomed;

    // Some living objects and components.
    std::vector<Ref<SceneObject>> pool;
    std::vector<Ref<Drop>> drops;

    // How many components were ever made, built aside or not.
    std::int64_t born = 0;

    // Priority and birth of who was called last, and in which walk.
    std::pair<int, std::int64_t> last;
    std::int64_t lastWalk = 0;

    // Gives 0 to count - 1. A count of zero would divide by zero, so the pools are tested for
    // being empty first.
    int Below(int count) { return int(random() % std::uint32_t(count)); }
    // Null also when the drawn object is gone, as dead references stay in the pool until CheckAll.
    Ref<SceneObject> Any() { return pool.empty() ? Ref<SceneObject>() : pool[std::size_t(Below(int(pool.size())))]; }
    Ref<Drop> AnyDrop() { return drops.empty() ? Ref<Drop>() : drops[std::size_t(Below(int(drops.size())))]; }
    void Act();
    void MaybeAct(int chance) {
        if (blowing && Below(chance) == 0) Act();
    }
    void CheckAll();
};
Global<Storm> storm;

// Whether it should be active by the flags alone.
bool ActiveUp(const SceneObject& object) {
    for (Ref<SceneObject> at = const_cast<SceneObject*>(&object); at; at = at->Parent())
        if (!at->Active()) return false;
    return true;
}
// Asks the test's own list and not the engine. An object moved out from below a doomed one is no
// longer doomed by it.
bool DoomedUp(const SceneObject& object) {
    for (Ref<SceneObject> at = const_cast<SceneObject*>(&object); at; at = at->Parent())
        if (storm->doomed.contains(at->Id())) return true;
    return false;
}

// Each hook tests the flags, then sets them, and lets the storm act last, because that deed may
// call further hooks of the same component before it returns. Off and on may alternate, but
// destruction has to find it created and off.
class Drop : public Component {
public:
    Drop() : born(++storm->born) {}
    void OnCreated() override {
        Count();
        EXPECT_TRUE(!created && !destroyed && Object().ActiveInTree());
        created = true;
        storm->made++;
        madeIn = storm->walk;
        storm->MaybeAct(6);
    }
    void OnEnabled() override {
        Count();
        EXPECT_TRUE(created && !on && !destroyed && ActiveAndEnabled() && ActiveUp(Object()));
        on = true;
        onSince = storm->walk;
        storm->MaybeAct(6);
    }
    void OnStart() override {
        Count();
        EXPECT_TRUE(on && !started && !destroyed && CurrentPhase() == Phase::Start && madeIn < storm->walk &&
                    !DoomedUp(Object()) && !doomed);
        started = true;
        storm->MaybeAct(6);
    }
    void OnDisabled() override {
        Count();
        EXPECT_TRUE(on && !destroyed);
        on = false;
        storm->MaybeAct(6);
    }
    void OnDestroyed() override {
        Count();
        EXPECT_TRUE(created && !on && !destroyed);
        destroyed = true;
        storm->destroyed++;
        // The tree can still be read.
        bool whole = DoomedUp(Object());
        // A death needs a cause: something doomed at or above the object, the component doomed by
        // itself, or the shutdown.
        EXPECT_TRUE(whole || doomed || ShuttingDown());
        if (whole && storm->Below(4) == 0) {
            EXPECT_FALSE(Object().AddChild("no") || Object().Add<Drop>());
            auto parent = Object().Parent();
            Object().SetParent(parent ? nullptr : storm->Any());
            EXPECT_EQ(Object().Parent(), parent);
        }
        storm->MaybeAct(6);
    }

    // Steps only while its object is active and nothing above is doomed.
    void StartTicking() { Start(&Drop::Tick); }
    // The loop has no way out, so the checks after each wait show that a routine is not resumed
    // for a dead, doomed or hidden component.
    Routine Tick() {
        for (;;) {
            switch (storm->Below(3)) {
            case 0: co_await NextFrame(); break;
            case 1: co_await Seconds(0.05f); break;
            default: co_await EndOfFrame();
            }
            Count();
            EXPECT_TRUE(created && !destroyed && !doomed && ActiveUp(Object()) && !DoomedUp(Object()));
            storm->MaybeAct(10);
        }
    }
    void OnTimer() {
        Count();
        // A timer may come while the object is hidden or doomed, but not after destruction.
        EXPECT_TRUE(!destroyed);
        storm->MaybeAct(3);
    }
    void SetTimer() {
        storm->Below(2) ? CallIn(0.1f, &Drop::OnTimer) : void(After(0.1f, [this] { OnTimer(); }));
    }

    bool created = false, on = false, started = false, destroyed = false;

    // It was destroyed by itself.
    bool doomed = false;
    // Has to match the number given to Register, -5 for Early, since Updated judges the order by
    // it.
    int priority = 0;
    bool wantsUpdates = false;

    // How many it missed in a row.
    int startsMissed = 0, updatesMissed = 0;
    std::int64_t born, madeIn = 0, onSince = 0, updatedIn = 0;
    // On since walk 7, it is owed a turn in walk 8; switched on during walk 8, it isn't.
    bool IsOwed() const { return on && !doomed && onSince < storm->walk && !DoomedUp(Object()); }

protected:
    void Count() { storm->hooks++; }
    void Updated(Phase phase) {
        Count();
        EXPECT_TRUE(on && started && !destroyed && CurrentPhase() == phase && updatedIn != storm->walk &&
                    onSince < storm->walk);
        EXPECT_TRUE(Enabled() && ActiveUp(Object()) && !DoomedUp(Object()) && !doomed);
        // Within a walk the calls come by priority and then by birth: (-5, 9), (0, 2), (0, 4). The
        // first call of a walk has nothing to follow.
        EXPECT_TRUE(storm->lastWalk != storm->walk || storm->last < std::pair(priority, born));
        storm->last = {priority, born};
        storm->lastWalk = updatedIn = storm->walk;
        storm->MaybeAct(30);
    }
};
class Busy : public Drop {
public:
    Busy() { wantsUpdates = true; }
    void OnUpdate() override { Updated(Phase::Update); }
    void OnFixedUpdate() override { Updated(Phase::FixedSteps); }
};
class Early : public Drop {
public:
    Early() {
        priority = -5;
        wantsUpdates = true;
    }
    void OnUpdate() override { Updated(Phase::Update); }
    void OnLateUpdate() override { Updated(Phase::LateUpdate); }
};
const Register<Drop> drop("Drop");
const Register<Busy> busy("Busy");
const Register<Early> early("Early", -5);

// Before the components of a phase get their turn: a new walk begins.
template <Phase phase> void Gust() {
    if (!storm->blowing) return;
    // The deeds of a gust get a number of their own, so what they switch on counts as older than
    // the pass that follows and is owed a turn in it. After walk 4 the gust acts in 5 and the
    // components run in 6.
    storm->walk++;
    for (int i = 0; i < 3; i++) storm->MaybeAct(2);
    storm->walk++;
}
const FrameStep gusts[] = {
    {Phase::Input, 0, &Gust<Phase::Input>},           {Phase::FixedSteps, 0, &Gust<Phase::FixedSteps>},
    {Phase::Start, 0, &Gust<Phase::Start>},           {Phase::Update, 0, &Gust<Phase::Update>},
    {Phase::Scheduler, 0, &Gust<Phase::Scheduler>},   {Phase::Animation, 0, &Gust<Phase::Animation>},
    {Phase::LateUpdate, 0, &Gust<Phase::LateUpdate>}, {Phase::Draw, 0, &Gust<Phase::Draw>},
    {Phase::Destroy, 0, &Gust<Phase::Destroy>},       {Phase::SceneChange, 0, &Gust<Phase::SceneChange>}};

Ref<Drop> Grow(SceneObject& object) {
    const Type* types[] = {Type::Of<Drop>(), Type::Of<Busy>(), Type::Of<Early>()};
    return static_cast<Drop*>(build::Part(object, *types[storm->Below(3)]));
}

// The width of a range is its odds in a hundred: 20 for a new tree, 11 for destroying an object,
// 20 for a move.
void Storm::Act() {
    Ref<SceneObject> object = Any(), other = Below(8) ? Any() : Ref<SceneObject>();
    int what = Below(100);
    if (objects < 150) what = Below(2) ? what : 0;
    // With many objects the deed becomes at least 20, so nothing grows, and 20 to 34 destroy: a 5
    // with a draw of 3 turns into 23.
    if (objects > 600) what = std::max(what, 20 + Below(20));
    // A tree of up to five objects comes, with some of it hidden.
    if (what < 20) {
        SceneObject* root = build::Object("tree", nullptr);
        SceneObject* at = root;
        std::vector<Ref<SceneObject>> grown{root};
        // Rounds above 0 add a branch and move on to it; round 0 adds none and gives more parts to
        // the object reached last. A first draw of 4 makes four branches, five objects with the
        // root.
        for (int i = Below(5); i >= 0; i--) {
            if (i) grown.emplace_back(at = build::Object("branch", Below(2) ? root : at));
            if (Below(5) == 0) at->SetActive(false);
            for (int parts = Below(3); parts >= 0; parts--) {
                Ref<Drop> part = Grow(*at);
                if (Below(5) == 0) part->SetEnabled(false);
                drops.push_back(part);
            }
        }
        objects += int(grown.size());
        pool.insert(pool.end(), grown.begin(), grown.end());
        build::Enter(*root, other);
    } else if (what < 28) {
        if (object) doomed.insert(object->Id());
        Destroy(object);
    } else if (what < 31) {
        // Noted before the call, because DestroyNow may run OnDestroyed before it returns, and
        // that looks for the id.
        if (object) doomed.insert(object->Id());
        DestroyNow(object);
    } else if (what < 35) {
        Ref<Drop> part = AnyDrop();
        if (part) part->doomed = true;
        Destroy(part);
    } else if (what < 38) {
        if (object) object->Add<Busy>();
    } else if (what < 40) {
        if (Ref<Drop> part = AnyDrop()) Below(2) ? part->StartTicking() : part->SetTimer();
    } else if (what < 60) {
        if (object) object->SetActive(Below(3));
    } else if (what < 75) {
        if (Ref<Drop> part = AnyDrop()) part->SetEnabled(Below(3));
    } else if (what < 95) {
        if (object) object->SetParent(other, Keep(Below(3)));
    } else if (object) {
        object->SetSiblingIndex(Below(5));
    }
}

// After the destruction nothing is owed to anybody.
void Storm::CheckAll() {
    std::erase_if(pool, [](auto& object) { return !object; });
    std::erase_if(drops, [](auto& part) { return !part; });
    objects = 0;
    std::function<void(const std::vector<Ref<SceneObject>>&, Ref<SceneObject>)> check = [&](auto& siblings,
                                                                                            auto parent) {
        for (auto& object : siblings) {
            objects++;
            ASSERT_EQ(object->Parent(), parent);
            ASSERT_FALSE(doomed.contains(object->Id()) || object->Doomed());
            bool active = ActiveUp(*object);
            ASSERT_EQ(object->ActiveInTree(), active);
            for (auto& component : object->Components()) {
                auto& part = static_cast<Drop&>(*component);
                ASSERT_FALSE(part.doomed || part.destroyed);
                ASSERT_EQ(part.on, active && part.Enabled());
                ASSERT_TRUE(part.created || !active);
            }
            check(object->Children(), object);
        }
    };
    check(RootObjects(), nullptr);
    ASSERT_EQ(std::size_t(objects), pool.size());
    doomed.clear();
}

const FrameStep check(Phase::Destroy, 200, [] {
    if (storm->blowing) storm->CheckAll();
});

// Only who was doomed and saved again during the phase may miss his turn, and not time after time.
void CheckTurn(bool (*missed)(const Drop&), int Drop::*inARow) {
    for (auto& part : storm->drops) {
        if (!part) continue;
        // An owed turn that was missed adds one, and anything else sets the count back to zero.
        // Three misses in a row pass, the fourth fails.
        int count = part.Get()->*inARow = part->IsOwed() && missed(*part) ? part.Get()->*inARow + 1 : 0;
        EXPECT_LT(count, 4);
    }
}
const FrameStep checkStarts(Phase::Start, 200,
                            [] { CheckTurn([](const Drop& part) { return !part.started; }, &Drop::startsMissed); });
const FrameStep checkUpdates(Phase::Update, 200, [] {
    CheckTurn([](const Drop& part) { return part.started && part.wantsUpdates && part.updatedIn != storm->walk; },
              &Drop::updatesMissed);
});

class StormTest : public SceneTest, public testing::WithParamInterface<int> {};

TEST_P(StormTest, EveryComponentGetsWhatItIsOwed) {
    storm->random.seed(std::uint32_t(GetParam()));
    storm->blowing = true;
    while (storm->hooks < Hooks && !HasFailure()) {
        RunFrame(1 / 60.f);
    }
    // A storm that destroys little proves little: after 3,000,000 hooks more than 30,000
    // components must have gone.
    EXPECT_GT(storm->destroyed, storm->hooks / 100);
    // A copy, since the hooks that run during the shutdown may still add to storm->drops.
    std::vector<Ref<Drop>> left = storm->drops;
    // The storm goes on while everything goes.
    ShutDown(nullptr);
    EXPECT_EQ(storm->made, storm->destroyed);
    for (auto& part : left) EXPECT_FALSE(part);
}
INSTANTIATE_TEST_SUITE_P(Seeds, StormTest, testing::Range(1, 5));
}
