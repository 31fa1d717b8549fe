#pragma once
#include "gs/data/log.h"
#include "gs/state/currency/currency.h"

namespace gs::currency {

// The balance from one source.
struct CurrencyHandler {
    const char* source;
    int Balance = 0;
};

// A currency with its rules. Subclasses know where it is kept.
class AbstractCurrency : public engine::Owner, public Currency {
public:
    bool Migrate(int amount) override;
    void Add(int amount, const std::string& source) override;
    bool Consume(int amount) override;
    int Balance(const std::optional<std::string>& source = {}) const override;
    data::Dictionary Data() override;
    void Refresh() override {}

protected:
    explicit AbstractCurrency(std::string type) : _type(std::move(type)) {}

    // The currency as a record, and back.
    data::Dictionary toObject() const;
    void fromObject(const data::Dictionary& record);

    const std::string _type;

private:
    // The place of a source among the handlers. An unknown one is an APIError.
    std::size_t IndexOf(const std::string& source) const;
    bool HasRoomFor(int amount) const;

    // In the order in which they are spent.
    CurrencyHandler _handlers[3] = {{CurrencySource::LEGACY}, {CurrencySource::HARD}, {CurrencySource::SOFT}};

    bool _migrated = false;
    data::Dictionary _data;
    log::Logger _logger = LoggerFactory::GetLogger("gs.currency.AbstractCurrency");
    log::Logger _auditLogger = LoggerFactory::GetLogger("audit.currency");
};
}
