/*
 * Gets type names, messages and paths out of stored exceptions and builds errors from them. Look
 * throws the stored exception again to reach the object, and the other functions hand it a lambda
 * that picks what they need. When a DataError is wrapped in another one with a parent path, the
 * new one takes over the original message and puts the parent in front of the path, so a single
 * error ends up naming the whole place.
 */
#include "gs/data/errors.h"
#include "gs/data/format.h"

namespace gs {
namespace {
// Calls the function with the error itself.
template <class F> auto Look(const std::exception_ptr& error, F&& look) {
    // The error must not be null, since std::rethrow_exception doesn't allow that; AsDataError
    // tests for it first. What isn't a std::exception reaches the function as a null pointer.
    try {
        std::rethrow_exception(error);
    } catch (const std::exception& found) {
        return look(&found);
    } catch (...) {
        return look(static_cast<const std::exception*>(nullptr));
    }
}

std::string Fill(std::string_view format, std::span<const data::Value> arguments) {
    try {
        return data::FormatValues(format, arguments);
    } catch (const Error&) {
        // An error that is about to be raised must not become another one.
        return std::string(format);
    }
}
}

std::string_view TypeName(const std::exception_ptr& error) {
    return Look(error, [](const std::exception* found) {
        auto* known = dynamic_cast<const Error*>(found);
        return known ? known->TypeName() : "Exception";
    });
}

std::string MessageOf(const std::exception_ptr& error) {
    return Look(error, [](const std::exception* found) {
        if (auto* known = dynamic_cast<const Error*>(found)) return known->Message();
        return std::string(found ? found->what() : "Unknown error");
    });
}

APIError::APIError(std::string_view format, std::span<const data::Value> arguments) : Error(Fill(format, arguments)) {
    // If several arguments hold an error, the last one stays as InnerError.
    for (const data::Value& argument : arguments)
        if (auto* error = argument.Held<std::exception_ptr>()) InnerError = *error;
}

namespace data {
namespace {
// What a DataError knows about its failure.
struct Known {
    std::string message, path;
};
std::optional<Known> AsDataError(const std::exception_ptr& error) {
    if (!error) return std::nullopt;
    return Look(error, [](const std::exception* found) {
        auto* known = dynamic_cast<const DataError*>(found);
        return known ? std::optional<Known>({known->OriginalMessage, known->Path.value_or("")}) : std::nullopt;
    });
}
}

DataError::DataError(const std::exception_ptr& inner, const std::string& path)
    : DataError(inner, ObtainExceptionMessage(inner), ConcatenatePath(path, inner)) {}

// OriginalMessage is kept without the path. An outer DataError starts from it and adds its own
// longer path, so "at path" doesn't appear twice.
DataError::DataError(const std::exception_ptr& inner, const std::string& message, const OptionalPath& path)
    : APIError(BuildMessage(message, path)), OriginalMessage(message), Path(path) {
    InnerError = FilterInnerException(inner);
}

std::string DataError::BuildMessage(const std::string& message, const OptionalPath& path) {
    return path ? message + " at path " + *path : message;
}

// A DataError isn't kept as the inner error, because its message and path can be taken over. Any
// other error is.
std::exception_ptr DataError::FilterInnerException(const std::exception_ptr& error) {
    return AsDataError(error) ? nullptr : error;
}

std::string DataError::ObtainExceptionMessage(const std::exception_ptr& error) {
    if (auto known = AsDataError(error)) return known->message;
    return std::string(gs::TypeName(error));
}

std::string DataError::ConcatenatePath(const std::string& parent, const std::exception_ptr& error) {
    auto known = AsDataError(error);
    return known ? ConcatenatePath(parent, known->path) : parent;
}

// An index follows its parent directly and a key needs a dot: "items" and "[0]" give "items[0]",
// "items[0]" and "count" give "items[0].count".
std::string DataError::ConcatenatePath(const std::string& parent, const std::string& path) {
    if (path.empty()) return parent;
    return path[0] == '[' ? parent + path : parent + "." + path;
}
}
}
