/*
 * Checks how gifts are wished for, received, given and limited, by driving the clan gifting
 * service with a scripted server, a fixed clan and a chat that takes notes. A wish gets an id from
 * the server; a chat message or the server's list then tells that it was granted, the service
 * accepts it there, and the gift waits as pending until AwardPreGameGift hands it out. The
 * server's answers must be set before the step that asks for them, since they are given inside the
 * call. Setting up already causes one "list" request.
 */
#include "app/config/game_config.h"
#include "app/player/player_state.h"
#include "app/store/redeemable_item.h"
#include "board/screens/pregame_menu_controller.h"
#include "core/util/time.h"
#include "engine/platform/device.h"
#include "gs/data/data.h"
#include "gs/data/json.h"
#include "services/social/chat_service.h"
#include "services/social/clan_gifting_service.h"
#include "services/social/clan_service.h"
#include "social/chat/gifting_access.h"
#include "tests/support/player_test.h"

namespace {

using gs::data::Data, gs::data::Dictionary, gs::data::JSON;

// A server that notes what it is asked. The test answers, or it does so itself.
struct ScriptedGifts : gs::gifting::Gifting {
    // Notes the call and looks up the answer by its first word: "request ROCKET:1" finds the entry
    // "request". With no space, as in "list", the whole text is the key. A missing entry reports
    // failure with null, as if the server couldn't be reached.
    void Note(std::string call, Callback callback) {
        asked += call + "; ";
        auto answer = answers.Find(call.substr(0, call.find(' ')));
        callback(answer != nullptr, answer ? answer->AsDictionary() : nullptr);
    }
    void Request(const std::string&, const std::string& type, const Dictionary&, engine::OwnerRef,
                 Callback callback) override {
        Note("request " + type, std::move(callback));
    }
    void Fulfill(const std::string&, const std::string& id, engine::OwnerRef, Callback callback) override {
        Note("fulfill " + id, std::move(callback));
    }
    void Accept(const std::string&, const std::string& id, engine::OwnerRef, Callback callback) override {
        Note("accept " + id, std::move(callback));
    }
    void GetItems(const std::string&, engine::OwnerRef, Callback callback) override {
        Note("list", std::move(callback));
    }
    std::string asked;
    // An empty object as entry means success with nothing to tell, which is enough for "accept"
    // and "fulfill".
    Dictionary answers = Dictionary::New();
};

struct GiftClient : LocalClient {
    // The method has the same name as the class and hides it in this scope, so the type needs the
    // word class in front, here and at the member below.
    class GiftingAccess* GiftingAccess() override {
        return &access;
    }
    // Must stay above access, which is built with its address. Members are made in this order and
    // destroyed in reverse.
    ScriptedGifts gifts;
    class GiftingAccess access {
        &gifts
    };
};
const engine::Register<GiftClient> giftClient("GiftClientOfATest");

// Returns the same clan object on each call, so the player is in a clan from the start.
struct OneClan : IClanService {
    std::shared_ptr<ClanModel> MyClan() override { return clan; }
    std::shared_ptr<ClanModel> clan = std::make_shared<ClanModel>("foxes", "Foxes");
};
struct NotedChat : IChatService {
    void Fulfill(const std::string& id) override { told += "given " + id + " "; }
    void CancelRequest(const std::string& id) override { told += "withdrawn " + id + " "; }
    std::string told;
};

class ClanGiftsTest : public PlayerTestWith<GiftClient> {
protected:
    ClanGiftsTest() { Meet(); }
    // Installs the clan and the chat and runs two frames for the service to take notice. A test
    // that restarts the game has to call it again, after setting what the server should answer,
    // because the list is asked for in these frames.
    void Meet() {
        ServiceManager::SetClanService(std::make_shared<OneClan>());
        chat = std::make_shared<NotedChat>();
        ServiceManager::SetChatService(chat);
        engine::RunFrames(2);
    }
    static IClanGiftingService& Gifts() { return ServiceManager::ClanGiftingService(); }
    // Wishes for a gift and returns the id passed to the callback. A null id makes the server
    // answer without one. "none" would mean that the callback wasn't called at all, while an empty
    // text means a refusal.
    std::string Ask(const char* gift, const char* id) {
        client->gifts.answers.Set("request", id ? Data::Obj("rid", id) : Data::Obj());
        std::string answer = "none";
        Gifts().RequestGift(gift, [&](const std::string& requestId) { answer = requestId; });
        return answer;
    }
    // Plays the chat message that tells of a granted wish. The data is what the message says of
    // the gift.
    void Hear(const char* requestId, const char* data = "") {
        chat->ChatMessageReceivedEvent.Invoke({ChatType::ReceiveGift, requestId, "giver", "", 0, "", data});
    }
    static std::string Pending() {
        auto gift = Gifts().PendingGift();
        return gift ? gift->ToString() : "nothing";
    }
    std::shared_ptr<NotedChat> chat;
};

TEST_F(ClanGiftsTest, AWishIsGrantedOnceAndOnlyWithWhatTheGameOffers) {
    auto& asked = client->gifts.asked;
    EXPECT_EQ(Ask("Outfit:1", "r0"), "") << "nobody offers that";
    // The server answers, but without an id. That counts as a refusal and costs no waiting time,
    // as the next line shows.
    EXPECT_EQ(Ask("Coins:20", nullptr), "");
    EXPECT_TRUE(Gifts().CanRequestGift());
    EXPECT_EQ(Ask("Coins:1000000", "r1"), "r1");
    EXPECT_FALSE(Gifts().CanRequestGift());
    // The next wish is due three hours after this one: 3 * 3600 = 10800 seconds.
    EXPECT_EQ(Gifts().NextRequestTime(), CGUtil::GetUTCSeconds() + 10800);
    // The first press replaces r1, which is withdrawn in the chat. The second gets the same id r2
    // again, and so there is nothing more to withdraw.
    for (int press = 0; press < 2; press++) EXPECT_EQ(Ask("Coins:20", "r2"), "r2");
    EXPECT_EQ(chat->told, "withdrawn r1 ") << "who presses again before the answer comes has wished once";
    asked.clear();
    client->gifts.answers.Set("accept", Data::Obj());
    Hear("r1");
    EXPECT_EQ(asked, "") << "it was withdrawn";
    // The message speaks of a million coins, yet the pending gift is the 20 that were wished for:
    // its text doesn't decide what the player gets.
    Hear("r2", "Coins:1000000");
    EXPECT_EQ(asked, "accept r2; ");
    EXPECT_EQ(Pending(), "Coins 20");
    EXPECT_EQ(Gifts().GiftGiver(), "giver");
    // The same message again must not lead to another accept.
    Hear("r2");
    EXPECT_EQ(asked, "accept r2; ");
    auto coins = RedeemableItem::Create("Coins", 1);
    int before = coins->Balance();
    Gifts().AwardPreGameGift();
    // The first call empties the pending gift, so this one adds nothing and the balance grows by
    // 20, not 40.
    Gifts().AwardPreGameGift();
    EXPECT_EQ(coins->Balance(), before + 20);
    EXPECT_EQ(Pending(), "nothing");
}

TEST_F(ClanGiftsTest, AGiftThatComesJustBeforeALevelIsForThatLevel) {
    // With this controller in the scene, an accepted gift goes straight to the balance and doesn't
    // wait as pending.
    engine::SceneObject::Make("Pregame")->Add<PregameMenuController>();
    auto rocket = RedeemableItem::Create("ROCKET", 1);
    int before = rocket->Balance();
    Ask("ROCKET:1", "r1");
    client->gifts.answers.Set("accept", Data::Obj());
    Hear("r1");
    EXPECT_EQ(rocket->Balance(), before + 1);
    EXPECT_EQ(Pending(), "nothing");
}

TEST_F(ClanGiftsTest, WhatWasGivenMeanwhileComesAfterAStart) {
    Ask("ROCKET:1", "r1");
    Restart();
    // Of the three entries one qualifies: "other" isn't a wish of this player, and r2 has no giver
    // yet. The wish for r1 must have outlived the restart to be recognised.
    client->gifts.answers = JSON::Parse(R"({"accept": {}, "list": {"items": [
        {"rid": "other", "by": "somebody"}, {"rid": "r1", "by": "giver"}, {"rid": "r2"}]}})")
                                .AsDictionary();
    Meet();
    EXPECT_EQ(Pending(), "ROCKET 1");
    EXPECT_EQ(client->gifts.asked, "list; accept r1; ");
}

