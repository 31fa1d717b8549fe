#pragma once
#include "gs/data/value.h"
#include <optional>
#include <string>

// A line of a clan's chat. A request for a gift names it in its data: "rocket:2".
struct ChatMessageModel {
    std::string Id, SenderId, Body;
    gs::data::Value Data;
};

// What the members of a clan write to each other.
class IChatService {
public:
    virtual ~IChatService() = default;

    // A request that came during a level. It is handed out once.
    virtual std::optional<ChatMessageModel> GetPendingRequest() { return {}; }

    // The chat over the board.
    virtual void ShowInGameChat(bool /*show*/) {}
};
