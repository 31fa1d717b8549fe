#pragma once
#include "board/view/block_view.h"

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

    int _currentLayer = 0;

private:
    void LoseLayers(int lost);

    // How many the model had when it last told.
    int _modelLayers = 0;
};
