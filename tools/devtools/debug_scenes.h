#pragma once
#include "core/engine.h"

namespace engine {
class Bundle;
}

// Small components of scenes for developers, who look at figures there and measure the engine.

// Plays all clips of all figures that the bundles of this build hold, one after the other.
class AnimTest : public Component {
public:
    void Describe(Fields& fields) override;
    void OnStart() override;
    void OnDestroyed() override;

    // Where the figures stand.
    Ref<SceneObject> locator;

    std::size_t Left() const { return _templates.size(); }

private:
    void ListTemplates();
    std::shared_ptr<engine::Bundle> BundleOf(const std::string& name);
    Routine PlayAll();

    std::vector<std::shared_ptr<Template>> _templates;
    std::unordered_map<std::string, std::shared_ptr<engine::Bundle>> _bundles;
};

// Moves thousands of sprites at once. One button of its scene makes them anew, the other sends them off.
class TweenTest : public Component {
public:
    static constexpr int Count = 8000;
    void Describe(Fields& fields) override;
    void OnStart() override;
    void OnUpdate() override;
    void SetUp(const std::string& color);
    void MoveAll();

    std::vector<Ref<SceneObject>> gos;
    float tweenTime = 1;
};

// Shows one of its children at a time. A click shows the next one, and after the last none.
class SwitchRigs : public Component {
public:
    void OnUpdate() override;
};

// Marks a scene that shows how many frames there are in a second.
class HUDFPS : public Component {};
