/*
 * Tests the social service between a network that answers within the call and a server whose calls
 * wait until the test answers them. It covers the login and its gift, the ranking of friends, the
 * limit on requests and the gift that is advertised. Events raised on the network bring new
 * friends, and those raised on the client announce new state or config, so the order of these
 * events and the calls decides each result.
 */
#include "app/config/game_config.h"
#include "app/player/device/device_requests.h"
#include "app/player/player_flags.h"
#include "app/player/player_levels.h"
#include "app/store/redeemable_item.h"
#include "core/constants/piece_kinds.h"
#include "core/util/time.h"
#include "engine/render/text/label.h"
#include "services/social/player_display_data_tracker.h"
#include "services/social/social_login.h"
#include "services/social/social_login_reward_cost.h"
#include "social/friends/social_service.h"
#include "tests/social/server_client.h"

namespace {

using gs::data::Data;

// A network that answers at once.
struct Network : ISocialLogin {
    std::string SocialIdPrefix() const override { return "fb"; }
    void Login(engine::OwnerRef, Answer<const SocialLoginResult&> callback) override {
        callback({code, "secret", "fb42", {}});
    }
    void Logout(engine::OwnerRef, Answer<ResponseCode> callback) override { callback(code); }
    // Used by both login and logout; a test changes it to make the next one end differently.
    ResponseCode code = ResponseCode::Ok;
};

struct Everybody : IPlayerDisplayDataTracker {
    // A null stands for a friend whose player data is not known; all others share one record.
    const PlayerData* PlayerOf(std::string_view id) const override { return id == "stranger" ? nullptr : &player; }
    PlayerData player;
};

class SocialServiceTest : public ServerTest {
protected:
    SocialServiceTest() {
        ServiceManager::SetSocialLogin(network);
        service = &ServiceManager::SocialService();
        engine::RunFrames(2);
    }
    // Made before the constructor's body hands it over, and kept so that a test can change its
    // code or raise its events later.
    std::shared_ptr<Network> network = std::make_shared<Network>();
    ISocialService* service;
    const DefaultService<IPlayerDisplayDataTracker, Everybody> players;
};

TEST_F(SocialServiceTest, OnlyTheFirstLoginBringsTheGift) {
    std::string told;
    auto login = [&] {
        service->Login(SocialReferenceType::Settings, [&](const std::optional<LoginResult>& result) {
            told += std::string(engine::NameOf(result->Status)) + (result->WasFirstTimeRedemption ? "! " : " ");
        });
    };
    login();
    EXPECT_EQ(told, "") << "the account may have got it elsewhere";
    client->StateChangedEvent.Invoke();
    login();
    // No state change comes for the second login, so time is passed here to let it be answered
    // without one.
    engine::RunSeconds(6);
    PlayerState::SetHasReceivedSocialBenefit(true);
    login();
    network->code = ResponseCode::Cancelled;
    login();
    // By now no login is waiting, so this must add nothing: four logins give four answers, and
    // only the first has the mark of a gift.
    client->StateChangedEvent.Invoke();
    EXPECT_EQ(told, "Ok! Ok Ok Cancelled ");
}

// Menus wait for these answers.
TEST_F(SocialServiceTest, WhereThereIsNoNetworkALoginFailsAtOnce) {
    // The bare interface stands for a platform with no network. Both answers must come before the
    // calls return, because no frame runs before they are compared.
    ServiceManager::SetSocialLogin(std::make_shared<ISocialLogin>());
    std::string told;
    service->Login(SocialReferenceType::Crm,
                   [&](const std::optional<LoginResult>& result) { told += engine::NameOf(result->Status); });
    service->Logout([&](ResponseCode code) { told += engine::NameOf(code); });
    EXPECT_EQ(told, "FailedFailed");
}

TEST_F(SocialServiceTest, FriendsAreRankedByTheirScores) {
    std::string board;
    auto ask = [&](int level, bool withSelf, int completed) {
        service->GetSocialHighScoresForLevel(level, withSelf, completed, [&](const LevelScoresResult& result) {
            board = engine::NameOf(result.Response);
            for (auto& score : result.LevelScores) board += " " + score.FriendId + std::to_string(score.HighScore);
        });
        // Returns the board as it stands after the call. If the server has to be asked, that is
        // still the old text, and the callback fills it in later.
        return board;
    };
    EXPECT_EQ(ask(7, true, 9), "Failed") << "there are no friends";
    network->InAppFriendsUpdatedEvent.Invoke(
        {SocialFriend("a", "Ada"), SocialFriend("b", "Bo"), SocialFriend("stranger", "X"), SocialFriend("a", "Ada L")});
    // Four entries leave two friends: "stranger" has no player data, and the second "a" replaces
    // the first, so the name is "Ada L".
    ASSERT_EQ(service->AppFriends().size(), 2u);
    EXPECT_EQ(service->AppFriends()[0].MySocialFriend->Name, "Ada L");
    // Emptied because "Failed" would otherwise still stand there and hide that the next call is
    // waiting for the server.
    board = "";
    EXPECT_EQ(ask(7, false, 0), "");
    client->Answer(
        Data::Obj("friends", Data::Arr(Data::Obj("id", "a", "score", 100), Data::Obj("id", "b", "score", 300))),
        "GetFriendsLevelDataOp");
    EXPECT_EQ(board, "Ok a100 b300");
    // Answered at once from the scores already fetched. Asking with the player sorts the highest
    // first, but "me" is left out, as level 7 lies beyond the 5 completed.
    EXPECT_EQ(ask(7, true, 5), "Ok b300 a100");
    LogLines log;
    // With 9 levels completed the player belongs on the board. No score is recorded yet, so "me"
    // counts as 0 and one line is logged.
    EXPECT_EQ(ask(7, true, 9), "Ok b300 a100 me0");
    EXPECT_EQ(log.Take().size(), 1u);
    PlayerState::RecordScore("mt_7", 200);
    EXPECT_EQ(ask(7, true, 9), "Ok b300 me200 a100");

    // Nobody is asked twice a day.
    SocialFriend ada("a", "Ada", "", true);
    network->InAppFriendsUpdatedEvent.Invoke({ada, SocialFriend("b", "Bo", "", true)});
    // A record counts for one friend and one kind of request: Ada can't be invited again now, but
    // can still be sent a gift.
    DeviceState::SetSocialRecord(&ada, RequestLogType::Invite, CGUtil::GetDateTimeFromSeconds(CGUtil::GetUTCSeconds()));
    EXPECT_FALSE(service->GetRequestableAppFriends(RequestLogType::Invite).TryGetFriend("a"));
    EXPECT_EQ(service->GetRequestableAppFriends(RequestLogType::SendGift).Count(), 2);
    // The clock counts milliseconds, so this moves it on by 25 hours, just past the day for which
    // a record holds.
    engine::Time->SetWallTime(engine::Time->WallTime() + 25 * 3'600'000ll);
    EXPECT_EQ(service->GetRequestableAppFriends(RequestLogType::Invite).Count(), 2);
    EXPECT_FALSE(DeviceState::ContainsSocialRecord(&ada, RequestLogType::Invite));
}

TEST_F(SocialServiceTest, TheGiftForALoginIsAdvertised) {
    // A reference to the config itself, so changing it here changes what the service offers.
    auto& gifts = GameConfig::instance().SocialLoginGifts;
    gifts.clear();
    EXPECT_FALSE(service->GetCurrentSocialIncentive());
    auto label = engine::SceneObject::Make("Cost")->Add<engine::Label>();
    label->Object().Add<SocialLoginRewardCost>();
    engine::RunFrames(2);
    EXPECT_EQ(label->Text(), "0");
    gifts = {{"Coins", 500}, {"Leaves", 3}};
    // The label must follow this event by itself, with no frame in between, and show the amount of
    // the first gift.
    client->ConfigChangedEvent.Invoke();
    EXPECT_EQ(label->Text(), "500");
    // Reading the gift does not move on, only rotating does. Two gifts and three rounds show that
    // it starts again after the last.
    for (auto* type : {"Coins", "Leaves", "Coins"}) {
        EXPECT_EQ(service->GetCurrentSocialIncentive()->Type(), type);
        service->RotateSocialIncentive();
    }
    LogLines log;
    EXPECT_EQ(SocialService::toSpecialPieceId(BlockTypes::X_BREAKER), 3);
    // A kind without a special piece gives -1, which callers must not use as an id.
    EXPECT_EQ(SocialService::toSpecialPieceId(BlockTypes::SMALL_X_BREAKER), -1);
}
}
