#pragma once
#include "board/view/layered_block_view.h"

// A basket. After the first hit the piece in it can be seen through the hole, and the last one lets it out.
class BlockHiderView : public LayeredBlockView {
public:
    void Describe(Fields& fields) override;
    class BlockHiderModel* MyBlockHider() const;
    void InitFromBlockModel(BlockModel& model) override;
    void Break(float delay) override;

    // Shows for a moment what is inside.
    void Highlight(float delay, bool playEffect) override;

    Ref<engine::Sprite> HiddenBlockSprite;

    // Where the layers break, the last one first.
    std::vector<Ref<SceneObject>> effectLocators;

protected:
    void RegisterForEvents() override;
    void breakLayer() override;
    Vector3 PlaceOfBreak(int layersLeft) const override;

private:
    void BlockUncovered(BlockModel* block, float delay);
};

// A chest in the colour of its matches.
class WildboxView : public BlockHiderView {
protected:
    void breakLayer() override;
    void destroySFX() override;
};
