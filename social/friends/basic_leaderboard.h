#pragma once
#include "social/friends/basic_leaderboard_item.h"

namespace engine {
class GridLayout;
class ScrollView;
}

// A list that ranks players. The screen makes a row of each entry, the best first, and hands them over:
//     BasicLeaderboard::SortAndRank(entries);
//     for (auto& entry : entries) rows.push_back(leaderboard->AddRow(entry));
//     leaderboard->Init(rows);
class BasicLeaderboard : public Component {
public:
    using Rows = std::vector<Ref<BasicLeaderboardItem>>;

    // The highest score first, at a tie the player's own. Equal scores share a rank, and none is left out.
    static void SortAndRank(std::vector<BasicLeaderboardModel>& entries);

    void Describe(Fields& fields) override;
    void OnEnabled() override { _enabled = true; }
    void OnDestroyed() override;

    // Shows these rows, and destroys those that it has shown before.
    virtual void Init(Rows rows);

    // The model of the rows.
    Ref<BasicLeaderboardItem> LeaderboardItem;

    Ref<engine::ScrollView> ScrollRect;
    Rows Items;

protected:
    virtual void scaleContentPanel();
    virtual void clearItems();
    Ref<engine::GridLayout> _gridLayoutGroup;
    bool _enabled = false;
};
