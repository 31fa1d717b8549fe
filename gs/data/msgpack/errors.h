#pragma once
#include "gs/data/errors.h"

namespace gs::data::msgpack {

// A value of the wrong kind or out of range, or containers that don't match their counts.
class MessagePackException : public Error {
public:
    explicit MessagePackException(const std::string& message = {}, std::exception_ptr cause = nullptr)
        : Error(message, std::move(cause)) {}
    std::string_view TypeName() const override { return "MessagePackException"; }
};

// A length or count in a document is over the unpacker's limit. Callers tell it from the error above.
class SizeLimitException : public Error {
public:
    explicit SizeLimitException(const std::string& message = {}, std::exception_ptr cause = nullptr)
        : Error(message, std::move(cause)) {}
    std::string_view TypeName() const override { return "SizeLimitException"; }
};

// A builder accepts a type but can't make a template for it.
class TemplateBuildException : public Error {
public:
    explicit TemplateBuildException(const std::string& message, std::exception_ptr cause = nullptr)
        : Error(message, std::move(cause)) {}
    std::string_view TypeName() const override { return "TemplateBuildException"; }
};
}
