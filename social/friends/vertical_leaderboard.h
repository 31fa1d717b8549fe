#pragma once
#include "social/friends/basic_leaderboard_item.h"

namespace engine {
class Canvas;
class UIRect;
}

// A list that shows the player's own row, and how it has risen: it grows, passes all whom the player has beaten, counts up
// to the new score, and lands. That happens once, however often the list is filled.
class VerticalLeaderboard : public BasicLeaderboard {
public:
    void Describe(Fields& fields) override;
    void OnEnabled() override;
    void Init(Rows rows) override;

    // The player has gained a place. Say so before Init.
    void SetAnimateNewRank(bool isNewRank) { _isNewRank = isNewRank; }

    // Seconds for the way up, and for the row to land or another to make room.
    float ANIMATE_TIME = 1, SCALEDOWN_TIME = 0.25f;

private:
    void Begin();
    void ScaleUp();
    void Rise();
    void Pass(const Rows& overtaken);
    void CountUp();

    // The rank among the new scores, as SortAndRank gives it when the list is opened again.
    void RankAnew(BasicLeaderboardItem& row);
    void Land();

    // Those whom the player passes, the nearest first.
    Rows ItemsToKnockDown() const;

    // A scroll position, from 1 at the top to 0, at which the view ends so far below the list's upper edge.
    float PositionFor(float bottom) const;
    int PlaceOf(const Ref<BasicLeaderboardItem>& row) const;
    float Height() const;

    Ref<BasicLeaderboardItem> _localPlayer;
    bool _isNewRank = false, _animated = false;
    float _beginPos = 0;

    // From one row to the next.
    float _itemHeight = 0;

    // Draws the rising row over all others.
    Ref<engine::Canvas> _playerCanvas;
};
