#pragma once
#include "app/player/mail.h"
#include "app/player/social_friend.h"
#include "core/events/event.h"
#include "engine/base/owner.h"
#include <functional>
#include <string>
#include <vector>

namespace engine {
class Texture;
}
enum class ResponseCode : int;

ENGINE_ENUM(SocialNetwork, Facebook, Weibo)

struct SocialNetworkConfig {
    // The one that players can connect to.
    static constexpr SocialNetwork Network = SocialNetwork::Facebook;
};

// What a network answers to a login. The token is a secret, and ends at that time.
struct SocialLoginResult {
    ResponseCode Status;
    std::string TokenString, UserId;
    gs::data::DateTime ExpirationTime;
};

// What a network tells of the player. Nobody else sees it.
struct MyPlayerDetails {
    std::string Id, Email, Gender, Name;
};

// What became of a gift, a request for one or an invitation, and whom it has reached.
struct SocialPostResponse {
    ResponseCode Status;
    std::vector<std::string> ToIds;
    std::string RequestId;
};

// A message of a friend that waits at the network.
struct SocialRequest {
    std::string RequestId, SenderId;
    MailCategory Type = MailCategory::Gift;
    std::string Message;
    std::shared_ptr<RedeemableItem> Gift;
    gs::data::DateTime CreationTimeUTC;
    std::string ToString() const;
};

// The account at a social network. Whoever implements it answers each call once, on the main thread. This form is that of
// a player who is never logged in, and never answers: flows ask ISocialService, which does.
class ISocialLogin {
public:
    template <class... T> using Answer = std::function<void(T...)>;
    using Ids = std::vector<std::string>;

    virtual ~ISocialLogin() = default;

    // The player has logged in or out; the network has told who the player is, and which friends play.
    OzmEvent<> LoginStatusChangedEvent;
    OzmEvent<SocialFriend, MyPlayerDetails> MyPlayerUpdatedEvent;
    OzmEvent<std::vector<SocialFriend>> InAppFriendsUpdatedEvent;

    virtual bool IsLoggedIn() const { return false; }

    // The network has ended the player's login, so the game should ask for another.
    virtual bool ShouldRelogin() const { return false; }

    // The player lets the game see the friends at the network.
    virtual bool HasFriendPermission() const { return false; }

    // Stands before the ids of this network, as in "fb". Empty where there is none.
    virtual std::string SocialIdPrefix() const { return {}; }
    virtual int TotalFriendsCount() const { return 0; }

    virtual void Login(engine::OwnerRef /*owner*/, Answer<const SocialLoginResult&> /*callback*/) {}
    virtual void RequestPermissions(engine::OwnerRef /*owner*/, Answer<bool> /*callback*/) {}
    virtual void Logout(engine::OwnerRef /*owner*/, Answer<ResponseCode> /*callback*/) {}
    virtual void RequestPicture(const std::string& /*userId*/, engine::OwnerRef /*owner*/,
                                Answer<bool, std::shared_ptr<engine::Texture>> /*callback*/) {}

    // Friends go by their ids with the prefix.
    virtual void RequestGift(const Ids& /*friendIds*/, const std::string& /*giftId*/, int /*amount*/,
                             const std::string& /*title*/, const std::string& /*message*/, engine::OwnerRef /*owner*/,
                             Answer<const SocialPostResponse&> /*callback*/) {}
    virtual void SendGift(const Ids& /*friendIds*/, const std::string& /*giftId*/, int /*amount*/,
                          const std::string& /*title*/, const std::string& /*message*/, engine::OwnerRef /*owner*/,
                          Answer<const SocialPostResponse&> /*callback*/) {}
    virtual void InviteFriends(const Ids& /*friendIds*/, const std::string& /*title*/, const std::string& /*message*/,
                               engine::OwnerRef /*owner*/, Answer<const SocialPostResponse&> /*callback*/) {}

    // Messages that wait at the network.
    virtual void UpdateRequests() {}
    virtual void UpdateRequests(engine::OwnerRef /*owner*/,
                                Answer<ResponseCode, const std::vector<SocialRequest>&> /*callback*/) {}
    virtual void DeleteRequest(const std::string& /*requestId*/, engine::OwnerRef /*owner*/,
                               Answer<ResponseCode> /*callback*/) {}

    // What friends may read on the player's wall.
    virtual void PublishCompleteLevel(int /*level*/, engine::OwnerRef /*owner*/, Answer<ResponseCode> /*callback*/) {}
    virtual void PublishBoastScore(int /*score*/, int /*level*/, engine::OwnerRef /*owner*/,
                                   Answer<ResponseCode> /*callback*/) {}
    virtual void PublishBeatPlayer(const std::string& /*friendId*/, const std::string& /*name*/, int /*level*/,
                                   engine::OwnerRef /*owner*/, Answer<ResponseCode> /*callback*/) {}

    // Whether the id is the logged-in player's.
    virtual void ValidateId(const std::string& /*id*/, engine::OwnerRef /*owner*/, Answer<ResponseCode> /*callback*/) {}

    virtual void GetProfileAndFriendData() {}
};
