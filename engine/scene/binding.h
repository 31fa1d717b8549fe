#pragma once
#include "engine/base/registry.h"
#include <string>
#include <vector>

namespace engine {

// A registered operation bound in data: what a button, a toggle or an animation event calls.
//     "Click": "PlayPressed"
//     "Click": [{"target": "/", "operation": "PlayPressed"},
//               {"target": "../Panel", "operation": "Show", "argument": false}]
struct Binding {
    // All components of the target that know the operation are called.
    Ref<SceneObject> target;
    std::string operation;

    // When it is set, it stands in for the event's own value.
    Argument argument;

    void Raise(const Argument& value = {}) const;
    void Describe(Fields& fields);
};

// Raises one after the other. What they call may change the list.
void Raise(const std::vector<Binding>& bindings, const Argument& value = {});
}
