#pragma once
#include "engine/base/log.h"
#include <string>
#include <vector>

// Hears what is logged while it lives, in place of the output.
class LogLines : public engine::Owner {
public:
    LogLines() {
        engine::Log->SetOutput(false);
        engine::Log->Listeners.Register(this, &LogLines::Hear);
    }
    ~LogLines() { engine::Log->SetOutput(true); }
    std::vector<std::string> Take() { return std::exchange(_lines, {}); }

private:
    void Hear(const engine::LogLine& line) { _lines.emplace_back(line.text); }
    std::vector<std::string> _lines;
};
