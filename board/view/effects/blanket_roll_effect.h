#pragma once
#include "effects/effect_controller.h"

namespace engine {
class Sprite;
}

// One column of a blanket that is rolled up. The roll gets thicker on its way.
class BlanketRollEffectController : public EffectController {
public:
    // Which part of the roll it is: its ends look otherwise.
    ENGINE_INNER_ENUM(RollType, CENTER, LEFT, RIGHT)

    void Describe(Fields& fields) override;
    void OnCreated() override;
    using EffectController::PlayEffect;
    void PlayEffect() override;

    RollType RollAlignment() const { return _rollAlignment; }
    void SetRollAlignment(RollType type);

    float RollDuration = 0;

    // What grows, and the roll in it.
    Ref<SceneObject> Root;
    Ref<engine::Sprite> Roll;

    std::shared_ptr<engine::Picture> RollLeftPicture, RollRightPicture, RollCenterPicture;

private:
    RollType _rollAlignment = RollType::CENTER;
};
