/*
 * Lets the animal throw what it holds onto the board. Init finds what it needs, settles the
 * output, has missing boosters spawned and marks the board as unplayable; after StartDelay it
 * calls executeAbility and then animate. Usually each held booster flies to a cell and Land puts a
 * piece there, while the ram throws one pile as snowballs that hit several cells. The object
 * destroys itself at the end or when it has to give up, and OnDestroyed reports both.
 */
#include "board/powers/animals/additive_roarburst_ability.h"
#include "app/config/animals/animal_config.h"
#include "app/config/animals/animal_sfx.h"
#include "app/config/roarburst_visual_config.h"
#include "board/level/board_util.h"
#include "board/model/board_game.h"
#include "board/model/game_resource_manager.h"
#include "board/powers/animals/animal_hi_res.h"
#include "board/powers/animals/board_animal_animations.h"
#include "board/rules/pregame/pregame.h"
#include "board/rules/specials/rockets.h"
#include "board/view/board_scene.h"
#include "board/view/board_view.h"
#include "board/view/shows/animal_flights.h"
#include "board/view/tile_view.h"
#include "core/constants/sfx_names.h"
#include "effects/flights/arc_movements.h"
#include "effects/particle_manager.h"
#include "services/analytics.h"
#include "services/service_manager.h"
#include "services/sound_manager.h"

static const Register<AdditiveRoarburstAbility> registered("AdditiveRoarburstAbility");
static const Register<RamAdditiveRoarburstAbility> ram("RamAdditiveRoarburstAbility");

// After the throw has begun.
static constexpr float UntilKick = 0.66f, FlyDuration = 0.65f;

// ---------------------------------------------------------------------- It begins

void AdditiveRoarburstAbility::Init(int extraAmount, int extraSecondaryAmount) {
    // An amount of -1 stands for the ordinary use. Anything else, even 0, is a reward, which has
    // its own list of held boosters.
    _isReward = extraAmount != -1;
    // Gives up before the board's state is touched, so there is nothing to undo.
    if (!FindAll()) return engine::Destroy(&Object());
    if (_isReward) Lengthen(extraAmount, extraSecondaryAmount);
    HoldWhatIsMissing(_isReward);
    _bm->SetTopState(BoardModel::TopBoardState::UNPLAYABLE);
    _bm->SetMyState(BoardModel::BoardState::USING_BOOSTER);
    SoundManager::PlaySFX(SFXNames::RB_START_STING);
    After(StartDelay, [this] {
        executeAbility();
        animate();
    });
}

bool AdditiveRoarburstAbility::FindAll() {
    _bm = BoardUtil::BoardModel();
    _animal = AnimalHiRes::OnBoard();
    _moves = _animal ? _animal->BoardAnimation() : nullptr;
    auto* data = _animal ? _animal->Data() : nullptr;
    // Copied, so that Lengthen changes this one throw and not the animal's data.
    if (data && data->AdditiveRoarburst) _additiveData = *data->AdditiveRoarburst;
    return _bm && BoardScene::BoardView() && _moves && data && data->AdditiveRoarburst;
}

// Only ever adds.
void AdditiveRoarburstAbility::Lengthen(int amount, int secondaryAmount) {
    auto& output = _additiveData.Output;
    // Without a list of pieces the amount is a plain count, which the snowballs use.
    if (output.empty()) {
        _additiveData.NumOverride = amount;
        return;
    }
    // Copies, not references: the list grows below and may move its elements.
    auto first = output[0], second = output.size() > 1 ? output[1] : first;
    bool hasSecond = output.size() > 1;
    // {A, B} with 3 and 2 becomes {A, B, A, A, B}. If the first two are equal, the second count
    // starts at 0, so {A, A} with 2 and 1 becomes {A, A, A}.
    auto firsts = std::ranges::count(output, first), seconds = first == second ? 0 : std::ranges::count(output, second);
    for (; firsts < amount; firsts++) output.push_back(first);
    for (; hasSecond && seconds < secondaryAmount; seconds++) output.push_back(second);
}

// A meter that was filled at once never let the animal wind up.
void AdditiveRoarburstAbility::HoldWhatIsMissing(bool isReward) {
    auto& held = isReward ? _moves->UnstuckerAdditiveBoosters : _moves->AdditiveBoosters;
    // The list can contain empty references, so its size alone doesn't tell whether anything is
    // held. A reward spawns its boosters in any case.
    bool holds = std::ranges::any_of(held, [](auto& piece) { return bool(piece); });
    if (isReward || !holds) _moves->SpawnWindUpBoosters(&_additiveData, isReward);
}

std::vector<Ref<SceneObject>> AdditiveRoarburstAbility::TakeHeld() {
    if (!_moves) return {};
    // Leaves an empty list behind, so the same boosters can't be thrown twice.
    return std::exchange(_isReward ? _moves->UnstuckerAdditiveBoosters : _moves->AdditiveBoosters, {});
}

// ---------------------------------------------------------------------- It throws

