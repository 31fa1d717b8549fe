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
    // every component remembers its place in each
    enum Which { Updates, LateUpdates, FixedUpdates, OfClass };
    void Add(Component& component, Which which);
    void Remove(Component& component, Which which);
    // the gaps, when there are many
    void Close(Which which);
    std::vector<Component*> items;
    std::size_t gaps = 0;
};

// The components of one priority that want the same per-frame hook. Chained by priority: a walk may meet new ones.
struct Turn {
    int priority;
    ComponentList components;
    std::unique_ptr<Turn> next;
};

// What the scene keeps about a class of components.
struct ComponentClass {
    const Type* type = nullptr;
    // it is a Placement
    bool places = false;
    ComponentList all;
    // by ComponentList::Which; null: the class lacks that hook
    ComponentList* turns[3] = {};
};

// Objects by their name or tag, equal ones in creation order.
struct TextIndex {
    using Link = SceneObject::Link;
    TextIndex(Link SceneObject::*link, std::string SceneObject::*text) : _link(link), _text(text), _slots(1024) {}
    void Add(SceneObject& object);
    void Remove(SceneObject& object);
    // active or not, doomed or not
    SceneObject* First(std::string_view text) const;
    SceneObject* Next(const SceneObject& object) const;

private:
    struct Slot {
        SceneObject *first = nullptr, *last = nullptr;
    };
    SceneObject* Match(SceneObject* from, std::size_t hash, std::string_view text) const;
    void Insert(Slot& slot, SceneObject& object);
    void Grow();
    Link SceneObject::*_link;
    std::string SceneObject::*_text;
    // a power of two
    std::vector<Slot> _slots;
    std::size_t _count = 0;
};

struct World {
    World();
    ~World();

    // Trees that were built aside.
    static SceneObject* Build(std::string name, SceneObject* parent);
    static Component* Build(SceneObject& object, const Type& type);
    static void Discard(SceneObject& root);

    // Coming into the scene.
    // false: shutting down, the parent is gone or is being destroyed
    static bool MayEnter(const Ref<SceneObject>& parent);
    void Link(SceneObject& object, SceneObject* parent);
    void Unlink(SceneObject& object);
    // known from now on, with all below it; its hooks wait for SwitchOn
    void Enter(SceneObject& root);
    void Enter(Component& component);

    // Activity. What calls hooks is the last thing that its caller does: they may have changed everything.
    void SwitchOn(SceneObject* const* roots, std::size_t count);
    void SwitchOn(Component& component);
    // gives it the enable or disable hook that it is owed
    void Settle(Component& component);
    // its own flag or its parent changed
    void FollowActive(SceneObject& object);
    static bool SpreadActive(SceneObject& object);
    void AwaitStart(Component& component);

    // Going.
    void Doom(SceneObject& object);
    void Doom(Component& component);
    // it was doomed or has a new parent
    void FollowDoom(SceneObject& object);
    void FollowDoom(Component& component);
    // with all that their hooks doom
    void TakeDoomed();
    void TakeNow(SceneObject& object);
    void Take(SceneObject& root);
    void Take(Component& component);
    void End(Component& component);
    // of those that are there now; false: there was none
    bool TakeRoots(bool (*goes)(const SceneObject& root));
    // frees the memory of what was taken. Never while a callback may still run on it
    void Bury();
    void ForgetDead();

    // The frame.
    void RunStarts();
    void RunFixedUpdates();
    void RunUpdates();
    void RunLateUpdates();
    template <void (Component::*hook)()> void Run(ComponentList::Which which, const char* name);
    // every component whose created hook has run
    void Tell(void (*tell)(Component& component), const char* hook);

    void Deliver(Component& component, std::string_view operation, const Argument& argument);

    template <class F> void Call(Component& component, const char* hook, F call) {
        calling++;
        try {
            call();
        } catch (...) {
            LogFailure(component, hook);
        }
        calling--;
    }
    [[gnu::cold]] static void LogFailure(Component& component, const char* hook);

    // doomed ones too, until they are gone
    std::vector<SceneObject*> roots;
    TextIndex names{&SceneObject::_byName, &SceneObject::_name}, tags{&SceneObject::_byTag, &SceneObject::_tag};
    std::unordered_map<const Type*, ComponentClass> classes;
    // in the order in which they were first used
    std::vector<ComponentClass*> classList;
    struct Fitting {
        // of the class list
        std::size_t seen = 0;
        std::vector<ComponentClass*> classes;
    };
    // which classes a search for a type finds
    std::unordered_map<const std::type_info*, Fitting> fitting;
    const std::vector<ComponentClass*>& ClassesOf(const std::type_info& wanted);
    std::unique_ptr<Turn> turns[3];

    struct Doomed {
        Ref<SceneObject> object;
        Ref<Component> component;
    };
    std::vector<Doomed> doomed;
    // thinned: lost a child
    std::vector<SceneObject*> deadObjects, thinned;
    std::vector<Component*> deadComponents;
    // wait for their start hook
    std::vector<Component*> starting;
    bool startingHasDead = false, rootsThinned = false;
    // hooks that are running, but for the updates of a frame
    int calling = 0;
    // disable and destroy hooks among them
    int ending = 0;

    int lastId = 0;
    std::uint32_t lastOrder = 0, walk = 0;

    // What a walk meets. All walks share one stack of memory, so that none allocates once warm.
    struct Step {
        SceneObject* object;
        // null: the object itself
        Component* component;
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

// A tree as it stood when the walk began: hooks may do with it what they like. Its memory stays while any hook runs.
class TreeWalk {
public:
    enum Which { Whole, Active, Undoomed };
    TreeWalk() : _begin(Scene->steps.size()) {}
    TreeWalk(SceneObject& root, Which which) : TreeWalk() { Add(root, which); }
    TreeWalk(const TreeWalk&) = delete;
    ~TreeWalk() { Scene->steps.resize(_begin); }
    // parents first, each followed by its components
    void Add(SceneObject& object, Which which);
    void AddParts(SceneObject& object);
    // as long as no later walk runs
    std::size_t Count() const { return Scene->steps.size() - _begin; }
    World::Step& operator[](std::size_t index) const { return Scene->steps[_begin + index]; }

private:
    std::size_t _begin;
};
}
