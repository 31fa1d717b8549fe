#pragma once

class CurrentLevel;

// All live events.
class ISocialEventsManager {
public:
    virtual ~ISocialEventsManager() = default;
    virtual void Init() {}
    virtual void StartLevel(const CurrentLevel& /*level*/) {}
    virtual void CompleteLevel(bool /*won*/, const CurrentLevel& /*level*/) {}

    // Chains the introductions and rewards that are due on GameManager->ActionFSM.
    virtual void ChainEventDialogs() {}
};
