/*
 * Tests the game's client from start to end: saving, uploads, operations, links, notifications and
 * level changes. Most tests call Begin with or without a server, act on the client, let the
 * stepped engine run for some seconds and then look at the recorded requests or start again on the
 * same folder. Waiting is part of the tests, because answers and writes come only while the engine
 * runs. The last group of checks needs no client, as it calls static functions that change the
 * JSON text of levels.
 */
#include "app/config/config_sections.h"
#include "app/config/game_config.h"
#include "app/config/levels_resource_manager.h"
#include "app/player/device/device_state.h"
#include "app/player/player_state.h"
#include "app/store/offers/promotion.h"
#include "app/store/player_currency.h"
#include "board/model/board_config.h"
#include "core/constants/menus.h"
#include "core/text/script_localization.h"
#include "engine/base/text.h"
#include "engine/platform/app.h"
#include "engine/platform/device.h"
#include "gs/core/client.h"
#include "gs/core/device_info.h"
#include "gs/core/gs.h"
#include "gs/data/json.h"
#include "services/client/fake_gs_client.h"
#include "services/client/fake_gs_factory.h"
#include "services/client/qubo_client.h"
#include "services/deeplink_manager.h"
#include "services/environment.h"
#include "services/notifications/notification_scheduler.h"
#include "services/notifications/notification_system.h"
#include "services/server_ops.h"
#include "services/service_factory.h"
#include "tests/engine/base/log_lines.h"
#include "tests/services/client/connected_client_test.h"
#include "tests/support/source_dir.h"
#include "ui/menu_manager.h"
#include <csignal>

