/*
 * Feeds touches, a mouse, a wheel and tilts into the input controller and checks what it makes of
 * them. The Touch helper reports a phase and then runs a frame, so a test reads the outcome of
 * that very frame through the shared state behind InputController::Now. Touches are reported in
 * pixels, while taps and moves come back as fractions of the screen. The same fixture also serves
 * tests of haptic pulses, of the screen's shape and the network, and of the developers' menu.
 */
#include "app/game/game_manager.h"
#include "app/player/player_state.h"
#include "engine/physics/colliders.h"
#include "engine/platform/device.h"
#include "engine/platform/services.h"
#include "services/device_manager.h"
#include "services/environment.h"
#include "services/haptic_feedback.h"
#include "services/input_controller.h"
#include "services/service_manager.h"
#include "tests/support/player_test.h"
#include "ui/dev/dev_menu.h"
#include "world/touch/map_node.h"

#include <fcntl.h>
#include <net/if.h>
#include <sched.h>
#include <sys/ioctl.h>
#include <sys/socket.h>
#include <unistd.h>

using engine::Input, engine::TouchPhase;

namespace {

// Taps is never set back, so a test compares totals that run on from one tap to the next.
class TappedNode : public MapNode {
public:
    void OnTap() override { Taps++; }
    int Taps = 0;
};
const Register<TappedNode> tappedNode("TappedNode");

// A screen of 1000 x 1000 pixels. Its left tenth belongs to the interface, and so does its right one, which lets drags
// through.
class InputControllerTest : public PlayerTest {
protected:
    InputControllerTest() {
        engine::Device->ScreenWidth = engine::Device->ScreenHeight = 1000;
        SceneObject::Make("Input")->Add<SSInputController>();
        engine::Instantiate(Template::Read(R"({"Canvas": {}, "children": [
            {"UIRect": {"Left": 0, "Size": [100, 1000]}, "Image": {}},
            {"UIRect": {"Right": 0, "Size": [100, 1000]}, "Image": {}, "UIDontBlock": {}}]})",
                                           "Screen.template"));
        Frame();
    }
    void Frame(float seconds = 0.02f) { engine::RunFrame(seconds); }
    void Touch(int finger, TouchPhase phase, float x, float y = 500) {
        Input->ReportTouch(finger, phase, {x, y});
        Frame();
    }

    // A tap that begins so many seconds after the last one began.
    void Tap(float pause) {
        // The held time and the frames of both touches are part of the pause and are taken off it.
        // For 0.3 the first frame lasts 0.3 - 0.1 - 0.04 = 0.16 seconds. A pause below 0.14 would
        // ask for a negative time.
        constexpr float held = 0.1f, frame = 0.02f;
        Frame(pause - held - 2 * frame);
        Touch(0, TouchPhase::Began, 500);
        doubled += InputController::Now->DoubleTap ? 'x' : '-';
        Frame(held);
        Touch(0, TouchPhase::Ended, 500);
    }

    // The way of the last frame, in pixels.
    int Moved() { return engine::RoundToZero(InputController::Now->MoveDelta.x * 1000.5f); }
    std::string doubled;
    // Bound before the constructor's body adds the controller, so Now must point to a state by
    // then. The same state has to stay in use when a test replaces the controller.
    const TouchState& now = *InputController::Now;
};

// The third tap comes 0.3 seconds after the second, but that one is used up by a double tap. The
// fourth is too late at 0.4, and the fifth pairs with it.
TEST_F(InputControllerTest, TwoQuickTapsAreADoubleTap) {
    for (float pause : {1.f, 0.3f, 0.3f, 0.4f, 0.3f}) Tap(pause);
    EXPECT_EQ(doubled, "-x--x");
}

TEST_F(InputControllerTest, ATouchThatTheDeviceTakesAwayIsOver) {
    Touch(0, TouchPhase::Began, 500);
    EXPECT_TRUE(now.Touching);
    Touch(0, TouchPhase::Cancelled, 500);
    Frame();
    EXPECT_FALSE(now.Touching);
}

