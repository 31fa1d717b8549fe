#pragma once
#include "backend/http_server.h"
#include "backend/player.h"
#include "gs/data/value.h"
#include <stdexcept>

// What the backend can do. Each feature registers its part in its own file, under the name by which clients ask for it:
//     static const Operation inbox("RetrieveInboxMessagesOp", [](Player& player, const Dictionary& params) {
//         return Value(...);
//     });

namespace backend {

using gs::data::Dictionary;
using gs::data::List;
using gs::data::Value;

// Thrown by an operation that can't be done. Clients read the code, the name of its class and the text.
struct Refusal : std::runtime_error {
    Refusal(int code, std::string className, const std::string& text)
        : std::runtime_error(text), code(code), className(std::move(className)) {}
    const int code;
    const std::string className;
};

// One list of names and functions for each kind.
template <class Kind, class Signature> class Registered {
public:
    Registered(std::string_view name, Signature* function) : name(name), function(function), next(first) {
        first = this;
    }

    // Null if nobody has registered this name.
    static Signature* Find(std::string_view name) {
        for (auto* each = first; each; each = each->next)
            if (each->name == name) return each->function;
        return nullptr;
    }

    const std::string_view name;
    Signature* const function;
    const Registered* const next;
    inline static constinit const Registered* first = nullptr;
};

// A named operation. It answers the bare result.
struct Operation : Registered<Operation, Value(Player& player, const Dictionary& params)> {
    using Registered::Registered;
};

// A whole request, which has an address of its own, such as "dsu". It gets and answers the whole body.
struct Request : Registered<Request, Dictionary(Player& player, const Dictionary& params)> {
    using Registered::Registered;
};

// An operation that also tells something beside its result. It answers all of {"status", "r", ...}.
struct WideOperation : Registered<WideOperation, Dictionary(Player& player, const Dictionary& params)> {
    using Registered::Registered;
};

// A part of the side channel "_". It gets null if the client has sent none, and answers null if there is nothing to
// tell.
struct Part : Registered<Part, Value(Player& player, const Value& part)> {
    using Registered::Registered;
};

// A plain address for anybody, such as "/crossdomain.xml". One that ends in "/" stands for all that lies below it.
struct Address : Registered<Address, HttpAnswer(Records& records, const HttpQuestion& question)> {
    using Registered::Registered;

    // Null if nobody answers there.
    static auto* ForPath(std::string_view path) {
        for (auto* each = first; each; each = each->next)
            if (each->name.ends_with('/') && path.starts_with(each->name)) return each->function;
        return Find(path);
    }
};

// What somebody can type into the backend's terminal. It gets the rest of the line and answers what there is to say.
struct Order : Registered<Order, std::string(Records& records, const std::string& rest)> {
    using Registered::Registered;
};

// The player with this client id, if the request brings along the secret cookie of the session. Otherwise null.
Player* PlayerIn(Records& records, const HttpQuestion& question, const std::string& clientId);

// Whether clients can still read and keep this where it is a part of something else. They give up on too many containers
// inside each other, and so does the server after a restart.
bool IsReadable(const Value& value);

// What a request holds, as JSON. What isn't readable is an Error, since players get to see what others send.
Value JsonIn(const HttpQuestion& question);

// Does what must count once, however often it is asked for after a lost answer: an equal request of the same player
// within a minute gets the same answer, and nothing else happens.
Value Once(Player& player, const char* operation, const Dictionary& params, const std::function<Value()>& act);
}
