#pragma once
#include "engine/base/handlers.h"
#include "gs/core/di/service.h"
#include "gs/data/value.h"
#include <optional>
#include <string>

namespace gs::currency {

// Where coins come from.
struct CurrencySource {
    // Carried over from an older app.
    static constexpr const char* LEGACY = "legacy";

    // Won or given.
    static constexpr const char* SOFT = "soft";

    // Bought.
    static constexpr const char* HARD = "hard";
};

struct CurrencyType {
    static constexpr const char* COINS = "coins";
};

// What the player has of one currency, told apart by where it comes from.
class Currency {
public:
    virtual ~Currency() = default;

    // Takes over what an older app had. That works once.
    virtual bool Migrate(int amount) = 0;

    // Adds soft or hard coins. A wrong amount or source is an APIError.
    virtual void Add(int amount, const std::string& source) = 0;

    // Spends legacy coins first, then hard ones, then soft ones. Answers false if there aren't enough.
    virtual bool Consume(int amount) = 0;

    // What there is from one source, or from all of them.
    virtual int Balance(const std::optional<std::string>& source = {}) const = 0;

    // Anything that is kept along with the currency.
    virtual data::Dictionary Data() = 0;

    virtual void Save() = 0;
    virtual void Refresh() = 0;
};

// All currencies of the player.
class Wallet {
public:
    virtual ~Wallet() = default;
    virtual void Refresh() = 0;

    // An unknown one is an APIError.
    virtual Currency& GetCurrency(const std::string& type) = 0;

    engine::Handlers<> OnRefresh;
};
inline const di::Register<Wallet> walletInterface("gs.currency.Wallet");
}
