/*
 * Keeps the player's points and ranks in PlayerState, trades them with the server, and pays when
 * the run is over. During the run, UpdateScore and FetchGroup hand their answers to ParseGroup,
 * which fills CachedLeaderboard and tells the listeners. Once the window has closed, onTick starts
 * a claim, PayFinalRank grants the rewards, a later tick shows them, and Finish ends the run.
 * Points above 0 mark a run that is still to be paid, so they stay until its claim has ended.
 */
#include "events/leaderboard_event.h"
#include "app/game/game_manager.h"
#include "app/game/world_touch.h"
#include "app/player/player_change.h"
#include "app/player/player_state.h"
#include "app/store/player_rewards.h"
#include "app/store/redeemable_item.h"
#include "core/constants/resource_names.h"
#include "core/log/log.h"
#include "core/text/localizer.h"
#include "core/util/read_field.h"
#include "events/race_group.h"
#include "gs/data/errors.h"
#include "gs/data/json.h"
#include "services/device_manager.h"
#include "services/qubo_client.h"
#include "services/service_manager.h"
#include "services/social/social_service.h"
#include "ui/menu_manager.h"
#include "ui/steps/common_steps.h"
#include "ui/steps/reward_steps.h"

using CGUtil::ReadField;
using gs::data::Dictionary;
using gs::data::JSON;

// What stands behind the event's key in the names of its values.
static constexpr auto POINTS = ".points", POINTS_LAST = ".points_last", RANK = ".rank", FINAL_RANK = ".final_rank";

// All events share these.
static constexpr auto PVP_RATING = "pvp_rating", PVP_GROUP = "pvp_group";

int LeaderboardEvent::GetPoints() const { return PlayerState::GetInt(EventKey() + POINTS); }
void LeaderboardEvent::SetPoints(int points) { PlayerState::SetValue(EventKey() + POINTS, points); }
int LeaderboardEvent::GetPointsLast() const { return PlayerState::GetInt(EventKey() + POINTS_LAST); }
void LeaderboardEvent::SetPointsLast(int points) { PlayerState::SetValue(EventKey() + POINTS_LAST, points); }

int LeaderboardEvent::GetLeaderboardRank() const {
    auto key = EventKey() + RANK;
    return PlayerState::HasValue(key) ? PlayerState::GetInt(key) : -1;
}
int LeaderboardEvent::SetLeaderboardRank(int rank) {
    PlayerState::SetValue(EventKey() + RANK, rank);
    RankUpdatedEvent.Invoke();
    return rank;
}

// Without a saved rank GetLeaderboardRank gives -1, and the next group with the player in it
// counts as a gained place.
void LeaderboardEvent::ClearLeaderboardRank() { PlayerState::Remove(EventKey() + RANK); }

// ---------------------------------------------------------------------- The group

bool LeaderboardEvent::IsBehind(const Dictionary& answer) const {
    auto group = ReadRaceGroup(answer);
    auto* own = group ? FindLocalPlayer(*group) : nullptr;
    // With 12 points on the server and 15 here the score must go out again; with 15 and 15 it
    // needn't, which ends the resending. An answer without a group or without the own row counts
    // as not behind.
    return own && own->Score < GetPoints();
}

void LeaderboardEvent::FetchGroup(std::function<void(const Group&)> callback) {
    Log::Debug(this, "GetPVPGroup");
    auto success = [this, callback = std::move(callback)](const Dictionary& answer) {
        bool isBehind = IsBehind(answer);
        ParseGroup(answer, false);
        // This also runs when the answer held no group, and then passes on what was cached before.
        if (callback) callback(CachedLeaderboard);
        if (isBehind) UpdateScore();
    };
    ServiceManager::QuboClient().GetPVPGroup(EventId(), this, success, [this](const gs::APIError& error) {
        Log::Debug(this, "Failed GetPVPGroup: {0}", error.what());
    });
}

