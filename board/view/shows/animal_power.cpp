/*
 * Runs the animal's powers on the board: the hint before, the power itself, and the small flights
 * to single cells. Templates are found by a name put together from the animal's and a fixed
 * ending, and are placed under the board's object. An additive power is kept in one of two fields,
 * for a reward or for the animal's own, until its end event comes; the last of the two to end
 * makes the board playable again. The flights wait, start at the animal's spine and end with an
 * impact effect.
 */
#include "board/view/shows/animal_power.h"
#include "app/config/roarburst_visual_config.h"
#include "app/game/game_manager.h"
#include "board/model/board_game.h"
#include "board/powers/animals/additive_roarburst_ability.h"
#include "board/powers/animals/animal_hi_res.h"
#include "board/powers/animals/basic_roarburst_ability.h"
#include "board/powers/animals/basic_roarburst_hint.h"
#include "board/powers/boosters/animal_booster_meter.h"
#include "board/powers/boosters/booster_controller.h"
#include "board/screens/in_game_menu_controller.h"
#include "board/view/board_scene.h"
#include "board/view/board_view.h"
#include "board/view/tile_view.h"
#include "core/constants/layers.h"
#include "core/constants/resource_names.h"
#include "core/constants/state_keys.h"
#include "core/events/global_event.h"
#include "core/util/objects.h"
#include "effects/particle_manager.h"
#include "services/achievement_service.h"
#include "services/service_manager.h"
#include <cmath>

// None without such a power.
template <class T> static Ref<T> Bring(const std::string& name, const Ref<SceneObject>& board) {
    // A path without a template gives null here, which callers take to mean that this animal has
    // no such power.
    auto from = engine::Resources->Peek<Template>(GameConst::ROARBURST_ABILITY_PATH + name);
    auto made = from ? engine::Instantiate(from, board) : nullptr;
    auto power = made ? made->template Find<T>() : nullptr;
    // A template that lacks the wanted component would otherwise stay on the board with nobody
    // holding it.
    if (made && !power) engine::Destroy(made);
    return power;
}

// Golden animals can do what the plain ones can.
static std::string PlainName(std::string_view animalName) {
    constexpr std::string_view gold = "Gold";
    std::string name(animalName);
    // Searches from the start after each cut until none is left, so \"GoldRam\" becomes \"Ram\"
    // and a name without it comes back unchanged.
    for (auto at = name.find(gold); at != name.npos; at = name.find(gold)) name.erase(at, gold.size());
    return name;
}

// ---------------------------------------------------------------------- The hint

void AnimalPower::DoRoarburstHint(std::string_view animalName) {
    auto hint = Bring<BasicRoarburstHint>(PlainName(animalName) + GameConst::ROARBURST_HINT, &Object());
    // Returns before the old hint is stopped: an animal without a hint leaves the current one
    // running.
    if (!hint) return;
    StopRoarburstHint();
    _roarburstHint = hint;
    hint->Init();
}

void AnimalPower::StopRoarburstHint() {
    // The field is emptied before EndHint runs, so a second call finds nothing and does nothing.
    if (auto hint = std::exchange(_roarburstHint, nullptr)) hint->EndHint();
}

// ---------------------------------------------------------------------- The power

void AnimalPower::DoAdditiveRoarburst(int extraRoarburstAmount, int extraRoarburstSecondaryAmount) {
    // An amount of -1 stands for the animal's own power. Other amounts are a reward, which has its
    // own field and its own end handler, so that both kinds can run at once.
    bool isReward = extraRoarburstAmount != -1;
    std::string animal = IBoardGame::Get().CurrentAnimal();
    // The Ram has a template of its own; the other animals share the one without a name in front.
    std::string name = (animal == "Ram" ? animal : "") + GameConst::ADDITIVE_ROARBURST_ABILITY;
    auto ability = Bring<AdditiveRoarburstAbility>(name, &Object());
    // No end event will come without a power, so the end is handled right here. Otherwise the
    // board would go on waiting.
    if (!ability) return handleRoarburstAbilityFinished(isReward);
    (isReward ? _unstuckerAdditiveAbility : _additiveAbility) = ability;
    // Field and handler are both in place before Init, so that a power that ends within Init is
    // heard too.
    ability->AbilityFinishedEvent.Register(this, isReward ? &AnimalPower::handleUnstuckerAbilityFinished
                                                          : &AnimalPower::handleAdditiveAbilityFinished);
    ability->Init(extraRoarburstAmount, extraRoarburstSecondaryAmount);
    // Rewards don't count as a use of the power and don't report the meter as triggered.
    if (!isReward) {
        ServiceManager::Achievement().Stats.IncrementIntStat(GameConst::STATS_ROARBURST, 1);
        GlobalEvent->RoarburstMeterTriggered.Tell();
    }
    if (auto* meter = BoardScene::RoarburstMeter(); meter && AnimalSpine()) meter->StopGlowEffect();
}

