#pragma once
#include "engine/scene/template.h"
#include <map>

// Holds what was loaded through it, until memory is low. What is missing is not looked for again meanwhile.
class PersistentResources {
public:
    using Asker = engine::ResourceStore::Asker;

    // None also when it was loaded as something else.
    template <class T = engine::Template>
    static std::shared_ptr<T> Load(const std::string& path, Asker asker = Asker::current()) {
        auto found = _resources->find(path);
        if (found == _resources->end())
            found = _resources->emplace(path, engine::Resources->Load<T>(path, asker)).first;
        return std::dynamic_pointer_cast<T>(found->second);
    }
    static void UnRefAll() { _resources->clear(); }

private:
    static inline constinit engine::Global<std::map<std::string, std::shared_ptr<engine::Asset>>> _resources;
};
