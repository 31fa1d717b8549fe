#pragma once
#include "app/config/world/petting_drips_config.h"
#include "core/engine.h"
#include "gs/data/value.h"
#include <functional>

class PettingDripController;
class RedeemableItem;

// Small presents for who touches the world: one of its animals, or the one mended place over which a coin floats. What
// there is, how often, and how long it takes until the next one says PettingDripsConfig. It stands beside the world's
// parts, so each world begins with a new coin.
class PettingDripsSystem : public Component {
public:
    // None while no world is loaded.
    static Ref<PettingDripsSystem> instance();

    // ------------------------------------------------------------------ Whether there is a present
    static bool CheckPercentage(PettingDripType type);

    // Whether the pause after a present is over. It never is before the server has told its time.
    static bool CheckCooldown(gs::data::DateTime start, PettingDripType type);

    // As if the player had never had one.
    static void ResetCooldowns();

    // ------------------------------------------------------------------ What it is
    // Gives it, then shows it. The callback comes once it flies no more. False when nothing could be given.
    static bool ClaimRewards(PettingDripController& drip, std::function<void()> callback);

    // One of those that the player can use by now.
    static std::shared_ptr<RedeemableItem> GetBoosterReward(PettingRewardType type, int amount);
    static std::shared_ptr<RedeemableItem> GetCoinReward(int amount);

    // ------------------------------------------------------------------ The coin
    // Has it float over one of the mended places, as soon as there are any. Before the tutorial has told of it there is
    // none.
    void InitLocationPetting();
    void ResetLocationPetting();

    // ------------------------------------------------------------------ The first time
    // The HUD asks it in quiet moments. It answers whether a tutorial begins, or is about to.
    static bool PlayTutorial();
    static void CharactersFTUE();
    static void LocationsFTUE();

    void OnCreated() override;
    void OnStart() override { InitLocationPetting(); }
    void OnDestroyed() override;

private:
    static void RewardAnimation(const std::string& title, const std::vector<std::shared_ptr<RedeemableItem>>& rewards,
                                const std::function<void()>& callback);
    void PlaceCoin();
    void ForgetCooldowns();

    // A place has the coin, or will have it.
    bool locationInitialized = false;
};
