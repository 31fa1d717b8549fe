/*
 * Packs the arguments of each server request into its Params and turns the answers back into game
 * records. The constructors do the first part, with ListOf for the ids; ProcessSuccessfulResponse
 * does the second for the requests that bring a list. Friends' records go through Convert, mails
 * through a loop of their own, and both take a null list as an empty one.
 */
#include "services/server_ops.h"
#include "app/store/redeemable_item.h"

using gs::data::Data, gs::data::Dictionary, gs::data::List, gs::data::Value;

// Order and duplicates are kept as the caller gave them.
static List ListOf(const std::vector<std::string>& ids) {
    List list = List::New(ids.size());
    for (auto& id : ids) list.Add(id);
    return list;
}

// Elements that are no such record are left out.
template <class T> static std::vector<T> Convert(const List& elements) {
    // The result may be shorter than the list, so positions in the two don't correspond.
    std::vector<T> records;
    if (elements)
        for (const Value& element : elements)
            if (auto record = T::FromObject(element)) records.push_back(std::move(*record));
    return records;
}

RetrieveInboxMessagesOp::RetrieveInboxMessagesOp(bool isClearing) : Op("RetrieveInboxMessagesOp", "messages") {
    Params.Set("clear", isClearing);
}
std::vector<Mail> RetrieveInboxMessagesOp::ProcessSuccessfulResponse(const List& messages) {
    // The filter is the dictionary test alone: what passes it becomes a mail.
    std::vector<Mail> mails;
    if (messages)
        for (const Value& message : messages)
            if (auto stored = message.AsDictionary()) mails.push_back(Mail::FromObject(stored));
    return mails;
}

DeleteMessagesOp::DeleteMessagesOp(const std::vector<std::string>& mailIds) : Op("DeleteMessagesOp") {
    Params.Set("ids", ListOf(mailIds));
}

FriendsLevelDataOp::FriendsLevelDataOp(const std::vector<std::string>& friendIds, int level)
    : Op("GetFriendsLevelDataOp", "friends") {
    Params.Set("friends", ListOf(friendIds));
    Params.Set("level", level);
}
std::vector<PlayerLevelInfo> FriendsLevelDataOp::ProcessSuccessfulResponse(const List& friends) {
    return Convert<PlayerLevelInfo>(friends);
}

FriendsMapDataOp::FriendsMapDataOp(const std::vector<std::string>& friendIds) : Op("GetFriendsMapDataOp", "friends") {
    Params.Set("friends", ListOf(friendIds));
}
std::vector<PlayerData> FriendsMapDataOp::ProcessSuccessfulResponse(const List& friends) {
    return Convert<PlayerData>(friends);
}

SendMessageToFriendsOp::SendMessageToFriendsOp(const std::vector<std::string>& friendIds, MailCategory category,
                                               const std::string& subject, const Dictionary& data)
    : Op("SendMessageToFriendsOp") {
    Params.Set("target", ListOf(friendIds));
    Params.Set("type", engine::NameOf(category));
    Params.Set("subject", subject);
    // A dictionary that tests false leaves "params" out of the request altogether.
    if (data) Params.Set("params", data);
}
