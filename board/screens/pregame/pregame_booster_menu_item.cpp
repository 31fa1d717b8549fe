/*
 * Runs one booster on the screen before a level: how it looks, what a tap does, and what it brings
 * into the level. refreshLayout picks the look from the player's level and stock: locked, free in
 * the level that unlocks it, free for a time, counted or empty. Taps, the timer, the store and
 * changes of the balance lead back to it or on to Select. Whether the booster is chosen is held by
 * SelectedState being active, so ShowOnly changes the choice along with the look. AddToInventory
 * finally turns the choice into items and pays for it.
 */
#include "board/screens/pregame/pregame_booster_menu_item.h"
#include "app/config/game_config.h"
#include "app/game/current_level.h"
#include "app/game/difficulty_aids.h"
#include "app/game/game_manager.h"
#include "app/player/player_state.h"
#include "app/player/player_tutorials.h"
#include "app/store/booster_definitions.h"
#include "app/store/inventory_boosters.h"
#include "app/store/reward_kinds.h"
#include "board/screens/pregame_menu_controller.h"
#include "core/constants/menus.h"
#include "core/constants/state_keys.h"
#include "core/constants/tutorials.h"
#include "core/events/global_event.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "core/util/time.h"
#include "effects/particle_manager.h"
#include "engine/render/text/label.h"
#include "engine/ui/image.h"
#include "services/sound_manager.h"
#include "ui/booster_store_menu.h"
#include "ui/menu_manager.h"
#include "ui/text_fixer.h"
#include "ui/tool_tip.h"
#include "ui/tutorials.h"

static const Register<PregameBoosterMenuItem> registered("PregameBoosterMenuItem");

void PregameBoosterMenuItem::Describe(Fields& fields) {
    ENGINE_FIELDS(ItemType, Icon, LockedIcon, ItemBalance, ItemBalanceHard, ItemBalanceSuperHard, ItemBalanceLocked,
                  InfiniteState, BalanceState, SelectedState, EmptyState, LockedState, TimerState, LockedInfinity,
                  TimerLabel, TutorialArrow, TooltipText, TooltipObj, ReminderEffect);
    fields("Tapped", &PregameBoosterMenuItem::Tapped);
}

void PregameBoosterMenuItem::OnStart() {
    // Has to be saved before refreshLayout, which may put the picture of the unlimited booster in
    // its place.
    if (Icon) _defaultSprite = Icon->GetPicture();
    if (auto* definition = PregameBoosterDefinition::GetBooster(ItemType)) _unlockLevel = definition->UnlockLevel;
    refreshLayout();
    // Fixed here for the life of the item. A locked one doesn't listen for changes of its balance,
    // and its taps just bring up the tooltip.
    _isLocked = !isUnlocked();
    if (_isLocked)
        FixedText(TooltipText, Localizer::Key("level_title_v0", {std::to_string(_unlockLevel)}));
    else
        GlobalEvent->PregameBoostersChanged.Register(this, &PregameBoosterMenuItem::handleBalanceChanged);
    // What costs nothing is chosen without a tap. In the level that unlocks it the player is left
    // to tap it, since that tap finishes the tutorial.
    if (!_isLocked && IsUnlimited() && !isFtueLevel()) Select();
    MenuManager->MenuPushedEvent.Register(this, &PregameBoosterMenuItem::handlePurchaseMenuPushed);
    MenuManager->MenuPoppedEvent.Register(this, &PregameBoosterMenuItem::handlePurchaseMenuPopped);
}
void PregameBoosterMenuItem::OnDestroyed() {
    // The timer and the balance may never have been registered, depending on the state, but they
    // are taken back in any case.
    GlobalEvent->Tick.UnRegister(this, &PregameBoosterMenuItem::onTick);
    GlobalEvent->PregameBoostersChanged.UnRegister(this, &PregameBoosterMenuItem::handleBalanceChanged);
    MenuManager->MenuPushedEvent.UnRegister(this, &PregameBoosterMenuItem::handlePurchaseMenuPushed);
    MenuManager->MenuPoppedEvent.UnRegister(this, &PregameBoosterMenuItem::handlePurchaseMenuPopped);
}

