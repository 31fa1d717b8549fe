#pragma once
#include "engine/base/clock.h"
#include "engine/base/log.h"
#include "engine/base/random.h"
#include "engine/scene/component.h"
#include "engine/scene/frame.h"
#include <functional>
#include <gtest/gtest.h>
#include <map>

// What the probes of a test have gone through, line by line ("menu OnEnabled"), and what they do at some of these
// lines.
struct Journal {
    std::vector<std::string> lines;
    std::map<std::string, std::function<void()>> acts;

    void Write(std::string line) {
        lines.push_back(line);
        if (auto act = acts.find(line); act != acts.end()) act->second();
    }

    // Everything since the last call, in one text.
    std::string Take() {
        std::string text;
        for (auto& line : std::exchange(lines, {})) text += (text.empty() ? "" : ", ") + line;
        return text;
    }
};
inline constinit engine::Global<Journal> journal;

// Writes down its hooks. It bears its object's name, unless it is told another one.
class Probe : public engine::Component {
public:
    void Describe(engine::Fields& fields) override;
    void OnCreated() override { Write("created"); }
    void OnEnabled() override { Write("enabled"); }
    void OnStart() override { Write("start"); }
    void OnDisabled() override { Write("disabled"); }
    void OnDestroyed() override { Write("destroyed"); }
    void Poke() { Write("poked"); }
    void Write(const std::string& what) { journal->Write((Name.empty() ? Object().Name() : Name) + " " + what); }
    std::string Name;

    // This goes with its memory.
    std::shared_ptr<void> Kept;
};

// A probe with updates.
class BusyProbe : public Probe {
public:
    void OnFixedUpdate() override { Write("fixed"); }
    void OnUpdate() override { Write("update"); }
    void OnLateUpdate() override { Write("late"); }
};

// A probe that is updated before the others.
class EarlyProbe : public Probe {
public:
    void OnUpdate() override { Write("early"); }
};

class SceneTest : public testing::Test {
protected:
    SceneTest() {
        engine::ResetEngine();
        // Each run of a test has the same chances.
        engine::Random->Seed(1);
        engine::Chance->Seed(1);
    }
    ~SceneTest() override { engine::ResetEngine(); }
    engine::Ref<engine::SceneObject> Make(std::string name, engine::Ref<engine::SceneObject> parent = {}) {
        return engine::SceneObject::Make(std::move(name), parent);
    }
    template <class T = Probe> engine::Ref<T> Probed(std::string name, engine::Ref<engine::SceneObject> parent = {}) {
        return Make(std::move(name), parent)->template Add<T>();
    }

    // What one frame writes. By default it is too short for a fixed step.
    std::string Frame(float seconds = 0.001f) {
        journal->Take();
        engine::RunFrame(seconds);
        return journal->Take();
    }
};
