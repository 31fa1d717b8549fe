#pragma once
#include "engine/base/ordered_map.h"
#include "engine/platform/program.h"
#include <string>
#include <vector>

namespace ozm::git {

struct Tag {
    // "1.0" of "refs/tags/release/1.0".
    std::string Name, FullyQualifiedName, Sha;
};

// A changed file, with the letters that git has for the change: "M", "A", "D".
struct FileStatus {
    std::string Status, File;
};

struct Commit {
    std::string Sha;
    engine::OrderedMap<std::string> Headers;
    std::string Message;
    std::vector<FileStatus> Files;
};

// Asks the git repository that the project's folder lies in. Each call waits until git has ended, and its exit status says
// whether it worked. Throws std::runtime_error on a machine without a shell.
struct GitWrapper {
    // Each command runs only if the one before it succeeded.
    static engine::ProgramResult executeCommands(const std::vector<std::string>& commands);

    static bool IsGitInstalled();

    // Whether the folder lies in the files of a repository.
    static bool IsGitDirectory(const std::string& folder);

    // Where a folder lies in its repository: "game/content" or, for the repository itself, nothing.
    static std::string PathInRepository(const std::string& folder);

    static std::vector<Tag> GetTags();

    // The newest first.
    static std::vector<Commit> GetRecentCommits(int count);

    // Clones the project's repository into a folder that is empty or missing.
    static bool Clone(const std::string& folder);

    static bool Checkout(const std::string& revision, const std::string& folder);

    // Makes the folder of the file. If the file is there, the folder is made anew, and all in it is gone.
    static void createTempFolder(const std::string& filePath);

    // What git prints for the two lists above.
    static std::vector<Tag> ParseTags(std::string_view output);
    static std::vector<Commit> ParseCommits(std::string_view output);
};
}
