/*
 * Checks that the splash scene fades its curtain and then loads the title, and that it moves on at
 * once when it has no pictures.
 */
#include "app/start/splash_screen_player.h"
#include "engine/scene/scenes.h"
#include "tests/engine/platform/folders.h"

namespace {

TEST_F(FolderTest, TheSplashOpensItsCurtainAndLeadsToTheTitle) {
    ASSERT_TRUE(engine::LoadScene("Start"));
    engine::RunFrames(2);
    auto player = engine::FindComponent<SplashScreenPlayer>();
    ASSERT_TRUE(player && player->blackCurtain && player->splashScreens[0]->Enabled());
    EXPECT_GT(player->blackCurtain->Alpha, 0.9f);
    float before = 0;
    for (float wait : {0.2f, 0.8f, 0.5f}) {
        // Looks at 0.2, 1 and 1.5 seconds. The exchange hands back the last alpha and keeps the
        // present one, so the curtain must have moved between any two looks.
        engine::RunSeconds(wait);
        EXPECT_NE(std::exchange(before, player->blackCurtain->Alpha), player->blackCurtain->Alpha);
    }
    EXPECT_EQ(engine::SceneName(), "Start");
    engine::RunSeconds(0.3f);
    EXPECT_EQ(engine::SceneName(), "GameMain");
}

TEST_F(FolderTest, WithoutPicturesTheTitleComesAtOnce) {
    SceneObject::Make("Splash")->Add<SplashScreenPlayer>();
    engine::RunFrames(2);
    EXPECT_EQ(engine::SceneName(), "GameMain");
}
}
