#include "gs/core/di/service.h"

namespace gs::di {

Recipe::Recipe(const std::type_info& made, std::span<const Taken> takes, Service* (*make)(void* const* taken),
               bool isInterface)
    : made(made), takes(takes), make(make), isInterface(isInterface), next(first) {
    first = this;
}

const Recipe* Recipe::Of(const std::type_info& type) {
    const Recipe* recipe = first;
    while (recipe && recipe->made != type) recipe = recipe->next;
    return recipe;
}
}
