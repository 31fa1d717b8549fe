#pragma once
#include "board/view/creatures/board_character.h"

class BoardRivalAnimationEvents;
class EffectController;
class IceChamber;
class RivalMeshMaterials;
class RivalSleepBubble;

// The hare that races the player's tortoise. It sleeps between its runs, and a bubble over it counts the moves until the
// next one. Moves that the player buys in a race freeze it for so long.
class BoardRival : public BoardCharacter {
public:
    ENGINE_INNER_ENUM(RivalState, SLEEPING, MOVING, READY_TO_MOVE)
    void Describe(Fields& fields) override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnUpdate() override;

    RivalState MyState() const { return _myState; }
    void SetMyState(RivalState state);
    bool IsFrozen() const { return _isFrozen; }

    // As a finger does.
    void poke();

    // The ice around it, and the show in which the player's animal leaps onto it. Both may be missing.
    std::shared_ptr<Template> IceChamberPrefab, IceChamberControllerPrefab;

protected:
    void Introduce(BoardModel& board) override;
    const BoardModel::Path& Way() const override;
    void onSpawned() override;
    void onDespawned() override;
    void onStepAnimationComplete() override;
    void onMovesLeft(int from, int to, float delay) override;
    void onNextArea() override;

private:
    void onStep(const BoardModel::Path& path, const BoardModel::WalkerStep& step);
    void onStepAdded();
    void onMovesChanged(int frozenMoves, int moves);
    void onExtraMovesAdded(int frozenMoves, int moves);
    void onPlayRivalAnimation(const std::string& name);
    void onPostCacadeRivalUpdate(bool isReadyToWake);
    void onMovesPurchased();

    void jumpToRival();
    void applyFreezeToRival(int frozenMoves, int moves);
    void Thaw(int moves);
    void ShowBubble(Vector3 place, float side);
    void ShowBubbleAgain();
    void PopBubble();

    Ref<IceChamber> _iceChamber;
    Ref<BoardRivalAnimationEvents> _rivalAnimationEvents;
    Ref<RivalMeshMaterials> _rivalMeshMaterials;
    Ref<RivalSleepBubble> _bubble;
    RivalState _myState = RivalState::SLEEPING;
    bool _isFrozen = false, _isSleepingFromExtraMoves = false;

    // The next refresh of the bubble is left out.
    bool _disableBubbleUpdate = false;
};

// Stands at the animator of the hare, whose clips call its operations: the hare snores, and gathers strength.
class BoardRivalAnimationEvents : public Component {
public:
    void Describe(Fields& fields) override;
    void OnCreated() override;
    void OnDestroyed() override;
    void rivalStateChanged(BoardRival::RivalState state);

    // Where the effects are seen: at its head.
    Ref<SceneObject> Place;

private:
    void OnReadyStart();
    void StopBoth();
    void EmitZs();
    void StopCharge();
    void StopZs();
    Ref<EffectController> _chargeEffect, _zsEffect;
};
