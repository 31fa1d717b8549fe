/*
 * Finds objects by name or tag and components by class. TextIndex is a hash table whose slots are
 * lists linked through the objects themselves and kept in order of _id, so equal texts come out in
 * that order. Search walks from one object, or over the World's lists by class when it looks
 * anywhere, and writes to a Result: with a list in it the hits are gathered, without one a single
 * hit is kept.
 */
#include "engine/scene/world.h"
#include <algorithm>

namespace engine {

// ---- Objects by name and tag

void TextIndex::Insert(Slot& slot, SceneObject& object) {
    // Nearly always the object that comes is the newest, and this ends at once.
    SceneObject* before = slot.last;
    while (before && before->_id > object._id) before = (before->*_link).previous;
    SceneObject* after = before ? (before->*_link).next : slot.first;
    (object.*_link).previous = before;
    (object.*_link).next = after;
    SceneObject*& fromBefore = before ? (before->*_link).next : slot.first;
    SceneObject*& fromAfter = after ? (after->*_link).previous : slot.last;
    fromBefore = &object;
    fromAfter = &object;
}

void TextIndex::Add(SceneObject& object) {
    _count++;
    // Growing comes before the slot is chosen, since the mask changes with the number of slots.
    // The mask works only for a power of two, which doubling keeps.
    if (_count > _slots.size()) Grow();
    std::size_t hash = std::hash<std::string_view>()(object.*_text);
    (object.*_link).hash = hash;
    Insert(_slots[hash & (_slots.size() - 1)], object);
}

void TextIndex::Remove(SceneObject& object) {
    auto [previous, next, hash] = object.*_link;
    Slot& slot = _slots[hash & (_slots.size() - 1)];
    SceneObject*& fromPrevious = previous ? (previous->*_link).next : slot.first;
    SceneObject*& fromNext = next ? (next->*_link).previous : slot.last;
    fromPrevious = next;
    fromNext = previous;
    _count--;
}

void TextIndex::Grow() {
    std::vector<Slot> old(_slots.size() * 2);
    old.swap(_slots);
    // When 8 slots become 16, what was in slot 3 goes to 3 or 11, and nothing else goes there.
    // Each old list is walked in order of _id, so Insert finds its place at the end at once.
    for (Slot& slot : old) {
        SceneObject* object = slot.first;
        while (object) {
            // Read first, because Insert overwrites the link.
            SceneObject* next = (object->*_link).next;
            Insert(_slots[(object->*_link).hash & (_slots.size() - 1)], *object);
            object = next;
        }
    }
}

// A slot also holds other texts whose hashes share the low bits. The full hash is compared first,
// so texts are compared only when the hashes agree.
SceneObject* TextIndex::Match(SceneObject* from, std::size_t hash, std::string_view text) const {
    while (from && ((from->*_link).hash != hash || from->*_text != text)) from = (from->*_link).next;
    return from;
}
SceneObject* TextIndex::First(std::string_view text) const {
    std::size_t hash = std::hash<std::string_view>()(text);
    return Match(_slots[hash & (_slots.size() - 1)].first, hash, text);
}
SceneObject* TextIndex::Next(const SceneObject& object) const {
    return Match((object.*_link).next, (object.*_link).hash, object.*_text);
}

static bool Visible(const SceneObject& object, Hidden hidden) {
    return !object.Doomed() && (hidden == Hidden::Include || object.ActiveInTree());
}

static std::vector<Ref<SceneObject>> AllOf(const TextIndex& index, std::string_view text, Hidden hidden) {
    std::vector<Ref<SceneObject>> found;
    for (SceneObject* object = index.First(text); object; object = index.Next(*object))
        if (Visible(*object, hidden)) found.emplace_back(object);
    return found;
}

// Whether the names above an object end in the path.
static bool IsAt(Ref<SceneObject> parent, std::string_view path) {
    while (parent) {
        // For "Menu/Settings" the parent must be "Settings" and its parent "Menu"; what is above
        // that doesn't matter. At the last name cut is npos and cut + 1 wraps to 0, so the whole
        // rest is compared.
        std::size_t cut = path.rfind('/');
        if (parent->Name() != path.substr(cut + 1)) return false;
        if (cut == path.npos) return true;
        path = path.substr(0, cut);
        parent = parent->Parent();
    }
    return false;
}

Ref<SceneObject> FindObject(std::string_view text, Hidden hidden) {
    // The whole text is tried as a name first, so a visible object called "A/B" wins over an
    // object "B" below "A".
    const TextIndex& names = Scene->names;
    for (SceneObject* object = names.First(text); object; object = names.Next(*object))
        if (Visible(*object, hidden)) return object;
    std::size_t cut = text.rfind('/');
    if (cut == text.npos) return {};
    for (SceneObject* object = names.First(text.substr(cut + 1)); object; object = names.Next(*object))
        if (Visible(*object, hidden) && IsAt(object->Parent(), text.substr(0, cut))) return object;
    return {};
}
std::vector<Ref<SceneObject>> FindObjects(std::string_view name, Hidden hidden) {
    return AllOf(Scene->names, name, hidden);
}
std::vector<Ref<SceneObject>> FindTagged(std::string_view tag, Hidden hidden) {
    return AllOf(Scene->tags, tag, hidden);
}

std::vector<Ref<SceneObject>> RootObjects() {
    std::vector<Ref<SceneObject>> all;
    for (SceneObject* root : Scene->roots)
        if (!root->Doomed()) all.emplace_back(root);
    return all;
}

// ---- Components by class

// Where the wanted class lies in a component is remembered for each pair of classes.
void* Search::Cached(Component& component) const {
    std::size_t mixed = (reinterpret_cast<std::uintptr_t>(component._type) >> 5) * 31 +
                        (reinterpret_cast<std::uintptr_t>(&wanted) >> 4);
    World::CastEntry& entry = Scene->casts[mixed % std::size(Scene->casts)];
    // An offset of 0 is a real answer, so a class that doesn't fit needs a value of its own. That
    // answer is remembered too, which spares the failing cast next time.
    constexpr std::ptrdiff_t none = PTRDIFF_MIN;
    char* start = reinterpret_cast<char*>(&component);
    // Another pair that falls on the same entry replaces it. Both types are compared, so a clash
    // costs a new cast but gives no wrong offset.
    if (entry.type != component._type || entry.wanted != &wanted) {
        char* target = static_cast<char*>(cast(component));
        entry = {component._type, &wanted, target ? target - start : none};
    }
    return entry.offset == none ? nullptr : start + entry.offset;
}

// True means that the walk can stop. When all are gathered it is false even after a hit, so that
// the callers go on.
bool Search::Look(const SceneObject& object, Result& result) const {
    if (hidden == Hidden::Skip && !object._activeInTree) return false;
    for (Component* component : object._components) {
        if (component->_state & Component::DoomedItself) continue;
        void* target = Cached(*component);
        if (!target) continue;
        Found found{target, component->GetLife()};
        if (!result.all) {
            result.first = found;
            return true;
        }
        result.all->push_back(found);
    }
    return false;
}

bool Search::LookBelow(const SceneObject& object, Result& result) const {
    for (SceneObject* child : object._children) {
        if (child->_doomed || (hidden == Hidden::Skip && !child->_activeInTree)) continue;
        if (Look(*child, result) || (where == Below && LookBelow(*child, result))) return true;
    }
    return false;
}

const std::vector<ComponentClass*>& World::ClassesOf(const std::type_info& wanted) {
    Fitting& known = fitting[&wanted];
    // `seen` counts the classes already tested, so a call tests only those that joined classList
    // since the last one. This needs the list to grow at its end only.
    for (; known.seen < classList.size(); known.seen++)
        if (classList[known.seen]->type->Is(wanted)) known.classes.push_back(classList[known.seen]);
    return known.classes;
}

void Search::LookAnywhere(Result& result) const {
    std::vector<Component*> found;
    Component* first = nullptr;
    for (ComponentClass* fits : Scene->ClassesOf(wanted)) {
        for (Component* component : fits->all.items) {
            if (!component || component->_state & Component::Gone ||
                (hidden == Hidden::Skip && !component->_object->_activeInTree))
                continue;
            if (!first || component->_order < first->_order) first = component;
            // One component of each class is enough here, provided that the class keeps its items
            // in ascending _order. The lowest across the classes wins: of 7 from one and 3 from
            // another, 3.
            if (!result.all) break;
            found.push_back(component);
        }
    }
    if (!result.all) {
        if (first) result.first = {Cached(*first), first->GetLife()};
        return;
    }
    std::sort(found.begin(), found.end(), [](Component* a, Component* b) { return a->_order < b->_order; });
    for (Component* component : found) result.all->push_back({Cached(*component), component->GetLife()});
}

void Search::Run(const SceneObject* from, Result& result) const {
    // Only this way leaves `from` unread, so it may be null here; the others dereference it.
    // `self` has no effect here either.
    if (where == Anywhere) return LookAnywhere(result);
    if (self == Self::Include && Look(*from, result)) return;
    if (where == Children || where == Below) LookBelow(*from, result);
    if (where == Above)
        for (const SceneObject* object = from->_parent; object && !Look(*object, result);) object = object->_parent;
}

Search::Found Search::First(const SceneObject* from) const {
    Result result;
    Run(from, result);
    return result.first;
}
std::vector<Search::Found> Search::All(const SceneObject* from) const {
    std::vector<Found> all;
    Result result{&all, {}};
    Run(from, result);
    return all;
}
}
