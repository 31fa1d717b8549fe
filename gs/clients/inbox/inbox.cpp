/*
 * Sends, fetches and deletes a player's letters through operations of the AsyncOpManager. Send and
 * Del bring their targets or ids into a list first and report only whether the answer was a
 * refusal. List hands over the letters themselves and, if asked to clear, starts a second
 * operation that deletes them by id.
 */
#include "gs/clients/inbox/inbox.h"
#include "gs/core/async/async_op_helper.h"
#include "gs/core/util/optional_text.h"
#include "gs/data/data.h"
#include "gs/state/state_manager.h"
#include <limits>

namespace gs::inbox {

using data::Data;

namespace {
const di::Register<DefaultInbox, async::AsyncOpManager, state::StateManager> registered("gs.inbox.DefaultInbox");

// A single text becomes a list of one, "a" to ["a"]. A list passes once all its elements have
// proved to be texts. Callers convert before they start an operation, so after an Error nothing
// has been sent.
data::List ConvertObjectToArray(const data::Value& texts) {
    if (texts.IsText()) return Data::Arr(texts);
    auto list = texts.AsList();
    if (!list) throw Error("List must be either a string or an List of Strings");
    for (const data::Value& text : list)
        if (!text.IsText()) throw Error("All elements in passed list must be Strings");
    return list;
}

// A refusal of the operation itself stands in its result.
bool HasFailed(const data::Dictionary& answer) {
    return Data::Has(answer, "_error") || Data::Has(answer, "r._error") || Data::Has(answer, "r.error") ||
           async::IsRefusal(answer);
}

AsyncOpCallback TellSuccess(engine::OwnerRef owner, Inbox::Done callback) {
    return [reply = Reply<bool>(owner, std::move(callback))](const data::Dictionary& answer) {
        reply(!HasFailed(answer));
    };
}
}

void DefaultInbox::Send(const data::Value& target, const std::string& type, const std::string& subject,
                        const data::Dictionary& params, engine::OwnerRef owner, Done callback) {
    auto letter = Data::Obj("from", ValueOf(_stateManager.SocialId()), "target", ConvertObjectToArray(target), "type",
                            type, "subject", subject, "params", params ? params : data::Dictionary::New());
    _manager.AsyncOp("_sm", letter, this, TellSuccess(owner, std::move(callback)));
}

void DefaultInbox::List(engine::OwnerRef owner, Listed callback, bool clear, int offset, int max) {
    if (!callback) throw Error("Callback function for list must not be null");
    Reply<const data::List&> reply(owner, std::move(callback));
    // A maximum of 0 or -5 goes out as the largest int.
    int most = max < 1 ? std::numeric_limits<int>::max() : max;
    // The server would delete the letters with an answer that may get lost. So they go once they are here.
    _manager.AsyncOp("_rm", Data::Obj("clear", false, "offset", offset, "max", most), this,
                     [this, reply, clear](const data::Dictionary& answer) {
                         if (HasFailed(answer)) return reply(nullptr);
                         // Anything but a list is a failure, too.
                         auto messages = Data::Opt<data::Value>(answer, "r.messages", data::List::New()).AsList();
                         // Deletes before the reply, since the callback may run any code, even
                         // code that ends this inbox. Nothing here touches the inbox after it.
                         if (clear && messages) Delete(messages);
                         reply(messages);
                     });
}

void DefaultInbox::Delete(const data::List& letters) {
    auto ids = data::List::New();
    for (const data::Value& letter : letters)
        if (letter.IsDictionary() && Data::Has<std::string>(letter, "id"))
            ids.Add(Data::Get<std::string>(letter, "id"));
    // Letters without a text as id have been skipped. If no id is left, no operation is started.
    if (ids.Count()) Del(ids, this, {});
}

void DefaultInbox::Del(const data::Value& ids, engine::OwnerRef owner, Done callback) {
    _manager.AsyncOp("_dm", Data::Obj("ids", ConvertObjectToArray(ids)), this, TellSuccess(owner, std::move(callback)));
}
}
