#include "gs/config/configurationv2/delta_steps.h"
#include "gs/core/util/pipeline_stream.h"
#include "gs/data/jxform/jxform.h"
#include <sstream>
#include <thread>

namespace gs::configurationv2 {

namespace {
constexpr std::int64_t PipeSize = 4096;
}

std::istream& DeltaSteps::Add(std::istream& document, std::istream& delta, const char* name) {
    if (!_hasThreads) {
        struct Whole : Step {
            std::stringstream changed;
        };
        auto step = std::make_unique<Whole>();
        std::stringstream& changed = step->changed;
        _steps.push_back(std::move(step));
        Apply(document, delta, changed, name);
        return changed;
    }
    struct Piped : Step {
        void End() override {
            if (!thread.joinable()) return;
            // The step may be waiting for room in its pipe.
            char rest[1024];
            while (pipe.Read(rest)) {
            }
            thread.join();
        }
        util::PipelineStream pipe{PipeSize};
        std::ostream written{&pipe};
        std::istream changed{&pipe};
        std::thread thread;
    };
    auto step = std::make_unique<Piped>();
    Piped& piped = *step;
    _steps.push_back(std::move(step));
    piped.thread = std::thread([this, &document, &delta, &piped, name] {
        Apply(document, delta, piped.written, name);
        // Whoever reads must not wait for more, also after a failure.
        piped.pipe.Flush();
    });
    return piped.changed;
}

// Logs nothing, because it may run on another thread.
void DeltaSteps::Apply(std::istream& document, std::istream& delta, std::ostream& changed, const char* name) {
    auto error = data::jxform::JXform::Transform(document, delta, changed);
    std::lock_guard lock(_lock);
    if (error && !_failure) _failure = Failure{name, *error};
}

std::optional<DeltaSteps::Failure> DeltaSteps::End() {
    // From the last one on, because each reads what the one before it writes.
    for (; !_steps.empty(); _steps.pop_back()) _steps.back()->End();
    return _failure;
}
}
