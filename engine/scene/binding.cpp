/*
 * Sends bound operations to their targets and skips a target that is gone.
 */
#include "engine/scene/binding.h"
#include "engine/scene/component.h"

namespace engine {

void Binding::Describe(Fields& fields) { ENGINE_FIELDS(target, operation, argument); }

void Binding::Raise(const Argument& value) const {
    if (auto* object = target.Get()) object->Send(operation, argument.which ? argument : value);
}

void Raise(const std::vector<Binding>& bindings, const Argument& value) {
    // Walks a copy, so that a called operation can change the list without breaking the loop.
    for (auto& binding : std::vector<Binding>(bindings)) binding.Raise(value);
}
}