TEST_F(ClanGiftsTest, WhatCouldNotBeTakenIsAskedForAgainWithTheNextNewsOfTheClan) {
    // The clan was asked for gifts before there was one.
    client->gifts.answers.Set("list", Data::Obj("items", gs::data::List::New()));
    // Now the list is answered, though it is empty. The service has thus read it once successfully
    // before the wish is made.
    ServiceManager::ClanService().MyClanUpdatedEvent.Invoke();
    Ask("ROCKET:1", "r1");
    // There is no answer for "accept", so taking the gift fails. The wish has to stay open or the
    // later list couldn't bring it.
    Hear("r1");
    EXPECT_EQ(Pending(), "nothing") << "the server doesn't answer";
    client->gifts.answers =
        JSON::Parse(R"({"accept": {}, "list": {"items": [{"rid": "r1", "by": "giver"}]}})").AsDictionary();
    ServiceManager::ClanService().MyClanUpdatedEvent.Invoke();
    EXPECT_EQ(Pending(), "ROCKET 1");
}

// The giver's device didn't hear that it was given.
TEST_F(ClanGiftsTest, AGiftThatNoLineTellsOfComesWithALaterLevel) {
    auto items = [this](const char* text) { client->gifts.answers.Set("list", Data::Obj("items", JSON::Parse(text))); };
    items("[]");
    engine::RunSeconds(31);
    Ask("ROCKET:1", "r1");
    client->gifts.answers.Set("accept", Data::Obj());
    // The first entry has a list as id and an object as sender. It must be skipped without keeping
    // r1 behind it from being found.
    items(R"([{"rid": [], "by": "giver", "from": {}}, {"rid": "r1", "by": "giver"}])");
    // Nothing is pending yet, so this hands out nothing. It stands for a later level, after which
    // the list brings r1.
    Gifts().AwardPreGameGift();
    engine::RunSeconds(31);
    EXPECT_EQ(Pending(), "ROCKET 1");
}

