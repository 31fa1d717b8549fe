/*
 * Plays the mail between the game and a test server from end to end: letters are posted into the
 * server's records, fetched, taken and paid, while the app is restarted or the server refuses. The
 * coins before and after show whether a gift was lost or paid twice. Folders below the test's own
 * folder stand for devices, and "kept" is the one the running game uses, so moving them changes
 * the device.
 */
#include "app/player/device/device_mail.h"
#include "app/player/mail.h"
#include "app/player/state_branch.h"
#include "app/store/player_currency.h"
#include "app/store/player_rewards.h"
#include "app/store/redeemable_item.h"
#include "backend/inhabitants.h"
#include "engine/base/log.h"
#include "gs/data/data.h"
#include "gs/data/json.h"
#include "services/social/mail_service.h"
#include "tests/services/client/connected_client_test.h"
#include "tests/support/source_dir.h"

namespace {

using gs::data::Data, gs::data::Dictionary, gs::data::JSON;

class LettersFromServerTest : public QuboClientTest {
protected:
    static void Fetch() {
        ServiceManager::Mail().UpdateMail();
        engine::RunSeconds(3);
    }
    static void AcceptAll() {
        // Gathers the ids first, so that one call takes them all and the mailbox isn't changed
        // while it is walked through.
        std::vector<std::string> ids;
        for (auto& mail : ServiceManager::Mail().Mailbox()) ids.push_back(mail->MailId);
        ServiceManager::Mail().AcceptMail(ids);
    }
};

TEST_F(LettersFromServerTest, TheInhabitantsWriteAndThank) {
    auto file = engine::Files->Read(SourceDir("/backend/inhabitants.json"));
    backend::Settle(world->Players(), JSON::Parse(*file).AsDictionary());
    Begin();
    PlayerState::SetMaxLevelCompleted(5);
    engine::RunSeconds(3);
    Fetch();
    EXPECT_EQ(ServiceManager::Mail().Count(), 4);
    std::string senders;
    for (auto& mail : ServiceManager::Mail().Mailbox()) senders += mail->Sender()->Name + ", ";
    EXPECT_EQ(senders, client->Admin().Name + ", Mossy Paw, Berry Whisker, Little Fern, ");
    int before = PlayerState::GetCoinCurrency();
    AcceptAll();
    engine::RunSeconds(3);
    EXPECT_EQ(PlayerState::GetCoinCurrency(), before + 70);
    Fetch();
    ASSERT_EQ(ServiceManager::Mail().Count(), 1) << "Little Fern thanks for the rocket";
    EXPECT_EQ(ServiceManager::Mail().Mailbox()[0]->Gift->ToString(), "Coins 10");
    AcceptAll();
    Fetch();
    EXPECT_EQ(ServiceManager::Mail().Count(), 0);
    world->Command("letter");
    Fetch();
    EXPECT_EQ(ServiceManager::Mail().Count(), 1);
}

// The server deletes nothing every other time.
TEST_F(LettersFromServerTest, EachGiftIsPaidOnceWheneverTheAppIsKilled) {
    Begin();
    engine::RunSeconds(3);
    int expected = PlayerState::GetCoinCurrency();
    // Frames the app may run before it is cut short. The odd counts, 1, 3, 5 and 13, also let
    // deletions fail.
    for (int frames : {0, 1, 2, 3, 5, 8, 13, 30, 60, 150}) {
        SCOPED_TRACE(frames);
        auto& records = world->Players();
        auto& box = records.Find(client->ClientId())->CurrentTree();
        // No two selections of 10, 20 and 40 have the same sum, so a balance that is too low tells
        // which gifts are missing.
        for (int coins : {10, 20, 40})
            backend::Post(records, box, "admin",
                          Data::Obj("type", "Gift", "data", Data::Obj("type", "Coins", "num", coins)));
        expected += 70;
        if (frames % 2) world->Command("status 500 DeleteMessagesOp x2");
        ServiceManager::Mail().UpdateMail();
        // In a run of 30 frames a letter is taken at frames 0, 7, 14, 21 and 28 at most.
        for (int i = 0; i < frames; i++) {
            engine::RunFrames(1);
            // One letter at a time.
            if (auto letters = ServiceManager::Mail().Mailbox(); !letters.empty() && i % 7 == 0) letters[0]->Accept();
        }
        Begin();
        engine::RunSeconds(3);
        // Twice, since a letter whose deletion failed may come again and must not be paid again.
        for (int i = 0; i < 2; i++) {
            Fetch();
            AcceptAll();
            engine::RunSeconds(3);
        }
        EXPECT_EQ(PlayerState::GetCoinCurrency(), expected);
        EXPECT_EQ(DeviceState::GetMailCount(), 0);
    }
}

TEST_F(LettersFromServerTest, AFullDiskLosesNoGift) {
    Begin();
    engine::RunSeconds(3);
    int before = PlayerState::GetCoinCurrency();
    auto& records = world->Players();
    backend::Post(records, records.Find(client->ClientId())->CurrentTree(), "admin",
                  Data::Obj("type", "Gift", "data", Data::Obj("type", "Coins", "num", 40)));
    // Where the next records would be written first, something else lies. Each of these two has the letter.
    std::string obstacles[] = {"/gs.state.LocalState.new", "/Ozm.GameServices.PersistableState.new"};
    // A directory with something in it can be neither opened as a file nor replaced by one, so
    // both records fail to be written.
    for (auto& obstacle : obstacles)
        std::filesystem::create_directories(engine::Files->Persistent() + obstacle + "/full");
    engine::Log->SetOutput(false);
    Fetch();
    EXPECT_EQ(DeviceState::GetMailCount(), 1);
    for (auto& obstacle : obstacles) engine::Files->Delete(engine::Files->Persistent() + obstacle);
    // Copied before the game is closed, as closing might still write the letter. The copy then
    // replaces the folder, so the next start finds what a kill would have left.
    std::filesystem::copy(folder + "/kept", folder + "/killed", std::filesystem::copy_options::recursive);
    BeginAnew();
    std::filesystem::remove_all(folder + "/kept");
    std::filesystem::rename(folder + "/killed", folder + "/kept");
    Begin();
    engine::RunSeconds(5);
    Fetch();
    AcceptAll();
    // The gift has to come from the server again, which must not have been told to delete a letter
    // that wasn't stored.
    EXPECT_EQ(PlayerState::GetCoinCurrency(), before + 40);
}

// On one device somebody plays without a connection, the other one is opened meanwhile.
TEST_F(LettersFromServerTest, ProgressThatIsFurtherOnOutlivesTheOtherDevice) {
    // Puts the running device's folder away and brings out the other one. If there is none yet,
    // the game starts empty and gets the same social id, so both devices belong to one player.
    auto goTo = [this](const char* from, const char* to) {
        client->Commit();
        BeginAnew();
        std::filesystem::rename(folder + "/kept", folder + from);
        if (std::filesystem::exists(folder + to)) std::filesystem::rename(folder + to, folder + "/kept");
        Begin();
        if (client->SocialId().empty()) client->SetSocialId("ov1");
        engine::RunSeconds(8);
    };
    Begin();
    client->SetSocialId("ov1");
    PlayerState::SetMaxLevelCompleted(3);
    engine::RunSeconds(5);
    // Until "mend" the server answers with errors, so level 6 stays on this device.
    world->Command("status 500 x*");
    PlayerState::SetMaxLevelCompleted(6);
    engine::RunSeconds(2);
    world->Command("mend");
    goTo("/first", "/second");
    EXPECT_EQ(PlayerState::MaxLevelCompleted(), 3);
    PlayerState::SetValueNow("visits", 1);
    engine::RunSeconds(3);
    goTo("/second", "/first");
    EXPECT_EQ(PlayerState::MaxLevelCompleted(), 6);
    EXPECT_FALSE(PlayerState::TakeLossNotice()) << "nobody misses a visit";

    // Here some coins were won, but there the player is further on.
    world->Command("status 500 x*");
    PlayerState::AddGameBonus(RedeemableItem::Create("Coins", 30), "Test", false);
    engine::RunSeconds(2);
    world->Command("mend");
    goTo("/first", "/second");
    PlayerState::SetMaxLevelCompleted(7);
    engine::RunSeconds(3);
    goTo("/second", "/first");
    EXPECT_EQ(PlayerState::MaxLevelCompleted(), 7);
    // The 30 coins won on this device are given up for level 7, and the notice of it is handed out
    // once.
    EXPECT_TRUE(PlayerState::TakeLossNotice());
    EXPECT_FALSE(PlayerState::TakeLossNotice());
}
}
