#pragma once
#include "engine/base/callback.h"
#include "engine/base/global.h"
#include "engine/base/owner.h"
#include <cstdint>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

struct FileInUse : std::runtime_error { // somebody else has it open for writing
    using runtime_error::runtime_error;
};

// The app's folders and the files in them. Paths are absolute or relative to the working folder; build them from the folders here.
// Operations on one path keep their order, also between the direct and the asynchronous ones.
class FileSystem {
public:
    FileSystem();
    const std::string& Content() const { return _content; }       // shipped with the app, read-only
    const std::string& Persistent() const { return _persistent; } // survives restarts; made when first asked for
    const std::string& Temporary() const { return _temporary; }
    void SetFolders(std::string content, std::string persistent, std::string temporary); // a test gives its own

    bool Exists(const std::string& path) const;
    bool IsFolder(const std::string& path) const;
    std::int64_t Size(const std::string& path) const; // -1: no such file
    std::optional<std::string> Read(const std::string& path) const;
    bool Write(const std::string& path, std::string_view bytes);                                   // makes missing folders
    bool Replace(const std::string& path, std::string_view bytes, const std::string& backup = {}); // one step: at every moment a complete file is there
    bool Move(const std::string& from, const std::string& to);                                     // replaces what is there
    bool Copy(const std::string& from, const std::string& to);
    bool Delete(const std::string& path);                                // a folder with all in it
    std::vector<std::string> List(const std::string& folder) const;      // names, in order; folders end in "/"
    std::vector<std::string> ListBelow(const std::string& folder) const; // all files below, as paths relative to it

    void ReadAsync(OwnerRef owner, const std::string& path, Callback<void(std::optional<std::string>)> answer);
    void ReplaceAsync(OwnerRef owner, const std::string& path, std::string bytes, Callback<void(bool)> answer);

private:
    std::string _content, _persistent, _temporary;
};
inline constinit Global<FileSystem> Files;

// A file open for writing. Exclusive: a second opening of the same path throws FileInUse.
class FileWriter {
public:
    explicit FileWriter(const std::string& path, bool append = false);
    ~FileWriter();
    FileWriter(const FileWriter&) = delete;
    bool Write(std::string_view bytes);

private:
    int _file = -1;
};
}
