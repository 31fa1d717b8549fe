#include "engine/base/text.h"
#include "engine/platform/files.h"
#include "tests/support/source_dir.h"
#include <gtest/gtest.h>

namespace {

std::string WithoutBlanks(std::string_view text) {
    std::string dense;
    for (char letter : text)
        if (!std::isspace(static_cast<unsigned char>(letter))) dense += letter;
    return dense;
}

// What docs/recipes.md shows stands in the files that it links to, where it is compiled and tested.
TEST(RecipesTest, ShowCodeThatRuns) {
    auto read = [](const std::string& path) { return engine::Files->Read(SourceDir("/") + path).value_or(""); };
    std::string recipes = read("docs/recipes.md"), code;
    constexpr std::string_view link = "](../";
    for (auto at = recipes.find(link); at != recipes.npos; at = recipes.find(link, at + 1)) {
        auto begin = at + link.size();
        code += WithoutBlanks(read(recipes.substr(begin, recipes.find(')', begin) - begin)));
    }
    int blocks = 0;
    constexpr std::string_view fence = "```";
    for (auto at = recipes.find(fence); at != recipes.npos; at = recipes.find(fence, at + 3), blocks++) {
        auto begin = recipes.find('\n', at);
        at = recipes.find(fence, begin);
        auto block = recipes.substr(begin, at - begin);
        EXPECT_NE(code.find(WithoutBlanks(block)), code.npos) << block;
    }
    EXPECT_GT(blocks, 5);
}
}
