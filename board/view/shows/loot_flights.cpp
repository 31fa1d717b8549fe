/*
 * Shows things in flight: loot thrown from a source, shoes on their way to the companion, and
 * tokens for extra moves. Loot is the intricate one: its real piece is in the cell from the start,
 * and a LootArrival, shared by several delayed callbacks, hides it and reveals it once. What is
 * seen flying is a separate object that is removed at the end. Since views can go while a delay
 * runs, callbacks test what they captured before they use it.
 */
#include "board/view/shows/loot_flights.h"
#include "app/config/roarburst_visual_config.h"
#include "board/level/board_util.h"
#include "board/model/board_config.h"
#include "board/model/game_resource_manager.h"
#include "board/rules/companion/companion_and_rival.h"
#include "board/view/block_pictures.h"
#include "board/view/board_view.h"
#include "board/view/level_menu.h"
#include "board/view/obstacles/charged_views.h"
#include "board/view/shows/animal_flights.h"
#include "board/view/tile_view.h"
#include "core/constants/layers.h"
#include "core/constants/placement.h"
#include "core/constants/sfx_names.h"
#include "core/log/log.h"
#include "core/util/objects.h"
#include "effects/particle_manager.h"
#include "effects/tendril_effect.h"
#include "engine/render/text/label.h"
#include "services/sound_manager.h"

using Effect = ParticleManager::Effect;

void LootFlights::Listen() {
    Hear(_board->SpawnLoots, &LootFlights::OnSpawnLoots);
    Hear(_board->BlockBreakEvent, &LootFlights::OnBlockBreak);
    Hear(_board->PlusMovesBreakEvent, &LootFlights::OnPlusMove);
}

// Its band fades where the flight has ended.
static void LeaveTrail(const Effect& trail) {
    // The trail hangs on the flying object, so callers have to call this before they despawn or
    // destroy that object; otherwise the band would vanish with it. A missing trail is fine.
    if (!trail) return;
    trail->StopEffect();
    if (auto effects = ParticleManager::instance()) trail->Object().SetParent(&effects->Object());
    engine::DestroyAfter(&trail->Object(), 0.5f);
}

// A piece that belongs to no cell, before all others.
static Ref<BlockView> SpawnFlying(std::string_view name, Vector3 place) {
    // Answers nothing when there is no manager, no name or no BlockView, so callers have to test
    // the result.
    auto* manager = GameResourceManager::instance();
    auto made = manager && !name.empty() ? manager->SpawnGameObject(name) : nullptr;
    if (!made) return {};
    auto view = made->Find<BlockView>();
    if (!view) {
        Log::Warning(typeid(BoardView), "BlockView not found on " + made->Name());
        return {};
    }
    view->SetSprite(LevelEditorUtil::GetSpriteForBlockType(name));
    // Drawn in the foreground and without masking, so that neither other pieces nor a sprite mask
    // hide it on its way.
    view->SetSpriteSortingLayer("Foreground");
    view->SetSpriteMaskInteraction(engine::MaskMode::None);
    made->SetParent(BoardUtil::BoardRoot());
    // Flights add the same offset to their target, so they run parallel to the line between the
    // two cells.
    made->SetPosition(place + BoardFlights::FlyingBlockOffset);
    return view;
}

// ---------------------------------------------------------------------- Loot

namespace {
// The new piece stands in its cell from the throw on, unseen. It shows when the loot has landed, or as soon as the piece
// moves or breaks: then the flight is over.
class LootArrival {
public:
    // The old piece is read before AwaitBlock hands out the new one, so _old is what lay in the
    // cell before the throw.
    LootArrival(TileView& tile, Vector3 origin, float landsIn)
        : From(origin), To(tile.Object().Position()), _old(tile.GetSwappableBlock()) {
        // Watch takes the old piece away on time; this is the latest moment for it, a second after
        // the landing.
        if (_old) _old->GoAfter(landsIn + 1);
        _piece = tile.AwaitBlock();
        // The resting place that Watch compares with. Without a piece it isn't used.
        _place = _piece ? _piece->Object().Position() : Vector3();
    }

