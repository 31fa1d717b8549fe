#pragma once
#include "board/view/block_view.h"
#include <functional>

class LayeredBlockModel;

// Shows a block that takes several hits. Each takes layers away, after its own delay, and the last one ends the view.
class LayeredBlockView : public BlockView {
public:
    void InitFromBlockModel(BlockModel& model) override;
    void Break(float delay) override;
    void DestroyBlock() override;

    // Null for a block without layers.
    LayeredBlockModel* LayeredBlock() const;

    // How many it still shows.
    int GetCurrentLayer() const { return _currentLayer; }

    virtual void SetSpriteForBreaks(bool animate);

    // For a copy that flies, counted from 0.
    void SetSpriteForLayers(int layers);

protected:
    // After the view has lost a layer.
    virtual void breakLayer() {}

    // Where a layer is seen to break. The number is that of the layers left.
    virtual Vector3 PlaceOfBreak(int layersLeft) const;

    // A step of this use of the view, which is left alone until then.
    void After(float delay, std::function<void()> step);

    // Gives up its place on the cell at once, and is destroyed later. Answers false if that has begun already.
    bool DestroyAfter(float delay);

    // The model has one more, which shows after a delay.
    void GainLayer(float delay);

    int _currentLayer = 0;

private:
    void LoseLayers(int lost);

    // How many the model had when it last told.
    int _modelLayers = 0;

    bool _isGoing = false;
};
