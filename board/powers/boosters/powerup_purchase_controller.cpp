/*
 * Runs the menu that sells one booster in the middle of a level. Init ties it to a booster model,
 * fills in the price and texts and makes the board unplayable. PurchasePressed tries to buy and,
 * when that succeeds, closes the menu a second later through ClosePressed. Closing restores the
 * HUD and the pause button, but the board is handed back only in OnDestroyed. Init has to come
 * first, because PurchasePressed does nothing without the booster it stores.
 */
#include "board/powers/boosters/powerup_purchase_controller.h"
#include "app/game/game_manager.h"
#include "app/store/player_currency.h"
#include "board/level/board_util.h"
#include "board/powers/animals/animal_hi_res.h"
#include "board/powers/animals/board_animal_animations.h"
#include "board/powers/boosters/animal_booster_meter.h"
#include "board/powers/boosters/booster_controller.h"
#include "board/view/level_menu.h"
#include "core/constants/menus.h"
#include "core/constants/sfx_names.h"
#include "core/text/localizer.h"
#include "core/util/board_cameras.h"
#include "core/util/objects.h"
#include "core/util/safe_call.h"
#include "engine/animation/animator.h"
#include "engine/render/text/label.h"
#include "engine/ui/canvas.h"
#include "engine/ui/controls.h"
#include "services/crm.h"
#include "services/service_manager.h"
#include "services/sound_manager.h"
#include "ui/menu_manager.h"
#include "ui/resources_hud.h"
#include "ui/steps/menu_steps.h"
#include "ui/text_fixer.h"

static const Register<PowerupPurchaseController> registered("PowerupPurchaseController");

void PowerupPurchaseController::Describe(Fields& fields) {
    ENGINE_FIELDS(MyCanvas, TitleLabel, DescriptionLabel, CostLabel, PowerUpBanner_Single, PowerUpBanner_Bomb,
                  PowerUpBanner_Rainbow, PowerUpBanner_Cross, PowerUpBanner_Meter, PowerUpBanner_Swap, PurchaseButton);
    fields("PurchasePressed", &PowerupPurchaseController::PurchasePressed);
    fields("ClosePressed", &PowerupPurchaseController::ClosePressed);
}

void PowerupPurchaseController::Init(BoosterGameModel& booster) {
    SoundManager::PlaySFX(SFXNames::POPUP_OPEN);
    // Has to be set before ShowBooster, which reads the amount sold from it.
    _booster = &booster;
    // The camera of the buttons, to which the booster flies from here.
    if (MyCanvas) {
        MyCanvas->Viewer = BoardCameras::UI();
        MyCanvas->Fit();
    }
    CGUtil::SetText(CostLabel, booster.Cost());
    ShowBooster(booster.Type());
    if (auto* menu = LevelMenu::instance()) menu->SetPauseButtonInteractable(false);
    ResourcesHUD::ShowTypes({ResourceType::Coins});
    // While the top state is UNPLAYABLE, SwapController::canSwap refuses moves outside the swap
    // tutorial. The board is remembered so that OnDestroyed can tell whether the same one is still
    // in play.
    _board = BoardUtil::BoardModel();
    if (_board) _board->SetTopState(BoardModel::TopBoardState::UNPLAYABLE);
}

void PowerupPurchaseController::ShowBooster(BoosterType type) {
    struct Offer {
        BoosterType type;
        Ref<SceneObject> banner;
        const char *description, *title;
    };
    const Offer offers[] = {
        {BoosterType::ROCKET, PowerUpBanner_Single, "powerup_1_desc", "powerup_target_name"},
        {BoosterType::CROSS, PowerUpBanner_Cross, "powerup_2_desc", "powerup_cross_name"},
        {BoosterType::RAINBOW, PowerUpBanner_Rainbow, "powerup_3_desc", "powerup_rainbow_name"},
        {BoosterType::ROARBURST_METER, PowerUpBanner_Meter, "powerup_roarburstmeter_description",
         "powerup_roarburstmeter_name"},
        {BoosterType::SWAP_PIECE, PowerUpBanner_Swap, "powerup_swap_description", "powerup_swap_name"},
        {BoosterType::BOMB, PowerUpBanner_Bomb, "powerup_5_desc", "powerup_bomb_name"}};
    // The loop runs over the whole table, so that banners of other types are switched off as well.
    // A type that isn't in the table hides them all and leaves both texts as they were.
    for (auto& offer : offers) {
        CGUtil::SetActive(offer.banner, offer.type == type);
        if (offer.type != type) continue;
        FixedText(DescriptionLabel, Localizer::Key(offer.description));
        FixedText(TitleLabel, Localizer::Key(offer.title) + " " + Localizer::Times(_booster->AmountSold()));
    }
    // The animal beside the board is hidden while a banner stands in for it, and OnDestroyed shows
    // it again. SWAP_PIECE leaves it in view, and _boardAnimal then stays empty.
    auto* animal = type != BoosterType::SWAP_PIECE ? AnimalHiRes::OnBoard() : nullptr;
    if (animal) _boardAnimal = animal->BoardAnimation();
    if (_boardAnimal) _boardAnimal->SetSeen(false);
    constexpr float untilItComes = 0.5f;
    if (type == BoosterType::ROARBURST_METER && PowerUpBanner_Meter)
        if (auto meter = PowerUpBanner_Meter->FindBelow<AnimalBoosterMeter>()) meter->Init(untilItComes);
}

