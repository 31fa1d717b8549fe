#include "social/challenges/ranked_rows.h"
#include "core/util/objects.h"
#include "engine/ui/ui_rect.h"
#include "social/friends/clan_leaderboard_element.h"

void RankedRows::Describe(Fields& fields) {
    fields("EntryPrefab", EntryPrefab);
    fields("LBScrollView", LBScrollView);
    fields("EntrySize", _lbEntrySize);
}

void RankedRows::Begin() {
    _count = 0;
    if (LBScrollView)
        for (auto& row : CGUtil::GetChildren(&LBScrollView->Object())) engine::Destroy(row);
}
Ref<ClanLeaderboardElement> RankedRows::Add() {
    auto row = LBScrollView && EntryPrefab ? engine::Instantiate(EntryPrefab, &LBScrollView->Object()) : nullptr;
    if (!row) return nullptr;
    CGUtil::ResetTransformLocal(row);
    row->SetActive(true);
    _count++;
    return row->Find<ClanLeaderboardElement>();
}
void RankedRows::End() const {
    constexpr float gap = 2;
    if (LBScrollView)
        LBScrollView->SetSize({LBScrollView->Size().x, _lbEntrySize * float(_count) + gap * float(_count) - 1});
}
