#pragma once

namespace engine {
class Fields;
}
struct PostGameInfo;

// Whether the win screen offers the next level, and from which level on: a section of the game's configuration.
struct PostgameProceedConfig {
    bool Enabled = false;
    int StartingLevel = 0;

    // Whether it does so after that level.
    bool Offers(const PostGameInfo& ended) const;

    void Describe(engine::Fields& fields);
};
