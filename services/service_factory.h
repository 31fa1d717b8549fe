#pragma once
#include "services/service_manager.h"
#include <concepts>
#include <memory>

// A service as it is handed over: a component, which ends with its object, or a plain object, which is shared. nullptr
// is none.
template <class T> class Service {
public:
    Service(std::nullptr_t = nullptr) {}
    template <std::derived_from<T> C> Service(const engine::Ref<C>& component) : Service(component.Get()) {
        _life = component.GetLife();
    }
    template <std::derived_from<T> C> Service(std::shared_ptr<C> object) : Service(object.get()) {
        _object = std::move(object);
    }

    T* Get() const { return _object || _life.Alive() ? _service : nullptr; }

    // True also when its object was destroyed.
    bool Present() const { return _service; }

    std::string_view ClassName() const { return _service ? _className : "null"; }

private:
    explicit Service(T* service) : _service(service), _className(service ? engine::ClassName(typeid(*service)) : "") {}
    T* _service = nullptr;
    std::string_view _className;
    engine::Life _life;
    std::shared_ptr<T> _object;
};

class ServiceFactory {
public:
    // On an object of its own below "Service Manager". Without a name the object bears that of the class.
    template <std::derived_from<engine::Component> T>
    static engine::Ref<T> AddPersistentComponent(std::string_view name = {}) {
        auto object = AddPersistentObject(name.empty() ? engine::ClassName(typeid(T)) : name);
        return object ? object->template Add<T>() : engine::Ref<T>();
    }

private:
    // None while the game shuts down.
    static engine::Ref<engine::SceneObject> AddPersistentObject(std::string_view name);
};

// How ServiceManager makes a service. The folder that owns the class says it once, beside it; components name their
// object:
//     static const DefaultService<IMailService, MailService> mail("MailService");
//     static const DefaultService<ITicketManager, TicketManager> tickets;
template <class Interface> class ServiceMaker {
public:
    static Service<Interface> Make() { return _make ? _make() : nullptr; }

protected:
    using Maker = Service<Interface> (*)();
    inline static constinit Maker _make = nullptr;
    inline static constinit const char* _objectName = "";
};
template <class Interface, std::derived_from<Interface> T> struct DefaultService : ServiceMaker<Interface> {
    explicit DefaultService(const char* objectName = "") {
        this->_objectName = objectName;
        this->_make = []() -> Service<Interface> {
            if constexpr (std::derived_from<T, engine::Component>)
                return ServiceFactory::AddPersistentComponent<T>(ServiceMaker<Interface>::_objectName);
            else
                return std::make_shared<T>();
        };
    }

    // What a test puts in place goes with it.
    ~DefaultService() { this->_make = _before; }

private:
    typename ServiceMaker<Interface>::Maker _before = ServiceMaker<Interface>::_make;
};
