#pragma once
#include "animals/base_animal_animations.h"
#include "board/rules/board_model.h"

struct AdditiveRoarburstConfig;
class Hint;
class MovesModel;
namespace engine {
class Renderer;
}

// The player's animal lives along with the level: it enters, points at hints, cheers at what goes well, worries about
// the last moves and dances when the level is won. It sits on the object with the animal's animator.
class BoardAnimalAnimations : public BaseAnimalAnimations {
public:
    void OnStart() override;

    // Lives along with the board that is played now.
    void FollowBoard();

    // Hops to its place. One that comes back from the board is there sooner.
    void Intro(bool isBack = false);

    // Nothing else keeps it busy, so it has time for small things.
    bool IsIdle();
    bool IsRoarburstReady() { return GetBool("RoarburstReady"); }

    // A booster has borrowed it.
    void SetUsingBooster(bool isUsing);

    void Poke() { React("GB_Poke_Left_01"); }
    void FailPoke() { React("GB_SoClose_Sad_Intro_01"); }
    void Passive1React(bool force);
    void Passive2React(bool force);
    void ReactToFillMeter() { React("GB_Roarburst_React_Left_01"); }

    // All goals are met.
    void Victory();

    // A menu shows the same animal, and there is one. Meanwhile it goes on unseen, with what it holds: an animator that is
    // switched off would begin anew.
    void SetSeen(bool isSeen);

    // ------------------------------------------------------------------ Its power: board_animal_throw.cpp
    // Gets ready to throw, with the pieces or without them.
    void WindUpAdditiveRoarburst(bool spawnBoosters);

    // Holds what it will throw: what the preset says, or else its own.
    void SpawnWindUpBoosters(const AdditiveRoarburstConfig* preset, bool unstuckerActive);

    void ShowHeld(bool show);

    // Throws. Whoever shows the flight takes the pieces from the list.
    void UseAdditiveRoarburst();

    // What it holds for a full meter, and what for players who lost again and again: a piece for each entry, or a heap of
    // snowballs.
    std::vector<Ref<SceneObject>> AdditiveBoosters, UnstuckerAdditiveBoosters;

    // In the middle of the arc in which they float.
    Vector3 BreakerSpawnPosition;

protected:
    void registerForEvents() override;
    void unregisterForEvents() override;

private:
    void React(std::string_view animation);
    Ref<SceneObject> HoldPiece(BlockTypes type, Vector3 place);
    void handleMatchCombo(MatchCombo* combo);
    void handleBlockBreak(TileModel* tile, BlockModel* block, bool ignoreEffect, float delay);
    void handleHint(Hint* hint);
    void handleCascadeFinish(int cascades);
    void handleRoarburstMeterFilled();

    // Its own power, with which some animals cross the board: board_animal_power.cpp
    void handleRoarburstTriggered();
    void CrossBoard();
    void HopAcrossBoard();

    void handleMovesPurchased();
    void handleUnstuckerGlow();
    void handleUnstuckertriggered();
    void movesLeftChanged(int before, int moves, float delay);
    void handleOutOfMoves();

    Ref<BoardModel> _board;
    Ref<MovesModel> _moves;
    std::vector<Ref<engine::Renderer>> _unseen;
};
