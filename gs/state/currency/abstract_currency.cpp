#include "gs/state/currency/abstract_currency.h"
#include "gs/data/data.h"
#include "gs/data/format.h"
#include <algorithm>

namespace gs::currency {

using data::Format;

data::Dictionary AbstractCurrency::toObject() const {
    return data::Data::Obj("legacy", Balance(CurrencySource::LEGACY), "soft", Balance(CurrencySource::SOFT), "hard",
                           Balance(CurrencySource::HARD), "m", _migrated, "d", _data);
}

// What is missing is none, and what isn't readable stays as it was.
template <class T> static void Read(const data::Dictionary& record, const char* key, T& field) {
    auto value = data::Data::Opt<data::Value>(record, key);
    if (value.IsNull())
        field = T();
    else if (auto found = data::TryConvert<T>(value))
        field = *found;
}

void AbstractCurrency::fromObject(const data::Dictionary& record) {
    if (!record) return;
    for (auto& handler : _handlers) Read(record, handler.source, handler.Balance);
    Read(record, "m", _migrated);
    Read(record, "d", _data);
}

std::size_t AbstractCurrency::IndexOf(const std::string& source) const {
    for (std::size_t i = 0; i < std::size(_handlers); i++)
        if (source == _handlers[i].source) return i;
    throw APIError(Format("Invalid currency source: {0} for type: {1}", source, _type));
}

int AbstractCurrency::Balance(const std::optional<std::string>& source) const {
    if (source) return _handlers[IndexOf(*source)].Balance;
    std::int64_t sum = 0;
    for (auto& handler : _handlers) sum += handler.Balance;
    return int(std::clamp<std::int64_t>(sum, INT32_MIN, INT32_MAX));
}

// The sum of all balances must stay a number that everybody can read.
bool AbstractCurrency::HasRoomFor(int amount) const { return std::int64_t(Balance()) + amount <= INT32_MAX; }

data::Dictionary AbstractCurrency::Data() {
    if (!_data) _data = data::Dictionary::New();
    return _data;
}

void AbstractCurrency::Add(int amount, const std::string& source) {
    if (amount < 1 || !HasRoomFor(amount))
        throw APIError(Format("trying to add an invalid amount of coins: {0} ({1})", amount, source));
    if (source == CurrencySource::LEGACY) throw APIError("use 'migrate' method to modify legacy coins balance");
    CurrencyHandler& handler = _handlers[IndexOf(source)];
    int before = handler.Balance;
    handler.Balance += amount;
    Save();
    _auditLogger.Info("add({0}, {1}, {2}, {3}, {4})", source, _type, before, amount, handler.Balance);
}

bool AbstractCurrency::Consume(int amount) {
    if (amount < 0 || Balance() < amount) {
        _logger.Warn("not enough coins to consume ({0}, {1})", amount, Balance());
        return false;
    }
    std::string entries;
    for (auto& handler : _handlers) {
        if (!amount || !handler.Balance) continue;
        if (!entries.empty()) entries += ',';
        entries += Format("[{0}, {1}, {2}, {3}, {4}]", handler.source, _type, handler.Balance, amount,
                          std::max(0, handler.Balance - amount));
        int taken = std::min(amount, handler.Balance);
        handler.Balance -= taken;
        amount -= taken;
    }
    Save();
    _auditLogger.Info("consume({0})", entries);
    return true;
}

bool AbstractCurrency::Migrate(int amount) {
    if (_migrated) return false;
    CurrencyHandler& legacy = _handlers[0];
    if (legacy.Balance > 0) {
        _logger.Error("wrong coins migration state");
        return false;
    }
    if (amount < 1 || !HasRoomFor(amount)) {
        _logger.Warn("trying to migrate an invalid amount of coins: {0}", amount);
        return false;
    }
    legacy.Balance += amount;
    _migrated = true;
    Save();
    _auditLogger.Info("migrate({0})", amount);
    return true;
}
}
