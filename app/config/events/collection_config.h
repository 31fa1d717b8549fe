#pragma once
#include "app/config/events/catwalk_config.h"
#include "app/config/events/end_of_content_config.h"
#include "app/config/events/event_configs.h"
#include "app/config/events/gold_guise_config.h"
#include "app/config/events/shop_configs.h"
#include <memory>

class RedeemableItem;

// What a stage of a collection wants: so many pieces of a kind, such as "blue" or "purple_bomb_breaker".
struct CollectionGoal {
    std::string Name;
    int Amount = 0;

    // What the levels that were won have brought.
    int Progress = 0;

    bool IsComplete() const { return Amount >= 1 && Progress >= Amount; }

    // What players read for a kind of pieces, such as "bombs".
    static std::string GetTextFromBlockName(std::string_view blockName);
    std::string Text() const { return GetTextFromBlockName(Name); }

    void Describe(engine::Fields& fields);
};

struct CollectionTier {
    CollectionGoal Goal;

    // Its place among the stages, from 0.
    int Index = 0;

    std::vector<SerializedRedeemableItem> _serializedRewards;
    std::vector<std::shared_ptr<RedeemableItem>> Rewards() const;

    // The player has got them.
    bool Collected = false;

    void Describe(engine::Fields& fields);
};

struct CollectionEventConfig : SocialEventConfig {
    // Only levels that the player hasn't won before count, as long as there are any.
    bool _newLevelsOnly = false;

    // In their order.
    std::vector<CollectionTier> Tiers;

    // What is sold with the rewards of the last stage, and as which product. Without the product there is no offer.
    std::vector<SerializedRedeemableItem> UpsellRewards;
    std::string ProductId;

    void Describe(engine::Fields& fields);
};

struct CollectionConfig {
    std::vector<CollectionEventConfig> Events;
    void Describe(engine::Fields& fields);
};

// What clans collect in a challenge that the server announces. Its window is that of the challenge.
struct TeamCollectionEventConfig : SocialEventConfig {
    bool _newLevelsOnly = false;

    // The kind of pieces, as SocialEvent::GoalNameFromBlockName writes it.
    std::string _goal;

    // How the server calls it.
    std::string _configId;

    void Describe(engine::Fields& fields);
};

struct TeamCollectionConfig {
    std::vector<TeamCollectionEventConfig> Events;
    void Describe(engine::Fields& fields);
};

// The events that come once, each kind with a file of its own. Of those that nobody reads yet the texts keep what they
// hold.
struct EventConfig {
    CollectionConfig Collection;
    TeamCollectionConfig TeamCollection;
    GoldGuiseConfig GoldGuise;
    BalloonPlatformEventConfig BalloonPlatform;
    MineConfig Mine;
    CatwalkEventConfig Catwalk;
    void Describe(engine::Fields& fields);
};
