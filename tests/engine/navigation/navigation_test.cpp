/*
 * Checks the search for ways on a mesh of squares and the walkers who follow them. Most lands are
 * drawn as rows of letters; the search is tested on the mesh alone, and the walkers in a scene
 * whose frames are run by hand. A walker is placed, told to go somewhere and then moved by the
 * frames, while Navigation holds the one mesh that all of them use. On random lands the result is
 * compared with a plain count of steps from square to square.
 */
#include "engine/base/random.h"
#include "engine/navigation/walker.h"
#include "tests/engine/scene/probe.h"
#include "tests/support/allocations.h"

using namespace engine;

namespace {

// Land drawn with a letter for each square of one unit, the furthest row first. '#' is blocked. It rises to the right.
std::shared_ptr<NavigationMesh> Draw(const std::vector<std::string>& rows) {
    Rect area{0, 0, float(rows[0].size()), float(rows.size())};
    // The last row of letters lies at y 0, so the row is counted from the end. The height is a
    // tenth of x: 0.25 at x 2.5.
    return std::make_shared<NavigationMesh>(area, 1, [&](Vector2 place) {
        return NavigationMesh::Spot{place.x / 10,
                                    rows[rows.size() - 1 - std::size_t(place.y)][std::size_t(place.x)] != '#'};
    });
}

class NavigationTest : public SceneTest {
protected:
    Ref<Walker> Place(Vector3 place) {
        auto walker = Make("Walker")->Add<Walker>();
        walker->Object().SetPosition(place);
        return walker;
    }
};

}

TEST_F(NavigationTest, TheMeshKnowsItsNearestPoint) {
    EXPECT_FALSE(Navigation->Nearest({1, 0, 1}, 100)) << "there is no mesh";
    Navigation->Mesh = Draw({"...#", //
                             ".###"});
    // The height that is asked with doesn't count for the distance, or 7 would be too far for a
    // range of 0. The answer has the height of the land.
    EXPECT_EQ(Navigation->Nearest({0.5f, 7, 0.25f}, 0), Vector3(0.5f, 0.05f, 0.25f));
    // The point lies in a blocked square, and the free ground above it begins at z 1, half a unit
    // away: out of reach with 0.4, within reach with 0.6.
    EXPECT_FALSE(Navigation->Nearest({2.5f, 0, 0.5f}, 0.4f));
    auto beside = Navigation->Nearest({2.5f, 0, 0.5f}, 0.6f);
    ASSERT_TRUE(beside);
    EXPECT_NEAR(Distance(*beside, {2.5f, 0.25f, 1}), 0, 0.01f);
    EXPECT_NEAR(Navigation->Nearest({-50, 0, 0.5f}, 1000)->x, 0, 0.01f);
}

TEST_F(NavigationTest, ABridgeJoinsTwoIslands) {
    auto land = Draw({".#.", //
                      ".#."});
    std::vector<Vector2> corners;
    EXPECT_FALSE(land->FindWay({0.5f, 0.5f}, {2.5f, 0.5f}, corners));
    // The function is asked at the middle of a square. Where it gives nothing, the square stays as
    // it was, so the lower one is still blocked.
    auto joined = land->With({{1, 1, 1, 1}}, [](Vector2 place) -> std::optional<NavigationMesh::Spot> {
        if (place == Vector2(1.5f, 1.5f)) return NavigationMesh::Spot{3, true};
        return {};
    });
    EXPECT_TRUE(joined.FindWay({0.5f, 0.5f}, {2.5f, 0.5f}, corners));
    // The height is that of the new spot; the old land would have had 0.15 here.
    EXPECT_EQ(joined.Nearest({1.5f, 0, 1.5f}, 0)->y, 3);
    EXPECT_FALSE(joined.Nearest({1.5f, 0, 0.5f}, 0));
}

