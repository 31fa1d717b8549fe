#pragma once
#include "engine/base/handlers.h"
#include "gs/core/di/service.h"
#include "gs/data/errors.h"
#include <cstdint>
#include <exception>
#include <iosfwd>
#include <memory>
#include <optional>
#include <string>

namespace gs::file {

// Somebody else is writing the file.
class FileInUseError : public IOError {
public:
    using IOError::IOError;
    std::string_view TypeName() const override { return "FileInUseError"; }
};

struct FileEventArgs {
    // The path as the caller gave it.
    std::string Path;

    // The bytes that were read or written.
    std::string Buffer;

    // The size of the buffer, or of the deleted file.
    std::int64_t Size = 0;

    // The reason of a failure, or none.
    std::exception_ptr Error;
};

// Reads and writes whole files below one root folder. Absolute paths are taken as they are. No operation raises an
// error unless it is asked to.
class FileSystem {
public:
    virtual ~FileSystem() = default;

    // While the file system is disabled, every operation fails.
    virtual bool Enabled() const = 0;
    virtual void SetEnabled(bool enabled) = 0;
    virtual std::string RootDir() const = 0;

    // Sets the root folder and makes it if it is missing.
    virtual void SetRootDir(const std::string& folder) = 0;

    // The size of the whole storage in bytes.
    virtual std::int64_t Size() const = 0;
    virtual std::int64_t SpaceAvailable() const = 0;

    engine::Handlers<const FileEventArgs&> FileDeleteSuccess, FileDeleteFailure;
    engine::Handlers<const FileEventArgs&> FileReadSuccess, FileReadFailure;
    engine::Handlers<const FileEventArgs&> FileWriteSuccess, FileWriteFailure;

    virtual bool Exists(const std::string& path) = 0;

    // Raises the event for the outcome before it returns. A missing file counts as deleted.
    virtual void Delete(const std::string& path) = 0;

    // Raises the event for the outcome on the main thread in a later frame. For a missing file there is no event.
    virtual void Read(const std::string& path) = 0;

    // Raises the event for the outcome in the same way. Missing folders are made.
    virtual void Write(const std::string& path, std::string bytes) = 0;

    // Opens a file to read it. A failure answers none, or raises an IOError if errors are asked for.
    virtual std::unique_ptr<std::istream> OpenRead(const std::string& path, bool throwErrors) = 0;

    // Makes a new file. Nobody else can write to it until it is closed; whoever tries gets a FileInUseError.
    virtual std::unique_ptr<std::ostream> OpenWrite(const std::string& path, bool throwErrors) = 0;

    // Reads a text file. It is taken as UTF-8, unless a byte-order mark says otherwise.
    virtual std::optional<std::string> ReadAllText(const std::string& path) = 0;

    virtual std::optional<std::string> ReadAllBytes(const std::string& path) = 0;
    virtual bool WriteAllBytes(const std::string& path, const std::string& bytes) = 0;
    virtual void Copy(const std::string& source, const std::string& destination, bool overwrite) = 0;
    virtual void Move(const std::string& source, const std::string& destination, bool overwrite) = 0;
};
inline const di::Register<FileSystem> fileSystemInterface("gs.file.FileSystem");
}
