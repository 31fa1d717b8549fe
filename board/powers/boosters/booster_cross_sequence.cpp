/*
 * Moves the animal of a cross booster along the row of the target cell and then down its column,
 * in step with the board's cascade of breaks. Init works out both dashes and their starting times
 * before Begin is called, and start fixes the order of the steps. In the main step, RunRow,
 * SwingOver and RunColumn follow one another by timers, while the sequence itself just waits for
 * the total from crossMove. The board is given the same delays as the animal, so a change to one
 * timing has to keep the others in agreement.
 */
#include "board/powers/boosters/booster_cross_sequence.h"
#include "app/config/animals/animal_config.h"
#include "board/model/board_config.h"
#include "board/view/board_scene.h"
#include "board/view/board_view.h"
#include "board/view/tile_view.h"
#include "core/constants/layers.h"
#include "core/constants/sfx_names.h"
#include "core/util/objects.h"
#include "effects/camera_shake.h"
#include "effects/effect_controller.h"
#include "effects/particle_manager.h"
#include "services/sound_manager.h"
#include <cmath>

static const Register<BoosterCrossSequence> cross("BoosterCrossSequence");

void BoosterCrossSequence::Describe(Fields& fields) {
    BoosterSequence::Describe(fields);
    ENGINE_FIELDS(HorizontalAnimal, VerticalAnimal);
}

// The animal takes a step of the board's own cascade for each cell, for the way before the row, and for the way from the
// row to the column. So it is where a cell breaks.
void BoosterCrossSequence::Init(const Ref<TileView>& targetTile, Vector2Int activeMin, Vector2Int activeMax) {
    auto& config = BoardConfig::instance();
    _activeMin = activeMin;
    _activeMax = activeMax;
    _cell = {targetTile->X(), targetTile->Y()};
    float step = config.BoosterCrossCascadeDelay, depth = BoosterDepth();
    Vector3 target = targetTile->Object().Position();
    auto at = [&](int x, int y) {
        return Vector3(target.x + float((x - _cell.x) * TileView::Width),
                       target.y + float((y - _cell.y) * TileView::Height), depth);
    };
    int before = config.BoosterCrossLandscapeRowStartOffset, behind = config.BoosterCrossLandscapeColumnEndOffset;
    // Counts the steps of the loop between the dashes. Offsets of 2 and 3 give 2 + 3 + 1 = 6, the
    // last one being the step from the end of one dash to the head of the next.
    _between = config.BoosterCrossLandscapeRowEndOffset + config.BoosterCrossLandscapeColumnStartOffset + 1;
    // activeMax lies one past the end, so the last cell is one less in both directions.
    Vector2Int last = activeMax - Vector2Int(1, 1);
    // With columns 0 to 8, 2 cells of lead and a step of 0.1 s, the row runs from x = -2 to 8: 2 +
    // 8 - 0 = 10 steps, or 1 s. The first cell is reached after 0.2 s, and with 6 steps between,
    // the column begins at 1.6 s.
    _row = {at(activeMin.x - before, _cell.y), at(last.x, _cell.y), step * float(before + last.x - activeMin.x)};
    _column = {at(_cell.x, last.y), at(_cell.x, activeMin.y - behind), step * float(behind + last.y - activeMin.y)};
    _untilTheRow = step * float(before);
    _untilTheColumn = _row.seconds + step * float(_between);
    // Comes last, because the steps of the sequence read the dashes and times set above.
    Begin(targetTile);
}

void BoosterCrossSequence::start() {
    using Show = BoosterSequence;
    // jumpAway has to come before main: it carries the animal to the side, where the row dash
    // begins.
    Play(BoosterType::CROSS, {&Show::beforeJump, &Show::anticipateJump, &Show::jumpTo, &Show::followThrough,
                              &Show::celebrate, &Show::jumpAway, &Show::main, &Show::end});
}

// ---------------------------------------------------------------------- The cells that it will take

void BoosterCrossSequence::followThrough() {
    // Started at the very beginning of this step, because the time between the rings is reckoned
    // from here.
    CreateEffectPath();
    _chargeEffect = ParticleManager::Play(EffectId::BoosterSingleChargeEffect, _targetPosition);
    BoosterSequence::followThrough();
}

