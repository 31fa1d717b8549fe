/*
 * Turns the server's answer about a race group into ranked rows, updates the player's own score in
 * them and claims the final reward. RaceClaim::Send makes two calls in turn: the first has the
 * result calculated, and its answer gives the rank to be noted; the second claims the reward. The
 * outcome is reported through Pay, GiveUp or Fail.
 */
#include "events/race_group.h"
#include "app/player/player_state.h"
#include "core/log/log.h"
#include "core/util/read_field.h"
#include "gs/clients/pvp/pvp_error.h"
#include "gs/data/data.h"
#include "gs/data/errors.h"
#include "services/qubo_client.h"
#include "services/service_manager.h"
#include "social/friends/other_players.h"

using CGUtil::ReadField;
using gs::data::Data, gs::data::Dictionary;

// What can't be read of a rival counts as nothing. Of the player it is an error, or a wrong rank would be paid for good.
template <class T> static T Read(std::string_view id, const Dictionary& user, const char* key) {
    return OtherPlayers::IsLocal(id) ? Data::Opt<T>(user, key) : ReadField<T>(user, key);
}

// Who hides from others has a score, and no name.
static BasicLeaderboardModel RowOf(std::string_view id, const Dictionary& user) {
    BasicLeaderboardModel row;
    row.Score = Read<std::int64_t>(id, user, "currentVal");
    auto display = Read<Dictionary>(id, user, "display");
    if (!display) return row;
    row.Player.MyPlayerData = PlayerData::FromObject(id, display);
    auto& player = *row.Player.MyPlayerData;
    if (player.PlayerName.empty()) player.PlayerName = player.SpareName();
    row.Player.MySocialFriend = SocialFriend{std::string(id), player.DisplayName};
    return row;
}

std::optional<std::vector<BasicLeaderboardModel>> ReadRaceGroup(const Dictionary& answer) {
    auto users = answer ? Data::Opt<Dictionary>(answer, {"group", "users"}) : nullptr;
    if (!users) return std::nullopt;
    std::vector<BasicLeaderboardModel> group;
    // An entry that isn't a dictionary is left out. Ranks are given once all rows are in, as they
    // depend on the whole group.
    for (auto [id, user] : users)
        if (auto fields = user.AsDictionary()) group.push_back(RowOf(id, fields));
    BasicLeaderboard::SortAndRank(group);
    return group;
}

const BasicLeaderboardModel* FindLocalPlayer(const std::vector<BasicLeaderboardModel>& group) {
    auto row = std::ranges::find_if(group, &BasicLeaderboardModel::IsLocal);
    // The pointer leads into the group itself, so it must not be used after the vector is changed,
    // sorted or destroyed.
    return row == group.end() ? nullptr : &*row;
}

void CountOwnScore(std::vector<BasicLeaderboardModel>& group, std::int64_t score) {
    auto row = std::ranges::find_if(group, &BasicLeaderboardModel::IsLocal);
    if (row == group.end()) return;
    // The highest number counts, so an older one can't take points away: 100 stored, 150 new and
    // 120 given make 150. NewScore must be read here before the next line clears it.
    row->Score = std::max({row->Score, row->NewScore, score});
    row->NewScore = row->NewRank = 0;
    BasicLeaderboard::SortAndRank(group);
}

void RaceClaim::Send(engine::OwnerRef owner) const {
    // The callbacks hold copies of the claim, as the answer may come when this object no longer
    // exists.
    auto refused = [claim = *this](const gs::APIError& error) {
        Log::Debug("RaceClaim", error.what());
        // A reward that was acknowledged before counts as a success: Pay runs, with null in place
        // of an answer.
        bool isClaimed = dynamic_cast<const gs::pvp::FinalRewardAlreadyAckedError*>(&error);
        return isClaimed ? claim.Pay(nullptr) : claim.Fail();
    };
    auto calculated = [=, claim = *this](const Dictionary& answer) {
        // The rank is noted before the claim is sent, so it is kept even if the second call fails.
        PlayerState::SetValueNow(claim.Note, claim.Rank(answer));
        ServiceManager::QuboClient().ClaimPVPReward(claim.EventId, owner, claim.Pay, refused);
    };
    auto failed = [claim = *this](const gs::APIError& error) {
        Log::Debug("RaceClaim", error.what());
        // A player who is in no group has nothing to claim, so the claim is given up. Other errors
        // end in Fail.
        bool isAlone = dynamic_cast<const gs::pvp::UserNotInGroupError*>(&error);
        return isAlone ? claim.GiveUp() : claim.Fail();
    };
    ServiceManager::QuboClient().CalculatePVPReward(EventId, owner, calculated, failed);
}
