#pragma once
#include "board/view/shows/board_show.h"

// The ways of the companion and its rival, and what draws the player's eye while a level begins.
class CompanionPath : public BoardShow {
public:
    using BoardShow::BoardShow;

    // Draws both ways anew.
    void UpdateCompanionTiles();

    // An area begins. Whose way begins only there hasn't been seen yet.
    void BringWalkers();

    // The flag at the end of the way greets the player.
    void AnimateCheckeredFlag();

    // Lets the level go on (BoardStartupManager) at once or when it has been shown.
    void DoShoeAndPathHighlights();

    // Pieces and toys that hide a goal, so many of each kind. False when there are none.
    bool HighlightGoal(int count, float delay, bool playEffect);

private:
    void DrawCompanionPath(const BoardModel::Path& path);
    void PlantCheckeredFlag(TileView& tile);
    void HighlightBlocks(BlockTypes type);
    void HighlightPath(float incrementDelay, float initialDelay, float repeatDelay);

    // The last one that was planted, and its cell.
    Ref<SceneObject> _checkeredFlagGO;
    Ref<TileView> _checkeredFlagTileView;
};