void AnimalPower::handleAdditiveAbilityFinished() {
    // The field is emptied before the shared end is handled, because the other power looks at it
    // to learn whether this one still runs. If this one ends first, it finds the other and leaves;
    // the other later finds this field empty and frees the board.
    if (auto ability = std::exchange(_additiveAbility, nullptr))
        ability->AbilityFinishedEvent.UnRegister(this, &AnimalPower::handleAdditiveAbilityFinished);
    // Also reached when the field was empty already, so the end is handled either way.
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
    // Nothing is handed back while the other power runs, nor when the object or the whole board is
    // about to go.
    if (runsOther || Object().Doomed() || GameManager->BoardShutdownPending()) return;
    // The board is none once the level has ended, but the menu, the boosters and the listeners are
    // still told.
    if (_board) {
        _board->StartSwapBalance();
        _board->maxDelay = 0;
        _board->SetTopState(BoardModel::TopBoardState::PLAYABLE);
    }
    if (auto boosters = BoosterController::instance()) boosters->SetAllSelected(false);
    if (auto* screen = BoardScene::MenuController()) screen->ShowPowerupBacker(false, false);
    GlobalEvent->BoardAnimalReturned.Invoke();
}

void AnimalPower::DoRoarburstAbility(std::string_view animalName) {
    // The second flag is true here and false when the power ends, so the two calls belong
    // together.
    if (auto* screen = BoardScene::MenuController()) screen->ShowPowerupBacker(false, true);
    if (auto power = Bring<BasicRoarburstAbility>(PlainName(animalName) + GameConst::ROARBURST_ABILITY, &Object())) {
        // The template goes by the plain name, but Init gets the full one, so the power can still
        // tell a golden animal.
        power->Init(animalName);
        ServiceManager::Achievement().Stats.IncrementIntStat(GameConst::STATS_ROARBURST, 1);
    }
    // Outside the branch above, so it is seen even when no power was made.
    if (AnimalSpine()) ParticleManager::Play(EffectId::RoarburstTriggerEffect, AnimalSpine()->Position());
}

// ---------------------------------------------------------------------- What flies from the animal

Ref<SceneObject> AnimalPower::AnimalSpine() {
    auto* animal = BoardScene::Animal();
    // Callers test for none at each use, as the animal may be missing or gone after a wait.
    return animal ? animal->Spine() : nullptr;
}

// Effects of powers are seen by the board's camera only.
static ParticleManager::Effect CreateOnBoard(EffectId id, Vector3 place) {
    auto effect = ParticleManager::Play(id, place);
    if (effect) CGUtil::SetLayerAll(&effect->Object(), GameConst::UL_BOARD);
    return effect;
}

void AnimalPower::ApplyRoarburstPassiveAbilityToBlock(const BlockModel* bm, float delay) {
    // Hands on the cell the block has now, not the block; the piece is then looked up in the view
    // of that cell.
    if (bm) ApplyRoarburstPassiveAbilityToCoord(bm->BoardPos, delay);
}

