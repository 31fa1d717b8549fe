/*
 * Sends effects from the animal to places on the board. A call for a block becomes one for its
 * cell, which looks up the piece, waits, and starts a flight from the animal's spine to where the
 * piece is by then. Flights are a value run from 0 to 1 that places the effect on a curved way,
 * with an impact effect at the end. Snowballs have a flight of their own, whose length depends on
 * distance and direction.
 */
#include "board/view/shows/animal_flights.h"
#include "animals/animal_base.h"
#include "app/config/roarburst_visual_config.h"
#include "board/view/board_scene.h"
#include "board/view/board_view.h"
#include "board/view/tile_view.h"
#include "core/constants/layers.h"
#include "core/util/objects.h"
#include "effects/particle_manager.h"
#include <cmath>

Ref<SceneObject> AnimalFlights::AnimalSpine() {
    auto* animal = BoardScene::Animal();
    return animal ? animal->Spine() : nullptr;
}

// Effects of powers are seen by the board's camera only.
static ParticleManager::Effect CreateOnBoard(EffectId id, Vector3 place) {
    auto effect = ParticleManager::Play(id, place);
    if (effect) CGUtil::SetLayerAll(&effect->Object(), GameConst::UL_BOARD);
    return effect;
}

void AnimalFlights::ApplyRoarburstPassiveAbilityToBlock(const BlockModel* bm, float delay) {
    if (bm) ApplyRoarburstPassiveAbilityToCoord(bm->BoardPos, delay);
}

void AnimalFlights::ApplyRoarburstPassiveAbilityToCoord(Vector2Int coord, float delay) {
    auto tile = GetTile(coord.x, coord.y, true);
    engine::SpawnRef<BlockView> piece = tile ? tile->GetSwappableBlock() : nullptr;
    // Without a piece that can be swapped, or without an animal, nothing is scheduled.
    if (!piece || !AnimalSpine()) return;
    After(delay, [this, piece] {
        auto visuals = RoarburstVisualConfig::instance();
        // Tested again because the piece may be gone once the wait is over.
        if (!piece || !visuals) return;
        if (AnimalSpine()) ParticleManager::Play(EffectId::RoarburstPassiveTriggerEffect, AnimalSpine()->Position());
        FlyRoarburstPassiveToPosition(piece->Object().Position(), visuals->RoarburstPassiveFlyDuration,
                                      visuals->RoarburstPassiveFlyDelay);
    });
}

void AnimalFlights::FlyRoarburstPassiveToPosition(Vector3 endPos, float flyDuration, float flyDelay) {
    // The start is read when the delay ends, so an animal that has moved in the meantime is still
    // met. Without one the flight starts at the world's origin.
    After(flyDelay,
          [=, this] { FlyPassive(AnimalSpine() ? AnimalSpine()->Position() : Vector3(), endPos, flyDuration, {}); });
}

void AnimalFlights::FlyPassive(Vector3 startPos, Vector3 endPos, float flyDuration, std::function<void()> landed) {
    auto effect = CreateOnBoard(EffectId::RoarburstPassiveTargetEffect, startPos - Vector3(0, 0, 2));
    if (!effect) return;
    // The height of the arc, below zero for one that sags. The sine is 0 at both ends and 1
    // halfway, so with 0.5 the effect passes half a unit above the middle of the straight line.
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
float AnimalFlights::FlyRoarburstPassiveSnowballToPosition(Vector3 startPos, Vector3 endPos, float flyDuration,
                                                           float flyDelay) {
    auto far = GetTile(8, 8, true);
    // Depth is left out, so that a start in front of the board doesn't lengthen the way.
    auto flat = [](Vector3 way) { return Vector3(way.x, way.y, 0); };
    float longest = far ? Length(flat(far->Object().Position() - startPos)) : 9;
    Vector3 way = flat(endPos - startPos);
    float share = longest > 0 ? Length(way) / longest : 0;
    // Distance gives up to 0.6 of the duration and the upward part of the direction up to 0.4.
    // With a duration of 1 and a longest way of 10, five units straight up take 0.3 + 0.4 = 0.7,
    // and five sideways or down take 0.3.
    float time = flyDuration * (0.6f * share + 0.4f * std::clamp(Normalized(way).y, 0.f, 1.f));
    After(flyDelay, [=] {
        auto ball = ParticleManager::Play(EffectId::RoarburstPassiveSnowballTargetEffect, startPos);
        if (!ball) return;
        auto fly = [=, flying = &ball->Object()](float share) {
            // Halfway the ball is one unit above the line and a quarter larger; at both ends it
            // has its plain size.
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
    // Without flyDelay: who waits for the impact has to add it.
    return time;
}
