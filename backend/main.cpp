#include "backend/backend.h"
#include "backend/clan_life.h"
#include "backend/inhabitants.h"
#include "backend/samples.h"
#include <charconv>
#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <iterator>
#include <poll.h>
#include <unistd.h>

// The backend on this machine:
//     backend [--port 8080] [--data FOLDER]
//     backend --base SEGMENTS.json FOLDER      writes the base that an app has to ship, and prints its name
// It prints a line for each request, and takes commands from its terminal. The configuration of all players, what is
// offered to them and what they can download lie in the same folder as they do. Started in the project's folder for the
// first time, the backend begins with samples of all three.

namespace {

// The game asks for promotions at a door of their own, which lies so many ports further.
constexpr int PromotionsAfter = 10;

std::int64_t Milliseconds(auto time) {
    return std::chrono::duration_cast<std::chrono::milliseconds>(time.time_since_epoch()).count();
}

// Reads what was typed since the last call. False at the end of the input.
bool FollowCommands(backend::Backend& backend, std::string& typed) {
    // The terminal belongs to the program in front. A shell stops a server in the background that reads from it.
    pid_t front = tcgetpgrp(STDIN_FILENO);
    if (front >= 0 && front != getpgrp()) return true;
    pollfd input{STDIN_FILENO, POLLIN, 0};
    if (poll(&input, 1, 0) < 1) return true;
    char bytes[1024];
    ssize_t count = read(STDIN_FILENO, bytes, sizeof bytes);
    if (count <= 0) return false;
    typed.append(bytes, std::size_t(count));
    for (std::size_t end = typed.find('\n'); end != typed.npos; end = typed.find('\n')) {
        if (end > 0) std::cout << backend.Command(typed.substr(0, end)) << std::endl;
        typed.erase(0, end + 1);
    }
    return true;
}

std::string DefaultFolder() {
    const char* home = std::getenv("HOME");
    return std::string(home ? home : ".") + "/.local/share/stand-in-backend";
}

// Answers the exit code.
int ShowUsage(bool isAsked) {
    (isAsked ? std::cout : std::cerr) << "Usage: backend [--port PORT] [--data FOLDER]\n"
                                         "       backend --base SEGMENTS.json FOLDER\n";
    return isAsked ? 0 : 2;
}

// False for what is no port. 0 is any that is free.
bool ReadPort(std::string_view text, int& port) {
    constexpr int last = 65535 - PromotionsAfter;
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), port);
    return error == std::errc() && end == text.data() + text.size() && port >= 0 && port <= last;
}

// The archive is for the folder "config" of the app's files.
int WriteBase(const std::string& segments, const std::string& folder) {
    try {
        std::ifstream stream(segments, std::ios::binary);
        auto [name, archive] = backend::Segments::MakeBase({std::istreambuf_iterator<char>(stream), {}});
        std::filesystem::create_directories(folder);
        std::ofstream(folder + "/" + name + ".zip", std::ios::binary) << archive;
        std::cout << name << "\n";
        return 0;
    } catch (const std::exception& error) {
        std::cerr << segments << ": " << error.what() << "\n";
        return 1;
    }
}
}

int main(int count, char** arguments) {
    if (count == 4 && std::string_view(arguments[1]) == "--base") return WriteBase(arguments[2], arguments[3]);
    int port = 8080;
    std::string folder = DefaultFolder();
    for (int i = 1; i < count; i += 2) {
        std::string_view name = arguments[i], value = i + 1 < count ? arguments[i + 1] : "";
        if (name == "--port" && ReadPort(value, port)) continue;
        if (name != "--data" || value.empty()) return ShowUsage(name == "--help");
        folder = value;
    }
    try {
        auto print = [](const std::string& line) { std::cout << line << std::endl; };
        backend::Backend backend({folder, [] { return Milliseconds(std::chrono::system_clock::now()); }, print});
        auto clock = [] { return Milliseconds(std::chrono::steady_clock::now()); };
        auto answer = [&](const backend::HttpQuestion& question) { return backend.Answer(question); };
        backend::HttpServer server(port, clock, answer);
        backend::HttpServer promotions(port ? port + PromotionsAfter : 0, clock, answer);
        backend::PlaceSamples("backend", folder);
        std::cout << "Listening on http://localhost:" << server.Port() << "/gs/\n"
                  << "Promotions come from http://localhost:" << promotions.Port() << ", as " << folder
                  << "/promotions.json says\n"
                  << "Players lie in " << folder << "\n"
                  << "Their configuration is " << folder << backend::Configuration::FileName << "\n"
                  << "That of groups of players is " << folder << backend::Segments::FileName << "\n"
                  << "Races and boards stand in " << folder << backend::Events::FileName << "\n"
                  << backend::Backend::Usage() << std::endl;
        // Started elsewhere, those of the last time live on.
        backend::Settle(backend.Players(), backend::SharedFile("backend/inhabitants.json").Read());
        backend::ClanLife clans(backend.Players(), backend::SharedFile("backend/clans.json").Read());
        std::string typed;
        bool hasInput = true;
        while (true) {
            // While one of them waits, the other can't answer.
            server.Step(10);
            promotions.Step(10);
            clans.Step();
            if (hasInput) hasInput = FollowCommands(backend, typed);
        }
    } catch (const std::exception& error) {
        std::cerr << error.what() << "\n";
        return 1;
    }
}
