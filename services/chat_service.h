#pragma once

// What the members of a clan write to each other.
class IChatService {
public:
    virtual ~IChatService() = default;
};