// From the target outwards, ring by ring. All are lit when the animal comes back.
void BoosterCrossSequence::CreateEffectPath() {
    constexpr float slowest = 0.1f;
    CreateTileEffect(EffectId::BoosterCrossTileCenterEffect, _cell, 0);
    // The distance to the farthest edge. For cell (2, 3) in a rectangle from (0, 0) to (9, 9), it
    // is max(7, 2, 6, 3) = 7. As activeMax is exclusive, a target inside the rectangle gives at
    // least 1, so the division below never meets zero.
    int rings =
        std::max({_activeMax.x - _cell.x, _cell.x - _activeMin.x, _activeMax.y - _cell.y, _cell.y - _activeMin.y});
    auto& config = BoardConfig::instance();
    float time = config.BoosterSequencFollowThroughDuration + config.BoosterSingleCelebrateDuration + LeapSeconds();
    // Spreads the rings over the time until the animal is back, but never more than 0.1 s apart.
    // For 7 rings, 1.4 s would give 0.2 and is cut to 0.1, while 0.35 s gives 0.05.
    float apart = std::min(slowest, time / float(rings));
    for (int ring = 1; ring <= rings; ring++)
        After(apart * float(ring), [this, ring] {
            // Left and right keep the effect's angle, while up and down turn it by 90 degrees.
            // Near an edge, some of the four cells don't exist, and CreateTileEffect passes over
            // them.
            for (auto way : {Vector2Int::Up, Vector2Int::Down, Vector2Int::Left, Vector2Int::Right})
                CreateTileEffect(EffectId::BoosterCrossTileEffect, _cell + way * ring, way.x ? 0 : 90);
        });
}

void BoosterCrossSequence::CreateTileEffect(EffectId id, Vector2Int cell, float degrees) {
    auto* board = _targetTile ? _targetTile->Board() : nullptr;
    auto tile = board ? board->GetTile(cell.x, cell.y, false) : nullptr;
    if (!tile) return;
    // Remembered, so that end can stop the effects and OnDestroyed can remove them.
    if (auto effect = ParticleManager::Play(id, tile->Object().Position(), engine::FromAngles({0, 0, degrees})))
        _tileEffects.push_back(effect);
}

void BoosterCrossSequence::createHighlightPathEffect(Vector2Int cell, float delay) {
    auto* board = _targetTile ? _targetTile->Board() : nullptr;
    auto tile = board ? board->GetTile(cell.x, cell.y, false) : nullptr;
    if (!tile) return;
    Vector3 place = tile->Object().Position() + Vector3(0, 0, BoardScene::GetSpriteLayerOffset("Booster"));
    // Only the position is captured, so the effect doesn't depend on the tile view when the delay
    // is over.
    After(delay, [place] { ParticleManager::Play(EffectId::BoosterCrossTrailHighlightEffect, place); });
}

void BoosterCrossSequence::StopTileEffects() {
    for (auto& effect : _tileEffects)
        if (effect) effect->StopEffect();
}

// ---------------------------------------------------------------------- The dashes

// The board doesn't wait for the animal: it has to be back when the first cell breaks.
float BoosterCrossSequence::LeapSeconds() {
    auto& config = BoardConfig::instance();
    float onTheBoard = config.BoosterSequenceAnticipationDuration + config.BoosterSequenceJumpDuration +
                       config.BoosterSequencFollowThroughDuration + config.BoosterSingleCelebrateDuration;
    // If the break delay is 2 s and the steps on the board take 1.5 s, 0.5 s is left for the leap.
    // If they take longer than the delay, the leap gets 0 and not a negative time.
    return std::max(config.BoosterCrossBreakDelay - onTheBoard, 0.f);
}
void BoosterCrossSequence::jumpAway() { BurstAndLeapAway(LeapSeconds()); }
void BoosterCrossSequence::FlyAway(Vector3 from, float time) {
    // As time goes from 0 to 1, the height rises from 0 to 1 at the middle and falls back to 0.
    // The animal thus lands at the height where it left, level with the start of the row.
    _height = std::sin(engine::Pi * time);
    AnimalRoot->SetPosition({engine::Lerp(from.x, _row.from.x, time), from.y + _height, AnimalRoot->Position().z});
}

void BoosterCrossSequence::main() { NextAfter(crossMove()); }

float BoosterCrossSequence::crossMove() {
    if (AnimalRoot && _animal && _thisAnimation) RunRow();
    if (auto* camera = BoardScene::BoardCameraShake()) {
        camera->ShakeContinuously(0.015f, 0.5f, 0.1f, 0.5f, 30, 0);
        _isShaking = true;
    }
    // The full time is returned even when there is no animal to run, so the sequence keeps its
    // length.
    return _untilTheColumn + _column.seconds;
}

