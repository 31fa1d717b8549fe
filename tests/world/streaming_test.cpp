/*
 * Checks that StreamLoader keeps pieces of land only while the camera has use for them. Shelf
 * takes the place of the asset manager: it answers a load at once and notes names, open references
 * and looks. A case fills the list with Add, calls Begin to switch the loader on, moves the camera
 * or the time, and compares the pieces in AssetEntry with what Shelf has noted.
 */
#include "app/game/game_manager.h"
#include "engine/base/clock.h"
#include "engine/render/camera.h"
#include "engine/scene/frame.h"
#include "services/assets/asset_manager.h"
#include "services/service_factory.h"
#include "tests/engine/base/log_lines.h"
#include "tests/engine/platform/folders.h"
#include "ui/camera_manager.h"
#include "world/stream_loader.h"

namespace {

using engine::Ref, engine::SceneObject, engine::Template, engine::Vector3;

// Has any template at once, but none that is called "Lost".
struct Shelf : IAssetManager {
    std::uint32_t Load(std::string_view name, engine::OwnerRef, AssetLoadedCallback callback) override {
        held.push_back(++last);
        asked += std::string(name) + " ";
        // The callback runs before Load returns, so the caller learns the id through it first. The
        // id is copied beforehand, as a load begun inside the callback would raise last.
        auto id = last;
        callback(name == "Lost" ? nullptr : piece, id, std::string(name));
        return id;
    }
    void UnRef(std::uint32_t id) override { std::erase(held, id); }
    bool HasBundleForAsset(std::string_view name) const override {
        // Only "Unknown" is counted. It has no bundle, so the loader keeps asking about it, and
        // the number shows how often it looks.
        looks += name == "Unknown";
        return name != "Unknown";
    }
    std::shared_ptr<Template> piece = Template::Read(R"({"name": "Piece"})", "piece");
    std::vector<std::uint32_t> held;
    std::uint32_t last = 0;
    std::string asked;
    mutable int looks = 0;
};

// A camera that looks ahead along z, over pieces of the land.
class StreamingTest : public FolderTest {
protected:
    StreamingTest() {
        engine::Time->SetStepped(true);
        DefaultService<IAssetManager, Shelf> shelf;
        // The service is fetched while Shelf is the default; the usual kind is registered again
        // right after.
        assets = dynamic_cast<Shelf*>(&ServiceManager::AssetManager());
        DefaultService<IAssetManager, AssetManager> usual("AssetManager");
        camera = SceneObject::Make("Camera")->Add<engine::Camera>();
        camera->Orthographic = false;
        camera->FieldOfView = 40;
        camera->Far = 60;
        CameraManager->LendCamera(GameState::CUTSCENE, camera);
        // It reads its list when it is switched on.
        auto object = SceneObject::Make("Loader");
        object->SetActive(false);
        loader = object->Add<StreamLoader>();
    }
    // A ball of one unit.
    void Add(Vector3 place, const std::string& name) {
        loader->AssetEntry.push_back(
            {.PrefabName = name, .Bounds = {place, {1, 1, 1}}, .Radius = 1, .Location = {place, {}}});
    }
    void Begin() {
        loader->Object().SetActive(true);
        engine::RunFrames(2);
    }
    bool IsThere(std::size_t piece) const { return bool(loader->AssetEntry[piece].streamObj); }

