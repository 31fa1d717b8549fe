#pragma once
#include "core/engine.h"

namespace engine {
class Renderer;
}

// The sky over the world, for cutscenes that look up. The camera over the land never sees it.
class SkyDome : public Component {
public:
    // The one that came last.
    static Ref<SkyDome> instance();

    // Does nothing where there is none.
    static void Show(bool show);

    void OnCreated() override;

    // Nothing happens before the dome has come.
    void SetTintColor(Color color);

private:
    std::vector<Ref<engine::Renderer>> _parts;
};