// Locks or frees the controls through the canvas group of this object. Without such a group it
// changes nothing.
void PowerupPurchaseController::SetUsable(bool isUsable) {
    if (auto group = Object().Find<engine::CanvasGroup>()) group->Interactable = isUsable;
}

void PowerupPurchaseController::PurchasePressed() {
    auto boosters = BoosterController::instance();
    if (!_booster || !boosters) return;
    // The button counts up by itself, from what flies to it out of this menu.
    auto button = boosters->GetView(_booster->Type());
    // This has to come before TryToPurchase, or the counter could show the new amount before
    // anything has reached the button.
    boosters->DisableBoosterCounterAutoUpdate(_booster->Type());
    if (PurchaseButton) boosters->EffectSource = &PurchaseButton->Object();
    SetUsable(false);
    if (_booster->TryToPurchase()) {
        SoundManager::PlaySFX(SFXNames::BOOSTER_CLICK);
        SoundManager::PlaySFX(SFXNames::STAR_FLY_LEVEL_NODE);
        SoundManager::PlaySFX(SFXNames::LEAF_TO_TASK_UPGRADE, 0.8f);
        // The menu is still locked when this returns, so a further press during that second can't
        // buy again.
        CallIn(1, &PowerupPurchaseController::ClosePressed);
        return;
    }
    // Nothing flies to the button after a failed purchase, so it has to follow the count by itself
    // again. The menu is freed for another try.
    if (button) button->AutoUpdate = true;
    SetUsable(true);
    // What the server offers wrongly can't be bought with more coins either.
    if (PlayerState::GetCoinCurrency() >= _booster->Cost()) return;
    auto offerCoins = [] { MenuManager->PushMenuState(GameConst::Menu_OutOfCoinsMenu, GameStateGroup::WORLD); };
    // The coin menu isn't pushed here. It is handed to the trigger as a callback, tied to this
    // object by SafeAction. With 500 coins and a cost of 900 the code gets this far; with 1000
    // coins it has already returned.
    ServiceManager::CRM().CheckTrigger("out_of_currency", CGUtil::SafeAction(this, offerCoins));
}

// Reached from the close button and from the timer of a successful purchase. It undoes what Init
// did to the HUD and the pause button and leaves the state of the board to OnDestroyed. The object
// needs an Animator that knows "Outro".
void PowerupPurchaseController::ClosePressed() {
    ResourcesHUD::ShowAll(false);
    if (auto* menu = LevelMenu::instance()) menu->SetPauseButtonInteractable(true);
    Object().Find<engine::Animator>()->Play("Outro");
    MenuManager->PopMenu(&Object(), 0.25f);
}

void PowerupPurchaseController::OnDestroyed() {
    // The animal comes back whether or not the level is still running, so this stands before the
    // check.
    if (_boardAnimal) _boardAnimal->SetSeen(true);
    // The level may have ended or been left meanwhile.
    bool isInPlay = _board && _board.Get() == BoardUtil::BoardModel() &&
                    _board->TopState() == BoardModel::TopBoardState::UNPLAYABLE &&
                    GameManager->GetWorldStateName() == "StateBoard";
    if (!isInPlay) return;
    // Outside the swap tutorial SwapController::canSwap asks for both GameState::BOARD and
    // PLAYABLE, so moves are taken again only after both calls.
    GameManager->SetState(GameState::BOARD);
    _board->SetTopState(BoardModel::TopBoardState::PLAYABLE);
}
