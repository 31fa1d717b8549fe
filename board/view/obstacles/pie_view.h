#pragma once
#include "board/view/layered_block_view.h"

// One slice of a pie, which has the colour of the piece that filled it.
class ColoredPieSliceView : public Component {
public:
    void Describe(Fields& fields) override;
    void SetBaseSprite(std::shared_ptr<engine::Picture> picture);
    void SetShadingSprite(std::shared_ptr<engine::Picture> picture);
    void SetSpriteColors(BlockColors color);

    // For its explosion, and for the light around it. No colour stands for the one that it has.
    Color GetCurrentBlockTintColor() const;
    Color GetAdditiveTintColor(BlockColors color) const;
    Color GetAdditiveHighlightTintColor(BlockColors color) const;

    // Goes through all colours so many times, faster and faster.
    void PlayColorChangeAnimation(int colorCycles, float duration);

    Ref<engine::Sprite> BaseSpriteRenderer, ShadingSpriteRenderer;

private:
    std::array<Color, 2> GetTintColors(BlockColors color) const;
    BlockColors _currentBlockColor = BlockColors::NONE;
};

// A pie that wants one slice of each colour. When it is full it wobbles, runs through all colours and bursts.
class ColoredPieView : public LayeredBlockView {
public:
    static constexpr int SLICES_MIN = 3, SLICES_MAX = 6;

    void Describe(Fields& fields) override;
    class ColoredPieModel* MyColoredPieModel() const;
    void InitFromBlockModel(BlockModel& model) override;
    void Break(float delay) override;
    void Explode();
    void SetSpriteForBreaks(bool animate) override;
    void DestroyBlock() override;
    void OnDespawned() override;

    std::vector<Ref<ColoredPieSliceView>> Slices;

    // The plate and the slices of a pie of three, of four, and so on. A slice's picture lies at the right of the top; the
    // others are turned.
    std::vector<std::shared_ptr<engine::Picture>> BaseSprites, SliceSprites, ShadingSprites;

protected:
    void RegisterForEvents() override;

private:
    void SetUpSlices();
    void FillColor(BlockColors color, int sliceNumber);
    Vector3 PlaceOfSlice(int slice) const;
    void CreateBreakEffect(int slice);
    void CreateColorPieSliceExplosionEffect();

    int _slices = 0;
};
