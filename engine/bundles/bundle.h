#pragma once
#include "engine/scene/resources.h"
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

// Assets that come and go together, in one file with an index. While a bundle is loaded, the resource store also finds
// what it brings, by the same paths as in content/, so templates name each other as they always do:
//     auto load = BundleLoad::FromFile(path);
//     co_await For(load);
//     auto lion = load->Result()->Load<Template>("pfLion.template");
// A bundle that ships with the app only names what lies in content/ anyway.
class Bundle final : public Owner {
public:
    // Throws with a text that says what is wrong with the bytes. Any thread may read one; nobody finds its assets before
    // Open.
    static std::shared_ptr<Bundle> Read(std::string bytes);
    ~Bundle();

    void Open();

    // Takes its assets out of the resource store. What live objects still use stays until they go.
    void Unload();
    bool IsOpen() const { return _isOpen; }

    // The path of a file by its bare name: "pfLion.template" lies at "Figures/Lion/pfLion". Empty when the bundle is
    // closed or hasn't got it.
    std::string PathOf(std::string_view fileName) const;

    template <class T> std::shared_ptr<T> Load(std::string_view fileName) const {
        auto path = PathOf(fileName);
        return path.empty() ? nullptr : Resources->Load<T>(path);
    }

private:
    class Content;
    std::shared_ptr<const Content> _content;
    bool _isOpen = false;
};

// Makes the bytes of a bundle.
class BundleWriter {
public:
    void Add(std::string path, std::string_view bytes);

    // A file that the app ships in content/.
    void Name(std::string path) { _files.push_back({std::move(path), -1}); }

    std::string Bytes() const;

private:
    struct File {
        std::string path;
        std::int64_t size;
    };
    std::vector<File> _files;
    std::string _bytes;
};

// The checksum that tells whether a bundle has arrived whole (CRC-32).
std::uint32_t ChecksumOf(std::string_view bytes);
}
