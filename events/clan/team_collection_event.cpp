/*
 * Counts the pieces of one goal that a level brings, adds them to the clan's total on the server
 * once the level is won, and pays the player when the match is over. The challenge gives the time
 * window, the rewards by rank and, where it is a match, its state. Collect feeds the counters and
 * Submit sends the level's count through the challenge service. Payment takes three steps:
 * ShowRewards asks for the placement, Confirm has the server confirm it, and Pay hands it out. Two
 * short lists in the player's state keep introductions and payments from repeating.
 */
#include "events/team_collection_event.h"
#include "app/config/game_config.h"
#include "app/player/player_change.h"
#include "app/player/player_state.h"
#include "app/store/redeemable_item.h"
#include "core/events/global_event.h"
#include "core/log/log.h"
#include "core/text/localizer.h"
#include "events/placement_reward.h"
#include "services/service_manager.h"
#include "services/social/challenge_service.h"
#include "services/social/clan_service.h"
#include "ui/steps/common_steps.h"

static const engine::Register<TeamCollectionEvent> registered("TeamCollectionEvent");

// Behind the event's key in the player's state: the challenges that were introduced, and the matches that were paid.
static constexpr auto INTRODUCED = ".Intro", PAID = ".Paid";

static bool IsNoted(const std::string& key, std::string_view id) {
    auto noted = PlayerState::GetValue(key).AsList();
    for (std::size_t i = 0; noted && i < noted.Count(); i++)
        if (noted[i].IsText() && noted[i].Text() == id) return true;
    return false;
}

// Only the last ones are kept. The server has forgotten all others.
static void Note(const std::string& key, const std::string& id) {
    constexpr std::size_t most = 10;
    auto before = PlayerState::GetValue(key).AsList();
    auto noted = gs::data::List::New();
    // Once ten are noted, the copy starts at the second, so the oldest falls out: nine are copied
    // and the new one makes ten again. With four noted, all four are copied and the list grows to
    // five. An id that is already there would be added again, so the callers ask IsNoted first.
    for (std::size_t count = before ? before.Count() : 0, i = count < most ? 0 : 1; i < count; i++)
        noted.Add(before[i]);
    noted.Add(id);
    PlayerState::SetValueNow(key, noted);
}

TeamCollectionEvent::TeamCollectionEvent(const TeamCollectionEventConfig& config,
                                         std::shared_ptr<const Challenge> challenge)
    : SocialCollectionEvent(config, config._newLevelsOnly), _goal(config._goal) {
    UpdateChallenge(std::move(challenge));
}

// The challenge must not be null, as its dates are read at once. They are divided by 1000, and the
// window is given as start and length, not start and end: dates of 5000 and 65000 make a start of
// 5 and a length of 60.
void TeamCollectionEvent::UpdateChallenge(std::shared_ptr<const Challenge> challenge) {
    _challenge = std::move(challenge);
    _match = std::dynamic_pointer_cast<const IChallengeMatch>(_challenge);
    SetWindow(_challenge->StartDate / 1000, (_challenge->EndDate - _challenge->StartDate) / 1000);
}

std::shared_ptr<engine::Picture> TeamCollectionEvent::GetIcon() const {
    for (auto& reward : GetClanRewards(1))
        if (auto picture = reward->GetRewardSprite()) return picture;
    return nullptr;
}

bool TeamCollectionEvent::IsActive() const {
    return SocialCollectionEvent::IsActive() && !(_match && _match->Finished());
}
void TeamCollectionEvent::SetActive(bool active) {
    SocialCollectionEvent::SetActive(active);
    Log::Debug(this, "Team Collection event activated!");
    GlobalEvent->TeamCollectionEventChanged.Invoke(active);
}

void TeamCollectionEvent::PrintEventStatus() const {
    SocialCollectionEvent::PrintEventStatus();
    if (!_goal.empty()) Log::Debug(this, "Team Goal {0}", _goal);
}

// ---------------------------------------------------------------------- Levels

void TeamCollectionEvent::Collect(std::string_view blockName) {
    // Only the block's name goes through GoalNameFromBlockName, so the config must give the goal
    // in the form which that returns.
    if (!canCollect() || GoalNameFromBlockName(blockName) != _goal) return;
    _levelProgress++;
    _collectedForFeedbackCount++;
    Log::Debug(this, "Collected {0} {1} for this level", _levelProgress, _goal);
}
void TeamCollectionEvent::ResetCollectedForFeedback() {
    // The count is set to zero before the listeners are called, so that no piece is reported
    // twice.
    if (int count = std::exchange(_collectedForFeedbackCount, 0)) SendFeedbackEvent.Invoke(_goal, count);
}

// The clan's total is the server's, so what doesn't reach it is lost.
void TeamCollectionEvent::Submit() {
    // Sends only what hasn't been sent in this level: with 12 collected and 9 submitted, 3 go out.
    // It needs the state from before ClearLevel, which also makes canCollect false.
    int collected = canCollect() ? _levelProgress - _submitted : 0;
    if (collected <= 0) return;
    _submitted += collected;
    Log::Debug(this, "Submitting {0} {1} to team collection event", collected, _goal);
    // Those who show the clan's place ask for it anew.
    auto tell = [](bool success, bool) {
        if (success) GlobalEvent->TeamCollectionEventChanged.Tell(true);
    };
    ServiceManager::ChallengeService().UpdateProgress(EventId(), collected, tell);
}
// Submit must come before ClearLevel, which empties the count. _submitted has to go back to 0
// along with it: if 12 remained there, a next level with 5 pieces would give -7 and send nothing.
void TeamCollectionEvent::HandleLevelComplete(bool won, const CurrentLevel&) {
    if (won) Submit();
    _submitted = 0;
    ClearLevel();
}

