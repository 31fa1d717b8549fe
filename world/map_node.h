#pragma once
#include "core/engine.h"

// A place on the map of the world that can be tapped.
class MapNode : public Component {
public:
    virtual void OnTap() {}
};

// Hands a touch on its object to the map node there or above.
class NodeCollider : public Component {
public:
    void Describe(Fields& fields) override;
    void OnCreated() override;

    // What the input controller sends.
    void OnTouchDown();

private:
    Ref<MapNode> _node;
};
