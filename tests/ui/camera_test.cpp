/*
 * Runs the game and checks its world camera: how bounds stop a way that leads outside, how drags,
 * throws, the wheel and tilts move the view, and how scripted moves call back. CameraTest::Begin
 * launches the game and builds a world with heights, tilt and speeds of its own, since the
 * expected numbers hold just for those. A test then plays input as text, runs frames, and reads
 * the place of the camera object. CameraManager is shared, so some tests call Shutdown and Init to
 * have the camera built anew.
 */
#include "app/config/config_sections.h"
#include "app/config/game_config.h"
#include "app/config/world/world_config.h"
#include "app/config/world/world_data.h"
#include "app/player/player_settings.h"
#include "effects/effect_controller.h"
#include "engine/input/input.h"
#include "engine/render/screen.h"
#include "services/input_controller.h"
#include "tests/engine/scene/probe.h"
#include "tests/support/allocations.h"
#include "tests/support/game_test.h"
#include "ui/camera/tilt_camera.h"
#include "ui/camera/world_camera_bounds.h"
#include "ui/camera_manager.h"
#include "world/touch/touch_node.h"
#include "world/touch/world_screen_tap.h"
#include "world/world_manager.h"

using engine::Vector2, engine::Vector3;

namespace {

// Clockwise as seen from above: a square of 40 units.
const std::vector<Vector2> square{{-20, -20}, {-20, 20}, {20, 20}, {20, -20}};

// Each corner becomes a child on the ground, with the second coordinate of the Vector2 as z. The
// children exist before the component is added, so it finds them whenever it reads them.
engine::Ref<WorldCameraBounds> BoundsAround(const std::vector<Vector2>& corners) {
    auto object = engine::SceneObject::Make("Bounds");
    for (auto corner : corners) object->AddChild("Corner")->SetPosition({corner.x, 0, corner.y});
    return object->Add<WorldCameraBounds>();
}

class CameraBoundsTest : public SceneTest {};

// A way that ends inside gives no stop, even if it begins outside, as from x = 30 to 15. Over one
// edge, only the coordinate that left is pulled back: (25, 5) becomes (19.9, 5). Into the corner,
// the way meets x = 20 at y = 18.7, and going on toward y = 26 would pass y = 20 as well, hence
// two hits.
TEST_F(CameraBoundsTest, WhoLeavesSlidesAlongTheEdgeAndStopsInTheCorner) {
    auto bounds = BoundsAround(square);
    EXPECT_EQ(bounds->GetWidth(), 40);
    EXPECT_EQ(bounds->GetCenter(), Vector2(0, 0));
    struct {
        const char* what;
        Vector2 begin, end;
        std::optional<Vector2> stop;
        int hits;
    } cases[] = {
        {"inside", {0, 0}, {19, 19}, {}, 0},
        {"over an edge", {18, 0}, {25, 5}, Vector2(19.9f, 5), 1},
        {"from the edge itself", {20, 5}, {24, 6}, Vector2(19.9f, 6), 1},
        {"through the middle of the world", {0, -18}, {0, -25}, Vector2(0, -19.9f), 1},
        {"into a corner", {18, 15}, {24, 26}, Vector2(18.7f, 20), 2},
        {"back from outside", {30, 0}, {15, 0}, {}, 0},
    };
    for (auto& [what, begin, end, stop, expected] : cases) {
        int hits = 0;
        // The end comes first and the begin second; swapped, the rows would test the way back.
        auto found = bounds->BoundaryTest(end, begin, hits);
        EXPECT_EQ(hits, expected) << what;
        ASSERT_EQ(found.has_value(), stop.has_value()) << what;
        Vector2 place = found.value_or(Vector2()), wanted = stop.value_or(Vector2());
        EXPECT_LT(Distance(place, wanted), 0.15f) << what << ": " << place.x << " " << place.y;
    }
    int hits = 0;
    EXPECT_FALSE(BoundsAround({})->BoundaryTest({9, 9}, {0, 0}, hits));
}

// What the state of the world does in each frame.
class Mover : public engine::Component {
public:
    void OnUpdate() override { CameraManager->UpdateMovement(); }
};
const engine::Register<Mover> mover("Mover", -10);

// A camera over bare land, without a story that moves it.
class CameraTest : public GameTest {
protected:
    // The order matters: the main menu must be open before it can be popped, and the world entry
    // needs its data before Init sets up the camera. Equal heights give a world that cannot zoom.
    void Begin(float lowest = 10.4f, float highest = 80) {
        Launch();
        ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_MainMenu); }));
        // Ways and times count on these speeds, however the game is tuned.
        GameConfig::instance().Cam->ScrollSpeed = 7.5f;
        GameConfig::instance().Cam->ZoomSpeed = 4.5f;
        MenuManager->PopMenu(GameConst::Menu_MainMenu);
        GameManager->SetState(GameState::WORLD);
        MenuManager->PushMenu(GameConst::Menu_StatusBanner);
        engine::SceneObject::Make("Mover")->Add<Mover>();
        GameManager->CurrentWorld = engine::SceneObject::Make("World")->Add<WorldManager>();
        // This is a value of its own, so the new data count only once SetWorldEntry has put it
        // back.
        auto entry = GameManager->WorldEntry();
        auto data = std::make_shared<WorldData>();
        data->CameraStartPosition = {0, 80, 67};
        data->CameraStartRotation = {50, 180, 0};
        data->ZoomTiltAmount = 20;
        data->MinHeight = lowest;
        data->MaxHeight = highest;
        entry.DataRef = data;
        GameManager->SetWorldEntry(entry);
        CameraManager->Init();
        engine::RunFrames(1);
        ASSERT_TRUE(ServiceManager::WorldTouch().IsInteractive());
    }
    static Vector3 Place() { return CameraManager->GetCameraObject()->Position(); }
    // Roughly where the middle of the view meets the land. The camera looks toward smaller z, and
    // at 50 degrees that point lies about 0.84 of the height ahead. The start position {0, 80, 67}
    // gives z = 67 - 66.64 = 0.36.
    static Vector2 Focus() { return {Place().x, Place().z - 0.833f * Place().y}; }

    // Until the camera rests.
    static int FramesToRest() {
        // The count includes the last frame, in which the camera moved by no more than 0.0001.
        int frames = 0;
        for (Vector3 last; Distance(last, Place()) > 1e-4f; frames++) {
            last = Place();
            engine::RunFrames(1);
        }
        return frames;
    }
};

