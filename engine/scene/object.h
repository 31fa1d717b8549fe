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

// What stays the same when an object gets a new parent. With WorldScale, position and rotation become zero.
enum class Keep { WorldPose, LocalValues, WorldScale };

// Whether a search sees inactive objects.
enum class Hidden { Skip, Include };

// Whether a search sees the object that it starts from.
enum class Self { Skip, Include };

// A component that gives its object a place in that of its parent, as a rectangle of the interface does.
class Placement {
public:
    // Called when the object came into the scene or has a new parent, or when the parent's placement changed.
    virtual void Follow() = 0;

    // Called when the object's local position was set.
    virtual void OnMoved() = 0;

    // See SceneObject::WrittenPosition.
    virtual Vector3 WrittenPosition() const = 0;
    virtual void SetWrittenPosition(Vector3 position) = 0;

protected:
    ~Placement() = default;
};

// A component that moves parts of its tree for a while, as an animator does. A copy of the tree begins without that.
class PartMover {
public:
    // Called on the root of a copy that is still built aside.
    virtual void UndoInCopy(SceneObject& copy, const SceneObject& original) const = 0;

protected:
    ~PartMover() = default;
};

// A node of the scene: a name, a pose, components and children. Made by Make, AddChild or a template, destroyed by
// Destroy.
class SceneObject final : public Owner {
public:
    // None while shutting down, or when the parent is being destroyed.
    static Ref<SceneObject> Make(std::string name, Ref<SceneObject> parent = {});
    Ref<SceneObject> AddChild(std::string name) { return Make(std::move(name), this); }

    // A number that is unique in the run and never reused.
    int Id() const { return _id; }

    const std::string& Name() const { return _name; }
    void SetName(std::string name);
    const std::string& Tag() const { return _tag; }
    void SetTag(std::string tag);

    // Which cameras and picks see the object. One that was given none has the layer of the parent below which it was
    // made, and keeps it under another. SetLayerBelow sets the layer of its whole tree.
    int Layer() const { return _layer; }
    bool HasOwnLayer() const { return _hasOwnLayer; }
    void SetLayer(int layer) {
        _layer = layer;
        _hasOwnLayer = true;
    }
    void SetLayerBelow(int layer);

    // Hands a layer down to the object and all below it that have none of their own.
    void InheritLayer(int layer);

    // A persistent object stays, with all below it, when the scene is replaced.
    bool Persistent() const { return _persistent; }
    void SetPersistent(bool persistent) { _persistent = persistent; }

    // Raised by a pool at every spawn and despawn.
    std::uint32_t SpawnNumber() const { return _spawn; }
    void RaiseSpawnNumber() { _spawn++; }

    // The object's own flag, and whether all above it are active too.
    bool Active() const { return _active; }
    bool ActiveInTree() const { return _activeInTree; }
    void SetActive(bool active);

    // How often it has become inactive in the tree.
    std::uint32_t TimesHidden() const { return _timesHidden; }

    // Whether it or something above it was destroyed this frame.
    bool Doomed() const { return _gone; }

    // The tree. Doomed children are not counted.
    Ref<SceneObject> Parent() const { return _parent; }

    // Makes it the last child of a parent. Nothing happens when that would close a circle.
    void SetParent(Ref<SceneObject> parent, Keep keep = Keep::WorldPose);

    // Whether it is below another object, at any depth. An object is not below itself.
    bool IsBelow(Ref<SceneObject> ancestor) const;

    // Its place among its parent's children. An index beyond the last means the last.
    int SiblingIndex() const;
    void SetSiblingIndex(int index);

    int ChildCount() const { return int(_children.size()) - _doomedChildren; }
    Ref<SceneObject> Child(int index) const;
    std::vector<Ref<SceneObject>> Children() const;

    // Finds direct children by name and deeper ones by "A/B", hidden ones too.
    Ref<SceneObject> Child(std::string_view path) const;

    // The pose. Where a parent is scaled to 0, world values are set as if it had the scale 1, so that things are in
    // place when it grows.
    Vector3 LocalPosition() const { return _position; }
    void SetLocalPosition(Vector3 position);
    Quaternion LocalRotation() const { return _rotation; }
    void SetLocalRotation(Quaternion rotation);

    // Angles from 0 to 360, but after SetLocalAngles just what was set.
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

    // The scale along the object's own axes.
    Vector3 WorldScale() const;

    const Matrix4& ToWorld() const;
    Vector3 ToWorld(Vector3 localPoint) const;
    Vector3 ToLocal(Vector3 worldPoint) const;

    // The component that places this object, if there is one. Null in trees that were built aside.
    Placement* GetPlacement() const { return _placement; }
    void PlaceChildren() const;

    // The position as templates and clips write it: the local one, or counted from where a placement puts the object.
    Vector3 WrittenPosition() const { return _placement ? _placement->WrittenPosition() : _position; }
    void SetWrittenPosition(Vector3 position) {
        if (_placement)
            _placement->SetWrittenPosition(position);
        else
            SetLocalPosition(position);
    }

    // Adds a component of a registered class.
    template <class T> Ref<T> Add();
    Ref<Component> Add(const Type& type);

    // Components of this object: the first that is a T, all that are, and all of any class. T may be a base class or an
    // interface. Its header includes component.h, where these templates are defined.
    template <class T> Ref<T> Find() const;
    template <class T> std::vector<Ref<T>> FindAll() const;
    std::vector<Ref<Component>> Components() const;

    // The first in the direct children.
    template <class T> Ref<T> FindInChildren(Hidden hidden = Hidden::Skip) const;

    // In the tree below, depth first, in child order.
    template <class T> Ref<T> FindBelow(Self self = Self::Include, Hidden hidden = Hidden::Skip) const;
    template <class T> std::vector<Ref<T>> FindAllBelow(Self self = Self::Include, Hidden hidden = Hidden::Skip) const;

    // The nearest in the parents.
    template <class T> Ref<T> FindAbove(Self self = Self::Include, Hidden hidden = Hidden::Include) const;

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
        SceneObject* previous = nullptr;
        SceneObject* next = nullptr;
        std::size_t hash = 0;
    };

    SceneObject* _parent = nullptr;

    // Doomed ones too, until they are gone.
    std::vector<SceneObject*> _children;
    std::vector<Component*> _components;

    Placement* _placement = nullptr;
    int _doomedChildren = 0;
    int _id = 0;
    int _layer = 0;
    std::uint32_t _spawn = 0;
    std::uint32_t _timesHidden = 0;
    bool _active = true;
    bool _activeInTree = true;

    // False for an object that was built aside.
    bool _inScene = false;

    bool _persistent = false;

    // Whether it was destroyed itself, and whether it or something above it was.
    bool _doomed = false;
    bool _gone = false;

    // Its disable and destroy hooks run or have run.
    bool _closed = false;

    // It lost a child whose place in the list is still to be closed.
    bool _thinned = false;

    // _angles holds what SetLocalAngles was given.
    bool _anglesSet = false;

    // _toWorld is up to date. Then that of all above it is, too.
    mutable bool _poseKnown = false;

    bool _hasOwnLayer = false;

    Vector3 _position;
    Vector3 _scale{1, 1, 1};
    Vector3 _angles;
    Quaternion _rotation;
    mutable Matrix4 _toWorld;
    std::string _name;
    std::string _tag;
    Link _byName;
    Link _byTag;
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

// Destroys an object later, by a timer that no cancelling of tweens stops.
void DestroyAfter(Ref<SceneObject> object, float seconds);

// Destroys it at once, for the few that build a successor right away.
void DestroyNow(Ref<SceneObject> object);
}
