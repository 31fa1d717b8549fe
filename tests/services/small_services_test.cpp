/*
 * Tests a handful of unrelated helpers: achievements told to the platform, a camera that draws one
 * frame, greyed colours, pictures that load late, and a stopwatch. Each test builds its own
 * objects and shares nothing with the others but the engine and the game's config. Achievements
 * answers with fixed progress. SlowLoader has no picture until a test sets one and raises the
 * event, so a test decides when and in which order pictures arrive.
 */
#include "animals/animal_icon_camera.h"
#include "app/config/animals/ui_desaturation_data.h"
#include "app/config/google_achievement_config.h"
#include "app/player/picture_loader.h"
#include "core/util/profile_timer.h"
#include "engine/base/clock.h"
#include "engine/render/camera.h"
#include "engine/render/mesh.h"
#include "engine/ui/image.h"
#include "services/achievement_service.h"
#include "services/platform_achievement_service.h"
#include "services/service_factory.h"
#include "tests/support/screens_test.h"
#include "ui/picture_updaters.h"
#include "ui/profile_picture.h"

namespace {
class SmallServicesTest : public ScreensTest {};

// One achievement is done, one has been begun.
struct Achievements : IAchievementService {
    AchievementState GetAchievementState(const std::string& id) const override {
        return id == "done" ? AchievementState::Completed : AchievementState::InProgress;
    }
    std::vector<AchievementProgress> GetProgress(const std::string& id) const override {
        // Four of nine steps are done. Other ids have no entry at all, which the platform must
        // cope with.
        if (id == "steps") return {{{.Target = 9}, 4}};
        return {};
    }
};

TEST_F(SmallServicesTest, AchievementsAreToldToThePlatform) {
    // Has to be there before Launch, because the lines that are searched below depend on the log
    // level.
    Ship("Configs/LocalLogConfig.json", R"({"DefaultLevel": 1})");
    Launch();
    ServiceManager::SetAchievement(std::make_shared<Achievements>());
    auto known = std::make_shared<GoogleAchievementConfig>();
    // The flag marks achievements that count steps. "done" is complete and told as 1/1, "steps" as
    // 4/9. "begun" has no steps and isn't complete, "unknown" has steps but no progress, so
    // neither is told.
    known->Achievements = {{"done", "a", false}, {"begun", "b", false}, {"steps", "c", true}, {"unknown", "d", true}};
    GameConfig::instance().GoogleAchievements.SetContent(known);
    auto& platform = ServiceManager::PlatformAchievement();
    std::string heard;
    platform.SignedInEvent.Register(engine::Nobody, [&](bool isIn) { heard += isIn ? "in " : "out "; });
    LogLines log;
    // Signing in is what sends the progress, with no further call.
    platform.SignIn();
    std::string told;
    for (auto& line : log.Take())
        if (line.starts_with("UpdateAchievement")) told += line + "\n";
    EXPECT_EQ(told, "UpdateAchievement done: 1/1\nUpdateAchievement steps: 4/9\n");
    EXPECT_TRUE(platform.IsSignedIn());
    // The event speaks of signing in only, so "out" isn't heard.
    platform.SignOut();
    EXPECT_FALSE(platform.IsSignedIn());
    EXPECT_EQ(heard, "in ");
    // The handler holds a reference to a local text and belongs to nobody who could remove it, so
    // it must go before the test ends.
    platform.SignedInEvent.Clear();
}

TEST_F(SmallServicesTest, ACameraDrawsOneFrame) {
    auto camera = SceneObject::Make("Camera")->Add<engine::Camera>();
    auto single = camera->Object().Add<CameraSingleFrame>();
    int pictures = 0;
    single->PostRenderEvent.Register(engine::Nobody, [&] { pictures++; });
    // Twice, because the camera drops its target and switches itself off after drawing. Whoever
    // wants another picture must set both again. Three frames pass, but only one is drawn.
    for (int i = 1; i <= 2; i++) {
        auto picture = engine::RenderTexture::Make(8, 8);
        camera->Target = picture;
        camera->SetEnabled(true);
        engine::RunFrames(3);
        EXPECT_EQ(pictures, i);
        EXPECT_FALSE(camera->Enabled() || camera->Target);
    }
    single->PostRenderEvent.Clear();
}

TEST_F(SmallServicesTest, AGreyedPictureKnowsItsSettings) {
    UIDesaturationData data;
    int changes = 0;
    UIDesaturationData::SettingsChangedEvent().Register(engine::Nobody, [&] { changes++; });
    EXPECT_EQ(data.GetDesaturationColor(), engine::Color(0, 0.25f, 0.5f, 1));
    data.SetDisabledContrast(1);
    data.SetDisabledBrightness(1);
    EXPECT_EQ(data.GetDesaturationColor(), engine::Color(0, 0.5f, 0.5f, 1));
    // Two values were set but only one change is heard, while green went from 0.25 to 0.5.
    EXPECT_EQ(changes, 1);
    // The event is static and outlives the test, unlike the counter its handler refers to.
    UIDesaturationData::SettingsChangedEvent().Clear();
}

// Brings its picture when it is told to.
struct SlowLoader : ILoader {
    std::string LocationKey() const override { return "p1"; }
    std::shared_ptr<engine::Texture> LoadedObject() const override { return picture; }
    bool IsError() const override { return false; }
    // Only counts. The callback isn't kept, so a picture is announced solely through
    // LoadCompletedEvent.
    void LoadObject(Callback) override { loads++; }
    void ReleaseLoadedObject() override {}
    std::shared_ptr<engine::Texture> picture;
    int loads = 0;
};

TEST_F(SmallServicesTest, AFriendIsSeenOnceThePictureHasCome) {
    auto loader = std::make_shared<SlowLoader>();
    auto show = [&] {
        auto image = SceneObject::Make("Friend")->Add<engine::Image>();
        image->Object().Add<ProfilePicture>()->Init(SocialFriend("p1", "Ada", "", true, loader));
        return image;
    };
    auto first = show(), gone = show();
    // Destroyed while its picture is still loading. The event below must pass it by without
    // touching the dead object.
    engine::DestroyNow(&gone->Object());
    EXPECT_FALSE(first->GetPicture());
    loader->picture = engine::RenderTexture::Make(30, 20);
    loader->LoadCompletedEvent.Invoke(true, loader.get());
    ASSERT_TRUE(first->GetPicture());
    EXPECT_EQ(first->GetPicture()->Size(), Vector2(30, 20));
    EXPECT_TRUE(show()->GetPicture());
    // Two asked while there was no picture. The third found one and didn't load again.
    EXPECT_EQ(loader->loads, 2);
    // Listeners leave once served, or a loader that lives on would collect one for each friend
    // shown.
    EXPECT_EQ(loader->LoadCompletedEvent.Count(), 0u);

    // Lists show a picture of their own until then, and again for the next friend without one.
    auto image = SceneObject::Make("Row")->Add<engine::Image>();
    auto updater = image->Object().Add<ImageUpdater>();
    updater->MyImage = image;
    auto own = updater->DefaultSprite = engine::Picture::From(engine::RenderTexture::Make(8, 8), {0, 0, 8, 8}, {0, 0});
    // The loader already has its picture, so it is shown at once, without waiting for an event.
    updater->SetImageFromLoader(loader);
    EXPECT_EQ(image->GetPicture()->Size(), Vector2(30, 20));
    updater->SetImageFromLoader(nullptr);
    EXPECT_EQ(image->GetPicture(), own);
}

TEST_F(SmallServicesTest, AScreenLoadsItsPictureWhenItOpens) {
    auto image = SceneObject::Make("Screen")->Add<engine::RawImage>();
    auto loader = image->Object().Add<LoadImageFromBytes>();
    loader->MainImage = image;
    loader->ResourceLocation = "Pictures/Events/Berry";
    engine::RunFrames(2);
    EXPECT_TRUE(image->Source);
}

// Of two pictures that come in the wrong order, the one that was asked for last is seen.
TEST_F(SmallServicesTest, AMeshShowsThePictureThatWasAskedForLast) {
    auto mesh = SceneObject::Make("Avatar")->Add<engine::MeshView>();
    auto own = mesh->Image = engine::RenderTexture::Make(8, 8);
    // The object sleeps while the updater is added, so MyTex is set before it becomes active. The
    // updater isn't told about the mesh's own picture, yet gives it back below.
    mesh->Object().SetActive(false);
    auto updater = mesh->Object().Add<MeshTextureUpdater>();
    updater->MyTex = mesh;
    mesh->Object().SetActive(true);
    auto early = std::make_shared<SlowLoader>(), late = std::make_shared<SlowLoader>();
    updater->SetImageFromLoader(early);
    updater->SetImageFromLoader(late);
    // The newer request is answered first. The older answer then comes too late and must not
    // replace it.
    for (auto& loader : {late, early}) {
        loader->picture = engine::RenderTexture::Make(30, 20);
        loader->LoadCompletedEvent.Invoke(true, loader.get());
        EXPECT_EQ(mesh->Image, late->picture);
    }
    // By now this loader has its picture, so asking again shows it immediately.
    updater->SetImageFromLoader(early);
    EXPECT_EQ(mesh->Image, early->picture);
    updater->SetImageFromLoader(nullptr);
    EXPECT_EQ(mesh->Image, own);
    // The same loader once more, while it loads.
    auto slow = std::make_shared<SlowLoader>();
    // Asking twice must not leave a second listener behind: after one event the count is zero.
    for (int i = 0; i < 2; i++) updater->SetImageFromLoader(slow);
    slow->picture = own;
    slow->LoadCompletedEvent.Invoke(true, slow.get());
    EXPECT_EQ(slow->LoadCompletedEvent.Count(), 0u);
}

TEST_F(SmallServicesTest, AStopwatchTellsItsTimeOnce) {
    LogLines log;
    // Stopping a timer that was never started writes nothing.
    ProfileTimer::StopTimer("never");
    ProfileTimer::StartTimer("load");
    // 1234.999 seconds are rounded to two decimals, which gives 1,235.00 with a comma for the
    // thousands.
    engine::Time->SetRealTime(engine::Time->RealTime() + 1234.999);
    ProfileTimer::StopTimer("load");
    // The first stop removed the timer, so the second finds none and stays silent.
    ProfileTimer::StopTimer("load");
    EXPECT_EQ(log.Take(), (std::vector<std::string>{"Timer load @ 1,235.00s"}));
}
}
