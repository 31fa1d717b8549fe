#pragma once
#include <string>

namespace engine {

// Keeps the persistent folder for one process at a time, as long as this object lives. Two games on one folder would take
// back each other's progress.
class PersistentHold {
public:
    PersistentHold() = default;
    PersistentHold(const PersistentHold&) = delete;
    ~PersistentHold();

    // False when another process has the folder, also after so many seconds.
    bool Take(float patience = 0);

    // Goes on with a copy of the folder instead, which is gone at the end.
    void TakeCopy();

private:
    int _folder = -1;
    std::string _copy;
};

// Says something in a box of the system, and on the terminal, where there is no window of the game.
void SayWithoutWindow(const std::string& title, const std::string& text);
}
