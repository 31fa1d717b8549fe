/*
 * Joins the social network to the game services: it keeps the player's profile and friends, runs
 * login and logout, and answers for scores, requests, gifts and posts. The network's friend list
 * goes first into _appFriendSocialData and, once display data has been fetched, into _appFriends.
 * A login passes from Login through TakeLogin to AnswerLogin, at once or after a wait for the
 * player's state. Boards of scores are kept by level until the next friend list arrives.
 */
#include "social/friends/social_service.h"
#include "app/config/game_config.h"
#include "app/game/game_manager.h"
#include "app/player/device/device_requests.h"
#include "app/player/player_flags.h"
#include "app/player/player_levels.h"
#include "app/player/player_state.h"
#include "app/store/redeemable_item.h"
#include "core/constants/piece_kinds.h"
#include "core/constants/state_keys.h"
#include "core/log/log.h"
#include "core/util/random.h"
#include "core/util/time.h"
#include "services/analytics.h"
#include "services/device_manager.h"
#include "services/qubo_client.h"
#include "services/server_ops.h"
#include "services/service_factory.h"
#include "services/social/mail_service.h"
#include "services/social/player_display_data_tracker.h"
#include "ui/steps/reward_steps.h"

static const Register<SocialService> registered("SocialService");
static const DefaultService<ISocialService, SocialService> usual("SocialService");

void SocialService::OnStart() {
    auto& network = ServiceManager::SocialLogin();
    network.LoginStatusChangedEvent.Register(this, &SocialService::OnLoginChanged);
    network.MyPlayerUpdatedEvent.Register(this, &SocialService::OnMyPlayerUpdated);
    network.InAppFriendsUpdatedEvent.Register(this, &SocialService::OnInAppFriendsUpdated);
}
void SocialService::OnDestroyed() {
    ServiceManager::QuboClient().StateChangedEvent.UnRegister(this, &SocialService::onLoginStateReceived);
}

std::string SocialService::ClientId() const { return ServiceManager::QuboClient().ClientId(); }
std::string SocialService::SocialId() const { return ServiceManager::QuboClient().SocialId(); }
bool SocialService::HasFriendPermission() const { return ServiceManager::SocialLogin().HasFriendPermission(); }
int SocialService::TotalFriendsCount() const { return ServiceManager::SocialLogin().TotalFriendsCount(); }

const std::vector<SocialPlayer>& SocialService::AppFriends() const {
    return _appFriends ? *_appFriends : ISocialService::AppFriends();
}

// ---------------------------------------------------------------------- What the network tells

void SocialService::OnMyPlayerUpdated(const SocialFriend& profile, const MyPlayerDetails&) {
    _myProfile = profile;
    MyPlayerUpdatedEvent.Invoke();
}

void SocialService::OnInAppFriendsUpdated(const std::vector<SocialFriend>& friends) {
    // The boards were fetched for the friends known before, so a new list makes them stale.
    _leaderboards.clear();
    _appFriendSocialData.emplace(friends);
    std::vector<std::string> ids;
    for (auto& contact : *_appFriendSocialData) ids.push_back(contact.Id);
    // The answer may come after this service is gone, hence the Ref that is tested first. Until it
    // comes, AppFriends still gives the list from before.
    ServiceManager::PlayerDisplayDataTracker().Fetch(ids, [self = Ref(this)] {
        if (self) self->SetAppFriendDetailsFromAppFriends();
    });
    ServiceManager::Mail().UpdateMail();
}

void SocialService::SetAppFriendDetailsFromAppFriends() {
    if (_appFriendSocialData) {
        // Starts from an empty list, so that friends who have left drop out. Contacts without
        // display data are left out too.
        _appFriends.emplace();
        auto& players = ServiceManager::PlayerDisplayDataTracker();
        for (auto& contact : *_appFriendSocialData)
            if (auto* data = players.PlayerOf(contact.Id)) _appFriends->push_back({contact, *data});
    }
    AppFriendsUpdatedEvent.Invoke();
}

