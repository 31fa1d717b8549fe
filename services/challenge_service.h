#pragma once

// What a clan plays for together.
class IChallengeService {
public:
    virtual ~IChallengeService() = default;
};
