#pragma once
#include "world/touch/map_node.h"

// A place on the map that hops when it is tapped.
class TouchNode : public MapNode {
public:
    void OnTap() override;
    virtual void PlayTouchAnim();
};