// The two angles belong together: at 16 to 9, half of 37.5 degrees has the tangent 0.339, and 9/16
// of that is 0.191, the tangent of half of 21.62.
TEST_F(CameraTest, TheWorldBeginsHalfwayUpAndTheViewRisesWithTheHeight) {
    Begin();
    EXPECT_NEAR(CameraManager->GetFOV(), 21.62f, 0.01f);
    EXPECT_NEAR(CameraManager->GetHorizontalFOV(), 37.5f, 0.01f);
    EXPECT_EQ(CameraManager->MayaToKivoFOV(1, 37.5f), 37.5f);
    // A longer phone shows as much above and below.
    int width = engine::Screen->Width(), height = engine::Screen->Height();
    engine::Screen->SetSize(height * 13 / 6, height);
    engine::RunFrames(1);
    EXPECT_NEAR(CameraManager->GetFOV(), 21.62f, 0.01f);
    engine::Screen->SetSize(width, height);
    engine::RunFrames(1);
    EXPECT_NEAR(CameraManager->GetCurrentZoomLevel(), 0.5f, 1e-4f);
    // 10.4 + 0.5 * (80 - 10.4) = 45.2, although the start position names a height of 80.
    EXPECT_NEAR(Place().y, 45.2f, 0.01f);
    // It looks down by 50 degrees in the upper third, and by 30 close to the land.
    auto down = [](float height) { return (CameraManager->GetCameraRotation(height) * Vector3(0, 0, 1)).y; };
    EXPECT_NEAR(down(80), -0.766f, 1e-3f);
    EXPECT_NEAR(down(56.8f), -0.766f, 1e-3f);
    EXPECT_NEAR(down(10.4f), -0.5f, 1e-3f);

    // Levels are clamped to the range from 0 to 1, so -1 gives the lowest height and 2 the
    // highest.
    for (auto [asked, height] : {std::pair(-1.f, 10.4f), {0.f, 10.4f}, {1.f, 80.f}, {2.f, 80.f}})
        EXPECT_NEAR(CameraManager->GetZoomPosition(asked).y, height, 0.01f);
    Vector3 aim(3, 0, -4), above = CameraManager->GetAimedCameraPosition(aim, 30);
    EXPECT_LT(Distance(above + CameraManager->GetCameraRotation(30) * Vector3(0, 0, 1) * Distance(above, aim), aim),
              0.01f);

    CameraManager->SetZoomLevel(1);
    FramesToRest();
    EXPECT_NEAR(Place().y, 80, 0.01f);
    CameraManager->ToggleZoomLevel();
    FramesToRest();
    EXPECT_NEAR(Place().y, 10.4f, 0.01f);
    // The wheel leads no deeper, and out again.
    engine::Input->Play("move 300 500\nwheel 2");
    engine::RunSeconds(0.5f);
    EXPECT_NEAR(Place().y, 10.4f, 0.01f);
    engine::Input->Play("wheel -1\nwheel -1");
    engine::RunSeconds(0.5f);
    EXPECT_GT(Place().y, 14);
}

