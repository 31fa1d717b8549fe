#include "core/text/localizer.h"
#include "engine/input/input.h"
#include "engine/platform/services.h"
#include "engine/render/text/label.h"
#include "gs/data/json.h"
#include "services/assets/asset_manager.h"
#include "tests/support/game_test.h"
#include "ui/warning_controller.h"

namespace {

class StartTest : public GameTest {
protected:
    static double Now() { return engine::Time->RealTime(); }
    static bool IsTitleOpen() { return IsOpen(GameConst::Menu_MainMenu); }

    // Whether the first chapter's bundle is still to be loaded.
    void ShipBundle(std::int64_t size, float seconds) {
        Ship("BundleConfig.json", R"({"bundles": [{"bundleName": "world1"}, {"bundleName": "later", "chapter": 2}]})");
        Ship("Configs/ModeConfig.json", R"({"DownloadOnLaunch": true})");
        assets = dynamic_cast<AssetManager*>(&ServiceManager::AssetManager());
        assets->Downloads = {{"world1", {.Size = size, .Seconds = seconds}}, {"later", {.Size = size}}};
    }
    engine::Ref<AssetManager> assets;
};

TEST_F(StartTest, TheTitleWaitsForTheClientOnceAndForBundlesAsLongAsTheyTake) {
    struct {
        float clientDelay, download;
        double soonest, latest;
    } cases[] = {{1000, 0, 7.5, 7.7}, {2, 0, 2, 2.2}, {1000, 12, 19.5, 19.8}, {4, 1, 5, 5.2}};
    for (auto& each : cases) {
        SCOPED_TRACE(each.download);
        BeginAnew();
        if (each.download > 0) ShipBundle(100, each.download);
        Launch(each.clientDelay);
        double start = Now();
        ASSERT_TRUE(engine::RunUntil(IsTitleOpen));
        EXPECT_GE(Now() - start, each.soonest);
        EXPECT_LE(Now() - start, each.latest);
        EXPECT_EQ(GameManager->State(), GameState::TITLE);
        EXPECT_EQ(engine::Services->Calls,
                  (std::vector<std::string>{"Rotation.Allow LandscapeLeft LandscapeRight", "Rotation.Set Automatic"}));
    }
}

TEST_F(StartTest, LargeDownloadsAskOnAPhone) {
    struct {
        std::int64_t size;
        bool isMobile;
        const char* megabytes;
    } cases[] = {{0, true, nullptr}, {5242880, true, nullptr}, {12000000, false, nullptr}, {12000000, true, "11"}};
    for (auto& each : cases) {
        SCOPED_TRACE(each.size);
        BeginAnew();
        ShipBundle(each.size, 1);
        Launch(0, each.isMobile);
        engine::RunSeconds(0.5f);
        EXPECT_EQ(IsOpen(GameConst::Menu_WarningPopup), each.megabytes != nullptr);
        EXPECT_EQ(assets->Downloads["world1"].Progress > 0, !each.megabytes);
        if (each.megabytes) {
            auto popup = MenuManager->GetMenu(GameConst::Menu_WarningPopup)->Find<WarningController>();
            EXPECT_EQ(popup->MessageLabel->Text(), Localizer::Key("notifydlc_message") + " " + each.megabytes +
                                                       Localizer::Key("notifydlc_megabyte"));
            Press(GameConst::Menu_WarningPopup, "Accept");
        }
        EXPECT_TRUE(engine::RunUntil(IsTitleOpen, 5));
        EXPECT_EQ(assets->Downloads["later"].Progress, 0);
    }
}

class BundlesFromElsewhere : public AssetManager {
public:
    void AppendBundle(std::string_view name, std::string_view url, std::uint32_t crc, std::string_view,
                      const std::vector<std::string>& assets) override {
        Added.push_back(std::string(name) + " " + std::string(url) + " " + std::to_string(crc) + " " + assets.at(0));
    }
    std::vector<std::string> Added;
};
const engine::Register<BundlesFromElsewhere> elsewhere("BundlesFromElsewhere");

TEST_F(StartTest, TheServerCanReplaceBundlesOfThisVersion) {
    DefaultService<IAssetManager, BundlesFromElsewhere> recording("AssetManager");
    auto* manager = dynamic_cast<BundlesFromElsewhere*>(&ServiceManager::AssetManager());
    DefaultService<IAssetManager, AssetManager> usual("AssetManager");
    ASSERT_TRUE(manager);
    Launch();
    ASSERT_TRUE(engine::RunUntil(IsTitleOpen));
    client->ReceiveConfig(gs::data::JSON::Parse<gs::data::Dictionary>(R"({"BundleAdditions": [
        {"Name": "animals", "GameVersion": "0.9.0", "URL": "https://example.com/old", "AssetList": ["pfLion.prefab"]},
        {"Name": "animals", "GameVersion": "1.0.0", "URL": "https://example.com/new", "CRC": 4294967295, "AssetList": ["pfLion.prefab"]}
    ]})"));
    EXPECT_EQ(manager->Added, std::vector<std::string>{"animals https://example.com/new 4294967295 pfLion.prefab"});
}

TEST_F(StartTest, AFingerOnTheTitlesButtonLeadsIntoTheWorld) {
    Launch();
    ASSERT_TRUE(engine::RunUntil(IsTitleOpen));
    engine::RunSeconds(1);
    engine::Input->Play("click 640 86");
    EXPECT_TRUE(Reach(GameState::WORLD, 2));
}

TEST_F(StartTest, ProgressThatCannotBeReadIsKeptAside) {
    std::string file = folder + "/kept/PlayerState.json";
    engine::Files->Write(file, "{\"currentLevel\": 1");
    LogLines log;
    Launch();
    ASSERT_TRUE(engine::RunUntil(IsTitleOpen));
    engine::RunSeconds(2);
    auto lines = log.Take();
    EXPECT_EQ(std::ranges::count(lines, file + " can't be read, and is kept as " + file + ".unreadable"), 1);
    EXPECT_EQ(engine::Files->Read(file + ".unreadable"), "{\"currentLevel\": 1");
    EXPECT_NE(engine::Files->Read(file), std::nullopt);
}
}
