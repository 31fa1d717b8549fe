/*
 * Runs a program and collects what it writes. RunProgram makes one pipe for output and one for
 * errors, starts the program with their write ends as its descriptors 1 and 2, reads both to the
 * end and only then waits for the process. A failure to make a pipe or to start the program ends
 * in Fail, which throws, and the pipes close themselves.
 */
#include "engine/platform/program.h"
#include <cerrno>
#include <csignal>
#include <cstring>
#include <fcntl.h>
#include <poll.h>
#include <spawn.h>
#include <stdexcept>
#include <sys/wait.h>
#include <unistd.h>

namespace engine {

namespace {
[[noreturn]] void Fail(const std::string& program, int error) {
    throw std::runtime_error(program + " can't be started: " + std::strerror(error));
}

// What the program writes into one end is read from the other.
struct Pipe {
    int read = -1, write = -1;
    explicit Pipe(const std::string& program) {
        int ends[2];
        // With O_CLOEXEC, programs started meanwhile by other threads don't inherit these ends. A
        // stray copy of the write end would keep the reader waiting.
        if (pipe2(ends, O_CLOEXEC)) Fail(program, errno);
        read = ends[0];
        write = ends[1];
    }
    Pipe(const Pipe&) = delete;
    ~Pipe() {
        close(read);
        CloseWrite();
    }
    void CloseWrite() {
        if (write >= 0) close(write);
        // Marks the end as closed, so that the destructor doesn't close a number that may belong
        // to another file by now.
        write = -1;
    }
};

// Reads what is there. False: the other end is closed.
bool ReadSome(int from, std::string& into) {
    char block[16384];
    auto count = read(from, block, sizeof block);
    if (count > 0) into.append(block, std::size_t(count));
    // An interrupted read counts as still open and is tried again after the next poll. A count of
    // 0 is the end.
    return count > 0 || (count < 0 && errno == EINTR);
}

// Reads both at once, so that neither fills up and holds the program.
void ReadToTheEnd(int output, int errors, ProgramResult& result) {
    pollfd ends[] = {{output, POLLIN, 0}, {errors, POLLIN, 0}};
    std::string* texts[] = {&result.Output, &result.Errors};
    while (ends[0].fd >= 0 || ends[1].fd >= 0) {
        if (poll(ends, 2, -1) < 0) {
            if (errno == EINTR) continue;
            return;
        }
        // A closed pipe also sets revents, so what is left in it is read before the 0 arrives. The
        // descriptor then becomes -1, which poll passes over.
        for (int i = 0; i < 2; i++)
            if (ends[i].fd >= 0 && ends[i].revents && !ReadSome(ends[i].fd, *texts[i])) ends[i].fd = -1;
    }
}
}

ProgramResult RunProgram(const std::vector<std::string>& command) {
    std::vector<char*> arguments;
    for (auto& each : command) arguments.push_back(const_cast<char*>(each.c_str()));
    arguments.push_back(nullptr);
    // at(0) throws std::out_of_range for an empty command, before anything else uses its first
    // element.
    Pipe output(command.at(0)), errors(command[0]);

    posix_spawn_file_actions_t files;
    posix_spawn_file_actions_init(&files);
    posix_spawn_file_actions_addopen(&files, 0, "/dev/null", O_RDONLY, 0);
    // The copies made by dup2 stay open in the new program, while the pipe's own descriptors close
    // there.
    posix_spawn_file_actions_adddup2(&files, output.write, 1);
    posix_spawn_file_actions_adddup2(&files, errors.write, 2);
    posix_spawnattr_t attributes;
    posix_spawnattr_init(&attributes);
    // A session of its own has no terminal.
    posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETSID);
    pid_t process = 0;
    // Searches PATH when the name has no slash. The error is the return value, not errno.
    int error = posix_spawnp(&process, arguments[0], &files, &attributes, arguments.data(), environ);
    posix_spawnattr_destroy(&attributes);
    posix_spawn_file_actions_destroy(&files);
    if (error) Fail(command[0], error);

    ProgramResult result;
    // Must come before the reading: as long as this process holds a write end, the pipes never
    // report their end.
    output.CloseWrite();
    errors.CloseWrite();
    ReadToTheEnd(output.read, errors.read, result);
    int status = 0;
    while (waitpid(process, &status, 0) < 0 && errno == EINTR) continue;
    // A program ended by a signal gets 128 plus its number, as in a shell: signal 9 gives 137.
    result.Status = WIFEXITED(status) ? WEXITSTATUS(status) : 128 + WTERMSIG(status);
    return result;
}
}
