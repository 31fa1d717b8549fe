#pragma once
#include "core/engine.h"
#include "core/util/pose.h"

// A place on the map of the world that can be tapped. Pools tell it that it comes and goes.
class MapNode : public Component {
public:
    // From where the camera looks at it.
    PRTransform CameraView;

    void Describe(Fields& fields) override;
    virtual void OnSpawned();
    virtual void Reset() {}

    // It answers whether it takes the focus.
    virtual bool OnGainFocus();
    virtual void OnLoseFocus() { _hasFocus = false; }
    virtual bool CanSelect() { return false; }
    virtual void OnTap() {}
    virtual void ShowUI(bool show) { _UIActive = show; }
    virtual void OnDespawned() { engine::CancelTweens(&Object()); }

    // It loses the focus as soon as it can.
    void RequestLoseFocus() { _requestLoseFocus = true; }
    bool HasFocus() const { return _hasFocus; }

protected:
    bool _hasFocus = false, _UIActive = true, _requestLoseFocus = false;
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
