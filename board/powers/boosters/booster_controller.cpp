/*
 * Turns a press on a booster button into a selected booster, checks whether it may act on a cell,
 * applies it to the board and then pays for it. OnStart builds one model for each kind of booster
 * in the configuration and binds it to the view at the same index. The views' events set and clear
 * SelectedBooster, which the use methods read. A use on the board is paid for only after the board
 * has accepted it. The buttons follow the state of the board between RegisterForEvents and
 * UnRegister.
 */
#include "board/powers/boosters/booster_controller.h"
#include "app/config/animals/animal_config.h"
#include "app/config/game_config.h"
#include "app/game/game_manager.h"
#include "app/game/play_test_metrics.h"
#include "app/player/player_animals.h"
#include "app/player/player_change.h"
#include "app/player/player_state.h"
#include "app/store/inventory_boosters.h"
#include "board/obstacles/conveyors.h"
#include "board/powers/boosters/animal_booster_meter.h"
#include "board/rules/boosters/boosters.h"
#include "board/rules/turn/swap_switch.h"
#include "board/view/board_startup_manager.h"
#include "board/view/level_menu.h"
#include "core/constants/state_keys.h"
#include "core/constants/tutorials.h"
#include "core/events/global_event.h"
#include "core/log/assert.h"
#include "core/util/objects.h"
#include "services/haptic_feedback.h"
#include "ui/camera_effects.h"
#include "ui/menu_manager.h"
#include "ui/tutorials.h"

using BoardState = BoardModel::BoardState;
using TopBoardState = BoardModel::TopBoardState;

static const Register<BoosterController> registered("BoosterController");
static constinit Global<Ref<BoosterController>> current;

Ref<BoosterController> BoosterController::instance() { return *current; }

void BoosterController::Describe(Fields& fields) { ENGINE_FIELDS(_landscapeViews, EffectSource, _queueSwapFtue); }

// ---------------------------------------------------------------------- Start and end

void BoosterController::OnCreated() { *current = this; }

void BoosterController::OnStart() {
    auto& config = GameConfig::instance();
    Assert::That(config.Boosters.size() == _landscapeViews.size(), "Booster defs dont match number of booster views");
    for (std::size_t i = 0; i < config.Boosters.size(); i++) {
        // Views are matched to boosters by index alone. With 7 boosters and 6 views, index 6 gets
        // no view, yet its model is still created below, so it can be found by type without a
        // button.
        auto view = i < _landscapeViews.size() ? _landscapeViews[i] : nullptr;
        // What the server has written wrongly looks like one more of the first kind.
        if (GetGameBooster(config.Boosters[i].Type)) {
            CGUtil::SetActive(view, false);
            continue;
        }
        // Each model has its own allocation, so the references given to the views, and the pointer
        // in SelectedBooster, stay valid when the vector grows.
        _boosters.push_back(std::make_unique<BoosterGameModel>(config.Boosters[i]));
        if (!view) continue;
        view->InitFromBoosterModel(*_boosters.back());
        view->BoosterSelectedEvent.Register(this, &BoosterController::onBoosterSelected);
        view->BoosterDeselectedEvent.Register(this, &BoosterController::onBoosterDeselected);
    }
    // Awards need the complete list of models. IsReady is set last, so whoever waits for it finds
    // the models, the bindings and the awards done.
    updateBoosterAwards();
    IsReady = true;
}

void BoosterController::updateBoosterAwards() {
    for (auto& booster : _boosters) booster->tryGiveOneTimeAward();
    for (auto& booster : GameConfig::instance().PregameBoosters) booster.tryGiveOneTimeAward();
}

void BoosterController::RegisterForEvents() {
    if (Board) Board->BoardStateChangeEvent.Register(this, &BoosterController::OnBoardStateChanged);
}
void BoosterController::UnRegister() {
    if (Board) Board->BoardStateChangeEvent.UnRegister(this, &BoosterController::OnBoardStateChanged);
}

