/*
 * Tests how the game's settings are built from layers: the defaults in the code, the asset
 * GameConfig.record, the texts in Configs, and last what the server sends. A test writes its
 * files, then reads GameConfig::instance() or calls Send, which builds the configuration again
 * from a new answer. ChangedFields names the fields that differ from a freshly made object, so a
 * test sees both what was taken over and what was left alone. What is refused shows in the log,
 * and the field keeps its value.
 */
#include "app/config/config_sections.h"
#include "app/config/game_config.h"
#include "app/store/redeemable_item.h"
#include "app/store/store_daily_gift.h"
#include "board/model/board_config.h"
#include "engine/base/record.h"
#include "gs/data/json.h"
#include "services/service_factory.h"
#include "tests/engine/platform/folders.h"
#include "tests/engine/scene/content_folder.h"
#include "tests/services/client/local_client.h"

using gs::data::Dictionary, gs::data::JSON;

namespace {

// Answers with whatever the test has last put into config, so a test can change the answer between
// two builds.
struct Server : QuboClientInterface {
    Dictionary Config() const override { return config; }
    Dictionary config;
};

class GameConfigTest : public ContentFolderTest {
protected:
    // The member's initializer has run before this body, so there is a server to hand over, and
    // the first read of the configuration already finds it.
    GameConfigTest() { ServiceManager::SetQuboClient(server); }
    // The answer is replaced first and the build comes second, since the build is what reads it.
    // In the other order the settings would still follow the previous answer.
    void Send(std::string_view config) {
        server->config = JSON::Parse<Dictionary>(config);
        GameConfig::CreateInstance();
    }
    // Compares the live object with a default one, field by field through the engine's description
    // of the type. The names come in the order of that description, so expected lists must keep to
    // it. Sections are compared by what they hold: two objects never share an address, yet the
    // list is empty when nothing was configured.
    template <class T = GameConfig> static std::vector<std::string_view> ChangedFields() {
        const T plain;
        std::vector<std::string_view> changed;
        for (auto& field : engine::FieldsOf(engine::KindOf<T>::kind))
            if (!engine::EqualValues(field.In(&T::instance()), field.In(&plain), *field.kind))
                changed.push_back(field.name);
        return changed;
    }
    std::shared_ptr<Server> server = std::make_shared<Server>();
};

// Each layer writes a number of its own, 10 in the asset, 20 in the texts and 30 on the server, so
// a value tells which layer it came from.
TEST_F(GameConfigTest, EachLayerReplacesWhatItNames) {
    Write("GameConfig.record", R"({"GameConfig": {
        "LevelToShowSocial": 10, "LevelToJoinClans": 10, "LevelToCRM": 10, "HardLevels": [1, 2, 3], "SkipConfig": {"MinLevel": 10},
        "Cam": {"ScrollSpeed": 10, "ZoomSpeed": 10}
    }})");
    Write("Configs/GameConfig.json", R"({
        "LevelToJoinClans": 20, "LevelToCRM": 20, "HardLevels": [4], "NoSuchSetting": 20,
        // This section has a file of its own, which replaces it.
        "Mode": {"RandomName": true}
    })");
    Write("Configs/CameraConfig.json", R"({"ZoomSpeed": 20})");
    Write("Configs/ModeConfig.json", R"({"EnglishOnly": false})");
    // Set without Send, because nothing has read the configuration yet and the next line builds
    // it. The null for Cam takes nothing away: its 10 and 20 from the layers below are still there
    // afterwards.
    server->config = JSON::Parse<Dictionary>(R"({"LevelToCRM": 30, "SkipConfig": {"Delay": 30}, "Cam": null})");

    auto& config = GameConfig::instance();
    EXPECT_EQ(ChangedFields(), (std::vector<std::string_view>{"HardLevels", "LevelToShowSocial", "LevelToJoinClans",
                                                              "LevelToCRM", "Mode", "Cam", "SkipConfig"}));
    EXPECT_EQ(config.LevelToShowSocial, 10);
    EXPECT_EQ(config.LevelToJoinClans, 20);
    EXPECT_EQ(config.LevelToCRM, 30);
    // A list is replaced as a whole, not added to: [1, 2, 3] and then [4] give [4].
    EXPECT_EQ(config.HardLevels, std::vector<int>{4});
    EXPECT_EQ(config.Cam->ScrollSpeed, 10);
    EXPECT_EQ(config.Cam->ZoomSpeed, 20);
    EXPECT_EQ(config.SkipConfig->MinLevel, 10);
    // A section is merged by field, so the server's Delay stands beside the MinLevel of the asset.
    EXPECT_EQ(config.SkipConfig->Delay, 30);
    EXPECT_FALSE(config.Mode->RandomName || config.Mode->EnglishOnly);
    // A section that no layer names can be null, so whoever reads it has to check.
    EXPECT_FALSE(config.Promos);
    EXPECT_EQ(Logged(), "");
}