TEST_F(InputControllerTest, ADragFollowsTheFingersWithoutJumps) {
    Touch(0, TouchPhase::Began, 500);
    EXPECT_TRUE(now.TapDown && now.Touching && now.TapPos == Vector2(0.5f, 0.5f));
    Touch(0, TouchPhase::Moved, 540);
    EXPECT_EQ(Moved(), 40);
    Touch(1, TouchPhase::Began, 800);
    // The second finger only sets the first gap, 800 - 540 = 260 pixels, so nothing zooms yet. The
    // focus is the middle between both, (540 + 800) / 2 = 670, in pixels.
    EXPECT_EQ(now.ZoomDelta, 0);
    EXPECT_EQ(now.ZoomFocus, Vector2(670, 500));
    Touch(1, TouchPhase::Moved, 700);
    // The gap shrinks from 260 to 160 pixels, and fingers that come closer give a positive value.
    EXPECT_NEAR(now.ZoomDelta, 1.5f, 0.01f);
    EXPECT_EQ(now.TouchCount, 2);
    // The first finger is lifted, and the other goes on from its own place.
    Touch(0, TouchPhase::Ended, 540);
    // The middle of both fingers was at 620 and the remaining one is at 700. That difference must
    // not count as a move.
    EXPECT_EQ(Moved(), 0);
    Touch(1, TouchPhase::Moved, 720);
    EXPECT_EQ(Moved(), 20);
    // No finger is that fast.
    Touch(1, TouchPhase::Moved, 0);
    // The finger jumps 720 pixels to the left, but one frame is held to 160, which is 0.16 of the
    // screen.
    EXPECT_EQ(Moved(), -160);
    float way = now.MoveDist;
    Touch(1, TouchPhase::Ended, 0);
    // MoveDist survives the frame in which the last finger goes up, so a release can still be told
    // from a tap. One frame later it is 0, and IdleTime has counted that frame alone.
    EXPECT_EQ(now.MoveDist, way);
    EXPECT_GT(way, 0.2f);
    Frame();
    EXPECT_EQ(now.MoveDist, 0);
    EXPECT_NEAR(now.IdleTime, 0.02f, 1e-5f);
    // A mouse has one finger and a wheel, on a phone as well.
    Input->ReportWheel(2);
    Frame();
    EXPECT_EQ(now.ZoomDelta, -2);
}

TEST_F(InputControllerTest, ADragThatBeginsOnTheInterfaceMovesNothing) {
    struct Case {
        float from;
        bool isUI;
        int moved;
    };
    // The left strip, the right strip and the free middle. The last frame goes from 10 to 40
    // pixels off the start, hence -30 wherever the drag gets through.
    for (auto& [from, isUI, moved] : {Case{50, true, 0}, {950, true, -30}, {500, false, -30}}) {
        Touch(0, TouchPhase::Began, from);
        Touch(0, TouchPhase::Moved, from - 10);
        Touch(0, TouchPhase::Moved, from - 40);
        EXPECT_EQ(Moved(), moved) << from;
        EXPECT_EQ(now.TouchingUI, isUI) << from;
        Touch(0, TouchPhase::Ended, from - 40);
        Frame();
        EXPECT_FALSE(now.TouchingUI);
    }
    // HasUI leaves out what doesn't block, so it denies the right strip although TouchingUI was
    // true there.
    EXPECT_TRUE(InputController::HasUI({50, 500}) && !InputController::HasUI({950, 500}));
}

