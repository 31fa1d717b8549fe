/*
 * Turns what the game reports about a player's economy into plain lines that a test can compare.
 * AuditLines makes itself the log manager and AnalyticsLines implements IAnalytics; both gather
 * lines until Take hands them over and leaves their list empty. EconomyTest joins the two to a
 * PlayerTest and installs its analytics again after a restart. Its members are made after the base
 * constructor has run Begin, so they hear nothing of that first start.
 */
#pragma once
#include "gs/data/format.h"
#include "gs/data/log.h"
#include "services/analytics.h"
#include "services/service_factory.h"
#include "tests/support/player_test.h"

// The lines of the audit log.
class AuditLines : public gs::log::LogManager {
public:
    AuditLines() { gs::LoggerFactory::SetManager(this); }
    bool IsLogEnabled(const std::string& name, gs::log::LogLevel level) override {
        return name.starts_with("audit.") && level == gs::log::LogLevel::Info;
    }
    void Log(gs::log::LogLevel, const std::string& name, std::string_view format,
             std::span<const gs::data::Value> arguments) override {
        // Cuts off the six characters of "audit.", so "audit.coins" adds "coins ". This relies on
        // IsLogEnabled, which lets only such names through. Take doesn't empty Loggers, so it
        // grows over the whole test.
        Loggers += name.substr(6) + " ";
        _lines.push_back(arguments.empty() ? std::string(format) : gs::data::FormatValues(format, arguments));
    }
    std::vector<std::string> Take() { return std::exchange(_lines, {}); }

    // of each line
    std::string Loggers;

private:
    std::vector<std::string> _lines;
};

// What analytics hears: the operation, then its arguments.
class AnalyticsLines : public IAnalytics {
public:
    void AppError(std::string_view code, std::string_view description) override {
        Write("AppError", code, description);
    }
    void GameBonusWithCurrency(std::string_view reason, ResourceType currency, int amount) override {
        Write("Bonus", reason, currency, amount);
    }
    void GameBonusWithoutCurrency(std::string_view bundle, std::string_view item, int amount) override {
        Write("Bonus", bundle, item, amount);
    }
    void GameBonusWithoutCurrency(std::string_view bundle, std::string_view item, int amount, int balance) override {
        Write("Bonus", bundle, item, amount, "of", balance);
    }
    void SocialReceiveGift(std::string_view sender, std::string_view item, int amount) override {
        Write("Gift", sender, item, amount);
    }
    void GameSpendResource(std::string_view exchange, std::string_view type, int amount, int balance) override {
        Write("Spend", exchange, type, amount, balance);
    }
    void GameItemBuy(ResourceType type, int cost, std::string_view item, int amount, int balance,
                     std::string_view bundle) override {
        Write("Buy", type, cost, item, amount, balance, bundle);
    }
    void GamePowerup(BoosterType type) override { Write("Powerup", type); }
    void PregameBooster(PregameItemType type) override { Write("Pregame", type); }
    void UnlockOutfit(int id) override { Write("Outfit", id); }
    void AppItemShowed(std::string_view item) override { Write("Shown", item); }
    std::vector<std::string> Take() { return std::exchange(_lines, {}); }

private:
    template <class T> static std::string Text(const T& value) {
        if constexpr (std::is_enum_v<T>)
            return std::string(engine::NameOf(value));
        else
            return gs::data::Format("{0}", value);
    }
    // The fold goes through the arguments in order and puts a space before each: "Bonus" with
    // "gift", "coin" and 5 becomes "Bonus gift coin 5".
    template <class... Args> void Write(const char* operation, const Args&... args) {
        std::string line = operation;
        ((line += " " + Text(args)), ...);
        _lines.push_back(line);
    }
    std::vector<std::string> _lines;
};

// A player whose coins and boosters come and go, with all that is written about it.
class EconomyTest : public PlayerTest {
protected:
    EconomyTest() { Listen(); }
    void Restart() {
        // Read before the restart and set again after it, so that the test goes on at the same
        // wall time. Begin has already run by then.
        std::int64_t now = engine::Time->WallTime();
        PlayerTest::Restart();
        engine::Time->SetWallTime(now);
        Listen();
    }
    std::shared_ptr<AnalyticsLines> analytics = std::make_shared<AnalyticsLines>();
    AuditLines audit;

private:
    void Listen() { ServiceManager::SetAnalytics(analytics); }
};
