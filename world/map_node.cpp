/*
 * Looks the node up once, on creation, hidden objects included; a collider that finds none
 * switches itself off.
 */
#include "world/map_node.h"

static const Register<MapNode> registered("MapNode");
static const Register<NodeCollider> collider("NodeCollider");

void NodeCollider::Describe(Fields& fields) { fields("OnTouchDown", &NodeCollider::OnTouchDown); }
void NodeCollider::OnCreated() {
    _node = Object().FindAbove<MapNode>(Self::Include, Hidden::Include);
    if (!_node) SetEnabled(false);
}
void NodeCollider::OnTouchDown() {
    if (_node) _node->OnTap();
}