// ---------------------------------------------------------------------- The login

// Whoever waits for the player's login shows that he waits. Without a network nobody would ever answer.
static bool HasNetwork() { return !ServiceManager::SocialLogin().SocialIdPrefix().empty(); }

// An attempt that can't start is answered right here, before the call returns; otherwise TakeLogin
// gets the network's result. The click is counted either way, the start of a connection only past
// the checks.
void SocialService::Login(SocialReferenceType reference, const LoginCallback& callback) {
    auto& analytics = ServiceManager::Analytics();
    analytics.SocialClick(reference);
    auto devices = DeviceManager::instance();
    bool isOffline = devices && !devices->IsConnectedToNetwork();
    if (isOffline) Log::Debug(this, "Trying to login without a network connection.");
    if (isOffline || !HasNetwork()) {
        if (callback) callback(LoginResult::Unsuccessful());
        return;
    }
    analytics.SocialConnectStart(reference);
    ServiceManager::SocialLogin().Login(
        this, [this, callback](const SocialLoginResult& result) { TakeLogin(result, callback); });
}

void SocialService::TakeLogin(const SocialLoginResult& result, const LoginCallback& callback) {
    constexpr float patience = 5;
    auto& client = ServiceManager::QuboClient();
    if (result.Status != ResponseCode::Ok) {
        // A failed login drops the token and hands on the network's status. The social id and the
        // friends stay as they were.
        client.SetIdentifier(ClientRecordType::fbAccessToken, "");
        if (callback) callback(LoginResult{result.Status});
        return;
    }
    // An empty list instead of none lets GetSocialHighScoresForLevel go on to its request before
    // the friends are told.
    _appFriends.emplace();
    _loginCallback = callback;
    bool isNew = !PlayerState::HasReceivedSocialBenefit();
    Log::Debug(this, "Is new account? {0}", isNew ? "True" : "False");
    // Only a player not yet marked as having the benefit waits, for at most five seconds. The
    // handler is registered before the ids below change, since that change may itself bring the
    // new state.
    if (isNew) {
        // The account may have got the gift on another device. The player's state tells.
        client.StateChangedEvent.Register(this, &SocialService::onLoginStateReceived);
        _loginTimeout = engine::After(this, patience, [this] { onLoginStateTimeout(); });
    }
    auto before = client.SocialId();
    // Another account's id is cleared before the new one is set. The same id again skips that
    // step.
    if (!before.empty() && before != result.UserId) client.SetSocialId({});
    client.SetIdentifier(ClientRecordType::fbAccessToken, result.TokenString);
    client.SetSocialId(result.UserId);
    if (!isNew) onLoginStateReceived();
}

// Reads the flag again instead of using what TakeLogin saw, because the state that came in may
// already carry the benefit. Then the login isn't a first one.
void SocialService::onLoginStateReceived() {
    _loginTimeout.Cancel();
    AnswerLogin(!PlayerState::HasReceivedSocialBenefit());
}
// With no state in time nobody can tell whether the benefit was given before, so the login
// succeeds but doesn't count as the first.
void SocialService::onLoginStateTimeout() { AnswerLogin(false); }

// Both ways out of the wait end here. Leaving the event first keeps a later state change from
// answering again, and emptying _loginCallback before the call lets the callback begin another
// login without losing that one's callback.
void SocialService::AnswerLogin(bool isFirstTime) {
    ServiceManager::QuboClient().StateChangedEvent.UnRegister(this, &SocialService::onLoginStateReceived);
    if (auto callback = std::exchange(_loginCallback, nullptr)) callback(LoginResult{ResponseCode::Ok, isFirstTime});
}

void SocialService::HandleResult(const std::optional<LoginResult>& result, bool returnToWorld) {
    if (result && result->Status == ResponseCode::Ok)
        GameManager->PushState(std::make_shared<ActionLoginRewards>(*result, returnToWorld));
}

