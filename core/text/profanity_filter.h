#pragma once
#include "core/records/config.h"
#include <string>
#include <string_view>
#include <vector>

class WordPattern;

// The words that names may not contain: content/Profanity.record.
class ProfanityWords : public CorvaneConfig {
public:
    static engine::Ref<ProfanityWords> instance();
    void Describe(engine::Fields& fields) override;

    // Compared letter by letter, in lower case as a rule. Separated by semicolons.
    std::string Words;

    // For spellings that stretch a word or hide it in a longer one (see WordPattern). Capitals make no difference.
    std::string Patterns;
};

// Keeps foul names out of the game. Each word of a name counts by itself, and also when signs and digits stand for its
// letters.
class ProfanityFilter {
public:
    static bool ContainsProfanity(std::string_view text);

    // The name of somebody else, with signs in place of what is foul. A blank follows each word.
    static std::string ReturnClean(std::string_view text);

    // What a word looks like: "$4nd" is "sand".
    static std::string ReplaceSpecialChars(std::string_view word);

    // So many signs, and one more at the end.
    static std::string GetRandomChars(int length);

private:
    static const WordPattern& ProfanityMatcher();
    static std::vector<std::string> Readings(std::string_view word);
    static bool IsListed(const std::string& word);
    static std::string CleanWord(std::string_view word);
};
