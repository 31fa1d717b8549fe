/*
 * Checks the numeric helpers of the engine: rotations, poses, rounding, noise, curves and splines.
 * Rotations are judged by where they take the three axes, and points by their distance from the
 * expected one, so small rounding errors pass. Much of it is about inputs on which the plain
 * formulas fail, such as zero lengths, opposite directions, right angles, NaN and huge numbers.
 */
#include "engine/base/curve.h"
#include "engine/base/math.h"
#include "engine/geometry/spline.h"
#include <limits>

using namespace engine;

namespace {
void ExpectNear(Vector3 a, Vector3 b, float tolerance, const char* what = "") {
    EXPECT_LE(Distance(a, b), tolerance) << what << ": " << a.x << " " << a.y << " " << a.z << " for " << b.x << " "
                                         << b.y << " " << b.z;
}
// Compares what the turns do to the three axes and not their components, since q and -q are the
// same rotation. Three axes are needed because a single one stays put under turns about itself.
void ExpectSameTurn(Quaternion a, Quaternion b, const char* what) {
    for (Vector3 v : {Vector3(1, 0, 0), Vector3(0, 1, 0), Vector3(0, 0, 1)}) ExpectNear(a * v, b * v, 2e-6f, what);
}
const Vector3 Right(1, 0, 0), Up(0, 1, 0), Forward(0, 0, 1);
}

TEST(Math, TurnsAsTheGameSeesIt) {
    ExpectNear(FromAngles({0, 0, 90}) * Right, Up, 1e-6f, "about z: counter-clockwise on screen");
    ExpectNear(FromAngles({0, 90, 0}) * Forward, Right, 1e-6f, "about y: to the right");
    ExpectNear(FromAngles({90, 0, 0}) * Forward, -Up, 1e-6f, "about x: down");
    // The rightmost factor acts first, so this product turns by 30 about z, then 10 about x, then
    // 20 about y.
    ExpectSameTurn(FromAngles({10, 20, 30}), AngleAxis(20, Up) * AngleAxis(10, Right) * AngleAxis(30, Forward),
                   "z first, then x, then y");
}

TEST(Math, AnglesSurviveTheRoundTrip) {
    for (int x = -90; x <= 90; x += 15)
        for (int y = 0; y < 360; y += 45)
            for (int z = 0; z < 360; z += 45) {
                Quaternion turn = FromAngles({float(x), float(y), float(z)});
                Vector3 angles = ToAngles(turn);
                // Angles come back in the range from 0 up to but not including 360.
                for (float angle : {angles.x, angles.y, angles.z}) EXPECT_TRUE(angle >= 0 && angle < 360) << angle;
                ExpectSameTurn(FromAngles(angles), turn, "angles");
                // At 90 degrees up or down, y and z turn about the same axis, so many pairs of
                // them mean one rotation and only the rotation can be compared. Elsewhere the
                // angles themselves return, with a negative x brought into range: -15 comes back
                // as 345.
                if (std::abs(x) < 90)
                    ExpectNear(angles, {float(x < 0 ? x + 360 : x), float(y), float(z)}, 1e-4f, "the same angles");
            }
    // Here two of the axes nearly fall together.
    for (float x : {89.9f, 89.99f, 89.999f, 90.f, 270.01f}) {
        // 270.01 is -89.99, so the approach to the lower right angle is covered as well.
        Quaternion turn = FromAngles({x, 70, 20});
        ExpectSameTurn(FromAngles(ToAngles(turn)), turn, "near a right angle");
    }
    EXPECT_EQ(ToAngles({0, 0, 0, 0}), Vector3());
}