void SocialService::Logout(const Answer& callback) {
    if (!HasNetwork()) {
        if (callback) callback(ResponseCode::Failed);
        return;
    }
    // The id and token are given up only once the network confirms the logout, and before the
    // caller hears of it. After a failure both stay.
    ServiceManager::SocialLogin().Logout(this, [callback](ResponseCode code) {
        auto& client = ServiceManager::QuboClient();
        if (code == ResponseCode::Ok) {
            client.SetSocialId({});
            client.SetIdentifier(ClientRecordType::fbAccessToken, "");
        }
        if (callback) callback(code);
    });
}

void SocialService::RequestPermissions(const std::function<void(bool)>& callback) {
    Log::Debug(this, "Must be logged in before attempting to update permissions.");
    if (callback) callback(false);
}

// ---------------------------------------------------------------------- Scores

static std::vector<PlayerLevelInfo> OutputBoard(int level, std::vector<PlayerLevelInfo> scores, bool includeSelf,
                                                int maxLevelCompleted) {
    if (!includeSelf) return scores;
    auto record = PlayerState::GetLevelRecord(level);
    // A completed level without a local record still gets a row, with score 0. For level 12 that
    // holds if 15 is the highest completed, but not if it is 11.
    bool isMissing = !record && maxLevelCompleted >= level;
    if (isMissing)
        Log::Warning(typeid(SocialService),
                     "No local player record for level " + std::to_string(level) + ", setting score to 0");
    // An empty board gets the player's row too, even for a level not reached, so a board that
    // includes the player has at least one row.
    if (record || isMissing || scores.empty())
        scores.insert(scores.begin(), PlayerLevelInfo(record ? record->Score : 0));
    // The player was put in front and the sort is stable, so a friend who compares as equal comes
    // after the player.
    std::ranges::stable_sort(scores, [](auto& a, auto& b) { return a.CompareTo(b) < 0; });
    return scores;
}

void SocialService::GetSocialHighScoresForLevel(int levelNumber, bool includeSelf, int maxLevelCompleted,
                                                const ScoresCallback& callback) {
    if (!callback) return;
    // The player's row is added to each answer and not kept in _leaderboards, so a new record
    // shows even when the friends' scores come from there.
    auto answer = [=](ResponseCode code, std::vector<PlayerLevelInfo> scores) {
        callback({code, OutputBoard(levelNumber, std::move(scores), includeSelf, maxLevelCompleted)});
    };
    if (auto known = _leaderboards.find(levelNumber); known != _leaderboards.end())
        return answer(ResponseCode::Ok, known->second);
    if (!_appFriends) return callback({});
    std::vector<std::string> ids;
    for (auto& player : *_appFriends) ids.push_back(player.MySocialFriend->Id);
    ServiceManager::QuboClient().AsyncOp(
        std::make_shared<FriendsLevelDataOp>(ids, levelNumber), this,
        [this, levelNumber, answer, callback](ResponseCode code, std::vector<PlayerLevelInfo> scores) {
            // Failures aren't kept, so the next call asks the server again.
            if (code != ResponseCode::Ok) return callback({code, {}});
            _leaderboards[levelNumber] = scores;
            answer(code, std::move(scores));
        });
}

// ---------------------------------------------------------------------- Requests

// Requests that are older can be made again.
static gs::data::DateTime OldestThatCounts() {
    // A tick is a tenth of a microsecond, so an hour has 3600 times 10,000,000. A limit of 24
    // hours goes back by 864,000,000,000 ticks.
    constexpr double ticksInAnHour = 36e9;
    auto time = CGUtil::GetDateTimeFromSeconds(CGUtil::GetUTCSeconds());
    time.Ticks -= std::int64_t(GameConfig::instance().RequestTimeLimitHours * ticksInAnHour);
    return time;
}

// A record exactly as old as the limit no longer counts. Whether there is a record is asked first,
// so GetSocialRecord is called only for one that exists.
bool SocialService::IsFriendOnRequestTimeout(const SocialFriend& contact, RequestLogType requestType) const {
    return DeviceState::ContainsSocialRecord(&contact, requestType) &&
           DeviceState::GetSocialRecord(&contact, requestType).Ticks > OldestThatCounts().Ticks;
}

