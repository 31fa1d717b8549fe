/*
 * Declares requests as pairs of an answer type and a result type, the two arguments of Op. The
 * constructor takes what the server must know, and ProcessSuccessfulResponse makes the result from
 * the answer. Reading requests turn a list into records, while deleting and sending ones have an
 * empty result.
 */
#pragma once
#include "app/player/mail.h"
#include "app/player/player_data.h"
#include "services/op.h"
#include "services/social/level_scores.h"

// What the game asks of its own server.

class RetrieveInboxMessagesOp : public Op<gs::data::List, std::vector<Mail>> {
public:
    explicit RetrieveInboxMessagesOp(bool isClearing);
    std::vector<Mail> ProcessSuccessfulResponse(const gs::data::List& messages) override;
};

class DeleteMessagesOp : public Op<EmptyGSResponse, EmptyGSResponse> {
public:
    explicit DeleteMessagesOp(const std::vector<std::string>& mailIds);
    EmptyGSResponse ProcessSuccessfulResponse(const EmptyGSResponse&) override { return {}; }
};

class FriendsLevelDataOp : public Op<gs::data::List, std::vector<PlayerLevelInfo>> {
public:
    FriendsLevelDataOp(const std::vector<std::string>& friendIds, int level);
    // Entries that can't be read are dropped, so a caller must not match the result to friendIds
    // by position.
    std::vector<PlayerLevelInfo> ProcessSuccessfulResponse(const gs::data::List& friends) override;
};

class FriendsMapDataOp : public Op<gs::data::List, std::vector<PlayerData>> {
public:
    explicit FriendsMapDataOp(const std::vector<std::string>& friendIds);
    std::vector<PlayerData> ProcessSuccessfulResponse(const gs::data::List& friends) override;
};

class SendMessageToFriendsOp : public Op<EmptyGSResponse, EmptyGSResponse> {
public:
    SendMessageToFriendsOp(const std::vector<std::string>& friendIds, MailCategory category, const std::string& subject,
                           const gs::data::Dictionary& data = {});
    EmptyGSResponse ProcessSuccessfulResponse(const EmptyGSResponse&) override { return {}; }
};