TEST_F(CameraTest, TheLandFollowsTheFingerAndGlidesOn) {
    Begin();
    // To the right end of the land, so that there is room for a throw.
    engine::Input->Play("drag 1000 360 100 360 0.4");
    engine::RunSeconds(2);
    Vector3 before = Place();
    // What lies left of the middle: there x is larger.
    engine::Input->Play("drag 500 360 600 360 0.07");
    while (engine::Input->Playing()) engine::RunFrames(1);
    // Taken once the played input is over, so the rest is the glide alone: it must last 36 to 60
    // frames and carry the camera more than a unit further.
    Vector3 released = Place();
    EXPECT_GT(released.x, before.x + 1) << "the camera goes to the left, the land to the right";
    EXPECT_NEAR(released.z, before.z, 0.01f);
    int frames = FramesToRest();
    EXPECT_NEAR(frames, 48, 12);
    EXPECT_GT(Place().x, released.x + 1);

    // A lock, a menu's move and a flow hold it.
    CameraManager->Lock(true);
    // The drag is over long before the lock is lifted. It must move nothing meanwhile, and must
    // not be made up for afterwards.
    before = Place();
    engine::Input->Play("drag 400 360 700 360 0.15");
    engine::RunSeconds(1);
    EXPECT_EQ(Place(), before);
    CameraManager->Lock(false);
    engine::RunSeconds(1);
    EXPECT_LT(Distance(Place(), before), 0.01f) << "the drag is forgotten";
}

TEST_F(CameraTest, NoThrowLeadsOffTheLand) {
    Begin();
    auto bounds = CameraManager->GetBounds(1);
    Vector2 half = Vector2(bounds->GetWidth(), bounds->GetHeight()) * 0.5f;
    Vector2 low = bounds->GetCenter() - half, high = bounds->GetCenter() + half;
    float farthest = 0;
    // A fixed seed plays the same drags and wheel turns in each run, so a failure can be repeated.
    engine::Chance->Seed(5);
    for (int i = 0; i < 60; i++) {
        auto place = [&] {
            return std::to_string(engine::Chance->Range(100, 1180)) + " " +
                   std::to_string(engine::Chance->Range(100, 620)) + " ";
        };
        engine::Input->Play("drag " + place() + place() + "0.1\nwheel " + std::to_string(engine::Chance->Range(-9, 9)));
        for (int frame = 0; frame < 40; frame++) {
            engine::RunFrames(1);
            Vector2 focus = Focus();
            // Each of the four values is negative inside the bounds and positive outside: a focus
            // 0.6 past high.x gives 0.6. Starting at 0, farthest keeps the worst of all frames.
            farthest = std::max({farthest, low.x - focus.x, focus.x - high.x, low.y - focus.y, focus.y - high.y});
            ASSERT_TRUE(Place().y > 10.3f && Place().y < 80.1f);
        }
    }
    EXPECT_LT(farthest, 1) << "units beyond the bounds";
    // Into a corner, where it stops.
    for (int i = 0; i < 12; i++) {
        engine::Input->Play("drag 300 150 900 600 0.1");
        engine::RunSeconds(1);
    }
    float nearest = 100;
    for (auto corner : bounds->GetPolygon()) nearest = std::min(nearest, Distance(Focus(), corner));
    EXPECT_LT(nearest, 1);
}