// Null stands for the defaults. The texts lie over them as ever.
TEST_F(GameConfigTest, TheAssetCannotRemoveASection) {
    Write("GameConfig.record", R"({"GameConfig": {"Cam": null, "Board": null, "SkipConfig": null}})");
    Write("Configs/GameConfig.json", "{}");
    Write("Configs/BoardConfig.json", R"({"CascadeSpeed": 3})");
    EXPECT_EQ(GameConfig::instance().Cam->ScrollSpeed, CameraConfig().ScrollSpeed);
    EXPECT_EQ(BoardConfig::instance().CascadeSpeed, 3);
    // This section has no object by default, so here the default that null stands for is itself
    // null.
    EXPECT_FALSE(GameConfig::instance().SkipConfig);
}

TEST_F(GameConfigTest, ARebuildWritesOverWhatIsThere) {
    Write("GameConfig.record", R"({"GameConfig": {"LevelToCRM": 10, "Board": {"CascadeSpeed": 1}}})");
    Write("Configs/GameConfig.json", R"({"LevelToJoinClans": 20})");
    // The address is kept to show that a rebuild writes into the same object. Code that holds a
    // reference to the configuration relies on that.
    auto* config = &GameConfig::instance();
    EXPECT_EQ(BoardConfig::instance().CascadeSpeed, 1);
    Send(R"({"LevelToJoinClans": 30, "LevelToCRM": 30, "Board": {"CascadeSpeed": 3}})");
    EXPECT_EQ(&GameConfig::instance(), config);
    EXPECT_EQ(config->LevelToJoinClans, 30);
    // The board sees the change at its next read.
    EXPECT_EQ(BoardConfig::instance().CascadeSpeed, 3);
    // LevelToJoinClans goes from 20 to 30 and back to 20, because the text in Configs names it and
    // is laid over again. The asset is not, or LevelToCRM would return to 10.
    Send("{}");
    EXPECT_EQ(config->LevelToJoinClans, 20);
    // The change stays until the next run, since no text names the field.
    EXPECT_EQ(config->LevelToCRM, 30);
    // The live configuration must not share its sections with the loaded asset. If it did, the
    // server's 3 would show up here in place of the 1.
    auto asset = engine::Resources->Load<GameConfig>("GameConfig");
    EXPECT_EQ(asset->LevelToCRM, 10);
    EXPECT_EQ(asset->Board->CascadeSpeed, 1);
}

TEST_F(GameConfigTest, TheBoardPlaysByItsFileAndThenByTheServer) {
    Write("Configs/BoardConfig.json", R"({
        "MaxSpawnInARow": 3, "HintShakeCurve": [[0, 0], [1, 2]], "ColorPieBaseColors": [[1, 0, 0]], "RivalBubbleOffset": [1, 2, 3],
        // The name of the real setting is misspelt, so this one does nothing.
        "BoosterSequenceFollowThroughDuration": 9
    })");
    // This client takes the place of the plain server above, so that a configuration can also
    // arrive while the game is running.
    auto client = ServiceFactory::AddPersistentComponent<LocalClient>("GSService");
    ServiceManager::SetQuboClient(client);
    ServiceManager::QuboClient().InitService();
    engine::RunFrames(2);
    const std::vector<std::string_view> four{"MaxSpawnInARow", "ColorPieBaseColors", "RivalBubbleOffset",
                                             "HintShakeCurve"};
    EXPECT_EQ(ChangedFields<BoardConfig>(), four);
    EXPECT_EQ(BoardConfig::instance().MaxSpawnInARow, 3);

    client->ReceiveConfig(JSON::Parse<Dictionary>(R"({"Board": {
        "MaxSpawnInARow": 4, "HintShakeCurve": [[0, 0], [1, 6]], "ColorPieBaseColors": [[0, 1, 0], [0, 0, 1, 0.5]], "RivalBubbleOffset": {"y": -0.25},
        "BoosterSequenceFollowThroughDuration": 9
    }})"));
    // The same four fields differ as before, now with the server's values. The misspelt name does
    // nothing from this side either.
    EXPECT_EQ(ChangedFields<BoardConfig>(), four);
    auto& board = BoardConfig::instance();
    EXPECT_EQ(board.MaxSpawnInARow, 4);
    // The curve runs straight from (0, 0) to (1, 6), so halfway it is at 3. With the points of the
    // file it would be 1.
    EXPECT_EQ(board.HintShakeCurve.At(0.5f), 3);
    EXPECT_EQ(board.ColorPieBaseColors, (std::vector<engine::Color>{{0, 1, 0}, {0, 0, 1, 0.5f}}));
    // An object changes the parts it names: y comes from the server, while 1 and 3 remain from the
    // file's list.
    EXPECT_EQ(board.RivalBubbleOffset, (engine::Vector3{1, -0.25f, 3}));
}