TEST_F(InputControllerTest, ABlockedFrameHasNoTaps) {
    Touch(0, TouchPhase::Began, 500);
    // Called between two frames, the block falls on the next one. It hides taps but not the move
    // of 20 pixels, and it is over a frame later, when TapUp gets through.
    InputController::BlockForFrame();
    Touch(0, TouchPhase::Moved, 520);
    EXPECT_FALSE(now.TapDown);
    EXPECT_EQ(Moved(), 20);
    Touch(0, TouchPhase::Ended, 520);
    EXPECT_TRUE(now.TapUp);
}

TEST_F(InputControllerTest, ATiltCountsFromTheWayTheDeviceIsUsuallyHeld) {
    // It lies half upright, and that is straight ahead.
    Input->ReportAcceleration({0, -0.6f, -0.8f});
    Frame();
    InputController::ReCalibrate();
    InputController::Now->UseTilt = true;
    engine::RunSeconds(0.5f);
    EXPECT_NEAR(Length(now.FacingDelta), 0, 1e-4f);
    // Gravity leans sideways while y and z keep their ratio of 3 to 4, so only x of the facing
    // should change. The length is still 1: 0.36 + 0.2304 + 0.4096.
    Input->ReportAcceleration({0.6f, -0.48f, -0.64f});
    engine::RunSeconds(0.5f);
    EXPECT_GT(now.FacingDelta.x, 0.4f);
    EXPECT_NEAR(now.FacingDelta.y, 0, 0.1f);
    // Who goes on holding it like that gets used to it.
    engine::RunSeconds(30);
    EXPECT_NEAR(now.FacingDelta.x, 0, 0.01f);
}

TEST_F(InputControllerTest, OnADesktopTheMouseMovesAndZooms) {
    engine::Device->IsMobile = false;
    engine::Destroy(&InputController::instance()->Object());
    Frame();
    SceneObject::Make("Input")->Add<SSInputController>();
    // One line is played in each frame. Moving without a press gives 0, and so does the press
    // itself. The drag gives 520 - 500 = 20 in the third frame, and the wheel and the empty fifth
    // frame give 0.
    Input->Play("move 500 500\npress 500 500\nmove 520 500\nwheel -2");
    std::string way;
    for (int i = 0; i < 5; i++) {
        Frame();
        way += std::to_string(Moved()) + " ";
    }
    EXPECT_EQ(way, "0 0 20 0 0 ");
    // The button is never released, so the mouse still counts as one finger.
    EXPECT_EQ(now.TouchCount, 1);
}

TEST_F(InputControllerTest, AllThatStandsUnderATapIsTold) {
    // One stands behind the other.
    Ref<TappedNode> nodes[2];
    // The colliders sit on a child, and the tap has to reach the TappedNode on its parent. Both
    // knobs share x and y and differ only in depth, so one ray can meet both.
    for (int i = 0; i < 2; i++) {
        nodes[i] = SceneObject::Make("Node")->Add<TappedNode>();
        auto knob = nodes[i]->Object().AddChild("Knob");
        knob->SetPosition({5, 5, float(i)});
        knob->Add<engine::BoxCollider>();
        knob->Add<NodeCollider>();
    }
    GameManager->Init();
    GameManager->SetState(GameState::WORLD);
    std::string taps;
    auto tap = [&](float x) {
        Touch(0, TouchPhase::Began, x);
        Touch(0, TouchPhase::Ended, x);
        Frame();
        taps += std::to_string(nodes[0]->Taps) + std::to_string(nodes[1]->Taps) + " ";
    };
    // There is no camera yet.
    tap(500);
    *SSInputController::RayAt = [](Vector2 place) { return engine::Ray{{place.x * 10, place.y * 10, -10}, {0, 0, 1}}; };
    // The ray starts at 0.5 * 10 = 5 in x and y and runs along z through both knobs. The tap at
    // 200 starts at x = 2 and misses them, so the totals stay.
    tap(500);
    tap(200);
    // On the title the world takes no touches.
    GameManager->SetState(GameState::TITLE);
    tap(500);
    EXPECT_EQ(taps, "00 11 11 11 ");
}

