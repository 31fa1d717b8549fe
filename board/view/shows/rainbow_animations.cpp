/*
 * Turns board events for rainbows, mini amulets, colour pies and pairs of rainbows into timed
 * effects. A handler finds the tile view for the model, and most start a base effect and plan the
 * later steps with After, using durations from BoardConfig. Single rainbows and mini amulets share
 * CreateRainbowTendrils, which reaches for the targets one by one, and PlayRainbowBreakEffects,
 * which marks the moment each target breaks. Base effects, tendrils and impacts are also put in
 * _rainbowEffects, so that End can destroy those that still run when the board goes.
 */
#include "board/view/shows/rainbow_animations.h"
#include "board/model/board_config.h"
#include "board/model/board_game.h"
#include "board/model/haptic_feedback_helper.h"
#include "board/view/board_scene.h"
#include "board/view/board_view.h"
#include "board/view/effects/game_piece_effect.h"
#include "board/view/tile_view.h"
#include "core/constants/placement.h"
#include "core/constants/sfx_names.h"
#include "core/util/objects.h"
#include "effects/particle_manager.h"
#include "effects/tendril_effect.h"
#include "services/sound_manager.h"
#include <cmath>

using Effect = ParticleManager::Effect;

// What it has sent out may still arrive.
static void Fade(const Effect& effect, float after) {
    // The effect may never have been made, or may be gone by the time a delayed step calls this.
    if (!effect) return;
    effect->StopEffect();
    engine::DestroyAfter(&effect->Object(), after);
}

// Keeps x and y and replaces z. It puts effects on a sorting depth, and with depth 0 it flattens a
// direction so that its length is measured in the plane of the board.
static Vector3 AtDepth(Vector3 place, float depth) { return {place.x, place.y, depth}; }

void RainbowAnimations::Listen() {
    Hear(_board->RainbowActivatedEvent, &RainbowAnimations::OnRainbowActivated);
    Hear(_board->MiniAmuletActivateEvent, &RainbowAnimations::OnMiniAmuletActivated);
    Hear(_board->ColorPieActivatedEvent, &RainbowAnimations::OnColorPieActivated);
    Hear(_board->DoubleRainbowActivatedEvent, &RainbowAnimations::OnDoubleRainbowActivated);
    Hear(_board->BoosterDoubleRainbowActivatedEvent, &RainbowAnimations::OnBoosterDoubleRainbowActivated);
}

void RainbowAnimations::End() {
    // The list is emptied before the first effect is destroyed, so nothing that happens during the
    // loop can change the list being walked. Effects that are still waiting in Fade go at once
    // too.
    for (auto& effect : std::exchange(_rainbowEffects, {}))
        if (effect) engine::Destroy(&effect->Object());
    BoardShow::End();
}

// ---------------------------------------------------------------------- One rainbow

