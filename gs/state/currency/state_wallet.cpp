/*
 * Keeps the currencies in the player's state tree. Save writes a currency's record into "wallet",
 * and Refresh reads it back when the state changes or the wallet is refreshed. The protocol
 * version in the start-up descriptor decides how Save writes: directly into the tree, or through
 * UpdateCurrencyOp, which the state manager runs.
 */
#include "gs/state/currency/state_wallet.h"
#include "gs/core/environment/environment.h"
#include "gs/core/state_version.h"
#include "gs/data/data.h"
#include "gs/data/format.h"
#include "gs/state/state_manager.h"

namespace gs::currency {

using data::Data;

namespace {

const di::Register<StateWallet, state::StateManager, environment::Environment> registered("gs.currency.StateWallet");
const engine::Register<UpdateCurrencyOp> operation("gs.currency.UpdateCurrencyOp");

StateVersion VersionOf(const environment::Environment& env) {
    auto version = StateVersionIn(env.StartupInfo());
    if (!version) throw APIError("Missing version in API descriptor");
    return *version;
}

// Names of currencies come from outside and may contain dots.
data::Dictionary ChildOf(const data::Dictionary& tree, const char* key) {
    // A missing child, or one that isn't a dictionary, is replaced by a new one inside the tree,
    // so what callers write into the result ends up in the tree.
    const data::Value* found = tree.Find(key);
    if (data::Dictionary child = found ? found->AsDictionary() : nullptr) return child;
    data::Dictionary made = data::Dictionary::New();
    tree.Set(key, made);
    return made;
}
}

StateCurrency::StateCurrency(environment::Environment& env, state::StateManager& stateManager, const std::string& type,
                             const data::Dictionary& record)
    : AbstractCurrency(type), _stateManager(stateManager), _version(VersionOf(env)) {
    // SyncOp of DefaultStateManager doesn't invoke OnChange, so a save through it doesn't come
    // back as a refresh.
    _stateManager.OnChange.Register(this, [this](const StateEventArgs&) { Refresh(); });
    fromObject(record);
}

void StateCurrency::Refresh() {
    data::Dictionary state = _stateManager.UserState();
    auto wallet = state ? Data::Opt<data::Dictionary>(state, "wallet") : nullptr;
    const data::Value* record = wallet ? wallet.Find(_type) : nullptr;
    // Without a usable record the currency keeps what it has.
    if (record && record->IsDictionary()) fromObject(record->AsDictionary());
}

void StateCurrency::Save() {
    switch (_version) {
    case StateVersion::v2:
        ChildOf(_stateManager.UserState(), "wallet").Set(_type, toObject());
        return _stateManager.Update();
    case StateVersion::v1:
        return _stateManager.SyncOp("UpdateCurrencyOp",
                                    Data::Obj("wallet", Data::Obj("type", _type, "data", toObject())));
    default: throw APIError(data::Format("Unknown version: {0}", int(_version)));
    }
}

std::unique_ptr<Currency> StateWallet::CreateCurrency(const std::string& type, const data::Dictionary& record) {
    return std::make_unique<StateCurrency>(_env, _stateManager, type, record);
}

void StateWallet::Refresh() {
    // Comes before OnRefresh, so that its listeners see the new balances.
    for (auto& [type, currency] : _currencies) currency->Refresh();
    OnRefresh.Invoke();
}

void UpdateCurrencyOp::execute(const data::Dictionary& state, const data::Dictionary& parameters, SyncOpServices&) {
    // "currencies" adds to what is there, while "wallet" below replaces the whole record of one
    // type.
    auto given = Data::Opt<data::Dictionary>(parameters, "currencies");
    if (given) Data::AddAll(ChildOf(state, "currencies"), given);
    // A StateCurrency saves itself, where it looks for its record later.
    if (auto saved = Data::Opt<data::Dictionary>(parameters, "wallet"))
        ChildOf(state, "wallet").Set(Data::Get<std::string>(saved, "type"), Data::Get<data::Value>(saved, "data"));
}
}
