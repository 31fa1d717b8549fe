/*
 * Runs git through bash and turns what it prints into tags and commits. The calls build command
 * lines from Enter, Quoted and fixed text, and executeCommands joins them, waits for the end and
 * returns status and output. The parsers work on text alone, so they need neither git nor a
 * repository.
 */
#include "tools/editors/delta/git_wrapper.h"
#include "core/log/log.h"
#include "engine/base/text.h"
#include "engine/platform/files.h"
#include "tools/editors/level/editor_util.h"

namespace ozm::git {

// The shell takes what stands between single quotes literally.
static std::string Quoted(std::string_view text) {
    // "it's" becomes 'it'\''s': the quote is closed, an escaped one added, and a new quote opened.
    std::string quoted = "'";
    for (char c : text) quoted += c == '\'' ? "'\\''" : std::string(1, c);
    return quoted + "'";
}
// The dashes end the options, so a folder whose name begins with "-" is still taken as a folder.
static std::string Enter(const std::string& folder) { return "cd -- " + Quoted(folder); }
static std::string EnterProject() { return Enter(engine::Files->Project()); }

// ---------------------------------------------------------------------- Commands

engine::ProgramResult GitWrapper::executeCommands(const std::vector<std::string>& commands) {
    std::string joined;
    // Entering a folder and asking for the version becomes "cd -- '/a' && git --version". The
    // status is that of the first command that fails. Nothing is quoted here; callers must do
    // that.
    for (auto& command : commands) joined += (joined.empty() ? "" : " && ") + command;
    auto result = engine::RunProgram({"/bin/bash", "-c", joined});
    Log::Debug("GitWrapper", "$" + joined + "\n" + result.Errors + result.Output);
    return result;
}

bool GitWrapper::IsGitInstalled() { return executeCommands({"git --version"}).Status == 0; }

bool GitWrapper::IsGitDirectory(const std::string& folder) {
    auto result = executeCommands({Enter(folder), "git rev-parse --is-inside-work-tree"});
    // Inside of ".git" the answer is "false".
    return result.Status == 0 && result.Output.find("true") != std::string::npos;
}

std::string GitWrapper::PathInRepository(const std::string& folder) {
    // It ends in "/" and a line feed.
    auto path = executeCommands({Enter(folder), "git rev-parse --show-prefix"}).Output;
    // "game/content/" and a line feed become "game/content". In the topmost folder git prints only
    // the line feed, and without a slash the result is empty.
    return path.substr(0, path.rfind('/') == path.npos ? 0 : path.rfind('/'));
}

std::vector<Tag> GitWrapper::GetTags() {
    // The status isn't looked at: git reports failure when there are no tags, and the empty output
    // gives an empty list.
    return ParseTags(executeCommands({EnterProject(), "git show-ref --tags"}).Output);
}

std::vector<Commit> GitWrapper::GetRecentCommits(int count) {
    auto log = "git log --max-count=" + std::to_string(count) + " --name-status";
    return ParseCommits(executeCommands({EnterProject(), log}).Output);
}

bool GitWrapper::Clone(const std::string& folder) {
    // The inner command runs after entering the project, so a relative answer such as ".git" fits.
    // A relative target folder would be taken from there too. In a linked worktree this finds the
    // shared repository.
    auto clone = "git clone \"$(git rev-parse --git-common-dir)\" " + Quoted(folder);
    return executeCommands({EnterProject(), clone}).Status == 0;
}

bool GitWrapper::Checkout(const std::string& revision, const std::string& folder) {
    // It would be an option.
    if (revision.starts_with('-')) return false;
    // What comes after the dashes are files, so this can only be a revision.
    return executeCommands({Enter(folder), "git checkout " + Quoted(revision) + " --"}).Status == 0;
}

void GitWrapper::createTempFolder(const std::string& filePath) {
    auto folder = filePath.substr(0, filePath.rfind('/'));
    if (engine::Files->Exists(filePath) || !engine::Files->IsFolder(folder)) LevelEditorUtil::RecreateFolder(filePath);
}

// ---------------------------------------------------------------------- What git prints

std::vector<Tag> GitWrapper::ParseTags(std::string_view output) {
    std::vector<Tag> tags;
    for (auto line : engine::Split(output, '\n')) {
        auto blank = line.find(' ');
        // Skips lines without a blank, such as an empty one at the end.
        if (blank == line.npos) continue;
        std::string name(line.substr(blank + 1));
        // Without a slash, rfind gives npos, and adding 1 makes it 0, so the whole name is kept.
        tags.push_back({name.substr(name.rfind('/') + 1), name, std::string(line.substr(0, blank))});
    }
    return tags;
}

// "Author: Ada" and "Date:   Thu Dec 24 09:17:00 2026". Where the name ends, or npos.
static std::size_t EndOfHeaderName(std::string_view line) {
    // "Date:   Thu Dec 24 09:17:00 2026" gives 4. Only letters may stand before the colon, so the
    // ones in the time don't matter.
    std::size_t end = 0;
    while (end < line.size() && std::isalpha(static_cast<unsigned char>(line[end]))) end++;
    return end > 0 && end < line.size() && line[end] == ':' ? end : line.npos;
}

std::vector<Commit> GitWrapper::ParseCommits(std::string_view output) {
    constexpr std::string_view start = "commit ", indent = "    ";
    std::vector<Commit> commits;
    for (std::string_view line : engine::Split(output, '\n')) {
        // A message line that begins with "commit " isn't mistaken for a new commit, as git
        // indents it.
        if (line.starts_with(start)) {
            auto sha = line.substr(start.size());
            // The hash ends at the first blank, since git may add names of branches after it.
            commits.push_back({.Sha = std::string(sha.substr(0, sha.find(' ')))});
            continue;
        }
        // Before the first commit there is none to add to, and back() on an empty list is
        // undefined.
        if (commits.empty()) continue;
        auto& commit = commits.back();
        auto colon = EndOfHeaderName(line);
        if (line.starts_with(indent)) {
            // Git indents the message, and nothing else.
            commit.Message += (commit.Message.empty() ? "" : "\n") + std::string(line.substr(indent.size()));
        } else if (colon != line.npos) {
            commit.Headers[line.substr(0, colon)] = engine::Trimmed(line.substr(colon + 1));
        } else if (line.size() >= 2 && std::isalpha(static_cast<unsigned char>(line[0])) && line[1] == '\t') {
            // "M", a tab and "src/a.cpp" give the status "M" and that file.
            auto file = line.substr(2);
            commit.Files.push_back({std::string(line.substr(0, 1)), std::string(file.substr(0, file.find('\t')))});
        }
    }
    return commits;
}
}
