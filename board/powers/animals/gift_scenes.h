#pragma once
#include "board/view/shows/board_show.h"

class AnimalBase;

// Short scenes in which somebody throws gifts onto the board, or puts the rival to sleep.
class GiftScenes : public BoardShow {
public:
    using BoardShow::BoardShow;

private:
    using Gifts = std::vector<BoardEvents::PregameTileData>;
    void Listen() override;
    void OnPregamePassiveAction(const Gifts& tiles, float delay, float endSequenceDelay);
    void OnWinStreakAction(const Gifts& tiles, float delay, float endSequenceDelay);
    void OnStunRival(int x, int y, int rx, int ry);
    std::vector<Vector3> PlacesOf(const Gifts& tiles) const;
    void WindUpAnimal(float untilThrow) const;
    void LetVisitorThrow(const Ref<AnimalBase>& visitor, const std::vector<Vector3>& places);
    void FlyWinstreakToPosition(Vector3 startPos, Vector3 endPos, float flyDuration, float flyDelay);
};
