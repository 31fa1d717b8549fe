#pragma once
#include "gs/data/value.h"

namespace gs {

// Texts as the parameter of an operation.
inline data::List ListOf(const std::vector<std::string>& texts) {
    auto list = data::List::New(texts.size());
    for (auto& text : texts) list.Add(text);
    return list;
}
}
