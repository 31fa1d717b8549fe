#include "board/obstacles/layered_blocks.h"
#include "engine/base/registry.h"
#include "tests/engine/scene/content_folder.h"
#include "tests/support/drawn_board.h"

namespace {

// A nest fills its cell. The last hit leaves a rainbow behind.
class NestModel : public LayeredBlockModel {
public:
    bool IsStationary() const override { return true; }
    std::string ShortName() const override { return "nest"; }
    bool Break(float delay, bool ignoreEffect) override {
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

class ObstacleRecipe : public ContentFolderTest {};

TEST_F(ObstacleRecipe, TheSecondHitLeavesARainbow) {
    Write("Blocks/obstacles.json", prototypes);
    GameResourceManager::Load();
    auto board = DrawnBoard("r.b");
    auto& tile = *board->GetTile(1, 0);
    tile.AddBlock(NewBlock("nest"));
    tile.Break(0, {});
    EXPECT_FALSE(tile.SwappableBlock());
    tile.Break(0, {});
    ASSERT_TRUE(tile.SwappableBlock());
    EXPECT_TRUE(tile.SwappableBlock()->IsRainbow());
}
}
