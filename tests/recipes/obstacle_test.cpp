/*
 * Adds an obstacle that takes several hits and then turns into another block, first as a model on
 * a board, then as a picture. The registered class gets its numbers from the prototypes, and the
 * view template names a picture for each count of hits. The tests write what they need into a
 * content folder before they load it.
 */
#include "board/obstacles/layered_blocks.h"
#include "board/view/block_view.h"
#include "engine/base/registry.h"
#include "engine/render/picture.h"
#include "engine/render/renderer.h"
#include "tests/engine/scene/content_folder.h"
#include "tests/support/drawn_board.h"

namespace {

// A nest fills its cell. The last hit leaves a rainbow behind.
class NestModel : public LayeredBlockModel {
public:
    bool IsStationary() const override { return true; }
    std::string ShortName() const override { return "nest"; }
    bool Break(float delay, bool ignoreEffect) override {
        // The tile is fetched while the block still stands on it. With 2 breaks the first hit
        // returns false, and the second returns true and brings the rainbow.
        auto* tile = MyTileModel();
        bool isGone = LayeredBlockModel::Break(delay, ignoreEffect);
        if (isGone) tile->AddBlock(NewBlock("rainbow"));
        return isGone;
    }
    BlockPtr Copy() const override { return CopyOf(*this); }
};
const engine::Register<NestModel> nest("NestModel");

constexpr auto prototypes = R"(
{
    "nest": {"class": "NestModel", "Type": "BOX", "TileLayer": 6, "Breaks": 2, "Swappable": false, "Matchable": false},
    "rainbow": {"class": "BlockModel", "Type": "RAINBOW"}
}
)";

// The pictures are listed by the hits that are left: Nest1 for one, Nest2 for two.
constexpr auto view = R"(
{"template": "Board/Block", "name": "nest", "LayeredBlockView": {"SpritesFromAtlas": ["Pictures/Nest1", "Pictures/Nest2"]}}
)";

class ObstacleRecipe : public ContentFolderTest {};

TEST_F(ObstacleRecipe, TheSecondHitLeavesARainbow) {
    Write("Blocks/obstacles.json", prototypes);
    GameResourceManager::Load();
    auto board = DrawnBoard("r.b");
    auto& tile = *board->GetTile(1, 0);
    tile.AddBlock(NewBlock("nest"));
    auto named = NewBlock(NewBlock("nest")->ToString());
    ASSERT_TRUE(named) << "the level editor names it by its hits";
    EXPECT_EQ(named->ToString(), "nest_2");
    tile.Break(0, {});
    // The nest is still there but cannot be swapped, so the tile offers nothing.
    EXPECT_FALSE(tile.SwappableBlock());
    tile.Break(0, {});
    ASSERT_TRUE(tile.SwappableBlock());
    EXPECT_TRUE(tile.SwappableBlock()->IsRainbow());
}

TEST_F(ObstacleRecipe, ItsPictureTellsTheHitsThatAreLeft) {
    Write("Blocks/obstacles.json", prototypes);
    Write("Board/Block.template", R"({"Sprite": {}})");
    Write("Board/nest.template", view);
    Write("Resources.template", R"({"GameResourceManager": {"BlockList": ["Board/nest"]}})");
    for (auto name : {"Pictures/Nest1.svg", "Pictures/Nest2.svg"})
        Write(name, R"(<svg xmlns="http://www.w3.org/2000/svg" width="100" height="100"/>)");
    auto manager = engine::Instantiate(engine::Resources->Load<Template>("Resources"))->Find<GameResourceManager>();
    engine::RunFrames(1);
    auto nest = NewBlock("nest");
    auto shown = manager->SpawnGameObjectWithModel(*nest)->Find<BlockView>();
    shown->InitFromBlockModel(*nest);
    EXPECT_EQ(shown->GetSpriteRenderer()->Image()->Name(), "Nest2");
    nest->Break(0, false);
    // Nobody tells the view of the hit; it has to follow its model within these frames.
    engine::RunFrames(2);
    EXPECT_EQ(shown->GetSpriteRenderer()->Image()->Name(), "Nest1");
}
}
