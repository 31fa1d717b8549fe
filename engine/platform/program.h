#pragma once
#include <string>
#include <vector>

namespace engine {

// What a program has written until its end, and the status that it ended with. 0 means success.
struct ProgramResult {
    int Status = 0;
    std::string Output, Errors;
};

// Runs a program with its arguments, and waits for its end. It has no terminal, so it can't ask anything. Throws
// std::runtime_error when there is no such program.
//     auto result = RunProgram({"/bin/bash", "-c", "ls"});
ProgramResult RunProgram(const std::vector<std::string>& command);
}