void AnimalPower::ApplyRoarburstPassiveAbilityToCoord(Vector2Int coord, float delay) {
    auto tile = GetTile(coord.x, coord.y, true);
    // Kept through the wait below and tested again after it, since a piece can leave the board in
    // that time.
    engine::SpawnRef<BlockView> piece = tile ? tile->GetSwappableBlock() : nullptr;
    if (!piece || !AnimalSpine()) return;
    After(delay, [this, piece] {
        auto visuals = RoarburstVisualConfig::instance();
        if (!piece || !visuals) return;
        if (AnimalSpine()) ParticleManager::Play(EffectId::RoarburstPassiveTriggerEffect, AnimalSpine()->Position());
        // The target is where the piece stands after the first delay. It doesn't follow a piece
        // that moves on during the fly delay or the flight.
        FlyRoarbirstPassiveToPosition(piece->Object().Position(), visuals->RoarburstPassiveFlyDuration,
                                      visuals->RoarburstPassiveFlyDelay);
    });
}

void AnimalPower::FlyRoarbirstPassiveToPosition(Vector3 endPos, float flyDuration, float flyDelay) {
    // Two waits add up for a passive: the caller's delay, then this one. Only then is the animal's
    // place read.
    After(flyDelay,
          [=, this] { FlyPassive(AnimalSpine() ? AnimalSpine()->Position() : Vector3(), endPos, flyDuration, {}); });
}

void AnimalPower::FlyPassive(Vector3 startPos, Vector3 endPos, float flyDuration, std::function<void()> landed) {
    // Starts 2 nearer to zero or below it in depth than the given place; the first step of the
    // flight sets the depth from startPos again.
    auto effect = CreateOnBoard(EffectId::RoarburstPassiveTargetEffect, startPos - Vector3(0, 0, 2));
    if (!effect) return;
    float height = engine::Chance->Range(-1.f, 1.f);
    auto fly = [=, flying = &effect->Object()](float time) {
        flying->SetPosition(Lerp(startPos, endPos, time) + Vector3(0, std::sin(engine::Pi * time) * height));
    };
    engine::Schedule->Value(&effect->Object(), 0.f, 1.f, flyDuration, fly)
        .With(Ease::InQuad)
        .Then(&effect->Object(), [effect, endPos, landed = std::move(landed)] {
            effect->StopEffect();
            CreateOnBoard(EffectId::RoarburstPassiveImpactEffect, endPos);
            if (landed) landed();
        });
}

// To the far corner it takes the whole time, and upwards more than down.
float AnimalPower::FlyRoarbirstPassiveSnowballToPosition(Vector3 startPos, Vector3 endPos, float flyDuration,
                                                         float flyDelay) {
    auto far = GetTile(8, 8, true);
    auto flat = [](Vector3 way) { return Vector3(way.x, way.y, 0); };
    // The cell at 8, 8 is the measure for the longest way. If the board has no such cell, 9 units
    // stand in for it.
    float longest = far ? Length(flat(far->Object().Position() - startPos)) : 9;
    Vector3 way = flat(endPos - startPos);
    // Guards the division when the ball starts right at the far cell.
    float share = longest > 0 ? Length(way) / longest : 0;
    // The clamp makes ways down count like level ones. For a duration of 2 and half the longest
    // way, straight up takes 2 * (0.3 + 0.4) = 1.4 and straight down 2 * 0.3 = 0.6.
    float time = flyDuration * (0.6f * share + 0.4f * std::clamp(Normalized(way).y, 0.f, 1.f));
    After(flyDelay, [=] {
        auto ball = ParticleManager::Play(EffectId::RoarburstPassiveSnowballTargetEffect, startPos);
        if (!ball) return;
        auto fly = [=, flying = &ball->Object()](float share) {
            float rise = std::sin(engine::Pi * share);
            flying->SetPosition(Lerp(startPos, endPos, share) + Vector3(0, rise));
            flying->SetLocalScale(1 + 0.25f * rise);
        };
        engine::Schedule->Value(&ball->Object(), 0.f, 1.f, time, fly).Then(&ball->Object(), [ball, endPos] {
            ParticleManager::Play(EffectId::RoarburstPassiveSnowballImpactEffect, endPos);
            ball->StopEffect();
            engine::Destroy(&ball->Object());
        });
    });
    // Known at once, before the ball exists, so the caller can time what follows. The delay isn't
    // part of it.
    return time;
}
