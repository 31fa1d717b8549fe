#pragma once

// What lies behind the title menu, and what hides the first scene from a new player.
struct TitleScreen {
    static bool HasTitleScreen();

    // From the world back to the title menu.
    static void ReturnToMainMenu();

    // These do nothing while there is a title screen.
    static void SpawnTitleScreen();
    static void SpawnBlackScreen();

    // The title menu is gone, but the lion still leans on its button.
    static void KeepPressedButton();

    static void KillTitleScreen();
    static void KillBlackScreen();
};
