/*
 * Checks the way from the launch to the title and on into the world or a level, above all when
 * something is slow or fails on it. A small server in the same process hands out bundles at a set
 * speed and notes what it was asked for, and shipped settings are replaced by ones that point to
 * it. Launch starts the game, simulated time runs until a menu or state is reached, and the time
 * taken, the requests and the menus are compared. Files, settings and server have to be in place
 * before Launch, since the start reads them.
 */
#include "app/config/bundle_config.h"
#include "app/config/game_config.h"
#include "app/game/start_flow.h"
#include "app/player/story_progress.h"
#include "core/constants/object_names.h"
#include "core/text/localizer.h"
#include "engine/bundles/bundle.h"
#include "engine/input/input.h"
#include "engine/platform/services.h"
#include "engine/render/text/label.h"
#include "engine/ui/image.h"
#include "gs/data/json.h"
#include "services/achievement_service.h"
#include "services/assets/asset_manager.h"
#include "services/notifications/notice_stand_in.h"
#include "services/notifications/notifications_plugin.h"
#include "tests/support/game_test.h"
#include "tests/support/source_dir.h"
#include "ui/progress_bar.h"
#include "ui/warning_controller.h"

namespace {

// Adds a bundle server to the game and measures in the engine's real time, which the title's waits
// are held against.
class StartTest : public GameTest {
protected:
    static double Now() { return engine::Time->RealTime(); }
    static bool IsTitleOpen() { return IsOpen(GameConst::Menu_MainMenu); }

    // Whether the first chapter's bundle is still to be loaded.
    void ShipBundle(int size, float seconds) {
        // In bytes per second. The filling is as long as the wished seconds need: 12 seconds
        // become 12,000 bytes, and the little that surrounds them explains why the upper bounds
        // are loose.
        constexpr int speed = 1000;
        engine::BundleWriter bundle;
        bundle.Add("World1/pfGround.template", "{}");
        bundle.Add("World1/ground.bytes", std::string(std::size_t(seconds * speed), ' '));
        // The bytes are copied into the answer function, because it is called long after this
        // method has returned. The flag fails is looked up for each request, so a case can break
        // and mend the server while the game runs.
        StartServer([this, bytes = bundle.Bytes()](const backend::HttpQuestion& question) {
            asked += question.target + " ";
            backend::HttpAnswer answer{.body = bytes};
            answer.manner = fails ? backend::HttpAnswer::Half : backend::HttpAnswer::Slow;
            answer.bytesPerSecond = speed;
            return answer;
        });
        // The manifest may claim more than is sent but never less. So a bundle can count as 12 MB
        // for the question to the player and still arrive in about a second.
        size = std::max(size, int(bundle.Bytes().size()));
        auto entry = [&](const char* name) {
            return std::string("{\"Name\": \"") + name + "\", \"Size\": " + std::to_string(size) + ", \"URL\": \"" +
                   Url() + "/" + name + "\"}";
        };
        std::string manifest = *engine::Files->Read(SourceDir("/content/BundleManifest.json"));
        // The new entries go right behind the opening bracket and end with a comma, so the shipped
        // list must have at least one entry to follow them.
        manifest.insert(manifest.find('[') + 1, entry("world1") + ", " + entry("later") + ", ");
        Ship("BundleManifest.json", manifest);
        // "world1" names no chapter and is loaded at the launch. "later" belongs to chapter 2, so
        // a new player doesn't need it yet.
        Ship("BundleConfig.json", R"({"bundles": [{"bundleName": "world1"}, {"bundleName": "later", "chapter": 2}]})");
        Ship("Configs/ModeConfig.json", R"({"DownloadOnLaunch": true})");
    }
    // The requested paths in their order, each followed by a space. Comparing the whole text also
    // catches a request too many.
    std::string asked;
    bool fails = false;
};

TEST_F(StartTest, TheTitleWaitsForTheClientOnceAndForBundlesAsLongAsTheyTake) {
    // A client that takes 1000 seconds is given up after about 7.5. The download starts after that
    // wait, so the times add up: 7.5 and 12 make 19.5, and 4 and 1 make 5.
    struct {
        float clientDelay, download;
        double soonest, latest;
    } cases[] = {{1000, 0, 7.5, 7.7}, {2, 0, 2, 2.2}, {1000, 12, 19.5, 20}, {4, 1, 5, 5.4}};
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
        auto calls = engine::Services->Calls;
        // Which classes are made is left out of the comparison. What remains are the calls to the
        // device, and those must be the two for the rotation.
        std::erase_if(calls, [](auto& call) { return call.starts_with("Classes.Make "); });
        EXPECT_EQ(calls,
                  (std::vector<std::string>{"Rotation.Allow LandscapeLeft LandscapeRight", "Rotation.Set Automatic"}));
    }
}

