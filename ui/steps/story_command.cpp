/*
 * Keeps the list of story commands and turns the words of a script line into typed arguments. Each
 * StoryCommand links itself into the list when it is constructed, Find looks a name up there, and
 * the handler reads its arguments through StoryLine. A word that doesn't parse is logged with its
 * line number and counts as 0 or false.
 */
#include "ui/steps/story_command.h"
#include "core/log/log.h"
#include "engine/base/text.h"

// The head of the list is a constant-initialised pointer, so commands in any source file can join
// during static initialisation, in any order. The list holds plain addresses: a command must stay
// where it is for as long as Find is used. Of two with the same name, the one constructed later is
// found.
StoryCommand::StoryCommand(const char* name, const char* description, Parameters parameters, Handler handler)
    : name(name), description(description), parameters(parameters), handler(handler), next(first) {
    first = this;
}
const StoryCommand* StoryCommand::Find(std::string_view name) {
    for (auto* command = first; command; command = command->next)
        if (command->name == name) return command;
    return nullptr;
}

void StoryLine::Complain(const char* kind) const {
    Log::Error("StoryScriptManager", "Error parsing {0} on line {1}", kind, _number);
}
int StoryLine::Int(std::size_t index) const {
    if (!Has(index)) return 0;
    auto number = engine::ToInteger(_words[index]);
    // 3000000000 parses but doesn't fit a 32-bit int, so it is reported and becomes 0 instead of
    // wrapping.
    if (number && std::in_range<int>(*number)) return int(*number);
    Complain("integer");
    return 0;
}
float StoryLine::Float(std::size_t index) const {
    if (!Has(index)) return 0;
    std::string text = _words[index];
    // (1,250) loses its comma, then its brackets, and comes out as -1250. A plus is dropped from
    // one end, so +5 and 5+ are both 5.
    std::erase(text, ',');
    bool isNegative = text.size() > 2 && text.front() == '(' && text.back() == ')';
    if (isNegative) text = text.substr(1, text.size() - 2);
    if (text.starts_with('+'))
        text.erase(0, 1);
    else if (text.ends_with('+'))
        text.pop_back();
    if (auto number = engine::ToNumber(text)) return float(isNegative ? -*number : *number);
    Complain("float");
    return 0;
}
bool StoryLine::Bool(std::size_t index) const {
    if (!Has(index)) return false;
    bool isTrue = engine::EqualsIgnoringCase(_words[index], "true");
    if (!isTrue && !engine::EqualsIgnoringCase(_words[index], "false")) Complain("boolean");
    return isTrue;
}
std::string StoryLine::Words(std::size_t first) const {
    std::string text;
    for (std::size_t i = first; i < _words.size(); i++) text += (i > first ? " " : "") + _words[i];
    return text;
}