// With an unlock level of 8, it is locked at level 7 and open at level 8.
bool PregameBoosterMenuItem::isUnlocked() const { return PlayerState::CurrentLevel() >= _unlockLevel; }
bool PregameBoosterMenuItem::isFtueLevel() const {
    // True while the current level is the very one that unlocks this booster on the main path.
    // There the booster is free and isn't taken from the stock.
    return CurrentLevel::IsNumAndLocation(_unlockLevel, LevelLocation::MAIN);
}
bool PregameBoosterMenuItem::IsUnlimited() const { return InventoryManager::GetUnlimitedPregameBooster(ItemType); }
bool PregameBoosterMenuItem::Selected() const {
    // Bought ones are chosen, also while they are still counted up.
    return _balance > 0 && (_isCounting || (SelectedState && SelectedState->Active()));
}

// ---------------------------------------------------------------------- How it looks

void PregameBoosterMenuItem::refreshLayout() {
    _balance = InventoryManager::GetPregameBoosters(ItemType);
    // A locked booster still shows what the player owns, so the count is written before the locked
    // look is chosen.
    if (!isUnlocked()) {
        WriteBalance(_balance);
        return showLockedState();
    }
    // The unlocking level goes before the timer: a booster with time left shows the endless state
    // there, and no countdown.
    if (isFtueLevel() || IsUnlimited()) {
        bool isTimed = !isFtueLevel();
        // Whatever is owned, the balance reads 1, so that a tap chooses the booster instead of
        // opening the store and Selected can be true.
        _balance = 1;
        ShowOnly({isTimed ? TimerState : InfiniteState});
        ShowUnlimitedIcon(Icon);
        if (isTimed) FollowTimer();
        return;
    }
    // An unlimited time that has run out leaves its own picture behind, which is replaced here.
    if (Icon) Icon->SetPicture(_defaultSprite);
    WriteBalance(_balance);
    // SelectedState isn't among those shown, so every pass through here also takes back the
    // choice. pressed uses that for a second tap.
    ShowOnly({_balance ? BalanceState : EmptyState});
    showReminderState();
}

void PregameBoosterMenuItem::ShowOnly(std::initializer_list<Ref<SceneObject>> shown) {
    // Goes through all six states, so whatever isn't named is switched off. A null among the shown
    // ones simply adds nothing.
    for (auto& state : {InfiniteState, BalanceState, SelectedState, EmptyState, LockedState, TimerState})
        CGUtil::SetActive(state, std::ranges::find(shown, state) != shown.end());
}

void PregameBoosterMenuItem::showLockedState() {
    bool isUnlimited = IsUnlimited();
    ShowOnly({LockedState, isUnlimited ? TimerState : nullptr});
    if (Icon) Icon->SetEnabled(false);
    if (LockedIcon && isUnlimited) {
        ShowUnlimitedIcon(LockedIcon);
        FollowTimer();
    } else if (LockedIcon) {
        LockedIcon->SetPicture(_defaultSprite);
    }
    if (!ItemBalanceLocked) return;
    // The badge appears with at least one in stock or with unlimited time. Inside it, either the
    // number or the infinity sign is visible, never both.
    CGUtil::SetActive(ItemBalanceLocked->Object().Parent(), _balance >= 1 || isUnlimited);
    CGUtil::SetActive(ItemBalanceLocked, !isUnlimited);
    CGUtil::SetActive(LockedInfinity, isUnlimited);
}

void PregameBoosterMenuItem::showReminderState() {
    CGUtil::SetActive(ReminderEffect,
                      PregameBoosterReminderConfig::IsReminderReady(GameManager->CurrentLevel.get(), ItemType));
}
void PregameBoosterMenuItem::ShowTutorialArrow(bool show) { CGUtil::SetActive(TutorialArrow, show); }

void PregameBoosterMenuItem::ShowUnlimitedIcon(const Ref<engine::Image>& icon) {
    // The item is made just to ask for its picture, and the player gets nothing by it.
    if (icon) icon->SetPicture(UnlimitedPregameItem(ItemType, 1).GetRewardSprite());
}

