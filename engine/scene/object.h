#pragma once
#include "engine/base/math.h"
#include "engine/base/owner.h"
#include <memory>
#include <string>
#include <string_view>
#include <typeinfo>
#include <vector>

namespace engine {

class Component;
class SceneObject;
class Type;
struct Argument;

// What stays the same when an object gets a new parent.
// WorldScale: position and rotation become zero
enum class Keep { WorldPose, LocalValues, WorldScale };

// whether a search sees inactive objects
enum class Hidden { Skip, Include };
// whether it sees the object it starts from
enum class Self { Skip, Include };

// A component that gives its object a place in that of its parent, as a rectangle of the interface does.
class Placement {
public:
    // the object came into the scene or has a new parent, or the parent's placement changed
    virtual void Follow() = 0;
    // its local position was set
    virtual void OnMoved() = 0;
    // see SceneObject
    virtual Vector3 WrittenPosition() const = 0;
    virtual void SetWrittenPosition(Vector3 position) = 0;

protected:
    ~Placement() = default;
};

// A component that moves parts of its tree for a while, as an animator does. A copy of the tree begins without that.
class PartMover {
public:
    // the copy is still built aside
    virtual void UndoInCopy(SceneObject& copy, const SceneObject& original) const = 0;

protected:
    ~PartMover() = default;
};

// A node of the scene: a name, a pose, components and children. Made by Make, AddChild or a template, destroyed by
// Destroy.
class SceneObject final : public Owner {
public:
    // none while shutting down, or in a tree that is being destroyed
    static Ref<SceneObject> Make(std::string name, Ref<SceneObject> parent = {});
    Ref<SceneObject> AddChild(std::string name) { return Make(std::move(name), this); }

    // unique in the run, never reused
    int Id() const { return _id; }
    const std::string& Name() const { return _name; }
    void SetName(std::string name);
    const std::string& Tag() const { return _tag; }
    void SetTag(std::string tag);
    // the object layer: which cameras and picks see it
    int Layer() const { return _layer; }
    void SetLayer(int layer) { _layer = layer; }
    // of the whole tree
    void SetLayerBelow(int layer);
    bool Persistent() const { return _persistent; }
    // stays, with all below it, when the scene is replaced
    void SetPersistent(bool persistent) { _persistent = persistent; }
    // raised by a pool at every spawn and despawn
    std::uint32_t SpawnNumber() const { return _spawn; }
    void RaiseSpawnNumber() { _spawn++; }

    // its own flag
    bool Active() const { return _active; }
    bool ActiveInTree() const { return _activeInTree; }
    void SetActive(bool active);
    // how often it has become inactive in the tree
    std::uint32_t TimesHidden() const { return _timesHidden; }
    // it or something above it was destroyed this frame
    bool Doomed() const { return _gone; }

    // The tree. Doomed children are not counted.
    Ref<SceneObject> Parent() const { return _parent; }
    // as the last child; nothing happens when that would close a circle
    void SetParent(Ref<SceneObject> parent, Keep keep = Keep::WorldPose);
    // at any depth; an object is not below itself
    bool IsBelow(Ref<SceneObject> ancestor) const;
    int SiblingIndex() const;
    // beyond the last means the last
    void SetSiblingIndex(int index);
    int ChildCount() const { return int(_children.size()) - _doomedChildren; }
    Ref<SceneObject> Child(int index) const;
    // direct children by name, deeper ones by "A/B"; hidden ones too
    Ref<SceneObject> Child(std::string_view path) const;
    std::vector<Ref<SceneObject>> Children() const;

    // The pose. Where a parent is scaled to 0, world values are set as if it had the scale 1, so that things are in
    // place when it grows.
    Vector3 LocalPosition() const { return _position; }
    void SetLocalPosition(Vector3 position);
    Quaternion LocalRotation() const { return _rotation; }
    void SetLocalRotation(Quaternion rotation);
    // from 0 to 360; what was set, when angles were set
    Vector3 LocalAngles() const;
    void SetLocalAngles(Vector3 degrees);
    Vector3 LocalScale() const { return _scale; }
    void SetLocalScale(Vector3 scale);
    void SetLocalScale(float scale) { SetLocalScale({scale, scale, scale}); }
    Vector3 Position() const;
    void SetPosition(Vector3 position);
    Quaternion Rotation() const;
    void SetRotation(Quaternion rotation);
    Vector3 Angles() const;
    void SetAngles(Vector3 degrees);
    // along the object's own axes
    Vector3 WorldScale() const;
    const Matrix4& ToWorld() const;
    Vector3 ToWorld(Vector3 localPoint) const;
    Vector3 ToLocal(Vector3 worldPoint) const;

