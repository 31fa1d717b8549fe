#pragma once
#include "engine/base/handlers.h"
#include "gs/core/di/service.h"
#include <cstdint>
#include <exception>
#include <iosfwd>
#include <memory>
#include <optional>
#include <string>

namespace gs::file {

struct FileEventArgs {
    // as the caller gave it
    std::string Path;
    // what was read or written
    std::string Buffer;
    // of that, or of the deleted file
    std::int64_t Size = 0;
    // why it failed
    std::exception_ptr Error;
};

// Whole files below one root folder; absolute paths are taken as they are. Nothing here raises an error unless it is
// asked to.
class FileSystem {
public:
    virtual ~FileSystem() = default;
    // without it every operation fails
    virtual bool Enabled() const = 0;
    virtual void SetEnabled(bool enabled) = 0;
    virtual std::string RootDir() const = 0;
    // made if it is missing
    virtual void SetRootDir(const std::string& folder) = 0;
    // of the whole storage, in bytes
    virtual std::int64_t Size() const = 0;
    virtual std::int64_t SpaceAvailable() const = 0;

    engine::Handlers<const FileEventArgs&> FileDeleteSuccess, FileDeleteFailure, FileReadSuccess, FileReadFailure,
        FileWriteSuccess, FileWriteFailure;

    virtual bool Exists(const std::string& path) = 0;
    // tells the outcome before it returns; a missing file counts as deleted
    virtual void Delete(const std::string& path) = 0;
    // tells the outcome on the main thread in a later frame; nothing of a missing file
    virtual void Read(const std::string& path) = 0;
    // the same; makes missing folders
    virtual void Write(const std::string& path, std::string bytes) = 0;

    // None: it failed. With throwErrors that is an IOError instead.
    virtual std::unique_ptr<std::istream> OpenRead(const std::string& path, bool throwErrors) = 0;
    virtual std::unique_ptr<std::ostream> OpenWrite(const std::string& path,
                                                    // a new file, which no one else can write until it is closed
                                                    bool throwErrors) = 0;

    // UTF-8, unless a byte-order mark says otherwise
    virtual std::optional<std::string> ReadAllText(const std::string& path) = 0;
    virtual std::optional<std::string> ReadAllBytes(const std::string& path) = 0;
    virtual bool WriteAllBytes(const std::string& path, const std::string& bytes) = 0;
    virtual void Copy(const std::string& source, const std::string& destination, bool overwrite) = 0;
    virtual void Move(const std::string& source, const std::string& destination, bool overwrite) = 0;
};
inline const di::Register<FileSystem> fileSystemInterface("gs.file.FileSystem");
}
