#pragma once
#include "core/engine.h"

namespace engine {
class Label;
class UIRect;
}

// A sign over an animal that explains its power. It vanishes after two seconds.
class SafariBoosterInfoController : public Component {
public:
    void Describe(Fields& fields) override;
    void OnDisabled() override { Stop(); }
    void OnDestroyed() override { Stop(); }

    // At the top of the screen the sign stands on its head, and only its text doesn't.
    void Init(Vector2 place, const std::string& info, const std::string& animalKey, bool isTop);

    Ref<engine::Label> Label;
    Ref<engine::UIRect> ThisPanel, Arrow;
    Ref<SceneObject> MainPanel;

private:
    void Stop();
};