TEST(Math, NeverYieldsNaNForZeroes) {
    Quaternion none{0, 0, 0, 0};
    EXPECT_EQ(Normalized(Vector3()), Vector3());
    EXPECT_EQ(Normalized(Vector2()), Vector2());
    // The square of 3e-30 is too small for a float and that of 3e30 too large, so a length taken
    // from plain squares would be zero or infinite here. The sides 3 and 4 give a length of 5,
    // hence 0.6 and 0.8.
    ExpectNear(Normalized(Vector3(0, 3e-30f, 4e-30f)), {0, 0.6f, 0.8f}, 1e-6f, "tiny");
    ExpectNear(Normalized(Vector3(0, 3e30f, 4e30f)), {0, 0.6f, 0.8f}, 1e-6f, "huge");
    // A quaternion of all zeroes counts as no turn, wherever it is used below.
    EXPECT_EQ(none * Right, Right);
    EXPECT_EQ(none * none, Quaternion());
    EXPECT_EQ(none * FromAngles({0, 0, 90}), FromAngles({0, 0, 90}));
    EXPECT_EQ(Inverse(none) * Right, Right);
    ExpectSameTurn(Slerp(none, FromAngles({0, 0, 90}), 1), FromAngles({0, 0, 90}), "from none");
    EXPECT_EQ(AngleAxis(90, {}), Quaternion());
    EXPECT_EQ(LookRotation({}), Quaternion());
    EXPECT_EQ(FromTo({}, Up), Quaternion());

    // The scale of zero flattens y, so the point becomes (1*2+1, 5*0+2, 1*1+3) = (3, 2, 4). Such a
    // matrix has no inverse, and the default matrix is returned in its place.
    Matrix4 flat = Matrix4::Pose({1, 2, 3}, none, {2, 0, 1});
    EXPECT_EQ(flat.Point({1, 5, 1}), Vector3(3, 2, 4));
    EXPECT_EQ(Inverse(flat), Matrix4());
}

TEST(Math, LooksAndTurnsFromOneDirectionToAnother) {
    for (Vector3 to : {Right, -Right, Up, -Up, Forward, -Forward, Vector3(1, 2, 3)}) {
        Vector3 unit = Normalized(to);
        Quaternion look = LookRotation(to);
        ExpectNear(look * Forward, unit, 1e-6f, "looks there");
        // Looking straight up or down leaves the head level, with a y of 0, so the tolerance is
        // needed.
        EXPECT_GE((look * Up).y, -1e-6f) << "with its head up";
        // Starting from -unit asks for half a turn, where the two directions alone don't determine
        // an axis.
        for (Vector3 from : {Forward, -unit}) ExpectNear(FromTo(from, to) * from, unit, 2e-6f, "turned there");
    }
    ExpectNear(LookRotation(Forward, Right) * Up, Right, 1e-6f, "the given up");
}

TEST(Math, InterpolatesRotationsTheShorterWay) {
    Quaternion from = AngleAxis(350, Up), to = AngleAxis(10, Up);
    // From 350 to 10 the shorter way is 20 degrees through 0, so a quarter of it ends at 355. At
    // 1.5 it goes on past the end: 350 + 30 is 20.
    ExpectSameTurn(Slerp(from, to, 0.25f), AngleAxis(355, Up), "a quarter");
    ExpectSameTurn(Slerp(from, to, 1.5f), AngleAxis(20, Up), "beyond the end");
    // The usual formula divides by the sine of the angle between the two, which is zero here.
    ExpectSameTurn(Slerp(from, from, 0.5f), from, "equal ones");
    EXPECT_FLOAT_EQ(DeltaAngle(350, 10), 20);
    EXPECT_FLOAT_EQ(DeltaAngle(10, 350), -20);
    // Half a turn is as long either way and is given as +180. 900 is two whole turns and a half,
    // so it gives the same.
    EXPECT_FLOAT_EQ(DeltaAngle(0, 180), 180);
    EXPECT_FLOAT_EQ(DeltaAngle(0, 900), 180);
}

TEST(Math, PosesCombineAndInvert) {
    Matrix4 outer = Matrix4::Pose({1, 2, 3}, FromAngles({0, 0, 90}), {2, 2, 2}),
            inner = Matrix4::Pose({1, 0, 0}, {}, {1, 3, 1});
    ExpectNear((outer * inner).Point({0, 1, 0}), outer.Point({1, 3, 0}), 1e-5f, "inner first");
    // (1, 0, 0) is scaled to (2, 0, 0), turned to (0, 2, 0), then moved by (1, 2, 3) to (1, 4, 3).
    ExpectNear(outer.Point(Right), {1, 4, 3}, 1e-5f, "scaled, turned, moved");
    ExpectNear(Inverse(outer).Point(outer.Point({5, 6, 7})), {5, 6, 7}, 1e-4f, "and back");
}

TEST(Math, RoundsByName) {
    // The halves tell the four apart: 2.5 goes to the even 2 and 3.5 to the even 4. Numbers too
    // large for an int stop at INT_MAX, and NaN gives 0.
    struct {
        double number;
        int even, zero, up, down;
    } const cases[] = {{2.5, 2, 2, 3, 2},
                       {3.5, 4, 3, 4, 3},
                       {-2.5, -2, -2, -2, -3},
                       {1e30, INT_MAX, INT_MAX, INT_MAX, INT_MAX},
                       {NAN, 0, 0, 0, 0}};
    for (auto& c : cases) {
        EXPECT_EQ(RoundToEven(c.number), c.even) << c.number;
        EXPECT_EQ(RoundToZero(c.number), c.zero) << c.number;
        EXPECT_EQ(RoundUp(c.number), c.up) << c.number;
        EXPECT_EQ(RoundDown(c.number), c.down) << c.number;
    }
}

