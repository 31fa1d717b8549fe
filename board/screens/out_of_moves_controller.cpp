#include "board/screens/out_of_moves_controller.h"
#include "animals/animal_hi_res.h"
#include "app/config/animals/animal_config.h"
#include "app/config/game_config.h"
#include "app/game/current_level.h"
#include "app/game/difficulty_aids.h"
#include "app/player/player_animals.h"
#include "app/player/player_levels.h"
#include "app/player/player_state.h"
#include "app/store/reward_kinds.h"
#include "board/level/board_util.h"
#include "board/model/game_resource_manager.h"
#include "board/powers/boosters/animal_booster_meter.h"
#include "board/rules/areas/goals.h"
#include "board/screens/hard_mode_assets.h"
#include "board/screens/in_game_menu_controller.h"
#include "board/screens/level_items.h"
#include "board/screens/out_of_moves/oom_items.h"
#include "board/view/block_view.h"
#include "core/constants/layers.h"
#include "core/constants/menus.h"
#include "core/constants/sfx_names.h"
#include "core/constants/state_keys.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "engine/render/text/label.h"
#include "engine/ui/canvas.h"
#include "engine/ui/controls.h"
#include "engine/ui/image.h"
#include "services/assets/asset_loader.h"
#include "services/sound_manager.h"
#include "ui/camera_manager.h"
#include "ui/resources_hud.h"
#include "ui/text_fixer.h"

static const Register<OutOfMovesController> controller("OutOfMovesController");
static const Register<ActionOutOfMovesMenu> step("ActionOutOfMovesMenu");

void OutOfMovesController::Describe(Fields& fields) {
    fields("MainAnim", MainAnim);
    fields("MyCanvas", MyCanvas);
    fields("Backer", Backer);
    fields("AnimalLocator", AnimalLocator);
    fields("InfinitePathObject", InfinitePathObject);
    fields("OOMItems", OOMItems);
    fields("CloseButton", CloseButton);
    fields("ContinueButton", ContinueButton);
    fields("DescriptionText", DescriptionText);
    fields("YouTraveledText", YouTraveledText);
    fields("BestScoreText", BestScoreText);
    fields("NormalButtons", NormalButtons);
    fields("CloseButtons", CloseButtons);
    fields("RetryButtons", RetryButtons);
    fields("FirstLevelButtons", FirstLevelButtons);
    fields("HardlevelUnstuckerButtons", HardlevelUnstuckerButtons);
    fields("ThoughtBubbles", ThoughtBubbles);
    fields("_coinLabelArray", _coinLabelArray);
    fields("_coinDynamicLabelArray", _coinDynamicLabelArray);
    fields("_slashArray", _slashArray);
    fields("PlayOnCoinIcon", PlayOnCoinIcon);
    fields("PlayOnGemIcon", PlayOnGemIcon);
    fields("PlusMoveIcon", PlusMoveIcon);
    fields("PlusMoveIconsDesp", PlusMoveIconsDesp);
    fields("_rewardDisplaySlots", _rewardDisplaySlots);
    fields("_extraRewardObjects", _extraRewardObjects);
    fields("_extraRewardSprites", _extraRewardSprites);
    fields("_extraRewardLabels", _extraRewardLabels);
    fields("HardlevelUnstuckerExtraMovesIcon", HardlevelUnstuckerExtraMovesIcon);
    fields("HardlevelUnstuckerRoarburstReward", HardlevelUnstuckerRoarburstReward);
    fields("HardlevelUnstuckerExtraReward1", HardlevelUnstuckerExtraReward1);
    fields("HardlevelUnstuckerExtraReward2", HardlevelUnstuckerExtraReward2);
    fields("HardlevelUnstuckerExtraRewardPanel", HardlevelUnstuckerExtraRewardPanel);
    fields("HardlevelUnstuckerRewardLabel", HardlevelUnstuckerRewardLabel);
    _losses.Describe(fields);
    fields("PlayOnPressed", &OutOfMovesController::PlayOnPressed);
    fields("PlayOnFirstLevelPressed", &OutOfMovesController::PlayOnFirstLevelPressed);
    fields("UnstuckerPressed", &OutOfMovesController::UnstuckerPressed);
    fields("ClosePressed", &OutOfMovesController::ClosePressed);
    fields("SureYesPressed", &OutOfMovesController::SureYesPressed);
    fields("SureNoPressed", &OutOfMovesController::SureNoPressed);
}

