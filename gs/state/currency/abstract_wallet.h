#pragma once
#include "engine/base/ordered_map.h"
#include "gs/state/currency/currency.h"
#include <memory>

namespace gs::environment {
class Environment;
}
namespace gs::state {
class StateManager;
}

namespace gs::currency {

// Has the currencies that the player's state and the start-up descriptor name in their "wallet", and always coins.
class AbstractWallet : public di::Service, public Wallet, public di::Lifecycle {
public:
    AbstractWallet(state::StateManager& stateManager, environment::Environment& env)
        : _stateManager(stateManager), _env(env) {}
    void OnStartup() override;
    void Refresh() override {}
    Currency& GetCurrency(const std::string& type) override;

protected:
    // The record may be none.
    virtual std::unique_ptr<Currency> CreateCurrency(const std::string& type, const data::Dictionary& record) = 0;

    state::StateManager& _stateManager;
    environment::Environment& _env;
    engine::OrderedMap<std::unique_ptr<Currency>> _currencies;

private:
    void CreateMissing(const data::Dictionary& records);
};
}