TEST(Noise, IsSmoothAndFillsItsRange) {
    float least = 1, most = 0, steepest = 0;
    for (float x = -50; x < 50; x += 0.05f)
        for (float y : {-3.3f, 0.5f, 70000.25f}) {
            float value = Noise(x, y);
            ASSERT_TRUE(value >= 0 && value <= 1);
            least = std::min(least, value);
            most = std::max(most, value);
            // The limit of 0.005 for a step of 0.001 allows a slope of less than 5, so a jump
            // along x would show if a sample met it.
            steepest = std::max(steepest, std::abs(Noise(x + 0.001f, y) - value));
        }
    EXPECT_LT(least, 0.25f);
    EXPECT_GT(most, 0.75f);
    EXPECT_LT(steepest, 0.005f);
    EXPECT_EQ(Noise(NAN, 1), 0.5f);
    // Comparing a value with itself fails if it is NaN, which is the point of this line.
    EXPECT_EQ(Noise(std::numeric_limits<float>::max(), 1), Noise(std::numeric_limits<float>::max(), 1));
}

TEST(Curve, GoesThroughItsKeysAndOnAsAuthored) {
    EXPECT_EQ(Curve().At(3), 0);
    EXPECT_EQ(Curve({{2, 5}}).At(9), 5);
    EXPECT_FLOAT_EQ(Curve::Line(1, 10, 3, 20).At(1.5f), 12.5f);
    // Keys given without tangents are flat at both ends: 3t² - 2t³ at 0.25 is 0.1875 - 0.03125 =
    // 0.15625.
    EXPECT_FLOAT_EQ(Curve({{0, 0}, {1, 1}}).At(0.25f), 0.15625f);

    Curve curve = Curve::Line(1, 0, 3, 2);
    // The keys are now (1, 0), (3, 2) and a last one at 3, which gets the value 7 below.
    curve.Keys.insert(curve.Keys.begin() + 1, {3, 2, 1, 1});
    // Two keys at one time make a jump.
    curve.Keys.back().value = 7;
    const struct {
        CurveEnd end;
        float before, atEnd, after;
    } cases[] = {{CurveEnd::Hold, 0, 7, 7}, {CurveEnd::Repeat, 1.5f, 7, 0.5f}, {CurveEnd::PingPong, 0.5f, 7, 1.5f}};
    for (auto& c : cases) {
        // The curve spans times 1 to 3. Repeat reads 0.5 as 2.5 and 3.5 as 1.5; PingPong mirrors
        // them to 1.5 and 2.5. Time 3 itself belongs to the last key in all three modes and isn't
        // wrapped to the start.
        curve.Before = curve.After = c.end;
        EXPECT_FLOAT_EQ(curve.At(0.5f), c.before) << NameOf(c.end);
        EXPECT_FLOAT_EQ(curve.At(3), c.atEnd) << NameOf(c.end);
        EXPECT_FLOAT_EQ(curve.At(3.5f), c.after) << NameOf(c.end);
        EXPECT_FALSE(std::isnan(curve.At(1e30f)));
    }
    float endless = std::numeric_limits<float>::infinity();
    // An infinite tangent holds the earlier value until the next key is reached.
    EXPECT_EQ(Curve({{0, 1, 0, endless}, {1, 2, endless, 0}}).At(0.9f), 1) << "a step";
}

TEST(Spline, PassesItsPoints) {
    Spline line{{{0, 0}, {1, 2}, {4, 0}, {5, 5}}};
    for (int i = 0; i < 4; i++) ExpectNear(line.At(float(i) / 3), line.Points[std::size_t(i)], 1e-5f, "open");
    line.Closed = true;
    // Closing adds a fourth stretch from the last point to the first, so the points lie at
    // quarters and not at thirds, and 1 leads back to point 0.
    for (int i = 0; i <= 4; i++) ExpectNear(line.At(float(i) / 4), line.Points[std::size_t(i % 4)], 1e-5f, "closed");
    Spline straight{{{0, 0}, {2, 0}}};
    ExpectNear(straight.At(0.25f), {0.5f, 0}, 1e-6f, "straight");
    EXPECT_EQ(Spline().At(0.5f), Vector3());
    EXPECT_EQ(Spline{{Right}}.At(2), Right);
}
