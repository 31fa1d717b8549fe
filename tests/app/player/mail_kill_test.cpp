#include "app/player/device/device_mail.h"
#include "app/player/mail.h"
#include "app/store/player_currency.h"
#include "app/store/player_rewards.h"
#include "app/store/redeemable_item.h"
#include "gs/data/json.h"
#include "services/client/qubo_client.h"
#include "tests/support/player_test.h"
#include "tests/support/rounds.h"
#include <atomic>
#include <fcntl.h>
#include <sys/syscall.h>
#include <unistd.h>

// How many files can still be put in place. Afterwards the disk stays as it is, as if the app had been killed.
static std::atomic<int> writesLeft = std::numeric_limits<int>::max();

// Takes the place of the system's own one in this program.
extern "C" int rename(const char* from, const char* to) noexcept {
    if (writesLeft-- > 0) return int(syscall(SYS_renameat2, AT_FDCWD, from, AT_FDCWD, to, 0));
    errno = EIO;
    return -1;
}

namespace {

// With and without the SDK.
template <class Client> class MailKillTest : public PlayerTestWith<Client> {
protected:
    // Rewards that were earned and not collected come into the inbox, where the player takes them. This goes on from
    // whatever was reached before.
    static void Play() {
        for (int amount : {10, 5, 20}) {
            std::string quest = "quests.collect" + std::to_string(amount);
            if (!PlayerState::GetBool(quest)) {
                DeviceState::AddRewardsToMail(MailCategory::DailyQuestUnclaimed,
                                              {RedeemableItem::Create("Coins", amount)});
                PlayerState::SetValue(quest, true);
            }
            engine::RunSeconds(1.1);
            // The first two lie in one mail.
            if (amount == 10) continue;
            for (auto& stored : DeviceState::GetAllMail()) {
                Mail mail = Mail::FromObject(stored);
                PlayerState::AddFriendMailGift(mail.Gift, mail.FromId);
                DeviceState::RemoveMail(mail.MailId);
            }
            engine::RunSeconds(1.1);
        }
    }
};

using Clients = testing::Types<LocalClient, QuboClient>;
TYPED_TEST_SUITE(MailKillTest, Clients);

TYPED_TEST(MailKillTest, AGiftIsNeitherLostNorPaidTwice) {
    LogLines log;
    int writes = 0;
    for (bool wasCut = true; wasCut; writes += Stride) {
        SCOPED_TRACE("killed after write " + std::to_string(writes));
        engine::Files->Delete(engine::Files->Persistent());
        this->Kill();
        writesLeft = writes;
        this->Play();
        wasCut = writesLeft < 0;
        // Lets the last answers come in.
        engine::RunSeconds(0.1);
        this->BeginAnew();
        writesLeft = std::numeric_limits<int>::max();
        this->Begin();
        this->Play();
        for (int start = 0; start < 2; start++) {
            EXPECT_EQ(PlayerState::GetCoinCurrency(), 35);
            EXPECT_EQ(DeviceState::GetMailCount(), 0);
            this->Restart();
        }
        // Nothing is left behind.
        for (auto [device, notes] : PlayerState::GetValue("mailNotes").AsDictionary())
            EXPECT_EQ(gs::data::JSON::Stringify(notes), "{}");
    }
    EXPECT_GT(writes, 10);
}
}
