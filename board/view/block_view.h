#pragma once
#include "board/model/block_model.h"
#include "board/view/falling_block.h"
#include "core/events/subscriptions.h"

class CountObj;
class EffectController;

// Shows one block of the board, a piece or an obstacle, and answers what its model tells: it breaks, changes its colour,
// is carried off. Its template bears the name of the block. A cell makes it (TileView), and it goes back to its pool by
// itself once it has burst.
//     auto view = manager->SpawnGameObjectWithModel(*block)->Find<BlockView>();
//     view->InitFromBlockModel(*block);
class BlockView : public FallingBlock {
public:
    // The first is the block's own. Special pieces have one for each of BlockColors after it, layered blocks one for
    // each hit that is left.
    std::vector<std::shared_ptr<engine::Picture>> SpritesFromAtlas;

    // As a goal.
    std::shared_ptr<engine::Picture> SpriteForCollection;

    bool UseDepth = false, HasSpecular = false;

    // Whether the picture stands at a depth of its own.
    bool UseBlockOffset = false;
    float BlockOffset = -7.5f;

    void Describe(Fields& fields) override;
    void OnCreated() override { _isInScene = true; }

    // On a template it is a copy of the prototype. In the scene there is none before InitFromBlockModel, nor after the
    // view went back to its pool.
    const BlockPtr& Model();
    virtual void InitFromBlockModel(BlockModel& model);

    // The column and the row; -1 without a model.
    int X() const { return _model ? _model->X() : -1; }
    int Y() const { return _model ? _model->Y() : -1; }

    // The cell that holds it.
    const Ref<TileView>& MyTileView() const { return _myTileView; }
    void SetMyTileView(Ref<TileView> tile);

    // It has begun to fall in this settling of the board.
    bool HasMoved = false;

    // It is on its way out, or about to lose a layer, and must be left alone.
    bool IsBreaking() const { return _pendingBreaks > 0; }

    // ------------------------------------------------------------------ What its model tells. Delays are in seconds.
    virtual void Break(float delay);
    virtual void BreakFromButterfly(float delay, int x, int y);
    virtual void OnRainbowImpact(float delay, bool spawnPowerUp, Vector3 impact);
    void OnBoosterRainbowImpact(float delay);
    virtual void OnRoarburstPassiveMeter(float delay) { (void)delay; }
    void ClearPath() { HasMoved = false; }

    // It comes later, and grows from nothing.
    virtual void GrowAfter(float delay, float seconds);
    void ChangeType();
    void OnColorChange();
    void OnCountChanged();

    // ------------------------------------------------------------------ Its end
    // Stays as it is until then, though another view may have its place already.
    void GoAfter(float delay);

    // Bursts, or flies into the special piece that its match has earned.
    virtual void DestroyBlock();
    void OnDespawned() override;
    void OnDisabled() override;
    void OnDestroyed() override;
    void DespawnBlock() override;

    // ------------------------------------------------------------------ How it looks
    // What the piece carries, in its upper right corner.
    void AddAttachment(BlockModel::BlockModifier modifier, bool fromRainbow);
    void ShowModifiers(bool fromRainbow);
    const Ref<PoolObject>& Attachment() const { return _attachment; }

    // The name of what shows a modifier. Empty for those that show nothing.
    static std::string_view VisualProperty(BlockModel::BlockModifier modifier);

    // As menus show a block: a goal, a reward.
    static std::shared_ptr<engine::Picture> GetSpriteFromBlockTypeAndColor(BlockTypes type, BlockColors color);

    void UpdateMaterial(bool inGoo);
    void SetSpriteSortingOrder(int order) override;
    void SetSpriteSortingLayer(std::string_view layer) override;
    void SetAlpha(float alpha) override;
    virtual void SetSortingOrderByPosition() {}
    void SetIdleEffectsActive(bool active);
    void DestroyEffects();

    // ------------------------------------------------------------------ Small animations: pieces/block_motions.cpp
    ENGINE_INNER_ENUM(StrainDirection, UP, DOWN, LEFT, RIGHT)

    // To a height, as wide as it takes to keep its area. The curve comes first, if there is one.
    void ScaleSquashAndStretch(float scaleTo, float duration, float delay, bool stayGrounded, Ease ease,
                               const engine::Curve& curve = {});

    // Knocks it out of its place and back.
    void OnImpact(Vector3 impact, float strength, float rotationMult, float duration, float delay);

    // Swells and shrinks. Each way counts as a loop.
    void Pulse(float duration, float size, float delay, int loopCount);
    void Jiggle(float scaleMultiplier, float pulseDuration, float recoverDuration, float delay);
    void Shake(float totalDuration, float amount, const engine::Curve& curve, float delay, bool doScale,
               float scaleAmount);
    void ShakeCrocodileBlock(float shakeAmount, float shakeDuration, bool doEffect, float delay);
    void PlaySwappingAnimation(bool vertical);
    void PlayShakingAnimation(float duration, float frequency, float amp);
    void PlayBobbingAnimation(float speed, float height, float delay);

    // Leans to one side, as if it wanted to go there.
    void Strain(StrainDirection direction);
    void CancelStrain();
    void Rumble(float amplitude, float duration, float frequency, float delay);

    // Only the picture moves.
    void MoveTo(Vector3 destination, float time, Ease ease, engine::Callback<void()> complete = {});
    virtual void Highlight(float delay, bool playEffect);
    void PlayTokenIntroAnimation();
    void PlayTokenCageIntroAnimation();
    void Hint();

protected:
    // Views of blocks that tell more hear that, too.
    virtual void RegisterForEvents();

    // Hears an event of the model for as long as this shows it.
    template <class Event, class View, class... Args> void Hear(Event& event, void (View::*answer)(Args...)) {
        _heard.Add(event, static_cast<View*>(this), answer);
    }
    virtual void InitBlockIdleEffect();
    virtual void DestroyFromPowerupCombo();
    virtual void destroySFX();
    void BlockLanded(float speed) override;

    // The model as the class that it is; null for another one.
    template <class T> T* ModelAs() const { return dynamic_cast<T*>(_model.get()); }

    const std::vector<std::shared_ptr<engine::Picture>>& Pictures() const {
        return _otherPictures.empty() ? SpritesFromAtlas : _otherPictures;
    }
    void Burst();
    void collectionEventEffect();

    BlockPtr _model;
    Ref<TileView> _myTileView;
    int _pendingBreaks = 0;

private:
    template <class F> void ForEachEvent(F&& each);
    void UnregisterForEvents();
    void SetUpNodes();
    void SetupShader();
    void LeaveTile();
    void RemoveCount();
    void TurnByKnock(float degrees, float duration, float delay);
    void EndStrain();

    Subscriptions _heard;

    // After the model has changed its type.
    std::vector<std::shared_ptr<engine::Picture>> _otherPictures;

    Ref<PoolObject> _attachment;
    Ref<EffectController> _blockIdleEffect, _strainFrame;

    // While it leans it lies over the others.
    std::string _layerBeforeStrain;
    Ref<CountObj> _countObj;
    Vector3 _knockedTo;
    float _knockedBy = 0;
    bool _isInScene = false, _isSwapAnimationPlaying = false, _listens = false;
};