void RainbowAnimations::OnRainbowActivated(TileModel* tm, const Targets& blockBreakData, float delay) {
    auto tile = TileOf(tm);
    if (!tile) return;
    // Effects are added without a test for null, so empty entries are swept out here to keep the
    // list from growing with every rainbow.
    std::erase(_rainbowEffects, nullptr);
    struct Show {
        Vector3 place;
        Effect base;
    };
    // The first delayed step fills this in and the later ones read it. It has to be shared,
    // because each lambda copies what it captures and would otherwise keep the empty values of
    // this moment.
    auto show = std::make_shared<Show>();
    // Taken now, because the tile may hold another piece when the delayed step runs. If this piece
    // is gone by then, the tile gives the place instead.
    engine::SpawnRef<BlockView> rainbow = tile->GetSwappableBlock();
    After(delay, [=, this] {
        // For a piece at z 0 the base lies at -32.5, between the two depths of -30 and -35 that
        // the tendrils use.
        show->place = (rainbow ? rainbow->Object() : tile->Object()).Position() - Vector3(0, 0, 32.5f);
        show->base = ParticleManager::Play(EffectId::RainbowBaseEffect, show->place);
        _rainbowEffects.push_back(show->base);
        // Only a GamePieceEffectController has these animations. The cast gives null for other
        // controllers and for a missing effect, and the step is then skipped.
        if (auto* piece = dynamic_cast<GamePieceEffectController*>(show->base.Get())) piece->PlayStartAnimation();
    });
    auto& config = BoardConfig::instance();
    float start = delay + config.RainbowActivateDelay;
    After(start, [=] {
        if (auto* piece = dynamic_cast<GamePieceEffectController*>(show->base.Get())) piece->PlayActivateAnimaion();
    });
    CreateRainbowTendrils(blockBreakData, tile, start, false);
    // Reach, idle and retract of one tendril, plus one cascade step per target. With start 0.5,
    // phases of 0.3, 0.2 and 0.3, and ten targets at 0.05, this is 0.5 + 0.8 + 0.5 = 1.8. The
    // tenth tendril starts at 0.95 and is back at 1.75, so the base outlasts them all. Targets
    // without a model are counted too, which can only make the end later.
    float end = start + config.RainbowTendrilReachAnimLength + config.RainbowTendrilIdleAnimLength +
                config.RainbowTendrilRetractAnimLength +
                float(blockBreakData.size()) * config.RainbowTendrilCascadeDelay;
    After(end, [=] {
        ParticleManager::Play(EffectId::RainbowBaseExplodeEffect, show->place);
        Fade(show->base, 1);
    });
    // The light is set up at once and not after the delay, so it is given the whole time until
    // end.
    if (auto effects = ParticleManager::instance())
        effects->SetUpLightFX(tile->Object().Position(), config.RainbowLightIntensity, config.RainbowLightRange, end);
    PlayRainbowBreakEffects(blockBreakData);
}

// One after the other reaches out, holds its piece and draws back.
void RainbowAnimations::CreateRainbowTendrils(const Targets& blockBreakData, const Ref<TileView>& sourceTile,
                                              float delay, bool miniAmulet) {
    auto& config = BoardConfig::instance();
    // A mini amulet has its own cascade, reach and retract times, but shares the idle time with
    // the rainbow.
    float cascade = miniAmulet ? config.MiniAmuletRainbowTendrilCascadeDelay : config.RainbowTendrilCascadeDelay;
    float reach = miniAmulet ? config.MiniAmuletRainbowTendrilReachDuration : config.RainbowTendrilReachAnimLength;
    float retract =
        miniAmulet ? config.MiniAmuletRainbowTendrilRetractDuration : config.RainbowTendrilRetractAnimLength;
    // Where the tendrils begin. The place is read anew for each one, so they follow the piece if
    // it moves. Place falls back on the tile when the piece is gone, so the tile must be tested
    // before the call.
    struct Source {
        engine::SpawnRef<BlockView> piece;
        Ref<TileView> tile;
        float hold, retract;
        Vector3 Place(float depth) const {
            return AtDepth((piece ? piece->Object() : tile->Object()).Position(), depth);
        }
    };
    // The hold counts from the birth of a tendril, so it includes the reach: 0.3 to reach and 0.2
    // idle make it draw back after 0.5.
    auto source = std::make_shared<Source>(sourceTile->GetSwappableBlock(), sourceTile,
                                           reach + config.RainbowTendrilIdleAnimLength, retract);
    float vOffset = 0;
    for (auto& target : blockBreakData) {
        // A target without a model takes no turn: neither delay nor vOffset moves on, so the
        // cascade has no gap.
        if (!target.blockModel) continue;
        auto tile = GetTile(target.blockModel->X(), target.blockModel->Y(), true);
        // Half of them lie over the others.
        float depth = !miniAmulet && engine::Chance->Range(0, 2) == 0 ? -35 : -30;
        After(delay, [=, this] {
            auto effects = ParticleManager::instance();
            if (!effects || !source->tile || !tile) return;
            Vector3 from = source->Place(depth);
            // The depth is dropped from the direction, or it would make the tendril longer than
            // the distance seen on the board.
            Vector3 way = AtDepth(tile->Object().Position() - from, 0);
            // The angle is measured from straight up, counterclockwise. A target above, (0, 1),
            // gives 0, one to the right, (1, 0), gives -90 and one to the left gives 90.
            float turn = std::atan2(-way.x, way.y) * 180 / engine::Pi;
            auto effect =
                effects->CreateRainbowTendrilEffect(from, Length(way), vOffset, engine::FromAngles({0, 0, turn}));
            if (!effect) return;
            _rainbowEffects.push_back(effect);
            if (auto tendril = effect->Object().FindBelow<TendrilEffect>())
                tendril->RetractTendril(source->hold, source->retract);
        });
        // Made ahead for each target and set off when its tendril arrives. With a first delay of
        // 0.5, a cascade of 0.05 and a reach of 0.3, the third target is hit at 0.6 + 0.3 = 0.9.
        if (auto impact =
                tile ? ParticleManager::Play(EffectId::RainbowImpactEffect, tile->Object().Position()) : nullptr) {
            _rainbowEffects.push_back(impact);
            After(delay + reach, [impact] {
                if (impact) impact->PlayEffect();
                IBoardFeedback::Get().Pulse(HapticFeedbackLevel::Light);
            });
            // This time counts from the call, not from the start of the tendril. If the piece
            // breaks before the tendril arrives, the step above finds no impact and only pulses.
            After(target.breakDelay, [impact] {
                if (impact) engine::Destroy(&impact->Object());
            });
        }
        delay += cascade;
        vOffset += config.RainbowTendrilVOffsetCascade;
    }
}

