/*
 * Tests the mail service against a client whose calls are answered by hand. Deliver asks for mail
 * and answers with the given letters; the service then sends a DeleteMessagesOp with the ids it
 * has dealt with, which the tests answer, refuse or leave open. Letters rest in DeviceState until
 * they are taken, and the mailbox shows those whose sender is known. Ids already dealt with are
 * remembered across a restart, so a letter that comes twice is neither shown nor paid again.
 */
#include "app/player/device/device_mail.h"
#include "app/player/mail.h"
#include "app/player/state_branch.h"
#include "app/store/player_currency.h"
#include "app/store/redeemable_item.h"
#include "core/constants/state_keys.h"
#include "engine/platform/device.h"
#include "gs/data/json.h"
#include "services/social/mail_service.h"
#include "services/social/player_display_data_tracker.h"
#include "tests/social/server_client.h"

namespace {

using gs::data::Data, gs::data::Dictionary, gs::data::JSON;

// Everybody is known by the own id.
struct Known : IPlayerDisplayDataTracker {
    // While isKnown is false each name is empty, which the mailbox takes for a sender not yet
    // known. Fetch ends that state and calls back at once.
    std::string GetDisplayName(std::string_view id) const override { return std::string(isKnown ? id : ""); }
    void Fetch(const std::function<void()>& callback) override {
        isKnown = true;
        callback();
    }
    bool isKnown = true;
};

class MailServiceTest : public ServerTest {
protected:
    MailServiceTest() { Prepare(); }
    void Prepare() { ServiceManager::SetAchievement(nullptr); }
    static Dictionary Letter(const char* id, const char* from, const char* type, const char* reward, int amount) {
        return Data::Obj("id", id, "fromId", from, "type", type, "data", Data::Obj("type", reward, "num", amount));
    }
    // Both steps belong together: UpdateMail sends the request and Answer replies to it by name.
    // Without letters the reply is an empty list.
    template <class... Letters> void Deliver(const Letters&... letters) {
        ServiceManager::Mail().UpdateMail();
        client->Answer(Data::Obj("messages", Data::Arr(letters...)), "RetrieveInboxMessagesOp");
    }
    // The latest call has to be the deletion, since its "ids" are read directly. With no call at
    // all the result is empty.
    std::string Deleted() const {
        return client->calls.empty() ? "" : JSON::Stringify(*client->calls.back().Params.Find("ids"));
    }
    static std::string Ids() {
        std::string ids;
        for (auto& mail : ServiceManager::Mail().Mailbox()) ids += mail->MailId + " ";
        return ids;
    }
    const DefaultService<IPlayerDisplayDataTracker, Known> players;
};

TEST_F(MailServiceTest, EachLetterIsTakenOnceAndPaysOnce) {
    int before = PlayerState::GetCoinCurrency();
    Deliver(Letter("a", "makers", "Gift", "Coins", 5000), Letter("b", "oskar", "Gift", "Coins", 1),
            Letter("c", "oskar", "Gift", "Coins", 2));
    EXPECT_EQ(Ids(), "a b c ");
    EXPECT_EQ(Deleted(), R"(["a","b","c"])");
    ServiceManager::Mail().AcceptMail({"a"});
    // A gift of coins is cut to 1440, so 5000 pays 1440.
    EXPECT_EQ(PlayerState::GetCoinCurrency(), before + 1440);
    client->Refuse("DeleteMessagesOp");

    // It comes again, since nobody has deleted it.
    for (bool afterRestart : {false, true}) {
        if (afterRestart) Restart();
        // "a" is known and isn't shown again. The second letter is new, but oskar's gifts b and c
        // still wait, so it isn't shown either; its id joins those to delete all the same.
        Deliver(Letter("a", "makers", "Gift", "Coins", 5000),
                Letter(afterRestart ? "e" : "d", "oskar", "Gift", "Coins", 3));
        EXPECT_EQ(Ids(), "b c ") << "one of a kind from each friend";
        // The refused ids are sent again along with the new one, even after the restart, so the
        // list has to be stored.
        EXPECT_EQ(Deleted(), afterRestart ? R"(["a","b","c","d","e"])" : R"(["a","b","c","d"])");
    }
    client->Answer(Dictionary::New(), "DeleteMessagesOp");
    Deliver();
    EXPECT_EQ(client->Take(), "") << "there is nothing to delete";
    ServiceManager::Mail().AcceptMail({"b", "c"});
    // 1440 for a, 1 for b and 2 for c.
    EXPECT_EQ(PlayerState::GetCoinCurrency(), before + 1443);
    EXPECT_EQ(DeviceState::GetMailCount(), 0);

    // The same letter may lie on another device of the player.
    DeviceState::AddMail("b", Mail::FromObject(Letter("b", "oskar", "Gift", "Coins", 1)));
    ServiceManager::Mail().MailUpdatedEvent()->Invoke();
    // The gift of b has been paid before, so taking it removes the letter and adds no coins.
    ServiceManager::Mail().AcceptMail({"b"});
    EXPECT_EQ(PlayerState::GetCoinCurrency(), before + 1443);
    EXPECT_EQ(DeviceState::GetMailCount(), 0);
}

// Names aren't stored, and the game may have begun without a network.
TEST_F(MailServiceTest, LettersWaitUntilTheirSendersAreKnown) {
    Deliver(Letter("a", "oskar", "Gift", "Coins", 5));
    static_cast<Known&>(ServiceManager::PlayerDisplayDataTracker()).isKnown = false;
    EXPECT_EQ(ServiceManager::Mail().Count(), 0);
    // An empty delivery is enough, because it leads to Fetch, and the letter has been stored all
    // along.
    Deliver();
    EXPECT_EQ(ServiceManager::Mail().Count(), 1);
}

TEST_F(MailServiceTest, OnlyTheMakersWriteAsMuchAsTheyLike) {
    std::string text = "Hello\n" + std::string(500, 'o');
    for (const char* writer : {"makers", "oskar"}) {
        auto letter = Letter(writer, writer, "Gift", "Coins", 1);
        letter.Set("subject", text);
        Deliver(letter);
        // A friend's text becomes one line of 200 characters: "Hello " has 6, and 194 of the 500
        // remain.
        EXPECT_EQ(ServiceManager::Mail().Mailbox().back()->Message,
                  std::string(writer) == "makers" ? text : "Hello " + std::string(194, 'o'));
    }
}

// The player has taken it on one of two devices, and the game goes on as it stands on the other one.
TEST_F(MailServiceTest, ALetterComesBackWhenWhatItHasPaidIsGivenUp) {
    // Changes the client's state in place and clones the source, so that the snapshots can be used
    // in both rounds.
    auto become = [this](const Dictionary& state) {
        client->State().Clear();
        Data::AddAll(client->State(), Data::Clone(state));
    };
    int before = PlayerState::GetCoinCurrency();
    Deliver(Letter("a", "oskar", "Gift", "Coins", 5));
    // "common" is the state both devices started from, "further" gets level 3 and has no coins
    // from the letter.
    auto common = Data::Clone(client->State()), further = Data::Clone(common);
    further.Set(GameConst::PLAYER_LEVEL_COMPLETE, 3);
    ServiceManager::Mail().AcceptMail({"a"});
    auto paid = Data::Clone(client->State());
    for (bool isOwnGivenUp : {true, false}) {
        become(isOwnGivenUp ? paid : further);
        // Own and other swap roles in the two rounds, and the state with level 3 has to win both
        // times over the one with 5 more coins.
        EXPECT_NE(PlayerState::KeepsOwn(client->State(), isOwnGivenUp ? further : paid, common), isOwnGivenUp);
        become(further);
        EXPECT_EQ(Ids(), "a ");
        ServiceManager::Mail().AcceptMail({"a"});
        // Each round goes on from "further", where nothing has been paid, so it is 5 and not 10.
        EXPECT_EQ(PlayerState::GetCoinCurrency(), before + 5);
        EXPECT_EQ(DeviceState::GetMailCount(), 0);
    }
}

TEST_F(MailServiceTest, NoGiftIsLostAndNoLetterStaysForGood) {
    std::string outfit = "outfitUnlock-1";
    auto clothes = RedeemableItem::Create(outfit, 1);
    ASSERT_TRUE(clothes);
    clothes->Redeem(false);
    ASSERT_FALSE(clothes->CanRedeem()) << "the player has it already";
    auto swap = RedeemableItem::Create("SWAP_PIECE", 2);
    ASSERT_FALSE(swap->CanRedeem()) << "it comes with a later level";
    // "left" is the number of letters that remain and "swaps" the balance of SWAP_PIECE after each
    // case. A letter of the makers pays even what can't be redeemed yet, while a friend's stays
    // locked. That case has to be last, since its letter would upset the next count of one.
    struct {
        const char *from, *gift;
        int left, swaps;
    } cases[] = {{"oskar", outfit.c_str(), 0, 0},
                 {"makers", outfit.c_str(), 0, 0},
                 {"makers", "SWAP_PIECE", 0, 2},
                 {"oskar", "SWAP_PIECE", 1, 2}};
    for (auto& [from, gift, left, swaps] : cases) {
        SCOPED_TRACE(std::string(from) + " " + gift);
        std::string id = std::string(from) + gift;
        Deliver(Letter(id.c_str(), from, "Gift", gift, 2));
        ASSERT_EQ(DeviceState::GetMailCount(), 1);
        EXPECT_EQ(ServiceManager::Mail().Mailbox()[0]->IsLocked(), left > 0)
            << "what can be taken isn't shown with a lock";
        ServiceManager::Mail().AcceptMail({id});
        EXPECT_EQ(DeviceState::GetMailCount(), left);
        EXPECT_EQ(swap->Balance(), swaps);
    }
    // Whoever has written before can still send something.
    int coins = PlayerState::GetCoinCurrency();
    // Without type and data the letter counts as a gift of nothing, and it must not stand in the
    // way of fern's next one.
    Deliver(Data::Obj("id", "hello", "fromId", "fern", "subject", "Hello"));
    Deliver(Letter("gift", "fern", "Gift", "Coins", 7));
    ServiceManager::Mail().AcceptMail({"gift"});
    EXPECT_EQ(PlayerState::GetCoinCurrency(), coins + 7);
    Deliver(Letter("known", "makers", "Gift", "Coins", 5), Letter("new", "makers", "Gift", "KindOfALaterVersion", 1));
    EXPECT_NE(Deleted().find("known"), std::string::npos);
    EXPECT_EQ(Deleted().find("new"), std::string::npos) << "the server keeps it until then";
}

TEST_F(MailServiceTest, AWishIsGrantedOnceItsGiftHasGone) {
    Deliver(Letter("wish", "fern", "ChainedRequest", "Coins", 2),
            Letter("other", "moss", "ChainedRequest", "Coins", 2));
    client->Answer(Dictionary::New(), "DeleteMessagesOp");
    std::string told;
    auto wish = ServiceManager::Mail().Mailbox().at(0);
    wish->AcceptCompletedEvent.Register(engine::Nobody, [&](ResponseCode code) { told += engine::NameOf(code); });

    // Without a network nobody waits to hear that it can't be sent.
    engine::Device->Reachability = engine::Reachability::None;
    wish->Accept();
    EXPECT_EQ(std::exchange(told, ""), "NoConnection");
    EXPECT_EQ(client->Take(), "");
    engine::Device->Reachability = engine::Reachability::LocalNetwork;

    for (bool works : {false, true}) {
        // The second press comes before the answer and must not send the wishes again.
        for (int press = 0; press < 2; press++) ServiceManager::Mail().AcceptMail({"wish", "other"});
        ASSERT_EQ(client->Take(), "SendMessageToFriendsOp ") << "one call for both";
        EXPECT_EQ(JSON::Stringify(*client->calls[0].Params.Find("target")), R"(["fern","moss"])");
        if (works)
            client->Answer(Dictionary::New());
        else
            client->Refuse();
        EXPECT_EQ(DeviceState::GetMailCount(), works ? 0 : 2);
    }
    // One report per round in spite of two presses: the refusal first, then the success.
    EXPECT_EQ(told, "FailedOk");
}

TEST_F(MailServiceTest, WhoWaitsForALetterHearsOfItThoughOthersHaveCome) {
    Deliver(Letter("a", "makers", "Gift", "Coins", 5));
    auto letter = ServiceManager::Mail().Mailbox().at(0);
    std::string told;
    letter->AcceptCompletedEvent.Register(engine::Nobody, [&](ResponseCode code) { told += engine::NameOf(code); });
    // The listener is bound to the object fetched above; if this delivery put a new object in its
    // place, the answer could miss it.
    Deliver(Letter("b", "makers", "Gift", "Coins", 1));
    letter->Accept();
    EXPECT_EQ(told, "Ok");
}

TEST_F(MailServiceTest, LettersReadAsTheServerWritesThem) {
    struct Case {
        const char* written;
        MailCategory category;
        const char* gift;
        const char* message;
    };
    using enum MailCategory;
    // "quantity" goes before "num", data that isn't an object gives the gift "None", and an amount
    // that isn't a number reads as 0. An invitation has no gift at all, even if its data name one.
    const Case cases[] = {
        {R"({"type": "adminGift", "subject": "x", "data": {"subType": "coins", "num": 5, "quantity": 50}})", Gift,
         "Coins 50", "A gift from the makers"},
        {R"({"subject": "Hello"})", Gift, "None 0", "Hello"},
        {R"({"type": "gift", "data": 7})", Unknown, "None 0", ""},
        {R"({"type": "ClanInvite", "data": {"clanId": "otters", "type": "Coins", "num": 3}})", ClanInvite, "", ""},
        {R"({"type": "ChainedGift", "data": {"type": "Leaves", "num": {"a": 1}}})", ChainedGift, "Leaves 0", ""}};
    for (auto& each : cases) {
        SCOPED_TRACE(each.written);
        auto mail = Mail::FromObject(JSON::Parse(each.written).AsDictionary());
        // The second pass reads what ToObject has written, so storing a letter must not change it.
        for (int stored = 0; stored < 2; stored++) {
            EXPECT_EQ(mail.Category, each.category);
            EXPECT_EQ(mail.Gift ? mail.Gift->ToString() : "", each.gift);
            EXPECT_EQ(mail.Message, each.message);
            EXPECT_EQ(mail.ClanId, each.category == ClanInvite ? "otters" : "");
            mail = Mail::FromObject(mail.ToObject(true));
        }
    }

    // Only the makers tell the story.
    Deliver(Letter("a", "makers", "Gift", "task-ch1_well", 1), Letter("b", "oskar", "Gift", "task-ch1_well", 1),
            Letter("c", "fern", "Gift", "Coins", 2'000'000'000));
    auto letters = ServiceManager::Mail().Mailbox();
    ASSERT_EQ(letters.size(), 3u);
    EXPECT_EQ(letters[2]->Gift->ToString(), "Coins 1440");
    EXPECT_EQ(letters[0]->Gift->Type(), "task-ch1_well");
    EXPECT_EQ(letters[1]->Gift->Type(), "None");
}
}
