#pragma once
#include "core/engine.h"

class GoldProjectile;

// The cup that a creature of a demonstration has won.
class FTUETrophy : public Component {
public:
    void OnCreated() override;
};

// Lets an egg fly to the middle of its demonstration board, in place of the goals of the level.
class FTUEGoldProjectile : public Component {
public:
    void Describe(Fields& fields) override;
    void OnStart() override;

private:
    Ref<GoldProjectile> _projectile;
    float _yOffsetFromCenter = 0, _SecondsToDestroy = 0;
};
