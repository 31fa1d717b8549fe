#pragma once
#include "core/engine.h"

namespace engine {
class Image;
class Label;
}

// Shows what the level asks for, before it begins. The level goes on when the banner is gone, whoever takes it away.
class GoalsBanner : public Component {
public:
    void Describe(Fields& fields) override;
    void OnStart() override;
    void OnDestroyed() override;

    // The model of the slots in the row of goals.
    Ref<SceneObject> GoalPrefab;

    // What a live event gives for this level. Hidden where there is none.
    Ref<SceneObject> FirstWinBanner;
    Ref<engine::Image> MedalSprite;
    Ref<engine::Label> MedalText, AmountText;

private:
    bool ShowMedal();
};
