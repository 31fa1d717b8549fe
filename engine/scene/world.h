#pragma once
#include "engine/base/log.h"
#include "engine/scene/component.h"
#include <memory>
#include <unordered_map>

// How the scene keeps its objects and components. For engine/scene itself; all others see object.h and component.h.

namespace engine {

// Components in creation order. What leaves during a walk leaves a gap, so that no walk misses or repeats its
// neighbours.
struct ComponentList {
    // Every component remembers its place in each of these lists.
    enum Which { Updates, LateUpdates, FixedUpdates, OfClass };

    void Add(Component& component, Which which);
    void Remove(Component& component, Which which);

    // Closes the gaps when there are many.
    void Close(Which which);

    std::vector<Component*> items;
    std::size_t gaps = 0;
};

// The components of one priority that want the same per-frame hook. Chained by priority: a walk may meet new ones.
struct HookTurn {
    int priority;
    ComponentList components;
    std::unique_ptr<HookTurn> next;
};

// What the scene keeps about a class of components.
struct ComponentClass {
    const Type* type = nullptr;

    // Its components are Placements.
    bool places = false;

    ComponentList all;

    // Where its components take their turn, by ComponentList::Which. Null where the class lacks that hook.
    ComponentList* turns[3] = {};
};

// Objects by their name or tag, equal ones in creation order.
struct TextIndex {
    using Link = SceneObject::Link;
    TextIndex(Link SceneObject::*link, std::string SceneObject::*text) : _link(link), _text(text), _slots(1024) {}

    void Add(SceneObject& object);
    void Remove(SceneObject& object);

    // The objects with a text, active or not, doomed or not.
    SceneObject* First(std::string_view text) const;
    SceneObject* Next(const SceneObject& object) const;

private:
    struct Slot {
        SceneObject* first = nullptr;
        SceneObject* last = nullptr;
    };

    SceneObject* Match(SceneObject* from, std::size_t hash, std::string_view text) const;
    void Insert(Slot& slot, SceneObject& object);
    void Grow();

    Link SceneObject::*_link;
    std::string SceneObject::*_text;

    // Their number is a power of two.
    std::vector<Slot> _slots;
    std::size_t _count = 0;
};

class TreeWalk;

// The scene: all objects and components, and what happens to them in a frame.
struct World {
    World();
    ~World();

    // Trees that are built aside.
    static SceneObject* Build(std::string name, SceneObject* parent);
    static Component* Build(SceneObject& object, const Type& type);
    static void Discard(SceneObject& root);

    // Calls for each component or child, which must stay where they are meanwhile. Doomed ones don't count.
    template <class F> static void ForEachPart(const SceneObject& object, F call) {
        for (Component* part : object._components)
            if (!(part->_state & Component::DoomedItself)) call(*part);
    }
    template <class F> static void ForEachChild(const SceneObject& object, F call) {
        for (SceneObject* child : object._children)
            if (!child->_doomed) call(*child);
    }

    // Makes room for as many components and children as another object has.
    static void MakeRoom(SceneObject& object, const SceneObject& like) {
        object._components.reserve(like._components.size());
        object._children.reserve(like._children.size());
    }

    // Whether something may come into the scene below a parent. Not when shutting down, nor when the parent is gone or
    // is being destroyed.
    static bool MayEnter(const Ref<SceneObject>& parent);

    void Link(SceneObject& object, SceneObject* parent);
    void Unlink(SceneObject& object);

    // The scene knows it from now on, with all below it. Its hooks wait for SwitchOn.
    void Enter(SceneObject& root);
    void Enter(Component& component);

    // Calls the created and enable hooks of what is active. Whoever calls this does so last, since hooks may change
    // everything. The same goes for the next two.
    void SwitchOn(SceneObject* const* roots, std::size_t count);
    void SwitchOn(Component& component);

    // Calls the enable or disable hook that a component is owed.
    void Settle(Component& component);

    // Called when an object's own flag or its parent changed.
    void FollowActive(SceneObject& object);

    // Brings ActiveInTree up to date in a tree, without hooks. False when nothing changed.
    static bool SpreadActive(SceneObject& object);

    void AwaitStart(Component& component);

    // Marks what goes at the end of the frame.
    void Doom(SceneObject& object);
    void Doom(Component& component);

    // Called when something was doomed or has a new parent.
    void FollowDoom(SceneObject& object);
    void FollowDoom(Component& component);

    // Takes all that is doomed out of the scene, with all that the hooks doom meanwhile.
    void TakeDoomed();

    // Dooms an object and takes it at once, unless disable or destroy hooks are running.
    void TakeNow(SceneObject& object);

    // Calls the last hooks of a tree or a component and ends it. Its memory stays until Bury.
    void Take(SceneObject& root);
    void Take(const TreeWalk& trees);
    void Take(Component& component);
    void End(Component& component);

