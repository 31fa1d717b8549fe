/*
 * Shows what special pieces do: bigger matches light up their tiles, rockets fly across the board,
 * pairs strike a cell together or fuse into one. Each handler turns tile models into views and
 * gives up if something it needs is not there. A rocket passes from OnFireRocket through
 * FlyRocketOnBoard to Land, as a view of its own that belongs to no cell. The combined strikes all
 * go through Strike, which finds the particle manager and adds the pulse. Delayed steps are tied
 * to a scene object and carry copies or references of what they need.
 */
#include "board/view/shows/special_animations.h"
#include "app/game/game_manager.h"
#include "board/level/board_util.h"
#include "board/model/board_config.h"
#include "board/model/board_game.h"
#include "board/model/game_resource_manager.h"
#include "board/view/board_scene.h"
#include "board/view/board_view.h"
#include "board/view/tile_view.h"
#include "core/constants/placement.h"
#include "core/constants/sfx_names.h"
#include "core/log/log.h"
#include "effects/particle_manager.h"
#include "engine/render/renderer.h"
#include "services/sound_manager.h"
#include <cmath>

void SpecialAnimations::Listen() {
    Hear(_board->MatchComboEvent, &SpecialAnimations::OnMatchCombo);
    Hear(_board->SpecialComboSoundEvent, &SpecialAnimations::OnSpecialSounds);
    Hear(_board->FireRocketEvent, &SpecialAnimations::OnFireRocket);
    Hear(_board->CrossBreakEvent, &SpecialAnimations::OnCrossBreak);
    Hear(_board->AsteriskBreakEvent, &SpecialAnimations::OnAsteriskBreak);
    Hear(_board->DoubleBombActivatedEvent, &SpecialAnimations::OnDoubleBombBreak);
    Hear(_board->CrossBombBreakEvent, &SpecialAnimations::OnCrossBombBreak);
    Hear(_board->XBombBreakEvent, &SpecialAnimations::OnXBombBreak);
    Hear(_board->SpecialComboFusionEvent, &SpecialAnimations::OnSpecialComboFusion);
}

// ---------------------------------------------------------------------- Matches

void SpecialAnimations::OnMatchCombo(MatchCombo* combo) {
    // A plain match of three lights no tiles, but its sound is still played below.
    if (combo->type != MatchCombo::MatchTypes::MATCH_3)
        for (auto& piece : combo->matches) {
            if (auto tile = GetTile(piece->X(), piece->Y(), true))
                tile->TileLightUp();
            else
                Log::Warning(&View, "Could not find TileView for " + std::to_string(piece->X()) + " " +
                                        std::to_string(piece->Y()));
        }
    SoundManager::PlayComboSFX(combo, _board->CascadeCounter);
}

void SpecialAnimations::OnSpecialSounds(MatchCombo::SpecialCombos combo, float delay) {
    // The wait hangs on the root of the board, and without a root there is no sound.
    if (auto root = BoardUtil::BoardRoot()) engine::After(root, delay, [combo] { SoundManager::PlayMatchSFX(combo); });
}

// ---------------------------------------------------------------------- Rockets

static EffectId TrailOf(BlockTypes carried) {
    // The trail tells which piece the rocket carries. Whatever has no trail of its own gets the
    // common one.
    switch (carried) {
    case BlockTypes::ROW_BREAKER: return EffectId::ButterflyRowEffect;
    case BlockTypes::COLUMN_BREAKER: return EffectId::ButterflyColumnEffect;
    case BlockTypes::X_BREAKER: return EffectId::ButterflyXEffect;
    case BlockTypes::BOMB_BREAKER: return EffectId::ButterflyBombEffect;
    default: return EffectId::ButterflyTrailEffect;
    }
}

