#pragma once
#include "social/inbox/inbox_panel.h"
#include <memory>

class IconFly;
class RewardView;
struct Mail;
enum class ResponseCode : int;
namespace engine {
class Button;
class Label;
}

// The tab with the newest letter of the game's makers, and the gift that came with it.
class AdminInboxTab : public InboxTab {
public:
    void Describe(Fields& fields) override;
    void OnEnabled() override;
    void OnDisabled() override;

    // The button. The gift flies to where it is counted, and the inbox closes.
    void Claim();

    Ref<InboxPanel> MainPanel;
    Ref<engine::Label> Message, UserName, ClaimText;
    Ref<SceneObject> RewardsBacker, RewardsParent;
    Ref<engine::Button> ClaimButton;
    Ref<RewardView> Reward;

private:
    void refreshLayout();
    void Show(std::shared_ptr<Mail> mail);
    void claimComplete(ResponseCode code);
    void FlyReward();
    static bool isAdminMail(const Mail& mail);

    std::shared_ptr<Mail> _mail;

    // Where the reward lies before it slides away.
    std::optional<Vector3> _rewardPlace;

    // From the press on. The letter stays until it is known how that went.
    bool _isClaiming = false;
};