void LeaderboardEvent::loadExistingData() {
    FirstWinEvent::loadExistingData();
    // The game may have been left before the last points could be sent.
    if (IsActive() && GetPoints() > 0 && CachedLeaderboard.empty()) FetchGroup(nullptr);
}

static void SayThatPointsWait() {
    // The call may have waited for a quiet world, and the network can be back by then.
    if (DeviceManager::IsDeviceConnectedToNetwork()) return;
    MenuManager->ShowWarning(Localizer::Key("download_error_title"), Localizer::Key("event_score_waits"));
}

void LeaderboardEvent::UpdateScore() {
    auto devices = DeviceManager::instance();
    auto success = [this, devices](const Dictionary& answer) {
        // An earlier failure may still be waiting for the network, and would send the same points
        // once more.
        if (devices) devices->ReachabilityChangedEvent.UnRegister(this, &LeaderboardEvent::OnReachabilityChanged);
        _isToldToWait = false;
        Log::Debug(this, "submit score {0}", JSON::Stringify(answer));
        // No score is sent before the group is known. Then this answer brings the group, and the score follows.
        bool isUnsent = CachedLeaderboard.empty() && IsBehind(answer);
        // This fills the cache, so the test for an empty one has to come before it.
        ParseGroup(answer, false);
        // It repeats once at most: a group with the own row is cached now, so the next answer
        // finds the cache filled.
        if (isUnsent) UpdateScore();
    };
    auto failure = [this, devices](const gs::APIError& error) {
        Log::Debug(this, "failureUpdateScore {0}", error.what());
        // While there is a network, nothing is registered here. The points stay saved until
        // UpdateScore is called again.
        if (!devices || devices->IsConnectedToNetwork()) return;
        devices->ReachabilityChangedEvent.Register(this, &LeaderboardEvent::OnReachabilityChanged);
        // A level has just been won, and its feast comes first.
        if (!std::exchange(_isToldToWait, true)) WhenWorldIsQuiet(&SayThatPointsWait);
    };
    ServiceManager::QuboClient().UpdatePVPScore(EventId(), this, success, failure);
}

void LeaderboardEvent::OnReachabilityChanged(engine::Reachability reachability) {
    auto devices = DeviceManager::instance();
    if (!devices || reachability == engine::Reachability::None) return;
    // Leaves before sending, so that further changes of the network don't send again. If this
    // attempt fails offline, UpdateScore registers anew.
    devices->ReachabilityChangedEvent.UnRegister(this, &LeaderboardEvent::OnReachabilityChanged);
    UpdateScore();
}

const BasicLeaderboardModel* LeaderboardEvent::GetLocalPlayerFromLeaderboard() const {
    return FindLocalPlayer(CachedLeaderboard);
}

void LeaderboardEvent::CountOwnPoints() {
    // After a gained place the own row holds the old points on purpose, and counting the new ones
    // would spoil the move.
    if (!RankUpdated) CountOwnScore(CachedLeaderboard, GetPoints());
}

void LeaderboardEvent::ParseGroup(const Dictionary& answer, bool isFinal) {
    auto group = ReadRaceGroup(answer);
    // An answer without a group leaves the cache as it was, and the listeners hear nothing.
    if (!group) return;
    Log::Debug(this, "PVP Group Data {0}", JSON::Stringify(answer));
    CachedLeaderboard = std::move(*group);
    // The final rank is read from the own row right after this, so that row must keep the server's
    // place and not go back to an old one.
    if (!isFinal) AnimateFromTheOldPlace();
    LeaderboardUpdatedEvent.Invoke();
}

