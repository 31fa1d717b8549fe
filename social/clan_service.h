#pragma once

// The player's clan, and the search for one.
class IClanService {
public:
    virtual ~IClanService() = default;
};