    const Vector3 From, To;

    void SetFlying(const Ref<SceneObject>& loot) { _flying = loot; }
    bool IsOver() const { return _isOver; }

    // Answers whether it is over.
    bool Watch(bool hasLanded) {
        // Called many times, from the throw, the watching and the landing. The first call that
        // finds the flight over does the work, and later ones only answer true.
        if (_isOver) return true;
        // A piece that is gone, is breaking or has moved by 0.01 or more ends the flight early.
        // The small margin keeps rounding from counting as a move.
        bool isThere = _piece && !_piece->IsBreaking() && Length(_piece->Object().Position() - _place) < 0.01f;
        if (isThere && !hasLanded) return false;
        _isOver = true;
        if (_old) _old->DespawnBlock();
        if (_piece) {
            _piece->SetAlpha(1);
            _piece->SetIdleEffectsActive(true);
            // Only a real landing gives a jolt. A piece that was disturbed is busy with its own
            // movement.
            if (hasLanded) _piece->Jiggle(1.2f, 0.1f, 0.5f, 0);
        }
        // After an early end the copy in the air would land in a cell that shows its piece
        // already. After a landing it is left alone, as the end of its own flight removes it.
        if (_flying && !hasLanded) engine::Destroy(_flying);
        return true;
    }

private:
    engine::SpawnRef<BlockView> _old, _piece;
    engine::SpawnRef<SceneObject> _flying;
    Vector3 _place;
    bool _isOver = false;
};
}

// Water reaches out to the cell, and is back in the well when the gift stands there.
static constexpr float untilItShows = 0.3f;
static void SpawnWishingWellLootEffect(Vector3 origin, Vector3 target) {
    auto effects = ParticleManager::instance();
    if (!effects) return;
    Vector3 way(target.x - origin.x, target.y - origin.y);
    // The turn is counted from straight up: a target above gives 0 degrees, one to the right gives
    // -90. Depth is left out of both the angle and the length.
    float turn = std::atan2(-way.x, way.y) * 180 / engine::Pi, time = BoardConfig::instance().TendrilAnimationDuration;
    auto tendril = effects->CreateWishingWellTendrilEffect({origin.x, origin.y, GameConst::TENDRIL_LAYER_OFFSET},
                                                           Length(way), 0, time, engine::FromAngles({0, 0, turn}));
    if (auto water = tendril ? tendril->Object().Find<TendrilEffect>() : nullptr)
        water->RetractTendril(time, untilItShows);
}

