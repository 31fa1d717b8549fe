// The part of the particle manager that shows special pieces going off, alone and two at once.
#include "board/model/board_config.h"
#include "effects/line_effect_controller.h"
#include "effects/particle_manager.h"

using engine::Quaternion;

// Lines stand at this depth, whatever their pieces do.
static Vector3 AtLineDepth(Vector3 position) { return {position.x, position.y, -10}; }
// Turns about z only. A line at 0 runs along a column and one at 90 along a row, as the combos
// below use them.
static Quaternion TurnedBy(float degrees) { return engine::FromAngles({0, 0, degrees}); }

// The effect is empty when CreateEffect could not make one, for instance while particles are
// switched off, so callers can pass its result on unchecked.
static void Begin(const ParticleManager::Effect& effect, const BlockModel* first, const BlockModel* second = nullptr) {
    if (effect) effect->ShowPieces(first, second);
}

// Gives the line its reach once it is made: distUp one way, distDown the other. A prefab whose
// controller is no LineEffectController is still returned, only without a reach or thickness.
ParticleManager::Effect ParticleManager::CreateLineEffect(const EffectData& data, Vector3 position, Quaternion rotation,
                                                          float distUp, float distDown, float thickness) {
    auto effect = CreateEffect(data, AtLineDepth(position), rotation);
    if (auto* line = dynamic_cast<LineEffectController*>(effect.Get()))
        line->PlayLineEffect(distUp, distDown, thickness);
    return effect;
}

void ParticleManager::ShootLine(Vector3 position, float angle, float up, float down, float thickness) {
    CreateLineEffect(EffectCatalogue::Get(EffectId::LineBreakerEffect), position, TurnedBy(angle), up, down, thickness);
}

// ---------------------------------------------------------------------- One piece

void ParticleManager::CreateBombEffect(const BlockModel* bomb, Vector3 position) {
    Begin(CreateEffect(EffectId::BombBreakerBuildUpEffect, position - Vector3(0, 0, 12)), bomb);
    CreateEffect(EffectId::BombEffect, position);
    CreateBombWarpAndLightEffects(position, 0.2f);
}

void ParticleManager::CreateLineBreakerEffect(const BlockModel* piece, Vector3 position, Quaternion rotation,
                                              const Distances& distances) {
    Begin(CreateEffect(EffectId::LineBreakerBuildupEffect, AtLineDepth(position), rotation), piece);
    // The two distances are used together or not at all: {3, 5} gives a line of 3 and 5, while {3}
    // gives 10 and 10.
    bool isKnown = distances.size() >= 2;
    CreateLineEffect(EffectCatalogue::Get(EffectId::LineBreakerEffect), position, rotation, isKnown ? distances[0] : 10,
                     isKnown ? distances[1] : 10, 0.5f);
    CreateLineBreakerPulses(position, 0.15f);
}

void ParticleManager::CreateXBreakerEffect(const BlockModel* piece, Vector3 position, const Distances& distances) {
    Begin(CreateEffect(EffectId::XBreakerBuildupEffect, AtLineDepth(position)), piece);
    // Opposite arms pair up: 3 with 1 at 45 degrees, 0 with 2 at -45. With {2, 4, 3, 5} the first
    // line gets 5 up and 4 down, the second 2 up and 3 down. Three distances are enough for the
    // second line alone.
    if (distances.size() > 3) ShootLine(position, 45, distances[3], distances[1], 0.71f);
    if (distances.size() > 2) ShootLine(position, -45, distances[0], distances[2], 0.71f);
    CreateLineBreakerPulses(position, 0);
}

// ---------------------------------------------------------------------- Two pieces

void ParticleManager::ShootCross(Vector3 position, const Cross& reach) {
    ShootLine(position, 90, reach[0], reach[1], 0.71f);
    ShootLine(position, 0, reach[2], reach[3], 0.71f);
}

void ParticleManager::CreateComboCrossEffect(const BlockModel* piece, Vector3 position, const Distances& rowDistances,
                                             const Distances& columnDistances) {
    Begin(CreateEffect(EffectId::LineLineBreakerBuildUpEffect, AtLineDepth(position)), piece);
    // Without exactly two distances each way the build-up still plays, but no lines follow.
    if (rowDistances.size() != 2 || columnDistances.size() != 2) return;
    Cross reach{rowDistances[0], rowDistances[1], columnDistances[0], columnDistances[1]};
    // The delayed step works on copies of position and reach, so the caller's lists may change or
    // go once this returns.
    engine::After(&Object(), BoardConfig::instance().LineLineMatchBreakDelay, [=, this] {
        ShootCross(position, reach);
        CreateLineComboWarpAndLightEffects(AtLineDepth(position), 0);
    });
}

void ParticleManager::CreateComboAsteriskEffect(const BlockModel* piece, Vector3 position,
                                                const Distances& rowDistances, const Distances& columnDistances,
                                                const Distances& xDistances) {
    Begin(CreateEffect(EffectId::LineXBreakerBuildUpEffect, position - Vector3(0, 0, 10)), piece);
    if (rowDistances.size() != 2 || columnDistances.size() != 2 || xDistances.size() != 4) return;
    Cross reach{rowDistances[0], rowDistances[1], columnDistances[0], columnDistances[1]};
    float first = BoardConfig::instance().LineXMatchBreakDelay;
    engine::After(&Object(), first, [=, this] {
        ShootCross(position, reach);
        CreateLineComboWarpAndLightEffects(position, 0);
    });
    // Both timers start now, so the second delay is added to the first: with 0.3 and 0.2 the cross
    // goes off at 0.3 and the diagonals at 0.5.
    engine::After(&Object(), first + BoardConfig::instance().LineXComboSecondDelay, [=, this] {
        ShootLine(position, 45, xDistances[3], xDistances[1], 0.71f);
        ShootLine(position, -45, xDistances[0], xDistances[2], 0.71f);
        CreateLineComboWarpAndLightEffects(position, 0);
    });
}

