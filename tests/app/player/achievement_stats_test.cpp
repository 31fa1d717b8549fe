/*
 * Checks that a statistic is stored just when a cached formula mentions its path, and that
 * counting unwanted pieces allocates no memory. CacheRequirements has to come first, as it settles
 * which paths matter; the increments then write under the stats key of PlayerState, for global and
 * for the current animal.
 */
#include "app/player/achievement_stats.h"
#include "app/player/player_animals.h"
#include "gs/data/json.h"
#include "tests/support/allocations.h"
#include "tests/support/player_test.h"

namespace {

class AchievementStatsTest : public PlayerTest {};

TEST_F(AchievementStatsTest, OnlyWhatAFeatReadsIsCounted) {
    AchievementStats stats;
    auto count = [&](std::vector<std::string> formulas) {
        // The stored numbers are removed but the stats object is reused, so each CacheRequirements
        // call must replace the formulas of the one before.
        PlayerState::Remove("stats");
        stats.CacheRequirements(formulas);
        stats.IncrementIntStat("wins", 1);
        stats.IncrementIntStat("wins", 2);
        stats.IncrementIntStat("collected_frogs", 1);
        stats.IncrementBrokenPieceStat("MATCH", "RED", 1);
        auto counted = PlayerState::GetValue("stats");
        return counted.IsNull() ? "" : gs::data::JSON::Stringify(counted);
    };
    EXPECT_EQ(count({}), "");
    EXPECT_EQ(count({"stats.global.wins >= 10"}), R"({"global":{"wins":3}})");
    EXPECT_EQ(count({"stats.global.wins>3", "(stats.Lion.wins) + 1 > 3"}),
              R"({"global":{"wins":3},"Lion":{"wins":3}})");
    EXPECT_EQ(count({"stats.global.wins > 3 && stats.Lion.collected_frogs > 1"}),
              R"({"global":{"wins":3},"Lion":{"collected_frogs":1}})");
    // One broken red piece feeds both its colour and the "any" total of its kind.
    EXPECT_EQ(count({"stats.global.brokenPieces.RED", "stats.global.brokenPieces.MATCH.any"}),
              R"({"global":{"brokenPieces":{"RED":1,"MATCH":{"any":1}}}})");
    PlayerState::SetCurrentAnimal("Zebra");
    EXPECT_EQ(count({"stats.Lion.wins"}), "");
    // LionGold counts towards the formulas for Lion.
    PlayerState::SetCurrentAnimal("LionGold");
    EXPECT_EQ(count({"stats.Lion.wins"}), R"({"Lion":{"wins":3}})");
}

TEST_F(AchievementStatsTest, PiecesThatNoFeatAsksForCostNothing) {
    AchievementStats stats;
    stats.CacheRequirements({"stats.global.wins > 3", "stats.global.madeBreakers.ROCKET"});
    auto breakPieces = [&](int pieces) {
        for (int i = 0; i < pieces; i++) stats.IncrementBrokenPieceStat("STATIONARY_COLOR_BLOCK", "PURPLE", 1);
    };
    // One piece is broken before the measurement, so that anything set up on first use stays out
    // of the comparison.
    breakPieces(1);
    auto before = allocations::Count();
    breakPieces(1'000'000);
    EXPECT_EQ(allocations::Count(), before);
    EXPECT_FALSE(PlayerState::HasValue("stats"));
}
}
