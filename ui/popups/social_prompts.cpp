#include "app/config/game_config.h"
#include "app/config/notification_config.h"
#include "app/player/device/device_state.h"
#include "app/store/redeemable_item.h"
#include "core/constants/state_keys.h"
#include "core/engine.h"
#include "services/notification_service.h"
#include "services/service_manager.h"
#include "ui/menu_manager.h"
#include "ui/reward_view.h"

// Small prompts that lead players to friends and notices.

namespace {

// Tells what a login to a social network brings. Gone once that was given on this device.
class ShowSocialLoginBenefits : public Component {
    void OnEnabled() override {
        if (DeviceState::GetValue<bool>(GameConst::HAS_RECEIEVED_SOCIAL_BENEFIT_KEY)) Object().SetActive(false);
    }
};
const Register<ShowSocialLoginBenefits> benefits("ShowSocialLoginBenefits");

// Asks whether notices may be shown, with a gift for who agrees.
class IncentivizePushNotificationMenu : public Component {
public:
    void Describe(Fields& fields) override {
        ENGINE_FIELDS(OptInReward);
        fields("OptInButton", &IncentivizePushNotificationMenu::OptInButton);
        fields("Later", &IncentivizePushNotificationMenu::Later);
    }
    void OnStart() override {
        auto& gift = GameConfig::instance().NotificationOptIn->Gift;
        if (OptInReward && !gift.Id.empty()) OptInReward->InitFromReward(RedeemableItem::Create(gift));
    }
    void OptInButton() { Answer(true); }
    void Later() { Answer(false); }

    Ref<RewardView> OptInReward;

private:
    // The first answer counts: a yes brings the gift.
    void Answer(bool allows) {
        if (std::exchange(_isAnswered, true)) return;
        ServiceManager::NotificationService().SetSoftOptIn(allows);
        if (!MenuManager->PopMenu(&Object(), 0.25f)) engine::Destroy(&Object());
    }
    bool _isAnswered = false;
};
const Register<IncentivizePushNotificationMenu> incentive("IncentivizePushNotificationMenu");
}
