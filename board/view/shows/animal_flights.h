#pragma once
#include "board/view/shows/board_show.h"
#include <functional>

// What flies from the player's animal to the board.
class AnimalFlights : public BoardShow {
public:
    using BoardShow::BoardShow;

    void ApplyRoarburstPassiveAbilityToBlock(const BlockModel* bm, float delay);
    void ApplyRoarburstPassiveAbilityToCoord(Vector2Int coord, float delay);

    // Something of the animal's flies to a place in the world. A snowball answers how long it flies.
    void FlyRoarburstPassiveToPosition(Vector3 endPos, float flyDuration, float flyDelay);
    float FlyRoarburstPassiveSnowballToPosition(Vector3 startPos, Vector3 endPos, float flyDuration, float flyDelay);
    void FlyPassive(Vector3 startPos, Vector3 endPos, float flyDuration, std::function<void()> landed);

    // Where it leaves the animal. None without one.
    static Ref<SceneObject> AnimalSpine();
};