void PregameBoosterMenuItem::WriteBalance(int count) {
    // What the labels read, which may lag behind _balance, the true count. tickUp closes the gap
    // step by step.
    _shownBalance = count;
    for (auto& label : {ItemBalance, ItemBalanceHard, ItemBalanceSuperHard, ItemBalanceLocked})
        CGUtil::SetText(label, std::to_string(count));
}

void PregameBoosterMenuItem::FollowTimer() {
    GlobalEvent->Tick.Register(this, &PregameBoosterMenuItem::onTick);
    // Called at once, as the label would otherwise keep its old text until the next tick.
    onTick();
}
void PregameBoosterMenuItem::onTick() {
    auto left = InventoryManager::GetTimeLeftForUnlimitedPregameBooster(ItemType);
    if (left > 0) return CGUtil::SetText(TimerLabel, CGUtil::GetTimerString(double(left)));
    // When the time is up, the item stops listening and is laid out anew, by its stock. A choice
    // that rested on the free time is lost with it.
    GlobalEvent->Tick.UnRegister(this, &PregameBoosterMenuItem::onTick);
    refreshLayout();
}

// ---------------------------------------------------------------------- Taps

void PregameBoosterMenuItem::Tapped() {
    // Without a screen the tap goes through. With one, the screen can refuse it.
    if (auto screen = PregameMenuController::instance(); screen && !screen->TakesTaps()) return;
    if (_isLocked)
        ShowToolTip(TooltipObj);
    else
        pressed();
}

void PregameBoosterMenuItem::pressed() {
    if (SelectedState && SelectedState->Active()) {
        // It may have been chosen before it was explained.
        if (isFtueLevel()) return FinishTutorial();
        // A second tap takes the choice back by laying the item out anew. One that costs nothing
        // stays chosen.
        if (!IsUnlimited()) refreshLayout();
        return;
    }
    // Zero leads on to the store. Boosters that are free have had their balance set to 1 and so
    // never get there by this path.
    if (_balance) {
        SoundManager::PlaySFX("postgame_coin_counter");
        Select();
        return FinishTutorial();
    }
    OpenStore();
    CGUtil::SetActive(ReminderEffect, false);
}

// It has been taken along for the first time.
void PregameBoosterMenuItem::FinishTutorial() {
    if (!Tutorials::IsPlayingTutorial()) return;
    constexpr std::pair<PregameItemType, const char*> tutorials[] = {
        {PregameItemType::RainbowSpawnBooster, GameConst::TUTORIAL_PregameRainbow_1},
        {PregameItemType::BombSpawnBooster, GameConst::TUTORIAL_PregameBomb_1},
        {PregameItemType::ButterflyMultiplierBooster, GameConst::TUTORIAL_PregameButterfly_1}};
    // A booster that isn't in the table marks no tutorial as completed, but the running one is
    // ended all the same.
    for (auto& [type, tutorial] : tutorials)
        if (type == ItemType) PlayerState::TutorialCompleted(tutorial, true, true);
    Tutorials::EndCurrentTutorial();
    ShowTutorialArrow(false);
    if (auto screen = PregameMenuController::instance()) screen->ClearTutorial();
}

// The time that is left stays to be seen.
void PregameBoosterMenuItem::Select() {
    // Read before ShowOnly, which would switch the timer off and lose the answer.
    bool isTimed = TimerState && TimerState->Active();
    ShowOnly({SelectedState, isTimed ? TimerState : nullptr});
}

// ---------------------------------------------------------------------- The store

void PregameBoosterMenuItem::OpenStore() {
    auto menu = MenuManager->PushMenu(GameConst::Menu_BoosterStoreMenu, true);
    auto store = menu ? menu->Find<BoosterStoreMenu>() : nullptr;
    if (!store) return;
    std::vector<InventoryExchange> offers;
    for (auto& offer : GameConfig::instance().PregameBoosterExchange)
        if (offer.Id.find(engine::NameOf(ItemType)) != offer.Id.npos) offers.push_back(offer);
    // The type and the store are captured instead of this, so the purchase is counted even if the
    // item is gone by then. The store may be gone as well and is checked.
    store->Init(offers, [type = ItemType, store](int amount) {
        PlayerState::IncrementInt(
            InventoryManager::LifetimeKey(engine::NameOf(type), GameConst::PLAYER_LIFETIME_BOOSTERS_PURCHASED), amount);
        if (store) store->Close();
    });
}

