#pragma once

namespace engine {
class Fields;
}

// Sections of the game's configuration, and entries of its lists and of other records, of which nobody reads anything
// yet. The texts keep what they hold. Whoever needs one gives it a header in its own folder, and its fields.

struct ConfigToCome {
    void Describe(engine::Fields&);
};

struct OutOfLevelsEventConfig : ConfigToCome {};
struct SpiritChestConfig : ConfigToCome {
    // Whether the first chest opens with that level.
    static bool IsFirstLevel(int /*level*/) { return false; }

    // Whether it holds a reward that the player has earned.
    static bool HasReward() { return false; }
};