void BoosterController::OnDestroyed() {
    UnRegister();
    for (auto& view : _landscapeViews) {
        if (!view) continue;
        view->BoosterSelectedEvent.UnRegister(this, &BoosterController::onBoosterSelected);
        view->BoosterDeselectedEvent.UnRegister(this, &BoosterController::onBoosterDeselected);
    }
}

// ---------------------------------------------------------------------- The player's choice

void BoosterController::onBoosterSelected(BoosterGameModel* booster) {
    if (!booster) return;
    SelectedBooster = booster;
    CameraEffects->ShowDim(true);
    SwapSwitch::Set(false);
    Log::Debug(this, "Booster select status: " + std::string(engine::NameOf(booster->Type())));
    // Raised last, so listeners already find SelectedBooster set and swaps switched off.
    BoosterSelectedEvent.Invoke(booster->Type());
}

void BoosterController::onBoosterDeselected(BoosterGameModel* booster) {
    if (!booster) return;
    // Clears the choice without comparing it with the given booster. When one button replaces
    // another, the old one's deselect event therefore has to arrive before the new one's select
    // event, or the new choice would be lost.
    SelectedBooster = nullptr;
    CameraEffects->ShowDim(false);
    SwapSwitch::Set(true);
    BoosterDeselectedEvent.Invoke(booster->Type());
}

bool BoosterController::CanSelectBooster() const {
    // These conditions hold during a tutorial too. Only the demand for a PLAYABLE top state is
    // waived there.
    if (!Board || Board->MyState() != BoardState::AWAITING_MOVE || GameManager->State() != GameState::BOARD)
        return false;
    // A tutorial may teach one before play begins.
    return BoardStartupManager::GetState() == BoardStartupState::SHOW_TUTORIAL ||
           Board->TopState() == TopBoardState::PLAYABLE;
}
// The state of the board is checked again here, because it may have changed since the booster was
// chosen.
bool BoosterController::CanUseBooster() const { return SelectedBooster && CanSelectBooster(); }
bool BoosterController::CanUseSwapBooster() const {
    return CanUseBooster() && SelectedBooster->Type() == BoosterType::SWAP_PIECE;
}

// Judges only the cell and the type, not what is selected or how many the player has. CROSS, BOMB
// and SWAP_PIECE have no rule of their own: they pass on any active cell in range that allows
// interaction and has no conveyor blocker, even when it holds no piece.
bool BoosterController::canUseBoosterOnTile(BoosterType boosterType, const TileModel* tile) const {
    if (boosterType == BoosterType::ROARBURST_METER || !Board) return false;
    if (!tile || !tile->Active || tile->IsInteractionDisabled || !Board->IsActiveRange(tile->X(), tile->Y()))
        return false;
    if (tile->GetConveyorBlocker()) return false;
    auto* piece = tile->SwappableBlock();
    // Gold is enough by itself. Otherwise a piece can be hit unless it is a bare rainbow: a
    // rainbow in a cage passes, because the cage is something to hit. Without a piece, only a
    // stationary block will do.
    if (boosterType == BoosterType::ROCKET) {
        if (tile->HasGold()) return true;
        return piece ? !piece->IsRainbow() || tile->HasCage() : tile->HasStationaryBlock();
    }
    if (boosterType == BoosterType::RAINBOW)
        return piece && piece->Matchable() && !tile->HasCage() &&
               (piece->IsRainbow() || Boosters::TakesColorOf(*piece));
    return true;
}

// ---------------------------------------------------------------------- Its use

void BoosterController::UseBoosterOnBlock(TileModel* tile) {
    if (!CanUseBooster() || !tile) return;
    auto type = SelectedBooster->Type();
    // A refused cell costs nothing and leaves the booster selected. The meter and swap boosters
    // are refused silently, while the others show the failure on the tile.
    if (!canUseBoosterOnTile(type, tile)) {
        if (type == BoosterType::ROARBURST_METER || type == BoosterType::SWAP_PIECE) return;
        return Board->Boosters.ApplyBoosterFailAt(*tile);
    }
    auto cell = tile->BoardPos;
    // Kept in a local, because DisableBoosters deselects the views and onBoosterDeselected sets
    // SelectedBooster to null.
    auto* used = SelectedBooster;
    if (!Board->Boosters.ApplyBoosterAt(*tile, type)) return;
    // Until the animal is back.
    DisableBoosters();
    // Pay is called directly and not through FinishUse, which would make the buttons interactable
    // again while the animal is still at work.
    Pay(*used, cell, true);
}

