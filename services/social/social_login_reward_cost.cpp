/*
 * Fills the label once at the start and again at each ConfigChangedEvent, so the number follows a
 * changed configuration. What OnStart registers, OnDestroyed takes back.
 */
#include "services/social/social_login_reward_cost.h"
#include "app/config/game_config.h"
#include "core/records/rewards.h"
#include "core/util/objects.h"
#include "engine/render/text/label.h"
#include "services/qubo_client.h"
#include "services/service_manager.h"

static const Register<SocialLoginRewardCost> registered("SocialLoginRewardCost");

std::string SocialLoginRewardCost::Cost() {
    // Of several gifts the first one's Count is shown. Without gifts the text is "0".
    auto& gifts = GameConfig::instance().SocialLoginGifts;
    return std::to_string(gifts.empty() ? 0 : gifts.front().Count);
}

void SocialLoginRewardCost::OnStart() {
    updateCost();
    ServiceManager::QuboClient().ConfigChangedEvent.Register(this, &SocialLoginRewardCost::updateCost);
}
void SocialLoginRewardCost::updateCost() { CGUtil::SetText(Object().Find<engine::Label>(), Cost()); }
void SocialLoginRewardCost::OnDestroyed() {
    ServiceManager::QuboClient().ConfigChangedEvent.UnRegister(this, &SocialLoginRewardCost::updateCost);
}
