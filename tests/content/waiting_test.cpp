/*
 * Compares the list in docs/waiting.md with the content folder: names in backticks are collected,
 * their classes looked up in the type registry, and then no word of the content files may be among
 * them.
 */
#include "engine/base/registry.h"
#include "tests/support/source_dir.h"
#include <algorithm>
#include <cctype>
#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <iterator>
#include <set>

namespace {

std::string Read(const std::filesystem::path& path) {
    std::ifstream file(path);
    return {std::istreambuf_iterator<char>(file), {}};
}

// Passes on each run of letters, digits and underscores, so "a.b_c" gives "a" and "b_c".
// Punctuation at the end of the text yields no empty word.
template <class Use> void ForWords(const std::string& text, Use use) {
    auto isInWord = [](char letter) { return letter == '_' || std::isalnum(static_cast<unsigned char>(letter)); };
    for (auto at = text.begin(); at != text.end();) {
        auto begin = std::find_if(at, text.end(), isInWord);
        at = std::find_if_not(begin, text.end(), isInWord);
        if (begin != at) use(std::string(begin, at));
    }
}

// What content has begun to use leaves docs/waiting.md, and so does what is gone.
TEST(WaitingTest, ListsWhatIsThereAndUnused) {
    auto page = Read(SourceDir("/docs/waiting.md"));
    std::set<std::string> waiting;
    for (auto at = page.find('`'); at != page.npos; at = page.find('`', at + 1)) {
        auto begin = at + 1;
        // Now at the closing backtick; the loop goes on behind it, so the text between two names
        // isn't taken for one.
        at = page.find('`', begin);
        auto name = page.substr(begin, at - begin);
        // An operation is named with its class, which content may well use.
        auto owner = name.substr(0, name.find("::"));
        EXPECT_TRUE(std::islower(name[0]) || engine::Type::Find(owner)) << owner << " is no class";
        // Of "Door::Open" only "Open" is kept, so content may go on using Door.
        waiting.insert(owner == name ? name : name.substr(owner.size() + 2));
    }
    EXPECT_GT(waiting.size(), 50u);
    for (auto& file : std::filesystem::recursive_directory_iterator(SourceDir("/content"))) {
        static const std::set<std::string> silent{".svg", ".sound", ".clip", ".shader"};
        if (!file.is_regular_file() || silent.contains(file.path().extension())) continue;
        ForWords(Read(file.path()), [&](const std::string& word) {
            EXPECT_FALSE(waiting.contains(word)) << file.path() << " uses " << word;
        });
    }
}
}
