/*
 * Presses the buttons of the inbox and message panels as a player would and compares rows, labels
 * and badges with the letters in DeviceState. Letters are stored directly, MailUpdatedEvent makes
 * the screens read them, and Open goes through the status menu, which leads to the makers' inbox
 * if one of their letters waits and to the message panel otherwise. Friends and Clans are services
 * whose answers the tests can delay or refuse. Panels open and close over time, so the engine runs
 * for a while between the steps.
 */
#include "app/player/device/device_mail.h"
#include "app/player/mail.h"
#include "app/player/player_names.h"
#include "app/store/player_currency.h"
#include "app/store/redeemable_item.h"
#include "core/text/script_localization.h"
#include "engine/render/text/label.h"
#include "engine/ui/scroll_view.h"
#include "engine/ui/ui_rect.h"
#include "services/social/clan_service.h"
#include "services/social/mail_service.h"
#include "services/social/player_display_data_tracker.h"
#include "social/inbox/admin_inbox_tab.h"
#include "social/inbox/inbox_panel.h"
#include "social/inbox/message_item_controller.h"
#include "social/inbox/message_panel_controller.h"
#include "tests/social/social_panel_test.h"
#include "tests/support/fifty_visits.h"
#include "ui/notification_icon.h"
#include "ui/warning_controller.h"

