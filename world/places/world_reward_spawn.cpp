#include "world/places/world_reward_spawn.h"
#include "core/constants/layers.h"
#include "core/util/objects.h"
#include "effects/collision_effect.h"
#include "effects/particle_manager.h"
#include "effects/point_attractor.h"
#include "engine/render/camera.h"
#include "ui/camera_manager.h"
#include "ui/resources_hud.h"
#include "world/map_effect.h"

// More would only be a cloud.
static constexpr int mostCoins = 15;

// Seconds from one coin to the next, and of the pile's own flight.
static constexpr float apart = 0.2f, last = 0.6f;

static int CoinsOfStream(int amount) { return std::clamp(amount - 1, 0, mostCoins); }
float WorldRewardSpawn::SecondsOfStream(int amount) { return float(CoinsOfStream(amount)) * apart + last; }

// ---------------------------------------------------------------------- From the world to the counter

// In the space of the interface. Asked for again before each flight, since the bar slides in.
static Vector3 Counter() { return ResourcesHUD::GetGoldPosition() + Vector3(0.25f, 0, 0); }

// Has the coins of an effect fly to the place of the world behind which the counter lies.
static void FlyToCounter(const Ref<EffectController>& effect) {
    constexpr float ahead = 20;
    auto pull = effect->Object().FindBelow<ParticleGravitateToPoint3D>();
    auto uiCamera = CameraManager->GetUICamera(), worldCamera = CameraManager->GetCamera();
    if (!pull || !uiCamera || !worldCamera) return;
    Vector3 onScreen = uiCamera->WorldToViewport(Counter());
    pull->setDestination(worldCamera->ViewportToWorld({onScreen.x, onScreen.y, ahead}));
}

// Has the interface show a thing, over its bars.
static void ShowInInterface(const Ref<SceneObject>& thing) {
    CGUtil::SetLayerAll(thing, GameConst::UL_UI);
    CGUtil::SetRenderOrderAll(thing, "Booster");
}

static void Land() {
    ResourcesHUD::ResumeCoinUpdate();
    if (auto flash = ParticleManager::Play(EffectId::LootCrateCoinCollectEffect, Counter()))
        ShowInInterface(&flash->Object());
}

// Coins that wait to be told how many they are. None when there is no such effect.
static WorldRewardEffectController* CreateCoins(EffectId id, Vector3 place) {
    auto effect = CreateMapEffect(id, place);
    if (effect) FlyToCounter(effect);
    return dynamic_cast<WorldRewardEffectController*>(effect.Get());
}

// Hands a thing of the world over to the interface, where it shows at the same place of the screen and as large.
static bool MoveToInterface(const Ref<SceneObject>& thing) {
    auto uiCamera = CameraManager->GetUICamera(), worldCamera = CameraManager->GetCamera();
    if (!uiCamera || !worldCamera) return false;
    Vector3 onScreen = worldCamera->WorldToViewport(thing->Position());
    float ahead = uiCamera->WorldToViewport(Counter()).z;
    float larger = uiCamera->HalfView(ahead).y / worldCamera->HalfView(onScreen.z).y;
    ShowInInterface(thing);
    thing->SetPosition(uiCamera->ViewportToWorld({onScreen.x, onScreen.y, ahead}));
    thing->SetLocalScale(thing->LocalScale() * larger);
    return true;
}

// ---------------------------------------------------------------------- What is shown

void WorldRewardSpawn::SpawnReward(std::string_view rewardTypeString, int amount, Vector3 pos, float spawnDelay,
                                   float flyDelay, float flyDuration, CollectionType showType, float scaleMultiplier) {
    if (engine::EnumOf<RewardType>(rewardTypeString) != RewardType::Coins) return;
    showCoinVisual({pos, spawnDelay, flyDelay, flyDuration, scaleMultiplier}, amount, showType);
}

void WorldRewardSpawn::showCoinVisual(const Flight& flight, int count, CollectionType type) {
    if (type == CollectionType::Stream)
        showLootVisualStream(flight, CoinsOfStream(count));
    else
        showLootVisualBurst(flight, std::clamp(count, 0, mostCoins));
}

// Nobody owns these steps: the crate may be gone before its coins are counted.
void WorldRewardSpawn::showLootVisualBurst(const Flight& flight, int count) {
    engine::After(Nobody, flight.spawnDelay, [=] {
        if (auto* coins = CreateCoins(EffectId::LootCrateCoinBurstEffect, flight.spawnPos)) {
            coins->Object().SetLocalScale(coins->Object().LocalScale() * flight.scaleMultiplier);
            coins->SetBurst(count);
            coins->SetLifeTime(flight.Wait(), flight.Wait() + 0.5f);
            coins->PlayEffect();
        }
        engine::After(Nobody, flight.Wait() + flight.flyDuration, &Land);
    });
}

void WorldRewardSpawn::showLootVisualStream(const Flight& flight, int count) {
    constexpr float growing = 0.5f;
    engine::After(Nobody, flight.spawnDelay, [=] {
        auto effect = CreateMapEffect(EffectId::LootCrateCoinsFlyingEffect, flight.spawnPos);
        auto pile = effect ? Ref<SceneObject>(&effect->Object()) : nullptr;
        if (pile) {
            pile->SetLocalScale(0);
            engine::Scale(pile, flight.scaleMultiplier, growing).With(Ease::OutBack);
        }
        engine::After(Nobody, flight.Wait(), [=] {
            auto* coins = CreateCoins(EffectId::LootCrateCoinStreamEffect, flight.spawnPos);
            if (coins) {
                coins->SetCascadeBurst(count, apart);
                coins->SetLifeTime(flight.flyDuration, flight.flyDuration);
                coins->PlayEffect();
            }
            engine::After(Nobody, coins ? float(count) * apart : 0, [=] { FlyPile(pile); });
        });
    });
}

void WorldRewardSpawn::FlyPile(const Ref<SceneObject>& pile) {
    if (!pile || !MoveToInterface(pile)) return engine::Destroy(pile);
    engine::Scale(pile, pile->LocalScale() / 2, last).With(Ease::InQuad);
    engine::Move(pile, Counter(), last).With(Ease::InQuad).Then(Nobody, [pile] {
        Land();
        engine::Destroy(pile);
    });
}
