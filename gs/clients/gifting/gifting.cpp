#include "gs/clients/gifting/gifting.h"
#include "gs/data/data.h"

namespace gs::gifting {

using data::Data;

namespace {
const di::Register<DefaultGifting, async::AsyncOpManager> registered("gs.gifting.DefaultGifting");
}

void DefaultGifting::Request(const std::string& groupId, const std::string& type, const data::Dictionary& params,
                             engine::OwnerRef owner, Callback callback) {
    Send("gift.request", Data::Obj("gid", groupId, "type", type, "p", params ? params : data::Dictionary::New()), owner,
         std::move(callback));
}
void DefaultGifting::Fulfill(const std::string& groupId, const std::string& requestId, engine::OwnerRef owner,
                             Callback callback) {
    Send("gift.fulfill", Data::Obj("gid", groupId, "rid", requestId), owner, std::move(callback));
}
void DefaultGifting::Accept(const std::string& groupId, const std::string& requestId, engine::OwnerRef owner,
                            Callback callback) {
    Send("gift.accept", Data::Obj("gid", groupId, "rid", requestId), owner, std::move(callback));
}
void DefaultGifting::GetItems(const std::string& groupId, engine::OwnerRef owner, Callback callback) {
    Send("gift.list", Data::Obj("gid", groupId), owner, std::move(callback));
}

void DefaultGifting::Send(const char* operation, const data::Dictionary& params, engine::OwnerRef owner,
                          Callback callback) {
    Reply<bool, const data::Dictionary&> reply(owner, std::move(callback));
    _manager.AsyncOp(operation, params, this, [reply](const data::Dictionary& answer) {
        for (const char* place : {"_error", "r._error"})
            if (Data::Has(answer, place)) return reply(false, Data::Opt<data::Value>(answer, place).AsDictionary());
        auto result = Data::Opt<data::Value>(answer, "r").AsDictionary();
        const data::Value* isDone = result ? result.Find("s") : nullptr;
        reply(isDone && isDone->Is<bool>() && isDone->As<bool>(), result);
    });
}
}