TEST_F(InputControllerTest, TheStrongestPulseOfAFrameIsPlayed) {
    auto played = [] { return std::exchange(engine::Services->Calls, {}); };
    using Calls = std::vector<std::string>;
    // The strongest request stands in the middle, so playing just the first or the last one would
    // fail.
    for (auto level : {HapticFeedbackLevel::Light, HapticFeedbackLevel::Heavy, HapticFeedbackLevel::Medium})
        HapticFeedback::RequestHapticFeedback(level);
    Frame();
    EXPECT_EQ(played(), Calls{"Haptics.Play Heavy"});
    Frame();
    EXPECT_EQ(played(), Calls());
    // The request falls into the time when pulses are off. Turning them on again a frame later
    // must not bring it back.
    HapticFeedback::SetEnabled(false);
    HapticFeedback::RequestHapticFeedback(HapticFeedbackLevel::Heavy);
    Frame();
    HapticFeedback::SetEnabled(true);
    Frame();
    EXPECT_EQ(played(), Calls());
    EXPECT_EQ(PlayerState::GetInt("haptic.flag"), 1);
    // A desktop keeps nothing.
    engine::Device->Platform = engine::Platform::Linux;
    HapticFeedback::SetEnabled(false);
    EXPECT_FALSE(HapticFeedback::Enabled());
    EXPECT_EQ(PlayerState::GetInt("haptic.flag"), 1);
}

TEST_F(InputControllerTest, TheShapeOfTheScreenAndTheNetworkAreKnown) {
    struct Case {
        int width, height;
        bool tall, wide, square;
        float tablet;
    };
    // By width over height, 2400 / 1080 is about 2.2 and wide, and 2048 / 1536 is about 1.33 and
    // square. The upright 1080 / 2400 = 0.45 is tall and counts as square too. A screen without a
    // size is none of these.
    for (auto& [width, height, tall, wide, square, tablet] : {Case{2400, 1080, false, true, false, 0},
                                                              {2048, 1536, false, false, true, 1},
                                                              {1080, 2400, true, false, true, 0},
                                                              {0, 0, false, false, false, 0}}) {
        engine::Device->ScreenWidth = width;
        engine::Device->ScreenHeight = height;
        EXPECT_EQ(DeviceManager::IsTallScreenRatio(), tall) << width;
        EXPECT_EQ(DeviceManager::IsWideScreenRatio(), wide) << width;
        EXPECT_EQ(DeviceManager::IsSquareScreenRatio(), square) << width;
        EXPECT_EQ(DeviceManager::GetMagicNumberForAspectRatio(), tablet) << width;
    }
    using enum engine::ScreenOrientation;
    EXPECT_EQ(DeviceManager::DeviceToScreen(engine::Orientation::LandscapeRight, Portrait), LandscapeRight);
    // With an unknown orientation of the device the second argument is kept.
    EXPECT_EQ(DeviceManager::DeviceToScreen(engine::Orientation::Unknown, LandscapeLeft), LandscapeLeft);
    engine::Device->Locale = "zh_Hans_CN";
    EXPECT_EQ(Locale::GetLocale(), "zh-Hans-CN");
    // The loop above left a screen of 0 by 0.
    engine::Device->ScreenWidth = engine::Device->ScreenHeight = 1000;
    auto device = SceneObject::Make("Device")->Add<DeviceManager>();
    int changes = 0;
    device->ReachabilityChangedEvent.Register(&device->Object(), [&](engine::Reachability) { changes++; });
    engine::Device->Reachability = engine::Reachability::None;
    for (int i = 0; i < 256; i++) Frame();
    // The event tells of a change and not of a state, so 256 frames without a network bring one
    // call.
    EXPECT_EQ(changes, 1);
    EXPECT_FALSE(DeviceManager::IsDeviceConnectedToNetwork());
}