// On random land: a way is there exactly when one square leads to the next, it keeps to free ground, and it is no longer
// than one from square to square. So it is on land of which some places have changed.
TEST_F(NavigationTest, WaysAreShortAndKeepToTheMesh) {
    // A fixed seed gives the same lands in each run.
    engine::Random->Seed(5);
    int complete = 0, blocked = 0;
    for (int land = 0; land < 300; land++) {
        std::vector<std::string> rows(14, std::string(18, '.'));
        for (auto& row : rows)
            for (char& square : row)
                if (engine::Random->Range(0, 10) < 3) square = '#';
        // The two ends of the way are kept free: the lower left square and the upper right one.
        rows[13][0] = rows[0][17] = '.';
        auto mesh = Draw(rows);
        // Every second land is drawn with other squares in two overlapping places, which are then
        // changed to what rows says. It has to behave like a land that was drawn from rows at
        // once.
        if (land % 2) {
            auto before = rows;
            std::vector<Rect> places{{2, 3, 5, 7}, {6, 9, 9, 4}};
            for (Rect& place : places)
                for (std::size_t row = 0; row < 14; row++)
                    for (std::size_t column = 0; column < 18; column++)
                        if (place.Contains({float(column) + 0.5f, 13.5f - float(row)}))
                            before[row][column] = engine::Random->Range(0, 2) ? '.' : '#';
            mesh = std::make_shared<NavigationMesh>(Draw(before)->With(places, [&](Vector2 place) {
                return NavigationMesh::Spot{0, rows[13 - std::size_t(place.y)][std::size_t(place.x)] != '#'};
            }));
        }

        // How far each square is by steps to its neighbours, for comparison.
        std::vector<std::vector<int>> steps(14, std::vector<int>(18, -1));
        // A search in breadth from the start. -1 marks a square that isn't reached, and one that
        // has its number isn't entered again, so the first number is the smallest.
        steps[13][0] = 0;
        std::vector<std::pair<int, int>> next{{13, 0}};
        // The list grows while it is walked through, which may move its elements. It is therefore
        // read by index, without a reference that is kept.
        for (std::size_t i = 0; i < next.size(); i++)
            for (auto [down, right] : {std::pair(0, 1), {0, -1}, {1, 0}, {-1, 0}}) {
                int row = next[i].first + down, column = next[i].second + right;
                if (row < 0 || column < 0 || row > 13 || column > 17 || rows[row][column] == '#') continue;
                if (steps[row][column] >= 0) continue;
                steps[row][column] = steps[next[i].first][next[i].second] + 1;
                next.emplace_back(row, column);
            }

        // Both points lie off the middle of their squares, in row 13, column 0 and in row 0,
        // column 17.
        Vector2 from(0.3f, 0.6f), to(17.7f, 13.2f), place = from;
        std::vector<Vector2> way;
        // A way is given even if it isn't complete; it then ends at the nearest point that can be
        // reached.
        bool isComplete = mesh->FindWay(from, to, way);
        ASSERT_EQ(isComplete, steps[0][17] >= 0);
        (isComplete ? complete : blocked)++;
        float length = 0;
        for (Vector2 corner : way) {
            // Looks at 101 points on each straight piece, both ends included.
            for (int i = 0; i <= 100; i++) {
                Vector2 at = Lerp(place, corner, float(i) / 100);
                // It may touch an edge.
                bool isFree = false;
                // On an edge or a corner it is enough that one of the squares around the point is
                // free.
                for (float x : {-1e-3f, 1e-3f})
                    for (float y : {-1e-3f, 1e-3f})
                        isFree |= rows[13 - std::size_t(at.y + y)][std::size_t(at.x + x)] != '#';
                ASSERT_TRUE(isFree) << at.x << " " << at.y;
            }
            length += Distance(place, corner);
            place = corner;
        }
        if (isComplete) {
            EXPECT_EQ(place, to);
            // The steps lead from middle to middle. The ends are 0.22 and 0.36 away from theirs,
            // so the allowance of 1 covers both.
            EXPECT_LE(length, float(steps[0][17]) + 1);
            continue;
        }
        // No square that can be reached is nearer.
        for (int row = 0; row < 14; row++)
            for (int column = 0; column < 18; column++) {
                Vector2 middle(float(column) + 0.5f, 13.5f - float(row));
                if (steps[row][column] < 0) continue;
                // Here place is the last corner of the incomplete way.
                EXPECT_LE(Distance(place, to), Distance(middle, to));
            }
    }
    // Both outcomes have to come up often enough, or one half of the checks would hardly run.
    EXPECT_GT(std::min(complete, blocked), 50);
}

