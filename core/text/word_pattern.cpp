/*
 * Matches words by following every possible position in a pattern at once, as bits, instead of
 * trying one way after another. The constructor splits the text into alternatives, and Read turns
 * each into letters plus bit sets for those that may be missing or repeat. IsFoundIn runs these
 * bits over the word until an alternative fits. FindAll uses the same run to sort out alternatives
 * that don't fit, then lets Lengths measure the longest match from each letter. Words and
 * alternatives are first taken apart into characters, so positions count characters and not bytes.
 */
#include "core/text/word_pattern.h"
#include "core/log/log.h"
#include "engine/base/text.h"
#include <algorithm>

static std::u32string LettersOf(std::string_view text) {
    std::u32string letters;
    for (std::size_t at = 0; at < text.size();) letters += engine::NextCharacter(text, at);
    return letters;
}

// ---------------------------------------------------------------------- Reading

WordPattern::WordPattern(std::string_view alternatives) {
    std::size_t begin = 0;
    bool inBrackets = false;
    for (std::size_t i = 0; i <= alternatives.size(); i++) {
        // Behind the last sign a bar is made up, so the last alternative is read like the others:
        // "foo|ba" is cut at 3 and again at 6.
        char sign = i < alternatives.size() ? alternatives[i] : '|';
        bool isEnd = i == alternatives.size();
        // The sign behind a backslash is passed over, so an escaped bar doesn't split and an
        // escaped bracket opens no set.
        if (sign == '\\' && !isEnd) {
            i++;
            continue;
        }
        if (sign == '[') inBrackets = true;
        if (sign == ']') inBrackets = false;
        // A bar within brackets belongs to the set. The end of the text counts even when a bracket
        // was never closed.
        if (sign != '|' || (inBrackets && !isEnd)) continue;
        auto alternative = Read(alternatives.substr(begin, i - begin));
        // Without letters there is nothing to find. That drops empty parts, a lone ^ or $, and
        // patterns that Read refused as too long.
        if (!alternative.letters.empty()) _alternatives.push_back(std::move(alternative));
        begin = i + 1;
    }
}

WordPattern::Alternative WordPattern::Read(std::string_view pattern) {
    // A pattern of n letters uses the bits 0 to n of the steps, so 62 letters still fit into the
    // 64 bits.
    constexpr std::size_t most = 62;
    Alternative read;
    auto signs = LettersOf(pattern);
    for (std::size_t i = 0; i < signs.size(); i++) {
        Letter letter;
        // The bit of the letter read last, to which +, ? and * apply. In "ba+r" two letters have
        // been read at the +, so it is 1 << 1, the a. With no letter before them the bit is 0 and
        // these signs do nothing.
        Steps bit = read.letters.empty() ? 0 : Steps(1) << (read.letters.size() - 1);
        switch (signs[i]) {
        case '^': read.fromStart = true; continue;
        case '$': read.toEnd = true; continue;
        case '+': read.repeated |= bit; continue;
        case '?': read.optional |= bit; continue;
        case '*':
            read.repeated |= bit;
            read.optional |= bit;
            continue;
        // A dot has no ranges. No letter is inside them, and isOther turns that into a fit for
        // every letter.
        case '.': letter.isOther = true; break;
        case '[':
            letter.isOther = i + 1 < signs.size() && signs[i + 1] == '^';
            for (i += letter.isOther ? 2 : 1; i < signs.size() && signs[i] != ']'; i++) {
                // A hyphen makes a range only with a letter on both sides. In "[a-z]" it does,
                // while in "[a-]" the a and the hyphen each stand for themselves.
                bool isRange = i + 2 < signs.size() && signs[i + 1] == '-' && signs[i + 2] != ']';
                letter.ranges.push_back({signs[i], signs[isRange ? i + 2 : i]});
                if (isRange) i += 2;
            }
            break;
        case '\\':
            if (i + 1 < signs.size()) i++;
            [[fallthrough]];
        default: letter.ranges.push_back({signs[i], signs[i]});
        }
        if (read.letters.size() == most) {
            Log::Error("WordPattern", "A pattern is too long: {0}", std::string(pattern));
            return {};
        }
        read.letters.push_back(std::move(letter));
    }
    return read;
}

// ---------------------------------------------------------------------- Finding

bool WordPattern::Letter::Fits(char32_t letter) const {
    bool isInside =
        std::ranges::any_of(ranges, [=](const Range& range) { return letter >= range.first && letter <= range.last; });
    return isInside != isOther;
}

