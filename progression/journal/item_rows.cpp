#include "progression/journal/item_rows.h"
#include "app/store/reward_kinds.h"
#include "core/constants/menus.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "engine/render/text/label.h"
#include "engine/ui/image.h"
#include "ui/menu_manager.h"

static const Register<AdventureInventoryController> inventory("AdventureInventoryController");
static const Register<AdventureInboxController> inbox("AdventureInboxController");

void AdventureInventoryController::Describe(Fields& fields) {
    fields("ItemIcon", ItemIcon);
    fields("ItemLabel", ItemLabel);
    fields("Pressed", &AdventureInventoryController::Pressed);
}

void AdventureInventoryController::InitBoosterItem(BoosterType booster, int amount) {
    if (ItemIcon) ItemIcon->SetPicture(BoosterItem(booster, amount).GetRewardSprite());
    CGUtil::SetText(ItemLabel, "x" + std::to_string(amount));
}
void AdventureInventoryController::Pressed() { MenuManager->PushMenu(GameConst::Menu_ItemDetailMenu, true); }

void AdventureInboxController::Describe(Fields& fields) {
    fields("DescriptionLabel", DescriptionLabel);
    fields("SendButton", SendButton);
    fields("ClaimButton", ClaimButton);
}
void AdventureInboxController::InitInboxItem(const std::string& playerName, bool claimItem) {
    CGUtil::SetText(DescriptionLabel,
                    Localizer::Key(claimItem ? "friend_sent_item" : "friend_needs_item", {playerName}));
    CGUtil::SetActive(ClaimButton, claimItem);
    CGUtil::SetActive(SendButton, !claimItem);
}
