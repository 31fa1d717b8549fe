#pragma once
#include <iosfwd>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <vector>

namespace gs::configurationv2 {

// Changes a document by binary deltas while it is read, so that it is never whole in memory:
//     DeltaSteps steps(true);
//     Decode(steps.Add(document, delta, "xform"));
//     if (auto failure = steps.End()) ...
class DeltaSteps {
public:
    // With threads, each step has one of its own, and all steps run at the same time. Without them, each step is done
    // before the next one begins.
    explicit DeltaSteps(bool hasThreads) : _hasThreads(hasThreads) {}
    ~DeltaSteps() { End(); }
    DeltaSteps(const DeltaSteps&) = delete;

    // Answers the changed document. Nobody else may use the two streams before the end.
    std::istream& Add(std::istream& document, std::istream& delta, const char* name);

    struct Failure {
        // The name of the step.
        const char* name;

        std::string text;
    };

    // Waits for all steps. What was not read is lost. Of several failures the first one is answered, since the others
    // follow from it.
    std::optional<Failure> End();

private:
    struct Step {
        virtual ~Step() = default;

        // Waits until everything is written.
        virtual void End() {}
    };
    void Apply(std::istream& document, std::istream& delta, std::ostream& changed, const char* name);

    const bool _hasThreads;
    std::vector<std::unique_ptr<Step>> _steps;
    std::mutex _lock;
    std::optional<Failure> _failure;
};
}
