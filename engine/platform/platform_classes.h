#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

// Classes of the phone's system and of its plugins, which are called by name:
//     auto share = Services->Classes->Make("com.example.Share", {context});
//     share->Call("open", {"A title", "A text"});
// Where a method wants the activity that is open, the phone's form adds it to the arguments.
// On a desktop stands in whatever class is registered under the same name.

namespace engine {

class PlatformObject;

// Empty for what answers nothing.
using PlatformValue =
    std::variant<std::monostate, std::int64_t, std::string, std::vector<std::string>, std::shared_ptr<PlatformObject>>;
using PlatformValues = std::vector<PlatformValue>;

class PlatformObject {
public:
    virtual ~PlatformObject() = default;
    virtual PlatformValue Call(std::string_view method, const PlatformValues& arguments) = 0;
};

class PlatformClasses {
public:
    virtual ~PlatformClasses() = default;

    // None where there is no such class.
    virtual std::shared_ptr<PlatformObject> Make(std::string_view className, const PlatformValues& arguments) = 0;
    virtual PlatformValue CallStatic(std::string_view className, std::string_view method,
                                     const PlatformValues& arguments) = 0;
};

// A class of this process that stands in for one of a phone. Declared once, at file scope:
//     static const StandInClass share("com.example.Share", [](const PlatformValues&) { return std::make_shared<Share>(); });
// Its static methods are those of an object made without arguments.
struct StandInClass {
    using Maker = std::shared_ptr<PlatformObject> (*)(const PlatformValues& arguments);
    StandInClass(const char* name, Maker make) : name(name), make(make), next(first) { first = this; }
    const char* const name;
    const Maker make;
    const StandInClass* const next;
    inline static constinit const StandInClass* first = nullptr;
};

// For the platform: calls an operation of the object of that name with a text. Any thread may ask for it; the call comes
// on the main thread, in a later frame.
void TellObject(std::string object, std::string operation, std::string text);
}
