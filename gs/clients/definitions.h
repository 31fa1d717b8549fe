#pragma once
#include "gs/data/value.h"
#include <optional>
#include <string>

namespace gs::expr {
class Parser;
}
namespace gs::system {
class TimeService;
}

namespace gs {

// The events or boards that the server offers, each under its id. What it has told holds for ten minutes, unless the
// configuration changes meanwhile.
struct Definitions {
    static constexpr std::int64_t MIN_MILLIS_BETWEEN_CONFIG_REFRESH = 600'000;

    data::Dictionary All = data::Dictionary::New();

    // True also before the first answer of a run.
    bool ConfigChanged = true;

    // In milliseconds since 1970. 0 stands for never.
    std::int64_t LastRefresh = 0;

    // Takes over what the server has told.
    void Refresh(const data::Dictionary& all, std::int64_t now);

    bool AreFresh(std::int64_t now) const;

    // The formula by which the player's own score counts, or none.
    std::optional<std::string> ClientExpr(std::string_view id) const;
};

// The score that a formula makes of the player's state, or none. A formula that can't be compiled, and a result that is
// no number, is an Error.
std::optional<std::int64_t> ClientScore(expr::Parser& parser, const system::TimeService& time,
                                        std::string_view expression, const data::Dictionary& userState);
}