void LeaderboardEvent::AnimateFromTheOldPlace() {
    auto row = std::ranges::find_if(CachedLeaderboard, &BasicLeaderboardModel::IsLocal);
    if (row == CachedLeaderboard.end()) return;
    int before = GetLeaderboardRank();
    // With 5 saved, a 3 from the server is a gain. The gain isn't saved here, so later answers
    // find it again until SetLeaderboardRank is called.
    RankUpdated = before == -1 || row->Rank < before;
    if (RankUpdated) {
        row->Score = GetPointsLast();
        row->NewScore = GetPoints();
        row->NewRank = row->Rank;
        // Sorted by the old points, the own row falls back to about where it was last seen, while
        // NewScore and NewRank hold its goal.
        BasicLeaderboard::SortAndRank(CachedLeaderboard);
    } else if (before != row->Rank) {
        // A lost place is saved at once, without a move to show.
        SetLeaderboardRank(row->Rank);
    }
}

// ---------------------------------------------------------------------- The final rank

bool LeaderboardEvent::CanCollectLeaderboardRewards() const {
    return _eventSchedule && _eventSchedule->IsSavedTimeExpired() && GetPoints() >= 1 && !_isClaimStarted &&
           !IsComplete();
}
// A claim that still waits for its answer counts too, or a new run could begin and mix its points
// with the old ones.
bool LeaderboardEvent::IsOwed() const {
    return !_paid.empty() || CanCollectReward() || CanCollectLeaderboardRewards() ||
           (_isClaimStarted && GetPoints() >= 1 && !IsComplete());
}

void LeaderboardEvent::onTick() {
    // The reward of the base class goes first, and the final rank waits until it is collected.
    if (CanCollectReward() || !IsOwed()) return FirstWinEvent::onTick();
    if (!ServiceManager::WorldTouch().IsWorldIdle()) return;
    if (!_paid.empty())
        ShowFinalRewards();
    else if (CanCollectLeaderboardRewards())
        CalculatePVPReward();
}

void LeaderboardEvent::CalculatePVPReward() {
    // Set before sending, so that the next ticks don't start a second claim. It isn't saved: after
    // a restart the points are still there, and the claim starts again.
    _isClaimStarted = true;
    RaceClaim claim{.EventId = EventId(), .Note = EventKey() + FINAL_RANK};
    claim.Rank = [this](const Dictionary& answer) {
        Log::Debug(this, "successCalculateReward: {0} {1}", EventKey(), JSON::Stringify(answer));
        ParseGroup(answer, true);
        auto* row = GetLocalPlayerFromLeaderboard();
        // -1 stands for a group without the player, which GetRewardsForRank answers with the
        // participation rewards.
        return row ? row->Rank : -1;
    };
    claim.Pay = [this](const Dictionary& answer) {
        Log::Debug(this, "successClaimReward: {0} {1}", EventKey(), JSON::Stringify(answer));
        PayFinalRank();
    };
    claim.GiveUp = [this] { Finish(); };
    claim.Send(this);
}

void LeaderboardEvent::PayFinalRank() {
    auto note = EventKey() + FINAL_RANK;
    // Without a noted rank there is nothing to pay by, and the run just ends.
    if (!PlayerState::HasValue(note)) return Finish();
    PlayerChange payment;
    _finalRank = PlayerState::GetInt(note);
    // This needs the points, since GetRewardsForRank gives nothing below 1. They may be cleared
    // only afterwards.
    _paid = RedeemableItem::Create(GetRewardsForRank(_finalRank));
    PlayerState::AddGameBonus(_paid, EventKey() + "_reward", false);
    AdjustPVPRating(_finalRank);
    // With the note gone and the points at 0 below, the same run can't be paid twice. From then on
    // only _paid keeps it owed, until the rewards are shown.
    PlayerState::Remove(note);
    if (_paid.empty())
        Finish();
    else
        SetPoints(0);
}