// The wish stands in the chat, and somebody may grant it, though the game was told of a failure or was killed before.
TEST_F(ClanGiftsTest, AWishWhoseAnswerWasLostIsStillThePlayers) {
    EXPECT_TRUE(Gifts().CanRequestGift());
    auto wishes = [](const char* items) { return Data::Obj("items", JSON::Parse(items)); };
    // No answer for "request" is set, so the wish seems to fail, and the list decides. r0 is the
    // player's own but of another type, r2 is from somebody else; r1 fits in both and gives the
    // wish its id.
    client->gifts.answers.Set("list", wishes(R"([{"rid": "r0", "from": "local", "type": "BOMB:1", "by": "x"},
        {"rid": "r1", "from": "local", "type": "ROCKET:1"}, {"rid": "r2", "from": "other", "type": "Coins:20"}])"));
    std::string answer;
    Gifts().RequestGift("ROCKET:1", [&](const std::string& requestId) { answer = requestId; });
    EXPECT_EQ(answer, "r1");
    EXPECT_FALSE(Gifts().CanRequestGift());
    client->gifts.answers.Set("accept", Data::Obj());
    Hear("r1");
    EXPECT_EQ(Pending(), "ROCKET 1");
    // Empties the pending gift, so that what is found after the restart can come only from the
    // second wish.
    Gifts().AwardPreGameGift();

    // The server can't be reached for a while, and the game ends.
    client->gifts.answers.Remove("list");
    Gifts().RequestGift("Coins:20", [&](const std::string& requestId) { answer = requestId; });
    EXPECT_EQ(answer, "");
    Restart();
    client->gifts.answers.Set("accept", Data::Obj());
    // r1 is marked as accepted and must not come a second time. r3 matches the wish whose answer
    // was lost before the restart.
    client->gifts.answers.Set("list", wishes(R"([{"rid": "r1", "from": "local", "type": "ROCKET:1", "accepted": true},
        {"rid": "r3", "from": "local", "type": "Coins:20", "by": "giver"}])"));
    Meet();
    EXPECT_EQ(Pending(), "Coins 20");
}

TEST_F(ClanGiftsTest, WithoutANetworkNoWishOrGiftIsLeftToGoLater) {
    engine::Device->Reachability = engine::Reachability::None;
    std::string answers;
    Gifts().RequestGift("ROCKET:1", [&](const std::string& requestId) { answers += "wish '" + requestId + "' "; });
    Gifts().FulfillRequest("r", "ROCKET:1", [&](bool isSent) { answers += isSent ? "given" : "kept"; });
    // Both callbacks are answered at once, with an empty id and with false.
    EXPECT_EQ(answers, "wish '' kept");
    EXPECT_EQ(client->gifts.asked, "list; ") << "that only asks for what was given meanwhile";
    // A wish that couldn't be sent doesn't start the waiting time.
    EXPECT_TRUE(Gifts().CanRequestGift());
}

