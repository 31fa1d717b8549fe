#pragma once
#include "engine/base/curve.h"
#include "engine/base/global.h"
#include "engine/base/routine.h"
#include <memory>
#include <source_location>
#include <string>
#include <string_view>
#include <vector>

// What the app ships, asked for by path below content/, with "/" and without extension.

namespace engine {

class Fields;

// Base of everything that is loaded from a file and shared: templates, texts, pictures, sounds. Held by
// std::shared_ptr; who drops it, releases it.
class Asset : public Owner {
public:
    virtual ~Asset() = default;

    // The path it was loaded from. Empty when it was made by code.
    const std::string& Path() const { return _path; }
    std::string_view FileName() const { return std::string_view(_path).substr(_path.rfind('/') + 1); }

private:
    friend class ResourceStore;
    std::string _path;
};

// A file as it is: .txt, .json, .csv and .bytes.
class Text : public Asset {
public:
    std::string Content;
};

// A .curve file.
class SharedCurve : public Asset {
public:
    Curve Content;
};

// Base of settings that are an asset of their own: a class registered by name, with fields. A .record file names the
// class: {"QualityConfig": {"Level": 2}}
class Record : public Asset {
public:
    virtual void Describe(Fields&) {}
};

// Reads files of some endings into assets of one class. Declared once, at file scope, beside that class:
//     static const AssetLoader sounds(typeid(Sound), ".sound", ReadSound);
// What takes long goes into `decode`: an asynchronous load runs it on a worker, on the asset that `read` has made and
// nobody else has seen.
struct AssetLoader {
    // Both throw with a text that names file and line. The file is named as people know it: "content/Sounds/Pop.sound".
    using Read = std::shared_ptr<Asset> (*)(std::string bytes, std::string_view file);
    using Decode = void (*)(Asset& asset, std::string_view file);

    AssetLoader(const std::type_info& type, const char* endings, Read read, Decode decode = nullptr);

    const std::type_info& type;

    // Such as ".txt .json".
    const char* endings;
    Read read;
    Decode decode;
    const AssetLoader* next;
    inline static const AssetLoader* first = nullptr;
};

// A load that is under way. It never calls back inside the call that asked.
class AssetLoad : public Pending {
public:
    std::shared_ptr<Asset> Result() const { return _result; }
    template <class T> std::shared_ptr<T> ResultAs() const { return std::dynamic_pointer_cast<T>(_result); }
    bool Done() const override { return _done; }
    bool Failed() const override { return _done && !_result; }
    std::string Error() const override { return _error; }
    float Progress() const override { return _progress; }

    // Ends the load at once: it is done, without a result, and calls nobody.
    void Cancel();

private:
    friend class ResourceStore;
    std::shared_ptr<Asset> _result;
    std::string _error;
    float _progress = 0;
    bool _done = false, _cancelled = false;
};

// Loads what the app ships and shares it while somebody holds it.
class ResourceStore {
public:
    // The line of code that asks, for the log.
    using Asker = std::source_location;

    // None for a missing path, the wrong kind, or a path with "..", a leading "/" or a backslash. A missing name is
    // logged once, with who asked.
    template <class T> std::shared_ptr<T> Load(std::string_view path, Asker asker = Asker::current()) {
        return std::static_pointer_cast<T>(LoadAs(Wanted::For<T>(), path, &asker));
    }

    // The same where a missing asset is no fault.
    template <class T> std::shared_ptr<T> Peek(std::string_view path) {
        return std::static_pointer_cast<T>(LoadAs(Wanted::For<T>(), path, nullptr));
    }

    // All assets of one kind below a folder, in the order of their names.
    template <class T> std::vector<std::shared_ptr<T>> LoadFolder(std::string_view folder) {
        std::vector<std::shared_ptr<T>> found;
        for (auto& path : PathsOf(typeid(T), folder))
            if (auto asset = Peek<T>(path)) found.push_back(std::move(asset));
        return found;
    }

    // The answer comes in a later frame: the asset, or none. Not at all once the owner is gone or the load was
    // cancelled.
    template <class T> std::shared_ptr<AssetLoad> LoadAsync(std::string_view path, OwnerRef owner,
                                                            Callback<void(std::shared_ptr<T>)> answer = {},
                                                            Asker asker = Asker::current()) {
        if (!answer) return LoadAsyncAs(Wanted::For<T>(), path, owner, {}, asker);
        auto typed = std::make_shared<Callback<void(std::shared_ptr<T>)>>(std::move(answer));
        auto hand = [typed](std::shared_ptr<Asset> asset) { (*typed)(std::static_pointer_cast<T>(asset)); };
        return LoadAsyncAs(Wanted::For<T>(), path, owner, hand, asker);
    }

    bool Has(std::string_view path);

    // The paths of everything below a folder, with extensions, in order.
    std::vector<std::string> Paths(std::string_view folder = "");

    // Drops what nobody holds. This also happens when memory is low.
    void ReleaseUnused();

    // For readers of data: the asset at a path, or a short text that says why there is none ("there is no Picture at
    // 'Art/Buton'").
    std::shared_ptr<Asset> Find(const std::type_info& type, std::string_view path, std::string& fault);

    // For loaders whose assets may name each other in circles: makes the asset that is being read known before it is
    // whole.
    void Announce(const std::shared_ptr<Asset>& asset);

    ResourceStore();
    ~ResourceStore();

private:
    // A kind of asset: its type, and whether an asset is one.
    struct Wanted {
        const std::type_info& type;
        bool (*fits)(Asset& asset);
        template <class T> static Wanted For() {
            return {typeid(T), [](Asset& asset) { return dynamic_cast<T*>(&asset) != nullptr; }};
        }
    };

    std::shared_ptr<Asset> LoadAs(const Wanted& wanted, std::string_view path, const Asker* asker);
    std::shared_ptr<AssetLoad> LoadAsyncAs(const Wanted& wanted, std::string_view path, OwnerRef owner,
                                           Callback<void(std::shared_ptr<Asset>)> answer, Asker asker);
    std::vector<std::string> PathsOf(const std::type_info& type, std::string_view folder);

    struct State;
    std::unique_ptr<State> _state;
};
inline constinit Global<ResourceStore> Resources;
}
