#pragma once
#include <algorithm>
#include <iostream>
#include <string_view>

inline bool AsksForHelp(int count, char** arguments) {
    return std::count(arguments, arguments + count, std::string_view("--help")) > 0;
}

// Says how a program is called, to whoever has asked or has called it otherwise. Answers the exit code.
inline int ShowUsage(int count, char** arguments, std::string_view usage) {
    bool isAsked = AsksForHelp(count, arguments);
    (isAsked ? std::cout : std::cerr) << "Usage: " << usage << "\n";
    return isAsked ? 0 : 2;
}
