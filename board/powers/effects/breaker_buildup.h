#pragma once
#include "board/model/block_model.h"
#include "board/powers/effects/effect_controller.h"

// What a special piece shows before it goes off. It takes on the colour and the direction of the piece.
class BreakerBuildupEffectController : public EffectController {
public:
    void Describe(Fields& fields) override;
    void Init(const BlockModel* piece);

    // Where the model of the piece goes, and what turns with its direction.
    Ref<SceneObject> GamePieceRoot, EffectsRoot;
};

// Two special pieces that become one blast.
class ComboGamepieceEffectController : public EffectController {
public:
    void Describe(Fields& fields) override;
    void Init(const BlockModel* first, const BlockModel* second);
    Ref<SceneObject> FirstRoot, SecondRoot;
};