// With equal heights the range for zooming is 0, and a level taken as a share of it would be 0 /
// 0. So the rotation must stay a finite number, while a drag still moves the camera sideways.
TEST_F(CameraTest, AWorldWithoutRoomToZoomStaysInSight) {
    Begin(30, 30);
    engine::Input->Play("drag 400 360 700 360 0.15\nwheel 3\nwait 0.1\nwheel -2");
    engine::RunSeconds(1);
    EXPECT_GT(Place().x, 1);
    EXPECT_NEAR(Place().y, 30, 0.01f);
    EXPECT_TRUE(std::isfinite(CameraManager->GetCameraObject()->Rotation().x));
}

TEST_F(CameraTest, EachMoveCallsBackOnce) {
    Begin();
    std::string heard;
    // Makes a callback that appends its letter, so the string shows which moves have ended, in
    // what order, and that none was heard twice.
    auto tell = [&](const char* what) { return [&heard, what] { heard += what; }; };
    engine::Quaternion ahead = engine::FromAngles({40, 180, 0});
    Vector3 start = Place(), near(4, 12, 20), far(-9, 60, 40);

    // The callback of the first begins a move of its own, which ends as well before the new one begins.
    CameraManager->MoveTo(near, ahead, 1, engine::Nobody, [&] {
        heard += "a";
        CameraManager->MoveTo(far, ahead, 1, engine::Nobody, tell("b"));
    });
    engine::RunSeconds(0.3f);
    EXPECT_FALSE(ServiceManager::WorldTouch().IsInteractive());
    // Starting a move first ends the running one. That one calls back with a and begins the move
    // for b, which is ended in turn before the new move begins. So ab is heard before another
    // frame has run, and c comes after its own 0.5 seconds.
    CameraManager->MoveTo(far, ahead, 0.5f, engine::Nobody, tell("c"));
    EXPECT_EQ(heard, "ab");
    EXPECT_EQ(CameraManager->GetFixedPosition(), far);
    engine::RunSeconds(0.6f);
    EXPECT_EQ(heard, "abc");
    EXPECT_FALSE(CameraManager->IsTweening());

    // Two moves in, one out.
    CameraManager->TeleportTo(start, ahead);
    CameraManager->MoveIn(near, ahead, 0.2f);
    engine::RunSeconds(0.1f);
    // This comes halfway through the first move. The place to return to must stay the one from
    // before both, or MoveOut would end somewhere on the way to near.
    CameraManager->MoveIn(far, ahead, 0.2f);
    EXPECT_FALSE(CameraManager->OnTrack());
    CameraManager->MoveOut(0.2f, engine::Nobody, tell("d"));
    engine::RunSeconds(0.3f);
    EXPECT_LT(Distance(Place(), start), 0.01f);
    EXPECT_EQ(heard, "abcd");
    CameraManager->MoveOut(0.2f, engine::Nobody, tell("e"));
    EXPECT_EQ(heard, "abcde") << "there is nothing to return from";
    EXPECT_NEAR(Place().y, 80, 0.01f);

    // Up from a close view, above what it shows.
    CameraManager->TeleportTo(start, ahead);
    CameraManager->MoveIn(near, engine::FromAngles({30, 160, 0}), 0);
    engine::RunFrames(2);
    Vector3 shown = CameraManager->ScreenToGround({float(engine::Screen->Width()) / 2, float(engine::Screen->Height()) / 2});
    // Rises to the height of the start and keeps the point that the close view showed in its
    // middle at 0.5, 0.5 of the viewport, although that view was turned to 160 degrees.
    CameraManager->MoveUp(0.2f);
    engine::RunSeconds(0.3f);
    EXPECT_TRUE(CameraManager->OnTrack());
    EXPECT_NEAR(Place().y, start.y, 0.01f);
    EXPECT_NEAR(CameraManager->GetCamera()->WorldToViewport(shown).y, 0.5f, 0.01f);
    EXPECT_NEAR(CameraManager->GetCamera()->WorldToViewport(shown).x, 0.5f, 0.01f);

    // At once, halfway, and unheard.
    CameraManager->MoveTo(near, ahead, 0, engine::Nobody, tell("f"));
    engine::RunFrames(2);
    EXPECT_TRUE(ServiceManager::WorldTouch().IsInteractive());
    CameraManager->MoveTo(far, ahead, 1, engine::Nobody, tell("g"));
    engine::RunSeconds(0.5f);
    // The first call jumps to the end and calls back; the second finds no move and must not add
    // another g.
    CameraManager->FinishMove();
    CameraManager->FinishMove();
    EXPECT_EQ(Place(), far);
    CameraManager->MoveTo(near, ahead, 0.1f, engine::Nobody, tell("h"));
    CameraManager->CancelMoveCallback();
    engine::RunSeconds(0.2f);
    EXPECT_EQ(heard, "abcdefg");

    CameraManager->MoveInOut(far, ahead, 0.1f, 0.5f);
    engine::RunSeconds(0.4f);
    EXPECT_FALSE(CameraManager->OnTrack());
    engine::RunSeconds(0.5f);
    EXPECT_TRUE(CameraManager->OnTrack());

    // A world that begins anew ends the moves in the old one.
    CameraManager->MoveTo(near, ahead, 0.2f, engine::Nobody, tell("i"));
    // Init ends the old move with its callback, so i is heard. The move for j is begun afterwards
    // and is heard only when FinishMove cuts it short.
    CameraManager->Init();
    CameraManager->MoveTo(far, ahead, 1, engine::Nobody, tell("j"));
    engine::RunSeconds(0.5f);
    EXPECT_EQ(heard, "abcdefgi");
    CameraManager->FinishMove();

    CameraManager->Shutdown();
    CameraManager->MoveIn(near, ahead, 1, engine::Nobody, tell("k"));
    EXPECT_EQ(heard, "abcdefgijk") << "without a camera nobody waits";
}

