/*
 * Implements the tree of scene objects, their poses, and the ways to add components, send
 * operations and destroy. An object is either in the scene, whose roots, names and tags Scene
 * keeps, or in a tree built aside, and SetParent doesn't mix the two. Doomed objects stay among
 * their siblings for a while, so lookups of children and sibling indices pass over them. The world
 * matrix is computed when asked for and kept until a change of pose marks it unknown, together
 * with those below.
 */
#include "engine/scene/object.h"
#include "engine/base/log.h"
#include "engine/scene/world.h"
#include <algorithm>
#include <cmath>

namespace engine {

Ref<SceneObject> SceneObject::Make(std::string name, Ref<SceneObject> parent) {
    if (!World::MayEnter(parent)) return {};
    // In a tree that was built aside, the object is only built under its parent. It is neither
    // linked to the scene nor entered.
    if (parent && !parent->_inScene) return World::Build(std::move(name), parent.Get());
    SceneObject* object = World::Build(std::move(name), nullptr);
    if (parent) object->_layer = parent->_layer;
    Scene->Link(*object, parent.Get());
    Scene->Enter(*object);
    return object;
}

void SceneObject::SetName(std::string name) {
    // Taken out while it still has the old name, and put back under the new one.
    if (_inScene) Scene->names.Remove(*this);
    _name = std::move(name);
    if (_inScene) Scene->names.Add(*this);
}
void SceneObject::SetTag(std::string tag) {
    // Objects with an empty tag are not in the index, so there is nothing to take out.
    if (_inScene && !_tag.empty()) Scene->tags.Remove(*this);
    _tag = std::move(tag);
    if (_inScene && !_tag.empty()) Scene->tags.Add(*this);
}

void SceneObject::SetLayerBelow(int layer) {
    SetLayer(layer);
    for (SceneObject* child : _children) child->SetLayerBelow(layer);
}
void SceneObject::InheritLayer(int layer) {
    // An object with a layer of its own also shields everything below it.
    if (_hasOwnLayer || _layer == layer) return;
    _layer = layer;
    for (SceneObject* child : _children) child->InheritLayer(layer);
}

void SceneObject::SetActive(bool active) {
    if (_active == active) return;
    _active = active;
    if (!_closed) Scene->FollowActive(*this);
}

// ---- The tree

void SceneObject::SetParent(Ref<SceneObject> parent, Keep keep) {
    SceneObject* to = parent.Get();
    // The wanted parent is gone.
    if (!to && parent.Raw()) return;
    // A parent from its own subtree is refused, since that would close the tree into a circle.
    if (_closed || (to && to->_closed) || to == this || (to && to->IsBelow(this))) return;
    // Trees that were built aside come into the scene only as a whole.
    if (to ? to->_inScene != _inScene : !_inScene) return;
    // WorldScale goes on even under the same parent, because it also resets the local position and
    // rotation.
    if (to == _parent && keep != Keep::WorldScale) return;

    // These depend on the old parent, so they are read before the move.
    Vector3 position = Position();
    Vector3 scale = WorldScale();
    Quaternion rotation = Rotation();
    if (to != _parent) {
        Scene->Unlink(*this);
        Scene->Link(*this, to);
        if (_placement) _placement->Follow();
    }
    if (keep == Keep::WorldPose) {
        SetPosition(position);
        SetRotation(rotation);
    } else if (keep == Keep::WorldScale) {
        SetLocalPosition({});
        SetLocalRotation({});
    }
    // The scale comes after the rotation, since ScaleFor measures the parent's stretch along the
    // object's turned axes.
    if (keep != Keep::LocalValues) SetLocalScale(ScaleFor(scale));
    Scene->FollowDoom(*this);
    // This comes last, since its hooks may do anything.
    Scene->FollowActive(*this);
}

bool SceneObject::IsBelow(Ref<SceneObject> ancestor) const {
    SceneObject* wanted = ancestor.Get();
    // The search starts at the parent, so an object is not below itself.
    for (SceneObject* object = _parent; object && wanted; object = object->_parent)
        if (object == wanted) return true;
    return false;
}

int SceneObject::SiblingIndex() const {
    if (!_parent && !_inScene) return 0;
    int index = 0;
    for (SceneObject* sibling : _parent ? _parent->_children : Scene->roots) {
        if (sibling == this) break;
        if (!sibling->_doomed) index++;
    }
    return index;
}

void SceneObject::SetSiblingIndex(int index) {
    if (_closed || (!_parent && !_inScene)) return;
    auto& siblings = _parent ? _parent->_children : Scene->roots;
    // Taken out first, so that the index counts only the others.
    std::erase(siblings, this);
    // Doomed siblings don't count, and it stands behind those that it meets.
    auto place = siblings.begin();
    // With A, a doomed X and B, index 1 passes A, then X, and inserts before B. A negative index
    // works like 0, and one that is too large leads to the end.
    while (place != siblings.end() && (index > 0 || (*place)->_doomed)) {
        if (!(*place)->_doomed) index--;
        ++place;
    }
    siblings.insert(place, this);
    World::shape++;
}

Ref<SceneObject> SceneObject::Child(int index) const {
    if (index < 0 || index >= ChildCount()) return {};
    // Without doomed children the index fits the list directly and no search is needed.
    if (!_doomedChildren) return _children[std::size_t(index)];
    for (SceneObject* child : _children) {
        if (child->_doomed) continue;
        if (index == 0) return child;
        index--;
    }
    return {};
}

Ref<SceneObject> SceneObject::Child(std::string_view path) const {
    for (SceneObject* child : _children) {
        const std::string& name = child->_name;
        // Siblings may share a name and names may contain slashes, so a match that leads nowhere
        // goes on to the next sibling. "a/b" finds a child called "a/b" or the child "b" of "a",
        // whichever comes first.
        if (child->_doomed || !path.starts_with(name)) continue;
        if (path.size() == name.size()) return child;
        if (path[name.size()] != '/') continue;
        if (Ref<SceneObject> found = child->Child(path.substr(name.size() + 1))) return found;
    }
    return {};
}

std::vector<Ref<SceneObject>> SceneObject::Children() const {
    std::vector<Ref<SceneObject>> all;
    all.reserve(std::size_t(ChildCount()));
    for (SceneObject* child : _children)
        if (!child->_doomed) all.emplace_back(child);
    return all;
}

// ---- The pose

void SceneObject::PoseChanged() {
    // Computing a matrix also computes those of all parents. When this one is unknown, those below
    // are unknown too, and the walk can stop.
    if (!_poseKnown) return;
    _poseKnown = false;
    for (SceneObject* child : _children) child->PoseChanged();
}

void SceneObject::SetLocalPosition(Vector3 position) {
    _position = position;
    if (_placement) _placement->OnMoved();
    PoseChanged();
}
void SceneObject::PlaceChildren() const {
    for (SceneObject* child : _children)
        if (child->_placement) child->_placement->Follow();
}
void SceneObject::SetLocalScale(Vector3 scale) {
    _scale = scale;
    PoseChanged();
}
void SceneObject::SetLocalRotation(Quaternion rotation) {
    float length = std::sqrt(rotation.x * rotation.x + rotation.y * rotation.y + rotation.z * rotation.z +
                             rotation.w * rotation.w);
    // Written as a negation so that NaN ends here as well as zero. Both give the default rotation.
    if (!(length > 0))
        rotation = {};
    else if (std::abs(length - 1) > 1e-6f)
        rotation = {rotation.x / length, rotation.y / length, rotation.z / length, rotation.w / length};
    // When nothing changes, the angles stay as they were set.
    if (rotation == _rotation) return;
    _rotation = rotation;
    _anglesSet = false;
    PoseChanged();
}
void SceneObject::SetLocalAngles(Vector3 degrees) {
    // Brings an angle into the range from 0 to below 360: -90 becomes 270 and 720 becomes 0. A
    // tiny negative angle plus 360 can round to 360 itself, which the last check turns into 0.
    auto turned = [](float angle) {
        angle = std::fmod(angle, 360.f);
        if (angle < 0) angle += 360;
        return angle < 360 ? angle : 0.f;
    };
    // This may clear _anglesSet, so the angles are stored after it. They are kept because ToAngles
    // could give other angles for the same rotation.
    SetLocalRotation(FromAngles(degrees));
    _angles = {turned(degrees.x), turned(degrees.y), turned(degrees.z)};
    _anglesSet = true;
}
Vector3 SceneObject::LocalAngles() const { return _anglesSet ? _angles : ToAngles(_rotation); }

const Matrix4& SceneObject::ToWorld() const {
    if (_poseKnown) return _toWorld;
    _toWorld = Matrix4::Pose(_position, _rotation, _scale);
    // The parent's matrix stands on the left, so a point goes through the object's own pose first.
    if (_parent) _toWorld = _parent->ToWorld() * _toWorld;
    _poseKnown = true;
    return _toWorld;
}

// Turns and stretches a vector by a matrix, without the matrix's position.
static Vector3 Along(const Matrix4& matrix, Vector3 v) {
    // The matrix is stored by columns: the first three numbers are where the x axis goes, and 12
    // to 14 hold the position.
    const float* m = matrix.m;
    return {m[0] * v.x + m[4] * v.y + m[8] * v.z, m[1] * v.x + m[5] * v.y + m[9] * v.z,
            m[2] * v.x + m[6] * v.y + m[10] * v.z};
}

// Divides by a scale. A scale of 0 counts as 1.
static float OverScale(float value, float scale) { return std::abs(scale) > 1e-6f ? value / scale : value; }

Vector3 SceneObject::ToWorld(Vector3 point) const {
    const Matrix4& matrix = ToWorld();
    return Along(matrix, point) + Vector3{matrix.m[12], matrix.m[13], matrix.m[14]};
}
Vector3 SceneObject::ToLocal(Vector3 point) const {
    // Undoes ToWorld from the outermost parent inwards, and in each object position, rotation and
    // then scale. For a root at (10, 0, 0) with scale 2, the point (14, 0, 0) becomes (2, 0, 0).
    if (_parent) point = _parent->ToLocal(point);
    point = Inverse(_rotation) * (point - _position);
    return {OverScale(point.x, _scale.x), OverScale(point.y, _scale.y), OverScale(point.z, _scale.z)};
}

Vector3 SceneObject::Position() const { return _parent ? ToWorld({}) : _position; }
void SceneObject::SetPosition(Vector3 position) { SetLocalPosition(_parent ? _parent->ToLocal(position) : position); }
Quaternion SceneObject::Rotation() const { return _parent ? _parent->Rotation() * _rotation : _rotation; }
void SceneObject::SetRotation(Quaternion rotation) {
    // Takes the parent's rotation off on the left, because Rotation() puts it there.
    SetLocalRotation(_parent ? Inverse(_parent->Rotation()) * rotation : rotation);
}
Vector3 SceneObject::Angles() const { return _parent ? ToAngles(Rotation()) : LocalAngles(); }
void SceneObject::SetAngles(Vector3 degrees) {
    if (_parent)
        SetRotation(FromAngles(degrees));
    else
        SetLocalAngles(degrees);
}

// How much the parent stretches each of the object's own axes.
static Vector3 Stretch(const SceneObject& parent, Quaternion local) {
    const Matrix4& matrix = parent.ToWorld();
    Quaternion world = parent.Rotation() * local;
    // Compares the stretched axis with the direction it would have by rotation alone. Under a
    // parent of scale (2, 1, 1), an object turned by 90 degrees about z has its y axis along the
    // parent's x, so y gets 2 and x gets 1.
    auto along = [&](Vector3 axis) { return Dot(Along(matrix, local * axis), world * axis); };
    return {along({1, 0, 0}), along({0, 1, 0}), along({0, 0, 1})};
}
Vector3 SceneObject::WorldScale() const { return _parent ? Scaled(Stretch(*_parent, _rotation), _scale) : _scale; }
Vector3 SceneObject::ScaleFor(Vector3 scale) const {
    if (!_parent) return scale;
    // The reverse of WorldScale: for a wanted 6 under a stretch of 2, the local scale is 3.
    Vector3 stretch = Stretch(*_parent, _rotation);
    return {OverScale(scale.x, stretch.x), OverScale(scale.y, stretch.y), OverScale(scale.z, stretch.z)};
}

// ---- Components

Ref<Component> SceneObject::AddNamed(const std::type_info& info) {
    if (const Type* type = Type::Of(info)) return Add(*type);
    Log->Error("A component was added whose class is not registered, to " + _name);
    return {};
}

Ref<Component> SceneObject::Add(const Type& type) {
    if (_closed) return {};
    Component* component = World::Build(*this, type);
    if (!component || !_inScene) return component;
    Scene->Enter(*component);
    // Taken before SwitchOn, whose hooks may destroy the component.
    Ref<Component> made = component;
    if (_activeInTree) Scene->SwitchOn(*component);
    return made;
}

std::vector<Ref<Component>> SceneObject::Components() const {
    std::vector<Ref<Component>> all;
    // This asks for DoomedItself and not Gone, so a component that is doomed only through its
    // object is still listed.
    for (Component* component : _components)
        if (!(component->_state & Component::DoomedItself)) all.emplace_back(component);
    return all;
}

static void SendTo(const TreeWalk& walk, std::string_view operation, const Argument& argument) {
    // The number of steps is fixed before the first delivery, since receivers may do anything. A
    // step without a component is passed over.
    std::size_t steps = walk.Count();
    for (std::size_t i = 0; i < steps; i++)
        if (Component* component = walk[i].component) Scene->Deliver(*component, operation, argument);
}
void SceneObject::Send(std::string_view operation) { Send(operation, Argument()); }
void SceneObject::SendBelow(std::string_view operation) { SendBelow(operation, Argument()); }
void SceneObject::Send(std::string_view operation, const Argument& argument) {
    TreeWalk walk;
    walk.AddParts(*this);
    SendTo(walk, operation, argument);
}
void SceneObject::SendBelow(std::string_view operation, const Argument& argument) {
    TreeWalk walk(*this, TreeWalk::Undoomed);
    SendTo(walk, operation, argument);
}

// ---- Destroying

void Destroy(Ref<SceneObject> object) {
    // The object is only doomed here. The Destroy phase of the frame takes what is doomed.
    if (object) Scene->Doom(*object);
}
void Destroy(Ref<Component> component) {
    if (component) Scene->Doom(*component);
}
void DestroyAfter(Ref<SceneObject> object, float seconds) {
    // The object owns the timer, and Destroy checks the reference again when the time comes. As in
    // CallIn, a period of -1 stands for a single call.
    if (object) Schedule->Timer(object, seconds, -1, [object] { Destroy(object); });
}
void DestroyNow(Ref<SceneObject> object) {
    // Unlike Destroy, this doesn't wait for the Destroy phase.
    if (object) Scene->TakeNow(*object);
}
}
