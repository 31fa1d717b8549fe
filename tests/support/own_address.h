#pragma once
#include <string>
#include <unistd.h>

// Addresses of this machine that no other program uses: all games and tools hear calls on the same port.
inline std::string OwnAddress(int which) {
    int number = getpid();
    return "127." + std::to_string(which) + "." + std::to_string(number >> 8 & 255) + "." +
           std::to_string(1 + number % 250);
}
