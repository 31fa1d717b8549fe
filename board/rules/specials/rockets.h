#pragma once
#include "board/model/mechanic.h"
#include "board/rules/board_events.h"

class RocketBreakerModel;

// The rockets of a board. One that is hit waits until everything else of the pass has broken. Then it hits its
// neighbours and flies to a target of its own choice.
class Rockets : public Mechanic {
public:
    using Mechanic::Mechanic;
    using Tiles = BoardEvents::Tiles;

    // What a rocket would rather hit, the best first. Any piece is VALID.
    ENGINE_INNER_ENUM(RocketTargetType, GOALS, OBSTACLES, BREAKERS, VALID)
    std::vector<RocketTargetType> CustomPriority{RocketTargetType::GOALS, RocketTargetType::OBSTACLES,
                                                 RocketTargetType::BREAKERS, RocketTargetType::VALID};

    // How many fly from one rocket.
    int NumButterfliesSpawned = 1;

    // Where rockets of this pass already fly to, so that no other does.
    Tiles LockedDestinations;

    struct RocketAndDelay {
        std::shared_ptr<RocketBreakerModel> Rocket;
        float Delay = 0;
        bool IgnoreEffect = false;
    };
    void AddRocketsToFire(RocketAndDelay rocket);
    void FirePendingRockets();
    void ClearLockedTiles() { LockedDestinations.clear(); }

    // The rocket carries the special piece mixType along, if there is one. With a bonus, as for two rockets together,
    // three fly.
    void BreakRocket(TileModel* tile, BlockModel& rocket, std::span<const BlockColors> colors, float initialDelay,
                     BlockModel* mixType, bool bonus);

    // Locks the cell that it chooses. It is none when nothing is left to hit.
    TileModel* GetRocketDestination(bool spreadGrass);

private:
    void StartSearch();
    void addTarget(RocketTargetType type, TileModel& tile);
    bool CanFlyTo(const TileModel& tile) const;

    // Adds the cell to the targets, if a hit is of any use there.
    void Consider(TileModel& tile, bool spreadGrass);

    // A pet comes down when what lies under it goes.
    void ConsiderBelow(const TileModel& pet);
    TileModel* LockBestTarget();

    // Whether it holds what levels ask for, other than pieces.
    bool HoldsGoal(const TileModel& tile) const;

    // Whether a goal that is still open asks for it.
    bool IsGoalType(const BlockModel* block) const;
    bool IsMatchGoal(const BlockModel* block) const;

    std::vector<RocketAndDelay> _rocketsToFire;

    // Of one search: what the open goals ask for; by RocketTargetType the places in CustomPriority and the candidates;
    // and the best place that any candidate has.
    engine::RecycledVector<BlockModel::Kind> _openGoals;
    std::array<int, 4> _places{};
    std::array<Tiles, 4> _targets;
    int _bestPlace = 0;
};