// It flaps, and stretches as it takes off.
static void Flap(const Ref<SceneObject>& picture) {
    // An extra object is put between the picture and its parent, because flapping and stretching
    // both set a scale. On one object they would overwrite each other.
    auto body = picture->Parent()->AddChild("ButterflyScale");
    picture->SetParent(body, Keep::LocalValues);
    Vector3 scale = picture->LocalScale();
    // The flap begins narrow and swings wide: with a scale of 1 the width goes between 0.7 and
    // 1.3.
    picture->SetLocalScale({0.7f * scale.x, scale.y, scale.z});
    engine::ScaleX(picture, 1.3f, 0.1f).PingPong(-1);
    auto stretch = [body](float time) {
        float height = BoardConfig::instance().ButterflySquashStretchCurve.At(time);
        // Width and height always add up to 2, so the body gets thinner as it gets taller: a
        // height of 1.2 gives a width of 0.8.
        body->SetLocalScale({2 - height, height, 1});
    };
    engine::Schedule->Value(body, 0.f, 1.f, 0.5f, stretch).Delay(0.25f);
}

static void Land(const Ref<BlockView>& rocket, const ParticleManager::Effect& trail) {
    auto effects = ParticleManager::instance();
    if (trail) {
        trail->StopEffect();
        // The trail hangs on the picture and would vanish with the rocket. Under the particle
        // manager it can die away by itself.
        if (effects) trail->Object().SetParent(&effects->Object());
        engine::DestroyAfter(&trail->Object(), 0.5f);
    }
    SoundManager::PlaySFX(SFXNames::BUTTERFLY_LAND);
    IBoardFeedback::Get().Pulse(HapticFeedbackLevel::Medium);
    if (effects) effects->CreateEffect(EffectId::ButterflyImpactEffect, rocket->GetChildTransform()->Position());
    engine::Scale(&rocket->Object(), 0, 0.5f);
    // Turning and shrinking take the same 0.5, so the rocket has shrunk to nothing when it is
    // destroyed.
    engine::TurnAround(&rocket->Object(), {0, 0, 1}, 360, 0.5f).Then(&rocket->Object(), [rocket] {
        engine::Destroy(&rocket->Object());
    });
}

static void FlyRocketOnBoard(std::string_view blockName, Vector3 startPos, Vector3 endPos, BlockTypes mixType) {
    auto* manager = GameResourceManager::instance();
    // Tested again here, because the board may have begun to shut down during the delay before the
    // launch.
    if (blockName.empty() || !manager || GameManager->BoardShutdownPending()) return;
    Ref<BlockView> rocket = manager->InstantiateBlock(blockName);
    if (!rocket) return;
    rocket->PoolSpawnInit();
    if (!rocket->SpritesFromAtlas.empty()) rocket->SetSprite(rocket->SpritesFromAtlas.front());
    rocket->SetSpriteSortingLayer("Foreground");
    // It crosses the whole board, so no sprite mask may cut it off on the way.
    rocket->SetSpriteMaskInteraction(engine::MaskMode::None);
    auto& picture = rocket->GetChildTransform();
    ParticleManager::Effect trail;
    if (auto effects = ParticleManager::instance()) {
        // The trail is a child of the picture and moves with it, also when Flap gives the picture
        // a new parent. The effect on the target starts before the rocket has left.
        trail = effects->CreateEffect(TrailOf(mixType), picture->Position(), {}, -1, picture);
        effects->CreateEffect(EffectId::ButterflyTargetEffect, endPos);
    }
    Vector3 from = startPos + BoardFlights::FlyingBlockOffset, to = endPos + BoardFlights::FlyingBlockOffset;
    rocket->Object().SetParent(BoardUtil::BoardRoot());
    // Set after the parent, so that the place in the world is right whatever the new parent does
    // to it.
    rocket->Object().SetPosition(from);
    Flap(picture);

    auto fly = [rocket, from, to](float time) {
        auto& config = BoardConfig::instance();
        // It circles most in the middle of its way.
        float circling = config.ButterflyCircleDampenCurve.At(time), angle = circling * config.ButterflyCurveFrequency,
              radius = circling * config.ButterflyCurveAmp;
        // The curve drives both angle and radius, which makes a spiral. At 0.5, with a frequency
        // of 6 and an amp of 2, the angle is 3 radians and the radius 1, so the rocket is about
        // (0.14, -0.99) off its line. Where the curve is 0 it is exactly on the line.
        Vector3 aside(radius * std::sin(angle), radius * std::cos(angle));
        rocket->Object().SetPosition(from + (to - from) * config.ButterflyPositionCurve.At(time) + aside);
        rocket->Object().SetLocalScale(config.ButterflyScaleCurve.At(time));
    };
    auto& config = BoardConfig::instance();
    // ButterflySpeed is used as the duration of the flight, so a larger value makes a slower
    // rocket.
    engine::Schedule->Value(&rocket->Object(), 0.f, 1.f, config.ButterflySpeed, fly)
        .Delay(config.ButterflyInitialDelay)
        .Then(&rocket->Object(), [rocket, trail] { Land(rocket, trail); });
}

