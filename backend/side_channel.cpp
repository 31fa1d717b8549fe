#include "backend/operation.h"
#include "gs/data/data.h"

// What travels along with every request and answer.

namespace backend {
namespace {

using gs::data::Data;

const Part time("ts", [](Player& player, const Value&) { return Value(Data::Obj("ts", player.Now())); });

// Events go along until the device has acknowledged them.
const Part events("e", [](Player& player, const Value& part) {
    int acknowledged = part.IsDictionary() ? Data::Opt<int>(part, "a") : 0;
    List waiting = List::New(), told = List::New();
    bool isHeld = false;
    for (const Value& event : player.events) {
        if (Data::Get<int>(event, "s") <= acknowledged) continue;
        waiting.Add(event);
        // Events keep their order, so those behind it wait for the next answer, too.
        isHeld |= event.AsDictionary().Remove("isLater");
        if (!isHeld) told.Add(event);
    }
    if (isHeld || waiting.Count() < player.events.Count()) {
        player.events = waiting;
        player.Save();
    }
    return told.Count() ? Value(Data::Obj("q", told)) : Value();
});

// What the device tells about itself. Any answer acknowledges it.
const Part client("h", [](Player&, const Value& part) { return part.IsNull() ? Value() : Value(true); });

// What the device is told about its player.
const Part server("i", [](Player& player, const Value& part) {
    constexpr int version = 1;
    bool isKnown = part.IsNull() || (part.IsDictionary() && Data::Opt<int>(part, "a", -1) == version);
    if (isKnown) return Value();
    auto data = Data::Obj("clientId", player.id, "cohort", Data::Obj(), "installTs", player.installedAt);
    return Value(Data::Obj("d", data, "v", version));
});

// Lines of the device's log. The answer is the number of the next one.
const Part log("l", [](Player&, const Value& part) {
    if (!part.IsDictionary()) return Value();
    auto lines = Data::Opt<List>(part, "e", List::New());
    return Value(Data::Obj("s", Data::Opt<std::int64_t>(part, "s") + std::int64_t(lines.Count())));
});

// Devices fetch this to find out whether there is a connection.
const Address probe("/crossdomain.xml", [](Records&, const HttpQuestion&) {
    return HttpAnswer{.type = "text/xml", .body = "<cross-domain-policy/>"};
});
}
}