void LeaderboardEvent::ShowFinalRewards() {
    constexpr const char* chests[] = {"", GameConst::CHEST_STORY_GOLD_PREFAB, GameConst::CHEST_STORY_SILVER_PREFAB,
                                      GameConst::CHEST_STORY_BRONZE_PREFAB};
    bool isPlaced = _finalRank >= 1;
    // Taking the rewards out of _paid makes sure that a later tick doesn't show them again.
    RewardsToShow rewards{.Rewards = std::exchange(_paid, {}), .Title = Localizer::Key("congratulations")};
    if (isPlaced) rewards.Subtitle = Localizer::Key("you_placed", {std::to_string(_finalRank)});
    Chain<ActionSetHUDState>(HUDState::NONE);
    // Ranks 1 to 3 pick gold, silver or bronze by index. Any other rank passes an empty name.
    Chain<ActionRewardsMenu>(std::string(isPlaced && _finalRank <= 3 ? chests[_finalRank] : ""), std::move(rewards));
    Chain<ActionSetHUDState>(HUDState::ALL);
    GameManager->ActionFSM->PushChainLast();
    Finish();
}

void LeaderboardEvent::Finish() {
    // The next run has a claim of its own.
    _isClaimStarted = false;
    SetPoints(0);
    End();
}

std::vector<SerializedRedeemableItem> LeaderboardEvent::GetRewardsForRank(int rank) const {
    if (GetPoints() < 1) return {};
    // With three lists and a LoserRewardsMaxRank of 10, rank 2 takes the list at index 1, rank 7
    // takes LoserRewards, and ranks 11 and -1 take ParticipationRewards.
    if (rank >= 1 && rank <= int(LeaderboardRewards.size())) return LeaderboardRewards[std::size_t(rank) - 1];
    return rank >= 1 && rank <= LoserRewardsMaxRank && !LoserRewards.empty() ? LoserRewards : ParticipationRewards;
}

// ---------------------------------------------------------------------- Leagues

int LeaderboardEvent::GetPVPRating() { return PlayerState::GetInt(PVP_RATING); }
// A rise from 5 or a fall from 0 changes nothing.
void LeaderboardEvent::SetPVPRating(int rating) { PlayerState::SetValue(PVP_RATING, std::clamp(rating, 0, 5)); }

void LeaderboardEvent::AdjustPVPRating(int finalRank) {
    // With {3, 8}, ranks 1 to 3 go up, 4 to 7 stay, and 8 and beyond go down. A rank of -1 moves
    // nobody. A bound below 1 counts as an error and leaves the league alone.
    auto [lastUp, firstDown] = RatingData;
    if (lastUp < 1 || firstDown < 1)
        Log::Error(this, "Error adjusting PVP league");
    else if (finalRank >= 1 && finalRank <= lastUp)
        SetPVPRating(GetPVPRating() + 1);
    else if (finalRank >= firstDown)
        SetPVPRating(GetPVPRating() - 1);
    PlayerState::Remove(PVP_GROUP);
}

// ---------------------------------------------------------------------- What it pays

LeaderboardEvent::Rewards LeaderboardEvent::ParseRewardList(const Dictionary& config) {
    Rewards rewards;
    auto list = ReadField<gs::data::List>(config, "Rewards");
    if (!list) return rewards;
    for (auto& entry : list) {
        auto fields = entry.AsDictionary();
        SerializedRedeemableItem item{ReadField<std::string>(fields, "Id"), ReadField<int>(fields, "Count")};
        // Entries without an id or with a count below 1 are dropped.
        if (!item.Id.empty() && item.Count > 0) rewards.push_back(std::move(item));
    }
    return rewards;
}
std::vector<LeaderboardEvent::Rewards> LeaderboardEvent::ParseLeaderboardRewards(const Dictionary& config) {
    std::vector<Rewards> ranks;
    auto list = ReadField<gs::data::List>(config, "Rewards");
    if (!list) return ranks;
    // A rank with an empty list keeps its slot, because the position in the result is the rank
    // less one.
    for (auto& entry : list) ranks.push_back(ParseRewardList(entry.AsDictionary()));
    return ranks;
}
