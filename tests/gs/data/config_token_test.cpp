/*
 * Encodes tokens and checks that decoding gives back their numbers and flags, and what short or
 * unreadable text decodes to.
 */
#include "gs/data/config_token.h"
#include "gs/data/numeric_utils.h"
#include <gtest/gtest.h>

using gs::configurationv2::Token;

TEST(ConfigToken, ComesBackWithItsFlagsInWholeBytes) {
    for (auto& [flags, size] : {std::pair(0u, 17u), {1u, 17u}, {8u, 17u}, {9u, 18u}}) {
        Token token{-7, 1ll << 62, std::vector<bool>(flags, true)};
        std::string text = token.Encode();
        EXPECT_EQ(gs::util::Base64URLSafe::Decode(text).size(), size);
        Token read = Token::Decode(text);
        EXPECT_EQ(read.BaseFP, token.BaseFP);
        EXPECT_EQ(read.XformsFP, token.XformsFP);
        // Flags fill whole bytes after the first 16, and the padding reads as false: 9 flags make
        // 18 bytes and come back as 8 * (18 - 16) = 16.
        token.BitSet.resize(8 * (size - 16));
        EXPECT_EQ(read.BitSet, token.BitSet);
    }
    EXPECT_TRUE(Token::Decode(gs::util::Base64URLSafe::Encode(std::string(16, 'a'))).BitSet.empty());
    for (auto& text : {std::string("no token"), gs::util::Base64URLSafe::Encode(std::string(10, 'a'))})
        EXPECT_EQ(Token::Decode(text).BaseFP, 0) << text;
}
