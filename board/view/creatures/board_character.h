#pragma once
#include "board/rules/board_model.h"
#include "board/view/creatures/board_character_view.h"
#include "core/events/subscriptions.h"

class BoardView;
class MovesModel;
class TileView;

// Base of those who walk over the board: hears what the board tells for as long as the figure is on it, and moves the
// figure that stands beside it.
class BoardCharacter : public Component {
public:
    void Describe(Fields& fields) override;
    void OnCreated() override;
    void OnDestroyed() override;

protected:
    // Says who it is and where its flag stands.
    virtual void Introduce(BoardModel& board) = 0;

    // The part of its way that lies on the area in play. Where there is none, it stays behind.
    virtual const BoardModel::Path& Way() const = 0;

    // Its figure is there. All that it wants to hear is heard from then on.
    virtual void onSpawned() {}
    virtual void onDespawned() {}
    virtual void onStepAnimationComplete() = 0;
    virtual void onMovesLeft(int from, int to, float delay) = 0;
    virtual void onNextArea();

    template <class Event, class T, class... Args> void Hear(Event& event, void (T::*answer)(Args...)) {
        _heard.Add(event, static_cast<T*>(this), answer);
    }

    // Lets the figure take a step, together with what is in its way. `isLeftOfTrophy` says where that brings it.
    void Walk(Vector2Int from, Vector2Int to, int stepsLeftInDirection, int stepsLeft, bool isBlocked,
              bool isLeftOfTrophy, float seconds);

    // A step of that length, or less for who has several ahead.
    float Hurried(float seconds) const;

    // The cell of the piece, and its board. None in a pool.
    Ref<TileView> Cell() const;
    const BoardView* BoardAround() const;

    Ref<BoardCharacterView> _view;

    // None before its figure has come, and after its piece went back to the pool.
    Ref<BoardModel> _board;

    // Of its player. None without a level in play.
    Ref<MovesModel> _moves;

private:
    void Begin();
    void End();
    Subscriptions _heard;
};
