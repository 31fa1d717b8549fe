#include "app/config/events/event_configs.h"
#include "app/config/game_config.h"
#include "app/config/level_config.h"
#include "app/store/booster_definitions.h"
#include "app/store/redeemable_item.h"
#include "board/powers/boosters/powerup_menu_object.h"
#include "core/text/localize.h"
#include "core/text/localizer.h"
#include "engine/base/record.h"
#include "engine/ui/image.h"
#include "gs/data/data.h"
#include "gs/data/json.h"
#include "tests/engine/scene/content_folder.h"
#include "tests/support/source_dir.h"

using namespace engine;

// Everything that ships can be read, and every name in it means something.
TEST(ContentTest, EverythingThatShipsFits) {
    ResetEngine();
    Files->SetFolders(SourceDir("/content"), testing::TempDir() + "kept", testing::TempDir() + "temporary");
    EXPECT_GT(Resources->Paths().size(), 0u);
    EXPECT_EQ(CheckContent(), std::vector<std::string>());
    for (auto& tree : Resources->LoadFolder<Template>(""))
        for (auto& text : tree->Root().FindAllBelow<Localize>(Self::Include, Hidden::Include))
            EXPECT_TRUE(text->Term == "-" || Localizer::HasKey(text->Term)) << tree->Path() << ": " << text->Term;
    ResetEngine();
}

// A misspelt one in content/Configs would only do nothing.
TEST(ContentTest, EverySettingExists) {
    ResetEngine();
    Files->SetFolders(SourceDir("/content"), testing::TempDir() + "kept", testing::TempDir() + "temporary");
    LogLines log;
    auto texts = gs::data::Data::Clone(GameConfig::LoadJsonToObj());
    texts.Remove("__gs");
    ReadValue(&GameConfig::instance(), KindOf<GameConfig>::kind,
              Json::Parse(gs::data::JSON::Stringify(texts, true), "content/Configs"), "content/Configs",
              UnknownKeys::Report);
    EXPECT_EQ(log.Take(), std::vector<std::string>());
    ResetEngine();
}

// In place of a missing one players would get a plain board, without a word in the log.
TEST(ContentTest, EveryLevelThatPlayersReachIsThere) {
    ResetEngine();
    Files->SetFolders(SourceDir("/content"), testing::TempDir() + "kept", testing::TempDir() + "temporary");
    std::vector<std::string> levels;
    for (int number = 1; number <= GameConfig::MaxPlayableLevel(); number++)
        levels.push_back(LevelConfig::LevelNameFromNum(number));
    for (auto& pool : GameConfig::instance().OutOfLevelsEvent->LevelPools)
        for (auto& name : pool.Names()) levels.push_back(name);
    for (auto& name : levels) EXPECT_TRUE(Resources->Has("JsonCompressed/" + name)) << name;
    ResetEngine();
}

// The buttons in a level go by their place: with one more or less, a picture would stand for another booster.
TEST(ContentTest, EachBoosterHasItsButton) {
    ResetEngine();
    Files->SetFolders(SourceDir("/content"), testing::TempDir() + "kept", testing::TempDir() + "temporary");
    auto& boosters = GameConfig::instance().Boosters;
    auto tree = Resources->Load<Template>("Board/Boosters");
    auto buttons = tree->Root().FindAllBelow<PowerupMenuObject>(Self::Include, Hidden::Include);
    ASSERT_EQ(boosters.size(), buttons.size()) << "Boosters in GameConfig.record, and buttons in Board/Boosters";
    for (std::size_t i = 0; i < boosters.size(); i++) {
        // The honey pot has a picture of its own there.
        if (boosters[i].Type == BoosterType::ROARBURST_METER) continue;
        auto item = RedeemableItem::Create(NameOf(boosters[i].Type), 1);
        EXPECT_TRUE(buttons[i]->PowerupIcon->GetPicture() == item->GetRewardSprite())
            << "the button " << buttons[i]->Object().Name() << " would use " << NameOf(boosters[i].Type);
    }
    ResetEngine();
}

// One that is gone would close all those that wait for it, for players who hadn't reached it yet.
TEST(ContentTest, FeatsWaitForNothingThatIsGone) {
    auto text = *Files->Read(SourceDir("/content/Configs/QuestConfig.json"));
    auto feats = Json::Parse(text, "QuestConfig.json").keys;
    constexpr std::string_view waiting = "\"quests.";
    int found = 0;
    for (auto at = text.find(waiting); at != text.npos; at = text.find(waiting, at)) {
        at += waiting.size();
        auto feat = text.substr(at, text.find('.', at) - at);
        EXPECT_EQ(std::ranges::count(feats, feat), 1) << "there is no feat " << feat;
        found++;
    }
    EXPECT_GT(found, 3);
}
