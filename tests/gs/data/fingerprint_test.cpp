/*
 * Checks Rabin fingerprints against known values, the names that binary documents get from them,
 * and the arithmetic on bit polynomials beneath. A fingerprint must depend on the bytes alone,
 * however they are cut into pieces. Trees go to MessagePack bytes and back.
 */
#include "gs/data/binary_data.h"
#include "gs/data/data.h"
#include "gs/data/fingerprint.h"
#include "tests/gs/data/msgpack_support.h"
#include "tests/gs/data/tree_generator.h"
#include <random>

using namespace gs::data;
using rabinfingerprint::Polynomial;

// Three bytes stay below degree 53 of Poly, so "abc" is its own remainder, 0x616263. Eight bytes
// are 64 bits and have to be reduced.
TEST(Fingerprint, IsWhatTheServersCompute) {
    for (auto& [text, fingerprint] :
         std::initializer_list<std::pair<const char*, std::int64_t>>{{"", 0},
                                                                     {"abc", 0x616263},
                                                                     {"abcdefgh", 0xB14386674FA0A},
                                                                     {"abcdefghijklmnopqrstuvwxyz", 0xCB7542A151B08}})
        EXPECT_EQ(Fingerprint(text).ToLong(), fingerprint) << text;

    std::mt19937 random(7);
    std::string bytes(1 << 20, '\0');
    for (char& byte : bytes) byte = char(random());
    Fingerprint pieces;
    for (std::size_t at = 0; at < bytes.size();) {
        // A piece may be empty, which only costs another turn, and substr shortens the last one.
        std::string_view piece = std::string_view(bytes).substr(at, random() % 10'000);
        pieces.PushBytes(piece);
        at += piece.size();
    }
    EXPECT_EQ(pieces.ToLong(), Fingerprint(bytes).ToLong());
    pieces.Reset();
    EXPECT_EQ(pieces.ToLong(), 0);
}

TEST(Fingerprint, NamesADocument) {
    BinaryData abc("abc");
    // The eight bytes of 0x616263 are encoded lowest first: 63 62 61 and five zeros.
    EXPECT_EQ(abc.Base64URLSafe(), "Y2JhAAAAAAA=");
    EXPECT_EQ(BinaryData(std::string(5, '\0')).Fingerprint(), 0);

    BinaryData document(Data::Obj("b", 1, "a", Data::Arr(2)));
    // Keys come out sorted. The literal is split because the letter a would otherwise continue the
    // escape \xA1.
    EXPECT_EQ(document.Data(), "\x82\xA1"
                               "a\x91\2\xA1"
                               "b\1");
    EXPECT_EQ(Show(document.Obj()), "{'a': [2], 'b': 1}");
    EXPECT_FALSE(BinaryData("").Obj());
    EXPECT_FALSE(BinaryData("\xC0").Obj());
    EXPECT_THROW(BinaryData("\x90").Obj(), gs::InvalidCastError);
}

TEST(Polynomial, DividesAndMultiplies) {
    EXPECT_EQ(Polynomial(3).ToPolynomialString(), "x^1 + 1");
    EXPECT_EQ(Polynomial().ToPolynomialString(), "");
    EXPECT_EQ(Polynomial().Degree(), -1);
    EXPECT_EQ(Polynomial(~0ull).Degree(), 63);
    EXPECT_EQ(Fingerprint::Poly.ToHexString(), "25668C2632E6DD");

    // What a product leaves behind is what was added to it.
    Polynomial one(0x1234567), other(0xABCDE), rest(0x42);
    // The degrees add up, 24 + 19 = 43. The square below would need 86, and 63 is the highest that
    // fits.
    Polynomial product = one.Multiply(other);
    EXPECT_EQ((product ^ rest).Mod(other), rest);
    EXPECT_EQ(rest.Mod(one), rest);
    EXPECT_EQ(product.Gcd(other), other);
    EXPECT_GT(Polynomial(4), Polynomial(3));
    EXPECT_EQ((Polynomial(6) & Polynomial(3)), Polynomial(2));
    EXPECT_EQ((Polynomial(6) | Polynomial(3)), Polynomial(7));
    EXPECT_THROW(product.Multiply(product), gs::OverflowError);
}
