/*
 * Tests the component that loads prefabs and puts copies of them below its object. A spawn loads a
 * template through the asset manager, answers with a copy, and holds the template until the copy
 * is despawned or the loader goes. So the tests look at both ends: the children of an object, and
 * whether the manager still holds the template. A template that is already held is answered inside
 * the call, others after Wait.
 */
#include "animals/animal_base.h"
#include "core/pools/prefab_pool.h"
#include "engine/render/layers.h"
#include "services/assets/asset_loader.h"
#include "services/assets/asset_manager.h"
#include "services/service_manager.h"
#include "tests/engine/base/log_lines.h"
#include "tests/engine/platform/folders.h"

namespace {

constexpr auto Lion = "pfLion.prefab";

class AssetLoaderTest : public FolderTest {
protected:
    AssetLoaderTest() {
        engine::Time->SetStepped(true);
        manager = dynamic_cast<AssetManager*>(&ServiceManager::AssetManager());
    }

    // Whether the template is held by somebody: only then a load answers at once.
    bool IsLoaded(std::string_view name) {
        bool answered = false;
        // Unload gives back the reference taken here, and ends a load that has not answered yet,
        // whose callback would otherwise write to a variable that is gone.
        manager->Unload(manager->Load(name, engine::Nobody, [&](auto&, auto, auto&) { answered = true; }));
        return answered;
    }
    void Wait() {
        engine::RunUntil([this] { return !manager->IsBusy(); });
    }
    Ref<AssetManager> manager;
    Ref<SceneObject> stage = SceneObject::Make("Stage");
    LogLines log;
};

TEST_F(AssetLoaderTest, ACopyStandsBelowItsLoaderInTheLayerOfThePlace) {
    stage->SetPosition({1, 2, 3});
    Ref<AnimalBase> lion;
    // There is no such animal, so the lion comes.
    AssetLoader::SpawnAnimal<WorldAnimalLoader>(stage, "Unicorn", false, [&](auto animal) { lion = animal; });
    Wait();
    ASSERT_TRUE(lion && lion->Anim());
    EXPECT_EQ(lion->Object().Name(), "pfLion(Clone)");
    EXPECT_EQ(lion->Object().Position(), Vector3(1, 2, 3));
    // Read from a grandchild, because the layer has to reach the whole copy and not its root
    // alone.
    EXPECT_EQ(lion->Anim()->Object().Child("Body/Head")->Layer(), engine::Layers->Object("WorldCharacter"));
    // The loader that is there already serves others, too. Now the lion comes at once.
    int count = 0;
    // Asked for as a board animal, but the world loader on the stage does the work, so the layer
    // stays the same.
    AssetLoader::SpawnCurrentAnimal<BoardAnimalLoader>(stage, false, [&](auto) { count = stage->ChildCount(); });
    EXPECT_EQ(count, 2);
    EXPECT_EQ(stage->Child(1)->Layer(), engine::Layers->Object("WorldCharacter"));
    engine::Destroy(stage);
    engine::RunFrames(1);
    EXPECT_FALSE(IsLoaded(Lion));
}

TEST_F(AssetLoaderTest, WhatIsDespawnedLeavesNothingBehind) {
    auto loader = stage->Add<AssetLoader>();
    int calls = 0;
    auto despawn = [&](const Ref<SceneObject>& copy) {
        calls++;
        loader->Despawn(copy);
    };
    // By its id a load ends before it answers.
    loader->Despawn(loader->Spawn(Lion, despawn));
    Wait();
    EXPECT_EQ(calls, 0);
    Ref<SceneObject> kept;
    loader->Spawn(Lion, [&](auto copy) { kept = copy; });
    Wait();
    // This one comes inside the call, and goes there.
    loader->Spawn(Lion, despawn);
    EXPECT_EQ(calls, 1);
    EXPECT_EQ(stage->ChildCount(), 1);
    // UnRef hands the copy and its reference over to the caller: DespawnAll passes it by, and the
    // template stays loaded until the id is unloaded.
    auto id = loader->UnRef(kept);
    loader->DespawnAll();
    engine::RunFrames(1);
    EXPECT_TRUE(kept && IsLoaded(Lion));
    manager->Unload(id);
    EXPECT_FALSE(IsLoaded(Lion));

    // An empty name gives the id 0 and no log line, while an unknown one is logged and answered
    // with no copy.
    EXPECT_EQ(loader->Spawn(""), 0u);
    loader->Spawn("pfNobody.prefab", [&](auto copy) { EXPECT_FALSE(copy); });
    loader->Despawn(Ref<SceneObject>());
    AssetLoader::Despawn(SceneObject::Make("Empty"), kept);
    EXPECT_EQ(log.Take(), (std::vector<std::string>{"Failed to load asset: pfNobody.prefab",
                                                    "AssetLoader: attempt to despawn null object.",
                                                    "AssetLoader component not found in Empty"}));
}

TEST_F(AssetLoaderTest, ListsAreSpawnedOncePerHandOutOfAPool) {
    auto cage = Template::Read(R"({"name": "Cage", "children": [{"name": "Straw"}],
        "AssetLoader": {"LoadOnAwake": true, "LoadList": ["pfLion.prefab"], "TempObject": "Straw"}})",
                               "Cage.template");
    PrefabPoolManager pool;
    // Straw and one lion make 2 children, and after the return Straw alone is left. If a used copy
    // had kept its lion, the second round would count 3.
    for (int i = 0; i < 2; i++) {
        auto copy = pool.Spawn(cage);
        Wait();
        EXPECT_EQ(copy->ChildCount(), 2);
        EXPECT_FALSE(copy->Child("Straw")->Active());
        pool.Despawn(copy);
        engine::RunFrames(1);
        EXPECT_EQ(copy->ChildCount(), 1);
        EXPECT_FALSE(IsLoaded(Lion));
    }
}
}
