/*
 * Listens to what the analytics service sends and compares it as text. HearingClient turns an
 * event into one line of its name and JSON, and gives the lines away through Take, which empties
 * the list. Several tests therefore call Take first, to drop what was sent before. The service
 * remembers things between calls, such as the steps already told and the running round, so the
 * order of the calls counts.
 */
#include "app/config/local_config.h"
#include "board/model/match_combo.h"
#include "gs/data/json.h"
#include "services/analytics/gs_analytics.h"
#include "services/analytics/round_info.h"
#include "tests/support/allocations.h"
#include "tests/support/player_test.h"

namespace {

// Hears what analytics sends.
class HearingClient : public LocalClient {
public:
    void TrackEvent(std::string_view eventId, const gs::data::Dictionary& values) override {
        lines.push_back(std::string(eventId) + " " + gs::data::JSON::Stringify(values));
        // The change comes after the text is made. If the service used this dictionary again,
        // "added" would show up in a later line.
        values.Set("added", true);
    }
    std::vector<std::string> Take() { return std::exchange(lines, {}); }
    std::vector<std::string> lines;
};
const engine::Register<HearingClient> hearing("HearingClient");

class EventsTest : public PlayerTestWith<HearingClient> {
protected:
    // The usual service, not a stand-in for tests.
    static GSAnalytics& Analytics() { return dynamic_cast<GSAnalytics&>(ServiceManager::Analytics()); }
    using Lines = std::vector<std::string>;
};

TEST_F(EventsTest, AStepIsToldOnceForEachPlayer) {
    Analytics();
    client->Take();
    // Five calls give three lines, as "a" and "a.b" come twice. After the restart the same steps
    // send nothing: what was told is remembered beyond it.
    for (int start = 0; start < 2; start++) {
        for (const char* step : {"a", "a.b", "a", "a.b", "b[0]"}) ServiceManager::Analytics().TutorialStep(step);
        Lines expected;
        for (const char* step : {"a", "a.b", "b[0]"})
            expected.push_back("GAME_TUTORIALSTEP {\"tutorial_name\":\"" + std::string(step) +
                               "\",\"src\":null,\"level_cd\":\"1\",\"room_id\":\"\"}");
        EXPECT_EQ(client->Take(), start == 0 ? expected : Lines());
        Restart();
    }
}

TEST_F(EventsTest, AListMustHaveKeysAndValues) {
    using gs::data::Data;
    auto& analytics = Analytics();
    client->Take();
    struct Case {
        gs::data::List list;
        const char* fault;
    };
    LogLines log;
    // Positions count from 0, so the second list lacks its key at 2 and its value at 3. None of
    // the three lists may send anything.
    for (auto& [list, fault] : std::initializer_list<Case>{
             {nullptr, "(Parameter list is null)"},
             {Data::Arr("a", 1, nullptr, nullptr), "(Parameter 2 is null)(Parameter 3 is null)"},
             {Data::Arr("a", 1, "b"), "(Parameter list is odd.  Needs one parameter type per value.)"}}) {
        analytics.trackEventInternal("X", list);
        auto lines = log.Take();
        ASSERT_EQ(lines.size(), 1u);
        EXPECT_NE(lines[0].find("Parameter list error:" + std::string(fault)), std::string::npos) << lines[0];
    }
    EXPECT_EQ(client->Take(), Lines());
    // A null value behind a proper key is sent as null, and "b" stays before "a".
    analytics.trackEventInternal("X", Data::Arr("b", nullptr, "a", 1.5));
    EXPECT_EQ(client->Take(), Lines{"X {\"b\":null,\"a\":1.5}"});
}

TEST_F(EventsTest, EventsHaveTheirValuesInOrder) {
    auto& analytics = ServiceManager::Analytics();
    Analytics();
    client->Take();
    // 1.2345 is sent as the text 1234, in whole thousandths, and the 0.5 below as 0.50.
    analytics.AppTimeSpan("start", 1.2345);
    analytics.CutsceneEnded("Intro", true, 0.5);
    // One line goes out for each friend, so the empty list in the next call gives none.
    analytics.SocialAskGift({"f1", "f2"}, "rocket", 2, "r");
    analytics.SocialAskGift({}, "rocket", 2, "r");
    analytics.GameItemBuy(ResourceType::Leaves, 3, "hat", 1, 4, "shop");
    analytics.IncrementRoarburstMeterUsed();
    EXPECT_EQ(
        client->Take(),
        (Lines{R"(APP_TIMESPAN {"item_id":"start","timespan":"1234"})",
               R"(APP_POPUP_CLICKED {"popup_cd":"taptoskip_cutscene_end","cutscene_name":"Intro","click_cd":true,)"
               R"("completion":"0.50","level_cd":"1"})",
               R"(SOCIAL_ASKGIFT {"gift_id":"rocket","recipient_id":"f1","currency_cd":"rocket","amount":2,)"
               R"("level_cd":"1","room_id":"","request_id":"r"})",
               R"(SOCIAL_ASKGIFT {"gift_id":"rocket","recipient_id":"f2","currency_cd":"rocket","amount":2,)"
               R"("level_cd":"1","room_id":"","request_id":"r"})",
               R"(GAME_ITEMBUY {"currency_cd":"coins","amount":3,"item_id":"hat","level_cd":"1","room_id":"",)"
               R"("round_id":"","hc_bal":0,"bundle_id":"shop","item_qty":1,"item_bal":4})",
               R"(APP_POPUP_CLICKED {"popup_cd":"ROARBURST_USED","click_cd":"ok","level_cd":"1"})"}));
}

TEST_F(EventsTest, ALevelLeftWithoutAMoveCanBeRead) {
    auto& analytics = ServiceManager::Analytics();
    analytics.RoundStart("mt_1", "v", 20, {}, "Lion");
    // No move was made, so the average has nothing to divide by. JSON has no number for that, and
    // the text "NaN" keeps the line readable.
    RoundReport report{"mt_1", "v", RoundResultType::quit, 0, 20};
    client->Take();
    analytics.RoundEnd(report);
    analytics.RoundEnd(report);
    auto lines = client->Take();
    ASSERT_EQ(lines.size(), 2u) << "the end and its step, once";
    auto values = gs::data::JSON::Parse<gs::data::Dictionary>(lines[0].substr(lines[0].find('{')));
    EXPECT_EQ(values.Count(), 48u);
    EXPECT_EQ(gs::data::Data::Get<std::string>(values, "avg_cascades"), "NaN");
    EXPECT_EQ(gs::data::Data::Get<int>(values, "moves_left"), 20);
}

TEST_F(EventsTest, WhoeverMakesTheGameCanCollectTheSteps) {
    ServiceManager::Analytics().TutorialStep("before");
    LocalConfig::instance()->RecordGameSteps = true;
    for (const char* step : {"first", "second", "first"}) ServiceManager::Analytics().TutorialStep(step);
    auto text = engine::Files->Read(engine::Files->Persistent() + "/GameTutSteps.txt").value_or("");
    // Two new steps with two lines each, the event and its values. The repeated "first" adds none,
    // nor does "before", which came ahead of the switch.
    EXPECT_EQ(std::ranges::count(text, '\n'), 4) << text;
    EXPECT_TRUE(text.starts_with("Analytics event triggered: GAME_TUTORIALSTEP\n{\"tutorial_name\":\"first\"")) << text;
}

// The board reports each move, and most of its pieces.
TEST_F(EventsTest, CountingCostsNothing) {
    auto& analytics = ServiceManager::Analytics();
    analytics.RoundStart("mt_1", "", 20, {}, "Lion");
    std::int64_t before = 0;
    for (int move = 0; move < 100; move++) {
        // The first ten moves may still allocate, and have passed every value of move % 5 twice.
        // From then on nothing may.
        if (move == 10) before = allocations::Count();
        for (int piece = 0; piece < 9; piece++) analytics.IncrementBreakCount(piece > 3);
        analytics.ComboMatch({});
        analytics.BreakerActivated(true);
        analytics.IncrementCascades(move % 5);
        analytics.IncrementTotalCascades(move % 5);
    }
    EXPECT_EQ(allocations::Count() - before, 0);
}

TEST_F(EventsTest, MasksTellWhereSomethingWas) {
    // The first number has two decimal digits, the second two digits of base 32 (1023 is 31 * 32 +
    // 31, so VV), and the fourth stands before the third: 5, 2 ends as 25.
    EXPECT_EQ(RoundInfo::toMask(3, 10, 5, 2), "030A25");
    EXPECT_EQ(RoundInfo::toMask(0, 0, 0, 0), "000000");
    EXPECT_EQ(RoundInfo::toMask(99, 1023, 31, 31), "99VVVV");

    using Masks = std::vector<std::string>;
    // A mask ends in row and column, after a running number: 000111 is number 01 at row 1, column
    // 1.
    RoundInfo pieces({{2, 0}, {0, 1}, {1, 1}}, "");
    EXPECT_EQ(pieces.getHeatmapInfo(), (Masks{"000010", "000111", "000202"})) << "the upper row comes first";
    // Takes 000111 out; the others keep their numbers 00 and 02.
    pieces.record({1, 1});
    LogLines log;
    pieces.record({3, 4});
    EXPECT_EQ(log.Take(), Lines{"Flag created from an unknown spawn point: (3.0, 4.0)"});
    EXPECT_EQ(pieces.getHeatmapInfo(), (Masks{"000010", "000202"}));

    // Two animals come up at the same place, one after the other.
    RoundInfo animals({{2, 0}}, "");
    // The first two digits are the span between coming and going: 4 - 1 gives 03, and 7 - 5 gives
    // 02. An animal that has not gone yet is not listed.
    animals.AddHippoSpawn({2, 0}, 1);
    animals.AddHippoDespawn({2, 0}, 4);
    animals.AddHippoSpawn({2, 0}, 5);
    EXPECT_EQ(animals.getHeatmapInfo(), Masks{"030002"});
    animals.AddHippoDespawn({2, 0}, 7);
    EXPECT_EQ(animals.getHeatmapInfo(), (Masks{"030002", "020002"}));
}
}
