#pragma once
#include <initializer_list>
#include <string>
#include <string_view>
#include <unordered_set>
#include <vector>

// Counts what players do, for the feats that ask for it: won levels as "stats.global.wins", and those with the lion as
// "stats.Lion.wins". What no feat asks for is neither counted nor stored, so this can be told of each broken piece.
class AchievementStats {
public:
    // From now on, counts what these formulas read.
    void CacheRequirements(const std::vector<std::string>& expressions);

    void IncrementIntStat(std::string_view key, int incrementValue) { Increment({key}, incrementValue); }
    void IncrementMadeBreakerStat(std::string_view breakerName, int value) {
        Increment({"madeBreakers", breakerName}, value);
    }
    void IncrementBrokenPieceStat(std::string_view pieceName, std::string_view pieceColor, int value);

    // Notes that something was unlocked.
    void SetUnlockStat(std::string_view key);

    // For developers: counts everything.
    bool IsTrackingAllStats = false;

private:
    struct Hash : std::hash<std::string_view> {
        using is_transparent = void;
    };
    using Names = std::unordered_set<std::string, Hash, std::equal_to<>>;
    using Tokens = std::initializer_list<std::string_view>;

    bool IsTracked(const Names& names, std::string_view name) const {
        return IsTrackingAllStats || names.contains(name);
    }

    // Calls with the key for all animals and with that for the current one, as far as a formula reads them.
    template <class F> void ForEachKey(Tokens tokens, F change);
    void Increment(Tokens tokens, int amount);

    // Whole names such as "stats.global.wins", and the parts between their dots.
    Names _requirements, _requirementTokens;

    // The last key. Its memory is used again.
    std::string _key;
};
