#pragma once
#include "core/engine.h"

// Shows what the level asks for, before it begins. The level goes on when the banner is gone, whoever takes it away.
class GoalsBanner : public Component {
public:
    void Describe(Fields& fields) override;
    void OnStart() override;
    void OnDestroyed() override;

    // The model of the slots in the row of goals.
    Ref<SceneObject> GoalPrefab;
};
