#include "gs/core/log/log_level_evaluator.h"
#include "engine/base/random.h"

namespace gs::log {

std::string_view NameOf(LogLevel level) {
    constexpr std::string_view names[] = {"Debug", "Info", "Warn", "Error", "Max"};
    return names[int(level)];
}

bool LogLevelEvaluator::IsLogEnabled(const std::string& name, LogLevel level) {
    auto known = _cache.find(name);
    if (known == _cache.end()) known = _cache.emplace(name, CalcMinLevel(name)).first;
    return int(level) >= known->second;
}

void LogLevelEvaluator::SetConfiguration(const data::Dictionary& levels) {
    _cache.clear();
    _configuration = data::Dictionary::New();
    if (!levels) return;
    for (auto [name, value] : levels)
        if (auto level = data::TryConvert<int>(value)) _configuration.Set(name, *level);
}

int LogLevelEvaluator::CalcMinLevel(std::string_view name) const {
    const data::Value* byDefault = _configuration.Find(DEFAULT);
    int least = byDefault ? byDefault->As<int>() : int(LogLevel::Error);
    std::size_t longest = 0;
    for (auto [prefix, level] : _configuration) {
        bool fits = name.starts_with(prefix) && (name.size() == prefix.size() || name[prefix.size()] == '.');
        if (!fits || prefix.size() < longest) continue;
        longest = prefix.size();
        least = level.As<int>();
    }
    return least;
}

bool LogLevelEvaluator::IsLogFiltered(const std::string& name, std::string_view logHash) const {
    const data::Value* lines = _filter ? _filter.Find(name) : nullptr;
    data::Dictionary shares = lines ? lines->AsDictionary() : nullptr;
    const data::Value* share = shares ? shares.Find(logHash) : nullptr;
    auto passes = share ? data::TryConvert<double>(*share) : std::nullopt;
    if (!passes) return false;

    // A random number from 0 up to, but not including, 1.
    double draw = double(engine::Chance->Bits() >> 11) / double(1ull << 53);
    return draw >= *passes;
}
}