void RainbowAnimations::PlayRainbowBreakEffects(const Targets& blockBreakData) {
    for (auto& target : blockBreakData) {
        if (!target.blockModel) continue;
        auto tile = GetTile(target.blockModel->X(), target.blockModel->Y(), true);
        // Power-ups get no explosion here, but the pulse comes for every target, with a strength
        // that depends on the piece.
        After(target.breakDelay, [tile, piece = target.blockModel] {
            if (tile && !piece->IsPowerUp())
                ParticleManager::Play(EffectId::RainbowExplodeEffect, tile->Object().Position());
            IBoardFeedback::Get().Pulse(HapticFeedbackHelper::GetHapticFeedbackLevel(*piece));
        });
    }
}

// ---------------------------------------------------------------------- Amulets and colour pies

void RainbowAnimations::OnMiniAmuletActivated(TileModel* tm, const Targets& blockBreakData, float delay) {
    auto tile = TileOf(tm);
    if (!tile) return;
    SoundManager::PlaySFX(SFXNames::MINI_AMULET_DETONATE);
    // The capture copies the list of targets, since the caller's reference need not last until the
    // delay is over. The tile is tested again inside for the same reason.
    After(delay, [=, this] {
        if (!tile) return;
        auto& config = BoardConfig::instance();
        Vector3 place = tile->Object().Position();
        auto core = ParticleManager::Play(EffectId::MiniAmuletTendrilActivateEffect, place);
        _rainbowEffects.push_back(core);
        // This already runs after the delay, so the times here start from zero and delay is not
        // added again. The break delays of the targets count from this moment as well.
        CreateRainbowTendrils(blockBreakData, tile, config.MiniAmuletRainbowActivateDelay, true);
        float end = config.MiniAmuletRainbowActivateDelay + config.MiniAmuletRainbowTendrilReachDuration +
                    config.RainbowTendrilIdleAnimLength + config.MiniAmuletRainbowTendrilRetractDuration +
                    float(blockBreakData.size()) * config.MiniAmuletRainbowTendrilCascadeDelay;
        After(end, [=] {
            ParticleManager::Play(EffectId::RainbowBaseExplodeEffect, place);
            Fade(core, 1);
        });
        PlayRainbowBreakEffects(blockBreakData);
    });
}

void RainbowAnimations::OnColorPieActivated(TileModel* tm) {
    // The tile is looked up before the wait. If it is gone afterwards the explosion is left out,
    // but the pulse still comes.
    After(BoardConfig::instance().ColorPieBuildupDuration, [tile = TileOf(tm)] {
        if (tile)
            ParticleManager::Play(EffectId::ColorPieExplodeEffect,
                                  AtDepth(tile->Object().Position(), BoardScene::GetSpriteLayerOffset("Foreground")));
        IBoardFeedback::Get().Pulse(HapticFeedbackLevel::Heavy);
    });
}

// ---------------------------------------------------------------------- Two rainbows

