#pragma once
#include <cstdint>
#include <exception>
#include <optional>
#include <span>
#include <stdexcept>
#include <string>
#include <string_view>

// All errors that the SDK raises. Callers tell them apart by their class. The text is for people and logs only.

namespace gs {

namespace data {
class Value;
}

class Error : public std::runtime_error {
public:
    explicit Error(const std::string& message, std::exception_ptr inner = nullptr)
        : runtime_error(message), InnerError(std::move(inner)), _message(message) {}

    // The whole text. What what() answers ends at a zero byte.
    const std::string& Message() const { return _message; }
    virtual std::string_view TypeName() const { return "Error"; }

    // The error that caused this one, or none.
    std::exception_ptr InnerError;

private:
    std::string _message;
};

// The class of an error, or "Exception" if it is none of the SDK's own.
std::string_view TypeName(const std::exception_ptr& error);

std::string MessageOf(const std::exception_ptr& error);

// The general kinds of errors, which any code may raise.
class InvalidCastError : public Error {
public:
    using Error::Error;
    std::string_view TypeName() const override { return "InvalidCastError"; }
};
class FormatError : public Error {
public:
    using Error::Error;
    std::string_view TypeName() const override { return "FormatError"; }
};
class OverflowError : public Error {
public:
    using Error::Error;
    std::string_view TypeName() const override { return "OverflowError"; }
};
class IndexOutOfRangeError : public Error {
public:
    using Error::Error;
    std::string_view TypeName() const override { return "IndexOutOfRangeError"; }
};
class NullReferenceError : public Error {
public:
    using Error::Error;
    std::string_view TypeName() const override { return "NullReferenceError"; }
};
class NotSupportedError : public Error {
public:
    using Error::Error;
    std::string_view TypeName() const override { return "NotSupportedError"; }
};
class IOError : public Error {
public:
    using Error::Error;
    std::string_view TypeName() const override { return "IOError"; }
};
class EndOfStreamError : public IOError {
public:
    using IOError::IOError;
    std::string_view TypeName() const override { return "EndOfStreamError"; }
};
class ArgumentError : public Error {
public:
    using Error::Error;
    std::string_view TypeName() const override { return "ArgumentError"; }
};
class ArgumentNullError : public ArgumentError {
public:
    // The message is the name of the argument.
    using ArgumentError::ArgumentError;
    std::string_view TypeName() const override { return "ArgumentNullError"; }
};
class DuplicateKeyError : public ArgumentError {
public:
    using ArgumentError::ArgumentError;
    std::string_view TypeName() const override { return "DuplicateKeyError"; }
};

// The base of the errors that services and clients of the SDK raise themselves.
class APIError : public Error {
public:
    APIError() : Error("General Error") {}
    explicit APIError(const std::string& message) : Error(message) {}
    explicit APIError(int code) : Error("Error with code."), Code(code) {}
    APIError(int code, const std::string& message) : Error(message), Code(code) {}

    // If there are errors among the arguments, the last one becomes the inner error.
    APIError(std::string_view format, std::span<const data::Value> arguments);

    std::string_view TypeName() const override { return "APIError"; }

    int Code = 0;
};

namespace data {

// A failure of the data layer, with the place in the tree where it happened.
class DataError : public APIError {
public:
    using OptionalPath = std::optional<std::string>;

    explicit DataError(const std::string& message, const OptionalPath& path = std::nullopt)
        : DataError(nullptr, message, path) {}

    // Wraps an error that was raised further down. The path is the key or the "[index]" that led there.
    DataError(const std::exception_ptr& inner, const std::string& path);
    DataError(const std::exception_ptr& inner, const std::string& message, const OptionalPath& path);
    std::string_view TypeName() const override { return "DataError"; }

    // The message without the path.
    std::string OriginalMessage;

    OptionalPath Path;

    static std::string BuildMessage(const std::string& message, const OptionalPath& path);

    // Answers none for a DataError, because the new error takes over its message and path instead of keeping it.
    static std::exception_ptr FilterInnerException(const std::exception_ptr& error);

    static std::string ObtainExceptionMessage(const std::exception_ptr& error);
    static std::string ConcatenatePath(const std::string& parent, const std::exception_ptr& error);
    static std::string ConcatenatePath(const std::string& parent, const std::string& path);
};
}
}
