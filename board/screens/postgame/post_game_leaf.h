#pragma once
#include "core/engine.h"
#include "engine/scene/spawn.h"
#include <functional>

class EffectController;

// The leaf that a won level brings: it whirls in, and later flies to its counter.
class PostGameLeaf : public Component {
public:
    void Describe(Fields& fields) override;
    void PlayIntro();
    void PlayOutro(Vector3 destination, std::function<void()> callback);

    // In seconds. The animator's "Intro" takes 2 at its own speed, and "Outro" a half.
    float IntroDuration = 2, OutroDuration = 0.5f;

private:
    // Its light is gone long before the leaf flies on.
    engine::SpawnRef<EffectController> _leafEffect;
};
