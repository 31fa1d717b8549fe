#pragma once
#include "gs/data/data.h"
#include <unordered_map>

namespace gs::log {

// "Error"
std::string_view NameOf(LogLevel level);

// Decides by the logger's name whether a line is wanted. Without a configuration only errors are.
class LogLevelEvaluator {
public:
    // the level of all loggers that no other entry names
    static constexpr const char* DEFAULT = ".default";

    bool IsLogEnabled(const std::string& name, LogLevel level);

    // From each level on, by the names of loggers or what these begin with: {".default": 3, "gs.store": 0}. The longest
    // one that fits decides. An entry that is no number is left out.
    const data::Dictionary& Configuration() const { return _configuration; }
    void SetConfiguration(const data::Dictionary& levels);

    // Of lines that are enabled, the share that passes: {"gs.store.FileStore": {"0d9c4a27be": 0.25}}, by logger and by
    // the hash of the kind of line.
    bool IsLogFiltered(const std::string& name, std::string_view logHash) const;
    const data::Dictionary& Filter() const { return _filter; }
    void SetFilter(const data::Dictionary& shares) { _filter = shares; }

private:
    int CalcMinLevel(std::string_view name) const;
    // what was decided for each logger
    std::unordered_map<std::string, int> _cache;
    data::Dictionary _configuration = data::Dictionary::New(), _filter;
};
}
