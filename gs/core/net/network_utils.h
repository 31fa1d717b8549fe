#pragma once
#include "gs/data/value.h"
#include <optional>
#include <string>
#include <utility>
#include <vector>

namespace gs {

// Turns trees into what addresses and forms can hold. Dictionaries inside become texts.
struct NetworkUtils {
    // Such as "a=1&b=x". Values that are null are left out.
    static std::string ToQueryString(const data::Dictionary& members, bool encode);

    // A value that is null stays none.
    static std::vector<std::pair<std::string, std::optional<std::string>>>
    ToNameValueCollection(const data::Dictionary& members);

    // The fields of a form. Values that are null are left out and logged.
    static std::vector<std::pair<std::string, std::string>> ToWWWForm(const data::Dictionary& members);

    // The query is added as it is written.
    static std::string GenerateUrlWithQuery(const std::string& url, const data::Dictionary& query);
};
}
