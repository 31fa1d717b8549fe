#pragma once
#include "board/model/block_model.h"
#include "effects/effect_controller.h"

class GamePieceBreakColorTint;

// What a special piece shows before it goes off: a model of it gathers strength. The effect takes on the direction of the
// piece and the colour of its shards.
class BreakerBuildupEffectController : public EffectController {
public:
    void Describe(Fields& fields) override;
    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnDestroyed() override;

    void ShowPieces(const BlockModel* piece, const BlockModel*) override { SetUpEffect(piece); }
    virtual void SetUpEffect(const BlockModel* piece);

    // The state that the animator of the model plays. Empty for a piece that has no such effect.
    virtual std::string_view getAnimationClipName(BlockTypes type) const;

    // What turns with the piece, and where its model goes.
    Ref<SceneObject> EffectsRoot, GamePieceRoot;
    Ref<GamePieceBreakColorTint> BreakPieces;
    Ref<EffectController> _idleEffect;

    // For whoever draws the effect: shows it with such a piece as soon as it is there.
    bool DebugMode = false;
    BlockTypes DebugBlockType = BlockTypes::MATCH;
    BlockColors DebugBlockColor = BlockColors::BLUE;

private:
    void SetEffectsRotation(BlockTypes type);
    Ref<SceneObject> _gamePieceModel;
};

// The same for two lines, and for a line and an X.
class LineLineComboBuildUpEffectController : public BreakerBuildupEffectController {
    std::string_view getAnimationClipName(BlockTypes) const override { return "CrossBreak"; }
};
class LineXBuildUpEffectController : public BreakerBuildupEffectController {
    std::string_view getAnimationClipName(BlockTypes) const override { return "AsteriskBreak"; }
};

// Two special pieces that become one blast. It shows both, since they have left the board already.
class ComboGamepieceEffectController : public EffectController {
public:
    void Describe(Fields& fields) override;
    void OnCreated() override;
    void OnEnabled() override;
    void OnDestroyed() override;

    void ShowPieces(const BlockModel* first, const BlockModel* second) override { SetUpEffect(first, second); }
    void SetUpEffect(const BlockModel* first, const BlockModel* second);

    // Where each piece goes, what glows around it, and its shards.
    Ref<SceneObject> GamePiece1, GamePiece2, GamePiece1Effect, GamePiece2Effect;
    Ref<GamePieceBreakColorTint> BreakPieces1, BreakPieces2;

    bool DebugMode = false;
    BlockTypes DebugBlock1Type = BlockTypes::MATCH, DebugBlock2Type = BlockTypes::MATCH;
    BlockColors DebugBlock1Color = BlockColors::BLUE, DebugBlock2Color = BlockColors::BLUE;

private:
    Ref<SceneObject> _gamePieceModel1, _gamePieceModel2;
};

// The burst of a piece whose shards are pictures.
class BlockBreakEffectController : public EffectController {
public:
    void Describe(Fields& fields) override;
    void OnCreated() override;
    void PlayEffect() override;
    bool PlayOnAwake = false;

private:
    Ref<class BlockBreakAnimation> _blockBreakAnimation;
};