void OutOfMovesController::InitPanel(Ref<InGameView> gameView) {
    _gameView = gameView;
    _isFirstLevel = PlayerState::MaxLevelCompleted() < 1;
    SoundManager::PlaySFX(SFXNames::POPUP_OPEN);
    SoundManager::PlaySting(SFXNames::OUTOFMOVES_STG, false);
    SoundManager::PlaySFX(SFXNames::VO_OUTOFMOVES);
    CGUtil::SetLayerAll(&Object(), GameConst::UL_UI);
    for (auto& slot : _extraRewardObjects) CGUtil::SetActive(slot, false);
    if (MyCanvas) {
        MyCanvas->Viewer = CameraManager->GetUICamera();
        MyCanvas->Fit();
    }
    _gameUI = gameView && gameView->InGameUI ? gameView->InGameUI->Find<InGameMenuController>() : nullptr;
    BorrowAnimal();
    CGUtil::SetActive(CloseButton, !_isFirstLevel);
    _movesIconFlySource = PlusMoveIcon;
    ShowDescription();
    // What can be pressed depends on the price.
    ChooseOffer();
    ShowButtons();
    _extraRewardItems.assign(std::size_t(std::max(_rewardDisplaySlots, 0)), nullptr);
    if (auto hard = Object().Find<HardModeAssets>()) hard->InitHardMode();
    ShowGoals();
    bool isRetry = RetryButtons && RetryButtons->Active();
    if (CurrentUnstuckerTier() != 0 || isRetry)
        ShowHelp();
    else
        ShowPrice();
    _losses.Fill();
    inited = true;
}

// ---------------------------------------------------------------------- What is offered

int OutOfMovesController::CurrentUnstuckerTier() {
    if (_currentUnstuckerTier != -1) return _currentUnstuckerTier;
    _currentUnstuckerTier = 0;
    auto config = UnstuckerConfig::instance();
    int losses = PlayerState::GetInt(GameConst::CONSECUTIVE_REAL_LOSSES);
    bool isKnown = PlayerState::MaxLevelCompleted() >= GameConfig::instance().LevelToShowInGameMeter;
    if (config && isKnown && config->FailsUntilUnstucker > 0 && losses % config->FailsUntilUnstucker == 0)
        _currentUnstuckerTier = std::min(losses / config->FailsUntilUnstucker, config->MaxUnstuckerTier);
    return _currentUnstuckerTier;
}

const UnstuckerTier* OutOfMovesController::Tier() {
    auto config = UnstuckerConfig::instance();
    return config && CurrentUnstuckerTier() != 0 ? config->GetUnstuckerTier(CurrentUnstuckerTier()) : nullptr;
}
const UnstuckerRoarburstReward* OutOfMovesController::Power() {
    auto* tier = Tier();
    return tier ? tier->GetReward(PlayerState::GetCurrentAnimal()) : nullptr;
}

void OutOfMovesController::ChooseOffer() {
    auto& bundles = GameConfig::instance().OutOfMovesOffers;
    if (!inited && bundles && bundles->CanShowOffer()) currentOffer = bundles->SelectOffer();
    // A bundle beyond the player's means must not hide moves that can be paid.
    if (currentOffer && !MovesOffer(currentOffer).CanPay()) currentOffer = nullptr;
    _offer.emplace(currentOffer);
}

void OutOfMovesController::ShowButtons() {
    if (!NormalButtons || !CloseButtons || !HardlevelUnstuckerButtons || !RetryButtons) return;
    Ref<SceneObject> shown = CheckPlayerCurrency() ? NormalButtons : RetryButtons;
    if (_isFirstLevel && FirstLevelButtons)
        shown = FirstLevelButtons;
    else if (CurrentUnstuckerTier() != 0)
        shown = HardlevelUnstuckerButtons;
    for (auto& group : {NormalButtons, CloseButtons, HardlevelUnstuckerButtons, RetryButtons, FirstLevelButtons})
        CGUtil::SetActive(group, group == shown);
}

// ---------------------------------------------------------------------- The price, and what it buys