// The board is drawn in, and thrown out again.
static void WarpAndLight(Vector3 centre, float vortexDuration) {
    auto effects = ParticleManager::instance();
    if (!effects) return;
    auto& config = BoardConfig::instance();
    // Warp and light get the same shake frequency and the same two durations, so that they swell
    // and burst together.
    effects->SetUpDoubleRainbowWarpFX(centre, config.DoubleRainbowWarpIntensity, config.DoubleRainbowWarpAmp,
                                      config.DoubleRainbowShakeFrequency, config.DoubleRainbowWarpRange, vortexDuration,
                                      config.DoubleRainbowWarpExplodeDuration);
    effects->SetUpDoubleRainbowLightFX(centre, config.DoubleRainbowLightIntensity, config.DoubleRainbowLightAmp,
                                       config.DoubleRainbowShakeFrequency, config.DoubleRainbowLightRange,
                                       vortexDuration, config.DoubleRainbowWarpExplodeDuration);
}

void RainbowAnimations::OnDoubleRainbowActivated(TileModel* tm1, TileModel* tm2) {
    auto first = TileOf(tm1), second = TileOf(tm2);
    if (!first || !second) return;
    // Halfway between the two tiles: x of 2 and 3 gives 2.5. The depth comes from the sorting
    // layer and not from the tiles.
    Vector3 centre = AtDepth((first->Object().Position() + second->Object().Position()) * 0.5f,
                             BoardScene::GetSpriteLayerOffset("Foreground2") - GameConst::COMBO_EFFECTS_OFFSET);
    // Two tiles in the same column, such as x 4 and 4, merge vertically; 4 and 5 merge
    // horizontally.
    ParticleManager::Play(tm1->X() == tm2->X() ? EffectId::DoubleRainbowVerticalMergeEffect
                                               : EffectId::DoubleRainbowHorizontalMergeEffect,
                          centre);
    auto base = ParticleManager::Play(EffectId::DoubleRainbowBaseEffect, centre);
    _rainbowEffects.push_back(base);
    auto& config = BoardConfig::instance();
    After(config.DoubleRainbowWarpDelay,
          [centre] { WarpAndLight(centre, BoardConfig::instance().DoubleRainbowWarpVortexDuration); });
    After(config.DoubleRainbowExplodeDelay, [=] {
        Fade(base, 0.2f);
        IBoardFeedback::Get().Pulse(HapticFeedbackLevel::Heavy);
        ParticleManager::Play(EffectId::DoubleRainbowExplodeEffect, centre);
        ParticleManager::Play(EffectId::DoubleRainbowExplodeSecondaryEffect, centre);
    });
}

void RainbowAnimations::OnBoosterDoubleRainbowActivated(TileModel* tm) {
    auto tile = TileOf(tm);
    if (!tile) return;
    auto& config = BoardConfig::instance();
    float buildUp = config.BoosterSequencFollowThroughDuration + config.BoosterDoubleRainbowCelebrateDuration;
    // Both times count from the event. With 0.5 to follow through, 1 to celebrate, 0.4 to jump and
    // 0.1 of delay, the build-up comes at 1.5 and the blast at 2.
    float blast = buildUp + config.BoosterDoubleRainbowJumpDuration + config.BoosterDoubleRainbowExplodeDelay;
    Vector3 centre = AtDepth(tile->Object().Position(), BoardScene::GetSpriteLayerOffset("Foreground"));
    // The vortex starts now and lasts until the blast, so its explosion phase falls together with
    // the explosion effect below.
    WarpAndLight(centre, blast);
    auto base = ParticleManager::Play(EffectId::BoosterDoubleRainbowBaseEffect, centre);
    _rainbowEffects.push_back(base);
    // Above the animal that brings it.
    auto above = [centre](EffectId id) {
        if (auto effect = ParticleManager::Play(id, centre)) CGUtil::SetRenderOrderAll(&effect->Object(), "Booster");
    };
    After(buildUp, [=] { above(EffectId::BoosterDoubleRainbowBuildUpEffect); });
    After(blast, [=] {
        // No time to fade: the explosion takes the place of the base in the same step.
        Fade(base, 0);
        above(EffectId::BoosterDoubleRainbowExplodeEffect);
    });
}
