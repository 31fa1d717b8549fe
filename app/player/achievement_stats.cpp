/*
 * Collects the dotted names that formulas read, and then counts only under those.
 * CacheRequirements has to come first: while its sets are empty, increments end early unless
 * everything is tracked. ForEachKey builds the full keys and hands those that are wanted to
 * PlayerState.
 */
#include "app/player/achievement_stats.h"
#include "app/config/animals/animal_config.h"
#include "app/player/player_animals.h"
#include "app/player/player_state.h"
#include "engine/base/text.h"

void AchievementStats::CacheRequirements(const std::vector<std::string>& expressions) {
    constexpr auto letters = "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789-_.";
    _requirements.clear();
    _requirementTokens.clear();
    for (std::string_view text : expressions) {
        // Cuts out each run of these letters. "stats.global.wins >= 10" gives "stats.global.wins"
        // and also "10", which does no harm as a name that no key equals.
        for (auto from = text.find_first_of(letters); from != text.npos; from = text.find_first_of(letters, from)) {
            auto end = std::min(text.find_first_not_of(letters, from), text.size());
            auto name = text.substr(from, end - from);
            _requirements.emplace(name);
            for (auto token : engine::Split(name, '.')) _requirementTokens.emplace(token);
            from = end;
        }
    }
}

template <class F> void AchievementStats::ForEachKey(Tokens tokens, F change) {
    // Refuses most calls before a key is built. Known parts don't prove that the whole name is
    // known, so the finished key is looked up as well.
    for (auto token : tokens)
        if (!IsTracked(_requirementTokens, token)) return;
    // What a golden lion does counts for the lion, too.
    auto animal = PlayerState::GetCurrentAnimal(), plain = AnimalConfig::PlainName(animal);
    // For a plain animal the third name is empty, so that it isn't counted twice.
    for (const std::string& whose : {std::string("global"), animal, plain == animal ? "" : plain}) {
        if (whose.empty() || !IsTracked(_requirementTokens, whose)) continue;
        _key = "stats.";
        _key += whose;
        for (auto token : tokens) {
            _key += '.';
            _key += token;
        }
        if (IsTracked(_requirements, _key)) change(_key);
    }
}

void AchievementStats::Increment(Tokens tokens, int amount) {
    ForEachKey(tokens, [&](const std::string& key) { PlayerState::IncrementInt(key, amount); });
}

void AchievementStats::IncrementBrokenPieceStat(std::string_view pieceName, std::string_view pieceColor, int value) {
    Increment({"brokenPieces", pieceColor}, value);
    Increment({"brokenPieces", pieceName, "any"}, value);
    Increment({"brokenPieces", pieceName, pieceColor}, value);
}

void AchievementStats::SetUnlockStat(std::string_view key) {
    ForEachKey({key}, [](const std::string& unlocked) { PlayerState::SetValue(unlocked, true); });
}