// Behaves like the local client but says that there is a server, which is what makes a new player
// wait.
class ServedClient : public LocalClient {
public:
    bool HasServer() const override { return true; }
};
const engine::Register<ServedClient> servedClient("ServedClient");

TEST_F(StartTest, ANewPlayerWaitsForSettingsOnlyIfAServerCanSendThem) {
    for (bool hasServer : {false, true}) {
        SCOPED_TRACE(hasServer);
        BeginAnew();
        Launch(0, true);
        if (hasServer) ServiceManager::SetQuboClient(ServiceFactory::AddPersistentComponent<ServedClient>("Served"));
        double start = Now();
        ASSERT_TRUE(engine::RunUntil(IsTitleOpen));
        // With a server the title gives the settings two seconds and then goes on without them, as
        // none are sent here. Without one it doesn't wait.
        EXPECT_NEAR(Now() - start, hasServer ? 2 : 0, 0.3);
    }
}

TEST_F(StartTest, LargeDownloadsAskOnAPhone) {
    // 5,242,880 bytes are exactly 5 times 1024 times 1024 and still go without a question.
    // 12,000,000 divided by 1,048,576 is 11.4, shown as 11. A size of 0 is raised to that of the
    // real bundle.
    struct {
        int size;
        bool isMobile;
        const char* megabytes;
    } cases[] = {{0, true, nullptr}, {5242880, true, nullptr}, {12000000, false, nullptr}, {12000000, true, "11"}};
    for (auto& each : cases) {
        SCOPED_TRACE(each.size);
        BeginAnew();
        asked.clear();
        ShipBundle(each.size, 1);
        Launch(0, each.isMobile);
        engine::RunSeconds(0.5f);
        EXPECT_EQ(IsOpen(GameConst::Menu_WarningPopup), each.megabytes != nullptr);
        // As long as the question is open, nothing may be requested. Without a question the
        // download is already under way after half a second.
        EXPECT_EQ(asked, each.megabytes ? "" : "/world1 ");
        if (each.megabytes) {
            auto popup = MenuManager->GetMenu(GameConst::Menu_WarningPopup)->Find<WarningController>();
            EXPECT_EQ(popup->MessageLabel->Text(), Localizer::Key("notifydlc_message") + " " + each.megabytes +
                                                       Localizer::Key("notifydlc_megabyte"));
            Press(GameConst::Menu_WarningPopup, "Accept");
        }
        EXPECT_TRUE(engine::RunUntil(IsTitleOpen, 5));
        // Accepting leads to one request, not to a second one beside a download begun earlier.
        EXPECT_EQ(asked, "/world1 ");
    }
}

TEST_F(StartTest, WhoBeginsAnewIsAskedBeforeTheDownload) {
    ShipBundle(12000000, 1);
    Launch(0, true);
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_WarningPopup); }, 5));
    Press(GameConst::Menu_WarningPopup, "Accept");
    ASSERT_TRUE(engine::RunUntil(IsTitleOpen, 5));
    // Chapter 2 needs the bundle "later", which claims 12 MB as well. Loading the scene again goes
    // through the start once more, and the question has to come before the request.
    StoryUtil::SetPlayerChapter(2);
    engine::LoadScene("GameMain");
    engine::RunSeconds(0.5f);
    EXPECT_TRUE(IsOpen(GameConst::Menu_WarningPopup));
    // "world1" is there already and isn't fetched again, and "later" waits for the answer.
    EXPECT_EQ(asked, "/world1 ");
}

// A server may replace bundles. Its configuration of the last start holds at once.
TEST_F(StartTest, ReplacedBundlesComeFromTheirNewAddress) {
    ShipBundle(100, 1);
    // Set before Launch, as if kept from an earlier start. The server answers any path with the
    // same bundle, so the request alone tells which address was used.
    BundleOTA replaced;
    replaced.Name = "world1";
    replaced.GameVersion = "1.0.0";
    replaced.URL = Url() + "/newer";
    GameConfig::instance().BundleAdditions = {replaced};
    Launch();
    EXPECT_TRUE(engine::RunUntil(IsTitleOpen, 5));
    EXPECT_EQ(asked, "/newer ");
}

