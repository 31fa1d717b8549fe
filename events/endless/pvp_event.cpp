/*
 * Reads a group competition from the server's data, keeps its ranking in step with the player's
 * best score, and pays the final rank. FetchGroup and UpdateScore both hand their answers to
 * ParseGroup, which replaces CachedLeaderboard and tells the listeners. A fetch that finds the
 * server behind the stored score leads on to UpdateScore. ShowRewards fills a RaceClaim with
 * callbacks: one reads the final rank, another pays it through PayFinalRank. The score in
 * PlayerState marks a result as still open, so paying or giving up removes it.
 */
#include "events/endless/pvp_event.h"
#include "app/game/game_manager.h"
#include "app/player/player_change.h"
#include "app/player/player_events.h"
#include "app/player/player_state.h"
#include "app/player/state_key.h"
#include "app/store/redeemable_item.h"
#include "core/log/log.h"
#include "core/text/localizer.h"
#include "events/race_group.h"
#include "gs/data/data.h"
#include "gs/data/errors.h"
#include "gs/data/json.h"
#include "services/qubo_client.h"
#include "services/service_manager.h"
#include "ui/steps/common_steps.h"
#include "ui/steps/reward_steps.h"

using gs::data::Data;
using gs::data::Dictionary;
using gs::data::JSON;

// ---------------------------------------------------------------------- What the server lists

void PVPEvent::InitFromJson(const std::string& eventId, const Dictionary& entry) {
    _eventId = eventId;
    SetWindow(Data::Opt<std::int64_t>(entry, "startTime"), Data::Opt<std::int64_t>(entry, "duration"));
    // The zero enters the player into the event. It is written just where no score exists, so
    // reading the entry again doesn't wipe out a best run.
    if (!GoalsMet() && !PlayerState::HasEventScore(eventId)) PlayerState::SetEventScore(eventId, 0);
    ReadRewards(entry);
}

// What lacks its list is no rank.
void PVPEvent::ReadRewards(const Dictionary& entry) {
    auto ranks = Data::Opt<gs::data::List>(entry, "pvp_rewards");
    // An entry without the list leaves the rewards known so far in place; with one they are
    // replaced as a whole.
    if (!ranks) return;
    PVPRewards.clear();
    for (auto& rank : ranks) {
        auto list = Data::Opt<gs::data::List>(rank.As<Dictionary>(), "rewards");
        // Later entries move up: of three where the second has no list, the third becomes rank 2.
        if (!list) continue;
        // Added before its items are checked, so a rank whose items all drop out keeps its place
        // and pays nothing.
        auto& rewards = PVPRewards.emplace_back();
        for (auto& each : list) {
            auto reward = each.As<Dictionary>();
            SerializedRedeemableItem item{Data::Opt<std::string>(reward, "type"), Data::Opt<int>(reward, "amount")};
            if (!item.Id.empty() && item.Count > 0) rewards.push_back(std::move(item));
        }
    }
}

// ---------------------------------------------------------------------- The group

void PVPEvent::FetchGroup(std::function<void(const Group&)> callback) {
    Log::Debug(this, "GetPVPGroup");
    auto success = [this, callback = std::move(callback)](const Dictionary& answer) {
        ParseGroup(answer);
        if (callback) callback(CachedLeaderboard);
        // A best run without a network is still to be told.
        auto* own = FindLocalPlayer(CachedLeaderboard);
        // A row that is showing a new best carries the old score on purpose, and isn't taken for
        // one that the server has missed. With 120 in the row and 150 in the player's state, the
        // score is sent.
        if (own && own->Score < PlayerState::GetEventScore(_eventId) && !own->IsNewScore()) UpdateScore();
    };
    ServiceManager::QuboClient().GetPVPGroup(_eventId, this, success, [this](const gs::APIError& error) {
        Log::Debug(this, "Failed GetPVPGroup: {0}", error.what());
    });
}

void PVPEvent::UpdateScore() {
    auto failure = [this](const gs::APIError& error) {
        Log::Debug(this, error.what());
        // The player's own row gets the best score locally, so the list is right for them even
        // without an answer.
        CountOwnScore(CachedLeaderboard, PlayerState::GetEventScore(_eventId));
        // The next answer has nothing new to show, and is followed by the score.
        if (auto& info = GameManager->PostGameInfo; info.infinitePath) info.newHighScore = false;
        // ParseGroup, which tells the listeners after a success, isn't reached on this path.
        LeaderboardUpdated.Invoke();
    };
    ServiceManager::QuboClient().UpdatePVPScore(
        _eventId, this, [this](const Dictionary& answer) { ParseGroup(answer); }, failure);
}

