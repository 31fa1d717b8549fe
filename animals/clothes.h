#pragma once
#include "core/engine.h"

namespace engine {
class Picture;
class Sprite;
}

// A part of a figure without clothes, and the same part with them.
struct ClothedPart {
    std::shared_ptr<engine::Picture> Plain, Clothed;
    void Describe(Fields& fields);
};

// What a figure wears. Wherever it would show a plain part it shows the clothed one, so all its clips fit.
class Clothes : public Component {
public:
    void Describe(Fields& fields) override;
    void OnCreated() override;
    void OnLateUpdate() override { PutOn(); }
    std::vector<ClothedPart> Parts;

private:
    void PutOn();
    std::vector<Ref<engine::Sprite>> _sprites;
};