TEST_F(ClanGiftsTest, EachDayHasItsLimits) {
    client->gifts.answers.Set("fulfill", Data::Obj());
    auto give = [](const char* gift) {
        bool isGiven = false;
        Gifts().FulfillRequest("r", gift, [&](bool isSent) { isGiven = isSent; });
        return isGiven;
    };
    EXPECT_FALSE(give("Outfit:1"));
    // Each gift takes one off the limit of three, whatever its amount: ROCKET:7 leaves 2. The
    // count stops at 0 and doesn't become negative with the fourth.
    for (int left : {2, 1, 0, 0}) {
        EXPECT_TRUE(give("ROCKET:7"));
        EXPECT_EQ(Gifts().RemainingGifts("ROCKET"), left);
    }
    EXPECT_EQ(chat->told, "given r given r given r given r ");
    EXPECT_EQ(Gifts().RemainingGifts("Coins"), 5);
    // A kind that isn't known gets a limit of 3.
    EXPECT_EQ(Gifts().RemainingGifts("unknown"), 3);
    // The next day begins at the hour of the configuration, which may be wrong.
    constexpr std::int64_t hour = 3600, day = 24 * hour;
    // The configured hour and the one that must be used: -3 is raised to 0 and 99 lowered to 23.
    struct {
        int configured;
        std::int64_t at;
    } cases[] = {{0, 0}, {5, 5}, {-3, 0}, {99, 23}};
    for (auto& [configured, at] : cases) {
        GameConfig::instance().ClanGiftResetTime = configured;
        auto due = Gifts().ResetTime();
        // Moves the clock to ten minutes after the reset that is due. The difference is in
        // seconds, while the wall time is in milliseconds.
        engine::Time->SetWallTime(engine::Time->WallTime() + (due - CGUtil::GetLocalSeconds() + 600) * 1000);
        engine::RunFrames(2);
        // Local midnight after the current day, plus the hour. At 00:10 of day 100 with hour 5
        // this gives 101 * 86400 + 18000, so five o'clock of the following day.
        EXPECT_EQ(Gifts().ResetTime(), (CGUtil::GetLocalSeconds() / day + 1) * day + at * hour);
        EXPECT_EQ(Gifts().RemainingGifts("ROCKET"), 3);
    }
}

TEST_F(ClanGiftsTest, AClockThatWasAheadCostsOneDayAtMost) {
    // In milliseconds. The ll matters: 34,560,000,000 doesn't fit into an int of 32 bits.
    constexpr std::int64_t days = 400ll * 86'400'000;
    engine::Time->SetWallTime(engine::Time->WallTime() + days);
    engine::RunFrames(2);
    Ask("ROCKET:1", "r1");
    // The times noted while the clock was ahead now lie some 400 days in the future. They must be
    // cut back to one day for the reset and three hours for the next wish.
    engine::Time->SetWallTime(engine::Time->WallTime() - days);
    engine::RunFrames(2);
    EXPECT_LE(Gifts().ResetTime(), CGUtil::GetLocalSeconds() + 86'400);
    EXPECT_EQ(Gifts().NextRequestTime(), CGUtil::GetUTCSeconds() + 10800);
    EXPECT_FALSE(Gifts().CanRequestGift());
    // 10,801 seconds, one more than the wait.
    engine::Time->SetWallTime(engine::Time->WallTime() + 10'801'000);
    EXPECT_TRUE(Gifts().CanRequestGift());
}

// A wish may be a plain text or an object with a "type", and a missing amount counts as 1.
// Anything without a kind, such as ":3", gives no gift.
TEST(ClanGiftTextTest, AWishIsReadInEachForm) {
    struct {
        const char *written, *read;
    } cases[] = {{R"("ROCKET:2")", "ROCKET:2"},
                 {R"("ROCKET")", "ROCKET:1"},
                 {R"({"type": "ROCKET:2"})", "ROCKET:2"},
                 {R"({"type": "BOMB"})", "BOMB:1"},
                 {R"({"kind": 1})", ""},
                 {"7", ""},
                 {R"("")", ""},
                 {R"(":3")", ""},
                 {"null", ""}};
    for (auto& [written, read] : cases) {
        auto gift = GiftIn(JSON::Parse(written));
        EXPECT_EQ(gift ? gift->ColonSeparatedString() : "", read) << written;
    }
}
}