// Works on _appFriendSocialData, so friends whose display data is still being fetched can be
// offered as well. The records are cleaned with the same time limit that the test uses.
FriendList<SocialFriend> SocialService::GetRequestableAppFriends(RequestLogType requestType) {
    DeviceState::CleanSocialRecords(OldestThatCounts());
    if (!_appFriendSocialData) return {};
    std::vector<SocialFriend> friends;
    for (auto& contact : *_appFriendSocialData)
        if (!IsFriendOnRequestTimeout(contact, requestType)) friends.push_back(contact);
    return FriendList(CGUtil::PickRandom(friends, GameConfig::instance().FriendDisplayLimit));
}

// ---------------------------------------------------------------------- The gift for the first login

std::shared_ptr<RedeemableItem> SocialService::GetCurrentSocialIncentive() const {
    auto& gifts = GameConfig::instance().SocialLoginGifts;
    if (gifts.empty()) return nullptr;
    // The remainder keeps the stored number inside the list even if the list has become shorter: 7
    // with 3 gifts gives place 1. A negative number leaves a remainder of at most 0, which becomes
    // place 0.
    int place = PlayerState::GetInt(GameConst::CURRENT_SOCIAL_INCENTIVE_KEY) % int(gifts.size());
    return RedeemableItem::Create(gifts[std::size_t(std::max(place, 0))]);
}
// Starts over after the last gift: with 3 gifts, 2 becomes 0. With none the number just grows,
// since a remainder by zero isn't allowed.
void SocialService::RotateSocialIncentive() {
    int count = int(GameConfig::instance().SocialLoginGifts.size());
    int next = PlayerState::GetInt(GameConst::CURRENT_SOCIAL_INCENTIVE_KEY) + 1;
    PlayerState::SetValue(GameConst::CURRENT_SOCIAL_INCENTIVE_KEY, count ? next % count : next);
}

// ---------------------------------------------------------------------- Posts

void SocialService::PublishCompleteLevel(int levelNumber, const Answer& callback) {
    ServiceManager::SocialLogin().PublishCompleteLevel(levelNumber, this, callback);
    ServiceManager::Analytics().SocialShare(SocialShareType::CompleteLevel);
}
void SocialService::PublishBoastScore(int score, int levelNumber, const Answer& callback) {
    ServiceManager::SocialLogin().PublishBoastScore(score, levelNumber, this, callback);
    ServiceManager::Analytics().SocialShare(SocialShareType::BoastScore);
}
void SocialService::PublishBeatPlayer(const SocialFriend* friendOrNone, int levelNumber, const Answer& callback) {
    // Two letters before the id name the network.
    constexpr std::size_t prefix = 2;
    if (!friendOrNone) Log::Warning(this, "Null social friend.");
    // Checked before substr, which throws if the start lies beyond the end. Such a call fails at
    // once and isn't counted as a share.
    if (!friendOrNone || friendOrNone->Id.size() < prefix) {
        if (callback) callback(ResponseCode::Failed);
        return;
    }
    // The network gets the id without its prefix: "xy123" becomes "123".
    ServiceManager::SocialLogin().PublishBeatPlayer(friendOrNone->Id.substr(prefix), friendOrNone->Name, levelNumber,
                                                    this, callback);
    ServiceManager::Analytics().SocialShare(SocialShareType::BeatPlayer);
}

int SocialService::toSpecialPieceId(BlockTypes blockType) {
    switch (blockType) {
    case BlockTypes::ROW_BREAKER:
    case BlockTypes::COLUMN_BREAKER: return 1;
    case BlockTypes::X_BREAKER: return 3;
    case BlockTypes::BOMB_BREAKER: return 4;
    case BlockTypes::RAINBOW: return 5;
    case BlockTypes::ROCKET: return 12;
    default: break;
    }
    Log::Warning(typeid(SocialService), "Unknown special piece: " + std::string(engine::NameOf(blockType)));
    return -1;
}
