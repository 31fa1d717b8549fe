/*
 * Checks the general helpers one theme per test: time, text, numbers, enumerations, switches,
 * addresses, random picks, lists, callbacks, paging and geometry. Each test runs on the shared
 * fixture, which resets the engine before and after it and keeps a catcher for log lines in
 * between. Clock, time zone, random draws and opened addresses go through global engine services,
 * so a test sets or scripts them first and then reads the helper's result. Taking the log empties
 * it, so each check of the log covers what happened since the one before.
 */
#include "core/util/config_flag.h"
#include "core/util/enum.h"
#include "core/util/geometry.h"
#include "core/util/lists.h"
#include "core/util/random.h"
#include "core/util/safe_call.h"
#include "core/util/text.h"
#include "core/util/time.h"
#include "engine/base/clock.h"
#include "engine/platform/files.h"
#include "engine/platform/services.h"
#include "engine/render/mesh.h"
#include "engine/scene/frame.h"
#include "gs/data/data.h"
#include "gs/data/format.h"
#include "tests/engine/base/log_lines.h"
#include "tests/support/source_dir.h"

using engine::Random, engine::Vector3;
using Lines = std::vector<std::string>;

namespace {

class UtilTest : public testing::Test {
protected:
    UtilTest() {
        engine::ResetEngine();
        log.emplace();
    }
    ~UtilTest() override {
        log.reset();
        engine::ResetEngine();
    }
    // Optional, because a plain member would be built before the constructor's body and destroyed
    // after the destructor's. This way it is made after the first reset and is gone before the
    // second.
    std::optional<LogLines> log;
};

TEST_F(UtilTest, TimesAreSecondsAndWhatIsFarTooLargeIsMilliseconds) {
    // The largest number still read as seconds. Anything above it is taken for milliseconds and
    // divided by 1000, so last + 1 comes back as 32503680, with a line in the log.
    constexpr auto last = CGUtil::MAX_TIME_IN_SECONDS;
    auto seconds = [](std::int64_t time) {
        return CGUtil::GetUTCSecondsFromDateTime(CGUtil::GetDateTimeFromSeconds(time));
    };
    EXPECT_EQ(seconds(last), last);
    EXPECT_EQ(log->Take(), Lines());
    EXPECT_EQ(seconds(last + 1), 32503680);
    EXPECT_EQ(log->Take(), Lines{"Timestamp improperly formatted, currently in ms"});
    // 2000 times the limit is read as milliseconds, which gives twice the limit in seconds. A date
    // may therefore lie beyond the limit, although such a number of seconds can't be passed in
    // directly.
    EXPECT_EQ(seconds(last * 2000), last * 2);
    // The two extremes must neither overflow nor change their sign on the way to a date and back.
    EXPECT_GT(seconds(INT64_MAX), last * 2);
    EXPECT_LT(seconds(INT64_MIN), 0);

    engine::Time->SetStepped(true);
    engine::Time->SetZone("Europe/Paris");
    // This is in summer.
    engine::Time->SetWallTime(1'750'000'000'999);
    // The wall clock counts milliseconds, and the 999 left over are cut, not rounded up. Paris is
    // two hours ahead in summer, hence 7200 more in the next check.
    EXPECT_EQ(CGUtil::GetUTCSeconds(), 1'750'000'000);
    EXPECT_EQ(CGUtil::GetLocalSeconds(), 1'750'007'200);
    // 999 is less than a second here, so only the winter offset of one hour remains. Read as
    // seconds it would give 4599.
    EXPECT_EQ(CGUtil::GetUTCSecondsFromDateTime(CGUtil::LocalFromTimeStamp(999)), 3600);
}

TEST_F(UtilTest, DatesAreReadAsTheyAreWritten) {
    using gs::data::DateTime;
    // 07:05:00 UTC on 29 February 2024. The second date in the loop adds a fraction of a second,
    // which has to survive being written and read again.
    const DateTime leapDay = CGUtil::GetDateTimeFromSeconds(1'709'190'300);
    for (DateTime date : {leapDay, DateTime{leapDay.Ticks + 1'234'567}, DateTime()})
        EXPECT_EQ(CGUtil::ParseDateTime(gs::data::Format("{0}", date)), date);
    EXPECT_EQ(CGUtil::ParseDateTime("2024-02-29 07:05:00Z"), leapDay);
    // A day has 864'000'000'000 ticks, so dividing and multiplying by it cuts the time of day: a
    // date without a time means midnight.
    EXPECT_EQ(CGUtil::ParseDateTime("2024-02-29").Ticks, leapDay.Ticks / 864'000'000'000 * 864'000'000'000);
    // Each of these gives the default date instead of an error: days that don't exist, hour 24, a
    // time or fraction that is announced but absent, a broken offset, and the year 0.
    for (auto text : {"", "Z", "soon", "2023-02-29", "2024-02-29T", "2024-02-29T24:00:00", "2024-02-29T07:05:00.",
                      "2024-02-29T07:05:00+x", "0000-01-01"})
        EXPECT_EQ(CGUtil::ParseDateTime(text), DateTime()) << text;
}

TEST_F(UtilTest, AnEventBeginsAtTheSameHourEverywhere) {
    // This is 12:00 on 15 January, and 06:00 on the day on which New York's clocks go forward.
    constexpr std::int64_t winter = 1'736'942'400, changeDay = 1'741'500'000;
    engine::Time->SetZone("America/New_York");
    // The number is read as what a clock on the wall shows, and the result is the moment at which
    // New York's clocks show it. 12:00 there in winter is 17:00 UTC, five hours later.
    EXPECT_EQ(CGUtil::GetLocalTimeFromUTC(winter), winter + 5 * 3600);
    EXPECT_EQ(CGUtil::GetLocalTimeFromUTC(winter * 1000), winter + 5 * 3600);
    // The offset has to be that of the local reading. At 06:00 UTC New York is still five hours
    // behind, but when its own clocks show 06:00 they have gone forward, so four hours are right.
    EXPECT_EQ(CGUtil::GetLocalTimeFromUTC(changeDay), changeDay + 4 * 3600);
    // No date lies before the year 1, in no zone.
    EXPECT_GE(CGUtil::LocalFromTimeStamp(INT64_MIN).Ticks, 0);
}

TEST_F(UtilTest, CountdownsShowTheirTwoOrThreeLargestParts) {
    engine::Files->SetFolders(SourceDir("/content"), "", "");
    // The order of the cases matters, as the timer remembers what it showed last: 61.2 is only 0.7
    // after 60.5 and keeps its text, while 61.5 is a full second after it. 93784 seconds are 1
    // day, 2 hours, 3 minutes and 4 seconds, of which the two largest parts are shown. 3e10
    // doesn't fit into 32 bits.
    for (auto [seconds, shown] : {std::pair(93784., "1d 2h"),
                                  {3e10, "347222d 5h"},
                                  {3545., "59:05"},
                                  {3600., "01:00:00"},
                                  {0., "00:00"},
                                  {-65., "-01:-05"},
                                  {60.5, "01:00"},
                                  // This lies within a second of the last one.
                                  {61.2, "01:00"},
                                  {61.5, "01:01"}})
        EXPECT_EQ(CGUtil::GetTimerString(seconds), shown) << seconds;
}

TEST_F(UtilTest, PlacesInTextsAreFilledInOrder) {
    // The places are filled by rising number, so the "%v0" that comes in as the second value isn't
    // filled again. A place without a value stays as it is.
    EXPECT_EQ(CGUtil::FormatV0("%v1 of %v0, %v0, %v2", {"5", "%v0"}), "%v0 of 5, 5, %v2");
    std::vector<std::string> many(11, "x");
    many[1] = "one";
    // %v1 is replaced before %v10 is looked for, so ten or more values can't be told apart: "%v10"
    // becomes the second value followed by a 0.
    EXPECT_EQ(CGUtil::FormatV0("%v10", many), "one0");
    EXPECT_EQ(CGUtil::BuildString({"a", "", "b"}), "ab");
    // Together these are 4097 characters, which is more than a built string may have.
    EXPECT_THROW(CGUtil::BuildString({std::string(4000, 'a'), std::string(97, 'b')}), std::length_error);
    EXPECT_EQ(CGUtil::MD5(""), "d41d8cd98f00b204e9800998ecf8427e");
    EXPECT_EQ(CGUtil::AddPrefabExtension("pfLion") + CGUtil::AddPrefabExtension(".prefab"), "pfLion.prefab.prefab");
    EXPECT_EQ(CGUtil::GetCDNFilename("World", "Android_"), "android_world.assetbundle");
}

TEST_F(UtilTest, NumbersAreReadAsPeopleWriteThem) {
    // Accepted are spaces around the number, commas between groups, brackets or a trailing minus
    // for negative numbers, exponents, and the general currency sign on either side of the minus.
    for (auto [text, value] : {std::pair(" -1,234.5 ", -1234.5f),
                               {"(3)", -3.f},
                               {"1e3", 1000.f},
                               {"5-", -5.f},
                               {"+.5", .5f},
                               {"¤ 5", 5.f},
                               {"-¤5", -5.f}}) {
        float read = 0;
        EXPECT_TRUE(CGUtil::FloatTryParse(text, read)) << text;
        EXPECT_EQ(read, value) << text;
    }
    for (auto text : {"", " ", "-", "--5", "(5", "(-5)", "5 5", "abc", "0x10", "1.2.3", "1e99", ",5", "NaN"}) {
        // It starts at 7 so that the check below proves that a failure writes 0 and doesn't leave
        // the old value.
        float read = 7;
        EXPECT_FALSE(CGUtil::FloatTryParse(text, read)) << text;
        EXPECT_EQ(read, 0) << text;
    }
    EXPECT_EQ(CGUtil::StringToInt(" -12 "), -12);
    EXPECT_EQ(log->Take(), Lines());
    // The last one is one more than the largest int. Each failure yields 0 and one line in the
    // log, so a caller can't tell it from a real 0 by the result.
    for (auto text : {"", "1.5", "2147483648"}) EXPECT_EQ(CGUtil::StringToInt(text), 0);
    EXPECT_EQ(log->Take(), Lines(3, "Non-digit character found in a digit only field!"));
    EXPECT_EQ(CGUtil::ConvertIntToString(0, "01") + CGUtil::ConvertIntToString(5, "01"), "0101");
}

// The gap before Plum leaves single bits, so names can be combined: Apple and Plum give 1 + 4 = 5,
// which has no name of its own.
ENGINE_ENUM(Fruit, None, Apple, Pear, Plum = 4)
TEST_F(UtilTest, EnumerationsAreReadByNameOrNumber) {
    // ParseEnum returns the given default for what it can't read, such as a name in the wrong case
    // or a number too large for the type, and logs nothing.
    for (auto [text, fruit] : {std::pair("Pear", Fruit::Pear),
                               {"pear", Fruit::None},
                               {"4", Fruit::Plum},
                               {" Apple, Plum ", Fruit(5)},
                               {"99999999999", Fruit::None},
                               {"", Fruit::None}}) {
        EXPECT_EQ(CGUtil::ParseEnum(text, Fruit::None), fruit) << text;
    }
    EXPECT_EQ(CGUtil::ParseEnum("pear", Fruit::None, true), Fruit::Pear);
    EXPECT_EQ(log->Take(), Lines());
    // It starts as Pear to show that a failed TryParseEnum overwrites it. Unlike ParseEnum, this
    // one logs the names it would have taken.
    Fruit fruit = Fruit::Pear;
    EXPECT_FALSE(EnumUtil::TryParseEnum("apple", fruit));
    EXPECT_EQ(fruit, Fruit::None);
    EXPECT_EQ(log->Take(), Lines{"'apple' is none of None, Apple, Pear, Plum = 4"});
    EXPECT_TRUE(EnumUtil::TryParseEnum("Apple", fruit));
    EXPECT_EQ(fruit, Fruit::Apple);
}

TEST_F(UtilTest, SwitchesFollowTheConfigurationUntilForced) {
    ConfigFlag flag;
    EXPECT_TRUE(flag.UseConfig() && !flag.AsBool());
    flag.ToBool(false);
    // This forces nothing by itself.
    flag.SetUseConfig(false);
    EXPECT_TRUE(!flag.UseConfig() && !flag.AsBool());
    flag.ToBool(true);
    EXPECT_TRUE(flag.AsBool());
    // Following the configuration again hides the forced true, and the configuration's own false
    // shows.
    flag.SetUseConfig(true);
    EXPECT_TRUE(flag.UseConfig() && !flag.AsBool());
}

TEST_F(UtilTest, OnlyWebAndMailAddressesOpen) {
    // The scheme may be in any case, and the rest is escaped without doing so twice: "%20" stays,
    // while a space, the UTF-8 bytes of "ä" and a lone "%" are encoded.
    for (auto url : {"https://example.org/a b?q=ä&r=%20%", "MAILTO:help@example.org", "", "file:///etc/passwd",
                     "intent://x#Intent;end", "javascript:alert(1)", "example.org", "http:", "-version"})
        CGUtil::OpenUrl(url);
    EXPECT_EQ(engine::Services->Calls, (Lines{"Browser.Open https://example.org/a%20b?q=%C3%A4&r=%20%25",
                                              "Browser.Open MAILTO:help@example.org"}));
    // Seven of the nine don't open, but there are only six lines, so not every refusal is logged.
    EXPECT_EQ(log->Take().size(), 6u);
}

TEST_F(UtilTest, PicksAreDifferentAndWeighted) {
    std::vector<int> list{1, 2, 3};
    auto picks = CGUtil::PickRandom(list, 10);
    // The picks come in random order. Sorted, they must equal the list, so asking for ten of three
    // gives each one once.
    std::sort(picks.begin(), picks.end());
    EXPECT_EQ(picks, list);
    EXPECT_EQ(CGUtil::PickRandom(list, 2).size(), 2u);
    EXPECT_EQ(CGUtil::PickRandom(std::vector<std::string>()), "");

    // One draw for each of the four calls below, as a share of the total weight 2. 0.49 gives
    // 0.98, within the first weight; 0.51 gives 1.02, past it and into the third. A draw of 1
    // passes them all and ends at the last index, even though its weight is 0.
    Random->Script({0, 0.49f, 0.51f, 1});
    std::vector<float> weights{1, 0, 1, 0};
    for (int chosen : {0, 0, 2, 3}) EXPECT_EQ(CGUtil::ChooseFromWeight(weights), chosen);
    // Without any weight the last index is chosen, and for an empty list 0, which is no valid
    // index there.
    EXPECT_EQ(CGUtil::ChooseFromWeight(std::vector<int>{0, 0, 0}), 2);
    EXPECT_EQ(CGUtil::ChooseFromWeight(std::vector<int>()), 0);
}

TEST_F(UtilTest, ListsAnswerForPlacesThatTheyLack) {
    std::vector<int> list{1, 2};
    // Only index 1 exists and holds 2; the places past the end and before the start count as 0.
    EXPECT_EQ(CGUtil::SafeGet(list, 1) + CGUtil::SafeGet(list, 2) + CGUtil::SafeGet(list, -1), 2);
    EXPECT_EQ(CGUtil::GetLast(std::vector<int>()), 0);
    EXPECT_EQ(CGUtil::ConcatListWithoutDuplicate<int>({1, 2, 2}, {2, 3}), (std::vector<int>{1, 2, 3}));
    auto tree = gs::data::Data::Obj("small", 5, "large", std::int64_t(5));
    int value = 7;
    // The stored type has to match: a 64-bit 5 isn't given out as an int although it would fit,
    // and the output is set to 0.
    EXPECT_FALSE(CGUtil::TryGetValue(tree, "large", value));
    EXPECT_EQ(value, 0);
    EXPECT_TRUE(CGUtil::TryGetValue(tree, "small", value));
    EXPECT_EQ(value, 5);
}

TEST_F(UtilTest, LateAnswersAreDroppedOnceTheirOwnerIsGone) {
    auto menu = std::make_unique<engine::Owner>();
    int sum = 0;
    // The calls pass 1, 2, 4 and 8, so the sum tells which of them got through. Only the first
    // does: later the owner is gone, was never there, or has an empty function, which must not
    // throw when called.
    std::function<void(int)> answer = CGUtil::SafeAction(*menu, [&](int n) { sum += n; });
    answer(1);
    menu.reset();
    answer(2);
    CGUtil::SafeAction(engine::Nobody, [&](int n) { sum += n; })(4);
    engine::Owner other;
    CGUtil::SafeAction(other, std::function<void(int)>())(8);
    EXPECT_EQ(sum, 1);
}

TEST_F(UtilTest, PagesGoRound) {
    struct Case {
        bool loop;
        int range, value, result;
    };
    // The range is the last page, not the number of pages: 0 to 4 are five pages, so 7 becomes 7 -
    // 5 = 2 and -6 becomes -6 + 10 = 4. A range of -1 would mean no pages and a division by zero,
    // so it has to yield 0.
    for (auto& [loop, range, value, result] : {Case{true, 4, -1, 4},
                                               {true, 4, 7, 2},
                                               {true, 4, -6, 4},
                                               {false, 4, 7, 4},
                                               {false, 4, -1, 0},
                                               {true, 0, 3, 0},
                                               {true, -1, 3, 0},
                                               {false, -1, 3, 0}})
        EXPECT_EQ(CGUtil::ClampLoop(loop, range, value), result) << range << " " << value;
}

TEST_F(UtilTest, LinesBecomeRibbonsThatRaysHitFromAbove) {
    std::vector<Vector3> corners{{0, 0, 0}, {10, 0, 0}, {10, 0, 10}, {0, 0, 10}};
    // Three corners are too few for a closed line, and the caller gets null instead of a mesh.
    EXPECT_EQ(CGUtil::GenerateLineMesh(std::span(corners).first(3), 1, 1, true), nullptr);
    auto open = CGUtil::GenerateLineMesh(corners, 1, 2, false);
    auto closed = CGUtil::GenerateLineMesh(corners, 1, 2, true);
    // Each corner gives two points. The open line has three stretches of two triangles with three
    // indices each; closing it adds a fourth stretch.
    EXPECT_EQ(open->Positions.size(), 8u);
    EXPECT_EQ(open->Triangles[0].size(), 6u * 3);
    EXPECT_EQ(closed->Triangles[0].size(), 8u * 3);
    // The last corner comes after three stretches, and 3 divided by the 2 passed above is 1.5.
    EXPECT_EQ(open->Uvs[7], (engine::Vector2{1, 1.5f}));

    Vector3 hit;
    bool fromAbove = CGUtil::RayVsMesh(open, {5, 10, 0.5f}, {0, -1, 0}, hit);
    bool fromBelow = CGUtil::RayVsMesh(open, {5, -10, 0.5f}, {0, 1, 0}, hit);
    // The triangles have one side, so exactly one of the two directions hits. This check doesn't
    // say which.
    EXPECT_NE(fromAbove, fromBelow);
    // This ray goes through the middle of the ring.
    EXPECT_FALSE(CGUtil::RayVsMesh(open, {5, 10, 5}, {0, -1, 0}, hit));
}

TEST_F(UtilTest, DistancesToBoxesAndCircles) {
    EXPECT_EQ(CGUtil::DistFromBox(1, 1, 4, 4, {0, 0}), 0);
    // The box reaches 2 from its centre each way, so the point is 3 and 4 outside it, and 5 in a
    // straight line. A point inside has distance 0.
    EXPECT_EQ(CGUtil::DistFromBox(5, -6, 4, 4, {0, 0}), 5);
    Vector3 points[2];
    EXPECT_TRUE(CGUtil::RayIntersectCircle({-10, 3, 0}, {1, 0, 0}, {0, 0, 0}, 5, points));
    // At height 3 a circle of radius 5 is met at x = 4 and x = -4. The far point comes first.
    // Merely touching the circle at height 5 doesn't count.
    EXPECT_EQ(points[0], Vector3(4, 3, 0));
    EXPECT_EQ(points[1], Vector3(-4, 3, 0));
    EXPECT_FALSE(CGUtil::RayIntersectCircle({-10, 5, 0}, {1, 0, 0}, {0, 0, 0}, 5, points));
}
}
