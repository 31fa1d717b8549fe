/*
 * Starts the powers and hints of the player's animal from templates, and hands the board back
 * after an additive power. DoAdditiveRoarburst puts the ability below this object, keeps it in one
 * of two slots, listens for its end and only then lets it begin. Its end clears the slot and makes
 * the board playable, unless the other slot is still in use. A power begun by DoRoarburstAbility
 * isn't kept here and hands the board back by itself.
 */
#include "board/powers/animals/animal_power.h"
#include "app/config/animals/animal_config.h"
#include "app/game/game_manager.h"
#include "board/model/board_game.h"
#include "board/powers/animals/additive_roarburst_ability.h"
#include "board/powers/animals/animal_hi_res.h"
#include "board/powers/animals/basic_roarburst_ability.h"
#include "board/powers/animals/basic_roarburst_hint.h"
#include "board/powers/boosters/animal_booster_meter.h"
#include "board/powers/boosters/booster_controller.h"
#include "board/view/board_view.h"
#include "board/view/level_menu.h"
#include "board/view/shows/animal_flights.h"
#include "core/constants/resource_names.h"
#include "core/constants/state_keys.h"
#include "core/events/global_event.h"
#include "effects/particle_manager.h"
#include "services/achievement_service.h"
#include "services/service_manager.h"

static const BoardShowFrom<AnimalPower> joins;

// None without such a power.
template <class T> static Ref<T> Bring(const std::string& name, const Ref<SceneObject>& board) {
    // A template without the wanted component leaves nothing behind: what was made from it is
    // destroyed, and the caller gets null as if there had been no template.
    auto from = engine::Resources->Peek<Template>(GameConst::ROARBURST_ABILITY_PATH + name);
    auto made = from ? engine::Instantiate(from, board) : nullptr;
    auto power = made ? made->template Find<T>() : nullptr;
    if (made && !power) engine::Destroy(made);
    return power;
}

// ---------------------------------------------------------------------- The hint

void AnimalPower::DoRoarburstHint(std::string_view animalName) {
    auto hint = Bring<BasicRoarburstHint>(AnimalConfig::PlainName(animalName) + GameConst::ROARBURST_HINT, &Object());
    if (!hint) return;
    // The old hint has to end before its slot is overwritten, for afterwards nothing here could
    // reach it.
    StopRoarburstHint();
    _roarburstHint = hint;
    hint->Init();
}

void AnimalPower::StopRoarburstHint() {
    // The slot is emptied first, so a second call while the hint still fades does nothing.
    if (auto hint = std::exchange(_roarburstHint, nullptr)) hint->EndHint();
}

// ---------------------------------------------------------------------- The power

void AnimalPower::DoAdditiveRoarburst(int extraRoarburstAmount, int extraRoarburstSecondaryAmount) {
    // Only -1 means the meter. Any other amount, even 0, is a reward and neither raises the
    // statistic nor tells of a triggered meter.
    bool isReward = extraRoarburstAmount != -1;
    std::string animal = IBoardGame::Get().CurrentAnimal();
    std::string name = (animal == "Ram" ? animal : "") + GameConst::ADDITIVE_ROARBURST_ABILITY;
    auto ability = Bring<AdditiveRoarburstAbility>(name, &Object());
    // Without an ability no event will ever come, so its end is handled at once and the board
    // doesn't wait in vain.
    if (!ability) return handleRoarburstAbilityFinished(isReward);
    (isReward ? _unstuckerAdditiveAbility : _additiveAbility) = ability;
    // Registered before Init, so that even an end that comes during Init would be heard.
    ability->AbilityFinishedEvent.Register(this, isReward ? &AnimalPower::handleUnstuckerAbilityFinished
                                                          : &AnimalPower::handleAdditiveAbilityFinished);
    ability->Init(extraRoarburstAmount, extraRoarburstSecondaryAmount);
    if (!isReward) {
        ServiceManager::Achievement().Stats.IncrementIntStat(GameConst::STATS_ROARBURST, 1);
        GlobalEvent->RoarburstMeterTriggered.Tell();
    }
    if (auto* meter = AnimalBoosterMeter::instance(); meter && AnimalFlights::AnimalSpine()) meter->StopGlowEffect();
}

void AnimalPower::handleAdditiveAbilityFinished() {
    if (auto ability = std::exchange(_additiveAbility, nullptr))
        ability->AbilityFinishedEvent.UnRegister(this, &AnimalPower::handleAdditiveAbilityFinished);
    handleRoarburstAbilityFinished(false);
}
void AnimalPower::handleUnstuckerAbilityFinished() {
    if (auto ability = std::exchange(_unstuckerAdditiveAbility, nullptr))
        ability->AbilityFinishedEvent.UnRegister(this, &AnimalPower::handleUnstuckerAbilityFinished);
    handleRoarburstAbilityFinished(true);
}

// The board has waited for this.
void AnimalPower::handleRoarburstAbilityFinished(bool unstucker) {
    // Of two powers, the one that ends last hands the board back.
    bool runsOther = bool(unstucker ? _additiveAbility : _unstuckerAdditiveAbility);
    // If the meter's power ends while a reward still runs, this returns. When the reward ends, it
    // finds the other slot empty and frees the board.
    if (runsOther || Object().Doomed() || GameManager->BoardShutdownPending()) return;
    if (_board) {
        _board->StartSwapBalance();
        _board->maxDelay = 0;
        _board->SetTopState(BoardModel::TopBoardState::PLAYABLE);
    }
    if (auto boosters = BoosterController::instance()) boosters->SetAllSelected(false);
    if (auto* screen = LevelMenu::instance()) screen->ShowPowerupBacker(false, false);
    GlobalEvent->BoardAnimalReturned.Invoke();
}

void AnimalPower::DoRoarburstAbility(std::string_view animalName) {
    if (auto* screen = LevelMenu::instance()) screen->ShowPowerupBacker(false, true);
    auto name = AnimalConfig::PlainName(animalName) + GameConst::ROARBURST_ABILITY;
    if (auto power = Bring<BasicRoarburstAbility>(name, &Object())) {
        power->Init(animalName);
        ServiceManager::Achievement().Stats.IncrementIntStat(GameConst::STATS_ROARBURST, 1);
    }
    if (AnimalFlights::AnimalSpine())
        ParticleManager::Play(EffectId::RoarburstTriggerEffect, AnimalFlights::AnimalSpine()->Position());
}
