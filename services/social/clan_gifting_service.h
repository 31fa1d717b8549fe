#pragma once
#include <functional>
#include <string_view>

// Gifts among the members of a clan.
class IClanGiftingService {
public:
    virtual ~IClanGiftingService() = default;

    // Sends what a message asks for, such as "rocket:2", and answers whether it was sent.
    virtual void FulfillRequest(std::string_view /*messageId*/, std::string_view /*gift*/,
                                std::function<void(bool isSent)> answer) {
        answer(false);
    }
};
