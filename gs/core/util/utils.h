#pragma once
#include "engine/base/ordered_map.h"
#include "gs/data/format.h"

namespace gs::util {

// Small helpers that all parts of the SDK share.
class Utils {
public:
    // Fills a text with places, as data::Format does, but never fails, because log lines need that. If it can't be
    // filled, the answer is "!!![format|argument|argument]!!!". Without arguments the format is the text as it stands.
    static std::string SafeFormat(std::string_view format, std::span<const data::Value> arguments,
                                  data::RenderValue render = data::Render);

    // Joins the texts of the values. "{!!!}" stands for a null.
    static std::string Join(std::span<const data::Value> values, std::string_view separator);

    template <class T, class F> static auto Map(const std::vector<T>& values, F&& function) {
        std::vector<std::decay_t<std::invoke_result_t<F&, const T&>>> mapped;
        mapped.reserve(values.size());
        for (const T& value : values) mapped.push_back(function(value));
        return mapped;
    }

    // Answers what the function answers, or `otherwise` if it fails.
    template <class T, class F> static T Isolate(F&& function, T otherwise) {
        try {
            return function();
        } catch (...) {
            return otherwise;
        }
    }

    // Reads the names and values behind the first "?", or in the whole text if there is none. "a=1&b" gives "1" for a
    // and nothing for b. Names and values stay as they are written. A name that comes twice is a DuplicateKeyError.
    static engine::OrderedMap<std::string> ParseQueryString(std::string_view link);

    static bool IsNumericType(const data::Value& value) { return value.IsNumber(); }

    // Answers below 0 if left comes first. Numbers of all types are compared by their value, other values only with
    // their own kind. Anything else is an Error.
    static int CompareObjects(const data::Value& left, const data::Value& right);
};
}