namespace {

using gs::data::Data, gs::data::Dictionary, gs::data::JSON, gs::data::List;

TEST_F(QuboClientTest, ProgressComesBackOnADeviceThatHasLostIt) {
    Begin();
    PlayerState::SetMaxLevelCompleted(3);
    // Leaves time for the level to reach the backend, which is the only place it can come back
    // from later.
    engine::RunSeconds(3);
    EXPECT_NE(targets.find("/gs/critterra2/"), targets.npos);
    EXPECT_NE(client->ClientId(), "");
    EXPECT_GT(client->GetInstallTs(), 0);
    Quit();
    // The old run ends before its files are deleted, so it can't write them anew.
    BeginAnew();
    // The preferences stay, which hold the id of the device.
    for (auto& file : engine::Files->List(engine::Files->Persistent()))
        if (file.ends_with(".mb") || file.ends_with(".bak"))
            engine::Files->Delete(engine::Files->Persistent() + "/" + file);
    Begin();
    // Shows that the local copy is really gone. Otherwise the last check would pass without the
    // server.
    EXPECT_EQ(PlayerState::MaxLevelCompleted(), 0);
    // The client has to send something to hear from the server, and level 3 is expected after that
    // exchange.
    PlayerState::UpdateServer();
    EXPECT_TRUE(engine::RunUntil([] { return PlayerState::MaxLevelCompleted() == 3; }, 10));
}

TEST_F(QuboClientTest, WithoutAServerAllStaysOnTheDevice) {
    Begin(false);
    EXPECT_TRUE(client->IsClockValid());
    // Links arrive as a message to the scene object of this name, as the platform would send them.
    engine::FindObject("gsKivoSystemServices")->Send("DeeplinkCalled", "zk/interact/Lion");
    EXPECT_EQ(client->DeeplinkManager()->GetUrl(), "zk/interact/Lion");
    PlayerState::SetMaxLevelCompleted(2);
    DeviceState::SetValue("seen", true);
    // This part relies on writes during play, so they get time to finish. The part with Quit below
    // gives them none and relies on the last hooks.
    engine::RunSeconds(7);
    BeginAnew();
    Begin(false);
    EXPECT_EQ(PlayerState::MaxLevelCompleted(), 2);
    EXPECT_TRUE(DeviceState::GetValue<bool>("seen"));
    // What is written in the last hooks is there, too.
    PlayerState::SetMaxLevelCompleted(4);
    Quit();
    Begin(false);
    EXPECT_EQ(PlayerState::MaxLevelCompleted(), 4);
    // Covers all three starts: without an address not one request may have reached the backend.
    EXPECT_EQ(Asked(), "");
}

TEST_F(QuboClientTest, AKillRightAfterAWinTakesNothing) {
    // One after the other, since either takes the other along to the disk.
    for (auto change : {+[] { PlayerState::SetMaxLevelCompleted(5); }, +[] { DeviceState::SetValue("seen", true); }}) {
        int status = Await(Launch([&] {
            Begin(false);
            change();
            // One frame is all the change gets to reach the disk, since SIGKILL runs no hooks and
            // no destructors.
            engine::RunFrames(1);
            raise(SIGKILL);
        }));
        // Makes sure that the child got as far as the signal and didn't end earlier by itself.
        ASSERT_TRUE(WIFSIGNALED(status) && WTERMSIG(status) == SIGKILL);
    }
    // Reads in the parent process what the two killed children left in the same folder.
    Begin(false);
    EXPECT_EQ(PlayerState::MaxLevelCompleted(), 5);
    EXPECT_TRUE(DeviceState::GetValue<bool>("seen"));
}

TEST_F(QuboClientTest, ManyUploadsOfAFrameAreOne) {
    Begin();
    // Lets the traffic of the start die down, so that the changes below go out by themselves.
    engine::RunSeconds(5);
    for (int i = 0; i < 3; i++) {
        // The key appears in a request's body whenever this change is sent, so counting the word
        // counts the uploads.
        Data::Set(client->State(), "three", i);
        client->UpdateServer();
    }
    engine::RunSeconds(5);
    // The request after it only confirms the answer.
    EXPECT_EQ(Count(bodies, "three"), 1);
    // Begin registered one callback, and the uploads since must not have called it again.
    EXPECT_EQ(started, 1);
    // Who comes late is told at once.
    client->InitService(engine::Nobody, [this] { started++; });
    EXPECT_EQ(started, 2);
}

TEST_F(QuboClientTest, TheServersTimeAndConfigurationArrive) {
    // Has to lie in the backend's folder before the client starts and asks for it.
    engine::Files->Write(folder + "/backend/configuration.json", R"({"tree": {"Board": {"CascadeSpeed": 3}}})");
    int known = 0;
    Begin();
    // The server's time isn't known yet, so this callback waits for the first answer. The second
    // one below is called at once, which takes the count from 1 to 2.
    client->ServerTimeDependentCallback(engine::Nobody, [&] { known++; });
    client->UpdateServer();
    ASSERT_TRUE(engine::RunUntil([] { return GameConfig::instance().Board->CascadeSpeed == 3; }, 10));
    EXPECT_EQ(known, 1);
    client->ServerTimeDependentCallback(engine::Nobody, [&] { known++; });
    EXPECT_EQ(known, 2);
    std::string heard;
    client->ServerEvent.Register(engine::Nobody, [&](const std::string& type, const Dictionary& data) {
        // The event's name and its number are joined, so GIFT with n = 2 is heard as "GIFT2".
        heard = type + std::to_string(Data::Opt<int>(data, "n"));
    });
    world->Command("event GIFT {\"n\": 2}");
    // The event waits at the backend, and this request gives it an answer to travel with.
    client->UpdateServer();
    EXPECT_TRUE(engine::RunUntil([&] { return heard == "GIFT2"; }, 10));
}

TEST_F(QuboClientTest, AFullDiskIsToldOnceUntilThereIsRoomAgain) {
    Begin(false);
    client->RegisterForWarnings();
    // Registering twice is on purpose: a failure must still show one popup and not two.
    client->RegisterForWarnings();
    auto& api = gs::GS::Api();
    // The menus need the objects of this template before their managers are set up.
    engine::Instantiate(engine::Resources->Load<engine::Template>("Prefabs/Machines"));
    MenuManager->Init();
    GameManager->Init();
    int popups = 0;
    MenuManager->MenuPushedEvent.Register(engine::Nobody, [&](const std::string&) { popups++; });
    // The second failure comes while the disk still counts as full, so popups stays at 1.
    for (int i = 0; i < 2; i++) {
        api.OnStorageFailure.Invoke();
        engine::RunFrames(3);
    }
    EXPECT_EQ(popups, 1);
    MenuManager->PopNow(GameConst::Menu_WarningPopup);
    // Room on the disk ends the silence, so the next failure is told again and the count goes to
    // 2.
    api.OnStorageAvailable.Invoke();
    api.OnStorageFailure.Invoke();
    engine::RunFrames(3);
    EXPECT_EQ(popups, 2);
}

// Counts the answers to an operation.
template <class Op> std::string Answers(const std::shared_ptr<Op>& op) {
    std::string answers;
    ServiceManager::QuboClient().AsyncOp(op, engine::Nobody, [&](ResponseCode code, auto value) {
        answers += std::string(engine::NameOf(code)) + " " + std::to_string(value.size());
    });
    // The answer must not come from inside AsyncOp itself, not even when the operation is bound to
    // fail.
    EXPECT_EQ(answers, "");
    engine::RunSeconds(15);
    return answers;
}

TEST_F(QuboClientTest, EveryOperationIsAnsweredOnce) {
    // Before the start, and without a client at all.
    ServiceManager::QuboClient();
    EXPECT_EQ(Answers(std::make_shared<RetrieveInboxMessagesOp>(false)), "Failed 0");
    Begin();
    engine::RunSeconds(3);
    EXPECT_EQ(Answers(std::make_shared<RetrieveInboxMessagesOp>(false)), "Ok 0");
    // Each text takes the place of the result of the operation. They go from a wrong type for the
    // whole, through missing parts, to single fields of a wrong type, such as "true" as text
    // instead of a boolean.
    constexpr const char* malformed[] = {
        "null",
        "7",
        "{}",
        R"({"status": true})",
        R"({"status": true, "r": 3})",
        R"({"status": true, "r": {}})",
        R"({"status": "true", "r": {"status": "ok", "messages": []}})",
        R"({"status": false, "r": {"status": "ok", "messages": []}})",
        R"({"status": true, "r": {"status": 1, "messages": []}})",
        R"({"status": true, "r": {"status": "ok"}})",
        R"({"status": true, "r": {"status": "ok", "messages": null}})",
        R"({"status": true, "r": {"status": "ok", "messages": "many"}})",
    };
    for (std::string result : malformed) {
        SCOPED_TRACE(result);
        // Only the answers to "aOp" are replaced, so the rest of the traffic goes on as usual. The
        // outer part stays valid: the result 7 is sent as {"s": true, "r": 7}.
        Disturb = [&](const std::string& name, backend::HttpAnswer& answer) {
            if (name == "aOp") answer.body = "{\"s\": true, \"r\": " + result + "}";
        };
        LogLines log;
        // Another one each time, so that no earlier answer serves.
        auto op = std::make_shared<RetrieveInboxMessagesOp>(false);
        op->Params.Set("n", result);
        // A malformed result has to end as one failure with an empty list, not as silence or as
        // success.
        EXPECT_EQ(Answers(op), "Failed 0");
    }
}

TEST_F(QuboClientTest, WhoAsksTooOftenIsRefusedOnce) {
    Begin();
    engine::RunSeconds(3);
    LogLines log;
    int answers = 0, refused = 0;
    // Twelve requests without a frame between them, which is more than the client lets through.
    for (int i = 0; i < 12; i++)
        client->AsyncOp(std::make_shared<RetrieveInboxMessagesOp>(false), engine::Nobody, [&](ResponseCode code, auto) {
            answers++;
            refused += code == ResponseCode::Failed;
        });
    engine::RunSeconds(10);
    // Refused requests are answered too, so the sum is 12. How many are refused is left open, as
    // long as there are some.
    EXPECT_EQ(answers, 12);
    EXPECT_GT(refused, 0);
}

// What the device is asked to show.
struct Shown : StubNotificationSystem {
    void ScheduleDelayedNotification(int delay, const std::string&, const std::string&, const std::string&,
                                     const std::string&) override {
        hours += std::to_string(delay / 3600) + " ";
    }
    std::string hours;
};

TEST_F(QuboClientTest, NewPlayersAreRemindedOfTheGameWithoutAServer) {
    auto remindersAfter = [&](int days) {
        // The calls add up, so the three starts are 0, 2 and 4 days on, besides the 100 seconds of
        // each Begin. The ll makes the product 64 bits wide, as 25 days in milliseconds no longer
        // fit into 32 bits with a sign.
        now += days * 86'400'000ll;
        Begin(false);
        // The test keeps a share of the object, so the hours can still be read after the scheduler
        // is gone.
        auto shown = std::make_shared<Shown>();
        NotificationScheduler(shown).ScheduleLocalNotifications({}, false, false);
        Quit();
        return shown->hours;
    };
    EXPECT_EQ(remindersAfter(0), "20 24 72 168 ");
    EXPECT_EQ(remindersAfter(2), "20 24 72 168 ");
    // Four days on, the reminder after 20 hours is dropped, while the other three stay.
    EXPECT_EQ(remindersAfter(2), "24 72 168 ");
}

TEST_F(QuboClientTest, FriendsWriteToEachOther) {
    Begin();
    PlayerState::SetMaxLevelCompleted(5);
    // The level has to be at the backend before the friends' data are asked for at the end.
    engine::RunSeconds(5);
    std::string id = client->ClientId();
    std::string code;
    // There is one client only, so the player writes to itself. The id "nobody" belongs to no
    // player, and the operation still has to answer Ok.
    client->AsyncOp(std::make_shared<SendMessageToFriendsOp>(std::vector{id, std::string("nobody")}, MailCategory::Gift,
                                                             "For you", Data::Obj("type", "Coins", "num", 5)),
                    engine::Nobody, [&](ResponseCode answer, auto) { code = engine::NameOf(answer); });
    engine::RunSeconds(3);
    EXPECT_EQ(code, "Ok");
    std::vector<Mail> inbox;
    client->AsyncOp(std::make_shared<RetrieveInboxMessagesOp>(true), engine::Nobody,
                    [&](ResponseCode, std::vector<Mail> mails) { inbox = std::move(mails); });
    engine::RunSeconds(3);
    // The ASSERT ends the test here if the mail is missing, before inbox[0] is read.
    ASSERT_EQ(inbox.size(), 1u);
    EXPECT_EQ(inbox[0].FromId + " " + inbox[0].Message, id + " For you");
    std::vector<PlayerData> friends;
    client->AsyncOp(std::make_shared<FriendsMapDataOp>(std::vector{id}), engine::Nobody,
                    [&](ResponseCode, std::vector<PlayerData> found) { friends = std::move(found); });
    engine::RunSeconds(3);
    ASSERT_EQ(friends.size(), 1u);
    // This is the 5 that was uploaded at the beginning, read back through the map of friends.
    EXPECT_EQ(friends[0].HighestLevel, 5);
}

TEST_F(QuboClientTest, ALinkThatThePlatformHandsOverPaysOnce) {
    Begin();
    Promotion promotion;
    promotion.Rewards = {{"Coins", 25}};
    (*GameConfig::instance().Promos)["one"] = promotion;
    int before = PlayerState::GetCoinCurrency();
    // The link names the promotion and this device's own id.
    std::string link = "https://a.b/?promo=one&d=" + engine::Device->UniqueId();
    LogLines log;
    // The same link in three spellings. The first pays 25 coins, and the others must count as the
    // same one, so the difference to before stays 25 and doesn't grow to 50 or 75.
    for (auto& each : {link, engine::ToLower(link), engine::ToUpper(link)}) {
        engine::FindObject("gsKivoSystemServices")->Send("DeeplinkCalled", each);
        engine::RunSeconds(1);
        EXPECT_EQ(PlayerState::GetCoinCurrency() - before, 25) << each;
    }
    // The link carries the device's id, which must not show up in the log.
    for (auto& line : log.Take()) EXPECT_EQ(line.find(engine::Device->UniqueId()), line.npos) << line;
}

TEST_F(QuboClientTest, TheServerWritesInTheLanguageOfTheGame) {
    // Set before the start, so that the device speaks German while the game is still in English.
    // What is sent has to follow the game.
    engine::Device->Locale = "de_DE";
    Begin();
    engine::RunSeconds(1);
    EXPECT_EQ(gs::GS::Api().DeviceInfo().GameLocale(), "en");
    EXPECT_NE(bodies.find(R"("gameLocale":"en")"), bodies.npos);
    ScriptLocalization::SetCurrentLanguage("German");
    // A change of progress makes the client send a request, and that one should carry the new
    // language.
    PlayerState::SetMaxLevelCompleted(1);
    engine::RunSeconds(3);
    EXPECT_NE(bodies.find(R"("gameLocale":"de")"), bodies.npos);
}

TEST_F(QuboClientTest, AGameThatPlaysByItselfSeesThePlayer) {
    Begin();
    auto soak = ServiceFactory::AddPersistentComponent<SoakGSClient>();
    // Before InitService it has neither a state nor an event to offer. Either one would make the
    // whole expression true.
    EXPECT_FALSE(soak->State() || soak->CheckForCRMEvent("out_of_currency"));
    soak->InitService(engine::Nobody, {});
    // Set after InitService, so the 7 shows that the state is the live one of the player and not a
    // copy from the start.
    PlayerState::SetMaxLevelCompleted(7);
    EXPECT_EQ(gs::data::Data::Opt<int>(soak->State(), "maxLevel"), 7);
    EXPECT_EQ(soak->QuestManager(), client->QuestManager());
    auto first = soak->CheckForCRMEvent("out_of_currency"), second = soak->CheckForCRMEvent("out_of_currency");
    // Two calls must give two separate events, each with something still to show, so using up one
    // doesn't empty the other.
    EXPECT_TRUE(first && second && first != second && first->hasNext() && second->hasNext());
}

TEST_F(QuboClientTest, WithoutATrackingServiceNothingIsCollected) {
    Begin(false);
    // Begin leaves the analytics address empty, so these ten events have nowhere to go.
    for (int i = 0; i < 10; i++) client->TrackEvent("played", Data::Obj("n", i));
    client->FlushAnalytics();
    engine::RunSeconds(3);
    Quit();
    // Looks after Quit, so that files written by the last hooks are seen as well. The name of a
    // file or folder is enough to fail.
    for (auto& file : std::filesystem::recursive_directory_iterator(folder + "/kept"))
        EXPECT_EQ(file.path().string().find("analytics"), std::string::npos) << file.path();
}

TEST_F(QuboClientTest, WhoCannotStartSaysSoOnceAndDoesNothing) {
    // The test damages a file of the content, so it works on a copy. Begin isn't used, as it
    // demands a client that starts.
    std::filesystem::copy(SourceDir("/content"), folder + "/content", std::filesystem::copy_options::recursive);
    engine::Files->SetFolders(folder + "/content", folder + "/kept", folder + "/temporary");
    // The text breaks off after the colon, so the state of a new player can't be parsed.
    engine::Files->Write(folder + "/content/GameServices/state0.json", "{\"coins\": ");
    LogLines log;
    auto& broken = ServiceManager::QuboClient();
    broken.InitService();
    // Take also empties the log, so the comparison at the end sees only what the calls below add.
    EXPECT_EQ(std::ranges::count_if(log.Take(), [](auto& line) { return line.find("can't start") != line.npos; }), 1);
    broken.TrackEvent("started", {});
    broken.TrackMTX("coins", {});
    broken.FlushAnalytics();
    broken.Commit();
    // Time for work that a call might have put off. It must neither start the client nor write a
    // line to the log.
    engine::RunSeconds(1);
    EXPECT_FALSE(broken.IsGSInitialized());
    EXPECT_EQ(log.Take(), std::vector<std::string>());
}

// They have comments.
TEST_F(QuboClientTest, EachLevelThatShipsCanBeChanged) {
    // A delta is a list of changes, each a path with the new value behind it.
    auto delta = JSON::Parse<List>(R"([["Moves", 99]])");
    int levels = 0;
    for (auto& level : LevelsResourceManager::GetLevelsJsonCompressed()) {
        auto changed = JSON::Parse<Dictionary>(QuboClient::OverlayDeltaFromRawObject(delta, level->Content));
        ASSERT_TRUE(changed) << level->FileName();
        EXPECT_EQ(Data::Get<int>(changed, "Moves"), 99);
        // More than three entries show that the rest of the level is still there and the change
        // didn't replace it.
        EXPECT_GT(changed.Count(), 3u);
        levels++;
    }
    // Without this the test would also pass if no levels were found and the loop did nothing.
    EXPECT_GT(levels, 20);
}

TEST(LevelDeltas, ALevelIsPlayedAsItShipsWhenItsChangesDoNotFit) {
    LogLines log;
    std::string level = R"({"moves": 20, "rows": [1, 2]})";
    // A path with a value sets it, and a path alone removes the entry: "rows[1]" turns [1, 2] into
    // [1]. In "wrong", one path leads through a list by name, and 7 isn't a change at all.
    auto config = JSON::Parse<Dictionary>(R"({"deltaConfigs": {
        "good": [["moves", 25], ["rows[1]"]], "none": [], "text": "moves", "wrong": [["rows.moves.x", 1], 7]}})");
    auto overlay = [&](const char* name) {
        return QuboClient::OverlayDeltaFromDictionary(config, std::string("deltaConfigs.") + name, level);
    };
    EXPECT_EQ(overlay("good"), R"({"moves":25,"rows":[1]})");
    // An empty delta still parses the level and writes it anew, so the spaces are gone.
    EXPECT_EQ(overlay("none"), R"({"moves":20,"rows":[1,2]})");
    // Here the text has to come back exactly as it was, with its spaces.
    for (auto name : {"unknown", "text", "wrong"}) EXPECT_EQ(overlay(name), level) << name;
    // Even with nothing to change, a level that can't be parsed gives an empty text.
    EXPECT_EQ(QuboClient::OverlayDeltaFromRawObject(List::New(), "{"), "");
    EXPECT_FALSE(QuboClient::GenerateDelta(level, "{"));
    // The comment behind the new text must not disturb the parser. Only moves differs, so the
    // delta has a single entry, with the section's name before its path.
    auto delta = QuboClient::GenerateDeltaFromSubDir("mt_1", level, R"({"moves": 21, "rows": [1, 2]} // one more)");
    EXPECT_EQ(JSON::Stringify(delta), R"([["mt_1.moves",21]])");
    // A section inside another one.
    delta = QuboClient::GenerateDeltaFromSubDir("Events.Nest", level, R"({"moves": 21, "rows": [1, 2]})");
    EXPECT_EQ(JSON::Stringify(delta), R"([["Events.Nest.moves",21]])");
    // If the changed text can't be parsed there is no delta at all, which differs from an empty
    // one.
    EXPECT_FALSE(QuboClient::GenerateDeltaFromSubDir("mt_1", level, "{"));
}
}
