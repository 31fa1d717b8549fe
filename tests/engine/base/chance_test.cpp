/*
 * Checks random draws and easing curves. A RandomSource takes its draws from a seed, a saved state
 * or a script of fixed values, which lets a test know or repeat them. The eases are checked twice,
 * by rules for the whole enum and by known points of single curves.
 */
#include "engine/base/curve.h"
#include "engine/base/random.h"
#include <gtest/gtest.h>
#include <map>

using namespace engine;

namespace {

TEST(Chance, DrawsReachBothEndsAndNothingBeyond) {
    RandomSource source;
    source.Seed(1);
    std::map<int, int> drawn;
    // The upper end is left out, so -1, 0 and 1 share 30000 draws, about 10000 each. The seed is
    // fixed, so the counts don't change from run to run.
    for (int i = 0; i < 30000; i++) drawn[source.Range(-1, 2)]++;
    EXPECT_EQ(drawn.size(), 3u);
    for (auto& [number, times] : drawn) EXPECT_NEAR(times, 10000, 500) << number;
    EXPECT_EQ(source.Range(5, 5), 5);
    EXPECT_EQ(source.Range(5, 1), 5);

    // Each draw below takes the next value, so their order must match the script. 1 gives the
    // upper end, which is 0.7 for floats but 2147483646 for whole numbers, where the end itself is
    // left out.
    source.Script({0, 1, 0, 1, 0, 1, 2});
    EXPECT_EQ(source.Range(-2147483647 - 1, 2147483647), -2147483647 - 1);
    EXPECT_EQ(source.Range(-2147483647 - 1, 2147483647), 2147483646);
    EXPECT_EQ(source.Range(0.1f, 0.7f), 0.1f);
    EXPECT_EQ(source.Range(0.1f, 0.7f), 0.7f);
    EXPECT_EQ(source.Share(), 0);
    EXPECT_EQ(source.Share(), 1);
    EXPECT_EQ(source.Range(0, 3), 2);
}

TEST(Chance, ASeedDecidesAllDrawsAfterIt) {
    RandomSource a, b;
    a.Seed(42);
    a.Share();
    b.Script({0.5f});
    b.Share();
    b.Seed(42);
    b.Share();
    for (int i = 0; i < 10; i++) EXPECT_EQ(a.Range(0, 1000000), b.Range(0, 1000000));
    b.Seed(43);
    EXPECT_NE(a.Bits(), b.Bits());
}

TEST(Eases, BeginAtTheStartAndSettleWhereTheyPromise) {
    int count = EnumCount(NamesOf(Ease()));
    for (int i = 0; i < count; i++) {
        Ease ease = Ease(EnumAt(NamesOf(Ease()), i));
        SCOPED_TRACE(NameOf(ease));
        bool returns = ease == Ease::Punch || ease == Ease::Shake;
        EXPECT_EQ(Apply(ease, 0), 0);
        EXPECT_EQ(Apply(ease, 1), returns ? 0 : 1);
        EXPECT_NEAR(Apply(ease, 0.0001f), 0, 0.02f);
        // The end comes without a jump.
        EXPECT_NEAR(Apply(ease, 0.9999f), returns ? 0 : 1, 0.02f);
        // InCirc comes close to the limit at its end: 1 - sqrt(1 - 0.999 * 0.999) is about 0.955,
        // which leaves a leap of 0.045 to 1.
        for (float t = 0; t < 1; t += 0.001f) EXPECT_NEAR(Apply(ease, t + 0.001f), Apply(ease, t), 0.05f) << t;
    }
}

TEST(Chance, GoesOnFromWhereALogSays) {
    RandomSource first, second;
    first.Bits();
    // The state must be taken before the draw that the second source has to repeat.
    std::string state = first.State();
    std::uint64_t next = first.Bits();
    for (auto text : {std::string("12"), std::string(64, '0'), std::string(64, 'x'), state + "0"})
        EXPECT_FALSE(second.SetState(text)) << text;
    ASSERT_TRUE(second.SetState(state));
    EXPECT_EQ(second.Bits(), next);
}

TEST(Eases, HaveTheirShapes) {
    struct Case {
        Ease ease;
        float t, value;
    };
    // OutBounce first touches 1 at 4/11. InBounce mirrors it, so at 9/11 it is 1 minus OutBounce
    // at 2/11, or 1 - 0.25 = 0.75.
    for (auto [ease, t, value] : {Case{Ease::InQuad, 0.5f, 0.25f},
                                  {Ease::OutQuad, 0.5f, 0.75f},
                                  {Ease::InOutQuad, 0.25f, 0.125f},
                                  {Ease::InQuint, 0.5f, 0.03125f},
                                  {Ease::OutSine, 1.f / 3, 0.5f},
                                  {Ease::InExpo, 0.9f, 0.5f},
                                  {Ease::InCirc, 0.6f, 0.2f},
                                  {Ease::InOutCirc, 0.8f, 0.958f},
                                  {Ease::OutBack, 0.58f, 1.1f},
                                  {Ease::InOutBack, 0.24f, -0.1f},
                                  {Ease::OutElastic, 0.15f, 1.35f},
                                  {Ease::OutBounce, 4 / 11.f, 1},
                                  {Ease::InBounce, 9 / 11.f, 0.75f},
                                  {Ease::Shake, 0.25f, 1},
                                  {Ease::Shake, 0.75f, -1},
                                  {Ease::Punch, 0.09f, 1}})
        EXPECT_NEAR(Apply(ease, t), value, 0.01f) << NameOf(ease);
}
}
