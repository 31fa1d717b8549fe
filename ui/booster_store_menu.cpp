#include "ui/booster_store_menu.h"
#include "app/store/player_rewards.h"
#include "app/store/redeemable_item.h"
#include "core/constants/menus.h"
#include "core/constants/sfx_names.h"
#include "core/util/objects.h"
#include "engine/animation/animator.h"
#include "engine/render/text/label.h"
#include "engine/ui/controls.h"
#include "engine/ui/image.h"
#include "services/sound_manager.h"
#include "ui/menu_manager.h"
#include "ui/resources_hud.h"

static const Register<BoosterStoreMenu> registered("BoosterStoreMenu");

void BoosterStoreMenu::Describe(Fields& fields) {
    fields("MainAnim", MainAnim);
    fields("Row", Row);
    fields("Close", &BoosterStoreMenu::Close);
}

void BoosterStoreMenu::Init(const std::vector<InventoryExchange>& offers, std::function<void(int amount)> success) {
    SoundManager::PlaySFX(SFXNames::POPUP_OPEN);
    _success = std::move(success);
    for (auto& offer : offers) AddRow(offer);
    CGUtil::SetActive(Row, false);
    _counters = ResourcesHUD::GetActiveTypes();
    ResourcesHUD::ShowTypes({ResourceType::Coins});
}

void BoosterStoreMenu::AddRow(const InventoryExchange& offer) {
    if (!Row || offer.Items.empty()) return;
    auto row = engine::Copy(Row, Row->Parent());
    row->SetActive(true);
    auto item = RedeemableItem::Create(offer.Items.front());
    if (auto picture = row->FindBelow<engine::Image>(Self::Skip)) picture->SetPicture(item->GetRewardSprite());
    CGUtil::SetText(row->FindBelow<engine::Label>(), "x" + std::to_string(item->Amount()));
    auto button = row->FindBelow<engine::Button>();
    if (!button) return;
    CGUtil::SetText(button->Object().FindBelow<engine::Label>(), std::to_string(offer.Cost));
    button->Clicked.Register(this, [this, offer] { BuyPressed(offer); });
}

void BoosterStoreMenu::BuyPressed(const InventoryExchange& offer) {
    if (_isClosing) return;
    if (!PlayerState::Exchange(offer.Id, offer.Resource, offer.Cost, RedeemableItem::Create(offer.Items))) {
        MenuManager->PushMenuState(GameConst::Menu_OutOfCoinsMenu, GameStateGroup::WORLD);
        return;
    }
    if (_success) _success(offer.Items.front().Count);
}

void BoosterStoreMenu::Close() {
    if (std::exchange(_isClosing, true)) return;
    SoundManager::PlaySFX(SFXNames::POPUP_CLOSE);
    ResourcesHUD::ShowTypes(_counters);
    if (MainAnim) MainAnim->Play("Outro");
    MenuManager->PopMenu(&Object(), 0.25f);
}
