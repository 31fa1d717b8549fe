#pragma once

namespace engine {
class Fields;
}

struct CutsceneConfig {
    // Players can skip cutscenes.
    bool SkipButton = false;

    void Describe(engine::Fields& fields);
};