void OutOfMovesController::ShowPrice() {
    if (!_offer) return;
    if (!currentOffer) fillRewards();
    for (auto& label : _coinLabelArray) CGUtil::SetText(label, std::to_string(_offer->RegularCost()));
    for (auto& label : _coinDynamicLabelArray) {
        CGUtil::SetText(label, std::to_string(_offer->Cost()));
        CGUtil::SetActive(label, _offer->UsingDynamicCost());
    }
    for (auto& slash : _slashArray) CGUtil::SetActive(slash, _offer->UsingDynamicCost());
    bool isInCoins = _offer->Resource() == ResourceType::Coins;
    CGUtil::SetActive(PlayOnCoinIcon, isInCoins);
    CGUtil::SetActive(PlayOnGemIcon, !isInCoins);
    if (isInCoins && !_isFirstLevel) ResourcesHUD::ShowTypes({ResourceType::Coins});
    if (currentOffer) {
        fillRewards();
        if (!inited) currentOffer->DisplayOffer("oom");
    }
}

void OutOfMovesController::fillRewards() {
    constexpr int usualMoves = 5;
    std::size_t slot = 0;
    for (auto& item : _offer->Items()) {
        auto* pregame = dynamic_cast<const PregameItem*>(item.get());
        bool isMoves = dynamic_cast<const MovesItem*>(item.get()) ||
                       (pregame && pregame->PregameType() == PregameItemType::PregameMoves);
        if (!isMoves) UpdateRewardVisuals(slot++, item);
    }
    if (PlusMoveIcon && !PlusMoveIconsDesp.empty() && PlusMoveIconsDesp.front()) {
        CGUtil::SetActive(PlusMoveIcon->Object().Parent(), slot == 0);
        CGUtil::SetActive(PlusMoveIconsDesp.front()->Object().Parent(), slot > 0);
        _movesIconFlySource = slot == 0 ? PlusMoveIcon : PlusMoveIconsDesp.front();
    }
    int moves = _offer->Moves();
    UpdateMovesAmount(moves > 0 ? moves : usualMoves);
}

void OutOfMovesController::UpdateRewardVisuals(std::size_t slot, std::shared_ptr<RedeemableItem> item) {
    if (!item) return;
    if (slot < _extraRewardObjects.size() && slot < _extraRewardSprites.size() && slot < _extraRewardLabels.size()) {
        CGUtil::SetText(_extraRewardLabels[slot], item->Amount() > 1 ? "x" + std::to_string(item->Amount()) : "");
        if (_extraRewardSprites[slot]) _extraRewardSprites[slot]->SetPicture(item->GetRewardSprite());
        CGUtil::SetActive(_extraRewardObjects[slot], true);
    }
    if (slot < _extraRewardItems.size()) _extraRewardItems[slot] = std::move(item);
}

void OutOfMovesController::UpdateMovesAmount(int moves) {
    bool isDrawn = moves == 3 || moves == 5 || moves == 15 || moves == 50;
    auto* pieces = GameResourceManager::instance();
    if (!isDrawn || !pieces) return;
    auto picture = pieces->LoadSprite(std::to_string(moves) + "moves");
    if (PlusMoveIcon) PlusMoveIcon->SetPicture(picture);
    for (auto& icon : PlusMoveIconsDesp)
        if (icon) icon->SetPicture(picture);
}

// ---------------------------------------------------------------------- The help

void OutOfMovesController::ShowHelp() {
    auto* animal = AnimalConfig::Find(PlayerState::GetCurrentAnimal());
    if (!animal) animal = AnimalConfig::Find(AnimalConfig::LION);
    if (animal && animal->AdditiveRoarburst) ShowPower(*animal->AdditiveRoarburst);
    auto* tier = Tier();
    if (tier && tier->ExtraMovesIcon && HardlevelUnstuckerExtraMovesIcon)
        HardlevelUnstuckerExtraMovesIcon->SetPicture(tier->ExtraMovesIcon);
    auto* reward = Power();
    if (reward && HardlevelUnstuckerRewardLabel)
        HardlevelUnstuckerRewardLabel->SetText(HardlevelUnstuckerRewardLabel->Text() +
                                               std::to_string(reward->GetRewardAmount()));
}

void OutOfMovesController::ShowSnowballs() {
    auto pile = engine::Resources->Load<Template>("Prefabs/RoarburstSnowballPile");
    auto picture = pile ? pile->Root().Child("snowball_pile") : nullptr;
    auto sprite = picture ? picture->Find<engine::Sprite>() : nullptr;
    if (!sprite || !HardlevelUnstuckerRoarburstReward) return;
    HardlevelUnstuckerRoarburstReward->SetPicture(sprite->Image());
    HardlevelUnstuckerRoarburstReward->Object().SetLocalScale(1);
}