namespace {

// Knows oskar alone; anybody else has an empty name and no player data. With answersAtOnce off,
// callbacks gather in "later" until the test calls them, so an answer can come as late as it
// likes.
struct Friends : IPlayerDisplayDataTracker {
    Friends() { oskar.PlayerIcon = 8; }
    std::string GetDisplayName(std::string_view id) const override { return id == "oskar" ? "Oskar" : ""; }
    const PlayerData* PlayerOf(std::string_view id) const override { return id == "oskar" ? &oskar : nullptr; }
    void Fetch(const std::function<void()>& callback) override {
        if (answersAtOnce)
            callback();
        else
            later.push_back(callback);
    }
    PlayerData oskar;
    bool answersAtOnce = true;
    std::vector<std::function<void()>> later;
};

template <class Base> class MessagesTestWith : public SocialPanelTestWith<Base> {
protected:
    // Puts the letter into DeviceState; the tests invoke MailUpdatedEvent afterwards to have the
    // screens read it. An id used before replaces the older letter.
    static void Put(MailCategory category, const char* id, const char* from, const char* gift, int amount) {
        DeviceState::AddMail(id, {.MailId = id,
                                  .Gift = RedeemableItem::Create(gift, amount),
                                  .Category = category,
                                  .FromId = from,
                                  .Message = "Thank you for playing! Here is something for you."});
    }
    static void Forget(const char* gift, int amount) {
        DeviceState::AddRewardsToMail(MailCategory::DailyQuestUnclaimed, {RedeemableItem::Create(gift, amount)});
    }
    // Finds the rows in sight; those in a hidden panel would need Hidden::Include.
    static std::vector<Ref<MessageItemController>> Rows() {
        return StatusMenu::instance()->Object().FindAllBelow<MessageItemController>();
    }
    // Back in the world after that level.
    static void ComeTo(int level) {
        PlayerState::SetMaxLevelCompleted(level);
        // Switching the HUD off and on lets its buttons be judged anew for the level just set.
        GameManager->SetHUDState(HUDState::NONE);
        GameManager->SetHUDState(HUDState::ALL);
        engine::RunSeconds(0.5f);
    }
    static void Open() {
        StatusMenu::instance()->InboxPressed();
        engine::RunSeconds(1);
    }
};
using MessagesTest = MessagesTestWith<GameTest>;
using MessagesLookTest = MessagesTestWith<ScreensTest>;

// Quests come a level earlier than the panel's buttons.
TEST_F(MessagesLookTest, BeginnersReachTheirLetters) {
    Begin();
    ComeTo(4);
    Forget("Coins", 50);
    engine::RunSeconds(1);
    EXPECT_TRUE(StatusMenu::instance()->InboxButton->Child("News")->ActiveInTree());
    Open();
    ASSERT_EQ(Rows().size(), 1u);
    Take("messages_beginner");
    Rows()[0]->AcceptButtonPressed();
    StatusMenu::instance()->SocialPanel->AnimateMainPanel(false);
    engine::RunSeconds(1.5f);
    EXPECT_TRUE(ServiceManager::WorldTouch().IsWorldIdle());
    EXPECT_FALSE(StatusMenu::instance()->InboxButton->Active()) << "nothing waits any more";
}

TEST_F(MessagesLookTest, ShowsEachKindOfLetter) {
    const DefaultService<IPlayerDisplayDataTracker, Friends> friends;
    Begin();
    PlayerState::SetPlayerName("Theodora");
    for (auto* language : {"English", "German"}) {
        ScriptLocalization::SetCurrentLanguage(language);
        // One unclaimed reward and three letters make four rows. In the second round the ids are
        // the same, so letters left over are replaced and not doubled.
        Forget("Coins", 50);
        Put(MailCategory::Gift, "gift", "oskar", "ROCKET", 1);
        Put(MailCategory::ChainedRequest, "wish", "oskar", "Leaves", 1);
        Put(MailCategory::RankUpReward, "rank", "", "BOMB", 2);
        ServiceManager::Mail().MailUpdatedEvent()->Invoke();
        Open();
        EXPECT_EQ(Rows().size(), 4u);
        Take(std::string("messages_") + language);
        Rows()[0]->AcceptButtonPressed();
        Take(std::string("messages_taken_") + language);
        StatusMenu::instance()->SocialPanel->AnimateMainPanel(false);
        engine::RunSeconds(1);
        // Not put earlier, since with a letter of the makers waiting Open would lead to their menu
        // and not to the rows.
        Put(MailCategory::Gift, "makers", "makers", "Coins", 50);
        ServiceManager::Mail().MailUpdatedEvent()->Invoke();
        Open();
        Take(std::string("inbox_") + language);
        Press(GameConst::Menu_InboxMenu, "Claim");
        engine::RunSeconds(0.5f);
        Take(std::string("inbox_claimed_") + language);
        engine::RunSeconds(2);
        EXPECT_FALSE(IsOpen(GameConst::Menu_InboxMenu));
    }
}

// It stays until the player has come as far, and nothing calls him to it before.
TEST_F(MessagesLookTest, ABoosterOfALaterLevelIsLocked) {
    Begin();
    Forget("SWAP_PIECE", 1);
    Forget("Coins", 50);
    engine::RunSeconds(1);
    // Two letters lie there, but the locked one isn't counted.
    EXPECT_EQ(panel->MessageNotification->Text->Text(), "1");
    Open();
    auto rows = Rows();
    ASSERT_EQ(rows.size(), 2u);
    // The order of the two rows isn't taken for granted: the first is picked if it shows a lock,
    // otherwise the second.
    auto& locked = rows[rows[0]->LockedPanel->Active() ? 0 : 1];
    EXPECT_EQ(locked->LockedText->Text(), "Level 11");
    EXPECT_FALSE(locked->ClaimPanel->Active());
    Take("messages_locked");
    Press(GameConst::Menu_StatusBanner, "AcceptAll");
    EXPECT_EQ(DeviceState::GetMailCount(), 1);
    EXPECT_FALSE(panel->MessageNotification->Icon->Active());
    panel->AnimateMainPanel(false);
    engine::RunSeconds(1);
    ComeTo(4);
    auto mailbox = StatusMenu::instance()->InboxButton;
    // The letter keeps the button in sight, but as long as it can't be taken it is no news.
    EXPECT_TRUE(mailbox->Active());
    EXPECT_FALSE(mailbox->Child("News")->Active());

    // With level 10 done the player stands at level 11, which the lock has named.
    ComeTo(10);
    EXPECT_TRUE(panel->MessageNotification->Icon->Active());
    Open();
    Rows().at(0)->AcceptButtonPressed();
    EXPECT_EQ(DeviceState::GetMailCount(), 0);
}

TEST_F(MessagesLookTest, AfterTheMakersGiftTheButtonLeadsToTheOtherLetters) {
    Begin();
    ComeTo(4);
    Forget("Coins", 50);
    Put(MailCategory::Gift, "makers", "makers", "Coins", 50);
    ServiceManager::Mail().MailUpdatedEvent()->Invoke();
    auto mailbox = StatusMenu::instance()->InboxButton;
    auto name = mailbox->Child("Name")->Find<engine::Label>();
    EXPECT_EQ(name->Text(), "News");
    Open();
    Press(GameConst::Menu_InboxMenu, "Claim");
    engine::RunSeconds(3);
    EXPECT_EQ(name->Text(), "Mail");
    EXPECT_EQ(StatusMenu::instance()->SocialPanel->MessageNotification->Text->Text(), "1");
    Open();
    EXPECT_FALSE(IsOpen(GameConst::Menu_InboxMenu));
    EXPECT_EQ(Rows().size(), 1u);

    // From the next level on these have a button of their own.
    StatusMenu::instance()->SocialPanel->AnimateMainPanel(false);
    engine::RunSeconds(1);
    ComeTo(5);
    Take("mailbox_not_needed");
    EXPECT_FALSE(mailbox->Active());
    Put(MailCategory::Gift, "more", "makers", "Coins", 50);
    ServiceManager::Mail().MailUpdatedEvent()->Invoke();
    Take("mailbox_news");
    EXPECT_TRUE(mailbox->Active());
    EXPECT_EQ(name->Text(), "News");
}

// The senders' names may come late, and only the last list that was asked for is built.
TEST_F(MessagesTest, EachLetterHasOneRow) {
    const DefaultService<IPlayerDisplayDataTracker, Friends> friends;
    Begin();
    auto& names = static_cast<Friends&>(ServiceManager::PlayerDisplayDataTracker());
    auto* updated = ServiceManager::Mail().MailUpdatedEvent();
    auto page = panel->MessagesPanel->Find<MessagePanelController>();
    // Friends has no name for "stranger", so the letter is stored but gets no row and doesn't
    // bring up the button.
    Put(MailCategory::Gift, "3", "stranger", "ROCKET", 1);
    updated->Invoke();
    EXPECT_FALSE(StatusMenu::instance()->InboxButton->Active()) << "nobody knows who has sent it";
    Open();
    EXPECT_TRUE(page->SignedOutPanel->Active());
    Put(MailCategory::Gift, "1", "oskar", "ROCKET", 1);
    Put(MailCategory::Gift, "2", "oskar", "ROCKET", 1);
    updated->Invoke();
    engine::RunFrames(1);
    EXPECT_EQ(Rows().size(), 2u);
    EXPECT_FALSE(page->SignedOutPanel->Active());
    names.answersAtOnce = false;
    // The same id with a known sender takes the stranger's place, which makes three letters in
    // all.
    Put(MailCategory::Gift, "3", "oskar", "ROCKET", 1);
    updated->Invoke();
    updated->Invoke();
    // Two updates have left two callbacks. Both are answered, but the first belongs to an outdated
    // list; if it built rows as well, there would be six. Taking the vector out first keeps the
    // loop intact should an answer lead to another request.
    for (auto& answer : std::exchange(names.later, {})) answer();
    auto rows = Rows();
    ASSERT_EQ(rows.size(), 3u);
    // A row takes 103, which gives 0, -103 and -206; the content is 3 * 103 + 5 = 314 high.
    for (int i = 0; i < 3; i++) EXPECT_EQ(rows[i]->Object().LocalPosition().y, float(-103 * i));
    EXPECT_EQ(page->ScrollView->Size().y, 3 * 103 + 5);
    EXPECT_EQ(panel->MessageNotification->Text->Text(), "3");
    rows[0]->AcceptButtonPressed();
    EXPECT_EQ(panel->MessageNotification->Text->Text(), "2") << "the row is still there, but its letter doesn't wait";
    updated->Invoke();
    panel->AnimateMainPanel(false);
    engine::RunSeconds(1);
    // This answer comes after the panel was closed and must build nothing. The search includes
    // what is hidden, as rows in a closed panel would otherwise be overlooked.
    for (auto& answer : std::exchange(names.later, {})) answer();
    EXPECT_TRUE(panel->MessagesPanel->FindAllBelow<MessageItemController>(Self::Include, Hidden::Include).empty());
}

// Wherever the app is killed, the player has the reward or its letter, and never both.
TEST_F(MessagesTest, AForgottenRewardPaysOnce) {
    Begin();
    int before = PlayerState::GetCoinCurrency();
    Forget("Coins", 50);
    engine::RunSeconds(1);
    for (int frames : {0, 1, 2, 5, 60}) {
        Open();
        ASSERT_EQ(Rows().size(), 1u);
        Rows()[0]->AcceptButtonPressed();
        // The row stays after the first press, so the second must find its letter already taken.
        Rows()[0]->AcceptButtonPressed();
        EXPECT_EQ(PlayerState::GetCoinCurrency(), before + 50);
        engine::RunFrames(frames);
        BeginAnew();
        Begin();
        int letters = DeviceState::GetMailCount();
        // Coins and letters together are worth the same wherever the kill came: with 100 coins
        // before, there are either 150 and no letter, or 100 and one letter.
        EXPECT_EQ(PlayerState::GetCoinCurrency() + 50 * letters, before + 50) << frames;
        // The next round needs exactly one letter, so a new one is stored if the old one is gone.
        // "before" is then read again, because the balance may have grown by 50.
        if (!letters) Forget("Coins", 50);
        before = PlayerState::GetCoinCurrency();
        engine::RunSeconds(1);
    }
}

TEST_F(MessagesTest, ADeclinedWishIsNotGranted) {
    const DefaultService<IPlayerDisplayDataTracker, Friends> friends;
    Begin();
    Put(MailCategory::ChainedRequest, "wish", "oskar", "Leaves", 1);
    Put(MailCategory::ChainedSuggestion, "idea", "oskar", "Leaves", 1);
    Put(MailCategory::Gift, "gift", "oskar", "Coins", 5);
    ServiceManager::Mail().MailUpdatedEvent()->Invoke();
    Open();
    auto rows = Rows();
    ASSERT_EQ(rows.size(), 3u);
    // The gift is row 0, the two wishes are rows 1 and 2. Each refusal takes one letter away,
    // which leaves 2 and then 1, while the row stays with its new text.
    for (int i : {1, 2}) {
        rows[i]->DeclineButtonPressed();
        engine::RunFrames(2);
        EXPECT_EQ(rows[i]->DescriptionLabel->Text(), "Declined.");
        EXPECT_TRUE(rows[i]->DismissedPanel->Active());
        EXPECT_EQ(DeviceState::GetMailCount(), 3 - i);
    }
    Press(GameConst::Menu_StatusBanner, "AcceptAll");
    EXPECT_TRUE(rows[0]->DismissedPanel->Active());
    EXPECT_EQ(rows[0]->DescriptionLabel->Text(), "You got: 5 coins.");
    EXPECT_EQ(DeviceState::GetMailCount(), 0);
}

TEST_F(MessagesLookTest, ALetterWithoutAGiftIsReadOnceItWasSeen) {
    const DefaultService<IPlayerDisplayDataTracker, Friends> friends;
    Begin();
    Put(MailCategory::Gift, "news", "makers", "", 0);
    Put(MailCategory::Gift, "gift", "makers", "Coins", 5);
    Put(MailCategory::Gift, "hello", "oskar", "", 0);
    ServiceManager::Mail().MailUpdatedEvent()->Invoke();
    // "news" is shown first and is read by closing the menu; "gift" follows and goes when it is
    // claimed. Were the first one still unread, it would be in the way in the second round.
    for (bool hasGift : {false, true}) {
        Open();
        auto tab = MenuManager->GetMenu(GameConst::Menu_InboxMenu)->FindBelow<AdminInboxTab>();
        Take(hasGift ? "inbox_with_gift" : "inbox_without_gift");
        EXPECT_NE(tab->Message->Text(), "Nothing new here!");
        EXPECT_EQ(tab->RewardsBacker->Active(), hasGift);
        Press(GameConst::Menu_InboxMenu, hasGift ? "Claim" : "Close");
        engine::RunSeconds(3);
    }
    Open();
    // The letter of oskar is left; it belongs to the message panel and not to the makers' menu.
    ASSERT_EQ(Rows().size(), 1u);
    Take("messages_without_gift");
    EXPECT_FALSE(Rows()[0]->ReceivePanel->Active());
    EXPECT_NE(Rows()[0]->DescriptionLabel->Text(), "");
    // Those at the end of a long list haven't been in view.
    for (int i = 0; i < 30; i++) Put(MailCategory::Gift, ("more" + std::to_string(i)).c_str(), "oskar", "", 0);
    ServiceManager::Mail().MailUpdatedEvent()->Invoke();
    engine::RunSeconds(1);
    // Once the panel is closed, a letter without a gift is gone if its row was in view: "hello"
    // goes, while "more29" waits for another visit.
    StatusMenu::instance()->SocialPanel->AnimateMainPanel(false);
    engine::RunSeconds(1.5f);
    EXPECT_FALSE(DeviceState::GetMailById("hello"));
    EXPECT_TRUE(DeviceState::GetMailById("more29"));
}

// A clan service with switches for the ways it may answer. "own" is what MyClan shows, and Join
// and Leave change it; the player starts in the clan "old".
struct Clans : IClanService {
    std::shared_ptr<ClanModel> MyClan() override { return own; }
    // "slow" gets no answer, "gone" doesn't exist, and any other id yields a clan named like the
    // id. The request is counted first, so an unanswered one counts too.
    void Fetch(const std::string& id, const SearchCallback& callback) override {
        asked++;
        if (id == "slow") return;
        if (id == "gone") return callback(ClanError::NotFound);
        callback(std::vector{std::make_shared<ClanModel>(id, id)});
    }
    void Join(const ClanModel& clan, const PlayerCallback& callback) override {
        if (isFull) return callback(ClanPlayerResult{ClanError::InvalidState});
        own = std::make_shared<ClanModel>(clan);
        callback({});
    }
    void Leave(const PlayerCallback& callback) override {
        if (!canLeave) return callback(ClanPlayerResult{ClanError::InvalidState});
        // tellsFirst decides whether the clan is left before the callback or after it. In the
        // second case the update in between still shows the old clan, and a caller that joined
        // straight from the callback would have its new clan wiped by the late leave().
        auto leave = [this] {
            own = nullptr;
            MyClanUpdatedEvent.Invoke();
        };
        if (tellsFirst) leave();
        callback({});
        MyClanUpdatedEvent.Invoke();
        if (!tellsFirst) leave();
    }
    std::shared_ptr<ClanModel> own = std::make_shared<ClanModel>("old", "Old");
    bool canLeave = false, tellsFirst = false, isFull = false;
    int asked = 0;
};

TEST_F(MessagesTest, AnInvitationAsksBeforeItChangesTheClan) {
    const DefaultService<IPlayerDisplayDataTracker, Friends> friends;
    const DefaultService<IClanService, Clans> service;
    Begin();
    auto& clans = static_cast<Clans&>(ServiceManager::ClanService());
    for (auto* clan : {"gone", "Bay", "Hill", "Lake", "slow"})
        DeviceState::AddMail(clan, {.MailId = clan,
                                    .Category = MailCategory::ClanInvite,
                                    .FromId = "oskar",
                                    .Message = "Come!",
                                    .ClanId = clan});
    ServiceManager::Mail().MailUpdatedEvent()->Invoke();
    Open();
    auto rows = Rows();
    ASSERT_EQ(rows.size(), 5u);
    EXPECT_EQ(rows[0]->DescriptionLabel->Text(), "Come!");
    EXPECT_EQ(rows[4]->DescriptionLabel->Text(), "Come!") << "nobody has told yet which clan it is";
    EXPECT_FALSE(rows[4]->ReceivePanel->Active());
    rows[0]->JoinButtonPressed();
    engine::RunSeconds(1);
    EXPECT_FALSE(IsOpen(GameConst::Menu_WarningPopup)) << "there is no such clan";
    struct {
        bool canLeave, tellsFirst, closes;
        const char *before, *after;
    } cases[] = {{false, false, false, "Old", "Old"},
                 {true, false, false, "Old", "Bay"},
                 {true, true, false, "Bay", "Hill"},
                 {true, false, true, "Hill", "Lake"}};
    // Row 0 stays with the clan that doesn't exist, so row 1 is the next that can be joined: Bay
    // in the first two cases, as the first one fails, then Hill, then Lake.
    for (auto& [canLeave, tellsFirst, closes, before, after] : cases) {
        clans.canLeave = canLeave;
        clans.tellsFirst = tellsFirst;
        Rows().at(1)->JoinButtonPressed();
        engine::RunSeconds(1);
        EXPECT_EQ(clans.own->ClanName, before);
        // The popup outlives the panel it was asked from, and accepting it must still change the
        // clan.
        if (closes) {
            StatusMenu::instance()->SocialPanel->AnimateMainPanel(false);
            engine::RunSeconds(1);
        }
        MenuManager->GetMenu(GameConst::Menu_WarningPopup)->Find<WarningController>()->AcceptButtonPressed();
        engine::RunSeconds(1);
        ASSERT_TRUE(clans.own);
        EXPECT_EQ(clans.own->ClanName, after);
        EXPECT_EQ(IsOpen(GameConst::Menu_WarningPopup), !canLeave) << "it says that it failed";
        MenuManager->PopNow(GameConst::Menu_WarningPopup);
        // Whoever has joined stands before the clan's page.
        StatusMenu::instance()->SocialPanel->AnimateMainPanel(false);
        engine::RunSeconds(1);
        Open();
    }
    // Of five invitations Bay, Hill and Lake are used up; "gone" and "slow" remain.
    EXPECT_EQ(DeviceState::GetMailCount(), 2);

    // Somebody else has invited the player into the same clan.
    DeviceState::AddMail(
        "again", {.MailId = "again", .Category = MailCategory::ClanInvite, .FromId = "oskar", .ClanId = "Lake"});
    ServiceManager::Mail().MailUpdatedEvent()->Invoke();
    engine::RunSeconds(1);
    // The player is in Lake by now, so the letter can go without a question or a change.
    Rows().back()->JoinButtonPressed();
    engine::RunSeconds(1);
    EXPECT_FALSE(IsOpen(GameConst::Menu_WarningPopup)) << "there is nothing to leave";
    EXPECT_FALSE(DeviceState::GetMailById("again"));
}

TEST_F(MessagesTest, AFullClanCanBeAskedAgain) {
    const DefaultService<IPlayerDisplayDataTracker, Friends> friends;
    const DefaultService<IClanService, Clans> service;
    Begin();
    auto& clans = static_cast<Clans&>(ServiceManager::ClanService());
    // Without a clan there is nothing to leave, so a popup can only mean that joining has failed.
    clans.own = nullptr;
    DeviceState::AddMail("Bay",
                         {.MailId = "Bay", .Category = MailCategory::ClanInvite, .FromId = "oskar", .ClanId = "Bay"});
    ServiceManager::Mail().MailUpdatedEvent()->Invoke();
    Open();
    for (bool isFull : {true, false}) {
        clans.isFull = isFull;
        // The letter has to outlive the refusal, or the second round would find no row to press.
        Rows().at(0)->JoinButtonPressed();
        engine::RunSeconds(1);
        EXPECT_EQ(IsOpen(GameConst::Menu_WarningPopup), isFull);
        MenuManager->PopNow(GameConst::Menu_WarningPopup);
    }
    EXPECT_TRUE(clans.own);
}

// However often its row comes into sight.
TEST_F(MessagesTest, TheClanOfAnInvitationIsAskedForOnce) {
    const DefaultService<IPlayerDisplayDataTracker, Friends> friends;
    const DefaultService<IClanService, Clans> service;
    Begin();
    DeviceState::AddMail("Bay",
                         {.MailId = "Bay", .Category = MailCategory::ClanInvite, .FromId = "oskar", .ClanId = "Bay"});
    for (int i = 0; i < 30; i++) Put(MailCategory::Gift, ("more" + std::to_string(i)).c_str(), "oskar", "", 0);
    ServiceManager::Mail().MailUpdatedEvent()->Invoke();
    Open();
    auto panel = StatusMenu::instance()->Object().FindBelow<MessagePanelController>();
    auto scroll = panel->ScrollView->Object().FindAbove<engine::ScrollView>();
    // Going between both ends takes rows out of sight and brings them back. Of 31 letters fewer
    // than 20 have a row at a time, so rows come and go while scrolling, and the one with the
    // invitation must not ask each time.
    for (float position : {0.f, 1.f, 0.f, 1.f}) {
        scroll->SetVerticalPosition(position);
        engine::RunSeconds(0.2f);
        EXPECT_LT(Rows().size(), 20u);
    }
    EXPECT_EQ(static_cast<Clans&>(ServiceManager::ClanService()).asked, 1);
}

TEST_F(MessagesTest, FiftyVisitsLeaveNothingBehind) {
    Begin();
    Forget("Coins", 50);
    // The letter is never taken, so each visit has to show exactly one row; rows left over from
    // earlier visits would add up.
    RepeatFiftyTimes([] {
        Open();
        EXPECT_EQ(Rows().size(), 1u);
        StatusMenu::instance()->SocialPanel->AnimateMainPanel(false);
        engine::RunSeconds(2);
    });
}
}