// A partner's profile that signs in meanwhile asks for them once more.
TEST_F(StartTest, TheTitleWaitsForAllBundlesHoweverOftenTheyAreAskedFor) {
    ShipBundle(100, 1);
    // Without a chapter both bundles are needed at the launch, so the title has two downloads to
    // wait for.
    Ship("BundleConfig.json", R"({"bundles": [{"bundleName": "world1"}, {"bundleName": "later"}]})");
    Launch();
    engine::RunSeconds(0.5f);
    // The first downloads are still running. Asking again mustn't make the title forget one of
    // them or open too soon.
    ServiceManager::StartFlow().LoadLaunchBundles();
    EXPECT_TRUE(engine::RunUntil(IsTitleOpen, 5));
    for (auto name : {"world1", "later"}) EXPECT_TRUE(ServiceManager::AssetManager().HasLoadedBundle(name)) << name;
}

TEST_F(StartTest, ADownloadThatFailsAsksOnceAndGoesOn) {
    ShipBundle(100, 1);
    // The server now breaks off each answer halfway.
    fails = true;
    Launch();
    // At the start nobody is asked. It is tried again after eight seconds.
    engine::RunSeconds(7);
    EXPECT_FALSE(IsTitleOpen());
    EXPECT_EQ(asked, "/world1 ");
    // Mended at seven seconds, before the next try, which then succeeds and opens the title.
    fails = false;
    ASSERT_TRUE(engine::RunUntil(IsTitleOpen, 5));

    // Now somebody waits for what is missing.
    fails = true;
    auto& assets = ServiceManager::AssetManager();
    // Tells the manager that pfGround is found in "later", which isn't loaded. The Load below
    // therefore has to fetch that bundle first.
    assets.AppendBundle("later", assets.GetBundleURL("later"), 0, "ab", {"pfGround.prefab"});
    std::string arrived;
    assets.Load("pfGround.prefab", engine::Nobody, [&](auto& ground, auto, auto&) { arrived += ground->Name(); });
    auto popup = GameConst::Menu_WarningPopupNM;
    ASSERT_TRUE(engine::RunUntil([=] { return IsOpen(popup); }, 5));
    // While the question is open there are no further tries, unlike at the start: after ten
    // seconds "/later" still stands there once.
    engine::RunSeconds(10);
    EXPECT_EQ(asked, "/world1 /world1 /later ");
    fails = false;
    Press(popup, "Accept");
    // The name is appended on each call, so equality also shows that the waiting load was answered
    // exactly once.
    EXPECT_TRUE(engine::RunUntil([&] { return arrived == "pfGround"; }, 10));
    EXPECT_FALSE(IsOpen(popup));
}

TEST_F(StartTest, WhoStartsAgainAfterAFailureCanPlay) {
    ReachWorld();
    engine::RunSeconds(2);
    auto& assets = ServiceManager::AssetManager();
    assets.SetErrorState(false);
    // What is asked for now never comes.
    assets.Load("pfLion.prefab", engine::Nobody, [](auto&, auto, auto&) { FAIL(); });
    auto popup = GameConst::Menu_WarningPopupNM;
    ASSERT_TRUE(engine::RunUntil([=] { return IsOpen(popup); }, 5));
    engine::RunSeconds(1);
    // Declining leads back to the title. The load that was given up must not reach its callback
    // later, where FAIL would end the case.
    Press(popup, "Decline");
    ASSERT_TRUE(engine::RunUntil(IsTitleOpen, 20));
    engine::RunSeconds(1);
    GameTest::EnterWorld();
    engine::RunSeconds(2);
    PlayNextLevel();
    EXPECT_TRUE(Reach(GameState::BOARD, 20));
    // The error state has to be gone after the new start, or later loads would still meet the old
    // failure.
    EXPECT_FALSE(assets.InErrorState());
}

TEST_F(StartTest, WhoTriesAgainCanPlayAlsoWhenAnotherDeviceHasGoneOn) {
    ReachWorld();
    engine::RunSeconds(2);
    // No load is made here, so the popup awaited below comes from this call. Despite its argument
    // it enters the error state and doesn't clear it.
    ServiceManager::AssetManager().SetErrorState(false);
    auto popup = GameConst::Menu_WarningPopupNM;
    ASSERT_TRUE(engine::RunUntil([=] { return IsOpen(popup); }, 5));
    // The world begins anew as soon as it is quiet, before the next try.
    GameManager->RequestReload();
    engine::RunSeconds(1);
    // The popup has to survive the requested reload, and its answer still has to lead on to the
    // level.
    Press(popup, "Accept");
    EXPECT_TRUE(Reach(GameState::BOARD));
}

