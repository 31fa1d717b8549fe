/*
 * Turns a text script into a list of timed input reports. Play empties the list, hands each line
 * to a ScriptReader that writes straight into it, and ends it with a report that marks the end.
 * The reader keeps a clock in seconds that each step moves on, so a line's time follows from the
 * lines before it unless it begins with a time of its own.
 */
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "engine/input/input.h"

namespace engine {

static constexpr std::pair<std::string_view, int> keyNames[] = {
    {"backspace", Key::Backspace},
    {"tab", Key::Tab},
    {"return", Key::Return},
    {"escape", Key::Escape},
    {"space", Key::Space},
    {"delete", Key::Delete},
    {"up", Key::Up},
    {"down", Key::Down},
    {"right", Key::Right},
    {"left", Key::Left},
    {"home", Key::Home},
    {"end", Key::End},
    {"shift", Key::LeftShift},
    {"alt", Key::LeftAlt},
    {"control", Key::LeftControl},
};
// Kept apart from the keys because "left" and "right" are in both: "key left" is the arrow, "click
// left" the mouse button.
static constexpr std::pair<std::string_view, int> buttonNames[] = {
    {"left", Key::Mouse0}, {"right", Key::Mouse1}, {"middle", Key::Mouse2}};

// Turns the steps of a script into reports, each at its time.
struct ScriptReader {
    static constexpr double Frame = 1. / 60;
    using Report = InputState::Report;

    std::vector<InputState::Planned>& planned;

    // The time of the next report.
    double now = 0;

    // The clock never goes back, so the reports stand in order of time.
    void Add(Report report) { planned.push_back({now, std::move(report)}); }
    void Move(Vector2 place) { Add({Report::Mouse, 0, TouchPhase::Moved, place, {}}); }
    void Press(int key, bool down) { Add({Report::Key, key, down ? TouchPhase::Began : TouchPhase::Ended, {}, {}}); }
    void Tap(int key) {
        Press(key, true);
        now += Frame;
        Press(key, false);
        now += Frame;
    }
    void Drag(int button, Vector2 from, Vector2 to, double seconds) {
        Move(from);
        Press(button, true);
        // Half a second makes 30 moves. A time of zero or less still makes one, which lands on the
        // target, and the cap of an hour bounds the list.
        int steps = std::max(1, RoundToEven(std::min(seconds, 3600.) / Frame));
        for (int i = 1; i <= steps; i++) {
            now += Frame;
            Move(Lerp(from, to, float(i) / float(steps)));
        }
        // The pointer rests on the target for a frame before the button is let go.
        now += Frame;
        Press(button, false);
        now += Frame;
    }

    // 0 when no key is called so.
    static int KeyCalled(std::string_view name) {
        for (auto& [known, key] : keyNames)
            if (known == name) return key;
        // Any other single character is its own key, in lower case: "A" gives 97. Longer names
        // must match the table exactly, capitals included.
        return name.size() == 1 ? ToLower(name)[0] : 0;
    }

    // Reads a line. False when it makes no sense.
    bool Read(std::string_view line) {
        auto words = Split(line, ' ');
        std::erase(words, "");
        if (words.empty()) return true;
        // A leading number is a time since the start of the script. One that has already passed
        // changes nothing: at 3 seconds, "2 click" clicks at 3.
        if (auto time = ToNumber(words[0])) {
            now = std::max(now, *time);
            // The words are views into the line, so their place in it tells where the rest begins.
            return Read(line.substr(std::size_t(words[0].data() - line.data()) + words[0].size()));
        }
        std::string_view step = words[0];
        if (step == "type" && words.size() > 1) {
            // Takes the rest of the line rather than the words, which keeps repeated spaces inside
            // the text.
            Add({Report::Text, 0, TouchPhase::Moved, {}, std::string(words[1].data(), line.end())});
            now += Frame;
            return true;
        }
        if ((step == "key" || step == "hold" || step == "free") && words.size() == 2) {
            int key = KeyCalled(words[1]);
            if (!key) return false;
            if (step == "key") {
                Tap(key);
            } else {
                Press(key, step == "hold");
                now += Frame;
            }
            return true;
        }
        int button = Key::Mouse0;
        for (auto& [name, known] : buttonNames)
            if (words.size() > 1 && words[1] == name) {
                button = known;
                // Without the name only numbers are left: "click right 10 20" becomes "click 10
                // 20".
                words.erase(words.begin() + 1);
                break;
            }
        std::vector<double> numbers;
        for (std::size_t i = 1; i < words.size(); i++) {
            auto number = ToNumber(words[i]);
            if (!number) return false;
            numbers.push_back(*number);
        }
        auto point = [&](std::size_t first) { return Vector2{float(numbers[first]), float(numbers[first + 1])}; };
        if (step == "wait" && numbers.size() == 1) {
            now += std::max(0., numbers[0]);
            return true;
        }
        if (step == "wheel" && numbers.size() == 1) {
            Add({Report::Wheel, 0, TouchPhase::Moved, {0, float(numbers[0])}, {}});
            now += Frame;
            return true;
        }
        if (step == "drag" && numbers.size() == 5) {
            Drag(button, point(0), point(2), numbers[4]);
            return true;
        }

        // What is left moves the pointer, uses a button, or both.
        bool atPoint = numbers.size() == 2;
        bool usesButton = step == "press" || step == "release" || step == "click";
        if (step != "move" && !usesButton) return false;
        // A move needs a point. A button can do without one and then acts where the pointer is.
        if (!atPoint && !(usesButton && numbers.empty())) return false;
        // Comes before the press, which has the same time, so that the button goes down at the new
        // point.
        if (atPoint) Move(point(0));
        if (step == "click") {
            Tap(button);
            return true;
        }
        if (usesButton) Press(button, step == "press");
        now += Frame;
        return true;
    }
};

void InputState::Play(std::string_view script) {
    _script.clear();
    _scriptTime = 0;
    ScriptReader reader{_script};
    int number = 0;
    for (std::string_view line : Split(script, '\n')) {
        number++;
        // The rest of a line may be a comment.
        line = Trimmed(line.starts_with("//") ? "" : line.substr(0, line.find(" //")));
        // A line that fails adds no reports, and the script goes on with the next one. A time at
        // its start still counts.
        if (!reader.Read(line))
            Log->Error("The input script, line " + std::to_string(number) + ": what does '" + std::string(line) +
                       "' mean?");
    }
    // Stands at the clock's last value, so a "wait" in the last line makes the script longer.
    reader.Add({Report::ScriptEnd, 0, TouchPhase::Moved, {}, {}});
    _playing = true;
}
}
