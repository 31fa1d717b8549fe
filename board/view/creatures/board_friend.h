#pragma once
#include "board/view/creatures/board_character.h"

// The player's companion on a board: a tortoise on its way to its flag, or a flock of birds on a path without end. It
// hopes and fears with the player.
class BoardFriend : public BoardCharacter {
public:
    void OnUpdate() override;

    // One step is left.
    bool IsDetermined() const;

    // The rival is close to its flag, or few moves are left.
    bool IsScaredToLose() const;
    bool IsDefeated() const;

protected:
    void Introduce(BoardModel& board) override;
    const BoardModel::Path& Way() const override;
    void onSpawned() override;
    void onDespawned() override;
    void onStepAnimationComplete() override;
    void onMovesLeft(int from, int to, float delay) override;

private:
    void onStep(const BoardModel::Path& path, const BoardModel::WalkerStep& step);
    void onRivalAdvance(const BoardModel::Path& path, const BoardModel::WalkerStep& step);
    void onShoeCollected();
    void onMatchMade();
    void onPitfall(bool hasFallenIn);
    void onPlayAnimation(const std::string& name);
    void onIntroReady();
    void onMovesPurchased();
    void onInfinitePathGoalCompleted();

    // Its level, if that has a path without end.
    Ref<class InGameModel> _endlessLevel;
};