    Shelf* assets;
    Ref<engine::Camera> camera;
    Ref<StreamLoader> loader;
};

// Two neighbours share a template, and each stands at its own place.
TEST_F(StreamingTest, ThePiecesInViewAreThereWhereverTheCameraFlies) {
    // Ten pieces stand in depth at each step of 10 in x: number 37 is at x 30 and z 75 and shares
    // Wood18 with 36.
    for (int i = 0; i < 1000; i++) Add({float(i / 10) * 10, 0, float(i % 10) * 10 + 5}, "Wood" + std::to_string(i / 2));
    Begin();
    std::vector<float> unseen(1000);
    std::size_t most = 0;
    for (float x = 0; x < 1000; x += 0.5f) {
        camera->Object().SetPosition({x, 0, 0});
        engine::RunFrames(1);
        std::size_t there = 0;
        for (std::size_t i = 0; i < 1000; i++) {
            auto& piece = loader->AssetEntry[i];
            Vector3 seen = camera->WorldToViewport(piece.Location.pos);
            // Between the two margins either answer is right. A piece well inside must be there,
            // one beyond the wider margin has half a second to go, and that time starts anew when
            // it comes back.
            bool isInView = seen.x > 0.05f && seen.x < 0.95f && seen.z > 1 && seen.z < 55;
            unseen[i] = seen.x > -0.1f && seen.x < 1.1f ? 0 : unseen[i] + 1 / 60.f;
            ASSERT_TRUE(!isInView || piece.streamObj) << i << " with the camera at " << x;
            ASSERT_FALSE(unseen[i] > 0.5f && piece.streamObj) << i << " with the camera at " << x;
            if (!piece.streamObj) continue;
            EXPECT_EQ(piece.streamObj->Position(), piece.Location.pos);
            there++;
        }
        most = std::max(most, there);
        // There is one open reference for each piece shown, even where two share a template; a
        // surplus would be a load that was not given back.
        ASSERT_EQ(assets->held.size(), there);
    }
    EXPECT_LT(most, 60u);
    engine::Destroy(&loader->Object());
    engine::RunFrames(1);
    EXPECT_TRUE(assets->held.empty());
}

TEST_F(StreamingTest, APieceGoesAMomentAfterItHasLeftTheView) {
    Add({0, 0, 10}, "Wood");
    Begin();
    ASSERT_TRUE(IsThere(0));
    auto piece = loader->AssetEntry[0].streamObj;
    auto look = [&](float angle, int frames) {
        camera->Object().SetAngles({0, angle, 0});
        engine::RunFrames(frames);
    };
    look(90, 5);
    look(0, 5);
    // Eight frames away are too few even after the earlier five, since coming back starts the
    // count anew. Ten more make 18, and the piece goes.
    look(90, 8);
    EXPECT_EQ(loader->AssetEntry[0].streamObj, piece) << "it was seen again meanwhile";
    look(90, 10);
    EXPECT_FALSE(IsThere(0));
    look(0, 3);
    EXPECT_TRUE(IsThere(0));
}

TEST_F(StreamingTest, PiecesAreLookedAtThirtyTimesASecondAtMost) {
    Add({0, 0, 10}, "Unknown");
    Begin();
    for (int rate : {60, 240}) {
        int before = assets->looks;
        for (int i = 0; i < rate; i++) engine::RunFrame(1 / float(rate));
        // Looking in every frame would give 60 and 240; the lower bound catches a loader that
        // looks too rarely.
        EXPECT_LE(assets->looks - before, 30) << rate;
        EXPECT_GE(assets->looks - before, 20) << rate;
    }
}

TEST_F(StreamingTest, ACutsceneHasWhatIsBehindItsCameraToo) {
    // The camera stands at 0 and sees 60 units far, so 50 behind it is within reach and 70 is not.
    Add({0, 0, -50}, "Behind");
    Add({0, 0, -70}, "FarBehind");
    Begin();
    EXPECT_EQ(assets->asked, "");
    GameManager->Cutscene = SceneObject::Make("Cutscene");
    engine::RunFrames(3);
    EXPECT_EQ(assets->asked, "Behind ");
}

TEST_F(StreamingTest, WhatDoesNotLoadIsAskedForAgainOnceItWasOutOfView) {
    Add({0, 0, 10}, "Lost");
    Begin();
    engine::RunSeconds(1);
    // A whole second in view brings one request only: a failed load is not repeated while the
    // piece stays in view.
    EXPECT_EQ(assets->asked, "Lost ");
    camera->Object().SetAngles({0, 90, 0});
    engine::RunSeconds(1);
    camera->Object().SetAngles({});
    engine::RunSeconds(1);
    EXPECT_EQ(assets->asked, "Lost Lost ");
    EXPECT_FALSE(IsThere(0));
}

}
