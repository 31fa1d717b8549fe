#pragma once
#include "core/engine.h"
#include <string_view>

namespace engine {
class Renderer;
}

// Base of the board's figures of many parts: all of them lie in one sorting layer, at the depth of the pieces there.
class SortedModel : public Component {
public:
    void OnCreated() override;

    // Higher orders lie 0.4 units nearer to the camera each.
    void SetSortingLayer(std::string_view layer, int order, int offset);

protected:
    // Looks for the parts anew, for a figure that came later than this component.
    void FindRenderers();

private:
    std::vector<Ref<engine::Renderer>> _renderers;
};
