/*
 * Runs a booster button: it shows the count, lock and hints of one BoosterGameModel and turns taps
 * into a choice or a visit to the shop. InitFromBoosterModel supplies the model, and later changes
 * come in through events. Two flags, for the board and for the animal, decide when the button
 * wakes up. A tap goes through OnPressed to SetSelected, which tells the listeners. While
 * AutoUpdate is off, a larger count is not shown at once but counted up by CountUp.
 */
#include "board/powers/boosters/powerup_menu_object.h"
#include "app/config/config_sections.h"
#include "app/config/game_config.h"
#include "app/game/difficulty_aids.h"
#include "app/game/game_manager.h"
#include "board/level/board_util.h"
#include "board/level/in_game_model.h"
#include "board/powers/boosters/animal_booster_meter.h"
#include "board/powers/boosters/booster_controller.h"
#include "board/powers/boosters/powerup_purchase_controller.h"
#include "board/view/board_startup_manager.h"
#include "board/view/level_menu.h"
#include "core/constants/menus.h"
#include "core/constants/sfx_names.h"
#include "core/constants/tutorials.h"
#include "core/events/global_event.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "effects/particle_manager.h"
#include "engine/render/text/label.h"
#include "engine/ui/controls.h"
#include "services/analytics.h"
#include "services/service_manager.h"
#include "services/sound_manager.h"
#include "ui/menu_manager.h"
#include "ui/tool_tip.h"
#include "ui/tutorials.h"

static const Register<PowerupMenuObject> registered("PowerupMenuObject");

void PowerupMenuObject::Describe(Fields& fields) {
    ENGINE_FIELDS(Sequence, AlternativeSequence, PowerupToggle, AmountText, LockedText, PowerupIcon, Badge, PlusButton,
                  LockedIcon, LockedTip, ReminderEffect);
    fields("OnPressed", &PowerupMenuObject::OnPressed);
}

// ---------------------------------------------------------------------- Start and end

// The size of an effect in the interface, where a unit is a pixel.
constexpr float effectScale = 100;

static Ref<EffectController> EffectOn(SceneObject& button, EffectId id) {
    auto effect = ParticleManager::Play(id, button.Position());
    if (!effect) return {};
    // Position and scale are set after the effect hangs under the button, as both are relative to
    // it.
    effect->Object().SetParent(&button, engine::Keep::LocalValues);
    effect->Object().SetLocalPosition({});
    effect->Object().SetLocalScale(effectScale);
    return effect;
}

void PowerupMenuObject::OnCreated() {
    // Made once and stopped at once, so that SetSelected only has to play or stop it.
    _highlightEffect = EffectOn(Object(), EffectId::BoosterHighlightEffect);
    if (_highlightEffect) _highlightEffect->StopEffect();
    GlobalEvent->BoosterChanged.Register(this, &PowerupMenuObject::OnBoosterChanged);
    // A tutorial state on the board counts as the animal being back, and so shares its handler.
    GlobalEvent->BoardTutorialState.Register(this, &PowerupMenuObject::OnAnimalReturned);
    GlobalEvent->BoardAnimalReturned.Register(this, &PowerupMenuObject::OnAnimalReturned);
    GlobalEvent->TutorialDismissed.Register(this, &PowerupMenuObject::OnTutorialDismissed);
    MenuManager->MenuPushedEvent.Register(this, &PowerupMenuObject::OnMenuPushed);
    MenuManager->MenuPoppedEvent.Register(this, &PowerupMenuObject::OnMenuPopped);
    if (auto* level = BoardUtil::InGameModel())
        level->MyMovesModel->MovesLeftChangedEvent.Register(this, &PowerupMenuObject::OnMovesLeftChanged);
    // Stays off until both the board and the animal are ready.
    SetInteractable(false);
}

void PowerupMenuObject::OnDestroyed() {
    // Mirrors OnCreated. A listener added there has to be taken off here too, or the event would
    // go on calling a destroyed button.
    GlobalEvent->BoosterChanged.UnRegister(this, &PowerupMenuObject::OnBoosterChanged);
    GlobalEvent->BoardTutorialState.UnRegister(this, &PowerupMenuObject::OnAnimalReturned);
    GlobalEvent->BoardAnimalReturned.UnRegister(this, &PowerupMenuObject::OnAnimalReturned);
    GlobalEvent->TutorialDismissed.UnRegister(this, &PowerupMenuObject::OnTutorialDismissed);
    MenuManager->MenuPushedEvent.UnRegister(this, &PowerupMenuObject::OnMenuPushed);
    MenuManager->MenuPoppedEvent.UnRegister(this, &PowerupMenuObject::OnMenuPopped);
    if (auto* level = BoardUtil::InGameModel())
        level->MyMovesModel->MovesLeftChangedEvent.UnRegister(this, &PowerupMenuObject::OnMovesLeftChanged);
}

