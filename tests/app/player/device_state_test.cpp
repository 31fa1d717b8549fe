#include "app/player/device/device_mail.h"
#include "app/player/device/device_requests.h"
#include "app/player/device/device_state.h"
#include "app/player/mail.h"
#include "app/player/social_friend.h"
#include "app/store/redeemable_item.h"
#include "core/util/time.h"
#include "engine/base/random.h"
#include "engine/platform/preferences.h"
#include "gs/data/data.h"
#include "gs/data/json.h"
#include "services/persistable_map.h"
#include "services/social/mail_service.h"
#include "services/social/social_service.h"
#include "tests/support/player_test.h"

using gs::data::Data;

namespace {

class DeviceStateTest : public PlayerTest {};

TEST_F(DeviceStateTest, ItStaysWithTheDevice) {
    DeviceState::SetValue("main.flag", true);
    DeviceState::SetValue("text", "abc");
    DeviceState::SetValue("list", Data::Arr(1, 2));
    // The result tells whether the value changed: the second 5 is no change. The increment that
    // follows makes it the 7 expected after the restarts.
    EXPECT_TRUE(DeviceState::OnChangeSetValue("number", 5));
    EXPECT_FALSE(DeviceState::OnChangeSetValue("number", 5));
    DeviceState::IncrementInt("number", 2);
    DeviceState::SetValue("gone", 1);
    DeviceState::DeleteKey("gone");
    DeviceState::SetLastVersion("1.2");
    // Both this reset and the empty state received next concern the player; the device values must
    // outlast them.
    PlayerState::ResetBase();
    // Now another player uses the device.
    client->ReceiveState(Data::Obj());
    for (bool killed : {false, true}) {
        if (killed) {
            DeviceState::SetValue("text", "later");
            // A kill gives no chance to save on the way out, so the new text has to be written
            // during these frames.
            engine::RunFrames(5);
            Kill();
        } else
            Restart();
        EXPECT_TRUE(DeviceState::GetValue<bool>("main.flag"));
        EXPECT_EQ(DeviceState::GetValue<std::string>("text"), killed ? "later" : "abc");
        EXPECT_EQ(DeviceState::GetValue<gs::data::List>("list").Count(), 2u);
        EXPECT_EQ(DeviceState::GetValue<int>("number"), 7);
        EXPECT_FALSE(DeviceState::HasValue<int>("gone"));
        // A text is no number.
        EXPECT_FALSE(DeviceState::HasValue<int>("text"));
        EXPECT_EQ(DeviceState::GetValue<int>("text"), 0);
        EXPECT_EQ(DeviceState::GetLastVersion(), "1.2");
    }

    Restart("phone", 1.f);
    LogLines log;
    // After this restart there is nothing to save to. The write is logged and dropped, and the
    // number reads as 0, neither 8 nor the former 7.
    DeviceState::SetValue("number", 8);
    EXPECT_EQ(log.Take(), std::vector<std::string>{"Missing Device Persistence while trying to Save State!"});
    EXPECT_EQ(DeviceState::GetValue<int>("number"), 0);
}

TEST_F(DeviceStateTest, RequestsAreForgottenInTime) {
    auto now = CGUtil::GetDateTimeFromSeconds(1'700'000'000),
         yesterday = CGUtil::GetDateTimeFromSeconds(1'700'000'000 - 86400);
    // The last friend has no id, and a name full of dots and brackets, which could be mistaken for
    // the syntax of a key path.
    const SocialFriend player{"p1", "Ada", "http://pictures.example/1.png", true}, other{"p2", "Bo", "", false},
        odd{"", "Mr\\. X [1]", "http://a.b/c?d[0].png", false};
    // The key joins the request type with the friend's id in the first case and the name in the
    // second, though both friends have an id. Without a friend just the type remains.
    EXPECT_EQ(DeviceState::getPersistentId(&player, RequestLogType::SendGift), "request_log.SendGiftp1");
    EXPECT_EQ(DeviceState::getPersistentId(&other, RequestLogType::Invite), "request_log.InviteBo");
    EXPECT_EQ(DeviceState::getPersistentId(nullptr, RequestLogType::SendGift), "request_log.SendGift");

    for (auto* each : {&player, &odd}) DeviceState::SetSocialRecord(each, RequestLogType::SendGift, yesterday);
    DeviceState::SetSocialRecord(&other, RequestLogType::SendGift, now);
    EXPECT_TRUE(client->CheatReports.empty());
    // The three records above raised no report; writing one while the clock isn't valid raises
    // exactly one.
    client->ClockValid = false;
    DeviceState::SetSocialRecord(&player, RequestLogType::Invite, now);
    EXPECT_EQ(client->CheatReports.size(), 1u);
    // An entry in the log that isn't a time must neither upset the cleaning nor be removed by it.
    DeviceState::SetValue("request_log.text", "12");

    Restart();
    EXPECT_EQ(DeviceState::GetSocialRecord(&odd, RequestLogType::SendGift), yesterday);
    // Records a day old are dropped, and the one made at this very moment stays.
    DeviceState::CleanSocialRecords(now);
    for (auto* each : {&player, &odd}) EXPECT_FALSE(DeviceState::ContainsSocialRecord(each, RequestLogType::SendGift));
    EXPECT_TRUE(DeviceState::ContainsSocialRecord(&other, RequestLogType::SendGift));
    EXPECT_TRUE(DeviceState::HasValue<std::string>("request_log.text"));
    DeviceState::RemoveSocialRecord(&other, RequestLogType::SendGift);
    // A missing record reads as a default DateTime, so a caller who must tell the two apart needs
    // ContainsSocialRecord.
    EXPECT_EQ(DeviceState::GetSocialRecord(&other, RequestLogType::SendGift), gs::data::DateTime());
}

TEST_F(DeviceStateTest, RewardsOfOneTypeShareAMail) {
    struct Mails : IMailService {
        OzmEvent<>* MailUpdatedEvent() override { return &updated; }
        OzmEvent<> updated;
    };
    auto mails = std::make_shared<Mails>();
    ServiceManager::SetMail(mails);
    struct Player : ISocialService {
        // This id is expected as the FromId of each mail made from rewards.
        std::string ClientId() const override { return "me"; }
    };
    ServiceManager::SetSocialService(std::make_shared<Player>());
    engine::Owner owner;
    int updates = 0;
    mails->updated.Register(&owner, [&] { updates++; });

    // Adds the rewards, then reads back all stored mails as text, so each expectation covers the
    // whole box in its order. With no items it merely lists what is there.
    auto add = [](MailCategory category, std::vector<SerializedRedeemableItem> items) {
        DeviceState::AddRewardsToMail(category, RedeemableItem::Create(items));
        std::string all;
        for (auto& stored : DeviceState::GetAllMail()) {
            Mail mail = Mail::FromObject(stored);
            EXPECT_TRUE(DeviceState::GetMailById(mail.MailId));
            EXPECT_EQ(mail.FromId, "me");
            all += mail.Gift->Type() + " " + std::to_string(mail.Gift->Amount()) + " ";
        }
        return all;
    };
    using enum MailCategory;
    // A fixed seed makes the mail ids repeatable; the second seeding below depends on it.
    engine::Random->Seed(1);
    EXPECT_EQ(add(DailyQuestUnclaimed, {{"Coins", 10}, {"Leaves", 1}, {"ROCKET", 1}}), "Coins 10 Leaves 1 ROCKET 1 ");
    // The coins join the mail that already holds 10, and the sum stops at the largest int instead
    // of overflowing.
    EXPECT_EQ(add(DailyQuestUnclaimed, {{"Coins", std::numeric_limits<int>::max()}}),
              "Coins 2147483647 Leaves 1 ROCKET 1 ");
    // Rewards of an unknown category are not stored. Neither call changes the box, so it doesn't
    // matter which argument is evaluated first.
    EXPECT_EQ(add(Unknown, {{"BOMB", 1}}), add(DailyQuestUnclaimed, {}));
    // This category has a mail of its own.
    EXPECT_EQ(add(RankUpReward, {{"Coins", 1}}), "Coins 2147483647 Leaves 1 ROCKET 1 Coins 1 ");
    // Five calls were made, but just the three that changed the box raised the event.
    EXPECT_EQ(updates, 3);

    // The same ids are drawn again, one after the other.
    engine::Random->Seed(1);
    LogLines log;
    // BOMB gets no mail and leaves one line in the log, while CROSS still arrives: the box grows
    // from 4 mails to 5.
    EXPECT_EQ(add(DailyQuestUnclaimed, {{"BOMB", 1}, {"CROSS", 1}}),
              "Coins 2147483647 Leaves 1 ROCKET 1 Coins 1 CROSS 1 ");
    EXPECT_EQ(log.Take().size(), 1u);
    EXPECT_EQ(DeviceState::GetMailCount(), 5);

    const Mail fromServer{.MailId = "a.b[0]",
                          .Gift = RedeemableItem::Create("Coins", 5),
                          .FromId = "x",
                          .Message = "Hi",
                          .IsSocialOnly = true,
                          .IsFree = true};
    // The id has to serve as one whole key; split at its dot and brackets, the mail could not be
    // found or removed again.
    DeviceState::AddMail(fromServer.MailId, fromServer);
    EXPECT_EQ(
        gs::data::JSON::Stringify(DeviceState::GetMailById("a.b[0]")),
        R"({"id":"a.b[0]","fromId":"x","type":"Gift","subject":"Hi","data":{"type":"Coins","num":5,"isFree":true},"social":true})");
    DeviceState::RemoveMail("a.b[0]");
    EXPECT_EQ(DeviceState::GetMailCount(), 5);
}

TEST_F(DeviceStateTest, PreferencesHoldValuesAsTexts) {
    // The default is true, so the FALSE row is the one that shows a stored text overriding it, in
    // capitals too.
    for (auto [text, value] : {std::pair("yes", true), {"FALSE", false}, {" true ", true}, {"", true}}) {
        engine::Preferences->SetText("key", text);
        EXPECT_EQ(DevicePrefsUtil::GetBool("key", true), value) << text;
    }
    DevicePrefsUtil::SetBool("key", false);
    EXPECT_EQ(engine::Preferences->Text("key"), "False");
    // The key now holds the text False, which is no number, so the default 7 is returned.
    EXPECT_EQ(DevicePrefsUtil::GetLong("key", 7), 7);
    // This value doesn't fit into 32 bits and would come back changed if it were narrowed on the
    // way.
    DevicePrefsUtil::SetLong("key", -5'000'000'000);
    EXPECT_EQ(DevicePrefsUtil::GetLong("key", 7), -5'000'000'000);
    // A missing count starts at 0, so two steps of 2 give 4.
    for (int i = 0; i < 2; i++) DevicePrefsUtil::IncrementInt("count", 2);
    EXPECT_EQ(engine::Preferences->Number("count"), 4);
}
}
