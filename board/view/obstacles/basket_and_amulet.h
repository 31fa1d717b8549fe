#pragma once
#include "board/view/obstacles/large_obstacle_view.h"
#include "engine/scene/spawn.h"

// A large thing of eight parts, of which each hit takes or lights one. They show what is left of the model, also when
// the view was used before.
class EightPartsView : public LargeObstacleView {
public:
    static constexpr int PARTS = 8;

    void Describe(Fields& fields) override;
    void OnDespawned() override;
    void SetSpriteForBreaks(bool animate) override;

    // In the order in which they light up.
    std::vector<Ref<SceneObject>> Petals;

protected:
    // How many parts are still seen when it takes that many more hits.
    virtual int PartsFor(int hitsLeft) const = 0;
    void HidePetals();
};

// Eight fruit, which leave one after the other. Then the basket fades away.
class FruitBasketView : public EightPartsView {
public:
    void Break(float delay) override;

    // Of the fruit that the next hit takes. It flies off from there.
    Vector3 GetCurrentPetalPosition() const;
    int GetCurrentPetalSortingOrder() const;

protected:
    int PartsFor(int hitsLeft) const override { return hitsLeft; }
    void ShowHit(int left) override;

private:
    void ShakeFromBreak(float totalDuration, float amount, float canAmount);
    void Explode();
    Tween _shake;
};

// Eight petals, which light up. Full, it glows until the board lets it go off.
class LargeAmuletView : public EightPartsView {
public:
    void OnDisabled() override;

protected:
    void RegisterForEvents() override;
    int PartsFor(int hitsLeft) const override { return PARTS - hitsLeft; }
    void ShowHit(int left) override;

private:
    void Explode();
    void CreateExplodeEffects();
    engine::SpawnRef<EffectController> _preActivationEffect;
};