void PowerupMenuObject::InitFromBoosterModel(BoosterGameModel& booster) {
    // Only the address is kept, so the model has to outlive its use here.
    _model = &booster;
    Refresh();
}

BoosterType PowerupMenuObject::Type() const { return _model ? _model->Type() : BoosterType::NONE; }

// ---------------------------------------------------------------------- What it shows

void PowerupMenuObject::Refresh() {
    if (!_model) return;
    // The count comes before the lock: for a locked booster with 3 in stock it turns the badge on,
    // and ShowLock turns it off again. ShowLock and ShowTutorialHighlight also rely on the test
    // for a model made above.
    setAmountText(_model->Amount());
    ShowLock(!_model->IsUnlocked());
    ShowTutorialHighlight();
    ShowReminder();
}

void PowerupMenuObject::setAmountText(int amount) {
    // Remembered even without a label, because OnBoosterChanged compares the new amount with it.
    _displayAmount = amount;
    if (!AmountText) return;
    AmountText->SetText(amount ? std::to_string(amount) : "");
    CGUtil::SetActive(Badge, amount);
    // A locked booster with none in stock gets no plus, since it can't be bought yet.
    CGUtil::SetActive(PlusButton, !amount && _model && _model->IsUnlocked());
}

void PowerupMenuObject::ShowAmountText(bool show) { CGUtil::SetActive(AmountText, show); }

void PowerupMenuObject::ShowLock(bool isLocked) {
    constexpr int lastKnownLevel = 999;
    CGUtil::SetActive(LockedIcon, isLocked);
    CGUtil::SetActive(PowerupIcon, !isLocked);
    if (isLocked) {
        CGUtil::SetActive(Badge, false);
        CGUtil::SetActive(PlusButton, false);
    }
    ShowAmountText(true);
    // A level up to 999 is named in the text, so 42 gives the title of level 42. From 1000 on the
    // text only says that it is locked.
    int level = _model->UnlockAtLevel();
    CGUtil::SetText(LockedText, level > lastKnownLevel ? Localizer::Key("safari_page_locked")
                                                       : Localizer::Key("level_title_v0", {std::to_string(level)}));
    CGUtil::SetActive(LockedTip, false);
}

void PowerupMenuObject::ShowTutorialHighlight() {
    constexpr float untilShown = 0.8f, untilGone = 1;
    if (!_model->HasTutorialInventory()) {
        // The field is emptied at once, though the glow lives on for a second. Another refresh in
        // that time therefore doesn't remove it twice, and a new glow can be booked meanwhile.
        if (auto highlight = std::exchange(_tutorialHighlight, nullptr))
            engine::After(highlight, untilGone, [highlight] { engine::Destroy(&highlight->Object()); });
        return;
    }
    if (_tutorialHighlight) return;
    // By then another change may have brought one, or taken the booster away.
    engine::After(this, untilShown, [this] {
        if (!_tutorialHighlight && _model->HasTutorialInventory())
            _tutorialHighlight = EffectOn(Object(), EffectId::FTUEBoosterHighlightEffect);
    });
}

void PowerupMenuObject::endTutorialHighlight() {
    if (!_tutorialHighlight) return;
    for (auto& part : _tutorialHighlight->Object().FindAllBelow<engine::Renderer>()) {
        part->SetSortingLayer("UI");
        part->SetSortingOrder(10);
    }
    // The field keeps the stopped glow. That stops a refresh from starting another while the
    // tutorial's stock remains; ShowTutorialHighlight removes it once that is gone.
    _tutorialHighlight->StopEffect();
}

void PowerupMenuObject::ShowReminder() {
    if (!ReminderEffect) return;
    auto* board = BoardUtil::BoardModel();
    // Asked anew at each refresh, each change of the moves left and each return from the shop, as
    // the answer can change with any of them.
    bool isReady = _model && _model->IsUnlocked() && board &&
                   board->TopState() != BoardModel::TopBoardState::GAMEOVER &&
                   InGameBoosterReminderConfig::IsReminderReady(Type());
    ReminderEffect->SetActive(isReady);
    if (isReady) ServiceManager::Analytics().SetInGameBoosterReminder(Type());
}
void PowerupMenuObject::HideReminder() { CGUtil::SetActive(ReminderEffect, false); }