void BoosterController::UseSwapPieceBooster(BlockModel* swapPiece1, BlockModel* swapPiece2) {
    Log::Info(this, "Apply swap piece booster!");
    if (!CanUseSwapBooster() || !swapPiece1 || !swapPiece2 || swapPiece1 == swapPiece2) return;
    if (!Board->Boosters.ApplySwapBooster(*swapPiece1, *swapPiece2)) return;
    // The model belongs to _boosters, so the reference stays good when the reset of the buttons
    // clears SelectedBooster.
    FinishUse(*SelectedBooster, swapPiece2->BoardPos, true);
    for (auto& view : _landscapeViews)
        if (view) view->SetAnimalReady();
    if (auto* screen = LevelMenu::instance()) screen->ShowPowerupBacker(false, false);
}

void BoosterController::RoarburstMeterBoosterUsed() {
    auto* meter = AnimalBoosterMeter::instance();
    bool isChosen = CanUseBooster() && SelectedBooster->Type() == BoosterType::ROARBURST_METER;
    // CanFill is asked before payment, so a meter that can't take the booster doesn't use it up.
    if (!isChosen || !meter || !meter->CanFill()) return;
    FinishUse(*SelectedBooster, {}, false);
    meter->FillMeterToFull();
    meter->SpawnPowerUps(AnimalBoosterMeter::MeterOnly, AnimalBoosterMeter::MeterOnly);
}

void BoosterController::animalSelected(const AnimalData* data) {
    constexpr float untilItHasCome = 3.5f;
    auto* screen = LevelMenu::instance();
    if (!data || !screen || !Board) return ResetButtons();
    MenuManager->PopMenu("AnimalSelectMenu", 0);
    PlayerState::SetCurrentAnimal(data->Name);
    screen->SwapAnimal();
    // For the next 3.5 seconds both states keep CanSelectBooster false, so no booster can be
    // chosen or used while the new animal arrives.
    Board->SetTopState(TopBoardState::UNPLAYABLE);
    Board->SetMyState(BoardState::USING_BOOSTER);
    // The selection is captured now, because a deselection during the wait would clear the member.
    // If nothing was selected, the animal is exchanged without payment and only the buttons are
    // reset.
    engine::After(this, untilItHasCome, [this, used = SelectedBooster] {
        if (Board) {
            // The top state goes first, so that whoever reacts to AWAITING_MOVE already finds the
            // board PLAYABLE.
            Board->SetTopState(TopBoardState::PLAYABLE);
            Board->SetMyState(BoardState::AWAITING_MOVE);
        }
        if (used)
            FinishUse(*used, {}, false);
        else
            ResetButtons();
    });
}

// Everybody hears of it when it is paid for.
void BoosterController::FinishUse(BoosterGameModel& booster, Vector2Int cell, bool withPulse) {
    // Opened around Pay, so that the payment and the reset of the buttons belong to one change.
    PlayerChange use;
    Pay(booster, cell, withPulse);
    PlayerChange::Tell([this] { ResetButtons(); });
}