// Each loot gets two timers: one starts what is seen when its turn comes, the other runs from now
// until the landing and watches the piece. Loots and locations belong together by index.
void LootFlights::OnSpawnLoots(TileModel* tile, const BlockQueue& loots, const BoardModel::Tiles& locations,
                               float delay, bool meterAdded) {
    auto origin = TileOf(tile);
    auto& config = BoardConfig::instance();
    auto source = origin ? origin->GetBlockForLayer(TileModel::STATIONARY_LAYER) : nullptr;
    // Stays empty for any other source. That decides between water that reaches out and a piece
    // that hops.
    engine::SpawnRef<GeneratorView> well = dynamic_cast<GeneratorView*>(source.Get());
    if (well)
        engine::After(&Object(), delay, [well] {
            if (well) well->playTendrilHoverAnimation();
        });
    // Has to match what is seen: the water reaches out and draws back, while a hopping piece takes
    // the two halves of its arc.
    float flight = well ? config.TendrilAnimationDuration + untilItShows : config.GeneratorLootFlyDuration;
    // Without a view of the source, or with lists of different lengths, nothing is thrown.
    for (std::size_t i = 0; origin && loots.size() == locations.size() && i < loots.size(); i++) {
        auto target = locations[i] ? GetTile(locations[i]->X(), locations[i]->Y(), true) : nullptr;
        // A skipped entry still uses up its turn: if the second of three is missing, the third
        // starts two cascade delays after the first.
        if (!target || !loots[i]) continue;
        float start = delay + float(i) * config.GeneratorLootCascadeDelay;
        // Made now and not at the throw, because the new piece has to be hidden during the wait as
        // well.
        auto arrival = std::make_shared<LootArrival>(*target, origin->Object().Position(), start + flight);
        engine::After(&Object(), start, [this, arrival, well, loot = loots[i]] {
            // If the piece was disturbed before its throw, it shows at once, and there is neither
            // a sound nor a flight.
            if (arrival->Watch(false)) return;
            SoundManager::StopSFX(SFXNames::WISHINGWELL_HOVER);
            SoundManager::PlaySFX(SFXNames::WISHINGWELL_SPREAD);
            // The arrival has to know the copy in order to remove it when the flight ends early.
            if (!well) return arrival->SetFlying(SpawnGenericLootEffect(*loot, arrival->From, arrival->To));
            SpawnWishingWellLootEffect(arrival->From, arrival->To);
            // The splash comes when the water arrives, a little before the piece shows. That is
            // why the landing below plays the effect only without a well.
            engine::After(&Object(), BoardConfig::instance().TendrilAnimationDuration, [arrival] {
                if (!arrival->IsOver()) ParticleManager::Play(EffectId::GeneratorLootImpactEffect, arrival->To);
            });
        });
        auto watch = [arrival](float) { arrival->Watch(false); };
        // The value itself isn't used; it is there to call watch on each step. With a delay of
        // 0.2, a cascade delay of 0.1 and a flight of 0.5, the third loot is watched for 0.2 + 0.2
        // + 0.5 = 0.9 seconds.
        engine::Schedule->Value(&Object(), 0.f, 1.f, start + flight, watch).Then(&Object(), [=, this] {
            // A flight that ended early has no impact, and nothing flies on to the meter from it.
            if (arrival->IsOver()) return;
            if (!well) ParticleManager::Play(EffectId::GeneratorLootImpactEffect, arrival->To);
            arrival->Watch(true);
            auto visuals = meterAdded ? RoarburstVisualConfig::instance() : nullptr;
            if (visuals)
                View.AnimalFlights.FlyRoarburstPassiveToPosition(arrival->To, visuals->RoarburstPassiveFlyDuration,
                                                                 visuals->RoarburstPassiveFlyDelay);
        });
    }
    // Once for the whole throw, whatever becomes of the single loots.
    if (meterAdded)
        engine::After(&Object(), delay + config.TendrilAnimationDuration + 0.3f, [] {
            if (auto spine = AnimalFlights::AnimalSpine())
                ParticleManager::Play(EffectId::RoarburstPassiveTriggerEffect, spine->Position());
        });
}

// A piece hops over in a high arc. Answers it.
Ref<SceneObject> LootFlights::SpawnGenericLootEffect(BlockModel& loot, Vector3 origin, Vector3 target) {
    ParticleManager::Play(EffectId::GeneratorFlashEffect, origin);
    auto piece = SpawnFlying(loot.ToString(), origin);
    // The throw doesn't depend on this picture: without it the arrival still reveals the real
    // piece on time.
    if (!piece) return {};
    auto& config = BoardConfig::instance();
    // The root travels in a straight line while its child rises, falls and scales. Together they
    // make the arc, and the two movements don't overwrite each other.
    auto& picture = piece->GetChildTransform();
    auto trail = ParticleManager::Play(EffectId::GeneratorLootTrailEffect, picture->Position(), {}, -1, picture);
    float half = config.GeneratorLootFlyDuration / 2;
    picture->SetLocalScale(config.GeneratorStartScale);
    // Two legs of half the flight each: with a flight of 0.6 seconds the piece rises for 0.3 and
    // is down again just as it arrives.
    engine::MoveLocalY(picture, config.GeneratorLootArcHeight, half).With(Ease::OutSine).PingPong(2);
    engine::Scale(picture, config.GeneratorLootMaxScale, half).With(Ease::OutSine).Then(picture, [picture, half] {
        engine::Scale(picture, 1, half).With(Ease::InSine);
    });
    engine::Move(&piece->Object(), target + BoardFlights::FlyingBlockOffset, 2 * half)
        .Then(&Object(), [this, piece, trail] {
            LeaveTrail(trail);
            if (piece) piece->DespawnBlock();
            if (_board) _board->ShoeReceivedEvent.Invoke();
        });
    return piece->Object();
}