TEST_F(CameraTest, ItFollowsUntilTheMapIsTouched) {
    Begin();
    auto zebra = engine::SceneObject::Make("Zebra");
    zebra->SetPosition({5, 0, -3});
    // A press on the map ends an ordinary follow, but not one for a tutorial. Both bring the
    // camera to the lowest height, 15 units from the zebra in z: -3 + 15 = 12.
    for (bool isTutorial : {false, true}) {
        CameraManager->Follow(zebra, isTutorial);
        engine::RunSeconds(1);
        EXPECT_LT(Distance(Place(), Vector3(5, 10.4f, 12)), 0.01f);
        engine::Input->Play("press 640 360\nwait 0.2\nrelease");
        engine::RunSeconds(0.5f);
        EXPECT_EQ(CameraManager->IsFollowing(), isTutorial);
    }
}

TEST_F(CameraTest, ATiltShiftsTheViewAroundItsMiddle) {
    Begin();
    engine::Device->IsMobile = true;
    CameraManager->Shutdown();
    CameraManager->Init();
    CameraManager->SetZoomLevel(1);
    FramesToRest();
    auto& tilt = engine::FindComponent<TiltCamera>()->Object();
    auto middle = [] { return CameraManager->ScreenToGround({640, 360}); };
    Vector3 land = middle();
    // Held about 30 degrees to the side, as 0.5 / 0.85 is the tangent of 30.5.
    engine::Input->ReportAcceleration({0.5f, -0.85f, 0});
    engine::RunSeconds(0.5f);
    EXPECT_GT(Length(tilt.LocalPosition()), 1);
    // The camera has shifted by more than a unit, yet the land in the middle of the screen may
    // stray by less than 0.05: the view turns around that point.
    EXPECT_LT(Distance(middle(), land), 0.05f);

    // From a move on the device is held the usual way, and close to the land nothing shifts.
    CameraManager->MoveTo(CameraManager->GetZoomPosition(0), CameraManager->GetCameraRotation(10.4f), 0.2f);
    engine::RunSeconds(1);
    EXPECT_LT(Length(tilt.LocalPosition()), 0.01f);
    engine::Input->ReportAcceleration({-0.5f, -0.85f, 0});
    engine::RunSeconds(1);
    EXPECT_LT(Length(tilt.LocalPosition()), 0.01f);
}

