#pragma once
#include "board/view/block_view.h"

class ParakeetCreature;

// A toy that lies under the ice. It wiggles now and then, and flies to the counter of its goal once it is free.
class PopsicleView : public BlockView {
public:
    void Describe(Fields& fields) override;
    class PopsicleModel* MyPopsicleModel() const;
    void InitFromBlockModel(BlockModel& model) override;
    void Highlight(float delay, bool playEffect) override;
    void OnUpdate() override;
    void OnDespawned() override;
    void OnDestroyed() override;

    // The figure of a bird that is frozen in the toy's place. It comes free instead of the toy, and flies off by itself.
    void AnimalLoaded(const Ref<SceneObject>& animalObj);
    Ref<ParakeetCreature> MyCreature;

    // The first stands for one cell, the next for a larger square, the last for two cells by one: half as high as wide, and
    // stretched over them. Where all is golden there are others.
    std::shared_ptr<engine::Picture> _squareSprite, _largeSquareSprite, _TwoByOneSprite;
    std::shared_ptr<engine::Picture> _squareSpriteGold, _largeSquareSpriteGold, _TwoByOneSpriteGold;

protected:
    void RegisterForEvents() override;

private:
    void chooseSprite();
    void WiggleIn(float seconds);
    void wiggleSprite();
    void Collect();
    void FreeCreature();
    void FlyToGoal();
    void EndFlight();
    Tween _wiggle;
    bool _isFlying = false;
};