    // For a component that places its object.
    // null in trees that were built aside
    Placement* GetPlacement() const { return _placement; }
    void PlaceChildren() const;

    // The position as templates and clips write it: the local one, or counted from where a placement puts the object.
    Vector3 WrittenPosition() const { return _placement ? _placement->WrittenPosition() : _position; }
    void SetWrittenPosition(Vector3 position) {
        _placement ? _placement->SetWrittenPosition(position) : SetLocalPosition(position);
    }

    // Components. T may be a base class or an interface; its header includes component.h, where these are defined.
    // T is registered
    template <class T> Ref<T> Add();
    Ref<Component> Add(const Type& type);
    // the first here
    template <class T> Ref<T> Find() const;
    template <class T> std::vector<Ref<T>> FindAll() const;
    // direct children only
    template <class T> Ref<T> FindInChildren(Hidden hidden = Hidden::Skip) const;
    // depth first, in child order
    template <class T> Ref<T> FindBelow(Self self = Self::Include, Hidden hidden = Hidden::Skip) const;
    template <class T> std::vector<Ref<T>> FindAllBelow(Self self = Self::Include, Hidden hidden = Hidden::Skip) const;
    template <class T> Ref<T> FindAbove(Self self = Self::Include, Hidden hidden = Hidden::Include) const;
    std::vector<Ref<Component>> Components() const;

    // Calls a registered operation by name on all components here, or here and below, hidden ones included.
    void Send(std::string_view operation, const Argument& argument);
    void Send(std::string_view operation);
    void SendBelow(std::string_view operation, const Argument& argument);
    void SendBelow(std::string_view operation);

private:
    friend struct World;
    friend struct TextIndex;
    friend struct Search;
    friend class TreeWalk;
    SceneObject() = default;
    ~SceneObject() = default;
    Ref<Component> AddNamed(const std::type_info& type);
    void PoseChanged();
    Vector3 ScaleFor(Vector3 worldScale) const;

    // Its neighbours among the objects whose name, or tag, falls into the same slot of the index.
    struct Link {
        SceneObject *previous = nullptr, *next = nullptr;
        std::size_t hash = 0;
    };

    SceneObject* _parent = nullptr;
    // doomed ones too, until they are gone
    std::vector<SceneObject*> _children;
    std::vector<Component*> _components;
    Placement* _placement = nullptr;
    int _doomedChildren = 0;
    int _id = 0, _layer = 0;
    std::uint32_t _spawn = 0, _timesHidden = 0;
    bool _active = true, _activeInTree = true;
    // else it was built aside
    bool _inScene = false;
    bool _persistent = false;
    // itself; or something above it
    bool _doomed = false, _gone = false;
    // its disable and destroy hooks run or have run
    bool _closed = false;
    // lost a child whose place in the list is still to be closed
    bool _thinned = false;
    bool _anglesSet = false;
    // then that of all above it is known too
    mutable bool _poseKnown = false;
    Vector3 _position, _scale{1, 1, 1}, _angles;
    Quaternion _rotation;
    mutable Matrix4 _toWorld;
    std::string _name, _tag;
    Link _byName, _byTag;
};

// The search over all scenes, the earliest made first.
Ref<SceneObject> FindObject(std::string_view nameOrPath, Hidden hidden = Hidden::Skip);
std::vector<Ref<SceneObject>> FindObjects(std::string_view name, Hidden hidden = Hidden::Skip);
std::vector<Ref<SceneObject>> FindTagged(std::string_view tag, Hidden hidden = Hidden::Skip);
template <class T> Ref<T> FindComponent(Hidden hidden = Hidden::Skip);
template <class T> std::vector<Ref<T>> FindComponents(Hidden hidden = Hidden::Skip);
std::vector<Ref<SceneObject>> RootObjects();

// Dooms an object or a component. It goes at the end of the frame; for all others it is gone at once.
void Destroy(Ref<SceneObject> object);
void Destroy(Ref<Component> component);
// a timer that no cancelling of tweens stops
void DestroyAfter(Ref<SceneObject> object, float seconds);
// for the few that build a successor at once
void DestroyNow(Ref<SceneObject> object);
}
