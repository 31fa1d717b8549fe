#pragma once
#include "engine/scene/component.h"
#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace engine {
class Label;
}

// Finding and changing scene objects. All of it accepts objects that are gone, and hidden ones are found like others.

namespace CGUtil {

using Object = engine::Ref<engine::SceneObject>;
using ObjCB = std::function<void(Object)>;

// Searches below an object go depth first, in child order, and leave out the object itself.
Object FindChildRecursive(const Object& root, std::string_view name);
Object FindChildByTag(const Object& root, std::string_view tag);

// Whether there is a direct child of that name, or with that in its name.
bool HasPropertyAttached(const Object& object, std::string_view prop, bool exact);

// The nearest one counts.
Object FindParentByName(const Object& object, std::string_view name);

inline Object FindCanvasParent(const Object& object) { return FindParentByName(object, "Canvas"); }

// Finds an active object, or makes a new one.
Object FindOrCreateObject(const std::string& name);

// Only the direct children.
std::vector<Object> GetChildren(const Object& object);

// The direct children, then those below each of them.
std::vector<Object> GetAllChildrenRecursive(const Object& root);

inline bool IsNullOrDestroyed(const Object& object) { return !object || object->Doomed(); }

// Looks only at active objects.
template <class T> engine::Ref<T> FindComponentOnObject(std::string_view name) {
    auto object = engine::FindObject(name);
    return object ? object->Find<T>() : nullptr;
}

template <class T> engine::Ref<T> FindComponentInParents(const Object& object) {
    return object ? object->template FindAbove<T>(engine::Self::Skip) : nullptr;
}
template <class T> engine::Ref<T> GetInterface(const Object& object) {
    return object ? object->template Find<T>() : nullptr;
}

// Finds those of the object itself, too. Only active objects count.
template <class T> std::vector<engine::Ref<T>> GetInterfacesInChildren(const Object& object) {
    return object ? object->template FindAllBelow<T>() : std::vector<engine::Ref<T>>();
}

// Walks visit what stands below an object before the object itself. Each object that was there at the start is visited
// once, also when the callback moves or despawns it, and left out when it is destroyed meanwhile.
void ForObjectAndChildren(const Object& object, const ObjCB& call);
void ForAllChildren(const Object& object, const ObjCB& call);

// Destroys the root itself, too.
void DestroyChildren(const Object& root);

void SetActive(const Object& object, bool active);

// Switches the component's object.
void SetActive(const engine::Ref<engine::Component>& component, bool active);

void SetText(const engine::Ref<engine::Label>& label, std::string text);

// As the player's language writes numbers.
void SetText(const engine::Ref<engine::Label>& label, std::int64_t number);
void ResetTransformLocal(const Object& object);

// These change an object and all below it. Layers go by name or number, and a filter names the only layer to change.
void SetLayerAll(const Object& object, int layer, std::string_view filterLayer = {});
void SetLayerAll(const Object& object, std::string_view layer, std::string_view filterLayer = {});
void ReplaceLayerAll(const Object& object, int source, int dest);
void SetRenderOrderAll(const Object& object, std::string_view sortingLayer);
}