TEST_F(GameConfigTest, TheServerCannotEndTheGame) {
    // Values are judged one by one. FallDelay is refused while its neighbours in the same section
    // are taken, and 86400 seconds, a whole day, still passes. A refused value leaves the default
    // in place.
    Send(
        R"({"MaxReleaseLevel": -1, "Board": {"FallDelay": 2147483648, "CascadeSpeed": 3, "SleepyIdleSeconds": 86400}, "UI": {"BoosterIconFreezeDuration": "Infinity"}})");
    EXPECT_EQ(ChangedFields<BoardConfig>(), (std::vector<std::string_view>{"CascadeSpeed", "SleepyIdleSeconds"}));
    EXPECT_EQ(GameConfig::instance().UI->BoosterIconFreezeDuration, UIConfig().BoosterIconFreezeDuration);
    EXPECT_EQ(GameConfig::instance().MaxReleaseLevel, GameConfig().MaxReleaseLevel);
}

TEST_F(GameConfigTest, WithoutAnyFileTheDefaultsStand) {
    EXPECT_EQ(ChangedFields(), std::vector<std::string_view>());
    // Of all that is absent here, the main text alone is reported. The asset and the texts of the
    // sections may be missing without a word.
    EXPECT_EQ(Logged(), "There is no content/Configs/GameConfig.json\n");
}

TEST_F(GameConfigTest, ABrokenFileSpoilsNoOther) {
    Write("Configs/GameConfig.json", "{");
    Write("Configs/BoardConfig.json", "CascadeSpeed = 3");
    Write("Configs/UIConfig.json", "[]");
    Write("Configs/CameraConfig.json", "{\n\"ZoomSpeed\": 20,\n\"ScrollSpeed\": \"fast\"}");
    Send(R"({"LevelToCRM": "soon", "Board": 3})");
    EXPECT_EQ(ChangedFields(), std::vector<std::string_view>{"Cam"});
    EXPECT_EQ(GameConfig::instance().Cam->ZoomSpeed, 20);
    std::string lines = Logged();
    for (auto part : {"content/Configs/GameConfig.json:1: ", "content/Configs/BoardConfig.json:1: ",
                      "content/Configs/CameraConfig.json:3: expected a number", "Malformed json file.",
                      "the game services' configuration:"})
        EXPECT_NE(lines.find(part), lines.npos) << part << " in " << lines;
}

// The SDK begins with the same texts, and reads sections of its own from them.
TEST_F(GameConfigTest, TheTextsAreOneTree) {
    Write("Configs/GameConfig.json",
          R"({"LevelToCRM": 20, "Cam": {"ZoomSpeed": 1}, "Board": {"FallDelay": 1.5}, "__gs": {"other": true}})");
    Write("Configs/BoardConfig.json", R"({"CascadeSpeed": 3, "NoSuchSetting": [null]})");
    Write("Configs/CollectionConfig.json", R"({"Id": "leaves"})");
    Write("Configs/QuestConfig.json", R"({"first": {}})");
    // Cam is gone although it has no file here: such a section is read from its own file or not at
    // all. The quests go below "__gs" and the collection below "Events", and unknown names are
    // kept, even with a null in them.
    EXPECT_EQ(JSON::Stringify(GameConfig::LoadJsonToObj()),
              R"({"LevelToCRM":20,"__gs":{"other":true,"quests":{"first":{}}},)"
              R"("Board":{"CascadeSpeed":3,"NoSuchSetting":[null]},"Events":{"Collection":{"Id":"leaves"}}})");
}

TEST_F(GameConfigTest, WhatIsReleasedAndOnTheDeviceCanBePlayed) {
    // The last playable level is the smaller of the two numbers: 51 of 51 and 460, but 460 of 600
    // and 460.
    for (auto [released, resident, last] : {std::tuple(51, 460, 51), {600, 460, 460}}) {
        GameConfig::instance().MaxReleaseLevel = released;
        GameConfig::instance().MaxResidentLevel = resident;
        EXPECT_EQ(GameConfig::MaxLevel(), released);
        EXPECT_EQ(GameConfig::MaxPlayableLevel(), last);
    }
}

TEST_F(GameConfigTest, TheDailyGiftCanBeGiven) {
    Send(
        R"({"StoreDailyGift": {"PotentialGifts": [{"giftID": 4, "chanceToSelect": 0.5, "Type": 1, "ItemReceivedAmount": 30}]}})");
    auto& gift = GameConfig::instance().StoreDailyGift->PotentialGifts.at(0);
    EXPECT_EQ(gift.giftID, 4);
    // The number 1 that the server sends as Type has to turn into an item the store can hand out,
    // here coins.
    EXPECT_EQ(gift.GetRedeemableItem()->Type(), "Coins");
}
}
