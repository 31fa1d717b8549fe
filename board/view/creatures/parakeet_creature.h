#pragma once
#include "board/view/creatures/sorted_model.h"

class InGameModel;
class MovesModel;
namespace engine {
class Animator;
}

// One of the ways out of the ice: a state of the bird's animator, and the clip that is as long as the flight.
struct ParakeetPath {
    std::string_view StateName, AnimationName;
};

// The bird under a popsicle. Once it is free it flies to where the level counts its goals, and on its way it feels with
// the player. Its object holds the figure.
//     bird->Init(popsicle->Width, popsicle->Height, popsicle->PopsicleId);
//     ...
//     bird->RevealFromIce();
class ParakeetCreature : public SortedModel {
public:
    // Seconds from the ice to the goals.
    static constexpr float LANDING_SECONDS = 2.3333333f;
    static const ParakeetPath Paths[9];

    void Describe(Fields& fields) override;
    void OnDestroyed() override;

    // Hides it under a popsicle of that many cells.
    void Init(int width, int height, int id);
    void RevealFromIce();

    // Plays a way out and answers how many seconds it takes. 0 for an unknown one.
    float RouteToDestination(const ParakeetPath& path);

    Ref<engine::Animator> MyAnimator;
    bool IsFreeFromBoard = false;
    int Id = 0, HiddenWidth = 1, HiddenHeight = 1;

private:
    void BreakOut(const ParakeetPath& path);
    void Grow();
    void FlyToNest(float seconds);
    void OnOutOfMoves();
    void OnMovesAdded();
    void OnGoalsCompleted();
    Ref<InGameModel> _level;
    Ref<MovesModel> _moves;
};
