#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

class RedeemableItem;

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
class ICatwalkEvent {
public:
    virtual ~ICatwalkEvent() = default;
    virtual bool IsActive() const = 0;
    virtual bool IsCatwalkComplete() const = 0;

    // Since it was shown last.
    virtual bool IsProgressMade() const = 0;
};

// A mine whose finds get cheaper with every level. At a discount of 1 one of them is free.
class IMineEvent {
public:
    virtual ~IMineEvent() = default;
    virtual bool IsActive() const = 0;
    virtual float GetDiscount() const = 0;
};

// Players collect pieces in levels, stage by stage.
class ICollectionEvent {
public:
    virtual ~ICollectionEvent() = default;

    // How many stages are done.
    virtual int ActiveIndex() const = 0;

    // What can be bought as well at the end.
    virtual std::vector<std::shared_ptr<RedeemableItem>> UpsellRewards() const = 0;
};
