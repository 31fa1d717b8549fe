/*
 * Lets the engine reach a tappable place's spawn hooks by name, and passes a touch from a collider
 * to the MapNode found on its own object or above.
 */
#include "world/touch/map_node.h"
#include "core/constants/layers.h"
#include "engine/render/layers.h"

static const Register<MapNode> registered("MapNode");
static const Register<NodeCollider> collider("NodeCollider");

void MapNode::Describe(Fields& fields) {
    ENGINE_FIELDS(CameraView);
    fields("OnSpawned", &MapNode::OnSpawned);
    fields("OnDespawned", &MapNode::OnDespawned);
}
void MapNode::OnSpawned() {
    _hasFocus = false;
    _UIActive = true;
    Object().SetLayer(engine::Layers->Object(GameConst::UL_WORLD));
}
bool MapNode::OnGainFocus() {
    _hasFocus = true;
    return true;
}

void NodeCollider::Describe(Fields& fields) { fields("OnTouchDown", &NodeCollider::OnTouchDown); }
void NodeCollider::OnCreated() {
    _node = Object().FindAbove<MapNode>(Self::Include, Hidden::Include);
    // Without a node the collider has nothing to serve and switches itself off. OnTouchDown checks
    // again, so a touch that still arrives does nothing.
    if (!_node) SetEnabled(false);
}
void NodeCollider::OnTouchDown() {
    if (_node) _node->OnTap();
}
