#pragma once

// What a clan plays for together.
class IChallengeService {
public:
    virtual ~IChallengeService() = default;

    // Called once the game services have started.
    virtual void Init() {}
};
