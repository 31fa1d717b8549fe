/*
 * Compares rendered pictures to prove that a hit on an obstacle can be seen, and counts objects to
 * prove that views give back what they add to themselves. The constructor opens an offscreen
 * window and aims a camera at a board of four by four cells. Photograph() builds a new board for
 * one obstacle in one state, renders it and tears it down, and Difference() tells how many cells'
 * worth of pixels changed between two such pictures. The second test keeps the camera off and
 * works with spawned views alone.
 */
#include "board/obstacles/large_obstacles.h"
#include "effects/particle_manager.h"
#include "engine/platform/device.h"
#include "engine/platform/window.h"
#include "engine/render/camera.h"
#include "engine/render/photo.h"
#include "engine/render/texture.h"
#include "tests/board/view/board_scene.h"
#include "tests/support/rounds.h"

namespace {

// How obstacles look, in a picture in which a cell is 64 pixels wide, as in a level.
class ObstaclePicturesTest : public BoardSceneTest {
protected:
    static constexpr int Cell = 64, Cells = 4;
    using Pixels = std::vector<std::uint8_t>;

    ObstaclePicturesTest() {
        // The driver and the size have to be set before the window opens.
        setenv("SDL_VIDEODRIVER", "offscreen", 1);
        engine::Device->ScreenWidth = engine::Device->ScreenHeight = Cell * Cells;
        engine::Window->Open("Test");
        // Flying particles would count as a visible change, though the obstacle itself looked the
        // same.
        ParticleManager::SetAllowParticles(false);
        camera = SceneObject::Make("Camera")->Add<engine::Camera>();
        // Cells 0 to 3 have their middle at 1.5. Size is half the visible height, so 2 shows four
        // cells in 256 pixels, 64 for each.
        camera->Object().SetPosition({1.5f, 1.5f, -200});
        camera->Size = Cells / 2.f;
    }

    // A board with a piece on each cell, and the obstacle on the second cell from the left and from below.
    Pixels Photograph(const std::string& name, int hitsLeft) {
        auto drawn = DrawnBoard("rgrg gbgb rgrg gbgb");
        auto block = NewBlock(name);
        auto* layered = dynamic_cast<LayeredBlockModel*>(block.get());
        EXPECT_TRUE(layered) << name;
        // Replaces the hits that come with the name, so "box" can be shown in any of its states.
        layered->Breaks = hitsLeft;
        // A large obstacle covers several cells and is registered with the board, which needs its
        // corner and facing first; the others are simply put on a tile.
        if (auto large = std::dynamic_pointer_cast<LargeObstacleModel>(block)) {
            large->BoardPos = {1, 1};
            large->SetFacing(Direction::DOWN);
            drawn->LargeObstacles.AddLargeObstacleAt(1, 1, large, false);
        } else {
            auto* cell = drawn->GetTile(1, 1);
            // An obstacle that stands in for a piece needs the cell empty; one that covers or lies
            // under a piece keeps it, as in play.
            if (layered->IsStationary() || layered->Swappable) cell->RemoveBlock();
            cell->AddBlock(block);
        }
        Show(drawn);
        // Vines grow, and frogs come to their animals. Nobody looks at that.
        camera->SetEnabled(false);
        // Animals get 5 s to arrive, the others 0.4 s to settle.
        engine::RunSeconds(BlockModel::IsAnimalType(block->Type()) ? 5 : 0.4f);
        camera->SetEnabled(true);
        auto picture = engine::CaptureFrame();
        view->OnCleanUpBoard();
        engine::DestroyNow(&view->Object());
        // Without a display there is no picture, and the empty result makes the caller skip.
        return picture ? picture->ReadPixels() : Pixels();
    }

    Ref<engine::Camera> camera;

    // In cells.
    static float Difference(const Pixels& first, const Pixels& second) {
        int changed = 0;
        for (std::size_t i = 0; i + 3 < first.size(); i += 4) {
            int difference = 0;
            for (std::size_t channel = 0; channel < 3; channel++)
                difference += std::abs(first[i + channel] - second[i + channel]);
            changed += difference > 60;
        }
        return float(changed) / float(Cell * Cell);
    }
};

TEST_F(ObstaclePicturesTest, EachHitCanBeSeen) {
    struct Case {
        const char* name;
        int hits;
    };
    for (auto [name, hits] : std::initializer_list<Case>{{"box", 3},
                                                         {"statue", 3},
                                                         {"waffle", 3},
                                                         {"ice", 3},
                                                         {"rocks", 6},
                                                         {"flan", 3},
                                                         {"metal_rock", 6},
                                                         {"cage", 2},
                                                         {"moving_cage", 2},
                                                         {"ice_cage", 3},
                                                         {"vine", 2},
                                                         {"cocoon", 6},
                                                         {"web_builder", 2},
                                                         {"covercannon_left", 3},
                                                         {"mobile_metal_rock", 2},
                                                         {"block_hider", 3},
                                                         {"red_wildbox", 3},
                                                         {"red_mini_amulet", 3},
                                                         {"fruit_basket", 8},
                                                         {"large_amulet", 8},
                                                         {"hippo", 6},
                                                         {"croc", 5},
                                                         {"crocmirror", 5},
                                                         {"ssnake", 3},
                                                         {"lsnake", 4}}) {
        auto before = Photograph(name, hits);
        if (before.empty()) GTEST_SKIP() << "no display";
        // Neighbouring states are compared, not each with the first: 3 with 2, then 2 with 1. The
        // last hit, which removes the obstacle, is left out. More than 0.05 of a cell means at
        // least 205 of 4096 pixels.
        for (int left = hits - 1; left > 0; left--) {
            auto after = Photograph(name, left);
            EXPECT_GT(Difference(before, after), 0.05f) << name << " with " << left;
            before = after;
        }
    }
}

// What a view adds to itself belongs to its use, not to the view.
TEST_F(ObstaclePicturesTest, ViewsLeaveNothingBehind) {
    auto templates = Load("Board/GameResources");
    auto lists = templates->Root().Find<GameResourceManager>();
    ParticleManager::SetAllowParticles(true);
    camera->SetEnabled(false);
    // Hidden objects are included, so views waiting in a pool count as well.
    auto objects = [] { return engine::FindComponents<Component>(Hidden::Include).size(); };
    for (auto& each : lists->BlockList) {
        // Some entries of the list have no block model and can't be spawned by name.
        if (!NewBlock(each->Name())) continue;
        std::size_t afterFirst = 0, tweens = engine::Schedule->Live();
        for (int use = 0; use < Rounds(50); use++) {
            auto block = NewBlock(each->Name());
            auto shown = Spawn(*block);
            // The first two uses get time to play out and fill the pools; later ones are cut
            // short, which is where leftovers would pile up.
            engine::RunFrames(use < 2 ? 30 : 2);
            shown->DespawnBlock();
            engine::RunFrames(use < 2 ? 120 : 1);
            EXPECT_FALSE(shown->Model());
            // The count after the second use is the limit for all that follow.
            if (use == 1) afterFirst = objects();
        }
        // Gives effects and tweens that outlive their view time to end before the count.
        engine::RunSeconds(6);
        EXPECT_LE(objects(), afterFirst) << each->Name();
        EXPECT_LE(engine::Schedule->Live(), tweens) << each->Name();
    }
}
}
