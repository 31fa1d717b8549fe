/*
 * Keeps each currency in a record of its own on the device. For coins, the wallet first reads what
 * an older app stored and hands it to the new currency as its starting record. Both classes rely
 * on Register calling recover before it returns.
 */
#include "gs/state/currency/persistable_wallet.h"
#include "gs/core/environment/environment.h"
#include "gs/data/data.h"
#include "gs/state/state_manager.h"

namespace gs::currency {

using data::Data;

namespace {
const di::Register<PersistableWallet, state::StateManager, persist::MandatoryPersistence, environment::Environment>
    registered("gs.currency.PersistableWallet");
}

void CoinsCurrencyV1::recover(const std::string&, std::uint32_t, const data::Dictionary& blob) {
    if (Data::Opt<bool>(blob, "evaluated")) return;
    _legacyCoins = Data::Opt<int>(blob, "cl");
    _freeCoins = Data::Opt<int>(blob, "cf");
    _purchasedCoins = Data::Opt<int>(blob, "cp");
    _dataRecovered = true;
}

data::Dictionary CoinsCurrencyV1::persist(const std::string&) {
    // Without older coins the record is marked, and recover then skips it.
    if (!_dataRecovered) return Data::Obj("evaluated", true);
    return Data::Obj("cl", _legacyCoins, "cf", _freeCoins, "cp", _purchasedCoins);
}

PersistableCurrency::PersistableCurrency(persist::Persistence& persistence, const std::string& type,
                                         const data::Dictionary& record)
    : AbstractCurrency(type) {
    // Must come before Register, whose recovery overwrites the given record with the stored one.
    // In the other order the given record would win.
    fromObject(record);
    _handle = persistence.Register(*this, PERSISTENCE_PREFIX + type);
}

void PersistableCurrency::Save() { _handle->Persist(); }

std::unique_ptr<Currency> PersistableWallet::CreateCurrency(const std::string& type, const data::Dictionary& record) {
    data::Dictionary first = record;
    if (type == CurrencyType::COINS) {
        CoinsCurrencyV1 older(_persistence);
        if (older.containsData())
            first = Data::Obj("legacy", older.getLegacyBalance(), "soft", older.getFreeBalance(), "hard",
                              older.getPurchasedBalance());
    }
    return std::make_unique<PersistableCurrency>(_persistence, type, first);
}
}
