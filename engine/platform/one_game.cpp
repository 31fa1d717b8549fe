/*
 * Gives one process at a time the persistent folder through an flock on it, or else a private copy
 * to play on. Take opens the folder and tries for the lock, which lasts as long as the descriptor
 * stays open. When it answers false, TakeCopy can point Files at a copy in the temporary folder
 * instead. The destructor ends both: it closes the folder and removes the copy.
 */
#include "engine/platform/one_game.h"
#include "engine/base/text.h"
#include "engine/platform/files.h"

#include <SDL.h>
#include <csignal>
#include <cstdio>
#include <fcntl.h>
#include <filesystem>
#include <sys/file.h>
#include <thread>
#include <unistd.h>

namespace fs = std::filesystem;

namespace engine {

PersistentHold::~PersistentHold() {
    if (_folder >= 0) close(_folder);
    std::error_code ignored;
    if (!_copy.empty()) fs::remove_all(_copy, ignored);
}

bool PersistentHold::Take(float patience) {
    constexpr float pause = 0.05f;
    // The lock belongs to the open folder, so a started program that inherited the descriptor
    // would keep it held. O_CLOEXEC prevents that.
    if (_folder < 0) _folder = open(Files->Persistent().c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    // Some disks can't hold anything for anybody. That is no reason to stop.
    while (_folder >= 0 && flock(_folder, LOCK_EX | LOCK_NB) && errno == EWOULDBLOCK) {
        // Patience counts the pauses, not the clock: 0.1 makes three tries with two pauses between
        // them, and 0 makes one try.
        if (patience <= 0) {
            close(std::exchange(_folder, -1));
            return false;
        }
        std::this_thread::sleep_for(std::chrono::duration<float>(pause));
        patience -= pause;
    }
    return true;
}

void PersistentHold::TakeCopy() {
    constexpr std::string_view prefix = "copy-";
    std::error_code error;
    std::string kept = Files->Persistent();
    // Who was killed has left a copy behind.
    for (auto& name : Files->List(Files->Temporary())) {
        // Folders end with a slash.
        if (!name.starts_with(prefix) || !name.ends_with('/')) continue;
        // From "copy-4711/" this cuts "4711". Numbers below 1 are not asked about, since kill
        // takes them for groups of processes. Signal 0 only tests whether the process exists.
        auto owner = ToInteger(std::string_view(name).substr(prefix.size(), name.size() - prefix.size() - 1));
        bool isGone = owner > 0 && kill(pid_t(*owner), 0) && errno == ESRCH;
        if (isGone) fs::remove_all(Files->Temporary() + "/" + name, error);
    }
    _copy = Files->Temporary() + "/" + std::string(prefix) + std::to_string(getpid());
    // An earlier process may have had the same number and left its copy under this name.
    fs::remove_all(_copy, error);
    fs::create_directories(_copy, error);
    fs::permissions(_copy, fs::perms::owner_all, error);
    // A file that is just being replaced may be missing. Whoever reads it has a backup.
    for (auto& name : Files->List(kept))
        fs::copy(kept + "/" + name, _copy + "/" + name, fs::copy_options::recursive, error);
    Files->SetFolders(Files->Content(), _copy, Files->Temporary());
}

void SayWithoutWindow(const std::string& title, const std::string& text) {
    std::fprintf(stderr, "%s %s\n", title.c_str(), text.c_str());
    SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_INFORMATION, title.c_str(), text.c_str(), nullptr);
}
}
