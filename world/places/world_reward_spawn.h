#pragma once
#include "core/engine.h"

// Shows how coins leave a thing of the world and fly to the counter at the top. It pays nothing.
//     WorldRewardSpawn::SpawnReward("Coins", 25, crate, 5, 7, 0.75f, WorldRewardSpawn::CollectionType::Stream, 1);
class WorldRewardSpawn {
public:
    ENGINE_INNER_ENUM(RewardType, Coins)

    // All at once, or a pile from which one after the other leaves before it follows.
    ENGINE_INNER_ENUM(CollectionType, Burst, Stream)

    // All times are seconds from now. Other rewards than coins aren't shown.
    static void SpawnReward(std::string_view rewardTypeString, int amount, Vector3 pos, float spawnDelay,
                            float flyDelay, float flyDuration, CollectionType showType, float scaleMultiplier);

    // From the first coin that leaves a pile to the end.
    static float SecondsOfStream(int amount);

private:
    struct Flight {
        Vector3 spawnPos;
        float spawnDelay, flyDelay, flyDuration, scaleMultiplier;
        float Wait() const { return flyDelay - spawnDelay; }
    };
    static void showCoinVisual(const Flight& flight, int count, CollectionType type);
    static void showLootVisualBurst(const Flight& flight, int count);
    static void showLootVisualStream(const Flight& flight, int count);

    // What is left follows the others.
    static void FlyPile(const Ref<SceneObject>& pile);
};
