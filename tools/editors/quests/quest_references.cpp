/*
 * Finds and rewrites the places where the formulas of quests name other quests. ForAllFormulas
 * hands on the formula of a quest's unlock record and those of its requirements, and PlacesIn runs
 * the lexer over each to get the spans that follow the word quests. To compares the ids at those
 * spans, while Rename replaces the spans with what Spelled makes of the new id. Going by tokens
 * rather than by plain search leaves the same letters within a longer name alone.
 */
#include "tools/editors/quests/quest_references.h"
#include "engine/base/json.h"
#include "gs/data/convert.h"
#include "gs/data/data.h"
#include "gs/expr/expression_error.h"
#include "gs/expr/lexer.h"
#include "tools/editors/quests/quest_edit.h"

using gs::data::Data, gs::data::Dictionary, gs::data::Value;
using gs::expr::Lexer;

namespace {
// A place in a formula that names a quest: ".wins_1", or ["wins 1"].
struct Place {
    // From the dot or bracket to just past the id or the closing bracket. In quests.wins_1.state
    // >= 4 that is 6 to 13, with the id wins_1.
    std::size_t begin = 0, end = 0;
    std::string id;
};

std::vector<Place> PlacesIn(const std::string& formula) {
    std::vector<Place> places;
    Lexer lexer(formula);
    auto textOf = [](const gs::expr::Token& token) {
        return gs::data::TryConvert<std::string>(token.Value).value_or("");
    };
    try {
        std::string_view before;
        for (auto token = lexer.Next(); token.Type != "end" && token.Type != "error";) {
            // After a dot, quests is a member of something else, as in player.quests.wins_1, and
            // is no root.
            bool isRoot = before != "." && token.Type == "identifier" && textOf(token) == "quests";
            before = token.Type;
            auto begin = lexer.Position();
            token = lexer.Next();
            // The next token is already read, so the loop goes on with it and has no step of its
            // own.
            if (!isRoot || (token.Type != "." && token.Type != "[")) continue;
            bool isQuoted = token.Type == "[";
            auto id = lexer.Next();
            if (id.Type != (isQuoted ? "string" : "identifier")) return places;
            if (isQuoted && lexer.Next().Type != "]") return places;
            places.push_back({begin, lexer.Position(), textOf(id)});
            before = id.Type;
            token = lexer.Next();
        }
    } catch (const gs::expr::ExpressionError&) {
        // What is no formula is said when the quests are saved.
    }
    return places;
}

// An id that is one identifier to its end goes after a dot. For wins_1 the lexer stops at 6, the
// full length. For "wins 1" it stops short of 6, so that id gets brackets and quotes.
std::string Spelled(const std::string& id) {
    Lexer lexer(id);
    if (lexer.Next().Type == "identifier" && lexer.Position() == id.size()) return "." + id;
    std::string quoted = "[";
    engine::AppendQuoted(quoted, id);
    return quoted + "]";
}

// Calls it with each record that holds a formula, and with that.
template <class F> void ForAllFormulas(const Dictionary& quest, F op) {
    auto tell = [&](const Dictionary& record) {
        auto* formula = record ? record.Find("eval") : nullptr;
        if (auto text = formula ? gs::data::TryConvert<std::string>(*formula) : std::nullopt) op(record, *text);
    };
    if (!quest) return;
    tell(Data::Opt<Value>(quest, "unlock").AsDictionary());
    if (auto parts = Data::Opt<Value>(quest, QuestEditPanel::REQUIREMENTS_KEY).AsDictionary())
        for (auto [name, part] : parts) tell(part.AsDictionary());
}
}

std::vector<std::string> QuestReferences::To(const std::string& id, const Dictionary& quests) {
    std::vector<std::string> asking;
    for (auto [name, quest] : quests) {
        bool asks = false;
        ForAllFormulas(quest.AsDictionary(), [&](auto&, const std::string& formula) {
            for (auto& place : PlacesIn(formula)) asks |= place.id == id;
        });
        // An asker is listed once, however many of its formulas ask, and a quest that asks about
        // itself doesn't count.
        if (asks && name != id) asking.emplace_back(name);
    }
    return asking;
}

void QuestReferences::Rename(const std::string& from, const std::string& to, const Dictionary& quests) {
    for (auto [name, quest] : quests)
        ForAllFormulas(quest.AsDictionary(), [&](Dictionary record, std::string formula) {
            auto places = PlacesIn(formula);
            std::erase_if(places, [&](auto& place) { return place.id != from; });
            // From the end, so that the places before stay where they are.
            for (auto place = places.rbegin(); place != places.rend(); ++place)
                formula.replace(place->begin, place->end - place->begin, Spelled(to));
            // A formula without the old id isn't written back.
            if (!places.empty()) record.Set("eval", formula);
        });
}