void PowerupMenuObject::OnMenuPushed(const std::string& name) {
    if (name == GameConst::Menu_PowerupPurchaseMenu) HideReminder();
}
void PowerupMenuObject::OnMenuPopped(const std::string& name) {
    // Tests the conditions again instead of just turning the reminder back on, since a purchase
    // may have changed them.
    if (name == GameConst::Menu_PowerupPurchaseMenu) ShowReminder();
}

// ---------------------------------------------------------------------- Whether it can be pressed

void PowerupMenuObject::SetInteractable(bool isInteractable) {
    // Drops a wake-up that is still waiting. Otherwise a button switched off 0.3 seconds after the
    // board was ready would come on again at 0.5.
    CancelCalls(&PowerupMenuObject::Enable);
    if (PowerupToggle) PowerupToggle->SetInteractable(isInteractable);
}

void PowerupMenuObject::SetBoardReady(bool isReady) {
    constexpr float untilUsable = 0.5f;
    _boardReady = isReady;
    // Whichever of the two comes last wakes the button: here after half a second, in
    // OnAnimalReturned at once.
    if (!_boardReady || !_animalReady) return SetInteractable(false);
    // A second call starts the wait afresh, so there is one pending wake-up at most.
    CancelCalls(&PowerupMenuObject::Enable);
    CallIn(untilUsable, &PowerupMenuObject::Enable);
}

void PowerupMenuObject::Enable() {
    auto step = BoardStartupManager::GetState();
    // Nothing tries again after a refusal here. The button then has to be woken in another way,
    // such as by OnAnimalReturned, which skips these tests.
    if (step != BoardStartupState::PRE_GAME_GIFTS && step != BoardStartupState::SHOW_TUTORIAL &&
        !Tutorials::IsPlayingTutorial())
        SetInteractable(true);
}

void PowerupMenuObject::OnAnimalReturned() {
    // Kept even if the board isn't ready yet; SetBoardReady then finds it set.
    _animalReady = true;
    if (_boardReady) SetInteractable(true);
}

void PowerupMenuObject::OnTutorialDismissed(const std::string& name) {
    if (name == GameConst::TUTORIAL_cage_match_lightbox_2) OnAnimalReturned();
}

void PowerupMenuObject::DisableFromUse() {
    SetInteractable(false);
    // Both flags have to be earned again, so neither the board nor the animal alone brings the
    // button back.
    _boardReady = _animalReady = false;
}

// ---------------------------------------------------------------------- The player's choice

void PowerupMenuObject::OnPressed() {
    // The lock is held while SetSelected tells its listeners, so a press caused by one of them is
    // ignored.
    if (!_model || _valueChangeLock) return;
    auto controller = BoosterController::instance();
    auto* meter = AnimalBoosterMeter::instance();
    // A full meter refuses another fill only while there is one in stock. With none, the tap goes
    // on to the shop.
    bool isFullAlready = meter && meter->IsFull() && Type() == BoosterType::ROARBURST_METER && _model->Amount() > 0;
    if (!_model->IsUnlocked() || !controller || !controller->CanSelectBooster() || isFullAlready) {
        // Has to come before the toggle is set back, because TellWhenUnlocked shows the tip only
        // if the tap has just turned it on.
        if (!_model->IsUnlocked()) TellWhenUnlocked();
        // A tap has changed the toggle already.
        if (PowerupToggle) PowerupToggle->SetSilently(_isSelected);
        return;
    }
    if (!PowerupToggle) return;
    SoundManager::PlaySFX(SFXNames::BOOSTER_CLICK);
    // Before this one is chosen, so that two are not chosen at once.
    controller->DeselectOthers(*this);
    bool isSelected = _isSelected;
    // Another device may have used them up meanwhile.
    if (isSelected || _model->Amount() > 0) {
        // A chosen one can be given back even when its count has dropped to 0; only choosing needs
        // stock.
        isSelected = !isSelected;
    } else if (auto menu = MenuManager->PushMenu(GameConst::Menu_PowerupPurchaseMenu, true)) {
        if (auto purchase = menu->Find<PowerupPurchaseController>()) purchase->Init(*_model);
    }
    // Also reached from the shop branch, with false: the tap has turned the toggle on, and this
    // sets it back.
    SetSelected(isSelected, true);
}

