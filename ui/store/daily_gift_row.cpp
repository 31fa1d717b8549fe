/*
 * Shows the gift of the day as a row in the store and opens the popup that presents it. Everything
 * visible is set again in Show, which runs at creation, at each tick and whenever a menu closes,
 * so the row keeps no state of its own about the gift. TakePressed only passes the gift to the
 * popup; the row shows it as taken once StoreDailyGift says so.
 */
#include "app/store/redeemable_item.h"
#include "app/store/store_daily_gift.h"
#include "core/constants/menus.h"
#include "core/events/global_event.h"
#include "core/util/objects.h"
#include "engine/render/text/label.h"
#include "engine/ui/image.h"
#include "ui/menu_manager.h"
#include "ui/rewards/reward_success_menu_controller.h"

namespace {

// The gift of the day, in the store: free, or with the time until the next one. Without a gift there is no such row.
class DailyGiftRow : public Component {
public:
    void Describe(Fields& fields) override {
        ENGINE_FIELDS(Icon, Amount, TakeButton, NextGift, TimeLeft, Purse);
        fields("TakePressed", &DailyGiftRow::TakePressed);
    }
    void OnCreated() override {
        // These last from creation to destruction and not just while the row is visible, so a row
        // hidden for want of a gift can come back at a later tick. OnDestroyed must take back the
        // same two, or the events would keep calling a row that is gone.
        GlobalEvent->Tick.Register(this, &DailyGiftRow::Show);
        MenuManager->MenuPoppedEvent.Register(this, &DailyGiftRow::OnMenuPopped);
        Show();
    }
    void OnDestroyed() override {
        GlobalEvent->Tick.UnRegister(this, &DailyGiftRow::Show);
        MenuManager->MenuPoppedEvent.UnRegister(this, &DailyGiftRow::OnMenuPopped);
    }

    void TakePressed() {
        auto* gift = StoreDailyGift::GetCurrentGift();
        // Asked again here, since the button may still show what was true at the last tick.
        if (!gift || StoreDailyGift::isGiftRedeemedToday()) return;
        auto menu = MenuManager->PushMenu(GameConst::Menu_RewardSuccessPopup, true);
        auto popup = menu ? menu->Find<RewardSuccessMenuController>() : nullptr;
        if (!popup) return;
        // The store lies above all cameras, and so must this.
        popup->MainCanvas = nullptr;
        // Handed over before Init, so that the popup has its settings when it starts to present
        // the gift.
        popup->Purse = Purse;
        popup->Init(*gift);
    }

    Ref<engine::Image> Icon;
    Ref<engine::Label> Amount, TimeLeft;
    Ref<SceneObject> TakeButton, NextGift;

    // Where the store shows the player's coins.
    Ref<SceneObject> Purse;

private:
    // Closing the reward popup is one such case: the row changes from the button to the waiting
    // time without a tick in between.
    void OnMenuPopped(const std::string&) { Show(); }
    void Show() {
        StoreDailyGift::Refresh();
        auto* gift = StoreDailyGift::GetCurrentGift();
        // A null gift hides the whole row, and nothing below may touch it then.
        Object().SetActive(gift);
        if (!gift) return;
        bool isTaken = StoreDailyGift::isGiftRedeemedToday();
        if (Icon) Icon->SetPicture(gift->Icon);
        if (auto item = gift->GetRedeemableItem()) CGUtil::SetText(Amount, item->AmountToString());
        // The button and the notice of the next gift exclude each other: one of them shows,
        // depending on isTaken.
        CGUtil::SetActive(TakeButton, !isTaken);
        CGUtil::SetActive(NextGift, isTaken);
        CGUtil::SetText(TimeLeft, StoreDailyGift::GetTimeLeft());
    }
};
const Register<DailyGiftRow> registered("DailyGiftRow");
}
