#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

class RedeemableItem;
namespace engine {
class Picture;
}

// What the flows between title, world and level ask of single live events. ISocialEventsManager knows which there are.

// Any event that tells of itself at its start, and of its rewards at its end.
class ISocialEvent {
public:
    virtual ~ISocialEvent() = default;
    virtual std::string Name() const { return {}; }

    // Under which the server knows it. Empty for those that no server knows.
    virtual std::string EventId() const { return {}; }

    // Whether it runs now, and the seconds until it ends or begins: 0 outside of that time.
    virtual bool IsActive() const { return false; }
    virtual std::int64_t TimeLeft() const { return 0; }
    virtual std::int64_t TimeToStart() const { return 0; }

    // Chains what introduces it on GameManager->ActionFSM.
    virtual void ShowIntro() {}

    // The player wants to know more of it.
    virtual void ShowEventInfo() {}

    virtual bool CanShowIntro() const = 0;
    virtual bool CanShowRewards() const = 0;
    virtual void SetIntroSeen(bool seen) = 0;
};

// Animals present their outfits on a catwalk.
class IZaduduvAzuzodEvent {
public:
    virtual ~IZaduduvAzuzodEvent() = default;
    virtual bool IsActive() const = 0;
    virtual bool IsCatwalkComplete() const = 0;

    // Since it was shown last.
    virtual bool IsProgressMade() const = 0;
};

// A mine whose finds get cheaper with every level. At a discount of 1 one of them is free.
class IReziRivOruruzoEvent {
public:
    virtual ~IReziRivOruruzoEvent() = default;
    virtual bool IsActive() const = 0;
    virtual float GetDiscount() const = 0;
};

// A stage of the event in which players collect pieces of one kind.
struct CollectionTier {
    int Index = 0;

    // That kind.
    std::string GoalText;
    std::shared_ptr<engine::Picture> GoalSprite;

    std::vector<std::shared_ptr<RedeemableItem>> Rewards;
};
using CollectionTierPtr = std::shared_ptr<const CollectionTier>;

class ICollectionEvent {
public:
    virtual ~ICollectionEvent() = default;

    // All stages are done.
    virtual bool GoalsMet() const = 0;

    // Null after the last one.
    virtual CollectionTierPtr GetActiveTier() const = 0;

    // What can be bought as well at the end, and that it was.
    virtual std::vector<std::shared_ptr<RedeemableItem>> UpsellRewards() const = 0;
    virtual void SetUpsold(bool upsold) = 0;
};