    // Takes those of the present root objects that `goes` picks. False when there was none.
    bool TakeRoots(bool (*goes)(const SceneObject& root));

    // Takes everything, as if it were one tree.
    void TakeAll();

    // Frees the memory of what was taken. Never call it while a callback may still run on that.
    void Bury();
    void ForgetDead();

    // The hooks of a frame.
    void RunStarts();
    void RunFixedUpdates();
    void RunUpdates();
    void RunLateUpdates();
    template <void (Component::*hook)()> void Run(ComponentList::Which which, const char* name);

    // Calls every component whose created hook has run.
    void Tell(void (*tell)(Component& component), const char* hook);

    // Calls an operation of a component, if it knows one of that name.
    void Deliver(Component& component, std::string_view operation, const Argument& argument);

    // Runs a hook. A failure is logged and goes no further.
    template <class F> void Call(Component& component, std::string_view hook, F call) {
        calling++;
        try {
            call();
        } catch (...) {
            LogFailure(component, hook);
        }
        calling--;
    }
    [[gnu::cold]] static void LogFailure(Component& component, std::string_view hook);

    // Doomed ones too, until they are gone.
    std::vector<SceneObject*> roots;

    TextIndex names{&SceneObject::_byName, &SceneObject::_name};
    TextIndex tags{&SceneObject::_byTag, &SceneObject::_tag};

    // The classes of components, also in the order in which they were first used.
    std::unordered_map<const Type*, ComponentClass> classes;
    std::vector<ComponentClass*> classList;

    // Which classes a search for a type finds, among the first `seen` of the class list.
    struct Fitting {
        std::size_t seen = 0;
        std::vector<ComponentClass*> classes;
    };
    std::unordered_map<const std::type_info*, Fitting> fitting;
    const std::vector<ComponentClass*>& ClassesOf(const std::type_info& wanted);

    // The first turn of each per-frame hook, by ComponentList::Which.
    std::unique_ptr<HookTurn> turns[3];

    // What was doomed: an object or a component.
    struct Doomed {
        Ref<SceneObject> object;
        Ref<Component> component;
    };
    std::vector<Doomed> doomed;

    // What was taken and waits for Bury.
    std::vector<SceneObject*> deadObjects;
    std::vector<Component*> deadComponents;

    // Parents that lost a child whose place in their list is still to be closed, and whether the roots have such
    // places.
    std::vector<SceneObject*> thinned;
    bool rootsThinned = false;

    // Components that wait for their start hook, and whether some of them are dead.
    std::vector<Component*> starting;
    bool startingHasDead = false;

    // How many hooks are running now, without the updates of a frame. Disable and destroy hooks count in both.
    int calling = 0;
    int ending = 0;

    int lastId = 0;
    std::uint32_t lastOrder = 0;

    // Another number whenever something comes, goes, is shown or hidden, or has another place in its tree. Until then
    // whoever walks the scene in each frame may keep what was found.
    static inline std::uint32_t shape = 1;

    // The number of the present walk over start or update hooks.
    std::uint32_t walk = 0;

    // What a walk meets. All walks share one stack of memory, so that none allocates once warm.
    struct Step {
        SceneObject* object;

        // Null for the step to the object itself.
        Component* component;

        // SwitchOn calls its created hook.
        bool waking = false;
    };
    std::vector<Step> steps;

    // Where a component's interfaces lie in it, for the pairs of classes that were asked for last.
    struct CastEntry {
        const Type* type = nullptr;
        const std::type_info* wanted = nullptr;
        std::ptrdiff_t offset = 0;
    };
    CastEntry casts[1024];
};
inline constinit Global<World> Scene;

// Calls for all components of a class, hidden and doomed ones too.
template <class T, class F> void ForAll(F call) {
    for (ComponentClass* known : Scene->ClassesOf(typeid(T)))
        for (Component* component : known->all.items)
            if (component) call(static_cast<T&>(*component));
}

// A tree as it stood when the walk began: hooks may do with it what they like. Its memory stays while any hook runs.
class TreeWalk {
public:
    enum Which { Whole, Active, Undoomed };

    TreeWalk() : _begin(Scene->steps.size()) {}
    TreeWalk(SceneObject& root, Which which) : TreeWalk() { Add(root, which); }
    TreeWalk(const TreeWalk&) = delete;
    ~TreeWalk() { Scene->steps.resize(_begin); }

    // Adds a tree, parents first, each followed by its components. AddParts adds only an object's components.
    void Add(SceneObject& object, Which which);
    void AddParts(SceneObject& object);

    // How many steps there are. It may be asked only while no later walk runs.
    std::size_t Count() const { return Scene->steps.size() - _begin; }

    World::Step& operator[](std::size_t index) const { return Scene->steps[_begin + index]; }

private:
    std::size_t _begin;
};
}
