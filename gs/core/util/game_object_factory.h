#pragma once
#include "engine/scene/component.h"
#include "gs/core/di/service.h"

namespace gs::popup {
class PopupFactory;
}

namespace gs::util {

// Gives components to services. The binding decides which classes these are.
class GSGameObjectFactory {
public:
    virtual ~GSGameObjectFactory() = default;

    // Makes a new one at each call. None means that the app has no popups.
    virtual engine::Ref<popup::PopupFactory> GetPopupFactory() = 0;
};
inline const di::Register<GSGameObjectFactory> gameObjectFactoryInterface("gs.util.GSGameObjectFactory");

class KivoGameObjectFactory : public di::Service, public GSGameObjectFactory {
public:
    engine::Ref<popup::PopupFactory> GetPopupFactory() override;
    void Dispose() override;

protected:
    // Makes an object with the component and the component's name. It stays through all scenes. The answer is none if
    // there is no such component.
    template <class T> engine::Ref<T> Get(const std::string& component) {
        auto object = Make(component);
        return object ? object->Find<T>() : nullptr;
    }

private:
    engine::Ref<engine::SceneObject> Make(const std::string& component);
    std::vector<engine::Ref<engine::SceneObject>> _made;
};

// For popups whose pictures are downloaded.
class KivoDLCGameObjectFactory : public KivoGameObjectFactory {
public:
    engine::Ref<popup::PopupFactory> GetPopupFactory() override;
};
}
