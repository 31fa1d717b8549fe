/*
 * Counts the toys collected in one event's levels as gold towards an animal, which is taken once
 * the goal is met or bought for what is missing. The gold of a running level stays in
 * _levelProgress and joins _currentGold only when a level of this event is won. That total is
 * saved with the event's record and read back on load. Both ways to the animal end in FavorAnimal,
 * which marks the rewards as received and so completes the event.
 */
#include "events/gold_guise_event.h"
#include "app/game/current_level.h"
#include "app/game/game_manager.h"
#include "app/player/player_animals.h"
#include "app/player/player_change.h"
#include "app/player/player_state.h"
#include "app/store/player_rewards.h"
#include "app/store/reward_kinds.h"
#include "core/events/global_event.h"
#include "core/log/log.h"
#include "core/text/localizer.h"
#include "engine/base/random.h"
#include "events/social_events_manager.h"
#include "events/steps/event_steps.h"
#include "services/service_manager.h"
#include "ui/steps/common_steps.h"

static const engine::Register<GoldGuiseEvent> registered("GoldGuiseEvent");
// Must match the name under which the menu component is registered, as the intro, the rewards and
// the info page all open it by this text.
static constexpr auto menuName = "GoldGuiseMenu";

GoldGuiseEvent::GoldGuiseEvent(GoldGuiseEventConfig config) : SocialEvent(config), _gold(std::move(config)) {}

GoldGuiseEvent::~GoldGuiseEvent() {
    GlobalEvent->PopsicleCollected.UnRegister(this, &GoldGuiseEvent::handlePopsicleCollected);
}

engine::Ref<GoldGuiseEvent> GoldGuiseEvent::Get() {
    auto events = SocialEventsManager::instance();
    return events ? events->GetActiveEvent<GoldGuiseEvent>() : nullptr;
}

std::string GoldGuiseEvent::Name() const { return Localizer::Key("gold_title"); }

void GoldGuiseEvent::Init() {
    SocialEvent::Init();
    GlobalEvent->PopsicleCollected.Register(this, &GoldGuiseEvent::handlePopsicleCollected);
}
bool GoldGuiseEvent::IsActive() const {
    // Without a goal that can be read he would cost nothing.
    if (_gold.GoldGoal <= 0) return false;
    // Besides the base class's own answer, a level still in play or gold in hand while rewards may
    // be shown keeps it open. The level no longer counts once the animal is received.
    bool isOpen = SocialEvent::IsActive() || (_isPlayed && !IsComplete()) || (_currentGold > 0 && CanShowRewards());
    return isOpen && (!GoalsMet() || AnimalItem(_gold.Animal, 1).HasGiver());
}
void GoldGuiseEvent::SetActive(bool active) {
    SocialEvent::SetActive(active);
    GlobalEvent->GoldGuiseEventChanged.Invoke(active);
    Log::Debug(this, "GoldGuise is {0}", active ? "ON" : "OFF");
}

// ---------------------------------------------------------------------- Gold

void GoldGuiseEvent::HandleLevelStart(const CurrentLevel& level) {
    // Toys are counted in levels of any kind, so the count restarts with each one, and _isPlayed
    // decides at the end whether it is worth anything.
    _levelProgress = 0;
    _isPlayed = level.LevelLocation == LevelLocation::GOLDGUISE;
}
void GoldGuiseEvent::HandleLevelWon(const CurrentLevel&) {
    if (_isPlayed) Keep(_levelProgress);
}
void GoldGuiseEvent::HandleLevelComplete(bool won, const CurrentLevel&) {
    // The next event may have begun meanwhile. It has no part in this level.
    if (!std::exchange(_isPlayed, false)) return;
    // The gold of this level goes straight into _currentGold below. Whatever stayed in _kept would
    // be added once more by LoadPersistedData.
    _kept = 0;
    if (won) _currentGold = std::min(_gold.GoldGoal, _currentGold + _levelProgress);
    savePersistedData();
}
void GoldGuiseEvent::Debug_Collect() {
    _currentGold = std::min(_gold.GoldGoal, _currentGold + 10);
    savePersistedData();
}

