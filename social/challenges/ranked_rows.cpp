/*
 * Fills a ranked list in three steps: Begin empties the list and the count, Add appends one row
 * and counts it, and End sizes the view from that count and shows the rows, so the calls have to
 * come in this order.
 */
#include "social/challenges/ranked_rows.h"
#include "engine/ui/ui_rect.h"
#include "social/friends/clan_leaderboard_element.h"
#include "ui/long_list.h"

void RankedRows::Describe(Fields& fields) {
    ENGINE_FIELDS(EntryPrefab, LBScrollView);
    fields("EntrySize", _lbEntrySize);
}

void RankedRows::Begin() {
    _count = 0;
    if (LBScrollView) LongList::On(LBScrollView)->Clear();
}
void RankedRows::Add(std::function<void(ClanLeaderboardElement& row)> fill) {
    if (!LBScrollView || !EntryPrefab) return;
    // Counted only when a row is really added, since End takes the height from it.
    _count++;
    LongList::On(LBScrollView)->Add(EntryPrefab, [fill = std::move(fill)](SceneObject& row, int) {
        row.SetActive(true);
        if (auto entry = row.Find<ClanLeaderboardElement>()) fill(*entry);
    });
}
void RankedRows::End() const {
    constexpr float gap = 2;
    if (!LBScrollView) return;
    LBScrollView->SetSize({LBScrollView->Size().x, _lbEntrySize * float(_count) + gap * float(_count) - 1});
    LongList::On(LBScrollView)->ShowRows();
}
