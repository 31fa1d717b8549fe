/*
 * Finds scene objects by name, tag or ancestry and applies changes to whole subtrees. The searches
 * by name and tag share FindBelow, which stops at the first match, while layers, sorting and
 * destruction go through ForObjectAndChildren, which works on a list that ListBelow makes
 * beforehand. Children are always fetched with GetChildren, which gives an empty list for a null
 * object, so the walks need no check of their own.
 */
#include "core/util/objects.h"
#include "core/log/log.h"
#include "core/text/localizer.h"
#include "engine/render/layers.h"
#include "engine/render/text/label.h"

namespace CGUtil {

template <class Fits> static Object FindBelow(const Object& root, const Fits& fits) {
    for (auto& child : GetChildren(root)) {
        // The child is tested before what lies below it, so on one branch the higher match wins.
        if (fits(*child)) return child;
        if (auto found = FindBelow(child, fits)) return found;
    }
    return {};
}
Object FindChildRecursive(const Object& root, std::string_view name) {
    return FindBelow(root, [name](auto& object) { return object.Name() == name; });
}
Object FindChildByTag(const Object& root, std::string_view tag) {
    return FindBelow(root, [tag](auto& object) { return object.Tag() == tag; });
}

bool HasPropertyAttached(const Object& object, std::string_view prop, bool exact) {
    for (auto& child : GetChildren(object))
        if (exact ? child->Name() == prop : child->Name().find(prop) != std::string::npos) return true;
    return false;
}

Object FindParentByName(const Object& object, std::string_view name) {
    // Without this check an empty name could match an ancestor that has none.
    if (!object || name.empty()) return {};
    // Starting at the parent keeps the object itself from being the result.
    Object parent = object->Parent();
    while (parent && parent->Name() != name) parent = parent->Parent();
    return parent;
}

Object FindOrCreateObject(const std::string& name) {
    auto found = engine::FindObject(name);
    return found ? found : engine::SceneObject::Make(name);
}

std::vector<Object> GetChildren(const Object& object) { return object ? object->Children() : std::vector<Object>(); }

std::vector<Object> GetAllChildrenRecursive(const Object& root) {
    auto all = GetChildren(root);
    // Loops over a copy, because the inserts below may move the elements of `all`. For A holding
    // A1 and B holding B1 the order is A, B, A1, B1.
    for (auto& child : std::vector(all)) {
        auto below = GetAllChildrenRecursive(child);
        all.insert(all.end(), below.begin(), below.end());
    }
    return all;
}

static void ListBelow(const Object& object, std::vector<Object>& list) {
    for (auto& child : GetChildren(object)) {
        // Going down before adding the child puts the deepest first: A holding A1 gives A1, A.
        ListBelow(child, list);
        list.push_back(child);
    }
}
void ForAllChildren(const Object& object, const ObjCB& call) {
    if (!call) return;
    // The list is complete before the first call, so callbacks may change the hierarchy. Each
    // object is checked again just before its turn, as an earlier call may have destroyed it.
    std::vector<Object> list;
    ListBelow(object, list);
    for (auto& each : list)
        if (!IsNullOrDestroyed(each)) call(each);
}
void ForObjectAndChildren(const Object& object, const ObjCB& call) {
    ForAllChildren(object, call);
    // Checked only now, since a call for one of the children may have destroyed the object.
    if (call && !IsNullOrDestroyed(object)) call(object);
}
void DestroyChildren(const Object& root) {
    ForObjectAndChildren(root, [](Object object) { engine::Destroy(object); });
}

void SetActive(const Object& object, bool active) {
    if (object) object->SetActive(active);
}
void SetActive(const engine::Ref<engine::Component>& component, bool active) {
    if (component) component->Object().SetActive(active);
}
void SetText(const engine::Ref<engine::Label>& label, std::string text) {
    if (label) label->SetText(std::move(text));
}
void SetText(const engine::Ref<engine::Label>& label, std::int64_t number) {
    SetText(label, Localizer::Number(number));
}
void ResetTransformLocal(const Object& object) {
    if (!object) return;
    object->SetLocalPosition({});
    object->SetLocalScale(1);
    object->SetLocalRotation({});
}

void SetLayerAll(const Object& object, int layer, std::string_view filterLayer) {
    // The -1 is never compared: without a filter, the first half of the test below is already
    // true.
    int filter = filterLayer.empty() ? -1 : engine::Layers->Object(filterLayer);
    ForObjectAndChildren(object, [&](Object each) {
        if (filterLayer.empty() || each->Layer() == filter) each->SetLayer(layer);
    });
}
void SetLayerAll(const Object& object, std::string_view layer, std::string_view filterLayer) {
    int number = engine::Layers->Object(layer);
    // An unknown name ends here, before any object has changed, so its negative number never
    // reaches SetLayer.
    if (number < 0) return Log::Warning("CGUtil", "There is no layer called " + std::string(layer), object);
    SetLayerAll(object, number, filterLayer);
}
void ReplaceLayerAll(const Object& object, int source, int dest) {
    ForObjectAndChildren(object, [&](Object each) {
        if (each->Layer() == source) each->SetLayer(dest);
    });
}
void SetRenderOrderAll(const Object& object, std::string_view sortingLayer) {
    ForObjectAndChildren(object, [&](Object each) {
        // An object may have a renderer, a sorting group, both or neither, so each is looked up by
        // itself.
        if (auto renderer = each->Find<engine::Renderer>()) renderer->SetSortingLayer(sortingLayer);
        if (auto group = each->Find<engine::SortingGroup>()) group->SortingLayer = sortingLayer;
    });
}
}
