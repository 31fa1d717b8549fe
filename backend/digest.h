#pragma once
#include <string>
#include <string_view>

// Digests as clients and the backend know them.

namespace backend {

// The SHA-256 sum, as 32 bytes.
std::string DigestOf(std::string_view bytes);

// The bytes signed with a key, by HMAC-SHA256.
std::string Signed(std::string_view bytes, std::string_view key);

// A text that nobody can guess.
std::string RandomKey();

std::string HexOf(std::string_view bytes);
std::string Base64Of(std::string_view bytes);
}
