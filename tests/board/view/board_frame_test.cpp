/*
 * Checks what surrounds a board: the border along its outline, the mask around its area and the
 * frame of a large level, and besides these the frozen material of a rival. The tests build the
 * views, let some frames pass where needed, and then count sprites by name or read mesh points,
 * scales and material colours. Nothing is compared as a picture. Two of them also make sure that
 * tints go to copies, so that a material loaded from the resources keeps its colour.
 */
#include "app/config/biome_config.h"
#include "app/game/current_level.h"
#include "board/screens/in_game_root.h"
#include "board/screens/in_game_view.h"
#include "board/view/board_mask_view.h"
#include "board/view/board_scene.h"
#include "board/view/creatures/rival_mesh_materials.h"
#include "engine/render/mesh.h"
#include "engine/render/renderer.h"
#include "engine/scene/scenes.h"
#include "tests/board/view/board_scene.h"
#include "tests/support/source_dir.h"
#include <map>

namespace {

// Adds boards read from level files, and a count of sprites by name, to the fixture for views.
class BoardFrameTest : public BoardSceneTest {
protected:
    std::shared_ptr<BoardModel> Read(const char* name) {
        // The definition is kept in a member, so it lives on after the call while the test works
        // with its board.
        level = LevelDefinition::FromJson(
            *engine::Files->Read(SourceDir("/tests/board/levels/") + std::string(name) + ".json"));
        return level->BoardModel;
    }
    // How often each name comes below an object.
    static std::map<std::string, int> Names(const SceneObject& root) {
        std::map<std::string, int> names;
        for (auto& sprite : root.FindAllBelow<engine::Sprite>()) names[sprite->Object().Name()]++;
        return names;
    }
    std::shared_ptr<LevelDefinition> level;
};

TEST_F(BoardFrameTest, TheBorderFollowsTheShapeOfTheBoard) {
    Show(Read("l_shape"));
    auto names = Names(view->Object());
    // An L has six corners, five that point outwards and one that points inwards. The sprite names
    // run the other way round: the "inner" piece sits at the five, the "outer" one at the single
    // angle.
    EXPECT_EQ(names["border_cor_inner"], 5) << "corners that point outwards";
    EXPECT_EQ(names["border_cor_outer"], 1) << "the angle that points inwards";
    EXPECT_EQ(names["border_straight"], 36);

    // The pieces of a side end where its corners begin.
    float length = 0;
    for (auto& piece : view->GetTile(0, 8, true)->Object().FindAllBelow<engine::Sprite>())
        if (piece->Object().Name() == "border_straight") length += piece->Size.y * piece->Object().LocalScale().y;
    // Two sides of this cell are open, each of length 1, and the corner between them takes 0.125
    // from both: 2 - 0.25 = 1.75. The local scale counts, as a piece may be stretched to fill its
    // side.
    EXPECT_FLOAT_EQ(length, 2 - 2 * 0.125f);

    BoardTintConfig tint{.InternalBorder = {1, 0, 0, 1}, .TileColor = {0, 1, 0, 1}};
    // Set after the border was built, so the loop below shows that the tint reaches sprites that
    // are already there.
    BoardView::SetTint(tint);
    for (auto& sprite : view->GetTile(0, 0, true)->Object().FindAllBelow<engine::Sprite>(engine::Self::Include)) {
        auto& name = sprite->Object().Name();
        if (name.starts_with("tile_")) {
            EXPECT_EQ(sprite->Tint(), tint.TileColor);
        } else if (name.starts_with("border_")) {
            EXPECT_EQ(sprite->Tint(), tint.InternalBorder);
        } else {
            // The two tints have unlike red and green, (1, 0) and (0, 1). Equal values therefore
            // show that neither of them got onto a sprite of another kind.
            EXPECT_EQ(sprite->Tint().g, sprite->Tint().r) << name;
        }
    }
}

TEST_F(BoardFrameTest, AMaskCoversAllButTheAreaOfALargeBoard) {
    auto mask = SceneObject::Make("BoardMask")->Add<BoardMaskView>();
    mask->BoardMaskOpaqueMaterial = engine::Resources->Load<engine::Material>("Materials/BoardMaskOpaque");
    mask->BoardMaskFeatherMaterial = engine::Resources->Load<engine::Material>("Materials/BoardMaskFeather");
    mask->SpriteMask = mask->Object().AddChild("Area")->Add<engine::SpriteMask>();
    // Switched off first, so that the check below can pass just if CreateBoardMask switches it on.
    mask->SpriteMask->Object().SetActive(false);
    mask->CreateBoardMask({0, 0, 0}, {9, 9, 0}, 0);
    engine::RunFrames(2);
    auto& area = mask->SpriteMask->Object();
    EXPECT_TRUE(area.ActiveInTree()) << "its pieces are seen without a background, too";
    // The area reaches 0.65 beyond the board on each side. For 9 cells from 0 that is a start at
    // -0.65 and a width of 9 + 2 * 0.65 = 10.3, which the scale multiplies by 6.25.
    EXPECT_FLOAT_EQ(area.Position().x, -0.65f);
    EXPECT_FLOAT_EQ(area.Position().y, -0.65f);
    EXPECT_FLOAT_EQ(area.LocalScale().x, 10.3f * 6.25f);
    // Here the sprite mask does the work alone. The meshes for the opaque and the feathered part
    // belong to the external border, as in the next test.
    EXPECT_TRUE(engine::FindComponents<engine::MeshView>().empty());
}

// In a level with two areas, as it ships.
TEST_F(BoardFrameTest, ALargeBoardHasAFrameAndShowsTheBackgroundAroundIt) {
    InGameRoot::SetCurrentLevelSelection(std::make_shared<ResourceLevel>("mt_5"));
    engine::LoadScene("Board");
    // The mask comes up some time after the scene is loaded, and what follows reads the finished
    // frame, so the test stops here if it doesn't appear.
    ASSERT_TRUE(engine::RunUntil([] { return bool(engine::FindObject("BoardMaskOpaque")); }, 5));
    auto size = BoardScene::BoardView()->GetMaxBoardDimensions();
    auto names = Names(*InGameRoot::instance()->ExternalBorderT);
    // The two end cells of a side have pieces with other names, so a side of 9 cells would have 7
    // of these.
    EXPECT_EQ(names["left_left_left"], size.y - 2);
    EXPECT_EQ(names["top_top_top"], size.x - 2);
    // Counts different names, not sprites: the map has one entry for each name, however often it
    // occurs.
    EXPECT_EQ(names.size(), 12u);

    auto soft = engine::FindObject("BoardMaskFeather")->Find<engine::MeshView>();
    auto& corners = soft->SharedMesh->Positions;
    // Half a cell down and to the left, from the middle of the first cell to the corner of the
    // area.
    Vector3 place = BoardScene::PlaceForArea(size) - Vector3(0.5f, 0.5f, 0);
    // The feathered mesh has points 0.65 outside the area and others 0.15 outside, which differ by
    // half a unit. The three points checked lie on the left, below and on the right.
    EXPECT_NEAR(corners[0].x, place.x - 0.65f, 1e-4f);
    EXPECT_NEAR(corners[2].y, place.y - 0.15f, 1e-4f);
    EXPECT_NEAR(corners[5].x, place.x + float(size.x) + 0.15f, 1e-4f);
    Vector2 shares = soft->SharedMaterial()->TextureScale("_MainTex");
    Vector2 picture = engine::Resources->Load<engine::Picture>("Pictures/Board/Meadow")->Size();
    // The scale is a share of the picture, so times the picture's size it gives pixels. Equal
    // numbers across and up mean that the picture isn't stretched.
    EXPECT_NEAR(shares.x * picture.x, shares.y * picture.y, 1e-2f) << "it is as high as on the land behind";

    auto root = InGameRoot::instance();
    // A second call replaces the first mask: the feathered part goes, and the opaque one now
    // begins right at the edge of the area, without the 0.15.
    root->BoardMask->CreateExternalBorderMask(place, Vector3(size));
    root->BoardMask->SetTint({0.33f, 0.33f, 0.33f, 1});
    engine::RunFrames(1);
    EXPECT_FALSE(engine::FindObject("BoardMaskFeather"));
    auto hard = engine::FindObject("BoardMaskOpaque")->Find<engine::MeshView>();
    EXPECT_NEAR(hard->SharedMesh->Positions[2].x, place.x, 1e-4f);
    EXPECT_FLOAT_EQ(hard->SharedMaterial()->ColorOf("_Color").r, 0.33f);
    EXPECT_FLOAT_EQ(root->BoardMask->BoardMaskOpaqueMaterial->ColorOf("_Color").r, 1) << "others share it";
}

TEST_F(BoardFrameTest, AFrozenRivalThaws) {
    auto hare = SceneObject::Make("Hare");
    auto picture = hare->AddChild("Head")->Add<engine::Sprite>();
    auto materials = hare->Add<RivalMeshMaterials>();
    // Both calls come before a material is set and must leave the sprite as it is.
    materials->BlendFrozenTintColor(0, 1, 0.1f);
    materials->AssignFrozenMaterial();
    EXPECT_FALSE(picture->SharedMaterial()) << "there is no frozen one";
    materials->HareMaterial = engine::Resources->Load<engine::Material>("Materials/Hare");
    materials->HareFrozenMaterial = engine::Resources->Load<engine::Material>("Materials/HareFrozen");
    // Read before anything is blended, as the measure for the copy and, at the end, for the
    // material it was copied from.
    Color full = materials->HareFrozenMaterial->ColorOf("_Color");

    materials->AssignFrozenMaterial();
    auto frozen = picture->SharedMaterial();
    materials->BlendFrozenTintColor(0, 1, 0.3f);
    // A little longer than the blend of 0.3 seconds, so that its end value is compared and not a
    // step on the way. At 1 the copy has its full colour, at 0 it is black and still opaque.
    engine::RunSeconds(0.35f);
    EXPECT_EQ(frozen->ColorOf("_Color"), full);
    // Starts from the value the last blend reached, so the colour doesn't jump when the direction
    // turns.
    materials->BlendFrozenTintColor(materials->GetCurrentFrozenTintValue(), 0, 0.3f);
    engine::RunSeconds(0.35f);
    EXPECT_EQ(frozen->ColorOf("_Color"), Color(0, 0, 0, 1));
    materials->AssignFrozenMaterial();
    EXPECT_EQ(picture->SharedMaterial(), frozen) << "one copy is enough";
    materials->AssignDefaultMaterial();
    EXPECT_NE(picture->SharedMaterial(), frozen);
    EXPECT_EQ(materials->HareFrozenMaterial->ColorOf("_Color"), full);
}
}
