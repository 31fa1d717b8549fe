/*
 * Looks for the request among the stored answers, by a digest of tree key, operation and
 * parameters, and runs act only if none is there.
 */
#include "backend/digest.h"
#include "backend/operation.h"
#include "gs/data/data.h"
#include "gs/data/json.h"
#include <cstdlib>

namespace backend {

using gs::data::Data;

namespace {
constexpr const char* Subject = "answers";
constexpr std::int64_t Minute = 60'000;
}

Value Once(Player& player, const char* operation, const Dictionary& params, const std::function<Value()>& act) {
    auto answers = player.Shared(Subject);
    std::int64_t now = player.Now();
    // The copy lets Remove change answers meanwhile. Taking the distance both ways also drops
    // answers dated ahead of a clock that was set back.
    for (auto [request, answer] : answers.Copy())
        if (std::abs(now - Data::Get<std::int64_t>(answer, "at")) > Minute) answers.Remove(request);
    std::string request = HexOf(DigestOf(player.treeKey + " " + operation + " " + gs::data::JSON::Stringify(params)));
    if (const Value* answer = answers.Find(request)) return *answer->AsDictionary().Find("answer");
    // If this throws, nothing is stored and a repetition acts again.
    Value answer = act();
    answers.Set(request, Data::Obj("at", now, "answer", answer));
    player.SaveShared(Subject);
    return answer;
}
}
