#pragma once
#include "core/engine.h"

namespace engine {
class Label;
}

// What is shown around the world: the level that comes next, and the button that enters it.
class StatusMenu : public Component {
public:
    void Describe(Fields& fields) override;
    void OnCreated() override;
    void OnDestroyed() override;
    void PlayPressed();

    Ref<engine::Label> LevelLabel;

private:
    void Refresh();
};
