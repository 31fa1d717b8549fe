#pragma once
#include "gs/core/system/system_services.h"
#include "gs/data/log.h"
#include <unordered_map>
#include <unordered_set>

namespace gs::log {

// Notices lines that repeat too often.
class LogRegistryManager {
public:
    enum class LogStatus { Normal, FirstSpam, Spam };

    // The time in milliseconds over which lines are counted.
    static constexpr int LOG_REGISTRY_TIME = 10'000;

    // So many equal lines within that time are too many.
    static constexpr int LOG_SPAM_QTY = 5;

    explicit LogRegistryManager(const system::SystemServices& sys) : _sys(sys) {}

    // Names a kind of line by a hash that doesn't depend on the arguments.
    static std::string GetLogHash(LogLevel level, const std::string& name, std::string_view format);

    // Counts a line. A kind of line that has repeated too often counts as spam until the process ends.
    LogStatus RegisterLog(const std::string& name, const std::string& logHash);

private:
    struct Entry {
        std::string logHash;
        std::int64_t time;
    };
    const system::SystemServices& _sys;

    // The latest lines of each logger, the oldest first.
    std::unordered_map<std::string, std::vector<Entry>> _logRegistry;

    std::unordered_set<std::string> _spamLogs;
};
}