TEST_F(CameraTest, TiltsCountAsSoonAsThePlayerWants) {
    Begin();
    engine::Device->IsMobile = true;
    CameraManager->Shutdown();
    CameraManager->Init();
    CameraManager->SetZoomLevel(1);
    auto& tilt = engine::FindComponent<TiltCamera>()->Object();
    engine::Input->ReportAcceleration({0.5f, -0.85f, 0});
    // The acceleration stays the same, so the setting alone switches the shift. When it is off,
    // the rotation must equal the default exactly, not just come near it.
    for (bool use : {true, false, true}) {
        PlayerState::SetUseTilt(use);
        engine::RunSeconds(0.5f);
        EXPECT_EQ(Length(tilt.LocalPosition()) > 0.5f, use);
        EXPECT_EQ(tilt.LocalRotation() == engine::Quaternion(), !use);
    }
}

// Overrides just CanSelect, so the hop measured below is the one of TouchNode.
class HoppingNode : public TouchNode {
public:
    bool CanSelect() override { return true; }
};
const engine::Register<HoppingNode> hoppingNode("HoppingNode");

TEST_F(CameraTest, TapsAreSeenWhereTheyAre) {
    Begin();
    engine::SceneObject::Make("Taps")->Add<WorldScreenTap>();
    auto effects = [] {
        auto all = engine::FindComponents<EffectController>();
        // Leaves fall from the great tree.
        std::erase_if(all, [](auto& effect) { return effect->Persistent; });
        return all;
    };
    auto before = effects().size();
    engine::Input->Play("drag 400 360 480 360 0.2");
    engine::RunSeconds(0.3f);
    EXPECT_EQ(effects().size(), before) << "that was a drag";
    engine::Input->Play("click 400 360");
    engine::RunSeconds(0.1f);
    ASSERT_EQ(effects().size(), before + 1);
    Vector3 place = CameraManager->GetUICamera()->WorldToScreen(effects().back()->Object().Position());
    EXPECT_LT(Distance(place.XY(), Vector2(400, 360)), 1);

    auto node = engine::SceneObject::Make("Node")->Add<HoppingNode>();
    node->Object().SetPosition({0, 2, 0});
    node->OnTap();
    engine::RunSeconds(0.1f);
    EXPECT_NEAR(node->Object().Position().y, 2.5f, 0.05f);
    // Comes while the node is at 2.5. A hop begun anew from there would end at 2.5 instead of 2.
    node->OnTap();
    engine::RunSeconds(0.6f);
    EXPECT_EQ(node->Object().Position().y, 2) << "the second tap came while it hopped";
}

// Drags, throws and zooms of 10,000 frames. Workers may still draw pictures meanwhile, so the quietest round counts.
TEST_F(CameraTest, ItNeedsNoMemory) {
    Begin();
    auto& input = *InputController::Now;
    // Plays 1000 frames in cycles of 90 and returns the allocations made meanwhile: steps 0 to 19
    // drag, 20 to 70 leave the camera to glide, 71 to 89 zoom. It sets the input and calls
    // UpdateMovement directly, so no engine frame adds allocations of its own.
    auto playRound = [&] {
        auto before = allocations::Count();
        for (int frame = 0; frame < 1000; frame++) {
            int step = frame % 90;
            input.TouchCount = step < 20;
            input.MoveDelta = step < 20 ? Vector2(0.01f * float(step % 7 - 3), 0.008f) : Vector2();
            input.MoveAverage = {0.02f * float(frame % 3 - 1), 0.01f};
            input.ZoomDelta = step > 70 ? float(frame % 5 - 2) : 0;
            CameraManager->UpdateMovement();
        }
        return allocations::Count() - before;
    };
    auto least = playRound();
    for (int i = 1; i < 10; i++) least = std::min(least, playRound());
    EXPECT_EQ(least, 0);
}
}