// Letters that may be missing are passed over.
WordPattern::Steps WordPattern::Alternative::Skip(Steps steps) const {
    // Goes on until no bit is added, since several optional letters may follow each other. For
    // "a?b?c" the steps grow from 001 to 011 to 111.
    for (Steps next = steps | (steps & optional) << 1; next != steps; next = steps | (steps & optional) << 1)
        steps = next;
    return steps;
}

WordPattern::Steps WordPattern::Alternative::Take(Steps steps, char32_t letter) const {
    Steps next = 0;
    for (std::size_t i = 0; i < letters.size() && steps >> i; i++) {
        // A letter counts either as the next one or as one more of a repeated letter that was just
        // found. With "ba+r" after "ba", bit 2 is set: another a keeps bit 2, and an r sets bit 3.
        bool isNext = steps >> i & 1, isAgain = (repeated >> i & 1) && (steps >> (i + 1) & 1);
        if ((isNext || isAgain) && letters[i].Fits(letter)) next |= Steps(1) << (i + 1);
    }
    return Skip(next);
}

bool WordPattern::IsIn(const std::u32string& word, const Alternative& alternative) {
    // The start with no letter found, along with the places behind optional letters at the front.
    // It isn't tested itself, so a match takes at least one letter and an empty word never fits.
    const Steps begin = alternative.Skip(1);
    Steps steps = begin;
    for (std::size_t i = 0; i < word.size(); i++) {
        steps = alternative.Take(steps, word[i]);
        if (alternative.IsWhole(steps) && (!alternative.toEnd || i + 1 == word.size())) return true;
        // Without a ^ a match may begin at any letter, so the start is put back after each one.
        // With a ^ the steps can run out, and then the rest of the word can't help.
        if (!alternative.fromStart) steps |= begin;
        if (!steps) return false;
    }
    return false;
}

bool WordPattern::IsFoundIn(std::string_view text) const {
    auto word = LettersOf(text);
    return std::ranges::any_of(_alternatives, [&](const Alternative& alternative) { return IsIn(word, alternative); });
}

// From the word's end to its start, so that each letter is read once. What fits from a letter on follows from what fits from
// the next one on.
std::vector<std::size_t> WordPattern::Lengths(const Alternative& alternative, const std::u32string& word) {
    auto& letters = alternative.letters;
    std::vector<std::size_t> lengths(word.size());
    // Where the word's part ends that goes on from there when so many letters of the pattern have been found. 0 for nowhere.
    std::vector<std::size_t> here(letters.size() + 1), next;
    for (std::size_t i = word.size() + 1; i-- > 0;) {
        // next keeps the results for the letter behind this one, while here is overwritten for the
        // current letter.
        next = here;
        // Counts down because an optional letter below reads here[found + 1], which must already
        // hold the value for this i.
        for (std::size_t found = letters.size() + 1; found-- > 0;) {
            bool isWhole = found == letters.size() && (!alternative.toEnd || i == word.size());
            std::size_t end = isWhole ? i : 0;
            bool mayGoOn = i < word.size() && found < letters.size() && next[found + 1] > end;
            if (mayGoOn && letters[found].Fits(word[i])) end = next[found + 1];
            bool mayRepeat =
                i < word.size() && found > 0 && (alternative.repeated >> (found - 1) & 1) && next[found] > end;
            if (mayRepeat && letters[found - 1].Fits(word[i])) end = next[found];
            // The bit behind the last letter is never set in optional, so found + 1 stays within
            // the vector.
            if (alternative.optional >> found & 1) end = std::max(end, here[found + 1]);
            here[found] = end;
        }
        // An end at i itself would be an empty match and is left out. For "ba+r" in "baar" here[0]
        // is 4 at the b, which gives a length of 4.
        if (i < word.size() && here[0] > i && (!alternative.fromStart || i == 0)) lengths[i] = here[0] - i;
    }
    return lengths;
}

std::vector<std::string> WordPattern::FindAll(std::string_view text) const {
    auto word = LettersOf(text);
    // Of several alternatives that fit at a letter, the first one counts.
    std::vector<std::size_t> lengths(word.size());
    for (auto& alternative : _alternatives) {
        if (!IsIn(word, alternative)) continue;
        auto own = Lengths(alternative, word);
        for (std::size_t i = 0; i < word.size(); i++)
            if (!lengths[i]) lengths[i] = own[i];
    }
    std::vector<std::string> found;
    // Steps over a whole match, or over one letter where nothing fits. With a length of 3 at
    // letter 1 the search goes on at 4, whatever would fit at 2 or 3.
    for (std::size_t i = 0; i < word.size(); i += std::max<std::size_t>(lengths[i], 1)) {
        if (!lengths[i]) continue;
        auto& match = found.emplace_back();
        for (std::size_t j = i; j < i + lengths[i]; j++) engine::AppendCharacter(match, word[j]);
    }
    return found;
}