// Two icons show it when it throws two kinds of pieces.
void OutOfMovesController::ShowPower(const AdditiveRoarburstConfig& power) {
    auto& output = power.Output;
    auto show = [](const Ref<engine::Image>& image, BlockTypes type) {
        if (image) image->SetPicture(BlockView::GetSpriteFromBlockTypeAndColor(type, BlockColors::NONE));
    };
    if (!output.empty()) {
        show(HardlevelUnstuckerRoarburstReward, output.front());
        show(HardlevelUnstuckerExtraReward1, output.front());
    } else if (power.Type == AdditiveRoarburstConfig::AdditiveRoarburstType::SNOWBALL) {
        ShowSnowballs();
    }
    auto other = std::ranges::find_if(output, [&](BlockTypes type) { return type != output.front(); });
    bool hasTwo = other != output.end() && other - output.begin() < 3;
    if (hasTwo) show(HardlevelUnstuckerExtraReward2, *other);
    CGUtil::SetActive(HardlevelUnstuckerRoarburstReward, !hasTwo);
    CGUtil::SetActive(HardlevelUnstuckerExtraRewardPanel, hasTwo);
}

// ---------------------------------------------------------------------- What is missing

void OutOfMovesController::ShowDescription() {
    constexpr float nearlyDone = 16;
    auto* board = BoardUtil::BoardModel();
    bool isClose = board && board->Goals.GetPercentGoalRemaining() <= nearlyDone;
    for (auto& text : DescriptionText)
        FixedText(text, Localizer::Key(isClose ? "lose_menu_desc_close" : "lose_menu_desc"));
}

void OutOfMovesController::ShowGoals() {
    auto level = _gameView ? _gameView->MyInGameModel : nullptr;
    if (!level) return;
    if (BoardUtil::IsInfinitePath()) {
        int steps = level->MyInfinitePathTracker ? level->MyInfinitePathTracker->StepsTaken : 0;
        CGUtil::SetActive(InfinitePathObject, true);
        FixedText(YouTraveledText, Localizer::Key("you_traveled", {std::to_string(steps)}));
        FixedText(BestScoreText, Localizer::Key("turtle_tracks_encourage"));
    } else if (OOMItems) {
        OOMItems->InitTopPanelItems(level->GoalTrackers, CurrentLevel::IsPathOrRace());
    }
    if (ContinueButton) CGUtil::SetActive(ContinueButton->Object().Parent(), true);
}

// It stays sad until there are moves again.
static void MakeSad(const Ref<SceneObject>& animal) {
    auto figure = animal->Find<AnimalHiRes>();
    if (!figure || !figure->Anim()) return;
    figure->Anim()->SetBool("Defeat", true);
    figure->PlayAnim("GB_Defeat_Left_Intro_01", 0);
}

// In the first level nobody stands beside the board.
void OutOfMovesController::CallAnimal() {
    constexpr float size = 80;
    AssetLoader::SpawnCurrentAnimal<AssetLoader>(&Object(), false, [this](Ref<SceneObject> animal) {
        if (!animal) return;
        animal->SetParent(AnimalLocator, Keep::LocalValues);
        CGUtil::ResetTransformLocal(animal);
        animal->SetLocalScale(size);
        animal->SetLocalAngles({0, 180, 0});
        CGUtil::SetLayerAll(animal, GameConst::UL_ANIMAL_UI);
        MakeSad(animal);
    });
}

void OutOfMovesController::BorrowAnimal() {
    if (!AnimalLocator || !_gameUI) return;
    if (_gameUI->MyAnimalBoosterMeter) _gameUI->MyAnimalBoosterMeter->StopGlowEffect();
    _boardAnimal = _gameUI->GetBoardAnimal();
    if (!_boardAnimal) return CallAnimal();
    _prevAnimalSize = _boardAnimal->LocalScale();
    _prevAnimalPos = _boardAnimal->LocalPosition();
    _boardAnimal->SetParent(AnimalLocator, Keep::LocalValues);
    MakeSad(_boardAnimal);
}

// ---------------------------------------------------------------------- The step that opens it

ActionOutOfMovesMenu::ActionOutOfMovesMenu(Ref<InGameView> inGameView)
    : ActionMenu(GameConst::Menu_OutOfMovesMenu, GameStateGroup::BOARD), _inGameView(inGameView) {}

void ActionOutOfMovesMenu::OnEnter() {
    ActionMenu::OnEnter();
    auto controller = _menuGO ? _menuGO->Find<OutOfMovesController>() : nullptr;
    if (controller) return controller->InitPanel(_inGameView);
    ExitState();
    if (_inGameView) _inGameView->onCloseOutOfMoves();
}
