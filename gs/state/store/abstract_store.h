#pragma once
#include "gs/core/debug/debug.h"
#include "gs/core/environment/environment.h"
#include "gs/core/system/system_services.h"
#include "gs/data/log.h"
#include "gs/state/store/store.h"
#include <optional>

namespace gs::store {

// Holds the values of a store in one dictionary. The store is cleared when it is told to, and when its contents belong
// to another backend.
class AbstractStore : public di::Service, public Store {
public:
    // While this key is set, the next start resets the store.
    static constexpr const char* RESET_SENTRY = "__resetSentry";

    // This key holds the identifiers of whom the contents belong to.
    static constexpr const char* IDENTIFIERS = "__identifiers";

    AbstractStore(system::SystemServices& sys, environment::Environment& env, debug::Debug& debug);

    bool Initialized() const override { return bool(_store); }
    bool HasValue(const std::string& name) override;

    // Answers a dictionary or null.
    data::Value GetValue(const std::string& name) override;

    void SetValue(const std::string& name, const data::Value& value, engine::Callback<void(bool)> done = {}) override;
    void DelValue(const std::string& name, engine::Callback<void(bool)> done = {}) override;
    void Commit() override {}
    void Clear() override;

    const data::Dictionary& Store() const { return _store; }

    // The identifier of the SDK instance.
    const std::optional<std::string>& StoreId() const { return _storeId; }

    system::SystemServices& Sys() const { return _sys; }

    engine::Handlers<> OnStorageReactivated, OnStorageDeactivated;

    // Whether data that was stored for one backend serves the other.
    static bool isValidUrlMigration(const std::optional<std::string>& oldUrl, const std::optional<std::string>& newUrl);

protected:
    // Takes over the contents as soon as they are known. It must be called once.
    void InitStore(const data::Dictionary& contents);

    // Records whom the contents belong to from now on, and answers whether they belonged to somebody else.
    bool UpdateIdentifiers(const data::Dictionary& startupInfo);

    // The name under which the dictionary has a key, to read it or to write it. None means that it isn't there.
    virtual std::optional<std::string> MapKey(const std::string& key, bool) { return key; }

    // Tells which key has changed. Null means all of them.
    virtual void DidUpdateStore(const std::string*) {}

private:
    void DebugChangeHandler();
    const char* ReasonToReset();
    system::SystemServices& _sys;
    environment::Environment& _env;
    debug::Debug& _debug;
    std::optional<std::string> _storeId;
    data::Dictionary _store;
    log::Logger _logger = LoggerFactory::GetLogger("gs.store.AbstractStore");
};
}
