#pragma once
#include "engine/base/owner.h"
#include "gs/data/format.h"
#include <exception>
#include <string_view>
#include <typeinfo>

namespace engine {
class SceneObject;
}

enum class LogLevel : int { Trace, Debug, Info, Warning, Error, None };

// Data writes levels as numbers, so they have no names.
constexpr const char* NamesOf(LogLevel) { return ""; }

template <class... Args>
concept LogArguments = sizeof...(Args) > 0 && (std::is_constructible_v<gs::data::Value, const Args&> && ...);

// The game's log. Each message names its sender, whose class has a threshold in the configuration (LogConfig):
//     Log::Warning(this, "the level has no goals");
//     Log::Debug(this, "{0} moves left", moves);
// A context is the object that the line is about.
class Log {
public:
    // Who speaks: an object, a handle to one, typeid(Hud) for the class or "Hud" for its name. nullptr is none.
    class Sender {
    public:
        Sender(std::nullptr_t) {}
        Sender(const char* className) {
            if (className) _name = className;
        }
        Sender(std::string_view className) : _name(className) {}
        Sender(const std::string& className) : _name(className) {}
        Sender(const std::type_info& type) : _type(&type) {}
        template <class T> Sender(const T* object) : _type(object ? &typeid(*object) : nullptr) {}
        template <class T> Sender(const engine::Ref<T>& object) : Sender(object.Get()) {}
        template <class T> Sender(const std::shared_ptr<T>& object) : Sender(object.get()) {}
        bool Present() const { return _type || _name.data(); }
        std::string_view ClassName() const;

    private:
        const std::type_info* _type = nullptr;
        std::string_view _name;
    };
    using Context = engine::Ref<engine::SceneObject>;

    static void Print(const Sender& sender, std::string_view message, LogLevel level, const Context& context = {});
    static void Info(const Sender& sender, std::string_view message) { Print(sender, message, LogLevel::Info); }
    static void Debug(const Sender& sender, std::string_view message, const Context& context = {}) {
        Print(sender, message, LogLevel::Debug, context);
    }
    static void Warning(const Sender& sender, std::string_view message, const Context& context = {}) {
        Print(sender, message, LogLevel::Warning, context);
    }
    static void Error(const Sender& sender, std::string_view message, const Context& context = {}) {
        Print(sender, message, LogLevel::Error, context);
    }

    // Formats with places such as "{0} of {1}". The text is only made when its level passes.
    template <class... Args>
    requires LogArguments<Args...>
    static void Info(const Sender& sender, std::string_view format, const Args&... args) {
        if (CanLog(sender, LogLevel::Info)) Write(gs::data::Format(format, args...), LogLevel::Info);
    }
    template <class... Args>
    requires LogArguments<Args...>
    static void Debug(const Sender& sender, std::string_view format, const Args&... args) {
        if (CanLog(sender, LogLevel::Debug)) Write(gs::data::Format(format, args...), LogLevel::Debug);
    }

    template <class... Args>
    requires LogArguments<Args...>
    static void Warning(const Sender& sender, std::string_view format, const Args&... args) {
        if (CanLog(sender, LogLevel::Warning)) Write(gs::data::Format(format, args...), LogLevel::Warning);
    }
    template <class... Args>
    requires LogArguments<Args...>
    static void Error(const Sender& sender, std::string_view format, const Args&... args) {
        if (CanLog(sender, LogLevel::Error)) Write(gs::data::Format(format, args...), LogLevel::Error);
    }

    // Exceptions are never filtered.
    static void Exception(const std::exception& exception, const Context& context = {});
    static void Exception(const std::exception_ptr& exception, const Context& context = {});

    static bool CanLog(const Sender& sender, LogLevel level);

private:
    static void Write(std::string_view text, LogLevel level, const Context& context = {});
};
