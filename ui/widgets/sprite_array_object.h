#pragma once
#include "core/engine.h"
#include "engine/ui/image.h"
#include <vector>

// Images of a template, in an order that code can rely on.
class SpriteArrayObject : public Component {
public:
    void Describe(Fields& fields) override;
    std::vector<Ref<engine::Image>> Icons;
};