// ---------------------------------------------------------------------- Shoes

void LootFlights::OnBlockBreak(TileModel* tm, BlockModel* bm, bool ignoreEffect, float delay) {
    auto tile = TileOf(tm);
    if (!tile || !bm || ignoreEffect || bm->Type() != BlockTypes::SHOE) return;
    // Keep gives the callback its own hold on the model, which has to outlast the delay.
    engine::After(&Object(), delay, [this, tile, shoe = bm->Keep()] {
        if (tile) BreakShoeAndFlyToCharacter(*tile, *shoe);
    });
}

void LootFlights::BreakShoeAndFlyToCharacter(TileView& tv, BlockModel& bm) {
    auto& walkers = _board->Walkers;
    auto& path = walkers.CurrentPathForFocalPoint;
    // Without a companion on the path there is nowhere to fly to. A path of five cells takes an
    // index from 0 to 4.
    if (!walkers.CompanionModeActive || walkers.CompanionIndex < 0 ||
        std::size_t(walkers.CompanionIndex) >= path.size())
        return;
    // The target is where the companion is at this moment; the shoe doesn't follow if it walks on.
    auto cell = path[std::size_t(walkers.CompanionIndex)];
    if (auto target = GetTile(cell.x, cell.y, true))
        FlyShoeOnBoard(bm.BlockName(), tv.Object().Position(), target->Object().Position());
}

// It grows in a hop, spins, and shrinks into the cell of the companion.
void LootFlights::FlyShoeOnBoard(std::string_view blockName, Vector3 startPos, Vector3 endPos) {
    auto shoe = SpawnFlying(blockName, startPos);
    if (!shoe) return;
    SoundManager::PlaySFX(SFXNames::TURTLE_ICON_FLY);
    auto& config = BoardConfig::instance();
    auto& picture = shoe->GetChildTransform();
    auto trail = ParticleManager::Play(EffectId::ShoeTrailEffect, picture->Position(), {}, -1, picture);
    // The phases follow one another: with 0.3, 0.2 and 0.5 the shoe grows until 0.3, leaves its
    // place at 0.5 and arrives at 1.0.
    float grow = config.ShoeGrowDuration, rest = config.ShoeSpinDuration, fly = config.ShoeFlyDuration;
    engine::Scale(picture, config.ShoeScaleMax, grow).With(config.ShoeScaleCurve);
    // Up and down together last as long as growing and resting, so the hop is over when the root
    // sets off.
    engine::MoveLocalY(picture, 0.5f, (grow + rest) / 2).With(Ease::InOutQuad).PingPong(2);
    // The axis lies across the flight: a way to the right, (3, 0), gives (0, -1), so the shoe
    // tumbles along its way. Two full turns leave it as it began, and they end with the flight.
    engine::TurnAroundLocal(picture, engine::Normalized(Vector3(endPos.y - startPos.y, startPos.x - endPos.x, 0)), 720,
                            fly + rest)
        .Delay(grow)
        .With(Ease::InSine);
    engine::Scale(picture, config.ShoeScaleMin, fly).Delay(grow + rest);
    engine::Move(&shoe->Object(), endPos + BoardFlights::FlyingBlockOffset, fly)
        .Delay(grow + rest)
        .With(Ease::InSine)
        .Then(&Object(), [this, shoe, trail] {
            LeaveTrail(trail);
            if (!shoe) return;
            ParticleManager::Play(EffectId::ShoeImpactEffect, shoe->GetChildTransform()->Position() - Vector3(0, 0, 5));
            shoe->DespawnBlock();
            if (_board) _board->ShoeReceivedEvent.Invoke();
        });
}

