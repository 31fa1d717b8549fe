#pragma once
#include "gs/core/debug/debug.h"

namespace gs::environment {
class Environment;
}

namespace gs::debug {

class DefaultDebug : public di::Service, public Debug {
public:
    // Asking for this name in place of a flag answers the object itself.
    static constexpr const char* SELF = "__self";

    // Makes the flags of the process, which every instance copies when it starts.
    DefaultDebug() = default;
    explicit DefaultDebug(const environment::Environment& env);
    data::Value GetDebug(std::string_view flag) override;
    data::Value SetDebug(std::string_view flag, const data::Value& value) override;

private:
    data::Dictionary _flags = data::Dictionary::New();
};
}
