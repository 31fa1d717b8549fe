/*
 * Keeps the objects and components of the running scene and calls their hooks. A tree is built
 * aside, linked to a parent or the roots, and entered, which gives it ids and puts its components
 * into lists by class and by hook. Switching on then calls the created hooks of a whole tree
 * before the first enable hook, and a component waits in a queue for its start before the update
 * walks take it. Hooks may change the tree at any moment, so walks fix their steps or counts
 * beforehand and check a component's state right before each call.
 */
#include "engine/scene/world.h"
#include "engine/scene/frame.h"
#include <algorithm>

namespace engine {

void ComponentList::Add(Component& component, Which which) {
    component._places[which] = std::uint32_t(items.size());
    items.push_back(&component);
}
// Leaves a null instead of closing up, so that the indexes of the others, and of a walk that is
// under way, stay right.
void ComponentList::Remove(Component& component, Which which) {
    items[component._places[which]] = nullptr;
    gaps++;
}
void ComponentList::Close(Which which) {
    // Closes up once more than a quarter is gaps: with 100 items, 25 gaps stay and 26 go. This
    // moves items and renumbers their places, so it must not happen while a walk stands in the
    // list.
    if (gaps * 4 <= items.size()) return;
    std::erase(items, nullptr);
    for (std::uint32_t i = 0; i < items.size(); i++) items[i]->_places[which] = i;
    gaps = 0;
}

void TreeWalk::AddParts(SceneObject& object) {
    for (Component* component : object._components) Scene->steps.push_back({&object, component});
}
// Lists an object, then its components, then its children, depth first. The first object isn't
// tested against `which`; the caller has to do that. Steps go into one list shared by all walks,
// so a hook that starts another walk can make it grow.
void TreeWalk::Add(SceneObject& object, Which which) {
    Scene->steps.push_back({&object, nullptr});
    AddParts(object);
    for (SceneObject* child : object._children) {
        if (child->_closed) continue;
        if (which == Active && !child->_activeInTree) continue;
        if (which == Undoomed && child->_doomed) continue;
        Add(*child, which);
    }
}

World::World() { shape++; }
World::~World() {
    // Discard leaves the list of roots alone, which this loop relies on.
    for (SceneObject* root : roots) Discard(*root);
    for (Component* component : deadComponents) delete component;
    for (SceneObject* object : deadObjects) delete object;
}

void World::LogFailure(Component& component, std::string_view hook) {
    Log->Exception(std::string(component._type->Name()) + "." + std::string(hook));
}

// ---- Trees built aside

SceneObject* World::Build(std::string name, SceneObject* parent) {
    // Only the parent learns of the new object. It gets no id and enters no list of names or tags
    // until Enter, and no hook is called for it.
    auto* object = new SceneObject;
    object->_name = std::move(name);
    if (parent) {
        object->_parent = parent;
        object->_activeInTree = parent->_activeInTree;
        object->_layer = parent->_layer;
        parent->_children.push_back(object);
    }
    return object;
}

Component* World::Build(SceneObject& object, const Type& type) {
    auto* component = type.IsComponent() ? type.MakeAs<Component>() : nullptr;
    // Null when the type is no component or none could be made; the object is then left unchanged.
    if (!component) return nullptr;
    component->_object = &object;
    component->_type = &type;
    component->Join(object);
    object._components.push_back(component);
    return component;
}

// Doesn't take the root out of its parent's children or the roots, so the caller must drop that
// pointer.
void World::Discard(SceneObject& root) {
    for (Component* component : root._components) delete component;
    for (SceneObject* child : root._children) Discard(*child);
    delete &root;
}

// ---- Coming

bool World::MayEnter(const Ref<SceneObject>& parent) {
    // A reference that tests false but still holds a raw pointer had a parent that is gone. It is
    // refused, so that its tree doesn't end up among the roots.
    return !ShuttingDown() && (parent ? !parent->_closed : !parent.Raw());
}

void World::Link(SceneObject& object, SceneObject* parent) {
    shape++;
    object._parent = parent;
    auto& siblings = parent ? parent->_children : roots;
    siblings.push_back(&object);
    // Keeps the parent's count of doomed children in step; Unlink takes it off again, and must do
    // so before it clears the parent.
    if (parent && object._doomed) parent->_doomedChildren++;
    object.PoseChanged();
}
void World::Unlink(SceneObject& object) {
    shape++;
    std::erase(object._parent ? object._parent->_children : roots, &object);
    if (object._parent && object._doomed) object._parent->_doomedChildren--;
    object._parent = nullptr;
}

// The object must be linked already, because activity and doom are taken from the parent. For the
// same reason an object comes before its children. Components are numbered in this order too,
// which later decides the order of their starts.
void World::Enter(SceneObject& root) {
    root._inScene = true;
    root._id = ++lastId;
    root._activeInTree = root._active && (!root._parent || root._parent->_activeInTree);
    root._gone = root._parent && root._parent->_gone;
    LifeSlot& slot = LifeTable::At(root.GetLife().slot);
    slot.doomed = root._gone;
    slot.hidden = !root._activeInTree;
    names.Add(root);
    if (!root._tag.empty()) tags.Add(root);
    for (Component* component : root._components) Enter(*component);
    for (SceneObject* child : root._children) Enter(*child);
}

void World::Enter(Component& component) {
    shape++;
    component._order = ++lastOrder;
    FollowDoom(component);
    const Type& type = *component._type;
    auto [found, isNew] = classes.try_emplace(&type);
    ComponentClass& mine = found->second;
    constexpr std::uint8_t bits[] = {Type::Updates, Type::LateUpdates, Type::FixedUpdates};
    if (isNew) {
        mine.type = &type;
        mine.places = type.Is(typeid(Placement));
        // The list points at the map's own entry, as `mine` does, so entries must keep their
        // address.
        classList.push_back(&mine);
        for (int which = 0; which < 3; which++) {
            if (!(type.Hooks() & bits[which])) continue;
            // Find the turn of its priority, or put a new one in its place among the others.
            auto* turn = &turns[which];
            while (*turn && (*turn)->priority < type.Priority()) turn = &(*turn)->next;
            // `turn` points at the owning pointer itself, so the head needs no special case. With
            // turns for 0 and 10, a new 5 stops at the pointer to 10, takes over the 10 as its
            // next and is then owned by the 0. Turns don't move in memory, so the address kept
            // below stays right.
            if (!*turn || (*turn)->priority != type.Priority())
                *turn = std::make_unique<HookTurn>(HookTurn{type.Priority(), {}, std::move(*turn)});
            mine.turns[which] = &(*turn)->components;
        }
    }
    for (int which = 0; which < 3; which++)
        if (mine.turns[which]) mine.turns[which]->Add(component, ComponentList::Which(which));
    mine.all.Add(component, ComponentList::OfClass);
    // The first placement on an object counts and later ones are passed over. It is set before
    // Follow is called.
    if (mine.places && !component._object->_placement) {
        component._object->_placement = dynamic_cast<Placement*>(&component);
        component._object->_placement->Follow();
    }
}

// ---- Activity

void World::SwitchOn(SceneObject* const* first, std::size_t count) {
    // Three passes over a list gathered beforehand: mark what is new, call the created hooks, then
    // settle all. Components that already exist get only the last, which enables them again.
    TreeWalk walk;
    for (std::size_t i = 0; i < count; i++)
        if (first[i]->_activeInTree) walk.Add(*first[i], TreeWalk::Active);
    std::size_t steps = walk.Count();
    // Which of them are new, so that their created hooks come first.
    bool fresh = false;
    for (std::size_t i = 0; i < steps; i++) {
        Component* component = walk[i].component;
        // One marked as waking belongs to a walk further out, which will create and settle it.
        if (!component || component->_state & (Component::Created | Component::Waking)) continue;
        component->_state |= Component::Waking;
        walk[i].waking = true;
        fresh = true;
    }
    for (std::size_t i = 0; fresh && i < steps; i++) {
        // The step is copied, since the shared list may move when a hook starts another walk.
        auto [object, component, waking] = walk[i];
        if (!waking || component->_state & (Component::Created | Component::Closed)) continue;
        // An earlier hook has hidden it. Whoever shows it again wakes it.
        if (!object->_activeInTree) {
            // Without this the next SwitchOn would take it for one that is already being woken and
            // skip it.
            component->_state &= ~Component::Waking;
            walk[i].waking = false;
            continue;
        }
        component->_state |= Component::Created;
        Call(*component, "OnCreated", [&] { component->OnCreated(); });
    }
    for (std::size_t i = 0; i < steps; i++) {
        auto [object, component, waking] = walk[i];
        if (!component) continue;
        // Settle refuses a component as long as it is waking. Lifting the mark only here keeps its
        // enable hook back until the created hooks of all have been called, even if one of those
        // changed its activity.
        if (waking) component->_state &= ~Component::Waking;
        Settle(*component);
    }
}

void World::SwitchOn(Component& component) {
    // Looks neither at activity nor at whether the hook was called before; the caller must. Waking
    // holds Settle back while the hook runs.
    component._state |= Component::Created | Component::Waking;
    Call(component, "OnCreated", [&] { component.OnCreated(); });
    component._state &= ~Component::Waking;
    Settle(component);
}

void World::Settle(Component& component) {
    if ((component._state & (Component::Created | Component::Waking | Component::Closed)) != Component::Created) return;
    bool on = component.ActiveAndEnabled();
    if (on == bool(component._state & Component::On)) return;
    // Changed before the hook, so that a nested call sees the new state. If OnEnabled disables its
    // own component, the inner call finds it on, switches it off and calls OnDisabled.
    component._state ^= Component::On;
    if (on) {
        // Remembers the current walk, so that the walk passes over a component switched on in its
        // midst.
        component._onSince = walk;
        AwaitStart(component);
        Call(component, "OnEnabled", [&] { component.OnEnabled(); });
    } else {
        // A count, not a flag, because a disable hook can switch off others and come through here
        // again.
        ending++;
        Call(component, "OnDisabled", [&] { component.OnDisabled(); });
        ending--;
    }
}

void World::AwaitStart(Component& component) {
    constexpr std::uint8_t relevant = Component::On | Component::Started | Component::Queued | Component::Gone;
    if ((component._state & relevant) != Component::On) return;
    component._state |= Component::Queued;
    starting.push_back(&component);
}

bool World::SpreadActive(SceneObject& object) {
    bool active = object._active && (!object._parent || object._parent->_activeInTree);
    // Nothing changed here means nothing changes below, since children depend only on this value
    // and their own. Only flags are set, so hooks called afterwards find the whole tree up to
    // date.
    if (object._activeInTree == active) return false;
    object._activeInTree = active;
    shape++;
    if (!active) object._timesHidden++;
    if (object._inScene) LifeTable::At(object.GetLife().slot).hidden = !active;
    for (SceneObject* child : object._children)
        if (!child->_closed) SpreadActive(*child);
    return true;
}

void World::FollowActive(SceneObject& object) {
    // A tree built aside gets its flags but no hooks.
    if (!SpreadActive(object) || !object._inScene) return;
    if (object._activeInTree) {
        SceneObject* root = &object;
        return SwitchOn(&root, 1);
    }
    // The flags are already off, so a walk of active objects would leave out the very ones to
    // disable.
    TreeWalk walk(object, TreeWalk::Whole);
    std::size_t steps = walk.Count();
    // The routines of all stop first, so that what a disable hook switches on again has lost them too.
    for (std::size_t i = 0; i < steps; i++)
        StopRoutines(walk[i].component ? OwnerRef(walk[i].component) : OwnerRef(walk[i].object));
    for (std::size_t i = 0; i < steps; i++)
        if (Component* component = walk[i].component) Settle(*component);
}

void World::Deliver(Component& component, std::string_view operation, const Argument& argument) {
    constexpr std::uint8_t relevant = Component::Created | Component::DoomedItself | Component::Closed;
    // Being on isn't asked for, so a disabled or hidden component still receives operations. An
    // unknown operation is ignored.
    if ((component._state & relevant) != Component::Created) return;
    if (const Operation* known = component._type->FindOperation(operation))
        Call(component, known->name, [&] { known->Call(component, argument); });
}

// ---- The frame

void World::RunStarts() {
    walk++;
    std::size_t count = starting.size();
    std::sort(starting.begin(), starting.end(), [](Component* a, Component* b) { return a->_order < b->_order; });
    // Goes by index up to a fixed count, because start hooks may add to the queue and move it.
    // What they add lies behind the count and survives the erase at the end.
    for (std::size_t i = 0; i < count; i++) {
        Component* component = starting[i];
        component->_state &= ~Component::Queued;
        constexpr std::uint8_t relevant = Component::On | Component::Gone | Component::Closed;
        // It comes again when it is switched on.
        if ((component->_state & relevant) != Component::On) continue;
        // What was switched on during this walk waits for the next one.
        if (component->_onSince == walk) {
            // Queued was cleared above, or this would do nothing. The component joins the end of
            // the queue, for the next walk.
            AwaitStart(*component);
            continue;
        }
        component->_state |= Component::Started;
        Call(*component, "OnStart", [&] { component->OnStart(); });
    }
    starting.erase(starting.begin(), starting.begin() + std::ptrdiff_t(count));
}

// Walks the turns from the lowest priority number up. A removed component leaves a null and an
// added one lands beyond the count, so hooks may do both during the walk.
template <void (Component::*hook)()> void World::Run(ComponentList::Which which, const char* name) {
    walk++;
    for (HookTurn* turn = turns[which].get(); turn; turn = turn->next.get()) {
        auto& items = turn->components.items;
        // What comes later has not started yet.
        std::size_t count = items.size();
        Component* component = nullptr;
        for (std::size_t i = 0; i < count;) {
            // The try stands around the inner loop, so that the thousands that don't fail pay nothing for it.
            try {
                while (i < count) {
                    component = items[i];
                    // Moves on before the hook is called, so that after an exception the loop
                    // resumes with the next component and not with the one that failed.
                    i++;
                    constexpr std::uint8_t relevant =
                        Component::On | Component::Started | Component::Gone | Component::Closed;
                    if (!component || (component->_state & relevant) != (Component::On | Component::Started)) continue;
                    // A component that another hook switched off and on again during this walk is
                    // left out until the next.
                    if (component->_onSince != walk) (component->*hook)();
                }
            } catch (...) {
                LogFailure(*component, name);
            }
        }
    }
}
// Each of these is a walk of its own, so a started component switched on again by an OnUpdate can
// still take part in a later OnLateUpdate.
void World::RunFixedUpdates() { Run<&Component::OnFixedUpdate>(ComponentList::FixedUpdates, "OnFixedUpdate"); }
void World::RunUpdates() { Run<&Component::OnUpdate>(ComponentList::Updates, "OnUpdate"); }
void World::RunLateUpdates() { Run<&Component::OnLateUpdate>(ComponentList::LateUpdates, "OnLateUpdate"); }

// Reaches hidden and disabled components too, provided they were created. Doomed trees are left
// out.
void World::Tell(void (*tell)(Component& component), const char* hook) {
    TreeWalk walk;
    for (SceneObject* root : roots)
        if (!root->_doomed) walk.Add(*root, TreeWalk::Undoomed);
    std::size_t steps = walk.Count();
    for (std::size_t i = 0; i < steps; i++) {
        Component* component = walk[i].component;
        constexpr std::uint8_t relevant = Component::Created | Component::DoomedItself | Component::Closed;
        // Tested at its turn, as an earlier hook may have doomed or closed it since the list was
        // made.
        if (component && (component->_state & relevant) == Component::Created)
            Call(*component, hook, [&] { tell(*component); });
    }
}
}
