#pragma once

namespace engine {
class Fields;
}

// Whether the win screen offers the next level, and from which level on: a section of the game's configuration.
struct PostgameProceedConfig {
    bool Enabled = false;
    int StartingLevel = 0;
    void Describe(engine::Fields& fields);
};
