#pragma once
#include "core/engine.h"
#include <string>
#include <vector>

class WorldManager;

// Whether one party hides the animals of the world. It counts once, however often that party says so, and is taken back
// from the world that it was asked of.
class WorldAnimalHiding {
public:
    void Hide(bool hide) { Hide(hide, {}); }

    // For a talk. Whoever a story has put somewhere for good belongs to the picture, so he stays unless he talks.
    void HideForTalk(const std::vector<std::string>& cast);

private:
    void Hide(bool hide, std::vector<std::string> spared);
    engine::Ref<WorldManager> _world;
    std::vector<std::string> _spared;
};
