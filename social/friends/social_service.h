/*
 * Declares the service that keeps the player's profile, the friends and their scores by level, and
 * that carries one pending login at a time. The public part answers the game through
 * ISocialService, while the private handlers take the network's events and fill the optionals,
 * which are empty as long as nothing has been told. TakeLogin, the two onLoginState methods and
 * AnswerLogin work together through _loginCallback and _loginTimeout.
 */
#pragma once
#include "core/engine.h"
#include "services/social/social_login.h"
#include "services/social/social_service.h"
#include <map>

enum class BlockTypes : int;

// The player and the friends, between the social network (ISocialLogin) and the game services.
class SocialService : public Component, public ISocialService {
public:
    void OnStart() override;
    void OnDestroyed() override;

    std::string ClientId() const override;
    std::string SocialId() const override;
    // Null until the network has told the profile. The pointer looks into _myProfile, so later
    // updates change what it points to.
    const SocialFriend* MyProfile() const override { return _myProfile ? &*_myProfile : nullptr; }
    const std::vector<SocialPlayer>& AppFriends() const override;
    bool HasFriendPermission() const override;
    int TotalFriendsCount() const override;

    void Login(SocialReferenceType reference, const LoginCallback& callback) override;
    void Logout(const Answer& callback) override;
    void HandleResult(const std::optional<LoginResult>& result, bool returnToWorld) override;
    void RequestPermissions(const std::function<void(bool)>& callback) override;

    using ISocialService::GetSocialHighScoresForLevel;
    void GetSocialHighScoresForLevel(int levelNumber, bool includeSelf, int maxLevelCompleted,
                                     const ScoresCallback& callback) override;

    bool IsFriendOnRequestTimeout(const SocialFriend& contact, RequestLogType requestType) const override;
    FriendList<SocialFriend> GetRequestableAppFriends(RequestLogType requestType) override;
    std::shared_ptr<RedeemableItem> GetCurrentSocialIncentive() const override;
    void RotateSocialIncentive() override;

    void PublishCompleteLevel(int levelNumber, const Answer& callback) override;
    void PublishBoastScore(int score, int levelNumber, const Answer& callback) override;
    void PublishBeatPlayer(const SocialFriend* friendOrNone, int levelNumber, const Answer& callback) override;

    // The number by which posts name a special piece, or -1.
    static int toSpecialPieceId(BlockTypes blockType);

private:
    void OnLoginChanged() { SocialConnectionUpdatedEvent.Invoke(); }
    void OnMyPlayerUpdated(const SocialFriend& profile, const MyPlayerDetails& details);
    void OnInAppFriendsUpdated(const std::vector<SocialFriend>& friends);
    void SetAppFriendDetailsFromAppFriends();

    void TakeLogin(const SocialLoginResult& result, const LoginCallback& callback);
    void onLoginStateReceived();
    void onLoginStateTimeout();
    void AnswerLogin(bool isFirstTime);

    std::optional<SocialFriend> _myProfile;

    // None before the network has told them, and before a login.
    std::optional<FriendList<SocialFriend>> _appFriendSocialData;
    // Set but empty after a login, until the friends' display data has come. Built from
    // _appFriendSocialData, it can hold fewer friends than that.
    std::optional<std::vector<SocialPlayer>> _appFriends;

    // By the numbers of their levels.
    std::map<int, std::vector<PlayerLevelInfo>> _leaderboards;

    // While a login waits for the player's state.
    LoginCallback _loginCallback;
    // Started only for a player not yet marked as having the benefit, and cancelled when the state
    // arrives first.
    Tween _loginTimeout;
};