void ParticleManager::CreateDoubleBombEffect(const BlockModel* first, const BlockModel* second, Vector3 position) {
    Begin(CreateEffect(EffectId::ComboBombBombEffect, position), first, second);
    auto& config = BoardConfig::instance();
    CreateBombWarpAndLightEffects(position, config.BombBombMatchFirstDelay);
    CreateDoubleBombWarpAndLightEffects(position, config.BombBombMatchFirstDelay + config.BombBombMatchSecondDelay);
}

namespace {
// Three lines side by side. Each has its place beside the middle, and where its two distances stand.
struct LineOfThree {
    float x, y;
    std::size_t up, down;
    float thickness;
};
// Six distances: 0 to 2 reach up and 3 to 5 down, in order of offset. The row at y -1 takes 0 and
// 3, the middle one 1 and 4, the row at +1 takes 2 and 5.
constexpr LineOfThree rows[] = {{0, 0, 1, 4, 0.5f}, {0, 1, 2, 5, 0.5f}, {0, -1, 0, 3, 0.5f}};
constexpr LineOfThree columns[] = {{0, 0, 1, 4, 0.5f}, {1, 0, 2, 5, 0.5f}, {-1, 0, 0, 3, 0.5f}};
// The diagonals share one list of twelve: 0 to 5 here, 6 to 11 for falling. The outer lines cross
// their indices, 2 with 4 and 1 with 5, so the order differs from that of rows and columns.
constexpr LineOfThree rising[] = {{0, 0, 0, 3, 0.707f}, {-0.5f, -0.5f, 2, 4, 1.414f}, {0.5f, 0.5f, 1, 5, 1.414f}};
constexpr LineOfThree falling[] = {{0, 0, 6, 9, 0.707f}, {-0.5f, 0.5f, 7, 11, 1.414f}, {0.5f, -0.5f, 8, 10, 1.414f}};
}

// Lines go off in two blasts, each of which shakes the board. Answers when.
static std::pair<float, float> BlastTwice(ParticleManager& effects, Vector3 position) {
    auto& config = BoardConfig::instance();
    // With a delay of 0.4 and a duration of 1, the warp and light effects are given 0 and 1.4, and
    // the lines are due at 0.4 and 1.8.
    float blast = config.LineBombMatchExplosionDelay, next = config.LineBombMatchExplosionDuration + blast;
    effects.CreateLineBombWarpAndLightEffects(position, 0, blast);
    effects.CreateLineBombWarpAndLightEffects(position, next, blast);
    return {blast, blast + next};
}

// Columns come before rows in these parameters, unlike in the combos above, though the rows go off
// first.
void ParticleManager::CreateCrossBombEffect(const BlockModel* first, const BlockModel* second, Vector3 position,
                                            const Distances& colDistances, const Distances& rowDistances) {
    auto effect = CreateEffect(EffectId::ComboBombLineBreakerEffect, position);
    if (first && second) Begin(effect, first, second);
    auto [early, late] = BlastTwice(*this, position);
    auto shoot = [position, this](const LineOfThree& line, const Distances& distances, float angle) {
        Vector3 place = position + Vector3(line.x, line.y);
        ShootLine(place, angle, distances[line.up], distances[line.down], line.thickness);
        // These two keep the depth of position, while ShootLine moves its line to the common
        // depth.
        CreateEffect(EffectId::LineBreakerBuildupEffect, place, TurnedBy(angle));
        CreateEffect(EffectId::PowerupCreationTileEffect, place);
    };
    engine::After(&Object(), early, [=] {
        // Checked for each blast alone, since the tables index up to 5: a wrong list of rows
        // silences only the early lines, and the columns still go off.
        if (rowDistances.size() != 6) return;
        for (auto& line : rows) shoot(line, rowDistances, 90);
    });
    engine::After(&Object(), late, [=] {
        if (colDistances.size() != 6) return;
        for (auto& line : columns) shoot(line, colDistances, 0);
    });
}

void ParticleManager::CreateXBombEffect(const std::vector<const BlockModel*>& blocks, Vector3 position,
                                        const Distances& crossDistances) {
    auto effect = CreateEffect(EffectId::ComboBombXBreakerEffect, position, TurnedBy(-45));
    if (blocks.size() == 2 && blocks[0] && blocks[1]) Begin(effect, blocks[0], blocks[1]);
    auto [early, late] = BlastTwice(*this, position);
    // The warp and light of both blasts are already ordered here; a list of another size than
    // twelve only drops the lines.
    if (crossDistances.size() != 12) return;
    auto shoot = [position, crossDistances, this](const LineOfThree& line, float angle) {
        ShootLine(position + Vector3(line.x, line.y), angle, crossDistances[line.up], crossDistances[line.down],
                  line.thickness);
    };
    engine::After(&Object(), early, [=] {
        for (auto& line : rising) shoot(line, 45);
    });
    engine::After(&Object(), late, [=] {
        for (auto& line : falling) shoot(line, -45);
    });
}
