#pragma once
#include "engine/scene/component.h"

namespace engine {

// A test inside the running app: a component that acts on the game, and then passes or fails. It is registered by name
// like any other, and TestRun makes it on an object of its own:
//     ./play --test CageTest
class IntegrationTest : public Component {
public:
    // In seconds of game time. Without a verdict by then the test has failed.
    virtual float TimeLimit() const { return 10; }

    // The scene that it needs around it. It is also asked of a test that is in no scene.
    static constexpr std::string_view SceneWithoutPicture = "Tests";
    virtual std::string_view Scene() const { return SceneWithoutPicture; }

    // How many cases its verdict speaks for.
    virtual int Cases() const { return 1; }

    // The first verdict holds, and later ones change nothing.
    void Pass();
    void Fail(std::string reason);
    bool HasVerdict() const { return _verdict != Verdict::None; }
    bool Passed() const { return _verdict == Verdict::Passed; }

    // Why it failed.
    const std::string& Reason() const { return _reason; }

private:
    enum class Verdict { None, Passed, Failed };
    Verdict _verdict = Verdict::None;
    std::string _reason;
};
}
