/*
 * Decides for each operation where its answer comes from. AsyncOp tries an implementation on this
 * device first, then asks the call filter, then looks for an earlier answer, and last uses the
 * connection. The state of one operation travels in a shared AsyncOpObject, which the pending
 * callbacks keep alive. Answers from the connection and from the cache both pass through
 * HandleAnswer, while local results and refusals set Response themselves; all these paths end in
 * NotifyAsyncOpCallback.
 */
#include "gs/core/async/default_async_op_manager.h"
#include "gs/config/configurationv2/configuration_v2.h"
#include "gs/core/connection/connection.h"
#include "gs/core/debug/debug.h"
#include "gs/core/environment/environment.h"
#include "gs/core/log/discreet.h"
#include "gs/core/log/string_utils.h"
#include "gs/data/data.h"
#include "gs/data/format.h"
#include "gs/data/json.h"

namespace gs::async {

using data::Data;

namespace {

const di::Register<DefaultAsyncOpManager, environment::Environment, debug::Debug, connection::Connection,
                   system::SystemServices, configurationv2::ConfigurationV2>
    registered("gs.async.DefaultAsyncOpManager");

// Runs while the members are initialized, so a descriptor without a gameId stops the construction
// before the factory is made.
environment::Environment& Checked(environment::Environment& env) {
    if (!Data::Has<std::string>(env.StartupInfo(), "gameId")) throw APIError("Missing gameId in API descriptor");
    return env;
}

// A text that may be missing, as a value.
data::Value TextAt(const data::Dictionary& tree, const char* key) {
    return Data::Has<std::string>(tree, key) ? data::Value(Data::Get<std::string>(tree, key)) : data::Value();
}

class DefaultAsyncOpHandler : public AsyncOpHandler {
public:
    DefaultAsyncOpHandler(engine::OwnerRef manager, connection::Connection& connection, std::uint32_t requestId)
        : _manager(manager), _connection(connection), _requestId(requestId) {}
    void Cancel() override {
        if (_manager.Alive()) _connection.cancel(_requestId);
    }
    std::string ToString() const override { return data::Format("DefaultAsyncOpHandler[requestId={0}]", _requestId); }

private:
    // The connection lives at least as long as this.
    const engine::OwnerRef _manager;
    connection::Connection& _connection;
    const std::uint32_t _requestId;
};

class LocalAsyncOpHandler : public AsyncOpHandler {
public:
    explicit LocalAsyncOpHandler(system::CancelAction cancel) : _cancelDelayedExecution(std::move(cancel)) {}
    void Cancel() override { _cancelDelayedExecution(); }
    std::string ToString() const override { return "LocalAsyncOpHandler"; }

private:
    const system::CancelAction _cancelDelayedExecution;
};

// For an answer that is on its way already.
class NullAsyncOpHandler : public AsyncOpHandler {
public:
    void Cancel() override {}
    std::string ToString() const override { return "NullAsyncOpHandler"; }
};
}

std::string AsyncOpObject::ToString() const {
    return data::Format("AsyncOp[n={0}, local={1}, sent={2}, p={3}, r={4}]", Name, Local, Sent, log::Discreet(Params),
                        log::Discreet(Response));
}

DefaultAsyncOpManager::DefaultAsyncOpManager(environment::Environment& env, debug::Debug& debug,
                                             connection::Connection& connection, system::SystemServices& sys,
                                             configurationv2::ConfigurationV2& configuration)
    : _debug(debug), _connection(connection), _sys(sys), _opFactory("asyncOp", Checked(env), false),
      _antiDDoS(sys, configuration) {}

std::unique_ptr<AsyncOpHandler> DefaultAsyncOpManager::AsyncOp(const std::string& name, const data::Dictionary& data,
                                                               engine::OwnerRef owner, AsyncOpCallback callback) {
    auto op = std::make_shared<AsyncOpObject>();
    op->Name = name;
    op->Owner = owner;
    op->Callback = std::move(callback);
    try {
        // The copy keeps later changes by the caller out of the request and its cache key. If it
        // can't be made, the caller gets an answer with "_error" instead of an exception.
        op->Params = data ? Data::Clone(data) : data::Dictionary::New();
    } catch (const Error& error) {
        return Refuse(op, error.Message());
    }

    data::Value flag = _debug.GetDebug(debug::DebugFlags::LOCAL_ASYNC_OPS);
    bool isLocal = flag.Is<bool>() && flag.As<bool>() && _opFactory.CanInstantiate(name);
    if (isLocal)
        return std::make_unique<LocalAsyncOpHandler>(
            _sys.DelayedExecution(this, 0, [this, op] { ExecuteAsyncOpLocally(op); }));
    // Asking the filter counts the call, so it is asked once and only after the local way is ruled
    // out: local operations use up no allowance, whereas those served from the cache do.
    if (_antiDDoS.shouldFilterAsyncOp(name)) return Refuse(op, DDOS_FILTERED);
    return ExecuteAsyncOpRemotely(op);
}

// No handle is returned, yet the callback still gets an answer with "_error". The delay keeps it
// from running inside the caller's own call to AsyncOp.
std::unique_ptr<AsyncOpHandler> DefaultAsyncOpManager::Refuse(const Op& op, const std::string& message) {
    op->Response = BuildErrorResponseObject(nullptr, message);
    _sys.DelayedExecution(this, 0, [op] { NotifyAsyncOpCallback(op); });
    return nullptr;
}

void DefaultAsyncOpManager::ExecuteAsyncOpLocally(const Op& op) {
    try {
        op->Response = _opFactory.Instantiate(op->Name)->execute(op->Params);
        op->Local = true;
    } catch (...) {
        _logger.Error("Executing asyncOp {0}: o={1} m={2}", op->Name, op->ToString(), std::current_exception());
        op->Response = BuildErrorResponseObject(nullptr, MessageOf(std::current_exception()));
    }
    // This stands outside the try, so an exception from the callback isn't mistaken for a failure
    // of the operation, which would call it twice.
    NotifyAsyncOpCallback(op);
}

// An operation without an entry gets zeros, and with these both age limits rule out the cache.
DefaultAsyncOpManager::Definition DefaultAsyncOpManager::DefinitionOf(const std::string& name) const {
    data::Dictionary entry = _opFactory.EntryFor(name);
    if (!entry) return {};
    return {Data::Opt<int>(entry, "maxAge"), Data::Opt<std::int64_t>(entry, "maxStale"),
            Data::Opt<int>(entry, "timeout")};
}

std::unique_ptr<AsyncOpHandler> DefaultAsyncOpManager::ExecuteAsyncOpRemotely(const Op& op) {
    if (_logger.IsDebugEnabled()) _logger.Debug("asyncOp: sending o={0}", op->ToString());
    op->Sent = true;
    Definition definition = DefinitionOf(op->Name);
    std::string key = CacheKeyOf(*op);
    // Decided before the answer comes and handed on, so that a cached answer isn't stored again.
    // Otherwise its age would start anew at each use, and with a maxAge of 60 and a call every 30
    // seconds it would never expire.
    bool isCached = CanUseCachedResponse(key, definition.maxAge);
    // This holds more than a callback has room for.
    auto handle = std::make_shared<std::function<void(const data::Dictionary&)>>(
        [=, this](const data::Dictionary& answer) { HandleAnswer(op, key, definition, isCached, answer); });
    if (isCached) {
        // Taken out of the map now, since the entry may be cleaned away before the delayed call
        // runs.
        data::Dictionary response = _cachedResponses.at(key).response;
        _sys.DelayedExecution(this, 0, [handle, response] { (*handle)(response); });
        return std::make_unique<NullAsyncOpHandler>();
    }
    std::uint32_t id = _connection.post(
        "aOp", Data::Obj("n", op->Name, "p", op->Params), this,
        [handle](const data::Dictionary& answer) { (*handle)(answer); }, definition.timeout, false, false);
    return std::make_unique<DefaultAsyncOpHandler>(this, _connection, id);
}

void DefaultAsyncOpManager::HandleAnswer(const Op& op, const std::string& key, const Definition& definition,
                                         bool isCached, const data::Dictionary& answer) {
    op->Response = ResponseOf(key, definition, answer);
    if (_logger.IsDebugEnabled()) _logger.Debug("asyncOp: response o={0}", op->ToString());
    // Both levels must be right: an answer with "success" can still carry a refusal, which
    // ResponseOf has turned into "_error" and which must not be served again.
    bool isGood = Data::Opt<bool>(answer, "success") && !op->Response.Has("_error");
    if (isGood && !isCached) CacheResponse(key, definition, answer);
    CleanCachedResponses();
    NotifyAsyncOpCallback(op);
}

// Checks "success" first and "s" inside "params" next. {"success": true, "params": {"s": true,
// "r": {"n": 1}}} gives {"n": 1}; with "s" false and "m" as "full", it gives a copy of the whole
// answer with "full" as the message under "_error".
data::Dictionary DefaultAsyncOpManager::ResponseOf(const std::string& key, const Definition& definition,
                                                   const data::Dictionary& answer) {
    // An answer can serve again, so everybody gets a copy.
    auto resultOf = [](const data::Dictionary& given) {
        const data::Value* result = given.Find("r");
        return result ? Data::Clone(result->AsDictionary()) : data::Dictionary();
    };
    if (Data::Opt<bool>(answer, "success")) {
        auto params = Data::Get<data::Dictionary>(answer, "params");
        bool isDone = Data::Has<bool>(params, "s") && Data::Get<bool>(params, "s");
        data::Dictionary result = isDone ? resultOf(params) : nullptr;
        return result ? result : BuildErrorResponseObject(answer, isDone ? data::Value() : TextAt(params, "m"));
    }
    if (!answer.Has("timeout")) return BuildErrorResponseObject(answer, TextAt(answer, "error"));
    data::Dictionary earlier;
    // An answer too old for maxAge can still help after a timeout: with maxAge 60 and maxStale
    // 600, one that is 100 seconds old is passed over at first but serves here. Other errors get
    // no such substitute.
    if (CanUseCachedResponse(key, definition.maxStale))
        earlier = resultOf(Data::Get<data::Dictionary>(_cachedResponses.at(key).response, "params"));
    return earlier ? earlier : BuildErrorResponseObject(answer, "Timeout");
}

void DefaultAsyncOpManager::NotifyAsyncOpCallback(const Op& op) {
    if (op->Callback && op->Owner.Alive()) op->Callback(op->Response);
}

data::Dictionary DefaultAsyncOpManager::BuildErrorResponseObject(const data::Dictionary& data,
                                                                 const data::Value& message) {
    data::Dictionary response = data ? Data::Clone(data) : data::Dictionary::New();
    response.Set("_error", Data::Obj("message", message.IsNull() ? "Unspecified error message" : message));
    return response;
}

std::string DefaultAsyncOpManager::CacheKeyOf(const AsyncOpObject& op) {
    return log::StringUtils::MD5(op.Name + data::JSON::Stringify(op.Params));
}

std::int64_t DefaultAsyncOpManager::SecondsSince(std::int64_t runTime) const {
    return (_sys.RuntimeInMilliseconds() - runTime) / 1000;
}

// Ages are whole seconds, rounded down: with a limit of 60, an answer serves up to 59,999
// milliseconds and no longer at 60,000. A limit of 0 turns the use off.
bool DefaultAsyncOpManager::CanUseCachedResponse(const std::string& key, std::int64_t limit) const {
    auto found = _cachedResponses.find(key);
    return limit > 0 && found != _cachedResponses.end() && SecondsSince(found->second.storedAt) < limit;
}

void DefaultAsyncOpManager::CacheResponse(const std::string& key, const Definition& definition,
                                          const data::Dictionary& answer) {
    // One positive limit is enough, so an operation with only maxStale is stored just for
    // timeouts.
    if (definition.maxAge < 1 && definition.maxStale < 1) return;
    _cachedResponses[key] = {_sys.RuntimeInMilliseconds(), definition.maxAge, definition.maxStale, answer};
}

void DefaultAsyncOpManager::CleanCachedResponses() {
    // The longer limit decides, so that an answer past maxAge stays available for a timeout. With
    // 60 and 600 it goes once its age reaches 601 whole seconds.
    std::erase_if(_cachedResponses, [this](auto& entry) {
        const CachedResponse& cached = entry.second;
        return SecondsSince(cached.storedAt) > std::max(cached.maxAge, cached.maxStale);
    });
}
}
