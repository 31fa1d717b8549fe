/*
 * Checks two pools: one that hands out plain objects made in advance, and one that spawns copies
 * of a template and takes them back for reuse. The copies write their hooks into the journal, and
 * the log shows when a pool ran dry, was given a copy it did not expect or met a destroyed one.
 * Destroyed copies go at the end of a frame, so the tests run one before they count what is left.
 */
#include "core/pools/prefab_pool.h"
#include "engine/scene/spawn.h"
#include "tests/engine/base/log_lines.h"
#include "tests/engine/scene/probe.h"

using namespace engine;

namespace {

class Pooled : public Component {
public:
    void Describe(Fields& fields) override {
        fields("OnSpawned", &Pooled::OnSpawned);
        fields("OnDespawned", &Pooled::OnDespawned);
    }
    void OnSpawned() { journal->Write("spawned"); }
    void OnDespawned() { journal->Write("despawned"); }
};
const Register<Pooled> pooled("Pooled");

class PoolTest : public SceneTest {
protected:
    std::vector<Ref<SceneObject>> Spawn(PrefabPoolManager& pool, int count) {
        std::vector<Ref<SceneObject>> copies;
        for (int i = 0; i < count; i++) copies.push_back(pool.Spawn(piece, {1, 2, 3}));
        return copies;
    }
    // The template is inactive and its component sits on a child, so a spawn has to activate the
    // copy and reach below its root.
    std::shared_ptr<Template> piece =
        Template::Read(R"({"name": "Leaf", "active": false, "children": [{"Pooled": {}}]})", "Leaf.template");
    LogLines log;
};

TEST_F(PoolTest, GivesWhatItMadeInAdvance) {
    CorvanePool<int> fixed(2, false), growing(0, true);
    // Before its first use the pool takes nothing.
    fixed.Free(std::make_unique<int>(7));
    // Both objects made in advance are out now. Count tells the idle ones, hence zero.
    auto a = fixed.Get(), b = fixed.Get();
    EXPECT_TRUE(a && b && fixed.Count() == 0);
    EXPECT_EQ(fixed.Get(), nullptr);
    EXPECT_EQ(log.Take(), std::vector<std::string>{"CorvanePool: out of pool objects."});
    fixed.Free(std::move(a));
    // A null is ignored, so the count stays at 1.
    fixed.Free(nullptr);
    EXPECT_EQ(fixed.Count(), 1);
    EXPECT_TRUE(fixed.Get());
    EXPECT_TRUE(growing.Get() && growing.Get());
}

TEST_F(PoolTest, CopiesAreUsedAgain) {
    PrefabPoolManager pool;
    auto shelf = Make("Shelf");
    auto leaf = pool.Spawn(piece, {1, 2, 3});
    SpawnRef<SceneObject> thisLeaf = leaf;
    EXPECT_TRUE(leaf->Active() && pool.IsSpawned(leaf) && leaf->Position() == Vector3(1, 2, 3));
    EXPECT_EQ(journal->Take(), "spawned");
    // The hook despawns the leaf once more.
    journal->acts["despawned"] = [&] { pool.Despawn(leaf); };
    pool.Despawn(leaf, shelf);
    // The leaf no longer counts as spawned when its hook runs, so the nested call only logs and
    // does not run the hook again.
    EXPECT_EQ(log.Take(), std::vector<std::string>{"PrefabPoolManager: prefab not found for object Leaf(Clone)"});
    EXPECT_EQ(journal->Take(), "despawned");
    EXPECT_TRUE(!leaf->Active() && !pool.IsSpawned(leaf) && leaf->Parent() == shelf && !thisLeaf);
    EXPECT_EQ(pool.Spawn(piece), leaf);
    EXPECT_NE(pool.Spawn(piece), leaf);
    // The reference belongs to the earlier spawn and stays empty although the same object is in
    // use again.
    EXPECT_FALSE(thisLeaf);
}

TEST_F(PoolTest, KeepsSoManyIdleCopies) {
    struct Case {
        int cullSize, left;
    };
    // One copy more than the limit is kept: 11 of 12 for 10, and one for 0. A limit of -1 keeps
    // all 12.
    for (auto [cullSize, left] : {Case{10, 11}, {0, 1}, {-1, 12}}) {
        PrefabPoolManager pool(0, cullSize);
        for (auto& leaf : Spawn(pool, 12)) pool.Despawn(leaf);
        EXPECT_EQ(pool.GetTotalCount(), left);
        EXPECT_EQ(pool.GetTotalPeakCount(), 12);
        // Takes an idle copy back into use, so Cull removes the others and a total of 1 remains.
        auto used = Spawn(pool, 1)[0];
        pool.Cull();
        RunFrames(1);
        EXPECT_EQ(pool.GetTotalCount(), 1);
        EXPECT_TRUE(pool.IsSpawned(used));
        // Clear also gives up copies in use, yet the pool can spawn again afterwards.
        pool.Clear();
        EXPECT_FALSE(pool.IsSpawned(used));
        RunFrames(1);
        EXPECT_FALSE(used);
        EXPECT_TRUE(pool.Spawn(piece));
    }
}

TEST_F(PoolTest, AnIdleCopyThatWasDestroyedIsReplaced) {
    PrefabPoolManager pool;
    auto leaves = Spawn(pool, 3);
    for (auto& leaf : leaves) pool.Despawn(leaf);
    // The copy despawned last is handed out first, so the next Spawn meets the destroyed one.
    Destroy(leaves[2]);
    // The copy counts as gone, whether it is destroyed at once or at the end of the frame.
    for (int frames : {0, 1}) {
        RunFrames(frames);
        auto leaf = pool.Spawn(piece);
        EXPECT_TRUE(leaf && leaf != leaves[2]);
        EXPECT_EQ(log.Take(), std::vector<std::string>{"PrefabPoolManager: Found null entry in Leaf pool."});
        pool.Despawn(leaf);
        // Makes the replacement the destroyed copy of the second round.
        leaves[2] = leaf;
        Destroy(leaf);
    }
}
}
