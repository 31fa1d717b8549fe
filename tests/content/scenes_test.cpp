/*
 * Loads a second scene beside a running one and takes it away again, while the animation of the
 * first must advance evenly and nothing may be left behind.
 */
#include "engine/animation/animator.h"
#include "engine/base/clock.h"
#include "engine/platform/files.h"
#include "engine/platform/window.h"
#include "engine/render/screen.h"
#include "engine/scene/added_scene.h"
#include "engine/scene/frame.h"
#include "engine/scene/scenes.h"
#include "tests/support/source_dir.h"
#include <cstdlib>
#include <gtest/gtest.h>

using namespace engine;

// The lion of the present scene doesn't notice that another one comes and goes.
TEST(ContentTest, ASceneComesBesideTheLion) {
    // SDL reads this when its video starts, so it has to be set before the window opens.
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    ResetEngine();
    Files->SetFolders(SourceDir("/content"), testing::TempDir() + "kept", testing::TempDir() + "temporary");
    Window->Open("Test");
    LoadScene("Look");
    RunSeconds(1);
    auto lion = FindComponent<Animator>();
    ASSERT_TRUE(lion);
    auto counts = [] { return std::pair(FindComponents<Component>(Hidden::Include).size(), LastDraw().textures); };
    auto before = counts();

    auto added = AddScene("Controls");
    for (int frame = 0; frame < 120; frame++) {
        // The position is a share of the state's length, so the product is in seconds.
        double moved = double(lion->StatePosition() * lion->StateLength());
        RunFrames(1);
        EXPECT_NEAR(double(lion->StatePosition() * lion->StateLength()) - moved, 1. / 60, 1e-3);
    }
    ASSERT_TRUE(added->Done() && !added->Failed());
    EXPECT_GT(counts().first, before.first);
    added->Unload();
    // The textures are those of the last draw, so frames must run before counting again.
    RunFrames(2);
    EXPECT_EQ(counts(), before);
    ResetEngine();
}