// A device whose cards are all off, in the eyes of this thread.
class NoNetwork {
public:
    // unshare returns 0 once this thread has a network namespace of its own, where even the
    // loopback card is down. If it fails, the thread stays where it was.
    NoNetwork() : IsAllowed(!unshare(CLONE_NEWNET)) {}
    ~NoNetwork() {
        // Without the way back, later tests on this thread would have no network either.
        setns(_usual, CLONE_NEWNET);
        close(_usual);
    }
    // Call it only while a NoNetwork that is allowed lives. The socket belongs to the thread's
    // current namespace, so the request then reaches that loopback card and not the machine's own.
    static void StartLoopback() {
        int socket = ::socket(AF_INET, SOCK_DGRAM, 0);
        ifreq card{.ifr_ifrn = {"lo"}, .ifr_ifru = {}};
        card.ifr_flags = IFF_UP;
        EXPECT_EQ(ioctl(socket, SIOCSIFFLAGS, &card), 0);
        close(socket);
    }

private:
    // Members are initialised in the order of declaration, so this is opened before IsAllowed
    // leaves the namespace. Declared below it, the handle would name the new namespace and the
    // destructor couldn't return.
    int _usual = open("/proc/thread-self/ns/net", O_RDONLY | O_CLOEXEC);

public:
    const bool IsAllowed;
};

TEST_F(InputControllerTest, WhoNeedsAServerIsToldWhenTheNetworkComesAndGoes) {
    auto device = SceneObject::Make("Device")->Add<DeviceManager>();
    std::string heard;
    device->ReachabilityChangedEvent.Register(
        &device->Object(), [&](engine::Reachability now) { heard += std::string(engine::NameOf(now)) + " "; });
    auto wait = [this] {
        for (int i = 0; i < 128; i++) Frame();
    };
    NoNetwork offline;
    if (!offline.IsAllowed) GTEST_SKIP() << "Only root can take the network away";
    wait();
    EXPECT_EQ(heard, "") << "there is no server";
    auto environment = CreateLocalhostConfig();
    ServiceManager::SetEnvironment(environment);
    // This wait has to come before the loopback card starts, or the first "None" might never be
    // heard.
    wait();
    NoNetwork::StartLoopback();
    wait();
    EXPECT_EQ(heard, "None LocalNetwork ");
    environment->IsHere = false;
    wait();
    EXPECT_EQ(heard, "None LocalNetwork None ");
}

class OnBoard : public FSMBase {
    std::string Name() const override { return "StateBoard"; }
};
const Register<OnBoard> onBoard("OnBoard");

TEST_F(InputControllerTest, TwoTapsIntoTheCornerGoThroughTheStagesOfDevelopers) {
    auto menu = SceneObject::Make("Menu")->Add<DevMenu>();
    menu->BoardMenu = SceneObject::Make("Overlay");
    std::string stages;
    // The stage is noted before the second of rest, with an x if the board's menu is shown. The
    // rest keeps one pair of taps apart from the next.
    auto tapTwice = [&](float x, float y) {
        for (int i = 0; i < 2; i++) {
            Touch(0, TouchPhase::Began, x, y);
            Touch(0, TouchPhase::Ended, x, y);
        }
        stages += std::to_string(*DevMenu::DebugStage) + (menu->BoardMenu->Active() ? "x " : " ");
        Frame(1);
    };
    // Without a board there is no stage that shows it.
    for (int i = 0; i < 2; i++) tapTwice(150, 900);
    GameManager->Init();
    GameManager->WorldFSM->PushState(std::make_shared<OnBoard>());
    tapTwice(500, 500);
    for (int i = 0; i < 3; i++) tapTwice(150, 900);
    // Without a board the stages go 2, 0. The taps in the middle of the screen change nothing.
    // With the board they go 1, 2, 0, and the menu shows in stage 1 alone.
    EXPECT_EQ(stages, "2 0 0 1x 2 0 ");
}
}
