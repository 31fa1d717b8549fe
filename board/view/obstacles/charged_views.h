#pragma once
#include "board/view/layered_block_view.h"

class GamePieceEffectController;
namespace engine {
class Label;
}

// A small amulet: each hit lights one of its petals, and the last sets it off. It stays until its blast is over.
class MiniAmuletView : public LayeredBlockView {
public:
    void Describe(Fields& fields) override;
    class MiniAmuletModel* MyMiniAmuletModel() const;
    void Break(float delay) override;
    void SetSpriteForBreaks(bool animate) override;
    void DestroyBlock() override { DespawnBlock(); }
    void OnDespawned() override;

    // In the order in which they light up.
    std::vector<Ref<SceneObject>> Pedals;

protected:
    void RegisterForEvents() override;
    void breakLayer() override;

private:
    void destroy() { DestroyBlock(); }
    void SetOff();
    Ref<GamePieceEffectController> _activationEffect;
};

// A wishing well. Hits fill it; full, it hovers until it throws what it gives, and is empty again. Its pictures begin with
// the empty one.
class GeneratorView : public LayeredBlockView {
public:
    void Describe(Fields& fields) override;
    class GeneratorModel* MyGenerator() const;
    void InitFromBlockModel(BlockModel& model) override;
    void Break(float delay) override;
    void SetSpriteForBreaks(bool animate) override;
    void OnDespawned() override;
    void playTendrilHoverAnimation();

    // Where the splash of each hit is, by how many hits are still needed.
    std::vector<Ref<SceneObject>> EffectLocators;

private:
    void ShowFilling(int change);
    void Activate();
    void Deactivate();
    Ref<GamePieceEffectController> _activateEffect;
    int _currentBreak = 0;
};

// A gun that covers a line with ice every few moves. The picture of the view is its lamp, which says how soon; the gun
// itself is a part of it and shrinks with each hit.
class CoverCannonView : public LayeredBlockView {
public:
    void Describe(Fields& fields) override;
    class CoverCannonModel* MyCoverCannonModel() const;
    void InitFromBlockModel(BlockModel& model) override;
    void SetSpriteForBreaks(bool animate) override;

    // How many moves are left until it fires.
    Ref<engine::Label> Count;

protected:
    void RegisterForEvents() override;

private:
    void onTicksChanged();
    void onFire() { onTicksChanged(); }
};
