/*
 * Checks balances, limits and storage of currencies, in a wallet that keeps its own records and in
 * one that writes into the player's state. Coins() acts as a restart: state and store live on in
 * the fixture, while wallet, persistence and environment are made anew. What a test reads after it
 * has therefore gone through the store or the state.
 */
#include "gs/core/environment/default_environment.h"
#include "gs/data/data.h"
#include "gs/state/currency/persistable_wallet.h"
#include "gs/state/currency/state_wallet.h"
#include "gs/state/persist/store_persistence.h"
#include "gs/state/state_manager.h"
#include "gs/state/store/memory_store.h"
#include "tests/engine/base/log_lines.h"
#include "tests/gs/core/errors.h"
#include <gtest/gtest.h>

using namespace gs;
using currency::Currency;
using data::Data;

namespace {

// A player's state that goes nowhere.
class State : public state::NullStateManager {
public:
    // Only counts, so a test can tell whether a wallet has announced its change.
    void Update() override { updates++; }
    data::Dictionary UserState() const override { return tree; }
    data::Dictionary tree = data::Dictionary::New();
    int updates = 0;
};

// A store that doesn't take dots in keys for paths.
class Store : public store::MemoryStore {
public:
    bool HasValue(const std::string& name) override { return Contents().Has(name); }
    data::Value GetValue(const std::string& name) override {
        const data::Value* value = Contents().Find(name);
        return value ? *value : data::Value();
    }
    void SetValue(const std::string& name, const data::Value& value, engine::Callback<void(bool)>) override {
        Contents().Set(name, value);
    }
};

class CurrencyTest : public testing::Test {
protected:
    // Starts the wallet again with what is stored.
    Currency& Coins() {
        // The wallet was built on the persistence and the environment, so it goes before they are
        // replaced. This also ends the currencies it handed out: a reference from an earlier call
        // must not be used any more.
        wallet.reset();
        persistence.emplace(store);
        env.emplace();
        env->Init(Data::Obj("version", 2));
        wallet = std::make_unique<currency::PersistableWallet>(state, *persistence, *env);
        wallet->OnStartup();
        return wallet->GetCurrency("coins");
    }
    // Gives legacy, hard and soft, then the total, such as "5 3 10 18".
    static std::string Balances(Currency& coins) {
        std::string text;
        for (const char* source : {"legacy", "hard", "soft"}) text += std::to_string(coins.Balance(source)) + " ";
        return text + std::to_string(coins.Balance());
    }
    void StoreOldCoins() {
        // The record of the old format: "cl" arrives as legacy, "cf" as soft and "cp" as hard
        // coins.
        store.SetValue("gs.currency.CoinsCurrency", Data::Obj("v", 0, "d", Data::Obj("cl", 5, "cf", 10, "cp", 3)), {});
    }

    State state;
    Store store;
    std::optional<persist::StorePersistence> persistence;
    std::optional<environment::DefaultEnvironment> env;
    std::unique_ptr<currency::AbstractWallet> wallet;
};

TEST_F(CurrencyTest, SpendsTheOldestCoinsFirst) {
    StoreOldCoins();
    Currency& coins = Coins();
    EXPECT_EQ(Balances(coins), "5 3 10 18");
    // Takes the 5 legacy coins first, then 2 of the 3 hard ones, and leaves the soft ones alone.
    EXPECT_TRUE(coins.Consume(7));
    EXPECT_EQ(Balances(coins), "0 1 10 11");
    // More than the total of 11 is refused as a whole, without taking a part. A negative amount is
    // refused as well, while zero succeeds and changes nothing.
    EXPECT_FALSE(coins.Consume(20));
    EXPECT_FALSE(coins.Consume(-1));
    EXPECT_TRUE(coins.Consume(0));
    EXPECT_EQ(Balances(coins), "0 1 10 11");
    EXPECT_EQ(Balances(Coins()), "0 1 10 11") << "the old record counts only once";
}

TEST_F(CurrencyTest, RefusesWhatIsNoAmountOrSource) {
    Currency& coins = Coins();
    EXPECT_EQ(Balances(coins), "0 0 0 0");
    EXPECT_TRUE(store.HasValue("currency_coins"));
    // Leaves room for exactly one more coin. The limit holds for the total of all sources, so 2
    // hard coins are refused below although there are no hard ones yet.
    coins.Add(INT32_MAX - 1, "soft");
    struct Case {
        int amount;
        const char* source;
        const char* error;
    } cases[] = {
        {0, "soft", "trying to add an invalid amount of coins: 0 (soft)"},
        {2, "hard", "trying to add an invalid amount of coins: 2 (hard)"},
        {1, "legacy", "use 'migrate' method to modify legacy coins balance"},
        {1, "found", "Invalid currency source: found for type: coins"},
    };
    for (auto& [amount, source, error] : cases) EXPECT_EQ(ErrorOf([&] { coins.Add(amount, source); }), error);
    EXPECT_EQ(coins.Balance(), INT32_MAX - 1);
    LogLines log;
    // Migrate() answers false where Add() throws. Two coins would pass INT32_MAX, one reaches it
    // exactly, and after that nothing more fits.
    EXPECT_FALSE(coins.Migrate(2));
    EXPECT_TRUE(coins.Migrate(1));
    EXPECT_FALSE(coins.Migrate(1));
    EXPECT_EQ(Balances(Coins()), "1 0 2147483646 2147483647");
}

TEST_F(CurrencyTest, HasTheCurrenciesThatTheStateNames) {
    // The dot is part of the name here. "wood" has no proper record, but it is named, so it exists
    // with a balance of 0.
    state.tree.Set("wallet", Data::Obj("gems.blue", Data::Obj("soft", 4), "wood", 5));
    Coins();
    EXPECT_EQ(wallet->GetCurrency("gems.blue").Balance(), 4);
    EXPECT_EQ(wallet->GetCurrency("wood").Balance(), 0);
    EXPECT_EQ(ErrorOf([&] { wallet->GetCurrency("iron"); }), "There is no currency iron");

    wallet = std::make_unique<currency::StateWallet>(state, *env);
    wallet->OnStartup();
    wallet->GetCurrency("gems.blue").Add(2, "hard");
    EXPECT_EQ(state.updates, 1);
    // In a path the dot has to be escaped, or it would part "gems" from "blue".
    EXPECT_EQ(Data::Get<int>(state.tree, {"wallet", "gems\\.blue", "hard"}), 2);
    // Changes the tree without the wallet's knowledge. After OnChange it has to count the new
    // value: 4 soft and 9 hard coins make 13.
    Data::Set(state.tree, {"wallet", "gems\\.blue", "hard"}, 9);
    state.OnChange.Invoke({});
    EXPECT_EQ(wallet->GetCurrency("gems.blue").Balance(), 13);
}

// The state may come from a server.
TEST_F(CurrencyTest, AWrongRecordCostsOnlyItself) {
    // "many" is no number and counts as nothing, but the 3 hard coins beside it still do, and
    // "gems" isn't touched by the wrong entry.
    state.tree.Set("wallet",
                   Data::Obj("wood", Data::Obj("soft", "many", "hard", 3, "d", 5), "gems", Data::Obj("soft", 4)));
    EXPECT_EQ(Coins().Balance(), 0);
    EXPECT_EQ(wallet->GetCurrency("wood").Balance(), 3);
    EXPECT_EQ(wallet->GetCurrency("gems").Balance(), 4);
    // Even if the whole wallet is no dictionary, the start succeeds and there are coins, with a
    // balance of 0.
    state.tree.Set("wallet", 5);
    EXPECT_EQ(Coins().Balance(), 0);
}
}
