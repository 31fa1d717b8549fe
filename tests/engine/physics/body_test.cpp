#include "engine/physics/body.h"
#include "engine/scene/template.h"
#include "tests/engine/scene/probe.h"

using namespace engine;

namespace {

class BodyTest : public SceneTest {
protected:
    // A head whose weight lies two units below its pin.
    Ref<Body> HangHead() {
        return Instantiate(Template::Read(R"({"position": [5, 3], "Body": {}, "Hinge": {"Anchor": [0, 2]}})", "Head"))
            ->Find<Body>();
    }
    struct Way {
        // The greatest height above the place of rest, and the time from one end to the other.
        float height = 0, seconds = 0;
    };
    Way Nudge(float gravity, int framesPerSecond) {
        Physics->Gravity = {0, gravity};
        auto head = HangHead();
        head->AddImpulse({1, 0});
        Way way;
        int turns = 0, frames = 0, lastTurn = 0, firstTurn = 0;
        float speed = 1;
        for (; turns < 11; frames++) {
            RunFrame(1.f / float(framesPerSecond));
            way.height = std::max(way.height, head->Object().Position().y - 3);
            if (std::exchange(speed, head->Velocity.x) * speed > 0) continue;
            if (!turns++) firstTurn = frames;
            lastTurn = frames;
        }
        way.seconds = float(lastTurn - firstTurn) / float(framesPerSecond) / 10;
        DestroyNow(&head->Object());
        return way;
    }
};
}

// By the rule of the pendulum a push of 1 lifts it by 1 / (2 g), and half a swing takes π √(length / g).
TEST_F(BodyTest, AHeadSwingsEquallyFarAtAnyFrameRate) {
    for (int framesPerSecond : {30, 60, 144}) {
        Way slow = Nudge(-9.81f, framesPerSecond), fast = Nudge(-100, framesPerSecond);
        EXPECT_NEAR(slow.height, 1 / (2 * 9.81f), 0.02f / (2 * 9.81f)) << framesPerSecond;
        EXPECT_NEAR(slow.seconds, Pi * std::sqrt(2 / 9.81f), 0.02f) << framesPerSecond;
        EXPECT_NEAR(slow.seconds / fast.seconds, 3.2f, 0.05f) << framesPerSecond;
    }
}

// The pin is fixed to the parent, whatever that does, and doesn't creep away in time.
TEST_F(BodyTest, APinStaysWhereItIs) {
    auto menu = Make("Menu");
    auto head = HangHead();
    head->Object().SetParent(menu);
    head->AddImpulse({8, 0});
    menu->SetPosition({100, 0});
    menu->SetLocalScale(20);
    for (int frame = 0; frame < 20000; frame++) RunFrame(1.f / 60);
    Vector3 pin = menu->ToLocal(head->Object().ToWorld(Vector3(0, 2)));
    EXPECT_LT(Distance(pin, {5, 5}), 0.01f);
    head->Drag = 1;
    RunSeconds(20);
    EXPECT_LT(Distance(head->Object().LocalPosition(), {5, 3}), 0.01f) << "it hangs at rest";
}

TEST_F(BodyTest, APictureHangsFromASpring) {
    auto hook = Make("Hook");
    hook->SetPosition({1, 5});
    auto picture = Make("Picture")->Add<Body>();
    picture->Object().SetPosition({1, 5});
    auto spring = picture->Object().Add<Spring>();
    spring->From = hook;
    spring->Length = 1;
    spring->Strength = 9.81f;
    spring->Damping = 2;
    picture->AddImpulse({3, -1});
    RunSeconds(0.5f);
    EXPECT_GT(picture->Object().Position().x, 1.5f);
    picture->Drag = 1;
    RunSeconds(20);
    // Its weight stretches the spring by one unit.
    EXPECT_LT(Distance(picture->Object().Position(), {1, 3}), 0.01f);
    // Data may name any strength.
    spring->Strength = 1e9f;
    RunSeconds(5);
    EXPECT_LT(Distance(picture->Object().Position(), hook->Position()), 2);
    DestroyNow(hook);
    RunSeconds(5);
    EXPECT_LT(picture->Object().Position().y, 0) << "it falls";
}

namespace {
// Pushes its body as hard in its fixed steps as another does in its updates.
class Pusher : public Component {
public:
    bool InFixedSteps = false;
    void OnFixedUpdate() override { Push(InFixedSteps); }
    void OnUpdate() override { Push(!InFixedSteps); }

private:
    void Push(bool now) {
        if (now) Object().Find<Body>()->AddForce({2, 0});
    }
};
const Register<Pusher> pusher("Pusher");
}

TEST_F(BodyTest, AForceActsForTheTimeInWhichItIsGiven) {
    for (bool inFixedSteps : {true, false}) {
        auto thing = Make("Thing")->Add<Body>();
        thing->UseGravity = false;
        thing->Mass = 4;
        thing->Object().Add<Pusher>()->InFixedSteps = inFixedSteps;
        RunSeconds(2);
        EXPECT_NEAR(thing->Velocity.x, 1, 0.03f) << inFixedSteps;
        EXPECT_NEAR(thing->Object().Position().x, 1, 0.05f) << inFixedSteps;
        EXPECT_EQ(thing->Object().Position().y, 0);
    }
}
