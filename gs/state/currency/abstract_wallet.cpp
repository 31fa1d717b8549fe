/*
 * Fills the wallet at start-up from three sources in turn: the player's state, the start-up
 * descriptor and an empty coins record. The first source to name a currency supplies its record,
 * since later ones skip types that are already present.
 */
#include "gs/state/currency/abstract_wallet.h"
#include "gs/core/environment/environment.h"
#include "gs/data/data.h"
#include "gs/state/state_manager.h"

namespace gs::currency {

using data::Data;

void AbstractWallet::OnStartup() {
    if (auto state = _stateManager.UserState()) CreateMissing(Data::Opt<data::Value>(state, "wallet").AsDictionary());
    CreateMissing(Data::Opt<data::Value>(_env.StartupInfo(), "state0.wallet").AsDictionary());
    // Takes effect only if neither source above names coins.
    CreateMissing(Data::Obj(CurrencyType::COINS, data::Dictionary::New()));
}

void AbstractWallet::CreateMissing(const data::Dictionary& records) {
    if (!records) return;
    for (auto [type, record] : records.Copy())
        if (!_currencies.Has(type)) _currencies[type] = CreateCurrency(std::string(type), record.AsDictionary());
}

Currency& AbstractWallet::GetCurrency(const std::string& type) {
    auto* currency = _currencies.Find(type);
    if (!currency) throw APIError("There is no currency " + type);
    return **currency;
}
}
