#pragma once
#include "board/view/shows/board_show.h"
#include "engine/scene/spawn.h"

// How the clouds of an area are shown to the player: a large one drops in, and throws all others onto their cells.
class CloudShow : public BoardShow {
public:
    using BoardShow::BoardShow;

    // They can't be seen until they are shown, area by area.
    void HideActiveClouds();
    bool HasActiveClouds() const;

    // Answers for how many seconds; 0 when there are none in the area. A level that begins goes on after it.
    float HighlightClouds(bool isPregame);

private:
    using Clouds = std::vector<engine::SpawnRef<BlockView>>;
    bool IsInPlay(const BlockView& view) const;
    Vector3 MiddleOfArea() const;
    void ThrowClouds(const Clouds& clouds) const;

    // Those that wait for their show.
    Clouds _cloudObstacles;
};
