#pragma once
#include "engine/base/global.h"
#include "engine/scene/resources.h"

// Base of the game's configuration records. One that ships as an asset is a .record file; fields that it leaves out
// have their initial values. The asset is loaded when it is first asked for, and kept for the run:
//     Ref<AnimalConfig> AnimalConfig::instance() { return Shipped<AnimalConfig>("AnimalConfig"); }
class CorvaneConfig : public engine::Record {
protected:
    // What is there without the asset: none until it comes, or a new record with the initial values.
    enum class Missing { None, New };

    template <class T> static engine::Ref<T> Shipped(std::string_view name, Missing missing = Missing::None) {
        static constinit engine::Global<std::shared_ptr<T>> instance;
        if (!*instance)
            *instance = missing == Missing::None ? engine::Resources->Load<T>(name) : engine::Resources->Peek<T>(name);
        if (!*instance && missing == Missing::New) *instance = std::make_shared<T>();
        return instance->get();
    }
};
