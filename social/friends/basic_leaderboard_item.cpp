#include "social/friends/basic_leaderboard_item.h"
#include "core/util/objects.h"
#include "engine/render/text/label.h"
#include "services/service_manager.h"
#include "services/social/social_service.h"
#include "social/friends/name_field_detection.h"

void BasicLeaderboardItem::Describe(Fields& fields) {
    fields("ScoreText", ScoreText);
    fields("RankText", RankText);
    fields("NameText", NameText);
}

void BasicLeaderboard::SortAndRank(std::vector<BasicLeaderboardModel>& rows) {
    std::ranges::stable_sort(rows, std::greater(), &BasicLeaderboardModel::Score);
    for (std::size_t i = 0; i < rows.size(); i++) {
        auto* above = i ? &rows[i - 1] : nullptr;
        rows[i].Rank = above ? above->Rank + (above->Score != rows[i].Score) : 1;
    }
}

void BasicLeaderboardItem::Init(const BasicLeaderboardModel& model) {
    _model = model;
    if (auto& contact = model.Player.MySocialFriend; contact && NameText && NameText->Label) {
        NameText->Label->SetText(contact->Name);
        NameText->TextUpdated();
    }
    CGUtil::SetText(ScoreText, std::to_string(model.Score));
    setLocal();
    SetRank(model.Rank);
}

void BasicLeaderboardItem::setLocal() {
    auto& contact = _model.Player.MySocialFriend;
    auto& service = ServiceManager::SocialService();
    auto* own = service.MyProfile();
    IsLocal = contact && !contact->Id.empty() && (contact->Id == service.ClientId() || (own && own->Id == contact->Id));
}
void BasicLeaderboardItem::SetRank(int rank) {
    Rank = rank;
    CGUtil::SetText(RankText, _model.Score > 0 ? std::to_string(rank) : "-");
}
