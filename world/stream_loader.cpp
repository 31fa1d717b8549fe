#include "world/stream_loader.h"
#include "core/log/log.h"
#include "engine/base/ordered_map.h"
#include "engine/base/text.h"

static const Register<StreamObject> streamObject("StreamObject");
static const Register<StreamLoader> registered("StreamLoader");

namespace {
struct Places {
    bool hasUpdated = false;
    engine::OrderedMap<PRTransform> byId;
};
constinit Global<Places> places;
}

std::vector<StreamLocator> StreamObject::GetLocators() const { return {{engine::ToLower(Object().Name()), Pose()}}; }

void StreamLoader::OnCreated() {
    for (auto& object : engine::FindComponents<StreamObject>(Hidden::Include))
        for (auto& locator : object->GetLocators()) {
            auto id = engine::ToLower(locator.Id);
            if (places->byId.Has(id))
                Log::Warning(this, "Locator collision for " + id);
            else
                places->byId[id] = locator.Location;
        }
    places->hasUpdated = true;
}

// The next world has places of its own, and some by the same names.
void StreamLoader::OnDestroyed() { *places = {}; }

bool StreamLoader::HasUpdated() { return places->hasUpdated; }

bool StreamLoader::HasLocator(std::string_view id, bool allowFindObject) {
    if (id.empty()) return false;
    return places->byId.Find(engine::ToLower(id)) || (allowFindObject && engine::FindObject(id));
}
PRTransform StreamLoader::GetLocator(std::string_view id, bool allowFindObject) {
    if (auto* place = places->byId.Find(engine::ToLower(id))) return *place;
    auto object = allowFindObject && !id.empty() ? engine::FindObject(id) : nullptr;
    return object ? PRTransform{object->Position(), object->Rotation()} : PRTransform{{}, {0, 0, 0, 0}};
}
std::string_view StreamLoader::TrimExtension(std::string_view name) {
    constexpr std::string_view ending = "_pf(Clone)";
    return name.ends_with(ending) ? name.substr(0, name.size() - ending.size()) : name;
}
