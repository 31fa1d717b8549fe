#pragma once

// Gifts among the members of a clan.
class IClanGiftingService {
public:
    virtual ~IClanGiftingService() = default;
};
