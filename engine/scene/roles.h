#pragma once
#include "engine/base/registry.h"

namespace engine {

// What the classes of components mean to somebody who walks the scene. Each is asked for once, since that takes longer
// than all the rest of the walk.
template <class Role> class Roles {
public:
    explicit Roles(Role (*find)(const Type& type)) : _find(find) {}
    Role Of(const Type& type) {
        Known& known = _known[(reinterpret_cast<std::uintptr_t>(&type) >> 5) % std::size(_known)];
        if (known.type != &type) known = {&type, _find(type)};
        return known.role;
    }

private:
    struct Known {
        const Type* type = nullptr;
        Role role{};
    };
    Role (*_find)(const Type& type);
    Known _known[256];
};
}
