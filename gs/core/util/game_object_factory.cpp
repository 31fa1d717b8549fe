/*
 * Makes scene objects that each carry one component found by its name, and remembers them until
 * Dispose destroys them. The two factories differ only in the popup component they ask for.
 */
#include "gs/core/util/game_object_factory.h"
#include "gs/crm/popup/popup_factory.h"

namespace gs::util {
namespace {
const di::Register<KivoGameObjectFactory> registered("gs.util.KivoGameObjectFactory");
const di::Register<KivoDLCGameObjectFactory> registeredForDLC("gs.util.KivoDLCGameObjectFactory");
}

engine::Ref<popup::PopupFactory> KivoGameObjectFactory::GetPopupFactory() {
    return Get<popup::PopupFactory>("gs.popup.KivoPopupFactory");
}
engine::Ref<popup::PopupFactory> KivoDLCGameObjectFactory::GetPopupFactory() {
    return Get<popup::PopupFactory>("gs.popup.KivoDLCPopupFactory");
}

engine::Ref<engine::SceneObject> KivoGameObjectFactory::Make(const std::string& component) {
    auto* type = engine::Type::Find(component);
    auto object = type ? engine::SceneObject::Make(component) : nullptr;
    // An unknown name ends here too, so type is not null where it is dereferenced below.
    if (!object) return nullptr;
    object->SetPersistent(true);
    object->Add(*type);
    // A persistent object outlives its scene, so Dispose needs this list to find it.
    _made.push_back(object);
    return object;
}

void KivoGameObjectFactory::Dispose() {
    for (auto& object : _made) engine::Destroy(object);
}
}
