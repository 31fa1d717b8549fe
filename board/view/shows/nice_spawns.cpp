/*
 * Points out spawners that are about to give something good. For each row that has some, a spark
 * flies from the animal to the leftmost one and sweeps to the rightmost, while glows light up on
 * them. The glows are collected in _niceSpawnerEffects across the rows and stay until the board
 * reports that the queue is cleared.
 */
#include "board/view/shows/nice_spawns.h"
#include "app/config/roarburst_visual_config.h"
#include "board/level/spawner_model.h"
#include "board/view/shows/animal_flights.h"
#include "board/view/tile_view.h"
#include "effects/particle_manager.h"

void NiceSpawns::ShowNiceSpawnEffect() {
    if (!_board) return;
    float delay = 0;
    for (int y = _board->ActiveMaxY - 1; y >= _board->ActiveMinY; y--) {
        std::vector<Vector3> places;
        for (int x = _board->ActiveMinX; x < _board->ActiveMaxX; x++) {
            auto tile = GetTile(x, y, false);
            auto spawner = tile ? tile->MyTileModel()->GetSpawnerTop() : nullptr;
            // Collected from left to right, so the front and the back of the list are the ends of
            // the sweep.
            if (spawner && spawner->ShowPassiveSpawnEffect()) places.push_back(tile->Object().Position());
        }
        // Empty rows take no time: if only the first and the fourth row have spawners, they start
        // at 0 and 0.1 seconds.
        if (places.empty()) continue;
        highlightNiceSpawnRow(places, delay);
        delay += 0.1f;
    }
}

// A spark flies from the animal to the row, and along it.
void NiceSpawns::highlightNiceSpawnRow(const std::vector<Vector3>& spawnerPositions, float delay) {
    if (spawnerPositions.empty()) return;
    // The list is copied because the caller's own is gone when the delay ends.
    After(delay, [this, places = spawnerPositions] {
        auto effects = ParticleManager::instance();
        auto visuals = RoarburstVisualConfig::instance();
        if (!effects || !visuals) return;
        auto spine = AnimalFlights::AnimalSpine();
        Vector3 start = spine ? spine->Position() : Vector3(), up(0, 0.5f, 0);
        Vector3 first = places.front() + up, last = places.back() + up;
        // A fortieth of a second per unit: a row 4 units wide is swept in 0.1 seconds, and a
        // single spawner in none.
        float sweep = (last.x - first.x) * 0.025f;
        // Set off before the spark is made, so the glows come even if there is no spark.
        After(sweep, [this, places] {
            for (auto& place : places)
                if (auto glow = ParticleManager::Play(EffectId::NiceSpawnHighlightEffect, place))
                    _niceSpawnerEffects.push_back(glow);
        });
        auto spark = effects->CreateEffect(EffectId::RoarburstPassiveTargetEffect, start - Vector3(0, 0, 2));
        if (!spark) return;
        bool isAlone = places.size() < 2;
        // The sine is 0 at both ends, so the bend changes only the way between: at -1 the spark
        // dips by up to one unit halfway.
        float bend = engine::Chance->Range(-1.f, 1.f);
        Ref<SceneObject> object = spark->Object();
        auto fly = [=](float time) {
            object->SetPosition(Lerp(start, first, time) + Vector3(0, std::sin(engine::Pi * time) * bend));
        };
        engine::Schedule->Value(object, 0.f, 1.f, visuals->RoarburstPassiveFlyDuration, fly)
            .With(Ease::InQuad)
            .Then(object, [=] {
                if (isAlone) return spark->StopEffect();
                engine::Move(object, last, sweep).Then(object, [spark] { spark->StopEffect(); });
            });
    });
}

void NiceSpawns::OnNiceSpawnQueueCleared() {
    // The list is emptied before the loop, so glows of a later round start with a fresh one.
    for (auto& glow : std::exchange(_niceSpawnerEffects, {})) {
        if (!glow) continue;
        glow->StopEffect();
        // Stopped effects get a second to fade before their object goes.
        engine::After(&glow->Object(), 1, [glow] { engine::Destroy(&glow->Object()); });
    }
}
