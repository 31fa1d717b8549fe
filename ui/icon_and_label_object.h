#pragma once
#include "core/engine.h"
#include "engine/render/text/label.h"
#include "engine/ui/image.h"

// A picture with a text beside it, such as a reward with its amount.
class IconAndLabelObject : public Component {
public:
    void Describe(Fields& fields) override;
    Ref<engine::Image> Icon;
    Ref<engine::Label> Label;
};
