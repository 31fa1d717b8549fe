#pragma once
#include "core/events/event.h"
#include "engine/base/enum.h"
#include "services/social/friend_list.h"
#include "services/social/level_scores.h"
#include "services/social/social_player.h"
#include <functional>
#include <optional>
#include <string>

// Where something social was begun. Analytics knows the numbers.
ENGINE_ENUM(SocialReferenceType, Developer, MainMenu, Settings, ConnectToFacebookIncentive, AutoConnect, Pregame,
            MessagePanel, SafariParkSign, Crm, Share, Reconnect, WorldHUD)

class RedeemableItem;
enum class RequestLogType : int;

// How a login to a social network has ended.
struct LoginResult {
    ResponseCode Status = ResponseCode::Failed;

    // The player has earned the gift for the first login.
    bool WasFirstTimeRedemption = false;

    static LoginResult Unsuccessful() { return {}; }
};

// The player's friends, and the player as friends see them. This form is that of a player without any.
class ISocialService {
public:
    using Answer = std::function<void(ResponseCode)>;
    using LoginCallback = std::function<void(const std::optional<LoginResult>&)>;
    using ScoresCallback = std::function<void(const LevelScoresResult&)>;

    virtual ~ISocialService() = default;

    // The player's id at the game services, and the one that holds on all devices.
    virtual std::string ClientId() const { return {}; }
    virtual std::string SocialId() const { return {}; }

    // Whether that is the player.
    bool IsLocal(const SocialFriend& contact) const;

    virtual bool IsSocialConnected() const { return false; }

    // The player as friends see them. None until the social network has told it.
    virtual const SocialFriend* MyProfile() const { return nullptr; }

    // Friends who play and of whom more is known than the name.
    virtual const std::vector<SocialPlayer>& AppFriends() const;
    bool HasFriends() const { return !AppFriends().empty(); }

    // The network lets the game see friends, and counts so many, players or not.
    virtual bool HasFriendPermission() const { return false; }
    virtual int TotalFriendsCount() const { return 0; }

    // Asks the player for a login to the social network. The reference says where that was begun.
    virtual void Login(SocialReferenceType /*reference*/, const LoginCallback& callback) { callback(LoginResult()); }
    virtual void Logout(const Answer& callback) { callback(ResponseCode::Failed); }

    // Takes over what a login has brought. There may be no result.
    virtual void HandleResult(const std::optional<LoginResult>& /*result*/, bool /*returnToWorld*/) {}

    // Asks for a look at the player's friends. Answers whether it was granted.
    virtual void RequestPermissions(const std::function<void(bool)>& callback) { callback(false); }

    // How well friends have played a level. With the player, whose highest completed level tells whether a missing record
    // is a fault.
    void GetSocialHighScoresForLevel(int levelNumber, const ScoresCallback& callback) {
        GetSocialHighScoresForLevel(levelNumber, false, 0, callback);
    }
    virtual void GetSocialHighScoresForLevel(int /*levelNumber*/, bool /*includeSelf*/, int /*maxLevelCompleted*/,
                                             const ScoresCallback& callback) {
        callback({});
    }

    // Nobody is asked twice a day for the same.
    virtual bool IsFriendOnRequestTimeout(const SocialFriend& /*contact*/, RequestLogType /*requestType*/) const {
        return false;
    }

    // Some friends, by chance, who can be asked.
    virtual FriendList<SocialFriend> GetRequestableAppFriends(RequestLogType /*requestType*/) { return {}; }

    // One of the gifts for the first login, to advertise it. None when there are none. Rotating goes on to the next.
    virtual std::shared_ptr<RedeemableItem> GetCurrentSocialIncentive() const { return nullptr; }
    virtual void RotateSocialIncentive() {}

    // Tell the player's friends of it.
    virtual void PublishCompleteLevel(int /*levelNumber*/, const Answer& callback) { callback(ResponseCode::Failed); }
    virtual void PublishBoastScore(int /*score*/, int /*levelNumber*/, const Answer& callback) {
        callback(ResponseCode::Failed);
    }
    virtual void PublishBeatPlayer(const SocialFriend* /*friendOrNone*/, int /*levelNumber*/, const Answer& callback) {
        callback(ResponseCode::Failed);
    }

    // The player is connected to the social network, or no longer.
    OzmEvent<> SocialConnectionUpdatedEvent;

    // The player's own profile has changed, or the friends who play have.
    OzmEvent<> MyPlayerUpdatedEvent, AppFriendsUpdatedEvent;
};
