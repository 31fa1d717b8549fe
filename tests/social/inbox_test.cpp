/*
 * Walks the inbox menu through a gift's whole life, with a mail service in memory that answers
 * nothing by itself. The fake notes the ids it is asked to take, while the test adds letters,
 * fires the change event and decides when and how AcceptCompletedEvent reports. So the tab can be
 * watched before the answer, after a timeout and after success. Letters added while the menu is
 * open show up once the change event has fired.
 */
#include "app/player/mail.h"
#include "app/store/redeemable_item.h"
#include "effects/flights/icon_fly.h"
#include "engine/render/text/label.h"
#include "services/social/mail_service.h"
#include "social/inbox/admin_inbox_tab.h"
#include "tests/support/game_test.h"
#include "ui/resources_hud.h"

namespace {

struct Letters : IMailService {
    std::vector<std::shared_ptr<Mail>> Mailbox() const override { return letters; }
    OzmEvent<>* MailUpdatedEvent() override { return &changed; }
    // Keeps duplicates, so that a second request for the same letter shows in the list.
    void AcceptMail(const std::vector<std::string>& ids) override { asked.insert(asked.end(), ids.begin(), ids.end()); }
    void Add(std::string id, std::string from, std::string text, const char* gift = "", int amount = 0) {
        auto mail = std::make_shared<Mail>();
        mail->MailId = std::move(id);
        mail->FromId = std::move(from);
        mail->Message = std::move(text);
        // An empty gift name leaves Gift null, as in letter "4".
        if (*gift) mail->Gift = RedeemableItem::Create(gift, amount);
        letters.push_back(mail);
    }
    std::vector<std::shared_ptr<Mail>> letters;
    std::vector<std::string> asked;
    OzmEvent<> changed;
};

using InboxTest = GameTest;

TEST_F(InboxTest, AGiftOfTheMakersIsTakenOnceAndOnlyIfTheServerAgrees) {
    Ship("Menus/InboxMenu.template", R"({
        "Canvas": {"Mode": "Camera", "PlaneDistance": 8, "ReferenceSize": [1280, 720], "ShowAll": true, "SortingOrder": 10},
        "MenuBase": {"CameraType": "UI", "PlaneDistance": 8, "SortingOrder": 10, "ScaleForAspectRatio": false},
        "layer": "UI", "CanvasGroup": {}, "OzmMenuProperty": {"Modal": true}, "InboxPanel": {},
        "children": [{"template": "Menus/InboxMakersTab", "name": "Tab", "AdminInboxTab": {"MainPanel": "/"}}]
    })");
    ReachWorld();
    auto mail = std::make_shared<Letters>();
    ServiceManager::SetMail(mail);
    mail->Add("1", "friend", "Hello", "Coins", 5);
    // Neither a friend's letter nor one already redeemed is shown here, so two letters still give
    // an empty tab.
    mail->Add("2", "makers", "An old one", "Coins", 20);
    mail->letters.back()->IsRedeemed = true;

    auto menu = MenuManager->PushMenu(GameConst::Menu_InboxMenu, true);
    engine::RunSeconds(1);
    auto tab = menu->FindBelow<AdminInboxTab>();
    EXPECT_EQ(tab->Message->Text(), "Nothing new here!");
    EXPECT_FALSE(tab->RewardsBacker->Active());

    mail->Add("3", "makers", "Thank you for playing. Here is something for your vale.", "Coins", 50);
    mail->Add("4", "makers", "Later");
    mail->changed.Invoke();
    engine::RunFrames(1);
    EXPECT_EQ(tab->Message->Text(), mail->letters[2]->Message);

    Press(GameConst::Menu_InboxMenu, "Claim");
    // The first request is still unanswered, so this press must not ask again.
    Press(GameConst::Menu_InboxMenu, "Claim");
    EXPECT_EQ(mail->asked, (std::vector<std::string>{"3"}));
    mail->letters[2]->AcceptCompletedEvent.Invoke(ResponseCode::Timeout);
    engine::RunSeconds(1);
    // The timeout brings up a popup; once it is closed, the button offers the same gift again.
    Press(GameConst::Menu_WarningPopup, "Accept");
    engine::RunSeconds(1);
    EXPECT_EQ(tab->ClaimText->Text(), "Take it");

    Press(GameConst::Menu_InboxMenu, "Claim");
    // Both requests named "3", hence two entries.
    EXPECT_EQ(mail->asked.size(), 2u);
    // The mailbox may have changed before the answer.
    mail->letters[2]->IsRedeemed = true;
    mail->changed.Invoke();
    mail->letters[2]->AcceptCompletedEvent.Invoke(ResponseCode::Ok);
    EXPECT_EQ(tab->ClaimText->Text(), "Yours!");
    auto flight = engine::FindComponent<IconFly>();
    ASSERT_TRUE(flight);
    EXPECT_EQ(flight->Destination.x, ResourcesHUD::GetGoldPosition().x);
    engine::RunSeconds(1.5f);
    EXPECT_FALSE(IsOpen(GameConst::Menu_InboxMenu));
    EXPECT_EQ(GameManager->State(), GameState::WORLD);
}

}
