#pragma once

// Follows the player's own profile at the social service, as long as there is a world.
class PlayerManager {
public:
    static bool Initialized();
    static void Init();
    static void Shutdown();
    static void RefreshLocalPlayer();

    // The level at which others see the player: the next one.
    static int getPlayerDisplayLevel(int levelAchieved);

    // Other players aren't shown in the world.
    static void UpdatePlayers() {}
    static void ShowPlayers(bool) {}
};
