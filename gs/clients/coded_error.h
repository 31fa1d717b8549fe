#pragma once
#include "gs/core/async/async_op_helper.h"
#include "gs/data/format.h"

// Errors that a server numbers. Each code has a class of its own, by which callers tell them apart:
//     ENGINE_ENUM(PvpErrorCode, UNKNOWN, EVENT_NOT_OVER, EVENT_OVER)
//     class PvpError : public APIError { public: explicit PvpError(PvpErrorCode code); ... };
//     using EventOverError = CodedError<PvpError, PvpErrorCode::EVENT_OVER>;

namespace gs {

template <class Base, auto code> class CodedError : public Base {
public:
    CodedError() : Base(code) {}
};

// The error for a code, or none for one outside the enumeration, whose values start at 0.
template <class Base, auto lastCode> std::unique_ptr<Base> MakeCodedError(int code) {
    using Make = std::unique_ptr<Base> (*)();
    auto make = []<int... i>(std::integer_sequence<int, i...>) {
        return std::array<Make, sizeof...(i)>{
            []() -> std::unique_ptr<Base> { return std::make_unique<CodedError<Base, decltype(lastCode)(i)>>(); }...};
    };
    constexpr int count = int(lastCode) + 1;
    static constexpr auto makers = make(std::make_integer_sequence<int, count>());
    return code >= 0 && code < count ? makers[std::size_t(code)]() : nullptr;
}

// Calls an operation whose errors are those that Errors::create makes of a code.
template <class Errors> class CodedErrorHelper : public async::AsyncOpHelper {
public:
    using AsyncOpHelper::AsyncOpHelper;

protected:
    std::unique_ptr<APIError> MapErrorCode(const async::AsyncOpError& error) const override {
        if (std::unique_ptr<APIError> known = Errors::create(error.Code)) return known;
        return std::make_unique<APIError>(
            data::Format("Unexpected error: {0} {1} {2}", error.CodeString, error.Class, error.Message));
    }
};
}
