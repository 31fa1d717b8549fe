#pragma once
#include "gs/state/currency/abstract_currency.h"
#include "gs/state/currency/abstract_wallet.h"
#include "gs/state/persist/persistence.h"

namespace gs::currency {

// The coins of an older app, as it stored them.
class CoinsCurrencyV1 : public persist::Persistable {
public:
    static constexpr const char* Key = "gs.currency.CoinsCurrency";
    explicit CoinsCurrencyV1(persist::Persistence& persistence) : _handle(persistence.Register(*this, Key)) {}

    bool containsData() const { return _dataRecovered; }
    int getLegacyBalance() const { return _legacyCoins; }
    int getFreeBalance() const { return _freeCoins; }
    int getPurchasedBalance() const { return _purchasedCoins; }

    std::uint32_t PersistableVersion() const override { return 0; }
    void recover(const std::string& key, std::uint32_t storedVersion, const data::Dictionary& blob) override;
    data::Dictionary persist(const std::string& key) override;

private:
    int _legacyCoins = 0, _freeCoins = 0, _purchasedCoins = 0;
    bool _dataRecovered = false;
    std::shared_ptr<persist::PersistenceHandle> _handle;
};

// A currency with a record of its own on the device.
class PersistableCurrency : public AbstractCurrency, public persist::Persistable {
public:
    static constexpr const char* PERSISTENCE_PREFIX = "currency_";

    // What is stored counts more than the given record.
    PersistableCurrency(persist::Persistence& persistence, const std::string& type, const data::Dictionary& record);
    void Save() override;
    std::uint32_t PersistableVersion() const override { return 0; }
    void recover(const std::string&, std::uint32_t, const data::Dictionary& blob) override { fromObject(blob); }
    data::Dictionary persist(const std::string&) override { return toObject(); }

private:
    std::shared_ptr<persist::PersistenceHandle> _handle;
};

// Keeps each currency on the device. Coins of an older app are taken over at the first start.
class PersistableWallet : public AbstractWallet {
public:
    PersistableWallet(state::StateManager& stateManager, persist::MandatoryPersistence& persistence,
                      environment::Environment& env)
        : AbstractWallet(stateManager, env), _persistence(persistence) {}

protected:
    std::unique_ptr<Currency> CreateCurrency(const std::string& type, const data::Dictionary& record) override;

private:
    persist::MandatoryPersistence& _persistence;
};
}