void AdditiveRoarburstAbility::executeAbility() {
    auto* view = BoardScene::BoardView();
    auto held = TakeHeld();
    bool hasThrown = false;
    auto tiles =
        _bm ? _bm->Pregame.GetTilesToPlaceBreakers(int(_additiveData.Output.size()), false) : BoardModel::Tiles();
    // One index ties together the held booster, its cell and its kind of piece. Any of the three
    // lists may be the shortest, so the cell and the kind are checked against their own list.
    for (std::size_t i = 0; i < held.size(); i++) {
        auto tile = view && i < tiles.size() ? view->GetTile(tiles[i]->X(), tiles[i]->Y(), true) : nullptr;
        // It may hold something else, such as a heap of snowballs.
        auto piece = i < _additiveData.Output.size()
                         ? NewBlock(BlockModel::TypeStrFromTypeColor(_additiveData.Output[i], BlockColors::NONE))
                         : nullptr;
        if (!held[i]) continue;
        // A booster without a cell or a piece is removed here, or it would stay in the animal's
        // hold after the throw.
        if (!tile || !piece) {
            engine::Destroy(held[i]);
            continue;
        }
        // What it takes the place of counts for the goals.
        if (auto old = tiles[i]->KeepPiece()) old->CollectForGoal = true;
        Fly(held[i], tile->Object().Position());
        // The board waits for this, whatever becomes of the piece.
        After(UntilKick + FlyDuration,
              [this, cell = tiles[i]->BoardPos, held = held[i], piece] { Land(cell, held, piece); });
        hasThrown = true;
    }
    // Otherwise Land ends the object. If nothing flies, that never comes, and the ability would
    // not finish.
    if (!hasThrown) engine::Destroy(&Object());
}

void AdditiveRoarburstAbility::Fly(const Ref<SceneObject>& held, Vector3 to) {
    // The movement from the winding up would otherwise pull against the flight.
    engine::CancelTweens(held);
    engine::After(held, UntilKick, [held] {
        // The animal may have hidden it until the next board of a path was there.
        held->SetActive(true);
        ParticleManager::Play(EffectId::AdditiveRoarburstKickEffect, held->Position());
    });
    SoundManager::PlaySFX(SFXNames::COMP_TEXT_FLY, UntilKick + 0.15f);
    // Begins at 0.66 and takes 0.65 seconds, so it arrives at 1.31, just when executeAbility has
    // Land called.
    ArcMovements::Kick(held, held->Position(), to, 1, FlyDuration).Delay(UntilKick);
}

void AdditiveRoarburstAbility::Land(Vector2Int cell, const Ref<SceneObject>& held, const BlockPtr& piece) {
    constexpr float untilEnd = 0.4f, untilGone = 0.35f;
    // Comes before the checks, so the ability also ends when the booster or its cell is gone.
    engine::DestroyAfter(&Object(), untilEnd);
    auto* tile = _bm && held ? _bm->GetTile(cell) : nullptr;
    if (!tile) return;
    engine::DestroyAfter(held, untilGone);
    ParticleManager::Play(EffectId::AdditiveRoarburstImpactEffect, held->Position());
    // What lies in the cell has to be hit before the new piece is added, or the hit would meet the
    // new piece.
    _bm->BreakBlock(cell.x, cell.y, 0, {});
    tile->AddBlock(piece);
    tile->Events.Invoke(&TileEvents::SpawnBlockFromRainbowEvent, 0);
    ServiceManager::Analytics().BreakerCreatedByAnimal();
    IBoardFeedback::Get().Pulse(HapticFeedbackLevel::Medium);
    SoundManager::PlaySFX(SFXNames::RB_BREAKER_LAND);
}

void AdditiveRoarburstAbility::animate() {
    if (!_moves || !_animal) return;
    _moves->UseAdditiveRoarburst();
    if (auto voice = _animal->Object().Find<AnimalSFX>()) voice->PlayTap(_additiveData.SFXDelay);
}

// Raised however the object ends, so whoever waits is also told about a throw that was given up.
void AdditiveRoarburstAbility::OnDestroyed() { AbilityFinishedEvent.Invoke(); }

// ---------------------------------------------------------------------- Snowballs

void RamAdditiveRoarburstAbility::executeAbility() {
    constexpr float untilThrow = 1, untilEnd = 2;
    auto* view = BoardScene::BoardView();
    auto held = TakeHeld();
    // The snowballs are held as one heap, so the first entry stands for all of them.
    auto pile = held.empty() ? nullptr : held.front();
    if (!pile || !view || !_bm) return engine::Destroy(&Object());
    auto visuals = RoarburstVisualConfig::instance();
    // Without a configuration, the default of a fresh one is used.
    float flight =
        visuals ? visuals->RamRoarburstPregameFlyDuration : RoarburstVisualConfig().RamRoarburstPregameFlyDuration;
    // Kept by value, since the pile is destroyed at the moment of the throw, when the kick effect
    // still needs its place.
    Vector3 from = pile->Position();
    After(untilThrow, [from, flight] {
        ParticleManager::Play(EffectId::RoarburstPassiveSnowballKickEffect, from);
        SoundManager::PlaySFX(SFXNames::COMP_TEXT_FLY, 0.15f);
        SoundManager::PlaySFX(SFXNames::RB_BREAKER_LAND, flight);
    });
    for (int i = 0; i < _additiveData.NumOverride; i++) {
        // Each snowball asks for its own target. One that finds none is left out, and the others
        // still fly.
        auto* target = _bm->Rockets.GetRocketDestination(false);
        auto tile = target ? view->GetTile(target->X(), target->Y(), true) : nullptr;
        if (!tile) continue;
        Vector3 to = tile->Object().Position();
        float time =
            view->AnimalFlights.FlyRoarburstPassiveSnowballToPosition(from, {to.x, to.y, from.z}, flight, untilThrow);
        // The hit is scheduled now but delayed by the wait before the throw plus the time of this
        // flight, so that the cell breaks when the snowball gets there.
        _bm->BreakBlock(target->X(), target->Y(), time + untilThrow,
                        {.fromMatch = true, .source = _bm->SourceOfHits(BlockTypes::ROCKET)});
    }
    _bm->Rockets.FirePendingRockets();
    engine::DestroyAfter(pile, untilThrow);
    // Ends after a fixed 2 seconds, even if no snowball found a target.
    engine::DestroyAfter(&Object(), untilEnd);
}