void PowerupMenuObject::TellWhenUnlocked() {
    if (PowerupToggle && PowerupToggle->On()) ShowToolTip(LockedTip, {.Growing = 0.5f, .Shown = 3, .Shrinking = 0.2f});
}

void PowerupMenuObject::SetSelected(bool isSelected, bool setPowerupBacker) {
    _valueChangeLock = true;
    // Set before the events go out, so that a listener who asks IsSelected gets the new answer.
    _isSelected = isSelected;
    if (_highlightEffect) isSelected ? _highlightEffect->PlayEffect() : _highlightEffect->StopEffect();
    (isSelected ? BoosterSelectedEvent : BoosterDeselectedEvent).Invoke(_model);
    if (PowerupToggle) PowerupToggle->SetSilently(isSelected);
    if (auto* screen = LevelMenu::instance()) {
        if (setPowerupBacker && _model) screen->ShowPowerupBacker(isSelected, Type() == BoosterType::ROARBURST_METER);
        // Pausing is blocked as long as a booster is chosen.
        screen->SetPauseButtonInteractable(!isSelected);
    }
    _valueChangeLock = false;
}

// ---------------------------------------------------------------------- New ones arrive

void PowerupMenuObject::OnBoosterChanged(BoosterType type) {
    if (!_model || type != Type()) return;
    // One may be used while they are still shown as new.
    if (AutoUpdate || _model->Amount() < _displayAmount) return Refresh();
    auto& times = *GameConfig::instance().UI;
    if (OutOfMovesExtraReward) {
        // Continues from what is shown: with 2 shown and 5 owned, it takes three steps, to 3, 4
        // and 5.
        CountUp(_displayAmount, _model->Amount() - _displayAmount,
                times.ExtraRewardBoosterIconMoveDuration + times.OutOfMovesPurchaseMovesDuration,
                times.OutOfMovesPurchaseMovesDuration + times.BoosterIconFreezeDuration);
        return;
    }
    auto controller = BoosterController::instance();
    auto* screen = LevelMenu::instance();
    if (controller && controller->EffectSource && screen)
        screen->PlayBoostPurchaseEffect(EffectCatalogue::Get(EffectId::PurchaseBoostEffect), controller->EffectSource,
                                        PowerupIcon, Type(), screen->PowerupPanelLandscape, 1);
    // A purchase counts from 0 through the whole stock: with 1 owned and 3 bought, it shows 1, 2,
    // 3, 4.
    CountUp(0, _model->Amount(), times.BoosterPurchaseIconMoveDuration, times.BoosterIconFreezeDuration);
}

void PowerupMenuObject::CountUp(int from, int steps, float delay, float untilUsable) {
    // Off during the count; this also drops a waiting Enable that would break into it.
    SetInteractable(false);
    float interval = GameConfig::instance().UI->BoosterIconEmissionInterval;
    // With from at 2, three steps, a delay of 1 and an interval of 0.1, the label shows 3 at 1.1,
    // 4 at 1.2 and 5 at 1.3 seconds. No steps at all still leaves the wait below.
    for (int i = 1; i <= steps; i++)
        engine::After(this, delay + float(i) * interval, [this, amount = from + i] {
            // Of a large pack not all have arrived when they can be used.
            if (!AutoUpdate) ShowStep(amount);
        });
    // Counted from the call, not from the last step, so a large pack can't hold the button back.
    // Setting AutoUpdate silences the steps still to come, and Refresh shows the full amount.
    engine::After(this, untilUsable, [this] {
        AutoUpdate = true;
        OutOfMovesExtraReward = false;
        SetInteractable(true);
        Refresh();
    });
}

void PowerupMenuObject::ShowStep(int amount) {
    setAmountText(amount);
    for (auto part : {Ref<Component>(AmountText), Ref<Component>(PowerupIcon)}) {
        if (!part) continue;
        auto object = Ref(&part->Object());
        // A pop lasts 0.05 + 0.15 = 0.2 seconds. If the steps follow faster, the old one is cut
        // off here, or both would pull at the same scale.
        engine::CancelTweens(object);
        engine::Scale(object, 1.2f, 0.05f).With(Ease::OutQuad);
        engine::Scale(object, 1, 0.15f).With(Ease::OutBack).Delay(0.05f);
    }
    EffectOn(Object(), EffectId::BoostIconFlash);
}
