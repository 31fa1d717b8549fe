#pragma once
#include "gs/core/state_version.h"
#include "gs/state/currency/abstract_currency.h"
#include "gs/state/currency/abstract_wallet.h"
#include "gs/state/op_services.h"

namespace gs::currency {

// A currency in the player's state, which the server knows too.
class StateCurrency : public AbstractCurrency {
public:
    StateCurrency(environment::Environment& env, state::StateManager& stateManager, const std::string& type,
                  const data::Dictionary& record);
    void Save() override;

    // Takes over what the state says now.
    void Refresh() override;

private:
    state::StateManager& _stateManager;

    // The version of the protocol for the state.
    const StateVersion _version;
};

class StateWallet : public AbstractWallet {
public:
    using AbstractWallet::AbstractWallet;
    void Refresh() override;

protected:
    std::unique_ptr<Currency> CreateCurrency(const std::string& type, const data::Dictionary& record) override;
};

// Stores currencies in the state.
class UpdateCurrencyOp : public SyncOp {
public:
    void execute(const data::Dictionary& state, const data::Dictionary& parameters, SyncOpServices& services) override;
};
}
