/*
 * Checks that the code blocks of two pages occur in the files these pages link to, with white
 * space left out on both sides.
 */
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

// What these pages show stands in the files that they link to, where it is compiled and tested.
TEST(RecipesTest, ShowCodeThatRuns) {
    auto read = [](const std::string& path) { return engine::Files->Read(SourceDir("/") + path).value_or(""); };
    for (const char* name : {"docs/recipes.md", "docs/sdk.md"}) {
        SCOPED_TRACE(name);
        std::string page = read(name), code;
        constexpr std::string_view link = "](../";
        // The pages lie in docs/, so the rest of a link after "../" is a path from the root of the
        // sources.
        for (auto at = page.find(link); at != page.npos; at = page.find(link, at + 1)) {
            auto begin = at + link.size();
            code += WithoutBlanks(read(page.substr(begin, page.find(')', begin) - begin)));
        }
        int blocks = 0;
        constexpr std::string_view fence = "```";
        for (auto at = page.find(fence); at != page.npos; at = page.find(fence, at + 3), blocks++) {
            auto begin = page.find('\n', at);
            // Moves on to the closing fence, so that the loop's step begins behind it and the text
            // between two blocks is not taken for code.
            at = page.find(fence, begin);
            auto block = page.substr(begin, at - begin);
            EXPECT_NE(code.find(WithoutBlanks(block)), code.npos) << block;
        }
        // An unreadable page counts as empty and would pass without this.
        EXPECT_GT(blocks, 0);
    }
}
}
