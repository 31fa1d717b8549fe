#pragma once
#include "gs/state/file/file_system.h"

namespace gs::file {

// For platforms without files. No file ever exists, and no event is ever raised.
class NullFileSystem : public di::Service, public FileSystem {
public:
    bool Enabled() const override { return false; }
    void SetEnabled(bool) override {}
    std::string RootDir() const override { return {}; }
    void SetRootDir(const std::string&) override {}
    std::int64_t Size() const override { return 0; }
    std::int64_t SpaceAvailable() const override { return 0; }

    bool Exists(const std::string&) override { return false; }
    void Delete(const std::string&) override {}
    void Read(const std::string&) override {}
    void Write(const std::string&, std::string) override {}
    std::unique_ptr<std::istream> OpenRead(const std::string&, bool) override;
    std::unique_ptr<std::ostream> OpenWrite(const std::string&, bool) override;
    std::optional<std::string> ReadAllText(const std::string&) override { return {}; }
    std::optional<std::string> ReadAllBytes(const std::string&) override { return {}; }
    bool WriteAllBytes(const std::string&, const std::string&) override { return false; }
    void Copy(const std::string&, const std::string&, bool) override {}
    void Move(const std::string&, const std::string&, bool) override {}
};
}
