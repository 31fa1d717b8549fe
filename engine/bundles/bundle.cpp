/*
 * Turns the bytes of a bundle into files that FileSources can serve, and writes such bytes. Read
 * checks the whole layout before it returns a Bundle, so a half-read one never gets out. Open then
 * registers the content and Unload withdraws it; _content stays, so a bundle can be opened again.
 * BundleWriter builds the layout that Read takes apart.
 */
#include "engine/bundles/bundle.h"
#include "engine/base/json.h"
#include "engine/base/text.h"
#include "engine/platform/files.h"
#include "engine/scene/files/file_sources.h"
#include <zlib.h>

namespace engine {

// A bundle begins with a line such as "bundle 1 245", which tells the length of the index that follows: a JSON list of
// [path, size]. Then come the files, one after the other. Those of size -1 lie in content/.
static constexpr std::string_view beginning = "bundle 1 ";

// Bundle holds it as const, so Read fills it completely before handing it over.
class Bundle::Content : public FileSource {
public:
    struct File {
        std::string path;

        // Where its bytes lie. Without any it lies in content/.
        bool isOwn = false;
        std::size_t from = 0, size = 0;
    };
    std::vector<File> files;
    std::string bytes;

    std::vector<std::string> Paths(bool own) const {
        std::vector<std::string> paths;
        for (auto& file : files)
            if (file.isOwn == own) paths.push_back(file.path);
        return paths;
    }
    std::vector<std::string> Files() const override { return Paths(true); }
    std::vector<std::string> Shipped() const override { return Paths(false); }
    // A shipped path is found too but has size 0, so it gives empty text, just as an unknown path
    // does.
    std::string ReadFile(std::string_view path) const override {
        auto file = std::ranges::find(files, path, &File::path);
        return file == files.end() ? std::string() : bytes.substr(file->from, file->size);
    }
};

std::shared_ptr<Bundle> Bundle::Read(std::string bytes) {
    auto fail = [](const char* why) { throw std::runtime_error(std::string("This is no whole bundle: ") + why); };
    std::size_t lineEnd = bytes.find('\n');
    if (!bytes.starts_with(beginning) || lineEnd == bytes.npos) fail("its first line is unknown");
    auto length = ToInteger(bytes.substr(beginning.size(), lineEnd - beginning.size()));
    std::size_t at = lineEnd + 1;
    // The newline was found, so at is no larger than the size and the subtraction can't wrap. A
    // negative length is refused before the cast would make it huge.
    if (!length || *length < 0 || std::size_t(*length) > bytes.size() - at) fail("its index is cut off");

    auto content = std::make_shared<Content>();
    auto index = Json::Parse(std::string_view(bytes).substr(at, std::size_t(*length)), "the index of a bundle");
    at += std::size_t(*length);
    if (index.kind != Json::List) fail("its index is damaged");
    for (auto& entry : index.items) {
        if (entry.items.size() != 2) fail("its index is damaged");
        auto& path = entry.items[0].text;
        auto size = ToInteger(entry.items[1].text);
        if (path.empty() || !IsPlainPath(path) || !size) fail("its index is damaged");
        bool isOwn = *size >= 0;
        if (isOwn && std::size_t(*size) > bytes.size() - at) fail("a file is cut off");
        // The index holds sizes only, so each place follows from those before. With "bundle 1 15",
        // a newline and [["a/b.txt",5]], the index starts at 12, the file at 27, and the whole
        // must be 32 bytes.
        content->files.push_back({path, isOwn, at, isOwn ? std::size_t(*size) : 0});
        at += content->files.back().size;
    }
    if (at != bytes.size()) fail("there is more than its index tells");
    content->bytes = std::move(bytes);
    auto bundle = std::make_shared<Bundle>();
    bundle->_content = std::move(content);
    return bundle;
}

Bundle::~Bundle() { Unload(); }

void Bundle::Open() {
    if (!std::exchange(_isOpen, true)) FileSources->Add(_content);
}
void Bundle::Unload() {
    if (std::exchange(_isOpen, false) && FileSources.Made()) FileSources->Remove(_content);
}

std::string Bundle::PathOf(std::string_view fileName) const {
    if (!_isOpen) return {};
    for (auto& file : _content->files) {
        std::string_view path = file.path;
        // Without a slash, npos + 1 is 0, so the whole path is compared. The first match in the
        // index wins.
        if (path.substr(path.rfind('/') + 1) == fileName) return file.path.substr(0, path.rfind('.'));
    }
    return {};
}

// Entries and bytes must grow in the same order, since Read finds each file by adding up sizes.
void BundleWriter::Add(std::string path, std::string_view bytes) {
    _files.push_back({std::move(path), std::int64_t(bytes.size())});
    _bytes += bytes;
}
std::string BundleWriter::Bytes() const {
    std::string index = "[";
    for (auto& file : _files) {
        if (index.size() > 1) index += ',';
        index += '[';
        AppendQuoted(index, file.path);
        index += "," + std::to_string(file.size) + "]";
    }
    index += "]";
    return std::string(beginning) + std::to_string(index.size()) + "\n" + index + _bytes;
}

std::uint32_t ChecksumOf(std::string_view bytes) {
    return std::uint32_t(crc32_z(0, reinterpret_cast<const Bytef*>(bytes.data()), bytes.size()));
}
}
