#pragma once
#include "board/view/board_startup_manager.h"

// What happens in each step of a level's start: it loads, shows its goals, takes what the player has brought along, and
// explains what is new.
class LevelStart : public BoardStartupManager {
public:
    void OnUpdate() override;
    void OnDestroyed() override;

private:
    void Enter(BoardStartupState state) override;

    // What each step begins with.
    void LoadAndPopulate();
    void PreviewBoard();
    void OpenGoalsBanner();
    void ShowClouds();
    void PlacePregameItems();
    void PlaceStreakItems();
    void ShowTutorial();
    void ShowPaths();
    void PlayBoard();

    // Places the items for the coming level, which are seen to land after the delay, and ends the step a second later.
    enum class Gift { Chosen, Won };
    void Place(Gift gift, float delay);
    void EndGifts(bool haveLeftGaps);

    // Items have changed the board, and it comes to rest again.
    bool _settles = false;
};
