#pragma once
#include "engine/base/global.h"
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

// Files that don't lie in the content folder, but have paths as if they did.
class FileSource {
public:
    virtual ~FileSource() = default;
    virtual std::vector<std::string> Files() const = 0;
    virtual std::string ReadFile(std::string_view path) const = 0;

    // Files of the content folder that belong to it. When it goes, they are let go of, too.
    virtual std::vector<std::string> Shipped() const { return {}; }
};

// All sources there are now. The resource store also finds what they bring, in place of files in content/ of the same
// path. It follows changes at its next use.
class FileSourceList {
public:
    using Source = std::shared_ptr<const FileSource>;
    void Add(Source source);
    void Remove(const Source& source);
    const std::vector<Source>& All() const { return _all; }

    // Grows with every change.
    int Version() const { return _version; }

private:
    std::vector<Source> _all;
    int _version = 0;
};
inline constinit Global<FileSourceList> FileSources;
}
