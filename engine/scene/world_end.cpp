/*
 * Takes objects and components out of the scene in stages. Doom only marks and queues them, and
 * FollowDoom spreads the mark to all below. TakeDoomed, TakeNow, TakeRoots and TakeAll lead to
 * Take, which closes a tree or component, runs OnDisabled and OnDestroyed, and has End remove it
 * from the lists of its class. The memory stays until Bury, where ForgetDead must drop the plain
 * pointers before anything is deleted.
 */
#include "engine/scene/frame.h"
#include "engine/scene/world.h"
#include <algorithm>

// How objects and components go: doomed at once, taken from the scene when the frame comes to it, buried last.

namespace engine {

void World::Doom(SceneObject& object) {
    if (object._doomed || object._closed || !object._inScene) return;
    object._doomed = true;
    if (object._parent) object._parent->_doomedChildren++;
    FollowDoom(object);
    doomed.push_back({object, {}});
}

void World::Doom(Component& component) {
    if (component._state & (Component::DoomedItself | Component::Closed) || !component._object->_inScene) return;
    component._state |= Component::DoomedItself;
    FollowDoom(component);
    doomed.push_back({{}, component});
}

void World::FollowDoom(SceneObject& object) {
    bool gone = object._doomed || (object._parent && object._parent->_gone);
    // If nothing changes here, nothing changes below. When a child was doomed before its parent,
    // its branch is already marked and isn't walked again.
    if (object._gone == gone) return;
    object._gone = gone;
    LifeTable::At(object.GetLife().slot).doomed = gone;
    for (Component* component : object._components) FollowDoom(*component);
    // A closed child stays in the list until ForgetDead, but its life may have ended, so its slot
    // must not be written.
    for (SceneObject* child : object._children)
        if (!child->_closed) FollowDoom(*child);
}

void World::FollowDoom(Component& component) {
    bool gone = component._state & Component::DoomedItself || component._object->_gone;
    component._state = std::uint8_t(gone ? component._state | Component::Gone : component._state & ~Component::Gone);
    LifeTable::At(component.GetLife().slot).doomed = gone;
    if (!gone) AwaitStart(component);
}

void World::TakeNow(SceneObject& object) {
    if (object._closed || !object._inScene) return;
    Doom(object);
    // While disable or destroy hooks run, the object is only doomed and waits in the queue for
    // TakeDoomed.
    if (!ending) Take(object);
}

void World::TakeDoomed() {
    // Their hooks may doom more while this runs.
    for (std::size_t i = 0; i < doomed.size(); i++) {
        // A copy, since a hook that dooms something makes the vector grow and may move its
        // entries.
        auto [object, component] = doomed[i];
        SceneObject* holder = object.Get();
        if (!holder && component) holder = component->_object;
        // A tree goes as a whole, so that its hooks can read all of it.
        SceneObject* top = nullptr;
        // Goes on up to the root to find the highest doomed object. With A above B above C, and A
        // and C doomed, the entry of C takes all of A, and the entry of A then finds nothing left
        // to do.
        for (SceneObject* at = holder; at; at = at->_parent)
            if (at->_doomed) top = at;
        if (top) {
            if (!top->_closed) Take(*top);
        } else if (component && !(component->_state & Component::Closed)) {
            Take(*component);
        }
    }
    doomed.clear();
}

bool World::TakeRoots(bool (*goes)(const SceneObject& root)) {
    bool any = false;
    for (SceneObject* root : roots) {
        if (root->_closed || !goes(*root)) continue;
        Doom(*root);
        any = true;
    }
    TakeDoomed();
    return any;
}

void World::TakeAll() {
    for (SceneObject* root : roots) Doom(*root);
    // A single walk over all roots, so that each OnDisabled comes before the first OnDestroyed,
    // whatever tree it is in.
    TreeWalk walk;
    for (SceneObject* root : roots)
        if (!root->_closed) walk.Add(*root, TreeWalk::Whole);
    Take(walk);
    rootsThinned = true;
    // All of it is gone.
    doomed.clear();
}

void World::Take(SceneObject& root) {
    Take(TreeWalk(root, TreeWalk::Whole));
    // The taken object stays in `roots` or in its parent's list, so walks over these aren't
    // disturbed. ForgetDead removes it later.
    if (!root._parent)
        rootsThinned = true;
    else if (!std::exchange(root._parent->_thinned, true))
        thinned.push_back(root._parent);
}

void World::Take(const TreeWalk& walk) {
    shape++;
    // Counted before the hooks, since a hook may start a walk of its own on the same stack.
    std::size_t steps = walk.Count();
    // All is closed before the first hook, so that a hook that calls Doom or TakeNow on any of it
    // changes nothing.
    for (std::size_t i = 0; i < steps; i++) {
        if (Component* component = walk[i].component)
            component->_state |= Component::Closed;
        else
            walk[i].object->_closed = true;
    }
    ending++;
    for (std::size_t i = 0; i < steps; i++) {
        Component* component = walk[i].component;
        if (!component || !(component->_state & Component::On)) continue;
        component->_state &= ~Component::On;
        Call(*component, "OnDisabled", [&] { component->OnDisabled(); });
    }
    for (std::size_t i = 0; i < steps; i++) {
        Component* component = walk[i].component;
        if (component && component->_state & Component::Created)
            Call(*component, "OnDestroyed", [&] { component->OnDestroyed(); });
    }
    ending--;
    // Lives end only after the last hook, so that each hook can still reach the whole tree.
    for (std::size_t i = 0; i < steps; i++) {
        auto [object, component, waking] = walk[i];
        if (component) {
            End(*component);
            continue;
        }
        names.Remove(*object);
        if (!object->_tag.empty()) tags.Remove(*object);
        object->_inScene = false;
        object->EndLife();
        deadObjects.push_back(object);
    }
}

void World::Take(Component& component) {
    component._state |= Component::Closed;
    ending++;
    if (component._state & Component::On) {
        component._state &= ~Component::On;
        Call(component, "OnDisabled", [&] { component.OnDisabled(); });
    }
    if (component._state & Component::Created) Call(component, "OnDestroyed", [&] { component.OnDestroyed(); });
    ending--;
    // The object lives on, so its list is corrected at once, but only after the hooks, which may
    // still look there.
    std::erase(component._object->_components, &component);
    shape++;
    End(component);
    component._object->PlaceChildren();
}

void World::End(Component& component) {
    ComponentClass& mine = classes.find(component._type)->second;
    for (int which = 0; which < 3; which++)
        if (mine.turns[which]) mine.turns[which]->Remove(component, ComponentList::Which(which));
    mine.all.Remove(component, ComponentList::OfClass);
    if (mine.places && component._object->_placement == dynamic_cast<Placement*>(&component))
        component._object->_placement = nullptr;
    if (component._state & Component::Queued) startingHasDead = true;
    component.EndLife();
    deadComponents.push_back(&component);
}

void World::Bury() {
    // Destructors may destroy more, so this repeats until nothing is left.
    while (!deadObjects.empty() || !deadComponents.empty()) {
        shape++;
        ForgetDead();
        // Emptied before the loops, so that what a destructor adds waits for the next round.
        // Components go first, while the memory of their objects is still there.
        auto components = std::exchange(deadComponents, {});
        auto objects = std::exchange(deadObjects, {});
        for (Component* component : components) delete component;
        for (SceneObject* object : objects) delete object;
    }
}

void World::ForgetDead() {
    auto closed = [](SceneObject* object) { return object->_closed; };
    if (std::exchange(rootsThinned, false)) std::erase_if(roots, closed);
    for (SceneObject* parent : thinned) {
        parent->_thinned = false;
        parent->_doomedChildren -= int(std::erase_if(parent->_children, closed));
    }
    thinned.clear();
    if (std::exchange(startingHasDead, false))
        std::erase_if(starting, [](Component* component) { return component->_state & Component::Closed; });
    for (auto& [type, mine] : classes) mine.all.Close(ComponentList::OfClass);
    for (int which = 0; which < 3; which++)
        for (HookTurn* turn = turns[which].get(); turn; turn = turn->next.get())
            turn->components.Close(ComponentList::Which(which));
}
}