void BoosterController::Pay(BoosterGameModel& booster, Vector2Int cell, bool withPulse) {
    PlayerChange payment;
    PlayerChange::Raise(BoosterActivatedEvent, booster.Type(), cell.x, cell.y);
    PlayerChange::Raise(GlobalEvent->BoosterUsed, booster.Type());
    PlayerState::IncrementInt(
        InventoryManager::LifetimeKey(engine::NameOf(booster.Type()), GameConst::PLAYER_LIFETIME_BOOSTERS_USED), 1);
    // A tutorial's booster counts as used in the lifetime total, but takes nothing from the
    // player's own stock and gives no metric or haptic pulse. With 3 owned and one from a
    // tutorial, Amount falls from 4 to 3 and the 3 owned remain.
    if (booster.HasTutorialInventory()) {
        booster.SetHasTutorialInventory(false);
    } else {
        booster.ConsumeOne();
        IPlayTestMetrics::Get().BoosterUsed();
        if (withPulse) HapticFeedback::RequestHapticFeedback(HapticFeedbackLevel::Medium);
    }
    // Comes after the booster is taken, so listeners that read Amount get the new number.
    PlayerChange::Raise(BoosterUsedEvent, booster.Type());
}

// ---------------------------------------------------------------------- All buttons

void BoosterController::OnBoardStateChanged(BoardState state) {
    if (_boosters.empty() || Tutorials::IsPlayingMeterFilledTutorial()) return;
    bool isReady = state == BoardState::AWAITING_MOVE;
    SetAllBoardReady(isReady);
    auto tutorials = Tutorials::instance();
    // The flag is exchanged last in the condition. It is cleared only when the board is ready and
    // Tutorials exists, and otherwise waits for a later change of state. The tutorial is thus
    // started once for each time it is queued.
    if (isReady && tutorials && std::exchange(_queueSwapFtue, false))
        tutorials->PlayTutorial(GameConst::TUTORIAL_AnimalSwap_1, false, true);
}

void BoosterController::ResetButtons() {
    SetAllSelected(false);
    for (auto& view : _landscapeViews)
        if (view) view->SetInteractable(true);
}

void BoosterController::SetAllSelected(bool isSelected) {
    for (auto& view : _landscapeViews)
        if (view) view->SetSelected(isSelected, true);
}
void BoosterController::DeselectOthers(const PowerupMenuObject& chosen) {
    for (auto& view : _landscapeViews)
        if (view && view.Get() != &chosen && view->IsSelected()) view->SetSelected(false, true);
}
void BoosterController::SetAllBoardReady(bool isReady) {
    for (auto& view : _landscapeViews)
        if (view) view->SetBoardReady(isReady);
}
void BoosterController::DisableBoosters() {
    for (auto& view : _landscapeViews) {
        if (!view) continue;
        view->SetSelected(false, false);
        view->DisableFromUse();
    }
}

Ref<PowerupMenuObject> BoosterController::GetView(BoosterType type) const {
    // A view that OnStart switched off for a repeated type gets no model there, so model() is
    // tested before Type().
    for (auto& view : _landscapeViews)
        if (view && view->model() && view->Type() == type) return view;
    return {};
}
void BoosterController::DisableBoosterCounterAutoUpdate(BoosterType booster) {
    if (auto view = GetView(booster)) view->AutoUpdate = false;
}
void BoosterController::DisableUpdateOutOfMovesCounterReward(BoosterType booster, bool disable) {
    auto view = GetView(booster);
    if (!view) return;
    // The two flags are set as opposites. With disable true, the automatic count stops and the
    // extra reward is marked; with false, both go back. That also undoes an earlier
    // DisableBoosterCounterAutoUpdate for this booster.
    view->AutoUpdate = !disable;
    view->OutOfMovesExtraReward = disable;
}

// The pointer is borrowed from _boosters and must not outlive the controller. OnStart also uses
// the null result to recognise a type that it hasn't added yet.
BoosterGameModel* BoosterController::GetGameBooster(BoosterType type) const {
    for (auto& booster : _boosters)
        if (booster->Type() == type) return booster.get();
    return nullptr;
}
// Unlocking is what counts here, not the amount: a booster of which the player has none left is
// still in the list.
std::vector<Ref<PowerupMenuObject>> BoosterController::GetCurrentAvailableBoosters() const {
    std::vector<Ref<PowerupMenuObject>> available;
    for (auto& view : _landscapeViews)
        if (view && view->model() && view->model()->IsUnlocked()) available.push_back(view);
    return available;
}
