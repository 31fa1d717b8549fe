#pragma once
#include "gs/data/errors.h"

namespace gs::data::msgpack {

// Raised for a value of the wrong kind or out of range, and for containers that don't match their counts.
class MessagePackException : public Error {
public:
    explicit MessagePackException(const std::string& message = {}, std::exception_ptr cause = nullptr)
        : Error(message, std::move(cause)) {}
    std::string_view TypeName() const override { return "MessagePackException"; }
};

// Raised when a length or count in a document is over the unpacker's limit. It has a class of its own so that callers
// can tell it apart.
class SizeLimitException : public Error {
public:
    explicit SizeLimitException(const std::string& message = {}, std::exception_ptr cause = nullptr)
        : Error(message, std::move(cause)) {}
    std::string_view TypeName() const override { return "SizeLimitException"; }
};

// Raised when a builder accepts a type but can't make a template for it.
class TemplateBuildException : public Error {
public:
    explicit TemplateBuildException(const std::string& message, std::exception_ptr cause = nullptr)
        : Error(message, std::move(cause)) {}
    std::string_view TypeName() const override { return "TemplateBuildException"; }
};
}