void TeamCollectionEvent::ShowWarningOnGameEnd(std::function<void()> accept, std::function<void()> decline) {
    WarnOfLoss(_goal, std::move(accept), std::move(decline));
}

// ---------------------------------------------------------------------- What it pays

using Rewards = TeamCollectionEvent::Rewards;

static Rewards Make(const std::vector<SerializedRedeemableItem>& listed) {
    Rewards rewards;
    for (auto& reward : listed)
        if (!reward.Id.empty()) rewards.push_back(RedeemableItem::Create(reward));
    return rewards;
}

// Ranks up to 3 can have an entry of their own. The others, and those up to 3 without one, get the
// entry under 0: rank 7 takes it even if the map has a 7. Where that is missing too, the result is
// empty.
static Rewards RewardsOf(const Challenge::RankRewards& ranks, int rank) {
    constexpr int others = 0, lastWithOwn = 3;
    auto listed = rank <= lastWithOwn ? ranks.find(rank) : ranks.end();
    if (listed == ranks.end()) listed = ranks.find(others);
    return listed == ranks.end() ? Rewards() : Make(listed->second);
}
Rewards TeamCollectionEvent::GetClanRewards(int rank) const { return RewardsOf(_challenge->ClanRankRewards, rank); }
Rewards TeamCollectionEvent::GetPlayerRewards(int rank) const {
    return RewardsOf(_challenge->PersonalRankRewards, rank);
}

static TeamCollectionEvent::Placements PlacementsOf(const Challenge::RankRewards& ranks) {
    TeamCollectionEvent::Placements placements;
    for (auto& [rank, rewards] : ranks) {
        auto placement = std::make_shared<PlacementReward>();
        placement->PlayerRank = rank;
        placement->Rewards = Make(rewards);
        placements[rank] = std::move(placement);
    }
    return placements;
}
TeamCollectionEvent::Placements TeamCollectionEvent::GetClanPlacements() const {
    return PlacementsOf(_challenge->ClanRankRewards);
}
TeamCollectionEvent::Placements TeamCollectionEvent::GetPersonalPlacements() const {
    return PlacementsOf(_challenge->PersonalRankRewards);
}

bool TeamCollectionEvent::GoalsMet() const { return _match && _match->Participated() && _match->Finished(); }

// _isRewardAsked stays true while the service is asked. It is lowered here if no placement comes,
// otherwise in Confirm when the server has answered.
void TeamCollectionEvent::ShowRewards() {
    if (!CanShowRewards()) return;
    _isRewardAsked = true;
    auto confirm = [self = engine::Ref(this)](const PlacementReward* placement) {
        if (self && placement) return self->Confirm(*placement);
        if (self) self->_isRewardAsked = false;
    };
    ServiceManager::ChallengeService().GetRewards(EventId(), confirm);
}

// The service forgets the event once the server has confirmed.
void TeamCollectionEvent::Confirm(const PlacementReward& placement) {
    // The placement is copied because the reference may not outlive the callback that passed it,
    // and the shared pointer keeps the event alive until the answer.
    auto pay = [self = shared_from_this(), placement](bool success) {
        self->_isRewardAsked = false;
        if (success) self->Pay(placement);
    };
    ServiceManager::ChallengeService().ConfirmReward(EventId(), pay);
}

void TeamCollectionEvent::Pay(const PlacementReward& placement) const {
    // The game may have ended before it noted that the match is over. Then the server has confirmed once more.
    auto paid = _eventDataTag() + PAID;
    if (IsNoted(paid, placement.MatchId)) return;
    PlayerChange payment;
    // Noted before the rewards are given, under the match's id: when the same match is confirmed
    // again, the check above ends the method.
    Note(paid, placement.MatchId);
    GiveRewards(placement.Rewards);
    RewardsToShow shown{.Rewards = placement.Rewards, .Title = Localizer::Key("congratulations")};
    if (placement.ClanRank > 0) shown.Subtitle = Localizer::Key("clan_placed", {std::to_string(placement.ClanRank)});
    WhenWorldIsQuiet(
        [shown = std::move(shown)] { GameManager->PushState(std::make_shared<ActionEventRewardMenu>(shown)); });
}

// ---------------------------------------------------------------------- Introduction

bool TeamCollectionEvent::CanShowIntro() const {
    return IsActive() && GameManager->CanJoinClan() && ServiceManager::ClanService().MyClan() &&
           !IsNoted(_eventDataTag() + INTRODUCED, EventId());
}
// Whoever has read of it before it begins is still told when it does.
void TeamCollectionEvent::SetIntroSeen(bool seen) {
    auto introduced = _eventDataTag() + INTRODUCED;
    // The last check keeps an id from being noted twice, which could push an older one out of the
    // ten.
    if (seen && TimeToStart() == 0 && !IsNoted(introduced, EventId())) Note(introduced, EventId());
}

void TeamCollectionEvent::ShowIntro() {
    int level = PlayerState::MaxLevelCompleted(), needed = GameConfig::instance().LevelToJoinClans;
    if (level < needed)
        return Log::Error(this,
                          "a team challenge is active but the user entered without a high enough level: {0} vs. {1}",
                          level, needed);
    if (!ServiceManager::ClanService().MyClan())
        return Log::Error(this, "a team challenge is active but the user entered without a clan");
    Chain<ActionTeamCollectionEventIntroMenu>(shared_from_this(), _goal, GetClanPlacements());
}
void TeamCollectionEvent::ShowEventInfo() {
    ShowIntro();
    if (GameManager->ActionFSM) GameManager->ActionFSM->PushChain();
}