void SpecialAnimations::OnFireRocket(TileModel* start, TileModel* destination, BlockModel* carried, float delay,
                                     bool launch, bool bonus) {
    auto from = TileOf(start), to = TileOf(destination);
    if (GameManager->BoardShutdownPending() || !from || !to) return;
    from->TileLightUp();
    // Remembered now, so that the launch follows this piece even if the cell has been given
    // another. If it is gone, the launch starts from the tile.
    engine::SpawnRef<BlockView> rocket = from->GetSwappableBlock();
    // The end point and the type of the carried piece are read now, so the delayed step needs
    // neither the destination view nor the model.
    engine::After(&to->Object(), delay, [=, end = to->Object().Position(), carries = carried->Type()] {
        Vector3 place = rocket ? rocket->Object().Position() : from->Object().Position();
        if (launch)
            ParticleManager::Play(bonus ? EffectId::ButterflyComboLaunchEffect : EffectId::ButterflyLaunchEffect,
                                  place);
        FlyRocketOnBoard("any_rocket", place, end, carries);
        SoundManager::PlaySFX(SFXNames::BUTTERFLY_FLY);
    });
}

// ---------------------------------------------------------------------- Two pieces strike together

// Shows what two pieces do on a cell, if all that is needed is there.
template <class F> static void Strike(const Ref<TileView>& tile, F&& show) {
    // The callback runs before this returns, so callers may capture by reference. If the tile or
    // the manager is missing there is no pulse either.
    auto effects = ParticleManager::instance();
    if (!tile || !effects) return;
    show(*effects, tile->Object().Position());
    IBoardFeedback::Get().Pulse(HapticFeedbackLevel::Heavy);
}

// Used for the strikes with a bomb, to lift them over the board. Crosses and asterisks keep the
// depth of the tile.
static Vector3 InFront(Vector3 place) {
    return {place.x, place.y, BoardScene::GetSpriteLayerOffset("Foreground2") - GameConst::COMBO_EFFECTS_OFFSET};
}

// The handlers read the first and second entry without further tests, so this must come first.
static bool AreTwo(const BlockQueue& pieces) { return pieces.size() == 2 && pieces[0] && pieces[1]; }

// A cross that is hit by something else goes off later.
void SpecialAnimations::OnCrossBreak(BlockModel* piece, TileModel* source, const std::vector<Reaches>& reaches,
                                     float delay) {
    auto tile = TileOf(source);
    if (reaches.size() != 2 || !tile) return;
    // The effect leads the break by LineLineMatchBreakDelay: a delay of 0.5 with 0.2 in the config
    // gives 0.3. A delay of 0 would give -0.2 and is raised to 0.
    float later = std::max(0.f, delay - BoardConfig::instance().LineLineMatchBreakDelay);
    // The list of reaches is copied and the piece is held through Keep, since both are used only
    // after the wait. The piece may be null.
    engine::After(&tile->Object(), later, [tile, reaches, block = piece ? piece->Keep() : nullptr] {
        Strike(tile, [&](ParticleManager& effects, Vector3 place) {
            tile->TileLightUp();
            effects.CreateComboCrossEffect(block.get(), place, reaches[0], reaches[1]);
        });
    });
}

void SpecialAnimations::OnAsteriskBreak(BlockModel* piece, TileModel* source, const std::vector<Reaches>& reaches) {
    // One reach for each of the three lines. The effect is made at once, so the piece need not be
    // held as it is for a cross.
    if (reaches.size() != 3) return;
    Strike(TileOf(source), [&](ParticleManager& effects, Vector3 place) {
        effects.CreateComboAsteriskEffect(piece, place, reaches[0], reaches[1], reaches[2]);
    });
}

