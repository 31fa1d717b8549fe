/*
 * Fills two kinds of journal rows: boosters that the player owns, and items that pass between
 * friends. The booster row remembers its type, from which a press builds the detail page. The
 * inbox row remembers nothing and only sets its text and buttons.
 */
#include "progression/journal/item_rows.h"
#include "animals/item_detail_menu_controller.h"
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
    ENGINE_FIELDS(ItemIcon, ItemLabel);
    fields("Pressed", &AdventureInventoryController::Pressed);
}

void AdventureInventoryController::InitBoosterItem(BoosterType booster, int amount) {
    _booster = booster;
    // A BoosterItem is made here just to look up the picture. The row keeps the type but not the
    // amount.
    if (ItemIcon) ItemIcon->SetPicture(BoosterItem(booster, amount).GetRewardSprite());
    CGUtil::SetText(ItemLabel, Localizer::Times(amount));
}
static const char* PurposeOf(BoosterType booster) {
    switch (booster) {
    case BoosterType::ROCKET: return "powerup_1_desc";
    case BoosterType::CROSS: return "powerup_2_desc";
    case BoosterType::RAINBOW: return "powerup_3_desc";
    case BoosterType::BOMB: return "powerup_5_desc";
    case BoosterType::SWAP_PIECE: return "powerup_swap_description";
    case BoosterType::ROARBURST_METER: return "powerup_roarburstmeter_description";
    // A booster without a case of its own gets the general text, so the detail page still has
    // something to say.
    default: return "item_detail_text";
    }
}
void AdventureInventoryController::Pressed() {
    auto menu = MenuManager->PushMenu(GameConst::Menu_ItemDetailMenu, true);
    auto page = menu ? menu->Find<ItemDetailMenuController>() : nullptr;
    if (!page) return;
    // The row hasn't kept the amount, so the item is made with 1. The page gets only its text,
    // purpose and picture.
    BoosterItem item(_booster, 1);
    page->InitItem(item.GetLocalization(), Localizer::Key(PurposeOf(_booster)), item.GetRewardSprite());
}

void AdventureInboxController::Describe(Fields& fields) { ENGINE_FIELDS(DescriptionLabel, SendButton, ClaimButton); }
// One flag picks both the text and the button: true gives "friend_sent_item" with ClaimButton,
// false gives "friend_needs_item" with SendButton.
void AdventureInboxController::InitInboxItem(const std::string& playerName, bool claimItem) {
    CGUtil::SetText(DescriptionLabel,
                    Localizer::Key(claimItem ? "friend_sent_item" : "friend_needs_item", {playerName}));
    CGUtil::SetActive(ClaimButton, claimItem);
    CGUtil::SetActive(SendButton, !claimItem);
}
