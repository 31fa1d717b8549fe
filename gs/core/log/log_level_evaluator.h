#pragma once
#include "gs/data/data.h"
#include <unordered_map>

namespace gs::log {

// The name of a level, such as "Error".
std::string_view NameOf(LogLevel level);

// Decides by the logger's name whether a line is wanted. Without a configuration only errors are wanted.
class LogLevelEvaluator {
public:
    // The key for the level of all loggers that no other entry names.
    static constexpr const char* DEFAULT = ".default";

    bool IsLogEnabled(const std::string& name, LogLevel level);

    // The lowest level that each logger writes. A key is the name of a logger or the beginning of names: {".default":
    // 3, "gs.store": 0}. The longest fitting key decides. Entries whose value is no number are left out.
    const data::Dictionary& Configuration() const { return _configuration; }
    void SetConfiguration(const data::Dictionary& levels);

    // The share of a kind of enabled lines that passes, by the name of the logger and the hash of the kind of line:
    // {"gs.store.FileStore": {"0d9c4a27be": 0.25}}.
    bool IsLogFiltered(const std::string& name, std::string_view logHash) const;
    const data::Dictionary& Filter() const { return _filter; }
    void SetFilter(const data::Dictionary& shares) { _filter = shares; }

private:
    int CalcMinLevel(std::string_view name) const;

    // Remembers the lowest level of each logger.
    std::unordered_map<std::string, int> _cache;

    data::Dictionary _configuration = data::Dictionary::New(), _filter;
};
}
