/*
 * Turns written paths into objects and components, and back again. Reading cuts a path at its
 * slashes and looks up one child per step; a component is then found on the object by what the
 * reference accepts, or by the class after a colon. Writing climbs from the holder until the
 * target lies below, and tests each named step with the same lookup that reading uses, so both
 * directions must change together.
 */
#include "engine/scene/tree_path.h"
#include "engine/base/text.h"
#include "engine/scene/component.h"

namespace engine {

// "Star#2" gives "Star" and 2, "#3" an empty name and 3. When what follows the last '#' is no
// integer from 1 to 1'000'000, as in "Star#x", the whole text stays the name and the number stays
// 1.
NumberedName::NumberedName(std::string_view text) : name(text) {
    auto mark = text.rfind('#');
    if (mark == text.npos) return;
    auto written = ToInteger(text.substr(mark + 1));
    if (!written || *written < 1 || *written > 1'000'000) return;
    name = text.substr(0, mark);
    number = int(*written);
}

namespace {

// The child that one step of a path names. One whose whole name is written so comes before a numbered one.
SceneObject* ChildAt(const SceneObject& parent, std::string_view step) {
    NumberedName numbered(step);
    if (numbered.name.empty() && !step.empty()) return parent.Child(numbered.number - 1).Get();
    int count = 0;
    SceneObject* byNumber = nullptr;
    for (auto& child : parent.Children()) {
        if (child->Name() == step) return child.Get();
        if (child->Name() != numbered.name) continue;
        count++;
        // The search goes on after a numbered hit, because a later child may be called "Star#2"
        // outright and that one wins.
        if (count == numbered.number) byNumber = child.Get();
    }
    return byNumber;
}

// The n-th component of a class on an object.
Component* PartAt(const SceneObject& object, std::string_view text) {
    NumberedName numbered(text);
    int count = 0;
    for (auto& part : object.Components()) {
        if (part->GetType().Name() != numbered.name) continue;
        count++;
        if (count == numbered.number) return part.Get();
    }
    return nullptr;
}

// The step of a path that leads to a child. Where its name would not, the place is written.
std::string StepTo(const SceneObject& child, PathBy by) {
    std::string place = "#" + ToText(std::int64_t(child.SiblingIndex() + 1));
    if (by == PathBy::Places) return place;
    auto& parent = *child.Parent();
    auto& name = child.Name();
    int number = 0;
    for (auto& sibling : parent.Children()) {
        if (sibling->Name() == name) number++;
        if (sibling == &child) break;
    }
    std::string step = number > 1 ? name + "#" + ToText(std::int64_t(number)) : name;
    // A slash or colon in the name would split the path when it is read. The lookup catches the
    // rest: a second "Star" beside a child really named "Star#2" would lead to that child, so its
    // place is written.
    bool clear = !name.empty() && name != "." && name != ".." && name.find_first_of("/:") == name.npos &&
                 ChildAt(parent, step) == &child;
    return clear ? step : place;
}

// Whether an object is another or lies below it.
bool Holds(const SceneObject& above, const SceneObject& object) {
    for (const SceneObject* each = &object; each; each = each->Parent().Get())
        if (each == &above) return true;
    return false;
}

// The path from an object to one below it, such as "A/B". It is empty for the object itself.
std::string Down(const SceneObject& from, const SceneObject& target, PathBy by) {
    std::string path;
    // The target must lie at or below `from`, or the climb runs past the root into null.
    for (const SceneObject* each = &target; each != &from; each = each->Parent().Get())
        path = path.empty() ? StepTo(*each, by) : StepTo(*each, by) + "/" + path;
    return path;
}

}

SceneObject* ObjectAt(std::string_view path, const SceneObject& from, const SceneObject& root) {
    const SceneObject* at = &from;
    if (path.starts_with('/')) {
        at = &root;
        path.remove_prefix(1);
        if (path.empty()) return const_cast<SceneObject*>(at);
    }
    // An empty path doesn't mean the object itself: its single empty step looks for a child
    // without a name. A ".." at the root ends in null, even if the root has a parent.
    while (at) {
        auto end = std::min(path.find('/'), path.size());
        auto step = path.substr(0, end);
        if (step == "..")
            at = at == &root ? nullptr : at->Parent().Get();
        else if (step != ".")
            at = ChildAt(*at, step);
        if (end == path.size()) break;
        path.remove_prefix(end + 1);
    }
    return const_cast<SceneObject*>(at);
}

bool ReferTo(void* reference, const Kind& kind, std::string_view path, const SceneObject& from,
             const SceneObject& root) {
    // The whole path is tried as an object first, so an object with a colon in its name is found
    // before the text is split into object and class.
    if (auto* object = ObjectAt(path, from, root)) {
        if (kind.group == Kind::Object) return kind.Refer(reference, object);
        for (auto& part : object->Components())
            if (kind.Refer(reference, part.Get())) return true;
        return false;
    }
    auto mark = path.rfind(':');
    if (kind.group == Kind::Object || mark == path.npos) return false;
    auto* object = ObjectAt(path.substr(0, mark), from, root);
    auto* part = object ? PartAt(*object, path.substr(mark + 1)) : nullptr;
    return part && kind.Refer(reference, part);
}

std::string PathTo(const SceneObject& target, const SceneObject& from, const SceneObject& root, PathBy by) {
    if (!Holds(root, target)) return {};
    if (&target == &from) return ".";
    if (by == PathBy::Names && &target == &root) return "/";
    if (Holds(from, target)) return Down(from, target, by);
    std::string up;
    // `from` must lie below the root. With names, a sibling gets "../Icon", while a target further
    // off is written from the root, as "/Bottom/Play". By places the climb is kept, as in
    // "../../#2", since a path from the root would change inside a containing tree.
    for (const SceneObject* above = &from; above != &root;) {
        above = above->Parent().Get();
        up += up.empty() ? ".." : "/..";
        if (!Holds(*above, target)) continue;
        if (&target == above) return up;
        if (by == PathBy::Places || up == "..") return up + "/" + Down(*above, target, by);
        break;
    }
    return "/" + Down(root, target, by);
}

std::string PathTo(const void* reference, const Kind& kind, const SceneObject& from, const SceneObject& root,
                   PathBy by) {
    void* target = kind.Target(reference);
    if (!target) return {};
    if (kind.group == Kind::Object) return PathTo(*static_cast<SceneObject*>(target), from, root, by);
    auto& part = *static_cast<Component*>(target);
    std::string path = PathTo(part.Object(), from, root, by);
    if (path.empty()) return path;
    // The first component that fits is found by the path of its object alone.
    std::vector<Ref<Component>> parts = part.Object().Components();
    int number = 0;
    bool first = true;
    for (auto& other : parts) {
        if (&other->GetType() == &part.GetType()) number++;
        if (other == &part) break;
        // Tests what the reference accepts, not the exact class, since that is how ReferTo picks a
        // component when no class is written.
        first = first && !other->GetType().Is(*kind.info);
    }
    if (first) return path;
    path += ":" + std::string(part.GetType().Name());
    return number > 1 ? path + "#" + ToText(std::int64_t(number)) : path;
}
}
