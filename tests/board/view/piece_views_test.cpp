/*
 * Checks how a GameResourceManager turns templates into board pieces, looks up their pictures and
 * guards its single instance. GoogleTest builds the fixture anew for each test, and the fixture
 * fills the lists of a template that the tests then instantiate. A manager needs one frame after
 * that before it is ready and spawns pieces from its pool.
 */
#include "animals/animal_icon_camera.h"
#include "board/model/game_resource_manager.h"
#include "board/obstacles/layered_blocks.h"
#include "board/view/block_view.h"
#include "engine/render/material.h"
#include "engine/render/picture.h"
#include "tests/engine/base/log_lines.h"
#include "tests/engine/platform/folders.h"

namespace {

// What the resource manager of a board scene makes besides pieces.
class PieceViewsTest : public FolderTest {
protected:
    std::shared_ptr<Template> resources =
        Read(R"({"GameResourceManager": {"SpriteList": ["Pictures/Pieces/Red", "Pictures/Pieces/Blue"]}})");

    PieceViewsTest() {
        auto lists = resources->Root().Find<GameResourceManager>();
        // The null entry and the second "red" must not disturb the search by name. Only the first
        // red has a child, which tells the two apart.
        lists->BlockList = {Read(R"({"name": "rocks", "BlockView": {"SpritesFromAtlas": ["Pictures/Pieces/Blue"]}})"),
                            nullptr, Read(R"({"name": "red", "BlockView": {}, "children": [{"name": "first"}]})"),
                            Read(R"({"name": "red", "BlockView": {}})")};
        lists->GameObjectList = {Read(R"({"name": "pitfall"})")};
        lists->AnimalIconCameraPrefab = Read(R"({"name": "icon", "Camera": {}, "AnimalIconCamera": {}})");
        lists->SpriteMaterialZTest = std::make_shared<engine::Material>();
        lists->SpriteMaterialZTest->SetFloat("_Type", 3);
    }
    static std::shared_ptr<Template> Read(const std::string& json) { return Template::Read(json, "a test"); }
};

TEST_F(PieceViewsTest, ViewsBearTheNamesOfTheirBlocks) {
    Ref<GameResourceManager> manager = engine::Instantiate(resources)->Find<GameResourceManager>();
    ASSERT_EQ(GameResourceManager::instance(), manager.Get());
    // The template's material was given 3, so 0 shows that this value doesn't carry over to the
    // manager's material.
    EXPECT_EQ(manager->SpriteMaterialZTest->Float("_Type"), 0);
    EXPECT_FALSE(manager->IsReady() || manager->SpawnGameObject("red"));
    engine::RunFrames(1);
    ASSERT_TRUE(manager->IsReady());

    auto red = manager->SpawnGameObjectWithModel(*NewBlock("red"));
    EXPECT_EQ(red->ChildCount(), 1) << "the first of that name";
    auto rock = manager->SpawnGameObjectWithModel(*NewBlock("rocks_2"));
    EXPECT_FALSE(rock->Find<BlockView>()->Model()) << "it shows nothing yet";
    // The number after a name is no part of the template's name: "rocks_2" is found under "rocks".
    // The template's own view has a model, while a freshly spawned one waits for its own.
    EXPECT_EQ(manager->BlockTemplate("rocks")->Root().Find<BlockView>()->Model()->ToString(), "rocks_1");
    EXPECT_TRUE(manager->SpawnGameObject("rocks_2") && manager->SpawnGameObject("pitfall"));
    EXPECT_FALSE(manager->SpawnGameObject("blue") || manager->SpawnGameObject("ice_2"));
    // A despawned piece waits in the pool, so the next spawn of its name hands out the very same
    // object.
    manager->GamePiecePool->Despawn(red, &manager->Object());
    EXPECT_EQ(manager->SpawnGameObject("red"), red);
    // Both pieces are in use here, and the reset takes them all the same. Their references turn
    // false once they are destroyed.
    manager->ResetSpawnPool();
    engine::RunFrames(1);
    EXPECT_FALSE(red || rock);

    // Each of these two searches a single list, while SpawnGameObject above found names from both.
    EXPECT_TRUE(manager->InstantiateBlock("red"));
    EXPECT_FALSE(manager->InstantiateBlock("pitfall"));
    EXPECT_TRUE(manager->InstantiateGameObject("pitfall") && !manager->InstantiateGameObject("red"));
    EXPECT_EQ(manager->GetSpriteWithBlockName("rocks"), manager->LoadSprite("Blue"));
    // The red template lists no sprites and Green isn't in the SpriteList, so these lookups give
    // null.
    EXPECT_FALSE(manager->GetSpriteWithBlockName("red") || manager->GetSpriteWithBlockName("") ||
                 manager->LoadSprite("Green"));
}

TEST_F(PieceViewsTest, OnlyOneManagerCounts) {
    LogLines log;
    auto first = engine::Instantiate(resources), second = engine::Instantiate(resources);
    EXPECT_EQ(log.Take(), std::vector<std::string>{"Multiple GameResourceManager's loaded."});
    EXPECT_FALSE(second->ActiveInTree());
    EXPECT_EQ(GameResourceManager::instance(), first->Find<GameResourceManager>().Get());
    // The second manager doesn't step in when the first goes. The instance is null until a new
    // manager is made.
    engine::Destroy(first);
    EXPECT_FALSE(GameResourceManager::instance());
    EXPECT_TRUE(engine::Instantiate(resources)->ActiveInTree());
    EXPECT_TRUE(NewBlock("red"));
}

TEST_F(PieceViewsTest, IconCamerasStandApart) {
    auto manager = engine::Instantiate(resources)->Find<GameResourceManager>();
    for (int i = 0; i < 32; i++) {
        auto camera = manager->CreateAnimalIconCamera();
        ASSERT_TRUE(camera);
        // The heights repeat after 31 cameras: i = 0 gives 100, i = 30 gives 3100 and i = 31 gives
        // 100 again.
        EXPECT_EQ(camera->Object().LocalPosition(), Vector3(0, 100 * float(i % 31 + 1), 0));
    }
}
}
