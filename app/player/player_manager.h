#pragma once

// Follows the player's own profile at the social service, as long as there is a world.
class PlayerManager {
public:
    static bool Initialized();
    static void Init();
    static void Shutdown();
    static void RefreshLocalPlayer();
    // where the player is shown: at the next level
    static int getPlayerDisplayLevel(int levelAchieved);

    // Other players aren't shown in the world.
    static void UpdatePlayers() {}
    static void ShowPlayers(bool) {}
};
