#pragma once
#include "board/view/shows/board_show.h"

// When a level has something to explain, before its first move and after its second.
class LevelTutorial : public BoardShow {
public:
    using BoardShow::BoardShow;

    // Lets the level go on (BoardStartupManager) at once, or when the tutorial is over.
    void StartTutorial();

    // One that is more than a hint.
    bool HasTutorial() const;

private:
    void Listen() override { Hear(_board->CascadeFinishedEvent, &LevelTutorial::ExplainMoves); }
    bool MayShowTutorials() const;
    void ExplainMoves(int cascades);
};