void SpecialAnimations::OnDoubleBombBreak(TileModel* source, const BlockQueue& pieces) {
    if (!AreTwo(pieces)) return;
    Strike(TileOf(source), [&](ParticleManager& effects, Vector3 place) {
        effects.CreateDoubleBombEffect(pieces[0].get(), pieces[1].get(), InFront(place));
    });
}

void SpecialAnimations::OnCrossBombBreak(TileModel* source, const BlockQueue& pieces,
                                         const std::vector<Reaches>& reaches) {
    if (!AreTwo(pieces) || reaches.size() != 2) return;
    Strike(TileOf(source), [&](ParticleManager& effects, Vector3 place) {
        effects.CreateCrossBombEffect(pieces[0].get(), pieces[1].get(), InFront(place), reaches[0], reaches[1]);
    });
}

void SpecialAnimations::OnXBombBreak(TileModel* source, const BlockQueue& pieces, const Reaches& reaches) {
    if (!AreTwo(pieces)) return;
    Strike(TileOf(source), [&](ParticleManager& effects, Vector3 place) {
        effects.CreateXBombEffect({pieces[0].get(), pieces[1].get()}, InFront(place), reaches);
    });
}

// ---------------------------------------------------------------------- Two pieces become one

static void animateTilesForFusion(BlockView& b1, BlockView& b2, float delay) {
    auto& config = BoardConfig::instance();
    // The growing is part of the move time: 0.5 in all with 0.2 to grow leaves 0.3 to move. The
    // time to grow must therefore be the shorter one.
    float grow = config.BlockFusionAniticipationDuration, move = config.BlockFusionMoveDuration - grow;
    // The later steps hold these references and not the two views, which were passed by reference
    // and may be gone by then.
    Ref<SceneObject> first(b1.Object()), second(b2.Object());
    Vector3 centre = (first->Position() + second->Position()) * 0.5f;
    // Pieces in one column share their x with the centre. For x of 3 and 3 the difference is 0,
    // for 3 and 4 it is 0.5. The small tolerance takes up rounding.
    bool isUpright = std::abs(first->Position().x - centre.x) < 1e-4f;
    engine::Scale(first, 1.2f, grow).Delay(delay).With(Ease::OutQuad);
    // Both grow for the same time, so the second alone carries the next step, which then moves the
    // two together.
    engine::Scale(second, 1.2f, grow).Delay(delay).With(Ease::OutQuad).Then(second, [=] {
        for (auto& piece : {first, second}) {
            if (!piece) continue;
            engine::Move(piece, centre, move).With(Ease::InOutBack);
            engine::Scale(piece, 1, move).With(Ease::InOutQuad);
        }
        auto effects = ParticleManager::instance();
        if (!effects) return;
        effects->CreateEffect(EffectId::BlockFusionEffect, centre, engine::FromAngles({0, 0, isUpright ? 90.f : 0.f}));
        // The light waits for the move to end, which is when the pieces meet.
        engine::After(second, move, [centre] {
            auto& config = BoardConfig::instance();
            if (auto effects = ParticleManager::instance())
                effects->SetUpLightFX(centre, config.BlockFusionLightIntensity, config.BlockFusionLightRange,
                                      config.BlockFusionLightDuration);
        });
    });
}

void SpecialAnimations::OnSpecialComboFusion(TileModel* t1, TileModel* t2, float delay) {
    auto first = TileOf(t1), second = TileOf(t2);
    auto b1 = first ? first->GetSwappableBlock() : nullptr, b2 = second ? second->GetSwappableBlock() : nullptr;
    if (!b1 || !b2) return Log::Warning(&View, "One or more tiles does not has blocks");
    // One step higher, so that the first piece has a sorting order above its own former one when
    // the two slide over each other.
    b1->SetSpriteSortingOrder(b1->GetSpriteSortingOrder() + 1);
    animateTilesForFusion(*b1, *b2, delay);
    SoundManager::PlaySFX(SFXNames::SWAP);
    IBoardFeedback::Get().Pulse(HapticFeedbackLevel::Heavy);
}
