#pragma once
#include "gs/data/value.h"
#include <string>
#include <string_view>

namespace gs::log {

// A tree as JSON for the log, whose lines can leave the device. Of ids, passwords and tokens it shows only the last four
// characters, because the client's id is all that a session needs.
std::string Discreet(const data::Value& tree);

// The last four characters of a secret.
std::string EndOf(std::string_view secret);

// An address of which ids, such as a player's, show only their end.
std::string DiscreetAddress(std::string_view address);
}
