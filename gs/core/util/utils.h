#pragma once
#include "engine/base/ordered_map.h"
#include "gs/data/format.h"

namespace gs::util {

// Small helpers that all parts of the SDK share.
class Utils {
public:
    // Never fails, as log lines need it: "!!![format|argument|argument]!!!" stands for what can't be formatted. Without
    // arguments nothing is a place.
    static std::string SafeFormat(std::string_view format, std::span<const data::Value> arguments,
                                  data::RenderValue render = data::Render);
    // "{!!!}" stands for a null
    static std::string Join(std::span<const data::Value> values, std::string_view separator);

    template <class T, class F> static auto Map(const std::vector<T>& values, F&& function) {
        std::vector<std::decay_t<std::invoke_result_t<F&, const T&>>> mapped;
        mapped.reserve(values.size());
        for (const T& value : values) mapped.push_back(function(value));
        return mapped;
    }
    // what the function answers, or that when it fails
    template <class T, class F> static T Isolate(F&& function, T otherwise) {
        try {
            return function();
        } catch (...) {
            return otherwise;
        }
    }

    // What follows the first "?", or the whole text: "a=1&b" is a: 1, b: nothing. Names and values stay as they are
    // written; a name that comes twice is a DuplicateKeyError.
    static engine::OrderedMap<std::string> ParseQueryString(std::string_view link);

    static bool IsNumericType(const data::Value& value) { return value.IsNumber(); }

    // Below 0: left comes first. Numbers of all types compare by what they are worth, other values with their own kind
    // only; the rest is an Error.
    static int CompareObjects(const data::Value& left, const data::Value& right);
};
}
