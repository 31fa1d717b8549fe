#pragma once
#include "gs/core/async/async_op_anti_ddos.h"
#include "gs/core/async/async_op_manager.h"
#include "gs/core/system/system_services.h"
#include "gs/data/log.h"
#include "gs/state/class_factory.h"
#include <map>

namespace gs::connection {
class Connection;
}
namespace gs::debug {
class Debug;
}

namespace gs::async {

// An operation under way.
struct AsyncOpObject {
    std::string ToString() const;

    std::string Name;
    data::Dictionary Params;
    engine::OwnerRef Owner = engine::Nobody;
    AsyncOpCallback Callback;

    // The answer comes from this device.
    bool Local = false;

    // What the callback receives.
    data::Dictionary Response;

    // It took the way to the server, even if an earlier answer served.
    bool Sent = false;
};

// Sends operations to the server, unless one of these is faster: an implementation on this device, if the debug flag for
// that is set; a refusal, if there were too many calls; or an earlier answer. The descriptor's "asyncOps" says for each
// operation how long an answer serves: "maxAge" seconds in any case, "maxStale" seconds if the server doesn't answer
// within "timeout" milliseconds.
class DefaultAsyncOpManager : public di::Service, public AsyncOpManager {
public:
    static constexpr const char* DDOS_FILTERED = "DDoS Filtered";

    DefaultAsyncOpManager(environment::Environment& env, debug::Debug& debug, connection::Connection& connection,
                          system::SystemServices& sys, configurationv2::ConfigurationV2& configuration);
    std::unique_ptr<AsyncOpHandler> AsyncOp(const std::string& name, const data::Dictionary& data,
                                            engine::OwnerRef owner, AsyncOpCallback callback) override;

private:
    using Op = std::shared_ptr<AsyncOpObject>;

    // An answer that may serve again.
    struct CachedResponse {
        // The run time at which it came.
        std::int64_t storedAt;

        // For how many seconds it serves.
        std::int64_t maxAge, maxStale;

        data::Dictionary response;
    };

    // How an operation is to be treated.
    struct Definition {
        std::int64_t maxAge, maxStale;
        int timeout;
    };
    Definition DefinitionOf(const std::string& name) const;

    std::unique_ptr<AsyncOpHandler> Refuse(const Op& op, const std::string& message);
    std::unique_ptr<AsyncOpHandler> ExecuteAsyncOpRemotely(const Op& op);
    void ExecuteAsyncOpLocally(const Op& op);
    void HandleAnswer(const Op& op, const std::string& key, const Definition& definition, bool isCached,
                      const data::Dictionary& answer);
    data::Dictionary ResponseOf(const std::string& key, const Definition& definition, const data::Dictionary& answer);
    static data::Dictionary BuildErrorResponseObject(const data::Dictionary& data, const data::Value& message);
    static void NotifyAsyncOpCallback(const Op& op);

    static std::string CacheKeyOf(const AsyncOpObject& op);
    std::int64_t SecondsSince(std::int64_t runTime) const;
    bool CanUseCachedResponse(const std::string& key, std::int64_t limit) const;
    void CacheResponse(const std::string& key, const Definition& definition, const data::Dictionary& answer);
    void CleanCachedResponses();

    debug::Debug& _debug;
    connection::Connection& _connection;
    system::SystemServices& _sys;
    state::ClassFactory<gs::AsyncOp> _opFactory;
    AsyncOpAntiDDoS _antiDDoS;
    std::map<std::string, CachedResponse> _cachedResponses;
    log::Logger _logger = LoggerFactory::GetLogger("gs.async.DefaultAsyncOpManager");
};
}
