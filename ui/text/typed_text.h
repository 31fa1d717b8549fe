#pragma once
#include <string>
#include <string_view>
#include <vector>

// A text that appears letter by letter. Its lines are laid out as a whole from the start, with the rest invisible, so that
// no word jumps. Marks in it don't show:
//     @words@       are highlighted in green
//     @*r*words@    in red; also o, y, b and p for orange, yellow, blue and purple
//     ^words^       appear at once
class TypedText {
public:
    TypedText() = default;

    // Labels that read no tags show the text as it is.
    explicit TypedText(std::string_view text, bool hasMarkup = true);

    // The whole text with its colours.
    std::string getFinalString() const { return Shown(_steps.size()); }

    // The text as it was typed so far. Letters come with their marks, tags and marked spans in one step.
    std::string Now() const;
    bool IsComplete() const { return _done >= _steps.size(); }

    // Takes the steps that are due, given the seconds for one of them. What is left of the time counts for the next call.
    void Advance(double now, double interval);

    // What is to be measured: the text without tags, spans between carets, and signs for coins and gems.
    static std::string strippedString(std::string_view text);

    // The colour for its letter.
    static const char* getColorCodeFromString(std::string_view letter);

private:
    struct Step {
        // With its tags, and without.
        std::string shown, plain;
    };
    struct Reader;
    std::string Shown(std::size_t steps) const;
    std::vector<Step> _steps;
    bool _hasMarkup = true;
    std::size_t _done = 0;

    // The time up to which steps were taken. Below 0 before the first.
    double _lastTime = -1;
};
