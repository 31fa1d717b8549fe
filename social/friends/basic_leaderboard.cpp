/*
 * Ranks entries by score and manages the rows of a list, which it owns: clearItems destroys their
 * objects before new rows come and at the end.
 */
#include "engine/ui/layout.h"
#include "engine/ui/scroll_view.h"
#include "social/friends/basic_leaderboard_item.h"

static const Register<BasicLeaderboard> registered("BasicLeaderboard");

void BasicLeaderboard::SortAndRank(std::vector<BasicLeaderboardModel>& entries) {
    // At equal scores true sorts before false, which puts the player first. Other ties keep their
    // order.
    std::ranges::stable_sort(entries, std::greater(),
                             [](auto& entry) { return std::pair(entry.Score, entry.IsLocal()); });
    for (std::size_t i = 0; i < entries.size(); i++) {
        auto* above = i ? &entries[i - 1] : nullptr;
        // Scores of 90, 70, 70 and 50 get the ranks 1, 2, 2 and 3.
        entries[i].Rank = above ? above->Rank + (above->Score != entries[i].Score) : 1;
    }
}

void BasicLeaderboard::Describe(Fields& fields) { ENGINE_FIELDS(LeaderboardItem); }

void BasicLeaderboard::OnDestroyed() { clearItems(); }

void BasicLeaderboard::Init(Rows rows) {
    clearItems();
    // Rows shown before must not be handed in again, as they were just destroyed.
    Items = std::move(rows);
    ScrollRect = Object().FindBelow<engine::ScrollView>();
    if (ScrollRect && ScrollRect->Content) _gridLayoutGroup = ScrollRect->Content->Object().Find<engine::GridLayout>();
    scaleContentPanel();
}

void BasicLeaderboard::scaleContentPanel() {
    if (!_gridLayoutGroup || !ScrollRect || !ScrollRect->Content) return;
    auto& content = *ScrollRect->Content;
    float row = _gridLayoutGroup->CellSize.y + _gridLayoutGroup->Spacing.y;
    // A short list keeps the height that the content already has.
    content.SetSize({content.Size().x, std::max(row * float(Items.size()) + _gridLayoutGroup->Top, content.Size().y)});
}

void BasicLeaderboard::clearItems() {
    while (!Items.empty()) {
        if (auto row = Items.back()) engine::Destroy(row->Object());
        Items.pop_back();
    }
}
