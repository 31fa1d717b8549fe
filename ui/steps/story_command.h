#pragma once
#include "app/game/game_manager.h"
#include <string>
#include <string_view>
#include <vector>

// A line of a story script: a command and its arguments, which count from 1. A missing argument is empty, 0 or false;
// one that doesn't fit is the same, with an error.
class StoryLine {
public:
    StoryLine(std::vector<std::string> words, int number) : _words(std::move(words)), _number(number) {}
    const std::string& Command() const { return _words[0]; }
    int Number() const { return _number; }

    bool Has(std::size_t index) const { return index < _words.size(); }
    std::string Text(std::size_t index) const { return Has(index) ? _words[index] : ""; }
    int Int(std::size_t index) const;

    // A comma between digits separates thousands, and (2) is -2, since scripts can't hold a minus.
    float Float(std::size_t index) const;

    // "true" or "false", in any letters.
    bool Bool(std::size_t index) const;

    // All arguments from there on, with a space between.
    std::string Words(std::size_t first) const;

private:
    void Complain(const char* kind) const;
    std::vector<std::string> _words;
    int _number;
};

// What a story script can say. Each command is declared once, beside the steps that it needs:
//     static const StoryCommand delay("delay", "Delay or pause", {"Duration,Float"},
//                                     [](const StoryLine& line) { Tell<ActionDelay>(line.Float(1)); });
// It only chains steps; a script is read as a whole before the first of them runs.
struct StoryCommand {
    using Handler = void (*)(const StoryLine& line);
    using Parameters = std::initializer_list<const char*>;

    // For those who write stories: what it does, and each parameter's label and type.
    StoryCommand(const char* name, const char* description, Parameters parameters, Handler handler);

    // None when there is no such command.
    static const StoryCommand* Find(std::string_view name);

    const char* name;
    const char* description;
    std::vector<const char*> parameters;
    Handler handler;
    const StoryCommand* next;
    inline static const StoryCommand* first = nullptr;
};

// Adds a step to the story that is being put together.
template <class Step, class... Args> void Tell(Args&&... args) {
    GameManager->StoryFSM->Chain(std::make_shared<Step>(std::forward<Args>(args)...));
}
