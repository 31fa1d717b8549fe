#pragma once
#include "gs/data/log.h"
#include "gs/state/file/file_system.h"

namespace gs::file {

// Implements everything but the sizes of the storage, with the engine's files.
class AbstractFileSystem : public di::Service, public FileSystem {
public:
    bool Enabled() const override { return _enabled; }
    void SetEnabled(bool enabled) override { _enabled = enabled; }
    std::string RootDir() const override { return _rootDir; }
    void SetRootDir(const std::string& folder) override;

    bool Exists(const std::string& path) override;
    void Delete(const std::string& path) override;
    void Read(const std::string& path) override;
    void Write(const std::string& path, std::string bytes) override;
    std::unique_ptr<std::istream> OpenRead(const std::string& path, bool throwErrors) override;
    std::unique_ptr<std::ostream> OpenWrite(const std::string& path, bool throwErrors) override;
    std::optional<std::string> ReadAllText(const std::string& path) override;
    std::optional<std::string> ReadAllBytes(const std::string& path) override;
    bool WriteAllBytes(const std::string& path, const std::string& bytes) override;
    void Copy(const std::string& source, const std::string& destination, bool overwrite) override;
    void Move(const std::string& source, const std::string& destination, bool overwrite) override;

    // Turns the bytes of a text file into UTF-8.
    static std::string Decode(std::string_view bytes);

private:
    std::string Resolve(const std::string& path) const;
    bool _enabled = true;
    std::string _rootDir;
    log::Logger _logger = LoggerFactory::GetLogger("gs.file.AbstractFileSystem");
};
}
