#pragma once
#include "core/engine.h"

namespace engine {
class Image;
class Label;
}

// Shows in a few pictures how levels, leaves and the vale belong together, or how an event goes. The lion may stand beside
// them. Whoever opens it can set the texts and pictures that it names.
class GameLoopPopup : public Component {
public:
    Ref<engine::Label> Text1, Text2, Text3;
    Ref<engine::Image> Image1, Image2;

    Ref<SceneObject> AnimalLocator;
    bool UseAnimal = false;

    void ClosePressed();
    void Describe(Fields& fields) override;
    void OnStart() override;
    void OnDestroyed() override;

private:
    void BringAnimal();
};