// There is a frame without anybody who could ask the player, and downloads go on meanwhile.
TEST_F(StartTest, WhoseLoadFailsWhileTheSceneChangesCanPlay) {
    ReachWorld();
    engine::RunSeconds(2);
    GameManager->RequestReload();
    // The missing progress bar marks the moment between the two scenes. The error is raised just
    // then, and the level has to be reached without anybody pressing a button.
    ASSERT_TRUE(engine::RunUntil([] { return !ProgressBar::instance(); }, 5));
    ServiceManager::AssetManager().SetErrorState(false);
    EXPECT_TRUE(Reach(GameState::BOARD));
}

// Achievements that can't start.
struct FailingAchievements : IAchievementService {
    // Throws in the middle of the launch. The steps after it must run all the same.
    void Init() override { throw std::runtime_error("no achievements today"); }
};
const engine::Register<FailingAchievements> failingAchievements("FailingAchievements");

TEST_F(StartTest, AServiceThatFailsCostsNobodyTheTitle) {
    ServiceManager::SetAchievement(std::make_shared<FailingAchievements>());
    // An empty file is no valid JSON. The title has to come up in spite of it and of the failing
    // service.
    engine::Files->Write(engine::Files->Persistent() + "/Notices.json", "");
    engine::Log->SetOutput(false);
    Launch();
    ASSERT_TRUE(engine::RunUntil(IsTitleOpen));
    GameTest::EnterWorld();
    // Cut off in the middle of an entry. The broken content counts as nothing, so the notice sent
    // next is the one that waits.
    engine::Files->Write(engine::Files->Persistent() + "/Notices.json", "{\"LastId\": ");
    Notifications device(1);
    EXPECT_GT(device.SendNotification({}), 0) << "notices are written anew";
    EXPECT_EQ(NoticeStandIn::Read().Waiting.size(), 1u);
}

// Writes down the bundles it is told of instead of taking them in. A line takes the first asset by
// at(0), so an entry without assets would throw.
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
    // The order matters: the manager is asked for while the recording class is the default, and
    // then the usual one is set again. The check of the pointer shows that the swap took hold.
    DefaultService<IAssetManager, BundlesFromElsewhere> recording("AssetManager");
    auto* manager = dynamic_cast<BundlesFromElsewhere*>(&ServiceManager::AssetManager());
    DefaultService<IAssetManager, AssetManager> usual("AssetManager");
    ASSERT_TRUE(manager);
    Launch();
    ASSERT_TRUE(engine::RunUntil(IsTitleOpen));
    // Both entries have the same name and differ in their version, and the one for 1.0.0 is taken.
    // Its CRC is the largest number that 32 bits hold and must arrive without a change of sign.
    client->ReceiveConfig(gs::data::JSON::Parse<gs::data::Dictionary>(R"({"BundleAdditions": [
        {"Name": "animals", "GameVersion": "0.9.0", "URL": "https://example.com/old", "AssetList": ["pfLion.prefab"]},
        {"Name": "animals", "GameVersion": "1.0.0", "URL": "https://example.com/new", "CRC": 4294967295, "AssetList": ["pfLion.prefab"]}
    ]})"));
    EXPECT_EQ(manager->Added, std::vector<std::string>{"animals https://example.com/new 4294967295 pfLion.prefab"});
}

TEST_F(StartTest, WithoutATitleTheWorldComesOutOfTheDark) {
    // The scene holds the launch and no title, so the game goes straight into the world.
    Ship("Scenes/GameMain.scene", R"([{"name": "GameLaunch", "GameLaunch": {}}])");
    Launch();
    // Looked up anew on each call, because the cover is made during the start and is gone at the
    // end.
    auto cover = [] { return engine::FindObject(GameConst::BLACK_SCREEN); };
    ASSERT_TRUE(engine::RunUntil([&] { return bool(cover()); }, 5));
    engine::RunSeconds(0.3f);
    // Still fully black after 0.3 seconds. It may lift only once the world is there, or the player
    // would see it being built.
    EXPECT_EQ(cover()->FindBelow<engine::Image>()->Tint(), Color(0, 0, 0, 1));
    ASSERT_TRUE(Reach(GameState::WORLD));
    engine::RunSeconds(1);
    EXPECT_FALSE(cover());
}

TEST_F(StartTest, AFingerOnTheTitlesButtonLeadsIntoTheWorld) {
    Launch();
    ASSERT_TRUE(engine::RunUntil(IsTitleOpen));
    engine::RunSeconds(1);
    // A click at a place on the screen, not a press by name, so it also fails if something lies
    // over the button or the button has moved.
    engine::Input->Play("click 640 86");
    EXPECT_TRUE(engine::RunUntil([] { return GameManager->GameStarted(); }, 2));
}
}
