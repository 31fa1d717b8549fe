/*
 * Checks the frame clock and the conversion between UTC and the local time of a zone. A stepped
 * clock goes on by the frame times it is given, any other by itself. The zone tests compare
 * offsets around clock changes with known values, then turn local times back into UTC.
 */
#include "engine/base/clock.h"
#include <gtest/gtest.h>
#include <thread>

using namespace engine;

namespace {

TEST(Clocks, AFrameIsCappedThenScaled) {
    struct Case {
        float real, most, scale, unscaled, scaled;
    };
    // The cap comes before the scale: 1 s capped at 0.05 and doubled is 0.1, while the other order
    // would give 0.05. The unscaled time keeps the full second, and a negative frame or scale
    // counts as 0.
    for (auto [real, most, scale, unscaled, scaled] : {Case{0.02f, 0.13333334f, 1, 0.02f, 0.02f},
                                                       {1, 0.13333334f, 1, 1, 0.13333334f},
                                                       {1, 0.05f, 2, 1, 0.1f},
                                                       {1, 0.05f, 0, 1, 0},
                                                       {-1, 0.05f, 1, 0, 0},
                                                       {0.02f, 0.05f, -1, 0.02f, 0}}) {
        Clock clock;
        EXPECT_EQ(clock.GameTime(), 1);
        EXPECT_EQ(clock.Frame(), 1);
        clock.SetMaxFrameTime(most);
        clock.SetTimeScale(scale);
        clock.BeginFrame(real);
        EXPECT_EQ(clock.UnscaledFrameTime(), unscaled);
        EXPECT_EQ(clock.FrameTime(), scaled);
        EXPECT_EQ(clock.GameTime(), 1 + double(scaled));
        EXPECT_EQ(clock.Frame(), 2);
    }
}

TEST(Clocks, AreSetEachOnItsOwn) {
    for (bool stepped : {false, true}) {
        Clock clock;
        clock.SetStepped(stepped);
        clock.SetWallTime(1700000000123);
        clock.SetRealTime(50);
        clock.SetAudioTime(7);
        // The clocks go on from what they show.
        clock.SetStepped(!stepped);
        // Two seconds are allowed because a clock that isn't stepped moves on between the lines.
        // The wall clock counts in milliseconds, the others in seconds.
        EXPECT_NEAR(double(clock.WallTime()), 1700000000123., 2000);
        EXPECT_NEAR(clock.RealTime(), 50, 2);
        EXPECT_NEAR(clock.AudioTime(), 7, 2);
    }
    Clock clock;
    double before = clock.RealTime();
    std::this_thread::sleep_for(std::chrono::milliseconds(2));
    EXPECT_GT(clock.RealTime(), before);
    clock.SetStepped(true);
    clock.SetWallTime(1700000000123);
    before = clock.RealTime();
    for (int i = 0; i < 60; i++) clock.BeginFrame(1.f / 60);
    // A frame of 1/60 s is 16.67 ms. Cut to whole milliseconds, 60 of them would make only 960, so
    // the remainders must be kept to reach 1000.
    EXPECT_EQ(clock.WallTime(), 1700000001123);
    EXPECT_NEAR(clock.RealTime(), before + 1, 1e-6);
}

constexpr std::int64_t Hour = 3600;

TEST(Zones, FollowTheRuleOfTheDate) {
    struct Case {
        const char* zone;
        std::int64_t utc;
        std::int64_t offset;
        const char* name;
        bool daylightSaving = false;
    };
    // Times and offsets are in seconds here, while AtZone takes milliseconds. A folder, a path or
    // an unknown name gives UTC, even where the path would lead to a zone's file.
    const Case cases[] = {
        // The last second before the clocks change, and the first one after.
        {"Europe/Paris", 1711846799, Hour, "CET"},
        {"Europe/Paris", 1711846800, 2 * Hour, "CEST", true},
        {"Europe/Paris", 1729990799, 2 * Hour, "CEST", true},
        {"Europe/Paris", 1729990800, Hour, "CET"},
        // 1922 had another rule.
        {"Europe/Paris", -1500000000, Hour, "WEST", true},
        // 2100 is in no list of changes, so the rule goes on.
        {"Europe/Paris", 4109878799, Hour, "CET"},
        {"Europe/Paris", 4109878800, 2 * Hour, "CEST", true},
        {"Europe/Paris", 4128627600, Hour, "CET"},
        {"America/New_York", 1720000000, -4 * Hour, "EDT", true},
        // Here summer lies over new year.
        {"Australia/Sydney", 1704067200, 11 * Hour, "AEDT", true},
        {"Australia/Sydney", 4102444800, 11 * Hour, "AEDT", true},
        {"Australia/Sydney", 4118000000, 10 * Hour, "AEST"},
        {"Asia/Kolkata", 1700000000, 5 * Hour + Hour / 2, "IST"},
        {"UTC", 1700000000, 0, "UTC"},
        // This is a folder.
        {"Europe", 1700000000, 0, "UTC"},
        {"No/Where", 1700000000, 0, "UTC"},
        {"", 1700000000, 0, "UTC"},
        {"../zoneinfo/Europe/Paris", 1700000000, 0, "UTC"},
        {"/usr/share/zoneinfo/Europe/Paris", 1700000000, 0, "UTC"},
    };
    for (auto& [zone, utc, offset, name, daylightSaving] : cases) {
        SCOPED_TRACE(std::string(zone) + " " + std::to_string(utc));
        ZoneMoment moment = AtZone(utc * 1000, zone);
        EXPECT_EQ(moment.offset, offset);
        EXPECT_EQ(moment.name, name);
        EXPECT_EQ(moment.daylightSaving, daylightSaving);
        EXPECT_EQ(ToLocalTime(utc * 1000 + 5, zone), (utc + offset) * 1000 + 5);
    }
}

// A local time that a change leaves out is read with the offset from before it: 02:30 less one
// hour is 01:30 UTC, half an hour after the change.
TEST(Zones, TurnLocalTimeBackToUtc) {
    // The half-hour steps matter for Lord Howe, whose clocks change by half an hour. Apia left out
    // a whole day within these 800 days.
    for (const char* zone :
         {"Europe/Paris", "America/New_York", "Australia/Lord_Howe", "Asia/Kolkata", "Pacific/Apia", "UTC"})
        for (std::int64_t utc = 1293840000000; utc < 1293840000000 + 800 * 24 * Hour * 1000; utc += 1800000) {
            std::int64_t back = ToUtcTime(ToLocalTime(utc, zone), zone);
            // When clocks go back, some local times come twice, and the later moment turns into
            // the earlier one. The result then differs from utc but reads the same on the local
            // clock.
            ASSERT_TRUE(back == utc || ToLocalTime(back, zone) == ToLocalTime(utc, zone)) << zone << " " << utc;
            // Of two moments with one local time it is the first.
            ASSERT_LE(back, utc);
        }
    // 02:30 is left out that day and reads as 03:30.
    EXPECT_EQ(ToUtcTime(1711852200000, "Europe/Paris"), 1711848600000);
}
}
