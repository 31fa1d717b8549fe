#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

// Patterns for single words, of which any may fit: "^foo$|ba+r|b[ao]z". They know ^ and $ for the word's ends, sets and
// ranges in brackets (with a ^ first: all others), a dot for any letter, a backslash before a sign, and behind each
// letter +, * or ? for how often it comes. The time for a word grows with its length and never faster.
class WordPattern {
public:
    explicit WordPattern(std::string_view alternatives);
    bool IsFoundIn(std::string_view word) const;

    // What fits, from left to right. No letter counts twice.
    std::vector<std::string> FindAll(std::string_view word) const;

private:
    struct Range {
        char32_t first, last;
    };
    struct Letter {
        std::vector<Range> ranges;
        bool isOther = false;
        bool Fits(char32_t letter) const;
    };

    // Bit n of the steps means that n letters of the pattern have been found.
    using Steps = std::uint64_t;
    struct Alternative {
        std::vector<Letter> letters;
        Steps optional = 0, repeated = 0;
        bool fromStart = false, toEnd = false;
        Steps Skip(Steps steps) const;
        Steps Take(Steps steps, char32_t letter) const;
        bool IsWhole(Steps steps) const { return steps >> letters.size() & 1; }
    };
    static Alternative Read(std::string_view pattern);
    static bool IsIn(const std::u32string& word, const Alternative& alternative);

    // For each letter of the word how many fit from there on, the most that it can be. 0 for none.
    static std::vector<std::size_t> Lengths(const Alternative& alternative, const std::u32string& word);
    std::vector<Alternative> _alternatives;
};