void PregameBoosterMenuItem::handlePurchaseMenuPushed(const std::string& menu) {
    if (menu == GameConst::Menu_BoosterStoreMenu) CGUtil::SetActive(ReminderEffect, false);
}
void PregameBoosterMenuItem::handlePurchaseMenuPopped(const std::string& menu) {
    // A page above may have given some that cost nothing for a while.
    bool isTimed = TimerState && TimerState->Active();
    // Runs for any menu that closes. A timer already on view means that the free time is known,
    // and an item that is taken or still counting must not be disturbed.
    if (!isTimed && !_isLocked && !_isTaken && !_isCounting && !isFtueLevel() && IsUnlimited()) {
        refreshLayout();
        Select();
    }
    if (menu == GameConst::Menu_BoosterStoreMenu) showReminderState();
}

void PregameBoosterMenuItem::handleBalanceChanged(PregameItemType type) {
    // One that costs nothing now shows no count.
    if (type != ItemType || _isTaken || isFtueLevel() || IsUnlimited()) return;
    // The new balance is stored even during a count. The running tickUp compares with it at each
    // step and so moves on to the new goal, and a second count isn't started.
    int before = std::exchange(_balance, InventoryManager::GetPregameBoosters(ItemType));
    if (before == _balance || _isCounting) return;
    _isCounting = true;
    ShowOnly({BalanceState});
    tickUp();
}

// Moves the shown number by one, up or down, then calls itself until it matches. From 2 to 5 the
// labels change at 0.1, 0.4 and 0.7 seconds, and the item is chosen at 1.1.
void PregameBoosterMenuItem::tickUp() {
    constexpr float grow = 0.1f, shrink = 0.2f;
    if (BalanceState) engine::Scale(BalanceState, 1.3f, grow);
    After(grow, [this] {
        if (_shownBalance != _balance) WriteBalance(_shownBalance + (_shownBalance < _balance ? 1 : -1));
        if (BalanceState) engine::Scale(BalanceState, 1, shrink);
        // On the item, since the badge may be hidden before the puff is over.
        if (BalanceState)
            ParticleManager::CreateInterfaceEffect(EffectId::PregameBoosterBalanceEffect, BalanceState->Position(),
                                                   &Object());
        After(shrink, [this] {
            if (_shownBalance != _balance) return tickUp();
            After(shrink, [this] {
                // Another change may have come meanwhile.
                if (_shownBalance != _balance) return tickUp();
                _isCounting = false;
                // The balance may also have fallen to nothing, and then there is nothing to
                // choose.
                if (_balance < 1) return refreshLayout();
                SoundManager::PlaySFX("postgame_coin_counter");
                Select();
            });
        });
    });
}

// ---------------------------------------------------------------------- Into the level

void PregameBoosterMenuItem::AddToInventory() {
    using enum PregameItemType;
    auto& items = GameManager->PregameInventory;
    // One booster can stand for several items: this one gives three, the bomb gives two different
    // ones, and the rainbow gives one.
    if (ItemType == ButterflyMultiplierBooster) items.insert(items.end(), 3, PregameButterfly);
    if (ItemType == BombSpawnBooster) items.insert(items.end(), {PregameBomb, PregameLine});
    if (ItemType == RainbowSpawnBooster) items.push_back(PregameRainbow);
    // It stays chosen while the screen closes.
    _isTaken = true;
    // In the level that unlocks it the booster is a gift, so neither the stock nor the free time
    // is touched.
    if (isFtueLevel()) return;
    // The time may have ended since it was last shown.
    if (IsUnlimited() || (TimerState && TimerState->Active()))
        InventoryManager::UseUnlimitedPregameBooster(ItemType);
    else
        InventoryManager::ConsumePregameBooster(ItemType);
}