float GoldGuiseEvent::GetFillPercentage() const {
    return _gold.GoldGoal > 0 ? float(_currentGold) / float(_gold.GoldGoal) : 1;
}

// Twice the full price for what is still missing, rounded up.
int GoldGuiseEvent::Price() const {
    if (_gold.GoldGoal <= 0) return 0;
    std::int64_t missing = std::max(_gold.GoldGoal - _currentGold, 0);
    // With a goal of 100 and a cost of 30, 50 gold leaves 50 * 60 / 100 = 30, the full cost, and
    // 75 gold leaves 15. Adding the goal less one rounds up: at a cost of 7 and 67 gold, 4.62
    // becomes 5. The 64-bit type of missing keeps the product from overflowing an int.
    return int((missing * 2 * _gold.Cost + _gold.GoldGoal - 1) / _gold.GoldGoal);
}

std::string GoldGuiseEvent::PickLevel() const {
    return _gold.Levels.empty() ? "mt_15"
                                : _gold.Levels[std::size_t(engine::Random->Range(0, int(_gold.Levels.size())))];
}

void GoldGuiseEvent::FavorAnimal() {
    PlayerState::CleanAnimal(_gold.Animal, {}, true);
    PlayerState::SetFavoriteAnimal(_gold.Animal);
    SetRewardsReceived(true);
}
void GoldGuiseEvent::Collect() {
    if (!GoalsMet() || RewardsReceived()) return;
    PlayerChange reward;
    AnimalItem(_gold.Animal, 1).Redeem(false);
    FavorAnimal();
}
bool GoldGuiseEvent::Purchase() {
    if (RewardsReceived()) return false;
    PlayerChange purchase;
    auto animal = std::make_shared<AnimalItem>(_gold.Animal, 1);
    // A failed payment returns before FavorAnimal, so the rewards stay open and the animal can
    // still be earned or bought.
    if (!PlayerState::Exchange("GoldGuiseExchange", _gold.CostType, Price(), {animal})) return false;
    FavorAnimal();
    return true;
}

// ---------------------------------------------------------------------- What it remembers

gs::data::Dictionary GoldGuiseEvent::ToPersistedObject() const {
    auto record = SocialEvent::ToPersistedObject();
    record.Set("Gold", _currentGold);
    return record;
}
void GoldGuiseEvent::LoadPersistedData() {
    SocialEvent::LoadPersistedData();
    int kept = std::exchange(_kept, 0);
    // Gold set aside in _kept is added once, then capped: 95 saved and 10 kept give 100 at a goal
    // of 100. It was cleared above, so the sum has to be saved at once or it would be lost with
    // the next load.
    _currentGold = std::min(_gold.GoldGoal, PlayerState::GetInt(_eventDataTag() + ".Gold") + kept);
    if (kept > 0) savePersistedData();
}

// ---------------------------------------------------------------------- Its menu

static std::shared_ptr<ISocialEvent> Shared(const SocialEvent& event) {
    // Finds the shared pointer that already owns this object by comparing addresses. A second one
    // made from the reference would delete the event twice. The result is null when the event is
    // not among the active ones.
    for (auto& each : ServiceManager::SocialEventsManager().GetActiveEvents())
        if (each.get() == &event) return each;
    return nullptr;
}

void GoldGuiseEvent::ShowIntro() { Chain<ActionEventIntroMenu>(Shared(*this), menuName); }
void GoldGuiseEvent::ShowRewards() { Chain<ActionEventRewardsMenu>(Shared(*this), menuName); }
void GoldGuiseEvent::ShowEventInfo() {
    if (IsActive()) GameManager->PushState(std::make_shared<ActionMenu>(menuName, GameStateGroup::NONE));
}
