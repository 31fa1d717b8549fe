#include "gs/core/log/log_registry_manager.h"
#include "gs/core/log/log_level_evaluator.h"
#include "gs/core/log/string_utils.h"

namespace gs::log {

std::string LogRegistryManager::GetLogHash(LogLevel level, const std::string& name, std::string_view format) {
    return StringUtils::MD5(std::string(NameOf(level)) + "-" + name + "-" + std::string(format)).substr(0, 10);
}

LogRegistryManager::LogStatus LogRegistryManager::RegisterLog(const std::string& name, const std::string& logHash) {
    if (_sys.IsTesting()) return LogStatus::Normal;
    if (_spamLogs.contains(logHash)) return LogStatus::Spam;
    std::int64_t now = _sys.EpochMilliseconds();
    auto& entries = _logRegistry[name];
    std::erase_if(entries, [&](const Entry& entry) { return entry.time < now - LOG_REGISTRY_TIME; });
    entries.push_back({logHash, now});
    if (std::ranges::count(entries, logHash, &Entry::logHash) < LOG_SPAM_QTY) return LogStatus::Normal;
    _spamLogs.insert(logHash);
    return LogStatus::FirstSpam;
}
}