// ---------------------------------------------------------------------- Moves

void LootFlights::OnPlusMove(TileModel* tm, float delay, int moves) {
    auto* menu = LevelMenu::instance();
    auto counter = menu ? menu->GetMovesCounter() : nullptr;
    if (!tm || !counter) return;
    // Worked out before the delay, so the callback doesn't need the tile model any more.
    Vector3 start = BoardView::BoardTransform({float(tm->X()), float(tm->Y()), 0});
    engine::After(&Object(), delay, [=] {
        if (counter) BoardFlights::FlyPlusMovesOnBoard(moves == 1 ? "plus1" : "plus2", start, counter);
    });
}

void BoardFlights::FlyPlusMovesOnBoard(std::string_view blockName, Vector3 startPos, const Ref<SceneObject>& counter) {
    auto* manager = GameResourceManager::instance();
    auto token = manager ? manager->SpawnGameObject(blockName) : nullptr;
    if (!token || !counter) return;
    SoundManager::PlaySFX(SFXNames::POPUP_CLOSE, 0.25f);
    // This comes before the trail exists, so the trail gets its layer separately below.
    CGUtil::SetLayerAll(token, GameConst::UL_UI);
    if (auto sprite = token->Find<engine::Sprite>()) {
        sprite->SetSortingLayer("Foreground");
        sprite->Masking = engine::MaskMode::None;
    }
    auto trail = ParticleManager::Play(EffectId::GeneratorLootTrailEffect, startPos, {}, -1, token);
    if (trail) {
        // The trail was placed at the start while the token was still elsewhere. Zero puts it on
        // the token, and from then on it travels along.
        trail->Object().SetLocalPosition({});
        trail->ForceSorting("Foreground", true, 10);
        CGUtil::SetLayerAll(&trail->Object(), GameConst::UL_UI);
    }
    constexpr float depth = -30;
    token->SetParent(BoardUtil::BoardRoot());
    token->SetPosition(startPos + Vector3(0, 0, depth));
    token->SetLocalScale(0);
    auto& config = BoardConfig::instance();
    // The intro is a share of the flight, not time before it: with 1 second and a fraction of 0.3,
    // the token grows for 0.3 and settles for 0.15 while it is already moving.
    float time = config.PlusMovesFlyDuration, intro = time * config.PlusMovesIntroTimeFraction;
    engine::TurnAroundLocal(token, {0, 0, 1}, config.PlusMovesRotationAmount, intro);
    engine::Scale(token, config.PlusMovesMaxScale, intro).Then(token, [token, intro] {
        engine::Scale(token, 1, intro / 2).With(Ease::OutElastic);
    });
    Vector3 end = counter->Position();
    // The counter's own depth would pull the token out of the plane it flies in.
    end.z = depth;
    engine::Move(token, end, time).With(Ease::InExpo).Then(token, [token, trail, counter] {
        LeaveTrail(trail);
        ParticleManager::Play(EffectId::PlusMovesImpactEffect, token->Position());
        SoundManager::PlaySFX(SFXNames::ADD_MOVE);
        auto& pulse = BoardConfig::instance();
        // A pulse returns to the size it started from. If a second token began one while the
        // counter stood at 1.2, the counter would stay at 1.2, so a busy counter is left alone.
        if (counter && !engine::Schedule->IsBusy(counter))
            engine::Scale(counter, counter->LocalScale() * pulse.movesPanelMaxScale, pulse.movesPanelScaleDuration)
                .PingPong(2);
        // Comes last, as the trail and the impact above still need the token.
        engine::Destroy(token);
    });
}
