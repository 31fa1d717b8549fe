#pragma once
#include "engine/scene/component.h"
#include "gs/core/di/service.h"

namespace gs::popup {

// makes the popups of campaigns
class PopupFactory {
public:
    virtual ~PopupFactory() = default;
};
}

namespace gs::util {

// Where services get components from. Which classes these are is up to the binding.
class GSGameObjectFactory {
public:
    virtual ~GSGameObjectFactory() = default;
    // a new one at each call; none: the app has no popups
    virtual engine::Ref<popup::PopupFactory> GetPopupFactory() = 0;
};
inline const di::Register<GSGameObjectFactory> gameObjectFactoryInterface("gs.util.GSGameObjectFactory");

class KivoGameObjectFactory : public di::Service, public GSGameObjectFactory {
public:
    engine::Ref<popup::PopupFactory> GetPopupFactory() override {
        return Get<popup::PopupFactory>("gs.popup.KivoPopupFactory");
    }
    void Dispose() override;

protected:
    // A new object of that component's name, with the component, which stays through all scenes. None: no such
    // component.
    template <class T> engine::Ref<T> Get(const std::string& component) {
        auto object = Make(component);
        return object ? object->Find<T>() : nullptr;
    }

private:
    engine::Ref<engine::SceneObject> Make(const std::string& component);
    std::vector<engine::Ref<engine::SceneObject>> _made;
};

// for popups whose pictures are downloaded
class KivoDLCGameObjectFactory : public KivoGameObjectFactory {
public:
    engine::Ref<popup::PopupFactory> GetPopupFactory() override {
        return Get<popup::PopupFactory>("gs.popup.KivoDLCPopupFactory");
    }
};
}