// A land as large as the world, with a river from side to side that only one narrow ford crosses.
TEST_F(NavigationTest, ALongSearchLooksAtFewSquaresAndFindsTheNarrowPassage) {
    Rect area{0, 0, 96, 96};
    NavigationMesh land(area, 0.25f, [](Vector2 place) {
        // Squares are a quarter of a unit wide. The middle of the first one is at x 0.125 and
        // stays free, that of the second at 0.375 is river, so the ford is a single square.
        bool isRiver = std::abs(place.y - 40) < 1 && place.x > 0.25f;
        return NavigationMesh::Spot{0, !isRiver};
    });
    Vector2 from(95, 1), to(95, 95), place = from;
    std::vector<Vector2> way;
    ASSERT_TRUE(land.FindWay(from, to, way));
    float length = 0;
    // The exchange hands out the old place and puts the corner in its stead, so the pieces of the
    // way add up.
    for (Vector2 corner : way) length += Distance(std::exchange(place, corner), corner);
    // By way of the ford it is 102.7 + 109.8 = 212.5 in straight lines, and the way may be up to 5
    // percent longer.
    EXPECT_LT(length, (Distance(from, {0, 40}) + Distance({0, 40}, to)) * 1.05f);
    // 96 / 0.25 = 384 squares on a side make the total named here.
    EXPECT_LT(NavigationMesh::Searched(), 10'000) << "of 147,456";
}

TEST_F(NavigationTest, WalkersArriveWithinTheirStoppingDistance) {
    Navigation->Mesh = Draw({"......", //
                             ".####.", //
                             "......"});
    auto walker = Place({0.5f, 0.05f, 0.5f});
    walker->TurnSpeed = 720;
    for (float stop : {0.f, 0.2f, 1.f}) {
        walker->StoppingDistance = stop;
        // There and back again, so the second walk starts where the first one stopped.
        for (Vector3 target : {Vector3(5.5f, 0, 2.5f), Vector3(0.5f, 0, 0.5f)}) {
            ASSERT_TRUE(walker->GoTo(target));
            EXPECT_TRUE(walker->WayComplete());
            // The straight line between the two targets is only 5.4 long; the way around the rock
            // is what counts.
            EXPECT_GT(walker->DistanceLeft(), 6);
            float fastest = 0, first = 0, speed = 0;
            while (walker->IsWalking()) {
                Vector3 before = walker->Object().Position();
                RunFrame(1.f / 60);
                // The way of one frame times 60 frames is the speed in a second. After the loop it
                // is that of the last frame, while first keeps that of the first frame with any
                // movement.
                speed = Distance(before, walker->Object().Position()) * 60;
                fastest = std::max(fastest, speed);
                first = first > 0 ? first : speed;
            }
            EXPECT_NEAR(fastest, walker->Speed, 0.05f);
            EXPECT_LT(std::max(first, speed), 0.5f) << "it sets out and stops softly";
            float away = Distance(walker->Object().Position(), walker->Target());
            // With a stopping distance of 0 a thousandth is still allowed.
            EXPECT_LT(away, std::max(stop, 1e-3f));
            EXPECT_EQ(walker->Velocity(), Vector3());
        }
        // It came from the right, so it looks to the left.
        EXPECT_NEAR(walker->Object().Angles().y, 270, 1);
    }
}

TEST_F(NavigationTest, WalkersGoAsNearAsTheyCan) {
    auto walker = Place({0.5f, 0, 0.5f});
    EXPECT_FALSE(walker->GoTo({1, 0, 0.5f})) << "there is no mesh";
    Navigation->Mesh = Draw({"..##.."});
    EXPECT_FALSE(walker->GoTo({12, 0, 0.5f})) << "too far from the mesh";
    // The target is on the mesh, but behind the gap from 2 to 4. The walker accepts it and takes
    // the edge at 2 as its target for now.
    ASSERT_TRUE(walker->GoTo({4.5f, 0, 0.5f}));
    EXPECT_FALSE(walker->WayComplete());
    EXPECT_NEAR(walker->Target().x, 2, 0.01f);
    // A bridge is built while it is on its way.
    RunFrames(5);
    // No new GoTo is needed: the walker still knows where it was sent, and finds the whole way
    // within a frame of the change.
    Navigation->Mesh = Draw({"......"});
    RunFrames(1);
    EXPECT_TRUE(walker->WayComplete());
    RunUntil([&] { return !walker->IsWalking(); });
    EXPECT_NEAR(walker->Object().Position().x, 4.5f, 1e-3f);
    // The ground under it is gone. It walks to the nearest point that is left.
    Navigation->Mesh = Draw({"...###"});
    ASSERT_TRUE(walker->GoTo({0.5f, 0, 0.5f}));
    RunFrames(1);
    // It stands at 4.5 on ground that is now blocked, and the mesh ends at 3. It has to walk back,
    // not jump.
    EXPECT_GT(walker->Object().Position().x, 4.4f);
    walker->Stop();
    RunFrames(1);
    EXPECT_FALSE(walker->IsWalking());
}

// Two who meet pass each other, and somebody who stands on the target stops nobody.
TEST_F(NavigationTest, WalkersPassEachOther) {
    Navigation->Mesh = Draw({std::string(12, '.'), std::string(12, '.'), std::string(12, '.')});
    // The first two come towards each other on one line, and the third stands exactly on the
    // target of the first.
    auto right = Place({0.5f, 0, 1.5f}), left = Place({11.5f, 0, 1.5f}), still = Place({10, 0, 1.5f});
    ASSERT_TRUE(right->GoTo({10, 0, 1.5f}));
    ASSERT_TRUE(left->GoTo({0.5f, 0, 1.5f}));
    float nearest = 100;
    for (int frame = 0; frame < 400; frame++) {
        RunFrame(1.f / 60);
        nearest = std::min(nearest, Distance(right->Object().Position(), left->Object().Position()));
    }
    // The smallest distance over all 400 frames, so they passed beside each other and not through
    // each other.
    EXPECT_GT(nearest, 0.7f);
    EXPECT_FALSE(right->IsWalking() || left->IsWalking());
    // The one who stands isn't pushed aside either.
    EXPECT_EQ(still->Object().Position(), Vector3(10, 0, 1.5f));
}

// Where the way turns around a rock, there is no other place to go.
TEST_F(NavigationTest, NobodyWhoStandsAtACornerHoldsAWalker) {
    Navigation->Mesh = Draw({"......", //
                             "...##.", //
                             "......"});
    auto walker = Place({0.5f, 0, 2.5f}), still = Place({2.5f, 0, 0.5f});
    // The way bends at the corner 3 1 of the rock. These places are all close to it, the second
    // and third on the lines that meet there.
    for (Vector3 place : {Vector3(2.5f, 0, 0.5f), Vector3(2.5f, 0, 1), Vector3(3, 0, 0.5f), Vector3(2.2f, 0, 0.9f)}) {
        still->Object().SetPosition(place);
        // Back to the start, since the walk before has ended at the target.
        walker->Object().SetPosition({0.5f, 0, 2.5f});
        ASSERT_TRUE(walker->GoTo({5.5f, 0, 0.5f}));
        RunSeconds(4);
        EXPECT_FALSE(walker->IsWalking()) << "past " << place.x << ", " << place.z;
        // If the expectation failed, the next round still begins with a walker at rest.
        walker->Stop();
    }
}

TEST_F(NavigationTest, FiftyWalkersAllocateNothing) {
    Navigation->Mesh = Draw(std::vector<std::string>(60, std::string(60, '.')));
    std::vector<Ref<Walker>> walkers;
    for (int i = 0; i < 50; i++) {
        walkers.push_back(Place({float(i) + 3, 0, 3}));
        // The starts run from left to right and the targets from right to left, so the ways cross
        // in the middle.
        ASSERT_TRUE(walkers.back()->GoTo({56 - float(i), 0, 55}));
    }
    // What is allocated in the first second, while they set out, isn't counted.
    RunFrames(60);
    auto before = allocations::Count();
    RunFrames(300);
    EXPECT_EQ(allocations::Count(), before);
    // Had they arrived early, the frames that were counted would prove nothing.
    for (auto& walker : walkers) EXPECT_TRUE(walker->IsWalking());
}