void BoosterCrossSequence::RunRow() {
    constexpr float stepSeconds = 0.65f;
    auto& config = BoardConfig::instance();
    AnimalRoot->SetLocalScale(config.BoosterCrossDefaultAnimalScale);
    AnimalRoot->SetRotation({});
    if (auto animals = AnimalConfig::instance()) playAnimation(animals->CrossBreakerDown, stepSeconds);
    CGUtil::SetLayerAll(_animal, GameConst::UL_BOARD);
    float apart = 0.1f * _row.seconds;
    for (int x = _activeMin.x; x <= _activeMax.x; x++)
        createHighlightPathEffect({x, _cell.y}, float(x - _activeMin.x) * apart);
    // Called in the same step that starts the dash, so both clocks begin together.
    if (auto* board = _targetTile ? _targetTile->Board() : nullptr)
        board->BoosterCrossImpact(_cell, config.BoosterCrossCascadeDelay, _untilTheRow, _untilTheColumn);
    SoundManager::PlaySFX(SFXNames::CROSS_BOOSTER_ACROSS);
    Run(_row, HorizontalAnimal, _dustEffectHorizontal);
    // The moment when the animal passes the target: the lead, then one step for each cell. With a
    // lead of 0.2 s, a step of 0.1 s and the target 4 cells in, that is 0.6 s.
    After(_untilTheRow + config.BoosterCrossCascadeDelay * float(_cell.x - _activeMin.x), [this] { HideBooster(); });
    After(_row.seconds, [this] { SwingOver(); });
}

// In a loop, as fast as it runs, from the end of the row to the head of the column.
void BoosterCrossSequence::SwingOver() {
    LeaveDust(_dustEffectHorizontal);
    if (!AnimalRoot) return;
    // A cubic curve starts at three times the distance to its first handle, hence the third. With
    // 6 steps between, the handles are 2 units long, and the animal sets off at 6 units in 6
    // steps, which is one unit a step.
    float reach = float(_between) / 3;
    Vector3 from = _row.to, to = _column.from, right = from + Vector3(reach, 0, 0), above = to + Vector3(0, reach, 0);
    auto swing = [=, this](float time) {
        // Repeated interpolation between the four points gives the cubic curve. It leaves the row
        // towards the right and enters the column from above, so neither joint has a kink.
        Vector3 first = Lerp(from, right, time), middle = Lerp(right, above, time), last = Lerp(above, to, time);
        Vector3 back = Lerp(first, middle, time), ahead = Lerp(middle, last, time);
        AnimalRoot->SetPosition(Lerp(back, ahead, time));
        AnimalRoot->SetAngles({0, 0, 270 * time});
    };
    engine::Schedule->Value(this, 0.f, 1.f, _untilTheColumn - _row.seconds, swing).Then(this, [this] { RunColumn(); });
}

void BoosterCrossSequence::RunColumn() {
    if (!AnimalRoot || !_animal) return;
    // Takes back the turn of 270 degrees that the loop has left on the root.
    AnimalRoot->SetRotation({});
    float apart = 0.1f * _column.seconds;
    for (int y = _activeMax.y; y >= 0; y--) createHighlightPathEffect({_cell.x, y}, float(_activeMax.y - y) * apart);
    Run(_column, VerticalAnimal, _dustEffectVertical);
}

void BoosterCrossSequence::Run(const Dash& dash, const Ref<SceneObject>& seat, Effect& dust) {
    if (seat) _animal->SetParent(seat);
    // Has to follow SetParent, since the local transform is relative to the new seat.
    CGUtil::ResetTransformLocal(_animal);
    CGUtil::SetActive(_shadow, true);
    dust = SpawnBehind(EffectId::BoosterAnimalDustTrailEffect, _animal);
    if (dust) dust->PlayEffect();
    // Each dash begins from its exact point, so small errors from the movement before it don't add
    // up.
    AnimalRoot->SetPosition(dash.from);
    engine::Move(AnimalRoot, dash.to, dash.seconds);
}

// What it has whirled up stays behind.
void BoosterCrossSequence::LeaveDust(const Effect& dust) {
    if (!dust) return;
    dust->StopEffect();
    LeaveBehind(dust, &Object(), 0);
}

// ---------------------------------------------------------------------- The end

void BoosterCrossSequence::end() {
    constexpr float untilStill = 0.2f, untilGone = 1;
    LeaveDust(_dustEffectVertical);
    // Cleared before the shake fades out, so that OnDestroyed doesn't cut the fade short.
    _isShaking = false;
    if (auto* camera = BoardScene::BoardCameraShake()) camera->StopShake(untilStill, 0);
    BoosterSequence::end();
    // Covers the case that the timer in RunRow hasn't hidden the booster, as when there was no
    // animal to run.
    if (BoosterSprite) {
        HideBooster();
        ParticleManager::Play(EffectId::BoosterCompleteEffect, _targetPosition);
    }
    StopTileEffects();
    HideBacker();
    engine::DestroyAfter(&Object(), untilGone);
}

void BoosterCrossSequence::OnDestroyed() {
    // Reached with the flag set only if the object goes before end has run. The shake would
    // otherwise outlast the sequence.
    if (auto* camera = _isShaking ? BoardScene::BoardCameraShake() : nullptr) camera->StopShakeAbruptly();
    Destroy(_dustEffectHorizontal);
    Destroy(_dustEffectVertical);
    for (auto& effect : _tileEffects) Destroy(effect);
    BoosterSequence::OnDestroyed();
}