// An answer that is null or can't be read as a group leaves the cached list as it was, and no
// listener is called.
void PVPEvent::ParseGroup(const Dictionary& answer, bool isFinal) {
    if (!answer) return;
    Log::Debug(this, "PVP Group Data {0}", JSON::Stringify(answer));
    auto group = ReadRaceGroup(answer);
    if (!group) return;
    auto& info = GameManager->PostGameInfo;
    auto own = std::ranges::find_if(*group, &BasicLeaderboardModel::IsLocal);
    bool isShown = !isFinal && own != group->end() && info.infinitePath;
    // The flag is used up here, so the rise shows once. isShown stands first to keep a final
    // answer, or one without the own row, from using it up.
    if (isShown && std::exchange(info.newHighScore, false)) {
        own->Score = info.oldHighScore;
        own->NewScore = info.score;
        // Taken before SortAndRank, which ranks anew by the old score. If 150 has rank 2 on the
        // server and another player has 130, an old score of 120 gives Rank 3 and NewRank 2. After
        // the sort, own may point at another row.
        own->NewRank = own->Rank;
        BasicLeaderboard::SortAndRank(*group);
    }
    CachedLeaderboard = std::move(*group);
    LeaderboardUpdated.Invoke();
}

int PVPEvent::getRank() const {
    auto* own = FindLocalPlayer(CachedLeaderboard);
    // The -1 for a player who isn't in the group lies outside the paid ranks, so GetRewardsForRank
    // returns nothing for it.
    return own ? own->Rank : -1;
}

// ---------------------------------------------------------------------- The final rank

std::vector<SerializedRedeemableItem> PVPEvent::GetRewardsForRank(int rank) const {
    // Ranks count from 1 and the list from 0. With three paid ranks, rank 3 reads index 2, and
    // rank 4 or -1 gets an empty list.
    bool isPaid = rank >= 1 && rank <= int(PVPRewards.size());
    return isPaid ? PVPRewards[std::size_t(rank) - 1] : std::vector<SerializedRedeemableItem>();
}

// The event's id is part of the key, so the ranks of two events don't overwrite each other.
std::string PVPEvent::NoteOfRank() const { return StateKey("PVPRank", _eventId); }
int PVPEvent::FinalRank() const { return PlayerState::GetInt(NoteOfRank()); }

void PVPEvent::ShowRewards() {
    // Lets one claim run at a time. Just the Fail callback opens the way for another try.
    if (std::exchange(_isClaimStarted, true)) return;
    RaceClaim claim{.EventId = _eventId, .Note = NoteOfRank()};
    claim.Rank = [this](const Dictionary& answer) {
        Log::Debug(this, "Calculate reward PVP event {0}", JSON::Stringify(answer));
        // Read as final, so a new best that is still to be shown can't put the own row back to its
        // old score and falsify the rank.
        ParseGroup(answer, true);
        return getRank();
    };
    claim.Pay = [this](const Dictionary& answer) { successClaimReward(answer); };
    // Without a score in the player's state no result counts as due any more.
    claim.GiveUp = [this] { PlayerState::RemoveEventScore(_eventId); };
    claim.Fail = [this] { _isClaimStarted = false; };
    claim.Send(this);
}

void PVPEvent::successClaimReward(const Dictionary& answer) {
    Log::Debug(this, "Claimed reward for PVP event: {0} {1}", Name(), JSON::Stringify(answer));
    PayFinalRank(GiftBoxType::DEFAULT, "congratulations");
}

void PVPEvent::PayFinalRank(GiftBoxType box, std::string_view title) {
    // Lives until the end of the method, and so spans the reward and both removals.
    PlayerChange payment;
    // Has to come before the note is removed, since FinalRank reads it.
    GiveRewardForRank(FinalRank(), box, title);
    PlayerState::RemoveEventScore(_eventId);
    PlayerState::Remove(NoteOfRank());
}

void PVPEvent::GiveRewardForRank(int rank, GiftBoxType box, std::string_view title) {
    RewardsToShow rewards{.Rewards = RedeemableItem::Create(GetRewardsForRank(rank)), .Title = Localizer::Key(title)};
    // A rank that pays nothing opens no menu. PayFinalRank still clears the event's state
    // afterwards.
    if (rewards.Rewards.empty()) return;
    rewards.Subtitle = Localizer::Key("you_placed", {std::to_string(rank)});
    GiveRewards(rewards.Rewards);
    // The answer may come while the player is in a level. Until that is over, the configuration of the next window may have
    // taken this event away.
    WhenWorldIsQuiet([menu = std::make_shared<ActionRewardsMenu>(box, std::move(rewards))] {
        // The HUD comes back after the menu because all three are steps of one chain. The lambda
        // holds the finished menu and nothing of the event.
        Chain<ActionSetHUDState>(HUDState::NONE);
        GameManager->ActionFSM->Chain(menu);
        Chain<ActionSetHUDState>(HUDState::ALL);
        GameManager->ActionFSM->PushChain();
    });
}
